/*
 * Checks raid seasons, tournaments, challenge events, challenge seasons, invites and minigame
 * rewards against one player's state. Tests move the clock with Wait, act through Do, and deliver
 * results and rewards through Push; a rule that draws lots answers NeedRandom first and is
 * repeated with a seed. Reload swaps the rules in mid-run, with a calendar moved or houseRules
 * off, and what is owed or stored is compared afterwards. It also replaces the whole GameProgress,
 * so references into the former state end there.
 */
#include <gtest/gtest.h>

#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/common/glh.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/minigames/mini_game_operations.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/root_operations.h"
#include "tests/rules/other_servers.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

constexpr int64_t OneDay = 86'400;

class CompetitionTest : public PlayerTest {
protected:
    // Begin builds a new player, so a test that calls it goes on without this tutorial and
    // experience.
    CompetitionTest() {
        Do<CompleteTutorialOperation>(R"("tutorial": "Onboarding")");
        State().AddXp(100'000);
    }
    const LogicConfiguration& Rules() { return *State().Config; }
    // Wait takes a duration, so the absolute time is turned into one; a moment already past would
    // give a negative wait.
    void WaitUntil(int64_t time) { Wait(time - State().Time); }
    const GenericEventDefinition& NextEvent(EventType type) {
        return *Rules().Events->GetFirstMatchingEvent([&](auto& event) { return event.Type == type; }, State().Time);
    }
    // Tests that start a raid season call this first. The stronghold levels and the resources have
    // to come before the order to build, and the day at the end gives the construction time to
    // finish.
    void BuildWatchtower() {
        for (int i = 0; i < 3; i++) State().Base->IncreaseBuildingLevel("stronghold");
        State().AddIron(5000, false);
        State().AddFood(5000, false);
        Do<CreateBuildingOperation>(R"("type": "Watchtower", "slot": "watchtower")");
        Wait(OneDay);
    }
    // Sends a battle result in which Trophies is the total after the fight and the delta is
    // reckoned from the season trophies held at the moment of the call. From 600, Raid(1250)
    // carries +650 and a following Raid(1100) carries -150. With secondsAgo the battle lies in the
    // past although its result arrives now.
    void Raid(int32_t trophiesAfter, int64_t secondsAgo = 0) {
        const auto result = std::make_shared<ApplyPvpBattleResultOperation>();
        result->Trophies = trophiesAfter;
        result->CountedSeason = State().RaidSeasonState->SeasonStartTime;
        result->Result.emplace().ServerTime = State().Time - secondsAgo;
        result->Result->TrophyDelta = trophiesAfter - State().SeasonTrophies();
        Push(result);
    }
};

TEST(RankRewards, ARankEarnsEveryTierThatItReaches) {
    // The limits run from the widest tier to the narrowest, and -1 sets no limit. Rank 5 is within
    // 100 and 10 but not within 1, so its tier is 2 and it receives the lists of tiers 0, 1 and 2.
    // Rank 0 is no rank at all and yields -1, not the best tier.
    const RankRewards rewards = {{-1, 100, 10, 1}, std::vector<RankRewardList>(4, {{{EntityType::Gold, {}, 1}}})};
    for (const auto& [rank, tier] : {std::pair(1, 3), {5, 2}, {10, 2}, {11, 1}, {101, 0}}) {
        EXPECT_EQ(rewards.GetCurrentTier(rank), tier) << rank;
        EXPECT_EQ(std::ssize(rewards.GetRewards(rank)), tier + 1) << rank;
    }
    EXPECT_EQ(rewards.GetCurrentTier(0), -1);
}

TEST(RaidsHistory, CountsTheLatestRunOfAttacksAndFindsWhatToAvenge) {
    RaidsHistory history;
    // Six results go into a history of five, so the oldest, the defense against C, is pushed out.
    history.Init(true, 5);
    for (const auto& [opponent, defense] :
         {std::pair("C", true), {"A", false}, {"A", true}, {"A", false}, {"A", false}, {"B", false}}) {
        RaidResult result;
        result.Opponent.Id = opponent;
        result.IsDefense = defense;
        history.AddResult(result);
    }
    // The count for A goes back to his last attack on the player: two attacks follow it, and the
    // one before it no longer counts. The later fight with B does not break the run.
    EXPECT_EQ(history.GetOpponentRetryCount("A"), 2);
    EXPECT_EQ(history.GetOpponentRetryCount("B"), 1);
    EXPECT_FALSE(history.FindRaidToRevenge("C")) << "it has fallen out";
    history.Init(false, 5);  // new rules
    // Without C the remaining results start with an attack on A, which puts the unseen defense at
    // index 1.
    EXPECT_EQ(history.GetUnseenDefenseResults().Keys().ToList(), std::vector{1});
    // This was the one defense against A still kept, so once it is marked nothing is left to
    // avenge.
    history.FindRaidToRevenge("A")->Revenged = true;
    EXPECT_FALSE(history.FindRaidToRevenge("A"));
}

TEST_F(CompetitionTest, OnEveryDayAnEventATournamentAndTwoSeasonsAreOn) {
    // Each look comes a day after the last, so a gap of a day or more in a calendar fails with the
    // number of the day on which it is seen.
    for (int day = 0; day < 90; day++, Wait(OneDay)) {
        // Events that require an alliance are left out, so one that is open to a player without an
        // alliance has to be running.
        const auto ofAnybody = [](const GenericEventDefinition& event) { return !event.RequiresAlliance(); };
        EXPECT_TRUE(State().Events->GetMostRecentActiveEvent(ofAnybody)) << day;
        EXPECT_FALSE(State().PvpEvents->IsFinished()) << day;
        EXPECT_TRUE(State().RaidSeasonState->ActiveSeason()) << day;
        EXPECT_GT(State().ChallengeSeason->ChallengeTimeLeft(), 0) << day;
    }
}

TEST_F(CompetitionTest, AnEventThatWasPlayedWaitsForItsResultsAndOneThatWasNotCloses) {
    const GenericEventDefinition& event = NextEvent(EventType::RecurringChallenge);
    // Moves on to the next round and tells whether it was started. Rounds are recognised by Id,
    // because the recurring event comes back under the same one.
    const auto start = [&] {
        WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime());
        return GLH::Any(Do<StartChallengeEventsOperation>().StartedEvents,
                        [&](auto* it) { return it->Id == event.Id; });
    };
    const auto closed = [&] { return State().Events->GetChallengeEventState(event.Type)->RewardsCollected; };
    ASSERT_TRUE(start());
    // An event that was joined but never marked as started stays open up to the last second of its
    // quarantine and closes by itself at the end, with no results needed.
    WaitUntil(event.QuarantineEndTime - 1);
    EXPECT_FALSE(closed());
    Wait(1);
    EXPECT_TRUE(closed());

