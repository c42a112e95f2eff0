#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

// A titan that the player has fought was killed or has escaped. The seed draws the loot.
class TitanResultPendingOperation : public PendingOperationOf<PendingOperationType::TitanResult, true> {
public:
    using PendingOperationOf::PendingOperationOf;

    std::optional<std::string> TitanId;
    std::string EnemyConfigId;
    int32_t Stars = 0;
    int32_t MaxHealth = 0;
    int32_t MaxArmor = 0;
    int32_t DamageReceived = 0;
    int32_t ArmorDamageReceived = 0;
    std::vector<DamageByPlayerId> TopPlayers;
    int32_t PlayerDamage = 0;
    int32_t Contribution = 0;
    int32_t RewardTier = 0;               // from 1
    int32_t PlayerVisibleRewardTier = 0;  // that the player would have earned without a limit
    int64_t KilledAt = 0;

    // What applying it gave, for the results screen.
    mutable std::vector<EntityIdWithAmount> Rewards;
    mutable bool ExtraLootRewarded = false;

    bool Escaped() const { return DamageReceived < MaxHealth; }
    bool IsReducedLoot() const { return RewardTier < PlayerVisibleRewardTier; }

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(TitanResultPendingOperation, PendingOperation)
};

}  // namespace morvik
