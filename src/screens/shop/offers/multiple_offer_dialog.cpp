/*
 * Fills the panels of a dialog that sells several products side by side and keeps their buttons
 * and stock current. The dialog compares its products with the template's panels and hands the
 * list to FillPanels of its base, which initializes a panel for each product and hides the rest.
 * From then on UpdateUiState passes the slot's state to the panels. A panel stores just its
 * product's id and asks the slot and the store anew by that id, so its stock cannot go stale
 * between updates.
 */
#include "screens/shop/offers/multiple_offer_dialog.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/shop/offers/offer_state.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/presentation/entities/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// Only the two custom buttons are tested before use. A template that has one of them must
// therefore also have the icon and the text that belong to it.
COMPONENT_FIELDS(MultipleOfferProductComponent) = {FIELD(_buyButton),
                                                   FIELD(_itemParent),
                                                   FIELD(_purchaseInProgress),
                                                   OPTIONAL_FIELD(_itemsFrame),
                                                   FIELD(_stockText),
                                                   OPTIONAL_FIELD(_discountText),
                                                   FIELD(_discountIsMultiplier),
                                                   OPTIONAL_FIELD(_customGoldButton),
                                                   OPTIONAL_FIELD(_customGoldIcon),
                                                   OPTIONAL_FIELD(_customGoldText),
                                                   OPTIONAL_FIELD(_customItemButton),
                                                   OPTIONAL_FIELD(_customItemIcon),
                                                   OPTIONAL_FIELD(_customItemText)};
COMPONENT_FIELDS(MultipleOfferDialog) = {FIELD(_mysteryObjects), FIELD(_useDigitalElements)};

// ---- a panel ----

void MultipleOfferProductComponent::Initialize(const OfferProductDefinition& product, const OfferClientData& looks,
                                               std::function<void()> onClick, bool useDigitalElements) {
    using OfferParts::Worth;
    // UpdateState finds the stock and the running purchase by this id.
    _productId = product.Id;
    _buyButton->OnClick = std::move(onClick);
    _buyButton->SetStyle(product.IsFree() ? ButtonStyle::Highlighted : ButtonStyle::Green);
    OfferParts::ShowPrice(*_buyButton, product, "lottery.free");
    if (_itemsFrame) _itemsFrame->SetColor(looks.ColorTheme);
    // The multiplier flag of the template wins over the digital style, so a digital dialog can
    // still show a multiplier.
    if (_discountText)
        OfferParts::ShowWorth(*_discountText, looks, product,
                              _discountIsMultiplier ? Worth::Multiplier
                              : useDigitalElements  ? Worth::Digital
                                                    : Worth::Value);

    // Points into the product, which the caller may drop after this call. Whatever has to live
    // longer needs a copy.
    const EntityIdWithAmount* const first = product.Contents.empty() ? nullptr : &product.Contents.front();
    const bool gemsLead = ShowLeadingGems(first, looks);
    const bool itemLeads = ShowLeadingItem(first);
    // The dialog fills its panels again when the bonus product comes, so the tiles of the earlier
    // filling have to go first.
    _itemParent->DestroyChildren();
    // The count includes a first content that gets no tile: nine contents led by gems make eight
    // tiles but take the spacing for nine.
    if (!useDigitalElements) AdaptGrid(product.Contents.size());
    // Starts at 1 when the first content already has its own place, so it is not shown twice. Five
    // contents led by gems give the four tiles 1 to 4.
    for (size_t i = gemsLead || itemLeads ? 1 : 0; i < product.Contents.size(); i++)
        OfferParts::AddTile(*_itemParent, product.Contents[i]);
}

bool MultipleOfferProductComponent::ShowLeadingGems(const EntityIdWithAmount* first, const OfferClientData& looks) {
    if (!_customGoldButton) return false;
    const bool leads = first && first->Type == EntityType::Gold;
    // Also switched off when something else leads, or a second filling would leave the old gems in
    // sight.
    _customGoldButton->Owner().SetActive(leads);
    if (!leads) return false;
    _customGoldText->SetKey("shop.gemproduct", first->Amount);
    _customGoldIcon->SetSprite(looks.GetGoldIcon(first->Amount));
    _customGoldButton->OnClick = [this] {
        Storefront::Screens().ShowInformationBox("resources.name.gold", "resources.description.gold",
                                                 _customGoldButton->Transform());
    };
    return true;
}

