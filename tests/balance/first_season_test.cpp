/*
 * Lets a simulated player go through the first season with three seeds, prints how each province
 * went, and checks that the way from one to the next does not take too long.
 */
#include <gtest/gtest.h>

#include "tests/balance/sensible_player.h"

namespace morvik {
namespace {

class FirstSeason : public testing::TestWithParam<int32_t> {};

TEST_P(FirstSeason, HasNoWallThatOnlyMoneyOpens) {
    const std::vector<SensiblePlayer::Province> provinces = SensiblePlayer(GetParam()).PlayFirstSeason(30);
    // Printed ahead of the checks, so the table is there to read when one of them fails.
    std::printf("%-12s %4s %8s %8s %6s %6s %4s\n", "province", "day", "battles", "defeats", "power", "level", "HQ");
    for (const auto& [id, day, battles, defeats, power, level, stronghold] : provinces)
        std::printf("%-12s %4d %8d %8d %6d %6d %4d\n", id.c_str(), day, battles, defeats, power, level, stronghold);

    // Asserted, since the lines below read the first two and the last.
    ASSERT_EQ(provinces.size(), 10u);
    EXPECT_EQ(provinces[0].Defeats, 0);
    EXPECT_EQ(provinces[1].Day, 1) << "the first evening sees two provinces";
    EXPECT_GT(provinces.back().Day, 2) << "and not the end";
    // After a province reached on day 3 the next may come on day 10, but not on day 11.
    for (size_t i = 1; i < provinces.size(); i++)
        EXPECT_LE(provinces[i].Day - provinces[i - 1].Day, 7) << provinces[i].Id;
}

INSTANTIATE_TEST_SUITE_P(Seeds, FirstSeason, testing::Values(1, 2, 3));

}  // namespace
}  // namespace morvik
