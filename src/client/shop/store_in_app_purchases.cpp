/*
 * Connects the platform's store to the game's listener: it starts the store, reports priced
 * products, asks again for missing ones and passes purchases on. Init has to come first, because
 * it sets the store and the listener that the other methods use. Store events then arrive through
 * the handlers that Listen installs, and product lists are rebuilt from the store at each report.
 * A purchase with a transaction id is answered as pending and stays so until the game calls
 * ConfirmPurchase, or FailPurchase with force.
 */
#include "client/shop/store_in_app_purchases.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/md5_core.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/services/services.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"

namespace morvik {

namespace {

std::string ShortProductId(const std::string& id) {
    constexpr std::string_view Prefix = "com.zorvane.morvik.";
    return id.starts_with(Prefix) ? id.substr(Prefix.size()) : id;
}

std::string ListProductIds(const std::vector<AppStoreProductId>& ids) {
    std::string text;
    for (const std::string& id : ids) text += (text.empty() ? "" : ", ") + ShortProductId(id);
    return "[" + text + "]";
}

}  // namespace

COMPONENT_FIELDS(StoreInAppPurchases) = {INJECT(_configurationManager)};

std::string StoreInAppPurchases::ObfuscatedAccountId(const std::string& playerId) {
    return MD5Core::GetHashString(playerId);
}

// ---- starting ----

void StoreInAppPurchases::Init(const std::vector<AppStoreProductId>& productIds, IAppStoreListener& listener) {
    _listener = &listener;
    _store = engine::Services::Current().Store;
    Listen();
    StockStandIn(productIds);
    Logging::LogInfo("Store: requesting " + std::to_string(productIds.size()) + " products");
    _store->Start(productIds);
}

void StoreInAppPurchases::OnDestroyed() {
    _subscriptions.clear();
    // OnPurchase is a plain callback, not a subscription, so clearing the list does not remove it;
    // left in place it would call into a destroyed object. The store is null when Init never ran.
    if (_store) _store->OnPurchase = nullptr;
}

void StoreInAppPurchases::Listen() {
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    _store->OnPurchase = [this](const engine::StoreProduct& product) { return OnPurchase(product); };
    keep(_store->Started.Subscribe([this] { OnStarted(); }));
    keep(_store->StartFailed.Subscribe(
        [this](engine::StoreStartFailure reason, const std::string& message) { OnStartFailed(reason, message); }));
    keep(_store->PurchaseFailed.Subscribe(
        [this](const std::string& productId, engine::PurchaseFailure reason) { OnPurchaseFailed(productId, reason); }));
    keep(_store->PurchaseDeferred.Subscribe([this](const engine::StoreProduct& product) {
        Logging::LogWarning("Store: purchase of " + product.Id +
                            " is deferred, transactionId: " + product.TransactionId);
        _listener->OnPurchaseDeferred();
    }));
    keep(_store->Disconnected.Subscribe([this] {
        // The exchange returns the old flag, so only the first disconnection is logged, however
        // often the event comes.
        if (!std::exchange(_disconnectionLogged, true)) Logging::LogInfo("Store: disconnected while starting");
    }));
    keep(_store->ProductQueryFailed.Subscribe(
        [](int32_t tries) { Logging::LogInfo("Store: product query failed, retry " + std::to_string(tries)); }));
}

// A real store has its catalogue from the publisher. The stand-in asks a cent less than a product's worth in dollars.
void StoreInAppPurchases::StockStandIn(const std::vector<AppStoreProductId>& productIds) {
    // The cast gives null for any other store, which is then left untouched.
    auto* const standIn = dynamic_cast<engine::StoreStandIn*>(_store.get());
    if (!standIn) return;
    const auto config = _configurationManager->LogicConfiguration();
    for (const std::string& id : productIds) {
        const int32_t dollars = config->Shop->GetProduct(id).DollarValue;
        // A product worth 5 dollars is shown as "$4.99" and priced (500 - 1) / 100.0 = 4.99. The
        // division has to be in floating point, or the cents would be lost.
        const engine::StoreProduct product{.Title = ShortProductId(id),
                                           .Description = "Nothing is charged for this.",
                                           .FormattedPrice = "$" + std::to_string(dollars - 1) + ".99",
                                           .Price = (dollars * 100 - 1) / 100.0};
        // An id that is already in the catalogue keeps its entry, so stocking the same product
        // again changes nothing.
        standIn->Catalogue.try_emplace(id, product);
    }
}

void StoreInAppPurchases::OnStarted() {
    Logging::LogInfo("Store: received " + std::to_string(_store->Products().size()) + " products");
    const Pricings pricings = GetProductPricings();
    // The game gets what is priced now, even if that is nothing, and does not wait for the retries
    // of the rest.
    _listener->OnInitialized(pricings.Priced);
    if (!pricings.Unavailable.empty()) RetryFetchMissingProducts(pricings.Unavailable, 1);
}

void StoreInAppPurchases::OnStartFailed(engine::StoreStartFailure reason, const std::string& message) {
    // Switched-off purchasing is a state of the device and is only a warning; the other reasons
    // are logged as errors. Of those, only NoProductsAvailable keeps its own result, and the rest
    // become UnknownError.
    if (reason == engine::StoreStartFailure::PurchasingUnavailable) {
        Logging::LogWarning("Store: purchases are switched off on this device");
        return _listener->OnInitializationError(InitializationResult::PurchasingUnavailable);
    }
    engine::EngineLog::Write(LogKind::Error, "Store: failed to start: " + NameOf(reason) + " " + message);
    _listener->OnInitializationError(reason == engine::StoreStartFailure::NoProductsAvailable
                                         ? InitializationResult::NoProductsAvailable
                                         : InitializationResult::UnknownError);
}

// ---- products ----

StoreInAppPurchases::Pricings StoreInAppPurchases::GetProductPricings() const {
    Pricings pricings;
    for (const engine::StoreProduct& product : _store->Products()) {
        if (product.Available) {
            pricings.Priced.push_back({product.Id, product.Title, product.Description, product.FormattedPrice,
                                       product.CurrencyCode, product.Price});
        } else {
            pricings.Unavailable.push_back(product.Id);
        }
    }
    return pricings;
}

// Calls done with true when the store reports no error. The store may answer after this object is
// gone; the handle then tests false and done is not called, which is why callers can capture a
// plain this in it.
void StoreInAppPurchases::Fetch(const std::vector<AppStoreProductId>& productIds, std::function<void(bool)> done) {
    _store->FetchProducts(productIds,
                          [self = engine::Handle<StoreInAppPurchases>(this), done](const std::string& error) {
                              if (!self) return;
                              if (!error.empty())
                                  Logging::LogWarning("Failed to fetch additional products! Reason: " + error);
                              done(error.empty());
                          });
}

// A single request without retries. onFail runs only when the fetch itself fails; a product that
// is still unavailable after a successful fetch does not count as a failure here.
void StoreInAppPurchases::FetchAdditionalProducts(const std::vector<AppStoreProductId>& productIds,
                                                  std::function<void()> onFail) {
    StockStandIn(productIds);
    Fetch(productIds, [this, onFail](bool fetched) {
        if (!fetched) return Fire(onFail);
        // The listener receives every priced product, not just the ones asked for in this call.
        _listener->OnAdditionalProductsReceived(GetProductPricings().Priced);
        Logging::LogInfo("Successfully fetched all missing products!");
    });
}

// Attempts count from 1 and each waits attempt times the configured delay. With 3 retries and a
// delay of 5 seconds the pauses are 5, 10 and 15 seconds; attempt 4 then exceeds the limit and
// reports the products as missing.
void StoreInAppPurchases::RetryFetchMissingProducts(const std::vector<AppStoreProductId>& missing, int32_t attempt) {
    const auto config = _configurationManager->LogicConfiguration();
    if (attempt > config->Shop->RetriesWhenProductsAreMissing) {
        Logging::LogWarning("Remaining unavailable products after all " + std::to_string(attempt - 1) +
                            " retries: " + ListProductIds(missing) + ".");
        return _listener->OnProductsMissing();
    }
    Logging::LogInfo("Remaining unavailable products: " + ListProductIds(missing) + ". Attempt " +
                     std::to_string(attempt));
    const auto delay = static_cast<float>(attempt * config->Shop->MissingProductsRetryDelaySeconds);
    // The list and the attempt are captured by copy, since the references would no longer be valid
    // when the delay ends.
    BehaviourExtension::ExecuteDelayedAction(*this, delay, [=, this] { FetchMissingProducts(missing, attempt); });
}

void StoreInAppPurchases::FetchMissingProducts(const std::vector<AppStoreProductId>& missing, int32_t attempt) {
    Fetch(missing, [=, this](bool fetched) {
        // A failed fetch uses up an attempt too, and the same list is asked for again.
        if (!fetched) return RetryFetchMissingProducts(missing, attempt + 1);
        const Pricings pricings = GetProductPricings();
        // The listener hears only of progress: if 3 were missing and 1 still is, it gets the new
        // list; if 3 still are, it gets nothing. Either way the next attempt asks only for what
        // remains.
        if (pricings.Unavailable.size() < missing.size()) _listener->OnAdditionalProductsReceived(pricings.Priced);
        if (pricings.Unavailable.empty()) return Logging::LogInfo("Successfully fetched all missing products!");
        RetryFetchMissingProducts(pricings.Unavailable, attempt + 1);
    });
}

// ---- purchases ----

void StoreInAppPurchases::StartPurchase(const std::string& productId) {
    Logging::LogInfo("Store: purchasing " + productId + " for account " + AccountId());
    _store->Purchase(productId, AccountId());
}

const std::string& StoreInAppPurchases::AccountId() {
    // The hash is made only while the stored value is empty, and later calls return the stored
    // one. Making it needs the listener, so Init must have run.
    if (_accountId.Value().empty()) _accountId.SetValue(ObfuscatedAccountId(_listener->PlayerId()));
    return _accountId.Value();
}

bool StoreInAppPurchases::IsOnOrder(const std::string& productId) {
    // Before Init there is no store, and the answer is false without reaching AccountId, which
    // would need the listener.
    return _store && _store->IsOnOrder(productId, AccountId());
}

engine::PurchaseAnswer StoreInAppPurchases::OnPurchase(const engine::StoreProduct& product) {
    const InAppPurchaseData purchase{product.Id, product.TransactionId};
    Logging::LogInfo("Store: processing purchase, " + purchase.ToString());
    // Without a transaction id ConfirmPurchase could never name this purchase, so it is reported
    // as failed and completed at once instead of staying pending.
    if (purchase.TransactionId.empty()) {
        _listener->OnPurchaseFailed(product.Id, "TransactionMissing", "AppStore provided no transactionId", false,
                                    false);
        return engine::PurchaseAnswer::Complete;
    }
    // A purchase made for another account is left pending and not handed to this game. One that
    // carries no account id is treated as this game's own.
    if (!product.AccountId.empty() && product.AccountId != AccountId()) {
        // The store may deliver a transaction again while the game is still working on it; the
        // check keeps it from being processed twice at the same time.
        Logging::LogInfo("Store: " + purchase.TransactionId + " waits for the game that has ordered it");
    } else if (_listener->IsPurchaseProcessing(purchase.TransactionId)) {
        Logging::LogInfo("Process purchase called twice in row with same transactionId " + purchase.TransactionId);
    } else {
        _listener->ProcessPurchase(purchase);
    }
    return engine::PurchaseAnswer::Pending;
}

void StoreInAppPurchases::OnPurchaseFailed(const std::string& productId, engine::PurchaseFailure reason) {
    // With no product to name, the failure is only logged and the listener is not told.
    if (productId.empty())
        return engine::EngineLog::Write(LogKind::Error, "Store: a purchase of no product failed: " + NameOf(reason));
    Logging::LogInfo("Store: purchase of " + productId + " failed: " + NameOf(reason));
    // The last two arguments tell the listener whether the user cancelled and whether the reason
    // is unknown; both are false for any other reason.
    _listener->OnPurchaseFailed(productId, NameOf(reason), "", reason == engine::PurchaseFailure::UserCancelled,
                                reason == engine::PurchaseFailure::Unknown);
}

void StoreInAppPurchases::ConfirmPurchase(const std::string& transactionId) {
    // The store returns false when it has no such purchase; that is logged as an error and the
    // caller is not informed.
    if (!_store->Confirm(transactionId)) {
        return engine::EngineLog::Write(LogKind::Error,
                                        "Store: no purchase to confirm for transactionId " + transactionId);
    }
    Logging::LogInfo("Store: confirmed transactionId " + transactionId);
}

void StoreInAppPurchases::FailPurchase(const std::string& transactionId, bool forceConfirmFailedPurchase) {
    Logging::LogWarning("Store: transactionId " + transactionId + " failed, and is " +
                        (forceConfirmFailedPurchase ? "confirmed as completed" : "not confirmed"));
    // Without force nothing is sent to the store, so the transaction stays unconfirmed.
    if (forceConfirmFailedPurchase) ConfirmPurchase(transactionId);
}

}  // namespace morvik
