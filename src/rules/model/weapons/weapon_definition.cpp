/*
 * Answers whether a weapon has reached the limits that its rarity sets, and moves it to the next
 * ascension level.
 */
#include "rules/model/weapons/weapon_definition.h"

#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"

namespace morvik {

MODEL_MEMBERS(WeaponDefinition) = {MEMBER(Id), MEMBER(Level), MEMBER(AscensionLevel)};
MODEL_MEMBERS(KeyWeaponDefinitionPair) = {MEMBER(Key), MEMBER(WeaponDefinition)};

bool WeaponDefinition::HasMaxAscensionLevel(const WeaponConfiguration& weapon,
                                            const WeaponLevelUpConfiguration& levelUp) const {
    return AscensionLevel >= levelUp.MaxAscensionLevel(weapon.Rarity);
}

bool WeaponDefinition::HasMaxLevel(const WeaponConfiguration& weapon, const WeaponLevelUpConfiguration& levelUp) const {
    return Level >= levelUp.GetConfig(weapon.Rarity, AscensionLevel).MaxLevel;
}

// Checks no limit itself, so callers test first: level 30 at ascension level 2 becomes level 1 at
// ascension level 3.
void WeaponDefinition::Ascend() {
    Level = 1;
    AscensionLevel++;
}

}  // namespace morvik
