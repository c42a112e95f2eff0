#pragma once

#include <cstdint>
#include <vector>

#include "core/json/model.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/rewards/titan_loot_configuration.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class AllianceConfiguration {
public:
    int32_t MaxTitanEnergy = 0;
    TimedResourceConfiguration TitanEnergy;
    int32_t PlayerLevelRequirementForWar = 0;
    int32_t PrivateTemplateMessageExpirationTime = 0;  // seconds
    int32_t NumberOfBestHeroesForCalculatingWarScore = 0;
    std::vector<EntityIdWithAmount> JoinAllianceRewards;
    IndexedDictionary<std::string, ExtraTitanLootConfiguration> TitanExtraLoot;  // by enemy id

    // By reward tier, from 1.
    std::vector<LootConfiguration> TitanLootTiers;
    std::vector<RareTitanLootConfiguration> RareTitanLootTiers;
    std::vector<LootConfiguration> WarLootTiers;
    std::vector<LootConfiguration> WarChestLootTiers;

    MODEL(AllianceConfiguration)
};

}  // namespace morvik
