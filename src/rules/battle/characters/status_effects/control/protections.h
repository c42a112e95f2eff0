#pragma once

#include <algorithm>
#include <array>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that decide which other effects reach their bearer. What they stop does not use them up.

class DebuffShieldStatusInstance : public StatusEffectInstance {
public:
    using StatusEffectInstance::StatusEffectInstance;
    bool PassiveVisible() const override { return true; }
};

class DebuffTypeImmunityStatusConfiguration : public StatusEffectConfiguration {
public:
    StatusEffectType Immunity = StatusEffectType::None;
    bool HasClearStatusEffectInfoButton = false;

    POLYMORPHIC_MODEL(DebuffTypeImmunityStatusConfiguration, StatusEffectConfiguration)
};

class DebuffTypeImmunityStatusInstance : public StatusEffectOf<DebuffTypeImmunityStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    bool HasImmunity(const StatusEffectInstance& statusEffect) const {
        return statusEffect.StatusEffect() == Config().Immunity;
    }
};

// Takes its bearer's protections away, and keeps new ones off.
class ResistNegationStatusEffectInstance : public StatusEffectInstance {
public:
    static constexpr std::array StatusEffectsToBlock = {
        StatusEffectType::ResistManaEffects, StatusEffectType::ResistSpecialBlocking, StatusEffectType::DebuffShield,
        StatusEffectType::DebuffShieldOnGain};

    using StatusEffectInstance::StatusEffectInstance;
    static bool ShouldBlockStatusEffect(StatusEffectType type) {
        return std::ranges::count(StatusEffectsToBlock, type) > 0;
    }
};

void AddProtectionKinds();

}  // namespace morvik
