/*
 * Runs one research or one queue of weapon training in a building, and hands out the results when
 * they are collected. Each change has a Can... check that names the reason for a refusal, and the
 * method that makes the change asserts that check again before it touches anything. The base class
 * keeps the timer and the id of the active recipe; OnWorkChanged turns that id into Action and
 * ActiveRecipe, which the checks and the collection read. Collecting takes two calls: the first
 * asks for the server's seed, the second draws with it.
 */
#include "rules/model/base/production/weaponsmith_state.h"

#include <algorithm>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// ActiveRecipe is not listed here, since OnWorkChanged derives it from the id of the active
// recipe.
MODEL_MEMBERS(WeaponsmithState) = {MEMBER(Action)};
MODEL_MEMBERS(Weaponsmiths) = {};

const WeaponsmithRecipe& WeaponsmithState::RecipeOf(std::string_view recipeId) const {
    return *GLH::Resolve(recipeId, Progress().Config->Weaponsmith->Recipes);
}

// The recipe's own level is enough: one with BuildingLevel 5 is locked at level 4 and open at
// level 5.
bool WeaponsmithState::RecipeLocked(std::string_view recipeId) const {
    return Level < RecipeOf(recipeId).BuildingLevel;
}

// The order of the checks decides which reason is reported; the cost comes last, so it matters
// only for a recipe that could otherwise be researched.
OperationResult WeaponsmithState::CanResearch(std::string_view recipeId) const {
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    if (Progress().WeaponsmithRecipes->IsKnown(recipeId)) return OperationResult::InvalidWeaponsmithRecipeState;
    if (RecipeLocked(recipeId)) return OperationResult::WeaponsmithLevelTooLow;
    return RecipeOf(recipeId).ResearchCost.CanApply(Progress());
}

// The opposite demand to CanResearch: here the recipe must already be known, so a recipe passes
// through research once before it can be trained.
OperationResult WeaponsmithState::CanTrain(std::string_view recipeId) const {
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    if (!Progress().WeaponsmithRecipes->IsKnown(recipeId)) return OperationResult::InvalidWeaponsmithRecipeState;
    if (RecipeLocked(recipeId)) return OperationResult::WeaponsmithLevelTooLow;
    return RecipeOf(recipeId).TrainingCost.CanApply(Progress());
}

OperationResult WeaponsmithState::CanChangeTrainingAmount(TrainingAmountChange change) const {
    if (Action != WeaponsmithAction::Training) return OperationResult::InvalidBuildingState;
    switch (change) {
        case TrainingAmountChange::Increment:
            // With a QueueLimit of 5, four incomplete units leave room for one more, while five
            // answer LimitReached. Completed units that still wait to be collected are not counted
            // by this test.
            if (IncompleteUnits() >= ActiveRecipe->QueueLimit) return OperationResult::LimitReached;
            return ActiveRecipe->TrainingCost.CanApply(Progress());
        case TrainingAmountChange::Decrement: return CanRefundTrainingUnit(ActiveRecipe->TrainingCost);
    }
    return OperationResult::InvalidBuildingState;
}

// The cap on weapons matters only for a recipe that yields weapons; parts can be collected with a
// full roster.
OperationResult WeaponsmithState::CanCollect() const {
    if (!HasCompletedUnits()) return OperationResult::InvalidBuildingState;
    const bool noRoom = ActiveRecipe->YieldsWeapons() && Progress().Progression->FreeWeaponSlots() == 0;
    return noRoom ? OperationResult::WeaponCapReached : OperationResult::Ok;
}

OperationResult WeaponsmithState::CanBeUpgraded() const {
    return Progress().Config->Weaponsmith->Enabled ? ProductionState::CanBeUpgraded() : OperationResult::NoSuchBuilding;
}

// Goes straight to the check of BuildingState and passes over ProductionState, as the work stays
// with the parked building.
OperationResult WeaponsmithState::CanBeConverted(bool convertToAdvanced) const {
    return BuildingState::CanBeConverted(convertToAdvanced);
}

void WeaponsmithState::StartResearch(const std::string& recipeId) {
    GLH::AssertEqual(CanResearch(recipeId), OperationResult::Ok);
    const WeaponsmithRecipe& recipe = RecipeOf(recipeId);
    // The cost is taken before the work begins, and the assertion above has already established
    // that it can be paid.
    recipe.ResearchCost.Apply(Progress());
    BeginResearch(recipeId, recipe);
}

void WeaponsmithState::StartTraining(const std::string& recipeId) {
    GLH::AssertEqual(CanTrain(recipeId), OperationResult::Ok);
    const WeaponsmithRecipe& recipe = RecipeOf(recipeId);
    recipe.TrainingCost.Apply(Progress());
    BeginWork(Work::Producing, recipeId, recipe.TrainingTime, recipe.TrainingTimeSkipPrice);
    RecordUpdated();
}

