#include "core/support/geometry/noise.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "core/support/vectors.h"

namespace morvik {

namespace {

// One of eight slopes for each point with whole coordinates. None is level along an axis, where most callers walk.
Vector2 SlopeAt(int32_t x, int32_t y) {
    constexpr float a = 0.92388f, b = 0.38268f;  // cosine and sine of 22.5 degrees
    constexpr std::array<Vector2, 8> slopes = {
        {{a, b}, {b, a}, {-b, a}, {-a, b}, {-a, -b}, {-b, -a}, {b, -a}, {a, -b}}};
    uint32_t hash = static_cast<uint32_t>(x) * 0x9E3779B1u ^ static_cast<uint32_t>(y) * 0x85EBCA77u;
    hash = (hash ^ hash >> 15) * 0xC2B2AE3Du;
    return slopes[hash >> 29];
}

float Smooth(float t) { return t * t * t * (t * (t * 6 - 15) + 10); }

}  // namespace

float PerlinNoise(float x, float y) {
    const float left = std::floor(x), bottom = std::floor(y);
    const Vector2 inside = {x - left, y - bottom};
    // The lattice repeats far away, where floats are too coarse for noise anyway.
    const auto cellX = static_cast<int32_t>(std::fmod(left, 1e6f)),
               cellY = static_cast<int32_t>(std::fmod(bottom, 1e6f));
    const auto corner = [&](int32_t dx, int32_t dy) {
        return Dot(SlopeAt(cellX + dx, cellY + dy), inside - Vector2{static_cast<float>(dx), static_cast<float>(dy)});
    };
    const float u = Smooth(inside.x);
    const float height =
        Lerp(Lerp(corner(0, 0), corner(1, 0), u), Lerp(corner(0, 1), corner(1, 1), u), Smooth(inside.y));
    return std::clamp(0.5f + height * 0.70711f, 0.0f, 1.0f);  // heights reach half the diagonal of a cell
}

}  // namespace morvik
