/*
 * Carries the invite steps that change a player's progress: trying a code, claiming the reward of
 * either side, and the news that an invitation has succeeded. The first three are operations whose
 * handlers AddInviteOperations registers; the last is a pending operation that applies itself.
 */
#pragma once

#include <string>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class ValidateInviteCodeOperation : public OperationOf<OperationType::ValidateInviteCode> {
public:
    std::string InviteCode;
    bool ManualValidation = false;

    POLYMORPHIC_MODEL(ValidateInviteCodeOperation, Operation)
};

// Names no milestone, because the state picks the lowest one that is due.
class ClaimInviteSenderRewardOperation : public OperationOf<OperationType::ClaimInviteSenderReward> {
    POLYMORPHIC_MODEL(ClaimInviteSenderRewardOperation, Operation)
};

class ClaimInviteReceiverRewardOperation : public OperationOf<OperationType::ClaimInviteReceiverReward> {
    POLYMORPHIC_MODEL(ClaimInviteReceiverRewardOperation, Operation)
};

class InviteSenderSuccessfulInviteResultPendingOperation
    : public PendingOperationOf<PendingOperationType::SuccessfulInviteResult, false> {
public:
    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(InviteSenderSuccessfulInviteResultPendingOperation, PendingOperation)
};

void AddInviteOperations(OperationRules& rules);

}  // namespace morvik