    ASSERT_TRUE(start());
    // From here the event counts as played, so it no longer closes by itself, and the next round
    // cannot start until the results have come.
    State().Events->GetChallengeEventState(event.Id)->MarkStarted();
    EXPECT_FALSE(start()) << "the results of the last one are missing";

    const int32_t gems = State().Gold;
    // Push sends a copy made through JSON, so this one object can be altered and sent again
    // further down.
    const auto results = std::make_shared<ApplyEventFinalResultsPendingOperation>();
    results->EventId = event.Id;
    results->DifficultyToResult.Add(QuestLineDifficulty::EventEasy,
                                    {QuestLineDifficulty::EventEasy, 9, 1, {{EntityType::Gold, {}, 40}}});
    Push(results);
    EXPECT_EQ(State().Gold, gems + 40);
    EXPECT_TRUE(closed());
    EXPECT_TRUE(start());

    // Those of an earlier run come late: they are paid, and this one goes on.
    results->EventStartTime = event.StartTime();
    // The start time set here is that of the first round, looked up at the top of the test. It
    // differs from the start of the round now open, and by this the two are told apart: 40 more
    // gems are paid, but the open round is not closed.
    Push(results);
    EXPECT_EQ(State().Gold, gems + 80);
    EXPECT_FALSE(closed());

    // On other servers they close this one, and nothing is paid for an event of which the player has no state.
    Reload(ConfigurationWith(R"({"houseRules": [false]})"));
    Push(results);
    EXPECT_EQ(State().Gold, gems + 120);
    EXPECT_TRUE(closed());
    results->EventId = "gone";
    Push(results);
    EXPECT_EQ(State().Gold, gems + 120);
}

