/*
 * Serves one connection to the chat. Receive reads a message and gives it to Handle, which answers
 * pings, lets LogIn tie the connection to a player, or passes lines on to ChatRooms. Answers are
 * queued in Outgoing. A refusal or an exception queues an error and closes the connection, which
 * also takes the player out of his room.
 */
#include "core/json/json_handler.h"
#include "core/json/json_node.h"
#include "core/support/logging.h"
#include "net/messages/chat_messages.h"
#include "server/accounts/accounts.h"
#include "server/chat/chat_rooms.h"
#include "server/credentials.h"
#include "server/game_server.h"
#include "server/player_store.h"

// A connection to the chat's port.

namespace morvik {

GameServer::ChatClient::ChatClient(GameServer& server) : _server(server) { _server._chatClients.push_back(this); }

GameServer::ChatClient::~ChatClient() {
    // The server's list holds bare pointers, so a connection must leave it before it is gone;
    // CloseChatOf would otherwise follow a dead one.
    std::erase(_server._chatClients, this);
    Close();
}

void GameServer::ChatClient::Receive(const JsonNode& json) {
    if (Closed) return;
    try {
        _server.Tick();
        const auto message = JsonHandler::Read<std::shared_ptr<chat::ClientToServerMessage>>(json);
        // Each code from Handle ends the connection, even one about a single line, such as "muted"
        // or "too_long".
        if (const auto error = Handle(Present(message))) return Refuse(*error);
        _server.Deliver();
    } catch (const std::exception& error) {
        Logging::LogWarning(std::string("The chat cannot handle a message: ") + error.what());
        Refuse("server");
    }
}

std::optional<std::string> GameServer::ChatClient::Handle(const chat::ClientToServerMessage& message) {
    if (dynamic_cast<const chat::PingRequest*>(&message)) {
        Outgoing.push_back(JsonHandler::Write(chat::PingResponse()));
        return std::nullopt;
    }
    const auto* line = dynamic_cast<const chat::ClientChatRequest*>(&message);
    // Refuses a line before the login and a second login after it. Past this check a line has a
    // player, so _player can be followed below.
    if (bool(line) != bool(_player)) return "unsupported";  // one login, and lines only after it
    const auto error =
        line ? ChatRooms(_server._world).Hear(*_player, *line) : LogIn(static_cast<const chat::LoginRequest&>(message));
    if (error) return error;
    chat::AckResponse ack;
    ack.Ref = message.Frame();
    Outgoing.push_back(JsonHandler::Write(ack));
    return std::nullopt;
}

// Only beside a session of the game, so that what keeps a player from that keeps him from the chat.
std::optional<std::string> GameServer::ChatClient::LogIn(const chat::LoginRequest& request) {
    ServerPlayer* player = _server._world.FindDevice(request.DeviceId);
    if (!player || !player->HasToken(request.AuthToken)) return "unknown_device";
    // The token was checked on the device's entry. From here on player is the one found under the
    // account's id, and it is his session and his room that count.
    player = _server._world.FindPlayer(AccountIdOf(_server._world, *player));
    if (!player) return "unknown_device";
    if (!player->Online) return "no_session";
    // This comes before _player is set, or this connection would close itself as well. It also
    // comes before Enter, because closing the older connection resets the player's ChatRoom.
    _server.CloseChatOf(*player);
    _player = player;
    ChatRooms(_server._world).Enter(*player, request.ChatRoom);
    return std::nullopt;
}

void GameServer::ChatClient::Refuse(const std::string& code) {
    chat::ErrorResponse response;
    response.Code = code;
    Outgoing.push_back(JsonHandler::Write(response));
    Close();
}

void GameServer::ChatClient::Close() {
    Closed = true;
    // The exchange lets Close run twice, by Refuse and then by the destructor. The second time
    // finds no player, and so cannot clear the room that he has meanwhile entered through a newer
    // connection.
    if (ServerPlayer* const player = std::exchange(_player, nullptr)) player->ChatRoom.reset();
}

void GameServer::CloseChatOf(const ServerPlayer& player) {
    for (ChatClient* client : _chatClients) {
        if (client->_player == &player) client->Close();
    }
}

}  // namespace morvik
