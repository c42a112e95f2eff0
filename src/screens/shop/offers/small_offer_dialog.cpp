/*
 * Fills the offer dialog whose products are released one after another behind tabs.
 * ConfigureContent sets up the tab buttons and shows the newest released tab; ShowTab then builds
 * that tab's contents and calls UpdateUiState for what changes while the dialog is open, such as
 * stock and the look of the tabs. OnTick moves on when a further tab is released. Two indices
 * carry the state: the last released tab and the one on show, which is never beyond it. The dialog
 * for several products keeps this flow and replaces the steps that choose and draw products.
 */
#include "screens/shop/offers/small_offer_dialog.h"

#include <algorithm>

#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/state/game_progress.h"
#include "screens/shop/offers/multiple_offer_dialog.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(SmallOfferTabButton) = {
    FIELD(_button),        FIELD(_timerText),           FIELD(_numberText),           FIELD(_selectedTab),
    FIELD(_unselectedTab), FIELD(_unselectedGrayImage), FIELD(_unselectedLockedImage)};
// The optional fields are those that drawing a single product needs.
// MultipleTimedProductsOfferDialog replaces that step, so its template can do without them; a
// template for this class needs them, as the code here uses them unchecked.
COMPONENT_FIELDS(SmallOfferDialog) = {OPTIONAL_FIELD(_secondaryItemsParent),
                                      OPTIONAL_FIELD(_gridParent),
                                      OPTIONAL_FIELD(_featuredItems),
                                      OPTIONAL_FIELD(_featuredItem1),
                                      OPTIONAL_FIELD(_featuredItem2),
                                      OPTIONAL_FIELD(_featuredItem1Image),
                                      FIELD(_tabButtons),
                                      FIELD(_tabPulse),
                                      OPTIONAL_FIELD(_summonsText)};
COMPONENT_FIELDS(MultipleTimedProductsOfferDialog) = {FIELD(_useDigitalElements)};

namespace {

constexpr float FeaturedItemsOnlyYPos = 20, FeaturedItemsVipOfferPos = 90, FeaturedItemsComboYPos = 80;
constexpr float FeaturedItemsOnlyScale = 1.3f, FeaturedItemsCombo1Scale = 1.2f, FeaturedItemsCombo2Scale = 1;
// Up to 11 items leave room for featured ones; from 12 on they all go into the grid as plain
// tiles.
constexpr size_t MostItemsWithFeatured = 11;
constexpr const char* VipDiscountProductId = "com.zorvane.morvik.vip_discount";

// Checks the object itself and then everything below it, also below a match, so tagged pieces may
// sit at any depth.
void ShowTaggedArt(engine::Object& art, std::string_view tag, bool shown) {
    if (art.Tag() == tag) art.SetActive(shown);
    for (int32_t i = 0; i < art.ChildCount(); i++) ShowTaggedArt(art.Child(i), tag, shown);
}

}  // namespace

// A released tab shows its number, a locked one the time until its release. The same button is
// refreshed again and again, so each part is set both ways rather than only switched on.
void SmallOfferTabButton::RefreshTab(const State& state, const OfferClientData& looks,
                                     std::shared_ptr<const IGameTimer> untilUnlocked) {
    const bool numbered = state.Unlocked;
    _numberText->Owner().SetActive(numbered);
    _numberText->SetText(std::to_string(state.Index + 1));
    _numberText->SetColor(state.Selected            ? Color::White
                          : state.HasAvailableItems ? looks.ColorTheme
                                                    : engine::Palette::Get("stone-light"));
    // The countdown hides in its last second, so that no zero stands there until OnTick releases
    // the tab. The timer must be read here, before the next line moves it away.
    _timerText->Owner().SetActive(!numbered && untilUnlocked->SecondsLeft() >= 1);
    _timerText->SetKey(std::move(untilUnlocked), 1);

    _selectedTab->Owner().SetActive(state.Selected);
    _unselectedTab->Owner().SetActive(!state.Selected);
    if (looks.TabOfferSprites.size() < 3) return;  // the template's own
    // An offer's own sprites are used by position: 0 for the selected tab with stock, 1 for an
    // unselected one with stock, 2 for the selected one when sold out. Unselected tabs that are
    // locked or sold out take the template's images.
    _selectedTab->SetSprite(looks.TabOfferSprites[state.HasAvailableItems ? 0 : 2]);
    _unselectedTab->SetSprite(!state.Unlocked           ? _unselectedLockedImage
                              : state.HasAvailableItems ? looks.TabOfferSprites[1]
                                                        : _unselectedGrayImage);
}

