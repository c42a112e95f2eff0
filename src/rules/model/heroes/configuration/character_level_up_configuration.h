#pragma once

#include <cstdint>
#include <vector>

#include "rules/model/heroes/configuration/level_up_parameters.h"
#include "rules/state/costs.h"

namespace morvik {

class HeroConfiguration;
class HeroDefinition;

class CharacterLevelUpParameters : public LevelUpParameters {
public:
    int32_t BaseSacrificeXp = 0;
    int32_t SacrificeXpPerLevel = 0;
    int32_t SameElementSacrificeXpBonusPerMil = 0;
    int32_t SameElementCostumeSacrificeXpBonusPerMil = 0;
    int32_t TeamCost = 0;
    int32_t BaseXpToLevelUp = 0;
    int32_t XpIncrementPerLevel = 0;  // in thousandths
    int32_t BaseFoodCost = 0;
    int32_t FoodCostIncrementPerLevel = 0;
    int32_t FoodCostForCostumeMultiplierPerMil = 0;
    int32_t MaxSpecialLevel = 0;
    CompositeCost SpecialLevelUpCost;

    int32_t SacrificeXp(int32_t level) const;    // that a hero of this level gives
    int32_t XpToNextLevel(int32_t level) const;  // 0 at the highest level
    int32_t FoodCostPerSacrifice(int32_t level, bool isCostume) const;
    int32_t LevelsIncreased(int32_t level, int32_t currentXp, int32_t addedXp) const;

    MODEL(CharacterLevelUpParameters, LevelUpParameters)
};

class CharacterLevelUpParametersPerAscensionLevel
    : public LevelUpParametersPerAscensionLevel<CharacterLevelUpParameters> {
    MODEL(CharacterLevelUpParametersPerAscensionLevel)
};

// How heroes grow. Lists per rarity begin with rarity 1; a rarity or ascension level outside them fails.
class CharacterLevelUpConfiguration {
public:
    std::vector<CharacterLevelUpParametersPerAscensionLevel> LevelUpParametersPerRarity;
    int32_t ReceivedXpForCostumeMultiplierPerMil = 0;
    int32_t SameElementSacrificeXpBonusForCostumeMultiplierPerMil = 0;
    int32_t DuplicateCostumeItemSacrificeXpBonusMultiplierPerMil = 0;
    int32_t ReceivedXpFromCostumeCompensationMultiplierPerMil = 0;
    std::vector<int32_t> TrainerLevelUpXpPerRarity;
    std::vector<int32_t> CostumeItemSacrificeXpPerRarity;

    const CharacterLevelUpParametersPerAscensionLevel& LevelUpParametersPerAscensionLevel(int32_t rarity) const;
    const CharacterLevelUpParameters& GetConfig(int32_t rarity, int32_t ascensionLevel) const;
    int32_t MaxAscensionLevel(int32_t rarity) const;
    int32_t AscensionToLevelIncrement(int32_t rarity, int32_t ascensionLevel) const;
    int32_t MaxSpecialLevelForAscension(int32_t rarity, int32_t ascensionLevel) const;
    int32_t MaxSpecialLevelAtMaxAscension(int32_t rarity) const;
    int32_t TrainerLevelUpXp(int32_t rarity) const;

    // Follows the special level that is reached, not the ascension level. Null when there is no further level.
    const CompositeCost* GetSpecialLevelUpCost(const HeroConfiguration& hero, const HeroDefinition& definition) const;

    MODEL(CharacterLevelUpConfiguration)
};

}  // namespace morvik
