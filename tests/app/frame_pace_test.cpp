/*
 * Plays 2280 frames on displays of 60 and 120 pictures a second and on one that does not make the
 * game wait, and expects about 60 frames a second from each.
 */
#include <gtest/gtest.h>

#include "tests/app/simulated_display.h"

namespace morvik {
namespace {

TEST(FramePace, ShowsEachPictureOnceAndNoMoreThanWanted) {
    for (const int32_t picturesASecond : {60, 120, 0}) {
        SimulatedDisplay display{picturesASecond};
        display.Play(2280);
        EXPECT_NEAR(display.FramesASecond, 60, 4) << picturesASecond;
        // At 120, about every other turn has no new picture by design, so repeats are counted at
        // 60 alone.
        if (picturesASecond == 60) {
            EXPECT_LE(display.Twice, 5);
        }
    }
}

}  // namespace
}  // namespace morvik
