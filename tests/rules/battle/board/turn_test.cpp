/*
 * Plays whole battles and single turns on small levels, and checks replays, the order of a turn,
 * the drawing of waves and hordes, and level properties. A set-up becomes a TestGround, from which
 * several battles can be built; the same ground and seed give the same battle, and the replay
 * tests rest on that. Tests steer a battle by writing health, countdowns or food into its
 * characters, act, and then compare the log, the draws or the characters. Clear forgets the log
 * and the draws so far, so that expectations begin at the step under test.
 */
#include <gmock/gmock.h>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/province_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using ActionList = std::vector<std::shared_ptr<BattleAction>>;

BattleSetUp TwoWaves() {
    // Five brutes in all. Dodging, ice, bombs and Steady = false bring chance into the battle, so
    // a replay has something to get wrong.
    return {.Config = R"({"enemies": [{"id": "brute", "baseHealth": 400, "dodgePerMil": 100, "specialIds": ["strike"]}],
                          "levelProperties": [{"id": "ice", "propertyType": "FrozenElements", "spawnChancePerMil": 50},
                              {"id": "bombs", "propertyType": "Bombs", "spawnChancePerMil": 50, "turnsDuration": 2,
                               "maxPowerWhenExplodedPerMil": 20}]})",
            .Waves = {{{"brute", 0}, {"brute", 2000}, {"brute", 5000}}, {{"brute", 1000}, {"brute", 3500}}},
            .Steady = false};
}

void PlayToTheEnd(TestBattle& battle) {
    auto player = DeterministicRandom::WithSeed(99);
    while (!battle.IsBattleFinished()) battle.PlayAutomatically(player);
}

TEST(Replay, StoredActionsLeadToTheSameEnd) {
    const TestGround ground(TwoWaves());
    for (int32_t seed = 1; seed <= 10; seed++) {
        TestBattle played(ground, seed);
        PlayToTheEnd(played);
        ASSERT_TRUE(played.GetBattleResult()->IsVictory);
        EXPECT_EQ(played.EnemiesKilledCount, 5);
        EXPECT_EQ(played.Log.Calls.back(), "OnBattleFinished");
        // Each action but the last hands the turn back to the player; the last one ends the battle
        // instead.
        EXPECT_EQ(std::ranges::count(played.Log.Calls, "OnUserTurnStarts"), std::ssize(played.Actions) - 1);

        // The actions pass through JSON on their way, so whatever a replay needs has to survive
        // being stored.
        TestBattle replayed(ground, seed);
        EXPECT_TRUE(
            replayed.Replay(JsonHandler::Read<ActionList>(JsonHandler::Write(played.Actions)), false)->IsVictory);
        EXPECT_EQ(replayed.GetDebugStatus(nullptr, true), played.GetDebugStatus(nullptr, true));
        // A replay reports no steps to the log, so the end states are what can be compared.
        EXPECT_TRUE(replayed.Log.Calls.empty());
        EXPECT_EQ(played.CanPerformAction(*played.Actions.front()), BattleActionResultCode::AllEnemiesDead);
    }
}

TEST(Replay, AnActionThatDoesNotFitStopsItWithAPictureOfTheBoard) {
    TestBattle battle;
    battle.SetBoard({"R G5 BYPRG", "BYPRGBY", "PRGBYPR", "GBYPRGB", "YPRGBYP"});
    try {
        // Actions are numbered from 0 in the message: the debug win is #0 and goes through, the
        // switch is #1 and fails.
        battle.Replay({std::make_shared<DebugWinAction>(), std::make_shared<SwitchElementsAction>(1500, 0, 0, 0, 1, 0)},
                      false);
        FAIL();
    } catch (const GameLogicException& failure) {
        EXPECT_THAT(failure.Message(),
                    HasSubstr("\nAction #1: 1500ms - Switch elements (0, 0) and (1, 0).\nRandom state:"));
        EXPECT_THAT(failure.Message(), HasSubstr("\n [R ] [G⁵]  B    Y    P    R    G  \nHeroes:\nHero id:red"));
        EXPECT_THAT(failure.Message(), HasSubstr("\nEnemies (wave 1):\nEnemy id:dummy"));
    }
}

