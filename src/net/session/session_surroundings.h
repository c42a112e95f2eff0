#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "net/messages/chat_messages.h"
#include "net/messages/session_messages.h"
#include "net/session/server_link.h"

namespace morvik {

class ConfigurationManager;

namespace engine {
class Preferences;
}

// All that a session needs from outside. The objects are the caller's and outlive the session; an empty function means
// that there is nobody yet who would answer.
struct SessionSurroundings {
    std::string ServerUrl = "morlink://localhost:8443/";  // a setting of the build or of the command line
    std::string ClientVersion = "51.1.0";
    std::string ClientBuild = "916";
    LinkMakers Links;
    ConfigurationManager* Configuration = nullptr;
    engine::Preferences* Preferences = nullptr;
    bool SystemSupportsIpVersion6 = false;

    std::function<std::string()> Language;  // name of the game's language: "English"
    std::function<ChatRoomDefinition()> ChatRoom;
    std::function<bool()> CrashedLastSession;
    std::function<void()> ClearCrashedLastSession;

    // The client's own log for the server: the next events that were not sent, and the number of those that arrived.
    std::function<std::vector<ClientEvent>()> NextEventBatch;
    std::function<void(size_t count)> AckSentBatch;

    // The app flow: shows the restart dialog for the code, or the ban screen.
    std::function<void(const std::string& code)> ErrorOccurred;
    std::function<void(const PlayerBannedResponse& response)> PlayerBanned;
};

}  // namespace morvik
