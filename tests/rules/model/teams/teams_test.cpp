/*
 * Follows team line-ups from the check of a single member to the power and war score computed from
 * them. The CanUpdate and CanUse methods report a result without changing anything, while applied
 * operations store teams and throw when refused. Costs, powers and elements are written into the
 * fixture's configuration first, so that the expected numbers can be worked out by hand. A later
 * change of the configuration can make stored teams too dear or unfit, and several tests cover
 * what then happens to them.
 */
#include "rules/battle/modes/team_data.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/state/root_operations.h"
#include "tests/rules/model/roster_test.h"

namespace morvik {
namespace {

class TeamsTest : public RosterTest {
protected:
    // A hero's power is its base attack, a weapon's its attack.
    void CountOnlyAttack() {
        BattleConfiguration& battle = *Config.Battle;
        // Weights are per mil, so 1000 counts attack in full, while defense, health and the rarity
        // bonus add nothing.
        battle.PowerAttackWeightPerMil = 1000;
        battle.PowerDefenseWeightPerMil = battle.PowerHealthWeightPerMil = 0;
        battle.HeroPowerBonusPerRarity.assign(5, 0);
        // A hero is worth 100 per rarity, and the gun's 7000 per mil below adds 7. Red has rarity
        // 1 and makes 107 with the gun.
        for (const auto& hero : battle.Heroes.Values()) hero->BaseAttack = 100 * hero->Rarity;
        WeaponConfig("paintball_marker").Stats.Item(CharacterStat::Attack).BaseStatValuePerMil = 7000;
        WeaponConfig(WeaponsState::InitialWeapon).Stats.Item(CharacterStat::Attack).BaseStatValuePerMil = 0;
    }

