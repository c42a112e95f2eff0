/*
 * Runs the crafting screen for a training camp. CraftingActivity drives it through these
 * overrides, which read recipes from the configuration, the known ones from the player's progress
 * and the current work from the camp's state. Changes are checked against the camp first and then
 * made through Game() for the open slot, whose events report finished work back. The last part
 * leads the player through the first training.
 */
#include "screens/crafting/training_camp_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/crafting/openers.h"
#include "screens/crafting/recipe_client_data.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// No fields of its own; the entry is still there for the component declaration.
COMPONENT_FIELDS(TrainingCampActivity) = {};

void StartTrainingCampActivity(ActivityManager& screens, const std::string& slot, bool switching) {
    TrainingCampActivity& screen = screens.Screen<TrainingCampActivity>();
    // The lambda refers to this function's arguments, so it must run before PushActivity returns.
    screens.PushActivity(screen, [&] { screen.Prepare(slot, switching); });
}

// The fixed facts in which the camp differs from the other crafting buildings: dialogs, texts,
// tracking names and tutorial steps. It is a static object, so the returned reference stays valid
// after the call.
const CraftingKind& TrainingCampActivity::Kind() const {
    static constexpr CraftingKind kind{
        .Building = BuildingType::TrainingCamp,
        .Open = &StartTrainingCampActivity,
        .ResearchDialog = RecipeDialogType::TrainingCampResearch,
        .MakeDialog = RecipeDialogType::TrainingCampTrain,
        .MissingResourcesDialog = RecipeDialogType::TrainingCampMissingResources,
        .MakeKey = "button.train",
        .MakingKey = "trainingcamp.training",
        .ReadyKey = "trainingcamp.ready",
        .ResearchingElsewhereKey = "trainingcamp.researchingelsewhere",
        .StopTrackingId = "CancelTraining",
        .StopTitleKey = "trainingcamp.cancel.title",
        .StopMessageKey = "trainingcamp.cancel.message",
        .ResearchFailure = "research training camp",
        .MakeFailure = "start training camp",
        .ResearchSteps = {},
        .MakeSteps = {TutorialSteps::TrainingCraftDialog, TutorialSteps::TrainingSkip},
    };
    return kind;
}

// ---- recipes ----

const TrainingCampState& TrainingCampActivity::Camp() const { return *Building().As<TrainingCampState>(); }
// Known recipes belong to the player's progress and not to the building, so what one camp has
// learnt holds for another.
const KnownRecipes& TrainingCampActivity::Recipes() const { return *Progress().TrainingCampRecipes; }
// Recipe ids are expected to come from the configuration, such as those ListedRecipes returns; the
// result is dereferenced unchecked.
const Recipe& TrainingCampActivity::GetRecipe(Id recipeId) const {
    return *Progress().Config->TrainingCamp->Recipes.Item(recipeId);
}
const CompositeCost& TrainingCampActivity::UnitCost(Id recipeId) const {
    return Progress().Config->TrainingCamp->Recipes.Item(recipeId)->TrainingCost;
}
// Empty when the camp is idle; RecipeItemView relies on that to leave the recipes undimmed.
std::string TrainingCampActivity::ActiveRecipeId() const { return Camp().ActiveRecipe ? Camp().ActiveRecipe->Id : ""; }

// Lists the whole configuration, locked recipes included, in the order the configuration keeps
// them. CheckTutorials takes the first as the one it teaches, so that order matters.
std::vector<std::string> TrainingCampActivity::ListedRecipes() const {
    std::vector<std::string> ids;
    for (const auto& [id, recipe] : Progress().Config->TrainingCamp->Recipes) ids.push_back(id);
    return ids;
}

// The texts come from the recipe id and the picture and border from the camp's client data, where
// an unknown recipe gets the placeholder.
RecipeLooks TrainingCampActivity::LooksOf(Id recipeId) const {
    const RecipeClientData data = RecipesClientConfiguration::Find(BuildingType::TrainingCamp, recipeId);
    return {Language::GetTrainingRecipeNameKey(recipeId), Language::GetTrainingRecipeDescriptionKey(recipeId),
            data.GetImage(), data.BorderColor};
}

void TrainingCampActivity::ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) {
    ShowTrainingRecipeDialog(Manager(), title, *Progress().Config->TrainingCamp->Recipes.Item(recipeId), type,
                             std::move(onClick));
}

