/*
 * Exercises levelling, ascending and disassembling weapons on the roster fixture. Tests bend the
 * shipped numbers in place through WeaponLevels, add weapons and heroes, then ask the Weapons
 * checks or apply an operation. The outcome is read back from the shared state as food, owned
 * parts, teams and defense power.
 */
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/state/root_operations.h"
#include "tests/rules/mission_watch.h"
#include "tests/rules/model/roster_test.h"

namespace morvik {
namespace {

using WeaponsTest = RosterTest;

TEST_F(WeaponsTest, AStatGrowsFromTheAscensionLevelThatUnlocksIt) {
    // Reaching level 10 takes 9 steps and ascending adds 2 more, so the second case is 5000 + 11 *
    // 250 = 7750 although its Level is 1 again.
    WeaponLevels(3, 1).MaxLevel = 10;
    WeaponLevels(3, 1).LevelsIncreasedOnAscension = 2;
    const struct {
        // A stat unlocked at ascension 2 is worth 0 before that and starts there at the bare 5000.
        // One that grows only on ascension ignores Level: at ascension 3 it is 5000 + 2 * 250 =
        // 5500.
        int32_t Unlock;
        bool OnlyOnAscension;
        int32_t Level, AscensionLevel, Expected;
    } cases[] = {{1, false, 4, 1, 5750}, {1, false, 1, 2, 7750}, {2, false, 9, 1, 0},
                 {2, false, 1, 2, 5000}, {1, true, 9, 1, 5000},  {1, true, 9, 3, 5500}};
    for (const auto& c : cases) {
        const WeaponConfiguration::WeaponStatConfig stat = {CharacterStat::Attack, c.Unlock, 5000, 250,
                                                            c.OnlyOnAscension};
        EXPECT_EQ(stat.GetValuePerMil(3, c.Level, c.AscensionLevel, *Config.WeaponLevelUp), c.Expected);
    }
}

TEST_F(WeaponsTest, ALevelCostsFoodAndPartsAndStrengthensTheDefense) {
    WeaponLevelUpParameters& levels = WeaponLevels(1, 1);
    levels.MaxLevel = 3;
    // The first level costs 100 and the second 100 + 50, so two levels take 250 of the 5000 food.
    levels.BaseFoodCost = 100;
    levels.FoodCostIncrementPerLevel = 50;
    levels.RedLevelUpCost.ItemToCount = IndexedDictionary<std::string, int32_t>{{"weapon_part_grip", 2}};
    WeaponConfig("paintball_marker").Stats.Item(CharacterStat::Attack).StatValueStepIncrementPerMil = 50'000;
    LevelUpWeaponOperation operation;
    const std::string gun = operation.OwnedWeaponIdToLevelUp = AddWeapon("paintball_marker");
    // The gun must be in the defense team before its power is read, or levelling it would not show
    // there.
    Defend(TeamOf({Member(AddHero("retired_soldier"), gun)}));
    const int32_t powerBefore = Roster.DefenseTeamPower;
    EXPECT_EQ(Weapons.CanLevelUpWeapon(gun), OperationResult::NotEnoughItems);

    // Two levels use 4 of the 7 parts, so the last refusal comes from the level limit and not from
    // missing parts.
    State.AddItem("weapon_part_grip", 7);
    const MissionWatch gained(State, MissionGoal::LevelUpWeaponsXTimes);
    Apply(operation);
    Apply(operation);
    EXPECT_EQ(gained.Count(), 2);
    EXPECT_EQ(State.Food, 4750);
    EXPECT_EQ(Owned("weapon_part_grip"), 3);
    EXPECT_GT(Roster.DefenseTeamPower, powerBefore);
    EXPECT_EQ(Weapons.CanLevelUpWeapon(gun), OperationResult::MaxWeaponLevelReached);
}

TEST_F(WeaponsTest, AscensionTakesRarerWeaponsThatNobodyNeeds) {
    WeaponLevels(1, 1).AscensionWeaponsCost = 1;
    WeaponLevels(1, 1).AscensionFoodCost = 700;
    const std::string hero = AddHero("retired_soldier");
    const std::string gun = AddWeapon("smg_hk5_worn");
    const std::string favorite = AddWeapon("flare_pistol");
    const std::string carried = AddWeapon("flare_pistol");
    Weapons.ChangeWeaponFavoriteStatus(favorite, true);
    Defend(TeamOf({Member(hero, carried)}));
    EXPECT_EQ(Weapons.HasLevelAndFoodForAscension(gun), OperationResult::InvalidWeaponForAscension);
    Weapon(gun).Level = WeaponLevels(1, 1).MaxLevel;
    // The level is now high enough, but one flare pistol is a favorite and the other defends, so
    // nothing is left to sacrifice.
    EXPECT_FALSE(Weapons.HasRequirementsForAscension(gun));

    const std::string spare = AddWeapon("flare_pistol");
    // Membership in a requirement team does not protect a weapon as the main defense does.
    Roster.UpdateRequirementTeam(TeamOf({Member(hero, spare)}), "rare");
    EXPECT_TRUE(Weapons.HasRequirementsForAscension(gun));
    // Refused in turn are no weapon, a favorite, a defender's weapon, a pistol_pp, and two weapons
    // where the cost is one.
    for (const auto& offered : std::vector<OrderedSet<std::string>>{
             {}, {favorite}, {carried}, {AddWeapon("pistol_pp")}, {spare, AddWeapon("flare_pistol")}}) {
        EXPECT_EQ(Weapons.CanAscendWeapon(gun, offered), OperationResult::InvalidWeaponsToSacrifice);
    }

    AscendWeaponOperation operation;
    operation.OwnedWeaponIdToAscend = gun;
    operation.OwnedWeaponIdsToSacrifice = {spare};
    const MissionWatch ascended(State, MissionGoal::AscendWeapon);
    Apply(operation);
    EXPECT_EQ(ascended.Count(), 2) << "the level reached";
    // Ascending sets the level back to 1, and the sacrificed spare leaves its team while the hero
    // stays.
    EXPECT_EQ(Weapon(gun), (WeaponDefinition{"smg_hk5_worn", 1, 2}));
    EXPECT_EQ(State.Food, 4300);
    EXPECT_EQ(Roster.GetTeam("rare"), TeamOf({Member(hero)}));
}

TEST_F(WeaponsTest, DisassemblyTakesTheWeaponAtOnceAndGivesPartsWithTheSeed) {
    WeaponLevels(3, 1).DisassemblyDraws = 6;
    WeaponLevels(3, 1).DisassemblyRarityWeights = {0, 1, 1, 1};
    const std::string hero = AddHero("retired_soldier");
    const std::string launcher = AddWeapon("grenade_launcher");
    Defend(TeamOf({Member(hero, launcher)}));
    const int32_t armedPower = Roster.DefenseTeamPower;

    DisassembleWeaponsOperation operation;
    // Naming a weapon twice must be refused as a whole, or it would pay out twice.
    operation.OwnedWeaponIdsToDisassemble = {launcher, launcher};
    ExpectRefusedWithoutTrace(operation);
    operation.OwnedWeaponIdsToDisassemble = {launcher};
    EXPECT_EQ(State.Apply(operation), OperationResult::NeedRandom);
    EXPECT_EQ(Roster.GetMainDefenseTeam(), TeamOf({Member(hero)}));
    EXPECT_LT(Roster.DefenseTeamPower, armedPower);

    // The copy is taken between the two passes, so what is still owed has to be in the saved
    // state. The same seed must then lead both to the same hash.
    const std::shared_ptr<GameProgress> restarted = Restarted();
    operation.RandomSeed = 4711;
    Apply(operation);
    EXPECT_EQ(restarted->Apply(operation), OperationResult::Ok);
    EXPECT_EQ(JsonHandler::Hash(*restarted), JsonHandler::Hash(State));
    int32_t parts = 0;
    for (const EntityIdWithAmount& part : operation.EntitiesReceived) {
        EXPECT_EQ(Owned(*part.Id), part.Amount);
        parts += part.Amount;
    }
    EXPECT_EQ(parts, 6);
}

TEST_F(WeaponsTest, ATrainerGivesAFixedNumberOfPartsOfItsColour) {
    const WeaponDefinition kit = Weapon(AddWeapon("trainer_weapon_blue_common"));
    // The list is indexed by rarity minus one: 2 parts of rarity 1, none of rarity 2 and 40 of
    // rarity 3.
    WeaponLevels(1, size_t(kit.AscensionLevel)).TrainerDisassemblyPartsPerRarity = {2, 0, 40};
    WeaponsState::PartsById parts;
    DeterministicRandom random = DeterministicRandom::WithSeed(3);
    Weapons.DisassembleWeapon(kit, parts, random);
    std::vector<int32_t> perRarity(3);
    for (const auto& [id, part] : parts) perRarity.at(size_t(Config.Inventory->GetItem(id).Rarity - 1)) += part.Amount;
    EXPECT_EQ(perRarity, (std::vector{2, 0, 40}));
    EXPECT_TRUE(parts.ContainsKey("weapon_part_core_blue"));
    EXPECT_FALSE(parts.ContainsKey("weapon_part_core_red"));
}

TEST_F(WeaponsTest, NewRulesLeaveNoTrainerHalfGrown) {
    const std::string kit = AddWeapon("trainer_weapon_blue_legendary");
    const std::string rifle = AddWeapon("smg_hk5_worn");
    const WeaponDefinition grown = Weapon(kit);
    // The trainer is forced below the level it was added with; the rule update restores it and
    // leaves the ordinary rifle at 1.
    Weapon(kit) = {grown.Id, 1, 1};
    Apply(ConfigUpdatedOperation(7));
    EXPECT_EQ(Weapon(kit), grown);
    EXPECT_EQ(Weapon(rifle), (WeaponDefinition{"smg_hk5_worn", 1, 1}));
}

}  // namespace
}  // namespace morvik
