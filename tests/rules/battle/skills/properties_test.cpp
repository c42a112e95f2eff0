/*
 * Casts one special with one property at a time in a small staged battle and compares healths,
 * armour, minions and status effects with literal expectations. CastLab builds the configuration
 * from text fragments, hands it to TestBattle and then arranges the field; a test picks a target,
 * calls Cast and reads the result back. The table tests make a new CastLab for each row, so no
 * state passes between rows, while a few tests cast twice in one lab on purpose. Rows that need a
 * chance to come up set it to 1000 per mil, so exact numbers can be expected. The last test
 * configures a TestBattle itself, to go through a level property instead of a hero's cast.
 */
#include <gtest/gtest.h>

#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using Healths = std::vector<int32_t>;

// The strike (150 damage) with one property and other changes, against
//   enemy 0: health 1000, the buff "pride"      heroes: health 500, 500, 500, 400 and a fallen one
//   enemy 1: health 600, "pride" and the debuff "hush"
//   enemy 2: health 100, armour 10
class CastLab : public TestBattle {
public:
    // The configuration has to be complete before the TestBattle base is constructed, so SetUpFor
    // is static and runs before the object exists. The field is changed afterwards, in the body.
    explicit CastLab(const std::string& property, const std::string& special = "")
        : TestBattle(SetUpFor(property, special)) {
        // Hero 4 starts at 0 so that the tables can show that heals pass over a fallen hero and
        // that revivals reach him.
        for (HeroInstance* hero : HeroInstances) hero->CurrentHealth = At(Healths{500, 500, 500, 400, 0}, hero->Index);
        Enemy(1).CurrentHealth = 600;
        // Health and armour together are 110, less than the strike's 150, so one cast at enemy 2
        // is a kill. A smaller hit loses 10 to the armour first: 50 damage leaves 60 health.
        Enemy(2).CurrentHealth = 100;
        Enemy(2).CurrentArmor = 10;
        // No number of turns is passed to Give; the expectations below show that these effects
        // start with three.
        Give(Enemy(0), "pride");
        Give(Enemy(1), "pride");
        Give(Enemy(1), "hush");
        Clear();
    }

    // minionId has to be listed under "minions" in SetUpFor, because the result of the lookup is
    // dereferenced at once.
    void Summon(CharacterInstance& owner, const char* minionId) {
        SummonMinion(owner, owner, *BattleConfig().Minions.Item(minionId), SpecialActions());
    }

