#pragma once

#include "engine/input/pointer.h"

namespace morvik {

// Tells the swipe that turns a page from a pinch: one finger, alone on the screen from its press to its release.
// Whatever is turned hands its presses and drags on to it.
class Swipe {
public:
    void Press(const engine::PointerEvent& event) { _pinched = !IsAlone(event); }
    void Begin(const engine::PointerEvent& event);
    bool Follow(const engine::PointerEvent& event);  // whether this movement still belongs to it
    float End(const engine::PointerEvent& event);    // its way to the right, in pixels; 0 when it was none
    void Drop() { _goesOn = false; }                 // what it would turn has gone
    bool GoesOn() const { return _goesOn; }
    bool Pinched() const { return _pinched; }

private:
    static bool IsAlone(const engine::PointerEvent& event);

    bool _pinched = false;  // until the next finger comes alone
    bool _goesOn = false;
    float _startX = 0;
};

}  // namespace morvik
