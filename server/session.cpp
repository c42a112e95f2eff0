/*
 * Takes the messages of the clients from connection to goodbye: registration, login, requests and
 * the end of a session. A received message first lets the world's time move on, is then handled by
 * the server itself or by a feature from the tables, and at last the letters that have gathered
 * are delivered. Answers are only queued in a client's Outgoing. A client has a session while its
 * _player is set; BeginSession and EndSession change that together with the player's Online. State
 * is saved before the client learns of what depends on it.
 */
#include <algorithm>
#include <map>

#include "core/json/json_handler.h"
#include "core/support/errors.h"
#include "core/support/logging.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/table_limits.h"
#include "server/accounts/accounts.h"
#include "server/alliance/war/wars.h"
#include "server/credentials.h"
#include "server/each_apart.h"
#include "server/game_server.h"
#include "server/population/careers.h"
#include "server/server_tables.h"
#include "server/telemetry/client_reports.h"

namespace morvik {

namespace {

// What fails in one feature holds up no login either.
template <class Parts, class... Arguments>
void RunAll(const Parts& parts, Arguments&... arguments) {
    // The arguments are handed on as plain references and not forwarded, because every part gets
    // the same ones and none may be left with a moved-from object.
    EachApart(parts, [&](const auto& part) { part(arguments...); });
}

}  // namespace

// The configuration must be in use before the players are checked, since the check compares their
// states with its tables. The loop goes over a copy of the player list, so that a player may leave
// the world meanwhile.
GameServer::GameServer(GameServerSettings settings) : _world(std::move(settings), ServerTables::Instance()) {
    const GameServerSettings& own = _world._settings;
    UseConfiguration(own.PackedConfiguration.empty() ? ReadDefaultConfigAndId(own.ConfigurationFolder, "", _world.Now())
                                                     : ReadCompressedBinary(own.PackedConfiguration));
    // Before anything ends in the world: whose state this build cannot read would miss it.
    for (const auto& player : std::vector(_world.Players())) {
        if (!player->IsMadeUp()) LeaveToOtherBuildIfNeeded(*player);
    }
}

// True if the player was left to the other build; the caller must then not go on with him. The
// check reports a state that does not fit by throwing, so the exception is the expected way to
// "yes" here.
bool GameServer::LeaveToOtherBuildIfNeeded(ServerPlayer& player) {
    try {
        RequireWithinTables(_world.StateOf(player), *_world.Rules());
        return false;
    } catch (const std::exception& error) {
        _world.LeaveToOtherBuild(player.DeviceId, player.PlayerId, error);
        return true;
    }
}

// The server keeps a bare pointer to each client, and new ones go to the back: the order of
// _clients is the order of connection, which OnLogin relies on. The server must outlive its
// clients.
GameServer::Client::Client(GameServer& server) : _server(server) { _server._clients.push_back(this); }
GameServer::Client::~Client() {
    std::erase(_server._clients, this);
    _server.EndSession(*this);
}

// What throws while a message is handled costs only that request: the client gets an error with
// its frame, and the session goes on. Deliver can call this again for a request that was waiting,
// so it must bear being nested.
void GameServer::Client::Receive(const JsonNode& message) {
    if (Closed) return;
    if (_player) _player->Clock.OnMessage(_server._world.Now());
    try {
        _server.Tick();
        _server.Handle(*this, message);
        _server.Deliver();
    } catch (const std::exception& error) {
        const std::string frame(message.GetField("frame").Str());
        Logging::LogException("Cannot handle " + frame, error);
        SendError(*this, "server.error", frame);
    }
}

void GameServer::Handle(Client& client, const JsonNode& message) {
    // Without a player only these three are accepted, and the features' requests are not even
    // looked up. After login a second registration or login is no longer found here.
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
    };
    const std::string frame(message.GetField("frame").Str());
    const auto& handlers = client._player ? afterLogin : beforeLogin;
    const auto found = handlers.find(frame);
    if (found != handlers.end()) return (this->*found->second)(client, message);

    const auto* const feature = client._player ? _world._tables.Requests.TryGetValue(frame) : nullptr;
    if (!feature) return SendError(client, "unsupported", frame);
    // Answers are held back until the feature has finished and the world is saved. If either
    // throws, they are dropped and the client gets the error alone.
    std::vector<JsonNode> answers;
    RequestCall call{_world, *client._player,
                     [&](const ServerToClientMessage& answer) { answers.push_back(JsonHandler::Write(answer)); },
                     [&](const std::string& code) { SendError(client, code, frame); }};
    (*feature)(call, message);
    _world.Save();  // before the client is told
    client.Outgoing.insert(client.Outgoing.end(), answers.begin(), answers.end());
}

