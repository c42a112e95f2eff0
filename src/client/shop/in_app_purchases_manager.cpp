#include "client/shop/in_app_purchases_manager.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/session/server_connector.h"
#include "client/session/server_settings.h"
#include "client/shop/store_in_app_purchases.h"
#include "core/support/logging.h"
#include "core/support/string_utils.h"
#include "engine/device/engine_log.h"
#include "engine/scene/object.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "net/messages/shop_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

namespace {

constexpr const char* RejectedErrorId = "RejectedBasedOnProgress";
constexpr const char* UnavailableErrorId = "PurchasingUnavailable";

bool HoldsTransaction(const std::vector<InAppPurchaseData>& purchases, const std::string& transactionId) {
    return std::ranges::find(purchases, transactionId, &InAppPurchaseData::TransactionId) != purchases.end();
}

// Of each of these kinds the player has one at a time, whichever of its products he buys.
bool IsSameThing(const ProductDefinition& one, const ProductDefinition& other) {
    const auto isBoost = [](const ProductDefinition& product) {
        const auto* const vip = product.TryAs<VipPackageOfferProductDefinition>();
        return vip && vip->IsBoost();
    };
    if (one.Id == other.Id || (isBoost(one) && isBoost(other))) return true;
    return one.ProductType() == other.ProductType() &&
           (one.ProductType() == ProductType::SeasonPass || one.ProductType() == ProductType::PiggyBankStash);
}

bool AwaitsServer(const GameProgressManager& manager, const std::string& transactionId) {
    return std::ranges::any_of(manager.GetUnsentOperations(), [&](const std::shared_ptr<Operation>& operation) {
        const auto* const purchase = dynamic_cast<const PurchaseProductOperation*>(operation.get());
        return purchase && purchase->TransactionId == transactionId;
    });
}

}  // namespace

COMPONENT_FIELDS(InAppPurchasesManager) = {INJECT(_configurationManager), INJECT(_gameProgressManager),
                                           INJECT(_serverConnector)};

// ---- starting ----

void InAppPurchasesManager::Initialize() {
    _store = &Owner().Add<StoreInAppPurchases>();
    _subscriptions.push_back(
        _configurationManager->OnConfigurationUpdated.Subscribe([this] { OnConfigurationUpdated(); }));
    _subscriptions.push_back(AppFlow::AskIfBusy.Subscribe([this](bool* busy) { *busy |= _purchaseInProgress; }));
    FeatureStatus::CanMakePurchases.Answer = [this] { return CanMakePurchases(); };
    _gameProgressManager->FindStorePrice =
        [this](const std::string& productId) -> std::optional<GameProgressManager::StorePrice> {
        const InAppPurchase* const product = GetInAppPurchase(productId);
        if (!product) return std::nullopt;
        return GameProgressManager::StorePrice{product->CurrencyCode, product->Price};
    };
    StartRoutine(StartStoreWhenReady());
    ZorBehaviour::Initialize();
}

void InAppPurchasesManager::OnDestroyed() {
    _subscriptions.clear();
    FeatureStatus::CanMakePurchases.Answer = {};
    if (_gameProgressManager) _gameProgressManager->FindStorePrice = {};
}

Routine InAppPurchasesManager::StartStoreWhenReady() {
    while (!_serverConnector->MainServiceConnected()) co_yield NextFrame{};
    while (!_gameProgressManager->HasValidGameProgress()) co_yield NextFrame{};
    while (!engine::Services::Current().Gaming->Started()) co_yield NextFrame{};
    _store->Init(GetRealMoneyProductIds(), *this);
}

std::vector<AppStoreProductId> InAppPurchasesManager::GetRealMoneyProductIds() const {
    std::vector<AppStoreProductId> ids;
    for (const auto& [id, product] : _configurationManager->LogicConfiguration()->Shop->Products) {
        if (product->IsRealMoneyProduct() && product->Active()) ids.push_back(id);
    }
    return ids;
}

