/*
 * Works out how much of a purchase can still be taken back from the player, and takes it.
 * ResolveRemovableEntities splits each wanted amount into an available and a missing part without
 * changing the state, and CalculateConvertedGold prices the missing part. RemoveEntities then
 * takes exactly what it is given, so it should get the available list and not the original one.
 * Init must come first, because resolving and removing both reach the state through the stored
 * pointer.
 */
#include "rules/state/customer_care_logic.h"

#include <algorithm>
#include <array>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// These types mean nothing without an id, as it tells which item, hero or avatar is to go. The
// other types may come without one.
constexpr std::array RemovalsThatNeedAnId = {
    EntityType::Item,     EntityType::Hero, EntityType::Weapon, EntityType::Avatar, EntityType::AvatarBackground,
    EntityType::AvatarPin};

// Returns how many ids were found, which serves the caller as the amount that can be taken.
int32_t AppendOwnedIds(const auto& ownedIds, std::vector<std::string>& to) {
    for (const std::string& ownedId : ownedIds) to.push_back(ownedId);
    return GLH::Count(ownedIds, GLH::Every());
}

}  // namespace

int32_t ResolvedEntitiesToRemove::CalculateConvertedGold(const LogicConfiguration& config) const {
    const int32_t worth = GLH::Sum(Missing, [&](const auto& entity) { return GetGoldValue(entity, config, true); });
    // The setting is the share that remains, not the part taken off: a worth of 255 at 900 per mil
    // gives 229, as 229.5 loses its fraction. Dividing after the sum rounds once instead of once
    // for each entity.
    return worth * config.Shop->RemoveItemGoldConversionDiscountPerMil / 1000;
}

void CustomerCareLogic::ValidateEntitiesToBeRemoved(Entities entities) {
    OrderedSet<std::string> seen;
    for (const EntityIdWithAmount& entity : entities) {
        // Serves as the key for duplicates as well as the text of the errors. An absent id and an
        // empty one give the same key.
        const std::string name = "type: " + NameOf(entity.Type) + " id: " + entity.Id.value_or("");
        GLH::AssertWithContext(entity.Amount >= 0, "All entities to remove should have positive amount to remove, " +
                                                       name + " amount: " + std::to_string(entity.Amount));
        // Each entity is resolved against the full holdings, so two entries for the same item
        // would both claim the same stock. With 5 held, two entries of 4 would both seem
        // available.
        if (!seen.Add(name)) {
            throw GameLogicException("Multiple entries in entities to remove for same type/id pair is not supported " +
                                     name);
        }
        if (GLH::ArrayContains(RemovalsThatNeedAnId, entity.Type)) GLH::AssertNotEmpty(entity.Id);
    }
}

ResolvedEntitiesToRemove CustomerCareLogic::ResolveRemovableEntities(Entities entities) const {
    ValidateEntitiesToBeRemoved(entities);
    ResolvedEntitiesToRemove resolved;
    for (const EntityIdWithAmount& entity : entities) {
        // These end up in neither list: there is nothing to take, and nothing to convert into
        // gems.
        if (entity.Amount == 0 || entity.Type == EntityType::ValorBundleAvatarFrame) continue;
        // Wanting 10 with 7 held gives 7 available and 3 missing. The lower bound turns a negative
        // holding into 0, and the validation above ensures that the upper bound is not below it,
        // which std::clamp requires.
        const int32_t taken = std::clamp(TakeableAmount(entity, resolved), 0, entity.Amount);
        if (taken > 0) resolved.Available.push_back({entity.Type, entity.Id, taken});
        if (taken < entity.Amount) resolved.Missing.push_back({entity.Type, entity.Id, entity.Amount - taken});
    }
    return resolved;
}