// ---- tabs ----

int32_t SmallOfferDialog::MaxTabCount() const { return OfferState().ActiveProducts.Count(); }
// An offer may have more products than the template has buttons; the surplus gets no tab.
int32_t SmallOfferDialog::TabCount() const { return std::min<int32_t>(MaxTabCount(), _tabButtons.size()); }
std::vector<std::string> SmallOfferDialog::ProductsOfTab(int32_t tab) const {
    return {At(OfferState().ProductIds(), tab)};
}

// One product in stock is enough. A tab without products counts as sold out.
bool SmallOfferDialog::HasAvailableItems(int32_t tab) const {
    return std::ranges::any_of(ProductsOfTab(tab),
                               [this](const std::string& id) { return OfferState().AvailableItems(id) > 0; });
}

std::shared_ptr<const IGameTimer> SmallOfferDialog::TimeUntilUnlocked(int32_t tab) const {
    // Tabs are released at equal steps from the offer's start. With a start of 1000 and an
    // interval of 3600, tab 2 is due at 8200, so at 5000 there are 3200 seconds left. Once the
    // time has passed the result is 0, not negative. The cast makes the product a 64-bit one.
    const int64_t release =
        OfferState().OfferTimer().StartTime() + int64_t{tab} * OfferState().ProductIntervalSeconds();
    return std::make_shared<ClientTimer>(std::max<int64_t>(release - Storefront::Progress().Time, 0));
}

void SmallOfferDialog::ConfigureContent() {
    // With a single tab there is nothing to switch between, so the whole bar hides.
    _tabButtons.front()->Owner().Parent()->SetActive(TabCount() >= 2);
    for (int32_t tab = 0; tab < std::ssize(_tabButtons); tab++) {
        _tabButtons[tab]->Owner().SetActive(tab < TabCount());
        // The index is captured by value; each button keeps its own after the loop has moved on.
        _tabButtons[tab]->Configure([this, tab] { TrySwitchTab(tab); });
    }
    // Needs at least one tab, since clamp requires an upper bound that is not below the lower one.
    // The interval index can run past the last tab while the offer goes on, and is held at the
    // last.
    _currentProductInterval = std::clamp(OfferState().CurrentProductIntervalIndex(), 0, TabCount() - 1);
    ShowTab(_currentProductInterval);
}

void SmallOfferDialog::OnTick() {
    // Works forwards only, and a new release takes the player to it even from an earlier tab. With
    // three tabs an index of 3 is cut to 2, so nothing happens again after the last release.
    const int32_t released = std::min(OfferState().CurrentProductIntervalIndex(), TabCount() - 1);
    if (released <= _currentProductInterval) return;
    _currentProductInterval = released;
    ShowTab(released);
}

void SmallOfferDialog::TrySwitchTab(int32_t tab) {
    // Released tabs can be opened at will, sold out or not. For a locked one an information box
    // with the remaining time appears at its button, and the tab on show stays.
    if (tab <= _currentProductInterval) return ShowTab(std::min(tab, TabCount() - 1));
    Storefront::Screens().ShowInformationBox(TextKey("shop.offers.available_later.title", tab + 1),
                                             "shop.offers.available_later.message", _tabButtons[tab]->Transform(), 0,
                                             engine::Alignment::MiddleCenter, VerticalPosition::Auto,
                                             TimeUntilUnlocked(tab));
}

