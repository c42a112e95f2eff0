/*
 * Exercises how a character's attack, defence, chances, health, armour, mana and turn counter come
 * out once status effects, minions, blessings or a weapon act on them. A test typically builds a
 * TestBattle from a small piece of JSON, puts effects on heroes or enemies with Give, calls the
 * character's own methods and compares the results with exact numbers. The JSON names only what
 * the test needs; the rest, such as the dummy enemy or the base attack of 100, comes from
 * TestBattle. Many expectations depend on rounding and on the order in which effects were given,
 * so reordering the set-up can change a result.
 */
#include <gmock/gmock.h>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_instance.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Multipliers are per mil of the unchanged stat, so 1300 adds 300 and 900 takes 100 away, while
// the two increments are plain points. "low" and "high" give the same 500 and differ only in their
// cap, which lets the order of giving show in the result.
constexpr const char* Modifiers = R"({"statusEffects": [
    {"id": "rage", "statusEffect": "AttackModifier", "buff": "MinorBuff", "canStack": true, "attackMultiplierPerMil": 1300},
    {"id": "weak", "statusEffect": "AttackModifier", "buff": "MinorDebuff", "canStack": true, "attackMultiplierPerMil": 900},
    {"id": "edge", "statusEffect": "FixedAttackModifier", "buff": "MinorBuff", "baseAttackIncrement": 7},
    {"id": "low", "statusEffect": "NormalAttackModifier", "buff": "MinorBuff", "canStack": true,
     "attackMultiplierPerMil": 1500, "maxAttackMultiplierPerMil": 1800},
    {"id": "high", "statusEffect": "NormalAttackModifier", "buff": "MinorBuff", "canStack": true,
     "attackMultiplierPerMil": 1500, "maxAttackMultiplierPerMil": 1900},
    {"id": "at_blue", "statusEffect": "BlueAttackModifier", "buff": "MinorBuff", "attackMultiplierPerMil": 1200},
    {"id": "at_green", "statusEffect": "GreenAttackModifier", "buff": "MinorBuff", "attackMultiplierPerMil": 3000},
    {"id": "wall", "statusEffect": "DefenseModifier", "buff": "MinorBuff", "canStack": true, "defenseMultiplierPerMil": 1500},
    {"id": "crack", "statusEffect": "DefenseModifier", "buff": "MinorDebuff", "canStack": true, "defenseMultiplierPerMil": 600},
    {"id": "plate", "statusEffect": "FixedDefenseModifier", "buff": "MinorBuff", "baseDefenseIncrement": 50},
    {"id": "ward", "statusEffect": "SpecialSkillDefenseModifier", "buff": "MinorBuff", "defenseMultiplierPerMil": 1400},
    {"id": "soft_spot", "statusEffect": "WeakElementDefenseModifier", "buff": "MinorDebuff", "defenseModifierPerMil": 800}
]})";

TEST(CharacterStats, MultipliersAreSummedAndPointsComeLast) {
    struct Case {
        std::vector<std::string> Effects;
        int32_t Normal, SpecialOf80Percent, DefenseAgainstBlue, DefenseAgainstSpecial, BypassedDefense;
    };
    // With a base of 100, rage, weak and edge give 1000 + 300 - 100 = 1200 per mil, so 120, and 7
    // points make it 127. A cap limits the sum reached when its effect is added: after low, high
    // stops 2000 at 1900, and in the other order low stops it at 1800. Only at_blue meets the blue
    // enemy, so the special reaches 800 + 200. Wall and crack leave 110, which plate lifts to 160;
    // bypassing buffs drops wall and plate but keeps crack, hence 60.
    for (const Case& c : std::vector<Case>{
             {{}, 100, 80, 100, 100, 100},
             {{"rage", "weak", "edge"}, 127, 109, 100, 100, 100},  // the special scales only the weakening: 300 + 720
             {{"low", "high"}, 190, 80, 100, 100, 100},
             {{"high", "low"}, 180, 80, 100, 100, 100},
             {{"at_blue", "at_green"}, 120, 100, 100, 100, 100},
             {{"wall", "crack", "plate"}, 100, 80, 160, 160, 60},
             {{"ward", "soft_spot"}, 100, 80, 170, 140, 100},
         }) {
        SCOPED_TRACE(testing::PrintToString(c.Effects));
        TestBattle battle({.Config = Modifiers});
        HeroInstance& red = battle.Hero(0);
        for (const std::string& id : c.Effects) battle.Give(red, id);
        const AttackQuery atBlue = {.EnemyElement = ElementType::Blue};
        EXPECT_EQ(red.CurrentAttackPowerForNormalAttacks(atBlue), c.Normal);
        EXPECT_EQ(red.CurrentAttackPowerForSpecial(800, atBlue), c.SpecialOf80Percent);
        EXPECT_EQ(red.CurrentDefense({.AttackElement = ElementType::Blue}), c.DefenseAgainstBlue);
        EXPECT_EQ(red.CurrentDefense({.SpecialAttack = true}), c.DefenseAgainstSpecial);
        EXPECT_EQ(red.CurrentDefense({.BypassDefensiveBuffs = true}), c.BypassedDefense);
    }
}

