// The one way by which dialogs buy a product: for money, for gems or for nothing.
#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/device/engine_log.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// Tells the player of missing gems, and only the log of all else.
bool PassesPurchaseGate(ActivityManager& manager, const std::string& productId, bool closeDialog) {
    // The result is checked in one place, so the caller needs only a yes or no and has no message
    // of its own to show.
    const OperationResult result =
        manager.ProgressManager().CurrentProgress().Shop->CanPurchaseProduct(productId, true, false);
    if (result == OperationResult::NotEnoughGems) {
        // The open dialog goes first, so that the one about gems does not lie over it.
        if (closeDialog && manager.CurrentDialog()) manager.ResumeParentActivity();
        ShowOutOfGoldDialog(manager);
    } else if (result != OperationResult::Ok) {
        engine::EngineLog::Write(LogKind::Error, "Purchase failed for " + productId + ", result: " + NameOf(result));
    }
    return result == OperationResult::Ok;
}

bool IsInRunningOffer(const ShopLogic& shop, const std::string& productId) {
    // One slot is enough. An expired offer does not count, even if it has items left.
    return std::ranges::any_of(OfferSlotOrder, [&](OfferType type) {
        const OfferState& slot = *shop.OfferStateOfType(type);
        return !slot.Expired() && slot.AvailableItems(productId) > 0;
    });
}

}  // namespace

void StartPurchaseIfPossible(ActivityManager& screens, const ProductDefinition& product,
                             std::shared_ptr<const PurchasePayload> payload, std::function<void()> updateState) {
    // A refusal ends here, and updateState is not fired.
    if (!PassesPurchaseGate(screens, product.Id, true)) return;
    if (product.IsRealMoneyProduct()) {
        // Only a payment with money uses the payload; the other two ways leave it aside.
        Registry::GetOnlyIfNoOtherWay<InAppPurchasesManager>().Purchase(product.Id, payload.get());
    } else if (product.GoldPrice > 0) {
        // The answer comes after this function has returned, so the lambda copies the id and keeps
        // no reference to the product.
        ShowConsumeGoldConfirmationDialog(
            screens, product.GoldPrice,
            [&screens, id = product.Id, ofOffer = product.ProductType() == ProductType::Offer, updateState] {
                // The offer may have ended while the question was open.
                if (ofOffer && !IsInRunningOffer(*screens.ProgressManager().CurrentProgress().Shop, id))
                    return ShowProductSoldoutDialog(screens);
                // The gems may have been spent since the first check. This time no dialog is
                // closed.
                if (!PassesPurchaseGate(screens, id, false)) return;
                screens.ProgressManager().PurchaseProduct(id);
                Fire(updateState);
            });
    } else {
        screens.ProgressManager().PurchaseProduct(product.Id);
    }
    // For gems this fires while the question is still open, and the lambda fires it again after
    // the purchase.
    Fire(updateState);
}

}  // namespace morvik
