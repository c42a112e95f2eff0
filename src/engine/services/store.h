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
    std::string TransactionId;  // this and the next only in the report of a purchase
    std::string AccountId;      // it was bought for; empty when the store does not tell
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
    virtual bool Confirm(std::string_view transactionId) = 0;  // false for one that the store does not know
    // Bought for the account, and neither confirmed nor refused yet. Until then the store sells it no second one.
    virtual bool IsOnOrder(std::string_view productId, std::string_view accountId) const = 0;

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
    bool Confirm(std::string_view transactionId) override;
    bool IsOnOrder(std::string_view productId, std::string_view accountId) const override;
    void PayDeferred();  // all that wait for it
    void RefuseDeferred();

private:
    struct Order {
        std::string ProductId, AccountId, TransactionId;  // without a transaction it waits for the payment
    };
    void AddProducts(const std::vector<std::string>& ids);
    void LoadOrders();
    void SaveOrders();
    void Charge(Order& order);
    void Report(const Order& order);

    std::vector<StoreProduct> _products;
    std::vector<Order> _orders;  // not confirmed
    std::unique_ptr<Preferences> _saved;
};

}  // namespace morvik::engine
