/*
 * Declares five special properties that depend on health, each as a configuration class with the
 * numbers and an instance class that acts on them in Apply. Three take their targets from
 * TargetedPropertyConfiguration, one goes back to the direct-effect targets, and one searches the
 * battle for its own. Fields ending in PerMil are shares of 1000, and ByLevel fields are read
 * through AtLevel. AddHealthEffectKinds ties the pairs to their SpecialProperty values.
 */
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that choose or measure by their targets' health.

// Takes a share of the health that each target has left.
class CurrentHealthBasedDamageSpecialPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    ByLevel CurrentHealthDamageMultiplierPerMil;

    POLYMORPHIC_MODEL(CurrentHealthBasedDamageSpecialPropertyConfiguration, TargetedPropertyConfiguration)
};

class CurrentHealthBasedDamageSpecialPropertyInstance
    : public SpecialPropertyOf<CurrentHealthBasedDamageSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// One more heal for the most wounded direct-effect target, missed or not.
class IncreasedHealForLowestHealthTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Health points added by this extra heal, not a share.
    ByLevel HealIncrement;
    // False compares health points, true compares health per mil; the two can name different
    // targets.
    bool ShouldCompareByHealthRatio = false;

    POLYMORPHIC_MODEL(IncreasedHealForLowestHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class IncreasedHealForLowestHealthTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedHealForLowestHealthTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    // Hands on the direct-effect targets unfiltered, so a missed one can still be chosen for the
    // heal.
    CharacterList FilterMissesFromTargets(UseSpecialInfo& cast, BattleLogic&, const CharacterList&,
                                          const SpecialActions&) override {
        return cast.DirectEffectTargets;
    }
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// An effect around the character with the most health, who becomes the cast's main target.
class TargetSelectedByCurrentHealthSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Also narrows who can be chosen, since the search for candidates asks for it.
    SpecialEffectType EffectType = SpecialEffectType::None;
    morvik::TargetType TypeOfTarget = morvik::TargetType::All;
    // Apply passes this through ActualSideAffected with the caster, so the side searched may be
    // another.
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    ByLevel PowerMultiplierPerMil;
    bool SelectHighestHealthTarget = false;  // only chooses the wording
    // Placed with the chosen character as main target, after the effect itself.
    std::vector<StatusEffectDefinition> StatusEffects;

    POLYMORPHIC_MODEL(TargetSelectedByCurrentHealthSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Apply does not use the targets it is given; it makes its own choice and writes the index into
// the cast.
class TargetSelectedByCurrentHealthSpecialPropertyInstance
    : public SpecialPropertyOf<TargetSelectedByCurrentHealthSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    // True only if this property deals damage and the special has no main effect.
    bool ShouldByPassReflectCheck() const;
};

// Heals each target by a share of his maximum health.
class MaxHealthBasedHealPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // Does not grow with level, unlike the other amounts in these configurations.
    int32_t PowerPerMil = 0;

    POLYMORPHIC_MODEL(MaxHealthBasedHealPropertyConfiguration, TargetedPropertyConfiguration)
};

class MaxHealthBasedHealPropertyInstance : public SpecialPropertyOf<MaxHealthBasedHealPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Lowers each target's maximum health for the rest of the battle.
class ReduceMaxHealthSpecialPropertyConfiguration : public TargetedPropertyConfiguration {
public:
    // Health points, not per mil.
    ByLevel Reduction;
    // Limits how far the maximum can fall. It follows the level like Reduction, so a change to one
    // should be weighed against the other.
    ByLevel MinimumMaxHealthMultiplierPerMil;

    POLYMORPHIC_MODEL(ReduceMaxHealthSpecialPropertyConfiguration, TargetedPropertyConfiguration)
};

class ReduceMaxHealthSpecialPropertyInstance : public SpecialPropertyOf<ReduceMaxHealthSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Covers the five pairs above; another pair needs its own AddKind call there.
void AddHealthEffectKinds();

}  // namespace morvik
