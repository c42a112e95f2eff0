#pragma once

#include <chrono>

namespace morvik {

// When the next frame begins. A display that takes new pictures as often as they are wanted has made the frame wait
// already, and a second wait would miss its next turn. Frames that showed nothing new, and those on a faster display or
// on none, are held back here.
class FramePace {
public:
    using Time = std::chrono::steady_clock::time_point;

    Time Next(Time begun, Time ended, bool shown, std::chrono::microseconds wanted) {
        // The first picture after a pause goes out at the display's next turn, however soon that is.
        _early = !shown ? 2 : ended - begun > wanted * 3 / 4 ? 0 : _wasShown ? _early + 1 : 1;
        _wasShown = shown;
        if (_early < 2) return ended;
        // From turn to turn: what a sleep takes too long must not add up.
        _due = begun - _due > wanted ? begun + wanted : _due + wanted;
        return _due;
    }

private:
    Time _due;
    int _early = 0;
    bool _wasShown = false;
};

}  // namespace morvik
