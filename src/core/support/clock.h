#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

namespace morvik {

// All time comes from here: the frames that the engine counts, and the device's two clocks. A test or a headless run
// puts a ManualClock in its place.
class Clock {
public:
    static constexpr int64_t TicksPerSecond = 10'000'000;             // a tick is 100 ns
    static constexpr int64_t TicksAtEpoch = 621'355'968'000'000'000;  // 1970-01-01 in ticks since 0001-01-01

    virtual ~Clock() = default;

    static Clock& Current();
    // None brings the device's clock back. While no other thread runs.
    static void Use(std::shared_ptr<Clock> clock);

    // Milliseconds that never go back and go on while the device sleeps. A fresh reading; any thread may ask.
    virtual int64_t MonotonicMillis() const = 0;
    // UTC in ticks since 0001-01-01; jumps when the player sets the device's clock.
    virtual int64_t WallTicks() const = 0;

    // The present frame. They stand still within a frame, and in the background.
    int32_t FrameNumber() const { return _frameNumber; }
    float DeltaTime() const { return static_cast<float>(_delta); }                  // seconds, times TimeScale
    float UnscaledDeltaTime() const { return static_cast<float>(_unscaledDelta); }  // seconds
    double Time() const { return _time; }                                           // sums of the two since the start
    double UnscaledTime() const { return _unscaledTime; }

    float TimeScale = 1;  // holds from the next frame on

    // Once at the start of every frame. An engine that was in the background calls Skip() first, so that the time away
    // counts in no frame.
    void BeginFrame();
    virtual void Skip() {}

protected:
    // The length of the frame that begins, in seconds.
    virtual double FrameSeconds() = 0;

private:
    int32_t _frameNumber = 0;
    double _delta = 0;
    double _unscaledDelta = 0;
    double _time = 0;
    double _unscaledTime = 0;
};

// Stands still until it is told: every frame takes one step, a 60th of a second unless set otherwise, and both clocks
// move with it.
class ManualClock : public Clock {
public:
    explicit ManualClock(double frameSeconds = 1.0 / 60) : Step(frameSeconds) {}

    int64_t MonotonicMillis() const override;
    int64_t WallTicks() const override;

    // Lets time pass outside any frame, as in the background.
    void Advance(double seconds);

    double Step;

protected:
    double FrameSeconds() override;

private:
    std::atomic<double> _seconds = 1000;  // a stopwatch that was never started reads as started long ago
    int64_t _wallStart = TicksAtEpoch + 1'767'225'600ll * TicksPerSecond;  // 2026-01-01
};

}  // namespace morvik
