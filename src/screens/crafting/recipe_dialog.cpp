/*
 * Fills the dialog that shows a recipe or hero talent before the player commits to it. The openers
 * at the end make the dialog, set Variant and then call the matching ConfigureContent, which sets
 * the text and picture and passes on the costs. Recipes go through ShowTerms, which reads Variant
 * to choose between research, making and missing resources; talents skip it and use the frame's
 * buttons. Variant has to be set first, since the content branches on it.
 */
#include "screens/crafting/recipe_dialog.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "screens/crafting/openers.h"
#include "screens/crafting/recipe_client_data.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/presentation/rewards/item_cost.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// The dialog's parts are listed as fields, while the activity manager is injected; through it the
// dialog reaches progress and configuration.
COMPONENT_FIELDS(RecipeDialog) = {
    FIELD(_duration), FIELD(_description),      FIELD(_noItems),         FIELD(_durationRow), FIELD(_itemPreview),
    FIELD(_costs),    FIELD(_itemCosts),        FIELD(_itemSprite),      FIELD(_campSprite),  FIELD(_campBorder),
    FIELD(_button),   FIELD(_itemCostTemplate), INJECT(_activityManager)};

const GameProgress& RecipeDialog::Progress() const { return _activityManager->ProgressManager().CurrentProgress(); }

// ---- what it makes ----

void RecipeDialog::ConfigureContent(const ForgeRecipe& recipe, Action onClick) {
    ConfigurationManager& configurations = _activityManager->Configurations();
    // The owned amount is read once, here, so the text does not follow later changes of the
    // inventory.
    const TextKey owned =
        TextKey::Format("common.in_your_inventory", Progress().Inventory->GetItemAmount(recipe.ItemId));
    _description->SetKey(TextKey::Paragraphs({configurations.GetItemDescription(recipe.ItemId), owned}));
    ShowItemPicture(configurations.ItemsConfiguration().GetImage(recipe.ItemId));
    ShowTerms(recipe, recipe.CraftingCost, recipe.CraftingTime, "forge.craft.button", std::move(onClick));
}

void RecipeDialog::ConfigureContent(const TrainingRecipe& recipe, Action onClick) {
    // Leans on the order of RecipeDialogType, where the three weaponsmith values come last. A
    // value added after them would be taken for the weaponsmith, and one of theirs moved before
    // HeroTalent for the training camp.
    const bool smith = Variant >= RecipeDialogType::WeaponsmithResearch;
    const RecipeClientData looks =
        RecipesClientConfiguration::Find(smith ? BuildingType::Weaponsmith : BuildingType::TrainingCamp, recipe.Id);
    _description->SetKey(Language::GetTrainingRecipeDescriptionKey(recipe.Id));
    // Camp and smith recipes have a picture with a coloured border of their own, so the plain item
    // sprite gives way. ShowItemPicture does the reverse, and neither switches the other's picture
    // back on, so a dialog is configured for one kind of content.
    _itemSprite->Owner().SetActive(false);
    _campSprite->SetSprite(looks.GetImage());
    _campBorder->SetColor(looks.BorderColor);
    ShowTerms(recipe, recipe.TrainingCost, recipe.TrainingTime, smith ? "button.assemble" : "button.train",
              std::move(onClick));
}

// Its buttons are the frame's.
void RecipeDialog::ConfigureContent(const TextKey& description, const TalentTreeNodeConfiguration& node,
                                    const HeroConfiguration& hero) {
    // The icon depends on both the node's bonus and the hero's class, and the unlock cost on the
    // node and the hero.
    const HeroClassConfiguration& classes = *Progress().Config->HeroClass;
    _description->SetKey(description);
    ShowItemPicture(
        CommonIcons::GetTalentIcon(classes.GetNodeTalentBonus(node.Id, hero.ClassType).BonusType, hero.ClassType));
    // This lists just the items of the cost; resource amounts are printed by ConfigureButton,
    // which talents do not go through.
    SetCraftingOrTrainingCost(classes.GetUnlockCost(node.Id, hero));
}

