#pragma once

#include <cstdint>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Gives more armour in each turn, until its bearer is hit.
class GrowingArmorRecoveryInstance : public StatusEffectInstance {
public:
    void StopArmorGrowth();
};

}  // namespace morvik
