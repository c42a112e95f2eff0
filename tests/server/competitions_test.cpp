#include <gtest/gtest.h>

#include "net/messages/session_messages.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_state.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/game_progress.h"
#include "server/game_server.h"
#include "server/population/careers.h"
#include "server/public_data.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

class CompetitionsAtTheServer : public testing::Test {
protected:
    // With a token he is a real player, who is sent things and takes none of them over.
    ServerPlayer& AddVeteran(int32_t trophies, const std::string& token = "",
                             const std::function<void(GameProgress&)>& adjust = {}) {
        const std::shared_ptr<GameProgress> state = VeteranInSeason(trophies);
        if (adjust) adjust(*state);
        return World().AddPlayer(state, token);
    }
    std::shared_ptr<GameProgress> VeteranInSeason(int32_t trophies) {
        std::shared_ptr<GameProgress> state = World().NewState();
        MakeVeteran(*state);
        StartRaidSeasonOperation join;
        state->Apply(join);
        state->AddTrophies(trophies - state->SeasonTrophies(), true);
        return state;
    }
    template <class T>
    static std::vector<const T*> SentTo(const ServerPlayer& player) {
        std::vector<const T*> sent;
        for (const auto& pending : player.PendingOperations) {
            if (const auto* one = dynamic_cast<const T*>(pending.get())) sent.push_back(one);
        }
        return sent;
    }
    morvik::World& World() { return Server.World(); }

    ScratchFolder Folder;
    int64_t Now = 830'000'000;
    GameServer Server{{Folder.Path, "assets/rules", [this] { return Now; }, 1, "", false, true}};
};

TEST_F(CompetitionsAtTheServer, ASeasonIsRewardedOnceAndEqualTrophiesShareARank) {
    const std::vector<ServerPlayer*> players{&AddVeteran(500, "a"), &AddVeteran(900, "b"), &AddVeteran(500, "c"),
                                             &AddVeteran(300, "d")};
    Server.Command("raid-season break");
    EXPECT_TRUE(players[0]->PendingOperations.empty());

    for (const char* step : {"raid-season end", "raid-season begin", "raid-season end"})
        ASSERT_EQ(Server.Command(step), "");
    std::vector<int32_t> ranks;
    for (const ServerPlayer* player : players) {
        const auto rewards = SentTo<ApplyRaidSeasonRewardsPendingOperation>(*player);
        ASSERT_EQ(rewards.size(), 1u);
        EXPECT_EQ(rewards[0]->SeasonTopPlayers.at(0).Trophies, 900);
        ranks.push_back(rewards[0]->Ranking);
    }
    EXPECT_EQ(ranks, (std::vector{2, 1, 2, 4}));
}

TEST_F(CompetitionsAtTheServer, WhoeverComesWithTheSeasonOfALostServerGetsItsChest) {
    RegistrationRequest request;
    request.InitialProgress = VeteranInSeason(500);
    Server.Command("raid-season begin");
    Server.Command("raid-season break");  // it has looked at everybody, and would again at the end
    GameServer::Client client(Server);
    client.Receive(JsonHandler::Write(request));
    Server.Command("time 1");
    EXPECT_EQ(SentTo<ApplyRaidSeasonRewardsPendingOperation>(*World().Players().back()).size(), 1u);
}

// The server's own records know nothing of these players.
TEST_F(CompetitionsAtTheServer, WhoeverHasPlayedInAnEventIsSentItsResultsOnce) {
    const GenericEventDefinition heist =
        *World().Rules()->Events->GetFirstMatchingEvent([](const auto& event) { return event.Id == "heist"; }, Now);
    Now = heist.StartTime();
    constexpr int64_t FourYears = 4 * 365 * 86'400;  // the calendar does not reach that far back
    for (const int64_t startTime : {heist.StartTime(), heist.StartTime() - FourYears}) {
        ServerPlayer& player = AddVeteran(500, "token", [&](GameProgress& state) {
            StartChallengeEventsOperation start;
            state.Apply(start);
            ChallengeEventState& played = *state.Events->GetChallengeEventState("heist");
            played.MarkStarted();
            played.EventStartTime = startTime;
            StartQuestLineOperation begin;
            begin.ActiveQuestLineInfos = {{1, "heist_easy", state.Time}};
            state.Apply(begin);
            state.Quests->GetProgress(1)->ExpirationTime = startTime + 86'400;
            state.Quests->GetProgress(1)->Scores->front() = 4321;
        });
        Server.Command("event begin zombie");
        Server.Command("event begin heist");
        const auto results = SentTo<ApplyEventFinalResultsPendingOperation>(player);
        ASSERT_EQ(results.size(), 1u);
        EXPECT_EQ(results[0]->EventStartTime, startTime);
        EXPECT_EQ(results[0]->DifficultyToResult.Item(QuestLineDifficulty::EventEasy).FinalScore, 4321);
    }
}

TEST_F(CompetitionsAtTheServer, WhoeverWaitsForATournamentIsInItAlsoWhenItsRecordIsLost) {
    const PvpEventDefinition& tournament = *World().Rules()->PvpEvents->GetNextEvent(Now);
    Now = tournament.StartTime();
    ServerPlayer& player = AddVeteran(500, "token", [&](GameProgress& state) {
        state.PvpEvents->RegisteredEventStartTime = tournament.StartTime();
        state.PvpEvents->RaidHistory.resize(1);
        state.PvpEvents->RaidHistory[0].Score = 777;
    });
    Server.Command("tournament end");
    Server.Command("tournament begin");
    const auto rewards = SentTo<ApplyPvpEventRewardsPendingOperation>(player);
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_GE(rewards[0]->Rank.Score, 777);
}

TEST_F(CompetitionsAtTheServer, ARaidInTheSeasonsBreakMovesNoTrophies) {
    ServerPlayer& raider = AddVeteran(500);
    ServerPlayer& victim = AddVeteran(400, "victim");
    Server.Command("raid-season break");
    World().Play(raider, std::make_shared<RequestOpponentOperation>());
    World().Play(raider, std::make_shared<StartPvpBattleOperation>());
    World().Play(raider, std::make_shared<FinishBattleOperation>());

    const auto defenses = SentTo<ApplyPvpBattleResultOperation>(victim);
    ASSERT_EQ(defenses.size(), 1u);
    EXPECT_TRUE(defenses[0]->Result->IsDuringCooldown);
    EXPECT_EQ(TrophiesOf(World(), victim), 400);
    EXPECT_EQ(TrophiesOf(World(), raider), 500);
}

TEST_F(CompetitionsAtTheServer, ARaidThatBeganBeforeTheBreakStillMovesTrophies) {
    ServerPlayer& raider = AddVeteran(500);
    ServerPlayer& victim = AddVeteran(400, "victim");
    World().Play(raider, std::make_shared<RequestOpponentOperation>());
    World().Play(raider, std::make_shared<StartPvpBattleOperation>());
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
    request->OutpostId = start->LevelId = LevelId{"province_3", 2};
    World().Play(player, request);
    World().Play(player, start);
    World().Play(player, std::make_shared<FinishBattleOperation>());

    const auto history = World().StateOf(player).RaidsHistory->GetAllResults();
    ASSERT_EQ(history.size(), 1u);
    EXPECT_FALSE(history[0]->Victory);
    EXPECT_EQ(TrophiesOf(World(), player), 500);
}

}  // namespace
}  // namespace morvik
