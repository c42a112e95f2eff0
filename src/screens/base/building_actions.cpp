// What the base screen does with buildings: build, upgrade, skip, convert, collect.

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/logging.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/base_activity.h"
#include "screens/base/dialogs/building_dialogs.h"
#include "screens/base/openers.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// Checks neither cost nor builders and returns nothing, so a caller learns of no refusal from
// here.
void BaseActivity::CreateBuilding(BuildingType type, Slot slot) {
    Logging::LogInfo("Building " + NameOf(type) + " on " + slot);
    GameProgressManager().CreateBuilding(type, slot);
}

void BaseActivity::Upgrade(const BuildingState& state) {
    Logging::LogInfo("Upgrading " + NameOf(state.TypeOfBuilding()) + " on slot " + state.Slot);
    GameProgressManager().UpgradeBuilding(state);
}

// Does nothing if the screen is not active, the slot has no building, or the building's level has
// no upgrade price. A missing building also leaves the price null, so the one test on price guards
// the later use of *state. The price is looked up by the current level while the title names the
// next: at level 3 it reads GetUpgradePrice(3) and shows 4.
void BaseActivity::ShowDialogUpgrade(Slot slot, Action onClick) {
    const BuildingState* const state = TryGetBuildingState(slot);
    const SimpleCost* const price = state ? state->Config->GetUpgradePrice(state->Level) : nullptr;
    if (Status != ActivityStatus::Active || !price) return;
    // The colour only informs. The button works even when the price can't be paid, so onClick has
    // to cope with a refusal.
    const TextColor color = price->CanApply(Progress()) == OperationResult::Ok ? TextColor::ResourceAvailable
                                                                               : TextColor::ResourceUnavailable;
    const ButtonInfo upgrade("base.upgrade", CommonIcons::GetResourceIcon(price->Resource), color, L(price->Amount),
                             Manager().CloseThen(std::move(onClick)));
    ShowDialogUpgradeBuilding(Manager(), {"base.upgradedialog.title", state->Level + 1}, *state, {upgrade});
}

// ---- refusals ----

void BaseActivity::HandleConstructionFailed(const BuildingConfiguration& configuration, OperationResult reason,
                                            Action tryAgain) {
    Logging::LogInfo("Construction of " + NameOf(configuration.Type) + " failed due to " + NameOf(reason));
    // A new building is priced as the step up from level 0, whereas HandleUpgradeFail passes the
    // price for the current level.
    if (!ExplainRefusal(reason, configuration.GetUpgradePrice(0), std::move(tryAgain)))
        Logging::LogWarning("Unhandled build fail case: " + NameOf(reason));
}

void BaseActivity::HandleUpgradeFail(const BuildingState& state, OperationResult reason, Action tryAgain) {
    Logging::LogInfo("Upgrade of " + NameOf(state.TypeOfBuilding()) + " failed due to " + NameOf(reason));
    if (!ExplainRefusal(reason, state.Config->GetUpgradePrice(state.Level), std::move(tryAgain)))
        Logging::LogWarning("Unhandled upgrade fail case: " + NameOf(reason));
}

// Returns true once a dialog has been shown, and false for a reason it has no dialog for, which
// the callers log as a warning. Only the food and iron cases read price, so it must not be null
// for those. The dialogs for gold and for the stronghold drop tryAgain; the player has to start
// the action again.
bool BaseActivity::ExplainRefusal(OperationResult reason, const Cost* price, Action tryAgain) {
    switch (reason) {
        case OperationResult::NotEnoughGems: ShowOutOfGoldDialog(Manager()); return true;
        case OperationResult::NotEnoughFood:
            ShowGetResourceDialog(Manager(), *price, ResourceType::Food, std::move(tryAgain));
            return true;
        case OperationResult::NotEnoughIron:
            ShowGetResourceDialog(Manager(), *price, ResourceType::Iron, std::move(tryAgain));
            return true;
        case OperationResult::OtherConstructionOngoing: ShowConstructionOngoingDialog(std::move(tryAgain)); return true;
        case OperationResult::NeedsStrongholdUpgrade: ShowStrongholdUpgradeDialog(); return true;
        default: return false;
    }
}

