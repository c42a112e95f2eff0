#pragma once

#include "screens/shop/offers/offer_dialog.h"

namespace morvik {

// A product that the buyer completes with one thing from a list. The choice travels with the purchase.
class ChooseYourItemOfferDialog : public OfferDialog {
public:
    // The choice outlasts the dialog, until the app ends.
    static void ForgetChoice() { _selectedItem = NoChoice; }

    std::string TrackingId() const override { return "ChooseYourItemOffer"; }

protected:
    void ConfigureContent() override;
    void UpdateUiState() override;
    void StartPurchase(const std::string& productId) override;

private:
    static constexpr int32_t NoChoice = -1;
    static inline int32_t _selectedItem = NoChoice;

    bool HasChoice() const { return _selectedItem >= 0 && _selectedItem < std::ssize(_choices); }
    void Choose(int32_t index);
    void UpdateOfferSelection();

    engine::Handle<engine::Object> _itemParent, _selectableItemParent, _selectedItemFrame, _chooseItemFirstGuide,
        _disclaimer;
    engine::Handle<CustomButton> _infoButton;
    engine::Handle<PulseInTurn> _itemPulse;
    std::vector<EntityIdWithAmount> _choices;
    std::vector<engine::Handle<engine::Object>> _selectableItems;

    COMPONENT(ChooseYourItemOfferDialog, OfferDialog)
};

}  // namespace morvik