TEST(CharacterStats, ChancesMoveByWhatTheEffectsSay) {
    TestBattle battle({.Config = R"({"statusEffects": [
        {"id": "dazzle", "statusEffect": "AccuracyModifier", "buff": "MinorDebuff", "accuracyIncrementPerMil": -300},
        {"id": "haze", "statusEffect": "StackingAccuracyModifier", "buff": "StackDebuff", "maxStackCount": 3,
         "extraStackCount": 1, "accuracyIncrementPerMil": -50},
        {"id": "nimble", "statusEffect": "DodgeModifier", "buff": "MinorBuff", "dodgeModifierPerMil": 200},
        {"id": "hide", "statusEffect": "Stealth", "buff": "MinorBuff", "dodgeIncrementPerMil": 30},
        {"id": "focus", "statusEffect": "CriticalChanceModifier", "buff": "MinorBuff", "critIncrementPerMil": 150}]})"});
    // Green gets no effects and serves as the baseline, so the base chances themselves are not
    // written into the test.
    const HeroInstance &red = battle.Hero(0), &green = battle.Hero(1);
    for (const char* id : {"dazzle", "haze", "nimble", "hide", "focus"}) battle.Give(battle.Hero(0), id);
    // Haze counts twice, once for itself and once for its extra stack: 300 + 2 * 50 = 400.
    EXPECT_EQ(red.CurrentAccuracyPerMil(), green.CurrentAccuracyPerMil() - 400);
    EXPECT_EQ(red.CurrentDodgePerMil(), green.CurrentDodgePerMil() + 230);
    EXPECT_EQ(red.CurrentCriticalChancePerMil(), green.CurrentCriticalChancePerMil() + 150);
}

TEST(CharacterStats, TheNerfCurveAlsoCatchesLostPoints) {
    TestBattle battle({.Config = R"({"minStatNerfMultiplierPerMil": 500, "statNerfSlopePerMil": 500,
        "heroes": [{"id": "red", "baseDefense": 1000}, {"id": "green", "baseDefense": 400}],
        "statusEffects": [{"id": "rust", "statusEffect": "FixedDefenseModifier", "buff": "MinorDebuff",
                           "baseDefenseIncrement": -300}]})"});
    // The curve squares the share that is left: 500 + 500 * 0.6 * 0.6 = 680.
    EXPECT_EQ(CharacterInstance::AdjustedNerfMultiplierPerMil(600, battle.BattleConfig()), 680);
    // A negative multiplier counts as nothing left and gets the floor of 500; squaring it would
    // give 580.
    EXPECT_EQ(CharacterInstance::AdjustedNerfMultiplierPerMil(-400, battle.BattleConfig()), 500);
    battle.Give(battle.Hero(0), "rust");
    battle.Give(battle.Hero(1), "rust");
    EXPECT_EQ(battle.Hero(0).CurrentDefense({}), 700);
    // 400 * 0.531 is 212.4, and the fraction is dropped.
    EXPECT_EQ(battle.Hero(1).CurrentDefense({}), 212);  // a quarter is left, which the curve lifts to 531 per mil
    EXPECT_EQ(battle.Hero(1).CurrentDefense({.IgnoreNerfAdjustments = true}), 100);
}

