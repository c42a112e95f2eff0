/*
 * Changes the rules of a running server and checks that events, tournaments, seasons, wars and
 * players carry on. A test usually brings something under way, edits one table through Change,
 * lets hours pass and then looks at standings, pending operations or the player's state. Server
 * and player may hold different rules for a while: the player takes up the new ones at
 * FollowRules, and several tests depend on acting before that. An exception logged along the way
 * also fails the test, since the fixture collects them and checks at the end.
 */
#include <filesystem>
#include <map>
#include <set>

#include "core/support/logging.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/state/root_operations.h"
#include "server/alliance/titans/titans.h"
#include "server/alliance/war/wars.h"
#include "server/events/event_standings.h"
#include "server/hexmap/expeditions.h"
#include "server/population/careers.h"
#include "tests/server/alliance_member_test.h"

// The maker changes the rules while people play.

namespace morvik {
namespace {

// Registers itself as the log sink for as long as it lives and keeps the logged exceptions, while
// plain information and warnings are dropped. The destructor takes the sink away again, so logging
// never reaches a dead object.
class Complaints : public LogSink {
public:
    Complaints() { Logging::UseSink(this); }
    ~Complaints() override { Logging::UseSink(nullptr); }
    void LogInfo(std::string_view) override {}
    void LogWarning(std::string_view) override {}
    void LogException(std::string_view message, const std::exception& exception) override {
        Lines.push_back(std::string(message) + ": " + exception.what());
    }
    std::vector<std::string> Lines;
};

// Cuts a table down to its first row and fits directly as the edit handed to Change. The table
// must have a row, because front is taken without a check.
JsonNode OnlyFirst(const JsonNode& rows) {
    JsonNode first = JsonNode::Array();
    first.Add(rows.Items().front());
    return first;
}

class NewRules : public AllianceMemberTest {
protected:
    // Catches errors that the server logs and survives, which the expectations in a test would not
    // notice. Comparing with an empty list prints the messages on failure.
    void TearDown() override { EXPECT_EQ(_complaints.Lines, std::vector<std::string>()); }
    // Goes hour by hour instead of in one leap, so the server gets to work at the times in
    // between.
    void PassHours(int32_t hours) {
        while (hours-- > 0) Pass(3600);
    }
    // The clock stays with the commands that move it.
    void FollowClock() {
        // Moves the offset that a command has set into the test's own clock and clears it in the
        // same step. Leaving it in place would count the jump twice.
        _clock += std::exchange(_server->World().ClockOffset, 0);
        _player->Update();
        // A conflict from this jump in time is dropped, so that later checks see only what the
        // test itself causes.
        _player->Conflict.reset();
    }
    // Returns the event by value, so the caller can go on using it after the rules that it came
    // from have been replaced.
    GenericEventDefinition HeistAfterHours(int32_t hours) {
        _server->Command("event begin heist");
        FollowClock();
        PassHours(hours);
        return *_server->World().Rules()->Events->GetFirstMatchingEvent(
            [](const auto& event) { return event.Id == "heist"; }, _clock);
    }
    // The assertion leaves this helper only; the calling test runs on after a failure.
    void Do(std::shared_ptr<Operation> operation) {
        _player->Do(std::move(operation));
        ASSERT_FALSE(_player->Conflict);
    }

