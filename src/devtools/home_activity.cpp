/*
 * Shows a screen with two buttons, one that starts the map activity at Season1 in Normal mode and
 * one that opens the language picker.
 */
#include "devtools/home_activity.h"

#include "engine/scene/field_types.h"
#include "rules/map/level_id.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HomeViewController) = {
    FIELD(PlayButton),
    FIELD(LanguageButton),
};

COMPONENT_FIELDS(HomeActivity) = {};

void RegisterHomeTypes() {
    engine::ComponentType::Register<HomeViewController>();
    ScreenTable::AddScreen<HomeActivity>();
}

void HomeActivity::Start(ActivityManager& manager) {
    manager.SwitchToActivity(manager.Screen<HomeActivity>(), {}, [] { /* popups may follow */ });
}

void HomeActivity::Enter() {
    // The click handlers are attached through _view, so the view has to be instantiated before
    // them.
    InstantiateView(_view);
    _view->PlayButton->OnClick = [this] {
        Manager().StartMapActivity(MapSeasons::Season1, LevelDifficultyMode::Normal);
    };
    _view->LanguageButton->OnClick = [this] { Manager().ShowLanguagePickerDialog(); };
    Activity::Enter();
}

}  // namespace morvik
