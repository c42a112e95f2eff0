/*
 * Checks that DeterministicRandom repeats fixed sequences for given seeds, reduces draws to a
 * range as expected and goes on from a saved or copied state. Each draw advances the state, so the
 * tests start from a fresh seed before each sequence. InvalidRandom is the counterpart that throws
 * on every call.
 */
#include <gtest/gtest.h>

#include <array>

#include "core/json/json_handler.h"
#include "core/random/deterministic_random.h"
#include "core/random/invalid_random.h"
#include "core/support/errors.h"

namespace morvik {
namespace {

TEST(DeterministicRandom, DrawsWhatTheServerDraws) {
    struct Case {
        int32_t Seed;
        int64_t State;
        std::array<int32_t, 3> Draws;
    };
    for (const auto& [seed, state, draws] : {
             Case{0, 1, {1516136878, 573262135, 1181247679}},
             Case{-1, 1, {1516136878, 573262135, 1181247679}},  // the shifts extend the sign
             Case{1, 314582625562205096, {1950108564, 194249817, 2098328153}},
             Case{12345, -8740497164453781667, {1967619723, 1439577673, 1716031315}},
         }) {
        DeterministicRandom random = DeterministicRandom::WithSeed(seed);
        EXPECT_EQ(random.State, state) << seed;
        for (const int32_t draw : draws) EXPECT_EQ(random.NextInt(), draw) << seed;
    }
}

TEST(DeterministicRandom, ReducesDraws) {
    auto random = DeterministicRandom::WithSeed(12345);
    for (const int32_t draw : {23, 73, 15, 75, 44}) EXPECT_EQ(random.NextInt(100), draw);
    random = DeterministicRandom::WithSeed(12345);
    // Both bounds are included: the first draw, 1967619723, leaves 3 when divided by 6, and 1 + 3
    // is 4.
    for (const int32_t draw : {4, 2, 2, 4, 3}) EXPECT_EQ(random.NextInt(1, 6), draw);
    random = DeterministicRandom::WithSeed(12345);
    // The argument counts in thousandths: the first three draws end in 723, 673 and 315, and only
    // 315 is below 500.
    for (const bool draw : {false, false, true, false, false}) EXPECT_EQ(random.NextBool(500), draw);

    // Bounds that leave nothing to choose, or no number at all.
    EXPECT_EQ(DeterministicRandom::WithSeed(1).NextInt(0), 1950108564);
    EXPECT_EQ(DeterministicRandom::WithSeed(1).NextInt(5, 5), 5);
    // The range holds 2^32 values, more than any draw, so the whole draw is added to the lower
    // bound.
    EXPECT_EQ(DeterministicRandom::WithSeed(1).NextInt(INT32_MIN, INT32_MAX), INT32_MIN + 1950108564);
}

TEST(DeterministicRandom, GoesOnFromItsSavedState) {
    auto random = DeterministicRandom::WithSeed(12345);
    const JsonNode saved = JsonHandler::Write(random);
    // The state needs all 64 bits, so it has to travel as an integer; a float would round it.
    EXPECT_EQ(saved.GetField("state").Long(), -8740497164453781667);

    auto loaded = JsonHandler::Read<DeterministicRandom>(saved);
    // Both the saved state and the copy are taken before the next draw, so all three must give the
    // same number.
    DeterministicRandom copy = random.Copy();
    const int32_t next = random.NextInt();
    EXPECT_EQ(loaded.NextInt(), next);
    EXPECT_EQ(copy.NextInt(), next);
}

TEST(InvalidRandom, RefusesEveryCall) {
    InvalidRandom invalid;
    IRandom& random = invalid;
    EXPECT_THROW(random.GetState(), GameLogicException);
    EXPECT_THROW(random.NextInt(), GameLogicException);
    EXPECT_THROW(random.NextInt(2), GameLogicException);
    EXPECT_THROW(random.NextInt(1, 2), GameLogicException);
    EXPECT_THROW(random.NextBool(0), GameLogicException);
}

}  // namespace
}  // namespace morvik
