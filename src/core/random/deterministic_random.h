#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"
#include "core/random/random.h"

namespace morvik {

// The one generator of the rules: two shift registers, in step with the server bit for bit.
class DeterministicRandom final : public IRandom {
public:
    // Draws 0 for ever until it gets a state.
    DeterministicRandom() = default;

    static DeterministicRandom WithSeed(int32_t seed);
    static DeterministicRandom WithState(int64_t state);

    int64_t GetState() const override { return State; }
    int32_t NextInt(int32_t value) override;
    int32_t NextInt(int32_t minValue, int32_t maxValue) override;
    int32_t NextInt() override;
    bool NextBool(int32_t probabilityPerMil) override;

    // Draws the same numbers from here on, independently.
    DeterministicRandom Copy() const { return *this; }
    std::string ToString() const { return std::to_string(State); }

    // One step of a register.
    static constexpr uint32_t ShiftLSFR(uint32_t lfsr, uint32_t mask) {
        return lfsr >> 1 ^ ((lfsr & 1) != 0 ? mask : 0);
    }

    // Both registers: the 32-bit one in the low half, the 31-bit one in the high half.
    int64_t State = 0;

    POLYMORPHIC_MODEL(DeterministicRandom)
};

}  // namespace morvik
