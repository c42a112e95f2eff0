/*
 * Runs the shop screen: it reacts to game and store events while the screen is entered, and sends
 * each tap on a product down the path of its type. Paid products go straight to the store, while
 * the others pass through a dialog that calls back into BuyResource, BuyChest or the game's
 * purchase. The rows themselves belong to the view, which is asked to refresh after changes.
 * Prepare has to come before Enter, since it creates the view that the event handlers use. The
 * openers at the end start the screen from elsewhere.
 */
#include "screens/shop/shop_activity.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/offers/rotation_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_controller.h"
#include "screens/shop/openers.h"
#include "screens/shop/shop_view_controller.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

// Nothing is filled from a template here, as Prepare creates the view.
COMPONENT_FIELDS(ShopActivity) = {};

// ---- moves ----

void ShopActivity::Prepare(TabType initialTab, bool hideOtherTabs) {
    InstantiateView(_view);
    _view->Prepare(*this, initialTab, hideOtherTabs);
}

void ShopActivity::Enter() {
    GameProgressManager& game = Storefront::Game();
    // A subscription lasts as long as its entry in the vector, so clearing the vector ends them
    // all.
    const auto keep = [this](Subscription subscription) { _subscriptions.push_back(std::move(subscription)); };
    const auto refresh = [this](const auto&...) { _view->UpdateProductViews(); };
    // Cleared first, so that entering again doesn't leave each event with two handlers.
    _subscriptions.clear();
    keep(Storefront::Store().OnInAppPurchasesReceived.Subscribe(refresh));
    keep(Storefront::Store().OnPurchasingStatusChanged.Subscribe(refresh));
    keep(game.OnPveEnergyChanged.Subscribe(refresh));
    keep(game.OnPvpEnergyChanged.Subscribe(refresh));
    keep(game.OnShopPackageReceived.Subscribe(refresh));
    // A chest that runs out while the shop is open is collected at once, with the rewards that the
    // event carries.
    keep(game.OnDailyGoldChestExpired.Subscribe(
        [this](const DailyGoldChestExpiredEvent& event) { CollectDailyGoldChest(event.Rewards); }));
    // BuyChest raises the indicator and lowers it only in its callback. A reconnect lowers it as
    // well, so a purchase cut off midway can't leave the shop covered.
    keep(Manager().OnReconnect.Subscribe([this] { _view->ShowProgressIndicator(false); }));
    Registry::GetOnlyIfNoOtherWay<AnalyticsManager>().TrackVisitShop();
    Activity::Enter();
    _view->ShowProgressIndicator(false);
}

// Events may have changed prices or stock while something else was on top, so all rows are
// refreshed.
void ShopActivity::Resume() { _view->UpdateProductViews(); }

void ShopActivity::Leave() {
    // Dropped before the marking below, so that events it sets off no longer refresh a view that
    // is being left.
    _subscriptions.clear();
    MarkProductsAsSeen();
    Activity::Leave();
}

void ShopActivity::SwitchToGemsTab() { _view->SwitchToTab(TabType::ShopGems); }

void ShopActivity::MarkProductsAsSeen() {
    // The view also calls this when it is disabled, which can happen while the storefront isn't
    // ready.
    if (!Storefront::Ready()) return;
    Storefront::Screens().OverlayController().SetNewDailyOfferSeen(true);
    Storefront::Game().MarkRotatingProductsAsSeen();
    if (Storefront::Shop().UnseenBattleItemProductsCount() > 0) Storefront::Game().MarkBattleItemProductsAsSeen();
}

// ---- products ----

bool ShopActivity::ShowAvatarShop() {
    // Both the catalogue and the profile rules have to allow it.
    return Storefront::Catalogue().AvatarShopEnabled && Storefront::Rules().Profile->AvatarBackgroundsAndPinsEnabled;
}

std::vector<const ProductDefinition*> ShopActivity::GetShopProducts(const std::vector<ProductType>& types) {
    std::vector<const ProductDefinition*> products;
    for (const auto& [id, product] : Storefront::Catalogue().Products) {
        // The pointers belong to the catalogue. They serve to build a tab at once; whoever keeps a
        // product for longer should keep its id and look it up again, as the tiles' map does.
        if (std::ranges::find(types, product->ProductType()) != types.end()) products.push_back(product.get());
    }
    return products;
}