TEST_F(CompetitionTest, ARaidSeasonCountsItsBattlePhaseAndPaysOnce) {
    BuildWatchtower();
    WaitUntil(State().RaidSeasonState->ActiveSeasonEndTime());
    // The trophies are added after the old season has ended and before the new one is joined, so
    // that joining has something to cut back, from 700 to 600.
    State().AddTrophies(700, true);
    Do<StartRaidSeasonOperation>();
    EXPECT_EQ(State().SeasonTrophies(), 600) << "back to where the tier begins";
    Raid(1250);
    Raid(1100);
    EXPECT_EQ(State().RaidSeasonState->CurrentRewardTier(), "platinum");

    // One second before its end the season is already in its cooldown, where battles no longer
    // count. The 2000 is therefore ignored and the 1100 stays.
    WaitUntil(State().RaidSeasonState->ActiveSeasonEndTime() - 1);
    Raid(2000);
    EXPECT_EQ(State().SeasonTrophies(), 1100);
    Wait(1);
    EXPECT_FALSE(State().RaidSeasonState->AllowedToParticipate());
    // After the end the trophies stay as they are too, and the delta of +40 that was sent is
    // stored as 0, so that the history does not show a gain that was never given.
    Raid(1140);
    EXPECT_EQ(State().SeasonTrophies(), 1100);
    EXPECT_EQ(State().RaidsHistory->GetAllResults().back()->TrophyDelta, 0) << "nothing is promised";
    const auto others = std::make_shared<ApplyPvpBattleResultOperation>();
    others->Result.emplace().ServerTime = State().Time;
    others->Result->TrophyDelta = -5;
    Push(others);
    EXPECT_EQ(State().RaidsHistory->GetAllResults().back()->TrophyDelta, -5) << "another server keeps it so";
    EXPECT_EQ(State().SeasonTrophies(), 1100);
    // The clock stands exactly at the end of the season. Going back by the cooldown and one second
    // more puts the battle into the last second of the battle phase, so it still counts. What
    // decides is when the battle was fought, not when the result arrives.
    Raid(1900, Rules().Raids->RaidSeasonCooldownPeriod + 1);
    EXPECT_EQ(State().RaidSeasonState->CurrentRewardTier(), "diamond") << "told late, but fought in the season";

    const int32_t gems = State().Gold;
    // The rewards are applied directly and not through Push, since Push would work on a copy and
    // TierRewardsReceived could not be read here.
    ApplyRaidSeasonRewardsPendingOperation rewards;
    rewards.RandomSeed = 5;
    rewards.Ranking = 25;
    rewards.Apply(State());
    EXPECT_FALSE(rewards.TierRewardsReceived.empty());
    EXPECT_GE(State().Gold, gems + 20 + 30);
    EXPECT_TRUE(State().RaidSeasonState->AllowedToParticipate());
    // The first payment has settled the season, so a second one must throw instead of paying
    // again.
    EXPECT_THROW(rewards.Apply(State()), GameLogicException);

    // The server has counted two raids on him before it heard that he has joined the next season.
    Do<StartRaidSeasonOperation>();
    const int32_t trophies = State().SeasonTrophies();
    // The totals 95 and 90 belong to another season, as CountedSeason 0 says. Taking them over
    // would throw the player down to 90, so only the two deltas of -5 are applied, which makes
    // -10.
    for (const int32_t serversCount : {95, 90}) {
        const auto old = std::make_shared<ApplyPvpBattleResultOperation>();
        old->Trophies = serversCount;
        old->CountedSeason = 0;
        old->Result.emplace().ServerTime = State().Time;
        old->Result->TrophyDelta = -5;
        Push(old);
    }
    EXPECT_EQ(State().SeasonTrophies(), trophies - 10);
}

TEST_F(CompetitionTest, ThreeDaysOfATournament) {
    const PvpEventDefinition& next = *Rules().PvpEvents->GetNextEvent(State().Time);
    WaitUntil(next.StartTime());
    State().Heroes->DonateAllHeroes(false, false, false, false);
    State().AddFood(5000, false);
    PvpEventState& tournament = *State().PvpEvents;

    RegisterToPvpEventOperation registration;
    // A refused registration must not leave half its work behind: the player can still register
    // afterwards.
    registration.Team = TeamDefinition::EmptyTeam();
    EXPECT_THROW(State().Apply(registration), GameLogicException);
    EXPECT_TRUE(tournament.CanRegister()) << "nothing was paid";
    registration.Team =
        State().Heroes->GetBestPvpEventDefenseTeam(next.RarityRequirementsId, next.ElementRequirementsId);
    // An opponent left from an earlier tournament must be gone after registration, or the player
    // would meet him in the new one.
    State().Battling->RaidEventOpponent = std::make_shared<OpponentData>();  // of the last tournament
    State().Apply(registration);
    EXPECT_FALSE(State().Battling->RaidEventOpponent);
    EXPECT_FALSE(tournament.CanBattle());
    EXPECT_EQ(State().Heroes->CanUpdatePvpEventDefenseTeam(registration.Team), OperationResult::Ok);

    // The defense team may be changed until registration ends, and from that second on it is
    // fixed.
    WaitUntil(next.RegistrationEndTime);
    EXPECT_EQ(State().Heroes->CanUpdatePvpEventDefenseTeam(registration.Team), OperationResult::OutOfTime);
    // The general team operation can name the same team by its id, so it has to respect the
    // deadline as well. Otherwise the check above could be bypassed.
    UpdateRequirementTeamOperation detour;
    detour.TeamId = Heroes::GetPvpEventDefenseTeamId(next.RarityRequirementsId, next.ElementRequirementsId);
    detour.Team = registration.Team;
    EXPECT_THROW(State().Apply(detour), GameLogicException);
    // Each defeat costs one attack and one life. After four of them the lives are used up while
    // one of the five attacks is left, so it is the lives that stop the player.
    for (int lost = 0; lost < 4; lost++) {
        ASSERT_TRUE(tournament.CanBattle());
        tournament.AddAvailableAttacks(-1);
        tournament.UpdateLives(false);
    }
    EXPECT_FALSE(tournament.CanBattle());
    // One second before the first full day nothing has been refilled, and the single attack is
    // still there.
    Wait(OneDay - 1);
    EXPECT_EQ(tournament.AvailableAttacks, 1);
    // This leads to 500 seconds past the second full day, thus into the third. Two refills have
    // come due, yet the attacks stand at 5 and do not pile up, and the refill time is the day's
    // boundary instead of the moment of looking.
    Wait(OneDay + 501);
    EXPECT_EQ(tournament.BattleDay(), 3);
    EXPECT_EQ(tournament.AvailableAttacks, 5);
    EXPECT_EQ(tournament.AttacksLastRefilledTime, next.RegistrationEndTime + 2 * OneDay);
    // Continuing gives back the chance to battle, which the refill of attacks alone does not do
    // for a player without lives.
    Do<ContinuePvpEventOperation>();
    EXPECT_TRUE(tournament.CanBattle());

    // A lower tier is better here. Rank 0 stands for no rank and must fall into the last tier,
    // along with rank 21, instead of ahead of rank 1.
    for (const auto& [rank, tier] : {std::pair(1, 0), {3, 1}, {10, 2}, {11, 3}, {21, 4}, {0, 4}}) {
        EXPECT_EQ(Rules().PvpEvents->GetLootTier(rank, 40), tier) << rank;
    }
}

