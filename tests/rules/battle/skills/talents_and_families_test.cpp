/*
 * Checks talent skills, passive skills and family bonuses by playing short battles and comparing
 * healths, mana, effects, random draws and logged steps with expected ones. Each test hands its
 * battle some JSON that is laid over the usual test configuration, so that only what matters to
 * the test is spelled out. Talents are put on a character once the battle stands, whereas family
 * bonuses come from the configuration it is built with. Then the test either casts or lets turns
 * pass, or calls directly the one method it is about. The expected numbers rest on characters with
 * 1000 health, 100 defence and 100 maximum mana, and on heroes with 100 attack.
 */
#include <gmock/gmock.h>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// One talent for each id, so that a test names just the one it teaches. The effects differ in
// their buff class on purpose of the counts below: guard is minor and can be stripped by a talent
// that removes minor buffs, pride is major and stays, and birthright is passive. Values ending in
// PerMil are thousandths, so 1500 makes a defence of 100 into 150.
constexpr const char* Talents = R"({
    "statusEffects": [{"id": "guard", "statusEffect": "DefenseModifier", "buff": "MinorBuff", "defenseMultiplierPerMil": 1500},
                      {"id": "pride", "statusEffect": "Charge", "buff": "MajorBuff"},
                      {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
                      {"id": "birthright", "statusEffect": "DebuffShield", "buff": "PassiveBuff"}],
    "minions": [{"id": "pup", "minionType": "Ally", "healthPercentPerMil": 30}],
    "talentSkills": [
        {"id": "undying", "talentSkill": "ResistDeath", "healthRecovery": 70},
        {"id": "envy", "talentSkill": "DamageIncrementPerTargetBuff", "damageIncrementPerBuffPerMil": 100},
        {"id": "strip", "talentSkill": "RemoveBuffsOnDamageDone", "buffRemoval": "MinorBuff",
         "baseDamagePercentagePerMil": 200, "damageMultiplierPerBuffRemoved": 100},
        {"id": "sap", "talentSkill": "ManaDecrementOnDamageDone", "manaReductionPerMil": 200},
        {"id": "calm", "talentSkill": "ResistDebuffsAndManaDrain"},
        {"id": "pierce", "talentSkill": "BypassDefensiveBuffs", "armorPiercingBonusPerMil": 300},
        {"id": "evade", "talentSkill": "DodgeSpecialDirectAttacks", "manaBonusPerMil": 150},
        {"id": "brace", "talentSkill": "GetBuffWhenDamaged", "statusEffectId": "guard", "statusEffectTurns": 2},
        {"id": "whistle", "talentSkill": "SummonMinionWhenDamaged", "minionId": "pup"},
        {"id": "aid", "talentSkill": "GiveInstantBuffWhenDamaged", "healthPointsMultiplierPerMil": 20, "target": "NearToTarget"}]})";

// Replaces whatever talent the character had. The default chance of 1000 per mil lets the talent
// work without depending on the seed.
void Teach(TestBattle& battle, CharacterInstance& character, const char* talent, int32_t chancePerMil = 1000) {
    character.TalentSkill = battle.BattleConfig().TalentSkills.Item(talent)->CreateInstance(
        &character, battle.BattleConfig(), chancePerMil, &battle.Random);
    // Drops what was drawn and logged up to now, so the lists a test compares afterwards begin
    // with the talent in place.
    battle.Clear();
}

// Each blow of 5000 is far above his 1000 health. The first makes him a ghost after one draw; the
// second neither draws again nor finishes him. The turn that passes then brings him back with
// exactly the 70 of healthRecovery.
TEST(Talents, AHeroWhoResistsDeathFallsAndComesBack) {
    TestBattle battle({.Config = Talents});
    HeroInstance& hero = battle.Hero(0);
    Teach(battle, hero, "undying");
    hero.Hit(battle, 5000, SpecialActions());
    hero.Hit(battle, 5000, SpecialActions());
    EXPECT_TRUE(hero.IsGhost());
    EXPECT_THAT(battle.Draws, ElementsAre("bool(1000)"));
    battle.SkipTurn();
    EXPECT_EQ(hero.CurrentHealth, 70);
    EXPECT_FALSE(hero.IsGhost());
}

// A ghost loses even his passive effects, and a heal that comes before the talent acts gives them
// back. Health staying at 250 after the turn shows that the pending recovery of 70 is dropped,
// neither added nor put in place of the heal.
TEST(Talents, WhoIsRevivedBeforeHisTalentDoesItIsAliveLikeAnybodyAndBearsHisPassivesAgain) {
    TestBattle battle({.Config = Talents});
    HeroInstance& hero = battle.Hero(0);
    Teach(battle, hero, "undying");
    battle.Give(hero, "birthright", 100);
    hero.Hit(battle, 5000, SpecialActions());
    ASSERT_TRUE(hero.IsGhost() && !hero.HasStatusEffect(StatusEffectType::DebuffShield));
    hero.Heal(250, battle);
    EXPECT_FALSE(hero.IsGhost());
    EXPECT_TRUE(hero.HasStatusEffect(StatusEffectType::DebuffShield));
    battle.SkipTurn();
    EXPECT_EQ(hero.CurrentHealth, 250);
}

