/*
 * Plays status effects that act as turns pass and checks the health, armour or random draws they
 * leave behind. WithEffect turns a fragment of JSON into a battle with one effect, which a test
 * either hands out directly with Give or lets the hero's strike apply through Cast. OverTurns then
 * skips turns and records one value after each, so an expected list reads as a timeline. Damage
 * reckoned from an attack power loses 50 to the default enemy, which is why a power of 200 shows
 * up as 150.
 */
#include <gtest/gtest.h>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using Numbers = std::vector<int32_t>;

// Three enemies side by side, and one status effect, "it", which the strike gives its target when `bySpecial`.
BattleSetUp WithEffect(const std::string& effect, bool bySpecial = false) {
    const std::string special = R"("characterSpecials": [{"id": "strike", "statusEffects": [
        {"id": "it", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 3}]}],)";
    // The fragment is pasted in behind the id, so it has to be bare key and value pairs without a
    // comma at the end. Unless it names its own buff, the effect becomes a minor debuff.
    const std::string buff = effect.find("\"buff\"") == std::string::npos ? R"("buff": "MinorDebuff", )" : "";
    return {.Config = "{" + (bySpecial ? special : "") + R"("statusEffects": [{"id": "it", )" + buff + effect + "}]}",
            .Waves = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}}};
}

// The value comes in by reference and is read again after each skipped turn, so callers pass a
// field of a character that outlives the call.
Numbers OverTurns(TestBattle& battle, const int32_t& value, int32_t turns) {
    Numbers values;
    for (int32_t turn = 0; turn < turns; turn++) {
        battle.SkipTurn();
        values.push_back(value);
    }
    return values;
}

// Each turn of the curse weighs twice the one before, so three turns split 100 damage as 1 : 2 :
// 4, which is 14, 28 and 57 with fractions dropped.
constexpr const char* Doom =
    R"("statusEffect": "CurseOfDoom", "damageMultiplierPerMil": 1000, "damageIncrementFactorPerMil": 2000)";

// Without a caster, from an attack of 100; the bearer has no special.
TEST(EffectsOverTime, HealthDuringThreeTurnsAndAfterwards) {
    // The burn's 15.9 is cut to 15, while the bleed's fraction is raised to 1 a turn. Where a burn
    // has both a fixed damage and a share of maximum health, the fixed 10 is taken, not 50. Decay
    // takes nothing at first, then 20, then 40. The last three effects need a caster and do
    // nothing here. The fourth number shows that each effect has ended.
    const std::pair<const char*, Numbers> cases[] = {
        {R"("statusEffect": "FixedPoison", "damagePerTurn": 30)", {470, 440, 410, 410}},
        {R"("statusEffect": "ScalingBurn", "damageMultiplierPerMil": 159)", {485, 470, 455, 455}},
        {R"("statusEffect": "TalentBleed", "normalDamagePercentagePerMil": 5)", {499, 498, 497, 497}},
        {R"("statusEffect": "MaxHealthBasedBurn", "damagePerTurn": 10, "maxHealthFractionAsDamagePerMil": 50)",
         {490, 480, 470, 470}},
        {R"("statusEffect": "HealthDecay", "maxHealthDecayPerTurnPerMil": 20)", {500, 480, 440, 440}},
        {R"("statusEffect": "FixedHealthRecovery", "healthPoints": 60)", {560, 620, 680, 680}},
        {Doom, {486, 458, 401, 401}},
        {R"("statusEffect": "DamageOnLastTurn", "damageOnLastTurn": 200)", {500, 500, 300, 300}},
        {R"("statusEffect": "DelayedDamageAndManaReduction", "damage": 120)", {500, 500, 380, 380}},
        {R"("statusEffect": "UnnaturalPact", "damagePerTurn": 30)", {500, 500, 500, 500}},
        {R"("statusEffect": "TurnBasedEffect", "sideAffected": "Heroes", "specialEffect": "Damage", "powerMultiplierPerMil": 1000)",
         {500, 500, 500, 500}},
        {R"("statusEffect": "StoredDamageEffectOnLastTurn", "sideAffected": "Heroes", "basePowerMultiplierPerMil": 1000)",
         {500, 500, 500, 500}},
    };
    for (const auto& [effect, healths] : cases) {
        TestBattle battle(WithEffect(effect));
        // Starting at half the maximum leaves room for recovery as well as for damage.
        battle.Enemy(0).CurrentHealth = 500;
        battle.Give(battle.Enemy(0), "it");
        EXPECT_EQ(OverTurns(battle, battle.Enemy(0).CurrentHealth, 4), healths) << effect;
    }
}

