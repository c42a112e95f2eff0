/*
 * Builds the tabs of the shop and keeps their rows current. Switching a tab fills a spare page
 * with new rows while the old page is still visible, then slides the two past each other and swaps
 * their roles. The maps and pointers to rows cover just the tab being shown, and the update
 * methods skip what isn't there. Events, ticks and the activity refresh existing rows, while a
 * change in which rows exist rebuilds the tab. Taps go back to the activity, so Prepare has to set
 * it before the view is enabled.
 */
#include "screens/shop/shop_view_controller.h"

#include <algorithm>
#include <set>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/task.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/offers/rotation_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_controller.h"
#include "screens/missions/openers.h"
#include "screens/shop/openers.h"
#include "screens/shop/rows/bundle_rows.h"
#include "screens/shop/rows/shop_item_view.h"
#include "screens/shop/rows/special_rows.h"
#include "screens/shop/shop_activity.h"
#include "screens/shop/storefront.h"
#include "screens/shop/vip/vip_buttons.h"
#include "screens/social/profile/openers.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

FIELD_STRUCT_FIELDS(ShopScrollReferences) = {FIELD(Parent), FIELD(Content), FIELD(VerticalLayoutContent),
                                             FIELD(GridContent)};

COMPONENT_FIELDS(ShopViewController) = {FIELD(_activityLayout),
                                        FIELD(_tabs),
                                        FIELD(_featuredTabButton),
                                        FIELD(_goldTabButton),
                                        FIELD(_battleItemsTabButton),
                                        FIELD(_tile),
                                        FIELD(_bundleRow),
                                        FIELD(_bundleRowWithoutArt),
                                        FIELD(_battleItemBundleRow),
                                        FIELD(_vipRow),
                                        FIELD(_dailyGoldRow),
                                        FIELD(_seasonPassRow),
                                        OPTIONAL_FIELD(_avatarShopButton),
                                        FIELD(_scrollReferences),
                                        FIELD(_inProgressIndicator),
                                        FIELD(_progressIndicatorText)};

namespace {

// A pack with a first-purchase bonus stands in for its plain form until it has been bought.
std::vector<const ProductDefinition*> FilterGoldProducts(std::vector<const ProductDefinition*> products) {
    // Collects the ids to hide, then removes them in one pass. If pack A is the bonus form of B,
    // then B is hidden while A is on sale; once A has been bought, or such packs are disabled, A
    // is hidden instead. Exactly one of the pair remains.
    const ShopLogic& shop = Storefront::Shop();
    std::set<std::string> hidden;
    for (const ProductDefinition* product : products) {
        const auto& pack = product->As<GoldProductDefinition>();
        if (!pack.IsFirstTimeOverride()) continue;
        const bool onSale = shop.FirstTimeGoldEnabled() && !shop.HasFirstTimeGoldBought(pack.Id);
        hidden.insert(onSale ? *pack.FirstTimeOverrideTarget : pack.Id);
    }
    std::erase_if(products, [&](const ProductDefinition* product) { return hidden.contains(product->Id); });
    return products;
}

// Covers a purchase made while the tab is open: the tile stays under the bonus pack's id, but
// shows the plain pack from then on, without a rebuild.
const ProductDefinition& ReplaceFirstTimeGoldProductIfNeeded(const ProductDefinition& product) {
    const auto* const pack = product.TryAs<GoldProductDefinition>();
    const bool bought = pack && pack->IsFirstTimeOverride() && Storefront::Shop().HasFirstTimeGoldBought(pack->Id);
    return bought ? Storefront::Catalogue().GetProduct(*pack->FirstTimeOverrideTarget) : product;
}

// A slot may hold a product while its timer isn't running, so this is a stricter test than asking
// for the current product.
bool IsSlotRunning(ProductRotationSlot slot) { return Storefront::Shop().GetRotationState(slot).Timer().Ticking(); }

// The pass, or its upgrade.
bool IsSeasonPassOnSale() { return Storefront::Progress().ChallengeSeason->CanPurchaseSeasonBundle(); }

// Destroys the rows of both containers. No pointer in the maps may still lead to this page
// afterwards.
void EmptyPage(const ShopScrollReferences& page) {
    page.VerticalLayoutContent->DestroyChildren();
    page.GridContent->DestroyChildren();
}

}  // namespace

