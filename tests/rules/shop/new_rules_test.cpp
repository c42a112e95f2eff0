/*
 * Tests what becomes of payments, offers, passes and summons when the shop's rules are replaced
 * under a running game. A test begins with one set of rules, brings the player to some point,
 * calls BringRules with a change and checks what he still gets. BringRules takes both the running
 * state and a saved copy through the change, so a result may rest only on what is saved. Some
 * tests then switch the house rules off, to show how the game must behave on other servers, where
 * the outcome differs.
 */
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "tests/rules/shop/shop_fixture.h"

// The maker changes the shop while a player is in the middle of something.

namespace morvik {
namespace {

class NewShopRules : public ShopTest {
protected:
    using Change = std::function<void(ShopConfiguration&)>;

    // Adds two packs and an offer that is running at Start. A change handed to BringRules does not
    // build on what Begin was given, so it has to call this again if the packs are to stay.
    static void AddPacks(ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "Gold", "id": "gems", "dollarValue": 3, "gold": 40})");
        AddProduct(
            shop,
            R"({"productType": "Offer", "id": "box", "dollarValue": 1, "contents": [{"type": "Gold", "amount": 5}]})");
        AddOffer(shop, R"({"offerType": "SpecialDay", "id": "sale", "products": [{"id": "box", "purchaseLimit": 2}]})");
        // Offers of one type must not overlap, or the rules are refused. The shipped ones of this
        // type make way for the sale, which is thus the last entry of the schedule.
        std::erase_if(shop.ScheduledOffers,
                      [&](const auto& entry) { return shop.GetScheduledOfferType(entry) == OfferType::SpecialDay; });
        shop.ScheduledOffers.emplace_back("sale", Start - Hour, Start + Day).CustomContent = "pocket_tickets";
    }

    // A state that goes on and one that is loaded must come out alike.
    void BringRules(const Change& change) {
        const auto rules = RulesWith(change);
        // The copy is written before either state sees the new rules, so both start from the same
        // point.
        const auto loaded = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*State));
        State->Init(rules, false);
        loaded->Init(rules, false);
        // The clock moves on by a second here, which later sums of time have to take into account.
        for (const auto& state : {State, loaded}) state->CatchUp(state->Time + 1);
        EXPECT_EQ(JsonHandler::Write(*State), JsonHandler::Write(*loaded));
        // The test goes on with the loaded state. References into the old one, such as those from
        // Shop(), must not be kept across this call.
        State = loaded;
    }

    // Begins a payment without finishing it, as when the store has not answered yet. BuyInStore
    // delivers it later.
    void Order(const std::string& productId) {
        AddPendingPurchasePayloadOperation order;
        order.Payload = PurchasePayload::Default(productId);
        Apply(order);
    }
};

