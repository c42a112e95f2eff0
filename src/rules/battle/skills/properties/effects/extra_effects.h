/*
 * Declares the data and the behaviour of five special properties whose effects come on top of the
 * special's direct ones. Each is a pair: a configuration class holds the numbers, and an instance
 * class reads them through SpecialPropertyOf and acts in Apply. Three of the pairs work on targets
 * set by TargetedPropertyConfiguration; the other two find or replace the list themselves.
 * AddExtraEffectKinds ties the pairs to their SpecialProperty values.
 */
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that add an effect of their own to the special's direct effects.

MORVIK_ENUM(BuffTypeCondition, DebuffAll, BuffAll, All)

// One more direct effect, with its own power and targets.
class AdditionalDirectEffectPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    SpecialEffectType EffectType = SpecialEffectType::None;
    // The type is written with its namespace because the member has the same name and hides it
    // inside the class.
    morvik::TargetType TargetType = morvik::TargetType::All;
    ByLevel BasePowerMultiplierPerMil;
    ByLevel BaseArmorDamageMultiplierPerMil;
    bool UseCustomAnimation = false;
    bool DoExtraArmorDamage = false;  // only chooses the wording
    bool IsDelayed = false;

    bool IsDelayedProperty() const override { return IsDelayed; }

    POLYMORPHIC_MODEL(AdditionalDirectEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Apply leaves the passed targets unused and works out its own from the cast, which is why the
// configuration has a side and a target type.
class AdditionalDirectEffectPropertyInstance : public SpecialPropertyOf<AdditionalDirectEffectPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Fixed damage to the targets that bear an effect of one type; passive ones do not count.
class DamageOnStatusEffectSpecialPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    StatusEffectType StatusEffect = StatusEffectType::None;
    BuffTypeCondition BuffCondition = BuffTypeCondition::DebuffAll;
    ByLevel Damage;

    POLYMORPHIC_MODEL(DamageOnStatusEffectSpecialPropertyConfiguration, TargetedPropertyConfiguration)
};

class DamageOnStatusEffectSpecialPropertyInstance
    : public SpecialPropertyOf<DamageOnStatusEffectSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    bool BearsWantedEffect(const CharacterInstance& target) const;
};

// Takes mana and health from each direct-effect target with a debuff, missed or not.
class DebuffHealthAndChargeStealPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Per mil of the target's current maximum health, not of what it has left.
    ByLevel HealthStealPerMil;
    // Upper limit in health points for one target. The default of 0 stops the theft of health, as
    // the smallest limit wins.
    int32_t HealthStealCap = 0;
    // Written as a positive share; Apply negates it to drain.
    ByLevel ChargeStealPerMil;

    POLYMORPHIC_MODEL(DebuffHealthAndChargeStealPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DebuffHealthAndChargeStealPropertyInstance
    : public SpecialPropertyOf<DebuffHealthAndChargeStealPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    // Gives back the direct-effect targets in place of a filtered list, which keeps those who were
    // missed.
    CharacterList FilterMissesFromTargets(UseSpecialInfo& cast, BattleLogic&, const CharacterList&,
                                          const SpecialActions&) override {
        return cast.DirectEffectTargets;
    }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    // Runs for one target after its mana was drained, and adds the damage record before the heal.
    void StealHealth(CharacterInstance& caster, CharacterInstance& target, BattleLogic& battle,
                     const SpecialActions& actions) const;
};

// An effect that needs a direct-effect target who had armour before the special struck.
class ApplyEffectOnArmorPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // The effect type and target type come from the base class; only the power is set here.
    int32_t PowerMultiplierPerMil = 0;
    int32_t PowerMultiplierPerLevelPerMil = 0;  // counts at level 1 too

    POLYMORPHIC_MODEL(ApplyEffectOnArmorPropertyConfiguration, TargetedPropertyConfiguration)
};

class ApplyEffectOnArmorPropertyInstance : public SpecialPropertyOf<ApplyEffectOnArmorPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    // Serves both Apply and the description, so that they agree on the number.
    int32_t PowerMultiplierPerMil() const;
    // Has to run while the targets still have the armour they began with, as Apply cannot find
    // that out later.
    void ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic& battle, const SpecialActions& actions) override;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    // Holds the answer from before the direct effects; while it is false, Apply does nothing.
    bool _targetHadArmor = false;
};

// Takes armour from its targets for the caster; those who have none get status effects instead.
class ArmorStealPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // The most that one target can lose in one go; it counts only under HouseRules().
    ByLevel ArmorStealAmount;
    // Placed on a target whose armour is already 0 when its turn comes, with or without
    // HouseRules().
    std::vector<StatusEffectDefinition> ArmorlessTargetStatusEffects;

    POLYMORPHIC_MODEL(ArmorStealPropertyConfiguration, TargetedPropertyConfiguration)
};

class ArmorStealPropertyInstance : public SpecialPropertyOf<ArmorStealPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

void AddExtraEffectKinds();

}  // namespace morvik
