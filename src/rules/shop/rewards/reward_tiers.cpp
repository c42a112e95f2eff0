/*
 * Turns results of play into loot: a reward tier picks a row of a loot table, which goes to
 * ApplyLoot with a random source. Titan and war rewards build that source from a seed, so the seed
 * fixes the sequence of random numbers; the others use the source passed in. Rare titans add a
 * second part, which GetExtraTitanLoot works out and ApplyExtraTitanLootIfNeeded donates. Reward
 * tiers count from 1 and rows from 0, hence the subtraction of 1.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/rewards/titan_loot_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The loot of titans, wars, wanted missions and adverts.

namespace morvik {

MODEL_MEMBERS(RareTitanLootConfiguration) = {MEMBER(MapSeasonCoinsWeights), MEMBER(HeroEmblemsWeights)};
MODEL_MEMBERS(ExtraTitanLootConfiguration) = {MEMBER(Id), MEMBER(RewardItem)};

void RareTitanLootConfiguration::Init() {
    if (MapSeasonCoinsWeights.empty()) MapSeasonCoinsWeights = {1};
    // Pads a short list with weights of 0 and never cuts a long one: for a table of five values,
    // {3, 1} becomes {3, 1, 0, 0, 0}.
    MapSeasonCoinsWeights.resize(
        std::max(MapSeasonCoinsWeights.size(), LootConfiguration::MapSeasonCoinsValues.size()));
    // Unlike the coins, a list that is configured is taken as it is, without padding.
    if (HeroEmblemsWeights.empty()) HeroEmblemsWeights = {1, 0, 0, 0, 0, 0, 0, 0, 0};
}

ShopLogic::Entities ShopLogic::ApplyTitanReward(int32_t rewardTier, const std::string& titan, int32_t seed,
                                                bool isReducedLoot, bool& extraLootRewarded) {
    const LogicConfiguration& config = *_gameProgress->Config;
    DeterministicRandom random = DeterministicRandom::WithSeed(seed);
    Entities loot = ApplyLoot(OwedRow(config, config.Alliance->TitanLootTiers, rewardTier - 1), random);
    // Set before the early return, so that the caller's flag is also defined for reduced loot.
    extraLootRewarded = false;
    if (isReducedLoot) return loot;
    // Draws from the same generator after the main loot, so changing the order would change the
    // result for a given seed. The extra part is donated within this call; adding it to the list
    // only reports it.
    const Entities extra = ApplyExtraTitanLootIfNeeded(rewardTier, titan, random, extraLootRewarded);
    loot.insert(loot.end(), extra.begin(), extra.end());
    return loot;
}

ShopLogic::Entities ShopLogic::ApplyExtraTitanLootIfNeeded(int32_t rewardTier, const std::string& titan,
                                                           IRandom& random, bool& extraLootRewarded) {
    const Entities extra = GetExtraTitanLoot(rewardTier, titan, random, *_gameProgress->Config, extraLootRewarded);
    DonateEntities(extra);
    return extra;
}

// Only computes, and leaves donating to the caller. The draws come in a fixed order: coins, number
// of emblems and, if that is above 0, the kind of emblem.
ShopLogic::Entities ShopLogic::GetExtraTitanLoot(int32_t rewardTier, const std::string& titan, IRandom& random,
                                                 const LogicConfiguration& logicConfiguration,
                                                 bool& extraLootRewarded) {
    const auto* const enemy = logicConfiguration.Battle->Enemies.TryGetValue(titan);
    // A titan that is not configured is accepted only under HouseRules, and then gives no extra
    // loot.
    GLH::Assert(enemy || logicConfiguration.HouseRules);
    // Tells that the titan is rare, not that something was won: if both draws come to 0, the list
    // is empty while the flag is true.
    extraLootRewarded = enemy && (*enemy)->Type == EnemyType::RareTitan;
    if (!extraLootRewarded) return {};
    const RareTitanLootConfiguration& tier =
        OwedRow(logicConfiguration, logicConfiguration.Alliance->RareTitanLootTiers, rewardTier - 1);
    const InventoryConfiguration& inventory = *logicConfiguration.Inventory;
    Entities loot;

    const int32_t coins = At(LootConfiguration::MapSeasonCoinsValues,
                             GameProgress::GetWeightedRandomIndex(random, tier.MapSeasonCoinsWeights));
    if (coins > 0) loot.push_back({EntityType::Item, inventory.CurrentLootMapSeasonCoinId, coins});

    const int32_t emblems = At(LootConfiguration::HeroClassEmblemsValues,
                               GameProgress::GetWeightedRandomIndex(random, tier.HeroEmblemsWeights));
    if (emblems > 0) {
        const auto kinds = inventory.GetItems(ItemType::HeroEmblem, 0, false);
        // The index has to lie below the size of the list, so the inventory must hold at least one
        // emblem.
        loot.push_back({EntityType::Item, At(kinds, random.NextInt(static_cast<int32_t>(kinds.size())))->Id, emblems});
    }
    return loot;
}

ShopLogic::Entities ShopLogic::ApplyAllianceWarReward(int32_t rewardTier, int32_t seed) {
    const LogicConfiguration& config = *_gameProgress->Config;
    DeterministicRandom random = DeterministicRandom::WithSeed(seed);
    return ApplyLoot(OwedRow(config, config.Alliance->WarLootTiers, rewardTier - 1), random);
}

ShopLogic::Entities ShopLogic::ApplyWantedMissionReward(int32_t rewardTier, IRandom& random) {
    const LogicConfiguration& config = *_gameProgress->Config;
    return ApplyLoot(*OwedRow(config, config.Missions->WantedMissionLootTiers, rewardTier - 1), random);
}

ShopLogic::Entities ShopLogic::ApplyRaidsWantedMissionRewards(IRandom& random) {
    const LogicConfiguration& config = *_gameProgress->Config;
    // GetIndex already gives a row index, so nothing is subtracted here.
    const int32_t tier = config.Raids->RaidTiers.GetIndex(_gameProgress->RaidTier());
    return ApplyLoot(OwedRow(config, config.Raids->WantedMissionLootTiers, tier), random);
}

ShopLogic::Entities ShopLogic::ApplyVideoAdsReward(IRandom& random) {
    return ApplyLoot(*_gameProgress->Config->Base->VideoAdsLoot, random);
}

}  // namespace morvik
