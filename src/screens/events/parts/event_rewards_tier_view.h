#pragma once

#include <cstdint>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/common/entity.h"
#include "rules/common/text_key.h"

namespace morvik {

class ActivityManager;
class CustomButton;
class GridItem;
class RankRewards;
class StyledText;

// The ranks of one tier of rank rewards.
struct RankTier {
    TextKey Label;  // "Rank 1", "Ranks 2 - 10", "Ranks 501 and lower"
    int32_t Rank;   // the best of them
};
std::vector<RankTier> GetRankTiers(const RankRewards& rewards);  // in their order: the widest first

// What some ranks win, or what a finished line gives: "templates/events/rewards_tier". It sets its own height.
class EventRewardsTierView : public ZorBehaviour {
public:
    enum class TierType { YourRewards, Rank, Completion };
    static constexpr float Padding = 116;

    void Configure(const std::vector<EntityIdWithAmount>& entities, const TextKey& requirementsKey, TierType type,
                   bool isMercenaryEvent, bool collected);
    void Clear();  // gives its tiles back to their pool: call it before destroying the view

private:
    engine::Handle<StyledText> _requirementsText;
    engine::Handle<engine::Object> _grid, _backgroundOverlay, _claimedObject;
    engine::Handle<CustomButton> _infoButton;
    engine::Handle<ActivityManager> _activityManager;
    std::vector<engine::Handle<GridItem>> _items;

    COMPONENT(EventRewardsTierView, ZorBehaviour)
};

}  // namespace morvik
