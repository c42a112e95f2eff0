#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/json/enum_names.h"
#include "rules/common/entity.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/popups/told_again.h"

namespace morvik {

class ActivityManager;
class AnimatedRewardsList;
class RewardChest;
class StyledText;
class TextKey;
enum class IconType : int32_t;

MORVIK_ENUM(CollectItemsDialogStyle, Default, Mystic, Events, Bling)

// Rewards that were received, out of a chest, with a button to claim them. Opened without any, it waits for
// RevealRewards(), and closes when nothing is on its way any more. While it is open the bars do not count what it
// shows.
class CollectBundleItemsDialog : public AbstractDialog, public ITutorialHandler, public ToldAgain {
public:
    std::function<CollectBundleItemsDialog&(const std::vector<EntityIdWithAmount>& items)>
        OpenAnother;  // like this one

    std::string TrackingId() const override { return "CollectBundleItems"; }
    void ConfigureContent(std::vector<EntityIdWithAmount> items, bool animated, const TextKey& descriptionKey,
                          CollectItemsDialogStyle dialogStyle, bool isWarChestRewards, bool showDescription);
    CollectBundleItemsDialog& ComeFrom(IconType chest);  // the one that was tapped
    void RevealRewards(const std::vector<EntityIdWithAmount>& items, const std::string& nothingMessage);  // only once
    std::function<void()> ShowAgain() const override;

    // Their bodies lie with the tutorials: screens/tutorial/reward_steps.cpp.
    void CheckTutorials() override;
    void TriggerZombieBadgeTutorial();  // it begins once the rewards have come up

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void AllowClaim(bool allowed);
    void ShowAll();
    void HoldResourcesBack();
    Routine StartZombieBadgeTutorialWhenShown();

    engine::Handle<StyledText> _descriptionText, _nothingText;
    engine::Handle<AnimatedRewardsList> _rewardsList;
    engine::Handle<RewardChest> _chest;
    std::string _winSound;
    engine::Handle<ActivityManager> _activityManager;

    std::vector<EntityIdWithAmount> _items;
    std::optional<IconType> _chestLook;
    bool _animated = true;
    bool _isWarChestRewards = false;
    bool _rewardsReceived = false;
    Subscription _continuationEnded;

    COMPONENT(CollectBundleItemsDialog, AbstractDialog)
};

}  // namespace morvik
