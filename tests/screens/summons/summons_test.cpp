/*
 * Checks summons from the shop to the claim screen: how drawn heroes, costumes and weapons are
 * ordered and labelled, how the showcase behaves, when gems are taken and how results are claimed.
 * Some tests call the rules directly with the game's real configuration; others start screens and
 * play scripted steps. Payment is checked by remembering the gems, which the state calls gold, and
 * comparing them later. Time is skipped to make events end or production finish, so the order of
 * steps within a test matters.
 */
#include <gtest/gtest.h>

#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "engine/assets/assets.h"
#include "engine/scene/world.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/shop/openers.h"
#include "screens/summons/openers.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/reveal/summoned_entities.h"
#include "screens/summons/selection/summon_selection_item_view.h"
#include "screens/summons/showcase/showcase_content.h"
#include "screens/summons/summon_client_configuration.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

EntityIdWithAmount SummonedHero(const char* id) { return {EntityType::Hero, id, 1}; }
// A costume is an item whose id is the costume's own id with "item_" in front.
EntityIdWithAmount SummonedCostume(const std::string& id) { return {EntityType::Item, "item_" + id, 1}; }

// Starts each test from a veteran's game. The helpers fetch the current progress on each call, so
// they see what earlier steps have changed.
class SummonsTest : public PlayedGameTest {
protected:
    SummonsTest() {
        StartAsVeteran();
        Play("wait 2");
    }

    static GameProgressManager& Game() { return ScreensOfTour().ProgressManager(); }
    static const GameProgress& Progress() { return Game().CurrentProgress(); }
    static const LogicConfiguration& Config() { return *Progress().Config; }
    static const LotteryProductDefinition& Summon(const std::string& id) {
        return Config().Shop->GetProduct(id).As<LotteryProductDefinition>();
    }
    // Throws if the player has no building of the type, since at(0) checks the range.
    static std::string SlotOf(BuildingType type) { return Progress().Base->GetBuildings(type, false).at(0)->Slot; }
    static void Collect(const std::string& slot) {
        // ASSERT works here because the method returns void. On failure it leaves just this
        // helper, and the calling test goes on.
        ASSERT_EQ(ScreensOfTour().Screen<BaseActivity>().Collect(Progress().Base->GetBuildingState(slot)),
                  OperationResult::Ok);
    }
};

TEST(SummonKindTest, AnIdIsCutBeforeItsSecondUnderscore) {
    // With two underscores, the second and all after it is cut off; with one or none, the id stays
    // whole.
    EXPECT_EQ(SummonSelectionItemView::KindOf("lottery_featured_zombie_1"), "lottery_featured");
    EXPECT_EQ(SummonSelectionItemView::KindOf("lottery_common"), "lottery_common");
    EXPECT_EQ(SummonSelectionItemView::KindOf("lottery"), "lottery");
}

TEST_F(SummonsTest, AHeroIsRevealedInItsCostumeAndClaimedBesideIt) {
    const auto ember = SummonedHero("tank_commander"), holiday = SummonedCostume("tank_commander_costume_holiday");
    const auto knight = SummonedCostume("riot_officer_costume_knight"), cook = SummonedHero("army_cook");
    using Entities = SummonedEntities::Entities;
    const Entities drawn{cook, ember, holiday, ember, knight};
    // Each costume takes away one copy of its own hero. The first ember gives way to the holiday
    // costume and the second stays; the knight's hero was not drawn, so nothing is removed for it.
    EXPECT_EQ(SummonedEntities::RemoveHeroesWhoseCostumeIsAdded(drawn, Config()),
              (Entities{cook, holiday, ember, knight}));
    // For claiming, nothing is removed. Costumes come first, each with its hero just before it if
    // one was drawn, and the remaining entities follow in their drawn order.
    EXPECT_EQ(SummonedEntities::InDisplayOrder(drawn, Config()), (Entities{ember, holiday, knight, cook, ember}));
}

