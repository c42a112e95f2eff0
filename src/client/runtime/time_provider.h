#pragma once

#include <cstdint>

#include "core/support/event.h"
#include "engine/scene/component.h"

namespace morvik {

// Samples the clocks once a frame for everything that measures with them. One exists for the life of the process.
class TimeProvider : public engine::Component {
public:
    static TimeProvider& Instance();

    // Seconds in frames since the start; they stand still in the background.
    double UnscaledTimeSinceStartup() const;
    double ScaledTimeSinceStartup() const;
    // Unix time in milliseconds, as of this frame.
    int64_t TimeMillis() const;

    // On every return from the background, so that the time away counts in no frame.
    void Resume();

    void OnAppPaused(bool paused) override;

protected:
    void OnCreated() override;

private:
    void Sample();

    int64_t _lastFrameTicks = 0;
    Subscription _frame;

    COMPONENT(TimeProvider, engine::Component)
};

}  // namespace morvik
