/*
 * Opens the dialog of an offer, fills it, sells from it and closes it when the slot no longer
 * holds what is shown. ShowOfferDialog picks a template by the offer's looks and calls Configure,
 * which notes the slot and a snapshot of its contents, fills the common parts and leaves the rest
 * to ConfigureContent. While enabled, the dialog follows the game's ticks and the store's status
 * and compares the slot with that snapshot. Purchases go through Purchase, which makes the same
 * comparison first, so an outdated dialog closes instead of selling.
 */
#include "screens/shop/offers/offer_dialog.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/paid/purchase_payload.h"
#include "rules/shop/shop_logic.h"
#include "screens/shop/offers/multiple_offer_dialog.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(OfferDialog) = {FIELD(_title),
                                 FIELD(_timer),
                                 FIELD(_discountText),
                                 OPTIONAL_FIELD(_buyButton),
                                 OPTIONAL_FIELD(_stockText),
                                 FIELD(_purchaseInProgress),
                                 FIELD(_closeButton),
                                 FIELD(_contentsParent),
                                 OPTIONAL_FIELD(_mysteryStock)};

// Drops one digit at the end and the single space before it, either plain or no-break. A title
// without a digit at its end comes back as it was.
std::string WithoutTrailingNumber(std::string title, bool writtenWithoutSpaces) {
    if (title.empty() || title.back() < '0' || title.back() > '9') return title;
    title.pop_back();
    // Here no space stands before the digit, and cutting further would take a letter of the title.
    if (writtenWithoutSpaces) return title;
    while (!title.empty() && (title.back() & 0xC0) == 0x80) title.pop_back();  // a no-break space has two bytes
    // Takes what is left of the space. Of a no-break space, bytes C2 A0, the loop has dropped A0
    // and this drops C2. A plain space is one byte, which the loop leaves for this line.
    if (!title.empty()) title.pop_back();
    return title;
}

const OfferState& OfferDialog::OfferState() const { return *Storefront::Shop().OfferStateOfType(_slot); }
std::string OfferDialog::FirstProductId() const { return At(OfferState().ProductIds(), 0); }

// ---- filling ----

void OfferDialog::Configure(const morvik::OfferState& offerState, std::shared_ptr<const OfferClientData> looks) {
    // Comes first, because OfferState() finds the state by this slot and nearly everything below
    // reads through it.
    _slot = offerState.OfferConfig().OfferType();
    _offerId = offerState.CurrentOfferId;
    _looks = std::move(looks);
    // Needs the slot set above. HasOfferChanged compares against these values from now on.
    NoteWhatIsShown();

    _closeButton->OnClick = [this] { Dismiss(); };
    if (_buyButton) {
        OfferParts::ShowPrice(*_buyButton, FirstProduct());
        _buyButton->OnClick = [this] { StartPurchase(FirstProductId()); };
    }
    if (Looks().OfferArt) _offerArtInstance = &Looks().OfferArt->Instantiate(_contentsParent.Get());
    if (_stockText) _stockText->SetColor(Looks().ColorTheme);
    if (_mysteryStock) _mysteryStock->SetColor(Looks().ColorTheme);
    _title->SetKey(TextKey::Literal(
        WithoutTrailingNumber(Language::GetShownText(Language::GetShopItemKey(_offerId)), Language::NoSpacing())));
    Storefront::ShowCountdown(*_timer, offerState.OfferTimer());
    // A position of zero means that none is given, and the timer stays where the template has it.
    if (const Vector2 place = Looks().CustomTimerPosition; place != Vector2())
        _timer->Owner().Parent()->Transform().SetAnchoredPosition(place);

    // Runs after the common parts, so a derived dialog can replace them, such as the title.
    // UpdateUiState follows because it updates the panels that are filled here.
    ConfigureContent();
    UpdateUiState();
}

std::vector<MultipleOfferProductComponent*> OfferDialog::Panels() const {
    return Owner().GetAllInDescendants<MultipleOfferProductComponent>();
}

