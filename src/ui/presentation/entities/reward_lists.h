#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/common/entity.h"
#include "rules/state/resource_type.h"

namespace morvik {

class InventoryConfiguration;
class ItemData;
class LogicConfiguration;
class LootConfiguration;
class MissionDefinition;
enum class ItemType : int32_t;

// Lists of rewards, made ready for a screen.
namespace CommonUtils {

using Entities = std::vector<EntityIdWithAmount>;

// ---- merging and sums ----

Entities GetUniqueEntitiesWithAmounts(const Entities& entities);  // each where it first stood
int32_t GetTotalEntityAmount(EntityType entityType, const Entities& entities);
IndexedDictionary<ResourceType, int32_t> ExtractResourceRewards(const Entities& entities);  // gems, food and iron
Entities GetMissionRewards(const MissionDefinition* mission);

// ---- order: below 0 when the first is worth less ----

int CompareEntities(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                    const LogicConfiguration& config, bool useTotalValue = false);
int CompareTypes(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                 const LogicConfiguration& config);  // trainers count as recruits
int CompareGoldValue(const EntityIdWithAmount& entity1, const EntityIdWithAmount& entity2,
                     const LogicConfiguration& config, bool useTotalValue);
int CompareItemPrioritizationInRewards(const std::string& item1, const std::string& item2,
                                       const LogicConfiguration& config);
int CompareItemTypesInRewards(const std::string& item1, const std::string& item2, const LogicConfiguration& config);
int CompareItemTypesInInventory(ItemType item1, ItemType item2);
int CompareItemDatas(const ItemData& item1, const ItemData& item2);  // the other way: the rarest first, then by id

// Merged, and from the highest to the lowest by CompareEntities(): what reward screens show.
Entities MergeAndRankRewards(const Entities& entities, const LogicConfiguration& config, bool useTotalValue = false);
// The highest first, by type and worth alone.
Entities SortEntities(Entities entities, const LogicConfiguration& config, bool sortPerGoldValueOfSingleEntity);
Entities StackAndSortEntities(Entities entities, const LogicConfiguration& config, bool sortPerGoldValueOfSingleEntity);

// ---- what a loot table can give ----

// One of each, in any order. Rare materials and battle items, picked at random, fill it up to `maxItems`.
Entities GetPossibleRewards(const LogicConfiguration& config, const LootConfiguration& lootConfig, int32_t maxItems);
// Of three stars and more.
std::vector<std::string> GetPossibleItems(const InventoryConfiguration& inventoryConfig, ItemType itemType,
                                          std::span<const int32_t> rarityWeights);

}  // namespace CommonUtils
}  // namespace morvik
