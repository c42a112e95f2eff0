/*
 * Turns taps on a recipe's row into research, making, skipping and collecting, with the rules
 * asked anew at each step. OnItemButtonClicked judges the recipe's state and opens a cost dialog,
 * skips the timer or collects; a confirmed dialog goes through Begin to the Try methods of the
 * derived screen. A refusal becomes a dialog about the shortage or a log entry, a success a
 * Refresh of the view. Prepare has to run before Enter, because it sets the slot and the view that
 * the rest depend on. Timers and renewed progress change the building from outside, so OnFrame and
 * the subscriptions refresh the view as well.
 */
#include "screens/crafting/crafting_activity.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/errors.h"
#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_events.h"
#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/crafting/crafting_view_controller.h"
#include "screens/shop/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

COMPONENT_FIELDS(CraftingActivity) = {};

// ---- moves ----

void CraftingActivity::Prepare(Id slot, bool switching) {
    InstantiateView(_view);
    SlotId = slot;
    // No finished amount of 0 or more equals -1, so the first OnFrame after the list is built
    // refreshes once, even when nothing is finished.
    _completedAmount = -1;
    // The view asks for the building and its neighbours while it prepares, so SlotId has to be set
    // by now.
    _view->Prepare(*this, switching);
}

void CraftingActivity::Enter() {
    Activity::Enter();
    ListenToWork([this] { Refresh(); });
    Subscriptions.push_back(Game().OnBuildingUpdated.Subscribe([this](const BuildingUpdatedEvent&) { Refresh(); }));
    // Renewed progress may hold nothing in this slot, or a building of another type. Building()
    // would then fail its assertion, so the screen closes instead of refreshing.
    Subscriptions.push_back(Game().OnRenewed.Subscribe([this] { HasBuilding() ? Refresh() : Close(); }));
    // What lies here from before would be in the way of the lesson.
    if (TutorialHandler() && TutorialTracker::Get().ActiveStep() && StepAfterBegunWork().empty())
        CollectAllItems(false);
    // A collection refreshes the view by itself, but CollectAllItems does nothing when nothing
    // waits. The button is therefore set here in either case.
    UpdateCollectButton();
}

// Dropping the subscriptions ends the handlers that hold this screen. Enter adds them again, so
// keeping them would make a second visit refresh twice.
void CraftingActivity::Leave() {
    Activity::Leave();
    Subscriptions.clear();
}

void CraftingActivity::OnFrame() {
    // Returning before the count is stored keeps _completedAmount at -1 while the list is still to
    // come, so the refresh is not used up on an empty view.
    if (Status == ActivityStatus::Inactive || !_view->Prepared()) return;
    const int32_t completed = Timer().CompletedAmount();
    // The exchange stores the new count and yields the old one: going from 2 to 3 refreshes once,
    // and the next frame compares 3 with 3 and does nothing.
    if (std::exchange(_completedAmount, completed) != completed) Refresh();
}

void CraftingActivity::Refresh() {
    if (Status == ActivityStatus::Inactive) return;  // left while a collection was under way
    _view->UpdateItemStates();
    UpdateCollectButton();
}

// ---- the state ----

GameProgressManager& CraftingActivity::Game() const { return _activityManager->ProgressManager(); }
const GameProgress& CraftingActivity::Progress() const { return Game().CurrentProgress(); }
const GameTimer& CraftingActivity::Timer() const { return Building().ActionTimer(); }

// The type is compared too, since Building() casts to ProductionState and the derived screens cast
// further to their own kind.
bool CraftingActivity::HasBuilding() const {
    const BuildingState* const building = Progress().Base->TryGetBuildingState(SlotId);
    return building && building->TypeOfBuilding() == Kind().Building;
}

// Precondition: the slot still holds a building of this kind. Code that may run later than a
// renewal has to ask HasBuilding first, as the price in SkipTimer does.
const ProductionState& CraftingActivity::Building() const {
    GLH::AssertWithContext(HasBuilding(), SlotId);
    return *Progress().Base->TryGetBuildingState(SlotId)->As<ProductionState>();
}

