/*
 * Declares the offer dialog with timed tabs, the button that stands for one tab, and the variant
 * with several products to a tab. The base dialog owns the tab logic: which tabs are released,
 * which is on show and which should pulse. What a tab holds and how it is drawn goes through four
 * virtual methods, so the variant changes the contents without touching that logic.
 */
#pragma once

#include <functional>

#include "screens/shop/offers/offer_dialog.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

class IGameTimer;

class SmallOfferTabButton : public engine::Component {
public:
    // Worked out anew by the dialog at each refresh; the button keeps none of it.
    struct State {
        // Counts from 0; the player sees it one higher.
        int32_t Index = 0;
        bool Unlocked = false, Selected = false, HasAvailableItems = false;
    };

    void Configure(std::function<void()> onClick) { _button->OnClick = std::move(onClick); }
    void RefreshTab(const State& state, const OfferClientData& looks, std::shared_ptr<const IGameTimer> untilUnlocked);

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<StyledText> _timerText;
    engine::Handle<FreetypeText> _numberText;
    engine::Handle<engine::Image> _selectedTab, _unselectedTab;
    SpriteRef _unselectedGrayImage, _unselectedLockedImage;

    COMPONENT(SmallOfferTabButton, engine::Component)
};

// One product, or several that are released one after another, each behind a tab.
class SmallOfferDialog : public OfferDialog {
public:
    std::string TrackingId() const override { return "SmallOffer"; }

protected:
    void ConfigureContent() override;
    // Runs the whole set-up again, because the bonus can change both the number of tabs and their
    // products.
    void OnBonusProductActivated() override { ConfigureContent(); }
    void UpdateUiState() override;
    void OnTick() override;

    // Must give at least 1, as ConfigureContent clamps to the last tab.
    virtual int32_t MaxTabCount() const;
    // Also decides whether a tab counts as having stock, so it must answer for tabs that are not
    // on show.
    virtual std::vector<std::string> ProductsOfTab(int32_t tab) const;
    // Builds what stays the same while a tab is open; UpdateShownProducts follows it and handles
    // what a purchase changes.
    virtual void ConfigureTabOfferContents(int32_t tab);
    virtual void UpdateShownProducts();

private:
    int32_t TabCount() const;  // no more than the template has
    bool HasAvailableItems(int32_t tab) const;
    std::shared_ptr<const IGameTimer> TimeUntilUnlocked(int32_t tab) const;
    void ShowTab(int32_t tab);
    void TrySwitchTab(int32_t tab);
    void RefreshTabs();
    void InstantiateItems(const OfferProductDefinition& product);
    void ArrangeItems(const OfferProductDefinition& product);
    void ShowSummonsText(const EntityIdWithAmount* featured);

    engine::Handle<engine::Object> _secondaryItemsParent, _gridParent, _featuredItems;
    engine::Handle<GridItem> _featuredItem1, _featuredItem2;
    engine::Handle<engine::Image> _featuredItem1Image;
    std::vector<engine::Handle<SmallOfferTabButton>> _tabButtons;
    engine::Handle<PulseInTurn> _tabPulse;
    engine::Handle<StyledText> _summonsText;

    // Set by this class's ConfigureTabOfferContents. The variant replaces both methods that use it
    // and leaves it empty.
    std::string _currentProductId;
    int32_t _currentProductInterval = 0;  // the last tab that is released
    // Never beyond the last released tab, but may lie before it when the player looks back.
    int32_t _currentShownProductInterval = 0;

    COMPONENT(SmallOfferDialog, OfferDialog)
};

// The same with several products behind each tab.
class MultipleTimedProductsOfferDialog : public SmallOfferDialog {
public:
    std::string TrackingId() const override { return "MultipleTimedProductsOffer"; }

protected:
    int32_t MaxTabCount() const override;
    std::vector<std::string> ProductsOfTab(int32_t tab) const override;
    void ConfigureTabOfferContents(int32_t tab) override;
    void UpdateShownProducts() override;

private:
    bool _useDigitalElements = false;

    COMPONENT(MultipleTimedProductsOfferDialog, SmallOfferDialog)
};

}  // namespace morvik
