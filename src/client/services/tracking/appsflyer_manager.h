#pragma once

#include <functional>
#include <string>

#include "client/runtime/zor_behaviour.h"
#include "core/support/routine.h"

namespace morvik {

namespace engine {
class AttributionService;
}
class GameProgressManager;
class ServerConnector;
class TrackingManager;

// Starts install attribution when the player has passed the legal prompts and has not refused, and tells the server the
// service's id of this device. Once refused or stopped, it stays off until the app starts again.
class AppsflyerManager : public ZorSingletonBehavior {
public:
    static constexpr const char* PrefsPrefixKey = "appsflyer key";

    // The only way to the service. Before the decision the call waits; after a refusal it is dropped.
    static void WhenStarted(std::function<void(engine::AttributionService&)> call);
    static void StopSdk();
    static void AndroidUninstallToken(const std::string& pushToken);

    void StartSendIdentifierRoutine();
    bool UnderUkAgeGate() const;
    bool UkAgeGateNotEnforcedOrAgeConfirmed() const;

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    Routine LazyInit();
    void StartSdk();
    Routine SendIdentifierRoutine();

    engine::Handle<TrackingManager> _trackingManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<GameProgressManager> _gameProgressManager;
    Subscription _connectionChanged, _requestAnswered;
    bool _sendRoutineActive = false;

    COMPONENT(AppsflyerManager, ZorSingletonBehavior)
};

}  // namespace morvik
