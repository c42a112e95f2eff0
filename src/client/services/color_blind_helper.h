#pragma once

#include <array>
#include <cstdint>

#include "client/services/user_settings.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

// For players who confuse colours, those colours differ in brightness too.
struct ColorBlindHelper {
    using Levels = std::array<float, 5>;  // red, green, blue, yellow, purple

    // Modes 1 and 2 are deuteranopia, 3 and 4 protanopia, 5 and 6 tritanopia; all others are off.
    static constexpr Levels Mapping(int32_t mode) {
        if (mode == 1 || mode == 2) return {0.6f, 0.9f, 1, 1, 0.8f};
        if (mode == 3 || mode == 4) return {0.6f, 0.8f, 1, 1, 0.6f};
        if (mode == 5 || mode == 6) return {1, 1, 0.6f, 1, 0.8f};
        return {1, 1, 1, 1, 1};
    }

    // In the player's mode; 1 for what is no single colour.
    static float GreyLevel(ElementType element) {
        const int32_t index = static_cast<int32_t>(element) - 1;
        return index >= 0 && index < 5 ? Mapping(UserSettings::Settings().ColorBlindMode)[index] : 1;
    }
};

}  // namespace morvik
