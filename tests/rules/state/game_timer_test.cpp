/*
 * Checks the timer's prices, its counted units and its skipping against a clock set by hand. The
 * timer is tied to a player's state once, and from then on it follows that state's Time and pays
 * with its Gold. A test therefore starts the timer, moves Time and reads the result, without
 * waiting.
 */
#include "rules/state/game_timer.h"

#include <gtest/gtest.h>

#include "core/support/errors.h"
#include "rules/state/game_progress.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

class GameTimerTest : public testing::Test {
protected:
    GameTimerTest() {
        _state.Time = 1000;
        _state.Gold = 100;
        _timer.Init(_state);
    }

    // Declared before the reference and the constructor body that use it, since members are
    // initialised in this order.
    std::shared_ptr<GameProgress> _player = NewPlayer();
    GameProgress& _state = *_player;
    GameTimer _timer;
};

TEST_F(GameTimerTest, SkipPriceFallsWithTheTimeLeft) {
    // The timer ends at 4600. At 2800 half the time is left, so 100 becomes 50. At 4599 the share
    // is below one and is raised to 1. A price of 101 exceeds the 100 gold held.
    const struct {
        int32_t Price;
        int64_t Time;
        int32_t SkipCost;
        bool CanSkip;
    } cases[] = {
        {100, 1000, 100, true}, {100, 2800, 50, true},   {100, 4599, 1, true},
        {100, 4600, 1, false},  {101, 1000, 101, false}, {0, 2800, 0, true},
    };
    for (const auto& [price, time, skipCost, canSkip] : cases) {
        _state.Time = 1000;
        _timer.Start(3600, price, 0, false);
        _state.Time = time;
        EXPECT_EQ(_timer.CurrentSkipCost(), skipCost) << price << " at " << time;
        EXPECT_EQ(_timer.CanSkip(), canSkip) << price << " at " << time;
        EXPECT_EQ(_timer.Finished(), time == 4600);
    }
}

TEST_F(GameTimerTest, CollectedUnitsLeaveTheNextItsTime) {
    // Three units of 60 seconds: at 1130 two are complete, and collecting them moves the start to
    // 1120, so the 10 seconds already spent on the third still count.
    _timer.Start(60, 10, 0, false);
    _timer.IncrementTotalAmount();
    _timer.IncrementTotalAmount();
    _state.Time = 1130;
    EXPECT_EQ(_timer.CompletedAmount(), 2);
    EXPECT_THROW(_timer.Collect(3), GameLogicException);
    _timer.Collect(2);
    EXPECT_EQ(_timer.StartTime(), 1120);
    EXPECT_EQ(_timer.EndTime(), 1180);

    // One unit is left: the plain call refuses to remove it, the forced one removes it and answers
    // false.
    EXPECT_THROW(_timer.DecrementTotalAmount(), GameLogicException);
    EXPECT_FALSE(_timer.ForceDecrementTotalAmount());
    EXPECT_EQ(_timer.TotalAmount(), 0);
}

TEST_F(GameTimerTest, SkippingPaysAndCompletesAll) {
    _timer.Start(100, 10, -50, false);
    _timer.IncrementTotalAmount();
    _timer.Skip();
    EXPECT_EQ(_state.Gold, 85);
    EXPECT_EQ(_timer.CompletedAmount(), 2);

    // With true as the last argument the skip is refused before any gold is taken.
    _timer.Start(100, 10, 0, true);
    EXPECT_THROW(_timer.Skip(), GameLogicException);
    EXPECT_EQ(_state.Gold, 85);
}

TEST_F(GameTimerTest, WithoutDurationNothingIsDivided) {
    _timer.Start(0, 10, 0, false);
    EXPECT_EQ(_timer.CompletedAmount(), 0);
    EXPECT_EQ(_timer.CurrentSkipCost(), 1);
    EXPECT_TRUE(_timer.Finished());
}

}  // namespace
}  // namespace morvik