// The month is the medic's, and the running event is the summer's.
TEST_F(SummonsTest, BannersTellOfTheMonthSeasonsAndCostumes) {
    const struct {
        EntityIdWithAmount Entity;
        bool Bonus;
        std::string Text;
    } cases[] = {
        {SummonedHero("army_cook"), false, ""},
        {SummonedHero("helicopter_medic"), true, ""},
        {SummonedHero("cat_burglar"), false, "summon.eventdraw.legends"},
        {SummonedHero("mercenary_captain"), false, ""},
        {SummonedHero("zombie_hunter_scientist"), false, ""},
        {SummonedHero("surf_scout"), false, "summon.eventdraw.season2"},
        {SummonedCostume("riot_officer_costume_knight"), false, "summon.eventdraw.costume"},
        {{EntityType::Weapon, "masterwork_long_rifle", 1}, false, ""},
        {{EntityType::Weapon, "cryo_cannon", 1}, true, ""},
    };
    // The bonus flag and the event text are independent: the medic and the cryo cannon have the
    // bonus but no text, and the scout has a text but no bonus.
    for (const auto& row : cases) {
        EXPECT_EQ(SummonedEntities::IsBonusSummon(row.Entity, Progress()), row.Bonus) << *row.Entity.Id;
        EXPECT_EQ(SummonedEntities::EventDrawText(row.Entity, Progress()), row.Text) << *row.Entity.Id;
    }
    // Ten days later another event is running, and the scientist, who had no text in the table
    // above, now has one.
    Play("skip 10d; wait 2");
    EXPECT_EQ(SummonedEntities::EventDrawText(SummonedHero("zombie_hunter_scientist"), Progress()), "summon.eventdraw");
}

TEST_F(SummonsTest, WhatAPeriodSchedulesIsShownFirst) {
    Play("open summon");
    // Asked for five times, because an order that came about by chance could be right once.
    for (int opening = 0; opening < 5; opening++) {
        const auto previews = GetSummonPreviews(Summon("lottery_featured_spotlight"), Progress());
        EXPECT_EQ(previews.at(0), SummonedHero("tesla_professor"));
        EXPECT_EQ(previews.at(1), SummonedHero("desert_sniper"));
    }
}

TEST_F(SummonsTest, EverySummonThatFeaturesSomebodyHasItsLooks) {
    const auto looks = engine::Assets::Load<SummonClientConfiguration>("Configuration/SummonConfig");
    for (const auto& [id, product] : Config().Shop->Products) {
        const auto* const summon = product->TryAs<LotteryProductDefinition>();
        // Products that are not summons are skipped, as are those that draw more than one at a
        // time.
        if (!summon || summon->Amount != 1) continue;
        const std::string featured =
            summon->GetFeaturedHero(nullptr).value_or("") + summon->GetFeaturedWeapon(nullptr).value_or("");
        // Hero and weapon ids were joined on the understanding that at most one of them is set; if
        // neither is, the summon features nobody and needs no looks.
        if (featured.empty()) continue;
        EXPECT_NO_THROW(looks->GetPromoClientData(id)) << id;
        EXPECT_NO_THROW(looks->GetEntityClientData(featured)) << id;
    }
    for (const auto& definition : Config().Shop->Lottery.MonthlyBonusSummon.BonusSummonDefinitions) {
        const std::string& month = definition.Id;
        const auto heroes = Config().Battle->GetEventAssociatedHeroes(month);
        const auto weapons = Config().Battle->GetEventAssociatedWeapons(month);
        // This also guards the next statement, which reads element 0 of whichever list is not
        // empty.
        ASSERT_EQ(heroes.size() + weapons.size(), 1u) << month;  // the banner and the odds name only one
        EXPECT_TRUE(heroes.empty() ? looks->FindFeaturedWeapon(weapons[0]) : looks->FindFeaturedHero(heroes[0]))
            << month;
    }
    // Addresses are compared to see whether the very same entry is used: the bulk summon shares
    // that of the single one, and an unknown id still gets an entry, but a different one.
    EXPECT_EQ(&looks->GetAnimationClientData("lottery_common_bulk"), &looks->GetAnimationClientData("lottery_common"));
    EXPECT_NE(&looks->GetAnimationClientData("lottery_common"), &looks->GetAnimationClientData("lottery_unheard_of"));
}