TEST(Character, BlessingsRaiseHealthButNotTheStartingArmourAndActEveryFewTurns) {
    TestBattle battle(
        {.Config = R"({"heroes": [{"id": "red", "armorPerMil": 300}], "weapons": [{"id": "ice", "element": "Blue"}],
        "blessings": [{"id": "life", "blessing": "HpBonus", "hpPerMil": 1100},
                      {"id": "spring", "blessing": "HealOverTime", "turns": 2, "healPoints": 10}]})"});
    const BattleConfiguration& config = battle.BattleConfig();
    // The options carry only the address of this map, so it is a named local declared ahead of the
    // heroes. The numbers say how many times each blessing counts.
    const BlessingAmounts blessings = {{config.Blessings.Item("life").get(), 2},
                                       {config.Blessings.Item("spring").get(), 3}};
    const auto make = [&](const char* weapon) {
        return HeroInstance(
            config.Heroes.Item("red"), std::make_shared<HeroDefinition>(HeroDefinition::BasicHeroWithId("red")),
            {.Config = battle.Config(),
             .Battle = battle,
             .Weapon = std::make_shared<WeaponInstance>(*config.Weapons.Item(weapon), WeaponDefinition{weapon, 1, 1},
                                                        *battle.Config().WeaponLevelUp),
             .BaseAttackMultiplier = 500,
             .BlessingsToAmounts = &blessings});
    };
    HeroInstance hero = make("default");
    // Two blessings of 1100 add up to 1200 per mil instead of multiplying to 1210, and the hero
    // starts at full health.
    EXPECT_EQ(hero.ToString(),
              "Hero id:red, level:1, index:0, health:1200, max health:1200, mana:0, max mana:100, status effects:[]");
    // Armour starts at 300 per mil of the original 1000, not at 360 from the blessed 1200, though
    // its maximum does follow the blessed health. The attack is 100, halved by the base
    // multiplier.
    EXPECT_THAT((std::array{hero.OriginalMaxHealth, hero.CurrentArmor, hero.MaxArmor, hero.Attack}),
                ElementsAre(1000, 300, 1200, 50));

    hero.CurrentHealth = 100;
    // Spring acts on every second call, so five calls act twice, and its amount of 3 makes each
    // heal 30: 100 + 2 * 30 = 160.
    for (int turn = 0; turn < 5; turn++) hero.ApplyBlessingActions(SpecialActions());
    EXPECT_EQ(hero.CurrentHealth, 160);
    // Only the weapon differs from the hero built above, so it is the blue weapon that the
    // constructor refuses.
    EXPECT_THROW(make("ice"), GameLogicException);
}

TEST(Hits, ArmourTakesTheBlowFirst) {
    struct Case {
        int32_t Armor, Damage;
        HitOptions Options;
        int32_t HealthLost, ArmorLost;
    };
    // Extra armour damage wears armour faster than it shields. At 1.5 times, 10 damage costs 15
    // armour, and 30 armour absorbs only 30 / 1.5 = 20 of 100, which leaves 80 for the health.
    // With an increment of -1000 armour absorbs nothing, yet it still loses one point.
    for (const Case& c : std::vector<Case>{
             {50, 100, {}, 50, 50},
             {100, 10, {.ArmorDamageIncrementPerMil = 500}, 0, 15},
             {30, 100, {.ArmorDamageIncrementPerMil = 500}, 80, 30},
             {100, 40, {.ArmorPiercingPerMil = 250}, 10, 40},
             {100, 40, {.ShouldIgnoreArmor = true}, 40, 0},
             {100, 40, {.ArmorDamageIncrementPerMil = -1000}, 40, 1},
         }) {
        TestBattle battle;
        HeroInstance& hero = battle.Hero(0);
        hero.CurrentArmor = c.Armor;
        const HitResult hit = hero.Hit(battle, c.Damage, SpecialActions(), c.Options);
        EXPECT_EQ(std::pair(hit.HealthDamage, hit.ArmorDamage), std::pair(c.HealthLost, c.ArmorLost));
        EXPECT_EQ(std::pair(hero.CurrentHealth, hero.CurrentArmor),
                  std::pair(1000 - c.HealthLost, c.Armor - c.ArmorLost));
        // No row costs more than 80 health, so 500 would overshoot if healing did not stop at the
        // maximum.
        hero.Heal(500, battle);
        EXPECT_EQ(hero.CurrentHealth, 1000);
    }
}

// A minion's health is a share of its owner's: of 1000, the pup gets 30 and the leech 60. "Heroes"
// is read from the owner's side, so an enemy's dying pup leaves its armour to that enemy. The pack
// effect lasts as long as a pup lives.
constexpr const char* Creatures = R"({
    "enemies": [{"id": "titan", "type": "Titan", "baseAttack": 100, "turnsToAttackPerMil": 1000}],
    "minionEffects": [{"id": "farewell", "effectType": "Armor", "effectTrigger": "Death", "sideAffected": "Heroes", "armorPoints": 5}],
    "minions": [{"id": "pup", "minionType": "Ally", "healthPercentPerMil": 30, "effects": [{"id": "farewell"}]},
                {"id": "leech", "minionType": "Fiends", "healthPercentPerMil": 60}],
    "statusEffects": [{"id": "pack", "statusEffect": "Charge", "buff": "MinorBuff",
                       "keepConditions": [{"conditionType": "MinionAlive", "minionIds": ["pup"]}]}]})";

