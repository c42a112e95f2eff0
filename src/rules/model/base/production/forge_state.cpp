/*
 * Runs the research and crafting of a forge on top of the work and timer that ProductionState
 * manages. A Can method names the obstacle, and the method that acts asserts its answer before it
 * pays and hands over to the base class. The private overrides keep Action and ActiveRecipe in
 * step with that work, pass on a learned recipe and record what was finished. Known recipes are
 * not kept in the building but in Forges, which the forge reaches through the progress.
 */
#include "rules/model/base/production/forge_state.h"

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// ActiveRecipe is not listed, as OnWorkChanged looks it up again from _activeRecipeId.
MODEL_MEMBERS(ForgeState) = {MEMBER(Action)};
MODEL_MEMBERS(Forges) = {};

const ForgeRecipe& ForgeState::RecipeOf(std::string_view itemId) const {
    return *GLH::Resolve(itemId, Progress().Config->Forge->RecipeByItemId);
}

OperationResult ForgeState::CanResearchRecipe(std::string_view itemId) const {
    const Forges& forges = *Progress().ForgeRecipes;
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    // Asks the shared Forges rather than this building alone, so knowledge gained elsewhere counts
    // too.
    if (forges.IsKnown(itemId) || forges.IsCurrentlyResearching(itemId))
        return OperationResult::InvalidForgeRecipeState;
    const ForgeRecipe& recipe = RecipeOf(itemId);
    if (Level < recipe.BuildingLevel) return OperationResult::ForgeLevelTooLow;
    return recipe.ResearchCost.CanApply(Progress());
}

OperationResult ForgeState::CanCraftRecipe(std::string_view itemId) const {
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    const ForgeRecipe* recipe = Progress().ForgeRecipes->TryGetKnownRecipe(itemId);
    // Null means that the recipe is not known; it has to be researched before it can be crafted.
    if (!recipe) return OperationResult::InvalidForgeRecipeState;
    if (Level < recipe->BuildingLevel) return OperationResult::ForgeLevelTooLow;
    return recipe->CraftingCost.CanApply(Progress());
}

OperationResult ForgeState::CanChangeCraftingAmount(CraftingAmountChange change) const {
    if (Action != ForgeAction::Crafting) return OperationResult::InvalidBuildingState;
    // One more unit costs the crafting price again. One less needs a unit that the timer can still
    // give up, and a price that can be paid back.
    if (change == CraftingAmountChange::Increment) return ActiveRecipe->CraftingCost.CanApply(Progress());
    if (change == CraftingAmountChange::Decrement && _actionTimer.CanDecrementTotalAmount()) {
        return ActiveRecipe->CraftingCost.CanUnapply(Progress());
    }
    return OperationResult::InvalidBuildingState;
}

void ForgeState::StartResearch(const std::string& itemId) {
    GLH::AssertEqual(CanResearchRecipe(itemId), OperationResult::Ok);
    const ForgeRecipe& recipe = RecipeOf(itemId);
    recipe.ResearchCost.Apply(Progress());
    BeginResearch(itemId, recipe);
    RecordUpdated();
}

void ForgeState::StartCrafting(const std::string& itemId) {
    // The check has to precede the payment, as it includes whether the player can afford it.
    GLH::AssertEqual(CanCraftRecipe(itemId), OperationResult::Ok);
    const ForgeRecipe& recipe = RecipeOf(itemId);
    recipe.CraftingCost.Apply(Progress());
    BeginWork(Work::Producing, itemId, recipe.CraftingTime, recipe.CraftingTimeSkipPrice);
    RecordUpdated();
}

void ForgeState::ChangeCraftingAmount(CraftingAmountChange change) {
    GLH::AssertEqual(CanChangeCraftingAmount(change), OperationResult::Ok);
    if (change == CraftingAmountChange::Increment) {
        AddUnit(ActiveRecipe->CraftingCost);
    } else {
        RefundUnit(ActiveRecipe->CraftingCost);
    }
}

void ForgeState::Cancel() {
    if (_actionTimer.CanDecrementTotalAmount()) return _actionTimer.DecrementTotalAmount();
    ReturnToIdle();
    RecordUpdated();
}

OperationResult ForgeState::Collect(Operation* operation, bool collectingBeforeUpgrade) {
    BuildingState::Collect(operation, collectingBeforeUpgrade);
    // Before an upgrade only the common collection takes place. Returning here avoids the
    // assertion below, which would fail for a forge with nothing to collect.
    if (collectingBeforeUpgrade) return OperationResult::Ok;
    GLH::AssertEqual(CanCollect(), OperationResult::Ok);

    // Amount and recipe are used before the timer or the state changes: ReturnToIdle leaves no
    // active recipe to name the item.
    const int32_t amount = _actionTimer.CompletedAmount();
    Progress().AddItem(ActiveRecipe->ItemId, amount);
    Progress().Missions->ProcessEvent(BattleItemsCraftedMissionEvent(ActiveRecipe->ItemId, amount));
    // With units still to come only the finished ones are taken off the timer and the work goes
    // on; otherwise the forge becomes idle.
    if (_actionTimer.Ticking()) {
        _actionTimer.Collect(amount);
    } else {
        ReturnToIdle();
    }
    RecordUpdated();
    return OperationResult::Ok;
}

void ForgeState::OnWorkChanged(Work work) {
    // The cast relies on ForgeAction and Work having the same numbers for the same activity.
    Action = static_cast<ForgeAction>(work);
    ActiveRecipe =
        _activeRecipeId ? Present(EntryOrLast(Progress().Config->Forge->RecipeByItemId, *_activeRecipeId)) : nullptr;
    // Without an active id ActiveRecipe is null, and the first test keeps the second from reading
    // an empty id.
    if (!ActiveRecipe || ActiveRecipe->ItemId == *_activeRecipeId) return;
    // Its own recipe has gone. What lies on the anvil stays what it is.
    const auto own = std::make_shared<ForgeRecipe>(*ActiveRecipe);
    own->ItemId = *_activeRecipeId;
    ActiveRecipe = own;
}

void ForgeState::LearnActiveRecipe() { Progress().ForgeRecipes->Learn(*_activeRecipeId); }

// Reads Action and ActiveRecipe, so it has to run before the forge returns to idle; an idle forge
// records nothing.
void ForgeState::RecordWorkFinished() {
    if (Action == ForgeAction::Crafting) Progress().RecordChange(ForgeCraftingFinishedEvent(ActiveRecipe));
    if (Action == ForgeAction::Researching) Progress().RecordChange(ForgeRecipeResearchedEvent(ActiveRecipe));
}

ForgeState& Forges::GetForge(std::string_view slotId) {
    // The downcast itself checks nothing and depends on ActiveOfOwnKind to let only forges
    // through.
    return static_cast<ForgeState&>(ActiveOfOwnKind(_baseState->GetBuildingState(slotId, false)));
}

}  // namespace morvik
