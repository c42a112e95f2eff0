/*
 * Checks what paid passes, season products and the piggy bank deliver, and how they behave over
 * time, after refunds and with late payments. The fixtures buy through the shop and read the
 * result from the state and from ShopPackageReceivedEvent. Passes are tested by moving the clock
 * around the moment of purchase, which sets the daily rhythm of the rewards. For the piggy bank
 * the stash is filled through loot and its bags revealed before the payment, since an unrevealed
 * bag blocks the claim.
 */
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/state/customer_care_logic.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

class PassesTest : public ShopTest {
protected:
    static constexpr const char* Pass = ShopConfiguration::VipPassMonthId;

    const VipPackageState& Vip() { return Shop().VipPackage(); }
    void Collect(bool normal, bool boost) {
        CollectVipPackageRewardsOperation collect;
        collect.ClaimNormalRewards = normal;
        collect.ClaimBoostRewards = boost;
        Apply(collect);
    }
};

TEST_F(PassesTest, PassOpensTheSecondBuilderAndStacksUpToTheLimit) {
    Begin([](ShopConfiguration& shop) { shop.VipMembershipLimitSeconds = 45 * Day; });
    const int32_t builders = State->Base->AvailableBuilders();
    BuyInStore(Pass);
    EXPECT_EQ(State->Base->AvailableBuilders(), builders + 1);
    Wait(10 * Day);
    BuyInStore(Pass);
    EXPECT_TRUE(Events<ShopPackageReceivedEvent>().at(0).ExtendingVIP);
    // Of the first pass 20 days are left; 30 more would make 50, so the purchase is cut to the
    // limit of 45. The donation that follows passes over the limit and adds its full 30 days,
    // which gives 75.
    EXPECT_EQ(Vip().Timer().SecondsLeft(), 45 * Day);
    Shop().DonateEntities({{EntityType::VipPass, Pass, 1}}, nullptr, nullptr, false, true);
    EXPECT_EQ(Vip().Timer().SecondsLeft(), 75 * Day);
    Wait(75 * Day);
    EXPECT_EQ(State->Base->AvailableBuilders(), builders);
}

TEST_F(PassesTest, RewardsKeepTheirTimeOfDayAndOneIsLeftAfterTheEnd) {
    Begin([](ShopConfiguration&) {});
    const auto emblems = State->Config->Inventory->GetItems(ItemType::HeroEmblem, 0, false);
    BuyInStore(Pass);
    Wait(36 * Hour);
    Collect(true, false);
    // The next reward is due 48 hours after the purchase, not 24 hours after this collection; at
    // hour 36 that leaves 12.
    EXPECT_EQ(Vip().RecurringRewardsTimer().SecondsLeft(), 12 * Hour);
    EXPECT_THROW(Collect(true, false), GameLogicException);
    Wait(40 * Day);
    Restart();
    BuyInStore(Pass);
    // The first pass ended at day 30 with a reward uncollected. Buying the next one at day 41.5
    // hands that reward out, so emblem 1 comes with the purchase and emblem 2 with the collection.
    EXPECT_EQ(Owned(emblems[1]->Id), 1) << "the next pass takes its place, but not its reward";
    Collect(true, false);
    EXPECT_EQ(Owned(emblems[2]->Id), 1);
    Wait(40 * Day);
    Collect(true, false);
    for (int32_t i = 0; i < 4; i++) EXPECT_EQ(Owned(emblems[i]->Id), 1);
    Wait(2 * Day);
    EXPECT_FALSE(Vip().CanCollectRecurringRewards());
    SetHouseRules(false);
    BuyInStore(Pass);
    Wait(40 * Day);
    BuyInStore(Pass);
    EXPECT_EQ(Owned(emblems[4]->Id), 0) << "on other servers the client collects it before he pays";
}

TEST_F(PassesTest, BoostIsOfferedInWindowsAndItsDaysAreThoseOfThePass) {
    Begin([](ShopConfiguration& shop) {
        shop.VipBoostAvailableAfterSeconds = 3 * Day;
        shop.VipBoostOfferDurationSeconds = Day;
        shop.VipBoostOfferCooldownSeconds = 5 * Day;
    });
    BuyInStore(Pass);
    Wait(3 * Day - 1);
    EXPECT_FALSE(Vip().CanSeeVipBoostAdvert());
    Wait(2 * Hour + 1);
    // The window opened at day 3 and lasts a day, so two hours into it 22 are left. It closes at
    // day 4, and with the cooldown of 5 days the next one opens at day 9.
    EXPECT_EQ(Vip().BoostOfferTimer().SecondsLeft(), 22 * Hour);
    Wait(5 * Day);
    EXPECT_FALSE(Vip().CanSeeVipBoostAdvert());
    Wait(Day + 3 * Hour);
    ASSERT_TRUE(Vip().CanSeeVipBoostAdvert());

    BuyInStore(Vip().BoostProduct().Id);
    EXPECT_THROW(BuyInStore(Vip().BoostProduct().Id), GameLogicException);
    // Bought at day 9 and 5 hours, the boost counts its seven days from the start of that pass
    // day, so the 5 hours already gone are lost.
    EXPECT_EQ(Vip().BoostTimer().SecondsLeft(), 7 * Day - 5 * Hour);
    Collect(true, true);
    const auto received = Events<ShopPackageReceivedEvent>();
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(received[0].ItemsReceived, Config().GetCustomContents("vip_boost_day1"));
    EXPECT_THROW(Collect(false, true), GameLogicException);
    Wait(19 * Hour - 1);
    EXPECT_EQ(Vip().CurrentBoostDay(), 0);
    Wait(2 * Day + 1);
    EXPECT_EQ(Vip().CurrentBoostDay(), 3);
    EXPECT_TRUE(Vip().CanCollectBoostRecurringRewards());
}