// Offers to finish the construction that ends first.
void BaseActivity::ShowConstructionOngoingDialog(Action tryAgain) {
    const BaseState& base = CurrentBase();
    // Upgrades and conversions both keep builders busy, so both lists are candidates for skipping.
    std::vector<std::string> slots = base.GetCurrentlyUpgradingSlots();
    for (std::string& slot : base.GetCurrentlyConvertingSlots()) slots.push_back(std::move(slot));
    // Taking the minimum of an empty list is undefined, so this may be called only while something
    // is being built or converted.
    GLH::Assert(!slots.empty());
    // Compares by remaining time: with 120 and 45 seconds left, the slot with 45 is chosen. The
    // name is kept as a string of its own, which the lambdas below copy, since they run after this
    // method has returned.
    const std::string slot =
        std::ranges::min(slots, {}, [&](Slot id) { return base.GetBuildingState(id).BuildingTimer().SecondsLeft(); });
    const BuildingState& building = base.GetBuildingState(slot);
    // A VIP pass that is paid meanwhile brings a builder who is free.
    const LivePrice price =
        Storefront::Live([this, slot] { return CurrentBase().CanStartConstruction() ? 0 : SkipPrice(slot); });
    // Checks again at the moment of the tap. If a builder has become free, the refused action is
    // tried at once and no timer is skipped; otherwise it is tried after the skip.
    const Action skip = [this, slot, tryAgain] {
        CurrentBase().CanStartConstruction() ? Fire(tryAgain) : SkipBuildingTimer(slot, tryAgain);
    };

    // With one builder at most, a dialog made for that case is enough; with more, the message
    // names the building whose timer would be skipped. The namespace must be spelled out in the
    // call, because this method hides the free function of the same name.
    if (base.AvailableBuilders() <= 1)
        return morvik::ShowConstructionOngoingDialog(Manager(), price, "base.buildinginprogress.message", skip);
    Manager().ShowSimpleDialog("OtherConstructionOngoing", "base.buildinginprogress.title.2",
                               {"base.buildinginprogress.message.2", GetTitle(building)}, DialogType::Normal,
                               {{"button.wait", Action(), ButtonStyle::Darkened},
                                {"button.skip", CommonIcons::GetResourceIcon(ResourceType::Gold), price,
                                 Manager().CloseThen(skip), ButtonStyle::Green}});
}

void BaseActivity::ShowStrongholdUpgradeDialog() {
    ActivityManager& screens = Manager();
    // Captures the activity manager rather than this activity, because the base screen may first
    // have to be started before GoToStronghold can run on it.
    const Action go = [&screens] { StartBaseActivityIfNeededAndPerformAction(screens, &BaseActivity::GoToStronghold); };
    // The message names the level to reach: a stronghold at level 4 gives 5.
    screens.ShowSimpleDialog("NeedsStrongholdUpgrade", "base.insufficientstrongholdlvl.title",
                             {"base.insufficientstrongholdlvl.message", CurrentBase().Stronghold().Level + 1},
                             DialogType::Normal, {{"button.ok", screens.CloseThen(go)}});
}

// ---- skipping ----

int32_t BaseActivity::SkipPrice(Slot slot) const {
    const BuildingState* const state = TryGetBuildingState(slot);
    if (!state) return 0;
    const auto* const workshop = dynamic_cast<const ProductionState*>(state);
    // A workshop has two timers. While it is under construction the building timer counts,
    // otherwise its production timer; other buildings have just the building timer.
    const GameTimer& timer =
        workshop && !state->ConstructionOngoing() ? workshop->ActionTimer() : state->BuildingTimer();
    // Zero stands both for a free skip and for nothing to skip, as with an empty slot above.
    return timer.Ticking() ? timer.CurrentSkipCost() : 0;
}

// A timer that has run out meanwhile counts as skipped, for nothing.
void BaseActivity::SkipTimer(std::function<const GameTimer*()> findTimer, bool confirm, Action skip, Action onSkipped) {
    // The timer is looked up anew on each pass instead of being held, since the building may
    // change while the confirmation is open.
    const GameTimer* const timer = findTimer();
    if (!timer || !timer->Ticking()) return Fire(onSkipped);
    // A running timer that can't be skipped is taken as a lack of gold.
    if (!timer->CanSkip()) return ShowOutOfGoldDialog(Manager());
    if (confirm) {
        // The dialog gets a function rather than a number, so the price can fall as the timer runs
        // and reaches 0 when it ends.
        const auto price = [findTimer] {
            const GameTimer* const running = findTimer();
            return running && running->Ticking() ? running->CurrentSkipCost() : 0;
        };
        // Confirming runs the whole method again with confirm off. That repeats the checks for an
        // expired timer and for gold, but not the question.
        return ShowConsumeGoldConfirmationDialog(Manager(), price,
                                                 [=, this] { SkipTimer(findTimer, false, skip, onSkipped); });
    }
    // The skip comes first, so that onSkipped, often a second try at a refused action, starts
    // after it.
    skip();
    Fire(onSkipped);
}

