/*
 * Checks how the player's state keeps food within its storage, draws an index by weight and
 * carries on after a trip through JSON. The food rows drive one shared state, so pending events
 * are drained before each change and the event found afterwards belongs to that change. The last
 * test plays a written and reloaded copy beside the original and compares their hashes.
 */
#include "rules/state/game_progress.h"

#include <gtest/gtest.h>

#include <array>

#include "core/json/json_handler.h"
#include "core/support/errors.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TEST(GameProgress, StoreTakesOnlyWhatItHolds) {
    const auto state = std::make_shared<GameProgress>(
        ConfigurationWith(R"({"base": {"initialFoodStorageCapacity": [1000]}})"), 1, DeterministicRandom::WithSeed(1));
    // The sum is cut to the capacity of 1000: 900 + 500 gives 1000 and a Delta of 100. Adding 1 to
    // 1200 lowers the food, with a Delta of -200.
    const struct {
        int32_t Before, Amount, After;
    } cases[] = {
        {900, 500, 1000},
        {1000, 500, 1000},
        {1200, 1, 1000},  // stored before the capacity was lowered
        {1200, -300, 900},
    };
    for (const auto& [before, amount, after] : cases) {
        state->PollPendingEvents();
        state->Food = before;
        state->AddFood(amount, false);
        EXPECT_EQ(state->Food, after);
        const auto events = state->PollPendingEvents();
        ASSERT_EQ(events.size(), 1u);
        EXPECT_EQ(static_cast<const FoodChangedEvent&>(*events[0]).Delta, after - before);
    }
    // A full store still reports a Delta of 0, but an amount of 0 reports nothing.
    state->AddFood(0, false);
    EXPECT_FALSE(state->HasPendingEvents());
}

TEST(GameProgress, WeightedIndexIsDrawnByWeight) {
    auto random = DeterministicRandom::WithSeed(1);
    std::array<int, 4> drawn = {};
    // The weights add up to 4, so index 1 should take three quarters of 4000 draws.
    for (int i = 0; i < 4000; i++) {
        drawn[static_cast<size_t>(GameProgress::GetWeightedRandomIndex(random, std::array{0, 3, 0, 1}))]++;
    }
    EXPECT_EQ(drawn[0] + drawn[2], 0);
    EXPECT_NEAR(drawn[1], 3000, 150);
    EXPECT_THROW(GameProgress::GetWeightedRandomIndex(random, std::array{0, 0}), GameLogicException);
    EXPECT_THROW(GameProgress::GetWeightedRandomIndex(random, {}), GameLogicException);
}

TEST(GameProgress, GoesOnFromItsStoredForm) {
    const auto state = NewPlayer();
    EXPECT_EQ(state->GenerateUniqueId(), "6");  // after five heroes and a weapon
    state->AddPveEnergy(-3);
    const auto loaded = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*state));
    loaded->Init(SampleConfiguration(), false);
    for (const auto& same : {state, loaded}) {
        same->CatchUp(same->Time + 1000);
        same->AddXp(120);
        EXPECT_EQ(same->GenerateUniqueId(), "7");
    }
    EXPECT_EQ(JsonHandler::Hash(*loaded), JsonHandler::Hash(*state));
}

}  // namespace
}  // namespace morvik
