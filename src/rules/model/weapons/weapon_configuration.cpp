/*
 * Describes how catalogue weapons are read and works out their stats for a given level and
 * ascension level. Values are kept in thousandths: GetStats asks for its stats by way of
 * GetStatValueAtLevelPerMil, which finds the stat's growth entry and leaves the arithmetic to
 * GetValuePerMil. GetMaxStats takes the same path with the definition from GetMaxDefinition, so
 * there is a single growth formula.
 */
#include "rules/model/weapons/weapon_configuration.h"

#include "rules/model/weapons/weapon_level_up_configuration.h"

namespace morvik {

MODEL_MEMBERS(WeaponPassiveConfiguration) = {
    MEMBER(WeaponPassive),
    MEMBER(StatusEffectIds),
    MEMBER(StatusEffectTurnsDuration),
};
MODEL_MEMBERS(WeaponConfiguration::WeaponStatConfig) = {
    MEMBER(Stat),
    MEMBER(AscensionLevelToUnlock),
    MEMBER(BaseStatValuePerMil),
    MEMBER(StatValueStepIncrementPerMil),
    MEMBER(IncreaseOnlyOnAscension),
    MEMBER(StatusEffectId, Optional),
};
MODEL_MEMBERS(WeaponConfiguration) = {
    MEMBER(Id),
    MEMBER(Element),
    MEMBER(Rarity),
    MEMBER(IsTrainer),
    MEMBER(Family, OrEmpty),
    MEMBER(Origin, OrEmpty),
    MEMBER(CanBeReceivedDate, Optional),
    MEMBER(Stats, MappedBy("stat")),
    MEMBER(PassiveProperty, Optional),
    MEMBER(VersionSafe),
};

int32_t WeaponConfiguration::WeaponStatConfig::GetValuePerMil(int32_t rarity, int32_t level, int32_t ascensionLevel,
                                                              const WeaponLevelUpConfiguration& levelUp) const {
    // Below its unlocking ascension level a stat is worth 0, without even its base value.
    if (ascensionLevel < AscensionLevelToUnlock) return 0;
    // Take a base of 100, a step of 10 and unlocking at ascension level 2. Growth by ascension
    // only gives 100 + 10 * 2 = 120 at ascension level 4, whatever the level. Otherwise level 5
    // counts 4 steps plus the increment gathered since unlocking; an increment of 20 makes 24
    // steps and 340.
    const int32_t steps =
        IncreaseOnlyOnAscension
            ? ascensionLevel - AscensionLevelToUnlock
            : level - 1 + levelUp.AscensionToLevelIncrement(rarity, AscensionLevelToUnlock, ascensionLevel);
    return BaseStatValuePerMil + StatValueStepIncrementPerMil * steps;
}

int32_t WeaponConfiguration::GetStatValueAtLevelPerMil(CharacterStat stat, const WeaponDefinition& definition,
                                                       const WeaponLevelUpConfiguration& levelUp) const {
    return GetStatValueAtLevelPerMil(stat, definition.Level, definition.AscensionLevel, levelUp);
}

int32_t WeaponConfiguration::GetStatValueAtLevelPerMil(CharacterStat stat, int32_t level, int32_t ascensionLevel,
                                                       const WeaponLevelUpConfiguration& levelUp) const {
    const WeaponStatConfig* growth = Stats.TryGetValue(stat);
    return growth ? growth->GetValuePerMil(Rarity, level, ascensionLevel, levelUp) : 0;
}

CharacterStats WeaponConfiguration::GetStats(const WeaponDefinition& definition,
                                             const WeaponLevelUpConfiguration& levelUp) const {
    const auto perMil = [&](CharacterStat stat) { return GetStatValueAtLevelPerMil(stat, definition, levelUp); };
    // Attack, defense, health and mana become whole numbers, and integer division drops the rest,
    // so 1999 gives 1. The others stay in thousandths.
    return {
        .Attack = perMil(CharacterStat::Attack) / 1000,
        .Defense = perMil(CharacterStat::Defense) / 1000,
        .Health = perMil(CharacterStat::Health) / 1000,
        .Mana = perMil(CharacterStat::Mana) / 1000,
        .ArmorBonusDamagePerMil = perMil(CharacterStat::ArmorDamage),
        .DodgePerMil = perMil(CharacterStat::Dodge),
        .CriticalChancePerMil = perMil(CharacterStat::CriticalChance),
        .CriticalDamagePerMil = perMil(CharacterStat::CriticalDamageIncrement),
        .ResistancePerMil = perMil(CharacterStat::Resistance),
        .AccuracyPerMil = perMil(CharacterStat::Accuracy),
        .ArmorPiercingPerMil = perMil(CharacterStat::ArmorPiercing),
    };
}

WeaponDefinition WeaponConfiguration::GetMaxDefinition(const WeaponLevelUpConfiguration& levelUp) const {
    // The level cap is read at the last ascension level, since caps are kept per ascension level.
    const int32_t ascensionLevel = levelUp.MaxAscensionLevel(Rarity);
    return {Id, levelUp.GetConfig(Rarity, ascensionLevel).MaxLevel, ascensionLevel};
}

CharacterStats WeaponConfiguration::GetMaxStats(const WeaponLevelUpConfiguration& levelUp) const {
    return GetStats(GetMaxDefinition(levelUp), levelUp);
}

}  // namespace morvik
