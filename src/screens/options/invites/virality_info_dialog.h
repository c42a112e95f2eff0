/*
 * Declares one dialog class that can carry several messages about invites. A caller picks the form
 * through one of three Configure methods: an error with an action to run on confirmation, a piece
 * of news with its own button text, or a list of rewards. The chosen texts, items and tracking id
 * are kept in the instance.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class AnimatedRewardsList;
class GameProgressManager;
class StyledText;

// All that invites have to say: an error, a greeting, that they are unlocked, and the welcome gift.
class ViralityInfoDialog : public AbstractDialog, public ITutorialHandler {
public:
    void ConfigureError(std::string trackingId, const TextKey& message, std::function<void()> onConfirmed);
    void ConfigureNews(std::string trackingId, const TextKey& message, const char* buttonKey);
    void ConfigureReward(std::vector<EntityIdWithAmount> items);

    // Comes from the instance and not from the class, because one class stands for several
    // messages. It is empty until something sets it.
    std::string TrackingId() const override { return _trackingId; }
    void CheckTutorials() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetButton(const char* key, std::function<void()> afterClosing);
    void HoldBackResources();

    engine::Handle<StyledText> _messageText;
    engine::Handle<GenericButton> _button;
    engine::Handle<engine::Object> _errorImage;
    engine::Handle<engine::Object> _rewardImages;
    engine::Handle<engine::Object> _rewardListContainer;
    engine::Handle<AnimatedRewardsList> _rewardsList;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<GameProgressManager> _progressManager;
    std::string _winSound;
    std::string _trackingId;
    std::vector<EntityIdWithAmount> _items;

    COMPONENT(ViralityInfoDialog, AbstractDialog)
};

}  // namespace morvik
