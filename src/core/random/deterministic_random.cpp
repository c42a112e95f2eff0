/*
 * Packs two shift registers into State, so that one number stores the whole sequence. Each draw
 * goes through NextInt(), which unpacks both, steps them and packs them again; the other overloads
 * and NextBool only reduce its result.
 */
#include "core/random/deterministic_random.h"

#include "core/support/integers.h"

namespace morvik {

MODEL_MEMBERS(DeterministicRandom) = {
    MEMBER(State),
};

namespace {

constexpr uint32_t Mask32 = 0xB4BCD35C;
constexpr uint32_t Mask31 = 0x7A5BC2E3;
constexpr int32_t SeedFactor = 0x045D9F3B;

int64_t Join(uint32_t lfsr32, uint32_t lfsr31) { return static_cast<int64_t>(uint64_t{lfsr31} << 32 | lfsr32); }

}  // namespace

DeterministicRandom DeterministicRandom::WithSeed(int32_t seed) {
    // Signed on purpose: the shifts extend the sign, the products wrap.
    int32_t hash = seed;
    hash = (hash ^ hash >> 16) * SeedFactor;
    const int32_t lfsr31 = hash;
    hash = (hash ^ hash >> 16) * SeedFactor;
    hash ^= hash >> 16;
    // A seed of 0 hashes to 0; without the + 1 both registers would be 0 and every draw after it
    // 0.
    return WithState(Join(static_cast<uint32_t>(hash + 1), static_cast<uint32_t>(lfsr31)));
}

DeterministicRandom DeterministicRandom::WithState(int64_t state) {
    DeterministicRandom random;
    random.State = state;
    return random;
}

int32_t DeterministicRandom::NextInt() {
    auto lfsr32 = static_cast<uint32_t>(State);
    auto lfsr31 = static_cast<uint32_t>(State >> 32);
    lfsr32 = ShiftLSFR(ShiftLSFR(lfsr32, Mask32), Mask32);
    lfsr31 = ShiftLSFR(lfsr31, Mask31);
    State = Join(lfsr32, lfsr31);
    // The step shifts a 0 into bit 31 and Mask31 leaves it clear, so the result is never negative.
    return static_cast<int32_t>((lfsr32 & 0x7FFFFFFF) ^ lfsr31);
}

int32_t DeterministicRandom::NextInt(int32_t value) {
    const int32_t draw = NextInt();
    return ModOrSelf(draw, value);
}

int32_t DeterministicRandom::NextInt(int32_t minValue, int32_t maxValue) {
    const int32_t draw = NextInt();
    return minValue + ModOrSelf(draw, maxValue - minValue + 1);
}

bool DeterministicRandom::NextBool(int32_t probabilityPerMil) {
    const int32_t draw = NextInt();
    // The remainder is 0 to 999: 250 holds for 0 to 249, 0 never, 1000 always.
    return draw % 1000 < probabilityPerMil;
}

}  // namespace morvik