    Complaints _complaints;
};

// A made-up player has come by a thing that was added. The next start must not ask the rules that he began under.
TEST_F(NewRules, WhatIsNewIsKnownAfterARestart) {
    const ScratchFolder rules;
    std::filesystem::copy("assets/rules", rules.Path, std::filesystem::copy_options::recursive);
    rules.Write("other/new.json", R"({"logic": {"inventory": {"items": [{"itemType": "ItemCrafting",
        "id": "item_new", "rarity": 1, "goldValue": 2, "firstProvince": 1, "provinceRewardWeight": 1000}]}}})");
    // Has to be set before StartServer, which then starts on the copy that holds the added item.
    _rules = rules.Path;
    StartServer();
    const auto gift = std::make_shared<DonateOperation>();
    gift->ItemIds = {"item_new"};
    gift->ItemCount = 1;
    // The donation is played on a made-up player to put the new item into his inventory, where the
    // restarted server must find it.
    _server->World().Play(*_server->World().MadeUpPlayers().front(), gift);
    Pass(1);
    StartServer();
    const GameProgress& owner = _server->World().StateOf(*_server->World().MadeUpPlayers().front());
    EXPECT_EQ(owner.Inventory->GetItemAmount("item_new"), 1);
    // Nothing is expected of these hours directly; TearDown fails if an exception was logged in
    // them.
    PassHours(10);
}

// "versionSafe": false is how something new begins.
TEST_F(NewRules, ATournamentTakesPlayersThoughNewThingsAreNotForDefences) {
    for (const char* table : {"battle.weapons", "battle.heroes"}) {
        Change(table, [](const JsonNode& shipped) {
            JsonNode rows = JsonNode::Array();
            for (JsonNode row : shipped.Items()) {
                // Marks part of both tables, the rows of rarity 3, and leaves the others as
                // shipped.
                if (row.GetField("rarity").Long() == 3) row.SetField("versionSafe", JsonNode(false));
                rows.Add(row);
            }
            return rows;
        });
    }
    _server->Command("tournament begin");
    FollowClock();
    // Signs up under the changed rules; a disagreement between player and server would show as a
    // conflict after the update.
    _player->SignUp(*_server->World().Rules()->PvpEvents->GetLastStartedEvent(_clock));
    _player->Update();
    EXPECT_FALSE(_player->Conflict);
}

TEST_F(NewRules, MadeUpExplorersGoOnWhenTeamsMayCostLess) {
    _server->Command("hexmap begin");
    FollowClock();
    Change("other.logic.progression.xpLevels", [](const JsonNode& shipped) {
        JsonNode levels = JsonNode::Array();
        for (JsonNode level : shipped.Items()) {
            // Lowers the limit by 18 at each level while expeditions are already running, so teams
            // that fitted before may now be too dear.
            level.SetField("maximumTeamCost", JsonNode(level.GetField("maximumTeamCost").Long() - 18));
            levels.Add(level);
        }
        return levels;
    });
    PassHours(10);
    // Points above zero in each record show that the explorers still found teams they could send.
    for (const auto& record : ExpeditionDirectory::Of(_server->World()).Records)
        EXPECT_GT(record->Map->GetTotalPoints(), 0) << record->AllianceId;
}

TEST_F(NewRules, PlayersAreMadeUpWithInstantBuildingsDearTeamsOrPlainWeapons) {
    // Builds a veteran and a rival of power 4000 on new states. The seed is fixed, so the rules
    // are what differs from one call to the next.
    const auto makePlayers = [&] {
        MakeVeteran(*_server->World().NewState());
        DeterministicRandom random = DeterministicRandom::WithSeed(1);
        MakeRival(*_server->World().NewState(), {.Level = 50, .Stronghold = 15, .Provinces = 9}, 4000, random);
    };
    // Rewrites one member in each row of a table and then makes players under the result. The
    // member's name is printed if that throws.
    const auto changeEach = [&](const std::string& table, const std::string& member, const auto& change) {
        Change(table, [&](const JsonNode& shipped) {
            JsonNode rows = JsonNode::Array();
            for (JsonNode row : shipped.Items()) {
                row.SetField(member, change(row.GetField(member)));
                rows.Add(row);
            }
            return rows;
        });
        EXPECT_NO_THROW(makePlayers()) << member;
    };
    // Several amounts are tried, since a team may still fit under one limit and be too dear under
    // the next.
    for (const int32_t less : {5, 10, 15}) {
        changeEach("other.logic.progression.xpLevels", "maximumTeamCost",
                   [&](const JsonNode& cost) { return JsonNode(cost.Long() - less); });
    }
    changeEach("other.logic.weaponLevelUp.levelUpParametersPerRarity", "parameters", OnlyFirst);
    changeEach("other.logic.base.buildings", "upgradeTimes", [](const JsonNode& times) {
        // Keeps as many entries as there were and sets them to zero, so the number of upgrade
        // levels stays the same while building takes no time.
        JsonNode none = JsonNode::Array();
        for (size_t i = 0; i < times.Count(); i++) none.Add(JsonNode(0));
        return none;
    });
}

