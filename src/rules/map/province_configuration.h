#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "core/json/owned.h"
#include "rules/common/entity.h"
#include "rules/map/level_id.h"

namespace morvik {

class LogicConfiguration;
class TrainerRewardConfiguration;
enum class ElementType : int32_t;

class RewardItemConfiguration {
public:
    std::string Id;
    int32_t Weight = 0;

    MODEL(RewardItemConfiguration)
};

// By item id, the provinces in which it drops more often; their positions count from 1.
using ProbableItemProvinces = IndexedDictionary<std::string, OrderedSet<int32_t>>;

// What the victories in one province may give.
class ProvinceConfiguration {
public:
    static constexpr std::string_view HardModeSuffix = "_hardmode";

    static std::string GetIdForDifficulty(std::string_view provinceId, LevelDifficultyMode difficulty);
    static LevelDifficultyMode GetDifficulty(std::string_view provinceId);

    std::string Id;
    int32_t CraftingRewardLimit = 0;             // items for one victory
    std::vector<int32_t> CraftingRarityWeights;  // of the rarities 1 to 5
    int32_t AscensionRewardLimit = 0;
    std::vector<int32_t> AscensionRarityWeights;
    int32_t WeaponPartRewardLimit = 0;
    std::vector<int32_t> WeaponPartRarityWeights;  // that of no item first
    std::vector<int32_t> HeroRewardWeights;
    std::vector<int32_t> WeaponRewardWeights;
    bool AttackHeroesWithHigherHealth = false;
    std::vector<RewardItemConfiguration> RewardHeroes;
    std::vector<RewardItemConfiguration> RewardWeapons;
    Owned<TrainerRewardConfiguration> TrainerHeroReward;
    Owned<TrainerRewardConfiguration> TrainerWeaponReward;
    std::vector<int32_t> SpecialLevelUpWeights;
    std::vector<RewardItemConfiguration> IncreasedProbabilityItems;  // each Weight is a multiplier per mil
    std::string LotteryTokenReward;                                  // empty for none
    int32_t LotteryTokenRewardAmount = 0;
    ElementType ProhibitedElement{};
    std::vector<EntityIdWithAmount> ProvinceCompletionRewards;
    int32_t AssassinEnemyProbabilityPerMil = 0;

    // The items that can drop here, gathered by Init.
    std::vector<std::string> RewardCraftingItems;
    std::vector<std::string> RewardAscensionItems;
    std::vector<std::string> RewardWeaponPartItems;

    // The same with their weights, for a rarity from 1 to 5.
    const std::vector<RewardItemConfiguration>& GetPossibleCraftingIds(int32_t rarity) const;
    const std::vector<RewardItemConfiguration>& GetPossibleAscensionIds(int32_t rarity) const;
    const std::vector<RewardItemConfiguration>& GetPossibleWeaponPartIds(int32_t rarity) const;

    // `position` counts from 1 within the province's map; with `offset` it decides which items are open already.
    void Init(int32_t position, const LogicConfiguration& root, ProbableItemProvinces& probableItems, bool season2,
              int32_t offset);
    void Validate() const;

private:
    using Pool = std::array<std::vector<RewardItemConfiguration>, 5>;

    void CheckPools(int32_t position) const;

    Pool _craftingPool;
    Pool _ascensionPool;
    Pool _weaponPartPool;

    MODEL(ProvinceConfiguration)
};

}  // namespace morvik
