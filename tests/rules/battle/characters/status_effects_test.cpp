/*
 * Checks how status effects are taken up, refused, replaced, stacked, counted down and given back
 * in a battle. Each test builds a TestBattle from a small JSON configuration, hands out effects
 * with Give, drives the battle with SkipTurn, Hit or Cast where needed, and compares the
 * character's effects, his values or the logged steps with the expected ones. Effects get keys in
 * the order in which a battle creates them, starting with 1, and removals are checked by these
 * keys. Two tests play the same battle with HouseRules on and off to pin down where the rule sets
 * part.
 */
#include <gmock/gmock.h>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Silence and Paralyze stand in one overridable set, so a stun can push out a hush although their
// types differ. Several tests share these numbers, and their expected values are worked out from
// them.
constexpr const char* EffectsOfEverySort = R"({
    "overridableStatusEffects": [{"types": ["Silence", "Paralyze"]}],
    "statusEffects": [
    {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
    {"id": "gag", "statusEffect": "Silence", "buff": "MajorDebuff"},
    {"id": "stun", "statusEffect": "Paralyze", "buff": "MinorDebuff"},
    {"id": "shield", "statusEffect": "DebuffShield", "buff": "MinorBuff"},
    {"id": "reflect", "statusEffect": "DebuffReflect", "buff": "MinorBuff"},
    {"id": "hide", "statusEffect": "Stealth", "buff": "MinorBuff"},
    {"id": "mist", "statusEffect": "Ethereal", "buff": "MajorBuff"},
    {"id": "immune", "statusEffect": "DebuffTypeImmunity", "buff": "MinorBuff", "immunity": "Silence"},
    {"id": "free_mind", "statusEffect": "ResistManaEffects", "buff": "MinorBuff"},
    {"id": "will", "statusEffect": "StackingDebuffsResistModifier", "buff": "StackBuff", "canStack": true,
     "maxStackCount": 2, "resistChancePerMil": 500},
    {"id": "exposed", "statusEffect": "ResistNegation", "buff": "MinorDebuff"},
    {"id": "no_buffs", "statusEffect": "BuffShield", "buff": "MinorDebuff"},
    {"id": "track", "statusEffect": "Track", "buff": "MinorDebuff"},
    {"id": "shock", "statusEffect": "Shock", "buff": "MinorDebuff", "damage": 40},
    {"id": "fury", "statusEffect": "PassiveAttackModifier", "buff": "PassiveBuff", "maxStackCount": 3,
     "attackModifierPerStackPerMil": 100},
    {"id": "bulwark", "statusEffect": "StackingDefenseModifier", "buff": "StackBuff", "canStack": true, "maxStackCount": 5,
     "extraStackCount": 2, "bossMaxStackCount": 9, "defenseMultiplierPerMil": 1050},
    {"id": "phoenix", "statusEffect": "ReviveOnDeath", "buff": "MinorBuff", "reviveChancePerMil": 1000,
     "healthReturnedPerMil": 250, "turnsDelay": 3}]})";

// Keeps the order of GetStatusEffects, on which the ElementsAre checks rely.
std::vector<std::string> EffectIdsOf(const CharacterInstance& character) {
    std::vector<std::string> ids;
    for (const StatusEffectInstance* effect : character.GetStatusEffects()) ids.push_back(effect->Id());
    return ids;
}

