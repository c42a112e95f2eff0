/*
 * Notes the wall time and battery level when a stay in the foreground begins, and at its end sends
 * Firebase the difference.
 */
#include "client/services/analytics/battery_consumption_tracker.h"

#include "client/services/analytics/firebase_events.h"
#include "core/time/real_timer.h"
#include "engine/device/device.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(BatteryConsumptionTracker) = {};

void BatteryConsumptionTracker::Initialize() {
    BeginSession();
    ZorSingletonBehavior::Initialize();
}

void BatteryConsumptionTracker::BeginSession() {
    _sessionStartTime = Clock::Current().WallTicks();
    _sessionStartBatteryLevel = engine::Device::Current().Battery();
}

void BatteryConsumptionTracker::Measure() const {
    constexpr float LeastUsage = 0.02f;
    const float used = _sessionStartBatteryLevel - engine::Device::Current().Battery();
    // A drop under two percent, or a rise from charging, sends nothing, which also keeps the
    // division below away from zero.
    if (used < LeastUsage) return;
    const double seconds = double(Clock::Current().WallTicks() - _sessionStartTime) / Clock::TicksPerSecond;
    // Levels are fractions: 0.05 used in 600 seconds gives 5 percent, 120 seconds per percent and
    // 10 minutes.
    const double percent = used * 100.0;
    FirebaseEvents::LogBatteryUsage(seconds / percent, seconds / 60, percent);
}

}  // namespace morvik