void GameServer::Tick() {
    _world.KeepClockSteady();
    const int64_t now = _world.Now();
    // Runs at most once for each value of the clock: of three messages within one second only the
    // first gets past this line. The exchange notes the time even if the tick is then skipped
    // below.
    if (std::exchange(_tickedAt, now) == now) return;
    // Whoever is left to another build would miss what ends now. Only for others the world goes on without him.
    if (!_world._idsOfOtherBuilds.empty() && std::ranges::none_of(_clients, &Client::_player)) return;
    // Caught here so that a failing tick does not keep Receive from handling the message that set
    // it off.
    try {
        RunAll(_world._tables.OnTick, _world);
        Deliver();
    } catch (const std::exception& error) {
        Logging::LogException("The world cannot go on", error);
    }
}

// Nothing leaves before it is stored.
void GameServer::Deliver() {
    _world.Save();
    // Taken out before the loop, because a nested Receive ends in another Deliver, which would
    // send the same letters again. Letters to players without a session are dropped.
    const auto letters = std::exchange(_world._letters, {});
    for (Client* client : _clients) {
        if (!client->_player) continue;
        for (const auto& [playerId, message] : letters) {
            if (playerId == client->_player->PlayerId) client->Outgoing.push_back(message);
        }
        if (client->_waitingRequest.IsNull() || !_world.MayTell(*client->_player)) {
            SendPendingOperations(*client);
        } else {
            // The waiting request is cleared before it is received again; otherwise the nested
            // Deliver would find it still waiting and start it once more, without end.
            client->Receive(std::exchange(client->_waitingRequest, {}));
        }
    }
    for (const auto& [playerId, message] : std::exchange(_world._chatLetters, {})) {
        for (ChatClient* client : _chatClients) {
            if (client->_player && client->_player->PlayerId == playerId) client->Outgoing.push_back(message);
        }
    }
}

// The clients stay in the list and are not marked as closed. When they are destroyed later,
// EndSession finds no player and does nothing.
void GameServer::EndSessions() {
    for (Client* client : _clients) EndSession(*client);
}

// ---- who the player is ----

std::optional<Credentials> GameServer::RenewCredentials(const std::string& playerId) {
    ServerPlayer* const account = _world.FindPlayer(playerId);
    if (!account || account->IsMadeUp()) return std::nullopt;
    ServerPlayer& device = DeviceOf(_world, *account);
    const std::string token = NewSecret();
    // Only the digest is kept, so the token can be handed out just this once. It belongs to the
    // device and not to the account, because a login names a device and finds the account through
    // it.
    device.NewerTokenDigest = DigestOf(token);
    device.Unsaved = true;
    _world.Save();
    Logging::LogInfo("Player " + playerId + " has lost his credentials, and gets new ones");
    return Credentials{device.DeviceId, token};
}

void GameServer::OnRegistration(Client& client, const JsonNode& message) {
    const auto request = JsonHandler::Read<RegistrationRequest>(message);
    if (RefuseByFault(client, nullptr)) return;
    // Each is kept for good. Without a limit a stranger fills the disk, and nobody can save any more. The game's own
    // server knows no strangers.
    constexpr int32_t MostNewPlayersAnHour = 100;
    if (const int64_t hour = _world.Now() / 3600; std::exchange(_hour, hour) != hour) _newPlayersThisHour = 0;
    // Counts all newcomers together, refused ones included: the 100th finds 99 and gets in, the
    // 101st finds 100 and is turned away until the hour changes. A server that takes states does
    // not count at all.
    if (!_world._settings.TakesStates && _newPlayersThisHour++ >= MostNewPlayersAnHour) {
        SendError(client, "network.crowded");
        return Close(client);
    }

    RegistrationResponse response;
    response.AuthToken = NewSecret();
    if (request.InitialProgress && _world._settings.TakesStates) {
        Logging::LogWarning("A player whom this server has lost goes on from what the client holds");
        response.Progress = request.InitialProgress;
        _world.LeaveLostRules(*response.Progress);
    } else {
        response.Progress = _world.NewState();
        if (_makesVeterans) MakeVeteran(*response.Progress);
        if (_makesPupils) ForgetLaterTutorials(*response.Progress);
    }
    ServerPlayer& player = _world.AddPlayer(response.Progress, response.AuthToken);
    // True only if the client's own state was taken over above. A state that was sent to a server
    // that takes none has been ignored, and the player counts as new.
    const bool wasLost = response.Progress == request.InitialProgress;
    if (wasLost && LeaveToOtherBuildIfNeeded(player)) {
        SendError(client, "server.other_build", "RegistrationRequest");
        return Close(client);
    }
    _world.KeepClockAfter(player);
    player.HasPaid = wasLost;  // maybe for some of it, and it is stored nowhere else
    if (wasLost && _world._idsOfOtherBuilds.empty()) Alliances(_world).TakeBack(player);
    response.ServerTime = _world.Now();
    response.DeviceId = player.DeviceId;
    response.PlayerId = player.PlayerId;
    response.PublicId = PublicIdOf(player);
    response.ConnectionBasedConfig = RegimesOf(_world);
    TakeClientReports(_world, player, request.PreRegistrationEvents, false);
    // Saved before the answer is queued, so that the client never holds an id and a token that the
    // server has not stored.
    _world.Save();

    SendConfiguration(client, request.ConfigIds);
    BeginSession(client, player, response);
    Logging::LogInfo("New player " + response.PlayerId);
}

