#pragma once

#include <map>
#include <set>

#include "client/runtime/zor_behaviour.h"
#include "client/shop/app_store.h"
#include "core/time/real_timer.h"

namespace morvik {

class ConfigurationManager;
class GameProgressManager;
class PurchasePayload;
class ServerConnector;
class StoreInAppPurchases;

MORVIK_ENUM(PurchasingStatus, Ok, Uninitialized, NoProductsAvailable, PurchasingUnavailable, InitializationError,
            NoServerConnection, Embargoed, NoGameProgress, OnboardingNotCompleted)

// What the player has to be told about a purchase.
struct PurchaseMessage {
    enum class Kind { Status, Refused, Unavailable, Invalid, Pending, Rejected, OnOrder };
    Kind What;
    std::optional<std::string> TransactionId;
};

// Sells the products that cost real money. A screen calls Purchase(); what was bought arrives later as a change of the
// state, with its own events and dialogs.
//
// The store keeps a purchase until the server has stored its delivery, and the rules apply each transaction once.
// So whatever breaks in between, it is delivered once.
class InAppPurchasesManager : public ZorBehaviour, public IAppStoreListener {
public:
    Event<> OnInAppPurchasesReceived;   // the store has told its products
    Event<> OnPurchasingStatusChanged;  // a purchase has begun or ended

    // For whoever speaks to the player and runs the app.
    Event<PurchaseMessage> MessageRaised;
    Event<> PurchaseDelivered;
    Event<std::string, bool> RestartWanted;  // the reason; whether it is urgent

    morvik::PurchasingStatus PurchasingStatus() const;
    bool CanMakePurchases() const { return PurchasingStatus() == morvik::PurchasingStatus::Ok; }
    bool CanProcessPurchases() const {
        return CanMakePurchases() || PurchasingStatus() == morvik::PurchasingStatus::Embargoed;
    }
    bool PurchaseInProgress() const { return _purchaseInProgress; }
    const std::string& PurchaseInProgressProduct() const { return _purchaseInProgressProduct; }
    // Bought, or something that makes it superfluous, and still to be paid or delivered. It is not sold meanwhile.
    bool IsOnOrder(const std::string& productId) const;
    // For whoever thanks the player. A conflict may take a purchase out of the state, and it is delivered once more.
    const std::string& DeliveredTransaction() const { return _deliveredTransaction; }  // empty outside a delivery
    bool IsFirstThanks(const std::string& transactionId) { return _thankedFor.insert(transactionId).second; }

    const InAppPurchase* GetInAppPurchase(const std::string& productId) const;  // or none; until the next list comes
    std::string GetFormattedPrice(const std::string& productId) const {
        return GetFormattedPrice(GetInAppPurchase(productId));
    }
    static std::string GetFormattedPrice(const InAppPurchase* inAppPurchase);  // "???" for none
    std::optional<double> GetPrice(const std::string& productId) const;

    // Tells the player itself when it cannot be done.
    void Purchase(const std::string& productId, const PurchasePayload* payload = nullptr);
    void ShowPurchaseStatusMessage() { MessageRaised.Fire(PurchaseMessage{PurchaseMessage::Kind::Status}); }

    void OnInitialized(const std::vector<InAppPurchase>& products) override;
    void OnAdditionalProductsReceived(const std::vector<InAppPurchase>& products) override;
    void OnInitializationError(InitializationResult result) override;
    void OnProductsMissing() override { RestartWanted.Fire("Failed to query all products", false); }
    void ProcessPurchase(const InAppPurchaseData& purchaseData) override;
    void OnPurchaseFailed(const std::string& productId, const std::string& errorId, const std::string& errorDetails,
                          bool cancelledByUser, bool unknownError) override;
    void OnPurchaseDeferred() override { UpdatePurchaseInProgress(false); }
    bool IsPurchaseProcessing(const std::string& transactionId) const override;
    std::string PlayerId() const override;

    void OnFrame() override;

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    Routine StartStoreWhenReady();
    std::vector<AppStoreProductId> GetRealMoneyProductIds() const;
    void AddInAppPurchases(const std::vector<InAppPurchase>& products);
    void OnConfigurationUpdated();

    bool CanDeliver() const;
    void BeginWhatIsDue();
    void CollectWhatThePassOwes(const std::string& newProductId);
    void OpenLaterBags(const std::string& newProductId);
    void CompleteValidTransaction(const InAppPurchaseData& purchase);
    bool Deliver(const InAppPurchaseData& purchase);
    void FailTransaction(const std::optional<std::string>& transactionId, const std::string& productId,
                         const std::string& errorId, const std::string& errorDetails, bool showError);
    void MarkPurchaseAsPending(const InAppPurchaseData& purchase);
    void UpdatePurchaseInProgress(bool value);
    void ResendPendingPurchase();
    void ConfirmAcknowledgedPurchases();
    bool IsStored(const std::string& transactionId);  // asks the server now and then, until it is

    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<StoreInAppPurchases> _store;
    std::vector<Subscription> _subscriptions;

    InitializationResult _initializationResult = InitializationResult::Uninitialized;
    std::map<std::string, InAppPurchase> _inAppPurchases;
    bool _purchaseInProgress = false;
    std::string _purchaseInProgressProduct;
    std::vector<InAppPurchaseData> _pendingPurchases;    // paid, and not yet in the state
    std::vector<InAppPurchaseData> _deliveredPurchases;  // in the state, and maybe not yet in the server's
    std::set<std::string> _redelivered;                  // transactions that a conflict took out of the state
    std::set<std::string> _storedTransactions;           // of those, as the game's own server has told
    RealTimer _sinceQuestion;
    std::set<std::string> _thankedFor;
    std::string _deliveredTransaction;

    COMPONENT(InAppPurchasesManager, ZorBehaviour)
};

}  // namespace morvik
