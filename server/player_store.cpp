#include "server/player_store.h"

#include <algorithm>
#include <filesystem>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "server/credentials.h"

namespace morvik {

MODEL_MEMBERS(AppliedOperation) = {MEMBER(Operation), MEMBER(Response)};
MODEL_MEMBERS(ServerPlayer) = {
    MEMBER(DeviceId), MEMBER(TokenDigest), MEMBER(PlayerId),          MEMBER(Version),       MEMBER(Hash),
    MEMBER(Progress), MEMBER(Recent),      MEMBER(PendingOperations), MEMBER(NextPendingId), MEMBER(Notes, Optional),
};

std::shared_ptr<ServerPlayer> PlayerStore::Find(const std::string& deviceId) const {
    if (!IsSecret(deviceId)) return nullptr;  // clients name it, and it becomes a path
    const std::string path = PathOf(deviceId);
    const std::optional<std::string> text = ReadFile(path);
    if (!text) return nullptr;
    try {
        return JsonHandler::Read<std::shared_ptr<ServerPlayer>>(ParseJson(*text));
    } catch (const Exception& error) {
        SetAside(deviceId, error);
        return nullptr;
    }
}

void PlayerStore::SetAside(const std::string& deviceId, const std::exception& reason) const {
    Logging::LogException("A player's file is damaged. It is kept as " + PutAside(PathOf(deviceId)), reason);
}

std::string PutAside(const std::string& path) {
    std::string aside = path + ".damaged";
    for (int i = 2; std::filesystem::exists(aside); i++) aside = path + ".damaged" + std::to_string(i);
    std::filesystem::rename(path, aside);
    return aside;
}

void PlayerStore::Save(const ServerPlayer& player) const {
    WriteFile(PathOf(player.DeviceId), ToJsonText(JsonHandler::Write(player)));
}

std::vector<std::string> PlayerStore::DeviceIds() const {
    std::vector<std::string> ids;
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(_folder, missing)) {
        if (file.path().extension() == ".json") ids.push_back(file.path().stem());
    }
    std::sort(ids.begin(), ids.end());
    return ids;
}

}  // namespace morvik
