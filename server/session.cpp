#include "core/support/errors.h"
#include "server/game_server.h"

namespace morvik {

GameServer::GameServer(ServerSettings settings) : _settings(std::move(settings)), _players(_settings.PlayersFolder) {}
GameServer::~GameServer() = default;

GameServer::Client::~Client() { std::erase(_server._clients, this); }
void GameServer::Client::Receive(const JsonNode&) { throw Exception("not built yet"); }

void GameServer::OnRegistration(Client&, const JsonNode&) { throw Exception("not built yet"); }
void GameServer::OnLogin(Client&, const JsonNode&) { throw Exception("not built yet"); }
void GameServer::SendConfiguration(Client&, const ClientConfigAndId&) { throw Exception("not built yet"); }

}  // namespace morvik