TEST_F(NewShopRules, APaymentBringsWhatWasThereWhenItBegan) {
    const Change changes[] = {
        [](ShopConfiguration& shop) {  // another content
            AddPacks(shop);
            AddProduct(shop, R"({"productType": "Gold", "id": "gems", "dollarValue": 3, "gold": 30})");
            AddProduct(shop, R"({"productType": "Offer", "id": "box", "dollarValue": 1, "contents": []})");
            shop.CustomOfferContents.Remove("pocket_tickets");
        },
        [](ShopConfiguration&) {},  // no such products
    };
    for (const Change& change : changes) {
        Begin(AddPacks);
        StartOfferOperation start;
        start.OfferId = "sale";
        start.StartTime = Start - Hour;
        // Counted from an hour before Start, this ends at Start + Day, just as the schedule says.
        start.Duration = static_cast<int32_t>(Day + Hour);
        start.CustomContentId = "pocket_tickets";
        Apply(start);
        Order("gems");
        Order("box");
        BringRules(change);
        BuyInStore("gems");
        // The 10,000 of a new player and the 40 gems of the order, not the 30 of the new rules.
        EXPECT_EQ(State->Gold, 10'040);
        BuyInStore("box");
        // The box still brings its 5 gems, though it is now empty or gone.
        EXPECT_EQ(State->Gold, 10'045);
        // The tickets come from the content that the running offer added to the box. The order has
        // kept that too, although the new rules no longer have it.
        EXPECT_EQ(Owned("misc_loot_ticket"), 6);
        EXPECT_EQ(Shop().Transactions.Count(), 2);
        EXPECT_THROW(Buy("box", "store1"), Exception) << "that one has been delivered";
    }
}

// They do not know what was ordered, and would refuse the delivery at each start again.
TEST_F(NewShopRules, OnOtherServersAPaymentBringsWhatThereIsByThen) {
    Begin(AddPacks);
    for (const char* id : {"gems", "box"}) Order(id);
    BringRules([](ShopConfiguration& shop) {
        AddPacks(shop);
        AddProduct(shop, R"({"productType": "Gold", "id": "gems", "dollarValue": 3, "gold": 30})");
        AddProduct(shop, R"({"productType": "Offer", "id": "box", "dollarValue": 1, "contents": []})");
    });
    // The order was made under the house rules and only the delivery is not, so it is the delivery
    // that decides.
    SetHouseRules(false);
    for (const char* id : {"gems", "box"}) BuyInStore(id);
    // The new pack adds 30 and the emptied box nothing.
    EXPECT_EQ(State->Gold, 10'030);
}

TEST_F(NewShopRules, ABetterBagStaysOneThoughItHasFewerLists) {
    Begin([](ShopConfiguration& shop) { shop.PiggyBank.RareBagLootContentsIds.resize(1); });
    ScriptedRandom random;
    Shop().PiggyBankState->AddBag(PiggyBankConfiguration::RareBag, random);
    // One list is left for this bag, yet it offers three items: their number does not follow from
    // the number of its lists.
    EXPECT_EQ(Shop().PiggyBankState->Bags.front().Contents.size(), 3u);
}

TEST_F(NewShopRules, APaidPassAndStashComeAsTheyWereOrdered) {
    const std::string year = Paid("vippass2"), boost = Paid("vipboost1"), stash = Paid("piggybank1");
    const std::string season = ShopLogic::SeasonPassProductId;
    const Change changes[] = {
        [&](ShopConfiguration& shop) {  // shorter and poorer
            for (const std::string& id : {year, boost}) {
                auto& vip = static_cast<VipPackageOfferProductDefinition&>(*shop.Products.Item(id));
                vip.Duration = Day;
                vip.InstantContents.clear();
            }
            static_cast<SeasonPassProductDefinition&>(*shop.Products.Item(season)).InstantContents.clear();
        },
        [&](ShopConfiguration& shop) {  // gone
            for (const std::string& id : {year, boost, stash, season}) shop.Products.Remove(id);
            // The rotation goes together with the product it offers, since rules that name a
            // missing product are refused.
            shop.VipBoostOfferRotation.clear();
            shop.VipBoostEnabled = false;
        },
    };
    for (const Change& change : changes) {
        Begin();
        State->Progression->XpLevel = 30;
        Apply(StartNewChallengeSeasonOperation());
        ScriptedRandom random;
        for (int32_t bag = 0; bag < 2; bag++) {
            Shop().PiggyBankState->AddBag(PiggyBankConfiguration::CommonBag, random);
            Shop().PiggyBankState->Bags.back().ChooseItem(0);
        }
        // Taken by value, as the bag will be gone once the stash is paid.
        const EntityIdWithAmount inBag = Shop().PiggyBankState->Bags.front().ChosenItem();
        const auto contentsOf = [&](const std::string& id) {
            return Config().GetProduct(id).As<VipPackageOfferProductDefinition>().InstantContents;
        };
        // What is expected must be read before BringRules. Afterwards Config() gives the new
        // rules, where these products are poorer or missing.
        const Entities ofYear = contentsOf(year), ofBoost = contentsOf(boost);
        const Entities ofSeason = State->ChallengeSeason->GetAllContentsForCurrentSeasonPass(Config(), season);
        // The stash is ordered first but paid last, so the other deliveries can be seen to leave
        // its bags alone.
        for (const std::string& id : {stash, year, boost, season}) Order(id);
        BringRules(change);

        // Delivers one order and returns what its event reports; at(0) throws if nothing was
        // received.
        const auto received = [&](const std::string& id) {
            BuyInStore(id);
            return Events<ShopPackageReceivedEvent>().at(0).ItemsReceived;
        };
        EXPECT_EQ(received(year), ofYear);
        // The full year, though the first change cuts the pass to a day and the second removes it.
        EXPECT_EQ(Shop().VipPackage().Timer().SecondsLeft(), 365 * Day);
        EXPECT_EQ(Shop().PiggyBankState->Bags.size(), 2u) << "the stash has not been paid yet";
        EXPECT_EQ(received(boost), ofBoost);
        EXPECT_EQ(Shop().VipPackage().BoostTimer().SecondsLeft(), 7 * Day);
        EXPECT_EQ(received(season), ofSeason);
        EXPECT_TRUE(State->ChallengeSeason->SeasonPassPurchased);
        // Both bags have a chosen item, but one payment brings only that of the front bag and
        // takes that bag away.
        EXPECT_EQ(received(stash), Entities{inBag});
        EXPECT_EQ(Shop().PiggyBankState->Bags.size(), 1u) << "it would be sold again";
        for (const std::string& id : {stash, year, boost, season}) EXPECT_FALSE(Shop().IsOrdered(id)) << id;
    }
}

TEST_F(NewShopRules, ASummonThatHasNothingToGiveIsNotForSale) {
    Begin([](ShopConfiguration& shop) {
        auto& weapons = static_cast<LotteryProductDefinition&>(*shop.Products.Item("lottery_weapon"));
        // All the weight lies on featured heroes, and without any of them no draw could succeed.
        weapons.FeaturedHeroRarityWeights = {0, 1, 0, 0, 0};  // and it features nobody
    });
    // The refusal comes before anything is paid, and it concerns this summon alone: the one for
    // heroes can still be bought.
    EXPECT_EQ(CanBuy("lottery_weapon"), OperationResult::ItemUnavailable);
    EXPECT_EQ(CanBuy("lottery_hero"), OperationResult::Ok);
}

TEST_F(NewShopRules, WhatIsNoLongerSoldLeavesTheShopOpen) {
    Begin(AddPacks);
    StartOfferOperation start;
    start.OfferId = "sale";
    start.StartTime = Start - Hour;
    start.Duration = static_cast<int32_t>(Day);
    Apply(start);
    // The id is taken from whatever the rotation shows at this moment, so the test does not depend
    // on the shipped order.
    const std::string kit = Present(Shop().GetRotationState(ProductRotationSlot::WarBundle).CurrentProduct()).Id;
    ASSERT_TRUE(Shop().SpecialDayOffer().HasActiveOffer());
    // Without AddPacks the sale and its box disappear as well, not only the kit.
    BringRules([&](ShopConfiguration& shop) { shop.Products.Remove(kit); });
    EXPECT_FALSE(Shop().SpecialDayOffer().HasActiveOffer());
    EXPECT_EQ(Shop().GetRotationState(ProductRotationSlot::WarBundle).CurrentProduct(), nullptr);
    // The answers do not matter here, only that asking does not throw: one id that leads nowhere
    // must not spoil the questions about all the others.
    for (const std::string& id : Config().Products.Keys()) EXPECT_NO_THROW(CanBuy(id)) << id;
    for (const std::string& id : Config().Offers.Keys()) EXPECT_NO_THROW(Shop().CanStartOffer(id, "")) << id;
}

TEST_F(NewShopRules, AnOfferThatHasGoneMakesRoomExceptOnOtherServers) {
    Begin(AddPacks);
    StartOfferOperation start;
    start.OfferId = "sale";
    Apply(start);
    BringRules([](ShopConfiguration& shop) {
        AddPacks(shop);
        AddOffer(shop, R"({"offerType": "SpecialDay", "id": "next", "products": [{"id": "box", "purchaseLimit": 2}]})");
        shop.Offers.Remove("sale");
        // The last entry is the one AddPacks made for the sale, and it must not go on naming a
        // removed offer. The new one runs for three days, so it is still on when the test has
        // waited for one.
        shop.ScheduledOffers.back() = ScheduledOfferEntry("next", Start - Hour, Start + 3 * Day);
    });
    EXPECT_TRUE(Shop().CanStartOffer("next", ""));
    SetHouseRules(false);
    EXPECT_FALSE(Shop().CanStartOffer("next", "")) << "they would refuse it, at each start again";
    Wait(Day);
    // After this day the time of the old offer is over, and its place is free under those rules
    // too.
    EXPECT_TRUE(Shop().CanStartOffer("next", ""));
}

TEST_F(NewShopRules, APassGoesOnWithoutItsProduct) {
    Begin();
    BuyInStore("com.zorvane.morvik.vippass2");
    BuyInStore("com.zorvane.morvik.vipboost1");
    BringRules([](ShopConfiguration& shop) {
        shop.Products.Remove("com.zorvane.morvik.vippass2");
        shop.Products.Remove("com.zorvane.morvik.vipboost1");
        shop.VipBoostEnabled = false;
        shop.VipBoostOfferRotation.clear();
    });
    Wait(Day);
    CollectVipPackageRewardsOperation collect;
    collect.ClaimNormalRewards = true;
    Apply(collect);
    EXPECT_FALSE(Events<ShopPackageReceivedEvent>().empty());
    // 365 days, less the second that passed in BringRules and the day waited.
    EXPECT_EQ(Shop().VipPackage().Timer().SecondsLeft(), 364 * Day - 1);
}

TEST_F(NewShopRules, APaidBoostGoesOnWhenNoMoreAreSold) {
    Begin();
    BuyInStore("com.zorvane.morvik.vippass2");
    BuyInStore("com.zorvane.morvik.vipboost1");
    // The product itself stays in the shop and only the switch is turned off. Under the house
    // rules that ends the sale but not a boost already paid for; elsewhere it ends the boost at
    // once.
    BringRules([](ShopConfiguration& shop) { shop.VipBoostEnabled = false; });
    EXPECT_TRUE(Shop().VipPackage().CanCollectBoostRecurringRewards());
    SetHouseRules(false);
    EXPECT_FALSE(Shop().VipPackage().IsBoostActive());
}

TEST_F(NewShopRules, GemsComeBackWhenThereIsNothingLeftToSummon) {
    Begin();
    auto summon = Purchase("lottery_hero");
    // A summon takes two steps: the first takes the gems and asks for a random seed, the second
    // draws with it. The rules change between the two.
    ASSERT_EQ(Apply(summon), OperationResult::NeedRandom);
    ASSERT_LT(State->Gold, 10'000);
    BringRules([](ShopConfiguration& shop) {
        auto& hero = static_cast<LotteryProductDefinition&>(*shop.Products.Item("lottery_hero"));
        // With all three lists gone there is no hero left to draw.
        hero.HeroRarityWeights = hero.FeaturedHeroRarityWeights = hero.AssociatedHeroRarityWeights = std::nullopt;
    });
    summon.RandomSeed = 7;
    SetHouseRules(false);
    EXPECT_THROW(Apply(summon), Exception) << "as on other servers: client and server drop it";
    SetHouseRules(true);
    // The refused attempt has left the summon pending, so the same operation can be applied again.
    // It now succeeds and returns the whole price.
    EXPECT_EQ(Apply(summon), OperationResult::Ok);
    EXPECT_EQ(State->Gold, 10'000);
}

TEST_F(NewShopRules, SummonsThatCountTowardsAChestStay) {
    const auto limit = [](int32_t chests) {
        // The number is captured by value, as the returned function outlives this call.
        return [=](ShopConfiguration& shop) {
            static_cast<LotteryProductDefinition&>(*shop.Products.Item("lottery_featured_spotlight")).BonusChestLimit =
                chests;
        };
    };
    Begin(limit(3));
    State->Gold = 100'000;
    StartScheduledLotteryOperation start;
    start.LotteryType = ScheduledLotteryType::Normal;
    Apply(start);
    Draw(Purchase("lottery_featured_spotlight_bulk"));
    const int32_t summons = Shop().ScheduledLotteryState().SummonCount();
    ASSERT_GT(summons, 0);
    BringRules(limit(0));
    Draw(Purchase("lottery_featured_spotlight"));
    // Without a chest to work towards, the new summon is not added, but the earlier ones are kept.
    EXPECT_EQ(Shop().ScheduledLotteryState().SummonCount(), summons);
    SetHouseRules(false);
    Draw(Purchase("lottery_featured_spotlight"));
    // On other servers the next summon under a limit of 0 clears the count.
    EXPECT_EQ(Shop().ScheduledLotteryState().SummonCount(), 0);
}

}  // namespace
}  // namespace morvik