void BaseActivity::SkipBuildingTimer(Slot slot, Action onSkipped) {
    const auto findTimer = [this, slot] {
        const BuildingState* const state = TryGetBuildingState(slot);
        return state ? &state->BuildingTimer() : nullptr;
    };
    // The pointer needs no test here: SkipTimer calls skip only right after findTimer has found a
    // ticking timer in the same slot.
    const Action skip = [this, slot] { GameProgressManager().SkipBuildingTimer(*TryGetBuildingState(slot)); };
    // The tutorial modifier for free skips removes the question, not the checks.
    SkipTimer(findTimer, !Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeSkipTimers), skip,
              std::move(onSkipped));
}

void BaseActivity::SkipActionTimer(Slot slot, Action onSkipped) {
    const auto findTimer = [this, slot] {
        // The cast yields null for an empty slot as well as for a building that produces nothing
        // this way, and SkipTimer then goes straight to onSkipped.
        const auto* const state = dynamic_cast<const ProductionState*>(TryGetBuildingState(slot));
        return state ? &state->ActionTimer() : nullptr;
    };
    const Action skip = [this, slot] {
        // Each kind of workshop has its own skip call; whatever is neither forge nor training camp
        // is handled as a weaponsmith.
        switch (TryGetBuildingState(slot)->TypeOfBuilding()) {
            case BuildingType::Forge: return GameProgressManager().SkipForgeTimer(slot);
            case BuildingType::TrainingCamp: return GameProgressManager().SkipTrainingCampTimer(slot);
            default: return GameProgressManager().SkipWeaponsmithTimer(slot);
        }
    };
    // Production skips are confirmed every time; unlike SkipBuildingTimer, this one does not look
    // at the tutorial modifier.
    SkipTimer(findTimer, true, skip, std::move(onSkipped));
}

// ---- converting ----

void BaseActivity::ConvertToAdvancedBuilding(BuildingType type, int32_t level, Slot slot, Action onConversionStarts) {
    // May run long after this method returns, so it copies its arguments, the slot's string
    // included, and checks the rules when it runs. If they refuse, it ends silently.
    // onConversionStarts fires after that check but before the conversion itself, so it still sees
    // the old building.
    const Action convert = [=, this] {
        if (CurrentBase().CanConvertToAdvancedBuilding(type, level, slot) != OperationResult::Ok) return;
        Fire(onConversionStarts);
        Logging::LogInfo("Converting " + NameOf(type) + " on " + slot);
        GameProgressManager().ConvertToAdvancedBuilding(type, level, slot);
    };
    const char* warning = nullptr;
    // Only buildings that store recruits, iron or food ask first, each with its own warning. Any
    // other converts at once, without a dialog.
    switch (CurrentBase().GetBuildingState(slot).Config->StorageType) {
        case ResourceType::Recruits: warning = "base.convert.confirmation.house"; break;
        case ResourceType::Iron: warning = "base.convert.confirmation.ironstorage"; break;
        case ResourceType::Food: warning = "base.convert.confirmation.foodstorage"; break;
        default: return convert();
    }
    Manager().ShowSimpleDialog(
        "ConvertStorageConfirmation", "convertbuilding.title", warning, DialogType::Normal,
        {ButtonInfo("common.no"), {"common.yes", Manager().CloseThen(convert), ButtonStyle::Red}});
}

// Asks no question and checks nothing first, unlike the way to an advanced building.
void BaseActivity::ConvertFromAdvancedBuilding(Slot slot) {
    Logging::LogInfo("Unconverting building on " + slot);
    GameProgressManager().ConvertFromAdvancedBuilding(slot);
}

// ---- collecting ----

