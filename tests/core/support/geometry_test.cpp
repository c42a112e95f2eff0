/*
 * Checks the geometry helpers with small cases worked out by hand and with many generated ones.
 * The hand-made cases fix conventions such as the sign of an angle, the winding order and what
 * comes back when there is no answer. The generated stars, curve places and noise samples check
 * properties that must hold for any input, such as triangles that add up to the area of their
 * outline.
 */
#include <gmock/gmock.h>

#include <random>

#include "core/support/geometry/noise.h"
#include "core/support/geometry/screen_math.h"
#include "core/support/geometry/spline_utils.h"

namespace morvik {

// GoogleTest finds PrintTo by argument-dependent lookup, which does not look into unnamed
// namespaces, so it has to stand before the one below.
static void PrintTo(Vector2 v, std::ostream* out) { *out << "(" << v.x << ", " << v.y << ")"; }

namespace {

using testing::ElementsAre;

void ExpectNear(Vector2 actual, Vector2 expected, float tolerance = 1e-4f) {
    EXPECT_LT(Distance(actual, expected), tolerance) << actual.x << ", " << actual.y;
}

TEST(ScreenMath, MapsRanges) {
    // The target range may run backwards: 15 lies halfway from 10 to 20, and halfway from 100 to 0
    // is 50.
    EXPECT_FLOAT_EQ(ScreenMath::Map(15, 10, 20, 100, 0), 50);
    // Map does not limit its result: 30 lies two lengths into 10 to 20, which gives 0 + 2 * 10 =
    // 20.
    EXPECT_FLOAT_EQ(ScreenMath::Map(30, 10, 20, 0, 10), 20);
    EXPECT_FLOAT_EQ(ScreenMath::MapClamped(30, 10, 20, 5, 6), 6);
    // Here the source range runs downwards: (12 - 20) / (10 - 20) = 0.8.
    EXPECT_FLOAT_EQ(ScreenMath::MapClampedTo01(12, 20, 10), 0.8f);
    EXPECT_EQ(ScreenMath::MapClampedTo01(0, 0, 0), 0);  // a bar whose maximum is 0
    // The point lies off the line and is measured by its projection: (1, 6) · (2, 0) / 4 = 0.5.
    EXPECT_FLOAT_EQ(ScreenMath::InverseLerp(Vector2{1, 1}, Vector2{3, 1}, Vector2{2, 7}), 0.5f);
}

TEST(ScreenMath, KnowsLinesAndAngles) {
    Vector2 crossing;
    // Each line is a point and a direction. The first is y = 1 and the second x = 4, so they meet
    // in (4, 1).
    EXPECT_TRUE(ScreenMath::LinesIntersection({0, 1}, {1, 0}, {4, 9}, {0, 2}, crossing));
    ExpectNear(crossing, {4, 1});
    // The directions (1, 1) and (2, 2) are parallel. The call then also clears the crossing left
    // by the call before.
    EXPECT_FALSE(ScreenMath::LinesIntersection({0, 1}, {1, 1}, {4, 9}, {2, 2}, crossing));
    EXPECT_EQ(crossing, Vector2());
    EXPECT_NEAR(ScreenMath::SignedAngle({1, 0, 0}, {0, 2, 0}), 90, 1e-3);
    EXPECT_NEAR(ScreenMath::SignedAngle({0, 2, 0}, {1, 0, 0}), -90, 1e-3);
    ExpectNear(ScreenMath::MakeNormalFromDirection({1, 1}, {1, 5}), {-1, 0});
    // The ray sinks by 2 per step and starts at height 4, so it meets the plane after two steps,
    // at x = 1 + 2 * 1 = 3.
    EXPECT_EQ(ScreenMath::ProjectToZPlane({{1, 1, 4}, {1, 0, -2}}, 0), Vector3(3, 1, 0));
    // A ray parallel to the plane never meets it; the result is then the origin plus one
    // direction.
    EXPECT_EQ(ScreenMath::ProjectToZPlane({{1, 1, 4}, {1, 0, 0}}, 0), Vector3(2, 1, 4));
}

// Twice the area; positive for a clockwise run.
float Area(const std::vector<Vector2>& points) {
    float area = 0;
    // The modulo closes the outline from the last point to the first. The unit square below gives
    // 0 + 1 + 1 + 0 = 2.
    for (size_t i = 0; i < points.size(); i++) area += Cross(points[(i + 1) % points.size()], points[i]);
    return area;
}

TEST(ScreenMath, CutsPolygonsIntoTrianglesThatCoverThemOnce) {
    const std::vector<Vector2> square = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    std::vector<int32_t> triangles;
    EXPECT_TRUE(ScreenMath::TriangulatePolygon(square, triangles));
    EXPECT_THAT(triangles, ElementsAre(0, 1, 2, 0, 2, 3));
    EXPECT_FALSE(ScreenMath::TriangulatePolygon({{0, 0}, {1, 1}}, triangles));

    std::mt19937 random(3);
    std::uniform_real_distribution<float> radius(0.1f, 1);
    for (int32_t round = 0; round < 300; round++) {
        std::vector<Vector2> star;
        const size_t corners = 3 + random() % 30;
        const float start = radius(random) * 6;
        for (size_t i = 0; i < corners; i++) {
            // The angle only grows and x is its sine, so the corners run clockwise around the
            // origin. With at least three of them at even angles the outline cannot cross itself,
            // whatever the radii.
            const float angle = start + static_cast<float>(i) / static_cast<float>(corners) * 6.2831853f;
            star.push_back(Vector2{std::sin(angle), std::cos(angle)} * radius(random));
        }
        if (random() % 2 == 0) std::reverse(star.begin(), star.end());
        if (random() % 4 == 0) star.push_back(star.front());  // as outlines come from an editor

        ASSERT_TRUE(ScreenMath::TriangulatePolygon(star, triangles)) << round;
        float covered = 0;
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const auto corner = [&](size_t k) { return star[static_cast<size_t>(triangles[i + k])]; };
            const float area = Area({corner(0), corner(1), corner(2)});
            // Triangles come out clockwise even for a reversed outline. With no negative area to
            // cancel another, a sum equal to the outline's area leaves no room for gaps or
            // overlaps.
            EXPECT_GE(area, 0);
            covered += area;
        }
        EXPECT_NEAR(covered, std::abs(Area(star)), 1e-4f) << round;
    }
}

TEST(ScreenMath, TurnsCounterClockwisePolygons) {
    const std::vector<Vector2> clockwise = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    std::vector<Vector2> points = clockwise;
    ScreenMath::FixWindingOrder(points);
    EXPECT_EQ(points, clockwise);
    std::reverse(points.begin(), points.end());
    ScreenMath::FixWindingOrder(points);
    EXPECT_EQ(points, clockwise);
}

TEST(SplineUtils, PlacesPointsAlongTheCurve) {
    const std::vector<Vector2> straight = {{0, 0}, {10, 0}, {20, 0}, {30, 0}};
    ExpectNear(SplineUtils::CatmullRomSpline(straight, 1.5f), {15, 0});
    ExpectNear(SplineUtils::CatmullRomSpline(straight, 3), {30, 0});
    EXPECT_THAT(SplineUtils::EquidistantPointsOnSpline(straight, 5, 1), ElementsAre(Vector2()));
    EXPECT_TRUE(SplineUtils::EquidistantPointsOnSpline({}, 5, 4).empty());

    // The distances are steps from one point to the next and start over when they run out: 5, 8
    // and 5 again lead to 5, 13 and 18.
    const std::vector<Vector2> placed = SplineUtils::PointsOnSplineAtGivenDistances(straight, {5, 8}, 4);
    ASSERT_EQ(placed.size(), 4u);
    ExpectNear(placed[1], {5, 0}, 0.01f);
    ExpectNear(placed[2], {13, 0}, 0.01f);
    ExpectNear(placed[3], {18, 0}, 0.01f);
}

TEST(SplineUtils, FindsThePlaceOnTheCurve) {
    const std::vector<Vector2> hill = {{0, 0}, {100, 50}, {200, 0}};
    int32_t index = 0;
    float t = 0;
    SplineUtils::FindClosestPointInCatmullRomSpline(SplineUtils::CatmullRomSpline(hill, 1.25f), hill, index, t);
    EXPECT_EQ(index, 1);
    EXPECT_NEAR(t, 0.25f, 0.01f);
    SplineUtils::FindClosestPointInCatmullRomSpline({0, 0}, {}, index, t);
    EXPECT_EQ(index, -1);
    // The control point (100, 50) is exactly 10 away, and the limit itself is already too far.
    EXPECT_EQ(SplineUtils::FindClosestControlPointInCatmullRomSpline({110, 50}, hill, 10), -1);
    EXPECT_EQ(SplineUtils::FindClosestControlPointInCatmullRomSpline({110, 50}, hill, 11), 1);

    float height = 0;
    // Steps of 0.125 are exact in binary, so the loop does reach 2, the end of the curve.
    for (float place = 0; place <= 2; place += 0.125f) {
        const Vector2 point = SplineUtils::CatmullRomSpline(hill, place);
        ASSERT_TRUE(SplineUtils::EvaluateCatmullRomSplineAtX(hill, point.x, height));
        EXPECT_NEAR(height, point.y, 0.5f) << place;
    }
    EXPECT_FALSE(SplineUtils::EvaluateCatmullRomSplineAtX(hill, 201, height));
}

TEST(PerlinNoise, IsSmoothAndFillsItsRange) {
    float least = 1, greatest = 0, sum = 0;
    constexpr int32_t side = 400;
    for (int32_t i = 0; i < side * side; i++) {
        // The steps do not fit whole numbers, so the samples fall on many places within the noise
        // cells, and both coordinates start below zero.
        const float x = static_cast<float>(i % side) * 0.13f - 20, y = static_cast<float>(i / side) * 0.17f - 30;
        const float value = PerlinNoise(x, y);
        EXPECT_NEAR(PerlinNoise(x + 0.001f, y), value, 0.01f);
        least = std::min(least, value);
        greatest = std::max(greatest, value);
        sum += value / (side * side);
    }
    EXPECT_GE(least, 0);
    EXPECT_LT(least, 0.15f);
    EXPECT_LE(greatest, 1);
    EXPECT_GT(greatest, 0.85f);
    EXPECT_NEAR(sum, 0.5f, 0.02f);
}

}  // namespace
}  // namespace morvik
