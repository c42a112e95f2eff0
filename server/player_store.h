#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/json_node.h"
#include "core/json/model.h"
#include "net/messages/operation_response.h"
#include "rules/state/pending_operation.h"

namespace morvik {

// An operation that was applied, as it came, and what was answered: a client that lost the answer sends it again.
class AppliedOperation {
public:
    JsonNode Operation;
    std::shared_ptr<OperationResponse> Response;

    MODEL(AppliedOperation)
};

// What the server keeps of one player. A copy costs little.
class ServerPlayer {
public:
    std::string DeviceId;
    std::string TokenDigest;
    std::string PlayerId;
    int32_t Version = 0;  // of Progress
    int32_t Hash = 0;
    JsonNode Progress;                     // the whole state, as it travels
    std::vector<AppliedOperation> Recent;  // the last ones, up to Version
    std::vector<std::shared_ptr<PendingOperation>> PendingOperations;
    int64_t NextPendingId = 1;

    int64_t Time() const { return Progress.GetField("time").Long(); }

    MODEL(ServerPlayer)
};

// One file for each player, replaced whole or not at all.
class PlayerStore {
public:
    explicit PlayerStore(std::string folder) : _folder(std::move(folder)) {}

    // None when the device is unknown. A damaged file is put aside under another name, and its player is unknown.
    std::shared_ptr<ServerPlayer> Find(const std::string& deviceId) const;
    void Save(const ServerPlayer& player) const;  // outlasts a kill once it returns; fails otherwise
    std::vector<std::string> DeviceIds() const;

private:
    std::string PathOf(const std::string& deviceId) const { return _folder + "/" + deviceId + ".json"; }

    std::string _folder;
};

}  // namespace morvik
