#pragma once

#include <cstdint>

#include "core/support/clock.h"

namespace morvik {

// The monotonic clock in milliseconds as it was read at the start of the frame: all that happens within one frame
// happens at one moment. 0 before the first reading. Any thread may ask.
int64_t MonotonicClockMillis();

// Takes a fresh reading: once per frame, and when the app returns from the background.
void SampleMonotonicClock();

class RealTimeQuery {
public:
    // A fresh reading.
    static int64_t MonotonicClockMilliSeconds() { return Clock::Current().MonotonicMillis(); }
};

// A stopwatch on the monotonic clock. One that was never started counts as started long ago.
class RealTimer {
public:
    RealTimer() = default;
    explicit RealTimer(int64_t startTime) : _startTime(startTime), _active(true) {}

    static RealTimer Start() { return RealTimer(MonotonicClockMillis()); }
    static RealTimer StartWithOffset(int64_t millis) { return RealTimer(MonotonicClockMillis() + millis); }

    void Deactivate() { _active = false; }
    bool Active() const { return _active; }

    int64_t ElapsedMillis() const { return MonotonicClockMillis() - _startTime; }  // also when it is not active
    int64_t MillisBehind(const RealTimer& other) const { return _startTime - other._startTime; }

private:
    int64_t _startTime = 0;
    bool _active = false;
};

}  // namespace morvik
