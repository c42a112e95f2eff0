/*
 * Ties each product class to its data fields, registers the classes so that a product can be read
 * as the class its type tag names, and answers what can be told from a product alone. Summon
 * tokens are found by matching the start of the product id against a fixed table, first for
 * special tokens that the player holds enough of, then for the default one.
 * AddProductDefinitions() has to run before products are read. The lottery getters choose between
 * a value of the product itself and one from the schedule or the id.
 */
#include "rules/shop/catalogue/product_definition.h"

#include <string_view>

#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/map/level_id.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_type.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"

namespace morvik {

// Both prices may be absent and then stay 0, which makes IsFree() true.
MODEL_MEMBERS(ProductDefinition) = {
    TYPE_TAG(ProductType),
    MEMBER(Id),
    MEMBER(GoldPrice, Optional),
    MEMBER(DollarValue, Optional),
    MEMBER(DisplayPercentageOverride, Optional),
    MEMBER(RealMoneyProductActive, Optional),
};
MODEL_MEMBERS(GoldProductDefinition) = {MEMBER(Gold), MEMBER(FirstTimeOverrideTarget, Optional)};
MODEL_MEMBERS(RefillProductDefinition) = {MEMBER(RefillKind), MEMBER(Halfway)};
MODEL_MEMBERS(BattleItemProductDefinition) = {};
MODEL_MEMBERS(CapIncreaseProductDefinition) = {MEMBER(Amount), MEMBER(PriceIncrease), MEMBER(PriceIncreaseStepCount)};
// Empty because the amount and price fields come from CapIncreaseProductDefinition, which the
// class names as its model base. The same goes for the weapon version.
MODEL_MEMBERS(HeroCapIncreaseProductDefinition) = {};
MODEL_MEMBERS(WeaponCapIncreaseProductDefinition) = {};
MODEL_MEMBERS(BundleProductDefinition) = {MEMBER(Contents)};
// EntityWeights is left out on purpose: it is worked out after reading, so the data does not carry
// it.
MODEL_MEMBERS(ChestProductDefinition) = {MEMBER(Weights), MEMBER(RarityWeights), MEMBER(Contents)};
// The underscored fields are private and are read here, but other code gets them through
// SingleProductId(), GetFeaturedHero() and GetFeaturedWeapon(), which add the fallbacks.
MODEL_MEMBERS(LotteryProductDefinition) = {
    MEMBER(Amount),
    MEMBER(HeroProbabilityPerMil),
    MEMBER(HeroRarityWeights, Optional),
    MEMBER(AssociatedHeroRarityWeights, Optional),
    MEMBER(FeaturedHeroRarityWeights, Optional),
    MEMBER(AssociatedCostumeRarityWeights, Optional),
    MEMBER(WeaponRarityWeights, Optional),
    MEMBER(AssociatedWeaponRarityWeights, Optional),
    MEMBER(FeaturedWeaponRarityWeights, Optional),
    MEMBER(Element),
    MEMBER(_featuredHero, Optional),
    MEMBER(_featuredWeapon, Optional),
    MEMBER(AssociatedOrigin, Optional),
    MEMBER(AssociatedEvent, Optional),
    MEMBER(AssociatedSeason, Optional),
    MEMBER(_singleProductId, Optional),
    MEMBER(BonusChest, Optional),
    MEMBER(BonusChestRequirement, Optional),
    MEMBER(BonusChestLimit, Optional),
    MEMBER(BonusChestEnabled, Optional),
    MEMBER(DoBonusRoll, Optional),
};
MODEL_MEMBERS(OfferProductDefinition) = {
    MEMBER(Contents),
    MEMBER(AllianceGiftCustomContentId, Optional),
    MEMBER(UserSelectableContentId, Optional),
};
MODEL_MEMBERS(VipPackageOfferProductDefinition) = {
    MEMBER(InstantContents),          MEMBER(RecurringContents), MEMBER(RecurringHeroEmblemsAmount, Optional),
    MEMBER(RecurringContentsTimeout), MEMBER(Duration),          MEMBER(ExtraSummonTokens),
};
MODEL_MEMBERS(PvpShieldProductDefinition) = {MEMBER(Duration), MEMBER(MaxTrophiesRestriction, Optional)};
MODEL_MEMBERS(AvatarProductDefinition) = {};
MODEL_MEMBERS(AvatarPinProductDefinition) = {};
MODEL_MEMBERS(AvatarBackgroundProductDefinition) = {};
MODEL_MEMBERS(TeamSlotProductDefinition) = {MEMBER(PriceIncrementPerPurchase), MEMBER(PurchaseLimit)};
MODEL_MEMBERS(PiggyBankStashProductDefinition) = {MEMBER(StashSize)};
MODEL_MEMBERS(LootProductDefinition) = {MEMBER(LootConfig)};
MODEL_MEMBERS(SeasonPassProductDefinition) = {MEMBER(InstantContents)};

// A new product class must be added here as well as to the enum and the member lists.
// CapIncreaseProductDefinition is missing because it is abstract: it has no ProductType() of its
// own, and only its hero and weapon versions are ever created.
void AddProductDefinitions() {
    ModelFamilyOf<ProductDefinition>()
        .Add<GoldProductDefinition>()
        .Add<RefillProductDefinition>()
        .Add<BattleItemProductDefinition>()
        .Add<HeroCapIncreaseProductDefinition>()
        .Add<WeaponCapIncreaseProductDefinition>()
        .Add<BundleProductDefinition>()
        .Add<ChestProductDefinition>()
        .Add<LotteryProductDefinition>()
        .Add<OfferProductDefinition>()
        .Add<VipPackageOfferProductDefinition>()
        .Add<PvpShieldProductDefinition>()
        .Add<AvatarProductDefinition>()
        .Add<AvatarPinProductDefinition>()
        .Add<AvatarBackgroundProductDefinition>()
        .Add<TeamSlotProductDefinition>()
        .Add<PiggyBankStashProductDefinition>()
        .Add<LootProductDefinition>()
        .Add<SeasonPassProductDefinition>();
}

namespace {

// Rows that give no special tokens leave both entries null, so a reader has to test them before
// use.
struct TokenOfSummon {
    std::string_view ProductIdPrefix;
    const char* Token;
    std::array<const char*, 2> SpecialTokens = {};  // the better one first
};

// The first that fits counts.
constexpr TokenOfSummon TokensOfSummons[] = {
    {"lottery_hero",
     InventoryConfiguration::LotteryEliteHeroItemId,
     {InventoryConfiguration::LotterySpecialLegendaryHeroItemId, InventoryConfiguration::LotterySpecialEpicHeroItemId}},
    {"lottery_weapon",
     InventoryConfiguration::LotteryEliteWeaponItemId,
     {InventoryConfiguration::LotterySpecialLegendaryWeaponItemId,
      InventoryConfiguration::LotterySpecialEpicWeaponItemId}},
    {"lottery_common", InventoryConfiguration::LotteryCommonItemId},
    {"lottery_token_zombies", InventoryConfiguration::LotteryZombiesItemId},
    {"lottery_featured_event", InventoryConfiguration::LotteryEventBadgeItemId},
    {"lottery_featured_mercenary", InventoryConfiguration::LotteryMercenaryBadgeItemId},
    {"lottery_featured_weapon_masterwork", InventoryConfiguration::LotteryMasterworkBadgeItemId},
    {"lottery_featured_allops", InventoryConfiguration::LotteryAllianceOpsBadgeItemId},
    {"lottery_featured_zombie", InventoryConfiguration::LotteryZombiesBadgeItemId},
    {"lottery_season_2", InventoryConfiguration::LotterySeason2BadgeItemId},
    {"lottery_legends", InventoryConfiguration::LotteryLegendsBadgeItemId},
    {"lottery_featured_monsterisland", InventoryConfiguration::LotteryMonsterIslandBadgeItemId},
    {"lottery_featured_musicevent", InventoryConfiguration::LotteryMusicBadgeItemId},
    {"lottery_costume", InventoryConfiguration::LotteryCostumeKeyItemId},
};

// No prefix in the table is the start of another, so at most one row fits today. A new row whose
// prefix extends an existing one must stand before it, or the shorter one would win. Bulk ids
// begin with the id of the single summon, so "lottery_hero_bulk" finds the "lottery_hero" row too.
// The result points into the static table and is null when nothing fits.
const TokenOfSummon* FindTokenOfSummon(const std::string& productId) {
    for (const TokenOfSummon& row : TokensOfSummons) {
        if (productId.starts_with(row.ProductIdPrefix)) return &row;
    }
    return nullptr;
}

}  // namespace

std::string ProductDefinition::DefaultLotteryToken() const {
    // Tested before the table and without looking at the type, so a product whose id starts this
    // way gets the badge even when it is not a lottery.
    if (Id.starts_with(ShopConfiguration::AssassinChestId)) return InventoryConfiguration::LotteryAssassinBadgeItemId;
    const TokenOfSummon* row = FindTokenOfSummon(Id);
    // The type test keeps other kinds of product, such as a chest with a matching id, from being
    // payable with a summon token.
    return row && ProductType() == ProductType::Lottery ? row->Token : "";
}

// Picks the first special token of which the player has enough for this summon. If 10 are needed
// and the player has 4 legendary and 12 epic ones, the epic token is chosen. The amounts of two
// kinds are never added up. The default token is returned without checking that the player has
// any, so the caller still has to test whether it can be paid.
std::string ProductDefinition::GetLotteryToken(const ItemsInventory& inventory, const ShopLogic& shop) const {
    // When the shop keeps special tokens the row is null, which skips the search and leads
    // straight to the default.
    if (const TokenOfSummon* row = shop.KeepsSpecialTokens() ? nullptr : FindTokenOfSummon(Id)) {
        for (const char* token : row->SpecialTokens) {
            if (token && inventory.GetItemAmount(token) >= shop.GetTokensRequiredForSummon(*this)) return token;
        }
    }
    return DefaultLotteryToken();
}

// As() relies on this never returning: it dereferences its pointer right after the call.
void ProductDefinition::FailUnhandled() const {
    throw GameLogicException("Unhandled product " + Id + " with type " + NameOf(ProductType()));
}

// The first positive weight gives the smallest number of entries that can be drawn. Weights of 0,
// 0, 5, 3 give 3, since index 2 stands for 3 entries. The answer is 0 when the list is empty or
// has no positive weight.
int32_t ChestProductDefinition::GetLowestDrawCount() const {
    for (int32_t i = 0; i < std::ssize(Weights); i++) {
        if (At(Weights, i) > 0) return i + 1;
    }
    return 0;
}

// An empty stored id counts as absent, so the product then stands for itself. The reference points
// into this product and must not outlive it.
const std::string& LotteryProductDefinition::SingleProductId() const {
    return IsNullOrEmpty(_singleProductId) ? Id : *_singleProductId;
}

// Starts from Id, not from SingleProductId(), so it is meant for the single summon. It only builds
// the name and does not check that such a product exists.
std::string LotteryProductDefinition::Bulk10ProductId() const {
    return ShopConfiguration::GetBulkProductId(Id, BulkSize::Bulk10);
}

// A null schedule means the product's own hero. When the schedule names this exact id its value
// wins even if it is empty; there is no second fallback to _featuredHero. The reference belongs to
// either the schedule or the product, so both must outlive its use.
const std::optional<std::string>& LotteryProductDefinition::GetFeaturedHero(
    const ScheduledLotteryEntry* activeSchedule) const {
    return activeSchedule && activeSchedule->ProductId == Id ? activeSchedule->FeaturedHero : _featuredHero;
}

const std::optional<std::string>& LotteryProductDefinition::GetFeaturedWeapon(
    const ScheduledLotteryEntry* activeSchedule) const {
    return activeSchedule && activeSchedule->ProductId == Id ? activeSchedule->FeaturedWeapon : _featuredWeapon;
}

// A prefix test, so several boost products can share it.
bool VipPackageOfferProductDefinition::IsBoost() const { return Id.starts_with(ShopConfiguration::VipBoostPrefix); }

}  // namespace morvik
