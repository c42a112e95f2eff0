/*
 * Keeps an index into the step list of the running tutorial flow, while the saved progress names
 * the flow and the step to resume at. New progress makes Load() find that index again or start a
 * flow, and completing a step moves it on and reports the change to the progress manager. A
 * broadcast must follow a completed or started step: it opens the step's screen or, failing that,
 * asks the handler of the screen on top. An index of -1 means that no step is active, and the
 * queries then answer with null, an empty id or -1.
 */
#include "screens/tutorial/tutorial_tracker.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "client/services/achievements/achievements_helper.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/debug_manager.h"
#include "client/services/feature_status.h"
#include "client/services/tutorial_switch.h"
#include "core/support/logging.h"
#include "core/support/telemetry.h"
#include "engine/device/engine_log.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/audio_manager.h"

// Where the flow stands and how it moves on. The screens of its steps are in step_screens.cpp.
#include "rules/battle/modes/battling_state.h"
#include "screens/base/openers.h"
#include "screens/teams/team_editing_activity.h"

namespace morvik {

// ActiveStep() and CurrentOnboardingStepIndex() test _configurationManager before they touch the
// other managers, so both answer "none" while it is null.
COMPONENT_FIELDS(TutorialTracker) = {
    INJECT_OPTIONAL(_configurationManager),
    INJECT_OPTIONAL(_gameProgressManager),
    INJECT_OPTIONAL(_activityManager),
    INJECT_OPTIONAL(_assetBundlesManager),
};

TutorialTracker& TutorialTracker::Get() { return Registry::GetOnlyIfNoOtherWay<TutorialTracker>(); }

void TutorialTracker::Initialize() {
    _subscriptions.push_back(_gameProgressManager->OnProgressSet.Subscribe([this](const auto&...) { Load(); }));
    // The flow is taken up again with the state: what the last deed had yet to bring must not leave the start-up.
    _subscriptions.push_back(_activityManager->OnReconnect.Subscribe([this] { _activeStepIndex = -1; }));
    _subscriptions.push_back(
        _activityManager->ActivityChanged.Subscribe([this](Activity* top) { OnActivityChanged(top); }));
    // This answer captures the bare this, which is why OnDestroyed() replaces it with an empty
    // one.
    FeatureStatus::Tutorial.Answer = [this] {
        return TutorialStatus{ActiveStep() != nullptr, CurrentOnboardingStepIndex()};
    };

    const engine::Handle<AudioManager> audio = Registry::GetOnlyIfNoOtherWay<AudioManager>();
    // Holds a handle and tests it before use, because OnDestroyed() does not take this callback
    // back.
    audio->TutorialPlaylist = [self = engine::Handle<TutorialTracker>(this)]() -> std::optional<PlaylistType> {
        if (!self || !self->ActiveStep()) return std::nullopt;
        // A flow that names no music leaves it to the screens.
        const PlaylistType playlist = self->GetCurrentPlaylist();
        return playlist == PlaylistType::None ? std::nullopt : std::optional(playlist);
    };
    // The event fires after the index has moved, so the playlist is worked out for the new step,
    // or handed back to the screens when no step is left.
    _subscriptions.push_back(StartedTutorialStep.Subscribe([audio] {
        FeatureStatus::StartedTutorialStep.Fire();
        if (audio && audio->IsActive()) audio->UpdatePlaylist();
    }));
    ZorBehaviour::Initialize();
}

void TutorialTracker::OnDestroyed() { FeatureStatus::Tutorial.Answer = {}; }

// ---- where the flow stands ----

const TutorialsState& TutorialTracker::Tutorials() const { return *_gameProgressManager->CurrentProgress().Tutorials; }

// The running check comes before the lookup, since there is no list to ask for without a flow. One
// skip switch alone does not hide the step; both must be on. An index equal to the list's size, as
// after the last step, also gives null.
const StoryStep* TutorialTracker::ActiveStep() const {
    if (!_configurationManager || !_activityManager->IsTutorialRunning()) return nullptr;
    if (DebugManager::SkipTutorial.Value() && DebugManager::SkipMiniGameTutorial.Value()) return nullptr;
    const std::vector<StoryStep>& steps = GetCurrentTutorialSteps();
    return _activeStepIndex >= 0 && _activeStepIndex < std::ssize(steps) ? &steps[_activeStepIndex] : nullptr;
}

// The view points into the step's own id; whoever keeps it for later should copy it, as
// StepCompleter() does.
std::string_view TutorialTracker::ActiveStepId() const {
    const StoryStep* step = ActiveStep();
    return step ? std::string_view(step->Id) : std::string_view();
}

TextKey TutorialTracker::ActiveStepText() const { return "tutorial." + std::string(ActiveStepId()); }

const std::vector<StoryStep>& TutorialTracker::GetCurrentTutorialSteps() const {
    return _configurationManager->TutorialFlowConfiguration().GetSteps(Tutorials().CurrentTutorialType);
}

// Stricter than ActiveStep() about the switches: SkipTutorial alone is enough for -1. Valid
// progress is checked before Tutorials() reads it.
int32_t TutorialTracker::CurrentOnboardingStepIndex() const {
    if (!_configurationManager || DebugManager::SkipTutorial.Value() || !_gameProgressManager->HasValidGameProgress())
        return -1;
    return Tutorials().CurrentTutorialType == TutorialType::Onboarding ? _activeStepIndex : -1;
}

int32_t TutorialTracker::GetStepIndex(std::string_view stepId) const {
    const std::vector<StoryStep>& steps = GetCurrentTutorialSteps();
    for (int32_t index = 0; index < std::ssize(steps); index++) {
        if (steps[index].Id == stepId) return index;
    }
    return -1;
}

// The comparison is strict: with index 3 active, the step at 2 has passed and the one at 3 has
// not.
bool TutorialTracker::StepPassed(std::string_view stepId) const {
    return Tutorials().CurrentTutorialType == TutorialType::Onboarding && GetStepIndex(stepId) < _activeStepIndex;
}

// Walks back from the active step to the nearest one that names its music. If step 0 names a
// playlist and steps 1 and 2 say SameAsPrevious, step 2 gets that of step 0. An explicit None ends
// the search as well.
PlaylistType TutorialTracker::GetCurrentPlaylist() const {
    for (int32_t index = ActiveStep() ? _activeStepIndex : -1; index >= 0; index--) {
        const PlaylistType music = GetCurrentTutorialSteps()[index].Music;
        if (music != PlaylistType::SameAsPrevious) return music;
    }
    return PlaylistType::None;
}

// ---- beginning and resuming ----

bool TutorialTracker::CanStart(TutorialType flow) const {
    // The mini-game flow has a skip switch of its own; the other flows share SkipTutorial.
    const CachedPrefBool& skipped =
        flow == TutorialType::MiniGamesTutorial ? DebugManager::SkipMiniGameTutorial : DebugManager::SkipTutorial;
    return TutorialSwitch::Allows(flow) && !skipped.Value() && Tutorials().CanStart(flow);
}

// The steps are looked up by the given flow, as the state does not name it yet. A flow without
// steps throws at at(0). Nothing is opened here; the caller broadcasts.
void TutorialTracker::StartTutorial(TutorialType flow) {
    _activeStepIndex = 0;
    _gameProgressManager->StartTutorialFlow(_configurationManager->TutorialFlowConfiguration().GetSteps(flow).at(0).Id,
                                            flow);
}

// Runs whenever progress is set, so the index is rebuilt from the saved step and not carried over.
// With no saved step and the onboarding completed it stays -1.
void TutorialTracker::Load() {
    _activeStepIndex = -1;
    const std::string saved = Tutorials().CurrentTutorialStep;
    if (!saved.empty()) {
        // A flow without a step would run for ever, and keep all others from starting.
        if (!Tutorials().CanContinueCurrentTutorial() || !FindSavedStep(saved)) AbandonFlow();
    } else if (!Tutorials().IsTutorialCompleted(TutorialType::Onboarding)) {
        // The mini-game flow goes first; ConcludeFlow() starts the onboarding after it.
        if (CanStart(TutorialType::MiniGamesTutorial) && CanPlayMiniGame())
            StartTutorial(TutorialType::MiniGamesTutorial);
        else if (CanStart(TutorialType::Onboarding))
            StartTutorial(TutorialType::Onboarding);
    }
}

bool TutorialTracker::FindSavedStep(const std::string& stepId) {
    const TutorialType flow = Tutorials().CurrentTutorialType;
    _activeStepIndex = GetStepIndex(stepId);
    if (_activeStepIndex < 0) {
        engine::EngineLog::Write(LogKind::Error, "Unknown tutorial step " + stepId);
        // Progress saved at dialog_4_9 resumes at dialog_4_title. The error is logged in this case
        // too, and if the second id is absent as well, Load() abandons the flow.
        if (flow == TutorialType::Onboarding && stepId == "dialog_4_9")
            _activeStepIndex = GetStepIndex("dialog_4_title");
    }
    if (_activeStepIndex < 0) return false;
    // Names the step that was resolved, which after the fallback differs from the saved id.
    Telemetry::Sink().SetCustomKey("Tutorial", NameOf(flow) + "/" + GetCurrentTutorialSteps()[_activeStepIndex].Id);
    return true;
}

// The onboarding cannot start twice, and half of the game waits for its end.
void TutorialTracker::AbandonFlow() {
    // Read before the abort, so that the lines below concern the flow that was given up.
    const TutorialType flow = Tutorials().CurrentTutorialType;
    AbortCurrentTutorial();
    if (flow == TutorialType::Onboarding) _gameProgressManager->CompleteTutorial(flow);
    if (flow == TutorialType::MiniGamesTutorial && CanStart(TutorialType::Onboarding))
        StartTutorial(TutorialType::Onboarding);
}

void TutorialTracker::AbortCurrentTutorial() {
    _gameProgressManager->AbortCurrentTutorialFlow();
    _activeStepIndex = -1;
}

void TutorialTracker::LetPlayerGo() {
    // Logged first, because an abort sets the index to -1 and the message would then show an empty
    // id.
    engine::EngineLog::Write(LogKind::Error,
                             "Nothing on " + ActivityManager::NameOf(_activityManager->CurrentActivity()) +
                                 " answers the tutorial's step \"" + std::string(ActiveStepId()) + "\"");
    const TutorialType flow = Tutorials().CurrentTutorialType;
    const bool returns = flow != TutorialType::Onboarding && flow != TutorialType::MiniGamesTutorial;
    if (ActiveStep() && returns && _gameProgressManager->CanModifyProgress()) AbortCurrentTutorial();
    _activityManager->AllowUserInput();
}

bool TutorialTracker::StartLastCheckpointActivity() {
    while (ActiveStep() && !ActiveStep()->IsCheckpoint) _activeStepIndex--;
    // CurrentHandler() is null from here until a screen is set again, so the old screen is not
    // asked about the checkpoint's step.
    _currentScreen = nullptr;
    // The flow leads to that battle again, and for free.
    if (ActiveStep() && _gameProgressManager->CurrentProgress().Battling->CurrentBattle())
        _gameProgressManager->FinishPendingBattle();
    return StartActivityForActiveStep();
}

// ---- moving on ----

void TutorialTracker::CompleteAndTrackStep(bool skipped) {
    const StoryStep* const completed = ActiveStep();
    if (!completed) return;
    const TutorialType flow = Tutorials().CurrentTutorialType;
    // Must come before the increment: it compares the index of the step being completed.
    if (flow == TutorialType::Onboarding) TrackOnboardingStep(*completed);

    _activeStepIndex++;
    const StoryStep* const next = ActiveStep();
    // At the end of the flow the next id is empty, which Load() reads as nothing to resume, and
    // the checkpoint argument is true. In a flow of 5 steps, completing index 4 moves to 5 and
    // takes this path.
    _gameProgressManager->UpdateCurrentTutorialStep(NameOf(flow), completed->Id, next ? next->Id : "",
                                                    !next || next->IsCheckpoint, skipped);
    if (!next) ConcludeFlow(flow);
}

void TutorialTracker::TrackOnboardingStep(const StoryStep& step) {
    if (step.Id == TutorialSteps::OnboardingFirstStep) AnalyticsManager::TrackStartOnboarding();
    // Holds from that battle step onwards, so the start is tried again with each later onboarding
    // step while downloads are pending.
    if (_activeStepIndex >= GetStepIndex(TutorialSteps::Battle14Start) && _assetBundlesManager->HasPendingDownloads())
        _assetBundlesManager->StartDownloads(false);
}

void TutorialTracker::ConcludeFlow(TutorialType flow) {
    // Cleared before the branches, since StartTutorial() sets it to 0 for the onboarding that may
    // follow.
    _activeStepIndex = -1;
    if (flow == TutorialType::MiniGamesTutorial) {
        CanStart(TutorialType::Onboarding) ? StartTutorial(TutorialType::Onboarding)
                                           : StartBaseActivity(*_activityManager);
    } else if (flow == TutorialType::Onboarding) {
        Registry::GetOnlyIfNoOtherWay<AchievementsHelper>().OnTutorialCompleted();
        AnalyticsManager::TrackCompleteOnboarding();
    }
}

void TutorialTracker::CompleteActiveStep(bool skipNext) {
    CompleteAndTrackStep(false);
    // Both steps are completed before the single broadcast, so the screen of the one between them
    // is not opened.
    if (skipNext) CompleteAndTrackStep(false);
    BroadcastActiveStep();
}

void TutorialTracker::StopInputAndCompleteExpectedStep(std::string_view expectedStepId) {
    // On a mismatch neither the input nor the step is touched. An empty expected id accepts
    // whichever step is active.
    if (!expectedStepId.empty() && ActiveStep() && !IsAt(expectedStepId)) {
        return Logging::LogWarning("Expected tutorial step " + std::string(expectedStepId) + " but found " +
                                   ActiveStep()->Id + " instead");
    }
    // Input is blocked before the step completes, because the broadcast inside may free it or let
    // a screen make its own request; blocking afterwards would undo that.
    _activityManager->StopAllUserInput();
    CompleteActiveStep(false);
}

// Completes first and tests afterwards. In a flow a, b, c, d with b active, asking for d completes
// b and c, whereas asking for b runs to the end.
void TutorialTracker::SkipUntilStep(std::string_view nextStepId) {
    do CompleteAndTrackStep(true);
    while (ActiveStep() && !IsAt(nextStepId));
    BroadcastActiveStep();
}

// The active step is completed whatever its type. The run then stops at the first checkpoint, at a
// step that is no story, or at the end, so two stories in a row with a checkpoint between them
// need two skips.
void TutorialTracker::SkipCurrentStory() {
    const auto goesOn = [](const StoryStep* step) {
        return step && !step->IsCheckpoint &&
               (step->Type == StoryStepType::TutorialStory || step->Type == StoryStepType::MiniGameStory);
    };
    do CompleteAndTrackStep(true);
    while (goesOn(ActiveStep()));
    BroadcastActiveStep();
}

// ---- the screen on top ----

void TutorialTracker::BroadcastActiveStep() {
    // Onboarding that cannot continue is given up here, and the player lands on the base screen.
    // Otherwise a false result means that no screen was opened for the step, so the one on top is
    // asked.
    if (Tutorials().CurrentTutorialType == TutorialType::Onboarding && !Tutorials().CanContinueCurrentTutorial()) {
        AbortCurrentTutorial();
        StartBaseActivity(*_activityManager);
    } else if (!StartActivityForActiveStep()) {
        CheckCurrentStep();
    }
    StartedTutorialStep.Fire();
}

ITutorialHandler* TutorialTracker::CurrentHandler() const {
    return _currentScreen ? _currentScreen->TutorialHandler() : nullptr;
}

void TutorialTracker::SetCurrentHandler(Activity* screen) {
    _currentScreen = screen;
    // The flag belongs to the screen on top, so a new screen begins unchecked.
    _currentTutorialStepChecked = false;
}

void TutorialTracker::CheckCurrentStep() {
    if (ITutorialHandler* handler = CurrentHandler()) {
        _currentTutorialStepChecked = true;  // first: the screen may hand over to another
        handler->CheckTutorials();
    } else if (!ActiveStep()) {
        _activityManager->AllowUserInput();  // a flow has ended on a screen that takes no part
    }
}

void TutorialTracker::OnActivityChanged(Activity* screen) {
    SetCurrentHandler(screen);
    if (!CurrentHandler()) return;
    // By the time this runs, a broadcast may have asked the screen already or the screen may be
    // gone; both are tested so that the step is not answered twice.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        if (_currentTutorialStepChecked || !CurrentHandler()) return;
        // The empty id names no step to stop at, so a missed battle ends the rest of the flow as
        // skipped.
        HasMissedBattle() ? SkipUntilStep({}) : CheckCurrentStep();
    });
}

