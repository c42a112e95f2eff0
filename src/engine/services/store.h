#pragma once

#include <map>
#include <optional>

#include "core/json/enum_names.h"
#include "core/support/event.h"
#include "engine/device/preferences.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

MORVIK_ENUM(StoreStartFailure, PurchasingUnavailable, NoProductsAvailable, AppNotKnown)
MORVIK_ENUM(PurchaseFailure, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, SignatureInvalid,
            UserCancelled, PaymentDeclined, DuplicateTransaction, Unknown)
MORVIK_ENUM(PurchaseAnswer, Complete, Pending)

struct StoreProduct {
    std::string Id;
    bool Available = true;
    std::string Title;
    std::string Description;
    std::string FormattedPrice = "$4.99";
    std::string CurrencyCode = "USD";
    double Price = 4.99;
    std::string TransactionId;  // of a purchase that is not confirmed
};

// The platform's store for real money. A purchase that was answered with Pending stays with the store until it is
// confirmed, and is reported again after the next start.
class StoreService {
public:
    virtual ~StoreService() = default;

    virtual void Start(const std::vector<std::string>& productIds) = 0;
    virtual const std::vector<StoreProduct>& Products() const = 0;
    virtual void FetchProducts(const std::vector<std::string>& ids, std::function<void(std::string error)> answer) = 0;
    virtual void Purchase(std::string_view productId, std::string_view accountId) = 0;
    virtual void Confirm(std::string_view transactionId) = 0;
    virtual bool IsDeferred(std::string_view productId) const = 0;  // bought, and neither paid nor refused yet

    std::function<PurchaseAnswer(const StoreProduct&)> OnPurchase;  // none: Pending
    Event<> Started;
    Event<StoreStartFailure, std::string> StartFailed;   // reason, message
    Event<std::string, PurchaseFailure> PurchaseFailed;  // product id; empty when the store does not tell
    Event<StoreProduct> PurchaseDeferred;                // it waits for the payment
    Event<> Disconnected;                                // while it starts
    Event<int32_t> ProductQueryFailed;                   // number of tries
};

class StoreStandIn final : public StoreService, public StandIn {
public:
    std::map<std::string, StoreProduct> Catalogue;  // products that are not as StoreProduct's defaults say
    std::optional<StoreStartFailure> StartFailure;
    std::string FetchError;
    std::optional<PurchaseFailure> NextPurchase;  // fails in this way, once
    bool DeferNextPurchase = false;               // it waits for PayDeferred(), over restarts too

    StoreStandIn() : StandIn("Store") {}
    void Start(const std::vector<std::string>& productIds) override;
    const std::vector<StoreProduct>& Products() const override { return _products; }
    void FetchProducts(const std::vector<std::string>& ids, std::function<void(std::string)> answer) override;
    void Purchase(std::string_view productId, std::string_view accountId) override;
    void Confirm(std::string_view transactionId) override;
    bool IsDeferred(std::string_view productId) const override;
    void PayDeferred();
    void RefuseDeferred();

private:
    void AddProducts(const std::vector<std::string>& ids);
    void Charge(StoreProduct& product);
    void Report(const StoreProduct& product);
    void Finish(std::string_view transactionId);
    std::string TakeDeferred();

    std::vector<StoreProduct> _products;
    std::unique_ptr<Preferences> _unconfirmed;  // transactions by product id
};

}  // namespace morvik::engine