void InAppPurchasesManager::OnInitialized(const std::vector<InAppPurchase>& products) {
    _initializationResult = InitializationResult::OK;
    Logging::LogInfo("IAPM: InAppPurchaseManager initialised, available products: " + std::to_string(products.size()) +
                     " Embargoed: " + TextForm(_serverConnector->ConnectionBasedConfig().Embargoed));
    AddInAppPurchases(products);
}

void InAppPurchasesManager::OnAdditionalProductsReceived(const std::vector<InAppPurchase>& products) {
    Logging::LogInfo("IAPM: InAppPurchaseManager additional products received: " +
                     std::to_string(std::ssize(products) - std::ssize(_inAppPurchases)));
    AddInAppPurchases(products);
}

void InAppPurchasesManager::AddInAppPurchases(const std::vector<InAppPurchase>& products) {
    _inAppPurchases.clear();
    for (const InAppPurchase& product : products) _inAppPurchases[product.ProductId] = product;
    OnInAppPurchasesReceived.Fire();
    FeatureStatus::InAppPurchasesReceived.Fire();
}

void InAppPurchasesManager::OnInitializationError(InitializationResult result) {
    Logging::LogWarning("InAppPurchaseManager initialization failed " + NameOf(result));
    _inAppPurchases.clear();
    _initializationResult = result;
}

void InAppPurchasesManager::OnConfigurationUpdated() {
    if (_initializationResult != InitializationResult::OK) return;
    std::vector<AppStoreProductId> ids = GetRealMoneyProductIds();
    std::erase_if(ids, [this](const std::string& id) { return _inAppPurchases.contains(id); });
    if (ids.empty()) return;
    _store->FetchAdditionalProducts(ids, [this] { RestartWanted.Fire("Failed to fetch new products", true); });
}

// ---- what screens ask ----

PurchasingStatus InAppPurchasesManager::PurchasingStatus() const {
    using Status = morvik::PurchasingStatus;
    switch (_initializationResult) {
        case InitializationResult::Uninitialized: return Status::Uninitialized;
        case InitializationResult::NoProductsAvailable: return Status::NoProductsAvailable;
        case InitializationResult::PurchasingUnavailable: return Status::PurchasingUnavailable;
        case InitializationResult::UnknownError: return Status::InitializationError;
        case InitializationResult::OK: break;
    }
    if (_inAppPurchases.empty()) return Status::NoProductsAvailable;
    if (!_serverConnector->MainServiceConnected()) return Status::NoServerConnection;
    if (!_gameProgressManager->HasValidGameProgress()) return Status::NoGameProgress;
    if (!_gameProgressManager->CurrentProgress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding))
        return Status::OnboardingNotCompleted;
    return _serverConnector->ConnectionBasedConfig().Embargoed ? Status::Embargoed : Status::Ok;
}

const InAppPurchase* InAppPurchasesManager::GetInAppPurchase(const std::string& productId) const {
    const auto found = _inAppPurchases.find(productId);
    return found == _inAppPurchases.end() ? nullptr : &found->second;
}

std::string InAppPurchasesManager::GetFormattedPrice(const InAppPurchase* inAppPurchase) {
    if (!inAppPurchase) return "???";
    const std::string& price = inAppPurchase->FormattedPrice;
    return StringUtils::ToLowerInvariant(price).ends_with("rub") ? price.substr(0, price.size() - 3) + "₽" : price;
}

// The store goes on knowing what the rules have taken out.
std::optional<double> InAppPurchasesManager::GetPrice(const std::string& productId) const {
    const bool isOnSale = _configurationManager->LogicConfiguration()->Shop->Products.ContainsKey(productId);
    const InAppPurchase* const product = isOnSale ? GetInAppPurchase(productId) : nullptr;
    return product ? std::optional(product->Price) : std::nullopt;
}

// ---- buying ----

