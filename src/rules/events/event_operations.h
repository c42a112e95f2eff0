/*
 * Declares the operation that starts challenge events and the two pending operations that carry an
 * event's final results, one with results by difficulty and one with an alliance's score, ranks
 * and rewards. Each pending one holds its results as data, and its Apply() takes the GameProgress
 * to work on.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/events/events_state.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class StartChallengeEventsOperation : public OperationOf<OperationType::StartChallengeEvents> {
public:
    bool IsInAlliance = false;  // neither travels
    EventsState::Definitions StartedEvents;

    POLYMORPHIC_MODEL(StartChallengeEventsOperation, Operation)
};

class ApplyEventFinalResultsPendingOperation
    : public PendingOperationOf<PendingOperationType::ApplyEventFinalResults, true> {
public:
    std::string EventId;
    // Needed beside the id, which the occurrences of one event share.
    int64_t EventStartTime = 0;
    EventResults DifficultyToResult;

    // Const, so the operation's own fields stay as they are while the state may change.
    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyEventFinalResultsPendingOperation, PendingOperation)
};

class ApplyAllianceEventFinalResultsPendingOperation
    : public PendingOperationOf<PendingOperationType::ApplyAllianceEventFinalResults, true> {
public:
    std::string EventId;
    int64_t EventStartTime = 0;
    int32_t AllianceScore = 0;
    int32_t AllianceRank = 0;
    int32_t GlobalRank = 0;
    int32_t PersonalScore = 0;
    std::vector<EntityIdWithAmount> PlayerRankRewards;
    std::vector<EntityIdWithAmount> AllianceRankRewards;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyAllianceEventFinalResultsPendingOperation, PendingOperation)
};

void AddEventOperations(OperationRules& rules);

}  // namespace morvik