TEST_F(PassesTest, BoostsAreOfferedAlikeHoweverSeldomSomebodyLooks) {
    const auto hashAfter = [&](int64_t days, int64_t step) {
        Begin();
        Buy(Pass, "a");
        Wait(4 * Day);
        Buy(Vip().BoostProduct().Id, "b");
        // One run makes a single jump and the other goes hour by hour over the same span. Equal
        // hashes mean that the outcome depends on the dates and not on how often the state is
        // updated.
        for (int64_t passed = 0; passed < days * Day; passed += step) Wait(step);
        return Hash();
    };
    for (const int64_t days : {8, 20, 40}) {  // the boost, an offer and the pass have ended
        EXPECT_EQ(hashAfter(days, days * Day), hashAfter(days, Hour)) << days;
    }
}

TEST_F(PassesTest, RefundMovesLaterPurchasesForward) {
    Begin();
    EXPECT_THROW(Shop().ReduceVipDuration(1, "a"), GameLogicException);
    Buy(Pass, "a");
    Buy(Pass, "b");
    Shop().ReduceVipDuration(30 * Day, "a");
    EXPECT_EQ(Vip().Timer().SecondsLeft(), 30 * Day);
    EXPECT_EQ(Vip().CurrentVipHistoryEntry(false)->TransactionId, "b");
    // Both passes together lasted until day 60. Taking the 30 days of a away leaves b as the
    // current entry, and its end moves from day 60 to day 30.
    EXPECT_EQ(Vip().CurrentVipHistoryEntry(false)->EndDate, Start + 30 * Day);
}