// Also notes which heroes and weapons would go.
int32_t CustomerCareLogic::TakeableAmount(const EntityIdWithAmount& entity, ResolvedEntitiesToRemove& resolved) const {
    const GameProgress& state = Present(_gameProgress);
    const std::string id = entity.Id.value_or("");
    // For things that are held or not held: the whole amount counts as available, or none of it.
    // For the VIP kinds the seconds that are left are therefore not compared with the amount.
    const auto allIf = [&](bool held) { return held ? entity.Amount : 0; };
    switch (entity.Type) {
        case EntityType::Food: return state.Food;
        case EntityType::Iron: return state.Iron;
        case EntityType::Recruits: return state.Recruits;
        // The balance is not looked at, so gems never show up as missing.
        case EntityType::Gold: return entity.Amount;
        case EntityType::Item: return state.Inventory->GetItemAmount(id);
        case EntityType::Hero:
            // The configured id and the amount become a list of owned ids, which the caller needs
            // to remove the right copies. Fewer copies than wanted leave the rest as missing.
            return AppendOwnedIds(state.Heroes->GetRemovableHeroes(id, entity.Amount), resolved.HeroesToRemove);
        case EntityType::Weapon:
            return AppendOwnedIds(state.Weapons->GetRemoveableWeapons(id, entity.Amount), resolved.WeaponsToRemove);
        // An avatar is owned once or not at all, so wanting 2 of an owned one leaves 1 missing.
        case EntityType::Avatar: return state.Profile->OwnedAvatars.Contains(id) ? 1 : 0;
        case EntityType::AvatarBackground: return state.Profile->OwnedAvatarBackgrounds.Contains(id) ? 1 : 0;
        case EntityType::AvatarPin: return state.Profile->OwnedAvatarPins.Contains(id) ? 1 : 0;
        case EntityType::VipPass: return allIf(state.Shop->VipPackage().IsActive());
        case EntityType::VipBoost: return allIf(state.Shop->VipPackage().IsBoostActive());
        case EntityType::SeasonPass:
            return allIf((state.ChallengeSeason->SeasonPassPurchased && id == ShopLogic::SeasonPassProductId) ||
                         state.ChallengeSeason->SeasonBundlePurchased);
        case EntityType::ChallengeSeasonPoints: return state.ChallengeSeason->PointsEarned;
        case EntityType::HeroCapIncrease: return state.Progression->HeroRosterCapExpansion;
        case EntityType::WeaponCapIncrease: return state.Progression->WeaponRosterCapExpansion;
        // Only teams beyond the initial ones can be taken: if a player starts with 3 and has 5,
        // that is 2.
        case EntityType::TeamSlot: return state.Heroes->MainTeamsCount - Heroes::InitialMainTeamsCount;
        // A new entity type needs a case here and in Remove, since both throw for a type they do
        // not know.
        default: throw OutOfRangeException("Unsupported resource type to resolve " + NameOf(entity.Type));
    }
}

void CustomerCareLogic::RemoveEntities(Entities entities, const std::optional<std::string>& transactionId) {
    for (const EntityIdWithAmount& entity : entities) {
        GLH::Assert(entity.Amount >= 0);
        // Amounts of 0 are passed over before Remove, so even a type it does not know causes no
        // error then.
        if (entity.Amount > 0) Remove(entity, transactionId);
    }
}

// The transaction id matters only to the two VIP kinds, which hand it on with the reduction.
void CustomerCareLogic::Remove(const EntityIdWithAmount& entity, const std::optional<std::string>& transactionId) {
    GameProgress& state = Present(_gameProgress);
    const std::string id = entity.Id.value_or("");
    const int32_t amount = entity.Amount;  // of the two VIP kinds: seconds
    switch (entity.Type) {
        case EntityType::Food: return state.AddFood(-amount, false);
        case EntityType::Iron: return state.AddIron(-amount, false);
        case EntityType::Recruits: return state.AddRecruits(-amount, false);
        case EntityType::Item: return state.AddItem(id, -amount);
        // Accepted without effect, so that a resolved list can be passed in whole instead of
        // failing at the default below. Heroes and weapons go by the owned ids that were gathered
        // while resolving.
        case EntityType::Hero:
        case EntityType::Weapon:
        case EntityType::Gold:
        case EntityType::ValorBundleAvatarFrame: return;
        case EntityType::Avatar: return state.Profile->RemoveAvatar(id);
        case EntityType::AvatarBackground: return state.Profile->RemoveAvatarBackground(id);
        case EntityType::AvatarPin: return state.Profile->RemoveAvatarPin(id);
        case EntityType::VipPass:
            // A package that is not active is passed over without an error.
            if (state.Shop->VipPackage().IsActive()) state.Shop->ReduceVipDuration(amount, transactionId);
            return;
        case EntityType::VipBoost:
            if (state.Shop->VipPackage().IsBoostActive()) state.Shop->ReduceVipBoostDuration(amount, transactionId);
            return;
        case EntityType::SeasonPass: return RemoveSeasonPass(id);
        case EntityType::ChallengeSeasonPoints:
            // All or nothing: with 50 points earned, an amount of 80 takes none. A resolved amount
            // is already capped at 50 and goes through.
            if (state.ChallengeSeason->PointsEarned >= amount) state.AddChallengeSeasonPoints(-amount);
            return;
        case EntityType::HeroCapIncrease: return state.Shop->RemoveHeroCapIncrease(amount);
        case EntityType::WeaponCapIncrease: return state.Shop->RemoveWeaponCapIncrease(amount);
        case EntityType::TeamSlot: return state.Heroes->RemoveTeamSlots(amount);
        default: throw GameLogicException("Unsupported resource type to remove " + NameOf(entity.Type));
    }
}

void CustomerCareLogic::RemoveSeasonPass(const std::string& productId) {
    ChallengeSeasonState& season = *_gameProgress->ChallengeSeason;
    if (season.SeasonPassPurchased && productId == ShopLogic::SeasonPassProductId) season.RemoveSeasonPass();
    // The bundle and the upgrade to it are two products but set one flag, so either id takes the
    // bundle back. An id that matches no purchase changes nothing.
    const bool isBundle =
        productId == ShopLogic::SeasonBundleProductId || productId == ShopLogic::SeasonBundleUpgradeProductId;
    if (season.SeasonBundlePurchased && isBundle) season.RemoveSeasonBundle();
}

}  // namespace morvik
