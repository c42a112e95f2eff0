#include "server/player_store.h"

#include <algorithm>
#include <filesystem>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/checksum.h"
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

namespace {

// The last member of a player's file, over all that stands before it.
constexpr std::string_view ChecksumKey = R"(,"checksum":)";

std::string CopyOf(const std::string& path) { return path + ".copy"; }

std::shared_ptr<ServerPlayer> ReadPlayer(const std::string& path) {
    JsonNode sound;
    try {
        const std::optional<std::string> text = ReadFile(path);
        if (!text) return nullptr;
        const size_t end = text->rfind(ChecksumKey);
        if (end != text->npos && text->substr(end + ChecksumKey.size()) != ChecksumOf(text->substr(0, end)) + "}") {
            throw FormatException("It does not match its checksum");
        }
        const JsonNode json = ParseJson(*text);
        if (end != text->npos) sound = json;
        return JsonHandler::Read<std::shared_ptr<ServerPlayer>>(json);
    } catch (const Exception& error) {
        if (!sound.IsNull()) throw OtherBuildException(error, std::string(sound.GetField("playerId").Str()));
        Logging::LogException("A player's file is damaged. It is kept as " + PutAside(path), error);
        return nullptr;
    }
}

}  // namespace

std::shared_ptr<ServerPlayer> PlayerStore::Find(const std::string& deviceId) const {
    if (!IsSecret(deviceId)) return nullptr;  // clients name it, and it becomes a path
    if (auto player = ReadPlayer(PathOf(deviceId))) return player;
    const std::shared_ptr<ServerPlayer> player = ReadPlayer(CopyOf(PathOf(deviceId)));
    if (!player) return nullptr;
    Logging::LogWarning("Player " + player->PlayerId + " is back from the copy");
    player->Unsaved = true;
    return player;
}

std::string PutAside(const std::string& path) {
    std::string aside = path + ".damaged";
    for (int i = 2; std::filesystem::exists(aside); i++) aside = path + ".damaged" + std::to_string(i);
    std::error_code missing;
    std::filesystem::rename(path, aside, missing);
    return aside;
}

void PlayerStore::Save(const ServerPlayer& player) const {
    std::string text = ToJsonText(JsonHandler::Write(player));
    text.pop_back();
    text += std::string(ChecksumKey) + ChecksumOf(text) + "}";
    WriteFile(PathOf(player.DeviceId), text);
    if (!player.IsMadeUp()) WriteFile(CopyOf(PathOf(player.DeviceId)), text);
}

std::vector<std::string> PlayerStore::DeviceIds() const {
    std::vector<std::string> ids;
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(_folder, missing)) {
        const std::filesystem::path path = file.path().extension() == ".copy" ? file.path().stem() : file.path();
        if (path.extension() == ".json") ids.push_back(path.stem());
    }
    std::sort(ids.begin(), ids.end());
    ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
    return ids;
}

}  // namespace morvik