void InAppPurchasesManager::Purchase(const std::string& productId, const PurchasePayload* payload) {
    Logging::LogInfo("IAPM: Started to purchase product " + productId +
                     " canMakePurchases: " + TextForm(CanMakePurchases()));
    if (!CanMakePurchases()) return ShowPurchaseStatusMessage();
    if (_purchaseInProgress) return engine::EngineLog::Write(LogKind::Error, "IAPM: Concurrent purchase call");
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    const OperationResult verdict = progress.Shop->CanPurchaseProduct(productId, true, false);
    if (verdict != OperationResult::Ok) {
        MessageRaised.Fire(PurchaseMessage{PurchaseMessage::Kind::Refused});
        return Logging::LogWarning("IAPM: Tried starting a purchase for " + productId +
                                   ", but shop logic returned operation result " + NameOf(verdict));
    }
    if (IsOnOrder(productId)) return MessageRaised.Fire(PurchaseMessage{PurchaseMessage::Kind::OnOrder});
    // What he pays for is written down, since the rules may change before the store has answered. The bags of a stash
    // are, if there are any, by the dialog that shows them.
    const ProductType type = progress.Config->Shop->GetProduct(productId).ProductType();
    if (payload) {
        _gameProgressManager->AddPendingPurchaseProductPayload(*payload);
        _gameProgressManager->PersistState();  // the app may be ended behind the store's sheet, and his choice with it
    } else if (type != ProductType::PiggyBankStash) {
        _gameProgressManager->AddPendingPurchaseProductPayload(
            PurchasePayload::ForUserSelectableItemOffer(productId, 0));
    }
    _purchaseInProgressProduct = productId;
    UpdatePurchaseInProgress(true);
    AnalyticsManager::TrackPurchaseStart(GetInAppPurchase(productId));
    _store->StartPurchase(productId);
}

void InAppPurchasesManager::UpdatePurchaseInProgress(bool value) {
    if (std::exchange(_purchaseInProgress, value) == value) return;
    Logging::LogInfo("IAPM: Updating purchase in progress: " + TextForm(value) +
                     " product: " + _purchaseInProgressProduct);
    if (!value) _purchaseInProgressProduct.clear();
    OnPurchasingStatusChanged.Fire();
}

void InAppPurchasesManager::OnPurchaseFailed(const std::string& productId, const std::string& errorId,
                                             const std::string& errorDetails, bool cancelledByUser, bool unknownError) {
    FailTransaction(std::nullopt, productId, errorId, errorDetails, !cancelledByUser && !unknownError);
}

void InAppPurchasesManager::FailTransaction(const std::optional<std::string>& transactionId,
                                            const std::string& productId, const std::string& errorId,
                                            const std::string& errorDetails, bool showError) {
    const std::string line = "IAPM: Failed transaction: " + transactionId.value_or("") + ", product: " + productId +
                             ", errorId: " + errorId + ", errorDetails: " + errorDetails;
    showError ? engine::EngineLog::Write(LogKind::Error, line) : Logging::LogInfo(line);
    if (transactionId) _store->FailPurchase(*transactionId, false);
    if (showError) {
        using enum PurchaseMessage::Kind;
        AnalyticsManager::TrackPurchaseFailure(productId, errorId, errorDetails);
        MessageRaised.Fire(PurchaseMessage{errorId == UnavailableErrorId ? Unavailable
                                           : errorId == RejectedErrorId  ? Rejected
                                                                         : Invalid,
                                           transactionId});
    }
    const bool wasOnOrder = !_purchaseInProgress;
    UpdatePurchaseInProgress(false);
    if (wasOnOrder) OnPurchasingStatusChanged.Fire();
}

bool InAppPurchasesManager::IsOnOrder(const std::string& productId) const {
    if (_initializationResult != InitializationResult::OK || productId == _purchaseInProgressProduct) return false;
    const auto& products = _configurationManager->LogicConfiguration()->Shop->Products;
    const auto* const product = products.TryGetValue(productId);
    return product && std::ranges::any_of(_inAppPurchases, [&](const auto& sold) {
               const auto* const other = products.TryGetValue(sold.first);
               return other && IsSameThing(**product, **other) && _store->IsOnOrder(sold.first);
           });
}

std::string InAppPurchasesManager::PlayerId() const { return _serverConnector->PlayerId(); }

// ---- delivering ----

bool InAppPurchasesManager::IsPurchaseProcessing(const std::string& transactionId) const {
    return HoldsTransaction(_pendingPurchases, transactionId);
}

