/*
 * Plays a shop whose orders survive a restart. Start has to come first, since it opens the
 * preferences in which the other calls keep orders. A purchase becomes an order, Charge gives it a
 * transaction id, and Report hands it to OnPurchase; the order stays until Confirm removes it, so
 * one that was not completed is reported again at a later Start. A deferred order has an empty
 * transaction id and waits for PayDeferred or RefuseDeferred.
 */
#include "engine/services/store.h"

#include <algorithm>
#include <sstream>

#include "engine/device/device.h"

namespace morvik::engine {

void StoreStandIn::Start(const std::vector<std::string>& productIds) {
    Record("Start", static_cast<int64_t>(productIds.size()));
    _saved = Preferences::InFile(Folders::Private() + "/store");
    LoadOrders();
    Answer([this, productIds] {
        if (StartFailure) {
            StartFailed.Fire(*StartFailure, "");
            return;
        }
        AddProducts(productIds);
        Started.Fire();
        // Loops over a copy, because Report may confirm an order and so erase it from _orders.
        for (const Order& order : std::vector(_orders)) {
            if (!order.TransactionId.empty()) Report(order);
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
    Answer([this, id = std::string(productId), account = std::string(accountId)] {
        const auto product = std::ranges::find(_products, id, &StoreProduct::Id);
        // Used up by this purchase, so it does not touch the next one. A failure set here wins
        // over the checks below.
        auto failure = std::exchange(NextPurchase, std::nullopt);
        if (!failure && (product == _products.end() || !product->Available))
            failure = PurchaseFailure::ProductUnavailable;
        if (!failure && IsOnOrder(id, account)) failure = PurchaseFailure::ExistingPurchasePending;
        if (failure) {
            PurchaseFailed.Fire(id, *failure);
            return;
        }
        Order& order = _orders.emplace_back(Order{id, account, ""});
        if (!std::exchange(DeferNextPurchase, false)) return Charge(order);
        SaveOrders();
        PurchaseDeferred.Fire(*product);
    });
}

bool StoreStandIn::IsOnOrder(std::string_view productId, std::string_view accountId) const {
    return std::ranges::any_of(_orders, [&](const Order& order) {
        // An order kept without an account blocks the product for every account.
        return order.ProductId == productId && (order.AccountId == accountId || order.AccountId.empty());
    });
}

void StoreStandIn::PayDeferred() {
    const auto unpaid = [this] { return std::ranges::find(_orders, "", &Order::TransactionId); };
    // Searched anew each time, as Charge may lead to Confirm, which erases from _orders and makes
    // iterators invalid. Each Charge fills in one empty transaction id, which brings the loop to
    // its end.
    for (auto order = unpaid(); order != _orders.end(); order = unpaid()) Charge(*order);
}

void StoreStandIn::RefuseDeferred() {
    const std::vector<Order> orders = _orders;
    // Taken out before the first event fires, so a listener that buys the product again does not
    // meet the old order.
    std::erase_if(_orders, [](const Order& order) { return order.TransactionId.empty(); });
    SaveOrders();
    for (const Order& order : orders) {
        if (order.TransactionId.empty()) PurchaseFailed.Fire(order.ProductId, PurchaseFailure::PaymentDeclined);
    }
}

void StoreStandIn::Charge(Order& order) {
    const int32_t count = _saved->GetInt("count", 0) + 1;
    _saved->SetInt("count", count);
    // Unlike any other, after restarts and on the player's other devices too: no transaction is delivered twice.
    order.TransactionId = "transaction-" + std::to_string(count) + "-" + Device::Current().UniqueId;
    // Stored before it is reported, so that the order is not lost if the program ends during the
    // report.
    SaveOrders();
    _saved->Save();
    // Report gets a copy, since Confirm may erase the order that the reference points to.
    Report(Order(order));
}

bool StoreStandIn::Confirm(std::string_view transactionId) {
    Record("Confirm", transactionId);
    const bool known =
        std::erase_if(_orders, [&](const Order& order) { return order.TransactionId == transactionId; }) > 0;
    SaveOrders();
    return known;
}

void StoreStandIn::AddProducts(const std::vector<std::string>& ids) {
    for (const std::string& id : ids) {
        std::erase_if(_products, [&id](const StoreProduct& product) { return product.Id == id; });
        const auto special = Catalogue.find(id);
        StoreProduct product = special == Catalogue.end() ? StoreProduct{.Title = id} : special->second;
        product.Id = id;
        _products.push_back(std::move(product));
        // As an earlier build has kept it, without the account.
        if (const auto transaction = _saved->GetString(id)) {
            _orders.push_back({id, "", *transaction});
            SaveOrders();
            // Otherwise the next AddProducts with this id would add the same order again.
            _saved->Delete(id);
        }
    }
}

// One a line: product, account, transaction.
void StoreStandIn::LoadOrders() {
    _orders.clear();
    if (const auto deferred = _saved->GetString("deferred")) _orders.push_back({*deferred, "", ""});  // see AddProducts
    std::istringstream lines(_saved->GetString("orders", ""));
    for (std::string line; std::getline(lines, line);) {
        // In "gems_1 player-7 transaction-1-a" the spaces are at 6 and 15, so the account is the 8
        // characters from 7. A deferred line ends in a space and gives an empty transaction.
        // Product ids and transaction ids must hold no spaces.
        const size_t account = line.find(' '), transaction = line.rfind(' ');
        _orders.push_back({line.substr(0, account), line.substr(account + 1, transaction - account - 1),
                           line.substr(transaction + 1)});
    }
    SaveOrders();
    _saved->Delete("deferred");
}

void StoreStandIn::SaveOrders() {
    std::string lines;
    for (const Order& order : _orders)
        lines += order.ProductId + " " + order.AccountId + " " + order.TransactionId + "\n";
    _saved->SetString("orders", lines);
}

void StoreStandIn::Report(const Order& order) {
    const auto known = std::ranges::find(_products, order.ProductId, &StoreProduct::Id);
    // Without a known product or a listener the order simply stays for a later Start.
    if (known == _products.end() || !OnPurchase) return;
    StoreProduct bought = *known;  // the answer may confirm it at once
    bought.TransactionId = order.TransactionId;
    bought.AccountId = order.AccountId;
    if (OnPurchase(bought) == PurchaseAnswer::Complete) Confirm(bought.TransactionId);
}

}  // namespace morvik::engine
