/*
 * Adds up the numbers of characters field by field and tells flat stats from per mil ones.
 */
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

// Per mil values are summed, not compounded: 100 and 50 make 150. Nothing is capped. A new field
// must be listed here too, or it would be 0 in each sum.
CharacterStats CharacterStats::Add(const CharacterStats& a, const CharacterStats& b) {
    return {
        .Attack = a.Attack + b.Attack,
        .Defense = a.Defense + b.Defense,
        .Health = a.Health + b.Health,
        .Mana = a.Mana + b.Mana,
        .ArmorBonusDamagePerMil = a.ArmorBonusDamagePerMil + b.ArmorBonusDamagePerMil,
        .DodgePerMil = a.DodgePerMil + b.DodgePerMil,
        .CriticalChancePerMil = a.CriticalChancePerMil + b.CriticalChancePerMil,
        .CriticalDamagePerMil = a.CriticalDamagePerMil + b.CriticalDamagePerMil,
        .ResistancePerMil = a.ResistancePerMil + b.ResistancePerMil,
        .TalentSkillActivationPerMil = a.TalentSkillActivationPerMil + b.TalentSkillActivationPerMil,
        .HealingBonusPerMil = a.HealingBonusPerMil + b.HealingBonusPerMil,
        .ManaBonusPerMil = a.ManaBonusPerMil + b.ManaBonusPerMil,
        .AccuracyPerMil = a.AccuracyPerMil + b.AccuracyPerMil,
        .ArmorPiercingPerMil = a.ArmorPiercingPerMil + b.ArmorPiercingPerMil,
    };
}

// Names the flat stats and takes the rest as per mil, so None counts as a percentage and a new
// flat stat has to be added here.
bool CharacterStats::IsPercentage(CharacterStat stat) {
    return stat != CharacterStat::Attack && stat != CharacterStat::Defense && stat != CharacterStat::Health &&
           stat != CharacterStat::Mana;
}

}  // namespace morvik
