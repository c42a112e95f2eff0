/*
 * Leads the player through those tutorial steps that take place at the base. CheckTutorials makes
 * a short-lived BaseTutorialStep, whose Guide reads the active step id from the tracker and tries
 * the tables of buildings, then the HUD table, then the steps handled one by one. A handler
 * typically forces a tap and passes on the tracker's completer, so the tracker decides what
 * follows. Where the game has already moved past a step, handlers skip or complete it. The object
 * may be gone when callbacks run, so they capture the activity, manager or view and never this.
 */
#include "screens/base/base_tutorials.h"

#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/base_activity.h"
#include "screens/base/view/base_building_view.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/hud/overlay_controller.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

using Steps = TutorialSteps;

// Time between the tap on the collect button and the completion of the step; input stays stopped
// meanwhile.
constexpr float CollectButtonTutorialDelay = 1.2f;
constexpr float MenuStepDelay = 0.1f;
constexpr engine::Alignment AtTheTop = engine::Alignment::UpperCenter;

// A building that the player puts up and hurries.
struct Construction {
    // Slot is a slot id; the other three are step ids, in the order in which the player meets
    // them.
    std::string_view Slot, ChooseSlot, OpenMenu, Skip;
};
// The stronghold has no ChooseSlot, because it already stands there; GuideStronghold leads the
// player to its upgrade.
constexpr Construction Constructions[] = {
    {Steps::MineSlot, Steps::ConstructMineSlot, Steps::ConstructMineSkipDropdown, Steps::ConstructMineSkip},
    {Steps::IronStorageSlot, Steps::ConstructIronStorageSlot, Steps::ConstructIronStorageSkipDropdown,
     Steps::ConstructIronStorageSkip},
    {Steps::HouseSlot, Steps::ConstructHouseSlot, Steps::ConstructHouseSkipDropdown, Steps::ConstructHouseSkip},
    {BaseConfiguration::StrongholdSlot, {}, Steps::StrongholdUpgradeSkipDropdown, Steps::StrongholdUpgradeSkip},
};

// One that is finished for him, and then entered.
struct WorkshopLesson {
    // ChooseSlot, Select and Open are step ids. Name is used only in the log, when another
    // building occupies the slot.
    std::string_view Slot;
    BuildingType Type;
    const char* Name;
    std::string_view ChooseSlot, Select, Open;
};
constexpr WorkshopLesson WorkshopLessons[] = {
    {Steps::TrainingCampSlot, BuildingType::TrainingCamp, "Training camp", Steps::TrainingCampSelectSlot,
     Steps::SelectTrainingCamp, Steps::OpenTraining},
    {Steps::ForgeSlot, BuildingType::Forge, "Forge", Steps::BuildForge, Steps::SelectForge, Steps::OpenForge},
};

struct HudTap {
    std::string_view StepId;
    // A pointer to the getter and not to the button itself, so the table can be constant and the
    // button is looked up when the step is guided.
    engine::Transform& (OverlayController::*Button)() const;
    int32_t Row;  // of the bottom buttons; -1 leaves them
    ArrowPosition Arrow = ArrowPosition::Up;
    // Where the step's text goes. Without a value, no text is shown at all.
    std::optional<engine::Alignment> Text = {};
};
constexpr HudTap HudTaps[] = {
    {Steps::MissionsOpenMenu, &OverlayController::MissionsButton, -1},
    {Steps::CollectMissionMenu, &OverlayController::MissionsButton, -1, ArrowPosition::Up,
     engine::Alignment::MiddleCenter},
    {Steps::Battle12Menu, &OverlayController::NavigationButton, -1},
    {Steps::OpenHeroRoster, &OverlayController::RosterButton, 0, ArrowPosition::Up, engine::Alignment::MiddleCenter},
    {Steps::OpenWeaponsRoster, &OverlayController::RosterButton, 0, ArrowPosition::Up, engine::Alignment::MiddleCenter},
    {Steps::SummonHeroOpenMenu, &OverlayController::SummonButton, 0, ArrowPosition::Left},
    {Steps::SummonDailyOpenMenu, &OverlayController::SummonButton, 0, ArrowPosition::Left},
    {Steps::WeaponsOpenSummon, &OverlayController::SummonButton, -1, ArrowPosition::Left},
    {Steps::ZombieBadgeOpenInventory, &OverlayController::InventoryButton, 1, ArrowPosition::Up, AtTheTop},
    {Steps::InviteAFriendUnlockedOpenInbox, &OverlayController::InboxButton, 1},
};

// Only the first owned weapon with exactly this definition is asked about. Without one the answer
// is false, and GuideHud then skips the steps that would lead to levelling it up.
bool CanLevelUpTutorialRifle(const WeaponsState& weapons) {
    for (const auto& [id, owned] : weapons.OwnedIdToWeaponDefinitions) {
        if (owned->WeaponDefinition == WeaponDefinition{"assault_rifle_ak", 1, 1})
            return weapons.CanLevelUpWeapon(id) == OperationResult::Ok;
    }
    return false;
}

}  // namespace

