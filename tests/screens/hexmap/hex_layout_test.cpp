/*
 * Checks the map's geometry without a scene: which cell or sector a point falls in, and where the
 * tracker of a distant marker is placed.
 */
#include <gtest/gtest.h>

#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/pooled_hex_grid_scroll.h"

namespace morvik {
namespace {

TEST(HexLayoutTest, ATapNearAnyCornerFindsItsHexHoweverFarOutItLies) {
    constexpr int32_t Width = 100;
    constexpr Vector2 NearCorners[] = {{0, 290}, {250, 145}, {250, -145}, {0, -290}, {-250, -145}, {-250, 145}};
    // 4950 and 5050 both lie at 50 in their runs of a hundred, but in runs 49 and 50, so an odd
    // and an even one are tried.
    for (const int32_t index : {0, 99, 4950, 5050, 9900, 9999}) {
        const HexCoordinates cell = HexCoordinates::FromIndex(index, Width);
        for (const Vector2 offset : NearCorners) {
            EXPECT_TRUE(HexLayout::CoordinatesAt(HexLayout::PositionOf(cell) + offset) == cell) << index;
        }
    }
}

TEST(HexLayoutTest, SectorsRunFromTheUpperLeftAndTakeInTheMargins) {
    const Vector2 size = HexLayout::ContentSize(9);
    EXPECT_EQ(HexLayout::SectorAt({0, size.y}, size), "A1");
    EXPECT_EQ(HexLayout::SectorAt({size.x, 0}, size), "I9");
    // Past the margins, 2.5 cells to the right is the third column, C, and 2.5 cells up is the
    // third row from below, the seventh of nine from above.
    EXPECT_EQ(HexLayout::SectorAt({900 + 2.5f * 519, 1100 + 2.5f * 450}, size), "C7");
}

TEST(HexLayoutTest, TheTrackerSitsWhereTheWayToTheMarkerLeavesItsArea) {
    // The area reaches 100 sideways and 200 up or down from its centre, so (-400, 100) is divided
    // by 4 to meet the left edge.
    const std::pair<Vector2, Vector2> cases[] = {
        {{0, 900}, {0, 200}}, {{-400, 100}, {-100, 25}}, {{200, -800}, {50, -200}}};
    for (const auto& [direction, place] : cases) {
        EXPECT_LT(Distance(HexMapPlayerTracker::PointOnRect(direction, {200, 400}), place), 0.01f);
    }
}

}  // namespace
}  // namespace morvik
