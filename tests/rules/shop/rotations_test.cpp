/*
 * Moves the clock through the timetables of the shop and checks which product a slot shows, how
 * long it stays and how much of it is left. Time passes only in Wait, so one long step stands for
 * a player who was away and many short ones for a player who kept looking; several tests require
 * the same outcome from both. Because slots and timers are read through references into State,
 * they follow each Wait but do not outlive a new Begin.
 */
#include "rules/events/event_definition.h"
#include "rules/events/events_state.h"
#include "rules/shop/loot/summon_period.h"
#include "rules/shop/offers/bundle_states.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

using RotationsTest = ShopTest;

TEST_F(RotationsTest, LateCatchUpLandsOnTheTimetable) {
    const auto threeTurns = [](ShopConfiguration& shop) {
        shop.Slot1Rotation = {
            {"bundle_ascension", 100, 1, {}}, {"bundle_builder", 300, 2, {}}, {"bundle_explorer", 200, 0, {}}};
    };
    Begin(threeTurns);
    Buy("bundle_ascension");
    EXPECT_EQ(CanBuy("bundle_ascension"), OperationResult::SoldOut);
    EXPECT_TRUE(Shop().Slot1RotationState->NewProductSeen);
    // A round is 100 + 300 + 200 = 600, so 2100 is three rounds and 300 more. That is 200 into the
    // second turn, which leaves 100 of its 300, with its full stock of 2 and not yet seen.
    Wait(2100);  // three and a half rounds
    const IProductRotationState& slot = *Shop().Slot1RotationState;
    EXPECT_EQ(slot.CurrentProduct()->Id, "bundle_builder");
    EXPECT_EQ(slot.Timer().SecondsLeft(), 100);
    EXPECT_EQ(slot.ItemsInStock(), 2);
    EXPECT_FALSE(slot.NewProductSeen);
    const JsonNode late = JsonHandler::Write(*Shop().Slot1RotationState);
    Wait(100);
    EXPECT_EQ(slot.Timer().SecondsLeft(), 200);
    // The third entry has a stock of 0, which means no limit: a purchase does not sell it out.
    Buy("bundle_explorer");
    EXPECT_FALSE(slot.SoldOut());

    // From here on slot refers to the player that was replaced, so the comparison asks Shop()
    // again.
    Begin(threeTurns);
    // 42 steps of 50 make the same 2100 seconds. This player bought nothing, so the equal JSON
    // also shows that a purchase in a past turn leaves no trace in the slot.
    for (int step = 0; step < 42; step++) Wait(50);
    EXPECT_EQ(JsonHandler::Write(*Shop().Slot1RotationState), late);
}

TEST_F(RotationsTest, EventTakesOverTheFeaturedSummon) {
    Begin();
    const IProductRotationState& slot = *Shop().LotteryFeaturedRotationState;
    Wait(4 * Day + 1);  // the mercenaries have begun, but a challenge goes first
    EXPECT_EQ(slot.CurrentProduct()->Id, "lottery_featured_event_heist");
    // The timer runs one second past the fifth day.
    EXPECT_EQ(slot.Timer().EndTime(), Start + 5 * Day + 1);
    Wait(4 * Day);
    EXPECT_EQ(slot.FeaturedEntityId(), "masterwork_long_rifle");
    EXPECT_FALSE(slot.IsFeaturedHero());
    // Now 24 days and a second after Start: eight full turns of three days are over.
    Wait(16 * Day);  // costumes leave the slot to its rotation: its ninth turn of three days
    EXPECT_EQ(slot.CurrentProduct()->Id, "lottery_featured_yellow");
}

