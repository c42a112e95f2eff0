/*
 * Runs at most one tutorial flow at a time and keeps a record of those the player has been
 * through. Init creates and binds the records, and FinishInit settles what was loaded once the
 * other states are bound. After that StartTutorialFlow sets the current type and step,
 * UpdateCurrentTutorialStep moves the step on or ends the flow, and an abort clears both without
 * completing the record. Modifier questions and applied operations go through GetTutorialState to
 * the record of the running flow, which holds the rules of its own.
 */
#include "rules/tutorial/tutorials_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_operations.h"
#include "rules/tutorial/tutorial_records.h"

namespace morvik {

MODEL_MEMBERS(TutorialsState) = {
    MEMBER(OnboardingTutorialState),
    MEMBER(BattleItemsTutorialState),
    MEMBER(BattleItems2TutorialState),
    MEMBER(WeaponLevelUpTutorialState),
    MEMBER(WarPreparationTutorialState),
    MEMBER(WarStartedTutorialState),
    MEMBER(WarEnemySupportTutorialState),
    MEMBER(Season2AvailableTutorialState),
    MEMBER(Season2StagePropertiesTutorialState),
    MEMBER(CompletedSimpleTutorials),
    MEMBER(InviteAFriendUnlockedTutorialState),
    MEMBER(ZombieBadgeTutorialState),
    MEMBER(SpecialLevelUpTutorialState),
    MEMBER(WeaponDisassemble2TutorialState),
    MEMBER(AssassinBadgeTutorialState),
    MEMBER(HeroClassUnlockedTutorialState),
    MEMBER(MiniGameTutorialState),
    MEMBER(CurrentTutorialStep),
    MEMBER(CurrentTutorialType),
};

// The records have to exist before they are bound, so creation comes first. Those not bound here
// are plain or repeatable simple records, which never use _progress; a record that does use it
// needs its Init call in this list.
void TutorialsState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    if (firstTime) CreateRecords();
    OnboardingTutorialState->Init(progress);
    BattleItemsTutorialState->Init(progress, TutorialType::BattleItems);
    BattleItems2TutorialState->Init(progress, TutorialType::BattleItems2);
    WeaponLevelUpTutorialState->Init(progress);
    InviteAFriendUnlockedTutorialState->Init(progress);
    HeroClassUnlockedTutorialState->Init(progress);
    MiniGameTutorialState->Init(progress);
}

void TutorialsState::CreateRecords() {
    // The parameters are auto& because the owned types differ, and the fold calls Create on one
    // after the other.
    const auto create = [](auto&... records) { (records.Create(), ...); };
    create(OnboardingTutorialState, BattleItemsTutorialState, BattleItems2TutorialState, WeaponLevelUpTutorialState,
           WarPreparationTutorialState, WarStartedTutorialState, WarEnemySupportTutorialState,
           Season2AvailableTutorialState, Season2StagePropertiesTutorialState, InviteAFriendUnlockedTutorialState,
           ZombieBadgeTutorialState, SpecialLevelUpTutorialState, WeaponDisassemble2TutorialState,
           AssassinBadgeTutorialState, HeroClassUnlockedTutorialState, MiniGameTutorialState);
}

void TutorialsState::FinishInit() {
    // Does nothing when no flow is current. Otherwise the completion may reach other states, as
    // the hero class flow does when it sends its mail, and so this cannot be done in Init.
    if (CurrentTutorialStep.empty()) CompleteCurrentTutorial();
    if (_progress->Config->Profile->SkipTutorial) OnboardingTutorialState->CompleteTutorial();
}

// None has no record and ends in the throw, so callers test IsRunning before they pass
// CurrentTutorialType. A new flow needs a case here besides its creation and its MODEL_MEMBERS
// entry.
const ITutorialState& TutorialsState::GetTutorialState(TutorialType type) const {
    switch (type) {
        case TutorialType::Onboarding: return *OnboardingTutorialState;
        case TutorialType::BattleItems: return *BattleItemsTutorialState;
        case TutorialType::BattleItems2: return *BattleItems2TutorialState;
        case TutorialType::WeaponLevelUp: return *WeaponLevelUpTutorialState;
        case TutorialType::WarPreparation: return *WarPreparationTutorialState;
        case TutorialType::WarStarted: return *WarStartedTutorialState;
        case TutorialType::WarEnemySupport: return *WarEnemySupportTutorialState;
        case TutorialType::Season2Available: return *Season2AvailableTutorialState;
        case TutorialType::Season2StageProperties: return *Season2StagePropertiesTutorialState;
        case TutorialType::InviteAFriendUnlocked: return *InviteAFriendUnlockedTutorialState;
        case TutorialType::ZombieBadge: return *ZombieBadgeTutorialState;
        case TutorialType::SpecialLevelUp: return *SpecialLevelUpTutorialState;
        case TutorialType::WeaponDisassemble2: return *WeaponDisassemble2TutorialState;
        case TutorialType::HeroClassesUnlocked: return *HeroClassUnlockedTutorialState;
        case TutorialType::MiniGamesTutorial: return *MiniGameTutorialState;
        default: throw GameLogicException("Unknown tutorial type " + NameOf(type));
    }
}

ITutorialState& TutorialsState::GetTutorialState(TutorialType type) {
    // as_const picks the const overload; without it this method would call itself without end.
    // Casting const away is allowed because the object is not const here.
    return const_cast<ITutorialState&>(std::as_const(*this).GetTutorialState(type));
}

bool TutorialsState::CanStart(TutorialType type) const { return !IsRunning() && GetTutorialState(type).CanStart(); }