// The last draw, bool(0), is there with either chance, so it does not belong to the talent. What a
// chance of 1 adds are the two bool(1) before it, and a chance of 0 adds nothing. The second Teach
// empties the list, so the two casts of hush are counted apart.
TEST(Talents, NoDrawWithoutAChanceAndTwoAgainstAManaEffect) {
    TestBattle battle({.Config = Talents});
    Teach(battle, battle.Hero(0), "calm", 0);
    battle.Give(battle.Hero(0), "hush");
    EXPECT_THAT(battle.Draws, ElementsAre("bool(0)"));
    Teach(battle, battle.Hero(0), "calm", 1);
    battle.Give(battle.Hero(0), "hush");
    EXPECT_THAT(battle.Draws, ElementsAre("bool(1)", "bool(1)", "bool(0)"));
}

// A strike does 200 against guard's defence of 150, which leaves 125, and sap keeps it so. With
// envy two buffs add 100 per mil each: 125 * 1.2 = 150. With pierce the defence counts as 100
// again: 200 - 100 / 2 = 150. Strip takes the minor guard and leaves the major pride, hence one
// buff left.
TEST(Talents, AgainstABuffedTarget) {
    struct Case {
        const char* Talent;
        int32_t Damage, BuffsLeft;
    };
    // Without a talent 200 - 150 / 2.
    for (const Case& c : {Case{"sap", 125, 2}, {"envy", 150, 2}, {"strip", 175, 1}, {"pierce", 150, 2}}) {
        TestBattle battle({.Config = Talents});
        EnemyInstance& enemy = battle.Enemy(0);
        battle.Give(enemy, "guard");
        battle.Give(enemy, "pride");
        Teach(battle, battle.Hero(0), c.Talent);
        battle.Cast(0, enemy);
        EXPECT_EQ(1000 - enemy.CurrentHealth, c.Damage) << c.Talent;
        EXPECT_EQ(enemy.GetBuffsCount(false), c.BuffsLeft) << c.Talent;
    }
}

// The answer for a target is kept, so asking again costs no draw. One question about the cast as a
// whole and four about two enemies come to two draws in all, not five.
TEST(Talents, ABypassDrawsOnceForEachFurtherTarget) {
    TestBattle battle({.Config = Talents, .Waves = {{{"dummy", 0}, {"dummy", 2000}}}});
    HeroInstance& hero = battle.Hero(0);
    Teach(battle, hero, "pierce");
    ASSERT_TRUE(hero.CanBypassDefensiveBuffs(battle, SpecialActions()));
    EXPECT_EQ(hero.CurrentArmorPiercingPerMil(), 300);
    for (const int32_t index : {0, 1, 0, 1}) EXPECT_TRUE(hero.IsBypassDefensiveBuffsTalentActive(battle.Enemy(index)));
    EXPECT_EQ(battle.Draws.size(), 2u);
}

// Both talents reckon with the maximum mana of 100 and not with the current one: the dodge gives
// 150 per mil, which is 15, and the sap takes 200 per mil, which is 20, from 50 down to 30.
TEST(Talents, ADodgeGainsManaAndASapTakesIt) {
    TestBattle battle({.Config = Talents});
    EnemyInstance& enemy = battle.Enemy(0);
    Teach(battle, enemy, "evade");
    battle.Cast(0, enemy);
    EXPECT_EQ(std::pair(enemy.CurrentHealth, enemy.CurrentMana), std::pair(1000, 15));
    enemy.CurrentMana = 50;
    Teach(battle, battle.Hero(0), "sap");
    // Called directly because the enemy still has its dodge, and a cast would be evaded before it
    // did any damage.
    battle.Hero(0).ApplyTalentsForDamageDone(battle, enemy, 10, SpecialActions());
    EXPECT_EQ(enemy.CurrentMana, 30);
}

// The first call comes before any damage and must not even draw. After a hit of 100 the same call
// answers. The numbers in the steps are thousandths of 1000 health: 30 for the minion and 20 for
// each heal, which goes to the hero and to his neighbour.
TEST(Talents, ThreeAnswerOnlyATurnWithDamage) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"brace", {"hero0", "hero0 +guard"}},
        {"whistle", {"hero0 SummonMinion 30", "hero0"}},
        {"aid", {"hero0", "hero0 Heal 20", "hero1 Heal 20"}},
    };
    for (const auto& [talent, steps] : cases) {
        TestBattle battle({.Config = Talents});
        HeroInstance& hero = battle.Hero(0);
        Teach(battle, hero, talent);
        const SpecialActions records;
        hero.ApplyTalentsForCurrentTurnDamageReceived(battle, records);
        EXPECT_THAT(battle.Draws, IsEmpty());
        hero.Hit(battle, 100, records);
        hero.ApplyTalentsForCurrentTurnDamageReceived(battle, records);
        EXPECT_EQ(Describe(records), steps);
    }
}

