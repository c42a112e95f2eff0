/*
 * Answers how much xp and food a hero takes to grow, how much xp it gives as a sacrifice, and how
 * far its special can rise. The configuration picks a table by rarity, the table picks a row by
 * ascension level, and the row's own formulas then work on a level that counts from 1.
 * GetSpecialLevelUpCost is the exception: it searches all rows of the rarity. Nothing here changes
 * state.
 */
#include "rules/model/heroes/configuration/character_level_up_configuration.h"

#include "rules/model/heroes/configuration/hero_configuration.h"

namespace morvik {

MODEL_MEMBERS(LevelUpParameters) = {MEMBER(MaxLevel), MEMBER(LevelsIncreasedOnAscension)};
MODEL_MEMBERS(CharacterLevelUpParameters) = {
    MEMBER(BaseSacrificeXp),
    MEMBER(SacrificeXpPerLevel),
    MEMBER(SameElementSacrificeXpBonusPerMil),
    MEMBER(SameElementCostumeSacrificeXpBonusPerMil),
    MEMBER(TeamCost),
    MEMBER(BaseXpToLevelUp),
    MEMBER(XpIncrementPerLevel),
    MEMBER(BaseFoodCost),
    MEMBER(FoodCostIncrementPerLevel),
    MEMBER(FoodCostForCostumeMultiplierPerMil),
    MEMBER(MaxSpecialLevel),
    MEMBER(SpecialLevelUpCost),
};
MODEL_MEMBERS(CharacterLevelUpParametersPerAscensionLevel) = {MEMBER(Parameters)};
MODEL_MEMBERS(CharacterLevelUpConfiguration) = {
    MEMBER(LevelUpParametersPerRarity),
    MEMBER(ReceivedXpForCostumeMultiplierPerMil),
    MEMBER(SameElementSacrificeXpBonusForCostumeMultiplierPerMil),
    MEMBER(DuplicateCostumeItemSacrificeXpBonusMultiplierPerMil),
    MEMBER(ReceivedXpFromCostumeCompensationMultiplierPerMil),
    MEMBER(TrainerLevelUpXpPerRarity),
    MEMBER(CostumeItemSacrificeXpPerRarity),
};

// Level 1 gives just the base. With a base of 100 and 10 per level, level 5 gives 100 + 10 * 4 =
// 140.
int32_t CharacterLevelUpParameters::SacrificeXp(int32_t level) const {
    return BaseSacrificeXp + SacrificeXpPerLevel * (level - 1);
}

int32_t CharacterLevelUpParameters::XpToNextLevel(int32_t level) const {
    if (level >= MaxLevel) return 0;
    // The product is made in 64 bits and divided last, so neither overflow nor early rounding
    // spoils it. With a base of 50 and an increment of 1500, level 4 needs 50 + 4500 / 1000 = 54.
    return BaseXpToLevelUp + static_cast<int32_t>(int64_t{XpIncrementPerLevel} * (level - 1) / 1000);
}

int32_t CharacterLevelUpParameters::FoodCostPerSacrifice(int32_t level, bool isCostume) const {
    const int32_t food = BaseFoodCost + FoodCostIncrementPerLevel * (level - 1);
    return isCostume ? food * FoodCostForCostumeMultiplierPerMil / 1000 : food;
}

// Spends the added xp level by level. If the next two levels need 100 and 110, a hero with 30 xp
// that gets 200 pays 70, then 110, and rises by 2 levels; the 20 left over are not reported.
int32_t CharacterLevelUpParameters::LevelsIncreased(int32_t level, int32_t currentXp, int32_t addedXp) const {
    int32_t levels = 0;
    // Without the test for 0, a hero whose current xp already fills its level would rise although
    // nothing was added.
    while (addedXp != 0 && level + levels < MaxLevel) {
        // The xp already collected belongs to the present level, so it lowers the first step only.
        const int32_t needed = XpToNextLevel(level + levels) - (levels == 0 ? currentXp : 0);
        if (addedXp < needed) break;
        addedXp -= needed;
        levels++;
    }
    return levels;
}

const CharacterLevelUpParametersPerAscensionLevel& CharacterLevelUpConfiguration::LevelUpParametersPerAscensionLevel(
    int32_t rarity) const {
    return At(LevelUpParametersPerRarity, rarity - 1);
}

const CharacterLevelUpParameters& CharacterLevelUpConfiguration::GetConfig(int32_t rarity,
                                                                           int32_t ascensionLevel) const {
    return LevelUpParametersPerAscensionLevel(rarity).GetConfig(ascensionLevel);
}

int32_t CharacterLevelUpConfiguration::MaxAscensionLevel(int32_t rarity) const {
    return LevelUpParametersPerAscensionLevel(rarity).MaxAscensionLevel();
}

int32_t CharacterLevelUpConfiguration::AscensionToLevelIncrement(int32_t rarity, int32_t ascensionLevel) const {
    return LevelUpParametersPerAscensionLevel(rarity).AscensionToLevelIncrement(1, ascensionLevel);
}

int32_t CharacterLevelUpConfiguration::MaxSpecialLevelForAscension(int32_t rarity, int32_t ascensionLevel) const {
    return GetConfig(rarity, ascensionLevel).MaxSpecialLevel;
}

int32_t CharacterLevelUpConfiguration::MaxSpecialLevelAtMaxAscension(int32_t rarity) const {
    return MaxSpecialLevelForAscension(rarity, MaxAscensionLevel(rarity));
}

int32_t CharacterLevelUpConfiguration::TrainerLevelUpXp(int32_t rarity) const {
    return At(TrainerLevelUpXpPerRarity, rarity - 1);
}

const CompositeCost* CharacterLevelUpConfiguration::GetSpecialLevelUpCost(const HeroConfiguration& hero,
                                                                          const HeroDefinition& definition) const {
    // The first row whose limit lies above the present special level sets the price, so the rows
    // must have rising limits. With limits of 2, 4 and 8, special level 4 pays by the third row
    // and special level 8 gets null. The result points into this configuration and must not
    // outlive it.
    for (const CharacterLevelUpParameters& parameters : LevelUpParametersPerAscensionLevel(hero.Rarity).Parameters) {
        if (parameters.MaxSpecialLevel > definition.SpecialLevel) return &parameters.SpecialLevelUpCost;
    }
    return nullptr;
}

}  // namespace morvik
