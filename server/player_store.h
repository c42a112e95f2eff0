#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "core/json/json_node.h"
#include "core/json/model.h"
#include "net/messages/operation_response.h"
#include "state/rules/game_progress.h"
#include "state/rules/pending_operation.h"

namespace morvik {

// An operation that was applied, as it came, and what was answered: a client that lost the answer sends it again.
class AppliedOperation {
public:
    JsonNode Operation;
    std::shared_ptr<OperationResponse> Response;

    MODEL(AppliedOperation)
};

class ServerPlayer {
public:
    std::string DeviceId;
    std::string AuthToken;
    std::string PlayerId;
    int32_t Version = 0;  // of Progress
    int32_t Hash = 0;
    std::shared_ptr<GameProgress> Progress;
    std::vector<AppliedOperation> Recent;  // the last ones, up to Version
    std::vector<std::shared_ptr<PendingOperation>> PendingOperations;
    int64_t NextPendingId = 1;

    MODEL(ServerPlayer)
};

// One file for each player, replaced whole or not at all.
class PlayerStore {
public:
    explicit PlayerStore(std::string folder) : _folder(std::move(folder)) {}

    std::shared_ptr<ServerPlayer> Create();
    std::shared_ptr<ServerPlayer> Find(const std::string& deviceId);  // none when it is unknown or its file is damaged
    void Save(const ServerPlayer& player);                            // on disk when it returns; fails otherwise
    std::vector<std::string> DeviceIds() const;

private:
    std::string _folder;
};

}  // namespace morvik
