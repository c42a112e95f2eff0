/*
 * Plays the shop of a player who has just finished the onboarding tutorials: dialogs that lead
 * into it, purchases that meet a limit, and rewards that may be given once. Some tests call screen
 * code or fire events directly and then let the script act on the result, so the order of direct
 * calls and Play steps matters.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/language.h"
#include "client/services/feature_status.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/shop/piggy_bank/piggy_bank_dialogs.h"
#include "screens/shop/storefront.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

class ShopScreensTest : public PlayedGameTest {
protected:
    ShopScreensTest() {
        Start();
        Play("complete-tutorials Onboarding; wait 1");
    }
};

TEST_F(ShopScreensTest, MissingGemsLeadToTheGemsAloneWhenTheOtherTabsAreHidden) {
    int32_t changes = 0;
    // Both visits count in the same variable, so the total of 1 at the end means that just one of
    // them called back.
    ShowOutOfGoldDialog(Storefront::Screens(), true, [&] { changes++; });
    Play("tap :SimpleDialog/Buttons/Button; expect top Shop; tap 660,76; wait 1; expect see :VipTimerButton");

    ShowOutOfGoldDialog(Storefront::Screens(), false, [&] { changes++; });
    Play("tap :SimpleDialog/Buttons/Button; expect top Shop; back; expect top Base");
    EXPECT_EQ(changes, 1);
}

TEST_F(ShopScreensTest, BattleItemsAreBoughtAsFarAsTheGemsGoAtTheTap) {
    Play("open shop BattleItems; tap battle_supply_drop/Buy; repeat 3 do tap :BuyBattleItemDialog/Plus");  // 25 each
    // The gems are set after the amount was chosen, and the difference may be negative. At 25
    // each, 60 gems pay for two items and leave 10, although Plus was tapped three times.
    Play("server donate gems " + std::to_string(60 - Storefront::Progress().Gold) + "; expect state gold == 60");
    Play(
        "tap :BuyBattleItemDialog/Buy; expect text :PurchaseCompletedDialog/Amount == \"x 2\"; expect state gold == "
        "10");
}

TEST_F(ShopScreensTest, TheChestOfADealThatEndsUnderTheOpenShopIsCollectedOnce) {
    for (int32_t deal = 0; deal < 3; deal++)
        Play(
            "purchase com.zorvane.morvik.daily_gold_offer1; tap :PurchaseCompletedDialog/Buttons/Button; expect top "
            "Base");
    Play("open shop; expect see \"~Your chest is ready\"; skip 29d");
    // The second wait gives a repeated collection dialog time to come up, which would then be on
    // top instead of the shop.
    Play(
        "expect top DialogCollectBundleItems; wait 3; tap :CollectBundleItemsDialog/Buttons/Button; wait 3; expect top "
        "Shop");
    Play("expect gone DailyGold");
    EXPECT_FALSE(Storefront::Shop().DailyGold().CanCollectRewardChest());
}

TEST_F(ShopScreensTest, APassThatWouldLastBeyondTheLimitIsNotBought) {
    Play("open shop");
    for (int32_t year = 0; year < 2; year++)
        Play("tap :VipTimerButton/Buy; tap Long/Buy; expect top DialogSimpleVIPPassBought; back");
    // Two Long passes have gone through, and now even a Short one is refused, with a message that
    // names 730 days, twice 365. The count of two transactions shows that the refusal added none.
    Play("tap :VipTimerButton/Buy; tap Short/Buy; expect top DialogSimpleVipLimitReached; expect see \"~730 days\"");
    EXPECT_EQ(Storefront::Shop().Transactions.Count(), 2);
}

TEST_F(ShopScreensTest, TheFirstAllianceIsRewardedOnce) {
    // The answer is static and outlives the test, so the old one is kept here and put back at the
    // end.
    const auto answer = std::exchange(FeatureStatus::Alliance.Answer, [] { return AllianceStatus{.AllianceId = 7}; });
    FeatureStatus::AllianceChanged.Fire(true);
    // Fired twice before the first visit to the base, so that a doubled event is covered as well
    // as a later one.
    FeatureStatus::AllianceChanged.Fire(true);
    Play("open shop; back; expect see \"~Welcome gift\"; tap :CollectBundleItemsDialog/Buttons/Button");
    FeatureStatus::AllianceChanged.Fire(true);
    Play("open shop; back; wait 2; expect top Base");
    FeatureStatus::Alliance.Answer = answer;
}

// The third value is an amount and not a weight: four entries make 25% each. The two rare heroes
// share a line of 50%, the epic one has 25%, and so have the 50 gems.
TEST_F(ShopScreensTest, HeroesOfOneRarityShareALineOfTheBonusOdds) {
    const auto lines = PiggyBankDialog::GetOddsLines({{EntityType::Hero, "trainer_red_epic", 1},
                                                      {EntityType::Gold, {}, 50},
                                                      {EntityType::Hero, "trainer_red_rare", 1},
                                                      {EntityType::Hero, "trainer_blue_rare", 1}});
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_TRUE(Language::GetText(lines[0]).ends_with("50.0%"));
    EXPECT_TRUE(Language::GetText(lines[1]).ends_with("25.0%"));
    EXPECT_EQ(Language::GetText(lines[2]), "50 Gems: 25.0%");
}

}  // namespace

}  // namespace morvik
