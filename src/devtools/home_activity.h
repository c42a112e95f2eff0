#pragma once

#include <string>

#include "ui/stack/activity.h"

namespace morvik {

class CustomButton;

class HomeViewController : public engine::Component {
public:
    engine::Handle<CustomButton> PlayButton;
    engine::Handle<CustomButton> LanguageButton;

    COMPONENT(HomeViewController, engine::Component)
};

// A quiet screen with the HUD on it, on which tours and tests try out dialogs, popups and rewards. No player sees it.
class HomeActivity : public Activity {
public:
    static void Start(ActivityManager& manager);

    std::string Name() const override { return "Home"; }
    bool IsFullScreen() const override { return true; }
    morvik::OverlayLayoutMode OverlayLayoutMode() const override { return morvik::OverlayLayoutMode::Base; }
    bool AllowsPopups() const override { return true; }
    bool TriggersPopups() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::Menu; }
    void Enter() override;

private:
    engine::Handle<HomeViewController> _view;

    COMPONENT(HomeActivity, Activity)
};

void RegisterHomeTypes();

}  // namespace morvik
