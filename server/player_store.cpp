#include "server/player_store.h"

#include "core/support/errors.h"

namespace morvik {

MODEL_MEMBERS(AppliedOperation) = {MEMBER(Operation), MEMBER(Response)};
MODEL_MEMBERS(ServerPlayer) = {
    MEMBER(DeviceId), MEMBER(AuthToken), MEMBER(PlayerId),          MEMBER(Version),       MEMBER(Hash),
    MEMBER(Progress), MEMBER(Recent),    MEMBER(PendingOperations), MEMBER(NextPendingId),
};

std::shared_ptr<ServerPlayer> PlayerStore::Create() { throw Exception("not built yet"); }
std::shared_ptr<ServerPlayer> PlayerStore::Find(const std::string&) { throw Exception("not built yet"); }
void PlayerStore::Save(const ServerPlayer&) { throw Exception("not built yet"); }
std::vector<std::string> PlayerStore::DeviceIds() const { throw Exception("not built yet"); }

}  // namespace morvik