// The made-up players have begun the former ones.
TEST_F(NewRules, AnEventHasItsBoardsAlsoWhenItGetsOtherLines) {
    _server->Command("event begin heist");
    FollowClock();
    GetEventRankingRequest ranking;
    ranking.EventId = "heist";
    const auto ask = [&] {
        _player->Send(ranking);
        EXPECT_EQ(_player->Frames.back(), "EventRankingResponse") << _player->Error;
    };
    ask();
    Change("quests.questLines", [](const JsonNode& shipped) {
        JsonNode lines = JsonNode::Array();  // they take turns in their order
        // Walks backwards with an unsigned index: the test comes before the decrement, so three
        // rows are visited as 2, 1, 0 and the loop ends without wrapping below zero.
        for (size_t i = shipped.Count(); i-- > 0;) lines.Add(shipped.Items()[i]);
        return lines;
    });
    PassHours(1);
    // The same request must be answered as before, although the order of the lines has changed
    // under the running event.
    ask();
}

// What was scored on one counts for the line of the same difficulty that the event has now.
TEST_F(NewRules, AnEventsScoresOutlastItsLines) {
    const GenericEventDefinition event = HeistAfterHours(20);
    // Filled by the first call of scores and read by the edit below, which takes out these lines.
    // In the second call each insert must succeed again, which proves that the event now has other
    // lines.
    std::set<std::string, std::less<>> lines;
    const auto scores = [&] {
        const EventStandings standings(_server->World(), event);
        // The key is difficulty and player, not the line's id, because the ids differ between the
        // two calls.
        std::map<std::pair<QuestLineDifficulty, std::string>, int32_t> players;
        for (const QuestLineConfiguration* line : standings.Lines()) {
            EXPECT_TRUE(lines.insert(line->Id).second);
            for (const auto& standing : standings.OfLine(*line))
                players[{line->Difficulty, standing.Player->PlayerId}] = standing.Score;
        }
        return players;
    };
    const auto before = scores();
    ASSERT_FALSE(before.empty());
    Change("quests.questLines", [&](const JsonNode& shipped) {
        JsonNode others = JsonNode::Array();
        for (const JsonNode& line : shipped.Items()) {
            if (!lines.contains(line.GetField("id").Str())) others.Add(line);
        }
        return others;
    });
    const auto now = scores();
    // A player missing from the new standings makes at throw, so a lost score fails the test just
    // as a changed one does.
    for (const auto& [player, score] : before) EXPECT_EQ(now.at(player), score);
}

