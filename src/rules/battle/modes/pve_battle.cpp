/*
 * Runs the battle against a level's waves and decides what it pays. Init creates the enemies,
 * draws the entire loot in advance and spreads it over them; GetBattleResult then keeps the
 * resources of the defeated and adds badges for beaten assassins. WinWithoutBattle takes the
 * shorter path: it creates the waves and books every enemy as killed. Loot is drawn from the
 * battle's Random, so the order of the draws is part of the outcome.
 */
#include "rules/battle/modes/pve_battle.h"

#include <algorithm>
#include <array>

#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/province_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(TutorialBattleModifiers) = {MEMBER(ActiveModifiers)};

MODEL_MEMBERS(PveBattleData) = {
    MEMBER(Items),
    MEMBER(LevelId),
    MEMBER(IsLevelCompleted, Optional),
    MEMBER(TutorialBattleModifiers, Optional),
};

namespace {

using RewardPool = std::vector<RewardItemConfiguration>;

// Ordered by rarity from 1, so a rarity's book is at that number minus one.
constexpr std::array SkillbooksByRarity = {InventoryConfiguration::SkillbookCommon,
                                           InventoryConfiguration::SkillbookUncommon,
                                           InventoryConfiguration::SkillbookRare, InventoryConfiguration::SkillbookEpic,
                                           InventoryConfiguration::SkillbookLegendary};

// The weights keep the pool's order, so the index drawn for them fits the pool too. The returned
// reference points into the pool and is valid only as long as that is.
const std::string& PickReward(const RewardPool& pool, IRandom& random) {
    std::vector<int32_t> weights;
    for (const RewardItemConfiguration& reward : pool) weights.push_back(reward.Weight);
    return At(pool, GameProgress::GetWeightedRandomIndex(random, weights)).Id;
}

// The weights are those of the counts from 0.
std::vector<std::string> PickRewards(const RewardPool& pool, const std::vector<int32_t>& countWeights,
                                     int32_t freeSlots, IRandom& random) {
    // Weights of 70, 25 and 5 stand for no, one or two rewards; a drawn 2 with one free slot
    // becomes 1. The count is drawn even when there is no free slot. Each reward is picked from
    // the whole pool, so the same one can come twice.
    const int32_t count = std::min(freeSlots, GameProgress::GetWeightedRandomIndex(random, countWeights));
    std::vector<std::string> ids;
    for (int32_t i = 0; i < count; i++) ids.push_back(PickReward(pool, random));
    return ids;
}

struct ItemKind {
    int32_t Limit;
    // Refers to the province's own list, so an ItemKind must not outlive its province.
    const std::vector<int32_t>& RarityWeights;
    int32_t FirstRarity;  // that the weights stand for; 0 is no item
    const RewardPool& (ProvinceConfiguration::*PoolOf)(int32_t rarity) const;
};

void DrawItems(const ItemKind& kind, const ProvinceConfiguration& province, IRandom& random,
               std::vector<std::string>& items) {
    // A limit of 0 or 1 is the exact number of draws. Above that the number is random: a limit of
    // 5 gives NextInt the bounds 3 and 5, and a limit of 2 gives 1 and 2, where the inner maximum
    // keeps the lower bound from falling to 0.
    const int32_t draws = kind.Limit <= 1 ? kind.Limit : random.NextInt(std::max(1, kind.Limit - 2), kind.Limit);
    for (int32_t i = 0; i < draws; i++) {
        // With FirstRarity 1, index 0 means rarity 1 and each draw gives an item. With FirstRarity
        // 0, index 0 means rarity 0, and the draw is spent without one.
        const int32_t rarity = kind.FirstRarity + GameProgress::GetWeightedRandomIndex(random, kind.RarityWeights);
        if (rarity > 0) items.push_back(PickReward((province.*kind.PoolOf)(rarity), random));
    }
}

bool IsAssassin(const EnemyInstance* enemy) { return enemy->Configuration().Type == EnemyType::Assassin; }

}  // namespace

