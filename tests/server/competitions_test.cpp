/*
 * Plays raid seasons, scored events and tournaments on an in-process server and checks who is sent
 * which rewards, how often and with what rank. Players are either put straight into the world with
 * a prepared state or come as clients that can act while disconnected. Time moves through Now or
 * through server commands; a tick or a command then makes the server settle what has ended. What
 * was sent is read from the player's PendingOperations. Many tests hinge on order: whether a
 * sign-up, fight or season break reaches the server before or after that settling.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "core/json/json_text.h"
#include "core/support/files.h"
#include "net/messages/leaderboard_messages.h"
#include "net/messages/player_messages.h"
#include "net/messages/progress_messages.h"
#include "net/messages/session_messages.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/profile/player_info.h"
#include "rules/state/game_progress.h"
#include "server/events/event_standings.h"
#include "server/game_server.h"
#include "server/population/careers.h"
#include "server/public_data.h"
#include "server/quests/quest_calendar.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class CompetitionsAtTheServer : public testing::Test {
protected:
    // With a token he is a real player, who is sent things and takes none of them over.
    ServerPlayer& AddVeteran(int32_t trophies, const std::string& token = "",
                             const std::function<void(GameProgress&)>& adjust = {}) {
        // The state is finished, adjust included, before the world gets it, so the server meets
        // these deeds as something it has no record of.
        const std::shared_ptr<GameProgress> state = VeteranInSeason(trophies);
        if (adjust) adjust(*state);
        return World().AddPlayer(state, token);
    }
    std::shared_ptr<GameProgress> VeteranInSeason(int32_t trophies) {
        std::shared_ptr<GameProgress> state = World().NewState();
        MakeVeteran(*state);
        // Joining comes first, because the trophies added next are to count for the season.
        StartRaidSeasonOperation join;
        state->Apply(join);
        // Adds the difference, so the total comes out right whatever the veteran starts with: from
        // 120, asking for 500 adds 380.
        state->AddTrophies(trophies - state->SeasonTrophies(), true);
        return state;
    }
    template <class T>
    static std::vector<const T*> SentTo(const ServerPlayer& player) {
        // The pointers still belong to player.PendingOperations and die when that list is cleared.
        std::vector<const T*> sent;
        for (const auto& pending : player.PendingOperations) {
            if (const auto* one = dynamic_cast<const T*>(pending.get())) sent.push_back(one);
        }
        return sent;
    }
    // He goes on without a line.
    template <class Response>
    Response Ask(TestPlayer& player, const ClientToServerMessage& request) {
        // The question goes over a second connection with the same device and token, so the
        // player's own one is closed first and stays closed afterwards.
        player.Disconnect();
        GameServer::Client connection(Server);
        LoginRequest login;
        login.DeviceId = player.DeviceId;
        login.AuthToken = player.AuthToken;
        connection.Receive(JsonHandler::Write(login));
        connection.Receive(JsonHandler::Write(request));
        // The request was received last, so its answer is taken to be the last message out; the
        // login's answers lie before it.
        return JsonHandler::Read<Response>(connection.Outgoing.back());
    }
    std::string IdOf(const TestPlayer& player) {
        return (*std::ranges::find(World().Players(), player.DeviceId, &ServerPlayer::DeviceId))->PlayerId;
    }
    morvik::World& World() { return Server.World(); }

    ScratchFolder Folder;
    int64_t Now = 830'000'000;
    // Declared last: it is built from the folder and reads Now through the lambda, and it is
    // destroyed before both.
    GameServer Server{{Folder.Path, "assets/rules", [this] { return Now; }, 1, "", false, true}};
};

TEST_F(CompetitionsAtTheServer, ASeasonIsRewardedOnceAndEqualTrophiesShareARank) {
    const std::vector<ServerPlayer*> players{&AddVeteran(500, "a"), &AddVeteran(900, "b"), &AddVeteran(500, "c"),
                                             &AddVeteran(300, "d")};
    Server.Command("raid-season break");
    // The break by itself pays nothing; rewards come with the end.
    EXPECT_TRUE(players[0]->PendingOperations.empty());

    // The season is ended twice with a new beginning between, and the check for exactly one reward
    // below shows that the second end does not pay these players again.
    for (const char* step : {"raid-season end", "raid-season begin", "raid-season end"})
        ASSERT_EQ(Server.Command(step), "");
    std::vector<int32_t> ranks;
    for (const ServerPlayer* player : players) {
        const auto rewards = SentTo<ApplyRaidSeasonRewardsPendingOperation>(*player);
        ASSERT_EQ(rewards.size(), 1u);
        EXPECT_EQ(rewards[0]->SeasonTopPlayers.at(0).Trophies, 900);
        ranks.push_back(rewards[0]->Ranking);
    }
    // In the order of the players: 900 is first, both with 500 share rank 2, and 300 is fourth,
    // since the shared place uses up rank 3.
    EXPECT_EQ(ranks, (std::vector{2, 1, 2, 4}));
}

TEST_F(CompetitionsAtTheServer, WhoeverComesWithTheSeasonOfALostServerGetsItsChest) {
    RegistrationRequest request;
    // The client brings its progress along at registration, already inside a season with 500
    // trophies, while this server has no such player yet.
    request.InitialProgress = VeteranInSeason(500);
    Server.Command("raid-season begin");
    Server.Command("raid-season break");  // it has looked at everybody, and would again at the end
    GameServer::Client client(Server);
    client.Receive(JsonHandler::Write(request));
    Server.Command("time 1");
    // The newcomer is the last in the list because he registered last.
    EXPECT_EQ(SentTo<ApplyRaidSeasonRewardsPendingOperation>(*World().Players().back()).size(), 1u);
}

// The server's own records know nothing of these players.
TEST_F(CompetitionsAtTheServer, WhoeverHasPlayedInAnEventIsSentItsResultsOnce) {
    const GenericEventDefinition heist =
        *World().Rules()->Events->GetFirstMatchingEvent([](const auto& event) { return event.Id == "heist"; }, Now);
    Now = heist.StartTime();
    constexpr int64_t FourYears = 4 * 365 * 86'400;  // the calendar does not reach that far back
    // One round plays the event of this calendar, the other an event that began 126,144,000
    // seconds earlier. Both must be paid from what the player's own state says.
    for (const int64_t startTime : {heist.StartTime(), heist.StartTime() - FourYears}) {
        ServerPlayer& player = AddVeteran(500, "token", [&](GameProgress& state) {
            StartChallengeEventsOperation start;
            state.Apply(start);
            ChallengeEventState& played = *state.Events->GetChallengeEventState("heist");
            played.MarkStarted();
            // Overwrites the start that the operation has set, so that the state claims to have
            // played the event of startTime.
            played.EventStartTime = startTime;
            StartQuestLineOperation begin;
            begin.ActiveQuestLineInfos = {{1, "heist_easy", state.Time}};
            state.Apply(begin);
            // The quest line runs out one day after the chosen start, which for the older round is
            // long past.
            state.Quests->GetProgress(1)->ExpirationTime = startTime + 86'400;
            state.Quests->GetProgress(1)->Scores->front() = 4321;
        });
        // Going to another event and then back to heist puts the played one behind the player, so
        // its results are due by now.
        Server.Command("event begin zombie");
        Server.Command("event begin heist");
        const auto results = SentTo<ApplyEventFinalResultsPendingOperation>(player);
        ASSERT_EQ(results.size(), 1u);
        // The start time tells which event the results belong to, as the id is heist in both
        // rounds.
        EXPECT_EQ(results[0]->EventStartTime, startTime);
        EXPECT_EQ(results[0]->DifficultyToResult.Item(QuestLineDifficulty::EventEasy).FinalScore, 4321);

        // The pointers in results are dead after this. With the list empty, a second sending would
        // show at once.
        player.PendingOperations.clear();  // both ends drop what new rules make fail
        Server.Command("time 1");
        EXPECT_TRUE(player.PendingOperations.empty()) << "again, and so every second";
    }
}

// He comes back long after its end, with a fight that the server has not seen.
TEST_F(CompetitionsAtTheServer, AnEventsLastFightWithoutALineAddsToWhatWasWonBefore) {
    const GenericEventDefinition heist =
        *World().Rules()->Events->GetFirstMatchingEvent([](const auto& event) { return event.Id == "heist"; }, Now);
    Now = heist.StartTime() + 10;
    // Finds the line by the event it comes from and its difficulty, not by a fixed id, because the
    // calendar decides which lines are open at this time.
    const auto isEasyOne = [&](const ActiveQuestLine& one) {
        const auto& known = Present(World().Rules()->Quests->GetQuestLineConfiguration(one.QuestLineId));
        return known.EventOrigin == "heist" && known.Difficulty == QuestLineDifficulty::EventEasy;
    };
    const auto lines = ActiveQuestsAt(*World().Rules(), Now).ActiveQuestLines;
    const auto found = std::ranges::find_if(lines, isEasyOne);
    ASSERT_NE(found, lines.end());
    const ActiveQuestLine line = *found;
    constexpr int32_t WonBefore = 1'000'000;
    const ServerPlayer& player = AddVeteran(500, "token", [&](GameProgress& state) {
        state.Heroes->UpdateRequirementTeam(state.Heroes->GetBestPvpEventDefenseTeam("rare", ""), "rare");
        StartChallengeEventsOperation start;
        state.Apply(start);
        state.Events->GetChallengeEventState("heist")->MarkStarted();
        StartQuestLineOperation begin;
        begin.ActiveQuestLineInfos = {{line.Id, line.QuestLineId, line.ExpirationTime}};
        state.Apply(begin);
        // Puts the earlier score in directly. The final score must exceed 1,000,000, so a result
        // that held just the last fight's points or just the earlier ones would fail.
        state.Quests->GetProgress(line.Id)->Scores->back() = WonBefore;
    });
    TestPlayer client(Server, Now);
    // From here the client acts as the veteran: it takes over his device and token before it
    // connects.
    client.DeviceId = player.DeviceId;
    client.AuthToken = "token";
    client.Connect(Server);
    client.Send(GetProgressRequest());
    const auto start = std::make_shared<StartQuestBattleOperation>();
    start->LevelId = World().Rules()->Quests->GetQuestLineConfiguration(line.QuestLineId)->Quests.at(0).Level.Id;
    start->ActiveQuestLineId = line.Id;
    client.Do(start);
    BattleData& battle = *client.State->Battling->BattleData;
    // The client has to take the server's random numbers before the first move is chosen;
    // otherwise both sides would compute different battles and end in a conflict.
    battle.Reseed(dynamic_cast<const StartBattleResponse&>(*client.Results.at(0)).Random);
    battle.ReplayIfNeeded(client.State->Config);

    // The moves and the finish are applied on the client alone and reach the server with the
    // Update after the reconnect.
    client.Disconnect();
    AutoPlayer hands(*battle.Logic, DeterministicRandom::WithSeed(1));
    while (!battle.Logic->IsBattleFinished())
        client.Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction()));
    client.Apply(std::make_shared<FinishBattleOperation>());
    Now = heist.AftermathEndTime + 86'400;
    // This tick lets the server pass the end of the event, a day after its aftermath, while it
    // still knows nothing of the fight.
    Server.Tick();
    client.Connect(Server);
    client.Update();
    EXPECT_FALSE(client.Conflict);
    // The server gets one more second to settle after the fight has arrived. Exactly one result
    // may be pending then, with the late points in it.
    Now++;
    Server.Tick();
    const auto results = SentTo<ApplyEventFinalResultsPendingOperation>(player);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_GT(results[0]->DifficultyToResult.Item(QuestLineDifficulty::EventEasy).FinalScore, WonBefore);
}

// They are older than the line, and the server has been closed since.
TEST(EventsOfNewRules, AreFoughtByTheMadeUpPlayersToo) {
    const ScratchFolder folder;
    // Works on a copy of the rules, because the test rewrites two of the files.
    std::filesystem::copy("assets/rules", folder.Path / "rules", std::filesystem::copy_options::recursive);
    int64_t now = 830'000'000;
    const GameServerSettings settings{folder.Path / "players", folder.Path / "rules", [&] { return now; }};
    std::optional<GameServer> server(settings);
    // Makes the players while the old rules still hold, so that they are older than the renamed
    // quest lines.
    server->World().MadeUpPlayers();
    server->Tick();
    for (const char* file : {"rules/quests/quest_lines.json", "rules/other/events.json"}) {
        const std::string text = ReadFile(folder.Path / file).value();
        // Turns heist_easy into new_heist and museum_easy into new_museum in both files, so that
        // the events and the quest lines still fit together.
        WriteFile(folder.Path / file, std::regex_replace(text, std::regex("(heist|museum)_easy"), "new_$1"));
    }
    // Destroys the first server before the second is built on the same player folder, as a restart
    // would.
    server.emplace(settings);
    const GenericEventDefinition heist = *server->World().Rules()->Events->GetFirstMatchingEvent(
        [](const auto& event) { return event.Id == "heist"; }, now);
    now = heist.StartTime() + 86'400;
    const EventStandings standings(server->World(), heist);
    ASSERT_EQ(standings.Lines().size(), 3u);
    // Checked line by line, because a total over the three would hide that nobody fights on the
    // renamed one.
    for (const QuestLineConfiguration* line : standings.Lines())
        EXPECT_FALSE(standings.OfLine(*line).empty()) << line->Id;
}

TEST_F(CompetitionsAtTheServer, WhoeverWaitsForATournamentIsInItAlsoWhenItsRecordIsLost) {
    const PvpEventDefinition& tournament = *World().Rules()->PvpEvents->GetNextEvent(Now);
    Now = tournament.StartTime();
    ServerPlayer& player = AddVeteran(500, "token", [&](GameProgress& state) {
        // The sign-up and the raid with 777 points stand in the player's state alone; he has not
        // signed up through the server.
        state.PvpEvents->RegisteredEventStartTime = tournament.StartTime();
        state.PvpEvents->RaidHistory.resize(1);
        state.PvpEvents->RaidHistory[0].Score = 777;
    });
    // Ending this tournament and beginning another gives the server two occasions to pay, and one
    // reward is expected.
    Server.Command("tournament end");
    Server.Command("tournament begin");
    const auto rewards = SentTo<ApplyPvpEventRewardsPendingOperation>(player);
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_GE(rewards[0]->Rank.Score, 777);
}

TEST_F(CompetitionsAtTheServer, ASignUpThatWaitedForTheLineUntilAfterTheRewardsIsRewardedToo) {
    Server.Command("player veteran");
    const PvpEventDefinition& tournament = *World().Rules()->PvpEvents->GetNextEvent(Now);
    Now = tournament.StartTime();
    TestPlayer inTime(Server, Now), late(Server, Now), later(Server, Now);
    // Signing up happens on the client; the server learns of it at Update. Until then it knows
    // none of the three.
    for (TestPlayer* player : {&inTime, &late, &later}) player->SignUp(tournament);
    inTime.Update();
    // One second past the quarantine the rewards go out, at a time when inTime is the only one of
    // the three whose sign-up has arrived.
    Now = tournament.QuarantineEndTime + 1;
    Server.Tick();
    late.Update();
    const PvpEventDefinition& next = *World().Rules()->PvpEvents->GetNextEvent(Now);
    Now = next.StartTime() + 1;
    // This client now holds two sign-ups, one for a finished tournament and one for a running one,
    // and sends them together.
    later.SignUp(next);  // still without a line
    later.Update();
    Now++;
    Server.Tick();
    for (const TestPlayer* player : {&inTime, &late, &later}) {
        const auto stored = std::ranges::find(World().Players(), player->DeviceId, &ServerPlayer::DeviceId);
        // For the last player one means the old tournament: the next has just begun and pays
        // nothing yet.
        EXPECT_EQ(SentTo<ApplyPvpEventRewardsPendingOperation>(**stored).size(), 1u);
    }
}

// A client takes the number of its row for the rank.
TEST_F(CompetitionsAtTheServer, WhoHasAsManyPointsAsOthersStandsFirstAmongThemOnHisOwnBoard) {
    Server.Command("player veteran");
    const PvpEventDefinition& tournament = *World().Rules()->PvpEvents->GetNextEvent(Now);
    Now = tournament.StartTime();
    TestPlayer ann(Server, Now), bob(Server, Now);
    // Neither of them raids, so they stand level on points.
    for (TestPlayer* player : {&ann, &bob}) {
        player->SignUp(tournament);
        player->Update();
    }
    // The boards are asked for after the registration has closed and the server has ticked.
    Now = tournament.RegistrationEndTime + 1;
    Server.Tick();
    for (TestPlayer* player : {&ann, &bob}) {
        const auto rows = Ask<PvpEventLeaderboardResponse>(*player, GetPvpEventLeaderboardRequest()).CurrentTopPlayers;
        const auto own = Ask<PvpEventRankingResponse>(*player, GetPvpEventRankingRequest()).Ranking;
        const auto row = std::ranges::find(rows, IdOf(*player), &EventLeaderboardPlayerData::Id);
        // Rows count from 0 and ranks from 1, so a player in row 0 must be told rank 1. This has
        // to hold for both, although they share their points: the server puts the one who asks
        // first among his equals.
        EXPECT_EQ(row - rows.begin() + 1, own.Rank);
    }
}

// While players sign up for the next one, the board is that of the last.
TEST_F(CompetitionsAtTheServer, TheTeamOnATournamentsBoardIsTheOneThatDefendedThere) {
    Server.Command("player veteran");
    TestPlayer player(Server, Now);
    GetPlayerInfoPvpEventRequest page;
    page.PlayerId = IdOf(player);
    std::vector<TeamDefinition> defenders;
    // Signs the player up for two tournaments in a row. The page is asked for with the start of
    // the first, after the second sign-up has been sent.
    for (int32_t week = 0; week < 2; week++) {
        const PvpEventDefinition& tournament = *World().Rules()->PvpEvents->GetNextEvent(Now);
        Now = tournament.StartTime();
        if (week == 0) page.PvpEventStartTime = Now;
        player.SignUp(tournament);
        player.Update();
        // The defence team depends on the rarity and element that a tournament requires, so it is
        // noted once per week.
        defenders.push_back(player.State->Heroes->GetPvpEventDefenseTeam(tournament.RarityRequirementsId,
                                                                         tournament.ElementRequirementsId));
    }
    const auto inJson = [&](const TeamDefinition& team) {
        return ToJsonText(JsonHandler::Write(player.State->Heroes->GetTeamData(team)));
    };
    // If both weeks had the same team, the comparison below would pass with the wrong one too.
    ASSERT_NE(inJson(defenders[0]), inJson(defenders[1]));
    const PlayerInfo shown = Ask<GetPlayerInfoResponse>(player, page).PlayerInfo;
    EXPECT_EQ(ToJsonText(JsonHandler::Write(*shown.Team)), inJson(defenders[0]));
}

TEST_F(CompetitionsAtTheServer, ARaidInTheSeasonsBreakMovesNoTrophies) {
    ServerPlayer& raider = AddVeteran(500);
    // The token makes the victim a real player, so the result of the defence is sent to him and
    // can be read below.
    ServerPlayer& victim = AddVeteran(400, "victim");
    Server.Command("raid-season break");
    World().Play(raider, std::make_shared<RequestOpponentOperation>());
    World().Play(raider, std::make_shared<StartPvpBattleOperation>());
    // The battle is finished without a single move, which the raider loses. Outside a break this
    // would cost him trophies, as the next test shows.
    World().Play(raider, std::make_shared<FinishBattleOperation>());

    const auto defenses = SentTo<ApplyPvpBattleResultOperation>(victim);
    ASSERT_EQ(defenses.size(), 1u);
    // The result is sent all the same, marked as fallen into the break.
    EXPECT_TRUE(defenses[0]->Result->IsDuringCooldown);
    EXPECT_EQ(TrophiesOf(World(), victim), 400);
    EXPECT_EQ(TrophiesOf(World(), raider), 500);
}

TEST_F(CompetitionsAtTheServer, ARaidThatBeganBeforeTheBreakStillMovesTrophies) {
    ServerPlayer& raider = AddVeteran(500);
    ServerPlayer& victim = AddVeteran(400, "victim");
    World().Play(raider, std::make_shared<RequestOpponentOperation>());
    World().Play(raider, std::make_shared<StartPvpBattleOperation>());
    // The break comes between start and finish. What counts is the moment the raid began, so the
    // defender still gains and the beaten raider still loses.
    Server.Command("raid-season break");
    World().Play(raider, std::make_shared<FinishBattleOperation>());

    EXPECT_GT(TrophiesOf(World(), victim), 400);
    EXPECT_LT(TrophiesOf(World(), raider), 500);
}

// The results screen waits for it.
TEST_F(CompetitionsAtTheServer, ALostFightForAnOutpostHasAResultToo) {
    ServerPlayer& player = AddVeteran(500);
    const auto request = std::make_shared<RequestOpponentOperation>();
    const auto start = std::make_shared<StartPvpBattleOperation>();
    // The search for an opponent and the start of the battle must name the same outpost, so one
    // value is assigned to both.
    request->OutpostId = start->LevelId = LevelId{"province_3", 2};
    World().Play(player, request);
    World().Play(player, start);
    World().Play(player, std::make_shared<FinishBattleOperation>());

    const auto history = World().StateOf(player).RaidsHistory->GetAllResults();
    // The lost fight has to leave an entry in the history, though it moves no trophies.
    ASSERT_EQ(history.size(), 1u);
    EXPECT_FALSE(history[0]->Victory);
    EXPECT_EQ(TrophiesOf(World(), player), 500);
}

}  // namespace
}  // namespace morvik
