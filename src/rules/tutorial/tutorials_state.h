#pragma once

#include <string>

#include "core/json/model.h"
#include "core/json/owned.h"
#include "rules/state/operation_result.h"
#include "rules/tutorial/tutorial_types.h"

namespace morvik {

class AbortTutorialFlowOperation;
class BattleItemsTutorialState;
class CompleteSimpleTutorialOperation;
class CompleteTutorialOperation;
class GameProgress;
class HeroClassUnlockedTutorialState;
class ITutorialState;
class InviteAFriendTutorialState;
class MiniGameTutorialState;
class OnboardingTutorialState;
class Operation;
class RepeatableTutorialState;
class SimpleTutorialState;
class StartTutorialFlowOperation;
class UpdateCurrentTutorialStepOperation;
class WeaponLevelUpTutorialState;

// Which tutorials the player has been through, and the one flow that may be running. While it runs, the other rules
// ask IsModifierEnabled what is free or fixed.
class TutorialsState {
public:
    Owned<morvik::OnboardingTutorialState> OnboardingTutorialState;
    Owned<morvik::BattleItemsTutorialState> BattleItemsTutorialState;
    Owned<morvik::BattleItemsTutorialState> BattleItems2TutorialState;
    Owned<morvik::WeaponLevelUpTutorialState> WeaponLevelUpTutorialState;
    Owned<SimpleTutorialState> WarPreparationTutorialState;
    Owned<SimpleTutorialState> WarStartedTutorialState;
    Owned<SimpleTutorialState> WarEnemySupportTutorialState;
    Owned<SimpleTutorialState> Season2AvailableTutorialState;
    Owned<SimpleTutorialState> Season2StagePropertiesTutorialState;
    OrderedSet<SimpleTutorialType> CompletedSimpleTutorials;
    Owned<InviteAFriendTutorialState> InviteAFriendUnlockedTutorialState;
    Owned<SimpleTutorialState> ZombieBadgeTutorialState;
    Owned<SimpleTutorialState> SpecialLevelUpTutorialState;
    Owned<RepeatableTutorialState> WeaponDisassemble2TutorialState;
    Owned<SimpleTutorialState> AssassinBadgeTutorialState;  // no flow leads to it
    Owned<morvik::HeroClassUnlockedTutorialState> HeroClassUnlockedTutorialState;
    Owned<morvik::MiniGameTutorialState> MiniGameTutorialState;
    std::string CurrentTutorialStep;  // the running flow's last checkpoint
    TutorialType CurrentTutorialType = TutorialType::None;

    void Init(GameProgress& progress, bool firstTime);

    // When all other states are bound: ends a flow that was saved without a step, and skips the onboarding where the
    // configuration says so.
    void FinishInit();

    bool CanStart(TutorialType type) const;  // never while a flow runs
    bool IsTutorialCompleted(TutorialType type) const;
    bool IsTutorialCompleted(SimpleTutorialType type) const { return CompletedSimpleTutorials.Contains(type); }
    bool IsModifierEnabled(GameLogicModifier modifier) const;
    bool CanContinueCurrentTutorial() const;  // after a restart; ask only while one runs
    bool IsHeroSpecialLevelUpUnlocked() const;
    bool AreWeaponFeaturesUnlocked() const;

    // Fails for a type that is no flow.
    const ITutorialState& GetTutorialState(TutorialType type) const;
    ITutorialState& GetTutorialState(TutorialType type);

    // ---- for the rules ----

    void StartTutorialFlow(const StartTutorialFlowOperation& operation);
    void UpdateCurrentTutorialStep(const UpdateCurrentTutorialStepOperation& operation);
    void AbortTutorialFlow(const AbortTutorialFlowOperation& operation);
    void CompleteSimpleTutorial(const CompleteSimpleTutorialOperation& operation);
    void CompleteTutorial(const CompleteTutorialOperation& operation);

    // The running flow looks at every operation that was applied.
    void PostApply(const Operation& operation, OperationResult result);

private:
    bool IsRunning() const { return CurrentTutorialType != TutorialType::None; }
    void CreateRecords();
    void ClearCurrentTutorial();
    void CompleteCurrentTutorial();
    bool IsUnlockedBy(TutorialType flow, const std::string& provinceId) const;

    GameProgress* _progress = nullptr;

    MODEL(TutorialsState)
};

}  // namespace morvik