// ---- showing and hiding ----

void ShopViewController::Prepare(ShopActivity& activity, TabType initialTab, bool hideOtherTabs) {
    using enum TabType;
    const std::vector<TabType> tabs{ShopFeatured, ShopGems, ShopResources, ShopBattleItems};
    _activity = &activity;
    // The bar gets the full list and the list of visible tabs; with the others hidden that is just
    // the initial one.
    _tabs->Prepare(tabs, hideOtherTabs ? std::vector{initialTab} : tabs);
    // Nothing is built yet. OnEnabled switches to this tab.
    _previousTab = initialTab;
    _hideOtherTabs = hideOtherTabs;
    // Both pages are scrolled back to the top, as either may be the next one shown.
    for (const ShopScrollReferences& page : _scrollReferences) page.Content->Transform().SetAnchoredPosition({});

    const ShopLogic& shop = Storefront::Shop();
    _featuredTabButton->Indicator().SetCount(hideOtherTabs ? 0 : shop.UnseenRotatingProductsCount());
    // The truth value serves as a count, so the badge shows 1 or 0.
    _goldTabButton->Indicator().SetCount(shop.DailyGold().CanBeShown() &&
                                         !Storefront::Screens().OverlayController().GetNewDailyOfferSeen());
    UpdateBattleItemsBadge();
}

void ShopViewController::UpdateBattleItemsBadge() {
    // Kept in a method because the count is needed both when the shop opens and when its tab is
    // filled.
    const bool counted = Storefront::Catalogue().BattleItemBundlesEnabled && !_hideOtherTabs;
    _battleItemsTabButton->Indicator().SetCount(counted ? Storefront::Shop().UnseenBattleItemProductsCount() : 0);
}

void ShopViewController::OnEnabled() {
    // Before Prepare there is no activity to send taps to, so nothing is subscribed or built.
    if (!_activity) return;
    GameProgressManager& game = Storefront::Game();
    _activityLayout->SetCloseButtonAction([this] { _activity->Close(); });
    // Has to be subscribed before the SwitchToTab below, because it is this handler that fills the
    // tab.
    _subscriptions.push_back(_tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); }));
    _subscriptions.push_back(game.OnTick.Subscribe([this] { OnTick(); }));
    _subscriptions.push_back(game.OnRenewed.Subscribe([this] { SwitchToTab(_previousTab); }));  // rows come and go
    _subscriptions.push_back(game.OnNewDailyOfferStarted.Subscribe([this] { UpdateDailyGoldButton(); }));
    _subscriptions.push_back(
        game.OnShopProductRotationChanged.Subscribe([this](ProductRotationSlot slot) { UpdateRotatingProduct(slot); }));
    // Builds the first tab; the error check after it depends on which tab that is.
    SwitchToTab(_previousTab);
    ShowInitErrorPopupIfNeeded();
    OnTick();
}

void ShopViewController::OnDisabled() {
    // OnEnabled adds its subscriptions again each time, so they must all go here.
    _subscriptions.clear();
    if (Owner().Exists() && !Owner().Active()) ShopActivity::MarkProductsAsSeen();  // not when the app ends
}

// ---- building a tab ----

void ShopViewController::SwitchToTab(TabType tab) { _tabs->SwitchTab(tab); }

void ShopViewController::OnTabSwitched(TabType tab) {
    // Must come before the first TargetReferences(): the finalizer of a slide still running swaps
    // the pages, and only then is the target the page that is out of use.
    TaskManager::KillAllWithTag(_slideInAnimationTag);
    TargetReferences().Parent->SetActive(true);
    EmptyPage(TargetReferences());
    // These point at rows of the old page, which is destroyed when the slide ends. Forgetting them
    // now keeps updates from touching those rows.
    _shopItems.clear();
    _shopRotatingItems.clear();
    _vipButton = nullptr;
    _dailyGoldButton = nullptr;
    _shopItemValorPass = nullptr;

    // `_previousTab` holds the shown tab from here on; the old value is needed only for the slide.
    const TabType before = std::exchange(_previousTab, tab);
    switch (tab) {
        case TabType::ShopFeatured: FillFeatured(); break;
        case TabType::ShopGems: FillGems(); break;
        case TabType::ShopResources: FillResources(); break;
        case TabType::ShopBattleItems: FillBattleItems(); break;
        default: break;
    }
    // Choosing the same tab again rebuilds it without a slide. A tab with a lower value than the
    // old one comes in from the left.
    BehaviourExtension::StartTask(*this, SlideInNewProducts(tab != before, tab < before), {_slideInAnimationTag});
}

