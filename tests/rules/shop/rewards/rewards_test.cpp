/*
 * Checks what happens to rewards once they are granted: how a list of entities is spread over the
 * player's state, what it is worth in gold and how it can be taken back. DonateEntities is the
 * common entrance, and around it stand the sources that pay through operations, such as adverts,
 * alliances and titans. Those that may pay only once are tried again, for the social rewards after
 * a Restart, so that the record of the payment must be in the saved state. The last tests need no
 * player and work on the configuration or on a list alone.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/facebook_configuration.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/rewards/facebook_reward.h"
#include "rules/shop/rewards/unique_entity_list_builder.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/customer_care_logic.h"
#include "rules/state/root_operations.h"
#include "tests/rules/model/base/small_base.h"

namespace morvik {
namespace {

using Entity = EntityIdWithAmount;
using Rewards = SmallBase;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST_F(Rewards, EachEntryReachesItsOwnState) {
    const int32_t heroes = state->Heroes->OwnedIdToHeroDefinitions.Count();
    const int32_t heroCap = state->Progression->HeroRosterCap();
    // One list mixes kinds on purpose, with and without an id and with negative amounts. Gold
    // accepts a negative amount and falls from 300 to 200, while a hero with -1 is passed over.
    // Food stops at 5000 although 9000 is granted.
    state->Shop->DonateEntities({{EntityType::Gold, {}, -100},
                                 {EntityType::Food, {}, 9000},
                                 {EntityType::Hero, "shotgun_guy", 3},
                                 {EntityType::Hero, "futuristic_agent", -1},
                                 {EntityType::ValorBundleAvatarFrame, {}, 1},
                                 {EntityType::Weapon, "assault_rifle_ak", 2},
                                 {EntityType::Item, "item_cloth", 4},
                                 {EntityType::HeroCapIncrease, {}, 5},
                                 {EntityType::TeamSlot, {}, 2}});
    EXPECT_EQ(state->Gold, 200);
    EXPECT_EQ(state->Food, 5000);
    EXPECT_EQ(state->Heroes->OwnedIdToHeroDefinitions.Count(), heroes + 3);
    // Asks for up to 9 weapons, so a surplus would show as well as a lack.
    EXPECT_EQ(state->Weapons->GetRemoveableWeapons("assault_rifle_ak", 9).Count(), 2);
    EXPECT_EQ(Owned("item_cloth"), 4);
    EXPECT_EQ(state->Progression->HeroRosterCap(), heroCap + 5);
    // Two slots on top of the five that the player starts with.
    EXPECT_EQ(state->Heroes->MainTeamsCount, 7);
    // A cap that was given must not count as bought, since the purchases are counted separately
    // from the cap itself.
    EXPECT_EQ(state->Shop->HeroRosterCapPurchasesCount, 0);

    // Returns a callable because ThrowsMessage has to make the call itself. The entity is captured
    // by copy, as the parameter is gone by the time the matcher runs it.
    const auto grant = [&](Entity entity) { return [this, entity] { state->Shop->DonateEntities({entity}); }; };
    // The message has to tell the cases apart: a kind that cannot be granted this way is named,
    // while a missing or unknown id is reported as unresolved.
    EXPECT_THAT(grant({EntityType::ValorChest, {}, 1}), ThrowsMessage<GameLogicException>(HasSubstr("ValorChest")));
    EXPECT_THAT(grant({EntityType::Item, {}, 1}), ThrowsMessage<GameLogicException>(HasSubstr("Cannot resolve")));
    EXPECT_THAT(grant({EntityType::VipPass, "none", 1}),
                ThrowsMessage<GameLogicException>(HasSubstr("Cannot resolve")));
}

TEST_F(Rewards, FullyUpgradedCostumeComesWithItsHero) {
    const std::string itemId = At(state->Config->Inventory->GetItems(ItemType::Costume, 0, false), 0)->Id;
    // Drops the events of the setup, so that a hero added there is not counted below.
    state->PollPendingEvents();
    state->Shop->DonateEntities({{EntityType::Item, itemId, 1}});
    EXPECT_EQ(CountEvents(GameProgressEventType::HeroAdded), 0);
    // The last argument asks for the fully upgraded costume, and only then does its hero come
    // along. The same costume has been given twice by now, yet a single one is found for the
    // heroes.
    state->Shop->DonateEntities({{EntityType::Item, itemId, 1}}, nullptr, nullptr, true);
    EXPECT_EQ(CountEvents(GameProgressEventType::HeroAdded), 1);
    EXPECT_EQ(state->Heroes->GetCostumesForHeroes(state->Heroes->OwnedIdToHeroDefinitions.Keys().ToList()).size(), 1u);
}

TEST_F(Rewards, AdvertIsPaidForOnceAndDrawnWithTheSeed) {
    const std::string advert = R"("placement": "MysticVision", "networkId": "ChartBoost", "wasFallback": false)";
    // Leaves exactly one advert to watch, which is why the second view at the end has to throw.
    state->VideoAds.Reset(1, state->Time);
    // Without a seed the first pass gives no food yet; the reward is drawn when the same operation
    // continues with one.
    EXPECT_EQ(Do("ViewVideoAd", advert), NeedRandom);
    EXPECT_EQ(state->Food, 2000);
    EXPECT_EQ(ContinueWithSeed(3), Ok);
    const auto& received = static_cast<ViewVideoAdOperation&>(*last).EntitiesReceived;
    // Keeps the next check from passing on a draw without food, where both sides would be 2000.
    EXPECT_GT(state->Food, 2000);
    EXPECT_EQ(state->Food, 2000 + ShopConfiguration::GetEntityAmountByType(received, EntityType::Food));
    EXPECT_THROW(Do("ViewVideoAd", advert), GameLogicException);
}

TEST_F(Rewards, ConnectingPaysOnce) {
    FacebookRewardPendingOperation("1").Apply(*state);
    Restart();
    // A different id and a reload in between do not earn a second reward. Unlike the alliance
    // reward, the repetition is accepted silently.
    FacebookRewardPendingOperation("2").Apply(*state);
    EXPECT_EQ(state->Gold, 300 + state->Config->Facebook->ConnectGoldReward);
}

TEST_F(Rewards, JoiningAnAlliancePaysOnce) {
    Do("CollectJoinAllianceRewards");
    EXPECT_GT(state->Gold, 300);
    Restart();
    EXPECT_THROW(Do("CollectJoinAllianceRewards"), GameLogicException);
}

TEST(TitanReward, OnlyARareTitanAtFullLootGivesExtra) {
    const auto config = ConfigurationWith("{}");
    auto& alliance = const_cast<AllianceConfiguration&>(*config->Alliance);
    // The ordinary tier borrows a loot table that gives something, because loot.back() below needs
    // a list that is not empty.
    alliance.TitanLootTiers = {*config->Base->VideoAdsLoot};
    // All the weight lies on the fifth entry, which stands for 5 coins, so the extra is the same
    // whatever the seed.
    alliance.RareTitanLootTiers = {{.MapSeasonCoinsWeights = {0, 0, 0, 0, 1}, .HeroEmblemsWeights = {}}};
    alliance.RareTitanLootTiers[0].Init();
    const std::string coin = config->Inventory->CurrentLootMapSeasonCoinId;
    const auto titanOf = [&](EnemyType type) {
        return GLH::RandomFirst(config->Battle->Enemies.Values(),
                                [&](const auto& enemy) { return enemy->Type == type; })
            ->Id;
    };
    const struct {
        EnemyType Titan;
        bool Reduced;
        // Also decides whether an extra is expected at all: 0 means that the flag is cleared and
        // no coins are at the end of the loot.
        int32_t Coins;
    } cases[] = {{EnemyType::Titan, false, 0}, {EnemyType::RareTitan, true, 0}, {EnemyType::RareTitan, false, 5}};
    for (const auto& c : cases) {
        // A new player for each case, so that coins from an earlier one cannot be counted again.
        GameProgress player(config, 800'000'000, DeterministicRandom::WithSeed(1));
        // Starts as true to prove that the call also writes false.
        bool extra = true;
        const auto loot = player.Shop->ApplyTitanReward(1, titanOf(c.Titan), 9, c.Reduced, extra);
        EXPECT_EQ(extra, c.Coins > 0);
        EXPECT_EQ(player.Inventory->GetItemAmount(coin), c.Coins);
        EXPECT_EQ(loot.back() == (Entity{EntityType::Item, coin, 5}), c.Coins > 0);
    }
}

TEST_F(Rewards, DonationGivesEverything) {
    DonateOperation gift;
    // Each mention gives one item despite the negative count, so the two of them make 2.
    gift.ItemIds = {"item_cloth", "item_cloth"};
    gift.ItemCount = -5;
    gift.AllHeroes = gift.AllWeapons = gift.BuildingsMaxLevel = gift.Research = gift.WeaponParts = true;
    gift.UnlockAllLevels = gift.PiggyBankBag = true;
    state->Apply(gift);
    Restart();
    EXPECT_EQ(Owned("item_cloth"), 2);
    EXPECT_EQ(Owned("weapon_part_core_red"), 100);
    EXPECT_EQ(state->Base->Stronghold().Level, 3);
    EXPECT_TRUE(state->ForgeRecipes->IsKnown("battle_medkit"));
    // Only a lower bound, so that further heroes in the rules do not break the test.
    EXPECT_GE(state->Heroes->OwnedIdToHeroDefinitions.Count(), 40);
}

TEST_F(Rewards, CustomerCareTakesBackWhatIsStillThere) {
    state->Food = 30;
    state->Shop->DonateEntities(
        {{EntityType::Hero, "shotgun_guy", 1}, {EntityType::TeamSlot, {}, 1}, {EntityType::Item, "item_cloth", 3}});
    // Each entry is split into what is still there and what is gone: of 100 food 30 and 70, of two
    // heroes one and one. An amount of 0 appears in neither list, and both lists keep the order of
    // the request.
    const std::vector<Entity> refund = {{EntityType::Food, {}, 100},         {EntityType::Iron, {}, 0},
                                        {EntityType::Item, "item_cloth", 2}, {EntityType::Hero, "shotgun_guy", 2},
                                        {EntityType::TeamSlot, {}, 3},       {EntityType::VipPass, "pass", 60}};
    const ResolvedEntitiesToRemove resolved = state->CustomerCareLogic->ResolveRemovableEntities(refund);
    EXPECT_THAT(resolved.Available,
                ElementsAre(Entity{EntityType::Food, {}, 30}, Entity{EntityType::Item, "item_cloth", 2},
                            Entity{EntityType::Hero, "shotgun_guy", 1}, Entity{EntityType::TeamSlot, {}, 1}));
    EXPECT_THAT(resolved.Missing,
                ElementsAre(Entity{EntityType::Food, {}, 70}, Entity{EntityType::Hero, "shotgun_guy", 1},
                            Entity{EntityType::TeamSlot, {}, 2}, Entity{EntityType::VipPass, "pass", 60}));
    EXPECT_EQ(resolved.HeroesToRemove.size(), 1u);

    // Removes only the available part: the food ends at 0, 3 - 2 leaves one cloth, and the team
    // slots return to the five from the start.
    state->CustomerCareLogic->RemoveEntities(resolved.Available, "transaction");
    EXPECT_EQ(state->Food, 0);
    EXPECT_EQ(Owned("item_cloth"), 1);
    EXPECT_EQ(state->Heroes->MainTeamsCount, 5);

    // Refused before any state is looked at: a negative amount, an item with an empty id, and the
    // same item listed twice.
    for (const std::vector<Entity>& bad :
         {std::vector<Entity>{{EntityType::Food, {}, -1}}, std::vector<Entity>{{EntityType::Item, "", 1}},
          std::vector<Entity>{{EntityType::Item, "a", 1}, {EntityType::Item, "a", 0}}}) {
        EXPECT_THROW(CustomerCareLogic::ValidateEntitiesToBeRemoved(bad), GameLogicException);
    }
}

TEST(EntityValues, WorthInGems) {
    ClientConfigAndId record = ReadDefaultConfigAndId("assets/rules");
    // The outer brackets belong to the format of the difference, so foodPerGold becomes 300 and
    // the hero values become the list 10, 20, 50.
    record.ShopConfig = ApplyDifference(record.ShopConfig, ParseJson(R"({"foodPerGold": [300], "teamSlotGoldValue": [7],
        "heroGoldValues": [[10, 20, 50]], "removeItemGoldConversionDiscountPerMil": [500]})"));
    const auto config = record.Apply();
    // Read from the rules instead of written down, so a new price for cloth does not break the
    // test.
    const int32_t cloth = config->Logic.Inventory->GetItem("item_cloth").GoldValue;
    const struct {
        Entity Of;
        // The value without and with the flag. It matters for items alone, where One ignores the
        // amount; food, heroes and slots count theirs in both. Food is rounded up: 1000 / 300
        // gives 4, 900 / 300 gives 3.
        int32_t One;
        int32_t Total;
    } cases[] = {
        {{EntityType::Food, {}, 1000}, 4, 4},
        {{EntityType::Food, {}, 900}, 3, 3},
        {{EntityType::Hero, "futuristic_agent", 2}, 100, 100},
        {{EntityType::Hero, "riot_officer", 2}, 0, 0},  // a rarity beyond the list
        {{EntityType::Item, "item_cloth", 3}, cloth, 3 * cloth},
        {{EntityType::TeamSlot, {}, 2}, 14, 14},
        {{EntityType::Recruits, {}, 50}, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(GetGoldValue(c.Of, config->Logic, false), c.One) << c.Of.ToString();
        EXPECT_EQ(GetGoldValue(c.Of, config->Logic, true), c.Total) << c.Of.ToString();
    }
    ResolvedEntitiesToRemove resolved;
    resolved.Missing = {cases[1].Of, cases[2].Of};
    // 3 for the food and 100 for the heroes, less 500 per mil, is 51.5, and the fraction is
    // dropped.
    EXPECT_EQ(resolved.CalculateConvertedGold(config->Logic), 51);
}

TEST(UniqueEntityListBuilder, MergesInAFixedOrder) {
    UniqueEntityListBuilder builder;
    builder.AddHero("a", 1);
    builder.AddGold(5);
    // The empty id is skipped and the repeated one adds up: 1 + 2 makes three of "a".
    builder.AddHeroes(std::vector<std::string>{"b", "", "a", "a"});
    builder.AddFood(3);
    // Brings the food to 0, and an entry of 0 is left out of the list.
    builder.AddFood(-3);
    builder.AddItem("i", 2);
    // Gold and items precede the heroes although a hero was added first, so the order depends on
    // the kind and not on the calls.
    EXPECT_THAT(builder.Entities(), ElementsAre(Entity{EntityType::Gold, {}, 5}, Entity{EntityType::Item, "i", 2},
                                                Entity{EntityType::Hero, "a", 3}, Entity{EntityType::Hero, "b", 1}));
}

}  // namespace
}  // namespace morvik
