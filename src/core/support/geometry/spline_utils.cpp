/*
 * Evaluates Catmull-Rom splines through lists of control points and searches along them.
 * Everything goes through EvaluateCatmullRomSplineAtIndex(), which picks the four points around a
 * segment. Since the curve has no simple formula for its length or for the place nearest to a
 * point, the other functions approach these by small steps or by halving.
 */
#include "core/support/geometry/spline_utils.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/support/integers.h"

namespace morvik {

static int32_t CountOf(const std::vector<Vector2>& points) { return static_cast<int32_t>(points.size()); }

Vector2 SplineUtils::CatmullRomSpline(const std::vector<Vector2>& points, float t) {
    // A t of 2.25 is a quarter of the way from point 2 to point 3.
    const float segment = std::floor(t);
    return EvaluateCatmullRomSplineAtIndex(points, static_cast<int32_t>(segment), t - segment);
}

Vector2 SplineUtils::EvaluateCatmullRomSplineAtIndex(const std::vector<Vector2>& controlPoints, int32_t i, float t) {
    const auto point = [&](int32_t at) {
        // The end points stand in for neighbours that do not exist: segment 0 uses the points 0,
        // 0, 1 and 2. An empty list gives index -1, at which At() throws.
        return At(controlPoints, std::min(std::max(at, 0), CountOf(controlPoints) - 1));
    };
    return CatmullRomSpline(point(i - 1), point(i), point(i + 1), point(i + 2), t);
}

std::vector<Vector2> SplineUtils::PointsOnSplineAtGivenDistances(const std::vector<Vector2>& points,
                                                                 const std::vector<float>& distances,
                                                                 int32_t maxCount) {
    if (points.empty()) return {};
    std::vector<Vector2> found = {points[0]};
    if (distances.empty()) return found;

    // The curve is measured as a chain of straight pieces, a hundred to a segment.
    constexpr float step = 0.01f;
    const auto end = static_cast<float>(CountOf(points) - 1);
    Vector2 previous = points[0];
    float walked = 0;  // since the last point
    for (float t = step; CountOf(found) < maxCount && t <= end; t += step) {
        const Vector2 next = CatmullRomSpline(points, t);
        // With distances of 10 and 20 the gaps are 10, 20, 10 and so on.
        const float wanted = distances[(found.size() - 1) % distances.size()];
        float total = walked + Distance(previous, next);
        if (total > wanted) {
            // With 9.5 walked, a step of 1 and 10 wanted, the point lies halfway along the step,
            // and the remaining 0.5 counts towards the next distance.
            found.push_back(Lerp(previous, next, std::clamp((wanted - walked) / (total - walked), 0.0f, 1.0f)));
            total -= wanted;
        }
        walked = total;
        previous = next;
    }
    return found;
}

int32_t SplineUtils::FindClosestControlPointInCatmullRomSpline(Vector2 point, const std::vector<Vector2>& controlPoints,
                                                               float radius) {
    int32_t closest = -1;
    for (int32_t i = 0; i < CountOf(controlPoints); i++) {
        const float distance = Distance(point, controlPoints[static_cast<size_t>(i)]);
        // The radius shrinks to the best distance so far, so of equally near points the first one
        // wins.
        if (distance < radius) {
            closest = i;
            radius = distance;
        }
    }
    return closest;
}

void SplineUtils::FindClosestPointInCatmullRomSpline(Vector2 point, const std::vector<Vector2>& controlPoints,
                                                     int32_t& index, float& t) {
    index = -1;
    t = 0;
    constexpr float anywhere = std::numeric_limits<float>::infinity();
    const int32_t closest = FindClosestControlPointInCatmullRomSpline(point, controlPoints, anywhere);
    float best = anywhere;
    // The closest control point joins these two segments; at an end of the spline one of them does
    // not exist. For an empty list closest is -1, and both are skipped.
    for (const int32_t segment : {closest - 1, closest}) {
        if (segment < 0 || segment >= CountOf(controlPoints) - 1) continue;
        const auto distanceAt = [&](float place) {
            return Distance(point, EvaluateCatmullRomSplineAtIndex(controlPoints, segment, place));
        };
        float low = 0, high = 1;
        // Each pass moves the farther end to the middle. The best place is remembered over all
        // passes and both segments, so the second segment wins only when it is strictly nearer.
        for (int32_t halving = 0; halving < 16; halving++) {
            const float fromLow = distanceAt(low), fromHigh = distanceAt(high);
            const bool isLow = fromLow < fromHigh;
            if (std::min(fromLow, fromHigh) < best) {
                best = std::min(fromLow, fromHigh);
                index = segment;
                t = isLow ? low : high;
            }
            (isLow ? high : low) = (low + high) / 2;
        }
    }
}

bool SplineUtils::EvaluateCatmullRomSplineAtX(const std::vector<Vector2>& controlPoints, float x, float& splineY) {
    splineY = 0;
    // Written as a negated range so that a NaN is refused too.
    if (controlPoints.size() < 2 || !(x >= controlPoints.front().x && x <= controlPoints.back().x)) return false;

    // Only inner points are searched, so there is a point on either side of the result. For points
    // at 0, 10 and 20, an x of 10 finds the one at 20 and thus segment 1; an x of 20 does as well.
    const auto behind = std::upper_bound(controlPoints.begin() + 1, controlPoints.end() - 1, x,
                                         [](float place, Vector2 point) { return place < point.x; });
    const float from = behind[-1].x, to = behind->x;
    const auto segment = static_cast<int32_t>(behind - controlPoints.begin()) - 1;
    // The first guess takes the segment as straight: 15 between 10 and 30 starts at t = 0.25.
    float low = 0, high = 1, t = to > from ? (x - from) / (to - from) : 0;
    for (int32_t halving = 0; halving < 8; halving++) {
        const Vector2 point = EvaluateCatmullRomSplineAtIndex(controlPoints, segment, t);
        splineY = point.y;
        if (std::abs(point.x - x) < 0.25f) break;
        (x < point.x ? high : low) = t;
        t = (low + high) / 2;
    }
    return true;
}

}  // namespace morvik
