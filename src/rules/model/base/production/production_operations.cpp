/*
 * Connects the operations on forges, training camps and weaponsmiths to the methods that carry
 * them out. AddProductionOperations registers a handler for each operation type; the handler finds
 * the building by the operation's slot and makes one call on it. The three small lookup functions
 * share that first step. No rule is checked in the handlers themselves, so conditions and prices
 * belong in the state classes.
 */
#include "rules/model/base/production/production_operations.h"

#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

// These lists name the data that travels with an operation. Forge operations identify a recipe by
// ItemId, those of the other two buildings by RecipeId.
MODEL_MEMBERS(StartForgeResearchOperation) = {MEMBER(SlotId), MEMBER(ItemId)};
MODEL_MEMBERS(FinishForgeResearchOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(StartForgeCraftingOperation) = {MEMBER(SlotId), MEMBER(ItemId)};
MODEL_MEMBERS(ChangeForgeCraftingAmountOperation) = {MEMBER(SlotId), MEMBER(Change)};
MODEL_MEMBERS(SkipForgeTimerOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(CancelForgeActivityOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(StartTrainingCampResearchOperation) = {MEMBER(SlotId), MEMBER(RecipeId)};
MODEL_MEMBERS(FinishTrainingCampResearchOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(StartTrainingCampTrainingOperation) = {MEMBER(SlotId), MEMBER(RecipeId)};
MODEL_MEMBERS(ChangeTrainingCampTrainingAmountOperation) = {MEMBER(SlotId), MEMBER(Change)};
MODEL_MEMBERS(SkipTrainingCampTimerOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(CancelTrainingCampActivityOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(StartWeaponsmithResearchOperation) = {MEMBER(SlotId), MEMBER(RecipeId)};
MODEL_MEMBERS(SkipWeaponsmithTimerOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(FinishWeaponsmithResearchOperation) = {MEMBER(SlotId)};
MODEL_MEMBERS(StartWeaponsmithTrainingOperation) = {MEMBER(SlotId), MEMBER(RecipeId)};
MODEL_MEMBERS(ChangeWeaponsmithTrainingAmountOperation) = {MEMBER(SlotId), MEMBER(Change)};
MODEL_MEMBERS(CancelWeaponsmithTrainingOperation) = {MEMBER(SlotId)};

namespace {

// Accepts any operation with a SlotId, so one function serves all forge handlers. GetForge fails
// unless an active forge stands in that slot, which ends the operation before anything is changed.
ForgeState& ForgeOf(GameProgress& state, const auto& operation) {
    return state.ForgeRecipes->GetForge(operation.SlotId);
}

// Goes through the camps' own collection, so a slot is looked up as a training camp and not as
// just any building.
TrainingCampState& CampOf(GameProgress& state, const auto& operation) {
    return state.TrainingCampRecipes->GetTrainingCamp(operation.SlotId);
}

WeaponsmithState& SmithOf(GameProgress& state, const auto& operation) {
    return state.WeaponsmithRecipes->GetWeaponsmith(operation.SlotId);
}

}  // namespace

void AddProductionOperations(OperationRules& rules) {
    // StartResearch asserts CanResearchRecipe before it takes the price, so an operation that is
    // not allowed fails without a payment.
    rules.Add<StartForgeResearchOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).StartResearch(operation.ItemId); });
    // Research is completed by an operation of its own, whereas crafted items are fetched through
    // Collect and have no operation here.
    rules.Add<FinishForgeResearchOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).FinishResearchRecipe(); });
    rules.Add<StartForgeCraftingOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).StartCrafting(operation.ItemId); });
    // One operation changes the amount by a single unit, up or down according to Change. The forge
    // checks the price or the refund itself.
    rules.Add<ChangeForgeCraftingAmountOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).ChangeCraftingAmount(operation.Change); });
    // Concerns the timer of research and crafting. The one for upgrades and conversions is
    // separate and goes through BuildingState::SkipTimer.
    rules.Add<SkipForgeTimerOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).SkipActionTimer(); });
    // May have to be sent several times: as long as a unit is waiting, Cancel drops just that one,
    // and only after that does it stop the forge.
    rules.Add<CancelForgeActivityOperation>(
        [](GameProgress& state, auto& operation) { ForgeOf(state, operation).Cancel(); });

    // The camp handlers mirror those of the forge, with training in the place of crafting.
    rules.Add<StartTrainingCampResearchOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).StartResearch(operation.RecipeId); });
    rules.Add<FinishTrainingCampResearchOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).FinishResearchRecipe(); });
    rules.Add<StartTrainingCampTrainingOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).StartTraining(operation.RecipeId); });
    rules.Add<ChangeTrainingCampTrainingAmountOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).ChangeTrainingAmount(operation.Change); });
    rules.Add<SkipTrainingCampTimerOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).SkipActionTimer(); });
    rules.Add<CancelTrainingCampActivityOperation>(
        [](GameProgress& state, auto& operation) { CampOf(state, operation).Cancel(); });

    // The weaponsmith has the same six steps, again with training in the place of crafting.
    rules.Add<StartWeaponsmithResearchOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).StartResearch(operation.RecipeId); });
    rules.Add<SkipWeaponsmithTimerOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).SkipActionTimer(); });
    rules.Add<FinishWeaponsmithResearchOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).FinishResearchRecipe(); });
    rules.Add<StartWeaponsmithTrainingOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).StartTraining(operation.RecipeId); });
    rules.Add<ChangeWeaponsmithTrainingAmountOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).ChangeTrainingAmount(operation.Change); });
    // Calls CancelTraining, where the handlers of the other two buildings call a general Cancel.
    rules.Add<CancelWeaponsmithTrainingOperation>(
        [](GameProgress& state, auto& operation) { SmithOf(state, operation).CancelTraining(); });
}

}  // namespace morvik
