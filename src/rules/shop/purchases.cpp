/*
 * Takes the payment for a purchase, hands over what was bought and tells the rest of the shop
 * about it. PurchaseProductDeterministic does this in one go: DeductCost, DeliverProduct, then
 * OnProductPurchased. PurchaseProductWithRandom needs two passes over the same operation, the
 * first to pay and ask for a random seed, the second to draw and deliver; the operation carries
 * the purchase time and the entities spent from one to the other. Packages, chests and loot also
 * report through OnProductSold, which passes the sale on to the offers and rotations that keep
 * track of it.
 */
#include <algorithm>

#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_type.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

// Paying and delivering.

namespace morvik {

void ShopLogic::BuyResource(const BuyResourceOperation& operation) {
    // The check comes before any change, and both the price and the store's room are judged on the
    // state as it is before the gold is taken.
    GLH::AssertEqual(CanBuyResource(operation.Resource, operation.Amount), OperationResult::Ok);
    const auto price = static_cast<int32_t>(GetResourcePrice(operation.Resource, operation.Amount));
    // The minimum of 1 has to match the one in CanBuyResource, or the check would approve a
    // different price from the one charged.
    _gameProgress->AddGold(-std::max(price, 1));
    _gameProgress->AddResource(operation.Resource, operation.Amount);
}

// What the app store has charged for is delivered whatever the shop's stock says, but only once.
void ShopLogic::DeductCost(const std::string& productId, const std::optional<std::string>& transactionId,
                           bool useTokensIfAvailable) {
    const ProductDefinition& product = _config->GetProduct(productId);
    const int32_t price = GetGoldPrice(product);
    // A price of 0 on a product that is not marked free means that real money was paid. This
    // branch needs a transaction id and skips CanPurchaseProduct; gold, token and free purchases
    // take the other one.
    if (price == 0 && !product.IsFree()) {
        GLH::AssertNotNull(transactionId);
        GLH::AssertEqual(CanApplyTransaction(*transactionId, product.Id), OperationResult::Ok);
        // Recording the id is what makes CanApplyTransaction answer NoOpTransaction the next time,
        // so it must happen for each paid purchase.
        Transactions.Add(*transactionId);
        EstimatedDollarsSpent += product.DollarValue;
    } else {
        GLH::AssertEqual(CanPurchaseProduct(product, useTokensIfAvailable, false), OperationResult::Ok);
    }

    // CanPurchaseProduct lets these through without looking at tokens or gold, so neither may be
    // taken here.
    if (IsFreeTutorialSummon(productId)) return;
    // The same test as in CanPurchaseProduct, so tokens are spent exactly where they were the
    // ground for approval. Only one of the two is taken, tokens or gold.
    if (useTokensIfAvailable && CanBuyWithTokens(product)) {
        const std::string token = product.GetLotteryToken(*_gameProgress->Inventory, *this);
        _gameProgress->AddItem(token, -GetTokensRequiredForSummon(product));
    } else {
        _gameProgress->AddGold(-price);
    }
}

// ---- without chance ----

void ShopLogic::PurchaseProductDeterministic(PurchaseProductOperation& operation) {
    const std::shared_ptr<ProductDefinition> known = GLH::Lookup(_config->Products, operation.ProductId);
    // A catalogue product that is not for real money does not count as sold when a transaction id
    // comes with it. If that id is also an ordered one, the purchase is handled as an order and
    // never reaches DeductCost here.
    const bool isSold = known && (known->IsRealMoneyProduct() || !operation.TransactionId);
    if (!isSold && IsOrdered(operation.ProductId)) return DeliverOrder(operation);
    const ProductDefinition& product = _config->GetProduct(operation.ProductId);
    // Payment must come before delivery. A food refill, for example, is priced by the free room,
    // and once delivered there would be less room and so a lower price.
    DeductCost(product.Id, operation.TransactionId, false);
    DeliverProduct(operation.TransactionId, product, operation.Payload);
    OnProductPurchased(product);
    // The limit itself counts as expensive: with a minimum of 50, a product of 50 sets both
    // fields.
    if (product.DollarValue >= _config->ExpensiveProductMinDollarValue) {
        _hasExpensivePurchase = true;
        _lastRichOfferTime = _gameProgress->Time;
    }
}

void ShopLogic::DeliverProduct(const std::optional<std::string>& transactionId, const ProductDefinition& product,
                               std::optional<PurchasePayload>& payload) {
    GameProgress& progress = *_gameProgress;
    // Emptied first, so whatever is in the payload afterwards comes from this delivery and not
    // from the incoming operation.
    payload.reset();
    switch (product.ProductType()) {
        case ProductType::Gold: return DeliverGold(product.As<GoldProductDefinition>());
        case ProductType::Refill: return DeliverRefill(product.As<RefillProductDefinition>());
        case ProductType::BattleItem: return progress.AddItem(product.Id, 1);
        case ProductType::HeroCapIncrease: return DeliverHeroCapIncrease(product.As<CapIncreaseProductDefinition>());
        case ProductType::WeaponCapIncrease:
            return DeliverWeaponCapIncrease(product.As<CapIncreaseProductDefinition>());
        case ProductType::Bundle: return DeliverPackage(product.Id, product.As<BundleProductDefinition>().Contents, {});
        // Nothing is drawn on this path. Real summons go through PurchaseProductWithRandom, which
        // uses the overload that takes a random source.
        case ProductType::Lottery: return ShowTutorialSummon(product.Id);
        case ProductType::Offer: {
            // This call has to fill the payload, since the next line reads its ContentId. Keeping
            // it as a statement of its own ensures that it runs before that read.
            const Entities contents = GetPayloadContentsAndDispose(product.As<OfferProductDefinition>(), payload);
            return DeliverPackage(product.Id, contents, payload->ContentId);
        }
        case ProductType::VipPackageOffer:
            return DeliverVipOffer(transactionId, product.As<VipPackageOfferProductDefinition>(), false);
        case ProductType::PvpShield:
            progress.Battling->ActivateOrExtendPvpShield(product.Id, product.As<PvpShieldProductDefinition>().Duration);
            return progress.RecordChange(PvpShieldStateChanged());
        case ProductType::Avatar: return progress.Profile->AddAvatar(product.Id);
        case ProductType::AvatarPin: return progress.Profile->AddAvatarPin(product.Id);
        case ProductType::AvatarBackground: return progress.Profile->AddAvatarBackground(product.Id);
        // The count sets the price of the next slot and is what CheckLimits holds against
        // PurchaseLimit, so it has to rise together with the slot itself.
        case ProductType::TeamSlot: PurchasedTeamSlotsCount++; return progress.Heroes->AddNewTeamSlot();
        case ProductType::PiggyBankStash:
            return progress.RecordChange(
                ShopPackageReceivedEvent(product.Id, ClaimStash(product.As<PiggyBankStashProductDefinition>())));
        case ProductType::SeasonPass:
            return DeliverSeasonPass(transactionId, product.As<SeasonPassProductDefinition>());
        // Loot and chests have no case above and end up here, because their contents need a random
        // source.
        default: product.FailUnhandled();
    }
}

void ShopLogic::DeliverGold(const GoldProductDefinition& product) {
    // An order for this product overrides the catalogue: its first entry gives the amount of gems,
    // and product.Gold is used only without one. The event reports the amount really given.
    const std::optional<Entities> ordered = TakeOrder(product.Id);
    const int32_t gems = ordered ? At(*ordered, 0).Amount : product.Gold;
    _gameProgress->AddGold(gems);
    if (product.IsFirstTimeOverride()) SetFirstTimeGoldPurchasedTimestamp(product.Id);
    _gameProgress->RecordChange(GoldProductReceivedEvent(product.Id, gems));
}

void ShopLogic::DeliverRefill(const RefillProductDefinition& refill) {
    switch (refill.RefillKind) {
        // Stores get the amount that the price was worked out from, so a Halfway refill adds half
        // the free room. Energies get a whole capacity whatever is left: with a capacity of 10 and
        // 4 remaining, 10 are added.
        case RefillType::Food: return _gameProgress->AddFood(GetRefillAmount(refill), false);
        case RefillType::Iron: return _gameProgress->AddIron(GetRefillAmount(refill), false);
        case RefillType::PveEnergy: return _gameProgress->AddPveEnergy(GetRefillCapacity(refill));
        case RefillType::PvpEnergy: return _gameProgress->AddPvpEnergy(GetRefillCapacity(refill));
        default: return;
    }
}

void ShopLogic::DeliverHeroCapIncrease(const CapIncreaseProductDefinition& product) {
    // Two separate numbers move here: the count of purchases, which drives the next price, and the
    // cap, which grows by the product's Amount.
    HeroRosterCapPurchasesCount++;
    _gameProgress->Progression->ExpandHeroRosterCap(product.Amount);
}

void ShopLogic::DeliverWeaponCapIncrease(const CapIncreaseProductDefinition& product) {
    WeaponRosterCapPurchasesCount++;
    _gameProgress->Progression->ExpandWeaponRosterCap(product.Amount);
}

// Only the cap goes back. The count of purchases stays, and so does the price that was reached
// through it.
void ShopLogic::RemoveHeroCapIncrease(int32_t amount) { _gameProgress->Progression->ExpandHeroRosterCap(-amount); }
void ShopLogic::RemoveWeaponCapIncrease(int32_t amount) { _gameProgress->Progression->ExpandWeaponRosterCap(-amount); }

void ShopLogic::DeliverPackage(const std::string& productId, const Entities& contents,
                               const std::optional<std::string>& contentId) {
    // The contents are given before the sale is reported and the event recorded. A contentId is
    // passed on for offers; bundles and chests have none.
    DonateEntities(contents);
    OnProductSold(productId, contentId);
    _gameProgress->RecordChange(ShopPackageReceivedEvent(productId, contents));
}

// A new player owns these from the start: the tutorial only shows them arriving.
void ShopLogic::ShowTutorialSummon(const std::string& productId) {
    GameProgress& progress = *_gameProgress;
    const LotteryConfiguration& lottery = _config->Lottery;
    const auto is = [&](const std::string& summonId, GameLogicModifier modifier) {
        return productId == summonId && progress.Tutorials->IsModifierEnabled(modifier);
    };
    // The hero and the weapon share the daily summon id, so the modifier tells them apart, and the
    // hero wins if both are enabled. Without a match nothing is recorded.
    if (is(lottery.DailySummonId, GameLogicModifier::FreeDailyHeroSummon)) {
        progress.RecordChange(HeroAddedEvent(HeroDefinition::BasicHeroWithId(DailySummonTutorialHero)));
    } else if (is(lottery.DailySummonId, GameLogicModifier::FreeDailyWeaponSummon)) {
        progress.RecordChange(WeaponAddedEvent({DailySummonTutorialWeapon, 1, 1}));
    } else if (is(lottery.EpicHeroSummonId, GameLogicModifier::FreeEpicHeroSummon)) {
        progress.RecordChange(HeroAddedEvent(HeroDefinition::BasicHeroWithId(EpicHeroSummonTutorialHero)));
    } else if (is(lottery.EpicWeaponSummonId, GameLogicModifier::FreeEpicWeaponSummon)) {
        progress.RecordChange(WeaponAddedEvent({EpicWeaponSummonTutorialWeapon, 1, 1}));
    }
}

// ---- with chance ----

OperationResult ShopLogic::PurchaseProductWithRandom(PurchaseProductWithRandomOperation& operation) {
    // A seed marks the second pass, when the price has already been taken. Returning Ok after the
    // refund ends the operation without a delivery or a purchase event.
    if (operation.HasRandom() && _gameProgress->Config->HouseRules &&
        !CanDeliverByChance(operation.ProductId, operation.PurchaseTime)) {
        // New rules came before the seed, and have it no more: the price goes back.
        DonateEntities(operation.EntitiesSpent.value_or(Entities()));
        return OperationResult::Ok;
    }
    // The refund above has to come first, as it works even for an id that has left the catalogue:
    // CanDeliverByChance answers false for it.
    const ProductDefinition& product = _config->GetProduct(operation.ProductId);
    if (!operation.HasRandom()) {
        // The time is fixed in the first pass, so that the second fills the buckets for the moment
        // of payment and not for its own.
        operation.PurchaseTime = _gameProgress->Time;
        // The payment stands once this pass is over, so what the second could not deliver is refused now.
        GLH::AssertWithContext(CanDeliverByChance(product.Id, operation.PurchaseTime),
                               product.Id + " has nothing to summon now");
        DeductCost(product.Id, operation.TransactionId, operation.UseTokensIfAvailable);
        // Kept for the second pass, which needs it both for a refund and to see whether a token
        // paid for the summon.
        operation.EntitiesSpent = _gameProgress->GetLastEntityCosts();
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    const Entities spent = operation.EntitiesSpent.value_or(Entities());
    operation.EntitiesReceived = DeliverProduct(product, random, operation.PurchaseTime, spent);
    OnProductPurchased(product);
    return OperationResult::Ok;
}

bool ShopLogic::CanDeliverByChance(const std::string& productId, int64_t purchaseTime) const {
    const std::shared_ptr<ProductDefinition> product = GLH::Lookup(_config->Products, productId);
    if (!product) return false;
    // Loot and chests do not depend on the time. Anything else is treated as a lottery, so callers
    // should ask only about products of these three types.
    if (product->ProductType() == ProductType::Loot || product->ProductType() == ProductType::Chest) return true;
    LotteryProductBucketManager buckets(product->As<LotteryProductDefinition>());
    buckets.PopulateBuckets(*_gameProgress->Config, purchaseTime);
    return buckets.CanBeDrawn();
}

ShopLogic::Entities ShopLogic::DeliverProduct(const ProductDefinition& product, IRandom& random, int64_t purchaseTime,
                                              std::span<const EntityIdWithAmount> entitiesSpent) {
    if (const auto* lottery = product.TryAs<LotteryProductDefinition>()) {
        return DeliverSummon(*lottery, random, purchaseTime, entitiesSpent);
    }
    if (const auto* chest = product.TryAs<ChestProductDefinition>()) {
        // The index starts at 0 and the count at 1, so a chest is never empty by this draw: three
        // weights give 1, 2 or 3 picks, the first weight standing for a single one.
        const int32_t count = GameProgress::GetWeightedRandomIndex(random, chest->Weights) + 1;
        Entities received = PickFrom(chest->Contents, chest->EntityWeights, count, random);
        DeliverPackage(product.Id, received, std::nullopt);
        return received;
    }
    // DeliverPackage is not used for loot, since it would donate the entities that ApplyLoot
    // returns; only its report of the sale and its event are repeated here.
    Entities received = ApplyLoot(product.As<LootProductDefinition>().LootConfig, random);
    OnProductSold(product.Id, std::nullopt);
    _gameProgress->RecordChange(ShopPackageReceivedEvent(product.Id, received));
    return received;
}

ShopLogic::Entities ShopLogic::DeliverSummon(const LotteryProductDefinition& lottery, IRandom& random,
                                             int64_t purchaseTime, std::span<const EntityIdWithAmount> entitiesSpent) {
    // Stays empty when the summon was paid for without a token. The id is tested before it is
    // read, since an entity spent may have none, and if several tokens match, the last one counts.
    std::string token;
    for (const EntityIdWithAmount& spent : entitiesSpent) {
        const bool isItem = spent.Type == EntityType::Item && spent.Id;
        if (isItem && GLH::ArrayContains(InventoryConfiguration::LotteryTokenIds, *spent.Id)) token = *spent.Id;
    }
    Entities received = SummonEntities(lottery, token, lottery.Amount, random, purchaseTime);
    CountTowardsBonusChest(lottery);
    return received;
}

// ---- afterwards ----

void ShopLogic::OnProductPurchased(const ProductDefinition& product) {
    _gameProgress->RecordChange(ProductPurchasedEvent(product));
    const bool counts = product.ProductType() == ProductType::Gold || product.ProductType() == ProductType::Offer;
    // A negative count means that no qualifying purchase has set it yet. The first gold product or
    // offer worth at least CheapProductMaxDollarValue does so, and later ones leave it alone while
    // it is 0 or more.
    if (counts && _firstSpenderSummons < 0 && product.DollarValue >= _config->CheapProductMaxDollarValue) {
        _firstSpenderSummons = _config->FirstSpenderSummons;
    }
}

void ShopLogic::OnProductSold(const std::string& newProductSold, const std::optional<std::string>& contentId) {
    // Each receiver is told of the sale whether or not it holds the product; only the player
    // progress offer is asked first.
    OnRotatingProductSold(newProductSold);
    OnOfferProductSold(newProductSold, contentId);
    DailyGoldState->OnProductSold(newProductSold);
    if (PlayerProgressOffer().ContainsProduct(newProductSold)) OnPlayerProgressOfferSold();
}

}  // namespace morvik
