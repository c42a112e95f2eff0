/*
 * Checks the arithmetic behind the war screens without a game: the score slider, the places of the
 * camps and the paths over the bridges.
 */
#include <gtest/gtest.h>

#include "screens/social/war/map/war_field.h"
#include "screens/social/war/war_widgets.h"

namespace morvik {
namespace {

// The value is the enemy's share of 1000: 300 to 100 gives 250. Near an end the smaller score
// keeps 130 for one digit and 30 more for each further one, so 9000 to 350 gives 190 and not 37.
TEST(WarScoreSliderTest, KeepsRoomForTheSmallerScore) {
    const struct {
        int32_t Ally, Enemy;
        float Value;
    } cases[] = {{0, 0, 500},      {50, 0, 130},   {0, 50, 870},   {300, 100, 250},
                 {9000, 350, 190}, {9, 9000, 870}, {10, 9000, 840}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(AllianceWarScoreSlider::ValueOf(c.Ally, c.Enemy, 1000), c.Value) << c.Ally << ":" << c.Enemy;
}

TEST(WarFieldTest, CampsFillRowsFromTheRiverAndFromTheMiddle) {
    const Vector2 expected[] = {{0, 420}, {-400, 420}, {400, 420}, {0, 653}, {-400, 653}};
    for (int32_t index = 0; index < std::ssize(expected); index++) {
        const auto place = [=](bool isAlly) {
            return WarField::PlaceOfSide(isAlly) + WarField::PlaceOfButton(index, {360, 220}, isAlly);
        };
        EXPECT_EQ(place(false), expected[index]) << index;
        // The allies' side is the same layout with y mirrored.
        EXPECT_EQ(place(true), Vector2(expected[index].x, -expected[index].y)) << index;
    }
}

TEST(WarFieldTest, AnAttackerTakesTheFirstOfTheNearestBridgesFromHisOwnEnd) {
    const WarField::Lane lanes[] = {{{-300, 50}, {-300, -50}}, {{300, 50}, {300, -50}}, {{900, 50}, {900, -50}}};
    // Lanes 0 and 1 are equally near to 0, so the first is taken.
    EXPECT_EQ(&WarField::ChooseLane(lanes, 0, 0), &lanes[0]);
    EXPECT_EQ(&WarField::ChooseLane(lanes, 800, 800), &lanes[2]);
    const auto path = WarField::PathOver(lanes[1], 100, {0, -600}, {350, 600}, true);
    // The start at 0 is brought into the lane's 300 plus or minus 100, hence 200; the goal at 350
    // already fits.
    EXPECT_EQ(path[1], Vector2(200, -50));
    EXPECT_EQ(path[2], Vector2(350, 50));
    EXPECT_EQ(WarField::PathOver(lanes[1], 100, {350, 600}, {0, -600}, false)[1], Vector2(350, 50));
}

}  // namespace
}  // namespace morvik
