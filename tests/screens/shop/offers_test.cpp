/*
 * Plays the shop's offers from end to end: a script forces or configures an offer and taps through
 * its dialog, and the test then compares screens, inventory and offer state. Script steps run in
 * the order given and game time moves on with wait and skip, so state read through Storefront
 * between two Play calls is that of this very moment. What remember keeps can be used as $name in
 * a later Play of the same test.
 */
#include <gtest/gtest.h>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/services/user_settings.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/shop/offers/offer_dialog.h"
#include "screens/shop/storefront.h"
#include "tests/played_game.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

class OfferScreensTest : public PlayedGameTest {
protected:
    OfferScreensTest() {
        StartAsVeteran();
        Play("wait 1");
    }

    // The words go to the tour as a ready list, because quotes and semicolons have a meaning of
    // their own in a Play script and the JSON needs its quotes. The wait lets the next step meet
    // the new configuration.
    void Configure(const std::string& path, const std::string& json) {
        const std::vector<std::string> step = {"server", "config", path, json};
        _tour->Run(step);
        Play("wait 1");
    }
    // Works for offers that appear in the SpecialDay slot; those of other slots are opened by
    // scripts of their own below. The base must be in front for the icon to be tapped, and the
    // dialog is left open.
    void OpenSpecialDay(const std::string& offerId) {
        Play("force-offer " + offerId + "; tap Offers/SpecialDay/Icon; offers off");
    }
    static int32_t Owned(const std::string& itemId) { return Storefront::Progress().Inventory->GetItemAmount(itemId); }
    static const OfferState& SpecialDay() { return Storefront::Shop().SpecialDayOffer(); }

    static constexpr const char* ClaimPurchase = "tap :CollectBundleItemsDialog/Buttons/Button";
};

TEST_F(OfferScreensTest, EveryOfferHasItsLooksAndTextsAndSellsOnlyOffers) {
    for (const auto& offer : Storefront::Catalogue().Offers.Values()) {
        SCOPED_TRACE(offer->Id);
        const auto looks = Storefront::Looks().OffersClientData(offer->Id);
        // An offer without looks ends the whole test here, while the EXPECTs below report and go
        // on.
        ASSERT_TRUE(looks && looks->Icon && looks->OfferArt);
        EXPECT_TRUE(Language::HasText(Language::GetShopItemKey(offer->Id)));
        // A copy, so that the bonus product goes through the same checks without being added to
        // the catalogue's own list.
        std::vector<ProductIdWithAmount> lines = offer->Products;
        if (offer->BonusProduct) lines.push_back(*offer->BonusProduct);
        for (const ProductIdWithAmount& line : lines) {
            EXPECT_EQ(Storefront::Catalogue().GetProduct(line.Id).ProductType(), ProductType::Offer) << line.Id;
            EXPECT_TRUE(Language::HasText(Language::GetShopItemKey(line.Id))) << line.Id;
        }
    }
}

// A threshold counts from its own value: 499 gives the standard icon, 1000 already gives
// ExtraLarge. At 700 both entries for 500 match, and the later one, Large, wins over Medium.
TEST_F(OfferScreensTest, TheHighestThresholdThatIsReachedGivesTheIconOfGems) {
    const auto looks = std::dynamic_pointer_cast<OfferClientData>(engine::DataFile::FromText(
        "OfferClientData\n    icon=icon_gift customGoldThresholdToIcons=[{goldThreshold=1000 "
        "customIcon=GoldOfferItemExtraLarge},"
        " {goldThreshold=500 customIcon=GoldOfferItemMedium}, {goldThreshold=500 customIcon=GoldOfferItemLarge}]",
        "test"));
    EXPECT_EQ(looks->GetGoldIcon(499), CommonIcons::GetIcon(IconType::GoldOfferItem));
    EXPECT_EQ(looks->GetGoldIcon(700), CommonIcons::GetIcon(IconType::GoldOfferItemLarge));
    EXPECT_EQ(looks->GetGoldIcon(1000), CommonIcons::GetIcon(IconType::GoldOfferItemExtraLarge));
}

