#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/social/alliance/war_result.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

// A war has ended. The seed draws the loot.
class AllianceWarResultPendingOperation : public PendingOperationOf<PendingOperationType::AllianceWarResult, true> {
public:
    AllianceWarResultPendingOperation() = default;
    AllianceWarResultPendingOperation(std::string id, const AllianceResult& ally, const AllianceResult& enemy,
                                      int32_t unusedAttacks, int32_t rewardSeed);

    int32_t RewardTier = 0;  // from 1
    int32_t EnemyAlliancePoints = 0;
    int32_t AllyAlliancePoints = 0;
    AllianceSummary AllyAlliance;
    AllianceSummary EnemyAlliance;
    WarResultType WarResult = WarResultType::Lose;
    std::optional<PlayerData> TopAllyData;
    int32_t TopAllyAlliancePointsStolen = 0;
    std::optional<PlayerData> TopEnemyData;
    int32_t TopEnemyAlliancePointsStolen = 0;
    int32_t UnusedAttacks = 0;

    mutable std::vector<EntityIdWithAmount> Rewards;  // what applying it gave

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(AllianceWarResultPendingOperation, PendingOperation)
};

// Hopping from alliance to alliance must not fill the titan chest faster: its mission pauses.
class AllianceLeftPendingOperation : public PendingOperationOf<PendingOperationType::AllianceLeft, false> {
public:
    using PendingOperationOf::PendingOperationOf;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(AllianceLeftPendingOperation, PendingOperation)
};

// The player has missed too many wars and is taken out of the next ones.
class TriggerWarOptOutPendingOperation : public PendingOperationOf<PendingOperationType::TriggerWarOptOut, true> {
public:
    using PendingOperationOf::PendingOperationOf;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(TriggerWarOptOutPendingOperation, PendingOperation)
};

void AddAllianceTypes();  // these, the titan's result and the two kinds of war state

}  // namespace morvik
