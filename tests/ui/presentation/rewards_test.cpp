/*
 * Plays the real game inside the test and checks how rewards, costs, odds and offers are worked
 * out and shown. The fixture starts a session, lets it run for a moment and then keeps its screens
 * and rules. Some tests compare the results of helper functions with worked values. Others place a
 * template on the dialog layer and let scripted steps pass time, open screens and look for what is
 * visible.
 */
#include <gtest/gtest.h>

#include <set>

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "devtools/tours/screen_steps.h"
#include "engine/assets/assets.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "tests/played_game.h"
#include "ui/presentation/entities/affordability.h"
#include "ui/presentation/entities/odds.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/entities/shop_texts.h"
#include "ui/presentation/entity_data.h"
#include "ui/presentation/overlay/animation_view_controller.h"
#include "ui/presentation/overlay/screen_utilities.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {
namespace {

using CommonUtils::Entities;

// A missing text, picture or sound fails the next frame.
class RewardsTest : public PlayedGameTest {
protected:
    // The game has to be started and run before its screens and configuration are fetched.
    RewardsTest() {
        Start();
        Play("wait 1");
        _screens = &ScreensOfTour();
        _config = _screens->Configurations().LogicConfiguration();
    }
    // FindTarget is shared by the whole process, so a replacement set by one test would otherwise
    // reach the next.
    ~RewardsTest() override { AnimationViewController::FindTarget = _findTarget; }

    template <class T>
    T& Show(const char* path) {
        return engine::Assets::Load<engine::Template>(path)->Instantiate<T>(&_screens->DialogsTransform());
    }
    // Writes each key as id=param and a space. A key with neither, which separates two groups of
    // odds, shows up as a lone equals sign.
    static std::string Lines(const std::vector<TextKey>& keys) {
        std::string text;
        for (const TextKey& key : keys) text += key.Id + "=" + key.Param.value_or("") + " ";
        return text;
    }

