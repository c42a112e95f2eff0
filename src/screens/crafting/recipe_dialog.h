/*
 * Declares one dialog for recipes of the forge, training camp and weaponsmith and for hero
 * talents. The caller sets Variant, calls one ConfigureContent overload and then has the
 * ActivityManager show the dialog; the private methods split that content into picture, terms and
 * costs.
 */
#pragma once

#include <functional>
#include <string>

#include "rules/common/text_key.h"
#include "screens/crafting/recipe_dialog_type.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class CompositeCost;
class Cost;
class ForgeRecipe;
class GameProgress;
class HeroConfiguration;
class Recipe;
class StyledText;
class TalentTreeNodeConfiguration;
class TrainingRecipe;

// A recipe before the player commits to it: what it makes, what it costs and how long it takes. Set its type first.
class RecipeDialog : public AbstractDialog, public ITutorialHandler {
public:
    using Action = std::function<void()>;

    // Read by ConfigureContent and TrackingId, so changing it after the content is set does not
    // change what is shown.
    RecipeDialogType Variant = RecipeDialogType::ForgeResearch;

    // Gives each type its own id in tracking, such as "RecipeForgeCraft"; renaming an enumerator
    // renames the id too.
    std::string TrackingId() const override { return "Recipe" + NameOf(Variant); }

    // Without an action the button cannot be tapped.
    void ConfigureContent(const ForgeRecipe& recipe, Action onClick);
    void ConfigureContent(const TrainingRecipe& recipe, Action onClick);
    // Takes no action, since the talent's buttons are handed to the frame when the dialog is
    // shown.
    void ConfigureContent(const TextKey& description, const TalentTreeNodeConfiguration& node,
                          const HeroConfiguration& hero);

    void CheckTutorials() override;

private:
    const GameProgress& Progress() const;
    void ShowItemPicture(SpriteRef picture);
    // The terms common to recipes; unitCost and unitSeconds are for one unit and give way to the
    // recipe's research values when Variant is a research type.
    void ShowTerms(const Recipe& recipe, const CompositeCost& unitCost, int32_t unitSeconds, const char* caption,
                   Action onClick);
    void ShrinkToCosts();
    void ConfigureButton(const char* caption, const Cost& cost);
    void SetCraftingOrTrainingCost(const CompositeCost& cost);
    void ShowNoItems(const char* key);

    engine::Handle<StyledText> _duration, _description, _noItems;
    engine::Handle<engine::Object> _durationRow, _itemPreview, _costs, _itemCosts;
    engine::Handle<engine::Image> _itemSprite, _campSprite, _campBorder;
    engine::Handle<GenericButton> _button;
    TemplateRef _itemCostTemplate;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(RecipeDialog, AbstractDialog)
};

}  // namespace morvik