TEST(OfferTitleTest, ATrailingNumberIsCutWithItsSpace) {
    EXPECT_EQ(WithoutTrailingNumber("Summer Gift 2", false), "Summer Gift");
    // The escape takes exactly four hex digits, so this is a no-break space and then the digit 2.
    // In UTF-8 that space is two bytes, and both have to go.
    EXPECT_EQ(WithoutTrailingNumber("Cadeau\u00a02", false), "Cadeau");
    EXPECT_EQ(WithoutTrailingNumber("夏2", true), "夏");
    EXPECT_EQ(WithoutTrailingNumber("2 Gifts", false), "2 Gifts");
    EXPECT_EQ(WithoutTrailingNumber("7", false), "");
}

TEST_F(OfferScreensTest, AnOfferThatEndsUnderTheGemQuestionIsRefused) {
    OpenSpecialDay("market_offer");
    Play("tap Products/First/Buy; tap :ConsumeResourceDialog/Buttons/Button[-1]");
    Play(ClaimPurchase);
    Play("expect text Products/First/Stock == \"1 left\"; remember gems state gold");

    // The hour passes while the question is open, so the offer has ended by the time the last
    // button confirms. The gems were remembered after the first purchase, which keeps its price
    // out of the comparison.
    Play(
        "tap Products/First/Buy; expect see :ConsumeResourceDialog; skip 1h; tap "
        ":ConsumeResourceDialog/Buttons/Button[-1]");
    Play("tap :SimpleDialog/Buttons/Button; expect top Base; expect state gold == $gems");
    _tour->Finish();
}

TEST_F(OfferScreensTest, ACalendarThatClosesWithItsDayStillBringsTheGift) {
    Play("force-offer summer_day2; tap Offers/Calendar/Icon; offers off; skip 1h");
    Play(ClaimPurchase);
    Play("expect top Base");
    _tour->Finish();
}

TEST_F(OfferScreensTest, WhatWasPaidArrivesThoughItsOfferWasReplacedMeanwhile) {
    OpenSpecialDay("twin_offer");
    // The store holds its answer while the offer runs out and its dialog closes. When the answer
    // comes, market_offer is in the slot, so the 500 gems must follow the product that was paid
    // for and not the offer on display.
    Play("remember gems state gold; store hold; tap Products/First/Buy; skip 1h; expect top Base");
    OpenSpecialDay("market_offer");
    Play("store answer; expect state gold == $gems+500");
    Play(ClaimPurchase);
    Play("expect see \"~Market Day\"");
    _tour->Finish();
}

TEST_F(OfferScreensTest, ADialogClosesWhenItsOfferSellsOutElsewhere) {
    OpenSpecialDay("com.zorvane.morvik.team_gift");
    // Bought by a script step and not by the dialog's button, so the open dialog has to notice by
    // itself that nothing is left.
    Play("purchase com.zorvane.morvik.team_gift");
    Play(ClaimPurchase);
    Play("expect top Base; expect gone Offers/SpecialDay");
    _tour->Finish();
}

TEST_F(OfferScreensTest, TheBonusProductComesAfterTheLastSaleAndOnlyOnce) {
    EXPECT_EQ(Storefront::Shop().CanPurchaseProduct("lucky_bonus", true, false), OperationResult::ItemUnavailable);
    OpenSpecialDay("com.zorvane.morvik.lucky_offer");
    const int32_t tokens = Owned("lottery_elite_hero");
    for (const char* stock : {"2 / 2", "1 / 2"})
        Play(std::string("expect text Sale/Stock has \"") + stock + "\"; tap Sale/Buy; " + ClaimPurchase);
    Play(std::string("expect text Sale/Buy == CLAIM; expect gone Sale/Mystery; tap Sale/Buy; ") + ClaimPurchase +
         "; expect top Base");
    // One more over all three claims together: the two sales and the bonus must not bring a second
    // token.
    EXPECT_EQ(Owned("lottery_elite_hero"), tokens + 1);
    EXPECT_EQ(Storefront::Shop().CanPurchaseProduct("lucky_bonus", true, false), OperationResult::SoldOut);
    _tour->Finish();
}

