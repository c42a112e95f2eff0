/*
 * Shows the offer of one slot as a button with icon and time, and opens its dialog on a click.
 * Init binds the slot and has to come before Refresh, which decides whether the button is visible
 * and then renews its time. The slot's state is looked up at each use, so a replaced state is
 * picked up by itself.
 */
#include "screens/shop/offers/offer_button.h"

#include "client/shop/in_app_purchases_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(OfferButton) = {FIELD(_button), FIELD(_image), FIELD(_timerText)};

const OfferState& OfferButton::Slot() const { return *Storefront::Shop().OfferStateOfType(_slot); }

void OfferButton::Init(OfferType slot) {
    _slot = slot;
    // Passes on whether a sold-out calendar may still open, as the dialog would otherwise refuse a
    // slot without an active offer.
    _button->OnClick = [this] { ShowOfferDialog(Storefront::Screens(), Slot(), ShouldShowAfterSoldOut()); };
    Refresh();
}

bool OfferButton::ButtonActive() const {
    if (!Storefront::Ready() || !Storefront::Store().CanMakePurchases()) return false;
    // A sold-out offer keeps its button only until it expires, and only if it is a calendar with
    // more to come.
    return Slot().HasActiveOffer() || (!Slot().Expired() && ShouldShowAfterSoldOut());
}

// A calendar stays for the days to come.
bool OfferButton::ShouldShowAfterSoldOut() const {
    // A disabled slot is not asked for its configuration.
    const auto* const offer = Slot().Disabled() ? nullptr : Slot().OfferConfig().TryAs<CalendarOfferDefinition>();
    if (!offer) return false;
    // The schedule holds the event's later runs too, so the last day is one that no other follows soon.
    constexpr int64_t LongestGapSeconds = 7 * 86400;
    const int64_t end = Slot().OfferTimer().EndTime();
    const auto later = Storefront::Catalogue().GetCalendarOffers(
        offer->AssociatedEvent, Slot().OfferTimer().StartTime(), end + LongestGapSeconds);
    return !later.empty();
}

void OfferButton::Refresh() {
    Owner().SetActive(ButtonActive());
    if (!Owner().Active()) return;
    const OfferState& slot = Slot();
    slot.IgnoreTimer ? _timerText->SetKey("lottery.dailyfree")
                     : _timerText->SetFriendlyTime(slot.OfferTimer().SecondsLeft(), 2);
    // The time is renewed on each call, the icon only when the offer's id differs from the one
    // already shown.
    if (slot.CurrentOfferId == _activeOfferId) return;
    _activeOfferId = slot.CurrentOfferId;
    const auto looks = Storefront::Looks().OffersClientData(_activeOfferId);
    _image->SetSprite(looks ? looks->GetIcon() : CommonIcons::GetIcon(IconType::MissingGraphics));
}

}  // namespace morvik
