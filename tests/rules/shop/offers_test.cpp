/*
 * Checks when a timed shop offer may start, how long it runs, how its stock empties and what a
 * paid pack delivers. A test shapes the configuration through Begin, moves the clock with Wait,
 * starts offers by operation and pays with BuyInStore, then reads the offer's slot, the events and
 * the answers of CanStart and CanBuy. State and clock carry over from step to step, so the order
 * of calls within a test is part of what it checks. Several waits land exactly on a limit and then
 * one second past it.
 */
#include "rules/model/level/progression_state.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/offers/offer_state.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

class OffersTest : public ShopTest {
protected:
    // Two of "box" with tickets in them, then one "extra"; from an hour ago for three hours.
    static void OnlyASale(ShopConfiguration& shop) {
        shop.Offers.Clear();
        AddProduct(
            shop,
            R"({"productType": "Offer", "id": "box", "dollarValue": 1, "contents": [{"type": "Gold", "amount": 5}]})");
        AddProduct(shop, R"({"productType": "Offer", "id": "extra", "dollarValue": 1, "contents": []})");
        AddOffer(shop, R"({"offerType": "SpecialDay", "id": "sale", "products": [{"id": "box", "purchaseLimit": 2}],
                           "bonusProduct": {"id": "extra", "purchaseLimit": 1}})");
        shop.ScheduledOffers = {{"sale", Start - Hour, Start + 2 * Hour}};
        shop.ScheduledOffers[0].CustomContent = "pocket_tickets";
    }
    // The string in members is pasted raw before the closing brace, so it must hold at least one
    // complete JSON member and no trailing comma. An offer added here has one box in stock, runs
    // for 10 seconds and needs a gap of more than 100 seconds before it can start.
    static void AddProgressOffer(ShopConfiguration& shop, const std::string& id, const std::string& members) {
        AddOffer(shop,
                 (R"({"offerType": "PlayerProgress", "products": [{"id": "box", "purchaseLimit": 1}], "duration": 10,
                            "playerLevelToTrigger": 1, "timeToTrigger": 100, "id": ")" +
                  id + "\"," + members + "}")
                     .c_str());
    }
    bool CanStart(const std::string& offerId) { return Shop().CanStartOffer(offerId, "916"); }
    // Start and duration are what the client claims; the tests below show where the schedule or
    // the clock overrules them. A refused start surfaces as a GameLogicException. Leaving out the
    // content id is no reason for refusal, naming a wrong one is.
    void StartOffer(const std::string& offerId, int64_t startTime, int32_t duration,
                    std::optional<std::string> content = std::nullopt) {
        StartOfferOperation start;
        start.OfferId = offerId;
        start.StartTime = startTime;
        start.Duration = duration;
        start.CustomContentId = std::move(content);
        Apply(start);
    }
    void Remember(PurchasePayload payload) {
        AddPendingPurchasePayloadOperation add;
        add.Payload = std::move(payload);
        Apply(add);
    }
};

TEST_F(OffersTest, SoldOutOfferGivesWayToItsBonusOnce) {
    Begin(OnlyASale);
    EXPECT_THROW(StartOffer("sale", Start - Hour, 3 * Hour, "piggy_epic_treasure"), GameLogicException);
    StartOffer("sale", Start - Hour, 3 * Hour, "pocket_tickets");
    const OfferState& slot = Shop().SpecialDayOffer();
    EXPECT_EQ(slot.OfferTimer().SecondsLeft(), 2 * Hour);
    EXPECT_FALSE(CanStart("sale"));

    BuyInStore("box");
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived, (Entities{Gems(5), Item("misc_loot_ticket", 6)}));
    EXPECT_EQ(slot.AvailableItems("box"), 1);
    BuyInStore("box");
    EXPECT_THAT(slot.ProductIds(), testing::ElementsAre("extra"));
    EXPECT_TRUE(slot.HasActiveOffer());
    BuyInStore("extra");
    EXPECT_EQ(CanBuy("extra"), OperationResult::SoldOut);
    EXPECT_FALSE(slot.HasActiveOffer());
    // Sold out and expired are separate states: with everything bought the offer is no longer
    // active, yet it does not count as expired until the clock reaches the scheduled end two hours
    // later.
    EXPECT_FALSE(slot.Expired());
    Wait(2 * Hour);
    EXPECT_TRUE(slot.Expired());
    EXPECT_FALSE(CanStart("sale"));
}