std::shared_ptr<BattleResult> PveBattleData::BattleFleeResult() const {
    auto result = std::make_shared<PveBattleResult>();
    // The level is all that a fled battle reports; the rest keeps its defaults.
    result->LevelId = LevelId;
    return result;
}

void PveBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    Logic = ModeLogic::Create<PveBattleLogic>(*this, config);
}

void PveBattleLogic::Init(const PveBattleData& data) {
    const LevelConfiguration& level = GetLevelConfiguration(data.LevelId);
    // Set before the common setup, so that a tile chosen during it already comes from the script.
    // Once the level is completed the list stays empty and chance decides from the first tile.
    if (!data.IsLevelCompleted) _scriptedTiles = level.FirstVisitElements;
    BattleLogic::Init(data);
    const ProvinceConfiguration& province = Config().Map->GetProvinceConfiguration(level.ProvinceId);
    AttackHeroesWithHigherHealth = province.AttackHeroesWithHigherHealth;
    Items = CloneItems(data.Items);

    const auto has = [&](GameLogicModifier modifier) {
        // Without tutorial modifiers each question is answered with false.
        return data.TutorialBattleModifiers && data.TutorialBattleModifiers->HasGameLogicModifier(modifier);
    };
    const EnemyList enemies = CreateEnemyWaves(level, has(GameLogicModifier::BattleGuaranteedHit),
                                               has(GameLogicModifier::GuaranteedSpawnAssassinEnemy));

    _loot = RandomizeLoot(level, Config(), Random, data.FreeHeroSlots, data.FreeWeaponSlots);
    if (!data.IsLevelCompleted) {
        // A negative amount must become 0 before the cast, since as a size_t it would turn into an
        // enormous number of copies.
        const auto tokens = static_cast<size_t>(std::max(0, province.LotteryTokenRewardAmount));
        _loot.ItemRewards.insert(_loot.ItemRewards.begin(), tokens, province.LotteryTokenReward);
    }
    // Comes after the tokens are added, so that they are spread as well: 3 tokens and 4 items make
    // 7 drops. Heroes are passed as a number because SpreadLoot does not count them itself.
    SpreadLoot(enemies, static_cast<int32_t>(_loot.HeroRewards.size()));
}

const LevelConfiguration& PveBattleLogic::GetLevelConfiguration(const LevelId& levelId) const {
    return Config().Map->GetLevelConfiguration(levelId);
}

std::shared_ptr<BattleResult> PveBattleLogic::GetBattleResult() const {
    auto result = NewResult<PveBattleResult>();
    // The common rules count only those of a horde who are on the field at the end.
    const EnemyList enemies = AllEnemies(HouseRules());
    DescribeWaves(*result, enemies);

    const EnemyList beaten = GLH::Where(enemies, [](const EnemyInstance* enemy) { return !enemy->IsAlive(); });
    // A single beaten enemy of the second season turns all the badges into that season's. If
    // nobody was beaten the first season is taken, with 0 badges.
    const bool isSeason2 = GLH::Any(
        beaten, [](const EnemyInstance* enemy) { return enemy->Configuration().Season == MapSeasons::Season2; });
    // This is a copy, so the badges never reach _loot, and asking for the result again does not
    // add them twice.
    BattleLoot loot = CollectedLoot();
    AddBadges(loot, GLH::Count(beaten, IsAssassin), isSeason2 ? MapSeasons::Season2 : MapSeasons::Season1);
    result->Rewards = loot.Entities();
    return result;
}

void PveBattleLogic::WinWithoutBattle(const LevelConfiguration& level, PveBattleResult& kills, BattleLoot& loot) {
    const EnemyList enemies = CreateEnemyWaves(level);
    for (const EnemyInstance* enemy : enemies) {
        // No check for being alive is made here, unlike in DescribeEnemies: these enemies were
        // never fought, and all of them count.
        AddKill(kills.EnemiesKilled, *enemy);
        if (enemy->Boss()) kills.BossEnemiesKilled++;
    }
    // The season follows from the level here, whereas GetBattleResult reads it from the beaten
    // enemies.
    AddBadges(loot, GLH::Count(enemies, IsAssassin), Config().Map->GetSeasonFromLevelId(level.Id));
}

