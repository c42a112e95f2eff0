/*
 * Settles one titan hunt for the player when the operation is applied: a kill is first reported to
 * the missions, then the shop gives loot for the stored tier. An escaped titan skips the report
 * but not the loot.
 */
#include "rules/social/alliance/titan_result.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(TitanResultPendingOperation) = {
    MEMBER(TitanId, Optional),
    MEMBER(EnemyConfigId),
    MEMBER(Stars),
    MEMBER(MaxHealth),
    MEMBER(MaxArmor, Optional),
    MEMBER(DamageReceived),
    MEMBER(ArmorDamageReceived, Optional),
    MEMBER(TopPlayers),
    MEMBER(PlayerDamage),
    MEMBER(Contribution),
    MEMBER(RewardTier),
    MEMBER(PlayerVisibleRewardTier, Optional),
    MEMBER(KilledAt, Optional),
};

void TitanResultPendingOperation::Apply(GameProgress& state) const {
    const auto* const titan = state.Config->Battle->Enemies.TryGetValue(EnemyConfigId);
    GLH::Assert(titan || Escaped() || state.Config->HouseRules);  // none: new rules have come, and others refuse it
    // Only damage to health decides an escape: 900 of 1000 is one, 1000 is a kill. An unknown
    // titan has no Element to report, so it is skipped too.
    if (titan && !Escaped()) {
        state.Missions->ProcessEvent(TitanKilledMissionEvent((*titan)->Element, EnemyConfigId, Stars, KilledAt));
    }
    // A tier of 3 with a visible tier of 5 counts as reduced loot.
    Rewards = state.Shop->ApplyTitanReward(RewardTier, EnemyConfigId, RandomSeed, IsReducedLoot(), ExtraLootRewarded);
}

}  // namespace morvik
