/*
 * Plays small battles twice, once with rules.HouseRules set and once without, and compares one
 * number from each run with the one expected. A case holds a piece of configuration, the two
 * expected numbers and a function that plays the battle and reads the number off it. The piece is
 * set between Effects and a closing brace, so the cases can name the effects listed there. Each
 * run gets a battle of its own, since the functions change health, armour and food directly.
 */
#include <gmock/gmock.h>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

// Other servers replay each battle by the common rules, and refuse one that went otherwise.

// In place of the strike, the first hero's special.
std::string StrikeWith(const std::string& property, const std::string& special = "") {
    // Only the inside of a JSON object comes back, to be joined with Effects. The property text
    // begins with the value of propertyType and may go on with more fields; the text for the
    // special has to begin with a comma, because it follows the closed propertyIds list.
    return R"("characterSpecials": [{"id": "strike", "propertyIds": ["it"])" + special +
           R"(}], "specialProperties": [{"id": "it", "propertyType": )" + property + "}]";
}

// Opens the outer object and ends in a comma, so a case has to add at least one member before the
// brace is closed; the case that needs none of its own passes an empty heroes list.
constexpr const char* Effects = R"({"statusEffects": [
    {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
    {"id": "pride", "statusEffect": "Charge", "buff": "MinorBuff"},
    {"id": "tithe", "statusEffect": "HealSteal", "buff": "MinorDebuff", "stolenHealingMultiplierPerMil": 500},
    {"id": "riposte", "statusEffect": "DamageDeflection", "buff": "MinorBuff", "damageDeflectionPerMil": 1000},
    {"id": "birthright", "statusEffect": "DebuffShield", "buff": "PassiveBuff"},
    {"id": "restless", "statusEffect": "ReviveOnDeath", "buff": "PassiveBuff", "reviveChancePerMil": 1000},
    {"id": "undying", "statusEffect": "ReviveOnDeath", "buff": "MinorBuff", "reviveChancePerMil": 1000,
     "healthReturnedPerMil": 500, "turnsDelay": 2}], )";

