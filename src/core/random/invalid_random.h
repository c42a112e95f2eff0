#pragma once

#include "core/random/random.h"

namespace morvik {

// Stands in where a rule must not draw: every call fails with a GameLogicException.
class InvalidRandom final : public IRandom {
public:
    static constexpr const char* Message =
        "Operation not allowed to use unsafe random source. Check [Pending]Operation.CanUseUnsafeRandom() for details.";

    int64_t GetState() const override;
    int32_t NextInt(int32_t value) override;
    int32_t NextInt(int32_t minValue, int32_t maxValue) override;
    int32_t NextInt() override;
    bool NextBool(int32_t probabilityPerMil) override;
};

}  // namespace morvik