TEST(Replay, ActionsKeepTheirStoredForm) {
    // Not used again: it is built first so that the kinds of action are registered when the JSON
    // is read.
    TestBattle registersTheKinds;
    const JsonNode stored = ParseJson(R"([
        {"actionType": "UseHeroSpecial", "uptimeMillis": 1500, "tickMillis": 2, "autoMove": true, "heroIndex": 2, "targetIndex": 0, "targetIsEnemy": true},
        {"actionType": "ReviveHeroes", "uptimeMillis": 3, "tickMillis": 4, "time1": 5},
        {"actionType": "DebugSetMana", "uptimeMillis": 6, "tickMillis": 7, "index": 1, "isEnemy": false, "mana": 8}])");
    const auto actions = JsonHandler::Read<ActionList>(stored);
    for (size_t i = 0; i < actions.size(); i++) {
        const JsonNode written = JsonHandler::Write(actions[i]);
        // Equal counts mean that writing adds nothing: autoMove belongs to the first action alone,
        // while the false isEnemy of the third is kept.
        EXPECT_EQ(written.Count(), stored.Items()[i].Count());
        for (const auto& field : stored.Items()[i].Fields()) EXPECT_EQ(written.GetField(field.Key.Str()), field.Value);
    }
    EXPECT_EQ(actions[0]->ToString(), "1500ms - Use Special heroIndex:2, targetIndex:0, targetIsEnemy:True.");
    EXPECT_EQ(actions[2]->ToString(), "6ms - Debug set playerCharacter[1] mana to 8.");
    EXPECT_TRUE(actions[1]->IsTrusted());
    EXPECT_FALSE(actions[2]->IsTrusted());
}

TEST(Turns, ASpecialThatClearsAWaveBringsTheNextWithoutAnEnemiesTurn) {
    // One dose of the poison is 50 plus 100 per mil of 1000 health, together 150.
    TestBattle battle({.Config = R"({"levelProperties": [{"id": "fumes", "propertyType": "Poison", "turnsDelay": 1,
                                     "fixedDamage": 50, "maxHealthFractionAsDamagePerMil": 100}]})",
                       .Heroes = {"red"},
                       .Waves = {{{"dummy", 0}}, {{"dummy", 0}}}});
    battle.SendInitializeBattleEvents();
    EXPECT_THAT(battle.Log.Calls,
                ElementsAre("InitializeGrid", "ShowEnemyWave", "OnUserTurnStarts", "ApplyBattleOrWaveStartEffects"));
    battle.SkipTurn();
    EXPECT_EQ(battle.Hero(0).CurrentHealth, 1000);

    battle.Clear();
    battle.Enemy(0).CurrentHealth = 1;
    battle.Enemy(0).FoodRewardOnDefeat = 7;
    battle.Cast(0, battle.Enemy(0));
    // No PerformEnemiesTurn between the cast and the new wave. The start effects come before the
    // player's turn here, but after it when the battle begins.
    EXPECT_THAT(battle.Log.Calls, ElementsAre("CastHeroSpecial", "ApplyTurnBasedLevelProperties", "ShowEnemyWave",
                                              "ApplyBattleOrWaveStartEffects", "OnUserTurnStarts"));
    EXPECT_EQ(battle.FoodReward, 7);

    // The poison counts the turns of the wave: 0, 2, 4.
    for (const int32_t health : {850, 700, 700}) {
        battle.SkipTurn();
        EXPECT_EQ(battle.Hero(0).CurrentHealth, health);
    }
}

TEST(Turns, EveryEnemyOfAWaveWithAGapActsUntilNoHeroIsLeft) {
    TestBattle battle({.Heroes = {"red"}, .Waves = {{{"brute", 0}, {"", 0}, {"brute", 2000}, {"brute", 4000}}}});
    // Brings each countdown to 1, so that all three brutes are due in the coming turn.
    for (EnemyInstance* enemy : battle.CurrentEnemies()) enemy->DelayTurnsToAttack(1 - enemy->CurrentTurnsToAttack());
    // Enough for one blow of 50 but not for two: the first leaves 10, the second ends the battle.
    battle.Hero(0).CurrentHealth = 60;
    battle.SkipTurn();

    ASSERT_EQ(battle.Log.EnemyAttacks.size(), 2u);
    EXPECT_EQ(Describe(battle.Log.EnemyAttacks[0]), "hero0 50");
    // The index counts the gap, so the second brute is Enemy(2). He gained mana by acting;
    // Enemy(3) did not get to act and stays at 0.
    EXPECT_EQ(battle.Log.EnemyAttacks[1].Attacker, &battle.Enemy(2));
    EXPECT_EQ(battle.Enemy(2).CurrentMana, 10);
    EXPECT_EQ(battle.Enemy(3).CurrentMana, 0);
    EXPECT_EQ(battle.Log.Calls.back(), "OnBattleFinished");

    battle.Act<ReviveHeroesAction>();
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(1000));
    EXPECT_EQ(battle.CanPerformAction(ReviveHeroesAction()), BattleActionResultCode::HeroesAlive);
}

