/*
 * Makes the shop known to the engine and to the screen stack. One function registers the
 * components that templates refer to, then the shop's screen and dialogs, and last the set-up
 * functions that open the storefront and start the listeners. It holds no state and has to run
 * before a shop template is instantiated or a shop dialog is opened.
 */
#include "client/shop/in_app_purchases_manager.h"
#include "rules/shop/paid/vip_package_state.h"
#include "screens/shop/dialogs/purchase_dialogs.h"
#include "screens/shop/dialogs/receipt_dialogs.h"
#include "screens/shop/offers/offers_manager.h"
#include "screens/shop/piggy_bank/piggy_bank_button.h"
#include "screens/shop/piggy_bank/piggy_bank_dialogs.h"
#include "screens/shop/purchase_reactions.h"
#include "screens/shop/rows/bundle_rows.h"
#include "screens/shop/rows/shop_item_view.h"
#include "screens/shop/rows/special_rows.h"
#include "screens/shop/shop_activity.h"
#include "screens/shop/shop_view_controller.h"
#include "screens/shop/storefront.h"
#include "screens/shop/vip/vip_buttons.h"
#include "screens/shop/vip/vip_dialogs.h"
#include "ui/presentation/resources/resource_cost.h"
#include "ui/stack/screen_table.h"

namespace morvik {

// A new component, screen or dialog of the shop needs its entry here, in the group that fits its
// base class.
void RegisterShopTypes() {
    using engine::ComponentType;
    // The purchases manager is registered like the widgets, as it is a component too.
    ComponentType::Register<InAppPurchasesManager>();
    ComponentType::Register<ResourceCost>();
    ComponentType::Register<ShopViewController>();
    ComponentType::Register<ShopItemView>();
    ComponentType::Register<ShopItemWide>();
    ComponentType::Register<ShopBundleButton>();
    ComponentType::Register<DailyGoldButton>();
    ComponentType::Register<ShopItemValorPass>();
    ComponentType::Register<ShopExtraBuilderItem>();
    ComponentType::Register<VipDrones>();
    ComponentType::Register<VipTimerButton>();
    ComponentType::Register<VipCollectButton>();
    ComponentType::Register<CollectButtonVip>();
    ComponentType::Register<VipPackageView>();
    ComponentType::Register<VipBoostOfferDay>();
    ComponentType::Register<PiggyBankButton>();
    ComponentType::Register<PiggyBankItemUi>();

    // The shop is the one full activity here; all that follow are registered as dialogs.
    ScreenTable::AddScreen<ShopActivity>();
    ScreenTable::AddDialog<ShopConfirmationDialog>();
    ScreenTable::AddDialog<BuyBattleItemDialog>();
    ScreenTable::AddDialog<BuyBundleDialog>();
    ScreenTable::AddDialog<ConsumeResourceDialog>();
    ScreenTable::AddDialog<CapIncreasedDialog>();
    ScreenTable::AddDialog<PurchaseCompletedDialog>();
    ScreenTable::AddDialog<CollectHeroesDialog>();
    ScreenTable::AddDialog<ExtraBuildersPurchasedDialog>();
    ScreenTable::AddDialog<VipOfferDialog>();
    ScreenTable::AddDialog<VipBoostOfferDialog>();
    ScreenTable::AddDialog<VipExpiredDialog>();
    ScreenTable::AddDialog<VipAdvertDialog>();
    ScreenTable::AddDialog<PiggyBankDialog>();
    ScreenTable::AddDialog<PiggyBankItemRevealDialog>();
    // The offers keep their own list, so their types are added there and not above.
    RegisterOfferTypes();

    // The functions are passed on, not called. The storefront comes before the two listeners, so
    // keep this order when adding another.
    ScreenTable::AddSetUp(Storefront::Open);
    ScreenTable::AddSetUp(ListenToStore);
    ScreenTable::AddSetUp(ListenToRewards);
}

}  // namespace morvik