TEST_F(OfferScreensTest, TheChosenItemIsDeliveredAndCannotBeChangedWhilePaying) {
    const int32_t chosen = Owned("hero_cryo_blue"), other = Owned("hero_jetpack_red");
    Play("force-offer com.zorvane.morvik.pick_offer; tap Offers/AutomaticallyRecurring/Icon; offers off");
    // The tap at 200,1020 falls between the purchase and the store's answer, and must not move the
    // choice away from GridItem[2].
    Play("tap Choices/:GridItem[2]; store hold; tap Sale/Buy; tap 200,1020; store answer");
    Play(ClaimPurchase);
    EXPECT_EQ(Owned("hero_cryo_blue"), chosen + 1);
    EXPECT_EQ(Owned("hero_jetpack_red"), other);
}

TEST_F(OfferScreensTest, TabsOpenWithTimeAndShowTheirOwnProducts) {
    // 259200 seconds are three days. The test skips two of them and still buys afterwards, so the
    // duration has to be set before the offer is forced.
    Configure("shop.forcedOffersDurationSeconds", "259200");
    OpenSpecialDay("drill_offer");
    Play("expect text Products/Second/Buy has 3.99; skip 1d; expect text Products/Second/Buy has 5.99");
    Play("skip 1d; expect count :MultipleOfferProductComponent == 1; tap Tabs/First; tap Products/Second/Buy");
    Play(ClaimPurchase);
    EXPECT_EQ(SpecialDay().AvailableItems("com.zorvane.morvik.drill_offer2"), 0);
}

TEST_F(OfferScreensTest, ForcedOffersOfOneKindFollowEachOther) {
    Configure("shop.forcedOffersEnabled", "true");
    Configure("shop.forcedOffers", R"([{"id":"twin_offer"},{"id":"arsenal_offer"},{"id":"market_offer"}])");
    Play("offers on; open shop; back");
    // arsenal_offer stands second in the list but never becomes current in this slot, and after
    // market_offer the round starts again with twin_offer. Each skipped hour ends the offer that
    // was just checked.
    for (const char* next : {"twin_offer", "market_offer", "twin_offer"}) {
        Play("wait 3");
        EXPECT_EQ(SpecialDay().CurrentOfferId, next);
        EXPECT_TRUE(SpecialDay().HasActiveOffer());
        Play("skip 1h");
    }
}

TEST_F(OfferScreensTest, AnOfferWaitsForItsArt) {
    // The first download is refused, so the offer is not yet active right after the log line. It
    // must come up later without being forced again.
    Play("refuse-downloads 1; force-offer twin_offer; expect log \"Downloading bundle: scenery_factory\"");
    EXPECT_FALSE(SpecialDay().HasActiveOffer());
    Play("expect see Offers/SpecialDay");
}

TEST_F(OfferScreensTest, TheBaseShowsItsAdvertsByPriorityAndEachOnce) {
    // The popups are named in another order than the one expected, so the list does not decide
    // which comes first. Coming back from the shop brings them up.
    Play("base-popups VipAdvert PromotedSummonAdvert JoinAllianceAdvert; open shop; back");
    Play("expect top Promo; back; expect top DialogVipAdvert; back; expect top DialogJoinAllianceAdvertDialog; back");
    // The wait gives a repeated advert time to appear; without it the base would be on top too
    // early to prove anything.
    Play("open shop; back; wait 2; expect top Base");
}

TEST_F(OfferScreensTest, TheInviteCodeOfAPlayerWhoIsTooFarIsDropped) {
    UserSettings::Settings().InviteCode = "ABC123";
    Play("open shop; back; expect log \"Ignoring invite code ABC123\"");
    EXPECT_FALSE(UserSettings::Settings().InviteCode);
}

TEST_F(OfferScreensTest, AnEventIsAnnouncedOnce) {
    Play("base-popups MajorEventActive; open shop; back; expect see :EventStartedDialog; back");
    Play("open shop; back; wait 2; expect top Base");
}

TEST_F(OfferScreensTest, TheEndOfABoostIsToldOnce) {
    Play("purchase com.zorvane.morvik.vippass1a; wait 2; until top Base do back; skip 4d");
    Play("purchase com.zorvane.morvik.vipboost1; wait 2; back");
    Play(ClaimPurchase);
    // This visit must stay silent. Only after 8 more days does the dialog come up, and once closed
    // it must not return.
    Play("base-popups VipAdvertExpired; open shop; back; wait 2; expect top Base");
    Play("skip 8d; open shop; back; expect top DialogVipExpired; back; wait 2; expect top Base");
}

}  // namespace

}  // namespace morvik
