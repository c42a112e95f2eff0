#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// Properties that only change the amount of a special's own damage, healing or armour.

class DamageIncreasedByTargetManaPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t TargetManaDamageIncrementPerMil = 0;  // at full mana
    int32_t TargetManaDamageIncrementPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(DamageIncreasedByTargetManaPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DamageIncreasedByTargetManaPropertyInstance
    : public SpecialPropertyOf<DamageIncreasedByTargetManaPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTargetManaDamageIncrementPerMil() const {
        return AtLevel(Configured().TargetManaDamageIncrementPerMil,
                       Configured().TargetManaDamageIncrementPerLevelPerMil);
    }
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class DamageIncreasedByDeadCharactersPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t DamageIncrementPerDeadCharacterPerMil = 0;
    int32_t DamageIncrementPerDeadCharacterPerLevelPerMil = 0;
    SideAffectedType DeadCharactersSideAffected = SideAffectedType::Enemies;

    POLYMORPHIC_MODEL(DamageIncreasedByDeadCharactersPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DamageIncreasedByDeadCharactersPropertyInstance
    : public SpecialPropertyOf<DamageIncreasedByDeadCharactersPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTotalDamageIncrementPerDeadCharacterPerMil() const {
        return AtLevel(Configured().DamageIncrementPerDeadCharacterPerMil,
                       Configured().DamageIncrementPerDeadCharacterPerLevelPerMil);
    }
    SideAffectedType DeadCharactersSideAffected() const { return Configured().DeadCharactersSideAffected; }
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class DamageIncreasedByClearedStatusEffectsPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t DamageIncrementPerClearedStatusEffectPerMil = 0;
    int32_t DamageIncrementPerClearedStatusEffectPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(DamageIncreasedByClearedStatusEffectsPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DamageIncreasedByClearedStatusEffectsPropertyInstance
    : public SpecialPropertyOf<DamageIncreasedByClearedStatusEffectsPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTargetDamageIncrementPerMil(int32_t clearedStatusEffectsCount) const {
        return clearedStatusEffectsCount * AtLevel(Configured().DamageIncrementPerClearedStatusEffectPerMil,
                                                   Configured().DamageIncrementPerClearedStatusEffectPerLevelPerMil);
    }
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class DamageIncreasedByTargetStatusEffectPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t DamageIncrementPerMil = 0;
    int32_t DamageIncrementPerLevelPerMil = 0;
    std::vector<StatusEffectType> StatusEffects;
    bool ApplyOnAnyBuff = false;
    bool ApplyOnAnyDebuff = false;

    POLYMORPHIC_MODEL(DamageIncreasedByTargetStatusEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DamageIncreasedByTargetStatusEffectPropertyInstance
    : public SpecialPropertyOf<DamageIncreasedByTargetStatusEffectPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t DamageIncrementPerMil() const {
        return AtLevel(Configured().DamageIncrementPerMil, Configured().DamageIncrementPerLevelPerMil);
    }
    bool CanApply(const CharacterInstance& target) const;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class DamageIncreasedByCasterStatusEffectPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t DamageIncrementPerMil = 0;
    int32_t DamageIncrementPerLevelPerMil = 0;
    std::vector<StatusEffectType> StatusEffects;

    POLYMORPHIC_MODEL(DamageIncreasedByCasterStatusEffectPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class DamageIncreasedByCasterStatusEffectPropertyInstance
    : public SpecialPropertyOf<DamageIncreasedByCasterStatusEffectPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t DamageIncrementPerMil() const {
        return AtLevel(Configured().DamageIncrementPerMil, Configured().DamageIncrementPerLevelPerMil);
    }
    bool CanApply(const CharacterInstance& caster) const;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// ---- by health ----

class IncreasedDamageForHealthyTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t MinimumTargetHealthForIncreasedDamagePerMil = 0;
    int32_t DamageMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(IncreasedDamageForHealthyTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class IncreasedDamageForHealthyTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedDamageForHealthyTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class IncreasedDamageForLowHealthTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t MaximumTargetHealthForIncreasedDamagePerMil = 0;
    int32_t MaximumTargetHealthForIncreasedDamagePerLevelPerMil = 0;
    int32_t DamageIncrementPerMil = 0;
    int32_t DamageIncrementPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(IncreasedDamageForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class IncreasedDamageForLowHealthTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedDamageForLowHealthTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetMaximumHealthForIncreasedDamagePerMil() const {
        return AtLevel(Configured().MaximumTargetHealthForIncreasedDamagePerMil,
                       Configured().MaximumTargetHealthForIncreasedDamagePerLevelPerMil);
    }
    int32_t GetDamageIncrementPerMil() const {
        return AtLevel(Configured().DamageIncrementPerMil, Configured().DamageIncrementPerLevelPerMil);
    }
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class IncreasedDamageForLessHealthThanTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t DamageIncrementPerMil = 0;

    POLYMORPHIC_MODEL(IncreasedDamageForLessHealthThanTargetPropertyConfiguration,
                      CharacterSpecialPropertyConfiguration)
};

class IncreasedDamageForLessHealthThanTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedDamageForLessHealthThanTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class IncreasedHealForLowHealthTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t MaximumTargetHealthForIncreasedDamagePerMil = 0;
    int32_t MaximumTargetHealthForIncreasedDamagePerLevelPerMil = 0;
    int32_t HealIncrement = 0;
    int32_t HealIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(IncreasedHealForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class IncreasedHealForLowHealthTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedHealForLowHealthTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t MaximumHealthForIncreasedHealPerMil() const {
        return AtLevel(Configured().MaximumTargetHealthForIncreasedDamagePerMil,
                       Configured().MaximumTargetHealthForIncreasedDamagePerLevelPerMil);
    }
    int32_t HealIncrement() const { return AtLevel(Configured().HealIncrement, Configured().HealIncrementPerLevel); }
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class IncreasedArmorForLowHealthTargetPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t MaximumTargetHealthForIncreasedArmorPerMil = 0;
    int32_t MaximumTargetHealthForIncreasedArmorPerLevelPerMil = 0;
    int32_t ArmorIncrement = 0;
    int32_t ArmorIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(IncreasedArmorForLowHealthTargetPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class IncreasedArmorForLowHealthTargetPropertyInstance
    : public SpecialPropertyOf<IncreasedArmorForLowHealthTargetPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t MaximumHealthForIncreasedArmorPerMil() const {
        return AtLevel(Configured().MaximumTargetHealthForIncreasedArmorPerMil,
                       Configured().MaximumTargetHealthForIncreasedArmorPerLevelPerMil);
    }
    int32_t ArmorIncrement() const { return AtLevel(Configured().ArmorIncrement, Configured().ArmorIncrementPerLevel); }
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// ---- the way of the blow ----

class CriticalStrikePropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t CriticalChancePerMil = 0;
    int32_t CriticalChancePerLevelPerMil = 0;
    std::vector<StatusEffectDefinition> StatusEffects;  // given with each critical hit

    POLYMORPHIC_MODEL(CriticalStrikePropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class CriticalStrikePropertyInstance : public SpecialPropertyOf<CriticalStrikePropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t TotalCriticalChancePerMil() const {
        return AtLevel(Configured().CriticalChancePerMil, Configured().CriticalChancePerLevelPerMil);
    }
    const std::vector<StatusEffectDefinition>& StatusEffects() const { return Configured().StatusEffects; }
    void ModifyDamage(SpecialDamage& damage) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

class DefenseBasedDamagePropertyInstance : public CharacterSpecialPropertyInstance {
public:
    using CharacterSpecialPropertyInstance::CharacterSpecialPropertyInstance;
    void ModifyDamage(SpecialDamage& damage) override { damage.IsDefenseBased = true; }
};

class BypassDefensiveBuffsPropertyInstance : public CharacterSpecialPropertyInstance {
public:
    using CharacterSpecialPropertyInstance::CharacterSpecialPropertyInstance;
    void ModifyDamage(SpecialDamage& damage) override { damage.BypassesDefensiveBuffs = true; }
};

// Makes the special strong against the colour that it was last aimed at.
class AdaptiveSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(AdaptiveSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class AdaptiveSpecialPropertyInstance : public SpecialPropertyOf<AdaptiveSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    bool IsStrongAgainstElement(ElementType element) const override { return element == CurrentStrongElement; }
    void Apply(UseSpecialInfo& useSpecialInfo, const CharacterList& targets, BattleLogic& battleLogic,
               const SpecialActions& specialActions) override;

    ElementType CurrentStrongElement = ElementType::None;
};

void AddDamageTermKinds();

}  // namespace morvik
