/*
 * Works out the side and the index around which a property that finds its own targets searches,
 * then collects them.
 */
#include "rules/battle/skills/properties/property_targets.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"

namespace morvik {

MODEL_MEMBERS(TargetedPropertyConfiguration) = {MEMBER(EffectType), MEMBER(TargetType), MEMBER(SideAffected)};

// Caster is declared first, so it is ready when Side and Index read it. Both and Board centre on
// the main target, as Enemies does.
PropertyCentre::PropertyCentre(const UseSpecialInfo& cast, SideAffectedType configuredSide)
    : Caster(Present(cast.Caster)),
      Side(BattleLogic::ActualSideAffected(Caster, configuredSide)),
      Index(configuredSide == SideAffectedType::Heroes ? Caster.Index : cast.MainTargetIndex) {}

CharacterList PropertyCentre::Targets(BattleLogic& battle, TargetType targetType, SpecialEffectType effectType) const {
    return battle.GetTargets(targetType, IsEnemy(), Index, Side, effectType, &Caster);
}

}  // namespace morvik