// The shipped rules, with one of their calendars moved.
std::shared_ptr<const LogicConfiguration> RulesWithMoved(const char* section, const char* calendar, int64_t seconds,
                                                         bool houseRules = true) {
    // The rules are read afresh at each call, so seconds count from the shipped calendar and moves
    // do not add up.
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    JsonNode logic = record.OtherConfig.GetField("logic"), part = logic.GetField(section), moved = JsonNode::Array();
    for (JsonNode entry : part.GetField(calendar).Items()) {
        // Start and end are shifted by the same amount, which keeps the length of each entry.
        for (const char* time : {"startTime", "endTime"})
            entry.SetField(time, JsonNode(entry.GetField(time).Long() + seconds));
        moved.Add(entry);
    }
    // The new calendar is set back level by level, into its section, then into logic, then into
    // the record, before Apply builds the rules from it.
    part.SetField(calendar, moved);
    logic.SetField(section, part);
    logic.SetField("houseRules", JsonNode(houseRules));
    record.OtherConfig.SetField("logic", logic);
    const std::shared_ptr<const ClientConfig> config = record.Apply();
    // The result points at Logic but shares ownership of the whole ClientConfig, which therefore
    // lives as long as anyone holds these rules.
    return {config, &config->Logic};
}

TEST_F(CompetitionTest, WhatIsMovedWhileItRunsGoesOn) {
    BuildWatchtower();
    WaitUntil(State().RaidSeasonState->ActiveSeasonEndTime());
    State().AddTrophies(700, true);
    Do<StartRaidSeasonOperation>();
    // The season just joined is moved an hour ahead, two days back and nine days ahead. In each
    // case the player must not be asked to join again, and ten days later he must be taking part
    // in the season then active.
    for (const int64_t seconds : {OneDay / 24, -2 * OneDay, 9 * OneDay}) {
        Reload(RulesWithMoved("raids", "seasonEntries", seconds));
        EXPECT_FALSE(State().RaidSeasonState->AllowedToParticipate()) << seconds;
        Wait(10 * OneDay);
        EXPECT_TRUE(State().RaidSeasonState->ParticipatingInActiveSeason()) << seconds;
        // The clock goes back by the same ten days, so that the next shift is tried from the same
        // moment.
        State().CatchUp(State().Time - 10 * OneDay);
    }

    // A day into the event there is room to move it an hour back and still find it running.
    WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime() + OneDay);
    const std::string event = Do<StartChallengeEventsOperation>().StartedEvents.front()->Id;
    State().Events->GetChallengeEventState(event)->MarkStarted();
    const auto results = std::make_shared<ApplyEventFinalResultsPendingOperation>();
    results->EventId = event;
    // The start time is noted before the move, as a server would have sent it. The results must
    // still find their event when the calendar says an hour earlier.
    results->EventStartTime = State().Events->GetChallengeEventState(event)->EventStartTime;
    Reload(RulesWithMoved("events", "recurringEventEntries", -3600));
    const GenericEventDefinition* running = State().Events->GetOngoingEvent(EventType::RecurringChallenge);
    ASSERT_TRUE(running && State().Events->GetChallengeEventState(*running));
    EXPECT_TRUE(State().Events->GetChallengeEventState(*running)->NeedsReward());
    Push(results);
    EXPECT_FALSE(State().Events->GetChallengeEventState(*running)->NeedsReward()) << "they were sent before the move";

    WaitUntil(Rules().PvpEvents->GetNextEvent(State().Time)->StartTime());
    State().Heroes->DonateAllHeroes(false, false, false, false);
    PvpEventState& tournament = *State().PvpEvents;
    RegisterToPvpEventOperation registration;
    registration.Team = State().Heroes->GetBestPvpEventDefenseTeam(tournament.RarityRequirementsId(),
                                                                   tournament.ElementRequirementsId());
    State().Apply(registration);
    const auto rewards = std::make_shared<ApplyPvpEventRewardsPendingOperation>();
    // This start time is also taken before the move, and the rewards pushed at the end must be
    // accepted with it.
    rewards->EventStartTime = tournament.RegisteredEventStartTime;
    rewards->LootTier = 99;  // of a longer table
    WaitUntil(tournament.ActiveEvent()->RegistrationEndTime + OneDay);
    // These rules switch tournaments off and ask for level 100. Both bar newcomers, but not a
    // player who is already registered.
    Reload(ConfigurationWith(R"({"pvpEvents": {"pvpEventsEnabled": [false], "pvpEventsXpLevelRequirement": [100]}})"));
    EXPECT_TRUE(State().PvpEvents->CanBattle() && State().PvpEvents->CanSeeTournament()) << "he has signed up";
    Reload(RulesWithMoved("pvpEvents", "pvpEventEntries", 3600));
    EXPECT_TRUE(State().PvpEvents->CanBattle());
    // The refill time is compared with the active event of the new rules, so it must have moved
    // along with the tournament.
    EXPECT_EQ(State().PvpEvents->AttacksLastRefilledTime,
              State().PvpEvents->ActiveEvent()->RegistrationEndTime + OneDay);
    Push(rewards);
    EXPECT_TRUE(State().PvpEvents->RewardsCollected);
}

