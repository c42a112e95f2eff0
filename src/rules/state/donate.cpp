/*
 * Gives the player whatever a donate operation lists, from plain amounts to whole collections, by
 * calling the parts of GameProgress that hold them. Donate runs the amounts first, then the map,
 * the collections, the piggy bank and finally the challenge season points. The switches are
 * independent, so one operation can set off several steps, and no price is taken for any of them.
 */
#include <algorithm>

#include "rules/battle/board/records/element_type.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"

namespace morvik {

MODEL_MEMBERS(DonateOperation) = {
    MEMBER(Gems),
    MEMBER(Food),
    MEMBER(Iron),
    MEMBER(Recruits),
    MEMBER(Trophies),
    MEMBER(Xp),
    MEMBER(ItemIds),
    MEMBER(AvatarIds),
    MEMBER(AvatarBackgroundIds),
    MEMBER(AvatarPinIds),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(AllianceEnergy),
    MEMBER(UnlockAllLevels),
    MEMBER(AllHeroes),
    MEMBER(MaxPromote, Optional),
    MEMBER(MaxTalents, Optional),
    MEMBER(WithCostumes, Optional),
    MEMBER(InDevelopment, Optional),
    MEMBER(BuildingsMaxLevel),
    MEMBER(Research),
    MEMBER(WeaponParts),
    MEMBER(PovPoints),
    MEMBER(DailyGoldChestCounter),
    MEMBER(ItemCount, Optional),
    MEMBER(DailyGoldOfferIdForCounter, Optional),
    MEMBER(PiggyBankBag, Optional),
    MEMBER(NextMapLevel, Optional),
    MEMBER(NextProvince, Optional),
    MEMBER(MapSeasonContext, Optional),
    MEMBER(MapDifficultyContext, Optional),
    MEMBER(AllWeapons),
    MEMBER(AllMaxedWeapons),
};

namespace {

// Given of each kind of weapon part, not shared out among them.
constexpr int32_t DonatedWeaponParts = 100;

void DonateAmounts(GameProgress& state, const DonateOperation& gift) {
    state.AddGold(gift.Gems);
    state.AddFood(gift.Food, false);
    state.AddIron(gift.Iron, false);
    state.AddRecruits(gift.Recruits, false);
    // Without this check an operation that brings no trophies would still mark the current ones as
    // seen.
    if (gift.Trophies != 0) {
        state.AddTrophies(gift.Trophies, true);
        // Must follow the addition, as it reads the new total: the donated trophies then count as
        // already seen.
        state.SetSeenTrophies(state.SeasonTrophies());
    }
    state.AddXp(gift.Xp);

    // The one count holds for every listed item, and 0 or less still gives one. An id that is
    // listed twice is given twice, so two entries with a count of 5 give 10.
    for (const std::string& id : gift.ItemIds) state.AddItem(id, std::max(gift.ItemCount, 1));
    for (const std::string& id : gift.AvatarIds) state.Profile->AddAvatar(id);
    for (const std::string& id : gift.AvatarBackgroundIds) state.Profile->AddAvatarBackground(id);
    for (const std::string& id : gift.AvatarPinIds) state.Profile->AddAvatarPin(id);

    state.AddPveEnergy(gift.PveEnergy);
    state.AddPvpEnergy(gift.PvpEnergy);
    state.AddAllianceEnergy(gift.AllianceEnergy);
}

// The order matters when several switches are set: the next level is looked for on the map as the
// completed province has left it. Province and level share the same season and difficulty context.
void DonateMapProgress(GameProgress& state, const DonateOperation& gift) {
    if (gift.UnlockAllLevels) state.Map->UnlockAllLevels();
    if (gift.NextProvince) state.Map->CompleteNextProvince(gift.MapSeasonContext, gift.MapDifficultyContext);
    if (gift.NextMapLevel) state.Map->CompleteNextLevel(gift.MapSeasonContext, gift.MapDifficultyContext);
}

void DonateCollections(GameProgress& state, const DonateOperation& gift) {
    const LogicConfiguration& config = *state.Config;
    if (gift.AllHeroes) {
        // The four settings only shape this grant, so without AllHeroes they have no effect.
        state.Heroes->DonateAllHeroes(gift.MaxPromote, gift.MaxTalents, gift.WithCostumes, gift.InDevelopment);
    }
    if (gift.AllWeapons) state.Weapons->DonateAllWeapons();
    // Not an alternative to the line above: with both switches set, both grants are made.
    if (gift.AllMaxedWeapons) state.Weapons->DonateMaxedWeapons();
    if (gift.BuildingsMaxLevel) state.Base->LevelUpAllBuildings();
    // One switch covers the recipes of all three production buildings, each kept in its own state.
    if (gift.Research) {
        state.ForgeRecipes->DonateRecipes(config.Forge->Recipes);
        state.TrainingCampRecipes->DonateRecipes(config.TrainingCamp->Recipes.Values().ToList());
        state.WeaponsmithRecipes->DonateRecipes(config.Weaponsmith->Recipes.Values().ToList());
    }
    if (gift.WeaponParts) {
        for (const auto* part : config.Inventory->GetWeaponParts(0, ElementType::All)) {
            // The parts come from the configuration, so a newly configured part that the query
            // finds is given without a change here.
            state.AddItem(part->Id, DonatedWeaponParts);
        }
    }
}

}  // namespace

// Several grants draw chance or record events, so their order is part of the rules.
void GameProgress::Donate(const DonateOperation& operation) {
    DonateAmounts(*this, operation);
    DonateMapProgress(*this, operation);
    DonateCollections(*this, operation);
    // The random source is demanded only when a bag is given, so an operation without one can do
    // without it at this step.
    if (operation.PiggyBankBag) Shop->PiggyBankState->DonateBag(Present(operation.UnsafeRandom));
    AddChallengeSeasonPoints(operation.PovPoints);
}

}  // namespace morvik
