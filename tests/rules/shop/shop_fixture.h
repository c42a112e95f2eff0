/*
 * Provides the common ground for the shop tests: a player with known gold at a fixed time, shop
 * rules that a test may change, and short forms for buying, waiting and reloading. Begin has to
 * come first, since the other helpers work on the State it creates; Restart and a second Begin
 * replace that object, and references taken from the old one are then invalid. Apply clears the
 * pending events before it runs an operation, Wait does not, so Events reports what one operation
 * and the waits after it have caused. ScriptedRandom stands apart from this and lets a test
 * dictate the draws.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>
#include <functional>

#include "core/json/json_handler.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "tests/rules/sample_state.h"

namespace morvik {

// Answers what the test has written down, then the lowest value, and remembers from how many values each draw was.
class ScriptedRandom : public IRandom {
public:
    ScriptedRandom(std::initializer_list<int32_t> answers = {}) : _answers(answers) {}

    // One entry per draw, in order, including those answered after the script has run out.
    std::vector<int32_t> Ranges;

    int64_t GetState() const override { return 0; }
    int32_t NextInt(int32_t value) override {
        Ranges.push_back(value);
        // Answers are returned as they are, without a check against the range, so the test has to
        // keep them below value.
        const int32_t answer = _answers.empty() ? 0 : _answers.front();
        if (!_answers.empty()) _answers.pop_front();
        return answer;
    }
    // Both ends are included. The answer counts from minValue: for 3 to 7 a scripted 2 records a
    // range of 5 and returns 5.
    int32_t NextInt(int32_t minValue, int32_t maxValue) override { return minValue + NextInt(maxValue - minValue + 1); }
    int32_t NextInt() override { return NextInt(0); }
    // An exhausted script answers 0, so it says yes to any chance above 0; a scripted 999 says no
    // to anything below 1000.
    bool NextBool(int32_t probabilityPerMil) override { return NextInt(1000) < probabilityPerMil; }

private:
    std::deque<int32_t> _answers;
};

// A player after the onboarding, in the shop that ships or in one that the test has changed.
class ShopTest : public testing::Test {
protected:
    using Entities = std::vector<EntityIdWithAmount>;

    static constexpr int64_t Hour = 3600, Day = 86400;
    // 28 * 331 days are whole weeks, and being a multiple of Day it falls on midnight, so tests
    // can count days and hours from here.
    static constexpr int64_t Start = (28 * 331 + 2) * Day;  // a Monday, on which the four weeks of the calendar begin

    static EntityIdWithAmount Item(std::string id, int32_t amount = 1) {
        return {EntityType::Item, std::move(id), amount};
    }
    static EntityIdWithAmount Gems(int32_t amount) { return {EntityType::Gold, std::nullopt, amount}; }
    static std::string Paid(const std::string& name) { return "com.zorvane.morvik." + name; }

    // Reads the product from JSON as the rules do. Call it inside the change given to Begin,
    // before the shop is initialised.
    static void AddProduct(ShopConfiguration& shop, const char* json) {
        const auto product = JsonHandler::Read<std::shared_ptr<ProductDefinition>>(ParseJson(json));
        shop.Products.SetItem(product->Id, product);
    }
    static void AddOffer(ShopConfiguration& shop, const char* json) {
        const auto offer = JsonHandler::Read<std::shared_ptr<OfferDefinition>>(ParseJson(json));
        shop.Offers.SetItem(offer->Id, offer);
    }

    static std::shared_ptr<const LogicConfiguration> RulesWith(const std::function<void(ShopConfiguration&)>& change) {
        // The files are read once for all tests; each call then applies them again and changes the
        // result.
        static const ClientConfigAndId shipped = ReadDefaultConfigAndId("assets/rules");
        const auto config = std::const_pointer_cast<ClientConfig>(shipped.Apply());
        change(*config->Logic.Shop);
        // Has to follow the change, so that whatever Init prepares is based on the altered values.
        config->Logic.Shop->Init(config->Logic);
        // Points at Logic but shares ownership of the whole configuration, which therefore lives
        // as long as the player uses it.
        return {config, &config->Logic};
    }

    void Begin(const std::function<void(ShopConfiguration&)>& change = {}) {
        State = std::make_shared<GameProgress>(change ? RulesWith(change) : SampleConfiguration(), Start,
                                               DeterministicRandom::WithSeed(1));
        CompleteTutorialOperation skip;
        skip.Tutorial = TutorialType::Onboarding;
        State->Apply(skip);
        // Set after the tutorial, so that nothing it may pay or cost shifts the expected sums.
        State->Gold = 10'000;
        State->PollPendingEvents();
    }

    // Other servers have none. Only for tests that have changed their rules: the shipped ones are shared.
    void SetHouseRules(bool on) { std::const_pointer_cast<LogicConfiguration>(State->Config)->HouseRules = on; }

    ShopLogic& Shop() { return *State->Shop; }
    const ShopConfiguration& Config() const { return *State->Config->Shop; }
    int32_t Owned(const std::string& itemId) const { return State->Inventory->GetItemAmount(itemId); }
    // Covers what is written to JSON, so equal hashes mean that a rejected operation left no mark
    // there.
    uint32_t Hash() const { return JsonHandler::Hash(*State); }
    // A single catch-up to the new time, however long. To imitate a player who looks in often,
    // call it in small steps.
    void Wait(int64_t seconds) { State->CatchUp(State->Time + seconds); }

    // Sends the player through JSON and back with the same rules, so anything that is not saved is
    // lost here.
    void Restart() {
        const auto loaded = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*State));
        loaded->Init(State->Config, false);
        State = loaded;
    }

    template <class T>
    OperationResult Apply(T&& operation) {
        State->PollPendingEvents();
        // Works on the caller's own object, where the test can read the results and set the seed
        // for a second pass.
        return State->Apply(operation);
    }
    // Both passes.
    template <class T>
    Entities Draw(T operation, int32_t seed = 7) {
        // Both passes need the same copy, as the first may have noted the payment in it.
        EXPECT_EQ(Apply(operation), OperationResult::NeedRandom);
        operation.RandomSeed = seed;
        EXPECT_EQ(Apply(operation), OperationResult::Ok);
        return operation.EntitiesReceived;
    }

    void Buy(const std::string& productId, std::optional<std::string> transactionId = std::nullopt) {
        PurchaseProductOperation purchase;
        purchase.ProductId = productId;
        purchase.TransactionId = std::move(transactionId);
        // The result is dropped: a refused purchase shows itself as an exception.
        Apply(purchase);
    }
    // A new transaction id each time, as a repeated one would be refused.
    void BuyInStore(const std::string& productId) { Buy(productId, "store" + std::to_string(++_transactions)); }
    PurchaseProductWithRandomOperation Purchase(const std::string& productId, bool useTokens = false) const {
        PurchaseProductWithRandomOperation purchase;
        purchase.ProductId = productId;
        purchase.UseTokensIfAvailable = useTokens;
        purchase.PurchaseTime = State->Time;
        return purchase;
    }
    OperationResult CanBuy(const std::string& productId) { return Shop().CanPurchaseProduct(productId, false, false); }

    // Those of one class since the last operation began; the others are dropped.
    template <class Event>
    std::vector<Event> Events() {
        std::vector<Event> events;
        // Polling empties the list, so asking for a second class right afterwards finds nothing.
        for (const auto& event : State->PollPendingEvents()) {
            if (const auto* own = dynamic_cast<const Event*>(event.get())) events.push_back(*own);
        }
        return events;
    }

    std::shared_ptr<GameProgress> State;

private:
    // Runs on through Restart and Begin, which keeps the ids unique within a test.
    int32_t _transactions = 0;
};

}  // namespace morvik
