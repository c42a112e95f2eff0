/*
 * Tests how a loot table becomes items. ScriptedRandom returns the numbers it was given and notes
 * the range of each draw, so the tests can check both what was won and which lists were asked, in
 * which order. That order is part of the rules: with a seeded generator, one draw more or less
 * changes everything drawn after it. Two further tests go over the shipped configuration, drawing
 * from the tables of other features and searching it for loose food and iron.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

class LootTest : public ShopTest {
protected:
    // Every list has a sum of its own, so that the range of a draw tells which list it was for.
    static LootConfiguration Table() {
        // Both ends of a range count: food from 10 to 12 is a draw among 3, iron from 0 to 0 a
        // draw among 1. Reading does not call Init, which would replace the one-entry crafting
        // list and lose its sum.
        return JsonHandler::Read<LootConfiguration>(ParseJson(R"({
            "foodMinPerMil": 10, "foodMaxPerMil": 12, "ironMinPerMil": 0, "ironMaxPerMil": 0,
            "heroRewardDraws": 1, "heroRewardRarityWeights": [101], "weaponRewardDraws": 1, "weaponRewardRarityWeights": [102],
            "craftingRewardDraws": 2, "craftingRarityWeights": [103], "ascensionRewardDraws": 1, "ascensionRarityWeights": [104],
            "weaponPartRewardDraws": 1, "weaponPartRarityWeights": [105], "battleItemRewardDraws": 1,
            "battleItemRarityWeights": [106], "goldRewardWeights": [107], "tokenRewardDraws": 1, "tokenRewardWeights": [108],
            "lootTicketsWeights": [109], "refillItemWeights": [110], "refillFoodItemWeights": [111],
            "refillIronItemWeights": [112], "skillbookDraws": 1, "skillbookWeights": [113], "zombieBadgeWeights": [114],
            "masterworkBadgeWeights": [115], "allianceOpsBadgeWeights": [116], "monsterIslandBadgeWeights": [117],
            "mapSeasonCoinsWeights": [118], "musicBadgeWeights": [119], "trainerHeroReward": {"draws": 1, "weights": [120]},
            "trainerWeaponReward": {"draws": 1, "weights": [121]}, "heroEmblemsWeights": [122],
            "heroTalentsResetTokenWeights": [123]})"));
    }
};

TEST_F(LootTest, EveryPickIsMadeInItsOrderAlsoWhenNothingComesOfIt) {
    Begin();
    // Empty stores leave room for the whole gift.
    State->Food = 0;
    ScriptedRandom random{2};
    // The scripted 2 is used up by the food draw and gives 10 + 2 = 12 per mil of the store.
    const int32_t food = State->Base->GetStorageCapacity(ResourceType::Food) * 12 / 1000;
    EXPECT_EQ(Shop().ApplyLoot(Table(), random), (Entities{{EntityType::Food, std::nullopt, food}}));
    EXPECT_EQ(State->Food, food);
    // The 103 comes twice because the table asks for two crafting draws. Iron and the lists that
    // yield nothing are drawn all the same.
    EXPECT_THAT(random.Ranges, testing::ElementsAre(3, 1, 101, 102, 103, 103, 104, 105, 106, 107, 108, 109, 110, 111,
                                                    112, 113, 114, 115, 116, 117, 118, 119, 120, 121, 122, 123));

    ScriptedRandom forCopy;
    // A copy does not draw over the sums of the lists for food refills, iron refills, map season
    // coins and music badges. The same random numbers can therefore give other loot from a copy
    // than from its original.
    Shop().ApplyLoot(Table().Copy(), forCopy);
    EXPECT_THAT(forCopy.Ranges, testing::Each(testing::Not(testing::AnyOf(111, 112, 118, 119))));
}

TEST_F(LootTest, PicksBecomeEntities) {
    const LogicConfiguration& rules = *SampleConfiguration();
    LootConfiguration table = Table();
    // With a single crafting draw, each of the 23 lists is asked exactly once.
    table.CraftingRewardDraws = 1;
    table.CraftingRarityWeights = {0, 0, 0, 0, 0, 1};
    // A lone 1 makes the range 1, so the draw of 0 lands on that place in the list. Place 4 stands
    // for 5 gems here: the place selects an amount and is not the amount itself.
    table.GoldRewardWeights = {0, 0, 0, 0, 1};
    table.TokenRewardWeights = {0, 0, 0, 1};
    table.LootTicketsWeights = {0, 0, 1};
    table.RefillIronItemWeights = {0, 0, 1};
    table.MapSeasonCoinsWeights = {0, 0, 0, 0, 0, 1};
    table.TrainerHeroReward.Weights = {0, 0, 0, 0, 0, 1};  // there is no such trainer
    table.HeroEmblemsWeights = {0, 0, 0, 0, 0, 0, 1};
    table.HeroTalentsResetTokenWeights = {0, 1};
    ScriptedRandom random;
    Entities loot;
    // This call fills the list without a player's state, and food and iron are not drawn in it.
    ShopLogic::DrawLootItems(random, rules, table, loot);
    EXPECT_THAT(loot, testing::ElementsAre(Item("item_nanogel"), Gems(5), Item("lottery_elite_hero"),
                                           Item("misc_loot_ticket", 6), Item("refill_iron_small"),
                                           Item(rules.Inventory->CurrentLootMapSeasonCoinId, 10),
                                           Item(rules.Inventory->GetItems(ItemType::HeroEmblem, 0, false)[0]->Id, 20),
                                           Item("misc_talents_reset")));
    // One draw for each of the 23 lists, and one more for each of the two picks among candidates.
    // Those also get 0, which is why the first emblem is expected above.
    EXPECT_EQ(random.Ranges.size(), 23u + 2);  // only the crafting item and the emblem were picked from candidates
}

TEST_F(LootTest, InitGivesMissingListsADrawThatFindsNothing) {
    LootConfiguration table = Table();
    table.ZombieBadgeWeights.reset();
    // Emblems that are too few are filled up with zeros to ten places and keep their 5. The
    // crafting list, also too short, loses its 103 instead.
    table.HeroEmblemsWeights = {0, 5};
    table.MapSeasonCoinsWeights.reset();
    table.Init();
    // The first place finds nothing, so the whole weight goes there. The sum stays above 0 and the
    // draw can still be made.
    EXPECT_EQ(table.ZombieBadgeWeights, (std::vector{1, 0, 0, 0, 0, 0}));
    EXPECT_EQ(table.HeroEmblemsWeights, (std::vector{0, 5, 0, 0, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(table.MapSeasonCoinsWeights, (std::vector{1, 0, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(table.CraftingRarityWeights, std::vector<int32_t>(6));  // of another length: dropped
}

// Only the shop's own tables are checked at installation; the others would fail after the reward was earned.
TEST_F(LootTest, ShippedRewardsOfOtherFeaturesCanBeDrawn) {
    Begin();
    const LogicConfiguration& config = *State->Config;
    // Each table starts from the same seed, so its rolls do not depend on the tables before it. A
    // failed ASSERT leaves only this lambda, and the remaining tables are still checked.
    const auto check = [&](const char* feature, const LootConfiguration& table) {
        SCOPED_TRACE(feature);
        EXPECT_NO_THROW(table.Validate());
        DeterministicRandom random = DeterministicRandom::WithSeed(3);
        for (int32_t roll = 0; roll < 30; roll++) ASSERT_NO_THROW(Shop().ApplyLoot(table, random));
    };
    check("advert", *config.Base->VideoAdsLoot);
    check("valor chest", config.ChallengeSeasons->ValorChestLoot);
    check("mega valor chest", config.ChallengeSeasons->MegaValorChestLoot);
    for (const auto& table : config.Alliance->TitanLootTiers) check("titan", table);
    for (const auto& table : config.Alliance->WarLootTiers) check("war", table);
    for (const auto& table : config.Alliance->WarChestLootTiers) check("war chest", table);
    for (const auto& table : config.Missions->WantedMissionLootTiers) check("wanted", *table);
    for (const auto& mission : config.Missions->QuestMissions.Values()) check("quest mission", *mission->Loot);
    for (const auto& table : config.Raids->WantedMissionLootTiers) check("wanted raiders", table);
    for (const auto& tier : config.Raids->RaidTiers.Values()) check("raid season", tier.SeasonLootTier);
    for (const auto& reward : config.PvpEvents->Rewards) check("tournament", reward.Loot);
}

// Full stores would swallow them. A share of the store, as chests draw it, is no gift of so much.
TEST_F(LootTest, GiftsHoldFoodAndIronInCrates) {
    Begin();
    // The lambda calls itself for nested nodes, which needs a std::function with a name to
    // capture.
    const std::function<void(const JsonNode&)> check = [&](const JsonNode& node) {
        const std::string_view type = node.GetField("type").Str();
        const bool isLoose = (type == "Food" || type == "Iron") && node.FindField("amount");
        EXPECT_FALSE(isLoose) << ToJsonText(node);
        for (const JsonNode& item : node.Items()) check(item);
        for (const auto& field : node.Fields()) check(field.Value);
    };
    // Searching the written form reaches the gifts of every feature without a list of them to
    // maintain.
    check(JsonHandler::Write(*State->Config));
}

TEST_F(LootTest, PickFromTakesEachEntryOnce) {
    const Entities items = {Item("a"), Item("b"), Item("c")};
    ScriptedRandom random{5, 1};
    // Asking for as many as there are returns the list as it is, without a draw, so the script
    // still holds 5 and 1.
    EXPECT_EQ(ShopLogic::PickFrom(items, 3, random), items);
    // Of 111, a has 0, b has 1 to 10 and c the rest, so 5 takes b. Without b the sum is 101, and 1
    // falls just behind a, on c.
    EXPECT_EQ(ShopLogic::PickFrom(items, {1, 10, 100}, 2, random), (Entities{Item("b"), Item("c")}));
    // The script has run out and gives 0: the first of three, then the first of the two that are
    // left.
    EXPECT_EQ(ShopLogic::PickFrom(items, 2, random), (Entities{Item("a"), Item("b")}));
    EXPECT_THAT(random.Ranges, testing::ElementsAre(111, 101, 3, 2));
}

}  // namespace
}  // namespace morvik
