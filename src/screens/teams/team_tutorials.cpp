// The steps of the tutorial flows that lead through the choice of a team, and the tips of its occasions.

#include <algorithm>

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/services/alliance_battle_status.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

constexpr float SelectorDelay = 0.2f;  // while it slides in
// Counted from zero, as GetSwappedHeroRect counts when it passes an offset from the first member
// to GetMemberPortrait, so 4 means the fifth place.
constexpr int32_t WeaponLessonSlot = 4;

}  // namespace

// Returns true only when it has started a flow itself. The two levels are tried in order, so when
// the first branch fails, either on the level or because CanStart says no, the second still gets
// its chance.
bool TeamEditingActivity::StartTutorialIfNeeded() {
    TutorialTracker& tracker = TutorialTracker::Get();
    const TutorialFlowConfiguration& flows = Manager().Configurations().TutorialFlowConfiguration();
    if (_inputs.Level == flows.BattleItemsLevelId && tracker.CanStart(TutorialType::BattleItems)) {
        tracker.StartBattleItemsTutorial();
    } else if (_inputs.Level == flows.BattleItems2LevelId && tracker.CanStart(TutorialType::BattleItems2)) {
        tracker.StartBattleItemsTutorial2();
    } else {
        return false;
    }
    return true;
}

// Brings the screen in line with the step that is active now. Each guide compares the step's id
// with the ones it knows and does nothing on the others, so all five are simply called in turn and
// a new step needs a branch in just one of them. Without an active step the input is released
// before a tip may appear.
void TeamEditingActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    const StoryStep* const step = TutorialTracker::Get().ActiveStep();
    if (!step) {
        Manager().AllowUserInput();
        return StartSimpleTutorialIfNeeded();
    }
    GuideHeroSwap(step->Id);
    GuideWeapon(step->Id);
    GuideItems(step->Id);
    GuideToBattle(*step);
    GuideWarDefense(step->Id);
}

// When there is no such entry by then, the step is passed over.
void TeamEditingActivity::ForceEntryAfter(float delay, std::function<engine::Transform*()> findEntry, Action onClick) {
    // Everything is captured by copy, since the lambda runs after this call has returned and its
    // parameters are gone. The entry is searched only when the delay is over, because the callers
    // re-sort the list just before and the selector may still be moving.
    BehaviourExtension::ExecuteDelayedAction(*this, delay, [=, this] {
        // The player may have left the screen during the delay. In that case neither the arrow nor
        // onClick follows.
        if (Status != ActivityStatus::Active) return;
        engine::Transform* const entry = findEntry();
        entry ? Manager().ForceUserInput(*entry, onClick, ArrowPosition::Up, {}, engine::Alignment::MiddleCenter, true,
                                         true)
              : onClick();
    });
}

// ---- the onboarding ----

void TeamEditingActivity::GuideHeroSwap(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (stepId == TutorialSteps::SelectTeamMember) {
        tracker.ForceStepTap(GetSwappedHeroRect(), ArrowPosition::Up, tracker.ActiveStepText());
    } else if (stepId == TutorialSteps::SwapTeamMember) {
        _view->SortHeroesForTutorial();
        // The completer is fetched now, while this step is the active one, and goes to
        // SaveEditedTeamsIfNeeded as its success action, so the flow moves on after the save. If
        // the hero is not found, ForceEntryAfter runs the same action at once and the step still
        // ends.
        ForceEntryAfter(
            SelectorDelay, [this] { return _view->GetOwnedHeroRectTransform("combat_specialist", 1, 1); },
            [this, complete = tracker.StepCompleter()] { _view->SaveEditedTeamsIfNeeded(complete); });
    } else if (stepId == TutorialSteps::TeamEditDone) {
        // With the selector already closed there is no button to point at, so the step completes
        // without a tap.
        _view->IsUnitSelectorShown() ? tracker.ForceStepTap(_view->HideUnitSelectorButton(), ArrowPosition::Down)
                                     : tracker.StopInputAndCompleteExpectedStep();
    }
}

