#pragma once

#include <optional>
#include <string>
#include <vector>

#include "net/messages/session_messages.h"

namespace morvik {

class ServerTables;
class World;
class ServerPlayer;

// The newest lines of all clients' logs: "PLAYER Warning: message".
class ClientLog {
public:
    static constexpr size_t MaxLines = 2000;
    std::vector<std::string> Lines;

    MODEL(ClientLog)
};

// What a player's device has told about itself. This server pushes nothing, so it does not keep the token for that.
class DeviceReports {
public:
    int32_t Crashes = 0;
    std::optional<std::string> AdvertisingId;
    std::optional<std::string> AttributionId;
    std::optional<std::string> PushLanguage;  // while notifications are wanted
    int32_t AdvertsLoaded = 0;
    int32_t AdvertsMissed = 0;

    MODEL(DeviceReports)
};

// What comes with a login or a registration.
void TakeClientReports(World& world, ServerPlayer& player, const std::optional<std::vector<ClientEvent>>& events,
                       bool crashed);

// Under which laws the players of this server are; the command "regime" switches them.
ConnectionBasedConfig RegimesOf(World& world);

void AddClientReportAnswers(ServerTables& tables);

}  // namespace morvik
