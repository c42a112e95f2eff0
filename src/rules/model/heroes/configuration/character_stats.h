#pragma once

#include <cstdint>

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(CharacterStat, None, Attack, Defense, Health, Mana, ArmorDamage, Dodge, Resistance, CriticalChance,
            CriticalDamageIncrement, Accuracy, ArmorPiercing)

// The numbers of a character or a weapon, or a bonus to them.
struct CharacterStats {
    int32_t Attack = 0;
    int32_t Defense = 0;
    int32_t Health = 0;
    int32_t Mana = 0;  // that the special needs
    int32_t ArmorBonusDamagePerMil = 0;
    int32_t DodgePerMil = 0;
    int32_t CriticalChancePerMil = 0;
    int32_t CriticalDamagePerMil = 0;
    int32_t ResistancePerMil = 0;
    int32_t TalentSkillActivationPerMil = 0;
    int32_t HealingBonusPerMil = 0;
    int32_t ManaBonusPerMil = 0;
    int32_t AccuracyPerMil = 0;
    int32_t ArmorPiercingPerMil = 0;

    static CharacterStats Add(const CharacterStats& a, const CharacterStats& b);
    static bool IsPercentage(CharacterStat stat);

    bool operator==(const CharacterStats&) const = default;
};

}  // namespace morvik
