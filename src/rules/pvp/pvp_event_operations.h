/*
 * Declares what a player can do in a tournament, registering with a defense team and continuing,
 * and the pending operation that pays out its rewards.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/events/event_scoring.h"
#include "rules/model/teams/team_definition.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class RegisterToPvpEventOperation : public OperationOf<OperationType::RegisterToPvpEvent> {
public:
    TeamDefinition Team;  // it defends from now on

    POLYMORPHIC_MODEL(RegisterToPvpEventOperation, Operation)
};

class ContinuePvpEventOperation : public OperationOf<OperationType::ContinuePvpEvent> {
    POLYMORPHIC_MODEL(ContinuePvpEventOperation, Operation)
};

class ApplyPvpEventRewardsPendingOperation : public PendingOperationOf<PendingOperationType::PvpEventRewards, true> {
public:
    // Compared with the registered start, to tell whether these rewards belong to the tournament
    // the player is registered for.
    int64_t EventStartTime = 0;
    Ranking Rank;
    int32_t LootTier = 0;
    // Mutable because Apply is const; it is a result for the caller and not one of the model's
    // members.
    mutable std::vector<EntityIdWithAmount> RewardsReceived;  // filled by applying it

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyPvpEventRewardsPendingOperation, PendingOperation)
};

void AddPvpEventOperations(OperationRules& rules);

}  // namespace morvik
