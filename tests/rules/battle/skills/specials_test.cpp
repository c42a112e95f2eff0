/*
 * Checks how the damage of a special is worked out, what is given back to the allies, which
 * special comes next, how chain targets are drawn and how values for descriptions are found. Most
 * tests hand TestBattle a small piece of JSON, cast with hero 0 at enemy 0 and read health or mana
 * afterwards. The adaptive and rotation tests keep one battle through several casts, because they
 * check what one cast changes for the next. The last two do without Cast: one calls the target
 * selection directly, the other builds a CharacterSpecialInstance and asks it for texts.
 */
#include <gmock/gmock.h>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {
namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;

// The usual strike, 200 attack against 100 defence, with one property.
std::string StrikeWith(const std::string& property) {
    // property is the inside of a JSON object without braces or a leading comma, as it is joined
    // behind the id.
    return R"({"characterSpecials": [{"id": "strike", "propertyIds": ["extra"]}], "specialProperties": [{"id": "extra", )" +
           property + "}]}";
}

TEST(Specials, PropertiesShapeTheBlow) {
    // The blow fits a tenth of the power per mil less 50, with 2000 as the plain power. An
    // increment of 200 per mil thus makes 220 - 50 = 170, and a multiplier of 1500 makes 300 - 50
    // = 250. The critical hit doubles the finished 150 instead. The limits 799 and 800 surround
    // the target's 800 per mil of health and show that being exactly at the minimum is not enough.
    const std::pair<const char*, int32_t> cases[] = {
        {R"("propertyType": "DamageIncreasedByTargetMana", "targetManaDamageIncrementPerMil": 1000)", 190},
        {R"("propertyType": "DamageIncreasedByDeadCharacters", "damageIncrementPerDeadCharacterPerMil": 300, "deadCharactersSideAffected": "Heroes")",
         180},
        {R"("propertyType": "DamageIncreasedByDeadCharacters", "damageIncrementPerDeadCharacterPerMil": 300)", 150},
        {R"("propertyType": "IncreasedDamageForHealthyTarget", "minimumTargetHealthForIncreasedDamagePerMil": 799, "damageMultiplierPerMil": 1500)",
         250},
        {R"("propertyType": "IncreasedDamageForHealthyTarget", "minimumTargetHealthForIncreasedDamagePerMil": 800, "damageMultiplierPerMil": 1500)",
         150},
        {R"("propertyType": "IncreasedDamageForLowHealthTarget", "maximumTargetHealthForIncreasedDamagePerMil": 801, "damageIncrementPerMil": 200)",
         170},
        {R"("propertyType": "CriticalStrike", "criticalChancePerMil": 1000)", 300},
        {R"("propertyType": "DefenseBasedDamage")", 550},
    };
    for (const auto& [property, damage] : cases) {
        TestBattle battle({.Config = StrikeWith(property)});
        // All rows share these values: 300 defence for the row that strikes with defence (600 - 50
        // = 550), one fallen hero, and a target with 800 of 1000 health and 40 mana. The health
        // exceeds the largest expected damage, so no result is cut off at zero.
        battle.Hero(0).Defense = 300;
        battle.Hero(4).CurrentHealth = 0;
        battle.Enemy(0).CurrentHealth = 800;
        battle.Enemy(0).CurrentMana = 40;
        battle.Cast(0, battle.Enemy(0));
        EXPECT_EQ(800 - battle.Enemy(0).CurrentHealth, damage) << property;
    }
}

TEST(Specials, AnAdaptiveSpecialIsStrongFromItsNextCastOn) {
    TestBattle battle({.Config = StrikeWith(R"("propertyType": "AdaptiveSpecial")")});
    battle.Cast(0, battle.Enemy(0));
    EXPECT_EQ(battle.Enemy(0).CurrentHealth, 850);
    battle.Cast(0, battle.Enemy(0));
    // The second blow deals 250 where the first dealt 150.
    EXPECT_EQ(battle.Enemy(0).CurrentHealth, 600);
}

TEST(Specials, DamageAndManaThatAreTakenAreSharedAmongTheAllies) {
    TestBattle battle({.Config = R"({"characterSpecials": [{"id": "strike", "absorbDamagePerMil": 500,
        "distributeAbsorbedDamage": true, "targetManaIncrementPerMil": -250, "absorbMana": true, "distributeAbsorbedMana": true}],
        "statusEffects": [{"id": "free_mind", "statusEffect": "ResistManaEffects", "buff": "MinorBuff"}]})"});
    // Low health leaves the heroes room for the heal, which would otherwise be hidden by their
    // maximum.
    for (HeroInstance* hero : battle.HeroInstances) hero->CurrentHealth = 100;
    battle.Enemy(0).CurrentMana = 90;
    battle.Cast(0, battle.Enemy(0));
    // Half of the 150 damage is 75, and shared among five heroes that is 15 each.
    EXPECT_THAT(battle.HeroHealths(), Each(115));
    // The loss is 250 per mil of 100 mana, not of the 90 at hand, so 25 goes and each of the five
    // heroes gets 5.
    EXPECT_EQ(battle.Enemy(0).CurrentMana, 65);
    EXPECT_EQ(battle.Hero(3).CurrentMana, 5);

    battle.Give(battle.Enemy(0), "free_mind");
    battle.Cast(0, battle.Enemy(0));
    EXPECT_THAT(battle.Log.Steps(), Contains("enemy0 Resisted"));
    // The resisted cast takes no mana, so the value from the first cast still stands.
    EXPECT_EQ(battle.Enemy(0).CurrentMana, 65);
}

