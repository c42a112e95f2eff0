#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "client/content/story/story_step.h"
#include "client/content/story/tutorial_steps.h"
#include "client/runtime/zor_behaviour.h"
#include "rules/common/text_key.h"
#include "rules/tutorial/tutorial_types.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
enum class Alignment : int32_t;
class Transform;
}  // namespace engine
class Activity;
class ActivityManager;
class AssetBundlesManager;
class ConfigurationManager;
class GameProgressManager;
class ITutorialHandler;
class TutorialsState;

// Walks the running tutorial flow: opens the screen that a step needs, hands the other steps to the screen on top, and
// reports each to the server. What the player must tap is that screen's business:
//
//     void ShopActivity::CheckTutorials() {                     // of ITutorialHandler
//         if (Status != ActivityStatus::Active) return;
//         TutorialTracker& tutorial = TutorialTracker::Get();
//         if (!tutorial.ActiveStep()) return Manager().AllowUserInput();
//         if (tutorial.IsAt(TutorialSteps::Buy)) tutorial.ForceStepTap(button, ArrowPosition::Up);
//     }
//
// Ask CanStart() and IsDue() before a flow or a tip, not the state: they are false in tours that do not show it.
class TutorialTracker : public ZorBehaviour {
public:
    using Action = std::function<void()>;

    static TutorialTracker& Get();  // the main scene's; it can be injected as well

    Event<> StartedTutorialStep;  // at the end of every broadcast

    // ---- where the flow stands ----

    const StoryStep* ActiveStep() const;    // or none
    std::string_view ActiveStepId() const;  // or empty
    bool IsAt(std::string_view stepId) const { return ActiveStep() && ActiveStepId() == stepId; }
    TextKey ActiveStepText() const;                                 // "tutorial." and its id
    const std::vector<StoryStep>& GetCurrentTutorialSteps() const;  // fails when no flow runs
    int32_t CurrentOnboardingStepIndex() const;                     // -1 outside the onboarding
    int32_t GetStepIndex(std::string_view stepId) const;            // in the running flow, or -1
    bool StepPassed(std::string_view stepId) const;                 // of the onboarding
    PlaylistType GetCurrentPlaylist() const;

    // ---- moving on: all but CompleteAndTrackStep() broadcast ----

    void CompleteActiveStep(bool skipNext);
    void StartNextStep() { CompleteActiveStep(false); }
    void CompleteAndTrackStep(bool skipped);
    // Blocks all input and completes the active step; only warns when that is not the expected one.
    void StopInputAndCompleteExpectedStep(std::string_view expectedStepId = {});
    void SkipUntilStep(std::string_view nextStepId);  // at least one; all, when it is not ahead
    void SkipCurrentStory();
    void AbortCurrentTutorial();
    // Nothing on the screen answers the step. A flow that can come back later ends; the onboarding waits for another
    // screen.
    void LetPlayerGo();

    // Opens the step's screen, or lets the screen on top answer it.
    void BroadcastActiveStep();
    bool StartActivityForActiveStep();
    bool StartLastCheckpointActivity();
    void SetCurrentHandler(Activity* screen);

    // ---- beginning: the caller asks CanStart() before, and broadcasts afterwards ----

    bool CanStart(TutorialType flow) const;
    void StartTutorial(TutorialType flow);  // at its first step
    void StartBattleItemsTutorial() { StartTutorial(TutorialType::BattleItems); }
    void StartBattleItemsTutorial2() { StartTutorial(TutorialType::BattleItems2); }
    void StartWeaponLevelUpTutorial() { StartTutorial(TutorialType::WeaponLevelUp); }
    void StartWeaponDisassemble2Tutorial() { StartTutorial(TutorialType::WeaponDisassemble2); }
    void StartWarPreparationTutorial() { StartTutorial(TutorialType::WarPreparation); }
    void StartWarEnemySupportTutorial() { StartTutorial(TutorialType::WarEnemySupport); }
    void StartWarStartedTutorial() { StartTutorial(TutorialType::WarStarted); }
    void StartSeason2AvailableTutorial() { StartTutorial(TutorialType::Season2Available); }
    void StartSeason2StagePropertiesTutorial() { StartTutorial(TutorialType::Season2StageProperties); }
    void StartInviteAFriendUnlockedTutorial() { StartTutorial(TutorialType::InviteAFriendUnlocked); }
    void StartZombieBadgeTutorial() { StartTutorial(TutorialType::ZombieBadge); }
    void StartSpecialLevelUpTutorial() { StartTutorial(TutorialType::SpecialLevelUp); }
    void StartHeroClassesUnlockedTutorial() { StartTutorial(TutorialType::HeroClassesUnlocked); }

    // ---- one-time tips ----

    bool IsDue(SimpleTutorialType tip) const;  // the player has not seen it
    // When it is due: a message box whose button records the tip and frees the input.
    bool ShowTipIfDue(SimpleTutorialType tip, const TextKey& text);

    // ---- the usual requests: dimmed, and in the middle where no anchor is given ----

    Action StepCompleter();  // for a tap action: StopInputAndCompleteExpectedStep() of the step that is active now
    // The tap reaches the target and completes the step.
    void ForceStepTap(engine::Transform& target, ArrowPosition arrow, const TextKey& text = {});
    void ForceStepTap(engine::Transform& target, ArrowPosition arrow, const TextKey& text, engine::Alignment anchor);
    void ShowMessage(const TextKey& text, Action onDismissed);

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    const TutorialsState& Tutorials() const;
    void Load();
    bool FindSavedStep(const std::string& stepId);
    void AbandonFlow();
    bool CanPlayMiniGame() const;
    void TrackOnboardingStep(const StoryStep& step);
    void ConcludeFlow(TutorialType flow);
    void OnActivityChanged(Activity* screen);
    bool HasMissedBattle() const;
    ITutorialHandler* CurrentHandler() const;
    void CheckCurrentStep();
    bool ShowStory(const StoryStep& step);

    bool OpenScreenWithoutHandler(const StoryStep& step);

    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;
    engine::Handle<Activity> _currentScreen;
    bool _currentTutorialStepChecked = false;
    int32_t _activeStepIndex = -1;
    std::vector<Subscription> _subscriptions;

    COMPONENT(TutorialTracker, ZorBehaviour)
};

void RegisterTutorialTypes();

}  // namespace morvik
