#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/state/pending_operation.h"

namespace morvik {

// The event on the hex map is over. The seed draws what the treasure chests hold.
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

void AddHexMapTypes();  // this operation and the two kinds of state

}  // namespace morvik