// The battle that the step is for was given up, or is over: nothing else would ever answer it. While the team's screen
// is open, also below a hero's card, it may still begin.
bool TutorialTracker::HasMissedBattle() const {
    // The onboarding is excluded because a missed battle skips the remaining steps, which would
    // finish it early.
    return ActiveStep() && ActiveStep()->Type == StoryStepType::PveBattle &&
           Tutorials().CurrentTutorialType != TutorialType::Onboarding &&
           _activityManager->Screen<TeamEditingActivity>().Status == ActivityStatus::Inactive;
}

// ---- tips, and the usual requests ----

bool TutorialTracker::IsDue(SimpleTutorialType tip) const {
    return TutorialSwitch::Allows(tip) && !Tutorials().IsTutorialCompleted(tip);
}

bool TutorialTracker::ShowTipIfDue(SimpleTutorialType tip, const TextKey& text) {
    if (!IsDue(tip)) return false;
    // The tip is recorded on dismissal and not on display, so one that was never dismissed remains
    // due.
    ShowMessage(text, [this, tip] {
        _gameProgressManager->CompleteSimpleTutorial(tip);
        _activityManager->AllowUserInput();
    });
    return true;
}

TutorialTracker::Action TutorialTracker::StepCompleter() {
    // The id is copied when the request is made. If another step is active by the time of the tap,
    // the completer warns and leaves that step alone.
    return [this, stepId = std::string(ActiveStepId())] { StopInputAndCompleteExpectedStep(stepId); };
}

void TutorialTracker::ForceStepTap(engine::Transform& target, ArrowPosition arrow, const TextKey& text) {
    ForceStepTap(target, arrow, text, engine::Alignment::MiddleCenter);
}

void TutorialTracker::ForceStepTap(engine::Transform& target, ArrowPosition arrow, const TextKey& text,
                                   engine::Alignment anchor) {
    _activityManager->ForceUserInput(target, StepCompleter(), arrow, text, anchor, true, true);
}

// Completes no step by itself: a message that answers a step needs StepCompleter() as its action.
void TutorialTracker::ShowMessage(const TextKey& text, Action onDismissed) {
    _activityManager->ShowMessageBox(std::move(onDismissed), text, engine::Alignment::MiddleCenter, {},
                                     engine::Alignment::MiddleCenter, true);
}

}  // namespace morvik
