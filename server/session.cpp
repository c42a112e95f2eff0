#include <algorithm>
#include <map>

#include "core/json/json_handler.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "net/messages/messages.h"
#include "net/messages/quest_messages.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/configuration_files.h"
#include "server/credentials.h"
#include "server/game_server.h"

namespace morvik {

GameServer::GameServer(GameServerSettings settings)
    : _settings(std::move(settings)),
      _players(_settings.PlayersFolder),
      _random(DeterministicRandom::WithSeed(_settings.Seed)) {
    RegisterMessages();
    UseConfiguration(ReadDefaultConfigAndId(_settings.ConfigurationFolder));
}

GameServer::Client::Client(GameServer& server) : _server(server) { _server._clients.push_back(this); }
GameServer::Client::~Client() { std::erase(_server._clients, this); }

void GameServer::Client::Receive(const JsonNode& message) {
    if (Closed) return;
    try {
        _server.Handle(*this, message);
    } catch (const std::exception& error) {
        const std::string frame(message.GetField("frame").Str());
        Logging::LogException("Cannot handle " + frame, error);
        SendError(*this, "server", frame);
    }
}

void GameServer::Handle(Client& client, const JsonNode& message) {
    static const std::map<std::string_view, Handler> beforeLogin = {
        {"RegistrationRequest", &GameServer::OnRegistration},
        {"LoginRequest", &GameServer::OnLogin},
        {"PingRequest", &GameServer::OnPing},
    };
    static const std::map<std::string_view, Handler> afterLogin = {
        {"PingRequest", &GameServer::OnPing},
        {"GetProgressRequest", &GameServer::OnGetProgress},
        {"UpdateProgressRequest", &GameServer::OnUpdate},
        {"ConflictDetailsRequest", &GameServer::OnConflictDetails},
        {"ClientEventsRequest", &GameServer::OnClientEvents},
        {"GetActiveQuestsRequest", &GameServer::OnActiveQuests},
        {"GetActiveChallengeSeasonDailyMissionsRequest", &GameServer::OnDailyMissions},
        {"LeaveAllianceRequest", &GameServer::OnMessageWithoutAnswer},
        {"RemovePushDataRequest", &GameServer::OnMessageWithoutAnswer},
        {"SetPushDataRequest", &GameServer::OnMessageWithoutAnswer},
        {"TrackActivityChangeRequest", &GameServer::OnMessageWithoutAnswer},
        {"TrackAppTrackingTransparencyRequest", &GameServer::OnMessageWithoutAnswer},
        {"TrackDeepLinkRequest", &GameServer::OnMessageWithoutAnswer},
        {"TrackVideoAdsRequest", &GameServer::OnMessageWithoutAnswer},
    };
    const std::string frame(message.GetField("frame").Str());
    const auto& handlers = client._player ? afterLogin : beforeLogin;
    const auto found = handlers.find(frame);
    if (found == handlers.end()) return SendError(client, "unsupported", frame);
    (this->*found->second)(client, message);
}

// ---- who the player is ----

void GameServer::OnRegistration(Client& client, const JsonNode& message) {
    const auto request = JsonHandler::Read<RegistrationRequest>(message);
    if (RefuseByFault(client, nullptr)) return;

    RegistrationResponse response;
    response.DeviceId = NewSecret();
    response.AuthToken = NewSecret();
    response.PlayerId = NewSecret();
    response.PublicId = response.PlayerId.substr(0, 8);
    response.ServerTime = Now();
    const DeterministicRandom random = DeterministicRandom::WithSeed(_random.NextInt());
    const int32_t configId = _configuration.ConfigId();
    response.Progress = std::make_shared<GameProgress>(RulesOf(configId), response.ServerTime, random);
    response.Progress->ConfigId = configId;

    auto player = std::make_shared<ServerPlayer>();
    player->DeviceId = response.DeviceId;
    player->TokenDigest = DigestOf(response.AuthToken);
    player->PlayerId = response.PlayerId;
    player->Progress = JsonHandler::Write(*response.Progress);
    player->Hash = static_cast<int32_t>(JsonHandler::Hash(*response.Progress));
    _players.Save(*player);

    client._player = std::move(player);
    SendConfiguration(client, request.ConfigIds);
    Send(client, response);
    Logging::LogInfo("New player " + response.PlayerId);
}

void GameServer::OnLogin(Client& client, const JsonNode& message) {
    const auto request = JsonHandler::Read<LoginRequest>(message);
    std::shared_ptr<ServerPlayer> player = _players.Find(request.DeviceId);
    if (!player || !IsDigestOf(player->TokenDigest, request.AuthToken)) {
        SendError(client, "unknown_device", "LoginRequest");
        return Close(client);
    }
    if (RefuseByFault(client, player.get())) return;

    // A player has one session: on the connection that was made last, even if an older one's login comes later.
    const auto own = std::find(_clients.begin(), _clients.end(), &client);
    for (auto other = _clients.begin(); other != _clients.end(); other++) {
        if (!(*other)->_player || (*other)->_player->DeviceId != player->DeviceId) continue;
        Client& older = **std::min(own, other);
        SendError(older, "other_session");
        Close(older);
    }
    if (client.Closed) return;

    KeepClockAfter(*player);
    client._player = std::move(player);
    SendConfiguration(client, request.ConfigIds);
    LoginResponse response;
    response.ServerTime = Now();
    response.PlayerId = client._player->PlayerId;
    Send(client, response);
    SendPendingOperations(client, client._player->PendingOperations);
    Logging::LogInfo("Player " + response.PlayerId + " is here");
}

bool GameServer::RefuseByFault(Client& client, const ServerPlayer* player) {
    if (!Faults.LoginError.empty()) {
        SendError(client, Faults.LoginError);
    } else if (!Faults.BanReason.empty()) {
        PlayerBannedResponse ban;
        ban.PlayerId = player ? player->PlayerId : "";
        ban.ReasonKey = Faults.BanReason;
        ban.ServerTime = Now();
        Send(client, ban);
    } else {
        return false;
    }
    Close(client);
    return true;
}

// Game time is never before what a player has lived through: a client without a screen runs faster than real time, and
// a restart forgets what a developer has added. A state in the future would stand still.
void GameServer::KeepClockAfter(const ServerPlayer& player) {
    _clockOffset = std::max(_clockOffset, player.Time() - _settings.Now());
}

// ---- small requests ----

void GameServer::OnPing(Client& client, const JsonNode&) { Send(client, PingResponse()); }

void GameServer::OnClientEvents(Client& client, const JsonNode&) { Send(client, ClientEventsResponse()); }

void GameServer::OnActiveQuests(Client& client, const JsonNode&) {
    JsonNode response;
    response.AddField("frame", JsonNode("GetActiveQuestsResponse"));
    response.AddField("activeQuestLines", JsonNode::Array());
    client.Outgoing.push_back(std::move(response));
}

void GameServer::OnDailyMissions(Client& client, const JsonNode&) {
    constexpr int64_t day = 86'400;
    GetActiveChallengeSeasonDailyMissionsResponse response;
    response.DailiesExpirationTime = (Now() / day + 1) * day;
    Send(client, response);
}

// ---- sending ----

void GameServer::Send(Client& client, const ServerToClientMessage& message) {
    client.Outgoing.push_back(JsonHandler::Write(message));
}

// Without the frame of a request the error ends the client's session.
void GameServer::SendError(Client& client, const std::string& code, const std::string& requestFrame) {
    ErrorResponse response;
    response.Code = code;
    if (!requestFrame.empty()) response.RequestFrame = requestFrame;
    Send(client, response);
}

void GameServer::Close(Client& client) {
    client.Closed = true;
    client._player.reset();
}

}  // namespace morvik