TEST(Specials, ARotationStopsAtItsLastAndAnEmptyChoiceCastsTheSpecialItself) {
    const auto casts = [](const char* property) {
        TestBattle battle(
            {.Config =
                 R"({"characterSpecials": [{"id": "strike", "propertyIds": ["extra"]}, {"id": "1"}, {"id": "2"}, {"id": "3"}],
            "specialProperties": [{"id": "extra", )" +
                 std::string(property) + "}]}"});
        std::string ids;
        for (int cast = 0; cast < 4; cast++) {
            // The id is read before the cast, so each letter names the special about to be used;
            // "s" stands for the strike itself.
            ids += battle.Hero(0).GetSpecial()->Id().front();
            battle.Cast(0, battle.Enemy(0));
        }
        return ids;
    };
    // Four casts with three specials are one more than the list holds, which is what separates
    // staying at the last from starting again.
    EXPECT_EQ(casts(R"("propertyType": "RotatingSpecial", "specialActionIds": ["1", "2", "3"])"), "1233");
    EXPECT_EQ(casts(R"("propertyType": "RotatingSpecial", "specialActionIds": ["1", "2", "3"], "loopSpecials": true)"),
              "1231");
    EXPECT_EQ(casts(R"("propertyType": "RandomSpecial", "specialActionIds": ["2"])"), "2222");
    EXPECT_EQ(casts(R"("propertyType": "RotatingSpecial")"), "ssss");
    EXPECT_EQ(casts(R"("propertyType": "RandomSpecial")"), "ssss");
}

TEST(Specials, TheFirstJumpOfAChainLeavesTheMainTarget) {
    // The using-declaration makes the inherited selection callable from the test without casting a
    // special.
    struct Chain : CharacterSpecialPropertyInstance {
        using CharacterSpecialPropertyInstance::SelectRandomChainStrikeTargets;
    };
    TestBattle battle({.Waves = {{{"dummy", 0}, {"dummy", 2000}}}});
    const CharacterList pool = battle.GetCurrentCharacters(false);
    bool cameBack = false;
    for (int cast = 0; cast < 20; cast++) {
        // With a chance of 1000 per mil both extra hits take place, so the chain has three
        // entries: the main target and two jumps.
        const CharacterList chain =
            Chain::SelectRandomChainStrikeTargets(1000, 2, battle.Hero(0), pool[0], pool, battle, false);
        // The first jump has to go to the other enemy, while the last entry is left open. The
        // assertion also ensures that there is a third entry before it is read below.
        ASSERT_THAT(chain, ElementsAre(pool[0], pool[1], testing::_));
        cameBack |= chain[2] == pool[0];
    }
    // One return to the main target within the 20 draws is enough, since only the first jump is
    // barred from it.
    EXPECT_TRUE(cameBack);
}

TEST(Specials, ADescriptionAsksTheSpecialThenItsMinionThenItsProperties) {
    TestBattle battle({.Config = R"({
        "characterSpecials": [{"id": "strike", "targetManaIncrementPerMil": -100, "targetManaIncrementPerLevelPerMil": -10,
            "targetManaIncrementPerFamilyMemberPerMil": -20, "summonedMinionId": "bat", "propertyIds": ["crit"],
            "statusEffects": [{"id": "weak", "sideAffected": "Enemies", "statusTargetType": "Single", "turns": 4}]}],
        "statusEffects": [{"id": "weak", "statusEffect": "AttackModifier", "buff": "MinorDebuff", "attackMultiplierPerMil": 900,
                           "attackMultiplierIncrementPerLevelPerMil": -25}],
        "minions": [{"id": "bat", "minionType": "Ally", "healthPercentPerMil": 100, "healthPercentIncrementPerLevelPerMil": 10, "effects": [{"id": "bite"}]}],
        "minionEffects": [{"id": "bite", "effectType": "Damage", "absorbDamagePerMil": 125}],
        "specialProperties": [{"id": "crit", "propertyType": "CriticalStrike", "criticalChancePerLevelPerMil": 50}]})"});
    // Built straight from the configuration at level 3, which means two level steps for the
    // special's own values.
    const CharacterSpecialInstance special(*battle.BattleConfig().CharacterSpecials.Item("strike"),
                                           battle.BattleConfig(), 3, 100);
    // Mana is 100 + 2 * 10 = 120 per mil, shown as 12 without its sign, and three family members
    // add two steps of 20 to make 16. The minion's health comes to 130 per mil, three steps of 10.
    // Its bite supplies the lifesteal, where 125 per mil is cut to 12, and the property supplies
    // crit with 2 * 50. A name that nobody answers gives an empty text.
    const std::pair<const char*, const char*> texts[] = {
        {"damage", "200"},   {"mana", "12"}, {"3membersmana", "16"}, {"minionhealth", "13"},
        {"lifesteal", "12"}, {"crit", "10"}, {"accuracy", ""}};
    for (const auto& [name, text] : texts) EXPECT_EQ(special.GetParameterFormat(name).Text(), text) << name;
    EXPECT_EQ(special.GetStatusEffectValueFormat("weak", "attack").Text(), "\u201115");
    // The turns come from the special's own entry, as the status effect itself lists none.
    EXPECT_EQ(special.GetStatusEffectValueFormat("weak", "turns").Value, 4);
}

}  // namespace
}  // namespace morvik