    // With their turns: "hero0 pride3 enemy1 pride3 hush3".
    std::string Effects() const {
        // Heroes come before enemies, and the effects of one character keep the order in which it
        // holds them, so the expected strings depend on both orders.
        std::string text;
        for (const bool heroSide : {true, false}) {
            for (const CharacterInstance* one : GetCurrentCharacters(heroSide)) {
                // A character without effects is left out altogether, name included. The space
                // goes only between entries, so the text never starts with one.
                if (!one->GetStatusEffects().empty()) text += (text.empty() ? "" : " ") + NameOf(*one);
                for (const auto* effect : one->GetStatusEffects())
                    text += " " + effect->Id() + TextForm(effect->TurnsLeft);
            }
        }
        return text;
    }

private:
    // Both arguments are the inside of a JSON object, without braces or a leading comma. property
    // goes behind the id of "it", the one property of the strike, and special goes into the strike
    // itself, where it may be empty. A special with an empty "directEffects" list deals no 150
    // damage, which some tests use to see a property alone.
    static BattleSetUp SetUpFor(const std::string& property, const std::string& special) {
        return {.Config = R"({
            "statusEffects": [{"id": "pride", "statusEffect": "Charge", "buff": "MinorBuff"},
                {"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"},
                {"id": "itch", "statusEffect": "Toxic", "buff": "MinorDebuff"},
                {"id": "riposte", "statusEffect": "DamageDeflection", "buff": "MinorBuff", "damageDeflectionPerMil": 500},
                {"id": "undying", "statusEffect": "ReviveOnDeath", "buff": "MinorBuff", "reviveChancePerMil": 1000, "turnsDelay": 2}],
            "minions": [{"id": "pup", "minionType": "Ally", "healthPercentPerMil": 30},
                        {"id": "tick", "minionType": "Fiends", "healthPercentPerMil": 30}],
            "alternativeForms": [{"id": "bunny", "inheritedBaseHealthPercentagePerMil": 400, "maximumBaseHealth": 300}],
            "characterSpecials": [{"id": "strike", "propertyIds": ["it"])" +
                          (special.empty() ? "" : ", " + special) + R"(}], "specialProperties": [{"id": "it", )" +
                          property + "}]}",
                .Waves = {{{"dummy", 0}, {"dummy", 2000}, {"dummy", 4000}}}};
    }
};

// This fragment fits in both places that SetUpFor fills: as part of a property it is what the
// property hands out, and as the special it is the strike's own status effect.
const std::string GivesItch =
    R"("statusEffects": [{"id": "itch", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 2}])";

// The damage numbers fit one sum, a tenth of the power per mil less 50. The strike's 150 matches a
// power of 2000, an effect of 1000 per mil gives 100 - 50 = 50, and one of 3000 gives 250. The
// tile row has nothing taken off: two tiles of 100 per mil cost 20. Heals have another scale,
// where 70000 per mil restores 70.
TEST(SpecialProperties, WhatTheyDoToHealth) {
    struct Case {
        const char* Property;
        int32_t Target;
        Healths Enemies;
        // Rows that end after Enemies expect the heroes just as CastLab left them. A row that
        // needs Special must spell out Heroes too, since the fields are filled in order.
        Healths Heroes = {500, 500, 500, 400, 0};
        const char* Special = "";
    };
    // A kill is worth 40 health to each living hero. The cast at enemy 2 kills and gives 540, 540,
    // 540 and 440, with hero 4 still at 0; the cast at enemy 0 kills nobody and heals nothing.
    const char* const perKill =
        R"("propertyType": "EffectPerKill", "effectType": "Heal", "sideAffected": "Heroes", "effectPowerPerKillPerMil": 40000)";
    // Depends on the target having armour. Enemy 2 has 10, and the other two then lose 100 each:
    // 1000 plus one level step of 500 per mil is 150, less 50. Enemy 0 has none, so only the
    // strike lands.
    const char* const onArmor =
        R"("propertyType": "ApplyEffectOnArmor", "effectType": "Damage", "powerMultiplierPerMil": 1000, "powerMultiplierPerLevelPerMil": 500)";
    // Needs a debuff on the target. 100 per mil of 1000 maximum health is 100, cut to the cap of
    // 80, so enemy 1 with its hush ends at 600 - 150 - 80 = 370 and hero 0 gains 80. Enemy 0 bears
    // only a buff and loses no more than the strike's 150.
    const char* const steal =
        R"("propertyType": "DebuffHealthAndChargeSteal", "healthStealPerMil": 100, "healthStealCap": 80)";
    // Damage by current health counts from what the strike has left and rounds up: 101 per mil of
    // 850 is 85.85, taken as 86, and of 100 it is 11, of which armour stops 10. ReduceMaxHealth
    // would bring 1000 down to 500, but the floor of 550 per mil holds it at 550, and current
    // health is cut to match. The chain strikes lose 500 per mil of power with each jump and so
    // deal 150, 100 and 50. The bunny's 400 per mil of 1000 is capped at 300.
    const Case cases[] = {
        {R"("propertyType": "AdditionalDirectEffect", "effectType": "Damage", "basePowerMultiplierPerMil": 1000)",
         0,
         {800, 550, 60}},
        {R"("propertyType": "AdditionalDirectEffect", "effectType": "Heal", "sideAffected": "Heroes", "targetType": "Single", "basePowerMultiplierPerMil": 70000)",
         1,
         {1000, 450, 100},
         {570, 500, 500, 400, 0}},
        {R"("propertyType": "CurrentHealthBasedDamage", "currentHealthDamageMultiplierPerMil": 101)",
         0,
         {764, 539, 99}},
        {R"("propertyType": "DamageOnStatusEffect", "statusEffect": "Silence", "damage": 70)", 0, {850, 530, 100}},
        {R"("propertyType": "DamageOnStatusEffect", "statusEffect": "Charge", "damage": 70)", 0, {850, 600, 100}},
        {steal, 1, {1000, 370, 100}, {580, 500, 500, 400, 0}},
        {steal, 0, {850, 600, 100}},
        {onArmor, 2, {900, 500, 0}},
        {onArmor, 0, {850, 600, 100}},
        {perKill, 2, {1000, 600, 0}, {540, 540, 540, 440, 0}},
        {perKill, 0, {850, 600, 100}},
        {R"("propertyType": "EffectPerTile", "effectType": "Damage", "element": "Red", "powerPerTilePerMil": 100, "maxAmountOfTiles": 2)",
         0,
         {830, 600, 100}},
        {R"("propertyType": "EffectPerClearedStatusEffect", "effectType": "Heal", "sideAffected": "Heroes", "targetType": "Single", "effectPowerPerClearedStatusEffectPerMil": 30000)",
         0,
         {850, 600, 100},
         {560, 500, 500, 400, 0},
         R"("buffToRemove": "MinorBuff")"},
        {R"("propertyType": "ReduceMaxHealth", "reduction": 500, "minimumMaxHealthMultiplierPerMil": 550)",
         0,
         {550, 550, 100}},
        {R"("propertyType": "TargetSelectedByCurrentHealth", "effectType": "Damage", "typeOfTarget": "Single", "powerMultiplierPerMil": 3000)",
         1,
         {750, 450, 100}},
        {R"("propertyType": "MaxHealthBasedHeal", "effectType": "Heal", "sideAffected": "Heroes", "powerPerMil": 150)",
         0,
         {850, 600, 100},
         {650, 650, 650, 550, 0}},
        {R"("propertyType": "IncreasedHealForLowestHealthTarget", "healIncrement": 60)",
         0,
         {1000, 600, 100},
         {500, 500, 500, 460, 0},
         R"("sideAffected": "Heroes", "typeOfTarget": "All", "directEffects": [])"},
        {R"("propertyType": "BuffChainStrike", "consecutiveHitDamageReductionPerMil": 500)", 0, {850, 500, 60}},
        {R"("propertyType": "HasBuffChainStrike", "triggerChancePerMil": 1000, "extraHitReducedDamagePerMil": 500)",
         1,
         {900, 450, 60}},
        {R"("propertyType": "HasBuffChainStrike")", 0, {850, 600, 100}},
        {R"("propertyType": "ChainReviveWithSecondaryEffect", "maxHits": 1, "reviveChancePerMil": 1000, "healthReturnedPerMil": 250)",
         0,
         {850, 600, 100},
         {500, 500, 500, 400, 250}},
        {R"("propertyType": "Reincarnation", "alternativeFormId": "bunny")",
         0,
         {850, 600, 100},
         {500, 500, 500, 400, 300}},
        {R"("propertyType": "Reincarnation", "alternativeFormId": "bunny", "missChancePerMil": 1000)",
         0,
         {850, 600, 100}},
    };
    for (const Case& each : cases) {
        CastLab lab(each.Property, each.Special);
        // Hero 0 is the caster in every row, so a gain for a single hero shows in the first number
        // of Heroes.
        lab.Cast(0, lab.Enemy(each.Target));
        // Whole lists are compared, so damage or healing that strays to a character outside the
        // row's aim fails as well.
        EXPECT_EQ(lab.EnemyHealths(), each.Enemies) << each.Property;
        EXPECT_EQ(lab.HeroHealths(), each.Heroes) << each.Property;
    }
}

// With enemy 0 left alone chance has no choice. The second cast must do what the first did.
TEST(SpecialProperties, SeriesOfHits) {
    // Each sum is the strike's 150 and what follows it. With 250 per mil more at every hit the
    // power goes from 2000 to 2250 and 2500, which makes 150, 175 and 200. The support attack adds
    // two hits of 1000 per mil at 50 each, and the secondary effect adds three of 1100 per mil at
    // 60 each.
    const std::pair<const char*, int32_t> cases[] = {
        {R"("propertyType": "ChainStrike", "maxExtraHits": 2, "extraHitChancePerMil": 1000)", 3 * 150},
        {R"("propertyType": "IncreasingDamageChainStrike", "maxExtraHits": 2, "extraHitChancePerMil": 1000, "damageIncrementPerMil": 250)",
         150 + 175 + 200},
        {R"("propertyType": "CustomSupportAttack", "effectType": "Damage", "targetType": "NearToTarget", "sideAffected": "Heroes", "damageMultiplierPerMil": 1000)",
         150 + 2 * 50},
        {R"("propertyType": "ChainReviveWithSecondaryEffect", "maxHits": 3, "secondaryEffectType": "Damage", "secondaryEffectPowerMultiplierPerMil": 1100)",
         150 + 3 * 60},
    };
    for (const auto& [property, damage] : cases) {
        CastLab lab(property);
        lab.Enemy(1).CurrentHealth = lab.Enemy(2).CurrentHealth = 0;
        for (int cast = 0; cast < 2; cast++) {
            // Without the refill, the second series of 525 would find only 475 health left, and
            // the measured damage would come out too small.
            lab.Enemy(0).CurrentHealth = 1000;
            lab.Cast(0, lab.Enemy(0));
            EXPECT_EQ(1000 - lab.Enemy(0).CurrentHealth, damage) << property;
        }
    }
}

TEST(SpecialProperties, WhatTheyDoToStatusEffects) {
    struct Case {
        // The strings own their text because some rows are joined with GivesItch at run time; a
        // plain pointer would outlive the joined string.
        std::string Property;
        const char* Effects;  // after a cast at enemy 1
        std::string Special = "";
    };
    // This is the field as CastLab sets it up, expected where a property's condition is not met or
    // its list of effects is missing.
    const char* const unchanged = "enemy0 pride3 enemy1 pride3 hush3";
    // The target, enemy 1, is the only one with a debuff, so extending debuffs by 2 turns hush3
    // into hush5 and leaves both prides alone. Clearing by type with "All" reaches enemy 0 too.
    // The effect for armourless targets skips enemy 2 because of its 10 armour. A list with the
    // single id "itch" leaves a random choice nothing to vary. In the last row the itch is meant
    // for a single target, yet lands on all three that the chain hits.
    const Case cases[] = {
        {R"("propertyType": "StatusEffectSteal", "targetType": "Single", "stealToTargetType": "Single", "stealToSideAffected": "Heroes", "stealStatusEffectType": "MinorBuff")",
         "hero0 pride3 enemy0 pride3 enemy1 hush3"},
        {R"("propertyType": "ModifyStatusEffectDuration", "applyToBuffs": "Debuff", "turns": 2)",
         "enemy0 pride3 enemy1 pride3 hush5"},
        {R"("propertyType": "ClearStatusEffectsByType", "statusEffect": "Charge", "removalType": "All")",
         "enemy1 hush3"},
        {R"("propertyType": "ExtraStatusEffect", "requiredStatusEffect": "Silence", )" + GivesItch,
         "enemy0 pride3 enemy1 pride3 hush3 itch2"},
        {R"("propertyType": "ExtraStatusEffect", "requiredStatusEffect": "Taunt", )" + GivesItch, unchanged},
        {R"("propertyType": "ArmorSteal", "armorlessTargetStatusEffects": [{"id": "itch", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 2}])",
         "enemy0 pride3 itch2 enemy1 pride3 hush3 itch2"},
        {R"("propertyType": "ApplyStatusEffectOnBuffedTarget", "statusEffectId": "itch", "turns": 2)",
         "enemy0 pride3 enemy1 pride3 hush3 itch2"},
        {R"("propertyType": "RandomStatusEffects", "turns": 4, "statusEffectIds": ["itch"])",
         "enemy0 pride3 itch4 enemy1 pride3 hush3 itch4 enemy2 itch4"},
        {R"("propertyType": "RandomStatusEffects")", unchanged},
        {R"("propertyType": "HasBuffChainStrike", "triggerChancePerMil": 1000, "extraHitReducedDamagePerMil": 500, "applyStatusEffectsOnAllTargets": true)",
         "enemy0 pride3 itch2 enemy1 pride3 hush3 itch2 enemy2 itch2", GivesItch},
    };
    for (const Case& each : cases) {
        CastLab lab(each.Property, each.Special);
        lab.Cast(0, lab.Enemy(1));
        EXPECT_EQ(lab.Effects(), each.Effects) << each.Property;
    }
}

TEST(SpecialProperties, StolenArmourGoesToTheThief) {
    CastLab lab(R"("propertyType": "ArmorSteal", "armorStealAmount": 40)");
    // 200 is enough for both the strike's 150 and the full theft of 40, so neither is cut short.
    lab.Enemy(1).CurrentArmor = 200;
    lab.Cast(0, lab.Enemy(1));
    EXPECT_EQ(lab.Enemy(1).CurrentArmor, 200 - 150 - 40);
    // The theft is not limited to the target: it takes up to 40 from an enemy, which is the full
    // 40 from enemy 1 and the whole 10 of enemy 2.
    EXPECT_EQ(lab.Hero(0).CurrentArmor, 40 + 10) << "enemy 2 has no more";
}

TEST(SpecialProperties, WhoFallsToHisOwnCastStaysDownWhateverItSteals) {
    for (const char* const property :
         {R"("propertyType": "DebuffHealthAndChargeSteal", "healthStealPerMil": 100, "healthStealCap": 80)",
          R"("propertyType": "ArmorSteal", "armorStealAmount": 40)"}) {
        // The strike now hits all enemies and also returns 400 per mil of its damage, so the
        // caster has a heal coming besides the stolen health or armour. None of it may bring him
        // back.
        CastLab lab(property, R"("typeOfTarget": "All", "absorbTargetType": "Single", "absorbDamagePerMil": 400)");
        // Riposte throws back 500 per mil of the 150, which is 75 and far more than the 10 health
        // that hero 0 is given.
        lab.Give(lab.Enemy(0), "riposte");
        lab.Enemy(1).CurrentArmor = 200;
        lab.Hero(0).CurrentHealth = 10;
        lab.Cast(0, lab.Enemy(0));
        // Shows that the theft did take place, without which the checks below would prove little.
        // The strike alone leaves enemy 1 with 800 - 150 = 650 health and armour together; 40
        // stolen armour makes it 610, and 80 stolen health 570.
        EXPECT_LT(lab.Enemy(1).CurrentHealth + lab.Enemy(1).CurrentArmor, 600 + 200 - 150) << property;
        EXPECT_FALSE(lab.Hero(0).IsAlive()) << property;
        EXPECT_EQ(lab.Hero(0).CurrentArmor, 0) << property;
    }
}

TEST(SpecialProperties, ToxicSpreadsOnlyFromATargetThatBearsItAndOnlyTheSpecialsOwn) {
    const char* const spread = R"("propertyType": "SpreadToxic", "targetType": "NearToTarget")";
    CastLab lab(spread, GivesItch);
    lab.Cast(0, lab.Enemy(0));
    // The first cast only plants the itch. The target did not bear it beforehand, so nothing
    // spreads yet.
    EXPECT_EQ(lab.Effects(), "enemy0 pride3 itch2 enemy1 pride3 hush3");
    lab.Cast(0, lab.Enemy(0));
    // Now the target bears it from the cast before, and enemy 1 beside it is infected. Enemy 2 is
    // not next to the target and stays free.
    EXPECT_EQ(lab.Effects(), "enemy0 pride3 itch2 enemy1 pride3 hush3 itch2");

    // This special gives no itch of its own, so the one put on the target by Give stays where it
    // is.
    CastLab without(spread);
    without.Give(without.Enemy(0), "itch");
    without.Cast(0, without.Enemy(0));
    EXPECT_EQ(without.Effects(), "enemy0 pride3 itch3 enemy1 pride3 hush3");
}

TEST(SpecialProperties, MinionsAreEatenKilledAndSummoned) {
    CastLab eat(
        R"("propertyType": "EatMinionsWithEffectPerEatenMinion", "effectType": "Heal", "sideAffected": "Heroes", "targetType": "Single", "powerPerEatenMinionPerMil": 20000)");
    // Two pups at 20000 per mil are worth 20 health each, which lifts hero 0 from 500 to 540.
    eat.Summon(eat.Enemy(0), "pup");
    eat.Summon(eat.Enemy(0), "pup");
    eat.Cast(0, eat.Enemy(0));
    EXPECT_EQ(eat.Enemy(0).CurrentHealth, 850);
    EXPECT_EQ(eat.Hero(0).CurrentHealth, 540);

    CastLab kill(
        R"("propertyType": "FixedEffectPerMinionKilled", "sideAffected": "Heroes", "minionsToKillType": "Fiends", "effectType": "Armor", "powerPerKill": 40)");
    // The Fiends stand with heroes 1 and 2, so the property kills on the caster's own side. Two
    // kills at 40 make the 80 armour expected on hero 3.
    kill.Summon(kill.Hero(1), "tick");
    kill.Summon(kill.Hero(2), "tick");
    // Leaves room for the full 80, so that a lower limit cannot cut the sum.
    kill.Hero(3).MaxArmor = 500;
    kill.Cast(0, kill.Enemy(0));
    EXPECT_EQ(kill.Hero(1).AliveMinions(), 0);
    EXPECT_EQ(kill.Hero(3).CurrentArmor, 80);

    CastLab summon(R"("propertyType": "SummonMinionPerKill", "minionId": "pup", "targetType": "NearToTarget")");
    // This cast leaves enemy 0 alive at 850 and must summon nothing; the next one kills enemy 2.
    // Exactly one pup with hero 0 and one with his neighbour therefore also rules out a summons
    // without a kill.
    summon.Cast(0, summon.Enemy(0));
    summon.Cast(0, summon.Enemy(2));
    for (const int32_t hero : {0, 1, 2}) EXPECT_EQ(summon.Hero(hero).AliveMinions(), hero < 2 ? 1 : 0);
}

TEST(SpecialProperties, AClearedGhostStaysDown) {
    for (const std::string id : {"", "undying", "other"}) {
        CastLab lab(R"("propertyType": "ClearGhosts", "ghostEffectId": ")" + id + '"');
        // Undying revives with a chance of 1000 per mil after a delay of 2 turns, so an enemy
        // killed by the strike waits as a ghost unless the property clears it.
        lab.Give(lab.Enemy(2), "undying");
        lab.Cast(0, lab.Enemy(2));
        // The expected value is itself a comparison: the ghost may remain only where the property
        // names a different effect.
        EXPECT_EQ(lab.Enemy(2).IsGhost(), id == "other") << id;
    }
}

TEST(SpecialProperties, TheCommonestColourOfACodeDecides) {
    using enum ElementType;
    // The damage is 100 per mil of 1000 maximum health and 50 more for each repeat of the deciding
    // colour: 100 for no repeat, 150 for a pair, 250 for four. A pair gives 2 turns, four of a
    // kind 5, and no repeat gives no effect. Red and blue tie in the second and fourth codes, and
    // the colour that reaches two first decides: red at the third place, blue at the second.
    const std::tuple<std::vector<ElementType>, int32_t, const char*> cases[] = {
        {{Red, Green, Blue, Yellow}, 900, "enemy0 pride3 enemy1 pride3 hush3"},
        {{Blue, Red, Red, Blue}, 850, "hero0 pride2 enemy0 pride3 enemy1 pride3 hush3"},
        {{Red, Red, Red, Red}, 750, "hero0 pride5 enemy0 pride3 enemy1 pride3 hush3"},
        {{Blue, Blue, Red, Red}, 1000, "enemy0 pride3 enemy1 pride3 hush3"},  // blue has no effect in the list
    };
    for (const auto& [code, health, effects] : cases) {
        // Without direct effects the health shows the code's damage alone. The entry's own 0 turns
        // do not appear in the result, where the turns lie between the minimum of 2 and the
        // maximum of 5.
        CastLab lab(
            R"("propertyType": "CodeSlots", "baseMaxHealthDamagePerMil": 100, "maxHealthDamageIncrementPerElementPerMil": 50,
            "minStatusEffectTurns": 2, "maxStatusEffectTurns": 5,
            "statusEffects": [{"id": "pride", "sideAffected": "Heroes", "statusTargetType": "Single", "turns": 0}])",
            R"("directEffects": [])");
        // The code has to be in place before the cast, which takes its damage and effects from it.
        lab.CurrentCodeElements = code;
        lab.Cast(0, lab.Enemy(0));
        EXPECT_EQ(lab.Enemy(0).CurrentHealth, health);
        EXPECT_EQ(lab.Effects(), effects);
    }
}