TEST_F(OffersTest, ScheduledOfferKeepsToItsScheduleWhateverTheClientSays) {
    Begin(OnlyASale);
    // The client claims a duration of 0, but the timer follows the schedule, whose end at Start +
    // 2 * Hour leaves two hours.
    StartOffer("sale", Start, 0);
    EXPECT_FALSE(CanStart("sale")) << "its stock would come anew";
    EXPECT_EQ(Shop().SpecialDayOffer().OfferTimer().SecondsLeft(), 2 * Hour);
}

TEST_F(OffersTest, WhatIsSoldForGemsEndsWithItsOfferAndAGiftWithItsStock) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        AddProduct(shop, R"({"productType": "Offer", "id": "gift", "contents": []})");
        AddProduct(shop, R"({"productType": "Offer", "id": "bargain", "goldPrice": 1, "contents": []})");
        AddOffer(shop, R"({"offerType": "SpecialDay", "id": "day", "products": [{"id": "gift", "purchaseLimit": 1},
                                                                                {"id": "bargain", "purchaseLimit": 1}]})");
        shop.ScheduledOffers = {{"day", Start, Start + Hour}};
    });
    EXPECT_EQ(CanBuy("gift"), OperationResult::ItemUnavailable);
    StartOffer("day", Start, Hour);
    EXPECT_EQ(CanBuy("bargain"), OperationResult::Ok);
    Wait(Hour);
    // At exactly Start + Hour the offer is over. The product with a gem price closes at that
    // moment, while the gift stays open until its single piece is taken and only then reports
    // SoldOut.
    EXPECT_EQ(CanBuy("bargain"), OperationResult::ItemUnavailable);
    EXPECT_EQ(CanBuy("gift"), OperationResult::Ok);
    Buy("gift");
    EXPECT_EQ(CanBuy("gift"), OperationResult::SoldOut);
}

TEST_F(OffersTest, LateDeliveryBringsWhatWasShownAndSparesTheNextOffersStock) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        shop.ScheduledOffers.emplace_back("sale", Start + Day, Start + 2 * Day).CustomContent = "pocket_energy";
    });
    StartOffer("sale", Start - Hour, 3 * Hour, "pocket_tickets");
    // The order is noted while the first sale runs. The content named in this payload differs from
    // the one shown, and the delivery below ignores it and brings the six tickets of
    // pocket_tickets.
    Remember(PurchasePayload::ForPayloadErrorFallback("box", -1, "piggy_epic_treasure"));
    Wait(Day);
    StartOffer("sale", Start + Day, Day, "pocket_energy");
    Restart();
    BuyInStore("box");
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived, (Entities{Gems(5), Item("misc_loot_ticket", 6)}));
    // The late box belongs to the ended sale, so the new one keeps its full stock of two. The
    // order is used up by then, and the second payment is charged to the running sale, which drops
    // to one.
    EXPECT_EQ(Shop().SpecialDayOffer().AvailableItems("box"), 2);
    BuyInStore("box");
    EXPECT_EQ(Shop().SpecialDayOffer().AvailableItems("box"), 1);
}

