/*
 * Checks what becomes of recipes, upgrades, stores and deposits begun under one set of rules when
 * another takes its place. The tests start something, call BringRules with a function that edits a
 * configuration, and go on playing on the same state. The edits do not add up: a later BringRules
 * with an empty function brings the unedited rules back. One test switches HouseRules off to show
 * where other servers differ.
 */
#include "rules/minigames/casino_state.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/heroes/heroes.h"
#include "tests/rules/model/base/small_base.h"

// The maker changes the rules while a player's base is at work.

namespace morvik {
namespace {

using NewBaseRules = SmallBase;

TEST_F(NewBaseRules, WhatIsBegunIsFinishedWithoutItsRecipe) {
    Build("Forge", "area1_b1");
    Build("TrainingCamp", "area1_a1");
    state->ForgeRecipes->DonateRecipes(state->Config->Forge->Recipes);
    state->TrainingCampRecipes->DonateRecipes(state->Config->TrainingCamp->Recipes.Values().ToList());
    state->AddItem("item_cloth", 2);
    DoOn("area1_b1", "StartForgeCrafting", R"("itemId": "battle_bandage")");
    DoOn("area1_a1", "StartTrainingCampTraining", R"("recipeId": "common")");

    BringRules([](LogicConfiguration& rules) {
        // The erased recipe is the one being crafted, as the lookup below shows by finding
        // nothing.
        rules.Forge->Recipes.erase(rules.Forge->Recipes.begin());
        rules.TrainingCamp->Recipes.Remove("common");
    });
    EXPECT_EQ(state->ForgeRecipes->TryGetKnownRecipe("battle_bandage"), nullptr);
    Wait(60);
    DoOn("area1_b1", "CollectResources");
    EXPECT_EQ(Owned("battle_bandage"), 1);
    const int32_t heroes = state->Heroes->OwnedIdToHeroDefinitions.Count();
    // Collecting stops at NeedRandom, and the hero is counted after ContinueWithSeed has supplied
    // the seed.
    EXPECT_EQ(DoOn("area1_a1", "CollectTrainedHeroes"), NeedRandom);
    ContinueWithSeed(5);
    EXPECT_EQ(state->Heroes->OwnedIdToHeroDefinitions.Count(), heroes + 1);

    // The state has kept its knowledge of the dropped recipe, so no second donation is needed.
    BringRules([](LogicConfiguration&) {});
    EXPECT_TRUE(state->ForgeRecipes->TryGetKnownRecipe("battle_bandage")) << "it has come back";
}

TEST_F(NewBaseRules, TheOnboardingAsksForNoMoreThanIsThere) {
    BringRules([](LogicConfiguration& rules) {
        for (const BuildingType type : {BuildingType::Stronghold, BuildingType::Farm}) {
            for (SimpleCost& price : rules.Base->Buildings.Item(type).UpgradeCosts) {
                price = SimpleCost(1500, ResourceType::Iron);
            }
        }
    });
    state->Tutorials->CurrentTutorialType = TutorialType::Onboarding;
    // 2000 iron less 1500 leave 500. The farm costs 1500 as well, yet during the onboarding it is
    // built for the 500 that are there.
    Upgrade("stronghold");
    EXPECT_EQ(state->Iron, 500);
    EXPECT_EQ(DoOn("area1_a1", "CreateBuilding", R"("type": "Farm")"), Ok);
    EXPECT_EQ(state->Iron, 0);
}

TEST_F(NewBaseRules, TheOnboardingWaitsForNothingThatTakesNoTime) {
    BringRules([](LogicConfiguration& rules) {
        for (const BuildingType type : {BuildingType::Stronghold, BuildingType::Farm}) {
            for (int32_t& seconds : rules.Base->Buildings.Item(type).UpgradeTimes) seconds = 0;
        }
    });
    state->Tutorials->CurrentTutorialType = TutorialType::Onboarding;
    // Neither a wait nor a skip follows: with zero seconds both works must end within their
    // commands.
    DoOn("stronghold", "UpgradeBuilding");
    DoOn("area1_a1", "CreateBuilding", R"("type": "Farm")");
    EXPECT_EQ(state->Base->Stronghold().Level, 2);
    EXPECT_EQ(On("area1_a1").Level, 1);
}

TEST_F(NewBaseRules, SmallerNumbersTakeNothingAway) {
    Upgrade("stronghold");
    Build("Farm", "area1_a1");
    DoOn("stronghold", "UpgradeBuilding");
    // Lies 2000 above the capacity that the new rules allow. Collecting then finds no room, but
    // neither this excess nor the farm's food is cut.
    state->Food = 5000;
    BringRules([](LogicConfiguration& rules) {
        rules.Base->InitialFoodStorageCapacity = 3000;
        rules.Base->BuildingUpdateCurrentStrongholdLevelLimit = 1;
    });
    Wait(Hour);
    // The upgrade to level 3 had begun before the limit fell to 1, and it still ends.
    EXPECT_EQ(state->Base->Stronghold().Level, 3);
    const int32_t produced = On("area1_a1").GetProducedAmount();
    EXPECT_EQ(DoOn("area1_a1", "CollectResources"), OutOfStorage);
    EXPECT_EQ(state->Food, 5000);
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), produced);
}

