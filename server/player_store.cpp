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
#include "rules/state/game_progress.h"
#include "server/credentials.h"

namespace morvik {

MODEL_MEMBERS(AppliedOperation) = {MEMBER(Operation), MEMBER(Response)};
MODEL_MEMBERS(ServerPlayer) = {
    MEMBER(DeviceId),
    MEMBER(TokenDigest),
    MEMBER(PlayerId),
    MEMBER(Version),
    MEMBER(Hash),
    MEMBER(Progress),
    MEMBER(Recent),
    MEMBER(PendingOperations),
    MEMBER(NextPendingId),
    MEMBER(Notes, Optional),
    MEMBER(NewerTokenDigest, OrEmpty),
};

int32_t HashOf(const JsonNode& progress) {
    return static_cast<int32_t>(JsonHandler::Hash(*JsonHandler::Read<std::shared_ptr<GameProgress>>(progress)));
}

namespace {

// The last member of a player's file, over all that stands before it.
constexpr std::string_view ChecksumKey = R"(,"checksum":)";

std::string CopyOf(const std::string& path) { return path + ".copy"; }
std::string LogOf(const std::string& path) { return path + ".log"; }

// A line of the log: the checksums of the file that it goes on from and of the change, and the change.
std::string LogLine(const std::string& fileChecksum, const std::string& change) {
    return fileChecksum + " " + ChecksumOf(change) + " " + change + "\n";
}

// What one of the two files tells of a player, together with its log.
struct PlayerFile {
    JsonNode Player;       // null: there is no file, or it cannot be used
    std::string Checksum;  // of the file
    size_t Changes = 0;    // that the log has added
    std::exception_ptr Fault;
};

// Lines that belong to an earlier file stay when a kill comes between the new file and their end. A kill can only tear
// the last line, and nobody was told of what it held. Nothing can be said of what follows a damaged one.
void AddLog(PlayerFile& file, std::string_view log) {
    while (!log.empty()) {
        const size_t end = log.find('\n');
        if (end == log.npos) break;
        const std::string_view line = log.substr(0, end);
        log.remove_prefix(end + 1);
        const size_t start = line.find(' ', line.find(' ') + 1) + 1;
        const std::string change(line.substr(start));
        if (start == 0 || !line.substr(0, start - 1).ends_with(" " + ChecksumOf(change))) {
            throw FormatException("A line of its log does not match its checksum");
        }
        if (!line.starts_with(file.Checksum + " ")) continue;
        file.Player = ApplyDifference(file.Player, ParseJson(change));
        file.Changes++;
    }
}

PlayerFile ReadPlayerFile(const std::string& path) {
    PlayerFile file;
    try {
        std::optional<std::string> text = ReadFile(path);
        if (!text) return file;
        const size_t end = text->rfind(ChecksumKey);
        if (end != text->npos) {
            file.Checksum = ChecksumOf(text->substr(0, end));
            if (text->substr(end + ChecksumKey.size()) != file.Checksum + "}") {
                throw FormatException("It does not match its checksum");
            }
            text->resize(end);
            *text += '}';
        }
        file.Player = ParseJson(*text);
        if (file.Checksum.empty()) {  // of an early build, which had no log
            JsonHandler::Read<std::shared_ptr<ServerPlayer>>(file.Player);
        } else {
            AddLog(file, ReadFile(LogOf(path)).value_or(""));
        }
    } catch (const Exception&) {
        file.Fault = std::current_exception();
        if (file.Checksum.empty()) file.Player = {};
    }
    return file;
}

// What cannot be read now must not be replaced.
void RethrowIfUnreadable(const std::exception_ptr& fault) {
    try {
        if (fault) std::rethrow_exception(fault);
    } catch (const InputOutputException&) {
        throw;
    } catch (const Exception&) {
        // damaged
    }
}

void PutAsideBoth(const std::string& path, const std::exception_ptr& fault) {
    try {
        std::rethrow_exception(fault);
    } catch (const Exception& error) {
        Logging::LogException("A player's file is damaged. It is kept as " + PutAside(path), error);
        PutAside(LogOf(path));
    }
}

}  // namespace

bool ServerPlayer::HasToken(std::string_view token) const {
    return IsDigestOf(TokenDigest, token) || IsDigestOf(NewerTokenDigest, token);
}

std::shared_ptr<ServerPlayer> PlayerStore::Find(const std::string& deviceId) const {
    if (!IsSecret(deviceId)) return nullptr;  // clients name it, and it becomes a path
    const std::string path = PathOf(deviceId);
    const PlayerFile own = ReadPlayerFile(path), copy = ReadPlayerFile(CopyOf(path));
    // Of two different files the copy is the older one.
    const bool copyKnowsMore = own.Player.IsNull() || (copy.Checksum == own.Checksum && copy.Changes > own.Changes);
    const bool isFromCopy = copyKnowsMore && !copy.Player.IsNull();
    const PlayerFile& best = isFromCopy ? copy : own;
    RethrowIfUnreadable(best.Fault);
    if (best.Player.IsNull()) RethrowIfUnreadable(copy.Fault);
    if (own.Fault && (isFromCopy || own.Player.IsNull())) PutAsideBoth(path, own.Fault);
    if (copy.Fault && copy.Player.IsNull()) PutAsideBoth(CopyOf(path), copy.Fault);
    if (best.Player.IsNull()) return nullptr;
    std::shared_ptr<ServerPlayer> player;
    try {
        player = JsonHandler::Read<std::shared_ptr<ServerPlayer>>(best.Player);
    } catch (const Exception& error) {
        throw OtherBuildException(error, std::string(best.Player.GetField("playerId").Str()));
    }
    if (isFromCopy) Logging::LogWarning("Player " + player->PlayerId + " is back from the copy");
    if (best.Fault) Logging::LogWarning("The last moments of player " + player->PlayerId + " are damaged");
    player->Unsaved = isFromCopy || best.Fault;
    return player;
}

void PlayerStore::Save(ServerPlayer& player) const {
    std::vector<std::string> files = {PathOf(player.DeviceId)};
    if (!player.IsMadeUp()) files.push_back(CopyOf(files[0]));
    const JsonNode now = JsonHandler::Write(player);
    const JsonNode before = std::exchange(player.Stored, {});  // after a failure the next one is whole
    if (!before.IsNull() && player.LogLength < player.FileLength) {
        const std::string line = LogLine(player.FileChecksum, ToJsonText(Difference(before, now)));
        for (const std::string& file : files) {
            AppendToFile(LogOf(file), line, player.HasPaid ? Keep::AfterPowerCut : Keep::AfterKill);
        }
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
            // It has to be there before the log goes. There are a hundred made-up players, whom nobody would miss.
            WriteFile(file, text, player.IsMadeUp() ? Keep::AfterKill : Keep::AfterPowerCut);
            std::filesystem::remove(LogOf(file), missing);
        }
    }
    player.Stored = now;
    player.HasPaid = false;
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