TEST_F(SummonsTest, TheCarouselStepsByTheLengthOfASwipeAndBearsBeingEmpty) {
    Play("open summon lottery_hero");
    ItemPreviewSelector& carousel = *engine::World::Current().FindFirst<ItemPreviewSelector>();
    // Turning by itself is switched off so that only the drags below move the selection.
    carousel.SetAutoRotate(false);
    const auto items = carousel.CurrentItems();
    const std::pair<const char*, size_t> swipes[] = {{"600,1100 to 500,1100", 0},
                                                     {"950,1100 to 140,1100", 2},
                                                     {"200,1100 to 400,1100", 1},
                                                     {"100,1100 to 900,1100", items.size() - 1}};
    // Each swipe starts where the last one ended. 100 to the left is too short to move, 810 to the
    // left goes two on, 200 to the right goes one back from 2 to 1, and 800 to the right goes two
    // back from 1 and wraps round to the last item.
    for (const auto& [way, selected] : swipes) {
        Play(std::string("drag ") + way +
             "; wait 1; expect top SummonShowcase; expect count :ItemPreviewComponent == 3");
        EXPECT_EQ(carousel.SelectedItem(), items[selected].get()) << way;
    }

    // An empty carousel has to bear a drag, its own turning and a tap without leaving the screen,
    // and it has nothing selected.
    carousel.Initialize({}, 3, 1, 0);
    carousel.SetAutoRotate(true);
    Play("drag 950,1100 to 140,1100; wait 4; tap 540,1100; wait 1; expect top SummonShowcase");
    EXPECT_EQ(carousel.SelectedItem(), nullptr);
}

TEST_F(SummonsTest, ASummonThatEndsUnderTheQuestionIsNotDrawn) {
    // The three days pass while the question is open, so the summon is over by the time it is
    // confirmed.
    Play(
        "open summon; tap lottery_featured_event_heist; remember gems state gold; tap DrawTen; expect see \"~2610\"; "
        "skip 3d; wait 2");
    // Confirming leads back to the showcase and the gems are what they were.
    Play("TouchDialogButton 0; wait 2; expect top SummonShowcase; expect state gold == $gems");
}

TEST_F(SummonsTest, TheIntroHandsOverOnlyWhenItIsPlayedToItsEnd) {
    StartSummonActivity(ScreensOfTour(), "lottery_weapon", false, true, true);
    // Leaving for the base after two seconds cuts the intro short, and the gems must still be
    // untouched two checks later.
    Play("remember gems state gold; wait 2; expect see BoxFlying; expect gone HumanFlying");
    StartBaseActivity(ScreensOfTour());
    Play("wait 4; expect top Base; expect state gold == $gems");

    StartSummonActivity(ScreensOfTour(), "lottery_hero", false, true, false);
    // Left to play to its end, the intro gives way to the summon and 300 gems are gone. Here the
    // human flies in, where the weapon's intro had the box.
    Play("wait 2; expect see HumanFlying; expect top Summon; expect state gold == $gems-300");
}

TEST_F(SummonsTest, ARevealThatIsLeftOpensNoClaimScreen) {
    StartSummonActivity(ScreensOfTour(), "lottery_hero_bulk", false, false, false);
    Play("wait 4");
    StartBaseActivity(ScreensOfTour());
    // Waits on after the reveal has been left, so that a claim screen opened late by it would show
    // up on top of the base.
    Play("wait 5");
    EXPECT_EQ(ActivityManager::NameOf(ScreensOfTour().CurrentActivity()), "Base");
}

