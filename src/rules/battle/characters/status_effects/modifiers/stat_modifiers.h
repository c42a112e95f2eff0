#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/modifiers/number_effects.h"

namespace morvik {

// Modifiers that carry more than one number (number_effects.h).

class NormalAttackModifierStatusConfiguration : public NumberStatusConfiguration {
public:
    int32_t MaxAttackMultiplierPerMil = 0;  // caps all increases of a normal attack together

    const NumberKind& OfKind() const override;

    POLYMORPHIC_MODEL(NormalAttackModifierStatusConfiguration, StatusEffectConfiguration)
};

class NormalAttackModifierStatusInstance
    : public StatusEffectOf<NormalAttackModifierStatusConfiguration, NumberStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;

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
    bool PassiveVisible() const override { return true; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Of the bearer's specials. Talents quote what each level adds, too.
class SpecialSkillDamageModifierStatusConfiguration : public NumberStatusConfiguration {
public:
    const NumberKind& OfKind() const override;
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(SpecialSkillDamageModifierStatusConfiguration, StatusEffectConfiguration)
};

// Of the damage that other status effects do to the bearer.
class StatusDamageReceivedModifierStatusConfiguration : public NumberStatusConfiguration {
public:
    bool ShowPassiveStatusEffectIcon = false;

    const NumberKind& OfKind() const override;

    POLYMORPHIC_MODEL(StatusDamageReceivedModifierStatusConfiguration, StatusEffectConfiguration)
};

class StatusDamageReceivedModifierStatusInstance
    : public StatusEffectOf<StatusDamageReceivedModifierStatusConfiguration, NumberStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    bool PassiveVisible() const override { return Config().ShowPassiveStatusEffectIcon; }
};

void AddStatModifierKinds();

}  // namespace morvik