TEST(CommonRules, HoldWhereTheRulesAreThoseOfOthers) {
    const struct {
        const char* Deed;
        // Ours holds with HouseRules set, Common without. Flags are stored as 1 and 0 beside
        // healths and counts, and equal values mean that both sets of rules agree.
        int32_t Ours, Common;
        std::string Config;
        std::function<int32_t(TestBattle&)> Result;
    } cases[] = {
        {"The stage's own special wins food", 30, 0,
         R"("levelProperties": [{"id": "fair", "propertyType": "EventSpecial", "specialId": "strike"}])",
         [](TestBattle& battle) {
             battle.Enemy(0).CurrentHealth = 1;
             battle.Enemy(0).FoodRewardOnDefeat = 30;
             battle.Act<UseEventSpecialAction>();
             return battle.FoodReward;
         }},
        {"Whoever stands in a ghost's place in a horde may get up again", true, false, R"("levelProperties": [
            {"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 3, "minimumEnemiesInBattle": 1},
            {"id": "dead", "propertyType": "StartingStatusEffect", "enemyStatusEffectId": "restless"}])",
         [](TestBattle& battle) {
             // One point of health lets the strike fell him. Enemy(0) is looked up anew after the
             // blow, so the answer concerns whoever holds the first place by then.
             battle.Enemy(0).CurrentHealth = 1;
             battle.Cast(0, battle.Enemy(0));
             return battle.Enemy(0).HasStatusEffect(StatusEffectType::ReviveOnDeath);
         }},
        {"The level hushes even the family that resists it", false, true,
         R"("families": [{"id": "crew"}], "heroes": [{"id": "red", "families": ["crew"]}],
            "levelProperties": [{"id": "a", "propertyType": "StatusEffectOverTime", "resistedFamilyId": "crew",
                "statusEffects": [{"id": "hush", "sideAffected": "Heroes", "statusTargetType": "All", "turns": 1}]}])",
         [](TestBattle& battle) {
             battle.SkipTurn();
             return battle.Hero(0).HasStatusEffect(StatusEffectType::Silence);
         }},
        {"A revive leaves so many of seven turns", 7, 2,
         R"("levelProperties": [{"id": "hurry", "propertyType": "LimitedTurns", "maxTurns": 2,
                                 "additionalTurnsOnEnemyDefeated": 5, "additionalTurnsOnRevive": 1}])",
         [](TestBattle& battle) {
             // The defeat lifts the 2 turns to 2 + 5 = 7. Our rules still show 7 after the revive,
             // the common ones cut the count back to the 2 of maxTurns.
             battle.Enemy(0).CurrentHealth = 1;
             battle.Cast(0, battle.Enemy(0));
             for (HeroInstance* hero : battle.HeroInstances) hero->CurrentHealth = 0;
             battle.Act<ReviveHeroesAction>();
             return battle.TurnsLeft();
         }},
        {"Stolen armour goes to the thief", 40, 0, StrikeWith(R"("ArmorSteal", "armorStealAmount": 40)"),
         [](TestBattle& battle) {
             battle.Enemy(0).CurrentArmor = 200;
             battle.Cast(0, battle.Enemy(0));
             return battle.Hero(0).CurrentArmor;
         }},
        {"Stolen health raises a thief who has fallen", 0, 80,
         StrikeWith(R"("DebuffHealthAndChargeSteal", "healthStealPerMil": 100, "healthStealCap": 80)",
                    R"(, "typeOfTarget": "All")"),
         [](TestBattle& battle) {
             // riposte turns the strike back on a thief with 1 health. The common result is
             // exactly the cap of 80, not 81, so he was down to 0 before the stolen health came.
             battle.Hero(0).CurrentHealth = 1;
             battle.Give(battle.Enemy(0), "riposte");
             battle.Give(battle.Enemy(1), "hush");
             battle.Cast(0, battle.Enemy(0));
             return battle.Hero(0).CurrentHealth;
         }},
        {"A weapon's effect steals healing for its bearer", 50, 0,
         R"("weapons": [{"id": "red", "passiveProperty": {"weaponPassive": "StatusEffectOnSpecialAttack",
                                                          "statusEffectIds": ["tithe"], "statusEffectTurnsDuration": 2}}])",
         [](TestBattle& battle) {
             battle.Cast(0, battle.Enemy(0));
             // Set after the cast, which gives the enemy the tithe, and well below full health, so
             // that the gain has room: 500 per mil of the 100 healed is 50.
             battle.Hero(0).CurrentHealth = 500;
             battle.Enemy(0).Heal(100, battle);
             return battle.Hero(0).CurrentHealth - 500;
         }},
        {"A chain strike of the second level hits so many", 2, 1,
         StrikeWith(R"("ChainStrike", "maxExtraHits": 1, "extraHitChancePerLevelPerMil": 1000)"),
         [](TestBattle& battle) {
             battle.Cast(0, battle.Enemy(0));
             // Dummies start with 1000 health, so a lower value marks one that was hit.
             return GLH::Count(battle.EnemyHealths(), [](int32_t health) { return health < 1000; });
         }},
        {"A special hushes whoever has a buff", true, false,
         StrikeWith(R"("ApplyStatusEffectOnBuffedTarget", "statusEffectId": "hush", "turns": 2)"),
         [](TestBattle& battle) {
             battle.Give(battle.Enemy(0), "pride");
             battle.Cast(0, battle.Enemy(0));
             return battle.Enemy(0).HasStatusEffect(StatusEffectType::Silence);
         }},
        {"A ghost who is sent away leaves his food", 30, 0, StrikeWith(R"("ClearGhosts")"),
         [](TestBattle& battle) {
             battle.Enemy(1).FoodRewardOnDefeat = 30;
             battle.Give(battle.Enemy(1), "undying", 9);
             battle.Enemy(1).Hit(battle, 5000, SpecialActions());
             // undying lets him up after 2 turns; one skipped turn leaves him a ghost when the
             // cast comes.
             battle.SkipTurn();
             battle.Cast(0, battle.Enemy(0));
             return battle.FoodReward;
         }},
        {"Whoever is revived bears again what he always bears", true, true,
         R"("characterSpecials": [{"id": "strike", "sideAffected": "Heroes", "directEffects": [
            {"effectType": "Revival", "basePowerMultiplierPerMil": 500, "powerMultiplierIncrementPerLevelPerMil": 0}]}])",
         [](TestBattle& battle) {
             battle.Give(battle.Hero(1), "birthright");
             battle.Hero(1).Hit(battle, 5000, SpecialActions());
             battle.Cast(0, battle.Hero(1));
             return battle.Hero(1).HasStatusEffect(StatusEffectType::DebuffShield);
         }},
        {"So does whoever gets up by himself", true, true, R"("heroes": [])",
         [](TestBattle& battle) {
             for (const char* id : {"birthright", "undying"}) battle.Give(battle.Hero(1), id, 9);
             battle.Hero(1).Hit(battle, 5000, SpecialActions());
             // Three turns outlast the turnsDelay of 2, so he is up again by the time he is asked.
             for (int32_t turn = 0; turn < 3; turn++) battle.SkipTurn();
             return battle.Hero(1).HasStatusEffect(StatusEffectType::DebuffShield);
         }},
    };
    for (const auto& [deed, ours, common, config, resultOf] : cases) {
        for (const bool isOurs : {true, false}) {
            TestBattle battle({.Config = Effects + config + "}",
                               .Waves = {{{"dummy", 0}, {"dummy", 2000}}},
                               .Adjust = [&](auto& rules, auto&) { rules.HouseRules = isOurs; },
                               .SpecialLevel = 2});
            EXPECT_EQ(resultOf(battle), isOurs ? ours : common) << deed << (isOurs ? " (ours)" : " (common)");
        }
    }
}

}  // namespace
}  // namespace morvik
