#include "engine/services/store.h"

#include "engine/device/device.h"

namespace morvik::engine {

void StoreStandIn::Start(const std::vector<std::string>& productIds) {
    Record("Start", static_cast<int64_t>(productIds.size()));
    _unconfirmed = Preferences::InFile(Folders::Private() + "/store");
    Answer([this, productIds] {
        if (StartFailure) {
            StartFailed.Fire(*StartFailure, "");
            return;
        }
        AddProducts(productIds);
        Started.Fire();
        for (size_t i = 0; i < _products.size(); i++) {
            if (!_products[i].TransactionId.empty()) Report(_products[i]);
        }
    });
}

void StoreStandIn::FetchProducts(const std::vector<std::string>& ids, std::function<void(std::string)> answer) {
    Record("FetchProducts", static_cast<int64_t>(ids.size()));
    Answer([this, ids, answer = std::move(answer)] {
        if (FetchError.empty()) AddProducts(ids);
        answer(FetchError);
    });
}

void StoreStandIn::Purchase(std::string_view productId, std::string_view accountId) {
    Record("Purchase", productId, accountId);
    Answer([this, id = std::string(productId)] {
        const auto product =
            std::find_if(_products.begin(), _products.end(), [&](const auto& p) { return p.Id == id; });
        auto failure = std::exchange(NextPurchase, std::nullopt);
        if (!failure && (product == _products.end() || !product->Available))
            failure = PurchaseFailure::ProductUnavailable;
        if (!failure && !product->TransactionId.empty()) failure = PurchaseFailure::ExistingPurchasePending;
        if (failure) {
            PurchaseFailed.Fire(id, *failure);
            return;
        }
        if (!std::exchange(DeferNextPurchase, false)) return Charge(*product);
        _unconfirmed->SetString("deferred", id);
        PurchaseDeferred.Fire(*product);
    });
}

bool StoreStandIn::IsDeferred(std::string_view productId) const {
    return _unconfirmed && _unconfirmed->GetString("deferred", "") == productId;
}

std::string StoreStandIn::TakeDeferred() {
    std::string id = _unconfirmed->GetString("deferred", "");
    _unconfirmed->Delete("deferred");
    return id;
}

void StoreStandIn::PayDeferred() {
    const auto product = std::ranges::find(_products, TakeDeferred(), &StoreProduct::Id);
    if (product != _products.end()) Charge(*product);
}

void StoreStandIn::RefuseDeferred() { PurchaseFailed.Fire(TakeDeferred(), PurchaseFailure::PaymentDeclined); }

void StoreStandIn::Charge(StoreProduct& product) {
    const int32_t count = _unconfirmed->GetInt("count", 0) + 1;  // never the same number again, after restarts too
    _unconfirmed->SetInt("count", count);
    product.TransactionId = "transaction-" + std::to_string(count);
    _unconfirmed->SetString(product.Id, product.TransactionId);
    Report(product);
}

void StoreStandIn::Confirm(std::string_view transactionId) {
    Record("Confirm", transactionId);
    Finish(transactionId);
}

void StoreStandIn::Finish(std::string_view transactionId) {
    for (StoreProduct& product : _products) {
        if (product.TransactionId != transactionId) continue;
        _unconfirmed->Delete(product.Id);
        product.TransactionId.clear();
    }
}

void StoreStandIn::AddProducts(const std::vector<std::string>& ids) {
    for (const std::string& id : ids) {
        std::erase_if(_products, [&id](const StoreProduct& product) { return product.Id == id; });
        const auto special = Catalogue.find(id);
        StoreProduct product = special == Catalogue.end() ? StoreProduct{.Title = id} : special->second;
        product.Id = id;
        product.TransactionId = _unconfirmed->GetString(id, "");
        _products.push_back(std::move(product));
    }
}

void StoreStandIn::Report(const StoreProduct& product) {
    const StoreProduct bought = product;  // the answer may confirm it at once
    if (OnPurchase && OnPurchase(bought) == PurchaseAnswer::Complete) Finish(bought.TransactionId);
}

}  // namespace morvik::engine
