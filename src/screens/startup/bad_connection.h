#pragma once

#include <vector>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

namespace engine {
class AnimationController;
}
class ActivityManager;
class ServerConnector;

// Tells the sign over all screens how the connection is; its chart decides when it blinks.
class BadConnection : public ZorBehaviour {
public:
    void OnAppPaused(bool paused) override;

protected:
    void PostAwake() override;

private:
    engine::Handle<engine::AnimationController> _animator;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ActivityManager> _activityManager;
    std::vector<Subscription> _subscriptions;

    COMPONENT(BadConnection, ZorBehaviour)
};

}  // namespace morvik
