/*
 * Checks the recipes of the three production buildings when the configuration is set up, and draws
 * the units that training yields. Each configuration's Init walks its recipes; those that draw
 * first collect candidate ids for rarities 1 to 5, which InitTraining checks and keeps. Draw then
 * picks a rarity by weight and an id from that row. The candidates are not loaded with the other
 * members, so Init must run before anything is drawn.
 */
#include "rules/model/base/production/recipes.h"

#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(Recipe) = {MEMBER(BuildingLevel), MEMBER(ResearchCost), MEMBER(ResearchTime),
                         MEMBER(ResearchTimeSkipPrice)};
MODEL_MEMBERS(ForgeRecipe) = {
    MEMBER(ItemId), MEMBER(CraftingCost), MEMBER(CraftingTime), MEMBER(CraftingTimeSkipPrice), MEMBER(Rare),
};
MODEL_MEMBERS(ForgeConfiguration) = {MEMBER(Recipes)};
MODEL_MEMBERS(TrainingRecipe) = {
    MEMBER(Id),           MEMBER(Element),      MEMBER(RarityWeights),
    MEMBER(TrainingCost), MEMBER(TrainingTime), MEMBER(TrainingTimeSkipPrice),
};
MODEL_MEMBERS(WeaponsmithRecipe) = {MEMBER(RecipeType), MEMBER(QueueLimit)};
MODEL_MEMBERS(WeaponsmithConfiguration) = {MEMBER(Enabled), MEMBER(Recipes, MappedBy("id")),
                                           MEMBER(ClaimAllLevelRequirement)};
MODEL_MEMBERS(TrainingCampRecipe) = {MEMBER(Rare)};
MODEL_MEMBERS(TrainingCampConfiguration) = {MEMBER(Recipes, MappedBy("id")), MEMBER(ClaimAllLevelRequirement)};

// ---- forge ----

void ForgeRecipe::Init(const InventoryConfiguration& inventory) const {
    CraftingCost.Validate(inventory);
    GLH::AssertWithContext(CraftingTime > 0, "Crafting " + ItemId + " takes no time");
}

void ForgeConfiguration::Init(const InventoryConfiguration& inventory) {
    // Runs before the map is built, because the key function below dereferences each recipe
    // without a check.
    for (const auto& recipe : Recipes) Present(recipe).Init(inventory);
    RecipeByItemId = GLH::BuildMap(Recipes, [](const auto& recipe) { return recipe->ItemId; });
}

// ---- recipes that draw ----

void TrainingRecipe::InitTraining(const LogicConfiguration& root, const std::string& name,
                                  std::vector<std::vector<std::string>> candidates) {
    TrainingCost.Validate(*root.Inventory);
    // Draw and NeedsServerRandom index the weights by rarity, so there must be exactly one for
    // each of the five.
    GLH::AssertWithContext(RarityWeights.size() == Rarities, name + " weights incorrectly configured");
    GLH::AssertWithContext(GLH::Sum(RarityWeights, std::identity()) > 0, name + " has only zero weights");
    GLH::AssertWithContext(TrainingTime > 0, name + " takes no time");
    // Stored before the check below, which reads it through Candidates.
    _candidates = std::move(candidates);
    if (!root.HouseRules) return;
    // Otherwise a player could pay for a unit that he can never collect.
    for (int32_t rarity = 1; rarity <= Rarities; rarity++) {
        // Only rarities that can be drawn need candidates: weights 0, 0, 70, 25, 5 demand ids for
        // rarities 3, 4 and 5, while rows 1 and 2 may be empty.
        GLH::AssertWithContext(At(RarityWeights, rarity - 1) <= 0 || !Candidates(rarity).empty(),
                               name + " has nothing of rarity " + std::to_string(rarity));
    }
}

const std::vector<std::string>& TrainingRecipe::Candidates(int32_t rarity) const { return At(_candidates, rarity - 1); }

const std::string& TrainingRecipe::Draw(IRandom& random) const {
    // The weighted index counts from 0 and rarities from 1: index 2 means rarity 3, which
    // Candidates finds in row 2 again. Rarity comes before id, and swapping the two draws would
    // change what a given seed yields.
    const std::vector<std::string>& ids = Candidates(GameProgress::GetWeightedRandomIndex(random, RarityWeights) + 1);
    return At(ids, random.NextInt(static_cast<int32_t>(ids.size())));
}

void WeaponsmithRecipe::Init(const LogicConfiguration& root) {
    std::vector<std::vector<std::string>> candidates;
    // Rows are added in rising rarity, as Candidates expects rarity 1 in row 0.
    for (int32_t rarity = 1; rarity <= Rarities; rarity++) candidates.push_back(FindCandidates(root, rarity));
    InitTraining(root, "Weaponsmith training " + Id, std::move(candidates));
}

std::vector<std::string> WeaponsmithRecipe::FindCandidates(const LogicConfiguration& root, int32_t rarity) const {
    switch (RecipeType) {
        case WeaponsmithRecipeType::Weapon:
            // This query answers for all rarities at once, so one row is taken from it; the other
            // two are asked for a single rarity. Trainer weapons are not filtered by Element.
            return At(root.Battle->GetPossibleWeaponIdsPerRarity(Element, true, true, "", ""), rarity - 1);
        case WeaponsmithRecipeType::TrainerWeapon: return root.Battle->GetTrainerWeaponsByRarity(rarity);
        case WeaponsmithRecipeType::WeaponPart: {
            std::vector<std::string> ids;
            for (const auto* part : root.Inventory->GetWeaponParts(rarity, Element)) ids.push_back(part->Id);
            return ids;
        }
    }
    // Reached only by a RecipeType value outside the three named ones.
    throw GameLogicException("Could not get result for weaponsmith recipe " + Id);
}

EntityIdWithAmount WeaponsmithRecipe::GetResult(IRandom& random) const {
    return {YieldsWeapons() ? EntityType::Weapon : EntityType::Item, Draw(random), 1};
}

void WeaponsmithConfiguration::Init(const LogicConfiguration& root) {
    GLH::AssertWithContext(!Recipes.Empty() || !root.HouseRules, "The weaponsmith has no recipes");
    // Recipes are checked even if Enabled is false.
    for (const auto& recipe : Recipes.Values()) recipe->Init(root);
}

void TrainingCampRecipe::Init(const LogicConfiguration& root) {
    InitTraining(root, "Training " + Id,
                 root.Battle->GetPossibleHeroIdsPerRarity(Element, true, "", MapSeasons::Season1,
                                                          SeasonAssociationFilter::None, true, ""));
}

// Indexes 3 and 4 are rarities 4 and 5: weights 60, 30, 10, 0, 0 give false, and 50, 30, 15, 4, 1
// give true. TrainingCampState::Collect then asks for a random source before it draws.
bool TrainingCampRecipe::NeedsServerRandom() const { return At(RarityWeights, 3) > 0 || At(RarityWeights, 4) > 0; }

void TrainingCampConfiguration::Init(const LogicConfiguration& root) {
    GLH::AssertWithContext(!Recipes.Empty() || !root.HouseRules, "The training camp has no recipes");
    for (const auto& recipe : Recipes.Values()) recipe->Init(root);
}

}  // namespace morvik