// An event may have several lines of one difficulty.
TEST_F(NewRules, AnEventsScoresCountForTheLineThatTheirPlayersFightOnIn) {
    const GenericEventDefinition event = HeistAfterHours(20);
    // Asks the server for its rules at each call, so that after Change it gives the new ones. The
    // reference easy belongs to the old rules and is used only before the change.
    const auto quests = [&]() -> const QuestsConfiguration& { return *_server->World().Rules()->Quests; };
    const QuestLineConfiguration& easy = *quests().GetQuestLineConfiguration("heist_easy");
    ASSERT_FALSE(EventStandings(_server->World(), event).OfLine(easy).empty());
    Change("other.logic.events.eventQuestLineToFinalRewards", [](const JsonNode& shipped) {
        JsonNode rewards = shipped;
        for (const char* id : {"heist_new", "heist_newer"}) {
            // Both new lines get a copy of the first reward row under their own id. This comes
            // before the lines themselves, so they have final rewards as soon as they appear.
            JsonNode ofLine = shipped.Items()[0];
            ofLine.SetField("id", JsonNode(id));
            rewards.Add(ofLine);
        }
        return rewards;
    });
    Change("quests.questLines", [](const JsonNode& shipped) {
        JsonNode lines = JsonNode::Array();
        for (JsonNode line : shipped.Items()) {
            // Turns one line into two: it is added as heist_new here, then renamed and added as
            // heist_newer by the common step below. No line called heist_easy is left.
            if (line.GetField("id").Str() == "heist_easy") {
                line.SetField("id", JsonNode("heist_new"));
                lines.Add(line);
                line.SetField("id", JsonNode("heist_newer"));
            }
            lines.Add(line);
        }
        return lines;
    });
    const EventStandings standings(_server->World(), event);
    // Asks which line now stands in for the one that has gone. Of the two candidates it has to be
    // heist_newer, and the old scores must appear there and not on the other as well.
    const QuestLineConfiguration& another = *quests().LineOf("heist_easy", QuestLineDifficulty::EventEasy, "heist");
    EXPECT_EQ(another.Id, "heist_newer");
    EXPECT_FALSE(standings.OfLine(another).empty());
    EXPECT_TRUE(standings.OfLine(*quests().GetQuestLineConfiguration("heist_new")).empty());
}

TEST_F(NewRules, AnEventPaysWhatWasWonOnLinesThatHaveGone) {
    for (const std::string id : {"heist", "music", "allops"}) {
        _server->Command("event begin " + id);
        FollowClock();
        const GenericEventDefinition event = *_server->World().Rules()->Events->GetMostRecentOngoingEvent(
            [&](const auto& one) { return one.Id == id; }, _clock);
        std::set<QuestLineDifficulty> won, paid;
        const EventStandings standings(_server->World(), event);
        for (const QuestLineConfiguration* line : standings.Lines()) {
            // Writes the entries straight into the ledger instead of fighting, one for each line
            // of the event, so the player has a score at each difficulty before the lines go.
            EventEntry& entry = _server->World().Shared<EventLedger>().EntryOf(event, Stored().PlayerId, line->Id, 1);
            entry.Difficulty = line->Difficulty;
            entry.Scores = {10'000'000};
            won.insert(line->Difficulty);
        }
        // The lines go while the event is still on, so its end has to pay without finding them in
        // the rules.
        TakeOutLinesOf(id);
        _server->Command("event end " + id);
        FollowClock();
        Pass(1);
        // An event for alliances pays through another operation, with one rank for the alliance
        // and one for the player in it, so it is checked here and skips the comparison by
        // difficulty.
        if (event.RequiresAlliance()) {
            const auto* results = Pending<ApplyAllianceEventFinalResultsPendingOperation>();
            ASSERT_TRUE(results);
            EXPECT_EQ(results->GlobalRank, 1);
            EXPECT_EQ(results->AllianceRank, 1);
            EXPECT_FALSE(results->PlayerRankRewards.empty() || results->AllianceRankRewards.empty());
            continue;
        }
        const auto* results = Pending<ApplyEventFinalResultsPendingOperation>();
        ASSERT_TRUE(results && results->EventId == id) << id;
        for (const EventResult& result : results->DifficultyToResult.Values()) {
            // Counts a difficulty as paid only when it has first place and some reward; the set
            // must then equal the difficulties that were won.
            if (result.FinalRank == 1 && !result.Rewards.empty()) paid.insert(result.Difficulty);
        }
        EXPECT_EQ(paid, won) << id;
    }
}

