#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

class ItemsInventory;
class ScheduledLotteryEntry;
class ShopLogic;
enum class ElementType : int32_t;
enum class MapSeasons : int32_t;
enum class RefillType : int32_t;

MORVIK_ENUM(ProductType, Gold, Refill, BattleItem, HeroCapIncrease, WeaponCapIncrease, Bundle, Chest, Lottery, Offer,
            VipPackageOffer, PvpShield, Avatar, AvatarPin, AvatarBackground, TeamSlot, PiggyBankStash, Loot, SeasonPass)
MORVIK_ENUM(VipDroneColor, Undefined, Purple, Golden, Silver)
MORVIK_ENUM(BulkSize, Bulk10 = 10, Bulk30 = 30)

// Something that the shop sells, for gems, for summon tokens or for real money. ShopLogic knows its price and whether
// it can be bought now.
class ProductDefinition {
public:
    virtual ~ProductDefinition() = default;

    std::string Id;
    int32_t GoldPrice = 0;
    int32_t DollarValue = 0;                // whole dollars
    int32_t DisplayPercentageOverride = 0;  // the discount to show in place of the computed one
    bool RealMoneyProductActive = false;

    virtual morvik::ProductType ProductType() const = 0;

    bool IsRealMoneyProduct() const { return DollarValue > 0; }
    bool Active() const { return DollarValue < 1 || RealMoneyProductActive; }
    bool IsFree() const { return DollarValue == 0 && GoldPrice == 0; }

    // The item that pays for it, "" when there is none. GetLotteryToken prefers the special tokens that the player has.
    std::string DefaultLotteryToken() const;
    std::string GetLotteryToken(const ItemsInventory& inventory, const ShopLogic& shop) const;

    // The product as its own class. TryAs answers none for another class, As fails.
    template <class Product>
    const Product* TryAs() const {
        return dynamic_cast<const Product*>(this);
    }
    template <class Product>
    const Product& As() const {
        const Product* product = TryAs<Product>();
        if (!product) FailUnhandled();
        return *product;
    }
    [[noreturn]] void FailUnhandled() const;

    POLYMORPHIC_MODEL(ProductDefinition)
};

template <ProductType TheType, class Base = ProductDefinition>
class ProductOf : public Base {
public:
    morvik::ProductType ProductType() const final { return TheType; }
};

class GoldProductDefinition : public ProductOf<ProductType::Gold> {
public:
    int32_t Gold = 0;
    std::optional<std::string> FirstTimeOverrideTarget;  // the product that it stands in for until it was bought once

    bool IsFirstTimeOverride() const { return FirstTimeOverrideTarget && !FirstTimeOverrideTarget->empty(); }

    POLYMORPHIC_MODEL(GoldProductDefinition, ProductDefinition)
};

class RefillProductDefinition : public ProductOf<ProductType::Refill> {
public:
    RefillType RefillKind{};
    bool Halfway = false;

    POLYMORPHIC_MODEL(RefillProductDefinition, ProductDefinition)
};

// The id is that of the item.
class BattleItemProductDefinition : public ProductOf<ProductType::BattleItem> {
    POLYMORPHIC_MODEL(BattleItemProductDefinition, ProductDefinition)
};

class CapIncreaseProductDefinition : public ProductDefinition {
public:
    int32_t Amount = 0;
    int32_t PriceIncrease = 0;           // for each step
    int32_t PriceIncreaseStepCount = 0;  // purchases to a step

    POLYMORPHIC_MODEL(CapIncreaseProductDefinition, ProductDefinition)
};

class HeroCapIncreaseProductDefinition : public ProductOf<ProductType::HeroCapIncrease, CapIncreaseProductDefinition> {
    POLYMORPHIC_MODEL(HeroCapIncreaseProductDefinition, CapIncreaseProductDefinition)
};

class WeaponCapIncreaseProductDefinition
    : public ProductOf<ProductType::WeaponCapIncrease, CapIncreaseProductDefinition> {
    POLYMORPHIC_MODEL(WeaponCapIncreaseProductDefinition, CapIncreaseProductDefinition)
};

class BundleProductDefinition : public ProductOf<ProductType::Bundle> {
public:
    std::vector<EntityIdWithAmount> Contents;

    POLYMORPHIC_MODEL(BundleProductDefinition, ProductDefinition)
};

// Gives some of its contents, each entry at most once.
class ChestProductDefinition : public ProductOf<ProductType::Chest> {
public:
    std::vector<int32_t> Weights;        // index i: i + 1 entries
    std::vector<int32_t> RarityWeights;  // of an entry, by its rarity - 1
    std::vector<EntityIdWithAmount> Contents;

    std::vector<int32_t> EntityWeights;  // one for each entry; worked out by the shop's Init()

    int32_t GetLowestDrawCount() const;

    POLYMORPHIC_MODEL(ChestProductDefinition, ProductDefinition)
};

// A summon. Each list of weights has the rarities 1 to 5; an absent one counts as all 0.
class LotteryProductDefinition : public ProductOf<ProductType::Lottery> {
public:
    using OptionalWeights = std::optional<std::vector<int32_t>>;

