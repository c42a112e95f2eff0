#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/model/base/building_state.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class BaseState;
class CompositeCost;
class Recipe;

MORVIK_ENUM(TrainingAmountChange, Increment, Decrement)

// A research or all queued units have run out.
template <GameProgressEventType TheType, class KindOfRecipe>
class RecipeEventOf : public GameProgressEventOf<TheType> {
public:
    explicit RecipeEventOf(std::shared_ptr<const KindOfRecipe> recipe) : Recipe(std::move(recipe)) {}
    std::shared_ptr<const KindOfRecipe> Recipe;
};

// What forge, weaponsmith and training camp share: one timer that carries either a research or a queue of paid units
// of one recipe. It is stopped, and there is no active recipe, exactly while the building is idle.
class ProductionState : public BuildingState {
public:
    using BuildingState::BuildingState;

    const GameTimer& ActionTimer() const { return _actionTimer; }
    bool IsResearching(std::string_view recipeId) const;
    OperationResult CanFinishResearchRecipe() const;
    virtual OperationResult CanCollect() const;
    virtual bool TeachesAtAnyLevel() const { return false; }  // to whoever is in the onboarding

    bool IsBusy() const override;
    bool IsReadyToCollect() const override;  // also when the roster is too full to take what is ready
    OperationResult CanBeUpgraded() const override;
    OperationResult CanBeConverted(bool convertToAdvanced) const override;

    void FinishResearchRecipe();
    void SkipActionTimer();
    // Records that the work has run out: once, and once more after each load.
    bool CatchUp() override;

protected:
    // The kinds name these differently, and store their own names.
    enum class Work : int32_t { Idle, Researching, Producing };
    virtual Work CurrentWork() const = 0;
    // Stores the action and looks up the active recipe.
    virtual void OnWorkChanged(Work work) = 0;
    virtual void LearnActiveRecipe() = 0;
    virtual void RecordWorkFinished() = 0;

    void Init(bool firstTime) override;
    bool HasCompletedUnits() const;
    void BeginResearch(const std::string& recipeId, const Recipe& recipe);
    void BeginWork(Work work, const std::string& recipeId, int32_t seconds, int32_t skipPrice);
    void ReturnToIdle();
    void AddUnit(const CompositeCost& cost);
    void RefundUnit(const CompositeCost& cost);

    // As weaponsmith and camp do it; the forge has its own ways.
    int32_t IncompleteUnits() const { return _actionTimer.TotalAmount() - _actionTimer.CompletedAmount(); }
    OperationResult CanRefundTrainingUnit(const CompositeCost& cost) const;
    void CancelTrainingUnit();
    void TakeTrainedUnits(int32_t amount);

    GameTimer _actionTimer;
    std::optional<std::string> _activeRecipeId;

private:
    OperationResult UnlessWorking(OperationResult common) const;

    bool _notifiedCompleteness = false;

    POLYMORPHIC_MODEL(ProductionState, BuildingState)
};

// The recipes of one kind of building that the player has researched. One that has left the rules stays known, for the
// day on which it comes back.
class KnownRecipes {
public:
    void Init(GameProgress& progress, BaseState& baseState, bool firstTime);
    void AddKnownRecipe(const std::string& recipeId);
    void Learn(const std::string& recipeId);  // what a building or the onboarding teaches
    bool IsKnown(std::string_view recipeId) const;
    bool IsCurrentlyResearching(std::string_view recipeId) const;  // in any building of the kind

protected:
    explicit KnownRecipes(BuildingType type) : _buildingType(type) {}
    BuildingState& ActiveOfOwnKind(BuildingState& building) const;  // fails for any other

    GameProgress* _progress = nullptr;
    BaseState* _baseState = nullptr;
    std::vector<std::string> _knownRecipeIds;

private:
    BuildingType _buildingType;

    MODEL(KnownRecipes)
};

template <class KindOfRecipe>
class KnownRecipesOf : public KnownRecipes {
public:
    const KindOfRecipe* TryGetKnownRecipe(std::string_view recipeId) const;  // or none
    void DonateRecipes(const std::vector<std::shared_ptr<KindOfRecipe>>& recipes);

protected:
    using KnownRecipes::KnownRecipes;
};

}  // namespace morvik