// The order decides. Work in this building comes first, so a recipe under way does not read as
// Locked or ReadyToTrain; then the level, then what is known. Work whose timer no longer ticks
// counts as done and waits for its collection.
TrainingItemState CraftingActivity::GetItemState(Id recipeId) const {
    using enum TrainingItemState;
    if (Building().IsResearching(recipeId)) return Timer().Ticking() ? Researching : ResearchDone;
    if (recipeId == ActiveRecipeId()) return Timer().Ticking() ? Training : TrainingDone;
    // A building that teaches at any level lifts the level requirement for known recipes alone.
    // With a building of level 2 and a recipe of level 3, a known one is ReadyToTrain there and an
    // unknown one stays Locked.
    const bool isTaught = Building().TeachesAtAnyLevel() && Recipes().IsKnown(recipeId);
    if (!isTaught && Building().Level < GetRecipe(recipeId).BuildingLevel) return Locked;
    if (Recipes().IsKnown(recipeId)) return ReadyToTrain;
    // Research in this building was answered at the top, so what is still being researched here
    // must be under way in another one.
    return Recipes().IsCurrentlyResearching(recipeId) ? ResearchingElsewhere : ReadyToResearch;
}

// Counts by the unit cost of the active recipe, so it has a meaning only while ActiveRecipeId is
// not empty.
int32_t CraftingActivity::GetMaxTrainCount() const {
    return CommonUtils::MaxItemPurchase(UnitCost(ActiveRecipeId()), Progress());
}

// ---- several buildings of one kind ----

std::string CraftingActivity::NeighbourSlot(int32_t places) const {
    auto buildings = Progress().Base->GetBuildings(Kind().Building, false);
    std::erase_if(buildings, [](const BuildingState* building) { return building->ConstructionOngoing(); });
    const auto count = std::ssize(buildings);
    if (count < 2 || !Progress().Base->StrongholdLevelHighEnoughForAdvancedBuildings()) return {};
    // A slot that is not among the finished buildings is found at the end, and the remainder turns
    // that into 0: with three buildings, 3 % 3 counts as the first.
    const auto index = (std::ranges::find(buildings, SlotId, &BuildingState::Slot) - buildings.begin()) % count;
    // Adding count keeps a step back from going negative: from index 0 of 3, -1 gives (0 - 1 + 3)
    // % 3 = 2, the last one. This holds for steps back of at most count.
    return buildings[(index + places + count) % count]->Slot;
}

void CraftingActivity::SwitchBuilding(int32_t places) {
    const std::string slot = NeighbourSlot(places);
    if (Status != ActivityStatus::Active || slot.empty()) return;
    // The neighbour is worked out before closing and copied into the callback, which opens the
    // same kind of screen on it. The true makes the view delay its list.
    Close([this, slot] { Kind().Open(Manager(), slot, true); });
}

// ---- beginning and skipping ----

void CraftingActivity::OnItemButtonClicked(Id recipeId) {
    if (Status != ActivityStatus::Active) return;
    using enum TrainingItemState;
    // The state is worked out at the tap and not taken from the drawn row. A timer that ran out in
    // between leads to a collection, not to a skip. One that cannot be skipped brings up the
    // dialog about gold.
    switch (GetItemState(recipeId)) {
        case ReadyToResearch: return ShowCosts(recipeId, Kind().ResearchDialog);
        case ReadyToTrain: return ShowCosts(recipeId, Kind().MakeDialog);
        case Researching:
        case Training: return Timer().CanSkip() ? SkipTimer() : ShowOutOfGoldDialog(Manager());
        case ResearchDone:
        case TrainingDone: return Collect(false);
        case Locked:
        case ResearchingElsewhere: return;
    }
}

// The capture copies the string behind recipeId, so the confirmation can use it after the caller's
// string is gone.
void CraftingActivity::ShowCosts(Id recipeId, RecipeDialogType type) {
    const bool research = type == Kind().ResearchDialog;
    ShowRecipeDialog(LooksOf(recipeId).Name, recipeId, type,
                     Manager().CloseThen([=, this] { Begin(recipeId, research); }));
}