// The owner fills both character places of the call, so it summons the minion for itself. The id
// has to exist in the configuration, because the item is dereferenced at once.
void SummonOn(TestBattle& battle, CharacterInstance& owner, const char* minion) {
    battle.SummonMinion(owner, owner, *battle.BattleConfig().Minions.Item(minion), SpecialActions());
}

TEST(Hits, MinionsEatBlowsAndFiendsEatHeals) {
    TestBattle battle({.Config = Creatures});
    HeroInstance& hero = battle.Hero(0);
    SummonOn(battle, hero, "pup");
    SummonOn(battle, hero, "leech");
    battle.Give(hero, "pack", 1);
    battle.SkipTurn();
    ASSERT_TRUE(hero.HasBuffs()) << "it hangs on the pup, not on its turns";

    // The pup takes 30 of the 200 and dies, its armour takes 5, and 165 reach the hero, who keeps
    // 835. The result counts the pup's share as health damage too: 30 + 165 = 195. The leech
    // shields nothing.
    const HitResult hit = hero.Hit(battle, 200, SpecialActions());
    EXPECT_EQ(std::pair(hit.HealthDamage, hit.ArmorDamage), std::pair(195, 5));  // the dying pup left some armour
    EXPECT_EQ(hero.CurrentHealth, 835);
    EXPECT_FALSE(hero.HasBuffs());

    // The leech swallows as much healing as it has health, 60, and is gone; the remaining 40 get
    // through.
    EXPECT_EQ(hero.Heal(100, battle)->HealthPoints, 40);
    EXPECT_THAT(hero.Minions, IsEmpty());
}

TEST(Hits, AWeakPointHitKeepsNoRecordsAndStillKillsMinions) {
    TestBattle battle({.Config = Creatures, .Waves = {{{"titan", 1000}}}});
    EnemyInstance& titan = battle.Enemy(0);
    SummonOn(battle, titan, "pup");
    battle.Give(titan, "pack");
    // The blow equals the pup's health, so nothing is left over to wear down the armour that its
    // death leaves.
    titan.HitWeakpoint(battle, 30, {}, false);
    EXPECT_EQ(titan.CurrentArmor, 5);
    EXPECT_FALSE(titan.HasBuffs());
    EXPECT_EQ(titan.ReduceMaxHealth(battle, 500, 0)->AttackNotification, AttackNotificationType::Resisted);
}

TEST(Healing, EveryThiefTakesOfTheWholeAndTheLastDecidesWhatIsLeft) {
    TestBattle battle({.Config = R"({"statusEffects": [
        {"id": "care", "statusEffect": "HealMultiplier", "buff": "MinorBuff", "healMultiplierPerMil": 2000},
        {"id": "half", "statusEffect": "HealSteal", "buff": "MinorDebuff", "canStack": true, "stolenHealingMultiplierPerMil": 500},
        {"id": "tithe", "statusEffect": "HealSteal", "buff": "MinorDebuff", "canStack": true, "stolenHealingMultiplierPerMil": 100}]})"});
    HeroInstance& hero = battle.Hero(0);
    // Both start low because a heal stops at the maximum, and the enemy needs room for what it
    // steals.
    hero.CurrentHealth = battle.Enemy(0).CurrentHealth = 100;
    battle.Give(hero, "care");
    battle.Give(hero, "half", 3, &battle.Enemy(0));
    battle.Give(hero, "half");  // from nobody
    battle.Give(hero, "tithe", 3, &battle.Enemy(0));
    // Care doubles the heal to 200 before any theft. Each half takes 100 and the tithe 20, all
    // reckoned from 200, and the hero keeps what the last thief leaves: 200 - 20 = 180. The half
    // without a caster heals nobody, hence only two side effects.
    const SpecialAction heal = hero.Heal(100, battle);
    EXPECT_EQ(hero.CurrentHealth, 280);
    EXPECT_THAT(Describe(heal->SideEffects), ElementsAre("enemy0 Heal 100", "enemy0 Heal 20"));
}