TEST(SpecialProperties, AFullCodeIsCastAsTheLevelsSpecial) {
    TestBattle battle({.Config = R"({
        "levelProperties": [{"id": "code", "propertyType": "CodeElements", "maxElementCount": 2, "specialId": "override"}],
        "characterSpecials": [{"id": "override", "propertyIds": ["slots"]}],
        "statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff": "MinorDebuff"}],
        "specialProperties": [{"id": "slots", "propertyType": "CodeSlots", "baseMaxHealthDamagePerMil": 100,
            "maxHealthDamageIncrementPerElementPerMil": 50, "maxStatusEffectTurns": 5,
            "statusEffects": [{"id": "hush", "sideAffected": "Enemies", "statusTargetType": "All", "turns": 0}]}]})"});
    // A full code has two elements here, so the most it can do is 100 + 50 = 150 per mil, which
    // the text gives as 15 percent.
    EXPECT_EQ(battle.CurrentEventSpecial->GetParameterFormat("maxdamageeffect").Text(), "15");
    // Two elements reach maxElementCount, and equal ones earn the increment, so this is the
    // strongest code of this level.
    battle.CurrentCodeElements = {ElementType::Red, ElementType::Red};
    battle.Act<UseEventSpecialAction>();
    EXPECT_EQ(battle.Enemy(0).CurrentHealth, 850);
    // The 850 alone would also fit an ordinary strike of 150. The silence tells them apart, since
    // it comes from the slots of the override special.
    EXPECT_TRUE(battle.Enemy(0).HasStatusEffect(StatusEffectType::Silence));
}

}  // namespace
}  // namespace morvik
