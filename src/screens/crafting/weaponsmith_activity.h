/*
 * Declares the weaponsmith's variant of the crafting screen, which supplies recipes, looks and
 * actions to the base class. Many overrides are private here, yet the base class can still call
 * them through its own virtual declarations.
 */
#pragma once

#include "screens/crafting/crafting_activity.h"

namespace morvik {

// A forward declaration is enough, as Smith() only returns a reference.
class WeaponsmithState;

// Assembles weapons and their parts, in a queue of limited length.
class WeaponsmithActivity : public CraftingActivity {
public:
    std::string Name() const override { return "Weaponsmith"; }
    // The places left in the queue can only lower the base class's answer, not raise it.
    int32_t GetMaxTrainCount() const override;

    const CraftingKind& Kind() const override;
    std::vector<std::string> ListedRecipes() const override;
    RecipeLooks LooksOf(Id recipeId) const override;
    const Recipe& GetRecipe(Id recipeId) const override;
    std::string ActiveRecipeId() const override;

private:
    const WeaponsmithState& Smith() const;
    const KnownRecipes& Recipes() const override;
    const CompositeCost& UnitCost(Id recipeId) const override;
    void ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) override;
    void ListenToWork(const Action& onFinished) override;
    OperationResult TryResearch(Id recipeId) override;
    OperationResult TryMake(Id recipeId) override;
    OperationResult TryChangeAmount(TrainingAmountChange change) override;
    void ApplySkip() override;
    void ApplyCancel() override;

    COMPONENT(WeaponsmithActivity, CraftingActivity)
};

}  // namespace morvik
