/*
 * Turns a dialog and its texts into an activity on the stack. Each dialog gets a new
 * DialogActivity, configured before it is pushed. The message overloads lead to one
 * ShowPriorityDialog, which makes and fills a SimpleDialog and passes it to ShowDialog; the
 * variant with an info button fills its own. A dialog has to be filled in before it is shown,
 * since SimpleDialog decides on its info button when it is entered.
 */
#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "engine/assets/assets.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_activity.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/simple_dialog.h"
#include "ui/stack/session_end.h"

// The ways of showing a dialog, on which all openers stand.

namespace morvik {

// The host is made under the manager's own object, while DialogsTransform is handed to Configure
// as the parent.
DialogActivity& ActivityManager::CreateDialogActivity(AbstractDialog& dialog, const TextKey& title,
                                                      const TextKey& subtitle, DialogType dialogType,
                                                      const Buttons& buttons) {
    const auto hostTemplate = engine::Assets::Load<engine::Template>("Prefabs/Dialogs/DialogActivity");
    DialogActivity& host = engine::Existing(hostTemplate.get()).Instantiate<DialogActivity>(&Owner());
    host.Configure(DialogsTransform(), dialog, title, subtitle, dialogType, buttons);
    return host;
}

void ActivityManager::ShowDialog(const TextKey& title, const TextKey& subtitle, AbstractDialog& dialog,
                                 DialogType dialogType, Buttons buttons) {
    if (buttons.empty()) buttons.emplace_back("button.ok");
    PushActivity(CreateDialogActivity(dialog, title, subtitle, dialogType, buttons));
}

void ActivityManager::ShowDialog(const TextKey& title, AbstractDialog& dialog, DialogType dialogType, Buttons buttons) {
    ShowDialog(title, {}, dialog, dialogType, std::move(buttons));
}

// Pushes the activity itself, because ShowDialog would turn the empty list into an OK button.
void ActivityManager::ShowDialogWithoutButtons(const TextKey& title, AbstractDialog& dialog, DialogType dialogType) {
    PushActivity(CreateDialogActivity(dialog, title, {}, dialogType, {}));
}

// Makes an action for later: nothing closes until it is called, and then the given action goes
// along to ResumeParentActivity. It holds the manager by pointer, so it must not be called after
// the manager is gone.
ActivityManager::Action ActivityManager::CloseThen(Action action) {
    return [this, action] { ResumeParentActivity(action); };
}

// ---- messages ----

void ActivityManager::ShowPriorityDialog(Id trackingId, const TextKey& title, const TextKey& subtitle,
                                         const TextKey& message, int32_t priority, bool switchToReconnectActivity,
                                         TextSize textSize, engine::Alignment textAlignment, DialogType dialogType,
                                         DialogSize dialogSize, Buttons buttons) {
    SimpleDialog& dialog = MakeDialog<SimpleDialog>();
    dialog.SimpleDialogId = trackingId;
    dialog.SetMessageKey(message);
    dialog.SetTextSize(textSize);
    dialog.SetTextAlignment(textAlignment);
    dialog.Frame().SetSize(dialogSize);
    // Comes before ShowDialog at the end, so the dialog is pushed after the reconnect activity has
    // been started.
    if (switchToReconnectActivity) {
        StartReconnectActivity(false);
        dialog.Owner().SetTag(SessionEndTag);
    }
    // A priority above 0 gives the dialog a canvas of its own with that sorting order; at 0 none
    // is added.
    if (priority > 0) {
        const engine::Handle<engine::Canvas> canvas = dialog.Owner().Add<engine::Canvas>();
        canvas->SetSortingOrder(priority);
        // The handle turns empty when the canvas is destroyed, so a dialog gone before the delayed
        // check leaves a warning with its id. Both values are captured by copy, as this call has
        // returned by then.
        BehaviourExtension::ExecuteDelayedAction(*this, [canvas, trackingId] {
            if (!canvas) Logging::LogWarning("Dialog " + trackingId + " automatically closed within a frame");
        });
    }
    ShowDialog(title, subtitle, dialog, dialogType, std::move(buttons));
}

// Supplies the text look for the overload above: size 45 and centred.
void ActivityManager::ShowPriorityDialog(Id trackingId, const TextKey& title, const TextKey& subtitle,
                                         const TextKey& message, int32_t priority, bool switchToReconnectActivity,
                                         DialogType dialogType, DialogSize dialogSize, Buttons buttons) {
    ShowPriorityDialog(trackingId, title, subtitle, message, priority, switchToReconnectActivity, TextSize::Size45,
                       engine::Alignment::MiddleCenter, dialogType, dialogSize, std::move(buttons));
}

// Priority 0 and no switch skip both the canvas and the reconnect step.
void ActivityManager::ShowSimpleDialog(Id trackingId, const TextKey& title, const TextKey& message, TextSize textSize,
                                       engine::Alignment textAlignment, DialogType dialogType, DialogSize dialogSize,
                                       Buttons buttons) {
    ShowPriorityDialog(trackingId, title, {}, message, 0, false, textSize, textAlignment, dialogType, dialogSize,
                       std::move(buttons));
}

void ActivityManager::ShowSimpleDialog(Id trackingId, const TextKey& title, const TextKey& message,
                                       DialogType dialogType, Buttons buttons) {
    ShowPriorityDialog(trackingId, title, {}, message, 0, false, dialogType, DialogSize::Default, std::move(buttons));
}

// As high as the default but wider: 1000 by 743 instead of 846 by 743.
void ActivityManager::ShowSimpleDialogWide(Id trackingId, const TextKey& title, const TextKey& message,
                                           DialogType dialogType, Buttons buttons) {
    ShowPriorityDialog(trackingId, title, {}, message, 0, false, dialogType, DialogSize::DefaultPlus,
                       std::move(buttons));
}

// Takes a subtitle as well, and a higher panel of 900 by 1100.
void ActivityManager::ShowSimpleDialogTall(Id trackingId, const TextKey& title, const TextKey& subtitle,
                                           const TextKey& message, DialogType dialogType, Buttons buttons) {
    ShowPriorityDialog(trackingId, title, subtitle, message, 0, false, dialogType, DialogSize::MediumThin,
                       std::move(buttons));
}

// Builds the dialog itself, since the click handler has to be on it before it is shown. Text size,
// alignment and frame size stay as the dialog has them.
void ActivityManager::ShowSimpleDialogWithInfoButton(Id trackingId, const TextKey& title, const TextKey& message,
                                                     DialogType dialogType, std::function<void(Target)> infoButtonClick,
                                                     Buttons buttons) {
    SimpleDialog& dialog = MakeDialog<SimpleDialog>();
    dialog.SimpleDialogId = trackingId;
    dialog.SetMessageKey(message);
    dialog.SetInfoButtonClick(std::move(infoButtonClick));
    ShowDialog(title, dialog, dialogType, std::move(buttons));
}

}  // namespace morvik
