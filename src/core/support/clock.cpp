/*
 * Measures time for the one clock that Slot() holds. BeginFrame() asks the clock in use for the
 * length of the frame through FrameSeconds() and adds it to the sums; DeviceClock measures that
 * length, ManualClock makes it up.
 */
#include "core/support/clock.h"

#include <time.h>

#include <algorithm>

namespace morvik {

namespace {

int64_t ReadClock(clockid_t clock, int64_t unitsPerSecond) {
    timespec now{};
    clock_gettime(clock, &now);
    // The nanoseconds are cut down to the unit: at 1000 units a second, 2 s and 345'678'901 ns
    // give 2000 + 345.
    return now.tv_sec * unitsPerSecond + now.tv_nsec / (1'000'000'000 / unitsPerSecond);
}

class DeviceClock : public Clock {
public:
    // A stopwatch that was never started must read as started long ago, even on a machine that has just started.
    int64_t MonotonicMillis() const override { return 1'000'000 + ReadClock(CLOCK_BOOTTIME, 1000); }
    int64_t WallTicks() const override { return TicksAtEpoch + ReadClock(CLOCK_REALTIME, TicksPerSecond); }
    // Reading the frame length moves _last to now, and dropping it leaves the time away out of the
    // next frame.
    void Skip() override { FrameSeconds(); }

protected:
    double FrameSeconds() override {
        const int64_t now = ReadClock(CLOCK_MONOTONIC, 1'000'000'000);
        // The first frame has nothing to measure from and lasts 0 seconds.
        const double seconds = _last == 0 ? 0 : static_cast<double>(now - _last) * 1e-9;
        _last = now;
        return std::max(seconds, 0.0);
    }

private:
    int64_t _last = 0;
};

std::shared_ptr<Clock>& Slot() {
    static std::shared_ptr<Clock> clock = std::make_shared<DeviceClock>();
    return clock;
}

}  // namespace

Clock& Clock::Current() { return *Slot(); }

void Clock::Use(std::shared_ptr<Clock> clock) { Slot() = clock ? std::move(clock) : std::make_shared<DeviceClock>(); }

void Clock::BeginFrame() {
    _frameNumber++;
    _unscaledDelta = FrameSeconds();
    _delta = _unscaledDelta * TimeScale;
    _unscaledTime += _unscaledDelta;
    _time += _delta;
}

// Adding 0.5 rounds to the nearest millisecond: 1000.0167 s gives 1'000'017.
int64_t ManualClock::MonotonicMillis() const { return static_cast<int64_t>(_seconds * 1000 + 0.5); }

int64_t ManualClock::WallTicks() const {
    return _wallStart + static_cast<int64_t>(_seconds * static_cast<double>(TicksPerSecond));
}

void ManualClock::Advance(double seconds) { _seconds += seconds; }

double ManualClock::FrameSeconds() {
    _seconds += Step;
    return Step;
}

}  // namespace morvik
