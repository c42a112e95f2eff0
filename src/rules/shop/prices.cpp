/*
 * Prices products from their type and the player's state, and runs the checks that decide whether
 * a purchase may go ahead. CanPurchaseProduct leads: it settles the free cases first, then
 * availability, tokens, stock, ownership and the limits of the product's type, and compares the
 * gold last. Refills tie price and check together, since the amount still missing sets the price
 * of food and iron and a missing amount of 0 refuses the sale. Payment and delivery use these same
 * methods, so they have to be asked before delivery changes the counts and stores they read.
 */
#include <algorithm>

#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/loot/summon_period.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"

// What a product costs, and whether it can be bought now.

namespace morvik {

namespace {

// None for the energies.
ResourceType RefilledResource(const RefillProductDefinition& refill) {
    // A kind without a case throws, so a new RefillType needs one here before its capacity or
    // amount can be asked for. GetRefillCapacity and GetRefillCurrentAmount take None as the sign
    // to read an energy instead of a store.
    switch (refill.RefillKind) {
        case RefillType::Food: return ResourceType::Food;
        case RefillType::Iron: return ResourceType::Iron;
        case RefillType::PveEnergy:
        case RefillType::PvpEnergy: return ResourceType::None;
        default: throw GameLogicException("Unhandled refill type " + NameOf(refill.RefillKind));
    }
}

// Whatever is not PveEnergy gets the PvpEnergy state, food and iron included, so callers must
// first see None from RefilledResource.
const TimedResourceState& RefilledEnergy(const GameProgress& progress, const RefillProductDefinition& refill) {
    return refill.RefillKind == RefillType::PveEnergy ? progress.PveEnergy : progress.PvpEnergy;
}

// The price rises once for each full step of purchases. With a GoldPrice of 100, a step of 2 and
// an increase of 50, 4 purchases give 100 + 2 * 50 = 200.
int32_t CapIncreasePrice(const ProductDefinition& product, int32_t purchases) {
    const auto& increase = product.As<CapIncreaseProductDefinition>();
    return increase.GoldPrice + DivOrZero(purchases, increase.PriceIncreaseStepCount) * increase.PriceIncrease;
}

// At the limit it stays that of the last one.
int32_t TeamSlotPrice(const TeamSlotProductDefinition& slot, int32_t purchases) {
    // With a GoldPrice of 100, an increment of 50 and a limit of 3, the slots cost 100, 150 and
    // 200; at 3 purchases the count is taken as 2, so the price shown stays 200.
    return slot.GoldPrice +
           slot.PriceIncrementPerPurchase * (purchases == slot.PurchaseLimit ? purchases - 1 : purchases);
}

// Keys of the state have no dots.
std::string FirstTimeGoldKey(std::string productId) {
    // The parameter is a copy, so the caller's id keeps its dots. Reading and writing must both go
    // through here: "a.b" is stored as "a_b" and would not be found under its own id.
    std::ranges::replace(productId, '.', '_');
    return productId;
}

}  // namespace

// ---- prices ----

int32_t ShopLogic::GetGoldPrice(std::string_view productId) const {
    return GetGoldPrice(_config->GetProduct(productId));
}

// Types without a case cost their own GoldPrice. For the cap increases and team slots the price
// depends on how many were bought before, so it has to be read before delivery raises that count.
int32_t ShopLogic::GetGoldPrice(const ProductDefinition& product) const {
    const LogicConfiguration& config = *_gameProgress->Config;
    switch (product.ProductType()) {
        case ProductType::Refill: {
            const auto& refill = product.As<RefillProductDefinition>();
            // An energy refill has a fixed price, while food and iron are charged by the amount
            // that would be delivered now.
            if (refill.RefillKind != RefillType::Food && refill.RefillKind != RefillType::Iron)
                return product.GoldPrice;
            return static_cast<int32_t>(GetResourcePrice(RefilledResource(refill), GetRefillAmount(refill)));
        }
        case ProductType::BattleItem: return config.Inventory->GetItem(product.Id).GoldValue;
        case ProductType::HeroCapIncrease: return CapIncreasePrice(product, HeroRosterCapPurchasesCount);
        case ProductType::WeaponCapIncrease: return CapIncreasePrice(product, WeaponRosterCapPurchasesCount);
        case ProductType::Avatar: return GLH::Resolve(product.Id, config.Profile->Avatars).GoldValue;
        case ProductType::AvatarPin: return GLH::Resolve(product.Id, config.Profile->AvatarPins).GoldValue;
        case ProductType::AvatarBackground:
            return GLH::Resolve(product.Id, config.Profile->AvatarBackgrounds).GoldValue;
        case ProductType::TeamSlot:
            return TeamSlotPrice(product.As<TeamSlotProductDefinition>(), PurchasedTeamSlotsCount);
        default: return product.GoldPrice;
    }
}

int64_t ShopLogic::GetResourcePrice(ResourceType resourceType, int32_t amount) const {
    // Everything but food is priced as iron, so callers have to rule out other resources
    // themselves, as CanBuyResource does before it asks.
    return resourceType == ResourceType::Food ? _config->FoodToGold(amount) : _config->IronToGold(amount);
}

int32_t ShopLogic::GetRefillCapacity(const RefillProductDefinition& refill) const {
    const ResourceType resource = RefilledResource(refill);
    if (resource == ResourceType::None) return RefilledEnergy(*_gameProgress, refill).MaxCapacity();
    return _gameProgress->Base->GetStorageCapacity(resource);
}

int32_t ShopLogic::GetRefillCurrentAmount(const RefillProductDefinition& refill) const {
    const ResourceType resource = RefilledResource(refill);
    if (resource == ResourceType::None) return RefilledEnergy(*_gameProgress, refill).GetCurrentAmount();
    return _gameProgress->GetResourceAmount(resource);
}

// A store can hold more than it has room for now; its refill is 0 then, and never has a price below 0.
int32_t ShopLogic::GetRefillAmount(const RefillProductDefinition& refill) const {
    // With a capacity of 1000 and 1200 in store, the difference of -200 becomes 0.
    const int32_t room = std::max(GetRefillCapacity(refill) - GetRefillCurrentAmount(refill), 0);
    // Halfway halves the free room, not the capacity, and has no effect on energies. A room of 7
    // gives 3, and a room of 1 gives 0, which CanPurchaseProduct then refuses.
    return refill.Halfway && RefilledResource(refill) != ResourceType::None ? room / 2 : room;
}

// ---- checks ----

OperationResult ShopLogic::CanPurchaseProduct(std::string_view productId, bool useTokensIfAvailable,
                                              bool viewedAd) const {
    if (productId.empty()) return OperationResult::ItemUnavailable;
    return CanPurchaseProduct(_config->GetProduct(productId), useTokensIfAvailable, viewedAd);
}

// The first check that applies decides the result, so the order matters: moving one changes both
// what is allowed and which reason the player gets.
OperationResult ShopLogic::CanPurchaseProduct(const ProductDefinition& product, bool useTokensIfAvailable,
                                              bool viewedAd) const {
    const bool isSummon = product.ProductType() == ProductType::Lottery;
    if (isSummon && !CanDeliverByChance(product.Id, _gameProgress->Time)) return OperationResult::ItemUnavailable;
    // A viewed ad counts only while the configuration allows ad summons and one is still open to
    // the player; it then helps the daily summon alone.
    const bool paidByAd = viewedAd && _config->Lottery.FreeSummonAdsEnabled && CanPlayFreeAdSummon();
    if (product.Id == _config->Lottery.DailySummonId && (CanPlayDailyFreeSummon() || paidByAd)) {
        return OperationResult::Ok;
    }
    const auto* refill = product.TryAs<RefillProductDefinition>();
    // This also refuses an energy refill when the energy is full, although its delivery adds a
    // whole capacity and not the missing part.
    if (refill && GetRefillAmount(*refill) == 0) return OperationResult::ItemUnavailable;
    if (IsFreeTutorialSummon(product.Id)) return OperationResult::Ok;
    if (!IsProductAvailable(product)) return OperationResult::ItemUnavailable;
    // Tokens are asked after availability but before stock and gold, so a player with enough of
    // them needs no gold.
    if (useTokensIfAvailable && CanBuyWithTokens(product)) return OperationResult::Ok;
    if (SoldOut(product.Id)) return OperationResult::SoldOut;
    if (IsProductAlreadyOwned(product)) return OperationResult::AlreadyOwned;
    if (const OperationResult limit = CheckLimits(product); limit != OperationResult::Ok) return limit;
    // Gold equal to the price is enough.
    return _gameProgress->Gold < GetGoldPrice(product) ? OperationResult::NotEnoughGems : OperationResult::Ok;
}

// Those that belong to one type of product.
OperationResult ShopLogic::CheckLimits(const ProductDefinition& product) const {
    if (const auto* shield = product.TryAs<PvpShieldProductDefinition>()) {
        // A restriction of 0 means none. With 3000, a player at 3000 trophies may still buy and
        // one at 3001 may not.
        if (shield->MaxTrophiesRestriction != 0 && shield->MaxTrophiesRestriction < _gameProgress->SeasonTrophies()) {
            return OperationResult::TooManyTrophies;
        }
        // The cooldown is tested first, so it is the reason given when this shield is active as
        // well.
        if (PvpShield().CooldownActive()) return OperationResult::CooldownActive;
        if (PvpShield().HasActiveShield(product.Id)) return OperationResult::ShieldActive;
    } else if (const auto* slot = product.TryAs<TeamSlotProductDefinition>()) {
        if (PurchasedTeamSlotsCount >= slot->PurchaseLimit) return OperationResult::SoldOut;
    } else if (const auto* gems = product.TryAs<GoldProductDefinition>(); gems && gems->IsFirstTimeOverride()) {
        if (!FirstTimeGoldEnabled() || HasFirstTimeGoldBought(product.Id)) return OperationResult::SoldOut;
    }
    return OperationResult::Ok;
}

bool ShopLogic::IsProductAvailable(const ProductDefinition& product) const {
    switch (product.ProductType()) {
        case ProductType::Avatar:
        case ProductType::AvatarPin:
        case ProductType::AvatarBackground:
            return GLH::ArrayContains(_config->AvatarShop.Featured.GetActiveProducts(_gameProgress->Time),
                                      product.Id) ||
                   GLH::ArrayContains(_config->AvatarShop.Common.GetActiveProducts(_gameProgress->Time), product.Id);
        case ProductType::Bundle: {
            const IProductRotationState* slot = RotationStateHolding(product.Id);
            const bool isBattleKit = GLH::Any(_config->BattleItemBundleRotation, [&](const RotationElement& element) {
                return element.ProductId == product.Id;
            });
            // A slot still shows its product after the sale.
            return slot && slot->Timer().Ticking() && (_config->BattleItemBundlesEnabled || !isBattleKit);
        }
        case ProductType::Lottery: return !HasSummonEnded(*_gameProgress, product.As<LotteryProductDefinition>());
        // Only its slot counts its stock: without one, what is free could be claimed without end. The end of a day
        // closes the calendar, and that claims the day's gift.
        case ProductType::Offer:
            // Offers for real money need no slot. The others must be in one, and only a free one
            // may still be claimed after that slot has expired.
            return product.IsRealMoneyProduct() || GLH::Any(OfferSlotOrder, [&](OfferType type) {
                       const OfferState& slot = *OfferStateOfType(type);
                       return slot.ContainsProduct(product.Id) && (product.IsFree() || !slot.Expired());
                   });
        default: return true;
    }
}

bool ShopLogic::SoldOut(const std::string& productId) const {
    // A rotation slot that holds the product has the final word; the offers are asked only when
    // there is none. A product in neither is not sold out.
    if (const IProductRotationState* slot = RotationStateHolding(productId)) return slot->SoldOut();
    const OfferState* offer = OfferStateHolding(productId, OfferSlotOrder);
    return offer && offer->SoldOut(productId);
}

bool ShopLogic::IsProductAlreadyOwned(const ProductDefinition& product) const {
    switch (product.ProductType()) {
        case ProductType::Avatar: return _gameProgress->Profile->OwnedAvatars.Contains(product.Id);
        case ProductType::AvatarPin: return _gameProgress->Profile->OwnedAvatarPins.Contains(product.Id);
        case ProductType::AvatarBackground: return _gameProgress->Profile->OwnedAvatarBackgrounds.Contains(product.Id);
        default: return false;
    }
}

const PvpShieldState& ShopLogic::PvpShield() const { return _gameProgress->Battling->PvpShield(); }

bool ShopLogic::FirstTimeGoldEnabled() const { return _config->FirstTimeGoldEnabled; }

bool ShopLogic::HasFirstTimeGoldBought(const std::string& productId) const {
    // Only the presence of the key counts here, not the time stored under it.
    return _firstTimeGoldPurchaseTimestamps.ContainsKey(FirstTimeGoldKey(productId));
}

void ShopLogic::SetFirstTimeGoldPurchasedTimestamp(const std::string& productId) {
    _firstTimeGoldPurchaseTimestamps.SetItem(FirstTimeGoldKey(productId), _gameProgress->Time);
}

OperationResult ShopLogic::CanApplyTransaction(std::string_view transactionId, std::string_view productId) const {
    // An ordered id may be missing from the catalogue, but any other has to be in it. A
    // transaction already recorded gives NoOpTransaction, which is how a repeated one is
    // recognised.
    if (!IsOrdered(productId)) GLH::AssertExists(productId, _config->Products);
    return Transactions.Contains(transactionId) ? OperationResult::NoOpTransaction : OperationResult::Ok;
}

// Even nothing costs a gem.
OperationResult ShopLogic::CanBuyResource(ResourceType resourceType, int32_t amount) const {
    if (amount < 0 || (resourceType != ResourceType::Food && resourceType != ResourceType::Iron)) {
        return OperationResult::ItemUnavailable;
    }
    if (_gameProgress->Gold < std::max<int64_t>(GetResourcePrice(resourceType, amount), 1)) {
        return OperationResult::NotEnoughGems;
    }
    // Both stores are checked, not just the one bought for: iron above its capacity also blocks
    // buying food. Filling a store exactly to its capacity is allowed.
    for (const ResourceType stored : {ResourceType::Food, ResourceType::Iron}) {
        // The sum is made in 64 bits, so a very large amount cannot wrap round and pass as small.
        const int64_t after = int64_t{_gameProgress->GetResourceAmount(stored)} + (stored == resourceType ? amount : 0);
        if (after > _gameProgress->Base->GetStorageCapacity(stored)) return OperationResult::OutOfStorage;
    }
    return OperationResult::Ok;
}

}  // namespace morvik