TEST_F(RotationsTest, ASummonEndsInItsOwnTimeWhateverElseIsOn) {
    Begin();
    // Looks at State when it is called, so each use answers for the time reached by then.
    const auto end = [&](const char* id) {
        return EndOfSummon(*State, Config().GetProduct(id).As<LotteryProductDefinition>());
    };
    Wait(Day);
    EXPECT_EQ(end("lottery_featured_red"), Start + 3 * Day);  // though a challenge has its place in the list
    // A summon without a turn in the rotation has no end.
    EXPECT_EQ(end("lottery_hero"), std::nullopt);
    EXPECT_EQ(CanBuy("lottery_featured_red"), OperationResult::Ok);
    EXPECT_EQ(CanBuy("lottery_featured_green"), OperationResult::ItemUnavailable);
    // Exactly three days after Start the turn has already passed on: the end belongs to the next
    // product. The bulk variant leaves together with the single one.
    Wait(2 * Day);
    EXPECT_EQ(CanBuy("lottery_featured_red"), OperationResult::ItemUnavailable);
    EXPECT_EQ(CanBuy("lottery_featured_red_bulk"), OperationResult::ItemUnavailable);
    EXPECT_EQ(end("lottery_featured_green"), Start + 6 * Day);
    Wait(21 * Day);  // the costumes' event has a summon of its own
    // Day 24 opens the ninth turn, which lasts until day 27.
    EXPECT_EQ(end("lottery_featured_yellow"), Start + 27 * Day);
}

TEST_F(RotationsTest, WeeklyBundleFollowsItsDays) {
    Begin([](ShopConfiguration& shop) {
        // The sales start on Fridays and Tuesdays an hour after midnight, the first of them not
        // before the day after Start, a Tuesday.
        shop.EmblemBundleRotationConfig = {{DayOfWeek::Friday, DayOfWeek::Tuesday}, false, Hour, Start + Day, 1, {}};
        shop.EmblemBundleRotation = {
            {"bundle_emblem_1", Day, 1, {}}, {"bundle_emblem_2", Day, 2, {}}, {"bundle_emblem_3", Day, 3, {}}};
    });
    const WeeklyProductRotationState& slot = *Shop().EmblemBundlesRotationState;
    EXPECT_EQ(slot.CurrentProduct(), nullptr);
    // Tuesday at two o'clock, one hour into a sale of a day, so 23 hours are left.
    Wait(Day + 2 * Hour);
    EXPECT_EQ(slot.CurrentProductId(), "bundle_emblem_1");
    EXPECT_EQ(slot.Timer().SecondsLeft(), 23 * Hour);
    EXPECT_THAT(Events<ShopProductRotationChanged>(),
                testing::Contains(
                    testing::Field(&ShopProductRotationChanged::RotationSlot, ProductRotationSlot::EmblemBundle)));
    Buy("bundle_emblem_1");
    // Thursday, between two sales: the slot still holds the sold-out bundle with a finished timer
    // until Friday replaces it.
    Wait(2 * Day);
    EXPECT_TRUE(slot.SoldOut() && slot.Timer().Finished());
    Wait(Day);
    EXPECT_EQ(slot.ItemsInStock(), 2);
    // From Friday to Tuesday, which brings the third bundle.
    Wait(4 * Day);
    EXPECT_EQ(slot.CurrentProductId(), "bundle_emblem_3");
    EXPECT_EQ(CanBuy("bundle_emblem_3"), OperationResult::Ok);
    Wait(Day);
    EXPECT_EQ(slot.CurrentProductId(), "bundle_emblem_3");  // it is still shown
    EXPECT_EQ(CanBuy("bundle_emblem_3"), OperationResult::ItemUnavailable);
}

