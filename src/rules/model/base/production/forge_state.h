/*
 * Declares a forge that either researches a recipe or crafts items, one activity at a time, and
 * the collection of recipes known to the player's forges. ForgeState supplies the forge's own
 * rules through overrides, while the work and its timer belong to ProductionState. Two events
 * report a finished activity together with its recipe.
 */
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/recipes.h"

namespace morvik {

// The order matters: the values are cast to and from Work by number, so a change here has to be
// matched there.
MORVIK_ENUM(ForgeAction, Idle, Researching, Crafting)
MORVIK_ENUM(CraftingAmountChange, Increment, Decrement)

class ForgeRecipeResearchedEvent : public RecipeEventOf<GameProgressEventType::ForgeRecipeResearched, ForgeRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

class ForgeCraftingFinishedEvent : public RecipeEventOf<GameProgressEventType::ForgeCraftingFinished, ForgeRecipe> {
public:
    using RecipeEventOf::RecipeEventOf;
};

// Crafts battle items.
class ForgeState : public ProductionState {
public:
    ForgeState() : ProductionState(BuildingType::Forge) {}

    ForgeAction Action = ForgeAction::Idle;
    // Usually the configuration's recipe, but a copy owned by this forge when that recipe has
    // gone.
    std::shared_ptr<const ForgeRecipe> ActiveRecipe;  // null while idle

    OperationResult CanResearchRecipe(std::string_view itemId) const;
    OperationResult CanCraftRecipe(std::string_view itemId) const;
    OperationResult CanChangeCraftingAmount(CraftingAmountChange change) const;

    void StartResearch(const std::string& itemId);
    void StartCrafting(const std::string& itemId);
    void ChangeCraftingAmount(CraftingAmountChange change);
    // Drops a unit that has not begun; when there is none, stops altogether and loses what was not collected. Gives
    // nothing back.
    void Cancel();
    // Before an upgrade, finished items stay in the forge.
    OperationResult Collect(Operation* operation, bool collectingBeforeUpgrade) override;

private:
    Work CurrentWork() const override { return static_cast<Work>(Action); }
    void OnWorkChanged(Work work) override;
    void LearnActiveRecipe() override;
    void RecordWorkFinished() override;
    const ForgeRecipe& RecipeOf(std::string_view itemId) const;

    POLYMORPHIC_MODEL(ForgeState, ProductionState)
};

class Forges : public KnownRecipesOf<ForgeRecipe> {
public:
    // Ties the collection to the one kind of building that GetForge accepts.
    Forges() : KnownRecipesOf(BuildingType::Forge) {}

    ForgeState& GetForge(std::string_view slotId);  // fails unless an active forge stands there

    MODEL(Forges, KnownRecipes)
};

}  // namespace morvik
