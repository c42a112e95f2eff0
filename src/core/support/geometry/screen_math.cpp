/*
 * Geometry on floats: projections, angles, intersections of lines and the cutting of polygons into
 * triangles. The polygon functions share one test of the winding order, which rests on the sign of
 * the area.
 */
#include "core/support/geometry/screen_math.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace morvik {

static bool IsZero(float value) { return std::abs(value) < 1e-30f; }

Vector3 ScreenMath::ProjectToZPlane(const Ray& ray, float zplane) {
    // From height 10 with a direction of -2 in z, the plane at 0 is reached at s = 5. A ray level
    // with the plane never meets it and yields the point one direction further on.
    const float s = IsZero(ray.Direction.z) ? 1 : (zplane - ray.Origin.z) / ray.Direction.z;
    return ray.Origin + s * ray.Direction;
}

Vector2 ScreenMath::MakeNormalFromDirection(Vector2 startPoint, Vector2 endPoint) {
    return MakeNormalFromDirection(Normalized(endPoint - startPoint));
}

float ScreenMath::SignedAngle(Vector3 vector1, Vector3 vector2) {
    const float lengths = std::sqrt(SquaredLength(vector1) * SquaredLength(vector2));
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient slightly beyond 1, where acos() gives NaN, hence the clamp.
    const float angle = std::acos(std::clamp(Dot(vector1, vector2) / lengths, -1.0f, 1.0f)) * 57.29578f;
    return Cross(vector1.XY(), vector2.XY()) < 0 ? -angle : angle;
}

bool ScreenMath::LinesIntersection(Vector2 point1, Vector2 dir1, Vector2 point2, Vector2 dir2, Vector2& result) {
    result = {};
    const float c = Cross(dir1, dir2);
    if (IsZero(c)) return false;
    // Cramer's rule. The lines from (0, 0) along (1, 0) and from (3, -1) along (0, 1) give c = 1
    // and meet at (3, 0).
    result = (dir1 * Cross(point2, dir2) - dir2 * Cross(point1, dir1)) / c;
    return true;
}

static bool RunsCounterClockwise(const std::vector<Vector2>& points) {
    float area = 0;
    // Adds up twice the signed area of a fan of triangles around the first corner. Fewer than
    // three corners give 0, which does not count as counter-clockwise.
    for (size_t i = 2; i < points.size(); i++) area += Cross(points[i - 1] - points[0], points[i] - points[0]);
    return area > 0;
}

void ScreenMath::FixWindingOrder(std::vector<Vector2>& points) {
    if (RunsCounterClockwise(points)) std::reverse(points.begin(), points.end());
}

bool ScreenMath::TriangulatePolygon(const std::vector<Vector2>& inVertices, std::vector<int32_t>& outTriangles) {
    outTriangles.clear();
    std::vector<int32_t> left(inVertices.size());  // the corners that are still to be cut off, clockwise
    std::iota(left.begin(), left.end(), 0);
    if (RunsCounterClockwise(inVertices)) std::reverse(left.begin(), left.end());
    const auto at = [&](size_t position) { return inVertices[static_cast<size_t>(left[position])]; };

    // An ear is a clockwise corner with no other inside. Outlines may touch themselves: a point that coincides with
    // a corner of the ear is outside.
    const auto isEar = [&](size_t start) {
        const Vector2 a = at(start), b = at(start + 1), c = at(start + 2);
        const TriangleInclusionChecker triangle(a, b, c);
        return triangle.IsClockwise() && std::none_of(left.begin(), left.end(), [&](int32_t corner) {
                   const Vector2 p = inVertices[static_cast<size_t>(corner)];
                   return p != a && p != b && p != c && triangle.IsInsideTriangle(p);
               });
    };
    while (left.size() > 3) {
        // The search need not wrap around: a simple polygon with more than three corners has two
        // ears that do not overlap, so they cannot be at the first and last corners both.
        size_t start = 0;
        while (start + 3 <= left.size() && !isEar(start)) start++;
        if (start + 3 > left.size()) return false;
        const auto ear = left.begin() + static_cast<std::ptrdiff_t>(start);
        outTriangles.insert(outTriangles.end(), ear, ear + 3);
        // Removes the ear's tip. A clockwise square 0, 1, 2, 3 yields 0, 1, 2 and leaves 0, 2, 3
        // as the last triangle.
        left.erase(ear + 1);
    }
    if (left.size() < 3) return false;
    outTriangles.insert(outTriangles.end(), left.begin(), left.end());
    return true;
}

}  // namespace morvik
