#pragma once

#include <memory>
#include <string>

#include "net/connection/tls.h"

namespace morvik {

struct LinkMakers;

// The game server that the client plays on, and the key that it has to prove. Set before the services are loaded.
struct ServerSettings {
    std::string Url = "morlink://localhost:8443/";
    KeyDigest Key;                                    // as it is here, no server is trusted
    std::string AssetHost = "http://localhost:8080";  // where bundles are downloaded from
    std::shared_ptr<const LinkMakers> Links;          // to a server in this process; none: over the network

    bool IsOwn = false;  // the game has started it: an account that it does not know is gone for good

    static ServerSettings& Current() {
        static ServerSettings settings;
        return settings;
    }
};

}  // namespace morvik
