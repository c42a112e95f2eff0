/*
 * Checks the numbers of blows, the way of weapon shots and the choice of targets. Fire sends a
 * volley for tiles of one colour, and the tests read the shots from the log, the health and mana
 * left, and the random draws. A plain shot of the default red hero takes 50 from a "dummy" with
 * 1000 health, and many expected values follow from this 50.
 */
#include <gmock/gmock.h>

#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// "x5: enemy0 25 mana 2, enemy1 25 mana 2"
std::vector<std::string> ShotsOf(const TestBattle& battle) {
    std::vector<std::string> shots;
    for (const WeaponAttackInfo& shot : battle.Log.Shots) {
        std::string text = "x" + TextForm(shot.ProjectilePosition.X) + ":";
        // A text that still ends in the colon has no target yet, so a shot without targets stays
        // "x3:".
        for (const auto& target : shot.Targets) text += (text.back() == ':' ? " " : ", ") + Describe(target);
        shots.push_back(text);
    }
    return shots;
}

TEST(Damage, EveryTermIsAShareOfTheBase) {
    TestBattle battle({.Config = R"({"damageAttackMultiplierPerMil": 400, "damageDefenseMultiplierPerMil": 200,
        "secondDamageAttackMultiplier": 20, "damageDivisorForWeaponsPerMil": 3000,
        "finalVariableDamageMultiplierPerMil": 100, "minimumDamage": 3})"});
    const struct {
        int32_t Attack, Defense;
        DamageTerms Terms;
        // The range is the damage plus or minus 100 per mil, cut to a whole number but at least 1.
        // A critical hit with a combo bonus adds shares instead of multiplying them: 110 * (1 + 1
        // + 0.1) = 231, so 208 to 254. Strong and weak together give 110 * (1 + 1 - 0.5) = 165. A
        // weak weapon hit is 55 / 3 = 18. Without defence only 120 is left, doubled by the weak
        // point.
        const char* Draw;
    } blows[] = {
        {300, 200, {}, "range(99, 121)"},  // 120 - 40 + 30
        {300, 200, {.IsCritical = true, .ComboDamageBonusPerMil = 100}, "range(208, 254)"},
        {300, 200, {.IsStrongElementAttack = true, .IsWeakElementAttack = true}, "range(149, 181)"},
        {300, 200, {.IsWeakElementAttack = true, .IsWeaponAttack = true}, "range(17, 19)"},
        {300, 0, {.IsWeakPointHit = true}, "range(216, 264)"},
        {10, 900, {}, "range(0, 2)"},
    };
    for (const auto& blow : blows) {
        battle.Clear();
        // The last blow draws at most 2, so the minimum of 3 is applied after the draw.
        EXPECT_GE(battle.GetDamage(blow.Attack, blow.Defense, blow.Terms), 3);
        EXPECT_THAT(battle.Draws, ElementsAre(blow.Draw));
    }
}

TEST(WeaponFire, ShotsRunFromTheRightAndTheFrontRankSharesAColumn) {
    TestBattle battle({.Waves = {{{"dummy", 0}, {"dummy", 1000}, {"dummy", 1000, 2000}}}});
    battle.Fire(ElementType::Red, {{0, 2}, {1, 2}, {2, 2}, {3, 2}, {0, 3}});

    // The tile with the higher Y fires first, then the row from right to left. Column 1 lies
    // before two enemies, so each takes 25. The enemy behind them is never reached.
    EXPECT_THAT(ShotsOf(battle), ElementsAre("x0: enemy0 50 mana 2", "x3:", "x2: enemy1 50 mana 2",
                                             "x1: enemy0 25 mana 2, enemy1 25 mana 2", "x0: enemy0 50 mana 2"));
    EXPECT_THAT(battle.EnemyHealths(), ElementsAre(875, 925, 1000));
    // In the order of the shots: a hit 10, an empty shot 4, a hit 10, two halves of 5, a hit 10.
    EXPECT_EQ(battle.Hero(0).CurrentMana, 10 + 4 + 10 + 5 + 5 + 10);
    EXPECT_EQ(battle.Hero(1).CurrentMana, 0);
    // A record shows its moment, not the end of the round.
    EXPECT_EQ(battle.Log.Shots[0].Targets[0].TargetHealthAfterAttack, 950);
}