// Whoever moved with their calendars would come to another state than they do, at each start again.
TEST_F(CompetitionTest, OnOtherServersWhoeverHasJoinedKeepsTheFormerTimes) {
    BuildWatchtower();
    WaitUntil(State().RaidSeasonState->ActiveSeasonEndTime());
    Do<StartRaidSeasonOperation>();
    WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime());
    Do<StartChallengeEventsOperation>();
    PvpEventState& tournament = *State().PvpEvents;
    // The registration is written straight into the state, since the stored start time is all that
    // matters for this check.
    tournament.RegisteredEventStartTime = Rules().PvpEvents->GetNextEvent(State().Time)->StartTime();
    // The hash covers the stored times, so a start that shifted one of them would show. The three
    // calendars are moved one at a time, and a failure names its section.
    const int32_t hash = JsonHandler::Hash(State());
    for (const auto& [section, calendar] :
         {std::pair("raids", "seasonEntries"), {"pvpEvents", "pvpEventEntries"}, {"events", "recurringEventEntries"}}) {
        Reload(RulesWithMoved(section, calendar, 3600, false));
        EXPECT_EQ(JsonHandler::Hash(State()), hash) << section;
    }
}

// Others refuse it, so whoever took it there would be refused at each start.
TEST_F(CompetitionTest, WhatIsOwedForSomethingThatHasGoneIsPaidOnOurOwnServerOnly) {
    const auto titan = std::make_shared<TitanResultPendingOperation>();
    titan->EnemyConfigId = "gone";
    titan->RewardTier = titan->PlayerVisibleRewardTier = 1;
    // A copy is needed, as changing the shared object would change the first case too. This one
    // names another enemy and fails on the loot tier instead.
    const auto lootOfTitan = std::make_shared<TitanResultPendingOperation>(*titan);
    lootOfTitan->EnemyConfigId = "titan_volcano";
    lootOfTitan->RewardTier = 99;
    const auto war = std::make_shared<AllianceWarResultPendingOperation>();
    war->RewardTier = 99;
    const auto island = std::make_shared<HexMapRewardsPendingOperation>();
    island->EventId = "gone";
    island->AllianceRank = 1;
    const auto tournament = std::make_shared<ApplyPvpEventRewardsPendingOperation>();
    tournament->LootTier = 99;
    const auto season = std::make_shared<ApplyRaidSeasonRewardsPendingOperation>();
    season->Ranking = 1;
    // The chest operation already carries its seed and is wrapped in a pending operation, the way
    // the second pass of a rule arrives from the server.
    const auto wanted = std::make_shared<ContinueWithRandomPendingOperation>();
    const auto chest = std::make_shared<CollectWantedMissionRewardsOperation>();
    chest->Id = "gone";
    chest->RandomSeed = 7;
    wanted->Continuation = chest;
    const std::pair<const char*, std::shared_ptr<PendingOperation>> cases[] = {
        {"titan", titan},           {"titan's loot", lootOfTitan}, {"war", war},      {"island", island},
        {"tournament", tournament}, {"raid season", season},       {"wanted", wanted}};
    for (const auto& [name, owed] : cases) {
        for (const char* rules : {R"({"houseRules": [false]})", "{}"}) {
            SCOPED_TRACE(std::string(name) + rules);
            // Every combination gets a fresh player, so nothing paid in one case can touch the
            // next.
            Begin(rules);
            // The raid season case needs a season that is still unpaid and whose reward is unknown
            // to the rules. Both fields are set before the hash is taken, so that the later
            // difference comes from the push alone.
            State().RaidSeasonState->RewardsCollected = false;
            State().RaidSeasonState->SeasonRewardId = "gone";
            const int32_t before = JsonHandler::Hash(State());
            if (Rules().HouseRules) {
                Push(owed);
                EXPECT_NE(JsonHandler::Hash(State()), before);
            } else {
                EXPECT_ANY_THROW(Push(owed));
            }
        }
    }
}

