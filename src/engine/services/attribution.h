#pragma once

#include "core/support/event.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

// Tells which advert brought the player.
class AttributionService {
public:
    virtual ~AttributionService() = default;

    virtual void Initialize(std::string_view developerKey, std::string_view storeId) = 0;
    virtual void Start() = 0;
    virtual void Stop() = 0;
    virtual std::string DeviceId() const = 0;  // the service's own; empty until it has started
    virtual void SetCustomerId(std::string_view playerId) = 0;
    virtual void SetUninstallToken(std::string_view pushToken) = 0;
    virtual void LogEvent(std::string_view name, const std::vector<std::pair<std::string, std::string>>& values) = 0;
    // The platform's advertising id, or an empty text and what went wrong.
    virtual void RequestAdvertisingId(std::function<void(std::string id, std::string error)> answer) = 0;

    Event<int32_t, std::string> RequestAnswered;  // status, error
};

class AttributionStandIn final : public AttributionService, public StandIn {
public:
    std::string Id = "attribution-1";
    std::string AdvertisingId = "advertising-1";
    std::string AdvertisingError;

    AttributionStandIn() : StandIn("Attribution") {}
    // The key is left unnamed and stays out of the recorded calls; only the store id is written.
    void Initialize(std::string_view, std::string_view storeId) override { Record("Initialize", storeId); }
    void Start() override {
        Record("Start");
        // Set at once and not in the answer, so DeviceId gives the id right after Start; Stop does
        // not take it back.
        _started = true;
        Answer([this] { RequestAnswered.Fire(200, ""); });
    }
    void Stop() override { Record("Stop"); }
    std::string DeviceId() const override { return _started ? Id : ""; }
    void SetCustomerId(std::string_view playerId) override { Record("SetCustomerId", playerId); }
    void SetUninstallToken(std::string_view pushToken) override { Record("SetUninstallToken", pushToken); }
    void LogEvent(std::string_view name, const std::vector<std::pair<std::string, std::string>>& values) override {
        Record("LogEvent", name, values);
    }
    void RequestAdvertisingId(std::function<void(std::string, std::string)> answer) override {
        Record("RequestAdvertisingId");
        // Both texts go out as they stand at that moment: to play a failure, a test empties
        // AdvertisingId besides setting AdvertisingError.
        Answer([this, answer] { answer(AdvertisingId, AdvertisingError); });
    }

private:
    bool _started = false;
};

}  // namespace morvik::engine
