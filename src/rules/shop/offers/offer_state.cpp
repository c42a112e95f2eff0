/*
 * Holds what a player's offer slot remembers between sessions and answers whether its offer can
 * still be bought. Starting an offer copies the stock from the configuration and starts the timer;
 * sales then run the stock down, and once nothing is left a bonus product may take its place. The
 * saved offer can outlive the configuration it came from, so lookups are guarded by checks that it
 * still exists there. Init has to come first, since the methods reach configuration and time
 * through the progress it stores.
 */
#include "rules/shop/offers/offer_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

MODEL_MEMBERS(ActiveOfferProduct) = {MEMBER(Id), MEMBER(AvailableItems)};
MODEL_MEMBERS(OfferState) = {
    MEMBER(_duration, Optional),
    MEMBER(CurrentOfferId),
    MEMBER(ActiveProducts, MappedBy("id")),
    MEMBER(Timer),
    MEMBER(ActiveOfferCustomContentId, Optional),
    MEMBER(BonusProductActivated, Optional),
    MEMBER(IgnoreTimer, Optional),
};
MODEL_MEMBERS(EventOfferState) = {};
MODEL_MEMBERS(OfferGroupState) = {MEMBER(GroupId), MEMBER(GroupPurchased), MEMBER(LastOfferTimestamp)};

void OfferState::Init(GameProgress& progress) {
    _gameProgress = &progress;
    Timer.Init(progress);
}

const OfferDefinition& OfferState::OfferConfig() const { return _gameProgress->Config->Shop->GetOffer(CurrentOfferId); }

// Asks the dictionaries directly instead of OfferConfig(), which fails for an offer that has gone.
// An absent or empty content id means there is no custom content to look for.
bool OfferState::IsInRules() const {
    const ShopConfiguration& shop = *_gameProgress->Config->Shop;
    return shop.Offers.ContainsKey(CurrentOfferId) &&
           (IsNullOrEmpty(ActiveOfferCustomContentId) ||
            shop.CustomOfferContents.ContainsKey(*ActiveOfferCustomContentId));
}

bool OfferState::Disabled() const {
    // Has to come first: the OfferConfig() call below needs the offer to exist. An offer that has
    // gone thus counts as disabled.
    if (!IsInRules()) return true;
    const ShopConfiguration& shop = *_gameProgress->Config->Shop;
    return OfferConfig().Disabled && !(shop.ForcedOffersEnabled && shop.IsOfferForced(CurrentOfferId));
}

// An unknown product gives 0, just like an exhausted one, which is why SoldOut also asks
// ContainsProduct.
int32_t OfferState::AvailableItems(const std::string& productId) const {
    const ActiveOfferProduct* product = ActiveProducts.TryGetValue(productId);
    return product ? product->AvailableItems : 0;
}

bool OfferState::SoldOut(const std::string& productId) const {
    return ContainsProduct(productId) && AvailableItems(productId) < 1;
}

std::vector<std::string> OfferState::ProductIds() const {
    const auto& products = _gameProgress->Config->Shop->Products;
    return GLH::Where(ActiveProducts.Keys(), [&](const std::string& id) { return products.ContainsKey(id); });
}

// Counts just the products the catalogue still has, so an offer whose remaining stock belongs to
// removed products is treated as sold out. It is false for an empty offer, too.
bool OfferState::NotAllSoldOut() const {
    return GLH::Any(ProductIds(), [&](const std::string& id) { return AvailableItems(id) > 0; });
}

int32_t OfferState::ProductIntervalSeconds() const { return OfferConfig().ProductIntervalSeconds; }

int32_t OfferState::CurrentProductIntervalIndex() const {
    const int32_t interval = ProductIntervalSeconds();
    if (interval < 1) return -1;
    // With an interval of 3600 and 3 products, 8000 seconds give index 2; 20000 seconds would give
    // 5 and are held at 2, the last product.
    return static_cast<int32_t>(std::min<int64_t>(Timer.SecondsPassed() / interval, ActiveProducts.Count() - 1));
}

int32_t OfferState::GetProductUnlockInterval(const std::string& productId) const {
    const OfferDefinition& offer = OfferConfig();
    for (const ProductIdWithAmount& product : offer.Products) {
        if (product.Id == productId) return product.UnlockInterval;
    }
    // The bonus product is not in the offer's list, so it is looked up apart. A product found in
    // neither place gets 0, the same as one unlocked from the start.
    return offer.BonusProduct && offer.BonusProduct->Id == productId ? offer.BonusProduct->UnlockInterval : 0;
}