void ShopViewController::FillFeatured() {
    using enum ProductRotationSlot;
    const ShopConfiguration& catalogue = Storefront::Catalogue();
    // The button's template is optional, and it stays out until the date of the featured items has
    // passed.
    if (_avatarShopButton && ShopActivity::ShowAvatarShop() &&
        catalogue.AvatarShop.Featured.ReferenceDate < Storefront::Progress().Time) {
        auto& button = _avatarShopButton->Instantiate<CustomButton>(TargetReferences().VerticalLayoutContent.Get());
        button.OnClick = [] { ShowAvatarShopDialog(Storefront::Screens()); };
    }
    InstantiateRotatingItem(MonthlyOffer);
    InstantiateRotatingItem(WeeklyOffer);
    // The event slots need a running timer as well as a product; the other slots need only a
    // product.
    for (const ProductRotationSlot slot : {EventBundle, SecondEventBundle, WarBundle}) {
        if (IsSlotRunning(slot)) InstantiateRotatingItem(slot);
    }
    InstantiateRotatingItem(Slot1);
    if (Storefront::Rules().HeroClass->Enabled && catalogue.EmblemBundlesEnabled) InstantiateRotatingItem(EmblemBundle);
    InstantiateRotatingItem(Slot2);
    InstantiateRotatingItem(Slot3);
}

void ShopViewController::FillGems() {
    engine::Object* const column = TargetReferences().VerticalLayoutContent.Get();
    if (IsSeasonPassOnSale()) {
        _shopItemValorPass = &_seasonPassRow->Instantiate<ShopItemValorPass>(column);
        // Whether the pass is owned is read at the tap, so the dialog is right even if it was
        // bought since the row was built.
        _shopItemValorPass->Init([] {
            ShowSeasonPassDialog(Storefront::Screens(), Storefront::Progress().ChallengeSeason->SeasonPassPurchased);
        });
    }
    _vipButton = &_vipRow->Instantiate<VipTimerButton>(column);
    _vipButton->Init([] { ShowVipOfferDialog(Storefront::Screens()); });
    // Without a deal no button is made. UpdateDailyGoldButton then rebuilds the tab when a new
    // deal starts.
    if (Storefront::Shop().DailyGold().CanBeShown()) {
        _dailyGoldButton = &_dailyGoldRow->Instantiate<DailyGoldButton>(column);
        _dailyGoldButton->Init(
            [this] { _activity->OnShopItemClicked(Storefront::Shop().DailyGold().CurrentProductId()); },
            [this] {
                // Passes a copy of the rewards, because collecting them may change the state that
                // they come from while the dialog still has to list them.
                _activity->CollectDailyGoldChest(std::vector(Storefront::Shop().DailyGold().DailyGoldChestRewards()));
            },
            [this](engine::Transform& target) { _activity->ShowDailyGoldInfo(target); });
    }
    InstantiateItems(FilterGoldProducts(ShopActivity::GetShopProducts({ProductType::Gold})));
}

void ShopViewController::FillResources() {
    using enum ProductType;
    std::vector<ProductType> types{Refill, HeroCapIncrease, WeaponCapIncrease, TeamSlot};
    // Shields are sold only when the rules and the catalogue allow them and the player's base has
    // a watchtower.
    if (Storefront::Rules().Raids->ShieldsEnabled && Storefront::Catalogue().RaidShieldsSold &&
        Storefront::Progress().Base->HasWatchtower())
        types.push_back(PvpShield);
    InstantiateItems(ShopActivity::GetShopProducts(types));
}

