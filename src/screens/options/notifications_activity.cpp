/*
 * Shows the prompt that asks for notifications and reports how the player left it.
 * StartNotificationsActivity pushes the screen, Enter creates the view, and Prepare ties its
 * buttons to the activity. Every way out shown here passes through Accept or Dismiss, and both end
 * in Conclude, which logs the action and moves a running tutorial on.
 */
#include "screens/options/notifications_activity.h"

#include "client/runtime/engine_tools.h"
#include "client/services/analytics/firebase_events.h"
#include "client/services/app_flow.h"
#include "client/services/user_settings.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "screens/options/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(NotificationsView) = {FIELD(_title), FIELD(_subtitle), FIELD(_closeButton),
                                       FIELD(_getNotificationsButton), FIELD(_frame)};
COMPONENT_FIELDS(NotificationsActivity) = {};

void StartNotificationsActivity(ActivityManager& screens, bool firstTime) {
    NotificationsActivity& screen = screens.Screen<NotificationsActivity>();
    // The lambda captures by reference, so it must run before this function returns. FirstTime has
    // to be set before Enter, which passes it to the view.
    screens.PushActivity(screen, [&] { screen.FirstTime = firstTime; });
}

void NotificationsActivity::Enter() {
    InstantiateView(_view);
    Activity::Enter();
    // Comes after the base has entered, because Prepare also starts the reveal of the frame.
    _view->Prepare(*this, FirstTime);
}

void NotificationsActivity::Accept() {
    UserSettings::Settings().PushNotificationsEnabled = true;
    // The event fires from the callback given to Close, while the setting is already stored.
    // Conclude does not wait for that callback.
    Close([] { AppFlow::EnableNotifications.Fire(true); });
    Conclude("GetNotifications");
}

void NotificationsActivity::Dismiss(const std::string& how) {
    Close();
    Conclude(how);
}

// A tutorial that waits for the answer must go on.
bool NotificationsActivity::HandleBackAction() {
    Dismiss("DismissWithClose");
    return true;
}

void NotificationsActivity::Conclude(const std::string& action) {
    FirebaseEvents::LogFirstNotificationsPrompt(FirstTime, action);
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Without an active step there is nothing to complete, as the prompt can also appear outside a
    // tutorial.
    if (tutorial.ActiveStep()) tutorial.StopInputAndCompleteExpectedStep();
}

void NotificationsActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    const TutorialTracker& tutorial = TutorialTracker::Get();
    // Input is released when no tutorial runs or when it has reached this dialog. At any other
    // step it is left as it is.
    if (!tutorial.ActiveStep() || tutorial.IsAt(TutorialSteps::NotificationsDialog)) Manager().AllowUserInput();
}

void NotificationsView::Prepare(NotificationsActivity& activity, bool firstTime) {
    _activity = activity;
    _title->SetKey(firstTime ? "notifications.dialog.title.first" : "notifications.dialog.title");
    _subtitle->SetKey(firstTime ? "notifications.dialog.nevermiss.first" : "notifications.dialog.nevermiss");
    _closeButton->OnClick = [this] { _activity->Dismiss("DismissWithClose"); };
    _getNotificationsButton->OnClick = [this] { _activity->Accept(); };
    // A tap beside the frame is logged under its own name, whereas the back action shares the name
    // of the close button.
    _frame->Dismissed = [this] { _activity->Dismiss("DismissWithDimmer"); };
    _frame->Dimmer()->Owner().Get<CustomButton>()->SetInteractable(true);  // the close button is not the frame's
    CommonUtils::RevealFrame(*this, *_frame);
}

}  // namespace morvik