void OfferDialog::FillPanels(const std::vector<std::string>& productIds, bool useDigitalElements) {
    const std::vector<MultipleOfferProductComponent*> panels = Panels();
    for (size_t i = 0; i < panels.size(); i++) {
        panels[i]->Owner().SetActive(i < productIds.size());
        if (i >= productIds.size()) continue;
        // The handler keeps its own copy of the id, as the list may be gone by the click. It calls
        // the virtual StartPurchase, so a derived dialog can step in before anything is bought.
        panels[i]->Initialize(
            OfferParts::ProductOnSale(productIds[i]), Looks(), [this, id = productIds[i]] { StartPurchase(id); },
            useDigitalElements);
    }
}

void OfferDialog::ShowStarterTitleIfNeeded() {
    if (IsStarterOffer()) _title->SetKey("starterpack.title");
}

void OfferDialog::UpdateUiState() {
    const int32_t available = OfferState().AvailableItems(FirstProductId());
    UpdateBuyButton(FirstProductId());
    if (_stockText) _stockText->Owner().SetActive(FirstProduct().IsRealMoneyProduct());
    // Has to follow UpdateBuyButton, since it overwrites the stock text written there while a
    // bonus product is promised.
    UpdateMysteryStock(available);
}

void OfferDialog::UpdateBuyButton(const std::string& productId) {
    const bool busy = Storefront::Store().PurchaseInProgress();
    const int32_t availableItems = OfferState().AvailableItems(productId);
    if (_buyButton) {
        _buyButton->SetInteractable(!busy && availableItems > 0);
        Storefront::ShowIfOnOrder(*_buyButton, productId);
    }
    // Shows for a purchase of any product, not just the one given.
    _purchaseInProgress->SetActive(busy);
    if (_stockText) OfferParts::ShowStock(*_stockText, availableItems);
}

void OfferDialog::UpdateMysteryStock(int32_t availableItems) {
    if (!_mysteryStock) return;
    const OfferDefinition& offer = OfferState().OfferConfig();
    const bool promised = offer.BonusProduct && !offer.BonusProduct->Id.empty() && !OfferState().BonusProductActivated;
    _mysteryStock->Owner().SetActive(promised);
    if (!promised) return;
    // The first product sets the number to buy, so an offer that promises a bonus needs at least
    // one product. With a limit of 3 and 2 still available, the stock reads "2 / 3".
    const int32_t limit = offer.Products.front().PurchaseLimit;
    _mysteryStock->SetKey("shop.offers.mystery_offer", limit);
    if (_stockText)
        _stockText->SetKey("shop.bundle.limit", std::to_string(availableItems) + " / " + std::to_string(limit));
}

// ---- buying ----

void OfferDialog::StartPurchase(const std::string& productId) { Purchase(PurchasePayload::Default(productId)); }

void OfferDialog::Purchase(const PurchasePayload& payload) {
    // Checked at the click, because the slot may have changed or sold out since the last update.
    if (IsOver() || OfferState().AvailableItems(payload.ProductId) < 1) return Dismiss();
    // May run after the dialog is gone, so it holds a handle and tests it. If the slot has moved
    // on meanwhile, the new offer's stock is not written into the old dialog.
    const auto update = [self = engine::Handle<OfferDialog>(this)] {
        if (self && !self->HasOfferChanged()) self->UpdateUiState();
    };
    StartPurchaseIfPossible(Storefront::Screens(), Storefront::Catalogue().GetProduct(payload.ProductId),
                            std::make_shared<PurchasePayload>(payload), update);
}

// ---- following the slot ----

void OfferDialog::NoteWhatIsShown() {
    // No custom content is stored as an empty string, and HasOfferChanged maps it the same way, so
    // the two compare equal.
    _shownContentId = OfferState().ActiveOfferCustomContentId.value_or("");
    _shownStartTime = OfferState().OfferTimer().StartTime();
    _bonusShown = OfferState().BonusProductActivated;
}

// The coming of the bonus product is no change, though it ends the custom content.
bool OfferDialog::HasOfferChanged() const {
    const morvik::OfferState& slot = OfferState();
    // The start time tells two runs of one offer apart: the same id with a later start counts as a
    // change.
    if (slot.CurrentOfferId != _offerId || slot.OfferTimer().StartTime() != _shownStartTime) return true;
    if (slot.BonusProductActivated) return false;
    // Reached only without an active bonus product. If the dialog already shows one, it has been
    // taken back, which counts as a change, as does other custom content.
    return _bonusShown || slot.ActiveOfferCustomContentId.value_or("") != _shownContentId;
}