void SmallOfferDialog::ShowTab(int32_t tab) {
    // Set before the rest, because RefreshTabs reads it to find the selected tab. The contents
    // come next, because UpdateShownProducts works on the product that they choose.
    _currentShownProductInterval = tab;
    ConfigureTabOfferContents(tab);
    UpdateUiState();
}

// Leaves the item tiles alone, so it can follow a purchase without building them again.
void SmallOfferDialog::UpdateUiState() {
    UpdateShownProducts();
    RefreshTabs();
}

void SmallOfferDialog::RefreshTabs() {
    std::vector<engine::Handle<engine::Object>> waiting;
    for (int32_t tab = 0; tab < TabCount(); tab++) {
        const SmallOfferTabButton::State state{tab, tab <= _currentProductInterval, tab == _currentShownProductInterval,
                                               HasAvailableItems(tab)};
        _tabButtons[tab]->RefreshTab(state, Looks(), TimeUntilUnlocked(tab));
        // Only tabs that can be opened, still have stock and are not on show call for attention.
        // With tabs 0 to 2 released, 2 on show and 0 sold out, just tab 1 pulses. An empty list
        // brings the earlier ones to rest.
        if (state.Unlocked && state.HasAvailableItems && !state.Selected) waiting.push_back(&_tabButtons[tab]->Owner());
    }
    _tabPulse->SetTargets(std::move(waiting));
}

// ---- one product ----

void SmallOfferDialog::ConfigureTabOfferContents(int32_t tab) {
    // Chosen before the button is wired, and read again by UpdateShownProducts.
    _currentProductId = ProductsOfTab(tab).front();
    const OfferProductDefinition product = OfferParts::ProductOnSale(_currentProductId);
    // The id is read at the tap, not now, so the button buys the product that is on show then.
    _buyButton->OnClick = [this] { StartPurchase(_currentProductId); };
    _stockText->Owner().SetActive(product.IsRealMoneyProduct() || TabCount() >= 2);
    OfferParts::ShowPrice(*_buyButton, product);
    OfferParts::ShowWorth(*_discountText, Looks(), product, OfferParts::Worth::Value);
    InstantiateItems(product);
}

void SmallOfferDialog::UpdateShownProducts() {
    UpdateBuyButton(_currentProductId);
    UpdateMysteryStock(OfferState().AvailableItems(_currentProductId));
}

void SmallOfferDialog::ArrangeItems(const OfferProductDefinition& product) {
    const size_t count = product.Contents.size();
    engine::GridGroup& grid = *_gridParent->Get<engine::GridGroup>();
    // 12 items give a count of 6 and a scale of 0.65, 13 give 7 and 0.55: the more tiles side by
    // side, the smaller they are.
    grid.ConstraintCount = count > 12 ? 7 : 6;
    grid.MarkChanged();
    _gridParent->Transform().SetLocalScale(1.25f - 0.1f * grid.ConstraintCount);

    const bool vip = product.Id == VipDiscountProductId;
    // The number of items goes before the VIP product here, while for the scale below the VIP
    // product goes first. A VIP product with three items thus sits at 80 with scale 1, and one
    // with two items at 90 with scale 1.
    _featuredItems->Transform().SetAnchoredPosition({0, count > 2 ? FeaturedItemsComboYPos
                                                        : vip     ? FeaturedItemsVipOfferPos
                                                                  : FeaturedItemsOnlyYPos});
    // Otherwise up to two items get 1.3, three to five get 1.2, and six or more get 1.
    _featuredItems->Transform().SetLocalScale(vip || count >= 6 ? FeaturedItemsCombo2Scale
                                              : count > 2       ? FeaturedItemsCombo1Scale
                                                                : FeaturedItemsOnlyScale);
}

