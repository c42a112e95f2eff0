#pragma once

#include <cstdint>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

// Tells analytics how much of the battery a stay in the foreground has used.
class BatteryConsumptionTracker : public ZorSingletonBehavior {
public:
    void OnAppPaused(bool paused) override { paused ? Measure() : BeginSession(); }
    void OnAppFocused(bool hasFocus) override { hasFocus ? BeginSession() : Measure(); }

protected:
    void Initialize() override;

private:
    void BeginSession();
    void Measure() const;

    int64_t _sessionStartTime = 0;  // ticks of the wall clock
    float _sessionStartBatteryLevel = 0;

    COMPONENT(BatteryConsumptionTracker, ZorSingletonBehavior)
};

}  // namespace morvik
