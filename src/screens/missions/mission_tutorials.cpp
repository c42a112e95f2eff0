// The missions' part in the onboarding.

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/analytics/analytics_manager.h"
#include "screens/map/openers.h"
#include "screens/missions/missions_view.h"
#include "screens/startup/openers.h"
#include "screens/tutorial/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

void MissionsActivity::CheckTutorials() {
    // Another screen may be on top by now, and pointing at a button of this one would then make no
    // sense.
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tutorial = TutorialTracker::Get();
    if (!tutorial.ActiveStep()) return Manager().AllowUserInput();

    if (tutorial.IsAt(TutorialSteps::OnboardingFinalStep)) {
        // Input stays blocked for the half second until the forced tap is set up, so the player
        // can't tap something else first.
        Manager().StopAllUserInput();
        BehaviourExtension::ExecuteDelayedAction(*this, 0.5f, [this] { ForceLastOnboardingTap(); });
    } else if (tutorial.IsAt("missions_empire_quest")) {
        GenericButton* const go = _view->GetSeasonMissionButton();
        // Without a button to point at, the step is completed so that the tutorial doesn't wait
        // for a tap that can't come.
        go ? tutorial.ForceStepTap(go->Transform(), ArrowPosition::Down) : tutorial.CompleteActiveStep(false);
    } else if (tutorial.IsAt(TutorialSteps::CollectMissionDialog)) {
        GenericButton* const claim = _view->GetCompletedMissionButton();
        claim ? tutorial.ForceStepTap(claim->Transform(), ArrowPosition::Down) : tutorial.CompleteActiveStep(true);
    }
}

void MissionsActivity::ForceLastOnboardingTap() {
    // Half a second has passed since CheckTutorials, so both the screen and the step are checked
    // again.
    if (Status != ActivityStatus::Active || !TutorialTracker::Get().IsAt(TutorialSteps::OnboardingFinalStep)) return;
    const auto tellLastStory = [this] {
        ShowStoryScreen(
            Manager(), Manager().Configurations().TutorialFlowConfiguration().OnboardingFinalStory,
            [this] { FinishOnboarding(); }, true);
    };
    GenericButton* const go = _view->GetSeasonMissionButton();
    if (!go) return tellLastStory();
    // Clears the button's usual action, so that the forced tap tells the story and doesn't open
    // the mission's shortcut as well.
    go->OnClick = {};
    Manager().ForceUserInput(go->Transform(), tellLastStory, ArrowPosition::Down, {}, engine::Alignment::MiddleCenter,
                             true, true);
}

void MissionsActivity::FinishOnboarding() {
    TutorialTracker::Get().CompleteActiveStep(false);
    // Read before the next call, which may itself start a download and so change the answer.
    const bool wasDownloading = AssetBundlesManager::Instance().DownloadInProgress();
    // The default mission stands for no tracked season; its CurrentLevel gives the province to go
    // to.
    const bool waits = StartDownloadingAssetsActivityIfNeeded(
        Manager(), [this] { GoToProvince(Manager(), ListedMission().CurrentLevel(Progress()), true); });
    if (waits) AnalyticsManager::TrackDownloadContinuation(wasDownloading);
}

// The dialog's own part: at CollectMission it forces the tap on the claim button, and that tap
// completes the step. With no active step it gives input back; at other steps it leaves input
// alone.
void MissionCompletedDialog::CheckTutorials() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    ActivityManager& manager = _missionsActivity->Manager();
    if (!tutorial.ActiveStep()) return manager.AllowUserInput();
    if (!tutorial.IsAt(TutorialSteps::CollectMission)) return;
    manager.ForceUserInput(_claimButton->Transform(), tutorial.StepCompleter(), ArrowPosition::Down, {},
                           engine::Alignment::MiddleCenter, true, false);
}

}  // namespace morvik