constexpr const char* ManaEffects = R"({"statusEffects": [
    {"id": "flow", "statusEffect": "ManaGenerationModifier", "buff": "MinorBuff", "manaGenerationMultiplierPerMil": 1500},
    {"id": "tap", "statusEffect": "ManaDrainOnGain", "buff": "MinorDebuff", "manaDrainPerMil": 200},
    {"id": "freeze", "statusEffect": "ManaFreeze", "buff": "MinorDebuff"}]})";

TEST(Mana, GainsMeetBonusesDrainsAndFrostButLossesDoNot) {
    TestBattle battle({.Config = ManaEffects});
    HeroInstance& hero = battle.Hero(0);
    battle.Give(hero, "flow");
    battle.Give(hero, "tap", 3, &battle.Enemy(0));
    // The bonus comes before the drain: 10 becomes 15, and 200 per mil of that, 3, goes to the
    // caster of the tap.
    EXPECT_EQ(hero.AddMana(10, battle)->TargetManaAfterAttack, 12);
    EXPECT_EQ(battle.Enemy(0).CurrentMana, 3);
    battle.Give(hero, "freeze");
    EXPECT_EQ(hero.AddMana(10, battle)->ManaPoints, 0);
    // Frost holds back gains only. A loss stops at zero, so just the 12 that are there can go.
    EXPECT_EQ(hero.AddMana(-50, battle)->ManaPoints, -12);
}

TEST(Mana, ARingOfDrainsEndsAndADrainWithoutCasterTakesNothing) {
    TestBattle battle({.Config = ManaEffects, .Waves = {{{"dummy", 0}, {"dummy", 2000}}}});
    const CharacterList ring = {&battle.Hero(0), &battle.Enemy(0), &battle.Hero(1), &battle.Enemy(1)};
    for (size_t i = 0; i < ring.size(); i++) battle.Give(*ring[i], "tap", 3, ring[(i + 1) % ring.size()]);
    // A hand-over is at least 1, although a fifth of 2 is only 0.4. When the last 1 returns to the
    // first hero he keeps it, 40 + 1 = 41; if his tap acted again, that 1 would circle without
    // end.
    ring[0]->AddMana(50, battle);  // 10, 2, 1 and 1 are handed on
    EXPECT_THAT((std::array{ring[0]->CurrentMana, ring[1]->CurrentMana, ring[2]->CurrentMana, ring[3]->CurrentMana}),
                ElementsAre(41, 8, 1, 0));

    battle.Give(battle.Hero(2), "tap");
    EXPECT_EQ(battle.Hero(2).AddMana(50, battle)->ManaPoints, 50);
}

TEST(Enemy, APartOfATurnCarriesOver) {
    TestBattle battle(
        {.Config = R"({"enemies": [{"id": "brute", "turnsToAttackPerMil": 1500}]})", .Waves = {{{"brute", 0}}}});
    EnemyInstance& enemy = battle.Enemy(0);
    // Whatever the counter starts with, this delay brings it to exactly 2.
    enemy.DelayTurnsToAttack(2 - enemy.CurrentTurnsToAttack());
    std::string attacks;
    // An attack falls when less than a whole turn remains, and 1.5 is then added to the rest. The
    // counter goes 2, 1, 0 (attack), 1.5, 0.5 (attack), 2, 1, 0 (attack), 1.5, 0.5 (attack).
    for (int turn = 0; turn < 6; turn++) attacks += enemy.UpdateTurnAndCheckCanAttack() ? "x" : "-";
    EXPECT_EQ(attacks, "-xx-xx");
}

TEST(Enemy, ATitansWeakPointAlwaysMovesAndReachesEveryColumnThatHeTouches) {
    TestBattle battle({.Config = Creatures, .Waves = {{{"titan", 1500}}}});
    EnemyInstance& titan = battle.Enemy(0);
    OrderedSet<int32_t> positions;
    for (int turn = 0; turn < 100; turn++) {
        const int32_t before = titan.WeakPointPosition();
        titan.UpdateWeakPoint(battle.Random);
        ASSERT_NE(titan.WeakPointPosition(), before);
        positions.Add(titan.WeakPointPosition());
    }
    // The set drops repeats, so this checks both that all six columns were reached and that no
    // move went outside them.
    EXPECT_EQ(positions, (OrderedSet<int32_t>{0, 1, 2, 3, 4, 5}));
}

}  // namespace
}  // namespace morvik
