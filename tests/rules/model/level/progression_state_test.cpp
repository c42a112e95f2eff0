/*
 * Grants experience to a new player under a small table of three levels and checks what a level-up
 * brings: rewards, refilled energies and events. The table is merged into the sample
 * configuration, so the expected sums follow from the numbers written here.
 */
#include "rules/model/level/progression_state.h"

#include <gtest/gtest.h>

#include <limits>
#include <vector>

#include "rules/model/items/items_inventory.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

// requiredXp counts from the level before, not from the start: level 3 takes 250 more after the
// 100 for level 2. Changing a number here changes the sums expected below.
constexpr const char* ThreeLevels = R"({
    "initialGemAmount": [300],
    "progression": {"xpLevels": [[
        {"level": 1, "requiredXp": 0, "maximumPveEnergy": 25, "goldReward": 0, "maximumTeamCost": 50,
         "heroRosterCap": 10, "weaponRosterCap": 10, "itemsReward": []},
        {"level": 2, "requiredXp": 100, "maximumPveEnergy": 26, "goldReward": 10, "maximumTeamCost": 52,
         "heroRosterCap": 11, "weaponRosterCap": 10, "itemsReward": [{"itemId": "item_cloth", "amount": 2}]},
        {"level": 3, "requiredXp": 250, "maximumPveEnergy": 27, "goldReward": 15, "maximumTeamCost": 54,
         "heroRosterCap": 12, "weaponRosterCap": 10, "itemsReward": [{"itemId": "item_cloth", "amount": 3}]}
    ]]}
})";

std::shared_ptr<GameProgress> PlayerOfLevel1() {
    return std::make_shared<GameProgress>(ConfigurationWith(ThreeLevels), 1000, DeterministicRandom::WithSeed(1));
}

TEST(ProgressionState, OneGrantReachesTwoLevels) {
    const auto state = PlayerOfLevel1();
    // The energies are drained first, since a refill could not be seen on full ones.
    state->AddPveEnergy(-20);
    state->AddPvpEnergy(-2);
    state->AddAllianceEnergy(-2);
    state->PollPendingEvents();
    state->AddXp(99);
    EXPECT_EQ(state->Progression->XpLevel, 1);
    // With the 99 from before, 1 completes the 100 for level 2, 250 reaches level 3 and 5 remain
    // as progress.
    state->AddXp(1 + 250 + 5);

    EXPECT_EQ(state->Progression->XpLevel, 3);
    EXPECT_EQ(state->Progression->XpProgress, 5);
    // The rewards of both levels are paid: 300 + 10 + 15 = 325 gold and 2 + 3 = 5 cloth.
    EXPECT_EQ(state->Gold, 325);
    EXPECT_EQ(state->Inventory->GetItemAmount("item_cloth"), 5);
    EXPECT_EQ(state->PveEnergy.GetCurrentAmount(), 27);
    EXPECT_TRUE(state->PvpEnergy.IsFull());
    EXPECT_TRUE(state->TitanEnergy.IsFull());

    std::vector<int32_t> levels;
    for (const auto& event : state->PollPendingEvents()) {
        if (const auto* levelUp = dynamic_cast<const LevelUpEvent*>(event.get())) {
            levels.push_back(levelUp->XpLevel);
            // Passing two levels at once still raises one event per level, each spanning a single
            // step.
            EXPECT_EQ(levelUp->OldLevelConfig.Level + 1, levelUp->NewLevelConfig.Level);
        }
    }
    EXPECT_EQ(levels, (std::vector<int32_t>{2, 3}));
}

TEST(ProgressionState, HighestLevelGoesOnGathering) {
    const auto state = PlayerOfLevel1();
    state->AddXp(100 + 250 + 1'000'000);
    EXPECT_EQ(state->Progression->XpLevel, 3);
    EXPECT_EQ(state->Progression->XpProgress, 1'000'000);
    // With no further level to reach, the requirement is the largest int32_t, and surplus
    // experience stays in XpProgress.
    EXPECT_EQ(state->Progression->LevelUpXpRequirement(), std::numeric_limits<int32_t>::max());
}

}  // namespace
}  // namespace morvik
