/*
 * Runs purchases on two copies of a game, our own and one kept the way another server keeps it,
 * and compares their hashes after each step. Meet makes the second copy and must come after the
 * setup, since a later change to State alone would break the match. Order and Pay then go through
 * ApplyOnBoth, which reloads both sides each time, so the next step starts from what each of them
 * stores.
 */
#include "tests/rules/other_servers.h"

#include "rules/missions/season/challenge_season_operations.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

// Another server does not note what was ordered. As long as no new rules come before the payment it must reckon the
// same hashes, or each purchase would cost the player his state.
class OtherServersTest : public ShopTest {
protected:
    void Meet() {
        _rules = State->Config;
        _other = AsOthersKeepIt(*State);
        _other->Init(_rules, false);
    }
    template <class T>
    void ApplyOnBoth(const T& operation) {
        // Each side applies a copy of its own, so nothing that one run writes into the operation
        // can reach the other.
        T own = operation, others = operation;
        State->Apply(own);
        Restart();
        _other->Apply(others);
        _other = AsOthersKeepIt(*_other);
        _other->Init(_rules, false);
        EXPECT_EQ(Hash(), JsonHandler::Hash(*_other));
    }
    void Order(const std::string& productId, int32_t choice) {
        AddPendingPurchasePayloadOperation order;
        order.Payload = PurchasePayload::ForUserSelectableItemOffer(productId, choice);
        ApplyOnBoth(order);
        EXPECT_TRUE(Shop().IsOrdered(productId));
    }
    void Pay(const std::string& productId) {
        PurchaseProductOperation purchase;
        purchase.ProductId = productId;
        // The id is built once, before either side applies the purchase, so both book the same
        // transaction.
        purchase.TransactionId = "store" + std::to_string(Shop().Transactions.Count());
        ApplyOnBoth(purchase);
        EXPECT_FALSE(Shop().IsOrdered(productId));
    }

private:
    std::shared_ptr<const LogicConfiguration> _rules;
    std::shared_ptr<GameProgress> _other;
};

TEST_F(OtherServersTest, AgreeOnEachPurchase) {
    Begin([](ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "Offer", "id": "box", "dollarValue": 1, "contents": [],
                             "userSelectableContentId": "piggy_epic_treasure"})");
    });
    State->Progression->XpLevel = 30;
    Apply(StartNewChallengeSeasonOperation());
    ScriptedRandom random;
    while (!Shop().PiggyBankState->IsStashFull()) {
        // Each bag gets its item chosen at once, as a bag not yet revealed would keep the stash
        // from being claimed.
        Shop().PiggyBankState->AddBag(PiggyBankConfiguration::CommonBag, random);
        Shop().PiggyBankState->Bags.back().ChooseItem(0);
    }
    Meet();
    const std::string ids[] = {Paid("goldtier1"),  Paid("twin_offer1"), "box",
                               Paid("vippass1a"),  Paid("vipboost1"),   ShopLogic::SeasonPassProductId,
                               Paid("piggybank2"), Paid("piggybank1"),  Paid("goldtier1")};
    for (const std::string& id : ids) {
        SCOPED_TRACE(id);
        Order(id, 0);  // and cancelled
        Order(id, 1);
        // One payment settles both orders: Pay expects that the product no longer counts as
        // ordered.
        Pay(id);
    }
}

}  // namespace
}  // namespace morvik