// What is delivered before the server has seen the state may be lost with it, and would be thanked for twice.
bool InAppPurchasesManager::CanDeliver() const {
    return CanProcessPurchases() && _gameProgressManager->IsAgreedWithServer();
}

void InAppPurchasesManager::ProcessPurchase(const InAppPurchaseData& purchaseData) {
    CanDeliver() ? CompleteValidTransaction(purchaseData) : MarkPurchaseAsPending(purchaseData);
}

void InAppPurchasesManager::MarkPurchaseAsPending(const InAppPurchaseData& purchase) {
    if (IsPurchaseProcessing(purchase.TransactionId)) {
        engine::EngineLog::Write(LogKind::Error, "IAPM: Transaction is already pending: " + purchase.TransactionId);
    } else {
        _pendingPurchases.push_back(purchase);
        if (!CanProcessPurchases())
            MessageRaised.Fire(PurchaseMessage{PurchaseMessage::Kind::Pending, purchase.TransactionId});
    }
    UpdatePurchaseInProgress(false);
}

void InAppPurchasesManager::CompleteValidTransaction(const InAppPurchaseData& purchase) {
    const auto& [productId, transactionId] = purchase;
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    const bool isSold = GetInAppPurchase(productId) && progress.Config->Shop->Products.ContainsKey(productId);
    if (!isSold && !progress.Shop->IsOrdered(productId)) {
        return FailTransaction(transactionId, productId, "UnknownProduct", "Unknown productId " + productId,
                               _inAppPurchases.empty());
    }
    if (progress.Shop->CanApplyTransaction(transactionId, productId) == OperationResult::NoOpTransaction) {
        Logging::LogInfo("IAPM: Transaction " + transactionId + " resulted in a no-op, no revenue is tracked");
    } else if (!Deliver(purchase)) {
        return;
    }
    if (!HoldsTransaction(_deliveredPurchases, transactionId)) _deliveredPurchases.push_back(purchase);
    _gameProgressManager->TriggerProgressRefresh();
    PurchaseDelivered.Fire();
    UpdatePurchaseInProgress(false);
}

bool InAppPurchasesManager::Deliver(const InAppPurchaseData& purchase) {
    const auto& [productId, transactionId] = purchase;
    const ShopLogic& shop = *_gameProgressManager->CurrentProgress().Shop;
    if (!shop.IsOrdered(productId) && shop.CanPurchaseProduct(productId, true, false) == OperationResult::SoldOut) {
        FailTransaction(transactionId, productId, RejectedErrorId, "Product delivery rejected for " + productId, true);
        return false;
    }
    try {
        BeginWhatIsDue();
        CollectWhatThePassOwes(productId);
        OpenLaterBags(productId);
        _deliveredTransaction = transactionId;
        _gameProgressManager->PurchaseProduct(productId, transactionId);
        _deliveredTransaction.clear();
    } catch (const std::exception& error) {
        _deliveredTransaction.clear();
        // Half a delivery would have marked the transaction as applied.
        _gameProgressManager->RestoreLastGoodProgress();
        Logging::LogWarning(std::string("IAPM: Delivery failed: ") + error.what());
        FailTransaction(transactionId, productId, "DeliveryException", "Unexpected error delivering product", true);
        return false;
    }
    Logging::LogInfo("IAPM: Delivered " + purchase.ToString());
    const InAppPurchase* const sold = GetInAppPurchase(productId);
    if (sold && !_redelivered.contains(transactionId)) AnalyticsManager::TrackPurchase(*sold);
    return true;
}

// The base begins it too, but the player may not be there yet: his pass would be written on a season that is over.
void InAppPurchasesManager::BeginWhatIsDue() {
    if (_gameProgressManager->CurrentProgress().ChallengeSeason->CanStartNewChallengeSeason())
        _gameProgressManager->StartNewChallengeSeason();
}

