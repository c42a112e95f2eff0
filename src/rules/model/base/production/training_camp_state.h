#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/recipes.h"

namespace morvik {

MORVIK_ENUM(TrainingCampAction, Idle, Researching, Training)

class TrainingCampRecipeResearchedEvent
    : public RecipeEventOf<GameProgressEventType::TrainingCampRecipeResearched, TrainingCampRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

class TrainingFinishedEvent : public RecipeEventOf<GameProgressEventType::TrainingFinished, TrainingCampRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

// Trains heroes, drawn when they are collected: with the server's seed only where they can be epic or legendary.
// During the onboarding it works for free, and always yields the same hero.
class TrainingCampState : public ProductionState {
public:
    static constexpr const char* TutorialTrainingHeroId = "combat_specialist";

    TrainingCampState() : ProductionState(BuildingType::TrainingCamp) {}

    TrainingCampAction Action = TrainingCampAction::Idle;
    std::shared_ptr<const TrainingCampRecipe> ActiveRecipe;  // null while idle

    OperationResult CanResearch(std::string_view recipeId) const;
    OperationResult CanTrain(std::string_view recipeId) const;
    OperationResult CanChangeTrainingAmount(TrainingAmountChange change) const;
    OperationResult CanCollect() const override;
    bool TeachesAtAnyLevel() const override;  // other servers do not

    void StartResearch(const std::string& recipeId);
    void StartTraining(const std::string& recipeId);
    void ChangeTrainingAmount(TrainingAmountChange change);
    void Cancel() { CancelTrainingUnit(); }
    // Heroes for which the roster has no room wait for the next time.
    OperationResult Collect(Operation* operation, bool collectingBeforeUpgrade) override;

private:
    Work CurrentWork() const override { return static_cast<Work>(Action); }
    void OnWorkChanged(Work work) override;
    void LearnActiveRecipe() override;
    void RecordWorkFinished() override;
    const TrainingCampRecipe& RecipeOf(std::string_view recipeId) const;
    bool FreeTraining() const;
    std::vector<EntityIdWithAmount> DrawUnits(int32_t amount, IRandom& random);
    void FinishUnits(int32_t amount);

    POLYMORPHIC_MODEL(TrainingCampState, ProductionState)
};

class TrainingCamps : public KnownRecipesOf<TrainingCampRecipe> {
public:
    TrainingCamps() : KnownRecipesOf(BuildingType::TrainingCamp) {}

    TrainingCampState& GetTrainingCamp(std::string_view slotId);  // fails unless an active camp stands there

    MODEL(TrainingCamps, KnownRecipes)
};

}  // namespace morvik
