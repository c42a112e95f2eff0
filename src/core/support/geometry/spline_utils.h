#pragma once

#include <cstdint>
#include <vector>

#include "core/support/vectors.h"

namespace morvik {

// Catmull-Rom splines, which pass through all of their control points, and Bézier curves. A spline's whole numbers of t
// are its control points.
class SplineUtils {
public:
    // Between p1 (t = 0) and p2 (t = 1).
    static constexpr Vector2 CatmullRomSpline(Vector2 p0, Vector2 p1, Vector2 p2, Vector2 p3, float t) {
        return 0.5f * (2.0f * p1 + (p2 - p0) * t + (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * (t * t) +
                       (3.0f * p1 - p0 - 3.0f * p2 + p3) * (t * t * t));
    }

    // Along the spline through a list that is not empty.
    static Vector2 CatmullRomSpline(const std::vector<Vector2>& points, float t);
    // Between control point i and the next.
    static Vector2 EvaluateCatmullRomSplineAtIndex(const std::vector<Vector2>& controlPoints, int32_t i, float t);

    // The first point and then one at each of the distances along the curve, which are used in turn. At most maxCount,
    // but always the first.
    static std::vector<Vector2> PointsOnSplineAtGivenDistances(const std::vector<Vector2>& points,
                                                               const std::vector<float>& distances, int32_t maxCount);
    static std::vector<Vector2> EquidistantPointsOnSpline(const std::vector<Vector2>& points, float distance,
                                                          int32_t maxCount) {
        return PointsOnSplineAtGivenDistances(points, {distance}, maxCount);
    }

    // -1 when none is nearer than the radius.
    static int32_t FindClosestControlPointInCatmullRomSpline(Vector2 point, const std::vector<Vector2>& controlPoints,
                                                             float radius);
    // The segment and the place in it, near the closest control point; -1 for a spline without segments.
    static void FindClosestPointInCatmullRomSpline(Vector2 point, const std::vector<Vector2>& controlPoints,
                                                   int32_t& index, float& t);
    // The height at a place of a spline that runs to the right, to a quarter of a unit. False beside the spline.
    static bool EvaluateCatmullRomSplineAtX(const std::vector<Vector2>& controlPoints, float x, float& splineY);
};

}  // namespace morvik
