/*
 * Finds what a hero pays for its next ascension. Init() checks the costs and builds one table for
 * heroes and one for costumes; it must run first, because GetHeroAscensionRecipe reads these
 * tables and not the lists. The recipe found there then gives the cost for an element, with the
 * player's tutorial progress taken into account.
 */
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

namespace {

HeroAscensionConfiguration::RecipeTable CheckedRecipesById(
    const std::vector<std::shared_ptr<HeroAscensionRecipe>>& recipes, const LogicConfiguration& config) {
    HeroAscensionConfiguration::RecipeTable table;
    for (const auto& recipe : recipes) {
        // The check comes before the entry is stored, so a recipe that a later one replaces is
        // checked too.
        recipe->Init(config);
        // The recipe for rarity 4 and ascension level 2 is kept under "4/2". List and table share
        // the same recipe object.
        table.SetItem(recipe->RarityAscensionPairId().ToString(), recipe);
    }
    return table;
}

}  // namespace

MODEL_MEMBERS(HeroAscensionRecipe) = {
    MEMBER(Rarity),
    MEMBER(AscensionLevel),
    MEMBER(RedAscensionCost),
    MEMBER(GreenAscensionCost),
    MEMBER(BlueAscensionCost),
    MEMBER(YellowAscensionCost),
    MEMBER(PurpleAscensionCost),
};
MODEL_MEMBERS(HeroAscensionConfiguration) = {MEMBER(Recipes), MEMBER(CostumeRecipes)};

void HeroAscensionRecipe::Init(const LogicConfiguration& config) const {
    for (const CompositeCost* cost :
         {&RedAscensionCost, &GreenAscensionCost, &BlueAscensionCost, &YellowAscensionCost, &PurpleAscensionCost}) {
        // The inventory of the configuration has to be there before this runs.
        cost->Validate(*config.Inventory);
    }
}

const CompositeCost& HeroAscensionRecipe::CostByElement(ElementType element) const {
    switch (element) {
        case ElementType::Red: return RedAscensionCost;
        case ElementType::Green: return GreenAscensionCost;
        case ElementType::Blue: return BlueAscensionCost;
        case ElementType::Yellow: return YellowAscensionCost;
        case ElementType::Purple: return PurpleAscensionCost;
        default: FailMissingKey(NameOf(element));
    }
}

CompositeCost HeroAscensionRecipe::GetCostByElement(ElementType element, const GameProgress& progress) const {
    const CompositeCost& configured = CostByElement(element);
    const bool cheap = progress.Tutorials->IsModifierEnabled(GameLogicModifier::CheapFoodCostAscension);
    CompositeCost cost;
    // Only items and food are taken over; other resources of the configured cost, such as iron, do
    // not reach the player's price.
    cost.ItemToCount = configured.ItemToCount;
    // The tutorial amount replaces the configured food, while the items stay as they are.
    cost.Food = cheap ? TutorialFoodCost : configured.Food;
    return cost;
}

void HeroAscensionConfiguration::Init(const LogicConfiguration& config) {
    // Both tables are built anew and then assigned, so a second call replaces the entries instead
    // of adding to them.
    RecipeById = CheckedRecipesById(Recipes, config);
    CostumeRecipeById = CheckedRecipesById(CostumeRecipes, config);
}

const HeroAscensionRecipe& HeroAscensionConfiguration::GetHeroAscensionRecipe(const HeroConfiguration& hero,
                                                                              const HeroDefinition& definition) const {
    // Recipes are filed under the level they lead to: a hero of rarity 5 at ascension level 2
    // looks for "5/3".
    const RarityAscensionPairId next = {hero.Rarity, definition.AscensionLevel + 1};
    return *GLH::Resolve(next.ToString(), definition.IsCostume() ? CostumeRecipeById : RecipeById);
}

}  // namespace morvik
