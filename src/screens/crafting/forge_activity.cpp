/*
 * Fills in the crafting screen for the forge, with recipes and costs from the configuration and
 * the work applied through the progress manager. The Try methods ask ForgeState for a verdict,
 * start the operation on Ok and return the verdict, from which the base class refreshes or
 * explains. CheckTutorials leads the onboarding over the same screen by forcing input to one
 * recipe's button. It has to cope with work that has meanwhile finished or been collected, so its
 * branches look at the timer before they point anywhere.
 */
#include "screens/crafting/forge_activity.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/crafting/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ForgeActivity) = {};

void StartForgeActivity(ActivityManager& screens, const std::string& slot, bool switching) {
    ForgeActivity& screen = screens.Screen<ForgeActivity>();
    // The lambda holds slot and switching by reference, so it relies on PushActivity running it
    // before it returns.
    screens.PushActivity(screen, [&] { screen.Prepare(slot, switching); });
}

const CraftingKind& ForgeActivity::Kind() const {
    // One constant shared by all calls, so the reference handed out stays valid.
    static constexpr CraftingKind kind{
        .Building = BuildingType::Forge,
        .Open = &StartForgeActivity,
        .ResearchDialog = RecipeDialogType::ForgeResearch,
        .MakeDialog = RecipeDialogType::ForgeCraft,
        .MissingResourcesDialog = RecipeDialogType::ForgeMissingResources,
        .MakeKey = "forge.craft.button",
        .MakingKey = "forge.description.crafting",
        .ReadyKey = "forge.craftingready.label",
        .ResearchingElsewhereKey = "forge.researchingelsewhere",
        .StopTrackingId = "CancelCraft",
        .StopTitleKey = "forge.cancel.title",
        .StopMessageKey = "forge.cancel.message",
        .ResearchFailure = "research forge",
        .MakeFailure = "craft forge",
        .ResearchSteps = {TutorialSteps::ForgeResearchDialog, TutorialSteps::SkipForgeResearch},
        .MakeSteps = {TutorialSteps::ForgeCraftDialog, TutorialSteps::ForgeSkip},
    };
    return kind;
}

// ---- recipes ----

const ForgeState& ForgeActivity::Forge() const { return *Building().As<ForgeState>(); }
const KnownRecipes& ForgeActivity::Recipes() const { return *Progress().ForgeRecipes; }
const Recipe& ForgeActivity::GetRecipe(Id recipeId) const {
    // The id has to be a configured one. Recipes are keyed by the item they make, so recipe id and
    // item id are the same here.
    return *Progress().Config->Forge->RecipeByItemId.Item(recipeId);
}
const CompositeCost& ForgeActivity::UnitCost(Id recipeId) const {
    return Progress().Config->Forge->RecipeByItemId.Item(recipeId)->CraftingCost;
}
std::string ForgeActivity::ActiveRecipeId() const { return Forge().ActiveRecipe ? Forge().ActiveRecipe->ItemId : ""; }

std::vector<std::string> ForgeActivity::ListedRecipes() const {
    std::vector<std::string> ids;
    for (const auto& recipe : Progress().Config->Forge->Recipes) {
        // A recipe with a building level below 1 is left out of the list, though it can still be
        // looked up by its id.
        if (recipe->BuildingLevel >= 1) ids.push_back(recipe->ItemId);
    }
    // Stable, so recipes of one level keep their configured order: A, B and C with levels 2, 1 and
    // 2 become B, A, C.
    std::ranges::stable_sort(ids, {}, [this](Id id) { return GetRecipe(id).BuildingLevel; });
    return ids;
}

RecipeLooks ForgeActivity::LooksOf(Id recipeId) const {
    constexpr Color Steel{0.63f, 0.62f, 0.73f, 1};
    ConfigurationManager& configurations = _activityManager->Configurations();
    // One id finds the text, the picture, the amount owned and the recipe. The amount is read from
    // the inventory at each call, so looks kept for long would go stale.
    return {.Name = Language::GetItemNameKey(recipeId),
            .Description = configurations.GetItemDescription(recipeId),
            .Picture = configurations.ItemsConfiguration().GetImage(recipeId),
            .Border = Steel,
            .Owned = Progress().Inventory->GetItemAmount(recipeId),
            .GoldBorder = Progress().Config->Forge->RecipeByItemId.Item(recipeId)->Rare};
}

void ForgeActivity::ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) {
    ShowForgeRecipeDialog(Manager(), title, *Progress().Config->Forge->RecipeByItemId.Item(recipeId), type,
                          std::move(onClick));
}

// ---- work ----

void ForgeActivity::ListenToWork(const Action& onFinished) {
    // Each handler holds its own copy of onFinished, because the action that Enter passes is gone
    // after the call.
    Subscriptions.push_back(Game().OnForgeRecipeResearched.Subscribe([onFinished](const auto&) { onFinished(); }));
    Subscriptions.push_back(Game().OnForgeCraftingFinished.Subscribe([onFinished](const auto&) { onFinished(); }));
}

OperationResult ForgeActivity::TryResearch(Id recipeId) {
    // The verdict is taken before the start and returned as it was. Asking again afterwards would
    // judge a forge that is already at work.
    const OperationResult verdict = Forge().CanResearchRecipe(recipeId);
    if (verdict == OperationResult::Ok) Game().StartForgeResearch(SlotId, recipeId);
    return verdict;
}

OperationResult ForgeActivity::TryMake(Id recipeId) {
    const OperationResult verdict = Forge().CanCraftRecipe(recipeId);
    if (verdict == OperationResult::Ok) Game().StartForgeCrafting(SlotId, recipeId);
    return verdict;
}

