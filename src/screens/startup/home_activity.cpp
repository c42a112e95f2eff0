/*
 * Shows the home screen and wires its play and language buttons anew on each entry. The play
 * button is hidden while no Play action is set, and its click handler relies on that, since it
 * calls Play without a test.
 */
#include "screens/startup/home_activity.h"

#include "engine/scene/field_types.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HomeViewController) = {
    FIELD(PlayButton),
    FIELD(LanguageButton),
};

COMPONENT_FIELDS(HomeActivity) = {};

void HomeActivity::Start(ActivityManager& manager) {
    manager.SwitchToActivity(manager.Screen<HomeActivity>(), {}, [] { /* popups may follow */ });
}

void HomeActivity::Enter() {
    InstantiateView(_view);
    _view->PlayButton->Owner().SetActive(Play != nullptr);
    _view->PlayButton->OnClick = [this] { Play(Manager()); };
    _view->LanguageButton->OnClick = [this] { Manager().ShowLanguagePickerDialog(); };
    Activity::Enter();
}

}  // namespace morvik
