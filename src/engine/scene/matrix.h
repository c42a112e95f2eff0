#pragma once

#include "core/support/vectors.h"

namespace morvik::engine {

// An affine map of space: three columns for the axes, one for the origin.
struct Matrix {
    Vector3 X{1, 0, 0};
    Vector3 Y{0, 1, 0};
    Vector3 Z{0, 0, 1};
    Vector3 Origin;

    // Scales, then rotates (degrees; about z, x, then y), then moves.
    static Matrix Of(Vector3 position, Vector3 rotation, Vector3 scale);
    // The way back; a map that skews is split into the nearest one that does not.
    void Split(Vector3& position, Vector3& rotation, Vector3& scale) const;

    Vector3 Vector(Vector3 v) const { return X * v.x + Y * v.y + Z * v.z; }
    Vector3 Point(Vector3 p) const { return Vector(p) + Origin; }
    Matrix operator*(const Matrix& inner) const {
        return {Vector(inner.X), Vector(inner.Y), Vector(inner.Z), Point(inner.Origin)};
    }
    Matrix Inverse() const;  // of a map that flattens an axis: that axis reads as 0
};

}  // namespace morvik::engine
