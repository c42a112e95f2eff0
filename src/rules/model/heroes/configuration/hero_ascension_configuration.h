#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/board/records/element_type.h"
#include "rules/state/costs.h"

namespace morvik {

class HeroConfiguration;
class HeroDefinition;
class LogicConfiguration;

struct RarityAscensionPairId {
    int32_t Rarity = 0;
    int32_t AscensionLevel = 0;

    int32_t GetHashCode() const { return AscensionLevel ^ (Rarity * 397); }
    std::string ToString() const { return std::to_string(Rarity) + "/" + std::to_string(AscensionLevel); }
    bool operator==(const RarityAscensionPairId&) const = default;
};

// What it takes a hero of one rarity to reach one ascension level.
class HeroAscensionRecipe {
public:
    static constexpr int32_t TutorialFoodCost = 2500;

    int32_t Rarity = 0;
    int32_t AscensionLevel = 0;
    CompositeCost RedAscensionCost;
    CompositeCost GreenAscensionCost;
    CompositeCost BlueAscensionCost;
    CompositeCost YellowAscensionCost;
    CompositeCost PurpleAscensionCost;

    morvik::RarityAscensionPairId RarityAscensionPairId() const { return {Rarity, AscensionLevel}; }

    void Init(const LogicConfiguration& config) const;  // checks the items

    // As configured; fails for an element that is no colour.
    const CompositeCost& CostByElement(ElementType element) const;
    // What the player pays: the items and the food, which the tutorial may lower.
    CompositeCost GetCostByElement(ElementType element, const GameProgress& progress) const;

    MODEL(HeroAscensionRecipe)
};

class HeroAscensionConfiguration {
public:
    using RecipeTable = IndexedDictionary<std::string, std::shared_ptr<const HeroAscensionRecipe>>;

    std::vector<std::shared_ptr<HeroAscensionRecipe>> Recipes;
    std::vector<std::shared_ptr<HeroAscensionRecipe>> CostumeRecipes;

    // By the text of the pair id, from Init() on. Of two recipes for one pair the later one counts.
    RecipeTable RecipeById;
    RecipeTable CostumeRecipeById;

    void Init(const LogicConfiguration& config);

    // For the definition's next ascension level; fails when there is none.
    const HeroAscensionRecipe& GetHeroAscensionRecipe(const HeroConfiguration& hero,
                                                      const HeroDefinition& definition) const;

    MODEL(HeroAscensionConfiguration)
};

}  // namespace morvik