bool OfferDialog::IsOver() const { return HasOfferChanged() || OfferState().Expired(); }
void OfferDialog::Dismiss() { Fire(Frame().Dismissed); }

void OfferDialog::OnEnabled() {
    // Both subscriptions last until OnDisabled clears them. OnTick of a derived dialog runs only
    // while the offer is neither replaced nor expired.
    _subscriptions.push_back(Storefront::Game().OnTick.Subscribe([this] { IsOver() ? Dismiss() : OnTick(); }));
    _subscriptions.push_back(Storefront::Store().OnPurchasingStatusChanged.Subscribe([this] {
        if (!HasOfferChanged()) UpdateUiState();
    }));
}

// Catches up with what happened while the dialog was not in front. A replaced offer closes it
// before anything is redrawn from the new one.
void OfferDialog::Resume() {
    if (HasOfferChanged()) return Dismiss();
    if (OfferState().BonusProductActivated && !_bonusShown) {
        // Noted before the refill, so the next Resume does not fill the dialog again for the same
        // bonus product.
        NoteWhatIsShown();
        OnBonusProductActivated();
    }
    UpdateUiState();
}

void OfferDialog::ConcludeResume() {
    // Being sold out closes the dialog here and not in IsOver, so a tick alone does not close it
    // after the last purchase.
    if (!OfferState().NotAllSoldOut()) Dismiss();
}

// ---- opening ----

namespace {

// Gives an empty template for a type that the switch does not list, which the caller logs.
TemplateRef GetOfferTemplate(const OfferClientData& looks) {
    const UiStyles& styles = UiStyles::Instance();
    using enum OfferDialogType;
    switch (looks.OfferDialog) {
        case SmallOffer: return styles.SmallOfferDialog.Template();
        case LargeOffer: return styles.LargeOfferDialog.Template();
        case LargeOfferNew: return styles.LargeOfferDialogNew.Template();
        case TripleOffer:
            return (looks.UseLargeDialog ? styles.LargeTripleOfferDialog : styles.TripleOfferDialog).Template();
        case CalendarOffer: return styles.CalendarOffer.Template();
        case QuintupleOfferCyberMonday: return styles.QuintupleOfferCyberMondayDialog.Template();
        case DoubleOffer: return styles.DoubleOfferDialog.Template();
        case DoubleOfferBig: return styles.DoubleOfferBigDialog.Template();
        case AllianceGiftOffer: return styles.AllianceGiftOfferDialog.Template();
        case GridOfferBig: return styles.GridOfferBigDialog.Template();
        case ChooseYourItem: return styles.ChooseYourItemOfferDialog.Template();
        case QuintupleOffer: return styles.QuintupleOfferDialog.Template();
        case DoubleValueOffer: return styles.DoubleValueOfferDialog.Template();
        case TripleOfferStarterpack: return styles.TripleOfferStarterpackDialog.Template();
        case TripleOfferItemPromo: return styles.TripleOfferItemPromoDialog.Template();
        case MultipleSmallOffer: return styles.MultipleSmallOfferDialog.Template();
        case Custom: return looks.CustomOfferDialog;
    }
    return nullptr;
}

}  // namespace

void ShowOfferDialog(ActivityManager& screens, const OfferState& offerState, bool showInactive) {
    // With showInactive both checks are skipped, which lets a sold-out calendar open. An offer
    // without looks still opens nothing.
    if (!showInactive && (!screens.ProgressManager().HasValidGameProgress() || !offerState.HasActiveOffer())) return;
    const auto looks = Storefront::Looks().OffersClientData(offerState.CurrentOfferId);
    if (!looks) return;
    const TemplateRef original = GetOfferTemplate(*looks);
    if (!original)
        return Logging::LogWarning("Offer " + offerState.CurrentOfferId +
                                   " has a new offer type that isn't handled yet!");
    auto& dialog = original->Instantiate<OfferDialog>(&screens.DialogsTransform());
    // Filled before it goes to the screens, so it is complete when it is shown.
    dialog.Configure(offerState, looks);
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::Normal);
}

}  // namespace morvik