void RecipeDialog::ShowItemPicture(SpriteRef picture) {
    _itemSprite->SetSprite(std::move(picture));
    // Hides the border's parent rather than the border, so whatever else sits under that parent
    // goes with it.
    _campBorder->Owner().Parent()->SetActive(false);
}

// ---- what it takes ----

void RecipeDialog::ShowTerms(const Recipe& recipe, const CompositeCost& unitCost, int32_t unitSeconds,
                             const char* caption, Action onClick) {
    using enum RecipeDialogType;
    // The dialog's own button is switched on here and nowhere else in this class, so a talent
    // dialog, which never comes this way, leaves it as the template has it.
    _button->Owner().SetActive(true);
    _button->SetActive(onClick != nullptr);
    _button->SetInteractable(onClick != nullptr);
    // Moved last: the two lines above still test onClick, and a moved-from function can no longer
    // be relied on to tell whether there was an action.
    _button->OnClick = std::move(onClick);

    const bool research = Variant == ForgeResearch || Variant == TrainingCampResearch || Variant == WeaponsmithResearch;
    // Missing resources counts as making, not research: it takes the else branch below and shows
    // the unit cost under the caption passed in.
    const bool missing = Variant == ForgeMissingResources || Variant == TrainingCampMissingResources ||
                         Variant == WeaponsmithMissingResources;
    _durationRow->SetActive(!missing);
    // Research has one time for the whole recipe, while making shows the time of a single unit.
    _duration->SetFriendlyTime(research ? recipe.ResearchTime : unitSeconds, 2);
    // Has to follow the button's setup above, which would otherwise make it look active again
    // whenever there is an action.
    if (missing) ShrinkToCosts();
    if (research) {
        // Research is paid in resources alone, so the item list is replaced by a text and the
        // price goes on the button.
        ShowNoItems("forge.research.noitemcost");
        ConfigureButton("button.research", recipe.ResearchCost);
    } else {
        SetCraftingOrTrainingCost(unitCost);
        ConfigureButton(caption, unitCost);
    }
}

// The button looks as if it could not be tapped, and leads to what is missing.
void RecipeDialog::ShrinkToCosts() {
    Frame().SetSize(DialogSize::Medium);
    _itemPreview->SetActive(false);
    _costs->Transform().SetAnchoredPosition({0, -260});
    // Changes the look only: SetInteractable keeps the value ShowTerms gave it, so a tap still
    // runs the action.
    _button->SetActive(false);
}

// Builds the button as the caption followed by icon, colour and amount for each resource that is
// needed. A cost of 200 gold, 0 food and 50 iron gives the caption, the gold icon with 200 and the
// iron icon with 50. Each amount is checked against the player's stock by itself, so one can show
// as lacking while its neighbour shows as available.
void RecipeDialog::ConfigureButton(const char* caption, const Cost& cost) {
    std::vector<ButtonContent> contents{caption};
    for (const ResourceType type :
         {ResourceType::Gold, ResourceType::Food, ResourceType::Iron, ResourceType::Recruits}) {
        // Resources outside this list would not appear on the button, even if the cost held them.
        const int32_t amount = cost.GetAmount(type);
        if (amount <= 0) continue;
        const TextColor color = CommonUtils::HasEnough(type, amount, Progress()) ? TextColor::ResourceAvailable
                                                                                 : TextColor::ResourceUnavailable;
        // The colour goes in ahead of its amount, so this order has to stay as it is.
        contents.insert(contents.end(), {CommonIcons::GetResourceIcon(type), color, L(amount)});
    }
    _button->SetContents(contents);
}

void RecipeDialog::ShowNoItems(const char* key) {
    _noItems->Owner().SetActive(true);
    _noItems->SetKey(key);
}

