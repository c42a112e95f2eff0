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
    std::string TokenDigest;       // empty for a made-up player
    std::string NewerTokenDigest;  // for who has lost the first token (GameServer::RenewCredentials)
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
    int64_t LoggedInAt = 0;
    BattleClock Clock;
    std::optional<ChatRoomDefinition> ChatRoom;  // while he is logged in to the chat
    bool Unsaved = false;
    bool HasPaid = false;  // since the last save, which waits for the disk then
    // What PlayerStore has on disk; null when that is not known.
    JsonNode Stored;
    std::string FileChecksum;
    size_t FileLength = 0, LogLength = 0;

    bool IsMadeUp() const { return TokenDigest.empty(); }
    bool HasToken(std::string_view token) const;
    int64_t Time() const { return Progress.GetField("time").Long(); }

    MODEL(ServerPlayer)
};

// As this build reckons it: an earlier one may have stored another with the same state.
int32_t HashOf(const JsonNode& progress);

class OtherBuildException : public Exception {
public:
    OtherBuildException(const Exception& reason, std::string playerId)
        : Exception(reason.Message()), PlayerId(std::move(playerId)) {}
    std::string PlayerId;
};

// One file for each player, replaced whole or not at all, with a checksum and a copy. Beside each lies a log of what
// has changed since, a line for every save, which is folded into the file now and then. File and copy are read together
// with their logs, and the one that knows more counts.
class PlayerStore {
public:
    explicit PlayerStore(std::string folder) : _folder(std::move(folder)) {}

    // None when the device is unknown. What cannot be used is put aside under another name. Fails with an
    // OtherBuildException when the file is sound, but not for this build, and with an InputOutputException when there
    // is nothing but what cannot be read.
    std::shared_ptr<ServerPlayer> Find(const std::string& deviceId) const;
    // Outlasts a kill once it returns, a payment also a power cut; fails otherwise.
    void Save(ServerPlayer& player) const;
    std::vector<std::string> DeviceIds() const;

private:
    std::string PathOf(const std::string& deviceId) const { return _folder + "/" + deviceId + ".json"; }

    std::string _folder;
};

}  // namespace morvik