TEST(Turns, ABattleOutOfTurnsAcceptsOnlyARevive) {
    TestBattle battle({.Config = R"({"levelProperties": [{"id": "hurry", "propertyType": "LimitedTurns", "maxTurns": 2,
                                     "additionalTurnsOnEnemyDefeated": 1, "additionalTurnsOnRevive": 5}]})",
                       .Waves = {{{"dummy", 0}, {"dummy", 4000}}}});
    battle.Enemy(0).CurrentHealth = 1;
    battle.Cast(0, battle.Enemy(0));
    // 2 turns and 1 for the defeat make 3; the cast itself used up none.
    EXPECT_EQ(battle.TurnsLeft(), 3);
    for (int turn = 0; turn < 3; turn++) battle.SkipTurn();

    EXPECT_TRUE(battle.IsBattleFinished());
    EXPECT_THROW(battle.Cast(0, battle.Enemy(1)), GameLogicException);
    // The revive would add 5 to the 0 that are left, but the count stops at maxTurns.
    battle.Act<ReviveHeroesAction>();
    EXPECT_EQ(battle.TurnsLeft(), 2);  // never more than at the start
}

TEST(Turns, WhatAKindOfBattleForbidsIsRefused) {
    // Some refusals are not result codes: what the kind of battle rules out makes CanPerformAction
    // throw, even though it is only asked.
    const TestBattle raid({.Type = BattleType::PvP});
    EXPECT_THAT([&] { raid.CanPerformAction(UseItemAction(0, 0, "kit", 0, false)); },
                testing::ThrowsMessage<GameLogicException>("Can't use items in PVP"));
    EXPECT_THAT([&] { raid.CanPerformAction(ReviveHeroesAction()); },
                testing::ThrowsMessage<GameLogicException>("Revive heroes not allowed in:PvP"));

    TestBattle merciless(
        {.Config = R"({"levelProperties": [{"id": "x", "propertyType": "NoHealOrRevive"}]})", .Heroes = {"red"}});
    EXPECT_THROW(merciless.PerformAction(DebugChangeRandom()), GameLogicException);
    merciless.Hero(0).CurrentHealth = 0;
    EXPECT_EQ(merciless.CanPerformAction(ReviveHeroesAction()), BattleActionResultCode::DeadHeroUsed);
}

TEST(Turns, AHordeIsKeptAtItsMinimumUntilAllHaveCome) {
    TestBattle battle({.Config = R"({"enemies": [{"id": "dummy", "baseHealth": 10}], "levelProperties": [{"id": "horde",
                           "propertyType": "Horde", "totalEnemiesCount": 5, "enemySpawnTurns": 2, "minimumEnemiesInBattle": 2}]})",
                       .Waves = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}}});
    // Three stand at first and five may come in all. The first defeat leaves the minimum of 2. The
    // next two are made good by the last two newcomers, and then nobody is left to come, so the
    // number falls to 1 and 0.
    for (const int32_t standing : {2, 2, 2, 1, 0}) {
        EXPECT_FALSE(battle.IsBattleFinished());
        battle.Cast(0, *battle.CurrentAliveEnemies().front());
        EXPECT_EQ(battle.EnemiesAliveInCurrentWaveCount(), standing);
    }
    EXPECT_TRUE(battle.IsBattleFinished());
    EXPECT_EQ(battle.ReplacedEnemies.size(), 2u);
}

