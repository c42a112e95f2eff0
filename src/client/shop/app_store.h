#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "client/shop/in_app_purchase.h"
#include "core/json/enum_names.h"

// What the game and the platform's store say to each other. All of it happens on the main thread.

namespace morvik {

MORVIK_ENUM(InitializationResult, Uninitialized, OK, NoProductsAvailable, PurchasingUnavailable, UnknownError)

// A purchase that the player has paid for.
struct InAppPurchaseData {
    std::string ProductId;
    std::string TransactionId;

    std::string ToString() const { return "ProductId: " + ProductId + ", TransactionId: " + TransactionId; }
};

using AppStoreProductId = std::string;  // the id of the game's product

class IAppStoreListener {
public:
    virtual ~IAppStoreListener() = default;

    // Both get all that the store sells.
    virtual void OnInitialized(const std::vector<InAppPurchase>& products) = 0;
    virtual void OnAdditionalProductsReceived(const std::vector<InAppPurchase>& products) = 0;
    virtual void OnInitializationError(InitializationResult result) = 0;
    virtual void OnProductsMissing() = 0;  // after the last try

    // It is reported again after every start until it is confirmed.
    virtual void ProcessPurchase(const InAppPurchaseData& purchaseData) = 0;
    virtual void OnPurchaseFailed(const std::string& productId, const std::string& errorId,
                                  const std::string& errorDetails, bool cancelledByUser, bool unknownError) = 0;
    virtual void OnPurchaseDeferred() = 0;  // it is reported once it has been paid, maybe days later
    virtual bool IsPurchaseProcessing(const std::string& transactionId) const = 0;
    virtual std::string PlayerId() const = 0;
};

class IAppStore {
public:
    virtual ~IAppStore() = default;

    virtual void Init(const std::vector<AppStoreProductId>& productIds, IAppStoreListener& listener) = 0;
    virtual void FetchAdditionalProducts(const std::vector<AppStoreProductId>& productIds,
                                         std::function<void()> onFail) = 0;
    virtual void StartPurchase(const std::string& productId) = 0;
    virtual void ConfirmPurchase(const std::string& transactionId) = 0;
    virtual void FailPurchase(const std::string& transactionId, bool forceConfirmFailedPurchase) = 0;
    // Bought by this player, and not confirmed yet: the store sells no second one.
    virtual bool IsOnOrder(const std::string& productId) = 0;
};

}  // namespace morvik