TEST_F(CompetitionTest, AnEventThatIsPutOffOrComesBackOpensAgain) {
    // The second after the reload makes the state catch up under the new rules before anything is
    // asked of it.
    const auto move = [&](int64_t seconds) {
        Reload(RulesWithMoved("events", "recurringEventEntries", seconds));
        Wait(1);
    };
    const auto due = [&] { return State().Events->GetChallengeEventsToStart().size(); };
    WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime());
    Do<StartChallengeEventsOperation>();
    // The event already started now lies a day ahead, so it is not due at once, but when its new
    // time comes it must open again.
    move(OneDay);
    EXPECT_EQ(due(), 0u);
    Wait(OneDay);
    EXPECT_EQ(due(), 1u) << "it was put off";
    Do<StartChallengeEventsOperation>();
    EXPECT_EQ(due(), 0u);
    // Moves count from the shipped calendar, so the second one brings back the very times at which
    // the event was just started. It is due all the same, because in between it had vanished from
    // the present.
    move(100 * OneDay);
    move(OneDay);
    EXPECT_EQ(due(), 1u) << "it was gone";
}

TEST_F(CompetitionTest, WhatNewRulesEndHasEndedAlsoForWhoeverLooksLater) {
    WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime());
    Do<StartChallengeEventsOperation>();
    Reload(RulesWithMoved("events", "recurringEventEntries", OneDay));
    Do<ConfigUpdatedOperation>(R"("configId": 7)");
    // The copy is made right after the rule update. One player then goes on in two steps and the
    // other makes up the same time in a single one, and both must end with the same JSON. The
    // result may not depend on how often somebody looks in.
    const auto away = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(State()));
    away->Init(State().Config, false);
    Wait(1);
    Wait(OneDay);
    away->CatchUp(State().Time);
    EXPECT_TRUE(JsonHandler::Write(State()) == JsonHandler::Write(*away));
}

TEST_F(CompetitionTest, OthersOnlyNoteWhichRulesAreNew) {
    WaitUntil(NextEvent(EventType::RecurringChallenge).StartTime());
    Do<StartChallengeEventsOperation>();
    Reload(RulesWithMoved("events", "recurringEventEntries", OneDay, false));
    // The expectation is taken after the reload, so only the operation itself is judged. It may
    // change configId and nothing else.
    JsonNode expected = JsonHandler::Write(State());
    expected.SetField("configId", JsonNode(7));
    Do<ConfigUpdatedOperation>(R"("configId": 7)");
    EXPECT_TRUE(JsonHandler::Write(State()) == expected);
}