// ---- buying ----

void ShopActivity::OnShopItemClicked(ProductRotationSlot slot) {
    // The product is looked up at the moment of the tap, so a row sells what its slot holds now.
    // An empty slot ignores the tap.
    if (const ProductDefinition* product = Storefront::Shop().GetRotationState(slot).CurrentProduct())
        OnShopItemClicked(product->Id, slot);
}

void ShopActivity::OnShopItemClicked(const std::string& id, std::optional<ProductRotationSlot> slot) {
    const ProductDefinition& product = Storefront::Catalogue().GetProduct(id);
    // Only a sold-out product is turned away here. For resources and battle item bundles,
    // BuyIfPossible checks again once the player has confirmed.
    if (Storefront::Shop().CanPurchaseProduct(product, true, false) == OperationResult::SoldOut)
        return ShowProductSoldoutDialog(Manager());
    // Null for a product that isn't from a rotating slot; the dialogs below then get no countdown.
    const auto timer = slot ? Storefront::Countdown(Storefront::Shop().GetRotationState(*slot).Timer()) : nullptr;
    // Captures a copy of the id, since the dialog calls this long after the reference has gone.
    const auto buyBundle = [id] { Storefront::Game().PurchaseProduct(id); };
    switch (product.ProductType()) {
        using enum ProductType;
        case Gold:
        case Offer:
        // The store handles the payment. The rows are refreshed when OnInAppPurchasesReceived
        // fires, not here.
        case VipPackageOffer: return Storefront::Store().Purchase(id);
        case Refill:
        case HeroCapIncrease:
        case WeaponCapIncrease:
        case PvpShield:
        case TeamSlot:
            return ShowShopConfirmationDialog(Manager(), product,
                                              [this, id] { Storefront::BuyIfPossible(id, [&] { BuyResource(id); }); });
        case BattleItem: return ShowBuyBattleItemDialog(Manager(), id);
        case Bundle:
            // An empty slot also differs from BattleItemBundle, so a bundle tapped without a slot
            // gets the usual dialog. Only the battle item bundle asks for a plain confirmation of
            // its gold price.
            if (slot != ProductRotationSlot::BattleItemBundle)
                return ShowBuyBundleDialog(Manager(), product, buyBundle, timer);
            return ShowConsumeGoldConfirmationDialog(Manager(), Storefront::Shop().GetGoldPrice(product),
                                                     [id, buyBundle] { Storefront::BuyIfPossible(id, buyBundle); });
        case Chest:
            // A chest has random contents, so it goes through BuyChest instead of `buyBundle`.
            return ShowBuyBundleDialog(
                Manager(), product, [this, id] { BuyChest(id); }, timer);
        // Types without a way to buy them from a tile are ignored.
        default: return;
    }
}

void ShopActivity::BuyResource(const std::string& productId) {
    const auto roster = [] {
        return std::pair(Storefront::Progress().Progression->HeroRosterCap(),
                         Storefront::Progress().Progression->WeaponRosterCap());
    };
    // Read before the purchase, because the dialog shows the old cap and the new one.
    const auto [heroCap, weaponCap] = roster();
    Storefront::Game().PurchaseProduct(productId);

    const ProductDefinition& product = Storefront::Catalogue().GetProduct(productId);
    const auto showCap = [&](int32_t before, const char* title) {
        // The new cap is the old one plus the product's amount: 100 with an amount of 10 gives 100
        // and 110.
        ShowCapIncreasedDialog(Manager(), before, before + product.As<CapIncreaseProductDefinition>().Amount, title,
                               Storefront::ProductImage(productId), Language::GetShopItemKey(productId));
    };
    // Read after the purchase, so it already counts the new slot. With 4 teams now, the notice is
    // given 3 and 4.
    const int32_t teams = Storefront::Progress().Heroes->MainTeamsCount;
    switch (product.ProductType()) {
        case ProductType::HeroCapIncrease: showCap(heroCap, "shop.herocapincrease.title"); break;
        case ProductType::WeaponCapIncrease: showCap(weaponCap, "shop.weaponcapincrease.title"); break;
        case ProductType::TeamSlot:
            Manager().ShowLightweightNotification(TextKey::Format("shop.teamslotpurchased", teams - 1, teams));
            break;
        case ProductType::Refill: Manager().ShowLightweightNotification("shop.purchase_success"); break;
        // A shield ends up here: it is bought without a notice, and only the refresh below shows
        // the change.
        default: break;
    }
    _view->UpdateProductViews();
}