TEST(WeaponFire, HeroesOfAColourAddUpEvenWhenFallenAndEachTileDrawsItsGunner) {
    TestBattle battle({.Heroes = {"purple", "purple"}, .Waves = {{{"dummy", 500}}}});
    battle.Hero(0).CurrentHealth = 0;
    battle.Refills = "RGB";
    battle.Fire(ElementType::Purple, {{2, 0}, {3, 0}});
    battle.Fire(ElementType::Red, {{0, 0}});

    // Purple is strong against yellow; nobody is red, and the default weapon has no attack.
    EXPECT_THAT(ShotsOf(battle), ElementsAre("x3:", "x2: enemy0 225 mana 2", "x0: enemy0 1 mana 2"));
    // Both gunners are drawn before the first shot is worked out, and the fallen hero still counts
    // among the two. The red tile has nobody to choose from, so it draws no gunner.
    EXPECT_THAT(battle.Draws, ElementsAre("int(2)", "int(2)", "bool(0)", "range(224, 226)", "range(0, 2)"));
    EXPECT_TRUE(battle.Log.Shots[2].Targets[0].IsHeroMissing);
}

TEST(WeaponFire, ADodgedShotStillChargesAndMoonAndFogEachRoundDown) {
    TestBattle battle({.Config = R"({"enemies": [{"id": "dummy", "dodgePerMil": 1000}], "levelProperties": [
        {"id": "fog", "propertyType": "Fog", "manaRegenerationMultiplierPerMil": 900},
        {"id": "moon", "propertyType": "Moon", "manaRegenerationMultiplierPerMil": 1500}]})"});
    battle.Fire(ElementType::Red, {{0, 0}});
    EXPECT_THAT(ShotsOf(battle), ElementsAre("x0: enemy0 Dodged"));
    // The moon makes 5 * 1.5 = 7.5, cut to 7, and then the fog 7 * 0.9 = 6.3, cut to 6.
    EXPECT_EQ(battle.Hero(0).CurrentMana, 6);  // 5, 7, 6
}

TEST(WeaponFire, ThreeHitsOnATitansWeakPointAreCriticalAndStunHim) {
    TestBattle battle({.Config = R"({"enemies": [{"id": "dummy", "type": "Titan"}]})"});
    battle.Enemy(0).UpdateWeakPoint(battle.Random);
    // The weak point is placed at random, so the column has to be read before firing.
    const int32_t column = battle.Enemy(0).WeakPointPosition();
    battle.Fire(ElementType::Red, {{column, 0}, {column, 1}, {column, 2}});

    // Each critical hit takes 100 instead of 50, and only the third one stuns.
    EXPECT_THAT(battle.EnemyHealths(), ElementsAre(700));
    EXPECT_TRUE(battle.Log.Shots[0].Targets[0].IsCritical);
    EXPECT_FALSE(battle.Log.Shots[1].Targets[0].StunTarget);
    EXPECT_TRUE(battle.Log.Shots[2].Targets[0].StunTarget);
}

constexpr const char* Reactions = R"({"statusEffects": [
    {"id": "ghostly", "statusEffect": "Ethereal", "buff": "MajorBuff"},
    {"id": "linked", "statusEffect": "SoulConnection", "buff": "MinorBuff"},
    {"id": "riposte", "statusEffect": "DamageDeflection", "buff": "MinorBuff", "damageDeflectionPerMil": 500},
    {"id": "leech", "statusEffect": "Lifesteal", "buff": "MinorBuff", "lifestealMultiplierPerMil": 400},
    {"id": "soft", "statusEffect": "DamageReceivedModifier", "buff": "MinorDebuff", "damageMultiplierPerMil": 2000},
    {"id": "voodoo", "statusEffect": "SoulConnectionReflector", "buff": "MinorBuff"},
    {"id": "doll", "statusEffect": "SoulConnectionReflectorReceiver", "buff": "MinorDebuff"}],
    "enemies": [{"id": "shielded", "element": "Red", "characterProperty": "ElementShield"}]})";

TEST(Damage, AShotPassesAnEtherealEnemy) {
    TestBattle battle({.Config = Reactions, .Waves = {{{"dummy", 0}, {"dummy", 0, 1000}}}});
    battle.Give(battle.Enemy(0), "ghostly");
    battle.Fire(ElementType::Red, {{0, 0}});
    // The second enemy stands right behind the first and takes the full 50.
    EXPECT_THAT(battle.EnemyHealths(), ElementsAre(1000, 950));
}

TEST(Damage, LinkedSoulsShareABlowBeforeTheTargetsOwnModifiers) {
    TestBattle battle({.Config = Reactions, .Waves = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}}});
    battle.Give(battle.Enemy(0), "linked");
    battle.Give(battle.Enemy(2), "linked");
    battle.Give(battle.Enemy(0), "soft");
    battle.Fire(ElementType::Red, {{0, 0}});
    // The blow of 50 is split into 25 and 25, and only then does "soft" double the share of
    // enemy0. Doubling first would take 50 from enemy2 as well.
    EXPECT_THAT(battle.EnemyHealths(), ElementsAre(950, 1000, 975));
}