bool TutorialsState::IsTutorialCompleted(TutorialType type) const { return GetTutorialState(type).Completed(); }

bool TutorialsState::IsModifierEnabled(GameLogicModifier modifier) const {
    return IsRunning() && GetTutorialState(CurrentTutorialType).IsModifierEnabled(modifier);
}

bool TutorialsState::CanContinueCurrentTutorial() const { return GetTutorialState(CurrentTutorialType).CanContinue(); }

bool TutorialsState::IsHeroSpecialLevelUpUnlocked() const {
    return IsUnlockedBy(TutorialType::SpecialLevelUp, _progress->Config->Map->HeroSpecialLevelUpUnlockAtProvince);
}

bool TutorialsState::AreWeaponFeaturesUnlocked() const {
    return IsUnlockedBy(TutorialType::WeaponLevelUp, _progress->Config->Map->WeaponsUnlockAtProvince);
}

bool TutorialsState::IsUnlockedBy(TutorialType flow, const std::string& provinceId) const {
    // Started is enough: for WeaponLevelUp the features open as the flow begins, while a simple
    // record such as SpecialLevelUp counts as started only when completed. An empty province id
    // means that the map sets no condition.
    return GetTutorialState(flow).Started() || provinceId.empty() || _progress->Map->IsProvinceUnlocked(provinceId);
}

// ---- operations ----

void TutorialsState::StartTutorialFlow(const StartTutorialFlowOperation& operation) {
    ITutorialState& record = GetTutorialState(operation.Tutorial);
    // A repeated start is ignored, not refused. The assertion then catches a start while another
    // flow runs, or a minigame flow whose minigame is switched off. A repeatable record never
    // counts as started, so it passes this line each time.
    if (record.Started()) return;
    GLH::Assert(CanStart(operation.Tutorial));
    record.StartTutorial();
    CurrentTutorialType = operation.Tutorial;
    CurrentTutorialStep = operation.FirstStepId;
}

// Steps give heroes and count for missions only while their flow runs.
void TutorialsState::UpdateCurrentTutorialStep(const UpdateCurrentTutorialStepOperation& operation) {
    // Has to be worked out before the branch below, since ending the flow resets
    // CurrentTutorialType to None and the last step would then match nothing.
    const TutorialType flow =
        operation.Tutorial == NameOf(CurrentTutorialType) ? CurrentTutorialType : TutorialType::None;
    if (operation.NextStepId.empty()) {
        CompleteCurrentTutorial();
    } else if (operation.Checkpoint && IsRunning()) {
        // Going from a to b without a checkpoint leaves the saved step as it was; going from b to
        // c with one saves c, and a restart resumes there.
        CurrentTutorialStep = operation.NextStepId;
    }

    if (flow == TutorialType::Onboarding) {
        OnboardingTutorialState->OnStep(operation.CompletedStepId, operation.NextStepId);
    } else if (flow == TutorialType::WeaponLevelUp && operation.NextStepId == "claim_disassembly_materials") {
        _progress->Missions->ProcessEvent(WeaponDisassembledMissionEvent(1));
    }
}

void TutorialsState::ClearCurrentTutorial() {
    CurrentTutorialStep.clear();
    CurrentTutorialType = TutorialType::None;
}

void TutorialsState::CompleteCurrentTutorial() {
    if (!IsRunning()) return;
    const TutorialType type = CurrentTutorialType;
    // The type is copied first because this clears it. From here on no flow is running, so the
    // record completes with its modifiers already off.
    ClearCurrentTutorial();
    ITutorialState& record = GetTutorialState(type);
    // The record may have been completed during the flow, as WeaponLevelUp is by its level up. It
    // is then not completed again, and no event is recorded here.
    if (record.Completed()) return;
    record.CompleteTutorial();
    _progress->RecordChange(TutorialFlowCompletedEvent(type));
}

void TutorialsState::AbortTutorialFlow(const AbortTutorialFlowOperation& operation) {
    if (operation.Tutorial == TutorialType::None) return;
    GetTutorialState(operation.Tutorial);  // refuses what is no flow
    // The record stays as it is. An aborted simple flow can start again, while a resumable one
    // keeps its started mark and a new start is ignored.
    if (operation.Tutorial == CurrentTutorialType) ClearCurrentTutorial();
}

void TutorialsState::CompleteSimpleTutorial(const CompleteSimpleTutorialOperation& operation) {
    CompletedSimpleTutorials.Add(operation.Tutorial);
}

void TutorialsState::CompleteTutorial(const CompleteTutorialOperation& operation) {
    // Neither the current flow nor its step is touched, and no TutorialFlowCompletedEvent is
    // recorded, unlike in CompleteCurrentTutorial.
    GetTutorialState(operation.Tutorial).CompleteTutorial();
}

// What a rule has refused was not done, but other servers count it. A collection is never refused: its result only
// tells what did not fit.
void TutorialsState::PostApply(const Operation& operation, OperationResult result) {
    // With HouseRules on, a weapon level up that ends in a result other than Ok or NeedRandom does
    // not reach the record, so it cannot complete the WeaponLevelUp flow. With HouseRules off, the
    // result is not looked at.
    const bool wasDone = !_progress->Config->HouseRules || result == OperationResult::Ok ||
                         result == OperationResult::NeedRandom ||
                         operation.OperationType() == OperationType::CollectResources;
    if (IsRunning() && wasDone) GetTutorialState(CurrentTutorialType).PostApply(operation);
}

}  // namespace morvik
