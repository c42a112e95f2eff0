/*
 * Plays casts, items, minions and replaced forms in small battles and compares the logged steps,
 * the random draws and the state left behind. A test builds a TestBattle from a piece of JSON,
 * prepares the characters, often with Give, acts, and then reads Log, Draws or the characters.
 * Many cast tests go through EffectsOfCast, which clears the battle first, so that the steps
 * belong to one cast. Draws are kept as text such as "bool(1000)", so where a test lists them all,
 * an extra roll or another order fails it even if the outcome stays the same.
 */
#include <gmock/gmock.h>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/model/items/item_data.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::Contains;
using testing::ElementsAre;

// Near enough to each other that a special of the type NearToTargetMinor aimed at the middle one
// reaches both others.
const std::vector<std::vector<Foe>> ThreeInARow = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}};

// The steps of a cast, without the first, which takes the caster's mana.
std::vector<std::string> EffectsOfCast(TestBattle& battle, int32_t hero, const CharacterInstance& target) {
    // Without this, records of earlier acts would come first and Records[0] would not belong to
    // this cast.
    battle.Clear();
    battle.Cast(hero, target);
    std::vector<std::string> steps = battle.Log.Steps();
    // The step that is cut off below is checked here. If the mana were taken later, an effect
    // would otherwise vanish from the result unnoticed. The cast must leave at least one record.
    EXPECT_TRUE(battle.Log.Records[0]->ResetManaAction);
    return {steps.begin() + 1, steps.end()};
}

// The blow reaches the neighbours too, while the silence goes to a single target. Chances of 1000
// per mil make the curse and the support attacks certain, and "brute" lets an enemy cast the same
// special.
constexpr const char* Splash = R"({
    "characterSpecials": [{"id": "strike", "typeOfTarget": "NearToTargetMinor",
        "statusEffects": [{"id": "hush", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 2}]}],
    "statusEffects": [
        {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
        {"id": "loud", "statusEffect": "Taunt", "buff": "MinorBuff"},
        {"id": "hidden", "statusEffect": "Stealth", "buff": "MinorBuff"},
        {"id": "trail", "statusEffect": "Track", "buff": "MinorDebuff"},
        {"id": "firm", "statusEffect": "ResistSpecialBlocking", "buff": "MinorBuff"},
        {"id": "puppet", "statusEffect": "Possession", "buff": "MinorDebuff"},
        {"id": "mirror", "statusEffect": "ElementMirror", "buff": "MinorBuff", "element": "Red", "damageDeflectionPerMil": 1000},
        {"id": "jinx", "statusEffect": "SpecialSkillCurse", "buff": "MinorDebuff", "triggerChancePerMil": 1000},
        {"id": "wingman", "statusEffect": "SpecialSupportAttack", "buff": "MinorBuff", "supportChancePerMil": 1000},
        {"id": "grudge", "statusEffect": "SpecialSupportRevenge", "buff": "MinorBuff", "supportChancePerMil": 1000}],
    "enemies": [{"id": "brute", "specialIds": ["strike"]}]})";

TEST(Casts, TheMainTargetTakesTheFullBlowAndItsNeighboursHalf) {
    TestBattle battle({.Config = Splash, .Waves = ThreeInARow});
    // The neighbours take 150 / 2 = 75. The silence comes after all the blows and only to the main
    // target.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(1)),
                ElementsAre("enemy0 Damage 75", "enemy1 Damage 150", "enemy2 Damage 75", "enemy1 +hush"));
    EXPECT_EQ(battle.Hero(0).CurrentMana, 0);
    // A cast does not use up the turn: OnUserTurnStarts is called again, but the count stays at 0.
    EXPECT_EQ(battle.CurrentTurn, 0);
    EXPECT_THAT(battle.Log.Calls, ElementsAre("CastHeroSpecial", "OnUserTurnStarts"));
}

TEST(Casts, ATaunterProtectsTheOthersFromEveryEffectOfTheCast) {
    TestBattle battle({.Config = Splash, .Waves = ThreeInARow});
    battle.Give(battle.Enemy(2), "loud");
    // The aim stays on enemy1, so the taunter is still only a neighbour and takes 75, not 150. No
    // "+hush" follows, because its single target enemy1 is protected.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(1)),
                ElementsAre("enemy0 Protected", "enemy1 Protected", "enemy2 Taunt", "enemy2 Damage 75"));
}

