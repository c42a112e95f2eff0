#pragma once

#include <string>

#include "net/connection/tls.h"

namespace morvik {

// The game server that the client plays on, and the key that it has to prove. Set before the services are loaded.
struct ServerSettings {
    std::string Url = "morlink://localhost:8443/";
    KeyDigest Key;  // as it is here, no server is trusted

    static ServerSettings& Current() {
        static ServerSettings settings;
        return settings;
    }
};

}  // namespace morvik