    std::string Red = AddHero("retired_soldier");
    std::string OtherRed = AddHero("combat_specialist");
    std::string RedGun = AddWeapon("paintball_marker");
};

TEST_F(TeamsTest, ImpossibleLineUpsAreRefused) {
    // In turn: an unknown hero, the same hero twice, an unknown weapon, one weapon in two hands,
    // and a weapon that the red hero may not carry. The pistol is added once, before the loop
    // starts, so it does not disturb the hashes compared inside.
    for (const TeamDefinition& team :
         {TeamOf({Member("nobody")}), TeamOf({Member(Red), Member(Red)}), TeamOf({Member(Red, "nothing")}),
          TeamOf({Member(Red, RedGun), Member(OtherRed, RedGun)}), TeamOf({Member(Red, AddWeapon("pistol_pp"))})}) {
        UpdateLegendsQuestTeamOperation update;
        update.Team = team;
        ExpectRefusedWithoutTrace(update);
        EXPECT_EQ(Roster.CanUseAllianceWarAttackTeam(team), OperationResult::InvalidTeam);
    }
    // An ordinary team may carry this weapon, but an alliance war attack may not: the two checks
    // differ in strictness.
    const TeamDefinition colourless = TeamOf({Member(Red, AddWeapon("generic_default"))});
    EXPECT_EQ(Roster.CanUpdateTeam(colourless), OperationResult::Ok);
    EXPECT_EQ(Roster.CanUseAllianceWarAttackTeam(colourless), OperationResult::InvalidTeam);
}

TEST_F(TeamsTest, TheDefenseMustBeAffordableFilledAndSafe) {
    HeroLevels(1, 1).TeamCost = 4;
    WeaponLevels(1, 1).TeamCost = 3;
    const std::vector<TeamDefinition> teams = {TeamDefinition::EmptyTeam(), TeamOf({Member(Red, RedGun)})};
    // The team costs 4 + 3 = 7, so a limit of 6 is one short and 7 is just enough.
    SetMaxTeamCost(6);
    EXPECT_EQ(Roster.CanUpdateMainTeams(teams, 1), OperationResult::NotEnoughTeamCost);
    // The second argument picks the defense among the teams. An empty team is allowed in the list,
    // but not as the defense.
    EXPECT_EQ(Roster.CanUpdateMainTeams(teams, 0), OperationResult::EmptyDefense);
    SetMaxTeamCost(7);
    EXPECT_EQ(Roster.CanUpdateMainTeams(teams, 1), OperationResult::Ok);
    WeaponConfig("paintball_marker").VersionSafe = false;
    EXPECT_EQ(Roster.CanUpdateMainTeams(teams, 1), OperationResult::NotVersionSafeTeam);
}

TEST_F(TeamsTest, ATeamThatHasBecomeTooDearStaysAndHindersNoOther) {
    SetMaxTeamCost(50);
    UpdateMainTeamsOperation update;
    update.Teams = Roster.GetMainTeams();
    update.Teams[0] = TeamOf({Member(Red, RedGun)});
    Apply(update);
    // The stored defense now costs 49 + 3 = 52 against a limit of 50.
    HeroLevels(1, 1).TeamCost = 49;
    WeaponLevels(1, 1).TeamCost = 3;

    // The new second team costs 49 and fits. The first is handed in as it was stored, and its
    // excess does not block the update.
    update.Teams[1] = TeamOf({Member(Red)});
    Apply(update);
    EXPECT_EQ(Roster.GetMainTeam(0), update.Teams[0]);
    // The same line-up counts as a change in the second place, so there its cost is held against
    // it.
    update.Teams[1] = update.Teams[0];
    EXPECT_EQ(Roster.CanUpdateMainTeams(update.Teams, 0), OperationResult::NotEnoughTeamCost);
    // Without HouseRules the leniency ends: even teams handed in exactly as stored are refused for
    // their cost.
    Config.HouseRules = false;
    EXPECT_EQ(Roster.CanUpdateMainTeams(Roster.GetMainTeams(), 0), OperationResult::NotEnoughTeamCost)
        << "by the rules of others";
}

TEST_F(TeamsTest, AWeaponThatNewRulesMakeUnfitIsLaidDownInEachTeam) {
    const TeamDefinition team = TeamOf({Member(Red, RedGun), Member(OtherRed)});
    Defend(team);
    UpdateAllianceWarDefenseTeamOperation war;
    war.Team = team;
    Apply(war);
    // Nothing in the configuration has changed yet, so this update must leave the teams as they
    // are.
    Apply(ConfigUpdatedOperation(7));
    EXPECT_EQ(Roster.GetMainTeam(0).TeamMembers, team.TeamMembers);

    const int32_t powerBefore = Roster.DefenseTeamPower;
    // The hero turns blue and the red gun no longer suits him. The update swaps it for the default
    // weapon, keeps both heroes and recomputes the defense power, which falls with the gun gone.
    HeroConfig("retired_soldier").Element = ElementType::Blue;
    Apply(ConfigUpdatedOperation(8));
    EXPECT_LT(Roster.DefenseTeamPower, powerBefore);
    // Team ids count from 1, so main_1 is GetMainTeam(0). The war defense holds its own copy of
    // the line-up and has to be mended too.
    for (const char* const id : {"main_1", Heroes::AllianceWarDefenseTeamId}) {
        EXPECT_EQ(Roster.GetTeam(id).TeamMembers, TeamOf({Member(Red), Member(OtherRed)}).TeamMembers);
        EXPECT_EQ(Roster.CanUpdateTeam(Roster.GetTeam(id)), OperationResult::Ok);
    }
}

TEST_F(TeamsTest, AnotherDefenseTeamBringsItsPower) {
    CountOnlyAttack();
    UpdateMainTeamsOperation update;
    update.Teams = Roster.GetMainTeams();
    update.Teams[2] = TeamOf({Member(Red, RedGun), {}, Member(OtherRed)});
    // The same teams are accepted with index 2 below, so the index alone causes this refusal.
    update.DefenseTeamIndex = 5;
    ExpectRefusedWithoutTrace(update);
    update.DefenseTeamIndex = 2;
    Apply(update);
    // 100 + 7 for the hero with the gun and 200 for the other give 307; the empty place between
    // them adds nothing.
    EXPECT_EQ(Roster.DefenseTeamPower, 307);
    EXPECT_TRUE(Poll<TeamsUpdatedEvent>().at(0).DefenseTeamIndexChanged);

    const TeamData data = Roster.GetTeamData(Roster.GetMainDefenseTeam());
    // The empty place yields no entry, so positions here do not match team slots. A hero without a
    // weapon of his own appears with the default one of his colour.
    EXPECT_EQ(data.WeaponDefinitions,
              (std::vector<WeaponDefinition>{{"paintball_marker", 1, 1}, {"red_default", 1, 1}}));
    EXPECT_EQ(Roster.GetTeamPower(data), 307);
}

TEST_F(TeamsTest, OnlyTeamsWithAKnownIdStay) {
    UpdateRequirementTeamOperation update;
    update.Team = TeamOf({Member(Red)});
    // The unknown id raises no error, but no team is kept under it.
    for (const char* id : {"rare", "made_up"}) {
        update.TeamId = id;
        Apply(update);
    }
    EXPECT_TRUE(Roster.IsHeroInEventTeam(Red));
    EXPECT_FALSE(Roster.HasTeam("made_up"));
    // These teams have operations of their own and cannot be overwritten through this one.
    for (const char* id : {"main_2", "alliance_war_defense"}) {
        update.TeamId = id;
        ExpectRefusedWithoutTrace(update);
    }

    UpdateTeamNameOperation rename;
    rename.TeamId = "main_2";
    rename.TeamName = "B";
    Apply(rename);
    EXPECT_EQ(Roster.GetMainTeam(1).TeamName, "B");
    // Giving a team the name it already has is refused.
    ExpectRefusedWithoutTrace(rename);
}

TEST_F(TeamsTest, TheWarScoreSumsTheBestHeroesWithTheBestWeaponOfTheirColour) {
    CountOnlyAttack();  // 300, 207, twice 200, twice 107 and 100
    Config.Alliance->PlayerLevelRequirementForWar = 1;
    // Six heroes count. The first five make 300 + 207 + 200 + 200 + 107 = 1014, the sixth is
    // summed apart as 107, and the hero of 100 is left out. The single gun adds its 7 to several
    // red heroes, since no real team is being formed.
    Config.Alliance->NumberOfBestHeroesForCalculatingWarScore = 6;
    Roster.UpdateWarScore();
    EXPECT_EQ(Roster.Best5HeroPowers, 1014);
    EXPECT_EQ(Roster.BestHeroPowers, 107);
    State.WarsEnabled = false;
    // With wars switched off the scores are set to 0 rather than left at their last values.
    Roster.UpdateWarScore();
    EXPECT_EQ(Roster.Best5HeroPowers + Roster.BestHeroPowers, 0);
}

TEST_F(TeamsTest, TheProposedDefenseSkipsWhatIsBannedOrTooDear) {
    CountOnlyAttack();
    // A hero of rarity 4 costs 99, more than the whole limit of 11, while five cheaper ones take 5
    // * 2 = 10 and leave 1 for a weapon.
    for (size_t rarity = 1; rarity <= 4; rarity++) HeroLevels(rarity, 1).TeamCost = rarity == 4 ? 99 : 2;
    // Trainers arrive fully grown, and would be chosen first.
    for (auto& level : Config.CharacterLevelUp->LevelUpParametersPerRarity.at(1).Parameters) level.TeamCost = 2;
    for (auto& level : Config.WeaponLevelUp->LevelUpParametersPerRarity.at(1).Parameters) level.TeamCost = 1;
    SetMaxTeamCost(11);
    for (const char* id : {"rocket_trooper", "tank_commander"}) AddHero(id);
    // Has to follow CountOnlyAttack, which would overwrite the 900. At that strength and a cost of
    // 2 the trainer would lead the line-up, so its absence shows that it is skipped for what it
    // is.
    HeroConfig("trainer_green_uncommon").BaseAttack = 900;
    AddHero("trainer_green_uncommon");
    const std::string flare = AddWeapon("flare_pistol");
    AddWeapon("trainer_weapon_red_uncommon");

    const TeamDefinition team = Roster.GetBestPvpEventDefenseTeam("epic", "no_purple");
    std::vector<std::string> lineUp;
    for (const auto& member : team.TeamMembers)
        lineUp.push_back(Hero(member.OwnedHeroId).Id + " " + member.OwnedWeaponId);
    EXPECT_EQ(lineUp,
              (std::vector<std::string>{"tracksuit_assassin default", "mi6_agent default", "combat_specialist " + flare,
                                        "retired_soldier default", "assault_pistol default"}));
}

TEST_F(TeamsTest, ALegendFightsOnlyOnce) {
    const auto progress = std::make_shared<QuestLineProgress>();
    progress->UsedOwnedHeroIds = OrderedSet<std::string>{Red};
    State.Quests->QuestProgresses.Add(7, progress);
    EXPECT_EQ(Roster.CanUseLegendsQuestTeam(TeamOf({Member(Red)}), 7), OperationResult::HeroAlreadyUsed);
    EXPECT_EQ(Roster.CanUseLegendsQuestTeam(TeamOf({Member(OtherRed)}), 7), OperationResult::Ok);
}

TEST_F(TeamsTest, ABattleGetsNoMoreItemsThanItAdmits) {
    // Holds far more than one battle admits, so the limit decides the amount; of the single
    // medkit, the stock does.
    State.AddItem("battle_bandage", 99);
    State.AddItem("battle_medkit", 1);
    const auto items = Roster.GetBattleItems(TeamDefinition::EmptyTeam({"battle_bandage", "battle_medkit"}));
    EXPECT_EQ(items.Item("battle_bandage")->Amount,
              Config.Inventory->GetItem("battle_bandage").As<BattleItemConfiguration>()->AmountLimitPerBattle);
    EXPECT_EQ(items.Item("battle_medkit")->Amount, 1);
    // The boots were never added and make the call throw instead of being silently left out.
    EXPECT_THROW(Roster.GetBattleItems(TeamDefinition::EmptyTeam({"hero_military_boots"})), GameLogicException);
}

}  // namespace
}  // namespace morvik
