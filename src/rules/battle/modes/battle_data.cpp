/*
 * Ties a stored battle to its running logic. The logic is built by the mode's InitLogic, then
 * either left at the start or brought forward by replaying BattleActions in order. PerformAction
 * extends that same list, so record and logic stay in step.
 */
#include "rules/battle/modes/battle_data.h"

#include <utility>

#include "rules/battle/board/battle_logic.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(BattleData) = {
    MEMBER(Random, IgnoreInHash),
    MEMBER(OwnTeam),
    MEMBER(FreeHeroSlots),
    MEMBER(FreeWeaponSlots),
    MEMBER(StartTimeSeconds, IgnoreInHash),
    MEMBER(BuildVersion),
    MEMBER(BattleConfigId, Optional),
    MEMBER(LevelProperties, Optional),
    MEMBER(LevelPropertyEffectLevel, Optional),
    MEMBER(BattleActions),
    TYPE_TAG(BattleType),
};

// Leaves the free slots and the effect level at 0, to be set afterwards.
BattleData::BattleData(const DeterministicRandom& random, TeamData ownTeam,
                       std::optional<std::vector<std::string>> levelProperties, int64_t startTimeSeconds,
                       std::string buildVersion, int32_t battleConfigId)
    : Random(random),
      OwnTeam(std::move(ownTeam)),
      StartTimeSeconds(startTimeSeconds),
      BuildVersion(std::move(buildVersion)),
      BattleConfigId(battleConfigId),
      LevelProperties(std::move(levelProperties)) {}

void BattleData::InitLogicIfNeeded(const std::shared_ptr<const LogicConfiguration>& config) {
    if (!Initialized()) InitLogic(config);
}

void BattleData::ReplayIfNeeded(const std::shared_ptr<const LogicConfiguration>& config) {
    if (Initialized()) return;
    InitLogic(config);
    // Logic is emptied during the replay and set again only after the last action. Should an
    // action throw, Initialized() still says false and no half-played logic is left behind.
    std::shared_ptr<BattleLogic> logic = std::move(Logic);
    for (const auto& action : BattleActions) Present(logic).ReplayAction(Present(action));
    Logic = std::move(logic);
}

void BattleData::PerformAction(const std::shared_ptr<BattleAction>& action) {
    // Only accepted actions are kept, as a replay runs through the whole list.
    if (Present(Logic).PerformAction(Present(action)) == BattleActionResultCode::Ok) BattleActions.push_back(action);
}

int32_t BattleData::AutoMovesCount() const {
    return GLH::Count(BattleActions, [](const auto& action) { return Present(action).AutoMove; });
}

}  // namespace morvik
