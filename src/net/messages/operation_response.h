#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "core/random/deterministic_random.h"
#include "rules/social/invites/virality_state.h"

namespace morvik {

class OpponentData;
class WarOpponent;

// The server's answer to one operation of an update.
class OperationResponse {
public:
    virtual ~OperationResponse() = default;
    std::string Id() const { return ActualModel().TypeName(); }
    std::string ToString() const { return Id(); }

    POLYMORPHIC_MODEL(OperationResponse)
};

// All that most operations get.
class AckResponse : public OperationResponse {
public:
    static const std::shared_ptr<AckResponse>& Ack();

    POLYMORPHIC_MODEL(AckResponse, OperationResponse)
};

// The generator that the battle goes on with.
class StartBattleResponse : public OperationResponse {
public:
    DeterministicRandom Random;

    POLYMORPHIC_MODEL(StartBattleResponse, OperationResponse)
};

MORVIK_ENUM(OpponentStatus, Ok, VersionMismatch, OpponentOnline, RaidShieldActive, Error)

class OpponentDataResponse : public OperationResponse {
public:
    std::shared_ptr<OpponentData> Data;  // none when nobody was found; the status tells why
    OpponentStatus Status = OpponentStatus::Ok;

    POLYMORPHIC_MODEL(OpponentDataResponse, OperationResponse)
};

class WarOpponentResponse : public OperationResponse {
public:
    std::shared_ptr<WarOpponent> Opponent;  // none when he cannot be attacked now

    POLYMORPHIC_MODEL(WarOpponentResponse, OperationResponse)
};

class HexMapActionResponse : public OperationResponse {
public:
    std::optional<std::string> Error;

    POLYMORPHIC_MODEL(HexMapActionResponse, OperationResponse)
};

class ValidateInviteResponse : public OperationResponse {
public:
    std::string InviteSenderId;  // empty for a wrong code
    InviteValidationState ValidationState = InviteValidationState::NotAttempted;

    POLYMORPHIC_MODEL(ValidateInviteResponse, OperationResponse)
};

void AddOperationResponses();

}  // namespace morvik
