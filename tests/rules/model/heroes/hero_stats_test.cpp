/*
 * Checks how a hero's values come about from base values, level steps, talents and costume
 * bonuses, with round figures written into the rules so that results can be worked out by hand.
 * The fixture sets the base values of Soldier and keeps a fresh Definition; tests change either
 * one and ask GetStats again. Other tests take the level preview, the shape of the talent tree and
 * an enemy made from a hero.
 */
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "tests/rules/model/roster_test.h"

namespace morvik {
namespace {

class HeroStatsTest : public RosterTest {
protected:
    HeroStatsTest() {
        Soldier.BaseAttack = 200;
        Soldier.BaseDefense = 100;
        Soldier.BaseHealth = 1000;
        // Ten per mil: each step adds 1% of the base value.
        Soldier.StatsMultiplierPerLevelPerMil = 10;
    }
    HeroConfiguration& Soldier = HeroConfig("retired_soldier");
    HeroDefinition Definition = HeroDefinition::BasicHeroWithId("retired_soldier");
};

TEST_F(HeroStatsTest, GrowWithLevelsAndAscension) {
    HeroLevels(1, 1).MaxLevel = 10;
    HeroLevels(1, 1).LevelsIncreasedOnAscension = 3;
    HeroLevels(1, 2).MaxLevel = 20;
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true),
              (CharacterStats{
                  .Attack = 200, .Defense = 100, .Health = 1000, .Mana = Soldier.MaxMana, .AccuracyPerMil = 1000}));

    // 9 + 3 + 19 steps of 1%. The health times 1310 needs more than 32 bits.
    Soldier.BaseHealth = 2'000'000;
    const CharacterStats highest = Soldier.GetStatsAtMaxAscension(Config, State.Time, false);
    EXPECT_EQ(highest.Attack, 262);
    EXPECT_EQ(highest.Health, 2'620'000);

    HeroLevels(1, 2).LevelsIncreasedOnAscension = 0;
    Definition.AscensionLevel = 4;  // as a level of the map may give it to an enemy: 9 + 3 + 19 + 19 steps
    // Fifty steps on 200 give 300. The 19 steps of the second ascension count again for the third.
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true).Attack, 300);
}

TEST_F(HeroStatsTest, AMultiplierCountsOnlyThePointsBeforeIt) {
    HeroClassConfiguration& classes = *Config.HeroClass;
    classes.TalentBonusProperties = JsonHandler::Read<decltype(classes.TalentBonusProperties)>(ParseJson(R"([
        {"nodeClass": "Stat", "id": "flat", "bonusType": "HealthIncrement", "bonusPoints": 100},
        {"nodeClass": "Modifier", "id": "share", "bonusType": "HealthMultiplier", "bonusPointsPerMil": 100}])"),
                                                                                               "id");
    classes.TalentTree[0].NodeType = "a";
    classes.TalentTree[1].NodeType = "b";
    classes.ClassTalents.Item(Soldier.ClassType)->NodeTypeToTalentBonusId = {{"a", "flat"}, {"b", "share"}};

    // Talents count in the order they were learned. Here the share comes first: 1000 + 10% = 1100,
    // then + 100 = 1200. The other way round it is 1100 + 10% = 1210.
    Definition.UnlockedTalentNodeIds = TalentNodeIds{1, 0};
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true).Health, 1200);
    // Saving must keep that order, or a loaded hero would have other values.
    const auto loaded = JsonHandler::Read<HeroDefinition>(JsonHandler::Write(Definition));
    EXPECT_EQ(Soldier.GetStats(Config, loaded, true).Health, 1200);
    Definition.UnlockedTalentNodeIds = TalentNodeIds{0, 1};
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true).Health, 1210);
    // The last argument limits how many talents count: only the flat 100 here.
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true, 1).Health, 1100);
    EXPECT_EQ(Soldier.GetStats(Config, Definition, false).Health, 1000);
    classes.Enabled = false;
    EXPECT_EQ(Soldier.GetStats(Config, Definition, true).Health, 1000);
}