TEST(Damage, ACounterAttackReturnsAShareOfWhatTheDefenderHadLeftAfterTheLifesteal) {
    TestBattle battle({.Config = Reactions, .Heroes = {"red", "red"}, .Waves = {{{"dummy", 0}, {"dummy", 4000}}}});
    battle.Give(battle.Enemy(0), "riposte");
    battle.Give(battle.Hero(1), "leech");
    battle.Hero(1).CurrentHealth = 500;
    battle.Fire(ElementType::Red, {{0, 0}});
    const WeaponAttackTargetInfo hit = battle.Log.Shots[0].Targets[0];
    EXPECT_EQ(Describe(hit), "enemy0 150 mana 2 Countered");
    // Each of the two heroes dealt 75. The leech heals 400 per mil of his part, 30. The counter is
    // 500 per mil of 150, so 75, split into 37 each.
    EXPECT_THAT(Describe(hit.SideEffects), ElementsAre("hero1 Heal 30", "hero0 Damage 37", "hero1 Damage 37"));

    battle.Enemy(0).CurrentHealth = 40;
    battle.Fire(ElementType::Red, {{0, 0}});
    // The enemy had only 40 left, so the counter is 20, or 10 for each hero, however hard the blow
    // was.
    EXPECT_EQ(battle.Hero(0).CurrentHealth, 1000 - 37 - 10);
}

TEST(Damage, AnElementShieldThrowsItsOwnColourBack) {
    TestBattle battle({.Config = Reactions, .Waves = {{{"shielded", 0}}}});
    battle.Fire(ElementType::Red, {{0, 0}});
    battle.Fire(ElementType::Yellow, {{0, 0}});
    EXPECT_THAT(ShotsOf(battle), ElementsAre("x0: enemy0 mana 2 Reflected", "x0: enemy0 50 mana 2"));
    // Only the red shot came back, and it costs hero0 25.
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(975, 1000, 1000, 1000, 1000));
}

TEST(Damage, ASoulReflectorTakesTheBlowAndItsReceiversShareAnother) {
    TestBattle battle({.Config = Reactions});
    battle.Give(battle.Enemy(0), "voodoo");
    battle.Give(battle.Hero(2), "doll");
    battle.Give(battle.Hero(4), "doll");
    battle.Fire(ElementType::Red, {{0, 0}});
    // The enemy takes its 50 as a side effect, and a second 50 is split between the two receivers.
    EXPECT_THAT(Describe(battle.Log.Shots[0].Targets[0].SideEffects),
                ElementsAre("enemy0 Damage 50", "hero4 Damage 25", "hero2 Damage 25"));
}

TEST(Targeting, EachPatternReachesItsOwn) {
    TestBattle battle({.Waves = {{{"dummy", 0}, {"", 2000}, {"dummy", 2000}, {"dummy", 5000}}}});
    battle.Hero(3).CurrentHealth = 0;
    const auto reached = [&](TargetType type, SideAffectedType side, int32_t index) {
        const CharacterList targets =
            battle.GetTargets(type, side == SideAffectedType::Enemies, index, side, SpecialEffectType::None, nullptr);
        return ListUtils::Print(targets, [](const CharacterInstance* target) { return NameOf(*target); });
    };
    using enum SideAffectedType;
    EXPECT_EQ(reached(TargetType::All, Heroes, 0), "[hero0,hero1,hero2,hero4]");
    EXPECT_EQ(reached(TargetType::All, Heroes, -1), "[]");
    // hero3 is a neighbour too but has fallen, so he is left out.
    EXPECT_EQ(reached(TargetType::NearToTarget, Heroes, 2), "[hero1,hero2]");
    EXPECT_EQ(reached(TargetType::Touching, Heroes, 0), "[hero1,hero2]");
    EXPECT_EQ(reached(TargetType::Yellow, Both, 0), "[enemy0,enemy2,enemy3]");
    EXPECT_EQ(reached(TargetType::Single, Enemies, 2), "[enemy2]");  // by its slot, not by its place in the list
    EXPECT_EQ(reached(TargetType::Single, Enemies, 1), "[]");
    EXPECT_THAT(battle.Draws, IsEmpty());
}

TEST(Targeting, OnlyAnOpenChanceOfAMissIsDrawn) {
    TestBattle battle;
    // The chance of a miss is 1000 less the first number plus the second: here 0, then 1000, then
    // 300. The first two are settled without a draw.
    EXPECT_FALSE(battle.IsAttackMissed(1200, 200));
    EXPECT_TRUE(battle.IsAttackMissed(200, 200));
    battle.IsAttackMissed(900, 200);
    EXPECT_THAT(battle.Draws, ElementsAre("bool(300)"));
}

}  // namespace
}  // namespace morvik
