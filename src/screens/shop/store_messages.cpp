/*
 * Turns the store's events into popups and app actions. A raised message is queued in the popup
 * manager, and ShowStoreMessage picks its dialog when the turn comes. The wait can make a message
 * outdated, so two kinds ask the store again before they show anything. A delivered purchase
 * closes a status dialog that is still on top.
 */
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/services/app_flow.h"
#include "client/services/common_utils.h"
#include "client/shop/in_app_purchases_manager.h"
#include "screens/shop/purchase_reactions.h"
#include "screens/shop/storefront.h"
#include "screens/startup/conductor.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

namespace {

constexpr const char* StoreSupportUrl = "https://morvik.example/store/refunds";
// Limits the id as it is displayed; the lookup for a pending purchase uses the full id.
constexpr int32_t ShownTransactionIdLength = 64;

// The key completes the dialog's name, so "OnOrder" gives "PurchaseStatusOnOrder".
// CloseStatusDialog searches for that prefix, so both places must change together. An empty action
// gives the plain dialog without a second button.
void ShowStoreDialog(const std::string& key, const TextKey& message, ActivityManager::Action moreInfo = {}) {
    ActivityManager& screens = Storefront::Screens();
    if (!moreInfo) return screens.ShowSimpleDialog("PurchaseStatus" + key, "shop.title", message);
    screens.ShowSimpleDialog("PurchaseStatus" + key, "shop.title", message, DialogType::MultiAction,
                             {ButtonInfo("button.ok"), {"button.more_info", std::move(moreInfo)}});
}

void ShowStoreMessage(const PurchaseMessage& message, PurchasingStatus status) {
    const auto aboutTransaction = [&](const std::string& key) -> TextKey {
        // Without an id there is nothing to quote, so the general error text is used instead.
        if (!message.TransactionId) return "purchasing.dialog.error";
        return {key,
                Language::PreventBidiMangling(CommonUtils::Truncate(*message.TransactionId, ShownTransactionIdLength))};
    };
    switch (message.What) {
        using enum PurchaseMessage::Kind;
        case Status:
            if (Storefront::Store().CanMakePurchases()) return;  // it came right before the popup's turn
            // The lower-case status also completes the text key, so a status that can get here
            // needs its own text under "purchasing.dialog.".
            return ShowStoreDialog(Language::Lower(status), "purchasing.dialog." + Language::Lower(status),
                                   AppFlow::OpenSupport);
        case Refused: return ShowStoreDialog("error", "purchasing.dialog.error");
        case Unavailable: return ShowStoreDialog("purchasing_unavailable", "purchasing.dialog.purchasing_unavailable");
        case Invalid: return ShowStoreDialog("Invalid", aboutTransaction("purchasing.dialog.invalid"));
        case Pending:
            if (!Storefront::Store().IsPurchaseProcessing(*message.TransactionId))
                return;  // it came before the popup's turn
            return ShowStoreDialog("Pending", aboutTransaction("purchasing.dialog.pending"), AppFlow::OpenSupport);
        case OnOrder: return ShowStoreDialog("OnOrder", "piggybank.stash.description_ordered");
        case Rejected:
            return ShowStoreDialog("RejectedBasedOnProgress", "purchasing.dialog.purchase_limit.android",
                                   [] { CommonUtils::OpenURL(StoreSupportUrl); });
    }
}

// What it says is no longer true.
void CloseStatusDialog() {
    // Looks at the current activity alone: a status dialog beneath another one stays open.
    Activity* const top = Storefront::Screens().CurrentActivity();
    if (top && top->Name().find("PurchaseStatus") != std::string::npos) top->Close();
}

}  // namespace

// Storefront::Open has to run first, because Store() dereferences the handle set there.
void ListenToStore(ActivityManager& manager) {
    InAppPurchasesManager& store = Storefront::Store();
    manager.PopupManager().CanProcessPurchases = [] { return Storefront::Store().CanProcessPurchases(); };
    manager.Keep(store.MessageRaised.Subscribe([&manager, &store](const PurchaseMessage& message) {
        // Both values are copied into the callback, as it can run after the event's message is
        // gone and the store's status has moved on.
        manager.PopupManager().TryEnqueue(PopupType::InstantPopup, [message, status = store.PurchasingStatus()] {
            ShowStoreMessage(message, status);
        });
    }));
    manager.Keep(store.PurchaseDelivered.Subscribe(CloseStatusDialog));
    manager.Keep(store.RestartWanted.Subscribe(Conductor::ForceQuitOnNextSafePause));
}

}  // namespace morvik
