#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/recipes.h"

namespace morvik {

MORVIK_ENUM(WeaponsmithAction, Idle, Researching, Training)

class WeaponsmithRecipeResearchedEvent
    : public RecipeEventOf<GameProgressEventType::WeaponsmithRecipeResearched, WeaponsmithRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

class WeaponsmithTrainingFinishedEvent
    : public RecipeEventOf<GameProgressEventType::WeaponsmithTrainingFinished, WeaponsmithRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

// Makes weapons and weapon parts, drawn with the server's seed when they are collected. An advanced building.
class WeaponsmithState : public ProductionState {
public:
    WeaponsmithState() : ProductionState(BuildingType::Weaponsmith) {}

    WeaponsmithAction Action = WeaponsmithAction::Idle;
    std::shared_ptr<const WeaponsmithRecipe> ActiveRecipe;  // null while idle

    bool RecipeLocked(std::string_view recipeId) const;
    OperationResult CanResearch(std::string_view recipeId) const;
    OperationResult CanTrain(std::string_view recipeId) const;
    OperationResult CanChangeTrainingAmount(TrainingAmountChange change) const;
    OperationResult CanCollect() const override;
    OperationResult CanBeUpgraded() const override;
    OperationResult CanBeConverted(bool convertToAdvanced) const override;  // it is parked with its work

    void StartResearch(const std::string& recipeId);
    void StartTraining(const std::string& recipeId);
    void ChangeTrainingAmount(TrainingAmountChange change);
    void CancelTraining() { CancelTrainingUnit(); }
    bool CatchUp() override;
    // Weapons for which the roster has no room wait for the next time.
    OperationResult Collect(Operation* operation, bool collectingBeforeUpgrade) override;

private:
    Work CurrentWork() const override { return static_cast<Work>(Action); }
    void OnWorkChanged(Work work) override;
    void LearnActiveRecipe() override;
    void RecordWorkFinished() override;
    const WeaponsmithRecipe& RecipeOf(std::string_view recipeId) const;
    std::vector<EntityIdWithAmount> DrawUnits(int32_t amount, IRandom& random);

    POLYMORPHIC_MODEL(WeaponsmithState, ProductionState)
};

class Weaponsmiths : public KnownRecipesOf<WeaponsmithRecipe> {
public:
    Weaponsmiths() : KnownRecipesOf(BuildingType::Weaponsmith) {}

    WeaponsmithState& GetWeaponsmith(std::string_view slotId);  // fails unless an active weaponsmith stands there

    MODEL(Weaponsmiths, KnownRecipes)
};

}  // namespace morvik