std::vector<std::string> OfferState::GetProductsInInterval(int32_t interval) const {
    return GLH::Where(ProductIds(), [&](const std::string& id) { return GetProductUnlockInterval(id) == interval; });
}

int32_t OfferState::GetMaxUnlockInterval() const {
    int32_t last = 0;
    for (const std::string& id : ActiveProducts.Keys()) last = std::max(last, GetProductUnlockInterval(id));
    return last;
}

// Sets offer, stock and timer and leaves the other fields alone. The id must be set before
// OfferConfig() is called, because that looks up CurrentOfferId.
void OfferState::Restock(const std::string& offerId, int64_t duration, int64_t timerStartAdjustment) {
    CurrentOfferId = offerId;
    ActiveProducts.Clear();
    for (const ProductIdWithAmount& product : OfferConfig().Products) {
        ActiveProducts.Add(product.Id, {product.Id, product.PurchaseLimit});
    }
    Timer.Start(duration, 0, timerStartAdjustment, false);
}

void OfferState::StartOffer(const std::string& offerId, int32_t duration, std::optional<std::string> customContentId,
                            int64_t timerStartAdjustment) {
    Restock(offerId, duration, timerStartAdjustment);
    ActiveOfferCustomContentId = std::move(customContentId);
    IgnoreTimer = false;
    _duration = duration;
    BonusProductActivated = false;
}

void OfferState::OnProductSold(const std::string& productId, const std::optional<std::string>& contentId) {
    ActiveOfferProduct* product = ActiveProducts.TryGetValue(productId);
    if (product && (!ActiveOfferCustomContentId || ActiveOfferCustomContentId == contentId)) product->AvailableItems--;
    ActivateBonusProductIfNeeded();
    // The clock starts afresh with the full duration at the first sale. Without a stored duration
    // the offer stays untimed.
    if (IgnoreTimer && _duration > 0) {
        IgnoreTimer = false;
        Timer.Start(_duration, 0, 0, false);
    }
}

void OfferState::ActivateBonusProductIfNeeded() {
    if (BonusProductActivated || NotAllSoldOut()) return;
    if (CurrentOfferId.empty() || !_gameProgress->Config->Shop->Offers.ContainsKey(CurrentOfferId)) return;
    const std::optional<ProductIdWithAmount>& bonus = OfferConfig().BonusProduct;
    if (!bonus || bonus->Id.empty()) return;
    // The bonus definition lives in the configuration, so clearing the products does not touch it.
    // The timer is not restarted here, and the flag set below keeps a sold-out bonus product from
    // being stocked again.
    ActiveProducts.Clear();
    ActiveProducts.Add(bonus->Id, {bonus->Id, bonus->PurchaseLimit});
    ActiveOfferCustomContentId = "";
    BonusProductActivated = true;
}

std::optional<UpcomingOfferData> EventOfferState::NewOffer() const {
    const GenericEventDefinition* event = _gameProgress->Config->Events->GetMostRecentActiveEvent(
        [](const GenericEventDefinition& candidate) { return !IsNullOrEmpty(candidate.EventOffer); },
        _gameProgress->Time);
    // An event is recognised by its end time: StartOffer sets the timer to end together with the
    // event, so equal times mean that its offer was already taken up.
    if (!event || event->EndTime() == Timer.EndTime()) return std::nullopt;
    return UpcomingOfferData{*event->EventOffer, event->StartTime(), event->EndTime()};
}

bool EventOfferState::CanStartNewOffer() const {
    if (!_gameProgress->Tutorials->IsTutorialCompleted(TutorialType::Onboarding)) return false;
    const std::optional<UpcomingOfferData> offer = NewOffer();
    return offer && !_gameProgress->Config->Shop->GetOffer(offer->OfferId).Disabled;
}

void EventOfferState::StartOffer() {
    GLH::Assert(CanStartNewOffer());
    // Read before Restock changes the timer, since NewOffer compares against it. The assertion
    // above guarantees that there is a value.
    const UpcomingOfferData offer = *NewOffer();
    // For an event from 1000 to 5000 seen at 1600, the duration is 4000 and the adjustment -600,
    // so the player gets the 3400 seconds that remain.
    Restock(offer.OfferId, offer.EndTime - offer.StartTime, offer.StartTime - _gameProgress->Time);
}

}  // namespace morvik
