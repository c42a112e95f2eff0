#pragma once

#include <string>
#include <vector>

#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

class ActivityManager;
class FacebookSocialLoginHelper;
class GameProgressManager;
class SocialLoginHelper;
class StyledText;

// Shows how the connection to the social network stands, and its reward while that is to be had. Its owner binds the
// button.
class FacebookButton : public ZorBehaviour {
public:
    GenericButton& Button() const { return *_button; }

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }

private:
    void Refresh();

    engine::Handle<GenericButton> _button;
    engine::Handle<StyledText> _statusText;
    engine::Handle<engine::Object> _rewardObjects;
    engine::Handle<StyledText> _rewardGems;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<FacebookSocialLoginHelper> _facebookSocialLoginHelper;
    std::vector<Subscription> _subscriptions;

    COMPONENT(FacebookButton, ZorBehaviour)
};

// Offers gems for connecting, and afterwards hands them over.
class FacebookConnectDialog : public AbstractDialog {
public:
    void ConfigureContent(bool giveReward);

    std::string TrackingId() const override { return "FacebookConnect"; }
    bool AllowsPopups() const override { return true; }

private:
    void Connect();
    void AnimateRewardAndClose();

    engine::Handle<GenericButton> _connectButton;
    engine::Handle<GenericButton> _collectButton;
    engine::Handle<StyledText> _message;
    engine::Handle<StyledText> _gemReward;
    engine::Handle<StyledText> _reminderText;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<SocialLoginHelper> _socialLoginHelper;
    engine::Handle<FacebookSocialLoginHelper> _facebookSocialLoginHelper;
    int32_t _rewardValue = 0;

    COMPONENT(FacebookConnectDialog, AbstractDialog)
};

// Leads to the game's page on the social network.
class FacebookLikeUsDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "FacebookLikeUs"; }

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _visitButton;

    COMPONENT(FacebookLikeUsDialog, AbstractDialog)
};

}  // namespace morvik
