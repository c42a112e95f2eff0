/*
 * Declares the shop's configuration as public data that is read from the model, followed by the
 * queries that other rules ask of it. Init() must run once after reading and before the queries,
 * since it checks the tables and fills what is derived from them. Products, offers and contents
 * are owned by the keyed tables, while the lookups return plain references and pointers into them.
 * Those stay good only while this object and its tables are left in place.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/shop/offers/rotation_configuration.h"
#include "rules/shop/paid/piggy_bank_configuration.h"

namespace morvik {

// Only pointers and references to these two are used here, so declaring them is enough and their
// headers need not be included.
class BattleConfiguration;
class LogicConfiguration;

// One element of VipBoostOfferRotation: the boost to offer and, if given, what it contains day by
// day.
class VipBoostOfferEntry {
public:
    std::string OfferId;                                     // of the boost product
    std::optional<std::vector<std::string>> CustomContents;  // one for each day of the boost

    MODEL(VipBoostOfferEntry)
};

// All that is for sale, when, and what things are worth in gems. Times are game time in seconds.
class ShopConfiguration {
public:
    static constexpr const char* VipPassMonthId = "com.zorvane.morvik.vippass1a";
    static constexpr const char* VipPassYearId = "com.zorvane.morvik.vippass2";
    // The start of an id, not a whole one. VipPackageOfferProductDefinition::IsBoost() takes
    // whatever begins with it for a boost, so the id of a pass must never do so.
    static constexpr const char* VipBoostPrefix = "com.zorvane.morvik.vipboost";
    // Also matched as a prefix, by DefaultLotteryToken(), so longer ids that begin with it are
    // paid with the same badge.
    static constexpr const char* AssassinChestId = "lottery_token_assassin_badges";

    // Held by pointers to the base class because each entry may be of another product class;
    // TryAs() and As() get back to the real one.
    IndexedDictionary<std::string, std::shared_ptr<ProductDefinition>> Products;
    // The lists of contents that others name by id, such as those of the piggy bank's bags.
    // GetCustomContents() looks them up here.
    IndexedDictionary<std::string, std::shared_ptr<OfferContentDefinition>> CustomOfferContents;
    IndexedDictionary<std::string, std::shared_ptr<OfferDefinition>> Offers;
    IndexedDictionary<std::string, std::shared_ptr<LootChestConfiguration>> LootChests;
    std::vector<ForcedOfferEntry> ForcedOffers;
    std::vector<ScheduledOfferEntry> ScheduledOffers;
    // How much food one gem stands for, so a higher number makes food cheaper. FoodToGold()
    // divides by it.
    int32_t FoodPerGold = 0;
    int32_t IronPerGold = 0;
    std::vector<RotationElement> MonthlyOfferRotation;
    std::vector<RotationElement> WeeklyOfferRotation;
    std::vector<RotationElement> Slot1Rotation;
    std::vector<RotationElement> Slot2Rotation;
    std::vector<RotationElement> Slot3Rotation;
    std::vector<DailyGoldRotationElement> DailyGoldRotation;
    PiggyBankConfiguration PiggyBank;
    WarBundleConfiguration WarBundle;
    std::vector<RotationElement> EmblemBundleRotation;
    // Init() prepares this and its battle item counterpart, after validation has passed.
    WeeklyRotationConfiguration EmblemBundleRotationConfig;
    std::vector<RotationElement> BattleItemBundleRotation;
    WeeklyRotationConfiguration BattleItemBundleRotationConfig;
    AvatarShopConfiguration AvatarShop;
    LotteryConfiguration Lottery;
    bool AvatarShopEnabled = false;
    std::vector<int32_t> HeroGoldValues;  // these three by rarity - 1
    std::vector<int32_t> WeaponGoldValues;
    std::vector<int32_t> CraftWeaponGoldValues;
    int32_t HeroCapIncreaseGoldValue = 0;
    int32_t WeaponCapIncreaseGoldValue = 0;
    int32_t TeamSlotGoldValue = 0;
    // The price of the first revival; the next two fields are what each further one adds and where
    // the sum stops. A maximum left at 0 would make every revival free.
    int32_t ReviveHeroesPrice = 0;
    int32_t ReviveHeroesPriceIncrement = 0;
    int32_t MaxReviveHeroesPrice = 0;
    int32_t FirstSpenderSummons = 0;
    int32_t FirstSpenderGuaranteedHeroRarity = 0;
    int32_t CheapProductMaxDollarValue = 0;
    int32_t ExpensiveProductMinDollarValue = 0;
    int32_t EventBundlePurchaseLimit = 0;
    int32_t VipAdvertVisibleAtXpLevel = 0;
    int32_t VipMembershipLimitSeconds = 0;
    // In seconds like its neighbours, although VipMembershipDisplayedLimitDays() turns it into
    // days.
    int32_t VipMembershipDisplayedLimitSeconds = 0;
    int32_t VipExpiringWarningDurationSeconds = 0;
    int32_t VipExpiredNotificationDurationSeconds = 0;
    int32_t VipGoldenDroneUnlockThreshold = 0;
    bool VipBoostEnabled = false;
    int32_t VipBoostAvailableAfterSeconds = 0;
    int32_t VipBoostOfferDurationSeconds = 0;
    int32_t VipBoostOfferCooldownSeconds = 0;
    std::vector<VipBoostOfferEntry> VipBoostOfferRotation;
    bool OddsDisplayEnabled = false;
    bool RaidShieldsSold = false;
    bool BattleItemBundlesEnabled = false;
    bool EmblemBundlesEnabled = false;
    // In thousandths: 250 is a quarter.
    int32_t RemoveItemGoldConversionDiscountPerMil = 0;
    bool ForcedOffersEnabled = false;
    bool DailyGoldEnabled = false;
    bool DisableDailyGoldAfterCurrentRotation = false;
    std::optional<std::string> ForcedOffersBuildNumber;
    int32_t ForcedOffersDurationSeconds = 0;
    // This and the delay below may be missing from the data and are then 0.
    int32_t RetriesWhenProductsAreMissing = 0;
    int32_t MissingProductsRetryDelaySeconds = 0;
    int32_t DiscountDetectorBattleItemsValueMultiplierPerMil = 0;
    // Whole days counted from here, modulo 7, give the weekday with Sunday as 0: a time 2 * 86400
    // seconds later is the start of a Tuesday.
    int64_t DayOfWeekReferenceServerTime = 0;  // the start of a Sunday
    int32_t ReturningUserTimeToTriggerSeconds = 0;
    bool FirstTimeGoldEnabled = false;

    // These pointers do not own anything: the lotteries belong to Products. Replacing a product
    // there after Init() would leave its pointer here dangling.
    IndexedDictionary<std::string, const LotteryProductDefinition*> EventLotteryProducts;  // by event; from Init()

    // Fails at the first fault: an unknown id, overlapping offers, a period or a divisor of 0, a table that could not
    // be drawn.
    void Init(const LogicConfiguration& config);
    void Validate();
    // Takes a span, so the contents of a product, an offer or a custom list can be checked without
    // copying them.
    void ValidateEntities(std::span<const EntityIdWithAmount> entities, const LogicConfiguration& config) const;

    // ---- by id; an unknown one fails ----

    const ProductDefinition& GetProduct(std::string_view productId) const;
    const OfferDefinition& GetOffer(std::string_view offerId) const;
    const std::vector<EntityIdWithAmount>& GetCustomContents(std::string_view contentId) const;

    // ---- worth ----

    int64_t FoodToGold(int64_t amount) const;  // rounded up
    // Rounded up as well, so a single unit of iron already costs a whole gem.
    int64_t IronToGold(int64_t amount) const;
    // Counts the revivals already made: 0 asks for the price of the first.
    int32_t ReviveHeroesGoldPrice(int32_t timesRevived) const;
    // Rounded down to whole days: 2592000 seconds are 30 days, and one second less shows as 29.
    int32_t VipMembershipDisplayedLimitDays() const { return VipMembershipDisplayedLimitSeconds / 86400; }

    // Food or iron as refill items, largest first, and what is left over as itself.
    std::vector<EntityIdWithAmount> GetBundlesEquivalentToResources(EntityType resourceType, int32_t amount) const;

    // Static, like the two below: they work from their arguments alone and need no prepared
    // configuration.
    static int32_t GetEntityAmountByType(std::span<const EntityIdWithAmount> entities, EntityType entityType);
    static int32_t GetEntityRarity(const EntityIdWithAmount& entity, const BattleConfiguration& battleConfig);

    // LotteryProductDefinition calls this without having a shop configuration at hand, which is
    // why it must stay static.
    static std::string GetBulkProductId(const std::string& singleProductId, BulkSize bulkSize);

    // ---- offers ----

    bool IsOfferForced(std::string_view offerId) const;
    // The time is passed in, so the same question can be asked about a moment other than the
    // present.
    bool IsOfferActive(std::string_view offerId, int64_t time) const;
    std::vector<const ScheduledOfferEntry*> GetActiveScheduledOffers(int64_t time) const;
    OfferType GetScheduledOfferType(const ScheduledOfferEntry& entry) const;
    std::vector<const OfferDefinition*> GetScheduledOffersOfType(OfferType type) const;
    std::vector<const PlayerProgressOfferDefinition*> GetStarterOffers() const;
    // Those that start between the two times; an end of 0 is none.
    std::vector<const ScheduledOfferEntry*> GetCalendarOffers(std::string_view minorEventId,
                                                              int64_t firstAllowedStartTime,
                                                              int64_t lastAllowedEndTime) const;
    bool OffersOfSameTypeOverlapping(std::span<const ScheduledOfferEntry> entries, std::string& error) const;

    // ---- the piggy bank ----

    const std::vector<EntityIdWithAmount>& GetPiggyBankBagPossibleContents(int32_t rarity, int32_t contentsIndex) const;
    const std::vector<EntityIdWithAmount>& GetPiggyBankBonusBagPossibleContents() const;
    const PiggyBankStashProductDefinition* GetPiggyBankProduct(int32_t stashSize) const;  // or none

private:
    // Takes a product that it may change and is not const, unlike the checks below, which can only
    // read the configuration.
    void ValidateProduct(ProductDefinition& product);
    void ValidateRotation(std::span<const RotationElement> elements) const;
    void ValidateRotations() const;
    void ValidateDailyGoldRotation() const;
    void ValidateVipBoosts() const;
    void ValidatePiggyBank() const;

    // Null until Init() has run, and not owned. GetBundlesEquivalentToResources() needs it to find
    // the refill items.
    const LogicConfiguration* _config = nullptr;

    // A field declared above is read from the data only if it is also in the MODEL_MEMBERS list of
    // this class, so adding one means changing both places.
    MODEL(ShopConfiguration)
};

}  // namespace morvik