// An empty place, else the old soldier's, else that of the weakest red hero, else that of the weakest.
engine::Transform& TeamEditingActivity::GetSwappedHeroRect() {
    const TeamDefinition team = Progress().Heroes->GetMainTeam(TeamSelectedIndex);
    // Tuples compare from left to right, so a later field counts only when all before it are
    // equal. A red hero of rarity 5 gives (2, 5, ...) and is chosen before one of another colour
    // with (3, 1, ...), because 2 is less than 3. Between two red heroes of the same rarity the
    // ascension level decides, then the level, then the xp.
    const auto claimToStay = [&](const TeamMemberDefinition& member) {
        if (member.IsEmpty()) return std::tuple(0, 0, 0, 0, 0);
        const HeroDefinition& hero = Progress().Heroes->GetOwnedHero(member.OwnedHeroId).HeroDefinition;
        const HeroConfiguration& config = Progress().Config->Battle->GetHeroConfig(hero.Id);
        const int32_t group = hero.Id == Heroes::InitialRedHero ? 1 : config.Element == ElementType::Red ? 2 : 3;
        return std::tuple(group, config.Rarity, hero.AscensionLevel, hero.Level, hero.Xp);
    };
    const auto weakest = std::ranges::min_element(team.TeamMembers, {}, claimToStay);
    return Present(_view->GetMemberPortrait(static_cast<int32_t>(weakest - team.TeamMembers.begin()), false))
        .Transform();
}

void TeamEditingActivity::GuideWeapon(std::string_view stepId) {
    constexpr const char* weaponId = "smg_hk5_worn";
    TutorialTracker& tracker = TutorialTracker::Get();
    if (stepId == TutorialSteps::WeaponsSelectWeapon) {
        _view->UnequipWeapons();
        tracker.ForceStepTap(
            Present(_view->GetMemberPortrait(WeaponLessonSlot, true)).Transform(), ArrowPosition::Up,
            tracker.ActiveStepText(),
            DeviceInfo::IsTallDisplay() ? engine::Alignment::MiddleCenter : engine::Alignment::LowerCenter);
    } else if (stepId == TutorialSteps::WeaponsEquipWeapon) {
        _view->SortWeaponsForTutorial(weaponId);
        ForceEntryAfter(
            SelectorDelay, [this] { return _view->GetOwnedWeaponRectTransform(weaponId); }, tracker.StepCompleter());
    } else if (stepId == TutorialSteps::WeaponsShowWeaponInfo) {
        tracker.ForceStepTap(_view->HideUnitSelectorButton(), ArrowPosition::Down, tracker.ActiveStepText(),
                             engine::Alignment::LowerLeft);
    }
}

void TeamEditingActivity::GuideToBattle(const StoryStep& step) {
    TutorialTracker& tracker = TutorialTracker::Get();
    const Action complete = tracker.StepCompleter();
    const Action completeAndFree = [this, complete] {
        complete();
        Manager().AllowUserInput();
    };
    GenericButton& button = _view->BattleButton();
    // Takes away the button's own handler, so that the forced tap runs `instead` and not the usual
    // start of a battle as well. Capturing by reference is fine because this lambda is called only
    // before the function returns.
    const auto forceFight = [&](Action instead, const TextKey& text = {}) {
        button.OnClick = nullptr;
        Manager().ForceUserInput(button.Transform(), std::move(instead), ArrowPosition::Up, text,
                                 engine::Alignment::MiddleCenter, true, true);
    };

    if (step.Id == TutorialSteps::Battle12 || step.Id == TutorialSteps::Battle13) {
        Manager().StopAllUserInput();
        StartTutorialBattleActivity(Manager(), complete, step.LevelId);
    } else if (step.Id == TutorialSteps::Battle14Team || step.Id == TutorialSteps::Battle15Team) {
        // The input is blocked again as soon as the button is tapped and is released by
        // completeAndFree, which is why this branch does not pass plain complete.
        forceFight([this, completeAndFree] {
            Manager().StopAllUserInput();
            StartPveBattle(Progress().Heroes->GetMainTeam(TeamSelectedIndex), completeAndFree);
        });
    } else if (step.Id == TutorialSteps::WeaponsStartFight) {
        forceFight([this, complete] { _view->SaveEditedTeamsIfNeeded(complete); });
    } else if (step.Id == TutorialSteps::NewHeroTeamReady) {
        forceFight(complete, tracker.ActiveStepText());
    } else if (step.Id == TutorialSteps::StartLevelWithBattleItem) {
        // The button keeps its OnClick here, in contrast to forceFight, so the normal start of the
        // battle remains and completeAndFree is passed beside it.
        Manager().ForceUserInput(button.Transform(), completeAndFree, ArrowPosition::Up, {},
                                 engine::Alignment::MiddleCenter, true, true);
    }
}

// ---- later flows ----

