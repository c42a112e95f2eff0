#pragma once

#include <string>

#include "client/runtime/zor_behaviour.h"
#include "core/support/routine.h"

namespace morvik {

class ServerConnector;
class TrackingManager;

// Tells the server the device's advertising id and the app's own, once for each player and pair of ids.
class AdsHelper : public ZorSingletonBehavior {
public:
    static constexpr const char* PrefsPrefixKey = "trackId2";

    std::string AdvertisingId() const;  // empty while the player may not be tracked
    const std::string& IdForVendor() const { return _idForVendor; }

protected:
    void Initialize() override;

private:
    Routine SetUp();
    void OnAdvertisingId(const std::string& id, const std::string& error);
    void Report();

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<TrackingManager> _trackingManager;
    Subscription _connectionChanged;
    std::string _advertisingId;
    std::string _idForVendor;
    bool _idsKnown = false;
    bool _requestPending = false;

    COMPONENT(AdsHelper, ZorSingletonBehavior)
};

}  // namespace morvik
