/*
 * Carries a flat x and y scale that converts implicitly from vectors and to a Vector3.
 */
#pragma once

#include "core/support/vectors.h"

namespace morvik {

// The scale of something flat: transform.SetLocalScale(Scale2(2)).
struct Scale2 {
    float X;
    float Y;

    constexpr explicit Scale2(float both) : X(both), Y(both) {}
    constexpr Scale2(float x, float y) : X(x), Y(y) {}
    constexpr Scale2(Vector2 scale) : X(scale.x), Y(scale.y) {}
    constexpr Scale2(Vector3 scale) : X(scale.x), Y(scale.y) {}

    // The z is 1 whatever the source had: (2, 3, 5) comes back as (2, 3, 1).
    constexpr operator Vector3() const { return {X, Y, 1}; }
    constexpr Scale2 operator*(float factor) const { return {X * factor, Y * factor}; }

    static const Scale2 Zero, One;
};
inline constexpr Scale2 Scale2::Zero{0, 0};
inline constexpr Scale2 Scale2::One{1, 1};

}  // namespace morvik
