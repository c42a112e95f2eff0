#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "app/registered_types.h"
#include "client/progress/game_progress_manager.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/json/json_text.h"
#include "core/support/files.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/services/services.h"
#include "engine/services/store.h"
#include "rules/configuration/configuration_files.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/storefront.h"

namespace morvik {

namespace {

constexpr const char* SmallPack = "com.zorvane.morvik.goldtier1";  // 200 gems
constexpr const char* BigPack = "com.zorvane.morvik.goldtier6";

// Owns one game and the tour that drives it. The constructor installs the store before the game is
// made, and the destructor puts a fresh one in its place, since tests change the catalogue and
// hold back answers.
class PurchaseFlowTest : public testing::Test {
protected:
    PurchaseFlowTest() {
        RegisterAllTypes();
        engine::Services::Current().Store = _store;
        _game.emplace(FastGame::Settings{.CanDraw = false});
        _tour.emplace(*_game, "");
    }
    ~PurchaseFlowTest() override {
        engine::StandIn::HoldAnswers(false);
        engine::Services::Current().Store = std::make_shared<engine::StoreStandIn>();
    }

    void Play(const std::string& steps) { _tour->RunText(steps, "test"); }

    // Brings the game past the terms and the tutorials. The calls made so far are thrown away, so
    // later counts begin at zero.
    void Start() {
        Play("until started do if see :TermsOfServiceDialog do tap Accept; complete-tutorials Onboarding; wait 1");
        engine::StandIn::TakeCalls();
    }

    // The app gets no chance to save.
    void Kill() {
        namespace files = std::filesystem;
        // The restart may write the progress file, so a copy is made first and moved back over it
        // afterwards. The game then finds the state of its last saving before the kill.
        const std::string saved = engine::Folders::Private() + "/progress";
        files::copy_file(saved, saved + ".killed", files::copy_options::overwrite_existing);
        _game->Restart();
        files::rename(saved + ".killed", saved);
    }

    // Takes the whole record, including calls with another prefix; those are gone for a later
    // count.
    static int64_t CountCalls(std::string_view prefix) {
        return std::ranges::count_if(engine::StandIn::TakeCalls(),
                                     [&](const std::string& call) { return call.starts_with(prefix); });
    }

    const std::shared_ptr<engine::StoreStandIn> _store = std::make_shared<engine::StoreStandIn>();
    // Optional, because the game may be built only after the types are registered and the store is
    // in place.
    std::optional<FastGame> _game;
    std::optional<Tour> _tour;
};

struct Mishap {
    const char* Name;
    const char* Steps;  // "kill" is the test's own
    // The store lets the purchase end unpaid, and the payment comes later.
    bool Deferred = false;
};
// GoogleTest finds this function by its name and uses it to print the parameter.
void PrintTo(const Mishap& mishap, std::ostream* out) { *out << mishap.Name; }

class PurchaseMishapTest : public PurchaseFlowTest, public testing::WithParamInterface<Mishap> {
protected:
    // Answers whether the store had confirmed the purchase before the mishap.
    bool BuyWithMishapAfter(int32_t frames) {
        Play("server delay 50");  // the delivery is on its way for some frames
        _store->DeferNextPurchase = GetParam().Deferred;
        Storefront::Store().Purchase(SmallPack);
        // A deferred purchase must not block the shop: it is no longer in progress when the
        // payment arrives.
        if (GetParam().Deferred) {
            Play("wait 0.5");
            EXPECT_FALSE(Storefront::Store().PurchaseInProgress());
            _store->PayDeferred();
        }
        for (int32_t frame = 0; frame < frames; frame++) _game->RunFrame();
        // Counted before the mishap. What comes afterwards is added below, so the sum covers the
        // whole purchase.
        _confirmations = CountCalls("Store.Confirm");
        const bool confirmed = _confirmations > 0;

        std::string steps = GetParam().Steps;
        // Splits the steps at the word. From "server stop; wait 1; kill; server start" the first
        // two steps run, then Kill(), then the rest. Without the word, find() gives npos and
        // substr() returns the whole text.
        const size_t kill = steps.find("kill");
        Play(steps.substr(0, kill));
        if (kill != steps.npos) {
            Kill();
            Play("wait 0.1; " + steps.substr(kill + 4));
        }
        // A session error may have opened a dialog; its first button is tapped until the game has
        // started again.
        Play("wait 5; until started do if see :SimpleDialog do tap :SimpleDialog/Buttons/Button[0]; wait 1");
        // Ends the mishaps that would otherwise reach into the next purchase.
        Play("server conflict 0; server cut-before 0");
        _confirmations += CountCalls("Store.Confirm");
        return confirmed;
    }