TEST(EffectsOverTime, ALengthenedCurseOfDoomWaits) {
    TestBattle battle(WithEffect(Doom));
    battle.Give(battle.Enemy(0), "it");
    battle.Enemy(0).ModifyBuffsDuration(false, 2);
    // The curse now lasts 3 + 2 turns but still bites only in its last three, with the same 14, 28
    // and 57.
    EXPECT_EQ(OverTurns(battle, battle.Enemy(0).CurrentHealth, 5), (Numbers{1000, 1000, 986, 958, 901}));

    // Given for zero turns, the curse does no damage at all.
    battle.Give(battle.Enemy(1), "it", 0);
    EXPECT_EQ(OverTurns(battle, battle.Enemy(1).CurrentHealth, 1), Numbers{1000});
}

// The strike takes 150, and the effect acts once after each cast.
TEST(EffectsOverTime, WhatARenewalDoes) {
    // Poisoning grows by 4 with each cast until the extra reaches 10. A second haemorrhage takes
    // 1.5 times the 3 * 10 of a whole bleed, 45, and leaves no bleed behind, so the third cast
    // starts again at 10. The burn does not add up.
    const std::pair<const char*, Numbers> cases[] = {
        {R"("statusEffect": "BloodPoisoning", "damagePerTurn": 10, "extraDamagePerTurn": 4, "maxExtraDamagePerTurn": 10)",
         {10, 14, 18, 20}},
        // 90, then 90 + 2 * 30, 90 + 2 * 50 and 90 + 2 * 63, each over three turns.
        {R"("statusEffect": "TalentBleed", "normalDamagePercentagePerMil": 900)", {30, 50, 63, 72}},
        {R"("statusEffect": "Haemorrhage", "damagePerTurn": 10, "damageOnExistingBleedPerMil": 1500)",
         {10, 45, 10, 45}},
        {R"("statusEffect": "MaxHealthBasedBurn", "maxHealthFractionAsDamagePerMil": 25)", {25, 25, 25, 25}},
    };
    for (const auto& [effect, losses] : cases) {
        TestBattle battle(WithEffect(effect, true));
        for (const int32_t loss : losses) {
            // Health is reset but the battle goes on, so the effect of the earlier cast is still
            // there to be renewed. Taking the strike's 150 off 1000 gives the 850 below.
            battle.Enemy(0).CurrentHealth = 1000;
            battle.Cast(0, battle.Enemy(0));
            battle.SkipTurn();
            EXPECT_EQ(850 - battle.Enemy(0).CurrentHealth, loss) << effect;
        }
    }
}

TEST(EffectsOverTime, AWaveBreaksAtOnceOnArmor) {
    TestBattle battle(WithEffect(R"("statusEffect": "FixedWaveDamage", "damagePerTurn": 30)", true));
    battle.Enemy(0).CurrentArmor = 10;
    battle.Cast(0, battle.Enemy(0));
    battle.Cast(0, battle.Enemy(1));
    battle.SkipTurn();
    // The armoured enemy suffers all three turns at once: 150 + 90 = 240, of which armour takes
    // 10. The second one has lost 150 and a single turn's 30.
    EXPECT_EQ(battle.EnemyHealths(), (Numbers{770, 820, 1000}));
}

TEST(EffectsOverTime, APactFeedsItsCasterMoreForEachFallenAlly) {
    TestBattle battle(
        WithEffect(R"("statusEffect": "UnnaturalPact", "damagePerTurn": 30, "damageIncrementPerDeadAlly": 5)", true));
    battle.Hero(0).CurrentHealth = 100;
    battle.Hero(3).CurrentHealth = battle.Hero(4).CurrentHealth = 0;
    battle.Cast(0, battle.Enemy(0));
    // Two fallen allies raise the drain to 30 + 2 * 5 = 40 a turn.
    EXPECT_EQ(OverTurns(battle, battle.Hero(0).CurrentHealth, 2), (Numbers{140, 180}));
    battle.Hero(0).CurrentHealth = 0;
    // 1000 - 150 - 2 * 40 = 770, and the pact takes nothing more once its caster is dead.
    EXPECT_EQ(OverTurns(battle, battle.Enemy(0).CurrentHealth, 1), Numbers{770});
}

