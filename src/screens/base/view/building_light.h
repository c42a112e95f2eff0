#pragma once

#include <cmath>

#include "core/support/clock.h"
#include "engine/drawing/image.h"

// Colours for a building's picture. They are no tints: red is saturation, blue is brightness, and half is neutral.
namespace morvik::BuildingLight {

inline constexpr Color Neutral{0.5f, 0.5f, 0.5f, 1}, Highlighted{0.4f, 0.5f, 0.7f, 1};

inline Color Pulsing() {
    const auto phase = static_cast<float>(std::sin(5 * Clock::Current().UnscaledTime()) + 1) / 2;
    return Lerp(Highlighted, Neutral, phase);
}

}  // namespace morvik::BuildingLight
