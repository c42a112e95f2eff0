/*
 * Fields enemies that are built from a hero or a titan, and gathers outcome, kills and loot for
 * the modes' results. Enemies are made first and then filed in EnemyWaves, which AllEnemies
 * flattens when a result is due. DescribeHeroes has to run before DescribeEnemies, since the near
 * win depends on the victory it sets. For loot, SpreadLoot lays shares on the enemies beforehand,
 * OnEnemyDefeated adds up those of the fallen, and CollectedLoot puts the sums into a copy of the
 * whole.
 */
#include "rules/battle/modes/mode_logic.h"

#include <algorithm>

#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

const LevelConfiguration& ModeLogic::GetLevelConfiguration(const LevelId& levelId) const {
    throw GameLogicException("A " + NameOf(TypeOfBattle()) + " battle has no level " + levelId.ToString());
}

// ---- enemies that no level names ----

EnemyInstance& ModeLogic::CreateDefender(const HeroDefinition& hero, const WeaponDefinition& weapon,
                                         const EnemyPositionInFormation& position, int32_t startingTurns,
                                         int32_t index) {
    const auto config = EnemyConfiguration::FromHero(BattleConfig().GetHeroConfig(hero.Id), BattleConfig());
    config->Init(BattleConfig());
    const CharacterArguments arguments{.Config = Config(),
                                       .Battle = *this,
                                       .SpecialConfig = config->GetSpecialConfiguration(0),
                                       .Weapon = std::make_shared<WeaponInstance>(
                                           BattleConfig().GetWeaponConfig(weapon.Id), weapon, *Config().WeaponLevelUp),
                                       .Index = index};
    auto& enemy = Make<EnemyInstance>(config, std::make_shared<EnemyDefinition>(EnemyDefinition::FromHero(hero)),
                                      position, startingTurns, arguments);
    // Needs the finished enemy, as the effects come from the weapon it holds and go onto the enemy
    // itself.
    AddWeaponStatusEffects(enemy.Weapon(), enemy);
    // The enemy is in no wave yet. The caller has to pass it to AddWave, or AllEnemies will not
    // list it.
    return enemy;
}

// Builds a wave of one. Attack and defense are computed from the configuration, while health and
// armor are taken from the terms, so a titan can enter already wounded.
void ModeLogic::AddTitanWave(const TitanTerms& titan) {
    const BattleConfiguration& battle = BattleConfig();
    const std::shared_ptr<EnemyConfiguration>& config = TitanOf(titan.EnemyConfigId, battle);
    auto definition = std::make_shared<EnemyDefinition>();
    definition->Id = config->Id;
    definition->Level = titan.Level;
    definition->AscensionLevel = definition->SpecialLevel = 1;
    const CharacterArguments arguments{
        .Config = Config(), .Battle = *this, .SpecialConfig = config->GetSpecialConfiguration(0)};
    auto& enemy = Make<EnemyInstance>(config, std::move(definition), battle.TitanFormation().EnemyPositions.front(), 1,
                                      arguments);

    // Beyond the cap a higher level adds no attack: with a cap of 50, a titan of level 60 gets the
    // value for 50, though its definition keeps 60. Defense has a cap of its own.
    const int32_t attack =
        config->GetStatValueAtLevel(CharacterStat::Attack, std::min(titan.Level, battle.TitanAttackMultiplierLevelCap),
                                    battle.TitanAttackMultiplierPerLevelPerMil);
    const int32_t defense = config->GetStatValueAtLevel(CharacterStat::Defense,
                                                        std::min(titan.Level, battle.TitanDefenseMultiplierLevelCap),
                                                        battle.TitanDefenseMultiplierPerLevelPerMil);
    // Health that the catalogue's value cut off would count as the player's damage.
    if (HouseRules()) enemy.CurrentMaxHealth = std::max(enemy.CurrentMaxHealth, titan.MaxHealth);
    // The maximum has to be raised before this call. If the catalogue allowed 9000 and the titan
    // came with 12000, a cut to 9000 would look like 3000 damage before the first blow.
    enemy.OverrideStatsForTitan(attack, defense, titan.MaxHealth, titan.MaxArmor, titan.Health, titan.Armor);
    // Takes the battle's Random, so moving it among other draws can change what they yield.
    enemy.UpdateWeakPoint(Random);
    AddWave({&enemy});
}

void ModeLogic::AddWave(const EnemyList& enemies) {
    // Each enemy is measured against the full wave, so the list must be complete when it is handed
    // over.
    for (EnemyInstance* enemy : enemies) enemy->UpdateFamilyMembersCount(enemies);
    EnemyWaves.push_back(enemies);
}

// ---- results ----

EnemyList ModeLogic::AllEnemies(bool withReplaced) const {
    EnemyList enemies;
    for (const EnemyList& wave : EnemyWaves) enemies.insert(enemies.end(), wave.begin(), wave.end());
    if (withReplaced) enemies.insert(enemies.end(), ReplacedEnemies.begin(), ReplacedEnemies.end());
    return enemies;
}