TEST_F(RotationsTest, EachSaleOfAKitHasItsOwnStock) {
    // The empty change matters: it makes Begin build rules for this test alone, which
    // SetHouseRules may then alter.
    Begin([](ShopConfiguration&) {});
    const WeeklyProductRotationState& slot = *Shop().BattleItemBundleState;
    // The loops that empty the stock cannot run forever, because Buy throws when the purchase is
    // refused.
    const std::string kit = slot.CurrentProductId();
    while (!slot.SoldOut()) Buy(kit);
    Apply(MarkBattleItemProductsAsSeen());
    // Still the same sale, so no new stock may appear.
    Wait(Hour);
    EXPECT_TRUE(slot.SoldOut());
    Wait(3 * Day);  // nobody looked at the shop while the others were on sale
    EXPECT_EQ(slot.CurrentProductId(), kit);
    EXPECT_FALSE(slot.SoldOut());
    EXPECT_FALSE(slot.NewProductSeen) << "whoever has watched the others come and go has the same state";
    // From here a single long step that ends at the same kit leaves its stock as it was, unlike
    // the step above.
    SetHouseRules(false);
    while (!slot.SoldOut()) Buy(kit);
    Wait(3 * Day);
    EXPECT_TRUE(slot.SoldOut()) << "there it has no new stock either";
}

TEST_F(RotationsTest, AWeeklyBundleMakesRoomForTheNextHoweverLongItsTime) {
    // Far longer than the gap between two sales, so the bundle would block its successors if its
    // own duration decided.
    Begin([](ShopConfiguration& shop) { shop.EmblemBundleRotation[1].Duration = 14 * Day; });
    const WeeklyProductRotationState& slot = *Shop().EmblemBundlesRotationState;
    while (slot.CurrentProductId() != "bundle_emblem_2") Wait(Day);
    Wait(7 * Day);
    EXPECT_EQ(slot.CurrentProductId(), "bundle_emblem_3") << "whoever looks only now sees that";
}

TEST_F(RotationsTest, WarBundleComesBackAndOversoldEventBundleIsSoldOut) {
    Begin([](ShopConfiguration& shop) {
        // Comes every 1000 seconds for 100, the first time 30 seconds before Start.
        shop.WarBundle = {"bundle_war", Start - 30, 1000, 100, 2};
        shop.EventBundlePurchaseLimit = 1;
    });
    Buy("bundle_war");
    EXPECT_EQ(Shop().WarBundleState->ItemsInStock(), 1);
    Buy("bundle_war");
    EXPECT_EQ(CanBuy("bundle_war"), OperationResult::SoldOut);
    // 5030 seconds after the first time, five periods have passed and the sixth appearance is 30
    // seconds old, which leaves 70 and a full stock.
    Wait(5000);
    EXPECT_EQ(Shop().WarBundleState->Timer().SecondsLeft(), 70);
    EXPECT_EQ(Shop().WarBundleState->ItemsInStock(), 2);

    EventBundleProductState& bundle = *Shop().EventBundleState;
    bundle.ActivateOffer(*State->Events->GetActiveEvent(EventType::RecurringChallenge));
    EXPECT_EQ(bundle.Timer().EndTime(), Start + 5 * Day);
    // Reported directly, past the check that would refuse the second sale. The stock of 1 falls to
    // -1, and that must still count as sold out.
    bundle.OnProductSold("event_bundle");
    bundle.OnProductSold("event_bundle");
    EXPECT_EQ(bundle.ItemsInStock(), -1);
    EXPECT_EQ(CanBuy("event_bundle"), OperationResult::SoldOut);
}

TEST_F(RotationsTest, AProductOfTwoSlotsIsSoldByTheOneThatStillCan) {
    Begin([](ShopConfiguration& shop) {
        shop.WarBundle = {"bundle_war", Start, 1000, 100, 1};
        shop.MonthlyOfferRotation = {{"bundle_war", 10 * Day, 2, {}}};
    });
    Buy("bundle_war");
    EXPECT_TRUE(Shop().WarBundleState->SoldOut());
    EXPECT_EQ(CanBuy("bundle_war"), OperationResult::Ok);
    // The war bundle is over and no longer counts as sold out, so the monthly slot alone has to
    // answer.
    Wait(500);
    EXPECT_FALSE(Shop().WarBundleState->Timer().Ticking() || Shop().WarBundleState->SoldOut());
    Buy("bundle_war");
    // The monthly stock of 2 is used up after two purchases in all, so the first one was counted
    // in both slots.
    EXPECT_EQ(CanBuy("bundle_war"), OperationResult::SoldOut);
}

