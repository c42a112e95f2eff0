#include "core/support/errors.h"
#include "server/game_server.h"

namespace morvik {

void GameServer::OnUpdate(Client&, const JsonNode&) { throw Exception("not built yet"); }
void GameServer::SendPendingOperations(Client&) { throw Exception("not built yet"); }

}  // namespace morvik
