#pragma once

#include <cstdint>

namespace morvik {

// What the player had before a battle: its results screen counts up from there.
struct ResourceValues {
    int32_t Xp = 0;
    int32_t XpMax = 0;
    int32_t Food = 0;
    int32_t Iron = 0;
    int32_t Recruits = 0;
    int32_t SeasonTrophies = 0;
};

}  // namespace morvik