void CraftingActivity::Begin(Id recipeId, bool research) {
    // The rules are asked at the confirmation, not when the dialog opened, as resources and timers
    // may have changed meanwhile.
    const OperationResult result = research ? TryResearch(recipeId) : TryMake(recipeId);
    if (result == OperationResult::Ok) return Refresh();
    // The cast gives both branches the type Cost, so the reference binds to the configured cost
    // whichever is chosen.
    const Cost& cost = research ? static_cast<const Cost&>(GetRecipe(recipeId).ResearchCost) : UnitCost(recipeId);
    // Trying again goes back to the tap and not to Begin, so the state is judged anew and the
    // costs are shown once more.
    if (const Action explain = ShortageDialog(result, cost, [=, this] { OnItemButtonClicked(recipeId); }))
        return explain();
    // What remains is no shortage, so there is nothing to offer the player and the refusal goes to
    // the log.
    const std::string attempt = research ? Kind().ResearchFailure : Kind().MakeFailure;
    engine::EngineLog::Write(LogKind::Error, "Unexpected error trying to " + attempt + " recipe " + recipeId + ": " +
                                                 DescribeFailure(result));
}

// What tells how to get the missing thing; none for a refusal that is no shortage.
CraftingActivity::Action CraftingActivity::ShortageDialog(OperationResult reason, const Cost& cost, Action tryAgain) {
    ActivityManager& screens = Manager();
    // The inner lambda takes cost and tryAgain by value, because it runs after this method has
    // returned.
    const auto offer = [&](ResourceType type) -> Action {
        return [&screens, cost, type, tryAgain] { ShowGetResourceDialog(screens, cost, type, tryAgain); };
    };
    // The dialog is returned, not shown: Begin runs it at once, while RefuseAmountChange puts
    // another dialog before it. Just food and iron come back to tryAgain.
    switch (reason) {
        case OperationResult::NotEnoughFood: return offer(ResourceType::Food);
        case OperationResult::NotEnoughIron: return offer(ResourceType::Iron);
        case OperationResult::NotEnoughRecruits: return [&screens] { ShowOutOfRecruitsDialog(screens); };
        case OperationResult::NotEnoughItems:
            return [&screens, promotion = Kind().Building == BuildingType::TrainingCamp] {
                ShowNotEnoughItemsDialog(screens, promotion);
            };
        default: return {};
    }
}

void CraftingActivity::SkipTimer() {
    // The confirmation may come after the timer has ended, so the skip is checked again before it
    // is applied.
    const Action skip = [this] {
        if (!Timer().CanSkip()) return;
        ApplySkip();
        Refresh();
    };
    // A function and not a number, since the cost depends on a running timer. It gives 0 once the
    // building is gone or the timer has stopped, where asking the timer would fail or mean
    // nothing.
    const auto price = [this] { return HasBuilding() && Timer().Ticking() ? Timer().CurrentSkipCost() : 0; };
    SkipsWithoutAsking() ? skip() : ShowConsumeGoldConfirmationDialog(Manager(), price, skip);
}

// ---- the queue ----

void CraftingActivity::ChangeAmount(Id recipeId, TrainingAmountChange change) {
    // Work that is done but not collected is TrainingDone, so its amount can no longer be changed.
    if (Status != ActivityStatus::Active || GetItemState(recipeId) != TrainingItemState::Training) return;
    const OperationResult result = TryChangeAmount(change);
    result == OperationResult::Ok ? Refresh() : RefuseAmountChange(recipeId, change, result);
}

void CraftingActivity::RefuseAmountChange(Id recipeId, TrainingAmountChange change, OperationResult reason) {
    // A shortage first shows what the recipe lacks; confirming that leads on to the way to get it,
    // and from there the same change is tried again.
    if (const Action explain =
            ShortageDialog(reason, UnitCost(recipeId), [=, this] { ChangeAmount(recipeId, change); }))
        return ShowRecipeDialog("common.insufficientitems.title", recipeId, Kind().MissingResourcesDialog,
                                Manager().CloseThen(explain));
    // A derived screen that can meet other refusals has to deal with them before it calls this, as
    // the default throws.
    switch (reason) {
        case OperationResult::CannotReturnAllResources: return AskToGiveUpUnit(false);
        case OperationResult::TrainingWouldBeCancelled: return AskToGiveUpUnit(true);
        case OperationResult::LimitReached: return Manager().ShowLightweightNotification("common.limit_reached");
        default: {
            const std::string whose = Kind().Building == BuildingType::Weaponsmith ? "weaponsmith " : "";
            throw GameLogicException("Unexpected result when trying to change " + whose +
                                     "training amount: " + NameOf(reason));
        }
    }
}

