/*
 * Puts the roster through its operations: feeding, ascending, talents, costumes, teams and the
 * full catalogue. Most tests set a few prices in the rules, add heroes, apply an operation and
 * then read the hero, his costume, the stores and the teams. Can... methods give the reason for a
 * refusal without acting, while ExpectRefusedWithoutTrace applies an operation that must leave
 * nothing behind. A hero and his costume are separate definitions with their own level and
 * ascension, and much of what is checked here is how one follows the other.
 */
#include "rules/battle/modes/team_data.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/state/root_operations.h"
#include "tests/rules/mission_watch.h"
#include "tests/rules/model/roster_test.h"

namespace morvik {
namespace {

class HeroesTest : public RosterTest {
protected:
    static constexpr const char* Disco = "futuristic_agent_costume_disco";
    static constexpr const char* DiscoItem = "item_futuristic_agent_costume_disco";

    // Only builds the operation. With a costume given, the experience goes to the costume and the
    // hero gains none.
    static LevelUpHeroOperation Feed(std::string hero, std::vector<std::string> others,
                                     OptionalCostumeId costume = {}) {
        LevelUpHeroOperation operation;
        operation.OwnedHeroIdToLevelUp = std::move(hero);
        operation.OwnedHeroIdsToSacrifice = std::move(others);
        operation.CostumeIdToLevelUp = std::move(costume);
        return operation;
    }
    // The ids are the whole set wanted afterwards, not additions: learned nodes that are missing
    // from it are dropped.
    void Learn(const std::string& hero, const TalentNodeIds& nodeIds) {
        ApplyTalentTreeChangesOperation operation;
        operation.OwnedHeroId = hero;
        operation.NodeIds = nodeIds;
        Apply(operation);
    }
    void Ascend(const std::string& hero, const OptionalCostumeId& costume) {
        const HeroDefinition& definition = *Roster.GetOwnedHeroDefinition(hero, costume);
        const HeroConfiguration& configuration = HeroConfig(definition.Id);
        // Unapply hands out exactly what the recipe costs, so nothing of it is left after the
        // ascension. Food is set afterwards and replaces whatever the recipe gave.
        Config.HeroAscension->GetHeroAscensionRecipe(configuration, definition)
            .CostByElement(configuration.Element)
            .Unapply(State);
        State.Food = 1'000'000;
        AscendHeroOperation operation;
        operation.OwnedHeroIdToAscend = hero;
        operation.CostumeIdToAscend = costume;
        Apply(operation);
    }
    std::string AgentWithCostume(bool fullyUpgraded) {
        const std::string agent = AddHero("futuristic_agent", fullyUpgraded);
        // Creating the costume needs the item but does not use it up, so each call leaves one more
        // in the inventory. Tests that count spare items rely on this.
        State.AddItem(DiscoItem, 1);
        CreateCostumeOperation create;
        create.OwnedHeroId = agent;
        create.CostumeId = Disco;
        Apply(create);
        return agent;
    }
    HeroDefinition& Costume(const std::string& agent) {
        return Roster.OwnedIdToHeroDefinitions.Item(agent)->Costumes->Item(Disco);
    }
    // Skill nodes cost 10 emblems and stat nodes 4, and nothing else.
    void SetTalentPrices() {
        // Five entries, one for each rarity. The empty resource costs leave emblems as the only
        // price.
        for (const auto& [nodeClass, costs] : Config.HeroClass->TalentNodeCosts) {
            costs->UnlockCostPerRarity.assign(5, {});
            costs->UnlockEmblemsCostPerRarity.assign(5, nodeClass == TalentNodeClass::TalentSkill ? 10 : 4);
        }
    }
};

TEST_F(HeroesTest, ANewPlayerHasFiveHeroesInHisDefenseTeam) {
    std::vector<std::string> ids;
    for (const auto& member : Roster.GetMainDefenseTeam().TeamMembers) ids.push_back(Hero(member.OwnedHeroId).Id);
    EXPECT_EQ(ids, (std::vector<std::string>{"tracksuit_assassin", "retired_soldier", "assault_pistol", "mi6_agent",
                                             "futuristic_agent"}));
    EXPECT_GT(Roster.DefenseTeamPower, 0);
    // The teams a player starts with must pass the check for teams he sends himself.
    EXPECT_EQ(Roster.CanUpdateMainTeams(Roster.GetMainTeams(), 0), OperationResult::Ok);
    EXPECT_EQ(Roster.GetMainTeams().size(), 5u);
}

TEST_F(HeroesTest, ASacrificeOfTheSameColourGivesMoreExperience) {
    // Prices for rarity 1 at its first ascension, which is where both soldiers stand.
    CharacterLevelUpParameters& levels = HeroLevels(1, 1);
    levels.BaseSacrificeXp = 100;
    levels.SacrificeXpPerLevel = 10;
    levels.SameElementSacrificeXpBonusPerMil = 500;
    levels.BaseXpToLevelUp = 70;
    levels.XpIncrementPerLevel = 10'000;
    levels.BaseFoodCost = 120;
    const std::string hero = AddHero("retired_soldier");
    const std::string other = AddHero("retired_soldier");
    Hero(other).Level = 3;
    Roster.ChangeHeroFavoriteStatus(other, true);
    Defend(TeamOf({Member(hero), Member(other)}));

    // The other is at level 3 and worth 100 + 2 * 10 = 120, and half as much again for the same
    // element: 180.
    Apply(Feed(hero, {other}));  // 180 = 70 + 80 + 30
    EXPECT_EQ(Hero(hero).Level, 3);
    EXPECT_EQ(Hero(hero).Xp, 30);
    EXPECT_EQ(State.Food, 4880);
    // Whoever is sacrificed leaves the team, the favourites and the team's power in the same
    // operation.
    EXPECT_EQ(Roster.GetMainDefenseTeam(), TeamOf({Member(hero)}));
    EXPECT_EQ(Roster.DefenseTeamPower, Config.Battle->GetHeroPower(Hero(hero)));
    EXPECT_FALSE(Roster.IsFavoriteHero(other));
    EXPECT_EQ(Poll<HeroRemovedEvent>().at(0).OwnedId, other);

    // The trainer brings more than the hero can use. At the highest level the rest is dropped, not
    // kept as experience.
    Apply(Feed(hero, {AddHero("trainer_blue_epic")}));
    EXPECT_EQ(Hero(hero).Level, levels.MaxLevel);
    EXPECT_EQ(Hero(hero).Xp, 0);
    EXPECT_EQ(Roster.CanLevelUpHero(hero, {}, {AddHero("mi6_agent")}, {}), OperationResult::AlreadyAtMaxLevel);
}

TEST_F(HeroesTest, ASacrificeThatCannotBeMeantChangesNothing) {
    const std::string agent = AgentWithCostume(false);
    const std::string other = AddHero("retired_soldier");
    // Nobody at all, the hero himself, one hero twice, and an id that nobody owns beside a good
    // one.
    for (const auto& offered : std::vector<std::vector<std::string>>{{}, {agent}, {other, other}, {other, "nobody"}}) {
        ExpectRefusedWithoutTrace(Feed(agent, offered));
    }

    // Three of the costume's items are owned now, but one has to stay, so two are to spare.
    State.AddItem(DiscoItem, 2);
    State.AddItem("hero_military_boots", 2);
    const auto item = [](const char* id, int32_t amount) { return EntityIdWithAmount{EntityType::Item, id, amount}; };
    // Three at once, three split over two entries, a negative amount, and an item that belongs to
    // no costume. The split one shows that amounts of one item must be added up before they are
    // checked.
    for (const auto& items : std::vector<std::vector<EntityIdWithAmount>>{{item(DiscoItem, 3)},
                                                                          {item(DiscoItem, 2), item(DiscoItem, 1)},
                                                                          {item(DiscoItem, -1)},
                                                                          {item("hero_military_boots", 1)}}) {
        // The heroes offered are fine, so the items alone must cause the refusal.
        LevelUpHeroOperation operation = Feed(agent, {other, AddHero("mi6_agent")}, Disco);
        operation.ConsumedCostumeItemIdsToAmount = items;
        ExpectRefusedWithoutTrace(operation);
    }

    LevelUpHeroOperation invented = Feed(agent, {other});
    // A costume made up on the spot: the soldier offered has none to lose.
    invented.CostumesToSacrifice = {Heroes::GetFullyUpgradedHeroDefinition(Config, Disco, 0, false, false)};
    ExpectRefusedWithoutTrace(invented);
}

TEST_F(HeroesTest, ACostumeLearnsFromHeroesLostCostumesAndSpareItems) {
    CharacterLevelUpConfiguration& levelUp = *Config.CharacterLevelUp;
    levelUp.ReceivedXpForCostumeMultiplierPerMil = 2000;
    levelUp.ReceivedXpFromCostumeCompensationMultiplierPerMil = 500;
    levelUp.DuplicateCostumeItemSacrificeXpBonusMultiplierPerMil = 3000;
    // By rarity from 1 on: an item of the agent's costume, rarity 3, gives 7, and one of the
    // officer's, rarity 4, gives 1.
    levelUp.CostumeItemSacrificeXpPerRarity = {0, 0, 7, 1, 0};
    HeroLevels(3, 1).BaseSacrificeXp = 100;
    HeroLevels(3, 1).SacrificeXpPerLevel = 20;
    HeroLevels(3, 1).SameElementCostumeSacrificeXpBonusPerMil = 100;
    // High enough that no level is reached and the experience can be read as it is.
    HeroLevels(3, 1).BaseXpToLevelUp = 10'000;
    const std::string agent = AgentWithCostume(false);
    const std::string twin = AgentWithCostume(false);
    Costume(twin).Level = 2;
    State.AddItem("item_riot_officer_costume_knight", 2);

    LevelUpHeroOperation operation = Feed(agent, {twin}, Disco);
    // The costumes that go down with their heroes are named in the operation as well.
    operation.CostumesToSacrifice = Roster.GetCostumesForHeroes({twin});
    operation.ConsumedCostumeItemIdsToAmount = {{EntityType::Item, DiscoItem, 1},
                                                {EntityType::Item, "item_riot_officer_costume_knight", 1}};
    Apply(operation);
    // The twin gives 100 + 10% = 110. His level 2 costume gives half of 120, which is 60. Both are
    // doubled because a costume learns. The items come on top undoubled: 7 * 3 = 21 for a
    // duplicate of the same costume, and 1 for the other.
    EXPECT_EQ(Costume(agent).Xp, (110 + 60) * 2 + 21 + 1);
    EXPECT_EQ(Hero(agent).Xp, 0);
    EXPECT_EQ(Owned(DiscoItem), 1);
}

TEST_F(HeroesTest, ACostumeAscendsBehindItsHeroAndRaisesTheBonusOfBoth) {
    const std::string agent = AgentWithCostume(false);
    Costume(agent).Level = HeroLevels(3, 1).MaxLevel;
    // The costume may not pass its hero's ascension, so he has to go first although he lacks the
    // level.
    EXPECT_EQ(Roster.CanAscendHero(agent, Disco), OperationResult::CostumeAtCurrentMaxAscension);
    EXPECT_EQ(Roster.CanAscendHero(agent, {}), OperationResult::NotEnoughLevel);
    Hero(agent).Level = HeroLevels(3, 1).MaxLevel;
    EXPECT_EQ(Roster.CanAscendHero(agent, {}), OperationResult::NotEnoughItems);
    const MissionWatch ascended(State, MissionGoal::AscendHero);
    Ascend(agent, {});
    EXPECT_EQ(ascended.Count(), 2) << "the level reached";
    EXPECT_EQ(Owned("hero_military_boots"), 0);
    Ascend(agent, Disco);
    for (const HeroDefinition& grown : {Hero(agent), Costume(agent)}) {
        // Ascending starts the level again at 1, and the costume's step raises the bonus level on
        // both definitions.
        EXPECT_EQ(std::tuple(grown.AscensionLevel, grown.Level, grown.PermanentCostumeBonusLevel), std::tuple(2, 1, 1));
    }

    // At its last level it takes over the hero's talents.
    Hero(agent).UnlockedTalentNodeIds = TalentNodeIds{0};
    // Written directly, so the bonus level stays at 1 until the last level is reached by feeding.
    Costume(agent).AscensionLevel = 3;
    Costume(agent).Level = HeroLevels(3, 3).MaxLevel - 1;
    Apply(Feed(agent, {AddHero("trainer_red_epic")}, Disco));
    EXPECT_EQ(Hero(agent).PermanentCostumeBonusLevel, 2);
    EXPECT_EQ(Costume(agent).UnlockedTalentNodesCount(), 1);
}

TEST_F(HeroesTest, TheSpecialCostsWhatItsLevelAsksAndStopsAtTheAscensionsLimit) {
    HeroLevels(1, 1).MaxSpecialLevel = 2;
    // Cleared first, so that food is the whole price.
    HeroLevels(1, 1).SpecialLevelUpCost = {};
    HeroLevels(1, 1).SpecialLevelUpCost.Food = 300;
    const std::string hero = AddHero("retired_soldier");
    Hero(hero).AscensionLevel = 2;
    LevelUpHeroSpecialOperation operation;
    operation.OwnedHeroId = hero;
    // The price goes by the special's level and not by the hero's ascension: at special level 1 he
    // pays the 300 of the first ascension, although he is at the second.
    Apply(operation);
    EXPECT_EQ(Hero(hero).SpecialLevel, 2);
    EXPECT_EQ(State.Food, 4700);
    // The next level belongs to the second ascension, whose price was left as it was.
    EXPECT_EQ(Roster.CanLevelUpHeroSpecial(hero, {}), OperationResult::NotEnoughItems);
    Hero(hero).AscensionLevel = 1;
    EXPECT_EQ(Roster.CanLevelUpHeroSpecial(hero, {}), OperationResult::NotEnoughLevel);
    EXPECT_EQ(Roster.CanLevelUpHeroSpecial(AddHero("trainer_red_common"), {}), OperationResult::AlreadyAtMaxLevel);
}

TEST_F(HeroesTest, AResetWithATokenGivesAllEmblemsBackAndReachesTheCostume) {
    SetTalentPrices();
    const std::string agent = AddHero("futuristic_agent", true);
    Roster.AddCostume(agent, Disco, true);
    EXPECT_FALSE(Roster.CanUnlockNextTalentTreeNode(agent));
    State.AddItem("emblem_assault", 10);
    EXPECT_TRUE(Roster.CanUnlockNextTalentTreeNode(agent));
    // Node 0 is a skill node and takes all 10 emblems. The fully grown costume learns it along
    // with the hero, at no extra price.
    Learn(agent, {0});
    EXPECT_EQ(Owned("emblem_assault"), 0);
    EXPECT_EQ(Costume(agent).UnlockedTalentNodesCount(), 1);
    const TalentLearnedEvent learned = Poll<TalentLearnedEvent>().at(0);
    EXPECT_EQ(learned.HeroId, "futuristic_agent");
    EXPECT_EQ(learned.EmblemsUsed, 10);

    ResetTalentTreeOperation reset;
    reset.OwnedHeroId = agent;
    reset.PayWithToken = true;
    // Without a token in the inventory the reset must fail as a whole.
    ExpectRefusedWithoutTrace(reset);
    State.AddItem("misc_talents_reset", 1);
    Apply(reset);
    EXPECT_EQ(Owned("emblem_assault"), 10);
    EXPECT_EQ(Owned("misc_talents_reset"), 0);
    EXPECT_EQ(Hero(agent).UnlockedTalentNodesCount() + Costume(agent).UnlockedTalentNodesCount(), 0);
}

TEST_F(HeroesTest, DroppedTalentsComeBackTaxedAndCostGems) {
    SetTalentPrices();
    Config.HeroClass->TalentTreeResetEmblemsTaxPerMil = 250;
    Config.HeroClass->TalentTreeResetMinGemsCost = 20;
    Config.HeroClass->TalentTreeResetGemsCostPerEmblemPerMil = 2000;
    const std::string agent = AddHero("futuristic_agent", true);
    State.Gold = 100;
    State.AddItem("emblem_assault", 18);
    Learn(agent, {0, 1, 3});
    // Nodes 1 and 3 are dropped, worth 8 emblems. A quarter is kept as tax, so 6 come back, and
    // node 2 takes 4. Two gems for each returned emblem make 12, less than the minimum of 20.
    Learn(agent, {0, 2});  // 6 of 8 come back for the least price, 4 are spent
    EXPECT_EQ(Owned("emblem_assault"), 2);
    EXPECT_EQ(State.Gold, 80);

    ResetTalentTreeOperation reset;
    reset.OwnedHeroId = agent;
    // Of 14 emblems 10.5 would come back, rounded up in the player's favour to 11. At 2 gems each
    // that is 22: 80 - 22 = 58.
    Apply(reset);  // 11 of 14
    EXPECT_EQ(Owned("emblem_assault"), 13);
    EXPECT_EQ(State.Gold, 58);
}

TEST_F(HeroesTest, OnlyAConnectedWayThroughTheTreeIsAllowed) {
    const std::string soldier = AddHero("retired_soldier", true);
    // The first set lacks the root, and the second takes both arms of a fork. The other two hold a
    // node that those before it do not lead to.
    for (const TalentNodeIds& nodeIds : {TalentNodeIds{1}, {0, 1, 2}, {0, 1, 4}, {0, 1, 3, 5}}) {
        EXPECT_EQ(Roster.CanApplyTalentTreeChanges(soldier, nodeIds), OperationResult::InvalidTalentTree);
    }
    // An id outside the tree is an error and throws; it is not an answer about the tree.
    EXPECT_THROW(Roster.CanApplyTalentTreeChanges(soldier, {-1}), GameLogicException);
    EXPECT_EQ(Roster.CanApplyTalentTreeChanges(AddHero("retired_soldier"), {0}), OperationResult::NotEnoughLevel);
    EXPECT_EQ(Roster.CanApplyTalentTreeChanges(AddHero("trainer_red_rare"), {0}), OperationResult::InvalidTalentTree);

    Config.HeroClass->TalentDepthResourceCostIncrementPerMil = 250;
    Config.HeroClass->TalentNodeCosts.Item(TalentNodeClass::Stat)->UnlockCostPerRarity[0].Food = 1'000'000;
    // Each step away from the root adds a quarter. Node 3 has depth 2: 1'000'000 * 1.5.
    EXPECT_EQ(Config.HeroClass->GetUnlockCost(3, HeroConfig("retired_soldier")).Food, 1'500'000);
    // Node 1 would cost 1'250'000 food, more than the stores can ever hold, so waiting for more
    // would not help.
    EXPECT_EQ(Roster.CanApplyTalentTreeChanges(soldier, {0, 1}), OperationResult::ResourceCostOverCapacity);
}

TEST_F(HeroesTest, WhoWasFullyGrownBeforeAFurtherPromotionKeepsEverythingAndGrowsOn) {
    SetTalentPrices();
    constexpr const char* Holiday = "tank_commander_costume_holiday";
    const std::string commander = AddHero("tank_commander", true);
    Roster.AddCostume(commander, Holiday, true);
    State.AddItem("emblem_warfighter", 100);
    // Kept through the whole test, as the changes below must show in the stored costume itself.
    HeroDefinition& costume = Roster.OwnedIdToHeroDefinitions.Item(commander)->Costumes->Item(Holiday);
    for (HeroDefinition* stored : {&Hero(commander), &costume}) {
        // Puts both back to the end of the fourth ascension, where growth stopped before there was
        // a fifth.
        stored->AscensionLevel = stored->PermanentCostumeBonusLevel = 4;
        stored->Level = HeroLevels(5, 4).MaxLevel;
    }
    const auto costumeBonus = [&] {
        CharacterStats grown;
        grown.Attack = 1000;
        return HeroConfig(Holiday).GetCostumePermanentBonuses(grown, costume.PermanentCostumeBonusLevel, Config).Attack;
    };
    EXPECT_EQ(costumeBonus(), 70) << "50, and the extra of what was the last level";
    Config.HeroClass->TalentsFromPromotion = 0;
    EXPECT_EQ(Roster.CanApplyTalentTreeChanges(commander, {0}), OperationResult::NotEnoughLevel) << "elsewhere";
    Config.HeroClass->TalentsFromPromotion = 4;

    // One level short of its top, the costume does not learn along with the hero. It catches up
    // when feeding takes it there.
    costume.Level--;
    Learn(commander, {0});
    EXPECT_EQ(costume.UnlockedTalentNodesCount(), 0);
    Apply(Feed(commander, {AddHero("trainer_red_epic")}, Holiday));
    EXPECT_EQ(costume.UnlockedTalentNodesCount(), 1);
    // Reaching that top again must not add to the bonus a second time.
    EXPECT_EQ(costumeBonus(), 70);

    ResetTalentTreeOperation reset;
    reset.OwnedHeroId = commander;
    State.Gold = 1000;
    Apply(reset);
    Learn(commander, {0, 1});
    // Two nodes on each of the two definitions.
    EXPECT_EQ(Hero(commander).UnlockedTalentNodesCount() + costume.UnlockedTalentNodesCount(), 4);

    Ascend(commander, {});
    Ascend(commander, Holiday);
    EXPECT_EQ(costumeBonus(), 90);
    // The hero is back at level 1 after ascending and may still learn, since the fourth ascension
    // opened his talents for good.
    Learn(commander, {0, 1, 3});
    costume.Level = HeroLevels(5, 5).MaxLevel - 1;
    Apply(Feed(commander, {AddHero("trainer_red_epic")}, Holiday));
    EXPECT_TRUE(costume.IsFullyLeveledUp(Config));
    // The fifth ascension has given its bonus already, and its last level adds nothing more.
    EXPECT_EQ(costumeBonus(), 90);
}

TEST_F(HeroesTest, ACostumesBonusIsInWholePercentAsPlayersReadIt) {
    for (const auto* kinds : {&Config.Costumes->CostumeBonusesPerRarity, &Config.Costumes->MaxLevelCostumeBonuses}) {
        for (const auto& [id, kind] : *kinds) {
            for (const auto& rarity : kind->CostumeBonuses) {
                for (const CostumeBonuses& bonus : rarity.BonusLevels) {
                    for (const int32_t perMil : {bonus.AttackBonusPerMil, bonus.DefenseBonusPerMil,
                                                 bonus.HealthBonusPerMil, bonus.ManaBonusPerMil}) {
                        // The bonuses are stored per mil, so a value such as 55 would be 5.5% and
                        // could not be shown as a whole number.
                        EXPECT_EQ(perMil % 10, 0) << id;
                    }
                }
            }
        }
    }
}

TEST_F(HeroesTest, ACostumeNeedsItsItemItsHeroAndTheFeature) {
    const std::string agent = AddHero("futuristic_agent");
    // A costume has an entry among the heroes' rules but cannot be owned on its own.
    EXPECT_THROW(AddHero(Disco), GameLogicException);
    // Must come before the next line, whose helper leaves the item in the inventory.
    EXPECT_EQ(Roster.CanCreateCostume(agent, Disco), OperationResult::CostumeNotOwned);
    EXPECT_EQ(Roster.CanCreateCostume(AgentWithCostume(false), Disco), OperationResult::CostumeAlreadyExists);
    EXPECT_EQ(Roster.CanCreateCostume(AddHero("mi6_agent"), Disco), OperationResult::CostumeNotForHero);
    // Having the item is not enough, the costume has to be created for this hero first.
    EXPECT_EQ(Roster.CanChangeActiveCostume(agent, Disco), OperationResult::CostumeDoesNotExist);
    Config.Events->RecurringCostumeEventsEnabled = false;
    EXPECT_EQ(Roster.CanCreateCostume(agent, Disco), OperationResult::Disabled);
}

TEST_F(HeroesTest, AWornCostumeShowsInEveryTeamThatMayChange) {
    const std::string agent = AgentWithCostume(false);
    const TeamDefinition team = TeamOf({Member(agent)});
    Defend(team);
    for (const char* id : {"epic", "trial_of_courage", "hexmap_attack"}) Roster.UpdateRequirementTeam(team, id);
    const auto wornIn = [&](const char* id) { return Roster.GetTeam(id).TeamMembers[0].ActiveHeroDefinitionId; };

    ChangeActiveCostumeOperation change;
    change.OwnedHeroId = agent;
    change.CostumeId = Disco;
    Apply(change);
    EXPECT_EQ(wornIn("main_1"), Disco);
    EXPECT_EQ(wornIn("epic"), Disco);
    // The hex map keeps a choice of costume of its own, so this team stays as it was.
    EXPECT_EQ(wornIn("hexmap_attack"), std::nullopt);
    EXPECT_TRUE(Roster.GetTeam("trial_of_courage").IsEmpty());  // admits her class, but not the costume's
    // The power counts the costume's own values, not those of the hero beneath it.
    EXPECT_EQ(Roster.DefenseTeamPower, Config.Battle->GetHeroPower(Costume(agent)));
    EXPECT_EQ(Restarted()->Heroes->GetOwnedHero(agent).ActiveHeroDefinition().Id, Disco);

    change.CostumeId = "";
    Apply(change);
    EXPECT_EQ(wornIn("main_1"), std::nullopt);

    Config.HouseRules = false;
    // The team was emptied above and has to be set again.
    Roster.UpdateRequirementTeam(team, "trial_of_courage");
    change.CostumeId = Disco;
    Apply(change);
    EXPECT_FALSE(Roster.GetTeam("trial_of_courage").IsEmpty()) << "other servers look at what she wore before";
    change.CostumeId = "";
    Apply(change);
    Config.HouseRules = true;

    change.CostumeId = Disco;
    // With these flags only the hex map's choice changes; the main team and the active costume
    // elsewhere stay.
    change.IsHexMapCampsite = change.IsMonsterIsland = true;
    Apply(change);
    EXPECT_EQ(Roster.TryGetHexMapHeroDefinition(agent)->Id, Disco);
    EXPECT_EQ(wornIn("main_1"), std::nullopt);
    EXPECT_EQ(Roster.GetOwnedHero(agent).ActiveHeroDefinition().Id, "futuristic_agent");

    UpdateAllianceWarDefenseTeamOperation war;
    war.Team = team;
    Apply(war);
    SetMaxTeamCost(0);
    // The war team would be over the cost limit with the costume. House rules let the change pass,
    // and without them it is refused.
    EXPECT_EQ(Roster.CanChangeActiveCostume(agent, Disco), OperationResult::Ok);
    Config.HouseRules = false;
    EXPECT_EQ(Roster.CanChangeActiveCostume(agent, Disco), OperationResult::NotEnoughTeamCost);
    HeroConfig(Disco).VersionSafe = false;
    // The costume's version is checked ahead of the cost, as the team is still too dear.
    EXPECT_EQ(Roster.CanChangeActiveCostume(agent, Disco), OperationResult::NotVersionSafeTeam);
}

TEST_F(HeroesTest, AHeroWhoseTeamNamesAnothersCostumeFightsAsHimself) {
    const std::string agent = AddHero("futuristic_agent");
    TeamDefinition team = TeamOf({Member(agent)});
    team.TeamMembers[0].ActiveHeroDefinitionId = "riot_officer_costume_knight";
    Defend(team);
    // Gives the hero a costume, but another than the one named. The lookup must fall back to the
    // hero rather than fail or take this one.
    Roster.AddCostume(agent, Disco, false);
    EXPECT_EQ(Roster.GetTeamData(Roster.GetMainDefenseTeam()).HeroDefinitions[0].Id, "futuristic_agent");
}

TEST_F(HeroesTest, ANewHeroTakesThePlaceOfTheLastRemovedOne) {
    std::vector<std::string> ids;
    for (int i = 0; i < 4; i++) ids.push_back(AddHero("shotgun_guy"));
    Roster.RemoveHeroes({ids[0], ids[2]});
    for (int i = 0; i < 3; i++) ids.push_back(AddHero("shotgun_guy"));
    Hero(ids[3]).Level = 2;
    // Places are filled again from the last one freed: the fifth hero takes the place of the
    // third, the sixth that of the first, and the seventh goes to the end. The fourth has level 2
    // and is not offered.
    EXPECT_EQ(Roster.GetRemovableHeroes("shotgun_guy", 9), (std::vector{ids[5], ids[1], ids[4], ids[6]}));
}

TEST_F(HeroesTest, EverythingInTheCatalogueCanBeOwnedFullyGrown) {
    DonateOperation donate;
    donate.AllHeroes = donate.MaxTalents = donate.WithCostumes = donate.AllMaxedWeapons = true;
    Apply(donate);
    // The donation has to raise the roster's limit along with the heroes, or there would be no
    // free slots.
    EXPECT_EQ(State.Progression->FreeHeroSlots(), 5);
    int costumes = 0;
    for (const auto& [ownedId, owned] : Roster.OwnedIdToHeroDefinitions) {
        for (const HeroDefinition& costume : Roster.GetCostumesForHeroes({ownedId})) {
            const HeroConfiguration& configuration = HeroConfig(costume.Id);
            // With talents and the permanent bonus a costume must beat its own plain values at the
            // highest ascension, which shows that the donation gave it both.
            EXPECT_GT(configuration.GetStats(Config, costume, true).Health,
                      configuration.GetStatsAtMaxAscension(Config, 0, true).Health);
            costumes++;
        }
    }
    EXPECT_GE(costumes, 3);
    for (const auto& owned : Roster.OwnedIdToHeroDefinitions.Values()) {
        const HeroConfiguration& hero = HeroConfig(owned->HeroDefinition.Id);
        EXPECT_TRUE(owned->HeroDefinition.AscensionLevel >= hero.Rarity || owned->HeroDefinition.Level == 1)
            << hero.Id << " has a dark star";
        if (owned->HeroDefinition.UnlockedTalentNodesCount() == 0) continue;  // of the first five, and trainers
        EXPECT_EQ(owned->HeroDefinition.UnlockedTalentSkillNodeCount(*Config.HeroClass, hero.ClassType),
                  Config.HeroClass->MaxTalentSkillNodeCount(hero.ClassType, hero.Rarity))
            << hero.Id;
    }
    for (const auto& owned : Weapons.OwnedIdToWeaponDefinitions.Values()) {
        const WeaponDefinition& weapon = owned->WeaponDefinition;
        EXPECT_GT(Config.Battle->GetWeaponPower(weapon), 0) << weapon.Id;
        EXPECT_GE(weapon.AscensionLevel, WeaponConfig(weapon.Id).Rarity) << weapon.Id << " has a dark star";
    }
    for (const auto& [id, hero] : Config.Battle->Heroes) {
        // Walks each hero and costume up from its basic form, so a step without a recipe is found
        // here and not by a player.
        HeroDefinition growing = HeroDefinition::BasicCostumeWithIdAndParent(id, hero->ParentHeroId);
        for (; !growing.HasMaxAscensionLevel(*hero, *Config.CharacterLevelUp); growing.Ascend()) {
            EXPECT_NO_THROW(Config.HeroAscension->GetHeroAscensionRecipe(*hero, growing)) << id;
        }
    }
    // A full roster is also the widest test of saving: it must load to the same state.
    EXPECT_EQ(JsonHandler::Hash(*Restarted()), JsonHandler::Hash(State));
}

}  // namespace
}  // namespace morvik
