#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace morvik {

class GameProgress;

// What a masterwork quest line does to a weapon in its next battle.
struct WeaponBoost {
    std::string StatusEffectId;
    int32_t BattlesLeft = 0;  // below 1 the weapon is cooling down

    // None for the default weapon, and outside a started line that has such a rule.
    static std::optional<WeaponBoost> Of(const GameProgress& progress, int32_t activeQuestLineId,
                                         const std::string& ownedWeaponId);
    static std::string EffectOf(const GameProgress& progress, int32_t activeQuestLineId,
                                const std::string& ownedWeaponId) {
        return Of(progress, activeQuestLineId, ownedWeaponId).value_or(WeaponBoost()).StatusEffectId;
    }
};

}  // namespace morvik
