#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "net/messages/message.h"
#include "net/messages/operation_response.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"
#include "rules/state/pending_operation.h"

// The player's state on its way to and from the server.

namespace morvik {

// Why the server sends a state.
MORVIK_ENUM(UpdateProgressReason, NotChanged, FastForward, Error, StateConflict, HistoryConflict)

class GetProgressRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(GetProgressRequest, ClientToServerMessage)
};

class UpdateProgressRequest : public ClientToServerMessage {
public:
    int32_t BaseVersion = 0;  // of the last state that both sides agree on
    int32_t BaseHash = 0;
    // All since then, the oldest first. None at all tells that the player is active.
    std::vector<std::shared_ptr<Operation>> Operations;

    std::string ToString() const override;

    POLYMORPHIC_MODEL(UpdateProgressRequest, ClientToServerMessage)
};

class ConflictDetailsRequest : public ClientToServerMessage {
public:
    std::string Id;
    JsonNode Progress;  // the client's own state at the version of the conflict

    POLYMORPHIC_MODEL(ConflictDetailsRequest, ClientToServerMessage)
};

class GetProgressResponse : public ServerToClientMessage {
public:
    int32_t Version = 0;
    std::shared_ptr<GameProgress> Progress;
    int64_t ServerTime = 0;

    std::string ToString() const override;

    POLYMORPHIC_MODEL(GetProgressResponse, ServerToClientMessage)
};

class UpdateProgressOkResponse : public ServerToClientMessage {
public:
    std::vector<std::shared_ptr<OperationResponse>> Results;  // one for each operation of the request, in order

    std::string ToString() const override;

    POLYMORPHIC_MODEL(UpdateProgressOkResponse, ServerToClientMessage)
};

class UpdateProgressConflictResponse : public ServerToClientMessage {
public:
    UpdateProgressReason Reason = UpdateProgressReason::NotChanged;
    int32_t Version = 0;
    std::shared_ptr<GameProgress> Progress;
    int64_t ServerTime = 0;
    std::optional<std::string> ConflictId;
    int32_t ConflictVersion = 0;  // that the refused operation would have reached

    std::string ToString() const override;

    POLYMORPHIC_MODEL(UpdateProgressConflictResponse, ServerToClientMessage)
};

class PendingOperationsNotification : public ServerToClientMessage {
public:
    std::vector<std::shared_ptr<PendingOperation>> Operations;

    std::string ToString() const override;

    POLYMORPHIC_MODEL(PendingOperationsNotification, ServerToClientMessage)
};

class ShowLightweightNotification : public ServerToClientMessage {
public:
    std::string Key;
    std::optional<std::vector<std::string>> Params;

    POLYMORPHIC_MODEL(ShowLightweightNotification, ServerToClientMessage)
};

void AddProgressMessages();

}  // namespace morvik
