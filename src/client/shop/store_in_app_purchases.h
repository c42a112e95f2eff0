#pragma once

#include <memory>

#include "client/runtime/cached_pref.h"
#include "client/runtime/zor_behaviour.h"
#include "client/shop/app_store.h"
#include "engine/services/store.h"

namespace morvik {

class ConfigurationManager;

// The platform's store as the game needs it. Every product is a consumable. Products that the store does not know at
// the start are asked for again, with growing pauses.
class StoreInAppPurchases : public ZorBehaviour, public IAppStore {
public:
    static std::string ObfuscatedAccountId(const std::string& playerId);

    void Init(const std::vector<AppStoreProductId>& productIds,
              IAppStoreListener& listener) override;  // it outlives this
    void FetchAdditionalProducts(const std::vector<AppStoreProductId>& productIds,
                                 std::function<void()> onFail) override;
    void StartPurchase(const std::string& productId) override;
    void ConfirmPurchase(const std::string& transactionId) override;
    void FailPurchase(const std::string& transactionId, bool forceConfirmFailedPurchase) override;
    bool IsOnOrder(const std::string& productId) override;

protected:
    void OnDestroyed() override;

private:
    struct Pricings {
        std::vector<InAppPurchase> Priced;
        std::vector<AppStoreProductId> Unavailable;
    };
    Pricings GetProductPricings() const;
    void StockStandIn(const std::vector<AppStoreProductId>& productIds);
    void Listen();
    void OnStarted();
    void OnStartFailed(engine::StoreStartFailure reason, const std::string& message);
    void Fetch(const std::vector<AppStoreProductId>& productIds, std::function<void(bool fetched)> done);
    void RetryFetchMissingProducts(const std::vector<AppStoreProductId>& missing, int32_t attempt);
    void FetchMissingProducts(const std::vector<AppStoreProductId>& missing, int32_t attempt);
    const std::string& AccountId();
    engine::PurchaseAnswer OnPurchase(const engine::StoreProduct& product);
    void OnPurchaseFailed(const std::string& productId, engine::PurchaseFailure reason);

    // By which the store knows the game. It stays when a server that has lost the player gives him another id.
    CachedPrefString _accountId{"store_account"};
    engine::Handle<ConfigurationManager> _configurationManager;
    std::shared_ptr<engine::StoreService> _store;
    IAppStoreListener* _listener = nullptr;
    std::vector<Subscription> _subscriptions;
    bool _disconnectionLogged = false;

    COMPONENT(StoreInAppPurchases, ZorBehaviour)
};

}  // namespace morvik