// Lists the needed items, or says that there are none. Items in a CompositeCost are shown here,
// its resources on the button.
void RecipeDialog::SetCraftingOrTrainingCost(const CompositeCost& cost) {
    if (!cost.HasItems()) return ShowNoItems("forge.recipe.noitemcost");
    std::vector<std::pair<int32_t, std::string>> items;  // the commonest first
    for (const auto& [id, count] : *cost.ItemToCount)
        items.emplace_back(Progress().Config->Inventory->GetItem(id).Rarity, id);
    // Pairs compare by rarity first and by id on a tie, so the order is the same each time the
    // dialog opens: (2, "a"), (1, "c") and (1, "b") become b, c, a.
    std::ranges::sort(items);
    for (const auto& [rarity, id] : items)
        _itemCostTemplate->Instantiate<ItemCost>(_itemCosts.Get()).Init(id, cost.ItemToCount->Item(id));

    // Up to three items keep their full size; beyond that the whole row shrinks to the width of
    // 3.4 items. Four are scaled to 0.85 and five to 0.68.
    constexpr float FittingItems = 3.4f;
    _itemCosts->Transform().SetLocalScale(std::min(1.0f, FittingItems / static_cast<float>(items.size())));
}

// Points the onboarding at the dialog's button. With no step active it gives input back to the
// player; a step that is not named here leaves input untouched.
void RecipeDialog::CheckTutorials() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    if (!tutorial.ActiveStep()) return _activityManager->AllowUserInput();
    // Only the first forge research brings the step's text along; the two making steps show just
    // the arrow.
    if (tutorial.IsAt(TutorialSteps::StartForgeResearch)) {
        tutorial.ForceStepTap(_button->Transform(), ArrowPosition::Right, tutorial.ActiveStepText(),
                              engine::Alignment::UpperCenter);
    } else if (tutorial.IsAt(TutorialSteps::TrainingStartCraft) || tutorial.IsAt(TutorialSteps::ForgeStartCrafting)) {
        tutorial.ForceStepTap(_button->Transform(), ArrowPosition::Right);
    }
}

// ---- openers ----

namespace {

// A template so that the overload of ConfigureContent is picked from the recipe's static type:
// forge recipes take the item version, camp and weaponsmith recipes the TrainingRecipe one.
template <class KindOfRecipe>
void OpenRecipeDialog(ActivityManager& manager, const TextKey& title, const KindOfRecipe& recipe, RecipeDialogType type,
                      RecipeDialog::Action onClick) {
    auto& dialog = manager.MakeDialog<RecipeDialog>();
    // Before ConfigureContent, which would otherwise work with the default, ForgeResearch.
    dialog.Variant = type;
    dialog.ConfigureContent(recipe, std::move(onClick));
    // The frame adds no buttons because the dialog brings its own, with the price on it.
    manager.ShowDialogWithoutButtons(title, dialog, DialogType::Normal);
}

}  // namespace

void ShowForgeRecipeDialog(ActivityManager& screens, const TextKey& title, const ForgeRecipe& recipe,
                           RecipeDialogType type, std::function<void()> onClick) {
    OpenRecipeDialog(screens, title, recipe, type, std::move(onClick));
}

void ShowTrainingRecipeDialog(ActivityManager& screens, const TextKey& title, const TrainingCampRecipe& recipe,
                              RecipeDialogType type, std::function<void()> onClick) {
    OpenRecipeDialog(screens, title, recipe, type, std::move(onClick));
}

void ShowWeaponsmithRecipeDialog(ActivityManager& screens, const TextKey& title, const WeaponsmithRecipe& recipe,
                                 RecipeDialogType type, std::function<void()> onClick) {
    OpenRecipeDialog(screens, title, recipe, type, std::move(onClick));
}

void ShowHeroTalentDialog(ActivityManager& screens, const TextKey&, const TextKey& description,
                          const TalentTreeNodeConfiguration& nodeConfig, const HeroConfiguration& heroConfig,
                          std::vector<ButtonInfo> buttons) {
    auto& dialog = screens.MakeDialog<RecipeDialog>();
    dialog.Variant = RecipeDialogType::HeroTalent;
    dialog.ConfigureContent(description, nodeConfig, heroConfig);
    // Here the caller's buttons carry the actions, and the frame shows them.
    screens.ShowDialog("hero.talent", dialog, DialogType::Normal, std::move(buttons));
}

}  // namespace morvik