// Hush is sent twice at the same target, first as an ordinary debuff from hero 0 and then past the
// defensive buffs. Where the first attempt lands, the Silence of the last check is already there;
// in the other rows only the second attempt can bring it.
TEST(StatusEffects, TheSameDebuffMeetsEveryProtection) {
    struct Case {
        std::vector<std::string> Protections;
        std::vector<std::string> Steps, Draws;
        bool SticksWhenBypassing;
    };
    // Immunity wins over the shield, so both together log Protected and not Resisted. Under track
    // the hide does not settle, and hush lands. Three wills keep two stacks, 2 * 500 = 1000 per
    // mil, hence the certain draw bool(1000); this resistance holds against bypassing too, as mist
    // does. Exposed cancels both the wills and the shield, and then nothing is drawn at all.
    for (const Case& c : std::vector<Case>{
             {{}, {"enemy0 +hush"}, {"bool(0)"}, true},
             {{"shield"}, {"enemy0 Resisted"}, {}, true},
             {{"shield", "reflect"}, {"hero0 +hush", "enemy0 Reflected"}, {"bool(0)"}, true},
             {{"shield", "immune"}, {"enemy0 Protected"}, {}, true},
             {{"hide"}, {"enemy0 Stealth"}, {}, true},
             {{"track", "hide"}, {"enemy0 +hush"}, {"bool(0)"}, true},
             {{"free_mind"}, {"enemy0 Resisted"}, {}, true},
             {{"mist"}, {"enemy0 Ethereal"}, {}, false},
             {{"will", "will", "will"}, {"enemy0 Resisted"}, {"bool(1000)"}, false},
             {{"exposed", "will", "will", "shield"}, {"enemy0 +hush"}, {}, true},
         }) {
        SCOPED_TRACE(testing::PrintToString(c.Protections));
        TestBattle battle({.Config = EffectsOfEverySort});
        EnemyInstance& target = battle.Enemy(0);
        for (const std::string& id : c.Protections) battle.Give(target, id);
        // Drops the steps and draws that came from giving the protections, so that the comparisons
        // see only what hush causes.
        battle.Clear();
        // The caster matters here, because reflect sends the hush back to him.
        battle.Give(target, "hush", 2, &battle.Hero(0));
        EXPECT_EQ(battle.Log.Steps(), c.Steps);
        EXPECT_EQ(battle.Draws, c.Draws);

        // Goes to the target directly and not through Give, because the bypass is an option of
        // this call.
        target.AddStatusEffect(battle.BattleConfig().StatusEffects.Item("hush")->CreateInstance({}), battle,
                               SpecialActions(), {.CanBypassDefensiveBuffs = true});
        EXPECT_EQ(target.HasStatusEffect(StatusEffectType::Silence), c.SticksWhenBypassing);
    }
}

// Hush starts with 2 turns, shows 1 after the first skipped turn and is gone after the second.
// Hide outlasts both, so a duration of 0 means no end, not an end at once.
TEST(StatusEffects, ADebuffCountsDownInItsBearersTurnsAndGoes) {
    TestBattle battle({.Config = EffectsOfEverySort});
    EnemyInstance& target = battle.Enemy(0);
    battle.Give(target, "hush", 2, &battle.Hero(0));
    battle.Give(target, "hide", 0);  // without a duration
    battle.SkipTurn();
    EXPECT_EQ(target.GetFirstStatusEffect(StatusEffectType::Silence)->ToString(), "hush (Turns: 1)");
    battle.SkipTurn();
    EXPECT_THAT(EffectIdsOf(target), ElementsAre("hide"));
    // Only the hush may be reported as removed, and as the first effect of this battle it has key
    // 1.
    ASSERT_EQ(battle.Log.RemovedStatusEffects.size(), 1u);
    EXPECT_EQ(battle.Log.RemovedStatusEffects[0].StatusEffectKey, 1);
}

// Gag is a major debuff and withstands hush and stun, while those two are of equal rank, so the
// later one wins. Mist clears the hush and even the passive fury, keys 1 and 2, and exposed takes
// free_mind away. Track and no_buffs work the other way round and keep the newcomer out.
TEST(StatusEffects, WhatANewcomerPushesOut) {
    struct Case {
        std::vector<std::string> Given, Left;
        std::vector<int32_t> KeysRemovedByTheLast;
    };
    for (const Case& c : std::vector<Case>{
             {{"hush", "gag"}, {"gag"}, {1, 1}},  // once for the type, once for the set
             {{"gag", "hush"}, {"gag"}, {}},
             {{"hush", "stun"}, {"stun"}, {1}},
             {{"gag", "stun"}, {"gag"}, {}},
             {{"hush", "fury", "mist"}, {"mist"}, {1, 2}},
             {{"track", "hide"}, {"track"}, {}},
             {{"free_mind", "exposed"}, {"exposed"}, {1}},
             {{"no_buffs", "shield", "bulwark"}, {"no_buffs", "bulwark"}, {}},  // a stack is no buff
         }) {
        SCOPED_TRACE(testing::PrintToString(c.Given));
        TestBattle battle({.Config = EffectsOfEverySort});
        for (const std::string& id : c.Given) battle.Give(battle.Hero(0), id);
        EXPECT_EQ(EffectIdsOf(battle.Hero(0)), c.Left);
        // Reads the last record alone, so this says nothing about removals by the effects given
        // earlier.
        EXPECT_EQ(battle.Log.Records.Items().back()->StatusEffectsToRemove, c.KeysRemovedByTheLast);
    }
}

