#pragma once

#include <cstdint>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Gathers the damage that its bearer takes, and releases it as an attack when it runs out.
class StoredDamageEffectOnLastTurnStatusInstance : public StatusEffectInstance {
public:
    void StoreDamage(int32_t damage);
};

}  // namespace morvik
