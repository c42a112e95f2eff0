#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/shop/paid/purchase_payload.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/resource_type.h"

// An EntitiesReceived is the outcome for the screen that asked: filled by the pass with the seed, never sent.

namespace morvik {

enum class ScheduledLotteryType : int32_t;

// Food or iron for gems.
class BuyResourceOperation : public OperationOf<OperationType::BuyResource> {
public:
    ResourceType Resource{};
    int32_t Amount = 0;

    POLYMORPHIC_MODEL(BuyResourceOperation, Operation)
};

class AddPendingPurchasePayloadOperation : public OperationOf<OperationType::AddPendingPurchasePayload> {
public:
    PurchasePayload Payload;

    POLYMORPHIC_MODEL(AddPendingPurchasePayloadOperation, Operation)
};

// Buys what needs no chance.
class PurchaseProductOperation : public Operation {
public:
    static constexpr morvik::OperationType Type = morvik::OperationType::PurchaseProduct;
    morvik::OperationType OperationType() const override { return Type; }

    std::string ProductId;
    std::optional<std::string> TransactionId;  // this and the next two are the app store's
    std::optional<std::string> CurrencyCode;
    std::optional<std::string> LocalPrice;
    std::optional<std::vector<EntityIdWithAmount>> EntitiesSpent;  // from the first pass to the second

    bool TrackRevenue = false;
    std::vector<EntityIdWithAmount> EntitiesReceived;
    std::optional<PurchasePayload> Payload;  // that the delivery of an offer has used

    POLYMORPHIC_MODEL(PurchaseProductOperation, Operation)
};

// Buys loot, a chest or a summon: the first pass pays, the one with the seed delivers.
class PurchaseProductWithRandomOperation : public PurchaseProductOperation {
public:
    static constexpr morvik::OperationType Type = morvik::OperationType::PurchaseProductWithRandom;
    morvik::OperationType OperationType() const override { return Type; }

    bool UseTokensIfAvailable = false;
    int64_t PurchaseTime = 0;  // decides which heroes are in the summon

    POLYMORPHIC_MODEL(PurchaseProductWithRandomOperation, PurchaseProductOperation)
};

class PlayFreeLotteryOperation : public OperationOf<OperationType::PlayFreeLottery> {
public:
    std::vector<EntityIdWithAmount> EntitiesReceived;

    POLYMORPHIC_MODEL(PlayFreeLotteryOperation, Operation)
};

class StartOfferOperation : public OperationOf<OperationType::StartOffer> {
public:
    std::string OfferId;
    int64_t StartTime = 0;
    int32_t Duration = 0;
    std::optional<std::string> CustomContentId;
    std::optional<std::string> BuildNumber;

    POLYMORPHIC_MODEL(StartOfferOperation, Operation)
};

class StartScheduledLotteryOperation : public OperationOf<OperationType::StartScheduledLottery> {
public:
    ScheduledLotteryType LotteryType{};

    POLYMORPHIC_MODEL(StartScheduledLotteryOperation, Operation)
};

class MarkRotatingProductsAsSeen : public OperationOf<OperationType::MarkRotatingProductsAsSeen> {
    POLYMORPHIC_MODEL(MarkRotatingProductsAsSeen, Operation)
};

class CollectVipPackageRewardsOperation : public OperationOf<OperationType::CollectVipPackageRewards> {
public:
    bool ClaimNormalRewards = false;
    bool ClaimBoostRewards = false;

    POLYMORPHIC_MODEL(CollectVipPackageRewardsOperation, Operation)
};

class CollectBonusLotteryChestRewardsOperation : public OperationOf<OperationType::CollectBonusLotteryChestRewards> {
public:
    std::string LotteryId;  // the summon product
    std::string ChestId;

    std::vector<EntityIdWithAmount> EntitiesReceived;

    POLYMORPHIC_MODEL(CollectBonusLotteryChestRewardsOperation, Operation)
};

class CollectDailyGoldChestRewardsOperation : public OperationOf<OperationType::CollectDailyGoldChestRewards> {
    POLYMORPHIC_MODEL(CollectDailyGoldChestRewardsOperation, Operation)
};

class DisablePvpShieldOperation : public OperationOf<OperationType::DisablePvpShield> {
    POLYMORPHIC_MODEL(DisablePvpShieldOperation, Operation)
};

class ClaimPiggyBankTrashBagOperation : public OperationOf<OperationType::ClaimPiggyBankTrashBag> {
public:
    std::vector<EntityIdWithAmount> EntitiesReceived;

    POLYMORPHIC_MODEL(ClaimPiggyBankTrashBagOperation, Operation)
};

class ChoosePiggyBankBagItemOperation : public OperationOf<OperationType::ChoosePiggyBankBagItem> {
public:
    int32_t BagIndex = 0;
    int32_t ItemIndex = 0;

    POLYMORPHIC_MODEL(ChoosePiggyBankBagItemOperation, Operation)
};

class MarkBattleItemProductsAsSeen : public OperationOf<OperationType::MarkBattleItemProductsAsSeen> {
    POLYMORPHIC_MODEL(MarkBattleItemProductsAsSeen, Operation)
};

// Opens the offers for players who come back after a long time.
class MarkAsReturningUserPendingOperation
    : public PendingOperationOf<PendingOperationType::MarkAsReturningUser, false> {
public:
    using PendingOperationOf::PendingOperationOf;
    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(MarkAsReturningUserPendingOperation, PendingOperation)
};

}  // namespace morvik
