/*
 * Leaderboards are requested from a running game and their answers awaited by letting game time
 * pass. Callbacks write into local variables, which are reset between requests to tell an answer
 * at once from one that comes later. The last test fills a row of rewards several times and counts
 * the items it ends with.
 */
#include "client/events/leaderboard_manager.h"

#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "tests/played_game.h"
#include "ui/presentation/tiles/grid_item.h"

namespace morvik {
namespace {

class LeaderboardManagerTest : public PlayedGameTest {
protected:
    LeaderboardManagerTest() {
        StartAsVeteran();
        Play("wait 2");
    }
    static LeaderboardManager& Boards() { return *engine::World::Current().FindFirst<LeaderboardManager>(); }
};

TEST_F(LeaderboardManagerTest, TwoBoardsAtOnceDoNotMixAndAreKeptUntilTheyExpire) {
    size_t global = 0, local = 0;
    // Asked three times: for a fresh board, for a kept one and for an expired one.
    const auto askGlobal = [&] {
        Boards().RequestGlobalPlayersLeaderboard([&](const auto& board) { global = board.TopPlayers.size(); });
    };
    askGlobal();
    // Sent before the first answer is in, so a mix-up would give both callbacks the same size.
    Boards().RequestLocalPlayersLeaderboard([&](const auto& board) { local = board.TopPlayers.size(); });
    Play("wait 1");
    EXPECT_GT(local, 0u);
    EXPECT_GT(global, local);

    const size_t all = std::exchange(global, 0);
    askGlobal();
    // No time has passed since the request, so the answer comes from the kept board.
    EXPECT_EQ(std::exchange(global, 0), all);
    // Long enough for the board to expire: the next request is silent at first and is answered
    // only after another wait.
    Play("wait 11");
    askGlobal();
    EXPECT_EQ(global, 0u);
    Play("wait 1");
    EXPECT_EQ(global, all);
}

TEST_F(LeaderboardManagerTest, AnEventGetsNeitherAnotherOnesBoardNorARankThatItLacks) {
    // Optional, so that an empty board differs from no answer at all.
    std::optional<size_t> running, unknown;
    std::string error;
    Boards().RequestEventLeaderboard("heist", QuestLineDifficulty::EventEasy,
                                     [&](const auto& board) { running = board.TopPlayers.size(); });
    Play("wait 1");
    Boards().RequestEventLeaderboard("other", QuestLineDifficulty::EventEasy,
                                     [&](const auto& board) { unknown = board.TopPlayers.size(); });
    // This difficulty has no ranking, so only the error callback may run.
    Boards().RequestEventPersonalRanking(
        "heist", QuestLineDifficulty::EventZombie, [](const auto&) { ADD_FAILURE(); },
        [&](const auto& code) { error = code; });
    Play("wait 1");
    EXPECT_GT(running, 0u);
    EXPECT_EQ(unknown, 0u);
    EXPECT_EQ(error, "generic");
}

TEST_F(LeaderboardManagerTest, ARewardRowEndsOnItsLastShuffleWhereverTheOthersWereCut) {
    auto& row =
        engine::Assets::Load<engine::Template>("templates/events/rewards_entry")->Instantiate<DynamicRewardsEntry>();
    // Returns how many items the row holds once the given time is over.
    const auto shuffle = [&](size_t count, const std::string& seconds) {
        EntityIdWithAmount gems;
        gems.Type = EntityType::Gold;
        gems.Amount = 5;
        row.ShuffleBundleItems(std::vector(count, gems));
        Play("wait " + seconds);
        return row.Owner().GetAllInDescendants<GridItem>().size();
    };
    EXPECT_EQ(shuffle(20, "3"), 14u);
    // Half a second after a request for 2, the 14 are already gone. The next shuffle starts from
    // there and must end on exactly its own 9.
    EXPECT_LT(shuffle(2, "0.5"), 14u);
    EXPECT_EQ(shuffle(9, "3"), 9u);
}

}  // namespace
}  // namespace morvik
