/*
 * Measures a one-finger swipe from Begin to End and gives it up, until the next Begin, once a
 * second finger is down.
 */
#include "ui/toolkit/lists/swipe.h"

#include <algorithm>

namespace morvik {

// A finger that only rests counts too: many pinch with one that moves.
bool Swipe::IsAlone(const engine::PointerEvent& event) {
    return std::ranges::none_of(engine::Input::Current().Touches(), [&event](const engine::Touch& touch) {
        return touch.Finger != event.Pointer && touch.State != engine::Touch::Phase::Ended;
    });
}

void Swipe::Begin(const engine::PointerEvent& event) {
    _goesOn = !_pinched && IsAlone(event);
    _startX = event.Position.x;
}

bool Swipe::Follow(const engine::PointerEvent& event) {
    _goesOn = _goesOn && IsAlone(event);
    return _goesOn;
}

float Swipe::End(const engine::PointerEvent& event) {
    // Follow reads the flag, so it runs before the flag is cleared. From x 300 to 180 the way is
    // -120.
    const float way = Follow(event) ? event.Position.x - _startX : 0;
    _goesOn = false;
    return way;
}

}  // namespace morvik
