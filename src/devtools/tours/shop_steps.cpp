#include "devtools/tours/shop_steps.h"

#include <map>

#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "client/shop/in_app_purchases_manager.h"
#include "devtools/tours/tour.h"
#include "engine/services/services.h"
#include "engine/services/store.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "screens/base/base_activity.h"
#include "screens/shop/dialogs/receipt_dialogs.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/resources/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

// "hold" and "answer" act on StandIn itself rather than on this store. "pay" and "refuse" settle a
// deferred payment at once, so "defer" and a purchase come before them.
void SteerStore(Tour&, Tour::Words words) {
    auto& store = dynamic_cast<engine::StoreStandIn&>(*engine::Services::Current().Store);
    const std::string& what = words[0];
    if (what == "hold" || what == "answer") return engine::StandIn::HoldAnswers(what == "hold");
    if (what == "pay") return store.PayDeferred();
    if (what == "refuse") return store.RefuseDeferred();
    if (what == "defer") {
        store.DeferNextPurchase = true;
    } else {
        // Any remaining word is read as the name of a PurchaseFailure value and set for the next
        // purchase.
        store.NextPurchase = ParseEnum<engine::PurchaseFailure>(what);
    }
}

void OpenShopTab(Tour&, Tour::Words words) {
    // The tab's name is put together: no word gives "ShopGems", and "Gems" gives the same.
    Storefront::Screens().StartShopActivity(ParseEnum<TabType>("Shop" + (words.empty() ? "Gems" : words[0])));
}

// The cast to a reference throws if the rules hold an item of another kind under this id, so a
// dialog never opens on the wrong type.
template <class Item>
const Item& ItemOfShopDialog(const char* id) {
    return dynamic_cast<const Item&>(Storefront::Rules().Inventory->GetItem(id));
}

void ShowHeroesOfShop(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<CollectHeroesDialog>();
    // The content is set before the dialog is shown; it is one hero with the highest stats, made
    // from the rules and not taken from the player's own.
    dialog.ConfigureContent(
        {CommonUtils::MaxStatsHeroDefinition(ShopLogic::DailySummonTutorialHero, Storefront::Rules(), false)});
    screens.ShowDialog("common.heroes", dialog, DialogType::Normal);
}

// Those that are far away from a new player.
void OpenShopDialog(Tour&, Tour::Words words) {
    using Screens = ActivityManager&;
    // Built at the first call and kept. The lambdas capture nothing, which lets them be plain
    // function pointers; they get the screens when called, so the table holds on to no manager of
    // an earlier run.
    static const std::map<std::string, void (*)(Screens)> openers{
        {"vip-advert", [](Screens open) { ShowVipAdvertDialog(open); }},
        {"boost-over", [](Screens open) { ShowVipBoostExpiredDialog(open); }},
        {"builder",
         [](Screens open) {
             open.ShowDialog("shop.extrabuilder.title", open.MakeDialog<ExtraBuildersPurchasedDialog>(),
                             DialogType::Normal);
         }},
        {"heroes", ShowHeroesOfShop},
        {"shield",
         [](Screens open) { ShowConfirmDisableShieldDialog(open, [] { Storefront::Game().DisablePvpShield(); }); }},
        {"refill",
         [](Screens open) {
             ShowRefillItemDialog(open, ItemOfShopDialog<RefillItemConfiguration>("refill_iron_giant"));
         }},
        {"badges",
         [](Screens open) {
             // The badge comes from the rules, but the amount shown beside it is what the player
             // really owns.
             const auto& badge =
                 ItemOfShopDialog<LotteryTokenItemConfiguration>(InventoryConfiguration::LotteryAssassinBadgeItemId);
             ShowLotteryTokenConfirmationDialog(open, badge, Storefront::Progress().Inventory->GetItemAmount(badge.Id),
                                                {});
         }},
    };
    const auto opener = openers.find(words[0]);
    if (opener == openers.end()) throw ArgumentException("The shop has no dialog \"" + words[0] + "\"");
    opener->second(Storefront::Screens());
}

// The gift is an operation handed to the progress manager, not a direct change of the inventory.
// One call gives one kind of item, and a count that is no number throws.
void GiveItems(Tour& tour, Tour::Words words) {
    DonateOperation gifts;
    gifts.ItemIds = {words[0]};
    gifts.ItemCount = std::stoi(words[1]);
    tour.WaitForState().Donate(gifts);
}

// As a tester's configuration does: it starts whenever its slot is free, whatever the calendar says.
void ForceOffer(Tour& tour, Tour::Words words) {
    // Offers are skipped by default, so they are switched on first, and forced offers are allowed
    // before the list names one.
    tour.RunText("offers on; server config shop.forcedOffersEnabled true", tour.File());
    // The list is passed as ready words, so its quotes and brackets need not survive being written
    // as script text. For the offer "x" the value is [{"id":"x"}].
    const std::vector<std::string> change = {"server", "config", "shop.forcedOffers",
                                             R"([{"id":")" + words[0] + R"("}])"};
    tour.Run(change);
    // The change reaches the app through the server, so it may take a while; an update triggered
    // before that would still see the old catalogue.
    tour.WaitUntil(
        [&] { return Storefront::Catalogue().IsOfferForced(words[0]) ? "" : "the configuration has not come"; });
    // This asks the stack for the base's own screen, which is why the step belongs on the base.
    Storefront::Screens().Screen<BaseActivity>().TriggerUpdatesIfNeeded();
}

}  // namespace

void AddShopSteps() {
    Tour::AddStep({"store", "WHAT",
                   "hold its answers, answer, defer the next payment, pay or refuse it, or fail once: UserCancelled, "
                   "PaymentDeclined",
                   SteerStore});
    // Goes straight to the purchases manager; what "store" has set for the next purchase applies
    // here too.
    Tour::AddStep({"purchase", "PRODUCT", "for real money, without its screen",
                   [](Tour&, Tour::Words words) { Storefront::Store().Purchase(words[0]); }});
    Tour::AddStep({"find-items", "ITEM N", "the player gets so many", GiveItems});
    // The flag means the opposite of the word: "on" clears it, and any other word sets it.
    Tour::AddStep({"offers", "on|off", "whether those that are due start; off at first",
                   [](Tour&, Tour::Words words) { DebugManager::SkipOffers = words[0] != "on"; }});
    Tour::AddStep({"force-offer", "ID", "on the base: it alone starts, whenever its slot is free", ForceOffer});
    Tour::AddScreen("shop [TAB]", OpenShopTab);
    Tour::AddScreen("shop-dialog vip-advert|boost-over|builder|heroes|shield|refill|badges", OpenShopDialog);
}

}  // namespace morvik
