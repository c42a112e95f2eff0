#include "server/player_store.h"

#include <algorithm>
#include <filesystem>

#include "core/json/json_difference.h"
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
std::string LogOf(const std::string& path) { return path + ".log"; }

// A line of the log: the checksums of the file that it goes on from and of the change, and the change.
std::string LogLine(const std::string& fileChecksum, const std::string& change) {
    return fileChecksum + " " + ChecksumOf(change) + " " + change + "\n";
}

// Lines that belong to an earlier file stay when a kill comes between the new file and their end. A kill can only tear
// the last line, and nobody was told of what it held.
JsonNode WithLog(JsonNode player, const std::string& fileChecksum, std::string_view log) {
    while (!log.empty()) {
        const size_t end = log.find('\n');
        if (end == log.npos) break;
        const std::string_view line = log.substr(0, end);
        log.remove_prefix(end + 1);
        if (!line.starts_with(fileChecksum + " ")) continue;
        const std::string change(line.substr(line.find(' ', fileChecksum.size() + 1) + 1));
        if (std::string(line) + "\n" != LogLine(fileChecksum, change)) {
            throw FormatException("A line of its log does not match its checksum");
        }
        player = ApplyDifference(player, ParseJson(change));
    }
    return player;
}

std::shared_ptr<ServerPlayer> ReadPlayer(const std::string& path) {
    JsonNode sound;
    try {
        std::optional<std::string> text = ReadFile(path);
        if (!text) return nullptr;
        const size_t end = text->rfind(ChecksumKey);
        std::string checksum;
        if (end != text->npos) {
            checksum = ChecksumOf(text->substr(0, end));
            if (text->substr(end + ChecksumKey.size()) != checksum + "}") {
                throw FormatException("It does not match its checksum");
            }
            text->resize(end);
            *text += '}';
        }
        JsonNode json = ParseJson(*text);
        if (end != text->npos) sound = json = WithLog(std::move(json), checksum, ReadFile(LogOf(path)).value_or(""));
        return JsonHandler::Read<std::shared_ptr<ServerPlayer>>(json);
    } catch (const Exception& error) {
        if (!sound.IsNull()) throw OtherBuildException(error, std::string(sound.GetField("playerId").Str()));
        Logging::LogException("A player's file is damaged. It is kept as " + PutAside(path), error);
        PutAside(LogOf(path));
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

void PlayerStore::Save(ServerPlayer& player) const {
    std::vector<std::string> files = {PathOf(player.DeviceId)};
    if (!player.IsMadeUp()) files.push_back(CopyOf(files[0]));
    const JsonNode now = JsonHandler::Write(player);
    const JsonNode before = std::exchange(player.Stored, {});  // after a failure the next one is whole
    if (!before.IsNull() && player.LogLength < player.FileLength) {
        const std::string line = LogLine(player.FileChecksum, ToJsonText(Difference(before, now)));
        for (const std::string& file : files) AppendToFile(LogOf(file), line);
        player.LogLength += line.size();
    } else {
        std::string text = ToJsonText(now);
        text.pop_back();
        player.FileChecksum = ChecksumOf(text);
        text += std::string(ChecksumKey) + player.FileChecksum + "}";
        player.FileLength = text.size();
        player.LogLength = 0;
        std::error_code missing;
        for (const std::string& file : files) {
            WriteFile(file, text);
            std::filesystem::remove(LogOf(file), missing);
        }
    }
    player.Stored = now;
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
