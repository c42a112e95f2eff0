#pragma once

#include <cstdint>

namespace morvik {

// The rules of the alliances' event on the hex map.
class HexMapConfiguration {
public:
    int32_t MaxHealthReductionFromDamagePerMil = 0;  // of the health that a hero loses, taken from his maximum too
};

}  // namespace morvik