// In a battle he keeps the rules that it began with.
TEST_F(NewRules, ANewTitanIsToldOfWhenThePlayersOwnRulesKnowIt) {
    Change("battle.enemies", [](const JsonNode& shipped) {
        // Rows are added to a copy while the loop runs over the shipped table, so the loop is not
        // disturbed. The new titan is titan_desert under another id.
        JsonNode enemies = shipped;
        for (JsonNode enemy : shipped.Items()) {
            if (enemy.GetField("id").Str() != "titan_desert") continue;
            enemy.SetField("id", JsonNode("titan_new"));
            enemies.Add(enemy);
        }
        return enemies;
    });
    Pass(60);
    _server->Command("titan start 3 titan_new");
    // Asks for the alliance's data as this player would get it; the titan is left out as long as
    // his own rules lack it.
    const auto told = [&] { return Alliances(_server->World()).DataOf(Alliance(), &Stored()).TitanState; };
    EXPECT_FALSE(told());
    FollowRules();
    EXPECT_TRUE(told());
    // Exactly one notification may have come, so he hears of the titan once his rules know it and
    // is not told twice.
    EXPECT_EQ(std::ranges::count(_player->Frames, "UpdateAllianceDataNotification"), 1);
}

// All are on at once, and one thing after the other goes that they refer to.
TEST_F(NewRules, EveryContestEndsAndPaysWhateverIsTakenOutMeanwhile) {
    _server->Command("hexmap begin");
    FollowClock();
    _player->SignUp(*_server->World().Rules()->PvpEvents->GetLastStartedEvent(_clock));
    Do(std::make_shared<StartRaidSeasonOperation>());
    const auto defense = std::make_shared<UpdateAllianceWarDefenseTeamOperation>();
    // The main team also serves as the war defence and has to be set before the war is matched and
    // started.
    defense->Team = _player->State->Heroes->GetMainTeam(0);
    Do(defense);
    _server->Command("war match buff");
    _server->Command("war start");
    // Prepares the last of the three fields that the path below walks over.
    _server->Command("hexmap hide nothing 514");
    const auto walk = std::make_shared<HexMapMovePlayerOperation>();
    walk->Path = {512, 513, 514};
    Do(walk);
    _server->Command("titan start 3 titan_desert");
    {
        // Lives for this block only, around the lookup of the titan and the start of the battle.
        const RulesClock now(_clock);
        Do(std::make_shared<StartTitanBattleOperation>(Titans(_server->World()).Of(1)->Titan, 0));
    }
    TakeSeed();
    FightAndFinish(4);

    // One entry goes per round, followed by an hour for the server to meet the gap before the next
    // one goes.
    for (const auto& [table, id] : {std::pair("other.logic.alliance.warRules", "buff"),
                                    {"other.logic.events.hexMap.titanEnemyIds", "titan_desert"},
                                    {"battle.enemies", "titan_desert"},
                                    {"other.logic.events.hexMap.hordeLevelIds", "quest_monster_island_burrow"},
                                    {"quests.questLines", "monster_island_burrow"}}) {
        TakeOutOf(table, id);
        PassHours(1);
    }
    // These tables keep their first row, so a reward looked up by a later row has to be dealt with
    // too.
    for (const char* table : {"alliance.titanLootTiers", "alliance.rareTitanLootTiers", "alliance.warLootTiers",
                              "events.hexMap.rewardsByEventId", "pvpEvents.rewards"}) {
        Change(std::string("other.logic.") + table, OnlyFirst);
        PassHours(1);
    }
    // Emptying the calendars removes the entries of contests that are still running, and these
    // have to end and pay all the same.
    for (const char* calendar : {"events.recurringEventEntries", "pvpEvents.pvpEventEntries", "raids.seasonEntries"}) {
        Change(std::string("other.logic.") + calendar, [](const auto&) { return JsonNode::Array(); });
        PassHours(1);
    }
    // Eight days in steps of one day give the contests time to end.
    for (int32_t day = 0; day < 8; day++) Pass(86'400);

    // Only the kinds matter here: how often a prize is pending or what it holds is not checked.
    std::set<PendingOperationType> prizes;
    for (const auto& pending : Stored().PendingOperations) prizes.insert(pending->OperationType());
    for (const auto prize : {PendingOperationType::TitanResult, PendingOperationType::AllianceWarResult,
                             PendingOperationType::HexMapRewards, PendingOperationType::PvpEventRewards,
                             PendingOperationType::ApplyPvpSeasonRewards}) {
        EXPECT_TRUE(prizes.contains(prize)) << NameOf(prize);
    }
    // The player takes up the changed rules first and then the prizes, which he must be able to
    // apply without a conflict.
    FollowRules();
    _player->TakeOver();
    _player->Update();
    EXPECT_FALSE(_player->Conflict);
}

TEST_F(NewRules, ATournamentThatIsMovedTakesPlayersWhoHaveNotHeardOfIt) {
    _server->Command("tournament begin");
    FollowClock();
    // A copy of the tournament as the player knows it, taken before the change and used for
    // signing up afterwards.
    const PvpEventDefinition known = *_server->World().Rules()->PvpEvents->GetLastStartedEvent(_clock);
    Change("other.logic.pvpEvents.pvpEventEntries", [](const JsonNode& shipped) {
        JsonNode moved = JsonNode::Array();
        for (JsonNode tournament : shipped.Items()) {
            // Start and end both move an hour earlier, so the length stays the same and only the
            // position differs from what the player knows.
            for (const char* time : {"startTime", "endTime"})
                tournament.SetField(time, JsonNode(tournament.GetField(time).Long() - 3600));
            moved.Add(tournament);
        }
        return moved;
    });
    _player->SignUp(known);
    _player->Update();
    ASSERT_FALSE(_player->Conflict);
    FollowRules();
    // Waits until registration ends by the old times, which are the later ones, so it is over by
    // both.
    Pass(known.RegistrationEndTime - _clock);
    Do(std::make_shared<RequestPvpEventOpponentOperation>());
    EXPECT_NE(dynamic_cast<const OpponentDataResponse&>(*_player->Results.at(0)).Data, nullptr);
}

TEST_F(NewRules, ASeasonThatIsMovedKeepsItsPassOnBothSides) {
    // The same operation is used again after each change. While the season goes on it must not
    // reset anything; after the season it must.
    const auto start = std::make_shared<StartNewChallengeSeasonOperation>();
    Do(start);
    const auto gift = std::make_shared<ApplyEventFinalResultsPendingOperation>();
    // Gives the season pass and 100 points as event rewards, so the test has two values to find
    // again later.
    gift->DifficultyToResult.Add(QuestLineDifficulty::EventEasy,
                                 {.Rewards = {{EntityType::SeasonPass, ShopLogic::SeasonPassProductId, 1},
                                              {EntityType::ChallengeSeasonPoints, {}, 100}}});
    // Pushed to the server's copy of the player; receiving and taking over then brings the gift to
    // his own side.
    _server->World().Push(Stored(), gift);
    Pass(1);
    _player->Receive();
    _player->TakeOver();
    // Moves the seasons a day later and then a day earlier. The current one must stay active both
    // times, with its pass and its points.
    for (const int64_t days : {1, -1}) {
        Change("other.logic.challengeSeasons.recurringChallengeSeasons.challengeSeasonsEntries",
               [&](const JsonNode& shipped) {
                   JsonNode seasons = JsonNode::Array();
                   for (JsonNode season : shipped.Items()) {
                       for (const char* time : {"startTime", "endTime"})
                           season.SetField(time, JsonNode(season.GetField(time).Long() + days * 86'400));
                       seasons.Add(season);
                   }
                   return seasons;
               });
        FollowRules();
        EXPECT_TRUE(_player->State->ChallengeSeason->IsChallengeSeasonActive()) << days;
        Do(start);
        EXPECT_TRUE(_player->State->ChallengeSeason->SeasonPassPurchased) << days;
        EXPECT_EQ(_player->State->ChallengeSeason->PointsEarned, 100) << days;
    }
    // After 28 days another season begins, and the pass must not carry over into it.
    Pass(28 * 86'400);
    Do(start);
    EXPECT_FALSE(_player->State->ChallengeSeason->SeasonPassPurchased);
}

}  // namespace
}  // namespace morvik
