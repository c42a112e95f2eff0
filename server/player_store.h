#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/json_node.h"
#include "core/json/model.h"
#include "core/support/errors.h"
#include "net/messages/operation_response.h"
#include "rules/social/chat_room.h"
#include "rules/state/pending_operation.h"
#include "server/battle/battle_clock.h"

namespace morvik {

class GameProgress;

// An operation that was applied, as it came, and what was answered: a client that lost the answer sends it again.
class AppliedOperation {
public:
    JsonNode Operation;
    JsonNode Response;

    MODEL(AppliedOperation)
};

// What the server keeps of one player.
class ServerPlayer {
public:
    std::string DeviceId;
    std::string TokenDigest;  // empty for a made-up player
    std::string PlayerId;
    int32_t Version = 0;  // of Progress
    int32_t Hash = 0;
    JsonNode Progress;                     // the whole state, as it travels
    std::vector<AppliedOperation> Recent;  // the last ones, up to Version
    std::vector<std::shared_ptr<PendingOperation>> PendingOperations;
    int64_t NextPendingId = 1;
    JsonNode Notes;  // of the features (World::NoteOf)

    // Not stored.
    std::shared_ptr<GameProgress> Live;  // Progress as objects, once somebody has asked for it
    bool Online = false;
    BattleClock Clock;
    std::optional<ChatRoomDefinition> ChatRoom;  // while he is logged in to the chat
    bool Unsaved = false;
    // What PlayerStore has on disk; null when that is not known.
    JsonNode Stored;
    std::string FileChecksum;
    size_t FileLength = 0, LogLength = 0;

    bool IsMadeUp() const { return TokenDigest.empty(); }
    int64_t Time() const { return Progress.GetField("time").Long(); }

    MODEL(ServerPlayer)
};

class OtherBuildException : public Exception {
public:
    OtherBuildException(const Exception& reason, std::string playerId)
        : Exception(reason.Message()), PlayerId(std::move(playerId)) {}
    std::string PlayerId;
};

// One file for each player, replaced whole or not at all, with a checksum and a copy. Beside each lies a log of what
// has changed since, a line for every save, which is folded into the file now and then.
class PlayerStore {
public:
    explicit PlayerStore(std::string folder) : _folder(std::move(folder)) {}

    // None when the device is unknown. A damaged file is put aside under another name, and its copy is read. Fails with
    // an OtherBuildException when the file is sound, but not for this build.
    std::shared_ptr<ServerPlayer> Find(const std::string& deviceId) const;
    void Save(ServerPlayer& player) const;  // outlasts a kill once it returns; fails otherwise
    std::vector<std::string> DeviceIds() const;

private:
    std::string PathOf(const std::string& deviceId) const { return _folder + "/" + deviceId + ".json"; }

    std::string _folder;
};

}  // namespace morvik