TEST_F(PassesTest, SeasonPassAndItsUpgradeAreDeliveredOnce) {
    Begin();
    State->Progression->XpLevel = 30;
    Apply(StartNewChallengeSeasonOperation());
    BuyInStore(ShopLogic::SeasonPassProductId);
    EXPECT_TRUE(State->ChallengeSeason->SeasonPassPurchased);
    EXPECT_GT(State->Gold, 10'000);
    EXPECT_TRUE(State->ChallengeSeason->CanPurchaseSeasonBundle());
    BuyInStore(ShopLogic::SeasonBundleUpgradeProductId);
    EXPECT_FALSE(State->ChallengeSeason->CanPurchaseSeasonBundle());
    EXPECT_THROW(BuyInStore(ShopLogic::SeasonBundleProductId), GameLogicException);
    const Entities refund = {{EntityType::SeasonPass, ShopLogic::SeasonBundleUpgradeProductId, 1}};
    State->CustomerCareLogic->RemoveEntities(refund, {});
    EXPECT_TRUE(State->ChallengeSeason->CanPurchaseSeasonBundle()) << "a refund takes it back";
}

TEST_F(PassesTest, ABundleBringsItsSeasonPass) {
    Begin();
    State->Progression->XpLevel = 30;
    Apply(StartNewChallengeSeasonOperation());
    Shop().DonateEntities({Gems(5), {EntityType::SeasonPass, ShopLogic::SeasonPassProductId, 1}});
    EXPECT_TRUE(State->ChallengeSeason->SeasonPassPurchased);
}

class PiggyBankTest : public ShopTest {
protected:
    PiggyBankTest() {
        Begin([](ShopConfiguration& shop) {
            PiggyBankConfiguration& piggy = shop.PiggyBank;
            piggy.PlayerLevelRequirement = 1;
            // Minimum and maximum are equal, so chance has no say in when a bag or a rarer kind is
            // due: a bag after 60 seconds, a rare and an epic one after two others.
            piggy.NextBagMinTimeSeconds = piggy.NextBagMaxTimeSeconds = 60;
            piggy.MinBagCountToNextRare = piggy.MaxBagCountToNextRare = 2;
            piggy.MinBagCountToNextEpic = piggy.MaxBagCountToNextEpic = 2;
        });
    }
    const PiggyBankState& Piggy() { return Shop().PiggyBank(); }
    // Returns the last entry of the loot, which is the bag if one was added; with a full stash its
    // amount is 0.
    EntityIdWithAmount FindBag() {
        Wait(60);
        return Shop().ApplyLoot(Config().LootChests.Item("loot_small")->Loot, _random).back();
    }
    void Choose(int32_t bag, int32_t item) {
        ChoosePiggyBankBagItemOperation choose;
        choose.BagIndex = bag;
        choose.ItemIndex = item;
        Apply(choose);
    }
    void FillAndReveal() {
        while (!Piggy().IsStashFull()) FindBag();
        for (int32_t bag = 0; bag < 5; bag++) {
            if (!Piggy().Bags[bag].Revealed) Choose(bag, 0);
        }
    }

private:
    DeterministicRandom _random = DeterministicRandom::WithSeed(3);
};

TEST_F(PiggyBankTest, BagsComeByTheirCountersUntilItIsFull) {
    ScriptedRandom tooEarly;
    Entities nothing;
    Shop().PiggyBankState->AddBagIfNeeded(tooEarly, nothing);
    EXPECT_TRUE(nothing.empty() && tooEarly.Ranges.empty());

    // After two common bags both rarer kinds are due. The epic one goes first and the rare one,
    // still due, follows. By then only one bag has come since the epic, so the fifth is common
    // again.
    for (const char* rarity : {"common", "common", "epic", "rare", "common"}) {
        EXPECT_EQ(FindBag(), Item(std::string("piggybank_") + rarity + "_bag"));
    }
    EXPECT_EQ(Piggy().Bags[2].Contents.size(), 3u);
    EXPECT_EQ(FindBag().Amount, 0);
    EXPECT_EQ(Piggy().Bags.size(), 5u);
    EXPECT_EQ(Owned("piggybank_common_bag"), 0);
    EXPECT_EQ(Piggy().CanClaimStashContents(1), OperationResult::PendingBagReveal);
    EXPECT_EQ(Piggy().CanChooseBagItem(0, 1), OperationResult::ItemUnavailable);
    EXPECT_THROW(Choose(5, 0), GameLogicException);
}

TEST_F(PiggyBankTest, StashGivesTheChosenItemsAndOnlyAFullOneTheBonus) {
    FillAndReveal();
    EXPECT_EQ(Piggy().CanChooseBagItem(2, 0), OperationResult::ItemAlreadyChosen);
    Choose(2, 1);
    const std::vector<PiggyBankBag> bags = Piggy().Bags;
    BuyInStore(Config().GetPiggyBankProduct(3)->Id);
    EXPECT_THAT(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived,
                testing::ElementsAre(bags[0].Contents[0], bags[1].Contents[0], bags[2].Contents[1]));
    EXPECT_EQ(Piggy().Bags.size(), 2u);
    EXPECT_EQ(Piggy().CanClaimTrashBag(), OperationResult::StashNotFull);

    FillAndReveal();
    BuyInStore(Config().GetPiggyBankProduct(5)->Id);
    // Five items and a bonus of two. Taking three from a full stash above brought exactly three,
    // so the bonus hangs on taking all five.
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived.size(), 5u + 2);

    FillAndReveal();
    EXPECT_FALSE(Draw(ClaimPiggyBankTrashBagOperation()).empty());
    EXPECT_TRUE(Piggy().Bags.empty());
}

TEST_F(PiggyBankTest, ALatePaymentBringsTheBagsThatItWasFor) {
    const std::string three = Config().GetPiggyBankProduct(3)->Id;
    AddPendingPurchasePayloadOperation order;
    order.Payload = PurchasePayload::Default(three);
    EXPECT_THROW(Apply(order), GameLogicException);  // there is nothing to buy

    FillAndReveal();
    const std::vector<PiggyBankBag> bags = Piggy().Bags;
    Apply(order);
    // The choice changes after the order, yet the delivery brings Contents[0] of that bag: the
    // order holds the items as they stood when it was noted.
    Choose(2, 1);
    Restart();
    BuyInStore(three);
    EXPECT_THAT(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived,
                testing::ElementsAre(bags[0].Contents[0], bags[1].Contents[0], bags[2].Contents[0]));
    EXPECT_EQ(Piggy().Bags.size(), 2u);

    FillAndReveal();
    Apply(order);
    const Entities ordered = Piggy().GetStashContents(3);
    // The ordered bags are gone before the money comes, so what is delivered can only come from
    // the order itself.
    Draw(ClaimPiggyBankTrashBagOperation());
    FindBag();
    BuyInStore(three);
    EXPECT_EQ(Events<ShopPackageReceivedEvent>().at(0).ItemsReceived, ordered);
    EXPECT_EQ(Piggy().Bags.size(), 1u);  // the new one has not been paid for
}

}  // namespace
}  // namespace morvik
