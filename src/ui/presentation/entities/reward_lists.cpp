/*
 * Merges, ranks and collects rewards for display. Ranking rests on two tables of priorities: the
 * comparisons return a sign, going from the entity's type over the kind of item to its worth, and
 * the sorting functions turn that order round so that the highest comes first. Whether equal
 * rewards are merged before or after sorting differs between the functions and changes the result.
 * For loot tables the code lists what could be drawn, taking each position with a positive weight,
 * and fills the list up from a shuffled pool of items. The entity lists passed in are left as they
 * are; results are new lists.
 */
#include "ui/presentation/entities/reward_lists.h"

#include <algorithm>

#include "client/runtime/ui_tools.h"
#include "core/support/string_utils.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/rewards/entity_values.h"

namespace morvik::CommonUtils {

namespace {

// The higher number comes first. Equal numbers, as for the two VIP types, leave the decision to
// the next comparison. Types that are not listed rank as 0, below all of these.
constexpr std::pair<EntityType, int> EntityTypePriority[] = {
    {EntityType::Gold, 107},
    {EntityType::Xp, 106},
    {EntityType::Hero, 105},
    {EntityType::Weapon, 103},
    {EntityType::SeasonPass, 102},
    {EntityType::VipPass, 101},
    {EntityType::VipBoost, 101},
    {EntityType::Avatar, 100},
    {EntityType::AvatarBackground, 99},
    {EntityType::AvatarPin, 98},
    {EntityType::HeroCapIncrease, 90},
    {EntityType::WeaponCapIncrease, 89},
    {EntityType::TeamSlot, 88},
    {EntityType::Item, 10},
    {EntityType::Recruits, 3},
    {EntityType::Food, 2},
    {EntityType::Iron, 1},
};

constexpr std::pair<ItemType, int> ItemTypePriority[] = {
    {ItemType::PiggyBankBag, 50}, {ItemType::LotteryToken, 41},  {ItemType::Refill, 30},
    {ItemType::HeroEmblem, 20},   {ItemType::Other, 10},         {ItemType::HeroCrafting, 5},
    {ItemType::WeaponPart, 4},    {ItemType::SpecialLevelUp, 3}, {ItemType::EventBattle, 2},
    {ItemType::Battle, 2},        {ItemType::ItemCrafting, 1},
};

// Returns 0 for a type that is not in the table, so a listed type needs a rank above 0 to stand
// before the unlisted ones.
template <class Type, size_t Count>
int RankIn(const std::pair<Type, int> (&ranks)[Count], Type type) {
    for (const auto& [ranked, rank] : ranks) {
        if (ranked == type) return rank;
    }
    return 0;
}

// Gives -1, 0 or 1 without subtracting the values, which could overflow. It also takes bools,
// where true counts as the greater.
int OrderOf(int first, int second) { return (first > second) - (first < second); }

// A trainer gets the rank of recruits, 3, instead of the 105 of a hero or the 103 of a weapon,
// which puts it after ordinary items. The type is checked first, so a configuration is looked up
// only for an id of its own kind.
int RewardRank(const EntityIdWithAmount& entity, const LogicConfiguration& config) {
    const std::string id = entity.Id.value_or("");
    const bool trainer = (entity.Type == EntityType::Hero && config.Battle->GetHeroConfig(id).IsTrainer) ||
                         (entity.Type == EntityType::Weapon && config.Battle->GetWeaponConfig(id).IsTrainer);
    return RankIn(EntityTypePriority, trainer ? EntityType::Recruits : entity.Type);
}

std::string WithoutTitanMarks(std::string id) {
    constexpr std::string_view mark = "titan_";
    // The search goes on from where the mark was cut out, because the rest of the id has moved
    // there. "titan_titan_x" therefore becomes "x".
    for (size_t at = id.find(mark); at != std::string::npos; at = id.find(mark, at)) id.erase(at, mark.size());
    return id;
}

// The positions that can be drawn; position 0 is nothing.
std::vector<int32_t> PossiblePicks(std::span<const int32_t> weights) {
    std::vector<int32_t> picks;
    for (size_t i = 1; i < weights.size(); i++) {
        if (weights[i] > 0) picks.push_back(static_cast<int32_t>(i));
    }
    return picks;
}

void AddPossibleFighters(Entities& rewards, EntityType type, std::span<const int32_t> weights,
                         const BattleConfiguration::IdsPerRarity& ids) {
    for (const int32_t rarity : PossiblePicks(weights)) {
        // Rarity 1 is at position 0 of `ids`, hence the shift by one. All ids of a drawable rarity
        // are added, and `at` throws if there are more weights than rarities.
        for (const std::string& id : ids.at(rarity - 1)) rewards.push_back({type, id, 1});
    }
}

void AddPossibleFixedItems(Entities& rewards, const LootConfiguration& loot) {
    const auto add = [&](std::span<const int32_t> weights, const auto& ids) {
        for (const int32_t pick : PossiblePicks(weights)) {
            // The value lists keep a place for nothing at position 0, as the weights do, so the
            // position is used unshifted here.
            rewards.push_back({EntityType::Item, std::string(ids.at(pick)), 1});
        }
    };
    add(loot.TokenRewardWeights, LootConfiguration::TokenRewardValues);
    add(loot.RefillItemWeights, LootConfiguration::RefillItemValues);
    add(WeightsOrNone(loot.RefillFoodItemWeights), LootConfiguration::RefillFoodItemValues);
    add(WeightsOrNone(loot.RefillIronItemWeights), LootConfiguration::RefillIronItemValues);
    add(loot.SkillbookWeights, LootConfiguration::SkillbookValues);
}

// An id that stands in it more often is picked sooner.
std::vector<std::string> RandomItemPool(const InventoryConfiguration& inventory, const LootConfiguration& loot) {
    std::vector<std::string> pool;
    const auto add = [&](size_t times, ItemType type, std::span<const int32_t> weights) {
        const std::vector<std::string> ids = GetPossibleItems(inventory, type, weights);
        // Repeating the whole block of ids is what raises their chance once the pool is shuffled.
        for (size_t i = 0; i < times; i++) pool.insert(pool.end(), ids.begin(), ids.end());
    };
    // The comparison turns into 0 or 1: a table that makes no draws of this type adds none of its
    // ids, and a higher number of draws doesn't add them more often.
    add(loot.CraftingRewardDraws > 0, ItemType::ItemCrafting, loot.CraftingRarityWeights);
    add(loot.AscensionRewardDraws > 0, ItemType::HeroCrafting, loot.AscensionRarityWeights);
    add(loot.WeaponPartRewardDraws > 0, ItemType::WeaponPart, loot.WeaponPartRarityWeights);
    add(loot.BattleItemRewardDraws > 0, ItemType::Battle, loot.BattleItemRarityWeights);
    const auto emblems = WeightsOrNone(loot.HeroEmblemsWeights);
    // Emblems and reset tokens have no draw count here, so their ids go in once for each drawable
    // weight: {0, 0, 0, 4, 1} has two of them and adds the ids twice.
    add(PossiblePicks(emblems).size(), ItemType::HeroEmblem, emblems);
    const auto resets = WeightsOrNone(loot.HeroTalentsResetTokenWeights);
    add(PossiblePicks(resets).size(), ItemType::Other, resets);
    return pool;
}

}  // namespace

// ---- merging and sums ----

Entities GetUniqueEntitiesWithAmounts(const Entities& entities) {
    Entities merged;
    for (const EntityIdWithAmount& entity : entities) {
        const auto same = std::find_if(merged.begin(), merged.end(), [&](const EntityIdWithAmount& other) {
            // A missing id equals an empty one, so two stacks of gold merge whichever way they are
            // written. Gold 5, an item and gold 7 become gold 12 and the item.
            return other.Type == entity.Type && other.Id.value_or("") == entity.Id.value_or("");
        });
        if (same == merged.end()) {
            merged.push_back(entity);
        } else {
            same->Amount += entity.Amount;
        }
    }
    return merged;
}

int32_t GetTotalEntityAmount(EntityType entityType, const Entities& entities) {
    int32_t total = 0;
    // Ids play no part: different items add up to one number.
    for (const EntityIdWithAmount& entity : entities) total += entity.Type == entityType ? entity.Amount : 0;
    return total;
}

IndexedDictionary<ResourceType, int32_t> ExtractResourceRewards(const Entities& entities) {
    IndexedDictionary<ResourceType, int32_t> amounts;
    for (const EntityIdWithAmount& entity : entities) {
        const ResourceType resource = entity.Type == EntityType::Gold   ? ResourceType::Gold
                                      : entity.Type == EntityType::Food ? ResourceType::Food
                                      : entity.Type == EntityType::Iron ? ResourceType::Iron
                                                                        : ResourceType::None;
        // The first entity of a resource already brings in the sum over the whole list, so later
        // ones are skipped; adding them again would count them twice.
        if (resource == ResourceType::None || amounts.ContainsKey(resource)) continue;
        amounts.Add(resource, GetTotalEntityAmount(entity.Type, entities));
    }
    return amounts;
}

Entities GetMissionRewards(const MissionDefinition* mission) {
    if (!mission) return {};
    Entities rewards = mission->Entities;
    // Works on a copy, so the mission's definition keeps its own list. The gold reward goes to the
    // front as an entry of its own and isn't merged with gold that the list may already hold.
    if (mission->GoldReward > 0) rewards.insert(rewards.begin(), {EntityType::Gold, {}, mission->GoldReward});
    return rewards;
}

// ---- order ----

int CompareEntities(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                    const LogicConfiguration& config, bool useTotalValue) {
    // Each step decides only if the one before it was a tie, so a higher type wins whatever the
    // worth.
    if (const int byType = CompareTypes(entity1, entity2, config)) return byType;
    // A tie in rank doesn't mean the same type: a trainer ties with recruits. The checks on items
    // need two item ids, so they are kept to this case.
    if (entity1.Type == EntityType::Item && entity2.Type == EntityType::Item) {
        const std::string item1 = entity1.Id.value_or(""), item2 = entity2.Id.value_or("");
        // Comes before the kind, so a prioritized lottery token stands ahead of a piggy bank bag
        // although its kind ranks lower, 41 against 50.
        if (const int byFlag = CompareItemPrioritizationInRewards(item1, item2, config)) return byFlag;
        if (const int byKind = CompareItemTypesInRewards(item1, item2, config)) return byKind;
    }
    return CompareGoldValue(entity1, entity2, config, useTotalValue);
}

int CompareTypes(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                 const LogicConfiguration& config) {
    return OrderOf(RewardRank(entity1, config), RewardRank(entity2, config));
}

int CompareGoldValue(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                     const LogicConfiguration& config, bool useTotalValue) {
    return OrderOf(GetGoldValue(entity1, config, useTotalValue), GetGoldValue(entity2, config, useTotalValue));
}

int CompareItemPrioritizationInRewards(const std::string& item1, const std::string& item2,
                                       const LogicConfiguration& config) {
    const auto prioritized = [&](const std::string& id) {
        const auto* token = config.Inventory->GetItem(id).As<LotteryTokenItemConfiguration>();
        // An item that is not a lottery token gives a null pointer here and counts as not
        // prioritized.
        return token && token->PrioritizeInRewards;
    };
    return OrderOf(prioritized(item1), prioritized(item2));
}

int CompareItemTypesInRewards(const std::string& item1, const std::string& item2, const LogicConfiguration& config) {
    return CompareItemTypesInInventory(config.Inventory->GetItem(item1).ItemType(),
                                       config.Inventory->GetItem(item2).ItemType());
}

int CompareItemTypesInInventory(ItemType item1, ItemType item2) {
    return OrderOf(RankIn(ItemTypePriority, item1), RankIn(ItemTypePriority, item2));
}

int CompareItemDatas(const ItemData& item1, const ItemData& item2) {
    // The arguments are swapped to put the rarest first in an ascending sort: rarities 5 and 3
    // compare as 3 to 5, which gives -1.
    if (const int byRarity = OrderOf(item2.Config->Rarity, item1.Config->Rarity)) return byRarity;
    // Leaving out the marks lets items whose ids differ only by them sort side by side.
    return StringUtils::Compare(WithoutTitanMarks(item1.Id), WithoutTitanMarks(item2.Id));
}

Entities MergeAndRankRewards(const Entities& entities, const LogicConfiguration& config, bool useTotalValue) {
    // Merging comes first, so the comparison sees the summed amounts.
    Entities rewards = GetUniqueEntitiesWithAmounts(entities);
    // The sort is stable: rewards that tie stay in the order in which they first appeared. The
    // test has to be strictly above 0, because std::stable_sort needs equal elements to compare as
    // false both ways.
    std::stable_sort(rewards.begin(), rewards.end(), [&](const auto& first, const auto& second) {
        return CompareEntities(first, second, config, useTotalValue) > 0;
    });
    return rewards;
}

Entities SortEntities(Entities entities, const LogicConfiguration& config, bool sortPerGoldValueOfSingleEntity) {
    const auto worth = [&](const EntityIdWithAmount& entity) {
        // Pairs compare by rank first and by worth only on a tie. The rank is taken straight from
        // the type, so trainers stand among heroes and weapons here, unlike in CompareEntities().
        // The flag is turned round because GetGoldValue() takes the opposite one.
        return std::pair(RankIn(EntityTypePriority, entity.Type),
                         GetGoldValue(entity, config, !sortPerGoldValueOfSingleEntity));
    };
    std::stable_sort(entities.begin(), entities.end(),
                     [&](const auto& first, const auto& second) { return worth(first) > worth(second); });
    return entities;
}

Entities StackAndSortEntities(Entities entities, const LogicConfiguration& config,
                              bool sortPerGoldValueOfSingleEntity) {
    // Sorts before merging, the reverse of MergeAndRankRewards(). A stack takes the place of its
    // first part, and its summed worth doesn't move it: two single items worth 10 each stay behind
    // another worth 15, though together they are worth 20.
    return GetUniqueEntitiesWithAmounts(SortEntities(std::move(entities), config, sortPerGoldValueOfSingleEntity));
}

// ---- what a loot table can give ----

Entities GetPossibleRewards(const LogicConfiguration& config, const LootConfiguration& lootConfig, int32_t maxItems) {
    const BattleConfiguration& battle = *config.Battle;
    Entities rewards;
    if (lootConfig.HeroRewardDraws > 0) {
        AddPossibleFighters(rewards, EntityType::Hero, WeightsOrNone(lootConfig.HeroRewardRarityWeights),
                            battle.GetPossibleHeroIdsPerRarity(ElementType::All, false, "", MapSeasons::Season1,
                                                               SeasonAssociationFilter::None, true, ""));
    }
    if (lootConfig.WeaponRewardDraws > 0) {
        AddPossibleFighters(rewards, EntityType::Weapon, WeightsOrNone(lootConfig.WeaponRewardRarityWeights),
                            battle.GetPossibleWeaponIdsPerRarity(ElementType::All, true, true, "", ""));
    }
    if (!PossiblePicks(lootConfig.GoldRewardWeights).empty()) rewards.push_back({EntityType::Gold, {}, 1});
    AddPossibleFixedItems(rewards, lootConfig);

    for (const std::string& id : UiTools::Randomize(RandomItemPool(*config.Inventory, lootConfig))) {
        // std::ssize() is signed, so a limit of zero or less simply adds nothing from the pool.
        if (std::ssize(rewards) >= maxItems) break;
        const EntityIdWithAmount item{EntityType::Item, id, 1};
        // The pool holds repeats and may hold ids that are already listed. They are skipped and
        // don't count towards the limit. The amount of 1 matches that of the fixed items, so the
        // comparison can find them.
        if (std::find(rewards.begin(), rewards.end(), item) == rewards.end()) rewards.push_back(item);
    }
    return UiTools::Randomize(std::move(rewards));
}

std::vector<std::string> GetPossibleItems(const InventoryConfiguration& inventoryConfig, ItemType itemType,
                                          std::span<const int32_t> rarityWeights) {
    constexpr int32_t rare = 3;
    std::vector<std::string> ids;
    // The position of a weight is read as the rarity: {0, 5, 5, 5, 0, 1} allows 1, 2, 3 and 5, of
    // which 3 and 5 are kept.
    for (const int32_t rarity : PossiblePicks(rarityWeights)) {
        if (rarity < rare) continue;
        for (const ItemConfiguration* item : inventoryConfig.GetItems(itemType, rarity, true)) ids.push_back(item->Id);
    }
    return ids;
}

}  // namespace morvik::CommonUtils
