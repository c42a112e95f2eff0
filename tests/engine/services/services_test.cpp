#include "engine/services/services.h"

#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/scene/world.h"
#include "engine/services/analytics.h"
#include "engine/services/store.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

class ServicesTest : public testing::Test {
protected:
    ServicesTest() { StandIn::TakeCalls(); }
    ~ServicesTest() override {
        StandIn::HoldAnswers(false);
        Services::Use(Services::StandIns());
    }

    World _world;
    TemporaryFolder _folder;
};

TEST_F(ServicesTest, RecordTheirCallsAndAnswerInALaterFrame) {
    std::string status;
    Services::Current().Analytics->LogEvent("login", {{"seconds", 0.5}, {"first", int64_t{1}}, {"from", "menu"}});
    Services::Current().Analytics->CheckDependencies([&](const std::string& answer) { status = answer; });
    EXPECT_EQ(StandIn::TakeCalls(),
              (std::vector<std::string>{"Analytics.LogEvent(login, seconds=0.5, first=1, from=menu)",
                                        "Analytics.CheckDependencies()"}));
    EXPECT_EQ(status, "");
    _world.RunFrame();
    EXPECT_EQ(status, "Available");

    StandIn::HoldAnswers(true);
    Services::Current().Analytics->CheckDependencies([&](const std::string&) { status = "late"; });
    _world.RunFrame();
    EXPECT_EQ(status, "Available");
    StandIn::HoldAnswers(false);
    Services::Use(Services::StandIns());  // whoever is gone answers no more
    _world.RunFrame();
    EXPECT_EQ(status, "Available");
}

TEST_F(ServicesTest, TheStoreReportsUnconfirmedPurchasesAfterARestart) {
    Device::Current().UniqueId = "phone";
    std::vector<std::string> bought;
    std::vector<PurchaseFailure> failures;
    std::shared_ptr<StoreStandIn> store;
    Subscription failed;
    const auto start = [&] {
        // Each start makes a new store, so its handlers are set again, and before Start(), because
        // unconfirmed purchases are reported in the frame that follows.
        store = std::make_shared<StoreStandIn>();
        store->OnPurchase = [&](const StoreProduct& product) {
            bought.push_back(product.Id + " " + product.TransactionId);
            // Pending leaves the purchase open until Confirm() is called with its transaction.
            return PurchaseAnswer::Pending;
        };
        failed =
            store->PurchaseFailed.Subscribe([&](const std::string&, PurchaseFailure why) { failures.push_back(why); });
        store->Start({"gems", "pass"});
        _world.RunFrame();
    };
    const auto purchase = [&](const char* product) {
        store->Purchase(product, "player");
        _world.RunFrame();
    };
    using Texts = std::vector<std::string>;
    start();
    // The first purchase of gems becomes transaction 1 and stays open, so the second fails.
    purchase("gems");
    purchase("gems");
    purchase("pass");
    store->Confirm("transaction-2-phone");
    store->NextPurchase = PurchaseFailure::UserCancelled;
    purchase("pass");
    purchase("unknown");
    EXPECT_EQ(std::exchange(bought, {}), (Texts{"gems transaction-1-phone", "pass transaction-2-phone"}));
    EXPECT_EQ(failures, (std::vector{PurchaseFailure::ExistingPurchasePending, PurchaseFailure::UserCancelled,
                                     PurchaseFailure::ProductUnavailable}));
    start();
    EXPECT_EQ(std::exchange(bought, {}), (Texts{"gems transaction-1-phone"}));
    store->Confirm("transaction-1-phone");
    start();
    EXPECT_EQ(bought, Texts{});
    // Numbers go on across restarts and failed attempts use none up: after 1 and 2 comes 3.
    purchase("gems");
    EXPECT_EQ(bought, (Texts{"gems transaction-3-phone"}));
}

}  // namespace
}  // namespace morvik::engine