TEST(EffectsOverTime, ABlazeSpreadsFromTheFallenAndSitsOutThatPhase) {
    TestBattle battle(WithEffect(R"("statusEffect": "Blaze", "damagePerTurn": 100)"));
    battle.Give(battle.Enemy(2), "it", 2);
    // Taking the blaze away does not spread it; only its bearer's death does.
    battle.Enemy(2).RemoveBuff(battle, BuffRemovalType::All);
    EXPECT_TRUE(battle.Enemy(1).GetStatusEffects().empty());

    battle.Enemy(0).CurrentHealth = 50;
    battle.Give(battle.Enemy(0), "it", 2);
    // The neighbour catches the blaze in the first turn, is spared in that phase, and then burns
    // for two full turns.
    EXPECT_EQ(OverTurns(battle, battle.Enemy(1).CurrentHealth, 4), (Numbers{1000, 900, 800, 800}));
    EXPECT_EQ(battle.EnemyHealths(), (Numbers{0, 800, 1000}));
}

TEST(EffectsOverTime, ArmorGrowsUntilItsBearerIsHit) {
    TestBattle battle(WithEffect(
        R"("statusEffect": "GrowingArmorRecovery", "baseArmorPoints": 10, "armorPointsIncrementPerTurn": 5)"));
    CharacterInstance& bearer = battle.Enemy(0);
    // A high maximum keeps the cap out of the numbers below.
    bearer.MaxArmor = 1000;
    battle.Give(bearer, "it", 9);
    // The gains are 10, 15 and 20.
    EXPECT_EQ(OverTurns(battle, bearer.CurrentArmor, 3), (Numbers{10, 25, 45}));
    bearer.Hit(battle, 45, SpecialActions());
    // The hit used up the armour exactly, so these are pure gains: they stay at 20 instead of
    // going on to 25. After the second hit the gain is down to 15.
    EXPECT_EQ(OverTurns(battle, bearer.CurrentArmor, 2), (Numbers{20, 40}));
    bearer.Hit(battle, 40, SpecialActions());
    EXPECT_EQ(OverTurns(battle, bearer.CurrentArmor, 1), Numbers{15});
}

