/*
 * Carries out what alliance life leaves pending for a player: each operation holds its own data
 * and, when applied, changes the GameProgress it is given. A finished war feeds the missions and
 * draws loot from the shop, leaving an alliance starts a mission cooldown, and an opt-out becomes
 * a change of war participation. AddAllianceTypes adds the concrete types to the families of their
 * base classes.
 */
#include "rules/social/alliance/alliance_operations.h"

#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/alliance/titan_result.h"
#include "rules/social/alliance/war_persisted_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"

namespace morvik {

MODEL_MEMBERS(AllianceWarResultPendingOperation) = {
    MEMBER(RewardTier),
    MEMBER(EnemyAlliancePoints),
    MEMBER(AllyAlliancePoints),
    MEMBER(AllyAlliance),
    MEMBER(EnemyAlliance),
    MEMBER(WarResult),
    MEMBER(TopAllyData, Optional),
    MEMBER(TopAllyAlliancePointsStolen, Optional),
    MEMBER(TopEnemyData, Optional),
    MEMBER(TopEnemyAlliancePointsStolen, Optional),
    MEMBER(UnusedAttacks, Optional),
};
MODEL_MEMBERS(AllianceLeftPendingOperation) = {};
MODEL_MEMBERS(TriggerWarOptOutPendingOperation) = {};

void AddAllianceTypes() {
    ModelFamilyOf<PendingOperation>()
        .Add<TitanResultPendingOperation>()
        .Add<AllianceWarResultPendingOperation>()
        .Add<AllianceLeftPendingOperation>()
        .Add<TriggerWarOptOutPendingOperation>();
    ModelFamilyOf<AllianceWarState>().Add<AllianceWarClientState>().Add<AllianceWarPersistedState>();
}

// The ally is the player's own side: tier and outcome come from it, while of the enemy only the
// points, the summary and the top player are kept.
AllianceWarResultPendingOperation::AllianceWarResultPendingOperation(std::string id, const AllianceResult& ally,
                                                                     const AllianceResult& enemy, int32_t unusedAttacks,
                                                                     int32_t rewardSeed)
    : PendingOperationOf(std::move(id)),
      RewardTier(ally.RewardTier),
      EnemyAlliancePoints(enemy.AlliancePoints),
      AllyAlliancePoints(ally.AlliancePoints),
      AllyAlliance(ally.AllianceSummary),
      EnemyAlliance(enemy.AllianceSummary),
      WarResult(ally.Result),
      TopAllyData(ally.TopPlayer),
      TopAllyAlliancePointsStolen(ally.TopPlayerAlliancePointsStolen),
      TopEnemyData(enemy.TopPlayer),
      TopEnemyAlliancePointsStolen(enemy.TopPlayerAlliancePointsStolen),
      UnusedAttacks(unusedAttacks) {
    // The seed is inherited, and an initializer list cannot name a base's member.
    RandomSeed = rewardSeed;
}

void AllianceWarResultPendingOperation::Apply(GameProgress& state) const {
    // There was nobody to attack: the missions count the attacks all the same.
    if (WarResult == WarResultType::WinByDefault) {
        // With 3 unused attacks the missions get three events; with 0 the loop does nothing.
        for (int32_t i = 0; i < UnusedAttacks; i++)
            state.Missions->ProcessEvent(AllianceWarBattleEnteredMissionEvent());
    }
    // Apply is const, so the loot goes into a mutable field. The draw uses the stored seed, not a
    // fresh one.
    Rewards = state.Shop->ApplyAllianceWarReward(RewardTier, RandomSeed);
}

void AllianceLeftPendingOperation::Apply(GameProgress& state) const {
    state.Missions->ApplyWantedTitanAllianceHoppingCooldown();
}

void TriggerWarOptOutPendingOperation::Apply(GameProgress& state) const {
    UpdateWarParticipationOperation optOut;
    optOut.WarsEnabled = false;
    state.UpdateWarParticipation(optOut);
}

}  // namespace morvik