TEST_F(CompetitionTest, WhatASeasonLeavesUnclaimedIsClaimedOnceInTheNext) {
    Do<StartNewChallengeSeasonOperation>();
    const int32_t end = State().ChallengeSeason->CurrentChallengeSeasonPath()->LastMilestonePoints();
    // Beyond the last milestone each 500 points give a chest: 3 * 500 + 499 makes three, and the
    // remainder is one point short of a fourth.
    State().AddChallengeSeasonPoints(end + 3 * 500 + 499);
    const char* const first = R"("requiredPoints": 50, "claimFreeReward": true, "claimPremiumReward": false)";
    Do<ClaimChallengeSeasonMilestoneRewardOperation>(first);
    EXPECT_THROW(Do<ClaimChallengeSeasonMilestoneRewardOperation>(first), GameLogicException);
    EXPECT_EQ(State().ChallengeSeason->UnclaimedMilestoneRewards(), 19) << "each of the 20 milestones has a free one";
    // One of the three chests is opened here, which leaves 2 by our count, while the saved field
    // goes on saying 3.
    EXPECT_FALSE(DoWithSeed<ClaimChallengeSeasonAdditionalValorChestsOperation>().EntitiesReceived.empty());
    EXPECT_EQ(State().ChallengeSeason->UnclaimedAdditionalValorChests(), 2);
    const JsonNode season = JsonHandler::Write(*State().ChallengeSeason);
    EXPECT_EQ(season.GetField("pendingChestsToCollect").Long(), 3) << "as other servers count them";

    Wait(State().ChallengeSeason->ChallengeTimeLeft());
    Do<StartNewChallengeSeasonOperation>();
    // The reload makes sure that what was left unclaimed is kept in the saved state and not just
    // in memory.
    Reload();
    EXPECT_EQ(State().ChallengeSeason->PointsEarned, 0);
    const auto owned = [&](const std::string& id) { return State().Inventory->GetItemAmount(id); };
    IndexedDictionary<std::string, int32_t> before;
    // The amounts owned are noted for each item and then raised by what the claim shows. If they
    // match what is owned afterwards, nothing was paid unseen and nothing was shown without being
    // paid.
    for (const auto& [id, item] : Rules().Inventory->Items) before.Add(id, owned(id));
    const auto claim = DoWithSeed<ClaimPreviousChallengeSeasonRewardsOperation>(R"("seasonPassPurchased": true)");
    for (const auto* list : {&claim.FreeEntitiesReceived, &claim.ChestRewards}) {
        for (const EntityIdWithAmount& shown : *list) {
            if (shown.Type == EntityType::Item) before.Item(*shown.Id) += shown.Amount;
        }
    }
    for (const auto& [id, amount] : before)
        EXPECT_EQ(owned(id), amount) << id << " is received as often as it is shown";
    EXPECT_EQ(claim.FreeEntitiesReceived.front().Id, "lottery_basic") << "the first was claimed in time";
    EXPECT_TRUE(claim.PremiumEntitiesReceived.empty()) << "whatever the client says of the pass";
    EXPECT_FALSE(claim.ChestRewards.empty());
    EXPECT_FALSE(State().ChallengeSeason->CanClaimPreviousSeasonRewards());

    // Exactly the points of the last milestone, so this season leaves all its milestones but no
    // additional chest.
    State().AddChallengeSeasonPoints(end);
    const auto nextSeason = [&] {
        Wait(State().ChallengeSeason->ChallengeTimeLeft());
        Do<StartNewChallengeSeasonOperation>();
    };
    nextSeason();
    const char* const pass = R"("seasonPassPurchased": false)";
    // The claim is begun here, but its seed comes only two seasons later. In between, 50 points
    // reach the first milestone of another season.
    Do<ClaimPreviousChallengeSeasonRewardsOperation>(pass, 0, OperationResult::NeedRandom);
    State().AddChallengeSeasonPoints(50);
    nextSeason();
    nextSeason();
    // What is kept beyond the common members must not enter the hash, or the servers would
    // disagree about this player.
    EXPECT_EQ(JsonHandler::Hash(State()), JsonHandler::Hash(*AsOthersKeepIt(State())));
    Reload();
    const auto late = Do<ClaimPreviousChallengeSeasonRewardsOperation>(pass, 7).FreeEntitiesReceived;
    // The full season brings its 20 free rewards and the 50 points add the first one of the season
    // after it, which is why that reward stands last.
    EXPECT_GT(late.size(), 20u) << "the seed of who was away for whole seasons brings what he left in each";
    const auto& milestones = State().ChallengeSeason->CurrentChallengeSeasonPath()->Milestones;
    EXPECT_EQ(late.back(), milestones.Entries().front().Value.FreeReward) << "all that he reached in the last but one";
    EXPECT_FALSE(State().ChallengeSeason->CanClaimPreviousSeasonRewards());
}

TEST_F(CompetitionTest, AsManyChestsAreOpenedAsWereClaimedThoughTheSeasonEndsBefore) {
    Do<StartNewChallengeSeasonOperation>();
    ChallengeSeasonState& season = *State().ChallengeSeason;
    State().AddChallengeSeasonPoints(season.CurrentChallengeSeasonPath()->LastMilestonePoints() +
                                     9 * Rules().ChallengeSeasons->RequiredPointsForAdditionalValorChest);
    // The first pass fixes how many chests are claimed, and the seed in the second pass opens
    // them. The tests below let the season end between the two.
    const auto claim = [&] {
        Do<ClaimChallengeSeasonAdditionalValorChestsOperation>("", 0, OperationResult::NeedRandom);
    };
    const auto open = [&] {
        const auto opened = Do<ClaimChallengeSeasonAdditionalValorChestsOperation>("", 7);
        const auto isFood = [](const EntityIdWithAmount& entity) { return entity.Type == EntityType::Food; };
        return GLH::Count(opened.EntitiesReceived, isFood);  // each chest holds some
    };
    // This claim is made while the season runs and takes one chest, even though it is opened after
    // the end. The next is made after the end and takes the 8 left of 9, even though a new season
    // has begun by then.
    claim();
    Wait(season.ChallengeTimeLeft());
    EXPECT_EQ(open(), 1);
    claim();
    Do<StartNewChallengeSeasonOperation>();
    EXPECT_EQ(open(), 8);
}