void GameServer::OnLogin(Client& client, const JsonNode& message) {
    const auto request = JsonHandler::Read<LoginRequest>(message);
    ServerPlayer* device = _world.FindDevice(request.DeviceId);
    // A wrong token is treated like an unknown device from here on.
    if (device && !device->HasToken(request.AuthToken)) device = nullptr;
    const std::string playerId = device ? AccountIdOf(_world, *device) : "";
    ServerPlayer* const player = _world.FindPlayer(playerId);
    if (!player) {
        const bool isOfOtherBuild = _world.IsOfOtherBuild(device ? playerId : request.DeviceId);
        SendError(client, isOfOtherBuild ? "server.other_build" : "unknown_device", "LoginRequest");
        return Close(client);
    }
    if (RefuseByFault(client, player)) return;

    // A player has one session: on the connection that was made last, even if an older one's login comes later.
    const auto own = std::find(_clients.begin(), _clients.end(), &client);
    // The earlier place in _clients is the older connection. With this client at 5 and the other
    // at 2, the other is closed; with this one at 2 and the other at 5, this one is, and the login
    // stops below. This client has no player yet, so it never meets itself. An older session ends
    // here, before BeginSession sets Online again.
    for (auto other = _clients.begin(); other != _clients.end(); other++) {
        if (!(*other)->_player || (*other)->_player->DeviceId != player->DeviceId) continue;
        Client& older = **std::min(own, other);
        SendError(older, "server.concurrent_login");
        Close(older);
    }
    if (client.Closed) return;

    NotePlayedOn(_world, *player, *device);
    SendConfiguration(client, request.ConfigIds);
    LoginResponse response;
    response.ServerTime = _world.Now();
    response.PlayerId = player->PlayerId;
    response.PublicId = PublicIdOf(*player);
    response.NextWarStartTime = Wars(_world).NextMatchTime(*player);
    response.ConnectionBasedConfig = RegimesOf(_world);
    TakeClientReports(_world, *player, request.PreLoginEvents, request.Crashed);
    BeginSession(client, *player, response);
    Logging::LogInfo("Player " + response.PlayerId + " is here");
}

// The answer is queued before the features hear of the player, so that whatever they send him
// comes after it. They already see him as online.
void GameServer::BeginSession(Client& client, ServerPlayer& player, const ServerToClientMessage& answer) {
    client._player = &player;
    player.Online = true;
    player.LoggedInAt = _world.Now();
    player.Clock.OnSession(_world.Now());
    Send(client, answer);
    RunAll(_world._tables.OnOnline, _world, player);
}

void GameServer::EndSession(Client& client) {
    // Clearing the pointer first makes a second call harmless: Close ends the session, and the
    // destructor does so again.
    ServerPlayer* const player = std::exchange(client._player, nullptr);
    if (!player) return;
    player->Online = false;
    CloseChatOf(*player);
    // The client's destructor comes through here, and an exception that left it would end the
    // whole process.
    try {
        RunAll(_world._tables.OnOffline, _world, *player);
        // Whoever has gone leaves whole files: another build may read them next.
        player->Stored = {};
        player->Unsaved = true;
        _world.Save();
    } catch (const std::exception& error) {
        Logging::LogException("Cannot end the session of " + player->PlayerId, error);
    }
}

// True means that the client has been answered and closed, and the caller must return at once. A
// login error goes before a ban. At registration there is no player yet, so the ban names none.
bool GameServer::RefuseByFault(Client& client, const ServerPlayer* player) {
    if (!Faults.LoginError.empty()) {
        SendError(client, Faults.LoginError);
    } else if (!Faults.BanReason.empty()) {
        PlayerBannedResponse ban;
        ban.PlayerId = player ? player->PlayerId : "";
        ban.ReasonKey = Faults.BanReason;
        ban.ServerTime = _world.Now();
        ban.AllowContactSupport = true;
        ban.AllowReadMails = Faults.BanAllowsMail;
        Send(client, ban);
    } else {
        return false;
    }
    Close(client);
    return true;
}

void GameServer::OnPing(Client& client, const JsonNode&) { Send(client, PingResponse()); }

// ---- sending ----

void GameServer::Send(Client& client, const ServerToClientMessage& message) {
    // Written out at once, so the caller may change or drop the message afterwards.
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
    // From now on Receive ignores the client, but what is already in Outgoing stays there: an
    // error queued just before is not lost.
    client.Closed = true;
    EndSession(client);
}

}  // namespace morvik