    int64_t _confirmations = 0;
};

// The mishap strikes in every frame from the tap to the confirmation, each time in a new purchase.
TEST_P(PurchaseMishapTest, WhatIsPaidIsDeliveredOnceAndConfirmedOnce) {
    _game->Allow("Session error");
    _game->Allow("The server has replaced the state");
    Start();
    const int32_t gemsAtStart = Storefront::Progress().Gold;
    int32_t paid = 0;
    // A deferred purchase can be struck right after the payment, before another frame runs, so it
    // begins at 0.
    for (int32_t frames = GetParam().Deferred ? 0 : 1; frames < 20; frames++) {
        SCOPED_TRACE("after frame " + std::to_string(frames));
        ASSERT_TRUE(Storefront::Store().CanMakePurchases());
        const bool wasOver = BuyWithMishapAfter(frames);
        paid++;
        EXPECT_EQ(_confirmations, 1);
        // The sum runs over the purchases: after three of them 600 gems have been added. A lost or
        // doubled delivery shows here.
        ASSERT_EQ(Storefront::Progress().Gold, gemsAtStart + 200 * paid);

        // The server has it too, and the store has nothing more to report.
        _game->Restart();
        // With the local file gone, the state can come from the server alone.
        std::filesystem::remove(engine::Folders::Private() + "/progress");
        Play("wait 0.1; expect started; wait 1");
        ASSERT_EQ(Storefront::Progress().Gold, gemsAtStart + 200 * paid);
        EXPECT_EQ(CountCalls("Store.Confirm"), 0);
        // The confirmation came before the mishap this time, so striking later would test nothing
        // new.
        if (wasOver) break;
    }
    // At least two purchases were struck before their confirmation. Fewer than 19 means that the
    // loop ended by its break and not by its bound.
    EXPECT_GE(paid, 3);
    EXPECT_LT(paid, 19);
}

const Mishap Mishaps[] = {
    {"Kill", "kill"},
    {"Quit", "restart; wait 0.1"},
    {"Cut", "server cut"},
    {"AnswerLost", "server cut-before 1"},
    {"AnswerLostAndKill", "server cut-before 1; wait 0.05; kill"},
    {"ServerAway", "server stop; wait 2; server start"},
    {"ServerAwayAndKill", "server stop; wait 1; kill; server start"},
    {"Conflict", "server conflict 1"},
    {"DeferredAndKill", "kill", true},
    {"DeferredAndCut", "server cut", true},
};
// The name becomes part of the test's name, so it has to be unique and made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(Mishaps, PurchaseMishapTest, testing::ValuesIn(Mishaps),
                         [](const auto& row) { return row.param.Name; });

TEST_F(PurchaseFlowTest, APurchaseThatIsPaidWhileOfflineIsAnnouncedAndComesWithTheConnection) {
    Start();
    // The store's answer is held until the server is gone. The payment then shows as pending with
    // the gems unchanged, and the 200 gems come after the server's return.
    Play("remember gems state gold; store hold");
    Storefront::Store().Purchase(SmallPack);
    Play(
        "server stop; wait 0.2; store answer; expect top DialogSimplePurchaseStatusPending; expect state gold == "
        "$gems");
    Play(
        "server start; expect top DialogPurchaseCompleted; expect state gold == $gems+200; expect log \"Store: "
        "confirmed\"");
}

// The store takes its time, and the maker changes the pack, and then takes it out, and a pass with it.
TEST_F(PurchaseFlowTest, APaymentBringsWhatTheShopHadShown) {
    Start();
    const ClientConfigAndId shipped = ReadDefaultConfigAndId("assets/rules");
    // Buys while the store is held, changes the products meanwhile and then lets the store answer.
    // staysSold may alter the product with the given id and tells whether it stays in the list;
    // the others pass unasked. The list is built from the shipped one.
    const auto buyWhileRulesChange = [&](const std::string& id, const std::function<bool(JsonNode&)>& staysSold) {
        JsonNode products = JsonNode::Array();
        for (JsonNode product : shipped.ShopConfig.GetField("products").Items()) {
            if (product.GetField("id").Str() != id || staysSold(product)) products.Add(product);
        }
        std::string text = ToJsonText(products);
        // The steps use double quotes around their own texts, so the JSON goes in with single
        // ones.
        std::ranges::replace(text, '"', '\'');
        Play("remember gems state gold; store hold");
        Storefront::Store().Purchase(id);
        Play("wait 1; server config shop.products " + text + "; wait 3; store answer");
    };
    const auto isGone = [](JsonNode&) { return false; };
    // The pack shrinks to 150 gems after the tap, and the buyer still gets the 200 he saw.
    buyWhileRulesChange(SmallPack, [](JsonNode& product) {
        product.SetField("gold", JsonNode(150));
        return true;
    });
    const std::string close = "; tap :PurchaseCompletedDialog/Buttons/Button; expect top Base";
    Play("expect top DialogPurchaseCompleted; expect state gold == $gems+200" + close);
    buyWhileRulesChange(SmallPack, isGone);
    // Now the shop had shown 150 before the pack was taken out, so 150 is what comes.
    Play("expect top DialogPurchaseCompleted; expect state gold == $gems+150" + close);
    buyWhileRulesChange(ShopConfiguration::VipPassYearId, isGone);
    Play("expect top DialogSimpleVIPPassBought; expect log \"Store: confirmed\"");
    // The year's pass has just begun: more than 364 days, or 31,449,600 seconds, must be left.
    EXPECT_GT(Storefront::Vip().Timer().SecondsLeft(), 364 * 86400);
}

TEST_F(PurchaseFlowTest, WhatIsPaidWhileTheDiskIsFullStaysWithTheStoreUntilTheServerHasStoredIt) {
    _game->Allow("Cannot write");
    _game->Allow("The server has replaced the state");
    Start();
    const std::string folder = engine::Folders::Private() + "/server";
    // Puts a plain file where the server keeps its folder, so that its writes fail while the old
    // content waits aside.
    const auto fillDisk = [&] {
        std::filesystem::rename(folder, folder + ".aside");
        morvik::WriteFile(folder, "");  // nothing can be written below a file
    };
    const auto makeRoom = [&] {
        std::filesystem::remove(folder);
        std::filesystem::rename(folder + ".aside", folder);
    };
    // Runs along with the purchases; the check below adds 200 in each round.
    int32_t gems = Storefront::Progress().Gold;
    for (const bool isKilled : {false, true}) {
        fillDisk();
        Storefront::Store().Purchase(SmallPack);
        Play("expect top DialogPurchaseCompleted; wait 5; back; wait 1");
        EXPECT_EQ(Storefront::Progress().Gold, gems += 200);
        // The server has answered the operations but could not store them. The answer alone must
        // not lead to a confirmation, or the store would forget a purchase that may still be lost.
        EXPECT_TRUE(_game->Progress()->GetUnsentOperations().empty());  // the player goes on
        EXPECT_EQ(CountCalls("Store.Confirm"), 0);
        // Stopped before there is room again, so the server cannot store the purchase ahead of the
        // kill.
        if (isKilled) Play("server stop");
        makeRoom();
        if (isKilled) {
            Kill();
            Play("server start; expect started");
        }
        Play("wait 5");
        EXPECT_EQ(CountCalls("Store.Confirm"), 1);
        EXPECT_EQ(Storefront::Progress().Gold, gems);
    }

    // A server that has lost the player takes him back as he is, and has not stored that either.
    fillDisk();
    Storefront::Store().Purchase(SmallPack);
    Play("expect top DialogPurchaseCompleted; wait 5; back; pause 10; server stop");
    // The server is stopped and loses what it had stored, while the file still blocks its folder.
    std::filesystem::remove_all(folder + ".aside");
    Kill();
    Play("server start; expect started; wait 5");
    EXPECT_EQ(CountCalls("Store.Confirm"), 0);
    // Removing the file is enough this time, since there is no old folder to put back.
    std::filesystem::remove(folder);
    Play("wait 5");
    EXPECT_EQ(CountCalls("Store.Confirm"), 1);
    EXPECT_EQ(Storefront::Progress().Gold, gems + 200);
}

TEST_F(PurchaseFlowTest, ADeliveryThatFailsLeavesNoTraceAndIsNotConfirmed) {
    _game->Allow("errorId: DeliveryException");
    Start();
    // The delivery fails, so neither a transaction nor a confirmation may be left behind.
    Storefront::Store().Purchase("com.zorvane.morvik.piggybank2");  // of an empty stash
    Play("expect top DialogSimplePurchaseStatusInvalid; wait 1");
    EXPECT_TRUE(Storefront::Shop().Transactions.Empty());
    EXPECT_EQ(CountCalls("Store.Confirm"), 0);

    // The failure must not block the shop: the next purchase is the store's second transaction,
    // and it is confirmed.
    Storefront::Store().Purchase(SmallPack);
    Play("expect log \"Store: confirmed transactionId transaction-2\"");
}

// By an operation of its own: other servers give nothing of the last pass to who buys the next.
TEST_F(PurchaseFlowTest, WhatAPassStillOwesIsCollectedBeforeTheNextOne) {
    Start();
    const auto buy = [&](const std::string& id) { Play("purchase " + id + "; wait 2"); };
    buy(ShopConfiguration::VipPassMonthId);
    // Notes for each recurring reward whether a pass was active when it came. The listener is
    // added after the first pass was bought, so the rewards of that day are not counted.
    std::vector<bool> rewardsUnderAPass;
    const Subscription listener =
        Storefront::Game().OnShopPackageReceived.Subscribe([&](const ShopPackageReceivedEvent& event) {
            if (event.Recurring) rewardsUnderAPass.push_back(Storefront::Vip().IsActive());
        });
    for (const char* next : {ShopConfiguration::VipPassMonthId, "com.zorvane.morvik.vip_discount"}) {
        // After 31 days the month's pass has run out, with a reward still uncollected.
        Play("skip 31d; wait 2");
        buy(next);
        EXPECT_TRUE(Storefront::Vip().IsActive());
    }
    // One reward per round, both received while no pass was active, that is before the new one
    // began.
    EXPECT_EQ(rewardsUnderAPass, (std::vector{false, false}));
}

TEST_F(PurchaseFlowTest, ASecondTapStartsNoSecondPurchase) {
    _game->Allow("Concurrent purchase call");
    Start();
    Storefront::Store().Purchase(SmallPack);
    // No frame runs between the two taps, so the first purchase is still in progress and the store
    // must not hear of the second.
    Storefront::Store().Purchase(BigPack);
    EXPECT_EQ(CountCalls("Store.Purchase"), 1);
}

TEST_F(PurchaseFlowTest, AStoreThatIsSwitchedOffSaysSoOnceInTheShop) {
    _store->StartFailure = engine::StoreStartFailure::PurchasingUnavailable;
    Start();
    // The dialog comes with the first visit to the shop. The second visit waits a second and still
    // finds the shop on top.
    Play(
        "open shop; expect top DialogSimplePurchaseStatuspurchasingunavailable; back; wait 0.2; back; open shop; wait "
        "1; expect top Shop");
    Play("expect text com.zorvane.morvik.goldtier1/Unavailable == \"Not available\"");
}

TEST_F(PurchaseFlowTest, MissingProductsAreAskedForAgainUntilARestartIsWanted) {
    _store->Catalogue[SmallPack].Available = _store->Catalogue[BigPack].Available = false;
    _store->Catalogue[SmallPack].FormattedPrice = "99 Rub";
    Start();
    std::string reason;
    const Subscription watch =
        Storefront::Store().RestartWanted.Subscribe([&](const std::string& why, bool) { reason = why; });
    // A product that the store did not deliver has no price to show.
    EXPECT_EQ(Storefront::Store().GetFormattedPrice(SmallPack), "???");

    _store->Catalogue[SmallPack].Available = true;
    // The tries fall at 5, 15 and 30 seconds. Twenty seconds cover two of them, and the 12 that
    // follow cover the third, after which the restart is asked for.
    Play("wait 20");  // the tries are 5, 10 and 15 seconds apart
    EXPECT_EQ(Storefront::Store().GetFormattedPrice(SmallPack), "99 ₽");
    EXPECT_EQ(CountCalls("Store.FetchProducts"), 2);
    // The other pack is still unavailable, but one try is left, so no restart is wanted yet.
    EXPECT_EQ(reason, "");
    Play("wait 12");
    EXPECT_EQ(reason, "Failed to query all products");
}

}  // namespace

}  // namespace morvik