// Whoever reckoned otherwise there could not claim them, and would be refused at each start.
TEST_F(CompetitionTest, OnOtherServersTheChestsThatASeasonLeavesPayTwice) {
    Reload(ConfigurationWith(R"({"houseRules": [false]})"));
    const int32_t end = Rules().ChallengeSeasons->ChallengeSeasonPaths.GetAt(0).Value.LastMilestonePoints();
    // Three seasons in a row are completed with two additional chests each and nothing is claimed,
    // so there is something older that can be forgotten.
    for (int i = 0; i < 3; i++) {
        Do<StartNewChallengeSeasonOperation>();
        State().AddChallengeSeasonPoints(end + 2 * Rules().ChallengeSeasons->RequiredPointsForAdditionalValorChest);
        Wait(State().ChallengeSeason->ChallengeTimeLeft());
    }
    Do<ClaimChallengeSeasonAdditionalValorChestsOperation>("", 0, OperationResult::NeedRandom);
    Do<StartNewChallengeSeasonOperation>();
    const auto food = [](const EntityIdWithAmount& entity) { return entity.Type == EntityType::Food; };
    // Here the number is settled when the seed arrives and not when the claim is made, the reverse
    // of the test above.
    const auto late = Do<ClaimChallengeSeasonAdditionalValorChestsOperation>("", 7).EntitiesReceived;
    EXPECT_EQ(GLH::Count(late, food), 1) << "one of two, since the next season runs";

    // The rules in use are changed in place by removing the last milestone from every path. The
    // reload that follows puts other rules in their place.
    auto& paths = std::const_pointer_cast<LogicConfiguration>(State().Config)->ChallengeSeasons->ChallengeSeasonPaths;
    for (const std::string& id : paths.Keys()) paths.Item(id).Milestones.Remove(end);
    EXPECT_FALSE(State().ChallengeSeason->CanClaimPreviousSeasonRewards()) << "they refuse what has gone";
    Reload(ConfigurationWith(R"({"houseRules": [false]})"));

    const auto owned = [&] {
        return GLH::Sum(Rules().Inventory->Items.Keys(),
                        [&](auto& id) { return State().Inventory->GetItemAmount(id); });
    };
    const int32_t before = owned();
    const auto claim = DoWithSeed<ClaimPreviousChallengeSeasonRewardsOperation>(R"("seasonPassPurchased": false)");
    // Only the items in the free list are added up. What is owned must grow by more than that, as
    // the chests left over pay on top of it.
    const int32_t told = ShopConfiguration::GetEntityAmountByType(claim.FreeEntitiesReceived, EntityType::Item);
    EXPECT_EQ(GLH::Count(claim.FreeEntitiesReceived, food), 2) << "the path has two, and earlier seasons are forgotten";
    EXPECT_GT(owned() - before, told);
    EXPECT_THROW(Do<ClaimPreviousChallengeSeasonRewardsOperation>(R"("seasonPassPurchased": false)", 7),
                 GameLogicException)
        << "nothing is owed when the seed comes";
}

TEST_F(CompetitionTest, InvitesAndMinigameLevelsPayEachStepOnce) {
    // Four successful invites make two rewards due. They pay 50 and then 100 gems, and a third
    // claim has to throw.
    for (int i = 0; i < 4; i++) Push(std::make_shared<InviteSenderSuccessfulInviteResultPendingOperation>());
    const int32_t gems = State().Gold;
    EXPECT_EQ(State().Virality->UnclaimedInviteSenderRewardsCount(), 2);
    Do<ClaimInviteSenderRewardOperation>();
    Do<ClaimInviteSenderRewardOperation>();
    EXPECT_THROW(Do<ClaimInviteSenderRewardOperation>(), GameLogicException);
    EXPECT_EQ(State().Gold, gems + 50 + 100);

    Do<ValidateInviteCodeOperation>(R"("inviteCode": "ABCDEFG", "manualValidation": true)");
    EXPECT_FALSE(State().IsConsistent()) << "until the answer has come";
    // The server's answer is imitated by writing its outcome into the state, which ends the
    // waiting.
    State().Virality->InvitedBy = "";
    State().Virality->InviteValidationState = InviteValidationState::InvalidCodeFailure;
    EXPECT_TRUE(State().IsConsistent());
    // The level is raised to the one required, so that the refusal can only be due to the code.
    State().Progression->XpLevel = Rules().Virality->InviteReceiverRewardClaimedAtXpLevel;
    EXPECT_FALSE(State().Virality->CanClaimInviteReceiverReward()) << "the code was typed, and wrong";
    Do<ValidateInviteCodeOperation>(R"("inviteCode": "BCDEFGH")");
    EXPECT_TRUE(State().Virality->CanClaimInviteReceiverReward()) << "one from a link counts once it was tried";
    EXPECT_FALSE(State().IsConsistent()) << "the second code waits for its own answer";

    // Level 2 is completed twice and ahead of level 0. Neither is refused, and the three
    // completions together bring 5 gems.
    for (const char* level : {"2", "2", "0"})
        Do<CompleteMiniGameLevelOperation>(std::string(R"("levelIndex": )") + level);
    EXPECT_EQ(State().Gold, gems + 150 + 5);
    EXPECT_THROW(Do<CompleteMiniGameLevelOperation>(R"("levelIndex": 8)"), GameLogicException);
}

}  // namespace
}  // namespace morvik
