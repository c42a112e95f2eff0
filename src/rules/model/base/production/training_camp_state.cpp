/*
 * Runs a training camp: researching recipes, training a paid queue of heroes and handing them out.
 * The methods that start or change work assert the matching Can check, move the cost and let
 * ProductionState drive the timer, which calls back into OnWorkChanged to set Action and
 * ActiveRecipe. Collect draws a hero for each unit taken, at most as many as there are free slots,
 * and may first answer NeedRandom. While the FreeTraining modifier is on, starting costs nothing
 * and Collect gives a fixed hero.
 */
#include "rules/model/base/production/training_camp_state.h"

#include <algorithm>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// ActiveRecipe is not stored; OnWorkChanged finds it again from the recipe id after a load.
MODEL_MEMBERS(TrainingCampState) = {MEMBER(Action)};
MODEL_MEMBERS(TrainingCamps) = {};

const TrainingCampRecipe& TrainingCampState::RecipeOf(std::string_view recipeId) const {
    return *GLH::Resolve(recipeId, Progress().Config->TrainingCamp->Recipes);
}

bool TrainingCampState::FreeTraining() const {
    return Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeTraining);
}

bool TrainingCampState::TeachesAtAnyLevel() const { return FreeTraining() && Progress().Config->HouseRules; }

OperationResult TrainingCampState::CanResearch(std::string_view recipeId) const {
    if (FreeTraining()) return OperationResult::Ok;
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    if (Progress().TrainingCampRecipes->IsKnown(recipeId)) return OperationResult::InvalidTrainingCampRecipeState;
    const TrainingCampRecipe& recipe = RecipeOf(recipeId);
    if (Level < recipe.BuildingLevel) return OperationResult::TrainingCampLevelTooLow;
    return recipe.ResearchCost.CanApply(Progress());
}

OperationResult TrainingCampState::CanTrain(std::string_view recipeId) const {
    if (IsBusy()) return OperationResult::InvalidBuildingState;
    const TrainingCampRecipe* recipe = Progress().TrainingCampRecipes->TryGetKnownRecipe(recipeId);
    if (!recipe) return OperationResult::InvalidTrainingCampRecipeState;
    // Free training lifts the level limit only under HouseRules, but the cost in either case. The
    // camp must still be idle and the recipe known.
    if (Level < recipe->BuildingLevel && !TeachesAtAnyLevel()) return OperationResult::TrainingCampLevelTooLow;
    return FreeTraining() ? OperationResult::Ok : recipe->TrainingCost.CanApply(Progress());
}

OperationResult TrainingCampState::CanChangeTrainingAmount(TrainingAmountChange change) const {
    // Also protects the lines below, as ActiveRecipe is null while the camp is idle.
    if (Action != TrainingCampAction::Training) return OperationResult::InvalidBuildingState;
    switch (change) {
        case TrainingAmountChange::Increment: return ActiveRecipe->TrainingCost.CanApply(Progress());
        case TrainingAmountChange::Decrement: return CanRefundTrainingUnit(ActiveRecipe->TrainingCost);
    }
    return OperationResult::InvalidBuildingState;
}

OperationResult TrainingCampState::CanCollect() const {
    if (!HasCompletedUnits()) return OperationResult::InvalidBuildingState;
    // A full roster gets its own answer, so it can be told apart from having nothing to collect.
    return Progress().Progression->FreeHeroSlots() > 0 ? OperationResult::Ok : OperationResult::HeroCapReached;
}

void TrainingCampState::StartResearch(const std::string& recipeId) {
    GLH::AssertEqual(CanResearch(recipeId), OperationResult::Ok);
    const TrainingCampRecipe& recipe = RecipeOf(recipeId);
    if (!FreeTraining()) recipe.ResearchCost.Apply(Progress());
    BeginResearch(recipeId, recipe);
}

void TrainingCampState::StartTraining(const std::string& recipeId) {
    GLH::AssertEqual(CanTrain(recipeId), OperationResult::Ok);
    const TrainingCampRecipe& recipe = RecipeOf(recipeId);
    // Pays for the first unit only; each later Increment pays for its own through AddUnit.
    if (!FreeTraining()) recipe.TrainingCost.Apply(Progress());
    BeginWork(Work::Producing, recipeId, recipe.TrainingTime, recipe.TrainingTimeSkipPrice);
    RecordUpdated();
}

