/*
 * Finds offers that are due, gets their asset bundles ready and starts them in the player's
 * progress. A look first claims free bonuses, then tries either the forced offers or the scheduled
 * ones and those tied to progress. Each candidate passes the rules once before its bundles are
 * prepared and again afterwards, because the start happens in a callback that may come much later.
 * Slots with a running offer are kept in a watch list, and RefreshOffersIfNeeded looks again once
 * one of them has stopped ticking.
 */
#include "screens/shop/offers/offers_manager.h"

#include <algorithm>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/debug_manager.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/build_info.h"
#include "engine/device/engine_log.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/client_data/offer_client_data.h"

namespace morvik {

COMPONENT_FIELDS(OffersManager) = {INJECT(_gameProgressManager), INJECT(_configurationManager),
                                   INJECT(_inAppPurchasesManager)};

// Read afresh at each use rather than kept, since purchases and offer starts go through the
// manager and the state may be replaced.
const GameProgress& OffersManager::Progress() const { return _gameProgressManager->CurrentProgress(); }

void OffersManager::InitActiveOffers() {
    // Emptied first, so that a second call does not list a slot twice.
    _watchedSlots.clear();
    for (const OfferType type : OfferSlotOrder) {
        if (Progress().Shop->OfferStateOfType(type)->HasActiveOffer()) _watchedSlots.push_back(type);
    }
}

void OffersManager::RefreshOffersIfNeeded(const Action& onOfferReady) {
    const auto runs = [this](OfferType type) {
        return Progress().Shop->OfferStateOfType(type)->OfferTimer().Ticking();
    };
    // all_of also holds for an empty list, so with nothing watched this returns without a look.
    if (!_gameProgressManager->CanModifyProgress() || std::ranges::all_of(_watchedSlots, runs)) return;
    // Must come before the look: an offer whose bundles are ready may start during it and add its
    // slot, which a later clear would lose. It also keeps the ended slot from causing a new look
    // at each call while a download is under way.
    _watchedSlots.clear();
    PrepareOffersIfNeeded(onOfferReady);
}

// It was earned with the last purchase, and the next offer of its slot would replace it.
void OffersManager::ClaimFreeBonuses() {
    for (const OfferType type : OfferSlotOrder) {
        const OfferState& slot = *Progress().Shop->OfferStateOfType(type);
        if (!slot.BonusProductActivated || !slot.NotAllSoldOut()) continue;
        // The id is a copy, so it stays valid while the purchase below changes the slot it came
        // from.
        const std::string id = slot.ProductIds().front();
        if (!Progress().Config->Shop->GetProduct(id).IsFree()) continue;
        // Another slot that holds the same may speak for it, on other servers also when it is sold out there.
        if (Progress().Shop->CanPurchaseProduct(id, false, false) == OperationResult::Ok)
            _gameProgressManager->PurchaseProduct(id);
    }
}

// ---- which to try ----

void OffersManager::PrepareOffersIfNeeded(const Action& onOfferReady) {
    if (!_gameProgressManager->CanModifyProgress()) return;
    // Stands before the switch that skips offers, so an earned bonus is claimed even when no new
    // offer is wanted.
    ClaimFreeBonuses();
    if (DebugManager::SkipOffers) return;
    const auto rules = Progress().Config;
    const ShopConfiguration& shop = *rules->Shop;
    if (Progress().Shop->ShowForcedOffers(BuildInfo::Build)) {
        // Several forced entries may share a type. The set keeps each type once, because
        // PrepareForcedOffers handles the whole ring of a type in one go.
        OrderedSet<OfferType> types;
        for (const ForcedOfferEntry& entry : shop.ForcedOffers) types.Add(shop.GetOffer(entry.Id).OfferType());
        for (const OfferType type : types) PrepareForcedOffers(type, onOfferReady);
        // While forced offers are shown, neither scheduled offers nor those tied to progress are
        // tried.
        return;
    }
    for (const ScheduledOfferEntry* entry : shop.GetActiveScheduledOffers(Progress().Time)) {
        // The run keeps the start from the schedule, not the present time, so a player who comes
        // late does not shift the window. With a start of 1000 and an end of 87400 the duration is
        // 86400, whenever the offer is picked up.
        const auto duration = static_cast<int32_t>(entry->EndTime() - entry->StartTime());
        PrepareBundlesAndStartOfferIfReady({entry->Id, entry->StartTime(), duration, entry->CustomContent},
                                           onOfferReady);
    }
    PrepareFirstProgressOffer<PlayerProgressOfferDefinition>(onOfferReady);
    PrepareFirstProgressOffer<LevelProgressOfferDefinition>(onOfferReady);
}

// Those of one type form a ring: each follows the one before it, and the first follows anything else.
void OffersManager::PrepareForcedOffers(OfferType type, const Action& onOfferReady) {
    const auto rules = Progress().Config;
    const ShopConfiguration& shop = *rules->Shop;
    const std::vector<ForcedOfferEntry> ring = GLH::Where(
        shop.ForcedOffers, [&](const ForcedOfferEntry& entry) { return shop.GetOffer(entry.Id).OfferType() == type; });
    // Goes backwards, so that the entry whose predecessor is current is tried before the first
    // one, which has no condition and serves as the fallback. With the ring A, B, C and B current,
    // C is tried first; with C current, neither C nor B fits and A is tried. If the rules refuse
    // C, the search goes on down to A. An empty ring does nothing.
    for (size_t i = ring.size(); i-- > 0;) {
        if (i > 0 && Progress().Shop->OfferStateOfType(type)->CurrentOfferId != ring[i - 1].Id) continue;
        const ForcedOfferEntry& entry = *std::ranges::find(ring, ring[i].Id, &ForcedOfferEntry::Id);
        if (PrepareBundlesAndStartOfferIfReady({entry.Id, 0, shop.ForcedOffersDurationSeconds, entry.CustomContent},
                                               onOfferReady))
            return;
    }
}

// Tries the offers of one class in the order of the catalogue and stops at the first that the
// rules accept; TryAs gives null for the other classes. Stopping means that preparation has begun,
// not that the offer has started: if StartOfferIfReady turns it down later, the next one is not
// tried until another look.
template <class Offer>
void OffersManager::PrepareFirstProgressOffer(const Action& onOfferReady) {
    const auto rules = Progress().Config;
    for (const auto& definition : rules->Shop->Offers.Values()) {
        const Offer* const offer = definition->template TryAs<Offer>();
        if (offer && PrepareBundlesAndStartOfferIfReady({offer->Id, Progress().Time, offer->Duration}, onOfferReady))
            return;
    }
}

// ---- starting one ----

bool OffersManager::PrepareBundlesAndStartOfferIfReady(const Run& run, const Action& offerReady) {
    // Asked before any bundle is prepared, so that a refused offer costs no download and the
    // caller can go on to its next candidate.
    if (!Progress().Shop->CanStartOffer(run.OfferId, BuildInfo::Build)) return false;
    if (!_configurationManager->ShopClientConfiguration().OffersClientData(run.OfferId))
        return false;  // nobody could see it
    std::vector<std::string> bundles = CommonUtils::GetOfferBundleDependencies(run.OfferId, *_configurationManager);
    // The callback may run after the manager is gone, so it holds a handle and tests it instead of
    // using a bare pointer. The run and the caller's action are copied, since the references
    // passed in end with this call.
    AssetBundlesManager::PrepareBundlesAndPerformAction(bundles,
                                                        [self = engine::Handle<OffersManager>(this), run, offerReady] {
                                                            // Whether progress may be modified can have changed
                                                            // while the bundles were loading.
                                                            if (self && self->_gameProgressManager->CanModifyProgress())
                                                                self->StartOfferIfReady(run, offerReady);
                                                        });
    // True says only that the rules accepted the offer and its bundles were asked for; the checks
    // in StartOfferIfReady may still stop it.
    return true;
}

// A download may have taken long, and another look may have been quicker: all is checked anew.
void OffersManager::StartOfferIfReady(const Run& run, const Action& offerReady) {
    // The configuration may have changed in the meantime, so the id is looked up before GetOffer
    // is asked for it.
    if (!Progress().Config->Shop->Offers.ContainsKey(run.OfferId)) return;
    if (!_inAppPurchasesManager->CanMakePurchases() || !Progress().Shop->CanStartOffer(run.OfferId, BuildInfo::Build))
        return;
    const OfferDefinition& offer = Progress().Config->Shop->GetOffer(run.OfferId);
    if (!AllProductsCanBePurchased(offer)) return;
    // From here on RefreshOffersIfNeeded notices when this run ends.
    _watchedSlots.push_back(offer.OfferType());
    _gameProgressManager->StartOffer(run.OfferId, run.StartTime, run.Duration, run.CustomContent);
    // Comes last, so that the caller's action finds the offer already started.
    Fire(offerReady);
}

// Counts the failures instead of stopping at the first, so that each missing product gets its line
// in the log. One failure is enough to hold the offer back; an offer without products passes.
bool OffersManager::AllProductsCanBePurchased(const OfferDefinition& offer) const {
    return GLH::Count(offer.Products,
                      [this](const ProductIdWithAmount& line) { return !ProductCanBePurchased(line.Id); }) == 0;
}

// A product with a gold price or a free one needs no entry in the store; any other must be known
// to the purchases manager. Both kinds of missing product hold the offer back, but the log gets a
// line only for an active one.
bool OffersManager::ProductCanBePurchased(const std::string& productId) const {
    const ProductDefinition& product = Progress().Config->Shop->GetProduct(productId);
    if (product.GoldPrice > 0 || product.IsFree() || _inAppPurchasesManager->GetInAppPurchase(productId)) return true;
    if (product.Active()) engine::EngineLog::Write(LogKind::Error, "Product doesn't exist in shop: " + productId);
    return false;
}

}  // namespace morvik
