/*
 * Turns each shop request into an operation object, fills in its fields and hands it over.
 * Requests without a callback go through Apply(); those with one go through
 * DoOperationWithContinuation(). The handover moves the pointer away, so the fields have to be set
 * before it. Only DisablePvpShield() looks at the state to decide whether there is anything to do.
 */
#include <charconv>

#include "client/progress/game_progress_manager_core.h"
#include "core/support/build_info.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/model/items/item_operations.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"

// Purchases, offers, summons and the rewards of passes.

namespace morvik {

namespace {

// With a point and as few digits as tell it, in every language.
std::string InvariantPriceText(double price) {
    // Enough for a double: the shortest form that reads back as the same value takes at most 24
    // characters. No closing zero is written, so the string is made from the two ends. 4.99 gives
    // "4.99" and 5.0 gives "5".
    char text[32];
    return {text, std::to_chars(text, std::end(text), price).ptr};
}

}  // namespace

void GameProgressManagerCore::PurchaseProduct(const std::string& productId, std::optional<std::string> transactionId) {
    auto operation = std::make_shared<PurchaseProductOperation>();
    operation->ProductId = productId;
    operation->TransactionId = std::move(transactionId);
    // FindStorePrice may be unset, which counts as no price. The purchase goes on without one;
    // currency code and local price then stay as the new operation has them.
    if (const std::optional<StorePrice> price = FindStorePrice ? FindStorePrice(productId) : std::nullopt) {
        operation->CurrencyCode = price->CurrencyCode;
        operation->LocalPrice = InvariantPriceText(price->Price);
    }
    Apply(std::move(operation));
}

void GameProgressManagerCore::PurchaseProductWithRandom(
    const std::string& productId, bool useTokensIfAvailable,
    std::function<void(const PurchaseProductWithRandomOperation&)> onSuccess) {
    auto operation = std::make_shared<PurchaseProductWithRandomOperation>();
    operation->ProductId = productId;
    operation->UseTokensIfAvailable = useTokensIfAvailable;
    // Taken from the game state, not from the device's clock.
    operation->PurchaseTime = CurrentProgress().Time;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

// Names only the resource and the amount: no price is put into the operation here.
void GameProgressManagerCore::BuyResource(ResourceType resourceType, int32_t amount) {
    auto operation = std::make_shared<BuyResourceOperation>();
    operation->Resource = resourceType;
    operation->Amount = amount;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UseRefillItem(const std::string& itemId) {
    auto operation = std::make_shared<UseRefillItemOperation>();
    operation->ItemId = itemId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::AddPendingPurchaseProductPayload(const PurchasePayload& payload) {
    auto operation = std::make_shared<AddPendingPurchasePayloadOperation>();
    operation->Payload = payload;
    Apply(std::move(operation));
}

void GameProgressManagerCore::PlayFreeLottery(std::function<void(const PlayFreeLotteryOperation&)> onSuccess) {
    DoOperationWithContinuation(std::make_shared<PlayFreeLotteryOperation>(), std::move(onSuccess));
}

void GameProgressManagerCore::MarkRotatingProductsAsSeen() {
    // Inside the class the bare name means this method, so the operation of the same name needs
    // its namespace.
    Apply(std::make_shared<morvik::MarkRotatingProductsAsSeen>());
}

void GameProgressManagerCore::MarkBattleItemProductsAsSeen() {
    Apply(std::make_shared<morvik::MarkBattleItemProductsAsSeen>());
}

void GameProgressManagerCore::StartOffer(const std::string& offerId, int64_t startTime, int32_t duration,
                                         std::optional<std::string> customContentId) {
    auto operation = std::make_shared<StartOfferOperation>();
    operation->OfferId = offerId;
    operation->StartTime = startTime;
    operation->Duration = duration;
    operation->CustomContentId = std::move(customContentId);
    // The build that is running goes along with the offer; the caller has no say in it.
    operation->BuildNumber = BuildInfo::Build;
    Apply(std::move(operation));
}

void GameProgressManagerCore::StartScheduledLottery(ScheduledLotteryType lotteryType) {
    auto operation = std::make_shared<StartScheduledLotteryOperation>();
    operation->LotteryType = lotteryType;
    Apply(std::move(operation));
}

// The two claims are independent of each other. With both flags false the operation is applied all
// the same.
void GameProgressManagerCore::CollectVipPackageRewards(bool claimNormalRewards, bool claimBoostRewards) {
    auto operation = std::make_shared<CollectVipPackageRewardsOperation>();
    operation->ClaimNormalRewards = claimNormalRewards;
    operation->ClaimBoostRewards = claimBoostRewards;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectDailyGoldChestRewards() {
    Apply(std::make_shared<CollectDailyGoldChestRewardsOperation>());
}

void GameProgressManagerCore::CollectBonusLotteryChestRewards(
    const std::string& lotteryId, const std::string& chestId,
    std::function<void(const CollectBonusLotteryChestRewardsOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectBonusLotteryChestRewardsOperation>();
    operation->LotteryId = lotteryId;
    operation->ChestId = chestId;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

// With the shield already down this does nothing: no operation is created.
void GameProgressManagerCore::DisablePvpShield() {
    // It may have run out while the player was asked.
    if (CurrentProgress().Battling->PvpShield().ShieldEnabled()) Apply(std::make_shared<DisablePvpShieldOperation>());
}

// Both indexes go into the operation as given; this method sets no range for them.
void GameProgressManagerCore::ChoosePiggyBankBagItem(int32_t bagIndex, int32_t itemIndex) {
    auto operation = std::make_shared<ChoosePiggyBankBagItemOperation>();
    operation->BagIndex = bagIndex;
    operation->ItemIndex = itemIndex;
    Apply(std::move(operation));
}

// The method hides the operation's name inside the class, hence the namespace in the parameter
// type as well as in the call.
void GameProgressManagerCore::ClaimPiggyBankTrashBagOperation(
    std::function<void(const morvik::ClaimPiggyBankTrashBagOperation&)> onSuccess) {
    DoOperationWithContinuation(std::make_shared<morvik::ClaimPiggyBankTrashBagOperation>(), std::move(onSuccess));
}

// The callback takes this very operation type, so the caller needs no cast to read it.
void GameProgressManagerCore::ViewVideoAd(AdNetworkId networkId, AdPlacement placement,
                                          std::function<void(const ViewVideoAdOperation&)> onSuccess) {
    auto operation = std::make_shared<ViewVideoAdOperation>();
    operation->NetworkId = networkId;
    operation->Placement = placement;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

}  // namespace morvik
