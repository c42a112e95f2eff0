/*
 * Takes the forge, weaponsmith and training camp through research, queueing, waiting and
 * collecting, and checks stores, queues and rosters on the way. Operations go in as JSON text
 * through DoOn, the clock moves only through Wait (which Build and Upgrade call themselves), and
 * results are read from the building state in the slot. Some draws need two passes: the first
 * answers NeedRandom and ContinueWithSeed applies the same operation again. The numbers follow
 * from the rules of SmallBase: 50 food and 30 seconds for research, 100 food and 60 seconds for a
 * unit.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "tests/rules/mission_watch.h"
#include "tests/rules/model/base/small_base.h"

namespace morvik {
namespace {

constexpr const char* MoreUnits = R"("change": "Increment")";
constexpr const char* FewerUnits = R"("change": "Decrement")";

class Forge : public SmallBase {
protected:
    static constexpr const char* Slot = "area1_b1";
    static constexpr const char* Bandage = R"("itemId": "battle_bandage")";

    Forge() { Build("Forge", Slot); }
    const ForgeState& forge() const { return On<ForgeState>(Slot); }
    // Donated recipes need no research, so no food or time goes into it. Six pieces of cloth are
    // exactly enough for three units of two. The start queues the first unit and each increment
    // one more, all paid for at once: 300 food.
    void CraftThree() {
        state->ForgeRecipes->DonateRecipes(state->Config->Forge->Recipes);
        state->AddItem("item_cloth", 6);
        DoOn(Slot, "StartForgeCrafting", Bandage);
        DoOn(Slot, "ChangeForgeCraftingAmount", MoreUnits);
        DoOn(Slot, "ChangeForgeCraftingAmount", MoreUnits);
    }
};

TEST_F(Forge, RecipeIsResearchedOnceForAllForges) {
    Build("Forge", "area1_b2");
    EXPECT_EQ(forge().CanCraftRecipe("battle_bandage"), InvalidForgeRecipeState);
    // The medkit asks for building level 2, and this forge is at level 1.
    EXPECT_EQ(forge().CanResearchRecipe("battle_medkit"), ForgeLevelTooLow);
    DoOn(Slot, "StartForgeResearch", Bandage);
    EXPECT_EQ(state->Food, 1950);
    // Research under way in one forge closes the recipe to the other one too, so it cannot be paid
    // for twice.
    EXPECT_EQ(On<ForgeState>("area1_b2").CanResearchRecipe("battle_bandage"), InvalidForgeRecipeState);
    EXPECT_THROW(DoOn(Slot, "FinishForgeResearch"), GameLogicException);

    Wait(30);
    // A second wait past the end of the research must not raise the event again.
    Wait(30);
    EXPECT_EQ(CountEvents(GameProgressEventType::ForgeRecipeResearched), 1);
    Restart();
    Wait(1);
    EXPECT_EQ(CountEvents(GameProgressEventType::ForgeRecipeResearched), 1);  // the player is reminded

    DoOn(Slot, "FinishForgeResearch");
    // The answer is no longer InvalidForgeRecipeState: the second forge knows the recipe now, and
    // only the cloth is missing.
    EXPECT_EQ(On<ForgeState>("area1_b2").CanCraftRecipe("battle_bandage"), NotEnoughItems);
}

TEST_F(Forge, CraftsThreeSkipsAndCollects) {
    CraftThree();
    EXPECT_EQ(state->Food, 1700);
    EXPECT_EQ(forge().CanChangeCraftingAmount(CraftingAmountChange::Increment), NotEnoughItems);
    EXPECT_FALSE(forge().IsReadyToCollect());

    // After 90 seconds the first unit is complete and the second halfway, so collecting yields one
    // and the queue runs on.
    Wait(90);
    DoOn(Slot, "CollectResources");
    EXPECT_EQ(Owned("battle_bandage"), 1);
    Restart();
    // The price shrinks with the time: 8 * 90 / 120 = 6 gems of the 300.
    DoOn(Slot, "SkipForgeTimer");
    EXPECT_EQ(state->Gold, 294);  // 90 of 120 seconds are left, for 8 gems
    EXPECT_EQ(CountEvents(GameProgressEventType::ForgeCraftingFinished), 1);
    DoOn(Slot, "CollectResources");
    EXPECT_EQ(Owned("battle_bandage"), 3);
    EXPECT_FALSE(forge().IsBusy());
    EXPECT_EQ(forge().ActiveRecipe, nullptr);
}

TEST_F(Forge, DecrementRefundsAndCancelDoesNot) {
    Upgrade("stronghold");
    CraftThree();
    EXPECT_EQ(forge().CanBeUpgraded(), InvalidBuildingState);
    // The unit taken off brings back its whole price, 100 food and 2 cloth.
    DoOn(Slot, "ChangeForgeCraftingAmount", FewerUnits);
    EXPECT_EQ(state->Food, 1800);
    EXPECT_EQ(Owned("item_cloth"), 2);
    // Cancelling drops one of the two units without a refund. The one that is left can be
    // cancelled but not decremented.
    DoOn(Slot, "CancelForgeActivity");
    EXPECT_EQ(forge().ActionTimer().TotalAmount(), 1);
    EXPECT_EQ(forge().CanChangeCraftingAmount(CraftingAmountChange::Decrement), InvalidBuildingState);

    // The last unit has had its 60 seconds but was never collected. Cancelling frees the forge for
    // an upgrade and yields neither bandage nor food.
    Wait(60);
    DoOn(Slot, "CancelForgeActivity");
    EXPECT_EQ(forge().CanBeUpgraded(), Ok);
    EXPECT_EQ(state->Food, 1800);
    EXPECT_EQ(Owned("battle_bandage"), 0);
}

class Training : public SmallBase {
protected:
    static constexpr const char* Slot = "area1_a1";

    // `kind` is "Weaponsmith" or "TrainingCamp".
    void Train(const std::string& kind, const std::string& recipeId, int32_t units) {
        const std::string recipe = R"("recipeId": ")" + recipeId + '"';
        DoOn(Slot, "Start" + kind + "Research", recipe);
        // Skipping costs 3 gems and no time, so the waits in the tests count from the start of the
        // training.
        DoOn(Slot, "Skip" + kind + "Timer");
        DoOn(Slot, "Finish" + kind + "Research");
        DoOn(Slot, "Start" + kind + "Training", recipe);
        // The start has queued one unit already, so four units take three increments.
        for (int32_t unit = 1; unit < units; unit++) DoOn(Slot, "Change" + kind + "TrainingAmount", MoreUnits);
    }
    const WeaponsmithState& smith() const { return On<WeaponsmithState>(Slot); }
    const TrainingCampState& camp() const { return On<TrainingCampState>(Slot); }
    int32_t HeroCount() const { return state->Heroes->OwnedIdToHeroDefinitions.Count(); }
    int32_t WeaponCount() const { return state->Weapons->OwnedIdToWeaponDefinitions.Count(); }
};

TEST_F(Training, WeaponsWaitForRoomInTheRoster) {
    BuildAdvanced("Weaponsmith", Slot);
    Train("Weaponsmith", "weapons", 4);
    EXPECT_EQ(smith().CanChangeTrainingAmount(TrainingAmountChange::Increment), LimitReached);
    Wait(60);
    // The queue limit of 4 leaves out complete units: with one done, three are waiting and a
    // fourth fits.
    EXPECT_EQ(smith().CanChangeTrainingAmount(TrainingAmountChange::Increment), Ok);
    Wait(180);
    // Adding the difference leaves exactly two free slots, however many there were before.
    state->Progression->ExpandWeaponRosterCap(2 - state->Progression->FreeWeaponSlots());
    // CollectResources empties a forge, but a smithy has an operation of its own.
    EXPECT_THROW(DoOn(Slot, "CollectResources"), GameLogicException);

    const int32_t before = WeaponCount();
    // The request for a seed must leave the state untouched, as the real work is done only in the
    // second pass.
    const auto hash = JsonHandler::Hash(*state);
    EXPECT_EQ(DoOn(Slot, "CollectWeaponsmithTraining"), NeedRandom);
    EXPECT_EQ(JsonHandler::Hash(*state), hash);
    EXPECT_EQ(ContinueWithSeed(7), Ok);
    EXPECT_EQ(WeaponCount(), before + 2);
    // This refers into the operation that last holds, so it must be read before another DoOn
    // replaces it.
    const auto& received = static_cast<CollectWeaponsmithTrainingOperation&>(*last).EntitiesReceived;
    ASSERT_EQ(received.size(), 2u);
    const WeaponConfiguration& weapon = state->Config->Battle->GetWeaponConfig(*received[0].Id);
    // The weights begin with rarity 1, so [0, 1, 0, 0, 0] can only give rarity 2.
    EXPECT_EQ(weapon.Rarity, 2);
    EXPECT_EQ(NameOf(weapon.Element), "Red");

    EXPECT_EQ(smith().ActionTimer().CompletedAmount(), 2);
    EXPECT_EQ(smith().CanCollect(), WeaponCapReached);
    // Being ready means that finished goods are there. CanCollect asks for room as well.
    EXPECT_TRUE(smith().IsReadyToCollect());
    EXPECT_EQ(ContinueWithSeed(8), Ok);  // a seed that comes too late
    EXPECT_EQ(WeaponCount(), before + 2);

    Restart();
    state->Progression->ExpandWeaponRosterCap(5);
    DoOn(Slot, "CollectWeaponsmithTraining");
    ContinueWithSeed(9);
    EXPECT_EQ(WeaponCount(), before + 4);
    EXPECT_EQ(smith().Action, WeaponsmithAction::Idle);
}

TEST_F(Training, PartsNeedNoRoomAndCancelSparesWhatIsComplete) {
    BuildAdvanced("Weaponsmith", Slot);
    state->Progression->ExpandWeaponRosterCap(-1000);
    Train("Weaponsmith", "parts", 3);
    Wait(60);
    // The store holds 5000. A refund of 100 would bring 4901 to 5001, so it is refused as a whole;
    // from 4900 it just fits.
    state->Food = 4901;
    EXPECT_EQ(smith().CanChangeTrainingAmount(TrainingAmountChange::Decrement), CannotReturnAllResources);
    state->Food = 4900;
    DoOn(Slot, "ChangeWeaponsmithTrainingAmount", FewerUnits);
    EXPECT_EQ(state->Food, 5000);
    // Of the two units left one is complete, so a decrement would take the last one in work. That
    // is left to the cancel operation.
    EXPECT_EQ(smith().CanChangeTrainingAmount(TrainingAmountChange::Decrement), TrainingWouldBeCancelled);
    DoOn(Slot, "CancelWeaponsmithTraining");
    // The second cancel finds only the complete part and leaves it there.
    DoOn(Slot, "CancelWeaponsmithTraining");

    // A farm stands there by the time the seed comes: the part waits in the smithy.
    DoOn(Slot, "CollectWeaponsmithTraining");
    // Kept aside because the next DoOn puts another operation into last.
    const auto late = last;
    DoOn(Slot, "ConvertFromAdvancedBuilding");
    // The farm grows food for an hour. If the late seed collected from it, the food would not stay
    // at 0.
    Wait(3600);
    state->Food = 0;
    last = late;
    EXPECT_EQ(ContinueWithSeed(7), Ok);
    EXPECT_EQ(state->Food, 0);
    // Level 1 stands for the smithy that was built before; it comes back with its one finished
    // part.
    Convert(Slot, "Weaponsmith", 1);
    Wait(100);

    DoOn(Slot, "CollectWeaponsmithTraining");
    ContinueWithSeed(7);
    EXPECT_EQ(Owned("weapon_part_scope"), 1);
    EXPECT_FALSE(smith().IsBusy());
}

TEST_F(Training, CommonHeroesAreDrawnAtOnce) {
    Build("TrainingCamp", Slot);
    Train("TrainingCamp", "common", 3);
    Wait(180);
    state->Progression->ExpandHeroRosterCap(1 - state->Progression->FreeHeroSlots());
    const int32_t before = HeroCount();
    const MissionWatch trained(*state, MissionGoal::TrainHeroes);
    // The recipe is not rare, so the heroes are drawn in one pass. One free slot takes one of the
    // three, and two stay in the camp.
    EXPECT_EQ(DoOn(Slot, "CollectTrainedHeroes"), Ok);
    EXPECT_EQ(HeroCount(), before + 1);
    EXPECT_EQ(trained.Count(), 1);
    EXPECT_EQ(camp().CanCollect(), HeroCapReached);
    EXPECT_THROW(DoOn(Slot, "CollectTrainedHeroes"), GameLogicException);
    EXPECT_EQ(camp().ActionTimer().CompletedAmount(), 2);
}

TEST_F(Training, EpicHeroesNeedTheServersSeed) {
    Build("TrainingCamp", Slot);
    Train("TrainingCamp", "epic", 1);
    Wait(60);
    // The server's seed alone decides the draw, so the state's own generator must not move.
    const int64_t ownChance = state->Random.State;
    EXPECT_EQ(DoOn(Slot, "CollectTrainedHeroes"), NeedRandom);
    EXPECT_EQ(ContinueWithSeed(7), Ok);
    const auto& received = static_cast<CollectTrainedHeroesOperation&>(*last).HeroesReceived;
    ASSERT_EQ(received.size(), 1u);
    EXPECT_EQ(state->Config->Battle->GetHeroConfig(*received[0].Id).Rarity, 4);
    EXPECT_EQ(state->Random.State, ownChance);
    EXPECT_EQ(camp().Action, TrainingCampAction::Idle);
}

TEST_F(Training, OnboardingTrainsItsHeroForFree) {
    Build("TrainingCamp", Slot);
    state->Tutorials->CurrentTutorialType = TutorialType::Onboarding;
    // Without any food, the research and the first unit can only go through if they cost nothing.
    // A second unit is charged as usual.
    state->Food = 0;
    Train("TrainingCamp", "epic", 1);
    EXPECT_EQ(camp().CanChangeTrainingAmount(TrainingAmountChange::Increment), NotEnoughFood);
    EXPECT_THROW(DoOn(Slot, "CollectTrainedHeroes"), GameLogicException);
    Wait(60);
    // The recipe is rare, yet no seed is asked for here, unlike outside the onboarding.
    EXPECT_EQ(DoOn(Slot, "CollectTrainedHeroes"), Ok);
    EXPECT_EQ(state->Heroes->GetRemovableHeroes("combat_specialist", 5).size(), 1u);
}

}  // namespace
}  // namespace morvik
