#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/board/records/element_type.h"
#include "rules/model/heroes/configuration/character_stats.h"
#include "rules/model/weapons/weapon_definition.h"

namespace morvik {

MORVIK_ENUM(WeaponPassiveType, None, StatusEffectOnSpecialAttack, PassiveStatusEffect)

class WeaponPassiveConfiguration {
public:
    WeaponPassiveType WeaponPassive = WeaponPassiveType::None;
    std::vector<std::string> StatusEffectIds;
    int32_t StatusEffectTurnsDuration = 0;

    int32_t GetStatusEffectLevel(const WeaponDefinition& definition) const { return definition.AscensionLevel; }
    int32_t GetStatusEffectLevel(int32_t ascensionLevel) const { return ascensionLevel; }

    MODEL(WeaponPassiveConfiguration)
};

// A weapon of the catalogue. Optional texts are empty when they are not given.
class WeaponConfiguration {
public:
    // How one stat grows, in thousandths.
    class WeaponStatConfig {
    public:
        CharacterStat Stat = CharacterStat::None;
        int32_t AscensionLevelToUnlock = 0;
        int32_t BaseStatValuePerMil = 0;
        int32_t StatValueStepIncrementPerMil = 0;
        bool IncreaseOnlyOnAscension = false;
        bool StatusEffectId = false;

        int32_t GetValuePerMil(int32_t rarity, int32_t level, int32_t ascensionLevel,
                               const WeaponLevelUpConfiguration& levelUp) const;

        MODEL(WeaponStatConfig)
    };

    std::string Id;
    ElementType Element = ElementType::None;  // None fits every hero
    int32_t Rarity = 0;
    bool IsTrainer = false;  // arrives fully grown and is there to be taken apart
    std::string Family;
    std::string Origin;  // the event that alone gives this weapon
    int64_t CanBeReceivedDate = 0;
    IndexedDictionary<CharacterStat, WeaponStatConfig> Stats;
    std::shared_ptr<WeaponPassiveConfiguration> PassiveProperty;  // null for none
    bool VersionSafe = false;                                     // may stand in a defense team

    bool Suits(ElementType hero) const { return Element == ElementType::None || Element == hero; }
    bool HasFamily() const { return !Family.empty(); }

    // 0 for a stat that the weapon does not have, or not yet.
    int32_t GetStatValueAtLevelPerMil(CharacterStat stat, const WeaponDefinition& definition,
                                      const WeaponLevelUpConfiguration& levelUp) const;
    int32_t GetStatValueAtLevelPerMil(CharacterStat stat, int32_t level, int32_t ascensionLevel,
                                      const WeaponLevelUpConfiguration& levelUp) const;
    CharacterStats GetStats(const WeaponDefinition& definition, const WeaponLevelUpConfiguration& levelUp) const;
    CharacterStats GetMaxStats(const WeaponLevelUpConfiguration& levelUp) const;
    WeaponDefinition GetMaxDefinition(const WeaponLevelUpConfiguration& levelUp) const;

    MODEL(WeaponConfiguration)
};

}  // namespace morvik
