#pragma once

#include <cstdint>

namespace morvik {

// The source of all chance in the rules. Client and server draw the same numbers in the same order: one draw per
// statement, also where nothing comes of it.
class IRandom {
public:
    virtual ~IRandom() = default;

    // The word that continues the sequence from here.
    virtual int64_t GetState() const = 0;

    // 0 up to value - 1; any number that is not negative for a value of 0.
    virtual int32_t NextInt(int32_t value) = 0;
    // Both bounds can be drawn.
    virtual int32_t NextInt(int32_t minValue, int32_t maxValue) = 0;
    // 0 up to 2^31 - 1.
    virtual int32_t NextInt() = 0;
    // True that many times in a thousand.
    virtual bool NextBool(int32_t probabilityPerMil) = 0;
};

}  // namespace morvik
