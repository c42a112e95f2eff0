#pragma once

#include <string>

#include "client/runtime/zor_behaviour.h"
#include "engine/device/engine_log.h"

namespace morvik {

class GameProgressManager;
class ServerConnector;

// The root service: starts the app's flow once all services are ready, and restarts it after errors.
class Conductor : public ZorBehaviour {
public:
    // The central entry for errors that end the present session: "network", "conflict", "client.error", "api." with the
    // server's refusal and others.
    static void ErrorOccurred(const std::string& errorCode);

    // Connects, and takes the player's state anew from the device or the server.
    void DoRestartApp(bool isNewSession);

protected:
    void PostAwake() override;
    void Initialize() override;

private:
    void RestartDueToAnError(const std::string& errorCode);
    void OnLogMessage(const engine::LogLine& line);

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    bool _handlingException = false;
    Subscription _connectorErrors;
    Subscription _bundleErrors;
    Subscription _progressErrors;
    Subscription _log;

    COMPONENT(Conductor, ZorBehaviour)
};

}  // namespace morvik
