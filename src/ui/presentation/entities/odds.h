#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "rules/common/text_key.h"

namespace morvik {

class ChestProductDefinition;
class ConfigurationManager;
class LogicConfiguration;
class LootConfiguration;
class LotteryProductDefinition;
class ScheduledLotteryState;

// What the player is told about his chances.
namespace CommonUtils {

// A line for each rarity of each group of a summon. With a state whose period features one hero or weapon, it is named.
std::vector<TextKey> GetOddsInfo(const LotteryProductDefinition& product, const LogicConfiguration& config,
                                 const ScheduledLotteryState* scheduledLotteryState);

// How many things a chest holds, and which.
TextKey GetItemOddsInfo(const ChestProductDefinition& chestProduct, ConfigurationManager& configurationManager);

// One category of a loot table.
struct AppearanceRateData {
    // The first weight is that of nothing; the keys name the others.
    AppearanceRateData(std::span<const int32_t> lootWeights, const std::vector<TextKey>& appearanceRateTypeKeys,
                       int32_t draws, TextKey titleKey, std::string separatorKey = "$|");

    TextKey TitleKey;
    int32_t Draws;  // 0 hides it
    std::string SeparatorKey;
    std::vector<std::pair<TextKey, int32_t>> AppearanceRates;  // in whole per cent
};

std::vector<AppearanceRateData> GetAppearanceRateData(const LootConfiguration& loot);
std::vector<TextKey> GetAppearanceRateFormattedTextKeys(const LootConfiguration& loot);  // lines

}  // namespace CommonUtils
}  // namespace morvik