TEST(Turns, WhoeverOfAHordeMayGetUpKeepsHisPlaceAndHisLoot) {
    TestBattle battle({.Config = R"({
        "statusEffects": [{"id": "restless", "statusEffect": "ReviveOnDeath", "buff": "PassiveBuff", "turnsDelay": 1,
                           "reviveChancePerMil": 1000, "healthReturnedPerMil": 300}],
        "levelProperties": [
            {"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 3, "minimumEnemiesInBattle": 1},
            {"id": "dead", "propertyType": "StartingStatusEffect", "enemyStatusEffectId": "restless"}]})"});
    battle.Enemy(0).FoodRewardOnDefeat = 30;
    int32_t blows = 0;
    // The limit of 10 blows ends the loop if somebody keeps getting up; the check for 6 would then
    // fail.
    while (!battle.IsBattleFinished() && blows < 10) {
        // Walks over a copy, since each cast may change who is alive.
        for (EnemyInstance* enemy : EnemyList(battle.CurrentAliveEnemies())) {
            enemy->CurrentHealth = 1;
            battle.Cast(0, *enemy);
            blows++;
        }
        // Gives the fallen their turnsDelay of 1 to get up in; a finished battle would refuse the
        // turn.
        if (!battle.IsBattleFinished()) battle.SkipTurn();
    }
    EXPECT_EQ(blows, 6) << "each of the three falls twice";
    EXPECT_EQ(battle.EnemiesKilledCount, 3);
    EXPECT_EQ(battle.FoodReward, 30);
}

BattleSetUp CommonWaves(const char* provinceId = "province_1") {
    return {.Config = R"({"enemies": [{"id": "big", "type": "Boss"}, {"id": "ninja", "type": "Assassin"}],
                "waveFormations": [{"id": "pair", "enemyPositions": [
                {"enemyIndex": -1, "sizeInColumns": 2, "leftPositionPerMil": 0, "bottomPositionPerMil": 0},
                {"enemyIndex": -1, "sizeInColumns": 2, "leftPositionPerMil": 4000, "bottomPositionPerMil": 0}]}]})",
            .Waves = {{{"big", 2000}}},
            .Adjust = [provinceId](LogicConfiguration&, LevelConfiguration& level) {
                level.Id.ProvinceId = level.ProvinceId = provinceId;
                // One wave is given, so the other two are drawn from the common formation and
                // enemies.
                level.NumberOfWaves = 3;
                level.CommonFormationIds = {"pair"};
                level.CommonEnemyIds = {"dummy", "big", "brute"};
                level.CommonEnemiesLevel = 2;
                level.CommonEnemiesLevelDeviation = 2;
            }};
}

TEST(Waves, CommonWavesAreDrawnToFitAndTheGivenOneComesLast) {
    const TestGround ground(CommonWaves());
    OrderedSet<int32_t> levels;
    for (int32_t seed = 1; seed <= 20; seed++) {
        const TestBattle battle(ground, seed);
        ASSERT_EQ(battle.TotalWaves(), 3);
        for (const EnemyList& wave : {battle.EnemyWaves[0], battle.EnemyWaves[1]}) {
            // big is on the list too but does not fit a slot of two columns, and neither of the
            // others comes twice in a wave.
            EXPECT_THAT((std::vector{wave.at(0)->IdConfig(), wave.at(1)->IdConfig()}),
                        testing::UnorderedElementsAre("dummy", "brute"));
            // Level 2 with a deviation of 2 would reach from 0 to 4; 0 is not among the levels
            // seen.
            levels.Add(wave[0]->Level());
        }
        const EnemyInstance& boss = *battle.EnemyWaves[2].at(0);
        // The given enemy has level 0 in the configuration and takes the common level of 2 without
        // a deviation.
        EXPECT_EQ(boss.Level(), 2);
        EXPECT_EQ(boss.CurrentTurnsToAttack(), 2);
    }
    EXPECT_THAT(levels.Items(), testing::UnorderedElementsAre(1, 2, 3, 4));
    EXPECT_EQ(ground.Level.PredeterminedWaves[0].EnemyDefinitions[0]->Level, 0);  // the configuration is only read
}