OperationResult BaseActivity::Collect(const BuildingState& state, Action onUpdate, bool cancelAfterCollecting) {
    // Buildings that are not workshops take the short path, where onUpdate and
    // cancelAfterCollecting go unused.
    const ProductionState* const workshop = state.As<ProductionState>();
    if (!workshop) return CollectResources(state);
    // Finished research goes before finished goods, and one call handles only one of them.
    if (workshop->CanFinishResearchRecipe() == OperationResult::Ok) {
        FinishResearch(*workshop, onUpdate);
        return OperationResult::Ok;
    }

    // The two cap refusals open a dialog; any other refusal is just returned, for the caller to
    // deal with.
    const OperationResult verdict = workshop->CanCollect();
    if (verdict == OperationResult::HeroCapReached)
        ShowHeroCapLimitReachedDialog(Manager(), "common.cancel", {}, "common.cap.notenough.expand");
    if (verdict == OperationResult::WeaponCapReached)
        ShowWeaponCapLimitReachedDialog(Manager(), "common.cancel", {}, "common.cap.notenough.expand");
    if (verdict != OperationResult::Ok) return verdict;

    // Copied before collecting, so that the view can be updated below without reading state again.
    const std::string slot = state.Slot;
    // Training camp and weaponsmith share the second branch; only the forge yields items through
    // CollectCraftedItems.
    state.As<ForgeState>() ? CollectCraftedItems(state, onUpdate)
                           : CollectTrainedUnits(state, onUpdate, cancelAfterCollecting);
    if (_view) _view->UpdateBuildingStatus(slot);
    return OperationResult::Ok;
}

OperationResult BaseActivity::CollectResources(const BuildingState& state) {
    // Iron and food have results of their own; the general OutOfStorage does not say what is full,
    // so the building's product fills that in.
    const ResourceType product = state.Config->ProductionType;
    const OperationResult result = GameProgressManager().CollectFromBuilding(state);
    if (result == OperationResult::OutOfIronStorage) ShowOutOfStorageNotification(Manager(), ResourceType::Iron, 500);
    if (result == OperationResult::OutOfFoodStorage) ShowOutOfStorageNotification(Manager(), ResourceType::Food, 500);
    if (result == OperationResult::OutOfStorage) ShowOutOfStorageNotification(Manager(), product, 300);
    return result;
}

// The recipe is read first: afterwards none is active.
void BaseActivity::FinishResearch(const ProductionState& state, const Action& onUpdate) {
    // Reads ActiveRecipe without a test, so a recipe must be active. Collect ensures this by
    // calling only when CanFinishResearchRecipe gives Ok.
    std::string recipeId;
    BuildingActionFinishedDialogType dialogType;
    if (const auto* forge = state.As<ForgeState>()) {
        recipeId = forge->ActiveRecipe->ItemId;
        dialogType = BuildingActionFinishedDialogType::ForgeResearchDone;
        GameProgressManager().FinishForgeResearch(state.Slot);
    } else if (const auto* camp = state.As<TrainingCampState>()) {
        recipeId = camp->ActiveRecipe->Id;
        dialogType = BuildingActionFinishedDialogType::TrainingCampResearchDone;
        GameProgressManager().FinishTrainingCampResearch(state.Slot);
    } else {
        // The last branch takes the state for a weaponsmith without testing the cast, so a new
        // kind of workshop needs a branch above.
        recipeId = state.As<WeaponsmithState>()->ActiveRecipe->Id;
        dialogType = BuildingActionFinishedDialogType::WeaponsmithResearchDone;
        GameProgressManager().FinishWeaponsmithResearch(state.Slot);
    }
    // The caller's refresh runs before the dialog is opened, so it already works with the finished
    // research.
    Fire(onUpdate);
    ShowResearchDoneDialog(Manager(), recipeId, dialogType);
}

void BaseActivity::CollectCraftedItems(const BuildingState& forge, const Action& onUpdate) {
    // The crafted item is learned from the count change raised during collecting. If several are
    // raised, the last one wins; if none is, it stays empty and no dialog appears.
    std::optional<ItemCountChangedEvent> crafted;
    {
        // The block limits the listener to this one collection. Without it, count changes caused
        // by onUpdate could replace the crafted item.
        const Subscription listener = GameProgressManager().OnItemCountChanged.Subscribe(
            [&](const ItemCountChangedEvent& change) { crafted.emplace(change); });
        GameProgressManager().CollectFromBuilding(forge);
    }
    Fire(onUpdate);
    if (crafted) ShowForgeCraftingDoneDialog(Manager(), *crafted);
}

}  // namespace morvik