TEST(Casts, AMissIsRolledOnceForEachTargetAlsoForAHiddenOne) {
    TestBattle battle({.Config = Splash});
    battle.Give(battle.Enemy(0), "hidden");
    // One step stands for the whole cast: neither the blow nor the silence is tried after it.
    // Below, "trail" on the same enemy lets the blow through in spite of the stealth.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)), ElementsAre("enemy0 Stealth"));
    TestBattle hunt({.Config = Splash});
    for (const char* id : {"trail", "hidden"}) hunt.Give(hunt.Enemy(0), id);
    EXPECT_THAT(EffectsOfCast(hunt, 0, hunt.Enemy(0)), Contains("enemy0 Damage 150"));

    // This special has two things to do, a blow and the removal of buffs. One miss covers both, so
    // there is one step and one draw.
    TestBattle clumsy({.Config = R"({"characterSpecials": [{"id": "strike", "directSpecialEffectMissChancePerMil": 999,
        "buffToRemove": "All"}]})"});
    EXPECT_THAT(EffectsOfCast(clumsy, 0, clumsy.Enemy(0)), ElementsAre("enemy0 Missed"));
    EXPECT_THAT(clumsy.Draws, ElementsAre("bool(999)"));
}

TEST(Casts, AMirrorSendsBlowAndDebuffBack) {
    TestBattle battle({.Config = Splash});
    battle.Give(battle.Enemy(0), "mirror");
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)), Contains("enemy0 Reflected"));
    EXPECT_EQ(battle.Enemy(0).CurrentHealth, 1000);
    // The whole blow comes back: 1000 - 150 = 850.
    EXPECT_EQ(battle.Hero(0).CurrentHealth, 850);

    // With the mana filled, only the silence can refuse the cast, which proves that the debuff
    // came back as well. "firm" then opens the special again.
    battle.Hero(0).CurrentMana = 100;
    EXPECT_EQ(battle.CanPerformAction(UseHeroSpecialAction(0, 0, 0, 0, true)), BattleActionResultCode::Silenced);
    battle.Give(battle.Hero(0), "firm");
    EXPECT_EQ(battle.CanPerformAction(UseHeroSpecialAction(0, 0, 0, 0, true)), BattleActionResultCode::Ok);
}

TEST(Casts, ACurseTurnsTheCastOnATaunterOfTheOwnSide) {
    TestBattle battle({.Config = Splash});
    battle.Give(battle.Hero(0), "jinx");
    battle.Give(battle.Hero(4), "loud");
    // The taunter becomes the main target and takes the full 150, while his neighbour hero3 is
    // protected. The silence is meant for enemies but lands on hero4: the sides are turned for the
    // whole cast, not just for the blow.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)),
                ElementsAre("hero0 Cursed", "hero3 Protected", "hero4 Taunt", "hero4 Damage 150", "hero4 +hush"));
    EXPECT_THAT(battle.Draws, testing::IsSupersetOf({"bool(1000)", "int(1)"}));
}

TEST(Casts, ACurseWithNobodyToTurnOnLeavesTheCastAsItWas) {
    TestBattle battle({.Config = R"({
        "characterSpecials": [{"id": "strike", "directEffects": [
            {"effectType": "EatMinions", "basePowerMultiplierPerMil": 1000, "powerMultiplierIncrementPerLevelPerMil": 0}],
            "statusEffects": [{"id": "hush", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 2}]}],
        "statusEffects": [
            {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
            {"id": "jinx", "statusEffect": "SpecialSkillCurse", "buff": "MinorDebuff", "triggerChancePerMil": 1000}]})"});
    battle.Give(battle.Hero(0), "jinx");
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)), ElementsAre("enemy0 EatMinions", "enemy0 +hush"));
    // The curse did get its roll, though it left no "Cursed" step above.
    EXPECT_THAT(battle.Draws, Contains("bool(1000)"));
}

