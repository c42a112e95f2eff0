// The reward dialog's part in the flows about weapons and zombie badges.

#include "screens/base/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/reward_chest.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// Without an active step, input is simply released. At the two steps handled here the dialog's
// first button becomes the forced tap; at another active step nothing is done and input stays as
// it was.
void CollectBundleItemsDialog::CheckTutorials() {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.ActiveStep()) return _activityManager->AllowUserInput();
    if (tracker.IsAt(TutorialSteps::ClaimDisassemblyMaterials)) {
        tracker.ForceStepTap(Buttons.at(0)->Transform(), ArrowPosition::Down, tracker.ActiveStepText(),
                             engine::Alignment::UpperCenter);
    } else if (tracker.IsAt(TutorialSteps::ZombieBadgeClaim)) {
        // The step is completed before the base opens, so the base starts with this step already
        // behind it. The lambda holds the manager and the completer but not the dialog, which need
        // not be open any more when it runs.
        const auto claimed = [&manager = *_activityManager, complete = tracker.StepCompleter()] {
            complete();
            StartBaseActivityForTutorial(manager);
        };
        _activityManager->ForceUserInput(Buttons.at(0)->Transform(), claimed, ArrowPosition::Down,
                                         "tutorial.zombie_badge_begin", engine::Alignment::UpperCenter, true, true);
    }
}

void CollectBundleItemsDialog::TriggerZombieBadgeTutorial() {
    if (TutorialTracker::Get().CanStart(TutorialType::ZombieBadge)) StartRoutine(StartZombieBadgeTutorialWhenShown());
}

Routine CollectBundleItemsDialog::StartZombieBadgeTutorialWhenShown() {
    // Waits at least one frame, then until the chest is open, the rewards have stopped moving and
    // this dialog is the current one.
    do co_yield NextFrame{};
    while (!_chest->IsOpen() || _rewardsList->AnimatingRewards() || _activityManager->CurrentDialog() != this);
    TutorialTracker& tracker = TutorialTracker::Get();
    // Asked again because the wait can last many frames, in which the answer may have changed.
    if (!tracker.CanStart(TutorialType::ZombieBadge)) co_return;
    tracker.StartZombieBadgeTutorial();
    tracker.BroadcastActiveStep();
}

}  // namespace morvik
