/*
 * Checks the sums and the rules that the battle configuration works with. The tests of power and
 * mana speed set the few fields they need on an empty configuration, so that each expected number
 * can be worked out by hand, and the telemetry test feeds a short series of matches. The tests
 * with the fixture use the roster's whole configuration instead: who can be summoned, whether each
 * colour has something of each rarity, and which wrong values are refused.
 */
#include "rules/battle/configuration/battle_telemetry.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/common/glh.h"
#include "tests/rules/model/roster_test.h"

namespace morvik {
namespace {

class BattleConfigurationTest : public RosterTest {
protected:
    // Refers into Config, so a change made through it is what Init(Config) sees afterwards.
    BattleConfiguration& Battle = *Config.Battle;
};

TEST(BattlePower, WeighsEveryStat) {
    BattleConfiguration battle;
    battle.PowerHealthWeightPerMil = 100;
    battle.PowerAttackWeightPerMil = 2000;
    battle.PowerDefenseWeightPerMil = 1500;
    battle.HeroPowerBonusPerRarity = {0, 10, 30};
    battle.HeroPowerSpecialBonusPerLevel = 5;
    battle.HeroPowerBonusPerTalentNode = 7;
    // 1000 health at 100 per mil is 100, 500 attack at 2000 is 1000 and 400 defense at 1500 is
    // 600, together 1700. Rarity 3 reads the third bonus, 30; special level 3 is two steps above
    // the first, 2 * 5; two talent nodes give 2 * 7.
    EXPECT_EQ(battle.GetHeroPower(1000, 500, 400, 3, 3, 2), 1700 + 30 + 10 + 14);

    battle.ManaPointsPerManaSpeed = 5;
    battle.PowerManaPerMil = 3000;
    battle.PowerDodgePerMil = 250;
    battle.BasePowerWeaponPassivePerRarityPerMil = {0, 4000};
    battle.PowerWeaponPassivePerLevelPerRarityPerMil = {0, 1500};
    const CharacterStats stats = {.Attack = 50, .Mana = -12, .DodgePerMil = 30};
    const WeaponPassiveConfiguration passive;
    // Attack gives 50 * 2 = 100. Twelve mana points fewer are 12 / 5 = 2 steps of speed, cut
    // before the weight of 3 makes them 6. Dodge gives 30 * 250 / 1000 = 7.5, cut to 7.
    EXPECT_EQ(battle.GetWeaponPower(stats, nullptr, 2, 2), 100 + 6 + 7);
    // For rarity 2 the passive is worth 4000 and 1500 more for the one level above the first; 5500
    // per mil is cut to 5.
    EXPECT_EQ(battle.GetWeaponPower(stats, &passive, 2, 2), 113 + 5);
}

TEST(ManaSpeed, IsHigherForFewerPoints) {
    BattleConfiguration battle;
    battle.DefaultManaPoints = 100;
    battle.DefaultManaSpeed = 50;
    EXPECT_EQ(battle.ManaPointsToManaSpeed(80), 50);  // no divisor
    battle.ManaPointsPerManaSpeed = 3;
    // Each division is cut by itself: 100 / 3 is 33 and 80 / 3 is 26, which makes 57.
    EXPECT_EQ(battle.ManaPointsToManaSpeed(80), 50 + 33 - 26);
    // 100 - (57 - 50) * 3 = 79 and not the 80 from above, so the way there and back can lose a
    // point.
    EXPECT_EQ(battle.ManaSpeedToManaPoints(57), 79);
    // Zero stays zero both ways; by the formula it would become 250 points, and below a speed of
    // 83.
    EXPECT_EQ(battle.ManaSpeedToManaPoints(0), 0);
    EXPECT_EQ(battle.ManaPointsToManaSpeed(0), 0);
}

TEST(BattleTelemetry, TellsMovesFromTheirCombos) {
    BattleTelemetry telemetry;
    // Two moves, then two combos. Only the second move is followed by a combo, and its two combos
    // count it once. Damage belongs to the match recorded just before it, hence 2 * 10 + 2 * 1 in
    // all and 2 from combos.
    for (const bool manual : {true, true, false, false}) {
        telemetry.RecordMatch(manual, !manual);
        telemetry.RecordDamage(manual ? 10 : 1);
    }
    EXPECT_EQ(telemetry.MatchActionCount, 2);
    EXPECT_EQ(telemetry.MatchActionsTriggeringComboCount, 1);
    EXPECT_EQ(telemetry.TotalComboSpecialMatchCount, 2);
    EXPECT_EQ(telemetry.TotalDamage, 22);
    EXPECT_EQ(telemetry.TotalComboDamage, 2);
}

TEST_F(BattleConfigurationTest, SummonsGiveHeroesOfEventsAndSeasonsOnlyThen) {
    using enum MapSeasons;
    using enum SeasonAssociationFilter;
    // The captain of the mercenaries shows the two ways in: the event "mercenary_3" or the origin
    // "mercenary" is enough alone, while "mercenary" as the event with another origin is not. The
    // lifeguard depends on the season only.
    const struct {
        const char* Hero;
        const char* Event;
        const char* Origin;
        MapSeasons Season;
        SeasonAssociationFilter Filter;
        bool Possible;
    } cases[] = {
        {"tank_commander", "mercenary_3", "", Season2, ExcludeLegendaryHeroes, true},
        {"tank_commander", "", "", Season1, ExcludeLegendaryHeroes, false},
        {"tank_commander", "", "mercenary", Season1, None, false},
        {"mercenary_captain", "", "", Season1, None, false},
        {"mercenary_captain", "mercenary_3", "", Season1, None, true},
        {"mercenary_captain", "", "mercenary", Season1, None, true},
        {"mercenary_captain", "mercenary", "zombie", Season1, None, false},
        {"beach_lifeguard", "", "", Season1, None, false},
        {"beach_lifeguard", "", "", Season2, ExcludeLegendaryHeroes, true},
        {"bahama_agent", "", "", Season1, None, false},
        {"trainer_red_rare", "", "", Season1, None, false},
        {"tank_commander_costume_holiday", "", "", Season1, None, false},
    };
    for (const auto& c : cases) {
        const auto ids =
            Battle.GetPossibleHeroIdsPerRarity(ElementType::Red, true, c.Event, c.Season, c.Filter, true, c.Origin);
        // The lists are ordered by rarity from 1, so rarity 3 is at index 2. The pointer
        // difference in the message is the number of the row.
        EXPECT_EQ(GLH::ArrayContains(At(ids, HeroConfig(c.Hero).Rarity - 1), c.Hero), c.Possible)
            << "case " << &c - cases;
    }
}

TEST_F(BattleConfigurationTest, EveryColourHasHeroesAndWeaponsOfEveryRarity) {
    for (const ElementType colour :
         {ElementType::Red, ElementType::Green, ElementType::Blue, ElementType::Yellow, ElementType::Purple}) {
        const auto heroes = Battle.GetPossibleHeroIdsPerRarity(colour, true, "", MapSeasons::Season1, {}, true, "");
        // The blue and the purple legend come as weapons of the month.
        const char* const month = colour == ElementType::Blue ? "MonthlyWeapon2" : "MonthlyWeapon1";
        const auto weapons = Battle.GetPossibleWeaponIdsPerRarity(colour, true, true, month, "");
        // The braces stand for an empty list, so this looks for a rarity that has no id at all.
        EXPECT_FALSE(GLH::ArrayContains(heroes, {}) || GLH::ArrayContains(weapons, {})) << NameOf(colour);
        EXPECT_FALSE(GLH::ArrayContains(weapons[0], Battle.GetDefaultWeaponDefinition(colour).Id));
    }
}

TEST_F(BattleConfigurationTest, RefusesWhatDoesNotFitTogether) {
    // After the swap "wrong" holds the good value, which is put back at the end, so every call
    // starts from a configuration with a single error. The exception may come from Init or from
    // Validate.
    const auto expectRefused = [&](auto& value, std::remove_reference_t<decltype(value)> wrong) {
        std::swap(value, wrong);
        EXPECT_THROW((Battle.Init(Config), Battle.Validate()), GameLogicException);
        value = wrong;
    };
    // A level of its own to spoil, with one wave and a known background so that it passes until
    // then.
    LevelConfiguration& level = *Config.Map->AllLevels.Add({}, std::make_shared<LevelConfiguration>());
    level.NumberOfWaves = 1;
    level.BattlegroundId = Battle.Backgrounds.front();
    expectRefused(HeroConfig("mi6_agent").SpecialId, "unknown");
    expectRefused(level.CommonEnemyIds, {"unknown"});
    expectRefused(level.NumberOfWaves, 0);
    expectRefused(Battle.TitanBackgroundId, "unknown");
    expectRefused(Battle.PvpRerollCosts, {});
    expectRefused(Battle.CharacterSpecials.Item(HeroConfig("retired_soldier").SpecialId)->StrongAttackElement,
                  ElementType::Blue);
    // Shows that all values were put back, and so that each refusal came from the one wrong value.
    EXPECT_NO_THROW((Battle.Init(Config), Battle.Validate()));
}

}  // namespace
}  // namespace morvik
