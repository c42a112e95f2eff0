/*
 * Puts purchases through the operations and compares gold, stock and belongings before and after.
 * A test starts with Begin, which gives a fresh player 10'000 gold, often with products or rates
 * of its own so that the expected sums can be worked out by hand. A product drawn at random takes
 * two passes of the same operation object, the others a single Buy. Refusals show either in
 * CanBuy, which names the reason, or as the exception that applying throws.
 */
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/social/profile/profile_state.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

using PurchasesTest = ShopTest;

TEST_F(PurchasesTest, ChestIsPaidAtTheFirstPassAndComesWithTheSeed) {
    Begin([](ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "Chest", "id": "chest", "goldPrice": 70, "weights": [0, 1],
            "rarityWeights": [1, 1, 0], "contents": [{"type": "Item", "id": "item_cloth", "amount": 4},
            {"type": "Item", "id": "item_battery", "amount": 1}, {"type": "Item", "id": "item_wire", "amount": 2}]})");
        shop.Slot3Rotation = {{"chest", Day, 1, {}}};
    });
    // The first pass takes 70 from 10'000 and notes it in EntitiesSpent, but delivers nothing
    // until a seed is set on this same object.
    auto purchase = Purchase("chest");
    EXPECT_EQ(Apply(purchase), OperationResult::NeedRandom);
    EXPECT_EQ(State->Gold, 9930);
    EXPECT_EQ(purchase.EntitiesSpent, Entities{Gems(70)});
    EXPECT_EQ(Owned("item_cloth"), 0);

    // Reloading between the passes proves that the payment is part of the saved state: the second
    // pass must not take another 70.
    Restart();
    purchase.RandomSeed = 5;
    EXPECT_EQ(Apply(purchase), OperationResult::Ok);
    EXPECT_THAT(purchase.EntitiesReceived, testing::UnorderedElementsAre(Item("item_cloth", 4), Item("item_wire", 2)));
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived, purchase.EntitiesReceived);
    EXPECT_EQ(Owned("item_cloth"), 4);
    EXPECT_EQ(State->Gold, 9930);
    EXPECT_EQ(CanBuy("chest"), OperationResult::SoldOut);
}

TEST_F(PurchasesTest, StoreTransactionIsAppliedOnce) {
    Begin([](ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "Gold", "id": "a.gems", "dollarValue": 3, "gold": 40})");
        AddProduct(shop, R"({"productType": "Gold", "id": "a.first", "dollarValue": 3, "gold": 80,
                             "firstTimeOverrideTarget": "a.gems"})");
    });
    Buy("a.first", "t1");
    Restart();
    // Taken after the reload, so t1 has to be known from the saved state. It is spent for a.gems
    // as well as for a.first, a store product without a transaction id is rejected, and none of
    // this may change the hash.
    const uint32_t before = Hash();
    EXPECT_EQ(Shop().CanApplyTransaction("t1", "a.gems"), OperationResult::NoOpTransaction);
    EXPECT_THROW(Buy("a.first", "t1"), GameLogicException);
    EXPECT_THROW(Buy("a.gems"), GameLogicException);
    EXPECT_EQ(Hash(), before);
    // One sale counts: 80 gold and 3 dollars. It uses up the first-time product, while its target
    // a.gems stays on sale.
    EXPECT_EQ(State->Gold, 10'080);
    EXPECT_EQ(Shop().EstimatedDollarsSpent, 3);
    EXPECT_EQ(CanBuy("a.first"), OperationResult::SoldOut);
    EXPECT_EQ(CanBuy("a.gems"), OperationResult::Ok);
    EXPECT_TRUE(JsonHandler::Write(Shop()).GetField("firstTimeGoldPurchaseTimestamps").FindField("a_first"));
}

TEST_F(PurchasesTest, PricesRiseWithEveryPurchase) {
    Begin([](ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "HeroCapIncrease", "id": "cap", "goldPrice": 100, "amount": 5,
                             "priceIncrease": 50, "priceIncreaseStepCount": 2})");
        AddProduct(shop, R"({"productType": "TeamSlot", "id": "slot", "goldPrice": 200,
                             "priceIncrementPerPurchase": 100, "purchaseLimit": 3})");
    });
    // Measures each price as the drop in gold, so it sees what was taken and not what was quoted.
    const auto pay = [&](const char* productId, int times) {
        std::vector<int32_t> paid;
        for (int i = 0; i < times; i++) {
            const int32_t before = State->Gold;
            Buy(productId);
            paid.push_back(before - State->Gold);
        }
        return paid;
    };
    const int32_t cap = State->Progression->HeroRosterCap();
    // Every two earlier purchases add 50 to the 100: none or one gives 100, two or three 150, four
    // 200.
    EXPECT_THAT(pay("cap", 5), testing::ElementsAre(100, 100, 150, 150, 200));
    EXPECT_EQ(State->Progression->HeroRosterCap(), cap + 25);
    EXPECT_THAT(pay("slot", 3), testing::ElementsAre(200, 300, 400));
    EXPECT_EQ(CanBuy("slot"), OperationResult::SoldOut);
    // Once the limit is reached the quote stays at the last price paid instead of going on to 500.
    EXPECT_EQ(Shop().GetGoldPrice("slot"), 400);
    // The sixth cap would cost 100 + 2 * 50 = 200, one more than this.
    State->Gold = 199;
    EXPECT_EQ(CanBuy("cap"), OperationResult::NotEnoughGems);
}