// ---- work ----

void TrainingCampActivity::ListenToWork(const Action& onFinished) {
    // Finished research and finished training lead to the same callback, and the event's own data
    // is dropped. The lambdas copy onFinished, since the reference may not outlive this call.
    Subscriptions.push_back(
        Game().OnTrainingCampRecipeResearched.Subscribe([onFinished](const auto&) { onFinished(); }));
    Subscriptions.push_back(Game().OnTrainingFinished.Subscribe([onFinished](const auto&) { onFinished(); }));
}

// Asks the camp first and starts only on Ok. Any other verdict goes back to the caller with
// nothing changed, and TryMake and TryChangeAmount work the same way.
OperationResult TrainingCampActivity::TryResearch(Id recipeId) {
    const OperationResult verdict = Camp().CanResearch(recipeId);
    if (verdict == OperationResult::Ok) Game().StartTrainingCampResearch(SlotId, recipeId);
    return verdict;
}

OperationResult TrainingCampActivity::TryMake(Id recipeId) {
    const OperationResult verdict = Camp().CanTrain(recipeId);
    if (verdict == OperationResult::Ok) Game().StartTrainingCampTraining(SlotId, recipeId);
    return verdict;
}

OperationResult TrainingCampActivity::TryChangeAmount(TrainingAmountChange change) {
    const OperationResult verdict = Camp().CanChangeTrainingAmount(change);
    if (verdict == OperationResult::Ok) Game().ChangeTrainingCampTrainingAmount(SlotId, change);
    return verdict;
}

void TrainingCampActivity::ApplySkip() { Game().SkipTrainingCampTimer(SlotId); }
void TrainingCampActivity::ApplyCancel() { Game().CancelTrainingCampActivity(SlotId); }

// ---- the onboarding ----

bool TrainingCampActivity::PauseGameTime() const { return _activityManager->IsForcedInputActive(); }
// While the tutorial makes training free, there is no price to confirm.
bool TrainingCampActivity::SkipsWithoutAsking() const {
    return Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeTraining);
}

// Picks up the onboarding wherever the player stands. The checks go from general to particular: an
// inactive screen does nothing, no active step gives input back, work already begun moves the
// tutorial ahead, and only then is a step guided on this screen.
void TrainingCampActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tutorial = TutorialTracker::Get();
    if (!tutorial.ActiveStep()) return Manager().AllowUserInput();
    if (const std::string_view next = StepAfterBegunWork(); !next.empty()) return tutorial.SkipUntilStep(next);
    // The first listed recipe is the one the tutorial teaches; at() throws if the configuration
    // has none.
    const std::string taught = ListedRecipes().at(0);
    if (tutorial.IsAt(TutorialSteps::TrainingSkip)) return GuideThroughSkip(taught);
    if (!tutorial.IsAt(TutorialSteps::TrainingCraftDialog)) return;
    // The target can be null, in which case nothing is forced on this call.
    if (GenericButton* button = TutorialTarget(taught)) tutorial.ForceStepTap(button->Transform(), ArrowPosition::Down);
}

// Brings the skip step to its end from whichever state the timer is in: with no work it jumps to
// TrainingFinish, with finished work it collects at once, and with work still running it forces a
// tap on the button.
void TrainingCampActivity::GuideThroughSkip(Id recipeId) {
    // Tested before Finished, so an idle camp is not treated as one with something to collect.
    if (!Timer().Active()) return TutorialTracker::Get().SkipUntilStep(TutorialSteps::TrainingFinish);
    if (Timer().Finished()) return CollectAndCompleteStep();
    GenericButton* const button = TutorialTarget(recipeId);
    if (!button) return;
    // Replaces what the button showed, to tell the player that this skip costs nothing.
    button->SetContents({"common.free"});
    // Runs later, on the forced tap, so it captures this rather than the local button; it plays
    // the sound and then completes the step as the finished case does.
    const Action collect = [this] {
        ZorAudio::PlaySound("ui_collect_valuable");
        CollectAndCompleteStep();
    };
    Manager().ForceUserInput(button->Transform(), collect, ArrowPosition::Down, {}, engine::Alignment::MiddleCenter,
                             true, true);
}

}  // namespace morvik
