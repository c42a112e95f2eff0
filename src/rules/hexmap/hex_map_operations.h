#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

// Moves and chests change only the alliance's map (rules/state/root_operations.h); battles are the battling state's.

namespace morvik {

class OperationRules;

// The welcome to the event that began then has been shown.
class MarkLastHexMapWelcomeMessageOperation : public OperationOf<OperationType::MarkLastHexMapWelcomeMessage> {
public:
    int64_t HexMapStartTime = 0;

    POLYMORPHIC_MODEL(MarkLastHexMapWelcomeMessageOperation, Operation)
};

// The event is over. The seed draws what the treasure chests hold.
class HexMapRewardsPendingOperation : public PendingOperationOf<PendingOperationType::HexMapRewards, true> {
public:
    using PendingOperationOf::PendingOperationOf;

    int32_t Difficulty = 0;
    int32_t AlliancePoints = 0;
    int32_t AllianceRank = 0;
    int32_t IslandExploredPerMil = 0;
    int32_t TreasureChestsCollected = 0;
    std::string EventId;

    // What applying it gave, for the results screen.
    mutable std::vector<EntityIdWithAmount> RankRewards;
    mutable std::vector<EntityIdWithAmount> ChestRewards;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(HexMapRewardsPendingOperation, PendingOperation)
};

void AddHexMapOperations(OperationRules& rules);  // and the two kinds of the map's state

}  // namespace morvik
