#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "client/session/server_link.h"
#include "client/session/server_settings.h"
#include "net/messages/chat_messages.h"
#include "net/messages/session_messages.h"

namespace morvik {

class ConfigurationManager;

namespace engine {
class Preferences;
}

// All that a session needs from outside. The objects are the caller's and outlive the session. A function that nobody
// sets does nothing, or answers as on a new device.
struct SessionSurroundings {
    std::string ServerUrl = ServerSettings::Current().Url;
    LinkMakers Links;
    ConfigurationManager* Configuration = nullptr;
    engine::Preferences* Preferences = nullptr;
    bool SystemSupportsIpVersion6 = false;

    std::function<std::string()> Language = [] { return "English"; };  // name of the game's language
    std::function<ChatRoomDefinition()> ChatRoom = [] { return ChatRoomDefinition(); };
    std::function<bool()> CrashedLastSession = [] { return false; };
    std::function<void()> ClearCrashedLastSession = [] {};

    // When the player was registered, in the server's time; 0: not known yet.
    std::function<int64_t()> RegistrationTime = [] { return 0; };
    std::function<void(int64_t time)> SetRegistrationTime = [](int64_t) {};

    // The client's own log for the server: the next events that were not sent, and the number of those that arrived.
    std::function<std::vector<ClientEvent>()> NextEventBatch = [] { return std::vector<ClientEvent>(); };
    std::function<void(size_t count)> AckSentBatch = [](size_t) {};

    // The app flow: shows the restart dialog for the code, or the ban screen.
    std::function<void(const std::string& code)> ErrorOccurred = [](const std::string&) {};
    std::function<void(const PlayerBannedResponse& response)> PlayerBanned = [](const PlayerBannedResponse&) {};
};

}  // namespace morvik
