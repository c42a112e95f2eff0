/*
 * Holds a player's saved progress against one set of rule tables and fails at the first thing that
 * the tables do not reach. RequireWithinTables goes through level, items, heroes with their
 * costumes, weapons and buildings in turn, and leaves promotions to RequireKnownPromotion. It only
 * reads the state and repairs nothing.
 */
#include "rules/state/table_limits.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// Whoever is beyond a table that has become shorter stands at its top. Further than all tables go, only a newer build
// promotes heroes and weapons.
void RequireKnownPromotion(int32_t ascensionLevel, const LogicConfiguration& config) {
    // The limit is the highest one of any rarity, of heroes and weapons together. With maxima of
    // 2, 3 and 4, a level of 4 passes for whatever it is asked, and 5 fails.
    const auto isKnown = [&](const auto& rarity) { return ascensionLevel <= rarity.MaxAscensionLevel(); };
    GLH::AssertWithContext(GLH::Any(config.CharacterLevelUp->LevelUpParametersPerRarity, isKnown) ||
                               GLH::Any(config.WeaponLevelUp->LevelUpParametersPerRarity, isKnown),
                           "promoted to " + std::to_string(ascensionLevel));
}

void RequireHero(const HeroDefinition& hero, const LogicConfiguration& config) {
    RequireKnownPromotion(hero.AscensionLevel, config);
    config.Battle->GetHeroConfig(hero.Id).GetStats(config, hero, true);  // asks for his talents, too
}

}  // namespace

void RequireWithinTables(const GameProgress& state, const LogicConfiguration& config) {
    const int32_t level = state.Progression->XpLevel;
    // The last level of the table still passes: with 50 entries, 50 is allowed and 51 fails.
    GLH::AssertWithContext(level <= std::ssize(config.Progression->XpLevels), "level " + std::to_string(level));
    // The ids come from the state's own tables, as an item that only those know must be found,
    // too. It matters only while the player holds some of it.
    for (const std::string& id : state.Config->Inventory->Items.Keys()) {
        if (state.Inventory->GetItemAmount(id) > 0) GLH::AssertExists(id, config.Inventory->Items);
    }
    for (const auto& owned : state.Heroes->OwnedIdToHeroDefinitions.Values()) {
        RequireHero(owned->HeroDefinition, config);
        if (!owned->Costumes) continue;
        for (const HeroDefinition& costume : owned->Costumes->Values()) RequireHero(costume, config);
    }
    for (const auto& owned : state.Weapons->OwnedIdToWeaponDefinitions.Values()) {
        // The result is not needed; the call is made for the lookup of the id.
        config.Battle->GetWeaponConfig(owned->WeaponDefinition.Id);
        RequireKnownPromotion(owned->WeaponDefinition.AscensionLevel, config);
    }
    for (const auto& [type, kind] : config.Base->Buildings) {
        for (const BuildingState* building : state.Base->GetBuildings(type, true))
            GLH::AssertWithContext(building->Level <= kind.MaxLevel, NameOf(type) + " has grown further");
    }
}

}  // namespace morvik
