/*
 * Turns stats into single power numbers and converts between mana points and mana speed. The
 * overloads that take a definition look up the hero or weapon, compute its stats through the root
 * configuration and pass them to the overloads that take plain numbers, so they need Init() first.
 * Weights are per mil, and integer division drops fractions.
 */
#include <algorithm>
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"

namespace morvik {

// The numbers by which heroes and weapons are compared, and mana as a speed.

int32_t BattleConfiguration::PowerOfPoints(int32_t health, int32_t attack, int32_t defense) const {
    // Dividing once, after the sum, loses less: two parts of 600 give 1200 / 1000 = 1, but 0 if
    // each were divided alone. The sum before division has to fit in int32_t.
    return (health * PowerHealthWeightPerMil + attack * PowerAttackWeightPerMil + defense * PowerDefenseWeightPerMil) /
           1000;
}

int32_t BattleConfiguration::GetHeroPower(int32_t health, int32_t attack, int32_t defense, int32_t specialLevel,
                                          int32_t rarity, int32_t unlockedTalentNodesCount) const {
    // Special level 1 adds nothing, and rarities 0 and 1 both read the first bonus.
    return PowerOfPoints(health, attack, defense) + HeroPowerBonusPerTalentNode * unlockedTalentNodesCount +
           HeroPowerSpecialBonusPerLevel * (specialLevel - 1) + At(HeroPowerBonusPerRarity, std::max(0, rarity - 1));
}

// Talents count by their number, not by what they add to the stats.
int32_t BattleConfiguration::GetHeroPower(const HeroDefinition& heroDefinition) const {
    const HeroConfiguration& hero = *Heroes.Item(heroDefinition.Id);
    const CharacterStats stats = hero.GetStats(Present(_root), heroDefinition, false);
    // For a trainer the special level is taken as 1, which makes its bonus zero.
    return GetHeroPower(stats.Health, stats.Attack, stats.Defense, hero.IsTrainer ? 1 : heroDefinition.SpecialLevel,
                        hero.Rarity, heroDefinition.UnlockedTalentNodesCount());
}

int32_t BattleConfiguration::GetWeaponPower(const CharacterStats& stats, const WeaponPassiveConfiguration* passive,
                                            int32_t rarity, int32_t ascensionLevel) const {
    const int32_t secondaryPerMil =
        stats.ArmorBonusDamagePerMil * PowerArmorBonusDamagePerMil + stats.DodgePerMil * PowerDodgePerMil +
        stats.ResistancePerMil * PowerResistancePerMil + stats.CriticalChancePerMil * PowerCriticalChancePerMil +
        stats.CriticalDamagePerMil * PowerCriticalDamagePerMil + stats.AccuracyPerMil * PowerAccuracyPerMil +
        stats.ArmorPiercingPerMil * PowerArmorPiercingPerMil;
    // Only the presence of a passive counts; its worth comes from rarity and ascension level.
    const int32_t passivePower = passive ? PowerWeaponPassivePerLevel(rarity, ascensionLevel) : 0;
    const int32_t manaPower = ManaPointsToManaSpeedBonus(stats.Mana) * PowerManaPerMil / 1000;
    return secondaryPerMil / 1000 + PowerOfPoints(stats.Health, stats.Attack, stats.Defense) + passivePower + manaPower;
}

int32_t BattleConfiguration::GetWeaponPower(const WeaponDefinition& weaponDefinition,
                                            const std::string& statusEffectId) const {
    const WeaponConfiguration& weapon = *Weapons.Item(weaponDefinition.Id);
    CharacterStats stats = weapon.GetStats(weaponDefinition, *Present(_root).WeaponLevelUp);
    const StatusEffectConfiguration* effect =
        statusEffectId.empty() ? nullptr : StatusEffects.Item(statusEffectId).get();
    // The type has to be checked before the cast, which does no check itself. Other effects leave
    // the stats as they are.
    if (effect && effect->StatusEffect() == StatusEffectType::WeaponStatsModifier) {
        const auto& modifier = static_cast<const WeaponStatsModifierStatusConfiguration&>(*effect);
        // An increment of 200 per mil on an attack of 150 adds 30, giving 180.
        stats.Attack += modifier.AttackMultiplierIncrementPerMil * stats.Attack / 1000;
        stats.Defense += modifier.DefenseMultiplierIncrementPerMil * stats.Defense / 1000;
    }
    return GetWeaponPower(stats, weapon.PassiveProperty.get(), weapon.Rarity, weaponDefinition.AscensionLevel);
}

int32_t BattleConfiguration::PowerWeaponPassivePerLevel(int32_t rarity, int32_t ascensionLevel) const {
    const int32_t perLevel = At(PowerWeaponPassivePerLevelPerRarityPerMil, rarity - 1);
    // With a base of 1500, 400 per level and ascension level 3, this is (1500 + 800) / 1000 = 2.
    // Rarity has to be at least 1, as it is not clamped here.
    return (At(BasePowerWeaponPassivePerRarityPerMil, rarity - 1) + perLevel * (ascensionLevel - 1)) / 1000;
}

int32_t BattleConfiguration::ManaSpeedToManaPoints(int32_t manaSpeed) const {
    // With 100 default points, default speed 100 and 2 points per speed, speed 110 needs 100 - 10
    // * 2 = 80 points.
    return manaSpeed == 0 ? 0 : DefaultManaPoints + (DefaultManaSpeed - manaSpeed) * ManaPointsPerManaSpeed;
}

int32_t BattleConfiguration::ManaPointsToManaSpeed(int32_t manaPoints) const {
    if (manaPoints == 0) return 0;
    // The reverse: with the same numbers, 80 points give 100 + 50 - 40 = 110.
    return DefaultManaSpeed + DivOrZero(DefaultManaPoints, ManaPointsPerManaSpeed) -
           DivOrZero(manaPoints, ManaPointsPerManaSpeed);
}

int32_t BattleConfiguration::ManaPointsToManaSpeedBonus(int32_t manaPoints) const {
    // Negated because fewer points mean more speed: at 2 points per speed, -20 points are a bonus
    // of 10.
    return DivOrZero(-manaPoints, ManaPointsPerManaSpeed);
}

int32_t BattleConfiguration::GetWeaponBaseDamageMultiplierIncrementPerMil(int32_t matchCombo,
                                                                          int32_t blastCombo) const {
    // The first match or blast adds nothing, and the clamp keeps a count of 0 from subtracting.
    // Combos of 3 and 1 give twice the match increment.
    return WeaponBaseDamageMultiplierIncrementPerMatchComboPerMil * std::max(0, matchCombo - 1) +
           WeaponBaseDamageMultiplierIncrementPerBlastComboPerMil * std::max(0, blastCombo - 1);
}

}  // namespace morvik
