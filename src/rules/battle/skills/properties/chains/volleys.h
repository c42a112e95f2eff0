/*
 * Declares two special properties that act through Apply, each split into a configuration with the
 * tuning values and an instance that carries them out. The instances declare no fields of their
 * own, so whatever changes during a cast has to travel through the parameters: the cast, the
 * battle, the target lists and the collected actions. Values that depend on the special's level
 * are held as ByLevel, the others as plain numbers and flags.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that make a series of attacks of their own.

// Random hits, each of which may revive a fallen ally instead.
class ChainReviveWithSecondaryEffectPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t MaxHits = 0;
    // In thousandths, so 250 is a chance of one in four.
    int32_t ReviveChancePerMil = 0;
    ByLevel HealthReturnedPerMil;
    ByLevel SecondaryEffectPowerMultiplierPerMil;
    SpecialEffectType SecondaryEffectType = SpecialEffectType::None;
    morvik::TargetType SecondaryEffectTargetType = morvik::TargetType::All;
    SideAffectedType SecondaryEffectSideAffected = SideAffectedType::Enemies;

    POLYMORPHIC_MODEL(ChainReviveWithSecondaryEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class ChainReviveWithSecondaryEffectPropertyInstance
    : public SpecialPropertyOf<ChainReviveWithSecondaryEffectPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// The caster attacks, and then each of the property's targets, who stand around him, attacks a random opponent.
class CustomSupportAttackPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    ByLevel DamageMultiplierPerMil;
    BuffRemovalType BuffToRemove = BuffRemovalType::None;  // from each one attacked
    bool IsDelayed = false;
    bool IsCasterAttackRandom = false;

    // Whether the property is delayed is a matter of data here, and two configurations of this
    // kind may answer differently.
    bool IsDelayedProperty() const override { return IsDelayed; }

    POLYMORPHIC_MODEL(CustomSupportAttackPropertyConfiguration, TargetedPropertyConfiguration)
};

class CustomSupportAttackPropertyInstance : public SpecialPropertyOf<CustomSupportAttackPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    CharacterList GetCustomSupportAttackTargets(const UseSpecialInfo& cast, const BattleLogic& battle) const;
    CharacterInstance* GetCustomSupportAttackMainTarget(const UseSpecialInfo& cast, BattleLogic& battle) const;
    // The list of possible targets comes by mutable reference, so a change made during one attack
    // is seen by the caller and by later attacks that get the same list.
    void ApplyAttack(UseSpecialInfo& cast, BattleLogic& battle, CharacterInstance& attacker, CharacterInstance& target,
                     bool isMainTarget, CharacterList& possibleTargets, const SpecialActions& actions) const;
};

void AddVolleyKinds();

}  // namespace morvik