void WeaponsmithState::ChangeTrainingAmount(TrainingAmountChange change) {
    GLH::AssertEqual(CanChangeTrainingAmount(change), OperationResult::Ok);
    if (change == TrainingAmountChange::Increment) {
        AddUnit(ActiveRecipe->TrainingCost);
    } else {
        RefundUnit(ActiveRecipe->TrainingCost);
    }
}

// While it is switched off, a construction still ends and frees its builder.
bool WeaponsmithState::CatchUp() {
    if (Progress().Config->Weaponsmith->Enabled) return ProductionState::CatchUp();
    // Calls the grandparent directly, so that the construction moves on without the production
    // step of ProductionState.
    BuildingState::CatchUp();
    return false;
}

// Without a seed, the call only confirms that there is something to collect and answers
// NeedRandom, before any unit is drawn. The operation must be a
// CollectWeaponsmithTrainingOperation, except before an upgrade, where the method returns ahead of
// the cast and leaves the units alone.
OperationResult WeaponsmithState::Collect(Operation* operation, bool collectingBeforeUpgrade) {
    BuildingState::Collect(operation, collectingBeforeUpgrade);
    if (collectingBeforeUpgrade) return OperationResult::Ok;
    auto* collection = dynamic_cast<CollectWeaponsmithTrainingOperation*>(operation);
    GLH::AssertNotNull(collection);
    if (!collection->HasRandom()) {
        GLH::AssertEqual(CanCollect(), OperationResult::Ok);
        return OperationResult::NeedRandom;
    }
    if (CanCollect() != OperationResult::Ok)
        return OperationResult::Ok;  // things changed while the seed was on its way

    int32_t amount = _actionTimer.CompletedAmount();
    // With 5 completed weapons and 2 free slots, 2 are drawn and 3 stay in the queue for a later
    // collection.
    if (ActiveRecipe->YieldsWeapons()) amount = std::min(amount, Progress().Progression->FreeWeaponSlots());
    DeterministicRandom random = collection->GetServerRandom();
    // DrawUnits reads ActiveRecipe, so it has to run before the units are taken out of the queue.
    // The results are also kept on the operation.
    collection->EntitiesReceived = DrawUnits(amount, random);
    TakeTrainedUnits(amount);
    RecordUpdated();
    return OperationResult::Ok;
}

// Each unit takes its result from the same generator, one after another, so the number and order
// of the draws are part of the outcome for a given seed. Results are handed over within the loop,
// a weapon to the roster and anything else as one item.
std::vector<EntityIdWithAmount> WeaponsmithState::DrawUnits(int32_t amount, IRandom& random) {
    std::vector<EntityIdWithAmount> results;
    for (int32_t unit = 0; unit < amount; unit++) {
        const EntityIdWithAmount& result = results.emplace_back(ActiveRecipe->GetResult(random));
        if (result.Type == EntityType::Weapon) {
            Progress().Weapons->AddWeapon(*result.Id, WeaponSource::FromWeaponsmith(ActiveRecipe->Id), true);
        } else {
            Progress().AddItem(*result.Id, 1);
        }
    }
    return results;
}

// Work and WeaponsmithAction are converted by their number, here and in CurrentWork, so their
// values must stay aligned when either enum changes. ActiveRecipe is null when there is no active
// id.
void WeaponsmithState::OnWorkChanged(Work work) {
    Action = static_cast<WeaponsmithAction>(work);
    ActiveRecipe =
        _activeRecipeId ? Present(EntryOrLast(Progress().Config->Weaponsmith->Recipes, *_activeRecipeId)) : nullptr;
}

void WeaponsmithState::LearnActiveRecipe() { Progress().WeaponsmithRecipes->Learn(*_activeRecipeId); }

// Reads Action and ActiveRecipe, so it must run while both still describe the finished work. Idle
// records nothing.
void WeaponsmithState::RecordWorkFinished() {
    if (Action == WeaponsmithAction::Training) Progress().RecordChange(WeaponsmithTrainingFinishedEvent(ActiveRecipe));
    if (Action == WeaponsmithAction::Researching) {
        Progress().RecordChange(WeaponsmithRecipeResearchedEvent(ActiveRecipe));
    }
}

WeaponsmithState& Weaponsmiths::GetWeaponsmith(std::string_view slotId) {
    return static_cast<WeaponsmithState&>(ActiveOfOwnKind(_baseState->GetAdvancedBuilding(slotId)));
}

}  // namespace morvik