TEST_F(RotationsTest, BadgesAreClearedApart) {
    Begin([](ShopConfiguration& shop) { shop.WarBundle = {"bundle_war", Start, 10 * Day, 100, 1}; });
    EXPECT_EQ(Shop().UnseenRotatingProductsCount(), 2);  // the war bundle and the emblems
    // The war bundle left after 100 seconds and the first slot has moved on, so the number is the
    // same for different products.
    Wait(Day);
    EXPECT_EQ(Shop().UnseenRotatingProductsCount(), 2);  // the first slot and the emblems
    Apply(MarkRotatingProductsAsSeen());
    EXPECT_EQ(Shop().UnseenRotatingProductsCount(), 0);
    EXPECT_EQ(Shop().UnseenBattleItemProductsCount(), 1);
    Apply(MarkBattleItemProductsAsSeen());
    EXPECT_EQ(Shop().UnseenBattleItemProductsCount(), 0);
}

TEST_F(RotationsTest, DailyGoldChestWaitsBeyondItsPeriod) {
    Begin([](ShopConfiguration& shop) {
        shop.DailyGoldRotation[0].Duration = Day;
        shop.DailyGoldRotation[0].LimitPerCycle = 2;
        shop.DailyGoldRotation[0].DailyGoldChestRewards = {Item("item_wire", 3)};
    });
    const DailyGoldState& deal = Shop().DailyGold();
    BuyInStore(deal.CurrentProductId());
    // One of the two purchases is made: the deal is visible, but its chest cannot be opened yet.
    EXPECT_TRUE(deal.CanBeShown());
    EXPECT_THROW(Apply(CollectDailyGoldChestRewardsOperation()), GameLogicException);
    BuyInStore(deal.CurrentProductId());
    // A sale beyond the limit still goes through, but the count stays at 2.
    BuyInStore(deal.CurrentProductId());
    EXPECT_EQ(deal.PurchasesCount(), 2);
    EXPECT_TRUE(deal.SoldOut());

    // Two steps past the end with the chest unopened leave two events. It can be collected even
    // now, and after that no more are sent.
    Wait(Day);
    Wait(1);
    EXPECT_EQ(Events<DailyGoldChestExpiredEvent>().size(), 2u);
    Apply(CollectDailyGoldChestRewardsOperation());
    Wait(Day);
    EXPECT_TRUE(Events<DailyGoldChestExpiredEvent>().empty());
    EXPECT_EQ(Owned("item_wire"), 3);
    EXPECT_FALSE(deal.CanBeShown() || deal.CanCollectRewardChest());
}

TEST_F(RotationsTest, DailyGoldThatNeverBeganHasNoChestAndStartsWhenSwitchedOn) {
    const auto withoutStarters = [](ShopConfiguration& shop) {
        shop.Offers.Clear();
        shop.ScheduledOffers.clear();
        shop.DailyGoldRotation[0].Duration = Day;
    };
    // The same rules except for the switch, so only the switch can explain the difference.
    Begin([&](ShopConfiguration& shop) {
        withoutStarters(shop);
        shop.DisableDailyGoldAfterCurrentRotation = true;
    });
    EXPECT_THROW(Apply(CollectDailyGoldChestRewardsOperation()), GameLogicException);
    // Gives the running player new rules without the switch. The clock has not moved, so the deal
    // runs from Start and an hour later has 23 hours left.
    State->Init(RulesWith(withoutStarters), false);
    Wait(Hour);
    EXPECT_EQ(Events<NewDailyOfferStarted>().size(), 1u);
    EXPECT_EQ(Shop().DailyGold().Timer().SecondsLeft(), 23 * Hour);
}

}  // namespace
}  // namespace morvik
