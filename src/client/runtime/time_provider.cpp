/*
 * Takes one reading of the wall clock and the monotonic clock at creation and again on each Begin
 * event of the world, so that all who ask for TimeMillis() between two readings get the same
 * value.
 */
#include "client/runtime/time_provider.h"

#include "client/runtime/engine_tools.h"
#include "core/time/real_timer.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(TimeProvider) = {};

TimeProvider& TimeProvider::Instance() {
    static engine::Handle<TimeProvider> instance;
    return EngineTools::EnsureSingleton(instance);
}

void TimeProvider::OnCreated() {
    if (&Instance() != this) return Owner().Remove(*this);
    Sample();
    _frame = engine::World::Current().Begin.Subscribe([this] { Sample(); });
}

void TimeProvider::Sample() {
    SampleMonotonicClock();
    _lastFrameTicks = Clock::Current().WallTicks();
}

void TimeProvider::Resume() {
    Clock::Current().Skip();
    Sample();
}

void TimeProvider::OnAppPaused(bool paused) {
    if (!paused) Resume();
}

double TimeProvider::UnscaledTimeSinceStartup() const { return Clock::Current().UnscaledTime(); }

double TimeProvider::ScaledTimeSinceStartup() const { return Clock::Current().Time(); }

int64_t TimeProvider::TimeMillis() const {
    // Ticks per second over 1000 is ticks per millisecond; the division drops the part of a
    // millisecond.
    return (_lastFrameTicks - Clock::TicksAtEpoch) / (Clock::TicksPerSecond / 1000);
}

}  // namespace morvik