TEST(Waves, WhoeverJoinsAHordeStandsWhereAnotherFellOrByTheCommonRulesAsInItsGivenWave) {
    BattleSetUp waves = CommonWaves();
    // Position 1 is just behind the opening brace, so the inserted text has to end in a comma.
    waves.Config.insert(1, R"("levelProperties": [{"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 9,
                                                   "minimumEnemiesInBattle": 2}],)");
    TestGround ground(waves);
    for (const bool isHouse : {true, false}) {
        ground.Config->HouseRules = isHouse;
        TestBattle battle(ground, 1);
        // Bound before the blow, so the addresses can later tell the newcomer from the one who
        // fell.
        const EnemyInstance& fallen = battle.Enemy(0);
        battle.Enemy(0).CurrentHealth = 1;
        battle.Cast(0, fallen);
        EXPECT_NE(&battle.Enemy(0), &fallen);
        // 0 is the place of the fallen in the drawn pair, 2000 the place of big in the given wave.
        EXPECT_EQ(battle.Enemy(0).LeftPositionPerMil(), isHouse ? 0 : 2000);
    }
}

TEST(Waves, ASlotThatNoEnemyFitsIsNamed) {
    TestGround ground(CommonWaves());
    ground.Level.CommonEnemyIds = {"big"};
    // The waves are drawn while the battle is being built, so the constructor itself throws.
    EXPECT_THAT([&] { TestBattle battle(ground, 1); },
                testing::ThrowsMessage<GameLogicException>("No enemy of size 2 for slot 0 of level province_1/0"));
}

TEST(Waves, AHardLevelHidesOneAssassinInAWaveAndNoneInPlaceOfABoss) {
    TestGround ground(CommonWaves("province_1_hardmode"));
    ProvinceConfiguration province;
    province.Id = "province_1";
    province.AssassinEnemyProbabilityPerMil = 1000;
    province.TrainerHeroReward.Create();
    province.TrainerWeaponReward.Create();
    JsonNode provinces;
    provinces.Add(JsonHandler::Write(province));
    // The map is put together as JSON and read back, so province_1 enters it as it would from a
    // stored configuration. The hard province is then added by hand under its own key, still with
    // the Id province_1; the object can be moved from there, as its JSON form was taken before.
    JsonNode map = JsonHandler::Write(MapConfiguration());
    map.SetField("provincesSeason1", provinces);
    ground.Config->Map = JsonHandler::Read<std::shared_ptr<MapConfiguration>>(map);
    ground.Config->Map->AllProvinces.Add("province_1_hardmode",
                                         std::make_shared<ProvinceConfiguration>(std::move(province)));

    const TestBattle battle(ground, 1);
    // At 1000 per mil an assassin is certain. He takes the first slot of each drawn wave, while
    // the given wave keeps big.
    EXPECT_EQ(battle.EnemyWaves[0][0]->IdConfig(), "ninja");
    EXPECT_NE(battle.EnemyWaves[0][1]->IdConfig(), "ninja");
    EXPECT_EQ(battle.EnemyWaves[1][0]->IdConfig(), "ninja");
    EXPECT_EQ(battle.EnemyWaves[2][0]->IdConfig(), "big");

    // Without an assassin to draw from, the wave is still filled, by the common enemies.
    ground.Config->Battle->Enemies.Remove("ninja");
    EXPECT_NE(TestBattle(ground, 1).EnemyWaves[0][0]->IdConfig(), "ninja");
}

TEST(Waves, FirstAttacksAreStaggeredAndRewardsSharedWithTheRestForTheLast) {
    TestBattle battle({.Waves = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}}});
    EXPECT_THAT(battle.GetRandomStartingTurnsToAttack(1, false), ElementsAre(1));
    // Four different values are required among the five, so first attacks spread over turns 1 to
    // 4; the bounds 5, 4, 3, 2 in the draws are those of a shuffle of five.
    EXPECT_THAT(battle.GetRandomStartingTurnsToAttack(5, false), testing::IsSupersetOf({1, 2, 3, 4}));
    EXPECT_THAT(battle.Draws, ElementsAre("int(4)", "int(5)", "int(4)", "int(3)", "int(2)"));

    battle.Clear();
    std::vector<int32_t> shares;
    battle.DistributeSingleRewardType(10, battle.CurrentEnemies(), 9,
                                      [&](auto&, int32_t share) { shares.push_back(share); });
    // 10 shared by 3 gives 3 each, and the last one gets the remaining 1 as well.
    EXPECT_THAT(shares, ElementsAre(3, 3, 4));
    // One draw for each enemy, its bound shrinking with the enemies left; the last is drawn
    // although the bound is 1.
    EXPECT_THAT(battle.Draws, ElementsAre("int(3)", "int(2)", "int(1)"));
}