// Between effects of one caster strength decides: crack leaves 600 per mil of the defense and so
// beats dent with 900. Burns are weighed by the damage still due, 50 * 3 = 150 against 10 * 3 =
// 30. An equal newcomer takes the place of the present one, and so does a weaker one from another
// caster.
TEST(StatusEffects, ACastersStrongerEffectIsNotReplacedByHisWeakerOne) {
    const struct {
        const char* Present;
        const char* Newcomer;
        bool SameCaster, Stays;
    } cases[] = {{"crack", "dent", true, true},  {"dent", "crack", true, false}, {"crack", "dent", false, false},
                 {"burn", "spark", true, true},  {"spark", "burn", true, false},  // by what is still to come
                 {"crack", "crack", true, false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(std::string(row.Present) + " " + row.Newcomer);
        TestBattle battle({.Config = R"({"statusEffects": [
            {"id": "dent", "statusEffect": "DefenseModifier", "buff": "MinorDebuff", "defenseMultiplierPerMil": 900},
            {"id": "crack", "statusEffect": "DefenseModifier", "buff": "MinorDebuff", "defenseMultiplierPerMil": 600},
            {"id": "spark", "statusEffect": "FixedBurn", "buff": "MinorDebuff", "damagePerTurn": 10},
            {"id": "burn", "statusEffect": "FixedBurn", "buff": "MinorDebuff", "damagePerTurn": 50}]})"});
        EnemyInstance& enemy = battle.Enemy(0);
        battle.Give(enemy, row.Present, 3, &battle.Hero(0));
        // The address is kept because with crack after crack the id could not tell the old
        // instance from the new one.
        const StatusEffectInstance* const present = enemy.GetStatusEffects()[0];
        battle.Give(enemy, row.Newcomer, 3, &battle.Hero(row.SameCaster ? 0 : 1));
        ASSERT_EQ(enemy.GetStatusEffects().size(), 1u);
        EXPECT_EQ(enemy.GetStatusEffects()[0] == present, row.Stays);
    }
}

// One giving brings 1 + 2 extra stacks, and 3 * 5 percent raise the defense of 100 to 115. A
// second giving would make 6 stacks, but the limit of 5 stops it at 125.
TEST(StatusEffects, StacksMergeUpToTheirLimitAndDescribeOneOrAll) {
    TestBattle battle({.Config = EffectsOfEverySort});
    HeroInstance& hero = battle.Hero(0);
    battle.Give(hero, "bulwark");
    EXPECT_EQ(hero.CurrentDefense({}), 115);
    battle.Give(hero, "bulwark");
    EXPECT_EQ(hero.CurrentDefense({}), 125);

    ASSERT_EQ(hero.GetStatusEffects().size(), 1u);
    const StatusEffectInstance& effect = *hero.GetStatusEffects()[0];
    // The text parameter adds up all stacks, 5 * 5 = 25, while the format asked for with false
    // describes a single one.
    EXPECT_EQ(effect.GetTextParameter("defense"), "+25");
    EXPECT_EQ(effect.GetStatusEffectValueFormat("defense", false).Text(), "+5");
    EXPECT_EQ(effect.GetTextParameter("maxstack"), "5");
    // With true the limit comes from bossMaxStackCount instead of maxStackCount.
    EXPECT_EQ(effect.GetStatusEffectValueFormat("maxstack", true).Text(), "9");
    // An unknown name yields empty text and no failure.
    EXPECT_EQ(effect.GetTextParameter("nonsense"), "");
}