void SmallOfferDialog::InstantiateItems(const OfferProductDefinition& product) {
    const std::vector<EntityIdWithAmount>& contents = product.Contents;
    const bool crowded = contents.size() > MostItemsWithFeatured;
    // One item is featured alone and two side by side; 3 to 5 items feature the first, 6 to 11 the
    // first two. None is featured when there are no contents or at least 12.
    const size_t featured = crowded || contents.empty() ? 0 : contents.size() == 2 || contents.size() >= 6 ? 2 : 1;
    // Each change of tab comes through here, and without this the tiles of the earlier tab would
    // stay.
    _gridParent->DestroyChildren();
    _secondaryItemsParent->DestroyChildren();
    _featuredItem1->Owner().SetActive(featured >= 1);
    _featuredItem2->Owner().SetActive(featured >= 2);
    ArrangeItems(product);

    if (featured >= 1) {
        const bool gems = contents[0].Type == EntityType::Gold;
        _featuredItem1->Init(contents[0], {.OfferItem = true, .DontScaleAmount = true});
        // The featured item is reused from tab to tab, so its scale is set back to 1 when it does
        // not show gems.
        _featuredItem1Image->Transform().SetLocalScale(gems ? 1.4f : 1);
        if (gems) _featuredItem1Image->SetSprite(Looks().GetGoldIcon(contents[0].Amount));
    }
    if (featured >= 2) _featuredItem2->Init(contents[1], {.DontScaleAmount = true});
    // Starts behind the featured items, so none is shown twice. When crowded nothing is featured,
    // and the grid takes them all.
    for (size_t i = featured; i < contents.size(); i++)
        OfferParts::AddTile(crowded ? *_gridParent : *_secondaryItemsParent, contents[i]);
    ShowSummonsText(featured >= 1 ? &contents[0] : nullptr);
}

// How many summons the badges of a calendar's offer pay for.
void SmallOfferDialog::ShowSummonsText(const EntityIdWithAmount* featured) {
    const bool shown = featured && featured->Id == "lottery_event_badge" && featured->Amount > 0 &&
                       _offerId.find("calendar") != std::string::npos;
    _summonsText->Owner().SetActive(shown);
    if (!shown) return;
    // 40 badges at 10 for each summon show 4. An amount below 1 in the configuration counts as 1,
    // which keeps the division defined.
    const auto& badge =
        Present(Storefront::Rules().Inventory->GetItem(*featured->Id).As<LotteryTokenItemConfiguration>());
    _summonsText->SetKey("shop.offers.summons", featured->Amount / std::max(badge.AmountForSummon, 1));
}

// ---- several ----

int32_t MultipleTimedProductsOfferDialog::MaxTabCount() const {
    // Intervals count from 0, so a highest interval of 3 makes four tabs. Once the bonus is active
    // there is a single tab, and ProductsOfTab puts all the offer's products on it whatever index
    // it is given.
    return OfferState().BonusProductActivated ? 1 : OfferState().GetMaxUnlockInterval() + 1;
}

std::vector<std::string> MultipleTimedProductsOfferDialog::ProductsOfTab(int32_t tab) const {
    return OfferState().BonusProductActivated ? OfferState().ProductIds() : OfferState().GetProductsInInterval(tab);
}

void MultipleTimedProductsOfferDialog::ConfigureTabOfferContents(int32_t tab) {
    std::vector<std::string> products = ProductsOfTab(tab);
    while (products.empty() && --tab >= 1) products = ProductsOfTab(tab);
    FillPanels(products, _useDigitalElements);
    // The tagged pieces of the art belong to a tab with more than one product and hide for a
    // single one, so this is set anew at each change of tab.
    if (_offerArtInstance) ShowTaggedArt(*_offerArtInstance, "OfferArtSwap", products.size() > 1);
}

void MultipleTimedProductsOfferDialog::UpdateShownProducts() {
    for (MultipleOfferProductComponent* panel : Panels()) panel->UpdateState(OfferState());
}

}  // namespace morvik