TEST(Casts, TheStagesOwnSpecialPaysForTheLastEnemyOfAWaveAndLetsAHordeFollow) {
    constexpr const char* Special =
        R"({"id": "fair", "propertyType": "EventSpecial", "specialId": "strike", "maxMana": 0})";
    const std::string horde =
        R"({"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 3, "minimumEnemiesInBattle": 1})";
    // Both rounds expect the same numbers for different reasons. Without the horde the one living
    // enemy comes from the second wave; with it, the horde sends the next enemy to keep its
    // minimum of 1 in battle.
    for (const std::string& rules : {std::string(Special), Special + (", " + horde)}) {
        TestBattle battle({.Config = R"({"levelProperties": [)" + rules + "]}", .Waves = {{{"dummy"}}, {{"dummy"}}}});
        battle.Enemy(0).CurrentHealth = 1;
        battle.Enemy(0).FoodRewardOnDefeat = 30;
        battle.Act<UseEventSpecialAction>();
        EXPECT_EQ(battle.FoodReward, 30);
        EXPECT_EQ(battle.EnemiesKilledCount, 1);
        EXPECT_EQ(battle.EnemiesAliveInCurrentWaveCount(), 1);
    }
}

TEST(Casts, AutomaticPlayKeepsAHostileSpecialWhileAHordeHasNobodyOnTheField) {
    TestBattle battle({.Config = R"({
        "characterSpecials": [{"id": "strike", "directEffects": [],
            "statusEffects": [{"id": "loud", "sideAffected": "Heroes", "statusTargetType": "Single", "turns": 2}]}],
        "statusEffects": [{"id": "loud", "statusEffect": "Taunt", "buff": "MinorBuff"}],
        "levelProperties": [{"id": "horde", "propertyType": "Horde", "totalEnemiesCount": 5}]})"});
    HeroInstance& hero = battle.Hero(0);
    hero.CurrentMana = hero.MaxMana;
    AutoPlayer player(battle, DeterministicRandom::WithSeed(1));
    EXPECT_NE(player.HeroSpecialAction(hero, BattleLogic::NoTargetIndex, true), nullptr);

    battle.Enemy(0).SetCurrentHealth(0);
    // The wave still counts as alive and the special still has valid targets, so neither of these
    // checks can be what makes the player hold the special back below.
    ASSERT_TRUE(battle.EnemiesAliveInCurrentWave() && player.HasValidSpecialTargets(hero, false));
    EXPECT_EQ(player.HeroSpecialAction(hero, BattleLogic::NoTargetIndex, true), nullptr);
}

TEST(Casts, AutomaticPlayEndsItsTurnThoughTheSpecialsFillEachOther) {
    // Each cast gives all heroes 1000 per mil of their mana, so a lack of mana would not stop the
    // player. Five actions must leave the turn where it is, and the sixth must end it.
    TestBattle battle({.Config = R"({"characterSpecials": [{"id": "strike", "sideAffected": "Heroes",
        "typeOfTarget": "All", "targetManaIncrementPerMil": 1000,
        "directEffects": [{"effectType": "Heal", "basePowerMultiplierPerMil": 1000,
                           "powerMultiplierIncrementPerLevelPerMil": 0}]}]})"});
    for (HeroInstance* hero : battle.HeroInstances) hero->CurrentMana = hero->MaxMana;
    AutoPlayer player(battle, DeterministicRandom::WithSeed(1));
    for (int turn = 0; turn < 3; turn++) {
        for (int cast = 0; cast < 5; cast++) battle.PerformAction(*player.NextAction());
        EXPECT_EQ(battle.CurrentTurn, turn);
        battle.PerformAction(*player.NextAction());
        EXPECT_EQ(battle.CurrentTurn, turn + 1);
    }
}

TEST(Casts, AlliesJoinAHostileSpecialAndOpponentsAnswerIt) {
    TestBattle battle({.Config = Splash, .Waves = {{{"brute", 0}}}});
    battle.Give(battle.Hero(0), "wingman");
    battle.Give(battle.Hero(3), "wingman");
    battle.Give(battle.Enemy(0), "grudge");
    // hero0 has "wingman" too but does not join his own cast, so only one ally attack of 50
    // follows. The enemy's answer goes to the caster.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)),
                ElementsAre("enemy0 Damage 150", "enemy0 +hush", "enemy0 Damage 50 SupportAttack",
                            "hero0 Damage 50 SupportAttack"));
    // Records still holds the mana step that EffectsOfCast cuts off: 0 is the mana, 1 the blow, 2
    // the silence, 3 the ally's attack.
    EXPECT_EQ(battle.Log.Records[3]->Source, &battle.Hero(3));
}