void ShopViewController::FillBattleItems() {
    constexpr auto Slot = ProductRotationSlot::BattleItemBundle;
    if (IsSlotRunning(Slot) && Storefront::Catalogue().BattleItemBundlesEnabled) InstantiateRotatingItem(Slot);

    const std::vector<std::string>& order = Storefront::Looks().OrderedBattleItems;
    std::vector<const ProductDefinition*> products = ShopActivity::GetShopProducts({ProductType::BattleItem});
    // Sorts by place in the configured list. Products missing from it get -1 and come first, in
    // catalogue order, thanks to the stable sort. With the list a, b, the products b, x, a become
    // x, a, b.
    std::ranges::stable_sort(products, {}, [&](const ProductDefinition* product) {
        const auto listed = std::ranges::find(order, product->Id);
        return listed == order.end() ? -1 : listed - order.begin();
    });
    UpdateBattleItemsBadge();
    InstantiateItems(products);
}

void ShopViewController::InstantiateRotatingItem(ProductRotationSlot slot) {
    using enum ProductRotationSlot;
    // A slot without a product gets no row, so callers needn't check.
    if (!Storefront::Shop().GetRotationState(slot).CurrentProduct()) return;
    const TemplateRef& form = slot == MonthlyOffer || slot == WeeklyOffer ? _bundleRowWithoutArt
                              : slot == BattleItemBundle                  ? _battleItemBundleRow
                                                                          : _bundleRow;
    auto& row = form->Instantiate<ShopItemWide>(TargetReferences().VerticalLayoutContent.Get());
    row.Owner().SetName(NameOf(slot));
    // The handler keeps the slot, not the product, so it still holds after a rotation.
    row.ConfigureRotatingProduct(slot, [this, slot] { _activity->OnShopItemClicked(slot); });
    // Only the row's address is kept; the page owns the row, and OnTabSwitched empties the map
    // before the page is cleared.
    _shopRotatingItems[slot] = &row;
}

void ShopViewController::InstantiateItems(const std::vector<const ProductDefinition*>& products) {
    for (const ProductDefinition* product : products) {
        auto& tile = _tile->Instantiate<ShopItemView>(TargetReferences().GridContent.Get());
        tile.Owner().SetName(product->Id);
        // Keyed by the configured id, even if the tile comes to show the plain form of a bonus
        // pack.
        _shopItems[product->Id] = &tile;
    }
    // The tiles are still blank at this point; this call configures them and sets their clicks.
    UpdateProductViews();
}

Routine ShopViewController::SlideInNewProducts(bool animate, bool fromLeftSide) {
    constexpr float Duration = 0.25f, Gap = 100;
    // Copies of both pages' references, because the finalizer changes the index that tells which
    // page is which.
    const ShopScrollReferences leaving = _scrollReferences.at(_currentScrollReferenceIndex),
                               coming = TargetReferences();
    coming.VerticalLayoutContent->SetActive(coming.VerticalLayoutContent->ChildCount() > 0);
    // A tab that is only built anew stays where it was scrolled to.
    coming.Content->Transform().SetAnchoredPosition(animate ? Vector2()
                                                            : leaving.Content->Transform().AnchoredPosition());

    // With a width of 1000 the distance is 1100. At a phase of 0.25 the new page stands at 825 and
    // the old one at -275; coming from the left, the signs are reversed.
    const float distance = (Transform().Size().x + Gap) * (fromLeftSide ? -1 : 1);
    const float y = leaving.Parent->Transform().AnchoredPosition().y;
    const auto place = [=](float phase) {
        coming.Parent->Transform().SetAnchoredPosition({distance * (1 - phase), y});
        leaving.Parent->Transform().SetAnchoredPosition({-distance * phase, y});
    };
    // Holds the closing steps for every way the slide can end, with or without an animation, so
    // the pages are always left in their final places.
    Task::Current().AddFinalizer([=, self = engine::Handle<ShopViewController>(this)] {
        // The shop may have been destroyed in the meantime, along with its pages.
        if (!self || !coming.Parent || !leaving.Parent) return;
        place(1);
        EmptyPage(leaving);
        leaving.Parent->SetActive(false);  // in a window that grows it would come back, and lie over the other
        // Turns 0 into 1 and back, so there must be exactly two pages. The page just emptied
        // becomes the next target.
        self->_currentScrollReferenceIndex = 1 - self->_currentScrollReferenceIndex;
    });
    // Without an animation the routine ends here at once, and the finalizer puts the page in
    // place.
    if (animate) co_yield Task::GenericTween(Duration, place);
}

// ---- keeping it current ----

