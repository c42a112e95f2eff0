/*
 * Checks that a state is refused once it holds a level or an id beyond what the configuration's
 * tables know. One player is grown as far as a donation can take him and must pass. Then single
 * values are pushed one step too far, checked and put back, so that each refusal has just one
 * cause. The last case shows that a hero above the limit of his own rarity is still accepted.
 */
#include "rules/state/table_limits.h"

#include <gtest/gtest.h>

#include "core/support/errors.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/root_operations.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TEST(TableLimits, TakeWhoeverIsFullyGrownAndNobodyWhoHasComeFurther) {
    const auto player = NewPlayer();
    DonateOperation all;
    all.Xp = 100'000'000;
    all.AllHeroes = all.MaxPromote = all.MaxTalents = all.WithCostumes = all.InDevelopment = true;
    all.AllWeapons = all.AllMaxedWeapons = all.BuildingsMaxLevel = true;
    player->Apply(all);
    // The check must pass before anything is altered, or the refusals below would prove nothing.
    EXPECT_NO_THROW(RequireWithinTables(*player, *player->Config));

    const std::shared_ptr<KeyHeroDefinitionPair> grown =
        player->Heroes->OwnedIdToHeroDefinitions.Values().ToList().back();
    // These are references into the player's state, so writing through them changes what the check
    // sees.
    HeroDefinition& hero = grown->HeroDefinition;
    WeaponDefinition& weapon = player->Weapons->OwnedIdToWeaponDefinitions.Values().ToList().back()->WeaponDefinition;
    BuildingState& headquarters = player->Base->GetBuildingState(BaseConfiguration::StrongholdSlot);
    const int32_t topPromotion = player->Config->CharacterLevelUp->MaxAscensionLevel(5);
    // Promotions are measured against the table's top for rarity 5. Experience and headquarters
    // already stand at their highest after the donation, so their present value is the limit.
    for (const auto& [number, highestKnown] : {std::pair(&hero.AscensionLevel, topPromotion),
                                               {&weapon.AscensionLevel, topPromotion},
                                               {&player->Progression->XpLevel, player->Progression->XpLevel},
                                               {&headquarters.Level, headquarters.Level}}) {
        // Put back after the check, since a value left too high would make the later rows throw
        // for the wrong reason.
        const int32_t highest = *number;
        *number = highestKnown + 1;
        EXPECT_THROW(RequireWithinTables(*player, *player->Config), Exception) << highest;
        *number = highest;
    }
    for (std::string* const id : {&hero.Id, &weapon.Id}) {
        // The exchange keeps the known id while an unknown one takes its place.
        const std::string known = std::exchange(*id, "newcomer");
        EXPECT_THROW(RequireWithinTables(*player, *player->Config), Exception) << known;
        *id = known;
    }
    // Promoted as a rarer hero, before new rules made him a common one.
    HeroDefinition& common = player->Heroes->OwnedIdToHeroDefinitions.Values().ToList().front()->HeroDefinition;
    common.AscensionLevel = topPromotion;
    // Makes sure the promotion really exceeds what this hero's rarity allows, otherwise the last
    // check would show nothing.
    ASSERT_GT(topPromotion, player->Config->CharacterLevelUp->MaxAscensionLevel(
                                player->Config->Battle->GetHeroConfig(common.Id).Rarity));
    EXPECT_NO_THROW(RequireWithinTables(*player, *player->Config));
}

}  // namespace
}  // namespace morvik