TEST(Casts, AnEnemyAimsAtTheTaunterAndThenWaitsATurnLonger) {
    TestBattle battle({.Config = Splash, .Waves = {{{"brute", 0}}}});
    battle.Give(battle.Hero(1), "loud");
    ASSERT_TRUE(battle.CastAsEnemy(0));
    // The taunter takes 150. His neighbours would get half of it but are protected, so they stay
    // at 1000.
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(1000, 850, 1000, 1000, 1000));
    EXPECT_EQ(battle.Enemy(0).CurrentTurnsToAttack(), 2);

    battle.Give(battle.Enemy(0), "hush");
    EXPECT_FALSE(battle.CastAsEnemy(0));
}

TEST(Casts, APossessedHeroStrikesHisOwnSideByHimself) {
    // With one hero his own side is only himself, so his strike shows in his own health: 1000 - 50
    // = 950.
    TestBattle battle({.Config = Splash, .Heroes = {"red"}});
    battle.Give(battle.Hero(0), "puppet");
    battle.SkipTurn();
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(1000)) << "not without mana";
    battle.Hero(0).CurrentMana = 100;
    battle.SkipTurn();
    EXPECT_THAT(battle.HeroHealths(), ElementsAre(950));
    EXPECT_EQ(battle.Hero(0).CurrentMana, 0);
}

TEST(Casts, HeroesAndTargetsThatAreNotThereDoNoHarm) {
    TestBattle battle({.Config = Splash});
    battle.Give(battle.Hero(1), "wingman");
    // The five heroes have the indexes 0 to 4, so 5 names nobody. Here all arguments are written
    // out; Act below supplies the first two itself.
    EXPECT_EQ(battle.CanPerformAction(UseHeroSpecialAction(0, 0, 5, 0, true)), BattleActionResultCode::NoSpecialPower);
    EXPECT_EQ(battle.CanPerformAction(UseHeroSpecialAction(0, 0, 0, 0, true)), BattleActionResultCode::NotEnoughMana);
    // Only enemy 0 exists; these indexes lie below it, just beside it and far beyond it. The mana
    // is filled each time, so that its lack cannot be what spares the enemy, and "wingman" gives
    // an ally the chance to join against the same index.
    for (const int32_t index : {-7, -1, 1, INT32_MAX}) {
        battle.Hero(0).CurrentMana = 100;
        battle.Act<UseHeroSpecialAction>(0, index, true);
    }
    EXPECT_THAT(battle.EnemyHealths(), ElementsAre(1000));
}

TEST(Casts, AFamilyFollowsUpForFreeAndOnlyTheOwnSpecialCarriesTheWeaponsEffect) {
    // "idle" stands first and has no special, so the search has to go on to "crew".
    TestBattle battle({.Config = R"({
        "families": [{"id": "crew", "familySpecialId": "strike", "specialTriggerChancePerMil": 1000}, {"id": "idle"}],
        "heroes": [{"id": "red", "families": ["idle", "crew"]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
        "weapons": [{"id": "red", "passiveProperty": {"weaponPassive": "StatusEffectOnSpecialAttack",
                                                      "statusEffectIds": ["hush"], "statusEffectTurnsDuration": 2}}]})"});
    // No "+hush" follows the second blow, since the family's special does not carry the weapon's
    // effect. A second payment of mana would show as one more step.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)),
                ElementsAre("enemy0 Damage 150", "enemy0 +hush", "enemy0 Damage 150"));
    // The blow, the target's resistance, the one family that has a special, its blow.
    EXPECT_THAT(battle.Draws, ElementsAre("range(149, 151)", "bool(0)", "bool(1000)", "range(149, 151)"));
}

TEST(Casts, AnEffectThatNeedsArmourRemembersTheArmourThatTheBlowBroke) {
    TestBattle battle({.Config = R"({
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
        "specialProperties": [{"id": "rust", "propertyType": "ArmorDependentStatusEffects",
                               "applyStatusEffectsIfTargetHasArmor": true, "checkStatusEffectTargetsIndividually": true}],
        "characterSpecials": [{"id": "strike", "typeOfTarget": "All", "propertyIds": ["rust"],
            "statusEffects": [{"id": "hush", "sideAffected": "Enemies", "statusTargetType": "All", "turns": 2}]}]})",
                       .Waves = {{{"dummy", 0}, {"dummy", 2000}}}});
    battle.Enemy(1).CurrentArmor = 10;
    // The blow of 150 takes the 10 armour and 140 health, so no armour is left when the silence is
    // due. It is still given, because the armour before the blow counts. enemy0 had none and gets
    // no silence: each target is judged for itself.
    EXPECT_THAT(EffectsOfCast(battle, 0, battle.Enemy(0)),
                ElementsAre("enemy0 Damage 150", "enemy1 Damage 140 armor 10", "enemy1 +hush"));
}

