/*
 * Describes opponents, and mirrors a hero into one so that both can be handled as the same type. A
 * mirrored hero carries copied values plus a hero flag, and Init uses that flag to look up its
 * rarity by id. Init also supplies the table of specials, so it has to run before a special is
 * looked up. Growth of stats is left to the base class.
 */
#include "rules/model/enemies/enemy_configuration.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(EnemyConfiguration) = {
    MEMBER(Type),
    MEMBER(TurnsToAttackPerMil),
    MEMBER(SpecialIds),
    MEMBER(CustomBackgroundId, OrEmpty),
    MEMBER(WeaponId, OrEmpty),
};
MODEL_MEMBERS(EnemyDefinition) = {MEMBER(WeaponLevel, Optional), MEMBER(WeaponAscensionLevel, Optional)};

// A defending hero has neither armour nor resistance, no special property and no bonus against armour.
std::shared_ptr<EnemyConfiguration> EnemyConfiguration::FromHero(const HeroConfiguration& hero,
                                                                 const BattleConfiguration& battle) {
    auto enemy = std::make_shared<EnemyConfiguration>();
    enemy->Id = hero.Id;
    enemy->Element = hero.Element;
    enemy->BaseHealth = hero.BaseHealth;
    enemy->BaseAttack = hero.BaseAttack;
    enemy->BaseDefense = hero.BaseDefense;
    enemy->StatsMultiplierPerLevelPerMil = hero.StatsMultiplierPerLevelPerMil;
    enemy->MaxMana = hero.MaxMana;
    enemy->DodgePerMil = hero.DodgePerMil;
    enemy->CriticalChancePerMil = hero.CriticalChancePerMil;
    enemy->Families = hero.Families;
    enemy->ClassType = hero.ClassType;
    enemy->PassiveSkills = hero.PassiveSkills;
    enemy->SpecialIds = {hero.SpecialId};
    // The pace of attack comes from the battle configuration, not from the hero.
    enemy->TurnsToAttackPerMil = battle.PvpHeroTurnsToAttackPerMil;
    enemy->_isHero = true;
    // The ids are settled now and stored, because the overrides in this class return them and
    // ignore the battle configuration they receive.
    enemy->_costumeBonusesId = hero.GetCostumeBonusesId(battle);
    enemy->_maxLevelCostumeBonusId = hero.GetMaxLevelCostumeBonusesId(battle);
    return enemy;
}

// Keeps a pointer to the specials instead of a copy. Catalogue enemies stay at rarity 1; only a
// mirrored hero is looked up.
void EnemyConfiguration::Init(const BattleConfiguration& battle) {
    _characterSpecials = &battle.CharacterSpecials;
    _rarity = 1;
    if (_isHero) SetHeroRarity(battle);
}

// Sets the rarity alone, so GetSpecialConfiguration still needs Init if there are specials.
void EnemyConfiguration::SetHeroRarity(const BattleConfiguration& battle) { _rarity = battle.Heroes.Item(Id)->Rarity; }

int32_t EnemyConfiguration::SizeInColumns() const {
    switch (Type) {
        case EnemyType::Boss: return 3;
        case EnemyType::BigBoss:
        case EnemyType::Titan:
        case EnemyType::RareTitan: return 5;
        default: return 2;
    }
}

const CharacterSpecialConfiguration* EnemyConfiguration::GetSpecialConfiguration(int32_t index) const {
    // Also keeps the remainder below from dividing by zero. With 3 specials, index 5 gives entry
    // 2; the index must not be negative.
    if (SpecialIds.empty()) return nullptr;
    return GLH::Resolve(At(SpecialIds, index % std::ssize(SpecialIds)), Present(_characterSpecials)).get();
}

int32_t EnemyConfiguration::GetStatValueAtLevel(CharacterStat stat, int32_t level) const {
    return GetGrownValue(stat, level, StatsMultiplierPerLevelPerMil);
}

// Lets the caller replace the configured growth per level; the base values stay the same.
int32_t EnemyConfiguration::GetStatValueAtLevel(CharacterStat stat, int32_t level,
                                                int32_t statMultiplierPerLevelPerMil) const {
    return GetGrownValue(stat, level, statMultiplierPerLevelPerMil);
}

EnemyDefinition EnemyDefinition::FromHero(const HeroDefinition& hero) {
    EnemyDefinition enemy;
    // Assigns only the shared base part, so WeaponLevel and WeaponAscensionLevel keep their 0.
    static_cast<CharacterDefinition&>(enemy) = hero;
    return enemy;
}

}  // namespace morvik
