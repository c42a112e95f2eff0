/*
 * Runs stories on a single screen that stays open from step to step and calls back when the player
 * moves on. ShowStoryScreen prepares the open screen for the next step or, after any needed
 * downloads, pushes it for the first. The view calls Next, which fires the callback stored by
 * Prepare, and that callback brings the following step. Tutorial stories leave skipping to the
 * tracker; for the others a flag makes Prepare pass over the remaining steps.
 */
#include "screens/tutorial/story/story_activity.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/startup/openers.h"
#include "screens/tutorial/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(StoryActivity) = {};

void ShowStoryScreen(ActivityManager& screens, const StoryStep& storyStep, std::function<void()> onSkip,
                     bool isLastStep) {
    StoryActivity& screen = screens.Screen<StoryActivity>();
    // Nothing is pushed when the screen is already current, so StoryStepChanged is what tells
    // listeners about the new step.
    if (screens.CurrentActivity() == &screen) {
        screen.Prepare(std::move(onSkip), storyStep, false, isLastStep);
        return screens.StoryStepChanged.Fire();
    }
    // The step and the callback are captured by value, since the download may end long after this
    // call has returned.
    StartDownloadingAssetsActivityIfNeeded(screens, [&screens, &screen, storyStep, onSkip, isLastStep] {
        screens.PushActivity(screen, [&] { screen.Prepare(onSkip, storyStep, true, isLastStep); });
    });
}

void StoryActivity::Prepare(std::function<void()> onSkip, const StoryStep& storyStep, bool isFirstStep,
                            bool isLastStep) {
    // A skip belongs to one story, so a new story starts without it.
    if (isFirstStep) _skipped = false;
    // After a skip at step 2 of 4, step 3 is answered at once and keeps the flag; step 4, the
    // last, clears it and is answered too, which runs the action that ends the story.
    if (_skipped) {
        _skipped = !isLastStep;
        return onSkip();
    }

    // Name() appends _stepId, which is still empty at the first call and is set just below.
    InstantiateView(_view);  // while the name is still the plain one
    _onSkip = std::move(onSkip);
    _stepId = storyStep.Id;
    _stepType = storyStep.Type;
    PlaylistType = storyStep.Music;
    using enum StoryStepType;
    if (_stepType == TutorialStory || _stepType == SeasonStory || _stepType == QuestStory ||
        _stepType == MiniGameStory) {
        _view->Prepare(*this, Manager().Configurations(), storyStep, isFirstStep, isLastStep, true);
    }
}

void StoryActivity::Enter() {
    Manager().AllowUserInput();
    Activity::Enter();
}

// Closing the screen would leave whoever waits for the story's end waiting for good.
bool StoryActivity::HandleBackAction() {
    _view->MoveOn();
    return true;
}

void StoryActivity::FreeUnusedResources() {
    const GameProgressManager& game = Manager().ProgressManager();
    if (!_view || !game.HasValidGameProgress()) return;
    // Until the onboarding is completed its art is kept, even when resources are to be freed.
    if (game.CurrentProgress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding)) _view->FreeUnusedResources();
}

void StoryActivity::OnFrame() {
    if (Status != ActivityStatus::Active || _stepId != "dialog_1_1") return;
    if (Manager().ProgressManager().HasValidGameProgress()) Fire(OfferAutomaticTest, Manager());
}

void StoryActivity::Next() { Fire(_onSkip); }

void StoryActivity::SkipCurrentStory() {
    const bool ofTutorial = _stepType == StoryStepType::TutorialStory || _stepType == StoryStepType::MiniGameStory;
    if (ofTutorial) return TutorialTracker::Get().SkipCurrentStory();
    // The flag has to be set before Next, because the callback may prepare the following step
    // within that very call.
    _skipped = true;
    Next();
}

const std::vector<StoryStep>& StoryActivity::GetCurrentTutorialSteps() {
    return TutorialTracker::Get().GetCurrentTutorialSteps();
}

bool StoryActivity::IsTutorial() { return FeatureStatus::Tutorial().StepActive; }

std::string StoryActivity::ProfileName() {
    // Markup is disabled so that tags typed into a player's name are not read as formatting in the
    // speech.
    return DisableMarkup(Manager().ProgressManager().CurrentProgress().Profile->Name);
}

}  // namespace morvik
