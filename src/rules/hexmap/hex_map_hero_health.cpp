/*
 * Sets up and judges the health that a hero carries between battles, with a maximum remembered for
 * each costume. NeverFought stands for full health before the first battle, whatever the hero's
 * real maximum is.
 */
#include "rules/hexmap/hex_map_hero_health.h"

#include "rules/battle/characters/character_instance.h"

namespace morvik {

MODEL_MEMBERS(HexMapHeroHealth) = {
    MEMBER(CurrentHealth),
    MEMBER(BattleMaxHealth),
    MEMBER(LastBlessingHealthBonus),
    MEMBER(LastWeaponHealthBonus),
    MEMBER(LastTalentHealthBonus),
    MEMBER(CanCheatDeath),
    MEMBER(LastActiveHeroDefinitionId, Optional),
    MEMBER(CostumesMaxHealthToParent, Optional),
};

HexMapHeroHealth HexMapHeroHealth::FullHeroHealth(const std::optional<std::string>& heroDefinitionId) {
    HexMapHeroHealth health;
    health.SetActiveHeroDefinition(heroDefinitionId, NeverFought);
    return health;
}

void HexMapHeroHealth::SetActiveHeroDefinition(const std::optional<std::string>& heroDefinitionId, int32_t maxHealth) {
    // Comes before the early return, so the dictionary exists even without a hero definition.
    if (!CostumesMaxHealthToParent) CostumesMaxHealthToParent.emplace();
    if (!heroDefinitionId) return;
    LastActiveHeroDefinitionId = heroDefinitionId;
    CostumesMaxHealthToParent->SetItem(*heroDefinitionId, maxHealth);
}

bool HexMapHeroHealth::IsFullHealth(const CharacterInstance& hero) const {
    if (CurrentHealth != BattleMaxHealth) return false;
    // Matching numbers alone are not enough, as the maximum may have changed: 500 of 500 is not
    // full for a MaxHealth of 600, unless OriginalMaxHealth is 500.
    return CurrentHealth == NeverFought || CurrentHealth == hero.MaxHealth ||
           (CurrentHealth == hero.OriginalMaxHealth && hero.OriginalMaxHealth < hero.MaxHealth);
}

}  // namespace morvik
