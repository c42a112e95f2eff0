/*
 * Lists the members of the tables that price and limit weapon growth, and looks up their rows by
 * rarity and ascension level. Lookups go through LevelUpParametersPerAscensionLevel, which picks
 * the rarity's list, and that list then answers for the ascension level. Init needs the tables
 * filled and the inventory present, because it validates the level-up costs of every row against
 * that inventory.
 */
#include "rules/model/weapons/weapon_level_up_configuration.h"

#include "rules/configuration/logic_configuration.h"

namespace morvik {

MODEL_MEMBERS(WeaponLevelUpParameters) = {
    MEMBER(TeamCost),
    MEMBER(DisassemblyDraws),
    MEMBER(DisassemblyRarityWeights),
    MEMBER(TrainerDisassemblyPartsPerRarity),
    MEMBER(AscensionFoodCost),
    MEMBER(AscensionWeaponsCost),
    MEMBER(BaseFoodCost),
    MEMBER(FoodCostIncrementPerLevel),
    MEMBER(RedLevelUpCost),
    MEMBER(GreenLevelUpCost),
    MEMBER(BlueLevelUpCost),
    MEMBER(YellowLevelUpCost),
    MEMBER(PurpleLevelUpCost),
};
MODEL_MEMBERS(WeaponLevelUpParametersPerAscensionLevel) = {MEMBER(Parameters)};
MODEL_MEMBERS(WeaponLevelUpConfiguration) = {MEMBER(LevelUpParametersPerRarity)};

void WeaponLevelUpParameters::Init(const LogicConfiguration& config) const {
    for (const CompositeCost* cost :
         {&RedLevelUpCost, &GreenLevelUpCost, &BlueLevelUpCost, &YellowLevelUpCost, &PurpleLevelUpCost}) {
        cost->Validate(*config.Inventory);
    }
}

int32_t WeaponLevelUpParameters::FoodCost(int32_t currentLevel) const {
    // Level 1 pays the base alone: with a base of 100 and an increment of 20, leaving level 3
    // costs 100 + 20 * 2 = 140.
    return BaseFoodCost + FoodCostIncrementPerLevel * (currentLevel - 1);
}

const CompositeCost& WeaponLevelUpParameters::LevelUpCost(ElementType element) const {
    switch (element) {
        case ElementType::Green: return GreenLevelUpCost;
        case ElementType::Blue: return BlueLevelUpCost;
        case ElementType::Yellow: return YellowLevelUpCost;
        case ElementType::Purple: return PurpleLevelUpCost;
        // Red has no case of its own and lands here too.
        default: return RedLevelUpCost;
    }
}

void WeaponLevelUpConfiguration::Init(const LogicConfiguration& config) {
    LogicConfig = &config;
    for (const WeaponLevelUpParametersPerAscensionLevel& rarity : LevelUpParametersPerRarity) {
        for (const WeaponLevelUpParameters& parameters : rarity.Parameters) parameters.Init(config);
    }
}

const WeaponLevelUpParametersPerAscensionLevel& WeaponLevelUpConfiguration::LevelUpParametersPerAscensionLevel(
    int32_t rarity) const {
    // Rarities count from 1 and the list from 0, so rarity 3 reads entry 2, and rarity 0 would ask
    // for entry -1.
    return At(LevelUpParametersPerRarity, rarity - 1);
}

const WeaponLevelUpParameters& WeaponLevelUpConfiguration::GetConfig(int32_t rarity, int32_t ascensionLevel) const {
    return LevelUpParametersPerAscensionLevel(rarity).GetConfig(ascensionLevel);
}

int32_t WeaponLevelUpConfiguration::MaxAscensionLevel(int32_t rarity) const {
    return LevelUpParametersPerAscensionLevel(rarity).MaxAscensionLevel();
}

int32_t WeaponLevelUpConfiguration::AscensionToLevelIncrement(int32_t rarity, int32_t startAscension,
                                                              int32_t ascensionLevel) const {
    return LevelUpParametersPerAscensionLevel(rarity).AscensionToLevelIncrement(startAscension, ascensionLevel);
}

}  // namespace morvik
