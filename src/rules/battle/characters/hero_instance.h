#pragma once

#include <cstdint>
#include <memory>

#include "rules/battle/characters/character_instance.h"

namespace morvik {

class HeroConfiguration;
class HeroDefinition;

// A member of the player's team.
class HeroInstance final : public CharacterInstance {
public:
    // Fails unless the weapon has the hero's colour or none.
    HeroInstance(std::shared_ptr<const HeroConfiguration> characterConfig,
                 std::shared_ptr<const HeroDefinition> definition, const CharacterArguments& arguments);

    int32_t TotalDamageReceived = 0;  // before minions and armour

    int32_t GetAttack(bool, bool) const override { return Attack; }
    int32_t GetDefense(bool) const override { return Defense; }
    // Itself and its two neighbours.
    bool IsNear(const CharacterInstance& target) const override;
    HitResult Hit(BattleLogic& battleLogic, int32_t damage, const SpecialActions& sideEffects,
                  const HitOptions& options = {}) override;
};

}  // namespace morvik