TEST(EffectsOverTime, AnEarthquakeHasThreeReachesAndOneDrawEach) {
    TestBattle battle(WithEffect(R"("statusEffect": "Earthquake", "damage": 100, "firstTurnTargetType": "Single",
        "firstTurnAccuracy": 1001, "secondTurnTargetType": "NearToTarget", "secondTurnAccuracy": 1002,
        "secondTurnDamageModifier": 1501, "thirdTurnAccuracy": 1003, "thirdTurnDamageModifier": 2000)"));
    battle.Give(battle.Enemy(0), "it", 3, &battle.Hero(0));
    // Whatever Give drew is dropped here, so that the list below begins with the first shock.
    battle.Clear();
    battle.SkipTurn();
    battle.SkipTurn();
    // The second shock does 150.1, rounded up to 151, and also reaches the neighbour: 1000 - 100 -
    // 151 = 749.
    EXPECT_EQ(battle.EnemyHealths(), (Numbers{749, 849, 1000}));
    battle.Give(battle.Enemy(0), "it", 3, &battle.Hero(1));  // another caster goes on with the third
    battle.SkipTurn();
    EXPECT_EQ(battle.EnemyHealths(), (Numbers{549, 649, 800}));
    // The distinct accuracies tell the shocks apart: each draws once, however many enemies it
    // reaches. The bool(0) falls between the second and third shock, where the effect is given
    // again.
    EXPECT_EQ(battle.Draws, (std::vector<std::string>{"bool(1001)", "bool(1002)", "bool(0)", "bool(1003)"}));
}

// From 100% of the attack with an empty store to 300% with half the caster's health in it.
TEST(EffectsOverTime, StoredDamageIsReleasedWhenItRunsOut) {
    // The store is full at 500, half of 1000 health. Taking 250 fills it halfway, so the power is
    // 200% of 100, and 150 get through; 900 counts no more than 500 and gives 300%.
    for (const auto& [taken, released] : {std::pair{0, 50}, {250, 150}, {900, 250}}) {
        TestBattle battle(WithEffect(R"("statusEffect": "StoredDamageEffectOnLastTurn", "buff": "MinorBuff",
            "basePowerMultiplierPerMil": 1000, "maxPowerMultiplierPerMil": 3000, "maxDamageToHealthRatioPerMil": 500)"));
        battle.Give(battle.Hero(0), "it", 2, &battle.Hero(0));
        battle.Hero(0).Hit(battle, taken, SpecialActions());
        EXPECT_EQ(OverTurns(battle, battle.Enemy(2).CurrentHealth, 3),
                  (Numbers{1000, 1000 - released, 1000 - released}));
    }
}

TEST(EffectsOverTime, AMinionsLostHealthIsReleasedEveryThirdTurn) {
    TestBattle battle({.Config = R"({
        "characterSpecials": [{"id": "strike", "directEffects": [], "summonedMinionId": "totem",
                               "summonedMinionTargetType": "Single", "summonedMinionSideAffected": "Heroes"}],
        "minions": [{"id": "totem", "minionType": "Ally", "healthPercentPerMil": 200, "effects": [{"id": "gives"}]}],
        "minionEffects": [{"id": "gives", "effectType": "AddStatusEffects", "effectTrigger": "Summon", "sideAffected": "Heroes",
            "statusEffects": [{"id": "grudge", "sideAffected": "Heroes", "statusTargetType": "Single", "turns": 0}]}],
        "statusEffects": [{"id": "grudge", "statusEffect": "MinionStoredDamageEffect", "buff": "MajorBuff", "turnsPerTrigger": 3,
            "basePowerMultiplierPerMil": 1000, "maxPowerMultiplierPerMil": 3000, "maxDamageToHealthRatioPerMil": 1000}]})"});
    battle.Cast(0, battle.Enemy(0));
    battle.Hero(0).Hit(battle, 100, SpecialActions());
    // The totem has 200 health and loses 100, so the store is half full and the power is 200%.
    // Releasing does not empty it, as the sixth turn takes 150 again.
    EXPECT_EQ(OverTurns(battle, battle.Enemy(0).CurrentHealth, 6), (Numbers{1000, 1000, 850, 850, 850, 700}));
    EXPECT_EQ(battle.Hero(0).CurrentHealth, 1000);
}

TEST(EffectsOverTime, TheBearerOfATurnBasedEffectStrikesWithHisOwnAttack) {
    TestBattle battle(WithEffect(
        R"("statusEffect": "TurnBasedEffect", "buff": "MinorBuff", "specialEffect": "Damage", "powerMultiplierPerMil": 500)"));
    battle.Hero(1).Attack = 400;
    battle.Give(battle.Hero(1), "it", 2, &battle.Hero(0));
    // Half of the bearer's 400 is 200, so 150 get through; the caster's attack of 100 plays no
    // part.
    EXPECT_EQ(OverTurns(battle, battle.Enemy(1).CurrentHealth, 3), (Numbers{850, 700, 700}));
}

TEST(EffectsOverTime, AGhostRisesInItsThirdTurn) {
    TestBattle battle(WithEffect(
        R"("statusEffect": "ReviveOnDeath", "buff": "MinorBuff", "reviveChancePerMil": 1000, "healthReturnedPerMil": 400, "turnsDelay": 3)"));
    // Two turns are fewer than the delay of three, yet the ghost still rises: once its bearer has
    // died, the delay alone counts.
    battle.Give(battle.Enemy(0), "it", 2);
    battle.Enemy(0).Hit(battle, 1000, SpecialActions());
    EXPECT_TRUE(battle.Enemy(0).IsGhost());
    EXPECT_EQ(OverTurns(battle, battle.Enemy(0).CurrentHealth, 3), (Numbers{0, 0, 400}));
}

}  // namespace
}  // namespace morvik