bool MultipleOfferProductComponent::ShowLeadingItem(const EntityIdWithAmount* first) {
    if (!_customItemButton) return false;
    const bool leads = first && first->Type == EntityType::Item;
    _customItemButton->Owner().SetActive(leads);
    if (!leads) return false;
    _customItemText->SetKey("common.amount.highlighted", first->Amount);
    // An item has to carry an id here: value() throws without one.
    _customItemIcon->SetSprite(Storefront::ItemImage(first->Id.value()));
    // Copies the item, because `first` points into a product that may be gone by the time of the
    // click.
    _customItemButton->OnClick = [this, item = *first] {
        ShowEntityTooltip(Storefront::Screens(), item.Type, *item.Id, item.Amount, false,
                          _customItemButton->Transform(), true);
    };
    return true;
}

// Sets the spacing, columns and scale by the number of contents. Up to seven, and exactly ten,
// keep the template's grid.
void MultipleOfferProductComponent::AdaptGrid(size_t contentCount) {
    engine::GridGroup& grid = *_itemParent->Get<engine::GridGroup>();
    if (contentCount == 8 || contentCount == 9) {
        grid.Spacing.x = contentCount == 8 ? 30 : 5;
    } else if (contentCount == 11 || contentCount == 12) {
        // Six columns put 11 or 12 tiles into two rows. The parent shrinks to half below, so a
        // spacing of 60 looks like 30.
        grid.Spacing = {60, contentCount == 11 ? 60.0f : 30.0f};
        grid.Constraint = engine::GridConstraint::FixedColumnCount;
        grid.ConstraintCount = 6;
        _itemParent->Transform().SetLocalScale({0.5f, 0.5f, 1});
    } else if (contentCount >= 13) {
        grid.Spacing.x = 30;
        grid.ConstraintCount = 8;
    }
    grid.MarkChanged();
}

void MultipleOfferProductComponent::UpdateState(const OfferState& slot) {
    const InAppPurchasesManager& store = Storefront::Store();
    const int32_t available = slot.AvailableItems(_productId);
    // The sign of a running purchase shows on the panel of that product alone, while the next line
    // locks the button whichever product is being bought.
    _purchaseInProgress->SetActive(store.PurchaseInProgress() && store.PurchaseInProgressProduct() == _productId);
    _buyButton->SetInteractable(!store.PurchaseInProgress() && available > 0);
    Storefront::ShowIfOnOrder(*_buyButton, _productId);
    OfferParts::ShowStock(*_stockText, available);
}

// ---- the dialog ----

void MultipleOfferDialog::ConfigureContent() {
    // Replaces the title that Configure has set, so a number at its end is not cut off here.
    _title->SetKey(Language::GetShopItemKey(_offerId));
    _title->Owner().Parent()->SetActive(!Looks().UseCustomTitle);
    _mysteryObjects->SetActive(OfferState().BonusProductActivated);
    // Writes the clock at once. Otherwise it would keep the base's countdown text until the next
    // tick.
    OnTick();

    // A bonus product comes alone. Any other offer that does not fit the template shows nothing for sale.
    std::vector<std::string> products = OfferState().ProductIds();
    // With three panels and two products the list is emptied, and FillPanels then hides all three
    // panels. With the bonus product active the check is skipped, and the panels beyond its list
    // hide.
    if (Panels().size() != products.size() && !OfferState().BonusProductActivated) {
        Logging::LogWarning("Offer " + _offerId + " does not fit the panels of its dialog");
        products.clear();
    }
    FillPanels(products, _useDigitalElements);
}

void MultipleOfferDialog::UpdateUiState() {
    OfferDialog::UpdateUiState();
    for (MultipleOfferProductComponent* panel : Panels()) panel->UpdateState(OfferState());
}

void MultipleOfferDialog::OnTick() {
    // Without digital elements the countdown that Configure started is left alone.
    if (_useDigitalElements)
        _timer->SetText(Language::FormattedHoursMinutesSeconds(OfferState().OfferTimer().SecondsLeft()));
}

void MultipleOfferDialog::OnEnabled() {
    if (_useDigitalElements) Storefront::Screens().ChangePlaylist(PlaylistType::CyberMonday);
    OfferDialog::OnEnabled();
}

void MultipleOfferDialog::OnDisabled() {
    // The order matters: Ready() is asked before Screens() is used, as the dialog may be disabled
    // when the storefront is not ready. Without a current activity the music stays as it is.
    if (_useDigitalElements && Storefront::Ready() && Storefront::Screens().CurrentActivity())
        Storefront::Screens().ChangePlaylist(PlaylistType::Menu);
    OfferDialog::OnDisabled();
}

}  // namespace morvik
