/*
 * Lets the buyer complete an offer with one item from a list and sends the position of that item
 * along with the purchase. ConfigureContent builds one tile per choice, a click goes through
 * Choose, and UpdateOfferSelection and UpdateUiState then redraw from the shared index. That index
 * is static, so a dialog may open with a choice already made. It counts as a choice only while it
 * lies within the current list.
 */
#include "screens/shop/offers/choose_your_item_offer_dialog.h"

#include "client/shop/in_app_purchases_manager.h"
#include "engine/scene/field_types.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/paid/purchase_payload.h"
#include "screens/shop/storefront.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ChooseYourItemOfferDialog) = {
    FIELD(_itemParent), FIELD(_selectableItemParent), FIELD(_selectedItemFrame), FIELD(_chooseItemFirstGuide),
    FIELD(_disclaimer), FIELD(_infoButton),           FIELD(_itemPulse)};

void ChooseYourItemOfferDialog::ConfigureContent() {
    _infoButton->OnClick = [this] {
        Storefront::Screens().ShowInformationBox("shop.offers.selectable_offer_info.title",
                                                 "shop.offers.selectable_offer_info.message", _infoButton->Transform());
    };
    _choices = Storefront::Catalogue().GetCustomContents(FirstProduct().UserSelectableContentId.value_or(""));
    for (int32_t i = 0; i < std::ssize(_choices); i++) {
        GridItem& tile = OfferParts::AddTile(*_selectableItemParent, {_choices[i].Type, _choices[i].Id, -1}, {});
        tile.OnClick = [this, i] { Choose(i); };
        // Tiles are stored in the order of _choices, so one index serves both lists and the
        // payload.
        _selectableItems.push_back(&tile.Owner());
    }
    // The targets must be set before the selection is drawn, because a remembered choice clears
    // them again.
    _itemPulse->SetTargets(_selectableItems);
    UpdateOfferSelection();
}

void ChooseYourItemOfferDialog::Choose(int32_t index) {
    // Once a purchase is running or on order, the choice must stay what was sent.
    if (Storefront::Store().PurchaseInProgress() || Storefront::Store().IsOnOrder(FirstProductId())) return;
    _selectedItem = index;
    UpdateOfferSelection();
    UpdateUiState();
}

void ChooseYourItemOfferDialog::UpdateOfferSelection() {
    _itemParent->DestroyChildren();
    for (const EntityIdWithAmount& content : FirstProduct().Contents)
        OfferParts::AddTile(*_itemParent, content, {.OfferItem = true, .DontScaleAmount = true});

    _selectedItemFrame->SetActive(HasChoice());
    _disclaimer->SetActive(HasChoice());
    if (!HasChoice()) return;
    OfferParts::AddTile(*_itemParent, _choices[_selectedItem],
                        {.ShowName = true, .AppearEffect = true, .OfferItem = true, .DontScaleAmount = true});
    // A single frame serves all tiles and moves to the chosen one.
    _selectedItemFrame->SetParent(_selectableItems[_selectedItem].Get());
    _itemPulse->SetTargets({});
}

void ChooseYourItemOfferDialog::UpdateUiState() {
    const bool onOrder = Storefront::Store().IsOnOrder(FirstProductId());
    // The visibility set next has to come after this call, so that a missing choice hides the
    // button whatever the base decided.
    UpdateBuyButton(FirstProductId());
    _buyButton->Owner().SetActive(HasChoice() && !onOrder);
    _chooseItemFirstGuide->SetActive(!HasChoice() && !onOrder);
    for (const auto& tile : _selectableItems)
        tile->Get<GridItem>()->SetInteractable(!Storefront::Store().PurchaseInProgress());
}

void ChooseYourItemOfferDialog::StartPurchase(const std::string& productId) {
    if (HasChoice()) Purchase(PurchasePayload::ForUserSelectableItemOffer(productId, _selectedItem));
}

}  // namespace morvik