// Another server may not know that the last reward of a pass comes before the next one's first, which takes its place.
void InAppPurchasesManager::CollectWhatThePassOwes(const std::string& newProductId) {
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    const auto* const product = progress.Config->Shop->Products.TryGetValue(newProductId);
    const auto* const pass = product ? (*product)->TryAs<VipPackageOfferProductDefinition>() : nullptr;
    const auto* const offer = product ? (*product)->TryAs<OfferProductDefinition>() : nullptr;
    const auto isPass = [](const EntityIdWithAmount& held) { return held.Type == EntityType::VipPass; };
    const bool holdsPass = offer && std::ranges::any_of(offer->Contents, isPass);
    const VipPackageState& vip = progress.Shop->VipPackage();
    if ((holdsPass || (pass && !pass->IsBoost())) && !vip.IsActive() && vip.CanCollectRecurringRewards())
        _gameProgressManager->CollectVipPackageRewards(true, false);
}

// Other servers deliver no stash while a bag is closed, and one may have come since the order. The player can still
// choose another thing of it.
void InAppPurchasesManager::OpenLaterBags(const std::string& newProductId) {
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    const auto* const product = progress.Config->Shop->Products.TryGetValue(newProductId);
    const auto* const stash = product ? (*product)->TryAs<PiggyBankStashProductDefinition>() : nullptr;
    if (!stash || progress.Shop->IsOrdered(newProductId)) return;
    const PiggyBankState& piggy = *progress.Shop->PiggyBankState;
    if (piggy.CanClaimStashContents(stash->StashSize) != OperationResult::PendingBagReveal) return;
    for (int32_t index = 0; index < std::ssize(piggy.Bags); index++) {
        if (!piggy.Bags[index].Revealed) _gameProgressManager->ChoosePiggyBankBagItem(index, 0);
    }
}

void InAppPurchasesManager::OnFrame() {
    ResendPendingPurchase();
    ConfirmAcknowledgedPurchases();
}

// One a frame.
void InAppPurchasesManager::ResendPendingPurchase() {
    if (_pendingPurchases.empty() || !CanDeliver()) return;
    const InAppPurchaseData purchase = _pendingPurchases.front();
    _pendingPurchases.erase(_pendingPurchases.begin());
    CompleteValidTransaction(purchase);
}

// Until the server has it, a kill or a conflict can take a delivery back, and only the store remembers it then.
void InAppPurchasesManager::ConfirmAcknowledgedPurchases() {
    if (_deliveredPurchases.empty() || !_gameProgressManager->HasValidGameProgress()) return;
    for (const InAppPurchaseData& purchase : std::exchange(_deliveredPurchases, {})) {
        const std::string& id = purchase.TransactionId;
        const bool isDelivered = _gameProgressManager->CurrentProgress().Shop->Transactions.Contains(id);
        if (AwaitsServer(*_gameProgressManager, id) || (isDelivered && !IsStored(id))) {
            _deliveredPurchases.push_back(purchase);
        } else if (isDelivered) {
            _store->ConfirmPurchase(purchase.TransactionId);
            OnPurchasingStatusChanged.Fire();  // it can be bought again
        } else if (_redelivered.insert(purchase.TransactionId).second) {
            _pendingPurchases.push_back(purchase);
        } else {
            FailTransaction(purchase.TransactionId, purchase.ProductId, "DeliveryRefused",
                            "The server does not take the purchase", true);
        }
    }
}

bool InAppPurchasesManager::IsStored(const std::string& transactionId) {
    constexpr int64_t MillisBetweenQuestions = 1000;
    if (!ServerSettings::Current().IsOwn || _storedTransactions.contains(transactionId)) return true;
    if (_sinceQuestion.Active() && _sinceQuestion.ElapsedMillis() < MillisBetweenQuestions) return false;
    if (!_serverConnector->MainServiceConnected()) return false;
    _sinceQuestion = RealTimer::Start();
    GetPurchaseStoredRequest question;
    question.TransactionId = transactionId;
    _serverConnector->SendMainServiceRequest<GetPurchaseStoredResponse>(
        question,
        [this, transactionId](const GetPurchaseStoredResponse& response) {
            if (!response.IsStored) return;
            _storedTransactions.insert(transactionId);
            _sinceQuestion.Deactivate();
        },
        [](const auto&...) {});  // it is asked again
    return false;
}

}  // namespace morvik