constexpr const char* Supplies = R"({
    "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
    "items": [
        {"id": "kit", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "NearToTargetMinor",
         "directSpecialEffectType": "Heal", "healthPoints": 501},
        {"id": "salts", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "Single",
         "directSpecialEffectType": "Revival", "healthPoints": 200, "manaRestoredPerMil": 255},
        {"id": "flash", "itemType": "Battle", "typeOfTarget": "All", "directSpecialEffectType": "Damage", "healthPoints": 30,
         "statusEffects": ["hush"], "statusEffectTurns": 2, "uniqueEffect": "ResetAttackTurns"},
        {"id": "whirl", "itemType": "Battle", "sideAffected": "Board", "uniqueEffect": "ReshuffleBoard"}]})";

TEST(Items, AKitHealsWhoNeedsItUntilTheStockIsGone) {
    TestBattle battle({.Config = Supplies});
    battle.Hero(1).CurrentHealth = battle.Hero(2).CurrentHealth = 100;
    battle.Act<UseItemAction>("kit", 1, false);
    // hero1 gets the full 501 and his neighbour half, 250.5 cut to 250. hero0 is a neighbour too,
    // but at full health he needs nothing and gets no step.
    EXPECT_THAT(battle.Log.Steps(), ElementsAre("hero1 Heal 501", "hero2 Heal 250"));
    EXPECT_THAT(battle.Log.Calls, ElementsAre("UseItem", "OnUserTurnStarts"));
    // One kit is left after the first use, so the second empties the stock and a third is refused.
    EXPECT_EQ(battle.Items.Item("kit")->Amount, 1);

    battle.Act<UseItemAction>("kit", 1, false);
    EXPECT_EQ(battle.CanPerformAction(UseItemAction(0, 0, "kit", 1, false)), BattleActionResultCode::NotEnoughItems);
    EXPECT_EQ(battle.CanPerformAction(UseItemAction(0, 0, "cake", 1, false)), BattleActionResultCode::UnknownItem);
}

TEST(Items, ReviveHurtDelayAndShuffle) {
    TestBattle battle({.Config = Supplies});
    battle.Hero(3).CurrentHealth = 0;
    battle.Act<UseItemAction>("salts", 3, false);
    battle.Act<UseItemAction>("salts", 3, false);
    battle.Act<UseItemAction>("flash", 0, true);
    // The second salts find hero3 alive: they add no health but give the mana once more. The flash
    // gives its silence before its damage.
    EXPECT_THAT(battle.Log.Steps(),
                ElementsAre("hero3 Revival 200 mana 26", "hero3 Revival mana 26", "enemy0 +hush", "enemy0 Damage 30"));
    EXPECT_EQ(battle.Enemy(0).CurrentTurnsToAttack(), 2);

    battle.Act<UseItemAction>("whirl", BattleLogic::NoTargetIndex, false);
    EXPECT_THAT(battle.Log.Calls, Contains("ShuffleElements"));
    // Four items were used and the turn is still the first.
    EXPECT_EQ(battle.CurrentTurn, 0);
}

