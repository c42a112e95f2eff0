#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"

namespace morvik {

class CharacterInstance;

// A hero's health from one battle of the hex map to the next, with the bonuses that were part of it then.
class HexMapHeroHealth {
public:
    static constexpr int32_t NeverFought = -1;

    static HexMapHeroHealth FullHeroHealth(const std::optional<std::string>& heroDefinitionId);

    int32_t CurrentHealth = NeverFought;
    int32_t BattleMaxHealth = NeverFought;
    int32_t LastBlessingHealthBonus = 0;
    int32_t LastWeaponHealthBonus = 0;
    int32_t LastTalentHealthBonus = 0;
    bool CanCheatDeath = false;                             // alive only by a bonus that may go away
    std::optional<std::string> LastActiveHeroDefinitionId;  // the costume that fought
    // By costume, the maximum health without the weapon's bonus.
    std::optional<IndexedDictionary<std::string, int32_t>> CostumesMaxHealthToParent;

    void SetActiveHeroDefinition(const std::optional<std::string>& heroDefinitionId, int32_t maxHealth);

    bool Alive() const { return CurrentHealth >= 1 || BattleMaxHealth == NeverFought; }
    bool HasCheatedDeath() const { return CurrentHealth == 1 && CanCheatDeath; }
    bool IsFullHealth(const CharacterInstance& hero) const;
    // What is left of the carried health when the hero's bonuses have changed by `change` since. By the house's rules
    // nobody falls by a change of clothes, weapons or relics, and none of them raises the dead. By the common ones only
    // who can cheat death is spared, and who has fallen below 0 may rise.
    int32_t HealthAfterChange(int32_t change, bool houseRules) const {
        const int32_t health = CurrentHealth + change;
        if (houseRules) return CurrentHealth > 0 ? std::max(1, health) : 0;
        if (CurrentHealth == 0) return 0;
        return CurrentHealth > 0 && CanCheatDeath && health < 0 ? 1 : health;
    }

    MODEL(HexMapHeroHealth)
};

}  // namespace morvik
