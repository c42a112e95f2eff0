#pragma once

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class TrackingManager;

// Starts the platform's gaming services, and has the tracking limits applied to them.
class GamingServicesManager : public ZorSingletonBehavior {
protected:
    void OnStart() override;

private:
    engine::Handle<TrackingManager> _trackingManager;

    COMPONENT(GamingServicesManager, ZorSingletonBehavior)
};

}  // namespace morvik