// To be called again whenever the step or the screen may have changed. Without an active step it
// gives the input back, so that no block from an earlier step remains.
void BaseActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    if (TutorialTracker::Get().ActiveStep()) return BaseTutorialStep(*this, *_view).Guide();
    Manager().AllowUserInput();
}

BaseTutorialStep::BaseTutorialStep(BaseActivity& activity, BaseViewController& view)
    : _activity(activity), _view(view), _tracker(TutorialTracker::Get()) {}

void BaseTutorialStep::Guide() {
    const OverlayController& hud = _activity.Manager().OverlayController();
    const std::string_view step = _tracker.ActiveStepId();
    // Both return true once they have dealt with the step, even if only by skipping it. When both
    // return false the tracker has not been moved, so step still names the active step below.
    if (GuideBuilding() || GuideHud()) return;
    if (step == Steps::CollectIron) return GuideCollecting();
    if (step == Steps::SkipGemCost) return PointAtBar(hud.GemsResourceBar());
    if (step == Steps::StrongholdUpgradeSelect || step == Steps::StrongholdUpgradeOpenDialog) return GuideStronghold();
    if (step == Steps::StrongholdUpgradePan) return ShowNewLand();
    // Nothing is shown for this step here, so it is completed at once.
    if (step == Steps::OpenNotificationsDialog) return _tracker.CompleteActiveStep(true);
    if (step == Steps::Recruits) {
        // The house is brought into view while the text explains the recruits bar.
        _view.RepositionToSlot(std::string(Steps::HouseSlot), 0);
        PointAtBar(hud.RecruitsResourceBar());
    } else if (step == Steps::WeaponsStart) {
        _activity.Manager().ShowMessageBox(_tracker.StepCompleter(), _tracker.ActiveStepText(),
                                           engine::Alignment::MiddleCenter, {}, AtTheTop, true);
    }
}

// Does nothing yet: it returns a callback that stops all input and completes the step after the
// delay. The completer is fetched now, while the step is still the active one.
std::function<void()> BaseTutorialStep::CompleteStepDelayed(float delay) {
    return [&activity = _activity, delay, complete = _tracker.StepCompleter()] {
        activity.Manager().StopAllUserInput();
        BehaviourExtension::ExecuteDelayedAction(activity, delay, complete);
    };
}

// ---- the HUD ----

bool BaseTutorialStep::GuideHud() {
    // The step id is the key of the table, so a step without a row is left to the rest of Guide.
    const HudTap* const tap = std::ranges::find(HudTaps, _tracker.ActiveStepId(), &HudTap::StepId);
    if (tap == std::end(HudTaps)) return false;
    const GameProgress& progress = _activity.Progress();

    // A restart may have come after what the step leads to.
    const bool forHero = tap->StepId == Steps::SummonHeroOpenMenu || tap->StepId == Steps::SummonDailyOpenMenu;
    // Without the free summon, these two steps would send the player to something he cannot do, so
    // they jump to the dialog that follows it. Once that dialog has been passed, the tap is forced
    // as usual.
    if (forHero && !_tracker.StepPassed(Steps::SummonDailyHeroClaimedDialog) &&
        !progress.Tutorials->IsModifierEnabled(GameLogicModifier::FreeDailyHeroSummon)) {
        _tracker.SkipUntilStep(Steps::SummonDailyHeroClaimedDialog);
    } else if (tap->StepId == Steps::OpenWeaponsRoster && !CanLevelUpTutorialRifle(*progress.Weapons)) {
        _tracker.SkipUntilStep({});
    } else {
        OverlayController& hud = _activity.Manager().OverlayController();
        // The row is switched before the button is fetched and pointed at. For example,
        // OpenHeroRoster sets row 0, while MissionsOpenMenu has -1 and leaves the row as it is.
        if (tap->Row >= 0) hud.SetBottomButtonRow(tap->Row);
        // The optional alignment decides two things: whether the step's text is passed, and where
        // it goes. The fallback AtTheTop only accompanies an empty text.
        _tracker.ForceStepTap((hud.*tap->Button)(), tap->Arrow, tap->Text ? _tracker.ActiveStepText() : TextKey(),
                              tap->Text.value_or(AtTheTop));
    }
    return true;
}

// No arrow is drawn; the text alone explains the bar.
void BaseTutorialStep::PointAtBar(engine::Transform& bar) {
    _activity.Manager().ForceUserInput(bar, _tracker.StepCompleter(), ArrowPosition::None, _tracker.ActiveStepText(),
                                       engine::Alignment::MiddleCenter, false, true);
}