TEST_F(SummonsTest, TrainedHeroesAreClaimedCardByCardAndThenListed) {
    const std::string camp = SlotOf(BuildingType::TrainingCamp);
    Game().StartTrainingCampResearch(camp, "training_common");
    // The research takes time, which has to pass before it can be finished and the training can
    // start.
    Play("skip 1h; wait 2");
    Game().FinishTrainingCampResearch(camp);
    Game().StartTrainingCampTraining(camp, "training_common");
    // The training begins with one hero and two increments make three, the number of items
    // expected in the claim list.
    for (int more = 0; more < 2; more++) Game().ChangeTrainingCampTrainingAmount(camp, TrainingAmountChange::Increment);
    Play("skip 1h; wait 2");
    Collect(camp);
    // Going back from a hero's card leads to the next one until the list is reached.
    Play("expect top HeroCard; until top SummonClaim do back");
    Play("expect count :SummonClaimItem == 3; tap Claim; expect top Base");
}

TEST_F(SummonsTest, AssembledWeaponsAreClaimedAllAtOnce) {
    const std::string smith = "area1_a2";
    // Iron is given for what follows, and the level needed for claiming all at once is set to 1
    // before any weapon is assembled.
    Play("server donate iron 200000; server config other.logic.weaponsmith.claimAllLevelRequirement 1; wait 5");
    Game().ConvertToAdvancedBuilding(BuildingType::Weaponsmith, 0, smith);
    Play("skip 1d; wait 2");
    Game().StartWeaponsmithResearch(smith, "smith_common");
    Play("skip 1d; wait 2");
    Game().FinishWeaponsmithResearch(smith);
    Game().StartWeaponsmithTraining(smith, "smith_common");
    for (int more = 0; more < 2; more++) Game().ChangeWeaponsmithTrainingAmount(smith, TrainingAmountChange::Increment);
    Play("skip 1d; wait 2");
    // The delay is set just before collecting, so that the answer is slow enough for the spinner
    // to be seen.
    Play("server delay 3000");
    Collect(smith);
    // Going back while the answer is still awaited must not leave the claim screen.
    Play("expect see SummonClaimView/Spinner; back");
    EXPECT_EQ(ActivityManager::NameOf(ScreensOfTour().CurrentActivity()), "SummonClaim");
    // One tap skips the remaining cards; the three weapons are the first one and the two
    // increments.
    Play("expect top WeaponCard; tap view.challengeseason.rewards.claim_all; expect top SummonClaim");
    Play("expect count :SummonClaimItem == 3; tap Claim; expect top Base");
}

TEST_F(SummonsTest, ThePurchaseGateAsksBeforeItTakesGems) {
    int32_t updates = 0;
    const auto buy = [&] {
        StartPurchaseIfPossible(ScreensOfTour(), Config().Shop->GetProduct("hero_cap_increase"), {},
                                [&] { updates++; });
    };
    buy();
    // The first update comes when the question is put, with nothing bought yet; the second comes
    // once the purchase is confirmed.
    EXPECT_EQ(std::pair(updates, Progress().Shop->HeroRosterCapPurchasesCount), std::pair(1, 0));
    Play("TouchDialogButton 0; expect state shop.heroRosterCapPurchasesCount == 1");
    EXPECT_EQ(updates, 2);

    // Without gems, the dialog that offered it makes way.
    Play("server donate gems -" + std::to_string(Progress().Gold) +
         "; expect state gold == 0; until top Base do back; open dialog");
    buy();
    // Two activities and not three: the open dialog has been replaced by the one about gems and
    // does not lie beneath it.
    EXPECT_EQ(ScreensOfTour().ActivityStack().size(), 2u);
    Play("expect see \"~gems\"");
    // Without enough gems the update callback is not called, so the count stays as it was.
    EXPECT_EQ(updates, 2);
}

}  // namespace

}  // namespace morvik
