#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/character_stats.h"
#include "rules/model/heroes/configuration/hero_definition.h"

namespace morvik {

class BattleConfiguration;
class CharacterInstance;
class PassiveSkillInstance;

MORVIK_ENUM(CharacterPropertyType, None, ElementShield, ElementalArmor)

// What heroes and enemies have in common. Optional texts and lists of these records are empty when they are not given.
class CharacterConfiguration {
public:
    static constexpr int32_t MaxHeroRarity = 5;
    static constexpr int32_t MaxWeaponRarity = 5;
    static constexpr int32_t IgnoreNoNode = -1;

    virtual ~CharacterConfiguration() = default;

    std::string Id;
    ElementType Element = ElementType::None;
    std::vector<std::string> Families;
    int32_t BaseHealth = 0;
    int32_t BaseAttack = 0;
    int32_t BaseDefense = 0;
    int32_t StatsMultiplierPerLevelPerMil = 0;
    int32_t MaxMana = 0;
    CharacterPropertyType CharacterProperty = CharacterPropertyType::None;
    int32_t ArmorBonusDamagePerMil = 0;
    int32_t ArmorPerMil = 0;  // of the health, at the start of a battle
    int32_t DodgePerMil = 0;
    int32_t CriticalChancePerMil = 0;
    MapSeasons Season = MapSeasons::Season1;
    HeroClassType ClassType = HeroClassType::None;
    int32_t ResistancePerMil = 0;
    bool VersionSafe = false;  // may stand in a defense team
    std::vector<std::string> PassiveSkills;

    virtual bool IsCostume() const = 0;
    virtual bool GetIsHero() const = 0;
    virtual std::string GetCostumeBonusesId(const BattleConfiguration& battle) const = 0;
    virtual std::string GetMaxLevelCostumeBonusesId(const BattleConfiguration& battle) const = 0;
    virtual int32_t GetRarity() const = 0;

    bool HasFamily() const { return !Families.empty(); }
    int32_t GetBaseValue(CharacterStat stat) const;  // 0 for all but attack, defense and health

    // The base values grown by the level, plus talents and costume bonus as far as those features are on. Talent nodes
    // from startingNodeIdToIgnore on are left out.
    CharacterStats GetStats(const LogicConfiguration& logicConfig, const CharacterDefinition& definition,
                            bool addTalentTreeBonuses, int32_t startingNodeIdToIgnore = IgnoreNoNode) const;
    CharacterStats GetStats(int32_t level, int32_t ascensionLevel, const TalentNodeIds* unlockedTalentNodeIds,
                            int32_t permanentCostumeBonusLevel, const HeroClassConfiguration& classConfig,
                            const CharacterLevelUpConfiguration& levelUpConfig, const LogicConfiguration& logicConfig,
                            int32_t startingNodeIdToIgnore = IgnoreNoNode) const;
    CharacterStats GetTalentTreeBonuses(const CharacterStats& grown, const TalentNodeIds* unlockedTalentNodeIds,
                                        const HeroClassConfiguration& classConfig,
                                        int32_t startingNodeIdToIgnore = IgnoreNoNode) const;
    CharacterStats GetCostumePermanentBonuses(const CharacterStats& grown, int32_t permanentCostumeBonusLevel,
                                              const LogicConfiguration& logicConfig) const;
    // Of a hero, without talents.
    CharacterStats GetStatsAtMaxAscension(const LogicConfiguration& logicConfig, int64_t time, bool isCostume) const;

    // One for each id of PassiveSkills; null for a kind that has no instance.
    std::vector<std::shared_ptr<PassiveSkillInstance>> GetPassiveSkills(const BattleConfiguration& battle,
                                                                        int32_t attack, CharacterInstance* owner) const;

protected:
    int32_t GetGrownValue(CharacterStat stat, int32_t level, int32_t multiplierPerLevelPerMil) const;

    POLYMORPHIC_MODEL(CharacterConfiguration)
};

}  // namespace morvik