TEST_F(PurchasesTest, RefillsCostWhatThereIsRoomFor) {
    Begin([](ShopConfiguration& shop) { shop.FoodPerGold = 300; });
    const int32_t capacity = State->Base->GetStorageCapacity(ResourceType::Food);
    State->Food = capacity - 1203;
    // Half of the room for 1203 is rounded down to 601, which leaves 602, but the price is rounded
    // up: 601 / 300 makes 3.
    Buy("refill_food_half");
    EXPECT_EQ(State->Food, capacity - 602);
    EXPECT_EQ(State->Gold, 10'000 - 3);
    Buy("refill_food_full");
    EXPECT_EQ(State->Food, capacity);
    EXPECT_EQ(CanBuy("refill_food_full"), OperationResult::ItemUnavailable);
    State->Food = capacity + 5000;
    EXPECT_THROW(Buy("refill_food_full"), GameLogicException);

    EXPECT_EQ(CanBuy("refill_pve_energy"), OperationResult::ItemUnavailable);
    State->AddPveEnergy(-5);
    Buy("refill_pve_energy");
    EXPECT_TRUE(State->PveEnergy.IsFull());
}

TEST_F(PurchasesTest, ResourcesForGems) {
    Begin([](ShopConfiguration& shop) { shop.IronPerGold = 100; });
    State->Iron = 0;
    const auto buyIron = [&](int32_t amount) {
        BuyResourceOperation operation;
        operation.Resource = ResourceType::Iron;
        operation.Amount = amount;
        Apply(operation);
    };
    // 201 iron at 100 per gold costs 3, and a request for nothing still costs 1.
    buyIron(201);
    buyIron(0);
    EXPECT_THROW(buyIron(-200), GameLogicException);
    EXPECT_EQ(State->Iron, 201);
    EXPECT_EQ(State->Gold, 10'000 - 3 - 1);
    // 900'000 iron costs 9000, which the remaining 9996 covers, so storage is the obstacle.
    // INT32_MAX costs over 21 million, and then the lack of gold is what gets reported.
    EXPECT_EQ(Shop().CanBuyResource(ResourceType::Iron, 900'000), OperationResult::OutOfStorage);
    EXPECT_EQ(Shop().CanBuyResource(ResourceType::Iron, INT32_MAX), OperationResult::NotEnoughGems);
}

TEST_F(PurchasesTest, NothingIsPaidForWhatTheSeedCouldNotDeliver) {
    Begin();
    for (const char* productId : {"bundle_builder", "lottery_season_2", "no_such_product"}) {  // out of its season
        // These have to fail in the first pass already, because that is the one that takes the
        // gold.
        EXPECT_THROW(Apply(Purchase(productId)), GameLogicException) << productId;
        EXPECT_EQ(State->Gold, 10'000) << productId;
    }
}

TEST_F(PurchasesTest, AvatarsAreSoldOnceAndInTheirTurn) {
    Begin([](ShopConfiguration& shop) {
        // The turn began 10 seconds before Start and lasts 100, hence the 90 left below.
        shop.AvatarShop.Featured = {Start - 10, 100, 1, {{{{"avatar_tank_commander"}}}, {{{"avatar_spy_mistress"}}}}};
    });
    EXPECT_EQ(CanBuy("avatar_tank_commander"), OperationResult::ItemUnavailable);
    Buy("avatar_spy_mistress");
    EXPECT_TRUE(State->Profile->OwnedAvatars.Contains("avatar_spy_mistress"));
    EXPECT_EQ(CanBuy("avatar_spy_mistress"), OperationResult::AlreadyOwned);
    EXPECT_EQ(Config().AvatarShop.Featured.GetTimeLeftSeconds(Start), 90);
    Wait(90);
    EXPECT_EQ(CanBuy("avatar_tank_commander"), OperationResult::Ok);
}

}  // namespace
}  // namespace morvik
