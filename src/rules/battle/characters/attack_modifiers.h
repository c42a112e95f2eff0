#pragma once

#include <cstdint>

namespace morvik {

// What changes a character's attack: attack = points + base * (increment + decrement - 1000) / 1000.
struct AttackModifiers {
    int32_t AttackPoints = 0;
    int32_t AttackIncrementMultiplierPerMil = 1000;
    int32_t AttackDecrementMultiplierPerMil = 1000;
};

}  // namespace morvik
