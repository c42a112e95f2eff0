#include "core/support/errors.h"
#include "server/game_server.h"

namespace morvik {

std::string GameServer::Command(std::string_view) { throw Exception("not built yet"); }

}  // namespace morvik