// Two stacks of 500 per mil make the misfire certain, so the result does not hang on the seed.
// They sit on hero 0, which is why the same hush from hero 1 lands on the same enemy.
TEST(StatusEffects, DebuffsMisfireWithTheirCastersBadLuck) {
    TestBattle battle({.Config = R"({"statusEffects": [
        {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
        {"id": "clumsy", "statusEffect": "StackingDebuffMiss", "buff": "StackDebuff", "missChancePerStackPerMil": 500,
         "maxStackCount": 2}]})"});
    battle.Give(battle.Hero(0), "clumsy");
    battle.Give(battle.Hero(0), "clumsy");
    battle.Clear();
    battle.Give(battle.Enemy(0), "hush", 3, &battle.Hero(0));
    battle.Give(battle.Enemy(0), "hush", 3, &battle.Hero(1));
    EXPECT_THAT(battle.Log.Steps(), testing::ElementsAre("enemy0 Misfired", "enemy0 +hush"));
}

// The parts build on one another: the hero falls, is healed, falls again and is revived by the
// salts, and only then can he cast in the last part.
TEST(StatusEffects, TheCommonRulesMendNothing) {
    for (const bool isHouse : {true, false}) {
        SCOPED_TRACE(isHouse);
        TestBattle battle({.Config = R"({
            "characterSpecials": [{"id": "strike", "typeOfTarget": "All", "absorbTargetType": "Single", "absorbDamagePerMil": 500}],
            "items": [{"id": "salts", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "Single",
                       "directSpecialEffectType": "Revival", "healthPoints": 100}],
            "statusEffects": [
            {"id": "dent", "statusEffect": "DefenseModifier", "buff": "MinorDebuff", "defenseMultiplierPerMil": 900},
            {"id": "crack", "statusEffect": "DefenseModifier", "buff": "MinorDebuff", "defenseMultiplierPerMil": 600},
            {"id": "riposte", "statusEffect": "DamageDeflection", "buff": "MinorBuff", "damageDeflectionPerMil": 1000},
            {"id": "birthright", "statusEffect": "DebuffShield", "buff": "PassiveBuff"}]})",
                           .Waves = {{{"dummy", 0}, {"dummy", 4000}}},
                           .Adjust = [isHouse](auto& config, auto&) { config.HouseRules = isHouse; }});
        HeroInstance& hero = battle.Hero(0);
        // The stronger crack has to come first. House rules keep it, while the common ones let the
        // weaker dent of the same caster replace it.
        battle.Give(battle.Enemy(1), "crack", 3, &hero);
        battle.Give(battle.Enemy(1), "dent", 3, &hero);
        EXPECT_THAT(EffectIdsOf(battle.Enemy(1)), ElementsAre(isHouse ? "crack" : "dent"));

        battle.Give(hero, "birthright");
        hero.Hit(battle, 5000, SpecialActions());
        hero.Heal(10, battle);
        EXPECT_EQ(hero.HasStatusEffect(StatusEffectType::DebuffShield), isHouse) << "only a revival gives it back";
        // He must fall once more, since salts is a Revival item; after it both rule sets give the
        // birthright back.
        hero.Hit(battle, 5000, SpecialActions());
        battle.Act<UseItemAction>("salts", 0, false);
        EXPECT_TRUE(hero.HasStatusEffect(StatusEffectType::DebuffShield));

        // With 10 health left, the riposte, which deflects the full 1000 per mil, is enough to
        // fell him. Strike also hits the second enemy and absorbs half of the damage, which leaves
        // him alive under the common rules only.
        hero.CurrentHealth = 10;
        battle.Give(battle.Enemy(0), "riposte");
        battle.Cast(0, battle.Enemy(0));
        EXPECT_EQ(hero.IsAlive(), !isHouse) << "fallen to the first enemy, he steals life from the second";
    }
}