// Two turns lie between two firings, so the period is three turns: 3, then 6, and nothing yet at
// 7.
TEST(PassiveSkills, WithTwoTurnsBetweenItFiresInTheThirdAndTheSixth) {
    TestBattle battle({.Config = R"({"enemies": [{"id": "dummy", "passiveSkills": ["dread"]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
        "passiveSkills": [{"id": "dread", "passiveSkillType": "EffectOverTime", "turnsBetweenEffects": 2,
            "statusEffects": [{"id": "hush", "sideAffected": "Enemies", "statusTargetType": "All", "turns": 9}]}]})"});
    std::vector<int32_t> turns;
    for (int32_t turn = 1; turn <= 7; turn++) {
        battle.SkipTurn();
        // Removing the effect at once makes each firing visible by itself. Since hush lasts 9
        // turns, it would otherwise still be there in the turns after the third and hide whether
        // the skill had fired again.
        if (battle.Hero(4).RemoveBuff(battle, BuffRemovalType::All)) turns.push_back(turn);
    }
    EXPECT_THAT(turns, ElementsAre(3, 6));
}

// Red, green and blue are of one family with this bonus.
std::string FamilyWith(const std::string& bonus) {
    // The bonus is a run of JSON fields without braces, since it is spliced in behind the id of
    // "bond". The special names its side as seen from the caster, so "Enemies" means the heroes
    // when the dummy casts it. It strikes only the red hero, with two debuffs from a single cast,
    // which is what the tests of returned debuffs count.
    return R"({"heroes": [{"id": "red", "families": ["clan"]}, {"id": "green", "families": ["clan"]}, {"id": "blue", "families": ["clan"]}],
        "enemies": [{"id": "dummy", "specialIds": ["jinx"]}],
        "characterSpecials": [{"id": "jinx", "statusEffects": [
            {"id": "hush", "sideAffected": "Enemies", "statusTargetType": "Red", "turns": 2},
            {"id": "frost", "sideAffected": "Enemies", "statusTargetType": "Red", "turns": 2}]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
                          {"id": "frost", "statusEffect": "ManaFreeze", "buff": "MinorDebuff"}],
        "families": [{"id": "clan", "bonusSet": ["bond"]}], "familyBonuses": [{"id": "bond", )" +
           bonus + "}]}";
}

// The increments add up: 1100 + 100 for two members gives 120 attack, 50 more for the third gives
// 125, and a fourth would make 1300, which is the +30 of the text. Two reds count as one member,
// and one member alone gets nothing, not even the base 1100, so attack stays 100.
TEST(Families, ABonusGrowsWithTheDifferentMembers) {
    const std::string config = FamilyWith(R"("bonusType": "AttackMultiplier", "attackMultiplierPerMil": 1100,
        "incrementFor2Members": 100, "incrementFor3Members": 50, "incrementFor4Members": 50)");
    const auto attackIn = [&](std::vector<std::string> team) {
        TestBattle battle({.Config = config, .Heroes = std::move(team)});
        EXPECT_EQ(battle.Hero(0).GetFamilyBonus(0).GetTextParameter("4membersattack"), "+30");
        return battle.Hero(0).CurrentAttackPowerForNormalAttacks({});
    };
    EXPECT_EQ(attackIn({"red", "red", "yellow"}), 100);
    EXPECT_EQ(attackIn({"red", "green"}), 120);
    EXPECT_EQ(attackIn({"red", "green", "blue"}), 125);
}

// With three members the increments for two and three are added to each buff: 1100 + 0 + 100 gives
// 120 attack, and 1300 + 0 + 100 gives 140 defence. Only one of them works at a time. A period of
// 2 switches after every second turn, and a period of 0 stays with the first buff.
TEST(Families, AnAlternatingBuffSwitchesBetweenAttackAndDefenceUnlessItHasNoPeriod) {
    const std::string rest =
        R"("incrementFor2Members": 0, "incrementFor3Members": 100, "incrementFor4Members": 0, "incrementFor5Members": 0})";
    const std::string buffs = R"("buffs": [{"buffType": "AttackMultiplier", "powerMultiplierPerMil": 1100, )" + rest +
                              R"(, {"buffType": "DefenseMultiplier", "powerMultiplierPerMil": 1300, )" + rest + "]";
    const std::pair attack(120, 100), defence(100, 140);
    for (const auto& [period, turns] : {std::pair("2", std::vector{attack, attack, defence, defence, attack}),
                                        std::pair("0", std::vector{attack, attack, attack})}) {
        TestBattle battle({.Config = FamilyWith(R"("bonusType": "AlternatingBuff", )" + buffs +
                                                R"(, "turnsBetweenSwitches": )" + period)});
        const HeroInstance& hero = battle.Hero(0);
        for (const auto& expected : turns) {
            EXPECT_EQ(std::pair(hero.CurrentAttackPowerForNormalAttacks({}), hero.CurrentDefense({})), expected);
            battle.SkipTurn();
        }
    }
}

// The chance of 1001 marks this bonus's draw in the list, where draws at 1000 could come from
// elsewhere. Two debuffs go back on one draw, so they return together or not at all.
TEST(Families, OneDrawSendsAllDebuffsOfACastBack) {
    TestBattle battle({.Config = FamilyWith(R"("bonusType": "DebuffReturn", "activationPerMil": 1001)")});
    ASSERT_TRUE(battle.CastAsEnemy(0));
    EXPECT_EQ(std::ranges::count(battle.Draws, "bool(1001)"), 1);
    EXPECT_EQ(battle.Hero(0).GetDebuffsCount(), 0);
    EXPECT_EQ(battle.Enemy(0).GetDebuffsCount(), 2);
    EXPECT_THAT(battle.Log.Steps(), Contains("hero0 DebuffReturn"));

    // Empties the draws as well, so the count at the end covers the second cast alone.
    battle.Clear();
    for (int turn = 0; turn < 3; turn++) battle.SkipTurn();
    EXPECT_THAT(battle.Log.Steps(), Not(Contains("hero0 DebuffReturn"))) << "what went back stays there";
    ASSERT_TRUE(battle.CastAsEnemy(0));
    EXPECT_EQ(std::ranges::count(battle.Draws, "bool(1001)"), 1) << "each cast has its own draw";
}

// The counterpart at a chance of 1 per mil: the draw fails with the seed in use, and neither of
// the two debuffs is returned.
TEST(Families, AfterAnUnluckyDrawAllDebuffsOfTheCastStay) {
    TestBattle battle({.Config = FamilyWith(R"("bonusType": "DebuffReturn", "activationPerMil": 1)")});
    ASSERT_TRUE(battle.CastAsEnemy(0));
    EXPECT_EQ(battle.Hero(0).GetDebuffsCount(), 2);
}

// The dummy heals its own side for 200, and 500 per mil of that is 100 for a living hero: 300
// becomes 400. The heal counts although the dummy is at full health, and the fallen hero stays at
// 0 instead of being revived.
TEST(Families, TheLivingReapFromWhatTheOtherSideHeals) {
    TestBattle battle(
        {.Config = R"({"heroes": [{"id": "red", "families": ["clan"]}, {"id": "green", "families": ["clan"]}],
        "families": [{"id": "clan", "bonusSet": ["reap"]}],
        "familyBonuses": [{"id": "reap", "bonusType": "HealAndArmorReap", "activationPerMil": 1000, "reapMultiplierPerMil": 500}],
        "enemies": [{"id": "dummy", "specialIds": ["mend"]}],
        "characterSpecials": [{"id": "mend", "sideAffected": "Heroes", "typeOfTarget": "All", "directEffects": [
            {"effectType": "Heal", "basePowerMultiplierPerMil": 200000, "powerMultiplierIncrementPerLevelPerMil": 0}]}]})",
         .Heroes = {"red", "green"}});
    battle.Hero(0).CurrentHealth = 300;
    battle.Hero(1).CurrentHealth = 0;
    ASSERT_TRUE(battle.CastAsEnemy(0));
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(400, 0));
}

// The armour is 100 per mil of 1000 health. Setting it to 0 and then killing the last enemy of the
// first wave shows whether the second wave brings it again.
TEST(Families, ArmourComesWithTheBattleAndWhereItSaysSoWithEachWave) {
    for (const auto& [eachWave, armour] : {std::pair("true", 100), {"false", 0}}) {
        TestBattle battle({.Config = FamilyWith(R"("bonusType": "ArmorOnBattleStart", "armorMultiplierPerMil": 100,
                                                   "applyOnNewWave": )" +
                                                std::string(eachWave)),
                           .Waves = {{{"dummy", 0}}, {{"dummy", 0}}}});
        battle.SendInitializeBattleEvents();
        HeroInstance& hero = battle.Hero(0);
        EXPECT_EQ(hero.CurrentArmor, 100);
        hero.CurrentArmor = 0;
        battle.Enemy(0).CurrentHealth = 1;
        battle.Cast(0, battle.Enemy(0));
        EXPECT_EQ(hero.CurrentArmor, armour);
    }
}

}  // namespace
}  // namespace morvik
