#pragma once

#include <algorithm>
#include <cstdint>

#include "core/support/integers.h"

namespace morvik {

// Integer arithmetic of the rules: exact to the last digit, since the server computes the same. Divisions truncate
// towards zero; a division by 0 gives 0.
class MathUtils {
public:
    // The quotient rounded up, for n of at least 0 and a positive d. The battle rules rely on what it gives otherwise.
    static constexpr int32_t IntegerCeilDivision(int32_t n, int32_t d) { return DivOrZero(n + d - 1, d); }

    // The floor of the root of a number of at least 0.
    static constexpr int32_t IntegerSqrt(int32_t num) {
        const auto halfway = [num](int32_t x) { return (DivOrZero(num, x) + x) / 2; };
        int32_t root = num / 2 + 1;
        for (int32_t next = halfway(root); next < root; next = halfway(root)) root = next;
        return root;
    }

    // Maps one range to another in steps of a thousandth of the range.
    static constexpr int64_t Map(int64_t value, int64_t low, int64_t high, int64_t mappedLow, int64_t mappedHigh) {
        return mappedLow + PerMil(value, low, high) * (mappedHigh - mappedLow) / 1000;
    }
    static constexpr int64_t MapClamped(int64_t value, int64_t lowerLimit, int64_t upperLimit, int64_t mappedLowerLimit,
                                        int64_t mappedUpperLimit) {
        const int64_t perMil = std::clamp<int64_t>(PerMil(value, lowerLimit, upperLimit), 0, 1000);
        return mappedLowerLimit + perMil * (mappedUpperLimit - mappedLowerLimit) / 1000;
    }

    // The minimum when the limits are the wrong way round.
    static constexpr int32_t Clamp(int32_t value, int32_t min, int32_t max) {
        return std::max(min, std::min(max, value));
    }

private:
    static constexpr int64_t PerMil(int64_t value, int64_t low, int64_t high) {
        return DivOrZero((value - low) * 1000, high - low);
    }
};

class IntUtils {
public:
    static constexpr int32_t Compare(int32_t a, int32_t b) { return a < b ? -1 : a > b ? 1 : 0; }
};

}  // namespace morvik