    static constexpr int32_t BasicHeroRarityWeightsCount = 5;

    int32_t Amount = 0;  // summons for each purchase
    int32_t HeroProbabilityPerMil = 0;
    OptionalWeights HeroRarityWeights;
    OptionalWeights AssociatedHeroRarityWeights;
    OptionalWeights FeaturedHeroRarityWeights;
    OptionalWeights AssociatedCostumeRarityWeights;
    OptionalWeights WeaponRarityWeights;
    OptionalWeights AssociatedWeaponRarityWeights;
    OptionalWeights FeaturedWeaponRarityWeights;
    ElementType Element{};  // of the heroes that are not featured
    std::optional<std::string> AssociatedOrigin;
    std::optional<std::string> AssociatedEvent;
    MapSeasons AssociatedSeason{};
    std::optional<std::string> BonusChest;
    int32_t BonusChestRequirement = 0;  // summons for each chest
    int32_t BonusChestLimit = 0;        // chests in each period
    bool BonusChestEnabled = false;
    bool DoBonusRoll = false;

    // The id by which schedules name it: that of the single summon for a bulk.
    const std::string& SingleProductId() const;
    std::string Bulk10ProductId() const;

    bool GivesHeroes() const { return HeroProbabilityPerMil > 0; }
    bool GivesWeapons() const { return HeroProbabilityPerMil < 1000; }
    bool HasHeroOfTheMonthBonusRolls() const { return DoBonusRoll && !GivesWeapons(); }
    bool HasWeaponOfTheMonthBonusRolls() const { return DoBonusRoll && !GivesHeroes(); }

    // The period's when it runs this very product, else the product's own.
    const std::optional<std::string>& GetFeaturedHero(const ScheduledLotteryEntry* activeSchedule) const;
    const std::optional<std::string>& GetFeaturedWeapon(const ScheduledLotteryEntry* activeSchedule) const;

private:
    std::optional<std::string> _featuredHero;
    std::optional<std::string> _featuredWeapon;
    std::optional<std::string> _singleProductId;

    POLYMORPHIC_MODEL(LotteryProductDefinition, ProductDefinition)
};

class OfferProductDefinition : public ProductOf<ProductType::Offer> {
public:
    std::vector<EntityIdWithAmount> Contents;
    std::optional<std::string> AllianceGiftCustomContentId;
    std::optional<std::string> UserSelectableContentId;  // custom contents of which the buyer picks one entry

    POLYMORPHIC_MODEL(OfferProductDefinition, ProductDefinition)
};

class VipPackageOfferProductDefinition : public ProductOf<ProductType::VipPackageOffer> {
public:
    std::vector<EntityIdWithAmount> InstantContents;
    std::vector<EntityIdWithAmount> RecurringContents;
    int32_t RecurringHeroEmblemsAmount = 0;
    int32_t RecurringContentsTimeout = 0;  // seconds from one reward to the next
    int32_t Duration = 0;
    int32_t ExtraSummonTokens = 0;  // more summons in the free daily one

    bool IsBoost() const;  // else it is a pass

    POLYMORPHIC_MODEL(VipPackageOfferProductDefinition, ProductDefinition)
};

class PvpShieldProductDefinition : public ProductOf<ProductType::PvpShield> {
public:
    int32_t Duration = 0;
    int32_t MaxTrophiesRestriction = 0;

    POLYMORPHIC_MODEL(PvpShieldProductDefinition, ProductDefinition)
};

// The ids of these three are those of the avatar, the pin and the background.
class AvatarProductDefinition : public ProductOf<ProductType::Avatar> {
    POLYMORPHIC_MODEL(AvatarProductDefinition, ProductDefinition)
};

class AvatarPinProductDefinition : public ProductOf<ProductType::AvatarPin> {
    POLYMORPHIC_MODEL(AvatarPinProductDefinition, ProductDefinition)
};

class AvatarBackgroundProductDefinition : public ProductOf<ProductType::AvatarBackground> {
    POLYMORPHIC_MODEL(AvatarBackgroundProductDefinition, ProductDefinition)
};

class TeamSlotProductDefinition : public ProductOf<ProductType::TeamSlot> {
public:
    int32_t PriceIncrementPerPurchase = 0;
    int32_t PurchaseLimit = 0;

    POLYMORPHIC_MODEL(TeamSlotProductDefinition, ProductDefinition)
};

class PiggyBankStashProductDefinition : public ProductOf<ProductType::PiggyBankStash> {
public:
    int32_t StashSize = 0;

    POLYMORPHIC_MODEL(PiggyBankStashProductDefinition, ProductDefinition)
};

class LootProductDefinition : public ProductOf<ProductType::Loot> {
public:
    LootConfiguration LootConfig;

    POLYMORPHIC_MODEL(LootProductDefinition, ProductDefinition)
};

class SeasonPassProductDefinition : public ProductOf<ProductType::SeasonPass> {
public:
    std::vector<EntityIdWithAmount> InstantContents;

    POLYMORPHIC_MODEL(SeasonPassProductDefinition, ProductDefinition)
};

void AddProductDefinitions();  // makes the classes known under their tags

}  // namespace morvik
