/*
 * Names the stored fields of every shop operation and ties each operation to the code that carries
 * it out. The handlers hold no rules: they pass the operation on to the shop, its piggy bank or
 * the battling state. AddShopOperations() makes all these entries, and registers the product and
 * offer definitions along with them.
 */
#include "rules/shop/shop_operations.h"

#include "rules/battle/modes/battling_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/lottery_schedules.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(BuyResourceOperation) = {MEMBER(Resource), MEMBER(Amount)};
MODEL_MEMBERS(AddPendingPurchasePayloadOperation) = {MEMBER(Payload)};
// TrackRevenue, EntitiesReceived and Payload are left out, being outcomes that each side works out
// itself. EntitiesSpent is in, because the second pass needs it from the first.
MODEL_MEMBERS(PurchaseProductOperation) = {
    MEMBER(ProductId),
    MEMBER(TransactionId, Optional),
    MEMBER(CurrencyCode, Optional),
    MEMBER(LocalPrice, Optional),
    MEMBER(EntitiesSpent, Optional),
};
// Lists just what is added to PurchaseProductOperation, which the class names as its base model.
MODEL_MEMBERS(PurchaseProductWithRandomOperation) = {
    MEMBER(UseTokensIfAvailable, Optional),
    MEMBER(PurchaseTime, Optional),
};
// Empty although the class has a field: EntitiesReceived is an outcome and is not sent.
MODEL_MEMBERS(PlayFreeLotteryOperation) = {};
MODEL_MEMBERS(StartOfferOperation) = {
    MEMBER(OfferId),
    MEMBER(StartTime),
    MEMBER(Duration),
    MEMBER(CustomContentId, Optional),
    MEMBER(BuildNumber, Optional),
};
MODEL_MEMBERS(StartScheduledLotteryOperation) = {MEMBER(LotteryType)};
MODEL_MEMBERS(MarkRotatingProductsAsSeen) = {};
MODEL_MEMBERS(CollectVipPackageRewardsOperation) = {MEMBER(ClaimNormalRewards), MEMBER(ClaimBoostRewards)};
MODEL_MEMBERS(CollectBonusLotteryChestRewardsOperation) = {MEMBER(LotteryId), MEMBER(ChestId)};
MODEL_MEMBERS(CollectDailyGoldChestRewardsOperation) = {};
MODEL_MEMBERS(DisablePvpShieldOperation) = {};
MODEL_MEMBERS(ClaimPiggyBankTrashBagOperation) = {};
MODEL_MEMBERS(ChoosePiggyBankBagItemOperation) = {MEMBER(BagIndex), MEMBER(ItemIndex)};
MODEL_MEMBERS(MarkBattleItemProductsAsSeen) = {};
MODEL_MEMBERS(MarkAsReturningUserPendingOperation) = {};

// Pending operations apply themselves, so this one has no handler below.
void MarkAsReturningUserPendingOperation::Apply(GameProgress& state) const { state.Shop->MarkAsReturningUser(); }

void AddShopOperations(OperationRules& rules) {
    rules.Add<BuyResourceOperation>([](GameProgress& state, auto& operation) { state.Shop->BuyResource(operation); });
    rules.Add<AddPendingPurchasePayloadOperation>(
        [](GameProgress& state, auto& operation) { state.Shop->AddPendingPurchaseProductPayload(operation); });
    rules.Add<PurchaseProductOperation>(
        [](GameProgress& state, auto& operation) { state.Shop->PurchaseProductDeterministic(operation); });
    // The return matters: without it a refusal by the shop would be lost, as handlers without a
    // result are accepted too.
    rules.Add<PlayFreeLotteryOperation>(
        [](GameProgress& state, auto& operation) { return state.Shop->PlayFreeLottery(operation); });
    rules.Add<StartOfferOperation>([](GameProgress& state, auto& operation) { state.Shop->StartOffer(operation); });
    rules.Add<StartScheduledLotteryOperation>(
        [](GameProgress& state, auto& operation) { state.Shop->StartScheduledLottery(operation); });
    rules.Add<MarkRotatingProductsAsSeen>([](GameProgress& state, auto&) { state.Shop->MarkRotatingProductsAsSeen(); });
    rules.Add<CollectVipPackageRewardsOperation>(
        [](GameProgress& state, auto& operation) { state.Shop->CollectRecurringRewards(operation); });
    rules.Add<CollectBonusLotteryChestRewardsOperation>(
        [](GameProgress& state, auto& operation) { return state.Shop->CollectBonusLotteryChestRewards(operation); });
    // Has its own entry despite its base class, since it has its own type and its handler needs
    // the derived fields.
    rules.Add<PurchaseProductWithRandomOperation>(
        [](GameProgress& state, auto& operation) { return state.Shop->PurchaseProductWithRandom(operation); });
    rules.Add<CollectDailyGoldChestRewardsOperation>(
        [](GameProgress& state, auto&) { state.Shop->CollectDailyGoldChestRewards(); });
    // The shield belongs to the battling state, so this one does not go through the shop.
    rules.Add<DisablePvpShieldOperation>([](GameProgress& state, auto&) { state.Battling->DisablePvpShield(); });
    rules.Add<ClaimPiggyBankTrashBagOperation>(
        [](GameProgress& state, auto& operation) { return state.Shop->PiggyBankState->ClaimTrashBag(operation); });
    rules.Add<ChoosePiggyBankBagItemOperation>(
        [](GameProgress& state, auto& operation) { state.Shop->PiggyBankState->ChooseBagItem(operation); });
    rules.Add<MarkBattleItemProductsAsSeen>(
        [](GameProgress& state, auto&) { state.Shop->MarkBattleItemProductsAsSeen(); });

    // Pending operations form a separate family, which rules.Add() above does not fill.
    ModelFamilyOf<PendingOperation>().Add<MarkAsReturningUserPendingOperation>();
    AddProductDefinitions();
    AddOfferDefinitions();
}

}  // namespace morvik
