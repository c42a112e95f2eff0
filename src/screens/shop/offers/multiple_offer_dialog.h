#pragma once

#include <functional>

#include "screens/shop/offers/offer_dialog.h"

namespace morvik {

// One of several products that lie side by side: "templates/offers/product".
class MultipleOfferProductComponent : public engine::Component {
public:
    void Initialize(const OfferProductDefinition& product, const OfferClientData& looks, std::function<void()> onClick,
                    bool useDigitalElements);
    void UpdateState(const OfferState& slot);

private:
    bool ShowLeadingGems(const EntityIdWithAmount* first, const OfferClientData& looks);
    bool ShowLeadingItem(const EntityIdWithAmount* first);
    void AdaptGrid(size_t contentCount);

    engine::Handle<GenericButton> _buyButton;
    engine::Handle<engine::Object> _itemParent, _purchaseInProgress;
    engine::Handle<engine::Image> _itemsFrame;
    engine::Handle<FreetypeText> _stockText;
    engine::Handle<StyledText> _discountText;
    bool _discountIsMultiplier = false;
    // A first content that is gems, or an item, has a place of its own where the template gives it one.
    engine::Handle<CustomButton> _customGoldButton, _customItemButton;
    engine::Handle<engine::Image> _customGoldIcon, _customItemIcon;
    engine::Handle<StyledText> _customGoldText, _customItemText;
    std::string _productId;

    COMPONENT(MultipleOfferProductComponent, engine::Component)
};

// An offer whose products can all be bought at any time. Its template has a panel for each.
class MultipleOfferDialog : public OfferDialog {
public:
    std::string TrackingId() const override { return "MultipleOffer"; }

protected:
    void ConfigureContent() override;
    void OnBonusProductActivated() override { ConfigureContent(); }
    void UpdateUiState() override;
    void OnTick() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Handle<engine::Object> _mysteryObjects;  // around the bonus product
    bool _useDigitalElements = false;                // a running clock, and music of its own

    COMPONENT(MultipleOfferDialog, OfferDialog)
};

}  // namespace morvik
