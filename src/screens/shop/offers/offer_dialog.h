#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "rules/shop/offers/offer_definition.h"
#include "screens/shop/offers/offer_parts.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class MultipleOfferProductComponent;
class OfferState;
class PurchasePayload;

// Base of the dialogs of offers ("templates/offers/frame"). It shows what one slot of the shop holds when it opens,
// sells that and nothing else, and closes when that offer has ended, was replaced or is sold out.
class OfferDialog : public AbstractDialog {
public:
    void Configure(const morvik::OfferState& offerState, std::shared_ptr<const OfferClientData> looks);

    bool AllowsPopups() const override { return true; }
    void Resume() override;
    void ConcludeResume() override;

protected:
    virtual void ConfigureContent() = 0;
    virtual void OnBonusProductActivated() {}  // it has taken the place of all that was sold
    virtual void UpdateUiState();
    virtual void OnTick() {}  // while its offer runs
    virtual void StartPurchase(const std::string& productId);
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }

    const morvik::OfferState& OfferState() const;  // asked anew every time: the state may be replaced
    const OfferClientData& Looks() const { return *_looks; }
    std::string FirstProductId() const;
    OfferProductDefinition FirstProduct() const { return OfferParts::ProductOnSale(FirstProductId()); }
    bool IsStarterOffer() const { return _offerId.find("starterpack") != std::string::npos; }
    void Purchase(const PurchasePayload& payload);
    // Of products that lie side by side. The template has them; those without a product hide.
    std::vector<MultipleOfferProductComponent*> Panels() const;
    void FillPanels(const std::vector<std::string>& productIds, bool useDigitalElements);
    void ShowStarterTitleIfNeeded();
    void UpdateBuyButton(const std::string& productId);
    // "Buy 3 for a surprise", and the stock out of those, until the bonus product has come.
    void UpdateMysteryStock(int32_t availableItems);

    std::string _offerId;
    engine::Handle<StyledText> _title, _timer, _discountText;  // each on a plate, its parent
    engine::Handle<GenericButton> _buyButton;                  // these two may be none
    engine::Handle<FreetypeText> _stockText;
    engine::Handle<engine::Object> _purchaseInProgress, _offerArtInstance;

private:
    void NoteWhatIsShown();
    bool HasOfferChanged() const;
    bool IsOver() const;
    void Dismiss();

    engine::Handle<CustomButton> _closeButton;
    engine::Handle<engine::Object> _contentsParent;
    engine::Handle<FreetypeText> _mysteryStock;  // may be none

    OfferType _slot = OfferType::SpecialDay;
    std::shared_ptr<const OfferClientData> _looks;
    std::string _shownContentId;
    int64_t _shownStartTime = 0;
    bool _bonusShown = false;
    std::vector<Subscription> _subscriptions;

    COMPONENT(OfferDialog, AbstractDialog)
};

// "Summer Gift 2" is shown as "Summer Gift".
std::string WithoutTrailingNumber(std::string title, bool writtenWithoutSpaces);

}  // namespace morvik
