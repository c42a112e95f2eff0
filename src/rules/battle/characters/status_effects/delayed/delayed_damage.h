#pragma once

#include <cstdint>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Damage in each turn; a target with armour takes all turns at once.
class FixedWaveDamageStatusInstance : public StatusEffectInstance {
public:
    void ApplyDamage(BattleLogic& battleLogic, CharacterInstance& character, int32_t turns,
                     const SpecialActions& actions) const;
};

}  // namespace morvik