// ---- slots ----

bool BaseTutorialStep::GuideBuilding() {
    // Compares the step with each row's ids. In both loops a row that does not match goes on to
    // the next, so the return after the comparisons is reached only for a step that has been
    // handled.
    const std::string_view step = _tracker.ActiveStepId();
    for (const Construction& lesson : Constructions) {
        const std::string slot(lesson.Slot);
        const bool first = lesson.Slot == Steps::MineSlot;
        if (step == lesson.ChooseSlot) {
            if (first) _activity.Manager().OverlayController().SetBottomButtonRow(0);
            // After a restart the building may already be there. Asking for the slot again would
            // be pointless, so the tutorial jumps to opening its menu.
            _activity.TryGetBuildingState(slot) ? _tracker.SkipUntilStep(lesson.OpenMenu)
                                                : ForceClickSlot(slot, ArrowPosition::Up, true);
        } else if (step == lesson.OpenMenu) {
            ForceDropdown(slot, true);
        } else if (step == lesson.Skip) {
            // Only the mine, the first lesson, gets a text, and its step completes after 0.6
            // instead of 1.
            ForceSkip(slot, first, first ? 0.6f : 1);
        } else {
            continue;
        }
        return true;
    }
    for (const WorkshopLesson& lesson : WorkshopLessons) {
        const std::string slot(lesson.Slot);
        if (step == lesson.ChooseSlot)
            ForceWorkshopSlot(slot, lesson.Type, lesson.Name, lesson.Select);
        else if (step == lesson.Select)
            FinishAndSelect(slot);
        else if (step == lesson.Open)
            ForceOpen(slot);
        else
            continue;
        return true;
    }
    return false;
}

// The highlight stays on after the tap. ForceDropdown, ForceSkip and ForceOpen switch it off when
// the later steps arrive.
void BaseTutorialStep::ForceClickSlot(Slot slot, ArrowPosition arrow, bool hasText) {
    BaseBuildingView& building = _view.GetBuildingView(slot);
    building.SetHighlightAnimation(true);
    _view.RepositionToSlot(slot, 0);
    _tracker.ForceStepTap(building.BuildingButtonRect(), arrow, hasText ? _tracker.ActiveStepText() : TextKey(),
                          AtTheTop);
}

// An empty slot is pointed at, and a slot that already holds the right building skips to
// stepWhenBuilt. Any other building is only logged, and the step stays active.
void BaseTutorialStep::ForceWorkshopSlot(Slot slot, BuildingType type, const char* name,
                                         std::string_view stepWhenBuilt) {
    const BuildingState* const building = _activity.TryGetBuildingState(slot);
    if (!building) return ForceClickSlot(slot, ArrowPosition::Up, false);
    if (building->TypeOfBuilding() == type) return _tracker.SkipUntilStep(stepWhenBuilt);
    engine::EngineLog::Write(LogKind::Error, std::string("Broken tutorial! ") + name + " slot already taken: " + slot +
                                                 " building:" + NameOf(building->TypeOfBuilding()));
}

void BaseTutorialStep::FinishAndSelect(Slot slot) {
    const BuildingState* const building = _activity.TryGetBuildingState(slot);
    if (!building) return;
    // After a restart the timer may have run out already, so it is skipped only while it runs and
    // can be skipped. The view is then told, as it would otherwise still show the building site.
    if (building->ConstructionOngoing() && building->BuildingTimer().CanSkip()) {
        _activity.SkipBuildingTimer(slot, {});
        _view.UpdateBuildingStatus(slot);
    }
    // Passes false because the timer has just been ended. With true, ForceDropdown would take the
    // missing timer as a reason to drop the step.
    ForceDropdown(slot, false);
}

void BaseTutorialStep::GuideCollecting() {
    const std::string slot(Steps::MineSlot);
    // There is none when nothing could be built, and the player was let go.
    if (!_activity.TryGetBuildingState(slot)) return _tracker.StopInputAndCompleteExpectedStep();
    _view.RepositionToSlot(slot, 0);
    BaseBuildingView& mine = _view.GetBuildingView(slot);
    // The button has to be shown before its rectangle can serve as the target of the forced tap.
    mine.ShowCollectButton();
    _activity.Manager().ForceUserInput(mine.CollectButtonRect(), CompleteStepDelayed(CollectButtonTutorialDelay),
                                       ArrowPosition::Up, _tracker.ActiveStepText(), AtTheTop, true, true);
}

