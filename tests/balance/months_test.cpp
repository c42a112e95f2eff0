/*
 * Lets simulated players live through some days of the game and holds the outcome against limits
 * for win rates, gaps between provinces and the length of the first evening. Each case gives a
 * seed, a hand and a number of days; from these the test builds one SensiblePlayer, runs Live once
 * and prints its Life record. The checks then read that same record, so the printed table is there
 * even when a limit fails.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/balance/sensible_player.h"

namespace morvik {
namespace {

struct Case {
    int32_t Seed;
    Hand Player;
    int32_t Days;
};

// Indexed by the value of Hand, so the order has to follow the enum.
constexpr const char* HandNames[] = {"Automatic", "Erring", "Keen"};

// `BALANCE_DAYS` lets all live longer, for who changes numbers.
int32_t DaysOf(const Case& player) {
    const char* wanted = std::getenv("BALANCE_DAYS");
    return wanted ? std::atoi(wanted) : player.Days;
}

void Print(const SensiblePlayer::Life& life) {
    std::printf("first evening %d minutes, food at the brim after %d %% of its first battles; first raid won %d %%\n",
                life.FirstEveningMinutes, life.FullPantry.Percent(), life.FirstRaidPercent);
    std::printf("%-24s %6s %10s %15s %5s %8s %6s %6s %4s\n", "province", "won", "at first", "hardest", "day", "battles",
                "power", "level", "HQ");
    for (const auto& province : life.Provinces)
        std::printf("%-24s %4d %% %8d %% %6d %% of %3s %5.1f %8d %6d %6d %4d\n", province.Id.c_str(),
                    province.Tries.Percent(), province.FirstTries.Percent(), province.HardestPercent,
                    province.Hardest.c_str(), province.Day, province.Battles, province.TeamPower, province.Level,
                    province.Stronghold);
    std::printf("raids won %d %% of %d, defended %d %% of %d; wars won %d of %d against %zu alliances, attacks %d %%\n",
                life.Raids.Percent(), life.Raids.Fought, life.Defenses.Percent(), life.Defenses.Fought, life.Wars.Won,
                life.Wars.Fought, life.Enemies.size(), life.WarAttacks.Percent());
    std::printf("titans by stars, hits that somebody outlived:");
    for (const auto& [stars, hits] : life.Titans) std::printf("  %d: %d of %d", stars, hits.Won, hits.Fought);
    for (const auto& [level, lines] : life.Events) {
        std::printf("\nevents' last stages at level %d:", level);
        for (const auto& [line, percent] : lines) std::printf("  %s %d", line.c_str(), percent);
    }
    std::printf("\npower (level) by day:");
    for (const int32_t day : {1, 2, 3, 5, 7, 10, 15, 20, 30, 45, 60, 80, 110}) {
        // A day has an entry only if a visit ended on it; others are left out of the line.
        if (const auto then = life.Days.find(day); then != life.Days.end())
            std::printf("  %d: %d (%d)", day, then->second.first, then->second.second);
    }
    std::printf("\n");
}

class Months : public testing::TestWithParam<Case> {};

TEST_P(Months, HaveNoWallThatOnlyMoneyOpens) {
    SensiblePlayer player(GetParam().Seed, GetParam().Player);
    const SensiblePlayer::Life& life = player.Live(DaysOf(GetParam()));
    Print(life);

    EXPECT_GE(life.FirstEveningMinutes, 120);
    double lastDay = 1;  // of the first season
    // The larger of both figures counts: 20 % at first sight and 40 % in the real battles passes
    // as 40.
    for (const auto& province : life.Provinces) {
        // A bad first look may pass with training, and one long siege is no wall.
        EXPECT_GE(std::max(province.FirstTries.Percent(), province.Tries.Percent()), 30) << province.Id;
        if (!province.Id.starts_with("province_") || province.Id.ends_with("_hardmode") || province.Day == 0) continue;
        // Provinces stand in the order in which he met them. One won on day 9.5 after another on
        // day 3 gives 6.5 and passes.
        EXPECT_LE(province.Day - lastDay, 7) << province.Id;
        lastDay = province.Day;
    }
    // Since lastDay starts at 1, this also fails when no province was won at all.
    EXPECT_GT(lastDay, 2) << "the first day does not see the end";
    EXPECT_GE(life.FirstRaidPercent, 85);
    // He must have lost a raid; without any raids 0 < 0 fails too.
    EXPECT_LT(life.Raids.Won, life.Raids.Fought);
}

INSTANTIATE_TEST_SUITE_P(Players, Months,
                         testing::Values(Case{1, Hand::Erring, 60}, Case{2, Hand::Automatic, 25},
                                         Case{3, Hand::Erring, 25}, Case{4, Hand::Keen, 6}, Case{5, Hand::Erring, 12},
                                         Case{6, Hand::Automatic, 12}),
                         [](const auto& player) {
                             // Names of test cases must be unique, so the seed follows the hand,
                             // as in Erring1.
                             return HandNames[static_cast<int32_t>(player.param.Player)] +
                                    std::to_string(player.param.Seed);
                         });

}  // namespace
}  // namespace morvik
