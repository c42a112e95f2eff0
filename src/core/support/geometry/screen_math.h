#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "core/support/vectors.h"

namespace morvik {

struct Ray {
    Vector3 Origin;
    Vector3 Direction;
};

// Float arithmetic of screens and effects. The rules compute with MathUtils.
class ScreenMath {
public:
    // Maps one range to another; the clamped forms stay inside it, also when a range runs downwards. An empty range
    // clamps to its start or end.
    static float Map(float value, float low, float high, float mappedLow, float mappedHigh) {
        return (value - low) / (high - low) * (mappedHigh - mappedLow) + mappedLow;
    }
    static float MapClamped(float value, float lowerLimit, float upperLimit, float mappedLowerLimit,
                            float mappedUpperLimit) {
        return (mappedUpperLimit - mappedLowerLimit) * MapClampedTo01(value, lowerLimit, upperLimit) + mappedLowerLimit;
    }
    static float MapClampedTo01(float value, float lowLimit, float highLimit) {
        return std::max(0.0f, std::min((value - lowLimit) / (highLimit - lowLimit), 1.0f));  // 0 for 0 / 0 too
    }

    // Where the point's projection lies on the line: 0 at the origin, 1 at the destination, and on beyond them.
    template <AnyVector V>
    static float InverseLerp(V origin, V dest, V point) {
        return Dot(dest - origin, point - origin) / SquaredLength(dest - origin);
    }

    static Vector3 ProjectToZPlane(const Ray& ray, float zplane);

    // A normal points to the left of its direction.
    static Vector2 MakeNormalFromDirection(Vector2 dir) { return {-dir.y, dir.x}; }
    static Vector2 MakeNormalFromDirection(Vector2 startPoint, Vector2 endPoint);  // of length 1

    // In degrees; negative when the second vector lies clockwise of the first, seen from the front.
    static float SignedAngle(Vector3 vector1, Vector3 vector2);

    // False, and a result of zero, for parallel lines.
    static bool LinesIntersection(Vector2 point1, Vector2 dir1, Vector2 point2, Vector2 dir2, Vector2& result);

    // Turns a polygon whose corners run counter-clockwise.
    static void FixWindingOrder(std::vector<Vector2>& points);

    // Cuts a simple polygon into clockwise triangles, three positions in the given corners each. False when it cannot
    // be cut to the end; the triangles found so far remain.
    static bool TriangulatePolygon(const std::vector<Vector2>& inVertices, std::vector<int32_t>& outTriangles);

    class TriangleInclusionChecker;
};

// Tells which points lie in a clockwise triangle; its edges belong to it.
class ScreenMath::TriangleInclusionChecker {
public:
    TriangleInclusionChecker(Vector2 p1, Vector2 p2, Vector2 p3)
        : _p1(p1),
          _p2(p2),
          _p3(p3),
          _n1(MakeNormalFromDirection(p2 - p1)),
          _n2(MakeNormalFromDirection(p3 - p2)),
          _n3(MakeNormalFromDirection(p1 - p3)),
          _clockwise(Cross(p2 - p1, p3 - p2) < 0) {}

    bool IsClockwise() const { return _clockwise; }
    bool IsInsideTriangle(Vector2 p) const {
        return Dot(_n1, p - _p1) <= 0 && Dot(_n2, p - _p2) <= 0 && Dot(_n3, p - _p3) <= 0;
    }

private:
    Vector2 _p1, _p2, _p3;
    Vector2 _n1, _n2, _n3;
    bool _clockwise;
};

}  // namespace morvik
