#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that carry one number, which the rules read while the effect is there. A multiplier of 1000 changes
// nothing; an increment is added to a chance per mil.

// ---- attack ----

class AttackModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(AttackModifierStatusConfiguration, StatusEffectConfiguration)
};

class AttackModifierStatusInstance : public StatusEffectOf<AttackModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t AttackMultiplierPerMil() const {
        return AtLevel(Config().AttackMultiplierPerMil, Config().AttackMultiplierIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(AttackMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Its level counts the revenge attacks made so far.
class WarAttackModifierStatusInstance
    : public StatusEffectOf<AttackModifierStatusConfiguration, AttackModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class NormalAttackModifierStatusConfiguration : public AttackModifierStatusConfiguration {
public:
    int32_t MaxAttackMultiplierPerMil = 0;  // caps all increases of a normal attack together

    POLYMORPHIC_MODEL(NormalAttackModifierStatusConfiguration, AttackModifierStatusConfiguration)
};

class NormalAttackModifierStatusInstance
    : public StatusEffectOf<NormalAttackModifierStatusConfiguration, AttackModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t MaxAttackMultiplierPerMil() const { return Config().MaxAttackMultiplierPerMil; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Both values are whole points.
class FixedAttackModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t BaseAttackIncrement = 0;
    int32_t AttackIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(FixedAttackModifierStatusConfiguration, StatusEffectConfiguration)
};

class FixedAttackModifierStatusInstance : public StatusEffectOf<FixedAttackModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AttackIncrement() const {
        return AtLevel(Config().BaseAttackIncrement, Config().AttackIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return std::abs(AttackIncrement()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Against the colour that the bearer's is strong against.
class OpposingElementAttackModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(OpposingElementAttackModifierStatusConfiguration, StatusEffectConfiguration)
};

class OpposingElementAttackModifierStatusInstance
    : public StatusEffectOf<OpposingElementAttackModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AttackMultiplierPerMil() const {
        return AtLevel(Config().AttackMultiplierPerMil, Config().AttackMultiplierPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(AttackMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Against targets of one colour.
class ElementalAttackModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierIncrementPerLevelPerMil = 0;

    static StatusEffectType ElementToStatusEffectType(ElementType element);  // None for what is no colour
    ElementType Element() const;

    POLYMORPHIC_MODEL(ElementalAttackModifierStatusConfiguration, StatusEffectConfiguration)
};

class ElementAttackStatusInstance : public StatusEffectOf<ElementalAttackModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AttackMultiplierPerMil() const {
        return AtLevel(Config().AttackMultiplierPerMil, Config().AttackMultiplierIncrementPerLevelPerMil);
    }
    ElementType Element() const { return Config().Element(); }
    int32_t Strength() const override { return StrengthOfMultiplier(AttackMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// ---- defence ----

// Also the type TalentDefenseModifier, which no rule reads.
class DefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DefenseMultiplierPerMil = 0;
    int32_t DefenseMultiplierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(DefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class DefenseModifierStatusInstance : public StatusEffectOf<DefenseModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t DefenseMultiplierPerMil() const {
        return AtLevel(Config().DefenseMultiplierPerMil, Config().DefenseMultiplierPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(DefenseMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Both values are whole points.
class FixedDefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t BaseDefenseIncrement = 0;
    int32_t DefenseIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(FixedDefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class FixedDefenseModifierStatusInstance : public StatusEffectOf<FixedDefenseModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DefenseIncrement() const {
        return AtLevel(Config().BaseDefenseIncrement, Config().DefenseIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return std::abs(DefenseIncrement()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class SpecialSkillDefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DefenseMultiplierPerMil = 0;
    int32_t DefenseMultiplierIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(SpecialSkillDefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class SpecialSkillDefenseStatusInstance : public StatusEffectOf<SpecialSkillDefenseModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t DefenseMultiplierPerMil() const {
        return AtLevel(Config().DefenseMultiplierPerMil, Config().DefenseMultiplierIncrementPerLevelPerMil);
    }
    bool PassiveVisible() const override { return true; }
    int32_t Strength() const override { return StrengthOfMultiplier(DefenseMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Against the colour that the bearer's is weak against.
class WeakElementDefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DefenseModifierPerMil = 0;
    int32_t DefenseModifierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(WeakElementDefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class WeakElementDefenseModifierStatusInstance : public StatusEffectOf<WeakElementDefenseModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DefenseMultiplierPerMil() const {
        return AtLevel(Config().DefenseModifierPerMil, Config().DefenseModifierPerLevelPerMil);
    }
    bool PassiveVisible() const override { return true; }
    int32_t Strength() const override { return StrengthOfMultiplier(DefenseMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Against attacks of one colour.
class ElementalDefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DefenseMultiplierPerMil = 0;
    int32_t DefenseMultiplierIncrementPerLevelPerMil = 0;

    static StatusEffectType ElementToStatusEffectType(ElementType element);  // None for what is no colour
    ElementType Element() const;

    POLYMORPHIC_MODEL(ElementalDefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class ElementDefenseStatusInstance : public StatusEffectOf<ElementalDefenseModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DefenseMultiplierPerMil() const {
        return AtLevel(Config().DefenseMultiplierPerMil, Config().DefenseMultiplierIncrementPerLevelPerMil);
    }
    ElementType Element() const { return Config().Element(); }
    int32_t Strength() const override { return StrengthOfMultiplier(DefenseMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Raises what the bearer's weapon gives.
class WeaponStatsModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierIncrementPerMil = 0;
    int32_t DefenseMultiplierIncrementPerMil = 0;

    POLYMORPHIC_MODEL(WeaponStatsModifierStatusConfiguration, StatusEffectConfiguration)
};

class WeaponStatsModifierStatusInstance : public StatusEffectOf<WeaponStatsModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AttackMultiplierIncrementPerMil() const { return Config().AttackMultiplierIncrementPerMil; }
    int32_t DefenseMultiplierIncrementPerMil() const { return Config().DefenseMultiplierIncrementPerMil; }
    bool PassiveVisible() const override { return true; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// ---- chances ----

class AccuracyModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AccuracyIncrementPerMil = 0;
    int32_t AccuracyIncrementPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(AccuracyModifierStatusConfiguration, StatusEffectConfiguration)
};

class AccuracyModifierStatusInstance : public StatusEffectOf<AccuracyModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t AccuracyIncrementPerMil() const {
        return AtLevel(Config().AccuracyIncrementPerMil, Config().AccuracyIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return std::abs(AccuracyIncrementPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class DodgeModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DodgeModifierPerMil = 0;
    int32_t DodgeModifierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(DodgeModifierStatusConfiguration, StatusEffectConfiguration)
};

class DodgeModifierStatusInstance : public StatusEffectOf<DodgeModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DodgeModifierPerMil() const {
        return AtLevel(Config().DodgeModifierPerMil, Config().DodgeModifierPerLevelPerMil);
    }
    int32_t Strength() const override { return std::abs(DodgeModifierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class CriticalChanceModifierStatusEffectConfiguration : public StatusEffectConfiguration {
public:
    int32_t CritIncrementPerMil = 0;
    int32_t IncrementPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(CriticalChanceModifierStatusEffectConfiguration, StatusEffectConfiguration)
};

class CriticalChanceModifierStatusEffectInstance
    : public StatusEffectOf<CriticalChanceModifierStatusEffectConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t CritIncrementPerMil() const {
        return AtLevel(Config().CritIncrementPerMil, Config().IncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return std::abs(CritIncrementPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// ---- mana, healing and armour gained ----

class ManaGenerationModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaGenerationMultiplierPerMil = 0;
    int32_t ManaGenerationMultiplierIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(ManaGenerationModifierStatusConfiguration, StatusEffectConfiguration)
};

class ManaGenerationModifierStatusInstance : public StatusEffectOf<ManaGenerationModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t ManaGenerationMultiplierPerMil() const {
        return AtLevel(Config().ManaGenerationMultiplierPerMil,
                       Config().ManaGenerationMultiplierIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(ManaGenerationMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class HealingReceivedModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t HealMultiplierPerMil = 0;
    int32_t HealMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(HealingReceivedModifierStatusConfiguration, StatusEffectConfiguration)
};

class HealingReceivedModifierStatusInstance : public StatusEffectOf<HealingReceivedModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    virtual int32_t HealMultiplierPerMil() const {
        return AtLevel(Config().HealMultiplierPerMil, Config().HealMultiplierPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(HealMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ArmorReceivedModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ArmorReceivedMultiplierPerMil = 0;
    int32_t ArmorReceivedMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(ArmorReceivedModifierStatusConfiguration, StatusEffectConfiguration)
};

class ArmorReceivedModifierStatusInstance : public StatusEffectOf<ArmorReceivedModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t ArmorReceivedMultiplierPerMil() const {
        return AtLevel(Config().ArmorReceivedMultiplierPerMil, Config().ArmorReceivedMultiplierPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(ArmorReceivedMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// ---- damage ----

// Of the bearer's specials.
class SpecialSkillDamageModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageMultiplierPerMil = 0;
    int32_t DamageMultiplierIncrementPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(SpecialSkillDamageModifierStatusConfiguration, StatusEffectConfiguration)
};

class SpecialSkillDamageStatusInstance : public StatusEffectOf<SpecialSkillDamageModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierIncrementPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(DamageMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Three types, of which a blow meets one: for critical hits, for normal attacks, and for the colour that is strong
// against the bearer's.
class DamageReceivedModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageMultiplierPerMil = 0;
    int32_t DamageMultiplierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(DamageReceivedModifierStatusConfiguration, StatusEffectConfiguration)
};

class DamageReceivedModifierStatusInstance : public StatusEffectOf<DamageReceivedModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierPerLevelPerMil);
    }
    int32_t Strength() const override { return StrengthOfMultiplier(DamageMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

using CriticalDamageReceivedModifierStatusInstance = DamageReceivedModifierStatusInstance;
using OpposingElementDamageModifierStatusInstance = DamageReceivedModifierStatusInstance;

class StatusDamageReceivedModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageMultiplierPerMil = 0;
    int32_t DamageMultiplierPerLevelPerMil = 0;
    bool ShowPassiveStatusEffectIcon = false;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StatusDamageReceivedModifierStatusConfiguration, StatusEffectConfiguration)
};

class StatusDamageReceivedModifierStatusInstance
    : public StatusEffectOf<StatusDamageReceivedModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageReceivedModifierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierPerLevelPerMil);
    }
    bool PassiveVisible() const override { return Config().ShowPassiveStatusEffectIcon; }
    int32_t Strength() const override { return StrengthOfMultiplier(DamageReceivedModifierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ItemDamageModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageModifierPerMil = 0;
    int32_t DamageModifierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(ItemDamageModifierStatusConfiguration, StatusEffectConfiguration)
};

class ItemDamageModifierStatusInstance : public StatusEffectOf<ItemDamageModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageModifierPerMil, Config().DamageModifierPerLevelPerMil);
    }
    bool PassiveVisible() const override { return true; }
    int32_t Strength() const override { return StrengthOfMultiplier(DamageMultiplierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ReceivedSpecialDamageModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageModifierPerMil = 0;
    int32_t DamageModifierPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(ReceivedSpecialDamageModifierStatusConfiguration, StatusEffectConfiguration)
};

class ReceivedSpecialDamageModifierStatusInstance
    : public StatusEffectOf<ReceivedSpecialDamageModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageModifierPerMil() const {
        return AtLevel(Config().DamageModifierPerMil, Config().DamageModifierPerLevelPerMil);
    }
    bool PassiveVisible() const override { return true; }
    int32_t Strength() const override { return StrengthOfMultiplier(DamageModifierPerMil()); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

std::string ElementTextKey(ElementType element);  // "element.red"

void AddStatModifierKinds();

}  // namespace morvik
