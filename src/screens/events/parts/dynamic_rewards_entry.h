#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "rules/common/entity.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

namespace engine {
class Image;
}
class ActivityManager;
class ConfigurationManager;
class CustomButton;
class DynamicEventRewards;
class GridItem;
class LootConfiguration;
class StyledText;

// One row of the rewards of a tournament or a raid season: "templates/events/rewards_entry", 900 wide. It gives a group
// its own height.
class DynamicRewardsEntry : public ZorBehaviour {
public:
    using Entities = std::vector<EntityIdWithAmount>;

    // One kind of thing that a loot table draws.
    struct AppearanceRateData {
        // The first weight is that of nothing; the labels belong to the others.
        AppearanceRateData(std::span<const int32_t> lootWeights, const std::vector<TextKey>& appearanceRateTypeKeys,
                           int32_t draws, TextKey titleKey, std::string separatorKey);

        std::vector<std::pair<TextKey, int32_t>> AppearanceRates;  // per cent
        int32_t Draws;                                             // 0 when it never gives anything
        TextKey TitleKey;
        std::string SeparatorKey;
    };

    std::string TierId;

    // Of a raid season: a tier, whose rewards come by ShuffleBundleItems(), or ranks with theirs.
    void Configure(const std::string& id, const TextKey& rankKey, bool isTier, bool isCurrentReward, bool isExample,
                   bool allowBigInfoButton, const Entities& rewards);
    // Of a tournament. The prefix gets ".rewards.tier.info.description", ".guaranteed.title" and ".odds.title".
    void Configure(const DynamicEventRewards& reward, const TextKey& lootTierTextKey,
                   const std::string& infoTextKeyPrefix, int32_t currentRewardTier, bool canShowRewardTier,
                   int32_t index);
    void ShuffleBundleItems(Entities entities);  // examples; only while the row is shown
    void ShowTooltip(bool isTier);

    static std::vector<AppearanceRateData> GetAppearanceRateData(const LootConfiguration& loot);
    static std::vector<TextKey> GetAppearanceRateFormattedTextKeys(
        const std::vector<AppearanceRateData>& appearanceRateDataList);
    std::vector<TextKey> GetGuaranteedLootFormattedTextKeys(const Entities& loot);

private:
    void ShowLootTierInfo(const DynamicEventRewards& reward, const TextKey& title, const std::string& prefix);
    void ClearCells();
    GridItem& AddCell();
    void FitHeight(size_t cells);
    Routine Shuffler();
    Routine ShuffleItemOfIndex(size_t index);

    engine::Handle<StyledText> _lootDescriptionText;
    engine::Handle<engine::Object> _exampleLoot, _rewardsParent, _currentRewardTierObjects, _blocker;
    engine::Handle<engine::Image> _chest;
    SpriteRef _chestRank;
    engine::Handle<CustomButton> _infoButton, _infoButtonBig;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ActivityManager> _activityManager;

    std::vector<engine::Handle<GridItem>> _itemInstances;
    Entities _entities;
    size_t _guaranteedCells = 0;
    TaskTag _shuffleTag{"reward_loot_shuffle"};

    COMPONENT(DynamicRewardsEntry, ZorBehaviour)
};

}  // namespace morvik
