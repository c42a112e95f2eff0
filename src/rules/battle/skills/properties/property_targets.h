#pragma once

#include <cstdint>

#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// The base of the kinds whose targets the cast collects around its main target, and filters by misses.
class TargetedPropertyConfiguration : public CharacterSpecialPropertyConfiguration, public ISpecialPropertyWithTargets {
public:
    SpecialEffectType EffectType = SpecialEffectType::None;
    morvik::TargetType TargetType = morvik::TargetType::All;
    SideAffectedType SideAffected = SideAffectedType::Enemies;

    SpecialEffectType GetEffectType() const override { return EffectType; }
    morvik::TargetType GetTargetType() const override { return TargetType; }
    SideAffectedType GetSideAffected() const override { return SideAffected; }

    POLYMORPHIC_MODEL(TargetedPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// For the kinds that find their targets themselves: the caster on his own side, else the cast's main target.
struct PropertyCentre {
    PropertyCentre(const UseSpecialInfo& cast, SideAffectedType configuredSide);

    CharacterInstance& Caster;
    SideAffectedType Side;  // of the battle
    int32_t Index;

    bool IsEnemy() const { return Side == SideAffectedType::Enemies; }
    CharacterList Targets(BattleLogic& battle, TargetType targetType, SpecialEffectType effectType) const;
};

}  // namespace morvik
