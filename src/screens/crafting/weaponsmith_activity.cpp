/*
 * Fits the weaponsmith building into the shared crafting screen by overriding its hooks.
 * StartWeaponsmithActivity pushes the screen for one building slot, and Kind() hands over the
 * building type, dialogs, texts and failure names. Recipes and costs are read from the
 * configuration of the current progress, while the queue is read from the building's own state.
 * Each Try method asks that state for a verdict first and lets Game() act only on Ok.
 */
#include "screens/crafting/weaponsmith_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/state/game_progress.h"
#include "screens/crafting/openers.h"
#include "screens/crafting/recipe_client_data.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(WeaponsmithActivity) = {};

void StartWeaponsmithActivity(ActivityManager& screens, const std::string& slot, bool switching) {
    WeaponsmithActivity& screen = screens.Screen<WeaponsmithActivity>();
    // The lambda borrows slot and switching by reference, so it may run only before this function
    // returns.
    screens.PushActivity(screen, [&] { screen.Prepare(slot, switching); });
}

const CraftingKind& WeaponsmithActivity::Kind() const {
    // One constant table serves every instance, so the returned reference stays valid for good.
    // Its entries must be constant expressions, which is why it holds literals and a plain
    // function pointer.
    static constexpr CraftingKind kind{
        .Building = BuildingType::Weaponsmith,
        .Open = &StartWeaponsmithActivity,
        .ResearchDialog = RecipeDialogType::WeaponsmithResearch,
        .MakeDialog = RecipeDialogType::WeaponsmithTrain,
        .MissingResourcesDialog = RecipeDialogType::WeaponsmithMissingResources,
        .MakeKey = "button.assemble",
        .MakingKey = "weaponsmith.training",
        .ReadyKey = "weaponsmith.ready",
        .ResearchingElsewhereKey = "weaponsmith.researchingelsewhere",
        .StopTrackingId = "WeaponsmithCancel",
        .StopTitleKey = "weaponsmith.cancel.title",
        .StopMessageKey = "weaponsmith.cancel.message",
        .ResearchFailure = "research weaponsmith",
        .MakeFailure = "start hero academy training",
    };
    return kind;
}

// ---- recipes ----

const WeaponsmithState& WeaponsmithActivity::Smith() const { return *Building().As<WeaponsmithState>(); }
const KnownRecipes& WeaponsmithActivity::Recipes() const { return *Progress().WeaponsmithRecipes; }
// The id must be a configured one, since the item found is dereferenced at once.
const Recipe& WeaponsmithActivity::GetRecipe(Id recipeId) const {
    return *Progress().Config->Weaponsmith->Recipes.Item(recipeId);
}
const CompositeCost& WeaponsmithActivity::UnitCost(Id recipeId) const {
    return Progress().Config->Weaponsmith->Recipes.Item(recipeId)->TrainingCost;
}
// With no recipe in work the answer is an empty string, so callers need no null check of their
// own.
std::string WeaponsmithActivity::ActiveRecipeId() const { return Smith().ActiveRecipe ? Smith().ActiveRecipe->Id : ""; }

// Lists every configured recipe in the configuration's order, whether or not it has been
// researched.
std::vector<std::string> WeaponsmithActivity::ListedRecipes() const {
    std::vector<std::string> ids;
    for (const auto& [id, recipe] : Progress().Config->Weaponsmith->Recipes) ids.push_back(id);
    return ids;
}

// The two texts are keyed by recipe id alone; the picture and border colour are looked up by
// building type and id together.
RecipeLooks WeaponsmithActivity::LooksOf(Id recipeId) const {
    const RecipeClientData data = RecipesClientConfiguration::Find(BuildingType::Weaponsmith, recipeId);
    return {Language::GetTrainingRecipeNameKey(recipeId), Language::GetTrainingRecipeDescriptionKey(recipeId),
            data.GetImage(), data.BorderColor};
}

void WeaponsmithActivity::ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) {
    ShowWeaponsmithRecipeDialog(Manager(), title, *Progress().Config->Weaponsmith->Recipes.Item(recipeId), type,
                                std::move(onClick));
}

// ---- work ----

void WeaponsmithActivity::ListenToWork(const Action& onFinished) {
    // Each subscription keeps its own copy of the callback, because the parameter is only a
    // reference. The event's argument is ignored.
    Subscriptions.push_back(
        Game().OnWeaponsmithRecipeResearched.Subscribe([onFinished](const auto&) { onFinished(); }));
    Subscriptions.push_back(
        Game().OnWeaponsmithTrainingFinished.Subscribe([onFinished](const auto&) { onFinished(); }));
}

// A refusal is returned unchanged and starts nothing, so the caller can tell the player why.
OperationResult WeaponsmithActivity::TryResearch(Id recipeId) {
    const OperationResult verdict = Smith().CanResearch(recipeId);
    if (verdict == OperationResult::Ok) Game().StartWeaponsmithResearch(SlotId, recipeId);
    return verdict;
}

OperationResult WeaponsmithActivity::TryMake(Id recipeId) {
    const OperationResult verdict = Smith().CanTrain(recipeId);
    if (verdict == OperationResult::Ok) Game().StartWeaponsmithTraining(SlotId, recipeId);
    return verdict;
}

// Goes by the same pattern: the state judges the change, and the amount is touched only on Ok.
OperationResult WeaponsmithActivity::TryChangeAmount(TrainingAmountChange change) {
    const OperationResult verdict = Smith().CanChangeTrainingAmount(change);
    if (verdict == OperationResult::Ok) Game().ChangeWeaponsmithTrainingAmount(SlotId, change);
    return verdict;
}

void WeaponsmithActivity::ApplySkip() { Game().SkipWeaponsmithTimer(SlotId); }
void WeaponsmithActivity::ApplyCancel() { Game().CancelWeaponsmithTraining(SlotId); }

// Needs an active recipe, whose queue limit it reads.
int32_t WeaponsmithActivity::GetMaxTrainCount() const {
    // Finished items no longer take up a place. With a limit of 5, 4 items in total and 1
    // completed, 1 + 5 - 4 leaves 2 places; if the base class allows only 1, the answer is 1.
    const int32_t freePlaces = Timer().CompletedAmount() + Smith().ActiveRecipe->QueueLimit - Timer().TotalAmount();
    return std::min(freePlaces, CraftingActivity::GetMaxTrainCount());
}

}  // namespace morvik
