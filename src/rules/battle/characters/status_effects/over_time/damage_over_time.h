#pragma once

#include <array>
#include <cstdint>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// A bleed that, given by a special to a target who bleeds already, bursts at once instead.
class HaemorrhageStatusInstance : public StatusEffectInstance {
public:
    static constexpr std::array BleedEffectsToRemove = {
        StatusEffectType::FixedBleeding, StatusEffectType::ScalingBleeding, StatusEffectType::TalentBleed,
        StatusEffectType::Haemorrhage, StatusEffectType::BloodPoisoning};

    void ApplyDamageOnExistingBleed(BattleLogic& battleLogic, CharacterInstance& target,
                                    const SpecialActions& actions) const;
};

}  // namespace morvik
