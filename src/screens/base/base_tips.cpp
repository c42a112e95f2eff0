// The one-time tips that the base queues as popups. Each asks again when its turn comes: the player may have done the
// thing meanwhile.

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/view/base_building_view.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/hud/overlay_controller.h"
#include "screens/options/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

namespace {

// A tip gives way to a running tutorial step, and is told only while the tracker still counts it
// as due.
bool MayTell(SimpleTutorialType tip) {
    return !TutorialTracker::Get().ActiveStep() && TutorialTracker::Get().IsDue(tip);
}

// The limit itself still counts: with a maximum of 10, a player at level 10 is a beginner and one
// at 11 is not.
bool IsBeginner(const GameProgress& progress) {
    return progress.Progression->XpLevel <= progress.Config->Profile->MaxLevelToTriggerExtraTutorials;
}

}  // namespace

// One pass can queue several tips, because queueing alone does not mark a tip as done. The calls
// are made in the order in which the tips should get into the queue.
void BaseActivity::TriggerTutorialsIfNeeded() {
    TriggerPiggyBankStartTutorialIfNeeded();
    TriggerBuildMoreBaseTutorialIfNeeded(false);
    TriggerAdvancedBuildingsTutorialIfNeeded();
    TriggerInviteAFriendTutorialIfNeeded();
    TriggerCanNowRaidTutorialIfNeeded();
    TriggerEnemiesWantedChestTutorialIfNeeded();
}

// Popups also come out over the map, and while another tip is being shown.
bool BaseActivity::CanPointAtIsland() {
    // When this is false, the popups return without completing their tip, so it stays due and a
    // later trigger can queue it again.
    return Status == ActivityStatus::Active && !BuildingSlotSelectionShowing() && !Manager().IsForcedInputActive();
}

void BaseActivity::TriggerPiggyBankStartTutorialIfNeeded() {
    // Being a constexpr local, tip can be used inside the lambdas without being captured.
    constexpr SimpleTutorialType tip = SimpleTutorialType::PiggyBankStart;
    const auto& piggyBank = *Progress().Shop->PiggyBankState;
    // An empty or disabled piggy bank has nothing to show, so the tip is not even queued and stays
    // due.
    if (BuildingSlotSelectionShowing() || !MayTell(tip) || piggyBank.Bags.empty() || !piggyBank.Enabled()) return;

    // Runs when the player taps the forced button. Only then is the tip completed, so one that was
    // shown but not tapped stays due. The message inside follows after a delay, and its callback
    // gives the input back.
    const Action opened = [this] {
        GameProgressManager().CompleteSimpleTutorial(tip);
        BehaviourExtension::ExecuteDelayedAction(*this, [this] {
            TutorialTracker::Get().ShowMessage("tutorial.piggybank.inside", [this] { Manager().AllowUserInput(); });
        });
    };
    Manager().PopupManager().TryEnqueue(PopupType::LowPriorityPopup, [this, opened] {
        if (!MayTell(tip) || !CanPointAtIsland()) return;
        // The button is refreshed and brought into view before the forced input is pointed at it.
        _view->RefreshPiggyBankButton(false);
        _view->RepositionToPiggyBank(0);
        const SpriteRef bag = Manager().Configurations().ItemsConfiguration().GetImage(
            Progress().Config->Shop->PiggyBank.CommonBagItemId);
        Manager().ForceUserInput(_view->PiggyBankButton(), opened, ArrowPosition::Up, "tutorial.piggybank.start",
                                 engine::Alignment::LowerCenter, true, true, bag);
    });
}

// Points at a free slot where the player could build. A forced call skips the conditions and the
// queue but still needs CanPointAtIsland, so it may do nothing.
void BaseActivity::TriggerBuildMoreBaseTutorialIfNeeded(bool forced) {
    constexpr SimpleTutorialType tip = SimpleTutorialType::BuildMoreBase;
    // Both ends of the level range count: with a minimum of 5 and a maximum of 12, levels 5 to 12
    // qualify. The base must also be small enough, and able to start a construction now.
    const bool lagsBehind =
        IsBeginner(Progress()) &&
        Progress().Progression->XpLevel >= Progress().Config->Profile->MinLevelToTriggerBuildMoreBaseTutorial &&
        CurrentBase().CanStartConstruction() &&
        CurrentBase().Size() <= BaseConfiguration().MaxBaseSizeToTriggerBuildMoreTutorial;
    if (!forced && (BuildingSlotSelectionShowing() || !MayTell(tip) || !lagsBehind)) return;

    const Action pointAtFreeSlot = [this, forced] {
        // Time may have passed in the queue, so the building question is asked again; a
        // construction started meanwhile can make the advice useless.
        if (!CanPointAtIsland() || (!forced && !(MayTell(tip) && CurrentBase().CanStartConstruction()))) return;
        // Takes the first slot in the order of the configuration that is not fixed, is unlocked
        // and is free. If there is none, nothing is shown and the tip is not completed.
        for (const auto& [id, slot] : BaseConfiguration().Slots) {
            if (!slot.CanBeRelocated() || !CurrentBase().IsSlotUnlocked(id) || !CurrentBase().IsSlotFree(id)) continue;
            _view->RepositionToSlot(id, 0);
            Manager().ForceUserInput(
                _view->GetBuildingView(id).BuildingButtonRect(), [this] { Manager().AllowUserInput(); },
                DeviceInfo::IsTallDisplay() ? ArrowPosition::Up : ArrowPosition::Down, "tutorial.build_more_base",
                engine::Alignment::UpperCenter, true, true);
            // Completed as soon as the slot is pointed at, without waiting for the tap. The return
            // also ends the loop, so only one slot is forced.
            return GameProgressManager().CompleteSimpleTutorial(tip);
        }
    };
    // What the player has asked for waits for no cooldown.
    if (forced) return pointAtFreeSlot();
    Manager().PopupManager().TryEnqueue(PopupType::LowPriorityPopup, pointAtFreeSlot);
}