TEST_F(OffersTest, PackThatStandsInSeveralOffersBringsWhatTheRunningOneShows) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        AddOffer(shop, R"({"offerType": "Calendar", "id": "day", "products": [{"id": "box", "purchaseLimit": 2}],
                           "associatedEvent": "summer"})");
        AddOffer(shop,
                 R"({"offerType": "SpecialSummon", "id": "heroes", "products": [{"id": "box", "purchaseLimit": 2}]})");
        shop.ScheduledOffers.emplace_back("day", Start - Hour, Start + Hour).CustomContent = "pocket_energy";
        shop.ScheduledOffers.emplace_back("heroes", Start, Start + Day);
    });
    StartOffer("heroes", Start, Day);
    StartOffer("sale", Start - Hour, 3 * Hour, "pocket_tickets");
    StartOffer("day", Start - Hour, 2 * Hour, "pocket_energy");
    EXPECT_EQ(Shop().GetActiveOfferProductContentId("box"), "pocket_energy") << "both run: the calendar's comes first";
    Wait(Hour);
    // With the house rules off the content is still taken from the calendar offer that ended at
    // Start + Hour. With them on, the purchase falls to the sale, which loses one box while the
    // calendar's stock of two stays whole.
    SetHouseRules(false);
    EXPECT_EQ(Shop().GetActiveOfferProductContentId("box"), "pocket_energy") << "though it has ended";
    SetHouseRules(true);
    BuyInStore("box");
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived, (Entities{Gems(5), Item("misc_loot_ticket", 6)}));
    EXPECT_EQ(Shop().SpecialDayOffer().AvailableItems("box"), 1);
    EXPECT_EQ(Shop().CalendarOffer().AvailableItems("box"), 2);
}

TEST_F(OffersTest, ChosenItemIsDeliveredAndTheFirstWhenTheChoiceIsLost) {
    Begin();
    const std::string product = Paid("pick_offer");
    const Entities& choices = Config().GetCustomContents("pick_materials");
    // A choice of 2 brings choices[2]; no choice at all and the index 7 both fall back to
    // choices[0]. The order of the rounds matters: the second would deliver the item of the first
    // if that purchase had left its choice behind.
    for (const auto& [chosen, delivered] :
         {std::pair<std::optional<int32_t>, size_t>{2, 2}, {std::nullopt, 0}, {7, 0}}) {
        if (chosen) Remember(PurchasePayload::ForUserSelectableItemOffer(product, *chosen));
        BuyInStore(product);
        EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived.back(), choices[delivered]);
    }
}

TEST_F(OffersTest, StarterOffersKeepTheirDistanceAndEndWithAPurchase) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        for (const char* id : {"first", "second", "third"}) {
            AddProgressOffer(shop, id, R"("extraRequirement": "IsNewPlayerWithNoNewPlayerOffersPurchased")");
        }
    });
    Wait(100);
    EXPECT_FALSE(CanStart("first"));
    Wait(1);
    // A start time of 0 is replaced by the present, otherwise the 10 seconds would have run out
    // long ago.
    StartOffer("first", 0, 10);
    EXPECT_EQ(Shop().PlayerProgressOffer().OfferTimer().SecondsLeft(), 10);
    // The gap runs from the start of the previous offer, not from its end. Counted from Begin, the
    // first started at 101 and ended at 111, so at 201 exactly 100 seconds have passed, which is
    // not enough, and at 202 the second may start.
    Wait(100);
    EXPECT_FALSE(CanStart("second"));
    Wait(1);
    EXPECT_FALSE(CanStart("first"));
    StartOffer("second", State->Time, 10);
    EXPECT_FALSE(Shop().DailyGold().CanBeShown());
    BuyInStore("box");
    EXPECT_EQ(Events<NewDailyOfferStarted>().size(), 1u);
    Wait(1000);
    EXPECT_FALSE(CanStart("third"));
}