void TeamEditingActivity::GuideItems(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (stepId == TutorialSteps::TapItemSlotToEdit) {
        // The slots are cleared first, since the step then needs an empty one to point at.
        _view->RemoveBattleItems();
        tracker.ForceStepTap(_view->EmptyItemSlot(), ArrowPosition::Up, "tutorial.battleitems.tap_item_slot_to_edit",
                             engine::Alignment::UpperCenter);
    } else if (stepId == TutorialSteps::TapItemSlotToEdit2) {
        _view->RemoveItemsForSecondBattleItemsTutorial();
        tracker.ForceStepTap(_view->EmptyItemSlot(), ArrowPosition::Up, "tutorial.battleitems2.tap_item_2_slot_to_edit",
                             engine::Alignment::UpperCenter);
    } else if (stepId == TutorialSteps::SelectBattleItem || stepId == TutorialSteps::SelectBattleItem2) {
        const char* const itemId = stepId == TutorialSteps::SelectBattleItem ? "battle_bandage" : "battle_hand_grenade";
        _view->SortItemsForTutorial(itemId);
        // The lambda may copy itemId as a bare pointer, because it points to a string literal,
        // which lives as long as the program. The tiny delay still puts the search after the
        // sorting rather than within this call.
        ForceEntryAfter(
            0.01f, [this, itemId] { return _view->TutorialItemToEquip(itemId); }, tracker.StepCompleter());
    } else if (stepId == TutorialSteps::CloseBattleItemsView) {
        tracker.ForceStepTap(_view->CloseBattleItemsButton(), ArrowPosition::Down);
    }
}

void TeamEditingActivity::GuideWarDefense(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (stepId == TutorialSteps::WarPreparationDefense) {
        tracker.ForceStepTap(_view->AutoSelectTeamButton(), ArrowPosition::Up, tracker.ActiveStepText());
    } else if (stepId == TutorialSteps::WarPreparationDefense2) {
        Manager().ForceUserInput(
            _view->ApplyChangesButton(), [this] { ExecuteWarPreparationDefense2Step(); }, ArrowPosition::Up,
            tracker.ActiveStepText(), engine::Alignment::MiddleCenter, true, true);
    }
}

// The tap on the apply button ends in one of three ways. A full team before the war starts
// completes the step. Once the war has started, the flow is aborted with a notice, even if the
// team is full. A team with a gap before the war also aborts the flow, but the tutorial is marked
// as completed.
void TeamEditingActivity::ExecuteWarPreparationDefense2Step() {
    TutorialTracker& tracker = TutorialTracker::Get();
    const bool tooLate = AllianceBattleStatus::Current().WarStarted;
    const bool teamIsFull = std::ranges::none_of(GetTeams().at(0).TeamMembers, &TeamMemberDefinition::IsEmpty);
    if (!tooLate && teamIsFull) return tracker.StopInputAndCompleteExpectedStep();

    tracker.AbortCurrentTutorial();
    Manager().AllowUserInput();
    tooLate ? Manager().ShowLightweightNotification("tutorial.war.preparation.abort")
            : Manager().ProgressManager().CompleteTutorial(TutorialType::WarPreparation);
}

// ---- tips ----

void TeamEditingActivity::StartSimpleTutorialIfNeeded() {
    using enum SimpleTutorialType;
    // The mode is tested before the prohibited element, so at most one tip is asked for, and a
    // quest battle without class requirements gets none even if an element is prohibited.
    const auto tell = [](SimpleTutorialType tip, const TextKey& text) {
        TutorialTracker::Get().ShowTipIfDue(tip, text);
    };
    if (Is(TeamEditType::QuestBattlePreparation)) {
        if (_restrictions.HeroClassRequirements) tell(ClassQuestTeamEditing, "tutorial.class_quest_team");
    } else if (Is(TeamEditType::EventBattlePreparation)) {
        const EventType event = Progress().Config->Events->GetEventType(QuestLine()->EventOrigin);
        if (event == EventType::RecurringMasterwork) return tell(MasterworkTeamEdit, "tutorial.quest.masterwork");
        if (_restrictions.RarityRequirements && event != EventType::RecurringMercenary)
            tell(EventTeamEditing, "tutorial.event_team");
    } else if (Is(TeamEditType::AllianceWarAttackTeam)) {
        const AllianceWarPlayer* const player = AllianceBattleStatus::Current().WarPlayer;
        if (player && player->UsedOwnedHeroIds.Count() > 0) tell(WarAttackTeam, "tutorial.war.attack_team");
    } else if (Is(TeamEditType::HexMapAttackTeam)) {
        if (FeatureStatus::Alliance().HexMapSpectator || IsHexMapInspect()) return;
        // Per mil divided by 10 gives percent: 250 becomes 25.
        tell(HexMapTeam, {"tutorial.hexmap.attack_team",
                          Progress().Config->Events->HexMap->MaxHealthReductionFromDamagePerMil / 10});
    } else if (_restrictions.ProhibitedElement != ElementType::None) {
        tell(HardModeTeamEdit, "tutorial.hardmode.team_edit");
    }
}

}  // namespace morvik