TEST_F(HeroStatsTest, TheLastCostumeBonusLevelAddsTheHerosOwnBonus) {
    CostumeConfiguration& costumes = *Config.Costumes;
    // The third figure is health. Levels 1 to 4 give 5% and the fifth gives 8%.
    costumes.CostumeBonusesPerRarity.Item("default")->CostumeBonuses[0].BonusLevels.assign(4, {0, 0, 50, 0});
    costumes.CostumeBonusesPerRarity.Item("default")->CostumeBonuses[0].BonusLevels.push_back({0, 0, 80, 0});
    costumes.MaxLevelCostumeBonuses.Item("veteran")->CostumeBonuses[0].BonusLevels = {{0, 0, 7, 0}};
    const auto healthAt = [&](int32_t bonusLevel) {
        Definition.PermanentCostumeBonusLevel = bonusLevel;
        return Soldier.GetStats(Config, Definition, true).Health;
    };
    EXPECT_EQ(healthAt(5), 1080);
    Soldier.MaxLevelCostumeBonusesId = "veteran";
    EXPECT_EQ(healthAt(4), 1050);
    // At the fifth level the hero's own 7 per mil joins the 80: 1000 + 87.
    EXPECT_EQ(healthAt(5), 1087);
    Config.Events->RecurringCostumeEventsEnabled = false;
    EXPECT_EQ(healthAt(5), 1000);
}

TEST(HeroLevels, ThePreviewCountsWholeLevelsUpToTheHighest) {
    CharacterLevelUpParameters levels;
    levels.MaxLevel = 4;
    levels.BaseXpToLevelUp = 100;
    // The increment is in thousandths of a point and is added per level: 100, 110.5 cut to 110,
    // then 121.
    levels.XpIncrementPerLevel = 10'500;  // 100, 110, 121
    // Points already gathered count too: 40 + 170 pays for 100 + 110 exactly, and one point less
    // gives a single level. Whatever goes beyond level 4 is not counted.
    const struct {
        int32_t Level, Gathered, Added, Expected;
    } cases[] = {{1, 0, 99, 0},  {1, 0, 100, 1},  {1, 40, 169, 1}, {1, 40, 170, 2},
                 {3, 0, 120, 0}, {2, 0, 9999, 2}, {4, 0, 9999, 0}};
    for (const auto& c : cases) EXPECT_EQ(levels.LevelsIncreased(c.Level, c.Gathered, c.Added), c.Expected) << c.Added;
}

TEST(TalentTree, ForksExcludeEachOtherAndCirclesAreRefused) {
    const auto treeOf = [](const std::vector<std::vector<int32_t>>& parents) {
        HeroClassConfiguration classes;
        // A node's id is its place in the list, and each entry names the nodes that lead to it.
        for (const auto& ids : parents)
            classes.TalentTree.push_back({int32_t(classes.TalentTree.size()), "", 1, ids, {}});
        classes.Init();
        return classes;
    };
    const HeroClassConfiguration classes = treeOf({{}, {0}, {0}, {1}, {2}, {3, 4}, {5}, {5}, {6, 7}});
    std::vector<int32_t> siblings;
    for (const auto& node : classes.TalentTree) siblings.push_back(node.SiblingNode);
    // Nodes 3 and 4 pair off although their parents differ, as they carry on the two arms of the
    // first fork. A node without a rival has -1.
    EXPECT_EQ(siblings, (std::vector{-1, 2, 1, 4, 3, -1, 7, 6, -1}));
    // The root has depth 0, so the way 0, 1, 3, 5, 6, 8 ends at 5.
    EXPECT_EQ(classes.GetTalentDepth(8), 5);
    // Nodes 1 and 2 lead to each other.
    EXPECT_THROW(treeOf({{}, {0, 2}, {1}}), GameLogicException);
}

TEST_F(HeroStatsTest, AMirroredHeroKeepsItsRarityAndLosesItsArmour) {
    HeroConfiguration& officer = HeroConfig("riot_officer");
    officer.ArmorPerMil = 100;
    officer.BaseAttack = 120;
    const auto enemy = EnemyConfiguration::FromHero(officer, *Config.Battle);
    enemy->Init(*Config.Battle);
    EXPECT_EQ(enemy->GetRarity(), 4);
    EXPECT_EQ(enemy->ArmorPerMil, 0);
    // The enemy shares the hero's special itself, not a copy of it.
    EXPECT_EQ(enemy->GetSpecialConfiguration(7), Config.Battle->CharacterSpecials.Item(officer.SpecialId).get());
    // Level 11 is ten steps of 85 per mil: 120 * 1.85 = 222.
    EXPECT_EQ(enemy->GetStatValueAtLevel(CharacterStat::Attack, 11, 85), 222);
}

}  // namespace
}  // namespace morvik
