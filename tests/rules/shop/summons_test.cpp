/*
 * Checks hero summons against the shop rules: who is a candidate, how random rolls turn into
 * heroes, and what tokens, timers, a first purchase and scheduled periods change. Draws take two
 * routes. Some tests apply operations and look at what they leave in the player's state; others
 * call SummonEntities with a ScriptedRandom, whose values steer the rolls and whose Ranges show
 * what was asked for and in which order. Begin sets up the rules before anything is drawn, and
 * Wait moves the clock on which timers and periods depend.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

class SummonsTest : public ShopTest {
protected:
    // Red heroes, of 3 stars at a draw of 0 to 8 and of 4 at 9.
    static void AddRedSummon(ShopConfiguration& shop) {
        AddProduct(shop, R"({"productType": "Lottery", "id": "lottery_hero_red", "goldPrice": 1, "amount": 1,
            "heroProbabilityPerMil": 1000, "element": "Red", "heroRarityWeights": [0, 0, 9, 1, 0], "doBonusRoll": true})");
        // The product asks for a bonus roll, so without definitions to roll for, the scripted
        // numbers go to the heroes alone. A test that wants the bonus sets its own definitions
        // after this call.
        shop.Lottery.MonthlyBonusSummon.BonusSummonDefinitions.clear();
    }
    const LotteryProductDefinition& Lottery(const std::string& id) const {
        return Config().GetProduct(id).As<LotteryProductDefinition>();
    }
    // Goes straight to the draw, without a purchase operation, so the test decides the random
    // numbers, the token and the amount. The time is fixed at Start, whatever Wait has done.
    std::vector<std::string> Summon(int32_t amount, IRandom& random, const std::string& token = "") {
        std::vector<std::string> ids;
        for (const auto& entity : Shop().SummonEntities(Lottery("lottery_hero_red"), token, amount, random, Start)) {
            ids.push_back(*entity.Id);
        }
        return ids;
    }
    int32_t Stars(const std::string& heroId) const { return State->Config->Battle->GetHeroConfig(heroId).Rarity; }
    // Fills the buckets afresh for the player's present time, so the same product can give other
    // candidates after a Wait. The order is kept, since a scripted roll picks by position.
    std::vector<std::string> Candidates(const std::string& productId, size_t bucket) const {
        LotteryProductBucketManager buckets(Lottery(productId));
        buckets.PopulateBuckets(*State->Config, State->Time);
        std::vector<std::string> ids;
        for (const LotteryBucketEntry& entry : buckets.Buckets.at(bucket)) ids.push_back(entry.Id);
        return ids;
    }
    void StartPeriod(ScheduledLotteryType type) {
        StartScheduledLotteryOperation start;
        start.LotteryType = type;
        Apply(start);
    }
};

TEST_F(SummonsTest, TenWithOneSeedAreTheSameAfterARestart) {
    Begin();
    const int32_t heroes = State->Heroes->OwnedIdToHeroDefinitions.Count();
    const Entities first = Draw(Purchase("lottery_hero_bulk"), 42);
    const uint32_t hash = Hash();
    EXPECT_GE(first.size(), 10u);
    EXPECT_EQ(State->Heroes->OwnedIdToHeroDefinitions.Count(), heroes + std::ssize(first));

    // The same start is made again, this time with a restart before the draw. Equal heroes and an
    // equal hash show that the result hangs on the saved state and the seed, and on nothing kept
    // only in memory.
    Begin();
    Restart();
    EXPECT_EQ(Draw(Purchase("lottery_hero_bulk"), 42), first);
    EXPECT_EQ(Hash(), hash);
    EXPECT_NE(Draw(Purchase("lottery_hero_bulk"), 43), first);
}

TEST_F(SummonsTest, EpicTokensAreSpentFirstAndGiveFourStars) {
    Begin();
    State->AddItem("lottery_elite_hero", 10);
    // Eleven are one more than a draw of ten needs, so the one left over shows that exactly ten
    // were taken, and that the elite tokens were not touched in their place.
    State->AddItem("lottery_special_epic_hero", 11);
    const Entities heroes = Draw(Purchase("lottery_hero_bulk", true));
    ASSERT_EQ(heroes.size(), 10u);
    for (const EntityIdWithAmount& hero : heroes) EXPECT_EQ(Stars(*hero.Id), 4) << *hero.Id;
    EXPECT_EQ(Owned("lottery_special_epic_hero"), 1);

    // A single epic token cannot pay for ten, so this draw takes the ten elite tokens. The gold is
    // unchanged after both draws.
    Draw(Purchase("lottery_hero_bulk", true));
    EXPECT_EQ(Owned("lottery_elite_hero"), 0);
    EXPECT_EQ(State->Gold, 10'000);

    const auto withoutPromise = [](ShopConfiguration& shop) { shop.Lottery.NewEpicAndLegendaryTokensEnabled = false; };
    State->Init(RulesWith(withoutPromise), false);
    // The one epic token left from before and ten new ones make 11. That number must still be
    // there after the draw, since the epic tokens are not spent while the setting is off.
    for (const char* token : {"lottery_elite_hero", "lottery_special_epic_hero"}) State->AddItem(token, 10);
    Draw(Purchase("lottery_hero_bulk", true));
    EXPECT_EQ(Owned("lottery_special_epic_hero"), 11) << "they wait until they keep their word again";
}

TEST_F(SummonsTest, NobodyComesTwiceInARowUnlessHeIsAlone) {
    Begin(AddRedSummon);
    ASSERT_THAT(Candidates("lottery_hero_red", 2), testing::ElementsAre("fire_chief", "army_cook"));
    // The numbers go in pairs, first the stars and then the place among the candidates. After the
    // fire chief the second pick has a range of 1 instead of 2, because he is left out. The rocket
    // trooper is the only one with 4 stars, so he may follow himself.
    ScriptedRandom random{0, 0, 0, 0, 9, 0, 9, 0, 0, 0};
    // The last pick finds the bucket as the second has left it: the fire chief at its end.
    EXPECT_THAT(Summon(5, random),
                testing::ElementsAre("fire_chief", "army_cook", "rocket_trooper", "rocket_trooper", "army_cook"));
    EXPECT_THAT(random.Ranges, testing::ElementsAre(10, 2, 10, 1, 10, 1, 10, 1, 10, 2));
}

TEST_F(SummonsTest, FirstSpenderGetsAGoodHeroWithinHisSummons) {
    Begin([](ShopConfiguration& shop) {
        AddRedSummon(shop);
        shop.FirstSpenderSummons = 3;
        shop.FirstSpenderGuaranteedHeroRarity = 4;
    });
    // The wait for a first purchase has to begin before the purchase that ends it.
    Shop().AwaitFirstSpend();
    BuyInStore(Paid("goldtier4"));
    // Behind each pick comes a roll for the guaranteed hero over the summons that remain: 3, 2,
    // then 1. The scripted 2 of 3 and 1 of 2 miss, but a roll over 1 can only give 0, so the third
    // summon must hit. Its ordinary pick is then replaced by one from the 4 star bucket, and the
    // fourth summon rolls for no guarantee.
    ScriptedRandom random{0, 0, 2, 0, 0, 1};
    EXPECT_THAT(Summon(4, random), testing::ElementsAre("fire_chief", "army_cook", "rocket_trooper", "fire_chief"));
    EXPECT_THAT(random.Ranges, testing::ElementsAre(10, 2, 3, 10, 1, 2, 10, 1, 1, 1, 10, 2));
}

TEST_F(SummonsTest, HeroOfTheMonthIsRolledForAfterTheDrawButNotWithSpecialTokens) {
    Begin([](ShopConfiguration& shop) {
        AddRedSummon(shop);
        // The chance is 30, so a roll of 30 misses and 29 hits.
        shop.Lottery.MonthlyBonusSummon.BonusSummonDefinitions = {
            {"allops", BonusSummonType::MonthlyHero, 0, Start, 30}};
    });
    // Two pairs draw the two heroes, and only then come the bonus rolls, one for each summon: 30
    // brings nothing, 29 brings a hero, and the last 1 picks which.
    ScriptedRandom random{0, 0, 9, 0, 30, 29, 1};
    EXPECT_THAT(Summon(2, random), testing::ElementsAre("fire_chief", "rocket_trooper", "allops_medical_robot"));
    // With the token the usual two rolls are still made, over 10 and 2, and a third over 1 picks
    // the 4 star hero who is given. No bonus roll follows.
    ScriptedRandom withToken;
    EXPECT_THAT(Summon(1, withToken, "lottery_special_epic_hero"), testing::ElementsAre("rocket_trooper"));
    EXPECT_THAT(withToken.Ranges, testing::ElementsAre(10, 2, 1));
}

TEST_F(SummonsTest, BucketsFollowPeriodOriginAndSeason) {
    Begin();
    using testing::Contains, testing::ElementsAre, testing::Not;
    EXPECT_THAT(Candidates("lottery_featured_spotlight", 14), ElementsAre("tesla_professor"));
    EXPECT_THAT(Candidates("lottery_featured_spotlight", 4), Not(Contains("tesla_professor")));
    EXPECT_THAT(Candidates("lottery_featured_zombie_1", 9), ElementsAre("zombie_hunter_scientist"));
    EXPECT_THAT(Candidates("lottery_season_2", 7), ElementsAre("beach_lifeguard", "coconut_bomber"));
    EXPECT_THAT(Candidates("lottery_hero", 2), Not(Contains(testing::AnyOf("beach_lifeguard", "trainer_red_rare"))));
    EXPECT_THAT(Candidates("lottery_common", 20), Not(Contains(testing::ContainsRegex("default|trainer"))));
    EXPECT_THAT(Candidates("lottery_featured_weapon_masterwork_1", 29), ElementsAre("masterwork_long_rifle"));

    // Buckets are filled for the current time, so from here on the same lotteries are seen in a
    // later period.
    Wait(26 * Day);
    EXPECT_THAT(Candidates("lottery_legends_default", 8),
                testing::UnorderedElementsAre("cat_burglar", "jungle_doctor"));
    EXPECT_THAT(Candidates("lottery_legends_default", 9), ElementsAre("helicopter_medic"));
    EXPECT_THAT(Candidates("lottery_costume_1", 2), Not(Contains("futuristic_agent")));
    ScriptedRandom random{430 + 150 + 12, 0, 999};  // past the basic heroes; no hero of the month
    // One summon brings two entities here, the hero and a costume for him.
    EXPECT_THAT(Shop().SummonEntities(Lottery("lottery_costume_1"), "", 1, random, State->Time),
                ElementsAre(EntityIdWithAmount{EntityType::Hero, "futuristic_agent", 1},
                            Item("item_futuristic_agent_costume_disco")));
}

TEST_F(SummonsTest, FreeSummonsWaitForTheirTimers) {
    Begin();
    ViewVideoAdOperation advert;
    advert.Placement = AdPlacement::DailySummon;
    EXPECT_THROW(Apply(PlayFreeLotteryOperation()), GameLogicException);
    EXPECT_THROW(Apply(advert), GameLogicException);
    // One day makes both the free summon and the advert ready. They run separately: drawing the
    // one does not use up the other.
    Wait(Day);
    EXPECT_EQ(Draw(PlayFreeLotteryOperation()).size(), 1u);
    EXPECT_EQ(Draw(advert).size(), 1u);
    EXPECT_FALSE(Shop().CanPlayDailyFreeSummon() || Shop().CanPlayFreeAdSummon());

    BuyInStore(ShopConfiguration::VipPassMonthId);
    Wait(Day);
    EXPECT_EQ(Draw(PlayFreeLotteryOperation()).size(), 2u);
}

TEST_F(SummonsTest, BonusChestsAreCountedCappedAndKeptAfterThePeriod) {
    Begin([](ShopConfiguration& shop) {
        // The cast is unchecked, so the product named here must be a lottery. The limit of 3 is
        // what the later counts rest on.
        static_cast<LotteryProductDefinition&>(*shop.Products.Item("lottery_featured_spotlight")).BonusChestLimit = 3;
    });
    // Kept as a reference, so each expectation below reads the state as it is by then.
    const ScheduledLotteryState& state = Shop().ScheduledLotteryState();
    CollectBonusLotteryChestRewardsOperation collect;
    collect.LotteryId = "lottery_featured_spotlight";
    collect.ChestId = "summon_bonus_chest";
    EXPECT_THROW(Apply(collect), GameLogicException);
    EXPECT_THROW(StartPeriod(ScheduledLotteryType::Costume), GameLogicException);
    StartPeriod(ScheduledLotteryType::Normal);
    EXPECT_FALSE(Shop().CanStartScheduledLottery(ScheduledLotteryType::Normal));

    State->Gold = 100'000;
    // Ten summons and one more make 11. A chest takes 10 of them, which leaves the count of 1 and
    // too few for a second chest.
    Draw(Purchase("lottery_featured_spotlight_bulk"));
    Draw(Purchase("lottery_featured_spotlight"));
    EXPECT_FALSE(Draw(collect).empty());
    EXPECT_EQ(state.SummonCount(), 1);
    EXPECT_THROW(Apply(collect), GameLogicException);
    // 1 and 30 would be 31, but one of three chests is already taken, so the count stops at the 20
    // that the other two need.
    Draw(Purchase("lottery_featured_spotlight_30_bulk"));
    EXPECT_EQ(state.SummonCount(), 20);

    // The period lasts 14 days: one second before its end nothing has expired yet.
    Wait(14 * Day - 1);
    EXPECT_TRUE(Events<ScheduledLotteryChestExpiredEvent>().empty());
    Wait(1);
    EXPECT_EQ(Events<ScheduledLotteryChestExpiredEvent>().size(), 1u);
    EXPECT_EQ(CanBuy("lottery_featured_spotlight"), OperationResult::ItemUnavailable);
    // The lottery can no longer be bought, but the two chests that were earned can still be
    // collected.
    Draw(collect);
    Draw(collect);
    Wait(1);
    EXPECT_TRUE(Events<ScheduledLotteryChestExpiredEvent>().empty());

    Wait(14 * Day);
    StartPeriod(ScheduledLotteryType::Normal);
    // A new period starts the chest count afresh. The event tells the 3 collected before, and the
    // limit is open again.
    EXPECT_EQ(Events<ScheduledLotteryChestCountChangedEvent>().at(0).Before, 3);
    EXPECT_FALSE(state.IsBonusChestSoldOut());
}

}  // namespace
}  // namespace morvik
