#include <gtest/gtest.h>

#include "rules/battle/modes/battle_operations.h"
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
    ServerPlayer& AddVeteran(int32_t trophies, const std::string& token = "") {
        const std::shared_ptr<GameProgress> state = World().NewState();
        MakeVeteran(*state);
        StartRaidSeasonOperation join;
        state->Apply(join);
        state->AddTrophies(trophies - state->SeasonTrophies(), true);
        return World().AddPlayer(state, token);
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
    GameServer Server{{Folder.Path, "assets/rules", [this] { return Now; }, 1, "", false}};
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
