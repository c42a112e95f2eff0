#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/support/logging.h"
#include "net/messages/client_event.h"

namespace morvik {

class ConfigurationManager;
class LogEventQueue;
class ServerConnector;

// The client's own log for the server. Its records survive a restart and leave the device with the next login, or a
// minute later in a request; they are forgotten only when the server has answered. Every line of Logging gets here.
class LogEventTracker : public ZorBehaviour {
public:
    static constexpr int64_t MinSendPeriod = 60000;  // milliseconds
    static constexpr const char* CategoryApplication = "app";

    LogEventTracker();
    ~LogEventTracker() override;

    static LogEventTracker& Instance();
    static bool Enabled();
    static void SetEnabled(bool enabled);
    static std::string LogEventQueueFile();

    // From any thread.
    static void TrackLog(LogKind logType, std::string_view message, std::string_view stackTrace);
    void TrackEvent(std::string eventCategory, std::string eventType, std::optional<std::string> message,
                    std::optional<ClientEvent::Details> details = std::nullopt);

    std::vector<ClientEvent> GetNextBatch() const;  // the oldest; they stay queued
    void AckSentBatch(size_t eventsCount);

    void OnFrame() override;

protected:
    void PostAwake() override;
    void OnDestroyed() override;

private:
    void SendEventLog();

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ConfigurationManager> _configurationManager;
    std::unique_ptr<LogEventQueue> _unsentLogEvents;
    std::vector<Subscription> _subscriptions;
    bool _inProgress = false;

    COMPONENT(LogEventTracker, ZorBehaviour)
};

}  // namespace morvik
