/*
 * Turns position, rotation and scale into a matrix and back, and inverts one. Split undoes the
 * very product that Of writes out, so the order of turns and the signs must change in both
 * together.
 */
#include "engine/scene/matrix.h"

#include <cmath>
#include <numbers>

namespace morvik::engine {

Matrix Matrix::Of(Vector3 position, Vector3 rotation, Vector3 scale) {
    Matrix matrix{{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    if (rotation == Vector3()) return matrix;

    const Vector3 r = rotation * (std::numbers::pi_v<float> / 180);
    const float sx = std::sin(r.x), cx = std::cos(r.x);
    const float sy = std::sin(r.y), cy = std::cos(r.y);
    const float sz = std::sin(r.z), cz = std::cos(r.z);
    // Each column is the turned axis times its scale: 90 degrees about y sends X to (0, 0, -1) *
    // scale.x.
    matrix.X = Vector3(cy * cz + sy * sx * sz, cx * sz, cy * sx * sz - sy * cz) * scale.x;
    matrix.Y = Vector3(sy * sx * cz - cy * sz, cx * cz, sy * sz + cy * sx * cz) * scale.y;
    matrix.Z = Vector3(sy * cx, -sx, cy * cx) * scale.z;
    return matrix;
}

Matrix Matrix::Inverse() const {
    const Vector3 yz = Cross(Y, Z), zx = Cross(Z, X), xy = Cross(X, Y);
    const float determinant = Dot(X, yz);
    if (std::abs(determinant) < 1e-20f) {
        // Flat in at least one direction: each axis answers for itself.
        const auto row = [](Vector3 axis) { return SquaredLength(axis) > 0 ? axis / SquaredLength(axis) : Vector3(); };
        // For perpendicular axes this is the exact inverse, so tiny scales that end up here still
        // work. Scale (2, 0, 1) gives the rows (0.5, 0, 0), (0, 0, 0) and (0, 0, 1).
        const Vector3 x = row(X), y = row(Y), z = row(Z);
        Matrix inverse{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}, {}};
        inverse.Origin = inverse.Vector(Origin) * -1;
        return inverse;
    }
    const float f = 1 / determinant;
    Matrix inverse{Vector3(yz.x, zx.x, xy.x) * f, Vector3(yz.y, zx.y, xy.y) * f, Vector3(yz.z, zx.z, xy.z) * f, {}};
    inverse.Origin = inverse.Vector(Origin) * -1;
    return inverse;
}

void Matrix::Split(Vector3& position, Vector3& rotation, Vector3& scale) const {
    position = Origin;
    scale = {Length(X), Length(Y), Length(Z)};
    // The sign goes to x whichever axis was mirrored: scale (1, -1, 1) comes back as (-1, 1, 1)
    // with a half turn about z.
    if (Dot(X, Cross(Y, Z)) < 0) scale.x = -scale.x;  // mirrored
    const auto unit = [](Vector3 axis, float length) { return length == 0 ? Vector3() : axis / length; };
    const Vector3 x = unit(X, scale.x), y = unit(Y, scale.y), z = unit(Z, scale.z);
    const float degrees = 180 / std::numbers::pi_v<float>;
    // Of puts -sin(x) into Z.y. Rounding can push it just past 1, where asin would give NaN.
    rotation.x = std::asin(std::clamp(-z.y, -1.0f, 1.0f)) * degrees;
    if (std::abs(z.y) > 0.99999f) {  // looking straight up or down: all turning is about z
        // With y taken as 0, Of leaves cos(z) in X.x and -sin(z) in Y.x.
        rotation.y = 0;
        rotation.z = std::atan2(-y.x, x.x) * degrees;
    } else {
        rotation.y = std::atan2(z.x, z.z) * degrees;
        rotation.z = std::atan2(x.y, y.y) * degrees;
    }
}

}  // namespace morvik::engine
