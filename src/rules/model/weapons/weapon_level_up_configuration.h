#pragma once

#include <cstdint>
#include <vector>

#include "rules/battle/board/records/element_type.h"
#include "rules/model/heroes/configuration/level_up_parameters.h"
#include "rules/state/costs.h"

namespace morvik {

class LogicConfiguration;

class WeaponLevelUpParameters : public LevelUpParameters {
public:
    int32_t TeamCost = 0;
    int32_t DisassemblyDraws = 0;
    std::vector<int32_t> DisassemblyRarityWeights;          // the first for no part, then from rarity 1
    std::vector<int32_t> TrainerDisassemblyPartsPerRarity;  // from rarity 1
    int32_t AscensionFoodCost = 0;                          // this and the next: to leave this ascension level
    int32_t AscensionWeaponsCost = 0;
    int32_t BaseFoodCost = 0;
    int32_t FoodCostIncrementPerLevel = 0;
    CompositeCost RedLevelUpCost;
    CompositeCost GreenLevelUpCost;
    CompositeCost BlueLevelUpCost;
    CompositeCost YellowLevelUpCost;
    CompositeCost PurpleLevelUpCost;

    void Init(const LogicConfiguration& config) const;  // checks the items

    int32_t FoodCost(int32_t currentLevel) const;
    const CompositeCost& LevelUpCost(ElementType element) const;  // the red one for what is no colour

    MODEL(WeaponLevelUpParameters, LevelUpParameters)
};

class WeaponLevelUpParametersPerAscensionLevel : public LevelUpParametersPerAscensionLevel<WeaponLevelUpParameters> {
    MODEL(WeaponLevelUpParametersPerAscensionLevel)
};

// How weapons grow. A rarity or ascension level outside the lists fails.
class WeaponLevelUpConfiguration {
public:
    std::vector<WeaponLevelUpParametersPerAscensionLevel> LevelUpParametersPerRarity;  // from rarity 1
    const LogicConfiguration* LogicConfig = nullptr;                                   // from Init() on

    void Init(const LogicConfiguration& config);

    const WeaponLevelUpParametersPerAscensionLevel& LevelUpParametersPerAscensionLevel(int32_t rarity) const;
    const WeaponLevelUpParameters& GetConfig(int32_t rarity, int32_t ascensionLevel) const;
    int32_t MaxAscensionLevel(int32_t rarity) const;
    int32_t AscensionToLevelIncrement(int32_t rarity, int32_t startAscension, int32_t ascensionLevel) const;

    MODEL(WeaponLevelUpConfiguration)
};

}  // namespace morvik