void CraftingActivity::AskToGiveUpUnit(bool stopsAltogether) {
    // The flag chooses just the texts. What happens is decided by StopOrDropUnit at the tap,
    // because a unit may have been finished while the dialog was open.
    const Action giveUp = Manager().CloseThen([this] {
        StopOrDropUnit();
        Refresh();
    });
    Manager().ShowSimpleDialog(
        Kind().StopTrackingId, stopsAltogether ? Kind().StopTitleKey : "buildings.remove.title",
        stopsAltogether ? Kind().StopMessageKey : "buildings.remove.message", DialogType::Normal,
        {{stopsAltogether ? "common.stop" : "common.remove", giveUp, ButtonStyle::Red}, ButtonInfo("button.continue")});
}

// Finished units are collected first and the rest is cancelled after that. Without any, the work
// is cancelled directly, unless it has ended in the meantime.
void CraftingActivity::StopOrDropUnit() {
    if (Timer().CanCollect()) return CollectAllItems(true);
    if (Timer().Active()) ApplyCancel();
}

// ---- collecting ----

// The base screen does it, and explains a roster that is full.
void CraftingActivity::Collect(bool cancelAfterCollecting) {
    CollectFromBuilding(
        Manager(), Building(), [this] { Refresh(); }, cancelAfterCollecting);
}

namespace {

// A full roster still counts as units waiting. The button stays, and a tap on it leads to the
// explanation.
bool HasUnitsWaiting(const ProductionState& building) {
    const OperationResult verdict = building.CanCollect();
    return verdict == OperationResult::Ok || verdict == OperationResult::HeroCapReached ||
           verdict == OperationResult::WeaponCapReached;
}

}  // namespace

// Does nothing when neither units nor finished research wait, so callers need not ask first, but
// they cannot count on a refresh either.
void CraftingActivity::CollectAllItems(bool cancelAfterCollecting) {
    if (HasUnitsWaiting(Building()) || Building().CanFinishResearchRecipe() == OperationResult::Ok)
        Collect(cancelAfterCollecting);
}

void CraftingActivity::UpdateCollectButton() {
    // Finished research does not bring up this button; it is collected from its own row.
    if (!_view->Prepared() || !HasUnitsWaiting(Building())) return _view->HideCollectButton();
    const std::string completed = Language::ColoredText(std::to_string(Timer().CompletedAmount()),
                                                        UiStyles::GetTextColor(TextColor::ResourceAvailable));
    // Three finished units of five read "3/5", with the 3 coloured.
    _view->ShowCollectButton({"crafting.collect", completed + "/" + std::to_string(Timer().TotalAmount())}, [this] {
        if (Status == ActivityStatus::Active) Collect(false);
    });
}

// ---- the onboarding ----

GenericButton* CraftingActivity::TutorialTarget(Id recipeId) {
    GenericButton* const button = _view->GetMainButton(recipeId);
    // On null the retry is already arranged, so the caller has just to return.
    if (!button) BehaviourExtension::ExecuteDelayedAction(*this, [this] { TutorialHandler()->CheckTutorials(); });
    return button;
}

std::string_view CraftingActivity::StepAfterBegunWork() const {
    if (!Timer().Active()) return {};
    const TutorialTracker& tutorial = TutorialTracker::Get();
    // A kind may leave a pair empty, hence the test of asked. In the forge, active work at
    // ForgeCraftDialog yields ForgeSkip.
    for (const auto& [asked, next] : {Kind().ResearchSteps, Kind().MakeSteps}) {
        if (!asked.empty() && tutorial.IsAt(asked)) return next;
    }
    return {};
}

// The next step belongs to the screen that the collection opens.
void CraftingActivity::CollectAndCompleteStep() {
    // A second tap would complete the next step too, before its screen is there.
    Manager().StopAllUserInput();
    // The collection is begun first and the step completed in a delayed action, so that the screen
    // it opens can be there for the next one.
    CollectAllItems(false);
    BehaviourExtension::ExecuteDelayedAction(*this, TutorialTracker::Get().StepCompleter());
}

}  // namespace morvik