TEST(LevelProperties, BoostAFamilyAndGiveEffectsAtTheStartAndEveryFewTurns) {
    TestBattle battle({.Config = R"({"families": [{"id": "crew"}],
        "heroes": [{"id": "red", "families": ["crew"]}, {"id": "green", "families": ["crew"]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
                          {"id": "numb", "statusEffect": "Paralyze", "buff": "MinorDebuff"},
                          {"id": "loud", "statusEffect": "Taunt", "buff": "PassiveBuff"}],
        "levelProperties": [
            {"id": "a", "propertyType": "FamilyBoost", "familyId": "crew", "attackMultiplierPerMil": 1100,
             "attackMultiplierIncrementPerFamilyMemberPerMil": 50, "defenseMultiplierPerMil": 1000},
            {"id": "b", "propertyType": "StartingStatusEffect", "enemyStatusEffectId": "loud"},
            {"id": "c", "propertyType": "StatusEffectOverTime", "turnsDelay": 1, "statusEffects": [
                {"id": "hush", "sideAffected": "Heroes", "statusTargetType": "Blue", "turns": 1}]},
            {"id": "d", "propertyType": "EffectsOnSpecialFamilyBoost", "familyId": "crew", "activationPerMil": 1000,
             "statusEffectId": "numb", "typeOfTarget": "Single", "turns": 1, "resetAttackTurnsDelay": 2}]})"});
    // Two heroes are crew: 1100 per mil and one increment of 50 for the second make 1150, so 100
    // becomes 115. Hero 2 is outside the family.
    EXPECT_EQ(battle.Hero(1).Attack, 115);
    EXPECT_EQ(battle.Hero(2).Attack, 100);
    EXPECT_TRUE(battle.Enemy(0).HasTaunt());

    battle.SkipTurn();
    EXPECT_THAT(battle.Log.Steps(), Not(Contains("hero2 +hush")));
    battle.SkipTurn();
    EXPECT_THAT(battle.Log.Steps(), Contains("hero2 +hush"));

    battle.Cast(0, battle.Enemy(0));
    EXPECT_EQ(battle.Log.Steps().back(), "enemy0 HunterStun");
    EXPECT_TRUE(battle.Enemy(0).HasStatusEffect(StatusEffectType::Paralyze));
    EXPECT_EQ(battle.Enemy(0).CurrentTurnsToAttack(), 3);
}

TEST(LevelProperties, TheEnemiesOfEachWaveBeginWithTheLevelsEffects) {
    TestBattle battle({.Config = R"({"statusEffects": [{"id": "loud", "statusEffect": "Taunt", "buff": "PassiveBuff"}],
        "levelProperties": [{"id": "a", "propertyType": "MultipleStartingStatusEffects",
                             "statusEffects": [{"statusEffectId": "loud"}]}]})",
                       .Waves = {{{"dummy", 0}}, {{"dummy", 0}}}});
    EXPECT_TRUE(battle.Enemy(0).HasTaunt());
    battle.Enemy(0).CurrentHealth = 1;
    battle.Cast(0, battle.Enemy(0));
    // Full health shows that this is the enemy of the second wave, not the one brought down to 1.
    EXPECT_EQ(battle.Enemy(0).CurrentHealth, 1000);
    EXPECT_TRUE(battle.Enemy(0).HasTaunt());
}

TEST(LevelProperties, AnEffectEveryFewTurnsSparesTheFamilyThatResistsIt) {
    TestBattle battle({.Config = R"({"families": [{"id": "crew"}], "heroes": [{"id": "red", "families": ["crew"]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
        "levelProperties": [{"id": "a", "propertyType": "StatusEffectOverTime", "resistedFamilyId": "crew",
            "statusEffects": [{"id": "hush", "sideAffected": "Heroes", "statusTargetType": "All", "turns": 1}]}]})"});
    battle.SkipTurn();
    EXPECT_FALSE(battle.Hero(0).HasStatusEffect(StatusEffectType::Silence));
    // Shows that the effect did come this turn and hero 0 was passed over.
    EXPECT_TRUE(battle.Hero(1).HasStatusEffect(StatusEffectType::Silence));
}

}  // namespace
}  // namespace morvik