TEST_F(OffersTest, RequirementsOfProgressOffers) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        shop.ExpensiveProductMinDollarValue = 50;
        AddProgressOffer(shop, "unspent", R"("extraRequirement": "NoPreviousPurchase")");
        AddProgressOffer(shop, "back", R"("extraRequirement": "IsReturningPlayer")");
        AddProgressOffer(shop, "rich", R"("extraRequirement": "IsRichPlayerWithNoRichOffersPurchased")");
        AddProgressOffer(shop, "never", R"("extraRequirement": "IsRegisteredToCurrentTournament")");
        AddProgressOffer(shop, "newer", R"("minRegisteredTime": 900000000)");
        AddProgressOffer(shop, "group1", R"("offerGroup": "g")");
        AddProgressOffer(shop, "group2", R"("offerGroup": "g")");
        AddProgressOffer(shop, "group3", R"("offerGroup": "g", "allowMultiplePurchasesPerGroup": true)");
        AddOffer(shop, R"({"offerType": "LevelProgress", "id": "here", "products": [], "duration": 1,
                           "provinceUnlockedToTrigger": "province_1", "provinceLevelUnlockedToTrigger": 1})");
        AddOffer(shop, R"({"offerType": "LevelProgress", "id": "far", "products": [], "duration": 1,
                           "provinceUnlockedToTrigger": "province_5", "provinceLevelUnlockedToTrigger": 1})");
    });
    const auto open = [&] {
        std::vector<std::string> ids;
        for (const std::string& id : Config().Offers.Keys()) {
            if (id != "sale" && CanStart(id)) ids.push_back(id);
        }
        return ids;
    };
    Wait(101);
    EXPECT_THAT(open(), testing::ElementsAre("unspent", "group1", "group2", "group3", "here"));
    StartOffer("here", State->Time, 1);
    StartOffer("group1", State->Time, 10);
    BuyInStore("box");
    BuyInStore(Paid("goldtier5"));
    MarkAsReturningUserPendingOperation().Apply(*State);
    // Exactly 100 seconds after group1 began the gap still holds, yet back is open, so the offer
    // for returning players does not wait for it.
    Wait(100);
    EXPECT_THAT(open(), testing::ElementsAre("back"));
    Wait(1);
    // One second later rich opens as well, thanks to the purchases. The box was bought from
    // group1, which closes group2, while group3 allows several purchases per group. Nothing brings
    // unspent back once something has been bought.
    EXPECT_THAT(open(), testing::ElementsAre("back", "rich", "group3"));
}

TEST_F(OffersTest, TournamentOfferComesOnceForEachTournament) {
    Begin();
    const std::string offer = Paid("tournament_offer");
    State->Progression->XpLevel = 30;
    Wait(Hour);
    StartOffer(offer, Start, 2 * Hour);
    EXPECT_EQ(Shop().PlayerProgressOffer().OfferTimer().StartTime(), Start);
    Wait(Day);
    EXPECT_FALSE(CanStart(offer));
    Wait(6 * Day);
    EXPECT_TRUE(CanStart(offer));
}

TEST_F(OffersTest, ForcedOfferNeedsNoScheduleAndRestartsWhenSoldOut) {
    Begin([](ShopConfiguration& shop) {
        OnlyASale(shop);
        shop.ScheduledOffers.clear();
        shop.ForcedOffersEnabled = true;
        shop.ForcedOffersBuildNumber = "916";
        shop.ForcedOffers = {{"sale", {}}};
        // The offer is disabled and the schedule emptied, so only the forced list can let it
        // start, and that only for build 916.
        shop.Offers.Item("sale")->Disabled = true;
    });
    EXPECT_FALSE(Shop().CanStartOffer("sale", "915"));
    StartOffer("sale", 0, 50);
    EXPECT_TRUE(Shop().SpecialDayOffer().HasActiveOffer());
    EXPECT_FALSE(CanStart("sale"));
    for (const char* product : {"box", "box", "extra"}) BuyInStore(product);
    EXPECT_TRUE(CanStart("sale"));
}

TEST_F(OffersTest, ProductsOpenOneIntervalAfterAnother) {
    Begin();
    Wait(22 * Day + Hour);
    StartOffer("arsenal_offer", Start + 22 * Day, 3 * Day);
    const OfferState& slot = Shop().SpecialSummonSecondOffer();
    EXPECT_EQ(slot.CurrentProductIntervalIndex(), 0);
    Wait(23 * Hour);
    EXPECT_THAT(slot.GetProductsInInterval(slot.CurrentProductIntervalIndex()),
                testing::ElementsAre(Paid("arsenal_offer2")));
    // The offer ran for only three days; ten days after its start the index rests at the last
    // interval instead of counting on.
    Wait(9 * Day);
    EXPECT_EQ(slot.CurrentProductIntervalIndex(), slot.GetMaxUnlockInterval());
}

}  // namespace
}  // namespace morvik
