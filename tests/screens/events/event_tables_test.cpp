/*
 * Checks the arithmetic behind the event screens: where chests stand, how ranks and tiers are
 * formed, which results tab opens first and how drop odds are printed. Hand-made numbers go
 * straight into the rules, with no game or screen started. The tests share no state, so their
 * order is free.
 */
#include <gtest/gtest.h>

#include "rules/events/event_scoring.h"
#include "screens/events/event/event_view.h"
#include "screens/events/leaderboards/leaderboard_rows.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "screens/events/parts/event_rewards_tier_view.h"
#include "screens/events/results/event_results.h"

namespace morvik {
namespace {

using Numbers = std::vector<int32_t>;

TEST(EventTables, SurplusLevelsStandBeforeTheFirstChest) {
    // Chests stand 10 / 3 = 3 levels apart and the remainder of 1 goes before the first, which
    // keeps the last chest on the last level.
    EXPECT_EQ(GetChestPositions(10, 3), (Numbers{4, 7, 10}));
    EXPECT_EQ(GetChestPositions(9, 3), (Numbers{3, 6, 9}));
    EXPECT_EQ(GetChestPositions(2, 3), (Numbers{2}));
    EXPECT_EQ(GetChestPositions(6, 0), Numbers());
}

TEST(EventTables, EqualScoresShareARank) {
    EXPECT_EQ(CompetitionRanks(Numbers{900, 800, 800, 700}), (Numbers{1, 2, 2, 4}));
}

TEST(EventTables, TiersAreNamedByTheirRanks) {
    RankRewards rewards;
    // The -1 marks the open tier, which begins one past the next requirement: 100 + 1 = 101.
    rewards.RankRequirements = {-1, 100, 10, 1};
    const std::vector<RankTier> tiers = GetRankTiers(rewards);
    ASSERT_EQ(tiers.size(), 4u);
    EXPECT_EQ(tiers[0].Label.SlotKey->Quantity, 101);
    EXPECT_EQ(tiers[1].Label.SlotKey->Param, "11 - 100");
    EXPECT_EQ(tiers[2].Rank, 2);
    EXPECT_EQ(tiers[3].Label.Quantity, 1);
}

TEST(EventTables, ResultsOpenOnTheBestRealRank) {
    // The lower rank wins, a tie goes to the easy line, and 0 counts as no rank, so even 500 beats
    // it.
    const auto tabFor = [](int32_t easyRank, int32_t hardRank) {
        EventResults results;
        results.Add(QuestLineDifficulty::EventEasy, {QuestLineDifficulty::EventEasy, 1, easyRank, {}});
        results.Add(QuestLineDifficulty::EventHard, {QuestLineDifficulty::EventHard, 1, hardRank, {}});
        return DetermineInitialTab(results);
    };
    EXPECT_EQ(tabFor(12, 3), TabType::EventsHard);
    EXPECT_EQ(tabFor(3, 3), TabType::EventsEasy);
    EXPECT_EQ(tabFor(0, 500), TabType::EventsHard);
}

TEST(EventTables, OddsLeaveOutWhatNeverComesAndBreakIntoEvenLines) {
    const auto linesFor = [](const Numbers& weights) {
        LootConfiguration loot;
        loot.AscensionRewardDraws = 2;
        loot.AscensionRarityWeights = weights;
        return DynamicRewardsEntry::GetAppearanceRateFormattedTextKeys(DynamicRewardsEntry::GetAppearanceRateData(loot))
            .size();
    };
    EXPECT_EQ(linesFor({1000, 1, 0, 0, 0, 0}), 0u);
    EXPECT_EQ(linesFor({0, 1, 1, 1, 0, 0}), 2u);
    EXPECT_EQ(linesFor({0, 1, 1, 1, 1, 0}), 3u);

    // The weights add up to 8, and the leading 4 has no name of its own. 1/8 is 12.5 and 3/8 is
    // 37.5 percent: both ties round to the even number.
    const DynamicRewardsEntry::AppearanceRateData halves(Numbers{4, 1, 3}, {"a", "b"}, 1, "", "");
    EXPECT_EQ(halves.AppearanceRates[0].second, 12);
    EXPECT_EQ(halves.AppearanceRates[1].second, 38);
}

}  // namespace
}  // namespace morvik
