#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"

namespace morvik {

// What a rare titan gives on top of its loot, in one reward tier: weights over the value tables of LootConfiguration.
class RareTitanLootConfiguration {
public:
    std::vector<int32_t> MapSeasonCoinsWeights;
    std::vector<int32_t> HeroEmblemsWeights;

    void Init();  // an empty list comes to draw the table's first value

    MODEL(RareTitanLootConfiguration)
};

// The item that the titan screens show as one titan's own reward.
class ExtraTitanLootConfiguration {
public:
    std::string Id;  // of the enemy
    std::string RewardItem;

    MODEL(ExtraTitanLootConfiguration)
};

}  // namespace morvik
