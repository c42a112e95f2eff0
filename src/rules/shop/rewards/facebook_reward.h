#pragma once

#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

// The gems for connecting the account; a player gets them once.
class FacebookRewardPendingOperation : public PendingOperationOf<PendingOperationType::FacebookReward, true> {
public:
    using PendingOperationOf::PendingOperationOf;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(FacebookRewardPendingOperation, PendingOperation)
};

}  // namespace morvik