void ShopActivity::BuyChest(const std::string& productId) {
    // Ignores the tap while the game has to wait, before the indicator is raised, so it can't be
    // left up by a purchase that never started.
    if (Storefront::Game().MustWait()) return;
    _view->ShowProgressIndicator(true);
    Storefront::Game().PurchaseProductWithRandom(productId, true,
                                                 [view = _view](const PurchaseProductWithRandomOperation&) {
                                                     // The callback may come after the view is gone,
                                                     // hence the captured handle and this test.
                                                     if (view) view->ShowProgressIndicator(false);
                                                 });
}

// ---- the daily deal ----

void ShopActivity::ShowDailyGoldInfo(engine::Transform& target) {
    const DailyGoldState& deal = Storefront::Shop().DailyGold();
    std::vector<TextKey> lines;
    for (const EntityIdWithAmount& reward : deal.DailyGoldChestRewards())
        lines.push_back(Storefront::RewardLine(reward));
    // The number of purchases comes from the current deal, so the text agrees with the goal on the
    // button.
    const TextKey rule = TextKey::Format("shop.dailygold.offer_info", deal.CurrentPurchasesToUnlockChest);
    Manager().ShowInformationBox("shop.daily_gold_chest", TextKey::Paragraphs({rule, TextKey::Lines(lines)}), target);
}

void ShopActivity::CollectDailyGoldChest(const std::vector<EntityIdWithAmount>& rewards) {
    // Both the button and the expiry event lead here. The check makes a second call harmless, with
    // no second dialog.
    if (!Storefront::Shop().DailyGold().CanCollectRewardChest()) return;
    // Collected before the dialog opens, so the rewards don't depend on its being closed properly.
    Storefront::Game().CollectDailyGoldChestRewards();
    ShowCollectBundleItemsDialog(Manager(), "shop.daily_gold_chest", rewards, [this] {
        _view->UpdateDailyGoldButton();
    }).ComeFrom(IconType::TournamentChestRewardGold);
    _view->UpdateProductViews();
}

// ---- openers ----

void ActivityManager::StartShopActivity(TabType initialTab, bool hideOtherTabs, Action conclude,
                                        OptionalId trackingContext, bool) {
    ShopActivity& shop = Screen<ShopActivity>();
    // Prepare is handed over as a step for PushActivity, which keeps the creation of the view
    // within the change of screens.
    PushActivity(
        shop, [&] { shop.Prepare(initialTab, hideOtherTabs); }, std::move(conclude), trackingContext);
}

void ShowOutOfGoldDialog(ActivityManager& screens, bool hideOtherTabs, std::function<void()> onChangeActivity) {
    const std::function<void()> go = screens.CloseThen([=, &screens] {
        // When the shop is already in front, only the tab changes: no second shop is started and
        // `onChangeActivity` isn't called.
        if (auto* const shop = dynamic_cast<ShopActivity*>(screens.CurrentActivity())) return shop->SwitchToGemsTab();
        // Called before the shop starts, so the caller can tidy up while its own screen is still
        // the current one.
        Fire(onChangeActivity);
        screens.StartShopActivity(TabType::ShopGems, hideOtherTabs, {}, "OutOfGold");
    });
    screens.ShowSimpleDialog("NotEnoughGems", "shop.outofgems.title", "shop.outofgems.message", DialogType::Normal,
                             {{"common.go", go}});
}

}  // namespace morvik
