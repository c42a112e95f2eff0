/*
 * Keeps the shop part of a player's progress and declares the rules that read and change it. The
 * const methods answer questions about prices, limits, timers and offers, while the others carry
 * out what an operation asks for: the handlers in shop_operations.cpp pass each shop operation to
 * a method here or to the piggy bank state it owns. A purchase that needs chance takes two passes,
 * one that pays and one with the seed that delivers, so what the first has spent travels in the
 * operation to the second. Summons, offers and rotating products each keep their state in objects
 * owned by the one class.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/owned.h"
#include "rules/common/entity.h"
#include "rules/shop/paid/purchase_payload.h"
#include "rules/state/game_timer.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"

namespace morvik {

// Declarations are enough here, because the header uses these types only by reference, by pointer,
// as template arguments or in the signature of a method. A source file that looks inside one of
// them has to include its definition.
class AddPendingPurchasePayloadOperation;
class BuyResourceOperation;
class CapIncreaseProductDefinition;
class CollectBonusLotteryChestRewardsOperation;
class CollectVipPackageRewardsOperation;
class DailyGoldState;
class EventBundleProductState;
class GameProgress;
class GoldProductDefinition;
class IProductRotationState;
class IRandom;
class LegendsLotteryState;
class LevelProgressOfferDefinition;
class LogicConfiguration;
class LootConfiguration;
class LotteryBucketEntry;
class LotteryProductBucketManager;
class LotteryProductDefinition;
class OfferGroupState;
class OfferProductDefinition;
class OfferState;
class PiggyBankStashProductDefinition;
class PiggyBankState;
class PlayFreeLotteryOperation;
class PlayerProgressOfferDefinition;
class ProductDefinition;
class ProductRotationState;
class PurchaseProductOperation;
class PurchaseProductWithRandomOperation;
class PvpShieldState;
class RefillProductDefinition;
class ScheduledLotteryState;
class SeasonPassProductDefinition;
class ShopConfiguration;
class StartOfferOperation;
class StartScheduledLotteryOperation;
class SummonChestDefinition;
class ViewVideoAdOperation;
class VipPackageOfferProductDefinition;
class VipPackageState;
class WarBundleState;
class WeeklyProductRotationState;
struct HeroSource;
struct WeaponSource;
// The fixed underlying type makes these enums complete without their values, so that they can be
// passed by value below. It must stay the same as in the definition, or the two declarations
// conflict.
enum class OfferType : int32_t;
enum class ProductRotationSlot : int32_t;
enum class ScheduledLotteryType : int32_t;

class TransactionInfo {
public:
    std::string TransactionId;
    std::string ProductId;
    // Stays 0 in a record that nobody has filled, so 0 is no real moment.
    int64_t Time = 0;

    MODEL(TransactionInfo)
};

// The player's shop: what is on sale for him and what he has bought. It is also the one way by which any reward of the
// game reaches him, DonateEntities().
//
// Screens use the const side. A product or an offer that the configuration lacks fails every method that takes its id.
// The number and the order of all draws are part of the rules.
class ShopLogic {
public:
    using Entities = std::vector<EntityIdWithAmount>;

    static constexpr const char* DailySummonTutorialHero = "mi6_agent";
    static constexpr const char* DailySummonTutorialWeapon = "smg_hk5_worn";
    static constexpr const char* EpicHeroSummonTutorialHero = "futuristic_agent";
    static constexpr const char* EpicWeaponSummonTutorialWeapon = "assault_rifle_ak";
    static constexpr const char* SeasonPassProductId = "com.zorvane.morvik.season_pass";
    static constexpr const char* SeasonBundleProductId = "com.zorvane.morvik.season_bundle";
    static constexpr const char* SeasonBundleUpgradeProductId = "com.zorvane.morvik.season_bundle_upgrade";

    // The one method here that is handed the player's progress. The pointers to the progress and
    // the configuration start as null, so this comes before any call that needs them.
    void Init(GameProgress& gameProgress, bool firstTime);
    void CatchUp();

    // The member bears the name of its class, hence the morvik:: in the type: within this class
    // the bare name means the member. The same holds for the other members and accessors named
    // after a type.
    Owned<morvik::VipPackageState> VipPackageState;
    Owned<morvik::DailyGoldState> DailyGoldState;
    Owned<morvik::PiggyBankState> PiggyBankState;
    // Each rotation has a state of its own, and they are not all of one class. Code that only
    // knows a slot goes through GetRotationState(), which answers the common interface
    // IProductRotationState.
    Owned<ProductRotationState> MonthlyOfferRotationState;
    Owned<ProductRotationState> WeeklyOfferRotationState;
    Owned<ProductRotationState> Slot1RotationState;
    Owned<ProductRotationState> Slot2RotationState;
    Owned<ProductRotationState> Slot3RotationState;
    Owned<ProductRotationState> LotteryFeaturedRotationState;
    Owned<EventBundleProductState> EventBundleState;
    Owned<EventBundleProductState> SecondEventBundleState;
    Owned<morvik::WarBundleState> WarBundleState;
    Owned<WeeklyProductRotationState> BattleItemBundleState;
    Owned<WeeklyProductRotationState> EmblemBundlesRotationState;
    OrderedSet<std::string> Transactions;  // of the app store, each applied once
    int32_t EstimatedDollarsSpent = 0;
    bool FacebookRewardReceived = false;
    // A count of purchases and not the cap itself. After a refund the two may differ, so do not
    // work out the current cap from this number.
    int32_t HeroRosterCapPurchasesCount = 0;
    int32_t WeaponRosterCapPurchasesCount = 0;
    int32_t PurchasedTeamSlotsCount = 0;

    // ---- rewards (rewards/) ----

    void DonateEntities(const Entities& entities, const HeroSource* heroSource = nullptr,
                        const WeaponSource* weaponSource = nullptr, bool fullyUpgradedHeroes = false,
                        bool viralityReward = false, const std::optional<std::string>& transactionId = std::nullopt);

    // Each answers what it has granted. Tiers count from 1.
    Entities ApplyTitanReward(int32_t rewardTier, const std::string& titan, int32_t seed, bool isReducedLoot,
                              bool& extraLootRewarded);
    Entities ApplyExtraTitanLootIfNeeded(int32_t rewardTier, const std::string& titan, IRandom& random,
                                         bool& extraLootRewarded);
    // Being static, it has no player to grant anything to and gets the configuration as an
    // argument. The flag is an output, so the caller has to supply a variable for it.
    static Entities GetExtraTitanLoot(int32_t rewardTier, const std::string& titan, IRandom& random,
                                      const LogicConfiguration& logicConfiguration, bool& extraLootRewarded);
    // Takes a seed where its neighbours take a generator, so its draws do not depend on what was
    // drawn before. The methods with an IRandom go on in the caller's stream, where one draw more
    // or less shifts every later result.
    Entities ApplyAllianceWarReward(int32_t rewardTier, int32_t seed);
    Entities ApplyWantedMissionReward(int32_t rewardTier, IRandom& random);
    Entities ApplyRaidsWantedMissionRewards(IRandom& random);
    Entities ApplyVideoAdsReward(IRandom& random);
    void ApplyFacebookReward();

    // ---- loot (loot/loot_draws.cpp): Apply grants, Draw and Pick do not ----

    Entities ApplyLoot(const LootConfiguration& lootConfig, IRandom& random);
    // The granting counterpart of DrawSummonChestLoot(). Calling both for one chest would draw
    // twice from the stream, and the contents shown could differ from those granted.
    Entities ApplyBonusChestLoot(const SummonChestDefinition& chestDefinition, IRandom& random);
    // Appends to the result, without the share of food and iron.
    static void DrawLootItems(IRandom& random, const LogicConfiguration& config, const LootConfiguration& lootConfig,
                              Entities& result);
    // Changes nothing of the player, but it does advance the generator. Even a mere look at the
    // contents therefore needs a generator whose position no later draw relies on.
    static Entities DrawSummonChestLoot(const SummonChestDefinition& chest, IRandom& random,
                                        const LogicConfiguration& config);
    // Distinct entries; all of them, without a draw, when there are no more than that.
    static Entities PickFrom(Entities items, int32_t count, IRandom& random);
    // The lists are taken by value, so the picking can use them up without touching the caller's.
    // By the rule above, a count of 3 with 2 entries gives both back and leaves the generator
    // where it was. With 5 entries, 3 different ones come back and the generator moves on.
    static Entities PickFrom(Entities items, std::vector<int32_t> weights, int32_t count, IRandom& random);

    // ---- prices and checks (prices.cpp) ----

    int32_t GetGoldPrice(std::string_view productId) const;
    // For a caller that already holds the definition: there is no id to look up here, so the
    // failure for an unknown id cannot arise.
    int32_t GetGoldPrice(const ProductDefinition& product) const;
    int32_t GetRefillAmount(const RefillProductDefinition& refill) const;
    int32_t GetRefillCurrentAmount(const RefillProductDefinition& refill) const;
    // Only a check: it takes no payment and reserves nothing, so its answer holds until the state
    // next changes. It is also valid just for the two flags given, and a purchase made with others
    // needs a new check.
    OperationResult CanPurchaseProduct(std::string_view productId, bool useTokensIfAvailable, bool viewedAd) const;
    OperationResult CanPurchaseProduct(const ProductDefinition& product, bool useTokensIfAvailable,
                                       bool viewedAd) const;
    OperationResult CanApplyTransaction(std::string_view transactionId, std::string_view productId) const;
    OperationResult CanBuyResource(ResourceType resourceType, int32_t amount) const;
    bool IsProductAvailable(const ProductDefinition& product) const;
    bool SoldOut(const std::string& productId) const;
    bool IsProductAlreadyOwned(const ProductDefinition& product) const;
    bool HasFirstTimeGoldBought(const std::string& productId) const;
    bool FirstTimeGoldEnabled() const;
    const PvpShieldState& PvpShield() const;

    // ---- purchases (purchases.cpp) ----

    void BuyResource(const BuyResourceOperation& operation);
    // The operation is not const because it also carries the outcome back: TrackRevenue,
    // EntitiesReceived and Payload are fields to be filled, not input.
    void PurchaseProductDeterministic(PurchaseProductOperation& operation);
    // Runs once without and once with the seed. What the first pass paid is kept in EntitiesSpent,
    // from which the second learns what the purchase has cost. Charging again in the second pass
    // would make the player pay twice.
    OperationResult PurchaseProductWithRandom(PurchaseProductWithRandomOperation& operation);
    void DeductCost(const std::string& productId, const std::optional<std::string>& transactionId,
                    bool useTokensIfAvailable);
    // The payload is an output: the delivery of an offer leaves there the one it has used, so that
    // the operation can hold it for the screen.
    void DeliverProduct(const std::optional<std::string>& transactionId, const ProductDefinition& product,
                        std::optional<PurchasePayload>& payload);
    // The delivery for products that need chance. It gets the time of the purchase because that
    // decides which heroes are in a summon; the current time could give another set when the
    // second pass runs later.
    Entities DeliverProduct(const ProductDefinition& product, IRandom& random, int64_t purchaseTime,
                            std::span<const EntityIdWithAmount> entitiesSpent);
    void DeliverHeroCapIncrease(const CapIncreaseProductDefinition& product);
    void DeliverWeaponCapIncrease(const CapIncreaseProductDefinition& product);
    void RemoveHeroCapIncrease(int32_t amount);  // a refund: the next one does not get cheaper
    void RemoveWeaponCapIncrease(int32_t amount);

    // ---- summons (loot/summons.cpp) ----

    const IGameTimer& FreeDailySummonTimer() const { return _freeDailySummonTimer; }
    // The timer is the only record of the wait. The summon is ready exactly when it does not tick,
    // so there is no second flag that could disagree with it.
    bool CanPlayDailyFreeSummon() const { return !_freeDailySummonTimer.Ticking(); }
    // Runs on a timer of its own, so the free daily summon and the one for an ad do not hold each
    // other up.
    bool CanPlayFreeAdSummon() const { return !_freeSummonAdTimer.Ticking(); }
    int32_t ExtraFreeDailySummons() const;
    bool IsFreeTutorialSummon(std::string_view productId) const;
    bool CanBuyWithTokens(std::string_view productId) const;
    bool CanBuyWithTokens(const ProductDefinition& product) const;
    int32_t GetTokensRequiredForSummon(const ProductDefinition& product) const;
    int32_t AmountOfFreeSummonsWithToken(const std::string& tokenId) const;
    // Static, hence decided by the token alone: nothing the player owns or has drawn before can
    // change the answer.
    static int32_t GetGuaranteedSummonRarity(std::string_view lotteryTokenId);
    bool KeepsSpecialTokens() const;  // while they guarantee nothing

    OperationResult PlayFreeLottery(PlayFreeLotteryOperation& operation);
    // Its operation belongs to the video ads and is not among those that AddShopOperations()
    // registers.
    OperationResult PlayAdSummon(ViewVideoAdOperation& operation);
    // Draws, grants and tells the missions. The token is "" when none was spent.
    Entities SummonEntities(const LotteryProductDefinition& lottery, const std::string& spentLotteryTokenId,
                            int32_t summonAmount, IRandom& random, int64_t purchaseTime);
    // The server's choice for a new player: his first real purchase will guarantee a good hero.
    void AwaitFirstSpend() { _firstSpenderSummons = -1; }

    // ---- scheduled summons (loot/scheduled_lottery_state.cpp) ----

    const morvik::ScheduledLotteryState& LotteryStateOfType(ScheduledLotteryType type) const;
    // The accessors dereference without a test, so the state objects must exist before the first
    // call, even when no summon of the kind is running.
    const morvik::ScheduledLotteryState& ScheduledLotteryState() const { return *_scheduledLotteryState; }
    const morvik::ScheduledLotteryState& Season2LotteryState() const { return *_season2LotteryState; }
    const morvik::LegendsLotteryState& LegendsLotteryState() const { return *_legendsLotteryState; }
    const morvik::ScheduledLotteryState& CostumeLotteryState() const { return *_costumeLotteryState; }
    // The state whose last period ran the product, or none.
    const morvik::ScheduledLotteryState* GetIScheduledLotteryStateByProduct(const ProductDefinition& product) const;
    bool CanStartScheduledLottery(ScheduledLotteryType lotteryType) const;
    // Another time means another promotion.
    int64_t GetPromotedSummonStartTime() const;
    int64_t GetPromotedSeasonalSummonStartTime() const;
    int64_t GetPromotedMapSeasonSummonStartTime() const;
    int64_t GetPromotedLegendsSummonStartTime() const;

    void StartScheduledLottery(const StartScheduledLotteryOperation& operation);
    // Reports through both channels: the result says whether the chest could be collected, and the
    // operation's EntitiesReceived has room for what was in it.
    OperationResult CollectBonusLotteryChestRewards(CollectBonusLotteryChestRewardsOperation& operation);

    // ---- offers (offers/offer_rules.cpp) ----

    const OfferState* OfferStateOfType(OfferType type) const;  // none for a value without a name
    // Like the other accessors for a single slot it answers a reference, so it cannot express a
    // missing state. OfferStateOfType() can, by a null pointer that its caller has to test.
    const OfferState& SpecialSummonOffer() const { return *_specialSummonOfferState; }
    const OfferState& SpecialSummonSecondOffer() const { return *_specialSummonSecondOfferState; }
    const OfferState& AutomaticallyRecurringOffer() const { return *_automaticallyRecurringOfferState; }
    const OfferState& AutomaticallyRecurringCheapOffer() const { return *_automaticallyRecurringCheapOfferState; }
    const OfferState& PlayerProgressOffer() const { return *_playerProgressOfferState; }
    const OfferState& LevelProgressOffer() const { return *_levelProgressOfferState; }
    const OfferState& CalendarOffer() const { return *_calendarOfferState; }
    const OfferState& SpecialDayOffer() const { return *_specialDayOfferState; }
    bool ShowForcedOffers(std::string_view buildNumber) const;
    bool CanStartOffer(const std::string& offerId, std::string_view buildNumber) const;
    bool IsOfferStarted(std::string_view offerId) const;
    // The moment is an argument and not read from a clock, so the same question can be asked for
    // the start time of an operation as well as for now.
    bool OfferGroupAvailable(const PlayerProgressOfferDefinition& definition, int64_t time) const;
    std::optional<std::string> GetActiveOfferProductContentId(const std::string& productId) const;
    bool AllStarterOffersShown() const;
    bool NonStarterPlayerProgressOfferShown() const;
    bool StarterOfferPurchased() const { return _starterOfferPurchased; }

    void StartOffer(const StartOfferOperation& operation);
    // Only ever sets the flag, so applying the pending operation twice does no harm.
    void MarkAsReturningUser() { _eligibleForReturningUserOffer = true; }

    // ---- rotating slots and the daily gold (offers/) ----

    const IProductRotationState& GetRotationState(ProductRotationSlot slot) const;
    int32_t UnseenRotatingProductsCount() const;
    int32_t UnseenBattleItemProductsCount() const;
    const morvik::DailyGoldState& DailyGold() const { return *DailyGoldState; }

    void MarkRotatingProductsAsSeen();
    void MarkBattleItemProductsAsSeen();
    void CollectDailyGoldChestRewards();

    // ---- passes, the piggy bank and payloads (paid/) ----

    const morvik::VipPackageState& VipPackage() const { return *VipPackageState; }
    // A view for reading. Code that changes the piggy bank uses the public member PiggyBankState,
    // as the handlers for its trash bag and its bag items do.
    const morvik::PiggyBankState& PiggyBank() const { return *PiggyBankState; }
    bool ExtraBuilderEnabled() const;
    bool GoldenDroneUnlocked() const;

    void DeliverVipOffer(const std::optional<std::string>& transactionId,
                         const VipPackageOfferProductDefinition& product, bool viralityReward);
    void DeliverSeasonPass(const std::optional<std::string>& transactionId,
                           const SeasonPassProductDefinition& seasonPass);
    // The operation has one flag for the normal rewards and one for the boost rewards, so a single
    // call can ask for either or for both.
    void CollectRecurringRewards(const CollectVipPackageRewardsOperation& operation);
    // The package and its boost are shortened by separate calls, both counted in seconds. One day
    // is 86400.
    void ReduceVipDuration(int32_t seconds, const std::optional<std::string>& transactionId);
    void ReduceVipBoostDuration(int32_t seconds, const std::optional<std::string>& transactionId);
    // Must come before the purchase that the payload belongs to, since the delivery looks for its
    // contents among the pending ones.
    void AddPendingPurchaseProductPayload(const AddPendingPurchasePayloadOperation& operation);
    bool IsOrdered(std::string_view productId) const;  // it can be delivered, even if the rules no longer have it
    // More than a getter: it uses up the pending payload, so one delivery may call it only once.
    // The payload argument receives what was used.
    Entities GetPayloadContentsAndDispose(const OfferProductDefinition& product,
                                          std::optional<PurchasePayload>& payload);

private:
    void CreateStates();

    OperationResult CheckLimits(const ProductDefinition& product) const;
    int32_t GetRefillCapacity(const RefillProductDefinition& refill) const;
    // Wider than the amount, so a price above 2,147,483,647 still fits. Narrowing it before it is
    // compared with what the player owns could turn a huge price into a small or negative one.
    int64_t GetResourcePrice(ResourceType resourceType, int32_t amount) const;
    // Asks about the time of the purchase rather than the present, since the delivering pass can
    // come later than the payment.
    bool CanDeliverByChance(const std::string& productId, int64_t purchaseTime) const;
    void DeliverGold(const GoldProductDefinition& product);
    void DeliverRefill(const RefillProductDefinition& refill);
    void DeliverPackage(const std::string& productId, const Entities& contents,
                        const std::optional<std::string>& contentId);
    Entities ClaimStash(const PiggyBankStashProductDefinition& product);
    // No value means that nothing was ordered, which differs from an order with an empty list.
    // Unlike IsOrdered() it is not const, so do not use it just to look.
    std::optional<Entities> TakeOrder(const std::string& productId);
    Entities ContentsOf(const OfferProductDefinition& product, const PurchasePayload& payload) const;
    // Starts from the operation and not from a product definition, because an ordered product may
    // be gone from the configuration by now.
    void DeliverOrder(const PurchaseProductOperation& purchase);
    void ShowTutorialSummon(const std::string& productId);
    // The entities spent are the record of the payment. From them comes the token id that
    // SummonEntities() wants, or "" if no token was spent.
    Entities DeliverSummon(const LotteryProductDefinition& lottery, IRandom& random, int64_t purchaseTime,
                           std::span<const EntityIdWithAmount> entitiesSpent);
    void OnProductPurchased(const ProductDefinition& product);
    void OnProductSold(const std::string& newProductSold, const std::optional<std::string>& contentId);
    void SetFirstTimeGoldPurchasedTimestamp(const std::string& productId);

    // Takes the amount before the lottery, the other way round from SummonEntities(). It is not
    // const, as the bonus summons are, because a draw can move the guarantee for first spenders
    // on.
    Entities GetSummonEntities(int32_t summonAmount, const LotteryProductDefinition& lottery,
                               const std::string& spentLotteryTokenId, IRandom& random, int64_t purchaseTime);
    LotteryBucketEntry DrawSummon(LotteryProductBucketManager& buckets, const LotteryProductDefinition& lottery,
                                  int32_t guaranteedRarity, IRandom& random);
    // Needs the rarity that the ordinary draw has given, so it comes after that draw. It can
    // change the shop and advance the generator, so ask once for each summon.
    bool FirstSpenderGuaranteeStrikes(int32_t drawnRarity, IRandom& random);
    // The shop stays unchanged, but the bucket is passed for writing, so a caller must not count
    // on its being the same afterwards.
    LotteryBucketEntry PickFromSummonBucket(std::vector<LotteryBucketEntry>& bucket, IRandom& random) const;
    Entities GetBonusHeroSummons(int32_t amount, const LotteryProductDefinition& lottery, IRandom& random,
                                 int64_t summonTime) const;
    Entities GetBonusWeaponSummons(int32_t amount, const LotteryProductDefinition& lottery, IRandom& random,
                                   int64_t summonTime) const;
    Entities PlayDailySummon(int32_t summonAmount, IRandom& random);

    // The writable twin of LotteryStateOfType(). It is private so that the summon states change
    // only through the rules of the shop.
    morvik::ScheduledLotteryState& LotteryState(ScheduledLotteryType type);
    morvik::ScheduledLotteryState* GetScheduledLotteryStateByProduct(const ProductDefinition& product);
    void CountTowardsBonusChest(const LotteryProductDefinition& lottery);
    int64_t GetPromotedStartTime(ScheduledLotteryType type) const;

    IProductRotationState& RotationState(ProductRotationSlot slot);
    // Null when no rotation holds the product, which is the normal case for a product that does
    // not rotate.
    const IProductRotationState* RotationStateHolding(const std::string& productId) const;
    void OnRotatingProductSold(const std::string& productId);

    // A reference has no way to say "none", so the type must be one that has a slot. For a value
    // of doubtful origin use OfferStateOfType().
    OfferState& OfferSlot(OfferType type);
    // Searches just the slots that the caller names and answers null if none of them holds the
    // product, even if another slot does.
    const OfferState* OfferStateHolding(const std::string& productId, std::span<const OfferType> slots) const;
    int32_t CountShownPlayerProgressOffers(bool starterOffers) const;
    bool CanStartPlayerProgressOffer(const PlayerProgressOfferDefinition& offer) const;
    bool CanStartLevelProgressOffer(const LevelProgressOfferDefinition& offer) const;
    bool MeetsRequirement(const PlayerProgressOfferDefinition& offer) const;
    void OnPlayerProgressOfferStarted(const PlayerProgressOfferDefinition& offer);
    void OnOfferProductSold(const std::string& productId, const std::optional<std::string>& contentId);
    void OnPlayerProgressOfferSold();
    // Asking for an unknown group adds it, so this is no method for checks. OfferGroupAvailable()
    // is const, cannot call it, and has to cope with a group that has no state yet.
    OfferGroupState& GetOrCreateOfferGroupState(const std::string& groupId);

    // Not owned: the progress holds the shop and must outlive every call made on it.
    GameProgress* _gameProgress = nullptr;
    const ShopConfiguration* _config = nullptr;

    GameTimer _freeDailySummonTimer;
    GameTimer _freeSummonAdTimer;
    // At 0 no guarantee is open. AwaitFirstSpend() sets -1, which waits for the first real
    // purchase; a value of 3 would mean that the guarantee strikes within three hero summons.
    int32_t _firstSpenderSummons = 0;  // hero summons within which the guarantee strikes; below 0 it is still to come
    std::optional<std::string> _lastSummonedEntity;
    OrderedSet<std::string> _shownPlayerProgressOffers;
    OrderedSet<std::string> _shownLevelProgressOffers;
    // The 0 at the start lies before any real time, so an offer that was never started looks long
    // past and not recent.
    int64_t _lastRichOfferTime = 0;
    int64_t _lastStarterOfferTime = 0;
    bool _richOfferPurchased = false;
    bool _starterOfferPurchased = false;
    int64_t _lastTournamentOfferStartTime = 0;
    bool _eligibleForReturningUserOffer = false;
    // One object for each slot, kept apart so that offers of different types can run side by side.
    Owned<OfferState> _specialSummonOfferState;
    Owned<OfferState> _automaticallyRecurringOfferState;
    Owned<OfferState> _automaticallyRecurringCheapOfferState;
    Owned<OfferState> _calendarOfferState;
    Owned<OfferState> _specialDayOfferState;
    Owned<OfferState> _playerProgressOfferState;
    Owned<OfferState> _levelProgressOfferState;
    Owned<OfferState> _specialSummonSecondOfferState;
    bool _hasExpensivePurchase = false;
    // Filled by AddPendingPurchaseProductPayload() and emptied by the delivery. A payload whose
    // purchase has not come yet stays here.
    IndexedDictionary<std::string, PurchasePayload> _pendingPayloads;
    Owned<morvik::ScheduledLotteryState> _scheduledLotteryState;
    // Has no accessor of its own and is reached by its type, like the other states below without
    // one. A further lottery therefore needs a member here and a place in the lookup by type.
    Owned<morvik::ScheduledLotteryState> _mercenaryLotteryState;
    Owned<morvik::ScheduledLotteryState> _masterworkLotteryState;
    Owned<morvik::ScheduledLotteryState> _allianceOpsLotteryState;
    Owned<morvik::ScheduledLotteryState> _zombieLotteryState;
    Owned<morvik::ScheduledLotteryState> _season2LotteryState;
    Owned<morvik::LegendsLotteryState> _legendsLotteryState;
    Owned<morvik::ScheduledLotteryState> _monsterIslandLotteryState;
    Owned<morvik::ScheduledLotteryState> _musicLotteryState;
    Owned<morvik::ScheduledLotteryState> _challengeLotteryState;
    Owned<morvik::ScheduledLotteryState> _costumeLotteryState;
    // Holds a moment for each product id and not just a flag. A product without an entry has no
    // recorded first purchase.
    IndexedDictionary<std::string, int64_t> _firstTimeGoldPurchaseTimestamps;
    // The groups live behind pointers, so a reference from GetOrCreateOfferGroupState() stays good
    // when the dictionary grows and moves its entries.
    IndexedDictionary<std::string, std::shared_ptr<OfferGroupState>> _offerGroupStates;

    MODEL(ShopLogic)
};

}  // namespace morvik