void TrainingCampState::ChangeTrainingAmount(TrainingAmountChange change) {
    GLH::AssertEqual(CanChangeTrainingAmount(change), OperationResult::Ok);
    if (change == TrainingAmountChange::Increment) {
        AddUnit(ActiveRecipe->TrainingCost);
    } else {
        RefundUnit(ActiveRecipe->TrainingCost);
    }
}

OperationResult TrainingCampState::Collect(Operation* operation, bool collectingBeforeUpgrade) {
    BuildingState::Collect(operation, collectingBeforeUpgrade);
    // Nothing can be waiting here, since CanBeUpgraded refuses a camp that is not idle.
    if (collectingBeforeUpgrade) return OperationResult::Ok;
    if (FreeTraining()) {
        // Asks only for a completed unit and not for CanCollect, so a full roster does not hold up
        // the tutorial.
        GLH::Assert(HasCompletedUnits());
        Progress().Heroes->AddTutorialHero(TutorialTrainingHeroId, 1);
        FinishUnits(1);
        return OperationResult::Ok;
    }

    // The cast gives null for any other operation, which the assertion catches. The tutorial path
    // above does not depend on this type.
    auto* collection = dynamic_cast<CollectTrainedHeroesOperation*>(operation);
    GLH::AssertNotNull(collection);
    // Without a random source the request must be valid now. If the recipe can yield rarity 4 or 5
    // it stops before any draw, to be repeated with one; other recipes go straight on.
    if (!collection->HasRandom()) {
        GLH::AssertEqual(CanCollect(), OperationResult::Ok);
        if (ActiveRecipe->NeedsServerRandom()) return OperationResult::NeedRandom;
    }
    if (CanCollect() != OperationResult::Ok)
        return OperationResult::Ok;  // things changed while the seed was on its way

    // With 2 free slots and 5 completed units, 2 are handed out and 3 stay in the camp. CanCollect
    // has made sure that there is at least one slot.
    const int32_t amount = std::min(Progress().Progression->FreeHeroSlots(), _actionTimer.CompletedAmount());
    collection->HeroesReceived = DrawUnits(amount, *collection->GetPossiblyUnsafeRandom());
    // Must follow the drawing: taking the last unit returns the camp to idle and clears
    // ActiveRecipe, which DrawUnits reads.
    FinishUnits(amount);
    return OperationResult::Ok;
}

std::vector<EntityIdWithAmount> TrainingCampState::DrawUnits(int32_t amount, IRandom& random) {
    std::vector<EntityIdWithAmount> heroes;
    for (int32_t unit = 0; unit < amount; unit++) {
        const std::string& heroId = ActiveRecipe->PickHero(random);
        // Units are drawn independently, so a hero can appear twice; each gets an entry of its own
        // with amount 1.
        heroes.push_back({EntityType::Hero, heroId, 1});
        Progress().Heroes->AddHero(heroId, HeroSource::FromTrainingCamp(ActiveRecipe->Id), true, false);
    }
    return heroes;
}

void TrainingCampState::FinishUnits(int32_t amount) {
    TakeTrainedUnits(amount);
    Progress().Missions->ProcessEvent(HeroTrainedMissionEvent(amount));
    RecordUpdated();
}

void TrainingCampState::OnWorkChanged(Work work) {
    // The cast relies on TrainingCampAction numbering its values like Work: idle 0, researching 1,
    // training 2. Reordering either enum would change the meaning of the stored action.
    Action = static_cast<TrainingCampAction>(work);
    ActiveRecipe =
        _activeRecipeId ? Present(EntryOrLast(Progress().Config->TrainingCamp->Recipes, *_activeRecipeId)) : nullptr;
}

// Needs an active id, so it may run only before ReturnToIdle.
void TrainingCampState::LearnActiveRecipe() { Progress().TrainingCampRecipes->Learn(*_activeRecipeId); }

void TrainingCampState::RecordWorkFinished() {
    // ActiveRecipe is still set at this point, because work that has run out stays active until it
    // is collected or finished. An idle camp matches neither case and records nothing.
    if (Action == TrainingCampAction::Training) Progress().RecordChange(TrainingFinishedEvent(ActiveRecipe));
    if (Action == TrainingCampAction::Researching) {
        Progress().RecordChange(TrainingCampRecipeResearchedEvent(ActiveRecipe));
    }
}

TrainingCampState& TrainingCamps::GetTrainingCamp(std::string_view slotId) {
    // The static cast checks nothing itself; it relies on ActiveOfOwnKind failing for a building
    // of another type.
    return static_cast<TrainingCampState&>(ActiveOfOwnKind(_baseState->GetBuildingState(slotId, false)));
}

}  // namespace morvik