TEST(StatusEffects, TheCommonRulesLeaveSomeWithoutEffect) {
    for (const bool isHouse : {true, false}) {
        SCOPED_TRACE(isHouse);
        TestBattle battle({.Config = R"({
            "minions": [{"id": "pup", "minionType": "Ally", "healthPercentPerMil": 100, "effects": [{"id": "bite"}]}],
            "minionEffects": [{"id": "bite", "effectType": "Damage", "attackPerMil": 100}],
            "families": [{"id": "pack"}],
            "heroes": [{"id": "red", "families": ["pack"]}, {"id": "green", "families": ["pack"]}],
            "statusEffects": [
            {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
            {"id": "clumsy", "statusEffect": "StackingDebuffMiss", "buff": "StackDebuff", "missChancePerStackPerMil": 1000,
             "maxStackCount": 1},
            {"id": "stance", "statusEffect": "TalentDefenseModifier", "buff": "MinorBuff", "defenseMultiplierPerMil": 1500},
            {"id": "call", "statusEffect": "SummonMinionOnSpecial", "buff": "MinorBuff", "minionId": "pup",
             "minionPowerIncrementPerFamilyMemberPerMil": 200}]})",
                           .Adjust = [isHouse](auto& config, auto&) { config.HouseRules = isHouse; }});
        HeroInstance& hero = battle.Hero(0);
        for (const char* id : {"clumsy", "stance", "call"}) battle.Give(hero, id);
        battle.Give(battle.Enemy(0), "hush", 3, &hero);
        // One stack of 1000 per mil is a certain misfire, but it counts under house rules only.
        EXPECT_EQ(battle.Enemy(0).HasStatusEffect(StatusEffectType::Silence), !isHouse);
        EXPECT_EQ(hero.CurrentDefense({}), isHouse ? 150 : 100);
        // The minion arrives with the cast, so this has to come before Minions is read.
        battle.Cast(0, battle.Enemy(0));
        const auto* bite = CheckedCast<DamageMinionEffectInstance>(Present(hero.Minions.front()).Effects.front().get());
        // The pup is summoned either way. Its bite takes 100 per mil of an attack of 100, which is
        // 10; house rules add one increment of 200 per mil, and 300 per mil make 30.
        EXPECT_EQ(bite->AttackPower(), isHouse ? 30 : 10);
    }
}

// Shock itself and hush are debuffs and set nothing off. Hide is a buff and draws the 40 damage,
// logged after the buff has landed.
TEST(StatusEffects, AShockAnswersBuffsOnly) {
    TestBattle battle({.Config = EffectsOfEverySort});
    for (const char* id : {"shock", "hush", "hide"}) battle.Give(battle.Hero(0), id);
    EXPECT_THAT(battle.Log.Steps(), ElementsAre("hero0 +shock", "hero0 +hush", "hero0 +hide", "hero0 Damage 40"));
}

TEST(StatusEffects, AGhostWaitsRisesOnceAndGetsHisPassivesBack) {
    TestBattle battle({.Config = EffectsOfEverySort});
    HeroInstance& hero = battle.Hero(0);
    // A duration of 9 outlasts the wait of 3 turns, so nothing runs out on its own before he
    // rises.
    for (const char* id : {"fury", "fury", "hush", "phoenix"}) battle.Give(hero, id, 9);
    hero.Hit(battle, 5000, SpecialActions());
    EXPECT_THAT(EffectIdsOf(hero), ElementsAre("phoenix"));
    EXPECT_FALSE(hero.HasDebuffs());
    // With true he still counts as having a debuff, although hush is no longer among his listed
    // effects.
    EXPECT_TRUE(hero.HasDebuffs(true));

    // Asked before each skipped turn: he is a ghost at the start of all three and stands again
    // after the third.
    for (int turn = 0; turn < 3; turn++) {
        EXPECT_TRUE(hero.IsGhost());
        battle.SkipTurn();
    }
    EXPECT_EQ(hero.CurrentHealth, 250);
    // Both stacks of fury are back, 100 + 2 * 10, and his health is 250 per mil of 1000.
    EXPECT_EQ(hero.CurrentAttackPowerForNormalAttacks({}), 120);

    // Phoenix was used up by the first rise, so this fall is final and fury goes too.
    hero.Hit(battle, 5000, SpecialActions());
    EXPECT_FALSE(hero.IsGhost());
    battle.SkipTurn();
    EXPECT_THAT(EffectIdsOf(hero), IsEmpty());
}

}  // namespace
}  // namespace morvik
