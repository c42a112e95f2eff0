#include <gmock/gmock.h>

#include "rules/configuration/logic_configuration.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

// Other servers replay each battle by the common rules, and refuse one that went otherwise.

int32_t FoodWonByTheStagesSpecial(TestBattle& battle) {
    battle.Enemy(0).CurrentHealth = 1;
    battle.Enemy(0).FoodRewardOnDefeat = 30;
    battle.Act<UseEventSpecialAction>();
    return battle.FoodReward;
}

int32_t RisersOfAHorde(TestBattle& battle) {
    battle.Enemy(0).CurrentHealth = 1;
    battle.Cast(0, battle.Enemy(0));
    return battle.Enemy(0).HasStatusEffect(StatusEffectType::ReviveOnDeath);
}

int32_t HushedByTheLevel(TestBattle& battle) {
    battle.SkipTurn();
    return battle.Hero(0).HasStatusEffect(StatusEffectType::Silence);
}

TEST(CommonRules, HoldWhereTheRulesAreThoseOfOthers) {
    struct Case {
        int32_t (*Play)(TestBattle& battle);
        const char* Config;
        int32_t Ours, Common;
    };
    const Case cases[] = {
        {FoodWonByTheStagesSpecial,
         R"({"levelProperties": [{"id": "fair", "propertyType": "EventSpecial", "specialId": "strike"}]})", 30, 0},
        {RisersOfAHorde, R"({
            "statusEffects": [{"id": "restless", "statusEffect": "ReviveOnDeath", "buff": "PassiveBuff",
                               "reviveChancePerMil": 1000}],
            "levelProperties": [
                {"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 3, "minimumEnemiesInBattle": 1},
                {"id": "dead", "propertyType": "StartingStatusEffect", "enemyStatusEffectId": "restless"}]})",
         1, 0},
        {HushedByTheLevel, R"({"families": [{"id": "crew"}], "heroes": [{"id": "red", "families": ["crew"]}],
            "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
            "levelProperties": [{"id": "a", "propertyType": "StatusEffectOverTime", "resistedFamilyId": "crew",
                "statusEffects": [{"id": "hush", "sideAffected": "Heroes", "statusTargetType": "All", "turns": 1}]}]})",
         0, 1},
    };
    for (const Case& each : cases) {
        for (const bool isOurs : {true, false}) {
            TestBattle battle({.Config = each.Config,
                               .Waves = {{{"dummy", 0}, {"dummy", 2000}}},
                               .Adjust = [&](auto& config, auto&) { config.HouseRules = isOurs; }});
            EXPECT_EQ(each.Play(battle), isOurs ? each.Ours : each.Common) << &each - cases << isOurs;
        }
    }
}

}  // namespace
}  // namespace morvik
