#pragma once

#include <cstdint>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class BaseActivity;
class CustomButton;
class StyledText;
class VideoAdsManager;

// The screen on the island's beach: a supply drop for watching an advert, every few hours.
class MysticVisionBuilding : public ZorBehaviour {
public:
    void Prepare(BaseActivity& activity);
    void SetVisibility(bool shown);  // it stays hidden during the onboarding, and while adverts are off

    void OnFrame() override { UpdateMysticVisionBuildingUi(); }

private:
    void UpdateMysticVisionBuildingUi();
    void OnClick();

    engine::Handle<engine::Object> _parent, _nopeIcon;
    engine::Handle<CustomButton> _button, _pictureButton;
    engine::Handle<StyledText> _timerText;  // its parent is the plate
    std::string _popupSound;
    engine::Handle<VideoAdsManager> _videoAdsManager;

    engine::Handle<BaseActivity> _activity;
    int64_t _lastSecondsToNextUnit = 0;
    bool _shown = true;

    COMPONENT(MysticVisionBuilding, ZorBehaviour)
};

// Tells what a drop can hold, and starts the advert.
class MysticVisionDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "MysticVision"; }
    void ShowAd();

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _watchButton;
    engine::Handle<CustomButton> _tokenButton, _refillButton, _goldButton;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<VideoAdsManager> _videoAdsManager;

    COMPONENT(MysticVisionDialog, AbstractDialog)
};

}  // namespace morvik