void PveBattleLogic::AddBadges(BattleLoot& loot, int32_t assassins, MapSeasons season) const {
    // Three assassins at 5 badges each give 15; with no assassins the amount set is 0.
    const int32_t each = season == MapSeasons::Season2 ? BattleConfig().AssassinBadgesPerAssassinKilledSeason2
                                                       : BattleConfig().AssassinBadgesPerAssassinKilled;
    loot.SetAssassinBadges(assassins * each, season);
}

// ---- what a level gives ----

BattleLoot PveBattleLogic::RandomizeLoot(const LevelConfiguration& level, const LogicConfiguration& config,
                                         IRandom& random, int32_t freeHeroSlots, int32_t freeWeaponSlots) {
    // Works from its arguments alone and touches no state of the battle. The draws below run in a
    // fixed order, and swapping two of them would give other loot for the same random sequence.
    const BattleConfiguration& battle = *config.Battle;
    const ProvinceConfiguration& province = config.Map->GetProvinceConfiguration(level.ProvinceId);
    BattleLoot loot;
    // The extra comes on top of the level's own reward: for a maximum of 20, NextInt is given 21.
    // Iron and recruits follow the same pattern with their own maximums.
    loot.FoodReward = level.FoodReward + random.NextInt(battle.RewardExtraFoodMaximum + 1);
    loot.IronReward = level.IronReward + random.NextInt(battle.RewardExtraIronMaximum + 1);
    loot.RecruitsReward = level.RecruitsReward + random.NextInt(battle.RewardExtraRecruitsMaximum + 1);
    loot.ItemRewards = GetVictoryRewardItems(random, province);
    loot.XpReward = level.XpReward;
    loot.HeroRewards = GetHeroesReward(province, random, freeHeroSlots);
    loot.WeaponsReward = GetWeaponsReward(province, random, freeWeaponSlots);
    return loot;
}

std::vector<std::string> PveBattleLogic::GetVictoryRewardItems(IRandom& random, const ProvinceConfiguration& province) {
    using Province = ProvinceConfiguration;
    // The kinds are drawn in this order. Only weapon parts start at rarity 0, so only their draws
    // can come up empty.
    const ItemKind kinds[] = {
        {province.CraftingRewardLimit, province.CraftingRarityWeights, 1, &Province::GetPossibleCraftingIds},
        {province.AscensionRewardLimit, province.AscensionRarityWeights, 1, &Province::GetPossibleAscensionIds},
        {province.WeaponPartRewardLimit, province.WeaponPartRarityWeights, 0, &Province::GetPossibleWeaponPartIds},
    };
    std::vector<std::string> items;
    for (const ItemKind& kind : kinds) DrawItems(kind, province, random, items);
    const int32_t bookRarity = GameProgress::GetWeightedRandomIndex(random, province.SpecialLevelUpWeights);
    // At most one book is added. Index 0 means none, 3 takes the third entry, SkillbookRare, and
    // an index beyond the list is ignored.
    if (bookRarity >= 1 && bookRarity <= std::ssize(SkillbooksByRarity)) {
        items.emplace_back(At(SkillbooksByRarity, bookRarity - 1));
    }
    return items;
}

std::vector<std::string> PveBattleLogic::GetHeroesReward(const ProvinceConfiguration& province, IRandom& random,
                                                         int32_t freeSlots) {
    return PickRewards(province.RewardHeroes, province.HeroRewardWeights, freeSlots, random);
}

std::vector<std::string> PveBattleLogic::GetWeaponsReward(const ProvinceConfiguration& province, IRandom& random,
                                                          int32_t freeSlots) {
    // As with heroes, 0 free slots give an empty list, though the draw for the count has still
    // been made.
    return PickRewards(province.RewardWeapons, province.WeaponRewardWeights, freeSlots, random);
}

}  // namespace morvik
