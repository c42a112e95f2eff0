/*
 * Reads the shop's tables, prepares them once and then answers lookups by id and conversions
 * between resources, refill items and gems. Init() stores the wider configuration, validates, and
 * only then readies the weekly rotations and the lottery. The queries change nothing afterwards
 * and hand out references and pointers into the tables. The conversion to refill items also needs
 * the stored configuration, so it works only after Init().
 */
#include "rules/shop/catalogue/shop_configuration.h"

#include <algorithm>

#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"

namespace morvik {

MODEL_MEMBERS(VipBoostOfferEntry) = {MEMBER(OfferId), MEMBER(CustomContents, Optional)};

// The keyed tables are indexed by each entry's "id" field. EventLotteryProducts and _config are
// not listed because they are set up after reading.
MODEL_MEMBERS(ShopConfiguration) = {
    MEMBER(Products, MappedBy("id")),
    MEMBER(CustomOfferContents, MappedBy("id")),
    MEMBER(Offers, MappedBy("id")),
    MEMBER(LootChests, MappedBy("id")),
    MEMBER(ForcedOffers),
    MEMBER(ScheduledOffers),
    MEMBER(FoodPerGold),
    MEMBER(IronPerGold),
    MEMBER(MonthlyOfferRotation),
    MEMBER(WeeklyOfferRotation),
    MEMBER(Slot1Rotation),
    MEMBER(Slot2Rotation),
    MEMBER(Slot3Rotation),
    MEMBER(DailyGoldRotation),
    MEMBER(PiggyBank),
    MEMBER(WarBundle),
    MEMBER(EmblemBundleRotation),
    MEMBER(EmblemBundleRotationConfig),
    MEMBER(BattleItemBundleRotation),
    MEMBER(BattleItemBundleRotationConfig),
    MEMBER(AvatarShop),
    MEMBER(Lottery),
    MEMBER(AvatarShopEnabled),
    MEMBER(HeroGoldValues),
    MEMBER(WeaponGoldValues),
    MEMBER(CraftWeaponGoldValues),
    MEMBER(HeroCapIncreaseGoldValue),
    MEMBER(WeaponCapIncreaseGoldValue),
    MEMBER(TeamSlotGoldValue),
    MEMBER(ReviveHeroesPrice),
    MEMBER(ReviveHeroesPriceIncrement),
    MEMBER(MaxReviveHeroesPrice),
    MEMBER(FirstSpenderSummons),
    MEMBER(FirstSpenderGuaranteedHeroRarity),
    MEMBER(CheapProductMaxDollarValue),
    MEMBER(ExpensiveProductMinDollarValue),
    MEMBER(EventBundlePurchaseLimit),
    MEMBER(VipAdvertVisibleAtXpLevel),
    MEMBER(VipMembershipLimitSeconds),
    MEMBER(VipMembershipDisplayedLimitSeconds),
    MEMBER(VipExpiringWarningDurationSeconds),
    MEMBER(VipExpiredNotificationDurationSeconds),
    MEMBER(VipGoldenDroneUnlockThreshold),
    MEMBER(VipBoostEnabled),
    MEMBER(VipBoostAvailableAfterSeconds),
    MEMBER(VipBoostOfferDurationSeconds),
    MEMBER(VipBoostOfferCooldownSeconds),
    MEMBER(VipBoostOfferRotation),
    MEMBER(OddsDisplayEnabled),
    MEMBER(RaidShieldsSold),
    MEMBER(BattleItemBundlesEnabled),
    MEMBER(EmblemBundlesEnabled),
    MEMBER(RemoveItemGoldConversionDiscountPerMil),
    MEMBER(ForcedOffersEnabled),
    MEMBER(DailyGoldEnabled),
    MEMBER(DisableDailyGoldAfterCurrentRotation),
    MEMBER(ForcedOffersBuildNumber, Optional),
    MEMBER(ForcedOffersDurationSeconds),
    MEMBER(RetriesWhenProductsAreMissing, Optional),
    MEMBER(MissingProductsRetryDelaySeconds, Optional),
    MEMBER(DiscountDetectorBattleItemsValueMultiplierPerMil),
    MEMBER(DayOfWeekReferenceServerTime),
    MEMBER(ReturningUserTimeToTriggerSeconds),
    MEMBER(FirstTimeGoldEnabled, Optional),
};

void ShopConfiguration::Init(const LogicConfiguration& config) {
    // Set first because Validate() takes no argument and can reach the wider configuration only
    // through this pointer. It is not owned, so config must outlive this object.
    _config = &config;
    Validate();
    // The loop goes over pointers so that Init() prepares the members themselves and not copies of
    // them.
    for (WeeklyRotationConfiguration* weekly : {&BattleItemBundleRotationConfig, &EmblemBundleRotationConfig}) {
        CheckEntry(*weekly, [&] { weekly->Init(); });
    }
    Lottery.Init(config);
}

// The product stays owned by Products; the reference is good for as long as the entry is there.
const ProductDefinition& ShopConfiguration::GetProduct(std::string_view productId) const {
    return *GLH::Resolve(productId, Products);
}

const OfferDefinition& ShopConfiguration::GetOffer(std::string_view offerId) const {
    return *GLH::Resolve(offerId, Offers);
}

const std::vector<EntityIdWithAmount>& ShopConfiguration::GetCustomContents(std::string_view contentId) const {
    return GLH::Resolve(contentId, CustomOfferContents)->Contents;
}

// Adding the rate less one makes the integer division round up: at 100 food per gem, 200 food
// costs 2 gems, 201 costs 3 and 0 costs nothing. DivOrZero covers a rate of 0, which a plain
// division could not take.
int64_t ShopConfiguration::FoodToGold(int64_t amount) const { return DivOrZero(amount + FoodPerGold - 1, FoodPerGold); }
int64_t ShopConfiguration::IronToGold(int64_t amount) const { return DivOrZero(amount + IronPerGold - 1, IronPerGold); }

// Rises by a fixed step for each earlier revival up to the maximum. With a price of 75, a step of
// 25 and a maximum of 150, the first costs 75, the fourth 150 and later ones stay at 150.
int32_t ShopConfiguration::ReviveHeroesGoldPrice(int32_t timesRevived) const {
    return std::min(MaxReviveHeroesPrice, ReviveHeroesPrice + timesRevived * ReviveHeroesPriceIncrement);
}

// Fills the amount greedily from the largest refill down. With refills of 1000 and 100, an amount
// of 2350 food becomes 2 of the first, 3 of the second and 50 plain food. An amount of 0 or less
// gives an empty list.
std::vector<EntityIdWithAmount> ShopConfiguration::GetBundlesEquivalentToResources(EntityType resourceType,
                                                                                   int32_t amount) const {
    GLH::Assert(resourceType == EntityType::Food || resourceType == EntityType::Iron);
    // Anything but food is taken as iron here, which holds only because of the assertion above.
    const RefillType kind = resourceType == EntityType::Food ? RefillType::Food : RefillType::Iron;
    std::vector<const RefillItemConfiguration*> refills;
    for (const ItemConfiguration* item : Present(_config).Inventory->GetItems(ItemType::Refill, 0, false)) {
        const auto* refill = item->As<RefillItemConfiguration>();
        if (refill->TypeOfRefill == kind) refills.push_back(refill);
    }
    // Descending order is what makes the greedy split use few items. Of two refills with the same
    // size only the first can be used, as the remainder is then smaller than that size; the stable
    // sort makes that the one the inventory lists first.
    std::stable_sort(refills.begin(), refills.end(),
                     [](auto* a, auto* b) { return a->RefillAmount > b->RefillAmount; });

    std::vector<EntityIdWithAmount> bundles;
    for (const RefillItemConfiguration* refill : refills) {
        const int32_t count = DivOrZero(amount, refill->RefillAmount);
        // Skipping here also keeps a refill amount of 0 away from the modulo below, where it would
        // be a division by zero.
        if (count < 1) continue;
        bundles.push_back({EntityType::Item, refill->Id, count});
        amount %= refill->RefillAmount;
    }
    // The rest is too small for any refill. It has no item id because the resource type says it
    // all.
    if (amount > 0) bundles.push_back({resourceType, std::nullopt, amount});
    return bundles;
}

// The suffix for ten carries no number: "lottery_hero" gives "lottery_hero_bulk" and
// "lottery_hero_30_bulk". These strings must match the ids in the product data.
std::string ShopConfiguration::GetBulkProductId(const std::string& singleProductId, BulkSize bulkSize) {
    switch (bulkSize) {
        case BulkSize::Bulk10: return singleProductId + "_bulk";
        case BulkSize::Bulk30: return singleProductId + "_30_bulk";
    }
    // Reached only by a value outside the enum, for instance one cast from a number.
    throw GameLogicException("Unknown bulk size " + NameOf(bulkSize));
}

// For rare and epic bags an index past the end of the list uses its last row. Any other rarity
// gets the common bag, for which contentsIndex is ignored.
const std::vector<EntityIdWithAmount>& ShopConfiguration::GetPiggyBankBagPossibleContents(int32_t rarity,
                                                                                          int32_t contentsIndex) const {
    switch (rarity) {
        case PiggyBankConfiguration::RareBag:
            return GetCustomContents(RowOrLast(PiggyBank.RareBagLootContentsIds, contentsIndex));
        case PiggyBankConfiguration::EpicBag:
            return GetCustomContents(RowOrLast(PiggyBank.EpicBagLootContentsIds, contentsIndex));
        default: return GetCustomContents(PiggyBank.CommonBagContentsId);
    }
}

const std::vector<EntityIdWithAmount>& ShopConfiguration::GetPiggyBankBonusBagPossibleContents() const {
    return GetCustomContents(PiggyBank.BonusBagLootContentsId);
}

// Goes through all products and returns the first stash of exactly this size. TryAs() gives null
// for products of other classes, so they are passed over.
const PiggyBankStashProductDefinition* ShopConfiguration::GetPiggyBankProduct(int32_t stashSize) const {
    for (const auto& product : Products.Values()) {
        const auto* stash = product->TryAs<PiggyBankStashProductDefinition>();
        if (stash && stash->StashSize == stashSize) return stash;
    }
    return nullptr;
}

}  // namespace morvik
