/*
 * Declares the properties that shape a special's own hit, from simple increments to flags and a
 * remembered element. Each DamageTermConfiguration holds the tuning data and the formula, while
 * DamageTermInstance supplies the special and its level and forwards both the hit and the
 * description requests. The two flag properties and the adaptive one bypass that pair and have
 * instances of their own. A hit is passed by reference as SpecialDamage, so the terms of one
 * special build on each other's changes.
 */
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// Properties that only change the amount of a special's own damage, healing or armour. They keep nothing between two
// hits, so one instance class serves all: it asks the configuration.
class DamageTermConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Does nothing by default, so that a configuration may supply only a description, as the
    // healing and armour ones below do.
    virtual void ModifyDamage(SpecialDamage&, int32_t /*level*/) const {}
    // Returns an empty DescribedValue for a name that the property does not know. It is pure, so
    // each new term has to decide which names it answers.
    virtual DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const = 0;
};

// Bridges the instance interface to the configuration. It must stay free of state of its own,
// since the same class stands behind many property kinds.
class DamageTermInstance : public SpecialPropertyOf<DamageTermConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override {
        return Configured().Describe(name, Special);
    }
};

class DamageIncreasedByTargetManaPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel TargetManaDamageIncrementPerMil;  // at full mana

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(DamageIncreasedByTargetManaPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Raises damage by a fixed step for each fallen character on the chosen side or sides.
class DamageIncreasedByDeadCharactersPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel DamageIncrementPerDeadCharacterPerMil;
    // Read relative to the attacker, so Enemies means the opponents of whoever strikes.
    SideAffectedType DeadCharactersSideAffected = SideAffectedType::Enemies;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(DamageIncreasedByDeadCharactersPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Rewards a cast that has stripped status effects; the count comes from the cast itself, not from
// this class.
class DamageIncreasedByClearedStatusEffectsPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel DamageIncrementPerClearedStatusEffectPerMil;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(DamageIncreasedByClearedStatusEffectsPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Raises damage once if the target bears a fitting status effect. What fits is decided by the
// first of three sources in order: any buff, any debuff, then the list.
class DamageIncreasedByTargetStatusEffectPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel DamageIncrementPerMil;
    // Read only while both flags below are false; one match is enough.
    std::vector<StatusEffectType> StatusEffects;
    // Takes precedence over ApplyOnAnyDebuff when both are set.
    bool ApplyOnAnyBuff = false;
    bool ApplyOnAnyDebuff = false;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(DamageIncreasedByTargetStatusEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Raises damage once if the living caster bears at least one of the listed effects.
class DamageIncreasedByCasterStatusEffectPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel DamageIncrementPerMil;
    // An empty list means that the increment is never given.
    std::vector<StatusEffectType> StatusEffects;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(DamageIncreasedByCasterStatusEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// ---- by health ----

class IncreasedDamageForHealthyTargetPropertyConfiguration : public DamageTermConfiguration {
public:
    // In thousandths of the target's health; the target must be above this value, not merely at
    // it.
    int32_t MinimumTargetHealthForIncreasedDamagePerMil = 0;
    // A factor in thousandths, so 1000 leaves the damage as it is and the default of 0 would bring
    // the power to nothing.
    int32_t DamageMultiplierPerMil = 0;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(IncreasedDamageForHealthyTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Raises damage against a target whose share of health is strictly below a limit that depends on
// the level.
class IncreasedDamageForLowHealthTargetPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel MaximumTargetHealthForIncreasedDamagePerMil;
    ByLevel DamageIncrementPerMil;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(IncreasedDamageForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Raises damage when the attacker has fewer health points than the target, whatever their maximums
// are.
class IncreasedDamageForLessHealthThanTargetPropertyConfiguration : public DamageTermConfiguration {
public:
    int32_t DamageIncrementPerMil = 0;

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(IncreasedDamageForLessHealthThanTargetPropertyConfiguration,
                      CharacterSpecialPropertyConfiguration)
};

// Holds the limit and the bonus for healing and describes them. It does not override ModifyDamage,
// so it leaves a hit's damage unchanged.
class IncreasedHealForLowHealthTargetPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel MaximumTargetHealthForIncreasedDamagePerMil;
    // A flat amount by level, not a share in thousandths.
    ByLevel HealIncrement;

    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(IncreasedHealForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// The armour counterpart of the healing term: data and description only, with no effect on a hit's
// damage.
class IncreasedArmorForLowHealthTargetPropertyConfiguration : public DamageTermConfiguration {
public:
    ByLevel MaximumTargetHealthForIncreasedArmorPerMil;
    ByLevel ArmorIncrement;

    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(IncreasedArmorForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// ---- the way of the blow ----

class CriticalStrikePropertyConfiguration : public DamageTermConfiguration {
public:
    // Chance in thousandths, rolled anew at each call of ModifyDamage.
    ByLevel CriticalChancePerMil;
    std::vector<StatusEffectDefinition> StatusEffects;  // given with each critical hit

    void ModifyDamage(SpecialDamage& damage, int32_t level) const override;
    DescribedValue Describe(std::string_view name, const CharacterSpecialInstance& special) const override;

    POLYMORPHIC_MODEL(CriticalStrikePropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Only marks the hit; whoever works out the final damage has to read the flag. Setting it twice
// changes nothing.
class DefenseBasedDamagePropertyInstance : public CharacterSpecialPropertyInstance {
public:
    using CharacterSpecialPropertyInstance::CharacterSpecialPropertyInstance;
    void ModifyDamage(SpecialDamage& damage) override { damage.IsDefenseBased = true; }
};

// Works like the defence flag above: it marks the hit and leaves the amounts alone.
class BypassDefensiveBuffsPropertyInstance : public CharacterSpecialPropertyInstance {
public:
    using CharacterSpecialPropertyInstance::CharacterSpecialPropertyInstance;
    void ModifyDamage(SpecialDamage& damage) override { damage.BypassesDefensiveBuffs = true; }
};

// Makes the special strong against the colour that it was last aimed at.
class AdaptiveSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    // Delayed, so the element is stored late in the cast; until then the one from the previous
    // cast still answers.
    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(AdaptiveSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

// Keeps the element between casts, so one instance must live as long as its special for the memory
// to hold.
class AdaptiveSpecialPropertyInstance : public SpecialPropertyOf<AdaptiveSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    // Before the first Apply this compares with None, so no coloured element matches.
    bool IsStrongAgainstElement(ElementType element) const override { return element == CurrentStrongElement; }
    void Apply(UseSpecialInfo& useSpecialInfo, const CharacterList& targets, BattleLogic& battleLogic,
               const SpecialActions& specialActions) override;

    // Written by Apply only when the main target is found.
    ElementType CurrentStrongElement = ElementType::None;
};

// Has to run before specials with these properties are built from their configuration.
void AddDamageTermKinds();

}  // namespace morvik
