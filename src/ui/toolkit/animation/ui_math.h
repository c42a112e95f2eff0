#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace morvik::UiMath {

inline float Clamp01(float value) { return std::max(0.0f, std::min(value, 1.0f)); }  // 0 for 0 / 0 too

inline bool Approximately(float a, float b) {
    return std::abs(a - b) <
           std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

inline float MoveTowards(float value, float target, float maxStep) {
    return std::abs(target - value) <= maxStep ? target : value + std::copysign(maxStep, target - value);
}

// Degrees, clockwise from straight up.
inline float AngleFromUp(float dx, float dy) { return std::atan2(dx, dy) * 57.29578f; }

// For looks and sounds only: the rules draw from a DeterministicRandom.
float RandomRange(float min, float max);

}  // namespace morvik::UiMath
