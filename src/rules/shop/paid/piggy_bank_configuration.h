#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

class PiggyBankConfiguration {
public:
    static constexpr int32_t MaxBags = 5;

    // The rarities of a bag.
    static constexpr int32_t CommonBag = 0;
    static constexpr int32_t RareBag = 1;
    static constexpr int32_t EpicBag = 2;

    bool Disabled = false;
    int32_t PlayerLevelRequirement = 0;
    int32_t NextBagMinTimeSeconds = 0;
    int32_t NextBagMaxTimeSeconds = 0;
    int32_t MinBagCountToNextRare = 0;
    int32_t MaxBagCountToNextRare = 0;
    int32_t MinBagCountToNextEpic = 0;
    int32_t MaxBagCountToNextEpic = 0;
    std::string CommonBagContentsId;                  // this and the next ids name custom offer contents
    std::vector<std::string> RareBagLootContentsIds;  // a bag offers one entry of each of the first three
    std::vector<std::string> EpicBagLootContentsIds;
    int32_t BonusBagItemsAmount = 0;
    std::string BonusBagLootContentsId;
    std::string CommonBagItemId;  // the items that show a bag among loot
    std::string RareBagItemId;
    std::string EpicBagItemId;
    LootConfiguration TrashBagLoot;

    const std::string& GetBagItemId(int32_t rarity) const;

    MODEL(PiggyBankConfiguration)
};

}  // namespace morvik