OperationResult ForgeActivity::TryChangeAmount(TrainingAmountChange change) {
    // The rules of the forge have their own type for the direction. Whatever is not Increment
    // becomes Decrement.
    const auto direction =
        change == TrainingAmountChange::Increment ? CraftingAmountChange::Increment : CraftingAmountChange::Decrement;
    // A refusal changes nothing, and ChangeAmount passes it on to RefuseAmountChange below.
    const OperationResult verdict = Forge().CanChangeCraftingAmount(direction);
    if (verdict == OperationResult::Ok) Game().ChangeForgeCraftingAmount(SlotId, direction);
    return verdict;
}

void ForgeActivity::ApplySkip() { Game().SkipForgeTimer(SlotId); }
void ForgeActivity::ApplyCancel() { Game().CancelForgeActivity(SlotId); }

// Begin puts this into the log. The state of the forge is added because the result alone does not
// tell whether it was busy, upgrading or converting at the time.
std::string ForgeActivity::DescribeFailure(OperationResult result) const {
    const auto flag = [](bool value) { return value ? "True" : "False"; };
    return NameOf(result) + ". ForgeAction: " + NameOf(Forge().Action) + ". Upgrading: " + flag(Forge().Upgrading()) +
           ". Converting: " + flag(Forge().Converting());
}

void ForgeActivity::RefuseAmountChange(Id recipeId, TrainingAmountChange change, OperationResult reason) {
    // A refused decrease leads to the question whatever the reason. If the total can go no lower,
    // the dialog speaks of stopping, otherwise of removing one unit.
    if (change == TrainingAmountChange::Decrement) return AskToGiveUpUnit(!Timer().CanDecrementTotalAmount());
    // For an increase the base class gets just the three shortages, for which it has a dialog
    // each, so its default that throws is not reached from here. Other reasons, such as
    // LimitReached, leave the screen as it is.
    if (reason == OperationResult::NotEnoughFood || reason == OperationResult::NotEnoughIron ||
        reason == OperationResult::NotEnoughItems)
        CraftingActivity::RefuseAmountChange(recipeId, change, reason);
}

// Stopping would lose what is finished. After its collection nothing may be left to stop.
void ForgeActivity::StopOrDropUnit() {
    // Passes false because the cancelling is done below, and the timer is asked after the
    // collection for its present state.
    CollectAllItems(false);
    if (Timer().Active()) ApplyCancel();
}

// ---- the onboarding ----

bool ForgeActivity::PauseGameTime() const { return _activityManager->IsForcedInputActive(); }
// While the modifier is on, SkipTimer applies the skip at once and shows no dialog about gold.
bool ForgeActivity::SkipsWithoutAsking() const {
    return Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeCrafting);
}

void ForgeActivity::CheckTutorials() {
    using enum engine::Alignment;
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Without a step nothing is left to guide, so input that an earlier step held back is allowed
    // again.
    if (!tutorial.ActiveStep()) return Manager().AllowUserInput();
    // Comes before the branches: with work already begun, asking for it again would point at a
    // button that now does something else.
    if (const std::string_view next = StepAfterBegunWork(); !next.empty()) return tutorial.SkipUntilStep(next);
    const Action complete = tutorial.StepCompleter();

    if (tutorial.IsAt(TutorialSteps::ForgeCraftDialog) || tutorial.IsAt(TutorialSteps::ForgeResearchDialog)) {
        GuideToButton(nullptr, tutorial.ActiveStepText(), UpperCenter, complete);
    } else if (tutorial.IsAt(TutorialSteps::SkipForgeResearch)) {
        // If the timer has run out there is nothing to skip, and the step is completed without a
        // tap.
        Timer().Ticking() ? GuideToButton("common.free", tutorial.ActiveStepText(), LowerLeft, complete) : complete();
    } else if (tutorial.IsAt(TutorialSteps::CollectForgeResearchDialog)) {
        // Research that waits is collected by the player's tap. If it has been collected already,
        // the step could not be fulfilled any more and is completed here.
        if (Forge().CanFinishResearchRecipe() == OperationResult::Ok)
            return GuideToButton(nullptr, {}, MiddleCenter, complete);
        Manager().StopAllUserInput();
        tutorial.CompleteActiveStep(true);
    } else if (tutorial.IsAt(TutorialSteps::ForgeSkip)) {
        // Three cases: a ticking timer waits for the tap, a stopped but active one is collected
        // right away, and an idle forge has nothing to collect.
        if (Timer().Ticking())
            return GuideToButton("common.free", {}, MiddleCenter, [this] { CollectAndCompleteStep(); });
        if (Timer().Active()) return CollectAndCompleteStep();
        // Without a collection its screen does not open, so the step that would follow there is
        // completed here as well.
        complete();
        tutorial.StopInputAndCompleteExpectedStep();
    }
}

// Without a caption the button keeps its own.
void ForgeActivity::GuideToButton(const char* caption, const TextKey& text, engine::Alignment anchor, Action onTap) {
    // The first recipe as configured, not as sorted for the list. It needs a building level of at
    // least 1, or it has no row and the button would be sought again and again.
    GenericButton* const button = TutorialTarget(Progress().Config->Forge->Recipes.at(0)->ItemId);
    // TutorialTarget has arranged another CheckTutorials, which comes back here with the same
    // step.
    if (!button) return;
    if (caption) button->SetContents({caption});
    Manager().ForceUserInput(button->Transform(), std::move(onTap), ArrowPosition::Down, text, anchor, true, true);
}

}  // namespace morvik