TEST_F(NewBaseRules, AnUpgradeToALevelThatHasGoneGivesItsPriceBackAtOnce) {
    Upgrade("stronghold");
    Build("Farm", "area1_a1");
    Wait(Hour);
    DoOn("area1_a1", "UpgradeBuilding");
    // Read after the upgrade was paid for, so the refund of 100 comes on top.
    const int32_t iron = state->Iron;
    BringRules([](LogicConfiguration& rules) {
        BuildingConfiguration& farm = rules.Base->Buildings.Item(BuildingType::Farm);
        farm.MaxLevel = 1;
        for (auto* const table : {&farm.UpgradeTimes, &farm.UpgradeSkipCosts, &*farm.ProductionSpeeds})
            table->resize(1);
        farm.UpgradeCosts.resize(1);
    });
    EXPECT_FALSE(On("area1_a1").Upgrading());
    EXPECT_EQ(On("area1_a1").Level, 1);
    EXPECT_EQ(state->Iron, iron + 100);
    Wait(Hour);
    // One hour makes 3600 / 10 = 360. The food of the hour before was paid out when the upgrade
    // began and is not counted again.
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 360);
}

// They refuse whatever a client does that keeps more than they.
TEST_F(NewBaseRules, OnOtherServersSmallerNumbersCount) {
    Upgrade("stronghold");
    Build("Farm", "area1_a1");
    Wait(Hour);
    DoOn("area1_a1", "UpgradeBuilding");
    const int32_t iron = state->Iron;
    state->Food = 5000;
    BringRules([](LogicConfiguration& rules) {
        rules.HouseRules = false;
        rules.Base->InitialFoodStorageCapacity = 3000;
        rules.Base->Buildings.Item(BuildingType::Farm).MaxLevel = 1;
    });
    EXPECT_TRUE(On("area1_a1").Upgrading());
    // The work runs out without effect: the level stays at 1 and the price is not returned.
    Wait(Hour);
    EXPECT_EQ(On("area1_a1").Level, 1);
    EXPECT_EQ(state->Iron, iron);
    DoOn("area1_a1", "CollectResources");
    // Collecting cuts the 5000 down to the new capacity, where the house rules would keep them.
    EXPECT_EQ(state->Food, 3000);
}

TEST_F(NewBaseRules, ADepositComesBackWholeThoughTheBankTakesOthersByNow) {
    BuildAdvanced("Bank", "area1_a1");
    const auto more = [](LogicConfiguration& rules) { rules.Bank->Deposits = {{250, 1000}, {300, 2000}}; };
    BringRules(more);
    Do("MakeDepositToBank", R"("depositIndex": 1)");
    EXPECT_EQ(state->Gold, 0);
    // The edited list of deposits is gone again, so the payout must rest on the 300 gold put in
    // and not on what the bank offers now.
    BringRules([](LogicConfiguration&) {});
    Wait(2000);
    Do("CollectGemsFromBank");
    EXPECT_EQ(state->Gold, 321);  // 7 per cent on 300
}

TEST_F(NewBaseRules, NobodyPaysForACardThatWasNotDealt) {
    BuildAdvanced("Casino", "area1_a1");
    for (const bool first : {true, false, false}) {  // all three
        EXPECT_EQ(Do("PickCasinoClassCard", first ? R"("firstDraw": true)" : R"("firstDraw": false)"), NeedRandom);
        ContinueWithSeed(5);
    }
    // A limit of 5 seems to leave two more draws, but three cards were dealt, so a fourth pick
    // must be refused all the same.
    BringRules([](LogicConfiguration& rules) { rules.Casino->ClassGameMaxDraws = 5; });
    EXPECT_EQ(On<CasinoState>("area1_a1").CanPickCard(false), AllDrawsUsed);
}

}  // namespace
}  // namespace morvik