void ShopViewController::UpdateProductViews() {
    if (_shopItemValorPass) _shopItemValorPass->Refresh();
    UpdateSeasonPassShopItem();
    if (_vipButton) _vipButton->UpdateVipShopItem();
    for (const auto& [id, tile] : _shopItems) {
        // The catalogue can change while the tab is open. A tile whose product has gone is hidden,
        // not removed, and returns if the product does.
        const bool configured = Storefront::Catalogue().Products.ContainsKey(id);
        tile->Owner().SetActive(configured);
        if (!configured) continue;
        const ProductDefinition& product = ReplaceFirstTimeGoldProductIfNeeded(Storefront::Catalogue().GetProduct(id));
        // Captures the id of the pack on display, so that a tap buys what the tile shows and not
        // the bonus pack it was made for.
        tile->Configure(product, [this, shownId = product.Id] { _activity->OnShopItemClicked(shownId); });
    }
    for (const auto& [slot, row] : _shopRotatingItems) row->UpdateProduct();
    if (_dailyGoldButton) _dailyGoldButton->UpdateProduct();
}

void ShopViewController::OnTick() {
    if (_vipButton) _vipButton->UpdateVipShopItem();
    UpdateSeasonPassShopItem();
    // Of the rotating rows, only the battle item bundle is refreshed on each tick; the rest wait
    // for a change of rotation or a full refresh.
    UpdateRotatingProduct(ProductRotationSlot::BattleItemBundle);
    if (_dailyGoldButton) _dailyGoldButton->UpdateProduct();
}

void ShopViewController::UpdateSeasonPassShopItem() {
    // Hides the row once neither the pass nor its upgrade can be bought. One that wasn't built is
    // added by the next rebuild.
    if (_shopItemValorPass) _shopItemValorPass->Owner().SetActive(IsSeasonPassOnSale());
}

void ShopViewController::UpdateDailyGoldButton() {
    // On another tab there is nothing to update, and a switch from here would pull the player over
    // to the gems.
    if (_previousTab != TabType::ShopGems || !IsActive()) return;
    // If the tab was built without a deal, the row has to be created, so the whole tab is built
    // anew.
    _dailyGoldButton ? _dailyGoldButton->UpdateProduct() : SwitchToTab(TabType::ShopGems);
}

void ShopViewController::UpdateRotatingProduct(ProductRotationSlot slot) {
    // Events name slots that may have no row on this tab; those are ignored.
    if (const auto row = _shopRotatingItems.find(slot); row != _shopRotatingItems.end()) row->second->UpdateProduct();
}

// ---- waiting for the store ----

void ShopViewController::OnFrame() {
    const InAppPurchasesManager& store = Storefront::Store();
    // A store that is still starting counts as busy, just like one with a purchase under way.
    const bool storeBusy = store.PurchaseInProgress() || store.PurchasingStatus() == PurchasingStatus::Uninitialized;
    // The activity can demand the indicator on any tab; a busy store raises it only on the tabs
    // that sell for money.
    const bool shown = _showProgressIndicator ||
                       (storeBusy && (_previousTab == TabType::ShopGems || _previousTab == TabType::ShopVip));
    const bool wasShown = _inProgressIndicator->Active();
    _inProgressIndicator->SetActive(shown);
    if (shown) _progressIndicatorText->SetKey(store.PurchaseInProgress() ? "purchasing.inprogress" : "common.loading");
    // Catches the moment when the wait ends. On leaving the gems tab during a purchase the
    // indicator goes too, and the last test keeps the message away then.
    if (wasShown && !shown && !store.PurchaseInProgress()) ShowInitErrorPopupIfNeeded();
}

void ShopViewController::ShowInitErrorPopupIfNeeded() {
    InAppPurchasesManager& store = Storefront::Store();
    // An uninitialized store may still come up, so no error is shown yet; OnFrame asks again when
    // the indicator goes.
    if (_previousTab != TabType::ShopGems || store.CanMakePurchases() ||
        store.PurchasingStatus() == PurchasingStatus::Uninitialized)
        return;
    // The flag is set only once all the conditions are met, so the message appears at most once
    // for this view, and a call that returned early doesn't use it up.
    if (!std::exchange(_initErrorPopupShown, true)) store.ShowPurchaseStatusMessage();
}

}  // namespace morvik
