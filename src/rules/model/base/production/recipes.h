#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/state/costs.h"

namespace morvik {

class InventoryConfiguration;
class IRandom;
class LogicConfiguration;
enum class ElementType : int32_t;

// What the recipes of forge, weaponsmith and training camp share: each is researched once, for all buildings of its
// kind. Times are seconds, skip prices are gems for the whole time.
class Recipe {
public:
    int32_t BuildingLevel = 0;
    SimpleCost ResearchCost;
    int32_t ResearchTime = 0;
    int32_t ResearchTimeSkipPrice = 0;

    MODEL(Recipe)
};

class ForgeRecipe : public Recipe {
public:
    std::string ItemId;          // what it makes, and its own id
    CompositeCost CraftingCost;  // this and the next two for one unit
    int32_t CraftingTime = 0;
    int32_t CraftingTimeSkipPrice = 0;
    bool Rare = false;

    void Init(const InventoryConfiguration& inventory) const;

    MODEL(ForgeRecipe, Recipe)
};

class ForgeConfiguration {
public:
    std::vector<std::shared_ptr<ForgeRecipe>> Recipes;                            // the onboarding teaches the first
    IndexedDictionary<std::string, std::shared_ptr<ForgeRecipe>> RecipeByItemId;  // built by Init

    void Init(const InventoryConfiguration& inventory);

    MODEL(ForgeConfiguration)
};

// A recipe whose units are drawn: first a rarity by its weight, then one of the candidates of that rarity.
class TrainingRecipe : public Recipe {
public:
    std::string Id;
    ElementType Element{};               // All for any
    std::vector<int32_t> RarityWeights;  // of rarity 1 to 5
    CompositeCost TrainingCost;          // this and the next two for one unit
    int32_t TrainingTime = 0;
    int32_t TrainingTimeSkipPrice = 0;

protected:
    static constexpr int32_t Rarities = 5;

    // Takes the ids of each rarity and checks the recipe; failures call it by `name`.
    void InitTraining(const LogicConfiguration& root, const std::string& name,
                      std::vector<std::vector<std::string>> candidates);
    const std::vector<std::string>& Candidates(int32_t rarity) const;
    const std::string& Draw(IRandom& random) const;

private:
    std::vector<std::vector<std::string>> _candidates;

    MODEL(TrainingRecipe, Recipe)
};

MORVIK_ENUM(WeaponsmithRecipeType, Weapon, TrainerWeapon, WeaponPart)

class WeaponsmithRecipe : public TrainingRecipe {
public:
    WeaponsmithRecipeType RecipeType = WeaponsmithRecipeType::Weapon;
    int32_t QueueLimit = 0;  // of units that are not complete

    void Init(const LogicConfiguration& root);
    bool YieldsWeapons() const { return RecipeType != WeaponsmithRecipeType::WeaponPart; }
    EntityIdWithAmount GetResult(IRandom& random) const;  // one unit

private:
    std::vector<std::string> FindCandidates(const LogicConfiguration& root, int32_t rarity) const;

    MODEL(WeaponsmithRecipe, TrainingRecipe)
};

class WeaponsmithConfiguration {
public:
    bool Enabled = false;
    IndexedDictionary<std::string, std::shared_ptr<WeaponsmithRecipe>> Recipes;
    int32_t ClaimAllLevelRequirement = 0;

    void Init(const LogicConfiguration& root);

    MODEL(WeaponsmithConfiguration)
};

class TrainingCampRecipe : public TrainingRecipe {
public:
    bool Rare = false;

    void Init(const LogicConfiguration& root);
    bool NeedsServerRandom() const;  // it can yield one of the two highest rarities
    const std::string& PickHero(IRandom& random) const { return Draw(random); }

    MODEL(TrainingCampRecipe, TrainingRecipe)
};

class TrainingCampConfiguration {
public:
    IndexedDictionary<std::string, std::shared_ptr<TrainingCampRecipe>> Recipes;  // the onboarding teaches the first
    int32_t ClaimAllLevelRequirement = 0;

    void Init(const LogicConfiguration& root);

    MODEL(TrainingCampConfiguration)
};

}  // namespace morvik