void BaseTutorialStep::GuideStronghold() {
    const BuildingState& stronghold = _activity.CurrentBase().Stronghold();
    // The upgrade is already running or done. If it is done, say at level 2, the step skipped to
    // finds no timer in ForceDropdown and is completed there.
    if (stronghold.Level > 1 || stronghold.ConstructionOngoing())
        return _tracker.SkipUntilStep(Steps::StrongholdUpgradeSkipDropdown);
    if (_tracker.IsAt(Steps::StrongholdUpgradeSelect))
        return ForceClickSlot(stronghold.Slot, ArrowPosition::Down, true);
    // From here on the step is about the upgrade button in the menu, which may not be open yet.
    if (WaitsForMenu()) return;
    if (engine::Transform* upgrade = FirstMenuButton()) return _tracker.ForceStepTap(*upgrade, ArrowPosition::Left);
    Logging::LogWarning("Upgrade button not found, drop down menu not there!");
}

// Input is stopped for the whole pan, and the message appears only from the callback at its end.
// Completer and text are fetched beforehand, because this object does not last that long.
void BaseTutorialStep::ShowNewLand() {
    constexpr float PanSpeed = 1300;
    ActivityManager& manager = _activity.Manager();
    manager.StopAllUserInput();
    _view.RepositionToSlot(std::string(Steps::TrainingCampSlot), PanSpeed,
                           [&manager, complete = _tracker.StepCompleter(), text = _tracker.ActiveStepText()] {
                               manager.ShowMessageBox(complete, text, engine::Alignment::MiddleCenter, {}, AtTheTop,
                                                      true);
                           });
}

// ---- a building's menu ----

engine::Transform* BaseTutorialStep::FirstMenuButton() {
    // Null as long as the menu is not there, so callers must test the result.
    DropDownButton* const button = _view.GetDropDownButton(0);
    return button ? &button->Transform() : nullptr;
}

// The menu opens when the camera has made room for it; the step is asked again then.
bool BaseTutorialStep::WaitsForMenu() {
    // True means that the caller must stop, as CheckTutorials will run the step again. False does
    // not promise a button: the camera may be at rest with no menu open, so callers still check
    // for null.
    if (FirstMenuButton() || !_view.IsMoving()) return false;
    BehaviourExtension::ExecuteDelayedAction(_activity, [&activity = _activity] { activity.CheckTutorials(); });
    return true;
}

// Opens the building's menu for the player and completes the step shortly after; the next step
// then points at a button in it. With skipWait the step makes sense only while a construction is
// running.
void BaseTutorialStep::ForceDropdown(Slot slot, bool skipWait) {
    _view.GetBuildingView(slot).SetHighlightAnimation(false);
    const BuildingState* const building = _activity.TryGetBuildingState(slot);
    if (skipWait && !(building && building->ConstructionOngoing())) {
        Logging::LogInfo("No timer, app was killed. Skipping step!");
        _view.UnselectCurrentSlot();
        return _tracker.StopInputAndCompleteExpectedStep();
    }
    _view.RepositionToSlot(slot, 0);
    _view.SelectBuilding(slot, false);
    // The callback is called on the spot, since there is no tap to wait for.
    CompleteStepDelayed(MenuStepDelay)();
}

void BaseTutorialStep::ForceSkip(Slot slot, bool hasText, float stepCompleteDelay) {
    _view.GetBuildingView(slot).SetHighlightAnimation(false);
    if (WaitsForMenu()) return;
    DropDownButton* const button = _view.GetDropDownButton(0);
    // The camera is at rest and there is still no menu, so there is nothing to hurry. Completing
    // the step keeps the player from being stuck behind blocked input.
    if (!button) {
        _view.UnselectCurrentSlot();
        return _tracker.StopInputAndCompleteExpectedStep();
    }
    button->ShowAsFree();
    // The building is unselected before the step completes, so its menu is not left open for the
    // next step.
    const auto skipped = [&view = _view, complete = CompleteStepDelayed(stepCompleteDelay)] {
        view.UnselectCurrentSlot();
        complete();
    };
    _activity.Manager().ForceUserInput(button->Transform(), skipped, ArrowPosition::Left,
                                       hasText ? _tracker.ActiveStepText() : TextKey(), AtTheTop, true, true);
}

void BaseTutorialStep::ForceOpen(Slot slot) {
    _view.GetBuildingView(slot).SetHighlightAnimation(false);
    if (WaitsForMenu()) return;
    engine::Transform* const button = FirstMenuButton();
    // Unlike ForceSkip, this leaves the step active when the button is missing, since entering the
    // building is the point of it.
    if (!button) return engine::EngineLog::Write(LogKind::Error, "There is no open button!");
    // The tap unselects the building, then the step completes after MenuStepDelay, with input
    // stopped in between.
    const auto opened = [&view = _view, complete = CompleteStepDelayed(MenuStepDelay)] {
        view.UnselectCurrentSlot();
        complete();
    };
    _activity.Manager().ForceUserInput(*button, opened, ArrowPosition::Up, {}, engine::Alignment::MiddleCenter, true,
                                       true);
}

}  // namespace morvik