void BaseActivity::TriggerAdvancedBuildingsTutorialIfNeeded() {
    if (!MayTell(SimpleTutorialType::AdvancedBuildings) ||
        !CurrentBase().StrongholdLevelHighEnoughForAdvancedBuildings())
        return;
    ShowSimpleTutorialPopup(SimpleTutorialType::AdvancedBuildings, "AdvancedBuildingsTutorial1",
                            "convertbuilding.title", "tutorial.base.advancedbuildings");
}

// Shared form for tips that are a plain dialog with one button. The tip counts as told when that
// button is pressed, not when the dialog appears.
void BaseActivity::ShowSimpleTutorialPopup(SimpleTutorialType tip, const std::string& trackingId, const TextKey& title,
                                           const TextKey& message) {
    const Action understood = [this, tip] {
        GameProgressManager().CompleteSimpleTutorial(tip);
        Manager().ResumeParentActivity();
        Manager().AllowUserInput();
    };
    // The strings and keys arrive as references, possibly to temporaries of the caller. Capturing
    // by copy gives the popup its own, since it may run after the caller has returned.
    Manager().PopupManager().TryEnqueue(PopupType::InstantPopup, [=, this] {
        if (MayTell(tip))
            Manager().ShowSimpleDialog(trackingId, title, message, DialogType::DecisionNeeded,
                                       {ButtonInfo("common.ok", understood)});
    });
}

// This one starts a tutorial with steps of its own instead of completing a simple tip, so CanStart
// is asked in place of MayTell, both now and when the popup's turn comes.
void BaseActivity::TriggerInviteAFriendTutorialIfNeeded() {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (_view->DropdownMenuShowing() || !tracker.CanStart(TutorialType::InviteAFriendUnlocked) ||
        !Progress().Virality->CanInvite())
        return;
    // Capturing tracker by reference is sound here: it refers to the object that Get returned, not
    // to the local name.
    Manager().PopupManager().TryEnqueue(PopupType::ViralityAdvert, [this, &tracker] {
        if (!tracker.CanStart(TutorialType::InviteAFriendUnlocked)) return;
        ShowInvitesUnlockedDialog(Manager());
        tracker.StartInviteAFriendUnlockedTutorial();
        // The tutorial must have been started by now, or there would be no active step of it to
        // broadcast.
        BehaviourExtension::ExecuteDelayedAction(*this, [&tracker] { tracker.BroadcastActiveStep(); });
    });
}

// Due once the base has a watchtower. Nothing is pointed at, so CanPointAtIsland is not needed.
void BaseActivity::TriggerCanNowRaidTutorialIfNeeded() {
    constexpr SimpleTutorialType tip = SimpleTutorialType::CanNowRaid;
    if (!MayTell(tip) || !CurrentBase().HasWatchtower()) return;
    Manager().PopupManager().TryEnqueue(PopupType::InstantPopup, [this] {
        if (!MayTell(tip)) return;
        // Completed before the dialog opens, so the OK button needs no action of its own.
        GameProgressManager().CompleteSimpleTutorial(tip);
        Manager().AllowUserInput();
        ShowRaidsSimpleDialog(Manager(), "WatchtowerBuilt", "raids.watchtowerbuilt.message", {ButtonInfo("common.ok")});
    });
}

// Meant for beginners who have finished the configured level and have a mission to kill enemies on
// the wanted board.
void BaseActivity::TriggerEnemiesWantedChestTutorialIfNeeded() {
    constexpr SimpleTutorialType tip = SimpleTutorialType::CompleteEnemiesWantedChest;
    if (BuildingSlotSelectionShowing() || !MayTell(tip) || !IsBeginner(Progress())) return;
    if (!Progress().Map->IsLevelCompleted(
            Manager().Configurations().TutorialFlowConfiguration().CompleteEnemiesChestTutorialLevelId))
        return;
    const std::vector<const WantedMissionState*> board = Progress().Missions->GetWantedMissions();
    // Finds the first mission on the board with this goal. If there is none, nothing is queued and
    // the tip stays due until a later trigger finds one.
    const auto wanted = std::ranges::find(board, MissionGoal::KillPveEnemies,
                                          [](const WantedMissionState* slot) { return slot->Config().Mission.Goal; });
    // The end test must stay on the left, since the iterator may be dereferenced only after it.
    if (wanted == board.end() || (*wanted)->AlreadyCompletedOnce) return;

    Manager().PopupManager().TryEnqueue(PopupType::LowPriorityPopup, [this] {
        if (!MayTell(tip) || !CanPointAtIsland()) return;
        Manager().ForceUserInput(
            Manager().OverlayController().WantedEnemiesProgressBar(), [this] { Manager().AllowUserInput(); },
            ArrowPosition::Right, "tutorial.complete_enemies_wanted_chest", engine::Alignment::MiddleCenter, true,
            true);
        // Completed once the progress bar is pointed at; the tap itself only gives the input back.
        GameProgressManager().CompleteSimpleTutorial(tip);
    });
}

}  // namespace morvik
