/*
 * Plain value types for geometry and colour with their arithmetic. The structs define the
 * operators by component and the product with a float; the templates further down build division
 * by a float, compound assignment, negation and blending on those. Concepts keep the templates to
 * the exact types listed. Color32 only stores: it converts implicitly to and from Color, which
 * does the calculating.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>

namespace morvik {

// Points, directions, rectangles and colours, as the engine, the screens and the files share them. y points up.

struct Vector2 {
    float x = 0;
    float y = 0;

    constexpr Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vector2 operator*(Vector2 o) const { return {x * o.x, y * o.y}; }  // each component by its own
    // There is no check for zero: such a component gives an infinity, or NaN for 0 / 0.
    constexpr Vector2 operator/(Vector2 o) const { return {x / o.x, y / o.y}; }
    constexpr Vector2 operator*(float f) const { return {x * f, y * f}; }
    // Compares exactly, without a tolerance, so results of different calculations may differ in
    // the last bit.
    constexpr bool operator==(const Vector2&) const = default;
};

struct Vector3 {
    float x = 0;
    float y = 0;
    float z = 0;

    constexpr Vector3() = default;
    // The constructors allow {x, y} with z left at 0.
    constexpr Vector3(float xValue, float yValue, float zValue = 0) : x(xValue), y(yValue), z(zValue) {}
    // Implicit, so a Vector2 can stand where a Vector3 is expected. The way back drops z and has
    // to be asked for with XY().
    constexpr Vector3(Vector2 v, float zValue = 0) : Vector3(v.x, v.y, zValue) {}

    constexpr Vector2 XY() const { return {x, y}; }

    constexpr Vector3 operator+(Vector3 o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vector3 operator-(Vector3 o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vector3 operator*(Vector3 o) const { return {x * o.x, y * o.y, z * o.z}; }
    constexpr Vector3 operator/(Vector3 o) const { return {x / o.x, y / o.y, z / o.z}; }
    constexpr Vector3 operator*(float f) const { return {x * f, y * f, z * f}; }
    constexpr bool operator==(const Vector3&) const = default;
};

struct Vector4 {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr Vector4 operator+(Vector4 o) const { return {x + o.x, y + o.y, z + o.z, w + o.w}; }
    constexpr Vector4 operator-(Vector4 o) const { return {x - o.x, y - o.y, z - o.z, w - o.w}; }
    constexpr Vector4 operator*(Vector4 o) const { return {x * o.x, y * o.y, z * o.z, w * o.w}; }
    constexpr Vector4 operator/(Vector4 o) const { return {x / o.x, y / o.y, z / o.z, w / o.w}; }
    constexpr Vector4 operator*(float f) const { return {x * f, y * f, z * f, w * f}; }
    constexpr bool operator==(const Vector4&) const = default;
};

// Red, green, blue and opacity, 0 to 1 each.
struct Color {
    float r = 0;
    float g = 0;
    float b = 0;
    // A default colour is opaque black, not Clear.
    float a = 1;

    // Opacity takes part like the other components and nothing is clamped: two opaque colours add
    // up to an opacity of 2. The conversion to Color32 brings the parts back into range.
    constexpr Color operator+(Color o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    constexpr Color operator-(Color o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    constexpr bool operator==(const Color&) const = default;

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    // Only declared here, since Color is incomplete inside its own body and a constexpr member
    // would need the whole type. The values follow below the struct.
    static const Color White, Black, Clear;
};
inline constexpr Color Color::White{1, 1, 1, 1};
inline constexpr Color Color::Black{0, 0, 0, 1};
inline constexpr Color Color::Clear{0, 0, 0, 0};

// As vertices and pictures hold it.
struct Color32 {
    uint8_t r = 0;
    uint8_t g = 0;
    uint8_t b = 0;
    uint8_t a = 255;

    constexpr Color32() = default;
    constexpr Color32(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255)
        : r(red), g(green), b(blue), a(alpha) {}
    constexpr Color32(Color color) : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}

    // Going to Color and back keeps each byte: 128 / 255 * 255 + 0.5 is about 128.5, which is cut
    // to 128.
    constexpr operator Color() const { return Color{r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    constexpr bool operator==(const Color32&) const = default;

private:
    static constexpr uint8_t Byte(float part) {
        // Adding 0.5 before the cast rounds to the nearest: 0.5 gives 128, and 1 gives 255.5, cut
        // to 255. The limits must come before the cast, because casting a float outside the range
        // of uint8_t is undefined.
        return part > 0 ? static_cast<uint8_t>(std::min(part, 1.0f) * 255 + 0.5f) : uint8_t{0};  // 0 for no number too
    }
};

template <class T>
concept AnyVector = std::same_as<T, Vector2> || std::same_as<T, Vector3> || std::same_as<T, Vector4>;
// Colours share the arithmetic and Lerp(), but stay out of AnyVector and so have no length,
// direction or negation.
template <class T>
concept VectorOrColor = AnyVector<T> || std::same_as<T, Color>;

template <VectorOrColor V>
constexpr V operator*(float f, V v) {
    return v * f;
}
// Divides once and multiplies by the reciprocal, so the last bit can differ from a division of
// each component.
template <VectorOrColor V>
constexpr V operator/(V v, float f) {
    return v * (1 / f);
}
template <AnyVector V>
constexpr V operator-(V v) {
    return v * -1.0f;
}
// Both sides must have the same type, as deduction ignores conversions: a Vector3 += Vector2 does
// not compile, though Vector3 + Vector2 does.
template <VectorOrColor V>
constexpr V& operator+=(V& v, V other) {
    return v = v + other;
}
template <VectorOrColor V>
constexpr V& operator-=(V& v, V other) {
    return v = v - other;
}
template <VectorOrColor V>
constexpr V& operator*=(V& v, float f) {
    return v = v * f;
}
template <VectorOrColor V>
constexpr V& operator/=(V& v, float f) {
    return v = v / f;
}

constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr float Dot(Vector4 a, Vector4 b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
// The z of the product in space: positive when b lies counterclockwise from a, as (1, 0) and (0,
// 1) give 1, and 0 when they are parallel.
constexpr float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }
// At right angles to both; swapping a and b turns the sign.
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// Saves the root where lengths are only compared; the limit must then be squared too.
template <AnyVector V>
constexpr float SquaredLength(V v) {
    return Dot(v, v);
}
template <AnyVector V>
float Length(V v) {
    return std::sqrt(Dot(v, v));
}
template <AnyVector V>
float Distance(V a, V b) {
    return Length(a - b);
}
// Zero for a vector that is too short to have a direction.
template <AnyVector V>
V Normalized(V v) {
    const float length = Length(v);
    // The test also keeps a zero length out of the division, and a NaN length fails it and gives
    // the zero vector.
    return length > 1e-5f ? v / length : V{};
}

// a at 0, b at 1, and on beyond them.
template <class T>
concept Blendable = VectorOrColor<T> || std::floating_point<T>;
template <Blendable T>
constexpr T Lerp(T a, T b, float phase) {
    // The phase is not clamped: from 0 to 10 a phase of 1.5 gives 15. At 1 rounding may miss b
    // when the sizes differ widely, as from 1e8f to 1.0f, where b - a loses the 1.
    return a + (b - a) * phase;
}

struct Rect {
    float X = 0;  // of the lower left corner
    float Y = 0;
    float Width = 0;
    float Height = 0;

    // The corners are not sorted. With min beyond max a size is negative, and Contains() is false
    // for every point.
    static constexpr Rect FromMinMax(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

    constexpr float XMin() const { return X; }
    constexpr float YMin() const { return Y; }
    constexpr float XMax() const { return X + Width; }
    constexpr float YMax() const { return Y + Height; }
    constexpr Vector2 Min() const { return {X, Y}; }
    constexpr Vector2 Max() const { return {XMax(), YMax()}; }
    constexpr Vector2 Size() const { return {Width, Height}; }
    constexpr Vector2 Center() const { return {X + Width / 2, Y + Height / 2}; }

    // The left and lower edges belong to it, the right and upper ones do not.
    constexpr bool Contains(Vector2 point) const {
        // Of two rectangles side by side, just one takes a point on the shared edge.
        return point.x >= X && point.x < XMax() && point.y >= Y && point.y < YMax();
    }
    // Rectangles that merely share an edge do not overlap: one from 0 to 2 and one from 2 on fail
    // at 2 < 2. One of zero size strictly inside the other does count.
    constexpr bool Overlaps(const Rect& other) const {
        return other.XMax() > X && other.X < XMax() && other.YMax() > Y && other.Y < YMax();
    }
    constexpr bool operator==(const Rect&) const = default;
};

}  // namespace morvik