    // Set while the fixture is built, so it holds the original function before a test body can
    // replace it.
    FlyInTarget (*const _findTarget)(ResourceType) = AnimationViewController::FindTarget;
    ActivityManager* _screens;
    std::shared_ptr<const LogicConfiguration> _config;
};

TEST_F(RewardsTest, AllThatCanBeWonHasPictureAndName) {
    Entities all = {{EntityType::ValorChest, "valor_chest"},
                    {EntityType::ValorChest, "mega_valor_chest"},
                    {EntityType::VipPass, "com.zorvane.morvik.vippass2"},
                    {EntityType::VipBoost, "com.zorvane.morvik.vipboost1"},
                    {EntityType::SeasonPass, "com.zorvane.morvik.season_pass"}};
    for (const EntityType type : {EntityType::Food, EntityType::Iron, EntityType::Gold, EntityType::Recruits,
                                  EntityType::Xp, EntityType::ChallengeSeasonPoints, EntityType::ValorBundleAvatarFrame,
                                  EntityType::HeroCapIncrease, EntityType::WeaponCapIncrease, EntityType::TeamSlot}) {
        all.push_back({type});
    }
    // Walks whole tables of the configuration, so that a newly added item, hero or weapon is
    // tested without a change here.
    const auto add = [&](EntityType type, const auto& table) {
        for (const auto& [id, entry] : table) all.push_back({type, id});
    };
    add(EntityType::Item, _config->Inventory->Items);
    add(EntityType::Hero, _config->Battle->Heroes);
    add(EntityType::Weapon, _config->Battle->Weapons);
    add(EntityType::Avatar, _config->Profile->Avatars);
    add(EntityType::AvatarBackground, _config->Profile->AvatarBackgrounds);
    add(EntityType::AvatarPin, _config->Profile->AvatarPins);

    auto& tile = Show<GridItem>("templates/GridItem");
    for (const EntityIdWithAmount& entity : all) {
        const auto data = CommonUtils::GetEntityData(entity, _screens->Configurations());
        EXPECT_TRUE(data.Image && data.Image != CommonIcons::GetMissingGraphicsIcon()) << entity.ToString();
        EXPECT_TRUE(Language::HasText(data.NameKey.Id)) << data.NameKey.Id;
        tile.Init(entity, {.ShowName = true});
        if (entity.Type != EntityType::Hero && entity.Type != EntityType::Weapon) tile.OnClick();
        // Runs a frame for every entity, so that a failure belongs to the one just shown. The box
        // opened by the click is closed before the next.
        _game->RunFrame();
        _screens->HideInformationBox();
    }
}

TEST_F(RewardsTest, RewardsAreMergedAndTheBestComeFirst) {
    const std::string trainer = _config->Battle->GetTrainerHeroesByRarity(2).at(0);
    // Gold comes twice, as 5 and 7, and has to end up as a single entry of 12.
    const Entities ranked = CommonUtils::MergeAndRankRewards({{EntityType::Food, {}, 10},
                                                              {EntityType::Hero, trainer, 1},
                                                              {EntityType::Gold, {}, 5},
                                                              {EntityType::Item, "item_scrap", 900},
                                                              {EntityType::Item, "lottery_basic", 1},
                                                              {EntityType::Hero, "retired_soldier", 1},
                                                              {EntityType::Gold, "", 7}},
                                                             *_config, true);
    // Amounts do not decide the rank: 900 pieces of scrap stay behind one lottery token. With the
    // last argument true, the trainer hero falls behind the items.
    EXPECT_EQ(ranked, (Entities{{EntityType::Gold, {}, 12},
                                {EntityType::Hero, "retired_soldier", 1},
                                {EntityType::Item, "lottery_basic", 1},
                                {EntityType::Item, "item_scrap", 900},
                                {EntityType::Hero, trainer, 1},
                                {EntityType::Food, {}, 10}}));
    // With false the trainer counts as any other hero and moves up to index 2, right behind the
    // first one.
    EXPECT_EQ(CommonUtils::SortEntities(ranked, *_config, false).at(2).Type, EntityType::Hero);  // trainers too
}

TEST_F(RewardsTest, ALootPreviewIsFilledUpWithRareItems) {
    LootConfiguration loot;
    loot.GoldRewardWeights = {5, 0, 1};
    loot.TokenRewardWeights = {5, 0, 0, 1};
    loot.AscensionRewardDraws = 1;
    loot.AscensionRarityWeights = {0, 9, 9, 1, 0, 0};
    // The last argument is the least number of entries wanted. The loot yields two here, so asking
    // for 1 adds nothing.
    EXPECT_EQ(CommonUtils::SortEntities(CommonUtils::GetPossibleRewards(*_config, loot, 1), *_config, true),
              (Entities{{EntityType::Gold, {}, 1}, {EntityType::Item, "lottery_elite_hero", 1}}));
    // Two entries are too few for 4, so two items are added.
    EXPECT_EQ(CommonUtils::GetPossibleRewards(*_config, loot, 4).size(), 4u);
    // Filling ends when the fitting items run out. Those are the hero crafting items of rarity 3,
    // the highest index with a weight above, and not the likelier ones of rarity 1 and 2.
    EXPECT_EQ(CommonUtils::GetPossibleRewards(*_config, loot, INT32_MAX).size(),
              2 + _config->Inventory->GetItems(ItemType::HeroCrafting, 3, true).size());
}

TEST_F(RewardsTest, TheScarcestPartOfACostLimitsAPurchase) {
    const GameProgress& progress = _screens->ProgressManager().CurrentProgress();
    // Keeps the halving below exact enough: 21 food gives a cost of 10 and two purchases, while 3
    // food would give a cost of 1 and three.
    ASSERT_GT(progress.Food, 20);
    CompositeCost cost;
    // A cost without parts sets no limit.
    EXPECT_EQ(CommonUtils::MaxItemPurchase(cost, progress), INT32_MAX);
    cost.Food = progress.Food / 2;
    // A part with amount 0 must neither limit the purchase nor be divided by.
    cost.AddItem("item_scrap", 0);
    EXPECT_EQ(CommonUtils::MaxItemPurchase(cost, progress), 2);
    cost.AddItem("hero_jetpack_red", 1);
    EXPECT_EQ(CommonUtils::MaxItemPurchase(cost, progress), 0);
}

TEST_F(RewardsTest, OddsAreSharesOfAllGroupsAndEveryShippedOneHasItsText) {
    LotteryProductDefinition summon;
    // All weights add up to 1000, and each share is taken of that total: 600 gives 60.0 and 25
    // gives 2.5. Shares within a group would make the first one 100. Index 2 stands for three
    // stars.
    summon.HeroRarityWeights = {0, 0, 600, 0, 0};
    summon.AssociatedHeroRarityWeights = {0, 0, 0, 275, 100};
    summon.FeaturedHeroRarityWeights = {0, 0, 0, 0, 25};
    summon.AssociatedSeason = MapSeasons::Season2;
    EXPECT_EQ(Lines(CommonUtils::GetOddsInfo(summon, *_config, nullptr)),
              "odds.hero_3=60.0 = odds.hero_season2_4=27.5 odds.hero_season2_5.non_featured=10.0 = "
              "odds.hero_season2_featured_5=2.5 ");

    // These are the shipped numbers, which add up to 100, so a change to the weights of this
    // product has to be repeated here.
    EXPECT_EQ(Lines(CommonUtils::GetOddsInfo(
                  _config->Shop->GetProduct("lottery_costume_1").As<LotteryProductDefinition>(), *_config, nullptr)),
              "odds.hero_3=43.0 odds.hero_4=15.0 odds.hero_5=1.2 = odds.costume_event_recurring_featured_3=29.0 "
              "odds.costume_event_recurring_featured_4=10.0 odds.costume_event_recurring_featured_5=1.8 ");

    for (const auto& [id, product] : _config->Shop->Products) {
        if (const auto* lottery = product->TryAs<LotteryProductDefinition>()) {
            std::set<std::string> texts;
            for (const TextKey& line : CommonUtils::GetOddsInfo(*lottery, *_config, nullptr)) {
                EXPECT_TRUE(line.Id.empty() || Language::HasText(line.Id)) << line.Id;
                // The insertion fails for an id that has already occurred, which would mean two
                // lines with the same text for one product.
                EXPECT_TRUE(line.Id.empty() || texts.insert(line.Id).second) << id << " tells twice of " << line.Id;
            }
        } else if (const auto* chest = product->TryAs<ChestProductDefinition>()) {
            // The text itself is not looked at: if it is missing, the frame run after the loop
            // fails.
            Language::GetText(CommonUtils::GetItemOddsInfo(*chest, _screens->Configurations()));
        }
    }
    _game->RunFrame();

    LootConfiguration loot;
    loot.HeroRewardDraws = loot.CraftingRewardDraws = 2;
    loot.HeroRewardRarityWeights = {1, 0, 0, 0, 0, 0};
    // The weights add up to 10, so index 4 has 1 in 10 and index 3 has 2 in 10. Making two draws
    // does not double these percentages.
    loot.CraftingRarityWeights = {0, 4, 3, 2, 1, 0};
    const std::vector<TextKey> lines = CommonUtils::GetAppearanceRateFormattedTextKeys(loot);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(Language::GetText(lines[1]), "4-star: 10% | 3-star: 20%");
}

TEST_F(RewardsTest, AnOfferIsNeverAdvertisedAboveItsWorth) {
    const std::string pack = "com.zorvane.morvik.goldtier1";
    const int32_t gems = (*_config->Shop->Products.TryGetValue(pack))->As<GoldProductDefinition>().Gold;
    // The pack's price is set to its number of gems, which makes worth in gems and price the same
    // unit. The offer itself costs 1000.
    const CommonUtils::OfferPrices prices{pack, static_cast<double>(gems), 1000};  // a gem costs 1
    OfferProductDefinition offer;
    // Both figures are rounded down. A worth of 2570 is 257 percent and becomes 250; the saving is
    // 1 - 1000 / 2570, about 61 percent, and becomes 60. A worth of 1040 saves under 4 percent,
    // which becomes 0.
    for (const auto& [worth, percent, off] : {std::tuple(2570, 250, 60), {12340, 1200, 90}, {1040, 100, 0}}) {
        offer.Contents = {{EntityType::Gold, {}, worth}};
        EXPECT_EQ(CommonUtils::GetDiscountValueKey(offer, *_config, prices, false).Quantity, percent);
        EXPECT_EQ(CommonUtils::GetDiscountOffKey(offer, *_config, prices).Quantity, off);
    }
    // The offer still holds the last worth, 1040. That is barely more than its price, so no
    // multiple is advertised.
    EXPECT_EQ(CommonUtils::GetClosestWholeNumberValueKey(offer, *_config, prices).Id, "");
    // Without a price for the offer there is nothing to compare, and no text is given.
    EXPECT_EQ(CommonUtils::GetDiscountValueKey(offer, *_config, {pack, 1.0, {}}, false).Id, "");
    EXPECT_EQ(CommonUtils::GetDisplayedExtraValuePercentage(*_config, 0, 0, offer.Contents), "-");
}

TEST_F(RewardsTest, ARevealEndsOnceHoweverItEnds) {
    auto& list = Show<AnimatedRewardsList>("templates/ui/rewards_list");
    const engine::Transform& panel = list.Owner().Find("Scroll/Content")->Transform();
    int32_t ends = 0;
    list.InitRewards({{EntityType::Food, {}, 1},
                      {EntityType::Iron, {}, 1},
                      {EntityType::Gold, {}, 1},
                      {EntityType::Xp, {}, 1},
                      {EntityType::Recruits, {}, 1}});
    list.AnimateRewards([&] { ends++; });
    // Half a second in, two of the five tiles have appeared, so the call that follows interrupts a
    // reveal under way.
    Play("wait 0.5; patience 0; expect count Rewards/Pop == 2");
    list.FinalizeAnimations();
    Play("expect count Rewards/Pop == 5; wait 3");
    // The wait gives leftover animation steps time to run; they must not report the end again.
    EXPECT_EQ(ends, 1);
    // Five tiles of 200 and four gaps of 24 take 1096, which is 112 more than the 984 in view, so
    // the panel ends at -112.
    EXPECT_FLOAT_EQ(panel.AnchoredPosition().x, 984 - (5 * 200 + 4 * 24));

    // The same list is used again. Both food entries merge into one tile that shows their sum, and
    // a single tile fits without scrolling.
    list.InitRewards({{EntityType::Food, {}, 1}, {EntityType::Food, {}, 2}});
    list.AnimateRewards([&] { ends++; });
    Play("wait 1; expect count Rewards/Pop == 1; expect text Rewards has x3");
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(panel.AnchoredPosition().x, 0);

    list.AnimateRewards([&] { ends++; });
    // Whoever waits for the end must be told even if the list is destroyed in the middle of its
    // reveal.
    list.Owner().Destroy();
    Play("wait 1");
    EXPECT_EQ(ends, 3);
}

TEST_F(RewardsTest, GemsAreHeldBackUntilTheyLandOrTheScreenChanges) {
    // Gives the particles a place to land. The lambda captures nothing because FindTarget is a
    // plain function pointer.
    AnimationViewController::FindTarget = [](ResourceType) { return FlyInTarget{ScreensOfTour().OverlayObject()}; };
    VisibleProgress& visible = _screens->ProgressManager().VisibleProgress();
    const int32_t gems = visible.Gems();
    auto& label = Show<StyledText>("templates/ui/label");
    int32_t ends = 0;
    const auto fly = [&] {
        _screens->AnimateResource(ResourceType::Gold, 100, &label, &label.Transform(), 0.5f, 1, [&] { ends++; });
    };

    fly();
    Play("wait 0.25");
    // The whole 100 is held back at once, while the label is only halfway through counting down
    // from 100 over its 0.5 seconds.
    EXPECT_EQ(visible.Gems(), gems - 100);
    EXPECT_NEAR(std::stoi(label.ShownText()), 50, 8);
    Play("wait 0.5");
    EXPECT_EQ(label.ShownText(), "0");
    // After 0.75 seconds about half of the gems have landed. The tolerances allow for the steps
    // between frames.
    EXPECT_NEAR(visible.Gems(), gems - 50, 12);
    Play("wait 0.5");
    EXPECT_EQ(std::pair(visible.Gems(), ends), std::pair(gems, 1));

    // Two flights overlap here. Opening a dialog must release the gems of both at once and call
    // both callbacks, which takes the count from 1 to 3.
    fly();
    fly();
    Play("open dialog");
    EXPECT_EQ(std::pair(visible.Gems(), ends), std::pair(gems, 3));
    Play("patience 3; expect gone :FlyingParticlesUi");
}

TEST_F(RewardsTest, ADrawThatOutlivesItsSessionIsShownInTheNext) {
    Play("complete-tutorials Onboarding; skip 2d; wait 5; expect started");
    // The session is quit before an answer arrives, so this callback must never run. The result
    // has to appear by itself after the restart.
    _screens->ProgressManager().PlayFreeLottery([](const auto&) { ADD_FAILURE() << "answered before the restart"; });
    Play("quit; expect started; expect see \"~Your summon\"");
    Play("expect top SummonClaim");
}

TEST_F(RewardsTest, AtMostOneNoticeASecondIsShown) {
    for (const char* text : {"One", "Two", "Three"}) {
        _screens->ShowLightweightNotification(TextKey::Literal(text));
        // The notices come at 0, 0.6 and 1.2 seconds. The second falls within a second of the
        // first and is dropped; the third is late enough to be shown.
        Play("wait 0.6");
    }
    Play("patience 0; expect see AnimationView/~One; expect gone AnimationView/~Two; expect see AnimationView/~Three");
    // A change of screen also clears the notices that are still visible.
    Play("open dialog; expect gone AnimationView/Notification");
}

// Position 1 is the start of the list and 0 its end. A content of 2500 in a view of 500 leaves
// 2000 to scroll, and rows near either end are held at the limit. In the last case nothing can
// scroll, and the result is 1 instead of a division by zero.
TEST(ScreenUtilitiesTest, ARowIsCentredAsFarAsTheListScrolls) {
    EXPECT_EQ(CommonUtils::GetScrollItemNormalizedPosition(0, 100, 500, 2500), 1);
    EXPECT_FLOAT_EQ(CommonUtils::GetScrollItemNormalizedPosition(11, 100, 500, 2500), 0.525f);
    EXPECT_EQ(CommonUtils::GetScrollItemNormalizedPosition(24, 100, 500, 2500), 0);
    EXPECT_EQ(CommonUtils::GetScrollItemNormalizedPosition(3, 100, 500, 500), 1);
}

}  // namespace
}  // namespace morvik
