/*
 * Plays 2,280 pictures on a simulated display and reports how many it showed twice, against a
 * target of five.
 */
#include "bench/figures.h"
#include "tests/app/simulated_display.h"

namespace morvik {
namespace {

double PicturesShownTwice() {
    SimulatedDisplay display;
    display.Play(2280);
    return display.Twice;
}

const bench::CountedFigure Twice("pictures of 2,280 that a display shows twice", 5, PicturesShownTwice);

}  // namespace
}  // namespace morvik
