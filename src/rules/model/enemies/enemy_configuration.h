#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/model/heroes/configuration/character_configuration.h"

namespace morvik {

class CharacterSpecialConfiguration;

MORVIK_ENUM(EnemyType, Normal, Boss, BigBoss, Titan, RareTitan, Zombie, Assassin)

// Whoever the player fights: an enemy of the catalogue, or another player's hero mirrored into one.
class EnemyConfiguration : public CharacterConfiguration {
public:
    EnemyType Type = EnemyType::Normal;
    int32_t TurnsToAttackPerMil = 0;
    std::vector<std::string> SpecialIds;  // used in rotation
    std::string CustomBackgroundId;       // this and the next are empty for none
    std::string WeaponId;

    // Init() or SetHeroRarity() is still to be called on it.
    static std::shared_ptr<EnemyConfiguration> FromHero(const HeroConfiguration& hero,
                                                        const BattleConfiguration& battle);

    // The battle configuration must outlive it.
    void Init(const BattleConfiguration& battle);
    void SetHeroRarity(const BattleConfiguration& battle);

    bool IsCostume() const override { return false; }
    bool GetIsHero() const override { return _isHero; }
    std::string GetCostumeBonusesId(const BattleConfiguration&) const override { return _costumeBonusesId; }
    std::string GetMaxLevelCostumeBonusesId(const BattleConfiguration&) const override {
        return _maxLevelCostumeBonusId;
    }
    int32_t GetRarity() const override { return _rarity < 1 ? 1 : _rarity; }

    int32_t SizeInColumns() const;
    bool IsBoss() const { return Type == EnemyType::Boss || Type == EnemyType::BigBoss; }

    // The index runs round the list; null for an enemy without specials.
    const CharacterSpecialConfiguration* GetSpecialConfiguration(int32_t index) const;

    // 0 for all but attack, defense and health.
    int32_t GetStatValueAtLevel(CharacterStat stat, int32_t level) const;
    int32_t GetStatValueAtLevel(CharacterStat stat, int32_t level, int32_t statMultiplierPerLevelPerMil) const;

private:
    bool _isHero = false;
    std::string _costumeBonusesId;
    std::string _maxLevelCostumeBonusId;
    int32_t _rarity = 0;
    const IndexedDictionary<std::string, std::shared_ptr<CharacterSpecialConfiguration>>* _characterSpecials = nullptr;

    POLYMORPHIC_MODEL(EnemyConfiguration, CharacterConfiguration)
};

// At which level an enemy fights. A plain value.
class EnemyDefinition : public CharacterDefinition {
public:
    int32_t WeaponLevel = 0;
    int32_t WeaponAscensionLevel = 0;

    static EnemyDefinition FromHero(const HeroDefinition& hero);

    MODEL(EnemyDefinition, CharacterDefinition)
};

}  // namespace morvik
