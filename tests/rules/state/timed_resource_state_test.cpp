/*
 * Checks energy that refills with time: what spending does to the wait for the next unit, the cap,
 * and a refill that is switched off. The amount is worked out from the last stored amount and
 * time, so the tests set the clock or call CatchUp and then read it. The last test runs two
 * players over the same times and spendings, one caught up second by second and one in leaps, and
 * requires equal hashes throughout.
 */
#include "rules/state/timed_resource_state.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "core/json/json_handler.h"
#include "core/support/errors.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

// The clock starts at 1000, and the events of construction are dropped so that a test counts only
// its own.
std::shared_ptr<GameProgress> PlayerWith(const char* rules) {
    const auto state = std::make_shared<GameProgress>(ConfigurationWith(rules), 1000, DeterministicRandom::WithSeed(1));
    state->PollPendingEvents();
    return state;
}

constexpr const char* TenPer300Seconds =
    R"({"base": {"maxPvpEnergy": [10]}, "pvpEnergy": {"productionIntervalSeconds": [300]}})";

TEST(TimedResourceState, SpendingKeepsTheRhythmUnlessFull) {
    const auto state = PlayerWith(TenPer300Seconds);
    const TimedResourceState& energy = state->PvpEnergy;
    EXPECT_EQ(energy.GetCurrentAmount(), 10);
    EXPECT_EQ(energy.GetSecondsToNextUpdate(), 0);
    // A full store answers one interval below zero, so zero is not the sign of being full.
    EXPECT_EQ(energy.GetSecondsUntilFull(), -300);

    // Spending from a full store at 1200 starts a new interval that ends at 1500. The next
    // spending at 1300 leaves that end alone, so 200 seconds remain, and at 1500 the 6 units
    // become 7.
    state->CatchUp(1200);
    state->AddPvpEnergy(-3);
    EXPECT_EQ(energy.GetSecondsToNextUpdate(), 300);
    EXPECT_EQ(energy.GetSecondsUntilFull(), 900);

    state->Time = 1300;
    state->AddPvpEnergy(-1);
    EXPECT_EQ(energy.GetSecondsToNextUpdate(), 200);
    state->Time = 1500;
    EXPECT_EQ(energy.GetCurrentAmount(), 7);

    EXPECT_THROW(state->AddPvpEnergy(-8), GameLogicException);
}

TEST(TimedResourceState, IsNeverAboveItsCapacity) {
    const auto state = PlayerWith(TenPer300Seconds);
    state->AddPvpEnergy(-2);
    state->PollPendingEvents();
    state->Time = 1100;
    // 8 + 5 is cut to 10, and the event tells the 2 that were really added.
    state->AddPvpEnergy(5);

    const auto events = state->PollPendingEvents();
    ASSERT_EQ(events.size(), 1u);
    const auto& event = dynamic_cast<const PvpEnergyChangedEvent&>(*events[0]);
    EXPECT_EQ(event.Delta, 2);
    EXPECT_EQ(event.NewValue, 10);
    // The server hashes the time too.
    EXPECT_EQ(ToJsonText(JsonHandler::Write(state->PvpEnergy)), R"({"lastUpdateAmount":10,"lastUpdateTime":1100})");
}

TEST(TimedResourceState, WithoutIntervalNothingRefills) {
    const auto state =
        PlayerWith(R"({"base": {"maxPvpEnergy": [6]}, "pvpEnergy": {"productionIntervalSeconds": [0]}})");
    state->AddPvpEnergy(-1);
    state->CatchUp(1'000'000);
    EXPECT_EQ(state->PvpEnergy.GetCurrentAmount(), 5);
}

// The client catches up every frame, the server only at each operation.
TEST(TimedResourceState, CatchingUpOftenOrOnceIsTheSame) {
    constexpr const char* rules = R"({"base": {"maxPvpEnergy": [10]},
        "pvpEnergy": {"productionIntervalSeconds": [37], "productionIntervalAmount": [3, 1]},
        "pveEnergy": {"productionIntervalSeconds": [20]}})";
    const auto often = PlayerWith(rules);
    const auto once = PlayerWith(rules);
    // The standard fixes the sequence of this generator, so a failure comes back the same on each
    // run.
    std::mt19937 random(1);
    for (int operation = 0; operation < 200; operation++) {
        // Leaps of 0 to 599 seconds cover no time at all as well as many intervals at once.
        const int64_t time = often->Time + static_cast<int64_t>(random() % 600);
        while (often->Time < time) often->CatchUp(often->Time + 1);
        once->CatchUp(time);
        ASSERT_EQ(JsonHandler::Hash(*often), JsonHandler::Hash(*once)) << "at " << time;

        const int32_t spent = -static_cast<int32_t>(random() % 11);
        for (const auto& state : {often, once}) {
            // Spending more than is held throws, so the amount is limited: a wish for 8 with 5
            // held spends 5.
            state->AddPvpEnergy(std::max(spent, -state->PvpEnergy.GetCurrentAmount()));
            state->AddPveEnergy(std::max(2 * spent, -state->PveEnergy.GetCurrentAmount()));
        }
    }
}

}  // namespace
}  // namespace morvik