// An element gets its list with its first kill, so elements without kills are absent. Ids repeat:
// three kills of the same enemy give three entries.
void ModeLogic::AddKill(KilledEnemies& kills, const EnemyInstance& enemy) {
    if (!kills.ContainsKey(enemy.Element())) kills.Add(enemy.Element(), {});
    kills.Item(enemy.Element()).push_back(enemy.IdConfig());
}

void ModeLogic::DescribeHeroes(BattleResult& result) const {
    result.IsVictory = IsWon();
    result.LevelId = CurrentLevelId();
    result.AliveHeroCount = AliveHeroCount();
    for (const HeroInstance* hero : HeroInstances) {
        // Adds to what the result holds, so a second call on the same result would double both
        // sums. A hero at -30 counts as 0 and does not reduce what the others have left.
        result.TotalHeroHealth += hero->MaxHealth;
        result.RemainingHeroHealth += std::max(0, hero->CurrentHealth);
    }
    result.HighestCombo = HighestCombo;
    result.Telemetry = *Telemetry;
}

void ModeLogic::DescribeEnemies(BattleResult& result, const EnemyList& enemies) const {
    for (const EnemyInstance* enemy : enemies) {
        if (!enemy->IsAlive()) AddKill(result.EnemiesKilled, *enemy);
    }
    result.NearlyWon = !result.IsVictory && IsAlmostVictory();
}

// ---- loot ----

void LootingLogic::SpreadLoot(const EnemyList& enemies, int32_t heroDrops) {
    // The third argument is how many enemies receive a share, rounded down: of 10 enemies, 3 for
    // food and 2 for recruits. With 3 enemies the divisor 4 gives 0.
    const auto spread = [&](int32_t total, int32_t enemiesForEachReceiver, int32_t EnemyInstance::*reward) {
        DistributeSingleRewardType(total, enemies, static_cast<int32_t>(enemies.size()) / enemiesForEachReceiver,
                                   [reward](EnemyInstance& enemy, int32_t share) { enemy.*reward = share; });
    };
    spread(_loot.FoodReward, 3, &EnemyInstance::FoodRewardOnDefeat);
    spread(_loot.IronReward, 3, &EnemyInstance::IronRewardOnDefeat);
    spread(_loot.RecruitsReward, 4, &EnemyInstance::RecruitsRewardOnDefeat);
    // Only the number of items is spread; which items they are stays in _loot.
    spread(static_cast<int32_t>(_loot.ItemRewards.size()), 4, &EnemyInstance::ItemsRewardOnDefeat);
    spread(heroDrops, 4, &EnemyInstance::HeroesRewardOnDefeat);
}

void LootingLogic::OnEnemyDefeated(EnemyInstance& enemy) {
    BattleLogic::OnEnemyDefeated(enemy);
    // A ghost still goes through the common handling above, but adds nothing to the sums below.
    if (enemy.IsGhost()) return;
    _recruitsReward += enemy.RecruitsRewardOnDefeat;
    _itemRewardsCount += enemy.ItemsRewardOnDefeat + enemy.HeroesRewardOnDefeat + enemy.WeaponsRewardOnDefeat;
}

BattleLoot LootingLogic::CollectedLoot() const {
    // Starts from the full loot and replaces three resources. Items, heroes, weapons and
    // experience stay whole, even if some enemies survived.
    BattleLoot loot = _loot;
    loot.FoodReward = FoodReward;
    loot.IronReward = IronReward;
    loot.RecruitsReward = _recruitsReward;
    return loot;
}

void LootingLogic::SumUp(const EnemyList& enemies, int32_t& remainingHealth, int32_t& totalHealth,
                         int32_t& bossesKilled) {
    for (const EnemyInstance* enemy : enemies) {
        totalHealth += enemy->MaxHealth;
        // A boss counts only once dead, and a dead enemy adds to the total health but not to the
        // remaining.
        if (enemy->IsAlive()) {
            remainingHealth += enemy->CurrentHealth;
        } else if (enemy->Boss()) {
            bossesKilled++;
        }
    }
}

ElementType LootingLogic::ChooseInitialElementForPosition(int32_t i, int32_t j) {
    // Both ways of choosing a tile share one cursor. With 35 scripted tiles, the first 35 choices
    // take entries 0 to 34 in turn, whatever their position, and the next one falls to the common
    // rules.
    return HasScriptedTiles() ? ChooseElement() : BattleLogic::ChooseInitialElementForPosition(i, j);
}

ElementType LootingLogic::ChooseElement() {
    return HasScriptedTiles() ? static_cast<ElementType>(_scriptedTiles[_tilesGenerated++])
                              : BattleLogic::ChooseElement();
}

}  // namespace morvik