// "plate" acts once, when the drone is summoned, and on the owner's side. "jam" and "zap" name no
// such trigger and act when a turn passes.
constexpr const char* Summoner = R"({
    "characterSpecials": [{"id": "call", "sideAffected": "Heroes", "typeOfTarget": "Single", "summonedMinionId": "drone",
                           "summonedMinionSideAffected": "Heroes", "summonedMinionTargetType": "Single"}],
    "heroes": [{"id": "red", "specialId": "call"}],
    "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
    "minions": [{"id": "drone", "minionType": "Ally", "healthPercentPerMil": 100,
                 "effects": [{"id": "jam"}, {"id": "zap"}, {"id": "plate"}]}],
    "minionEffects": [
        {"id": "zap", "effectType": "Damage", "attackPerMil": 900, "absorbDamagePerMil": 500, "absorbTargetType": "Single"},
        {"id": "jam", "effectType": "AddStatusEffects", "statusEffects": [
            {"id": "hush", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 3}]},
        {"id": "plate", "effectType": "Armor", "effectTrigger": "Summon", "sideAffected": "Heroes", "armorPoints": 15}]})";

TEST(Minions, ActEachTurnOnOneTargetAndTheOldestMakesRoom) {
    TestBattle battle({.Config = Summoner, .Heroes = {"red"}, .Waves = ThreeInARow});
    battle.Hero(0).CurrentHealth = 500;
    battle.Cast(0, battle.Hero(0));
    EXPECT_EQ(battle.Hero(0).CurrentArmor, 15);
    EXPECT_THAT(battle.Draws, ElementsAre("int(3)"));  // a target is drawn even for an effect on the owner

    battle.Clear();
    battle.SkipTurn();
    const auto isSilenced = [&](int32_t enemy) {
        return battle.Enemy(enemy).HasStatusEffect(StatusEffectType::Silence);
    };
    // The target is drawn at random, so any of the three may be the silenced one.
    EXPECT_TRUE(isSilenced(0) || isSilenced(1) || isSilenced(2));
    EXPECT_THAT(battle.EnemyHealths(), Contains(960));
    // "zap" took 40 health (1000 to 960) and gives back 500 per mil of it: 500 + 20 = 520.
    EXPECT_EQ(battle.Hero(0).CurrentHealth, 520);

    // One drone is there already. The second finds room (-1), the third takes the place of drone 1
    // and the fourth that of drone 2, so a hero keeps two at most.
    for (const int32_t replaced : {-1, 1, 2}) {
        battle.Cast(0, battle.Hero(0));
        EXPECT_EQ(battle.Log.Records.Items().back()->MinionToReplace, replaced);
    }
    EXPECT_EQ(battle.Hero(0).Minions.front()->InstanceId, 4);
    EXPECT_EQ(battle.Hero(0).AliveMinions(), 2);
}

TEST(Forms, AReplacementTakesThePlaceUntilTheOriginalReturns) {
    TestBattle battle({.Config = R"({"alternativeForms": [{"id": "robot", "inheritedBaseHealthPercentagePerMil": 300,
                                                           "maximumBaseHealth": 5000}]})",
                       .Waves = {{{"", 0}, {"dummy", 2000}}}});
    // The same steps for a hero and an enemy: the replacement has to be found under the side and
    // index of its original.
    for (CharacterInstance* original : CharacterList{&battle.Hero(2), &battle.Enemy(1)}) {
        CharacterInstance& robot = battle.ReplaceCharacter(*original, "robot");
        EXPECT_EQ(battle.GetCharacter(original->IsEnemy(), original->Index), &robot);
        // 300 per mil of 1000 health, well below the cap of 5000.
        EXPECT_EQ(robot.MaxHealth, 300);
        EXPECT_EQ(robot.Element(), original->Element());

        // The first return gives a record about the original. After it the robot no longer holds
        // the place, so a second return has nothing to do and gives null.
        EXPECT_EQ(battle.ReturnOriginalCharacterIfNeeded(robot)->Target, original);
        EXPECT_EQ(battle.GetCharacter(original->IsEnemy(), original->Index), original);
        EXPECT_EQ(battle.ReturnOriginalCharacterIfNeeded(robot), nullptr);
    }
}

}  // namespace
}  // namespace morvik
