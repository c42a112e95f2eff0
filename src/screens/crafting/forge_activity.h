/*
 * Fits the shared crafting screen to the forge. CraftingActivity owns the flow and calls back into
 * these overrides for what differs by building: which recipes to list, how they look, what a unit
 * costs, and how research, making, skipping and cancelling are carried out. The Try methods answer
 * with an OperationResult, which DescribeFailure turns into text.
 */
#pragma once

#include "screens/crafting/crafting_activity.h"

namespace morvik {

class ForgeState;

// Crafts battle items; a recipe's id is its item's.
class ForgeActivity : public CraftingActivity, public ITutorialHandler {
public:
    std::string Name() const override { return "Forge"; }
    bool PauseGameTime() const override;
    void CheckTutorials() override;

    const CraftingKind& Kind() const override;
    std::vector<std::string> ListedRecipes() const override;
    RecipeLooks LooksOf(Id recipeId) const override;
    const Recipe& GetRecipe(Id recipeId) const override;
    std::string ActiveRecipeId() const override;

private:
    // The private overrides from here on are still reached through CraftingActivity's virtual
    // calls; they are only closed to callers holding a ForgeActivity.
    const ForgeState& Forge() const;
    const KnownRecipes& Recipes() const override;
    const CompositeCost& UnitCost(Id recipeId) const override;
    void ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) override;
    void ListenToWork(const Action& onFinished) override;
    OperationResult TryResearch(Id recipeId) override;
    OperationResult TryMake(Id recipeId) override;
    OperationResult TryChangeAmount(TrainingAmountChange change) override;
    void ApplySkip() override;
    void ApplyCancel() override;
    bool SkipsWithoutAsking() const override;
    std::string DescribeFailure(OperationResult result) const override;
    void RefuseAmountChange(Id recipeId, TrainingAmountChange change, OperationResult reason) override;
    void StopOrDropUnit() override;

    void GuideToButton(const char* caption, const TextKey& text, engine::Alignment anchor, Action onTap);

    COMPONENT(ForgeActivity, CraftingActivity)
};

}  // namespace morvik
