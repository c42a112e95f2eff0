#pragma once

#include "client/runtime/zor_behaviour.h"
#include "client/session/server_connector_core.h"

namespace morvik {

// Our own servers listen for the chat beside the game, wherever that is, while their rules say "localhost".
HostAndPort ChatAddress(const HostAndPort& configured, const std::string& gameUrl, bool houseRules);

// The connector as a service of the scene, on the server that ServerSettings names.
class ServerConnector : public ZorSingletonBehavior, public ServerConnectorCore {
public:
    void OnFrame() override;
    void OnAppPaused(bool paused) override;

    // The session cannot go on: "network", "api." with the server's refusal and others.
    Event<const std::string&> OnErrorOccurred;
    Event<const PlayerBannedResponse&> OnPlayerBanned;

protected:
    void Initialize() override;

private:
    engine::Handle<ConfigurationManager> _configurationManager;

    COMPONENT(ServerConnector, ZorSingletonBehavior)
};

}  // namespace morvik
