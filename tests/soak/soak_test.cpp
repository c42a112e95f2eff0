/*
 * Plays one random life after another and reports the seed, the step and the player's story when a
 * step throws. A failure ends that life alone, and the next seed still gets its turn while time is
 * left. At the end it prints the types of operation that no life has reached.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <set>

#include "core/support/errors.h"
#include "tests/soak/tireless_player.h"

namespace morvik {
namespace {

int32_t Setting(const char* name, int32_t otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// One player after the other, each with the next seed, so that a failure is found again within a life.
TEST(TirelessPlayer, StaysInStepWithItselfAndTheServer) {
    using Clock = std::chrono::steady_clock;
    // Without SOAK_SECONDS the deadline passes at once, so a single life of 400 steps is played,
    // and the clock does not cut it short.
    const int32_t seconds = Setting("SOAK_SECONDS", 0), life = seconds > 0 ? 4000 : 400;
    const Clock::time_point end = Clock::now() + std::chrono::seconds(seconds);
    std::optional<std::vector<std::string>> never;
    int64_t steps = 0;
    for (int32_t seed = Setting("SOAK_SEED", 1); !never || Clock::now() < end; seed++) {
        TirelessPlayer player(seed);
        for (int32_t step = 1; step <= life && (seconds == 0 || Clock::now() < end); step++, steps++) {
            try {
                player.Step();
            } catch (const std::exception& error) {
                ADD_FAILURE() << "seed " << seed << ", step " << step << ": " << ToFullString(error) << player.Story();
                break;
            }
        }
        const std::vector<std::string> missed = player.NeverReached();
        if (!never) never = missed;
        // Only what this life has missed as well stays, so the list can shrink but not grow.
        std::erase_if(*never, [&](const std::string& name) { return std::ranges::count(missed, name) == 0; });
    }
    std::cout << steps << " steps; " << never->size() << " types of operation were never reached:";
    for (const std::string& name : *never) std::cout << ' ' << name;
    std::cout << '\n';
}

}  // namespace
}  // namespace morvik
