/*
 * Plays a small base through its commands and checks what its buildings, stores, bank and
 * watchtower then hold. The tests bring the base to a state with the fixture's helpers, send a
 * command with Do or DoOn, let game time pass with Wait and read the result from the shared state.
 * Produced amounts follow from the seconds waited, so changing a wait changes the numbers after
 * it. The BaseConfiguration tests need no running base: one tries broken settings, the other
 * checks level by level that the sample configuration's numbers fit together.
 */
#include "rules/common/glh.h"
#include "rules/map/map_state.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/building_events.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "tests/rules/model/base/small_base.h"

namespace morvik {
namespace {

using Base = SmallBase;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST_F(Base, FarmProducesFromTheEndOfItsConstructionAndKeepsWhatDoesNotFit) {
    EXPECT_EQ(state->Base->Size(), 1);
    EXPECT_EQ(state->Base->Stronghold().Level, 1);

    DoOn("area1_a1", "CreateBuilding", R"("type": "Farm")");
    EXPECT_EQ(state->Iron, 1900);
    EXPECT_EQ(On("area1_a1").Level, 0);
    Restart();
    // Construction takes the first 100 of these 36,000 seconds.
    Wait(10 * Hour);
    EXPECT_EQ(On("area1_a1").Level, 1);
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 3590);  // 35,900 seconds, one food in ten

    // The stores hold 5000 food and have 2000, so 3000 of the 3590 go in and 590 stay in the farm.
    // OutOfStorage thus reports a partial collection, not a refused one.
    EXPECT_EQ(DoOn("area1_a1", "CollectResources"), OutOfStorage);
    EXPECT_EQ(state->Food, 5000);
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 590);
    state->AddFood(-4000, false);
    EXPECT_EQ(DoOn("area1_a1", "CollectResources"), Ok);
    EXPECT_EQ(state->Food, 1590);

    Wait(4000);  // 400 is a tenth of its capacity, and not yet more
    EXPECT_FALSE(On("area1_a1").IsReadyToCollect());
    Wait(1000 * Hour);
    EXPECT_TRUE(On("area1_a1").IsReadyToCollect());
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 4000);
}

TEST_F(Base, UpgradeCollectsFirstAndCanBeSkipped) {
    Build("Farm", "area1_a1");
    EXPECT_EQ(On("area1_a1").CanBeUpgraded(), NeedsStrongholdUpgrade);
    Upgrade("stronghold");
    // Starting the upgrade pays out what the farm has made so far, 10 food on top of the 2000 at
    // the start.
    DoOn("area1_a1", "UpgradeBuilding");
    EXPECT_EQ(state->Food, 2010);
    EXPECT_EQ(On("area1_a1").CanBeUpgraded(), AlreadyUpgrading);

    Wait(40);
    // With 40 seconds gone the skip costs 6 gold. One less must throw, and exactly the price must
    // be enough.
    state->Gold = 5;
    EXPECT_THROW(DoOn("area1_a1", "SkipBuildingTimer"), GameLogicException);
    state->Gold = 6;
    // Empties the queue, so that the event counted below can come from nothing but the skip.
    state->PollPendingEvents();
    DoOn("area1_a1", "SkipBuildingTimer");
    EXPECT_EQ(state->Gold, 0);
    EXPECT_EQ(CountEvents(GameProgressEventType::BuildingUpgradeFinished), 1);
    // Level 2 counts from the moment of the skip and makes one food in five seconds: 100 / 5 = 20.
    Wait(100);
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 20);

    Upgrade("stronghold");
    EXPECT_EQ(On("stronghold").CanBeUpgraded(), AlreadyAtMaxLevel);
}

TEST_F(Base, WorkThatEndedInAnAbsenceComesInTheOrderInWhichItEnded) {
    // Two works at once need a second builder. The package lasts 7200 seconds, and the second
    // round starts its stronghold upgrade after 10 + 3600 + 10 = 3620, so one package covers both
    // rounds.
    VipPackageOfferProductDefinition secondBuilder;
    secondBuilder.Duration = 2 * Hour;
    state->Shop->VipPackageState->Start(std::nullopt, secondBuilder, false);
    // Expects work on the farm to have just begun. The stronghold follows 10 seconds later and one
    // long wait ends both, so the order of the events shows how an absence is worked off.
    const auto finishedAfterFarmAndStronghold = [&] {
        Wait(10);
        DoOn("stronghold", "UpgradeBuilding");
        state->PollPendingEvents();
        Wait(Hour);
        std::vector<std::string> finished;
        for (const auto& event : state->PollPendingEvents()) {
            // A first construction is reported by the same event type as an upgrade, which is why
            // the new farm appears in the first round.
            if (const auto* upgrade = dynamic_cast<const BuildingUpgradeFinishedEvent*>(event.get()))
                finished.push_back(upgrade->Slot);
        }
        return finished;
    };
    DoOn("area1_a1", "CreateBuilding", R"("type": "Farm")");
    EXPECT_THAT(finishedAfterFarmAndStronghold(), ElementsAre("area1_a1", "stronghold"));

    BringRules([](LogicConfiguration& rules) { rules.HouseRules = false; });
    DoOn("area1_a1", "UpgradeBuilding");
    EXPECT_THAT(finishedAfterFarmAndStronghold(), ElementsAre("stronghold", "area1_a1")) << "as on other servers";
}

TEST_F(Base, ConstructionIsLimitedByStrongholdBuilderAndPrice) {
    const auto canBuild = [&](BuildingType type, const char* slot) {
        return state->Base->CanCreateBuilding(type, slot);
    };
    DoOn("area1_a1", "CreateBuilding", R"("type": "Farm")");
    // The farm is still under construction here, yet a taken slot, too low a stronghold and a
    // reached maximum are reported before the busy builder.
    EXPECT_EQ(canBuild(BuildingType::TrainingCamp, "area1_a1"), SlotTaken);
    EXPECT_EQ(canBuild(BuildingType::Farm, "area1_a2"), NeedsStrongholdUpgrade);
    EXPECT_EQ(canBuild(BuildingType::Stronghold, "area1_a2"), MaxBuildingsReached);
    EXPECT_EQ(canBuild(BuildingType::TrainingCamp, "area1_a2"), OtherConstructionOngoing);
    // The price is checked before the builder too: with 1900 iron the same question gave
    // OtherConstructionOngoing.
    state->Iron = 99;
    EXPECT_EQ(canBuild(BuildingType::TrainingCamp, "area1_a2"), NotEnoughIron);
    EXPECT_EQ(On("stronghold").CanBeUpgraded(), OtherConstructionOngoing);
    EXPECT_THAT(state->Base->GetCurrentlyUpgradingSlots(), ElementsAre("area1_a1"));
    EXPECT_EQ(state->Base->GetRequiredStrongholdLevelForNext(BuildingType::Farm), 2);
    EXPECT_EQ(state->Base->GetRequiredStrongholdLevelForNext(BuildingType::Forge), -1);
}

TEST_F(Base, SenselessOperationsFailAndChangeNothing) {
    Build("Farm", "area1_a1");
    Upgrade("stronghold");
    // Members holds the JSON members of a command without the braces. The slots refer to the base
    // built above, with a farm of level 1 on area1_a1 and nothing on area1_a2.
    const struct {
        const char* Type;
        const char* Members;
    } cases[] = {
        {"CreateBuilding", R"("type": "Forge", "slot": "area1_a2")"},
        {"CreateBuilding", R"("type": "Forge", "slot": "nowhere")"},
        {"CreateBuilding", R"("type": "Bank", "slot": "area1_a2")"},
        {"CreateBuilding", R"("type": "77", "slot": "area1_a2")"},
        {"UpgradeBuilding", R"("slot": "area1_a2")"},
        {"SkipBuildingTimer", R"("slot": "area1_a1")"},
        {"ConvertToAdvancedBuilding", R"("slot": "area1_a1", "advancedBuildingType": "Forge", "level": 0)"},
        {"ConvertToAdvancedBuilding", R"("slot": "area1_a1", "advancedBuildingType": "AdvancedFarm", "level": 0)"},
        {"ConvertToAdvancedBuilding", R"("slot": "area1_a1", "advancedBuildingType": "Bank", "level": 3)"},
        {"ConvertToAdvancedBuilding", R"("slot": "stronghold", "advancedBuildingType": "Bank", "level": 0)"},
        {"ConvertFromAdvancedBuilding", R"("slot": "area1_a1")"},
        {"RelocateBuilding", R"("sourceSlot": "stronghold", "targetSlot": "area1_a2")"},
        {"RelocateBuilding", R"("sourceSlot": "area1_a1", "targetSlot": "area6_a1")"},
        {"StartForgeCrafting", R"("slotId": "area1_a1", "itemId": "battle_bandage")"},
        {"CancelTrainingCampActivity", R"("slotId": "area1_a1")"},
        {"SkipWeaponsmithTimer", R"("slotId": "area1_a1")"},
        {"MakeDepositToBank", R"("depositIndex": 0)"},
        {"PickCasinoClassCard", R"("firstDraw": true)"},
        {"CollectWatchtowerResources", ""},
    };
    // The exception alone is not enough: a command that paid first and threw afterwards would show
    // up as a different hash.
    const auto hash = JsonHandler::Hash(*state);
    for (const auto& [type, members] : cases) {
        EXPECT_THROW(Do(type, members), GameLogicException) << type << members;
        // ASSERT ends the test here, because after one change the later comparisons with the same
        // hash would fail as well.
        ASSERT_EQ(JsonHandler::Hash(*state), hash) << type << members;
    }
}

TEST_F(Base, RelocationMovesOnlyThePicture) {
    Build("Farm", "area1_a1");
    const auto before = JsonHandler::Write(*state->Base);
    Do("RelocateBuilding", R"("sourceSlot": "area1_a1", "targetSlot": "area1_b2")");
    EXPECT_EQ(state->Base->GetVisualSlot("area1_a1"), "area1_b2");
    EXPECT_EQ(state->Base->GetVisualSlot("area1_b2"), "area1_a1");
    EXPECT_TRUE(state->Base->IsSlotFree("area1_b2"));
    // The same command again trades the two pictures back. A picture in its own place must leave
    // no trace in the written JSON.
    Do("RelocateBuilding", R"("sourceSlot": "area1_a1", "targetSlot": "area1_b2")");
    EXPECT_EQ(JsonHandler::Write(*state->Base), before);
}

TEST_F(Base, AdvancedBuildingIsParkedWithItsLevel) {
    const auto offeredLevels = [&] {
        const auto specs = state->Base->GetAdvancedBuildingSpecsConvertableFrom(On("area1_b1"));
        EXPECT_EQ(specs.size(), 1u);  // a store becomes only what names it
        return At(specs, 0).Levels;
    };
    Build("FoodStorage", "area1_b1");
    EXPECT_EQ(state->Base->CanConvertToAdvancedBuilding(BuildingType::AdvancedFarm, 0, "area1_b1"),
              NeedsStrongholdUpgrade);
    Upgrade("stronghold");
    Upgrade("stronghold");
    // 5000 from the base and 1000 from the store make 6000, and the rest of the 10,000 is lost.
    // The conversion below takes the store's 1000 away again, and the food above 5000 with it.
    state->AddFood(10'000, false);
    EXPECT_EQ(state->Food, 6000);
    EXPECT_THAT(offeredLevels(), ElementsAre(0));

    Convert("area1_b1", "AdvancedFarm");
    EXPECT_EQ(state->Food, 5000);
    EXPECT_EQ(state->Iron, 1600);
    EXPECT_EQ(state->Base->BusyBuilders(), 1);
    Wait(100);
    Upgrade("area1_b1");
    Restart();
    EXPECT_EQ(On("area1_b1").TypeOfBuilding(), BuildingType::AdvancedFarm);
    EXPECT_EQ(On("area1_b1").CanBeUpgraded(), NeedsStrongholdUpgrade);  // 2 + 3 * 2 / 3 is beyond the highest

    DoOn("area1_b1", "ConvertFromAdvancedBuilding");
    Wait(40);
    Restart();
    // The store is back at its old level, and the advanced farm is parked at level 2. A conversion
    // can now start anew at 0 or resume at 2.
    EXPECT_EQ(state->Base->GetStorageCapacity(ResourceType::Food), 6000);
    EXPECT_THAT(offeredLevels(), ElementsAre(0, 2));

    Convert("area1_b1", "AdvancedFarm", 2);
    // The upgrade to level 2, the way back and this conversion have cost 100 iron together.
    EXPECT_EQ(state->Iron, 1500);
    // 40 seconds of conversion, then 100 of production at level 2.
    Wait(40 + 100);
    EXPECT_EQ(On("area1_b1").Level, 2);
    EXPECT_EQ(On("area1_b1").GetProducedAmount(), 20);
}

TEST_F(Base, BuildingsOfWhichThereAreSeveralMayCostGems) {
    BringRules([](LogicConfiguration& rules) {
        // Entry 0 is the price of the conversion itself, which leads from level 0 to level 1.
        rules.Base->Buildings.Item(BuildingType::AdvancedFarm).UpgradeCosts[0] = SimpleCost(50, ResourceType::Gold);
    });
    EXPECT_TRUE(state->Base->WillConversionConsumeGems(BuildingType::AdvancedFarm));
}

TEST_F(Base, OnboardingFindsEveryBuildingFilled) {
    // With this step still open the new farm shows 2500 at once, for which ordinary production
    // would need 25,000 seconds.
    state->Tutorials->OnboardingTutorialState->CollectIronCompleted = false;
    Build("Farm", "area1_a1");
    EXPECT_EQ(On("area1_a1").GetProducedAmount(), 2500);
}

TEST_F(Base, WatchtowerGathersFromOutpostsAndLosesToRaids) {
    DoOn("watchtower", "CreateBuilding", R"("type": "Watchtower")");
    WatchtowerState& tower = *state->Base->GetWatchtower();
    state->ConquerOutpost(LevelId("province_9", 0));
    EXPECT_EQ(tower.LastResourcesUpdatedTime, state->Time) << "other servers tell its building site, too";
    Wait(100);
    // Collecting takes 1800 seconds of gathering, so one second less must be refused by the query
    // and by the command.
    Wait(1799);
    EXPECT_EQ(tower.CanCollect(), InvalidBuildingState);
    EXPECT_THROW(DoOn("watchtower", "CollectResources"), GameLogicException);
    Wait(4 * Hour - 1799);

    // Of 500 taken an hour ago, 200 have been made up for.
    tower.RetroactivelyRemoveResource(ResourceType::Iron, 500, state->Time - Hour);
    // Four hours at 200 iron an hour made 800. The raid costs 500 - 200 = 300 of them.
    EXPECT_EQ(tower.GetProducedAmount(ResourceType::Iron), 500);
    // Five outposts raise the speed from 200 to 300 iron an hour: 500 + 300 = 800.
    state->Map->OwnedOutpostsCount = 5;
    Wait(Hour);
    EXPECT_EQ(tower.GetProducedAmount(ResourceType::Iron), 800);

    // Leaves room for 100 iron, so 700 of the 800 stay in the tower while the food goes in. The
    // result names the full store, yet the collection has taken place and the half hour starts
    // again.
    state->Iron = 4900;
    EXPECT_EQ(DoOn("watchtower", "CollectResources"), OutOfIronStorage);
    EXPECT_EQ(state->Food, 2550);
    EXPECT_EQ(tower.LastIronGenerated, 700);
    EXPECT_EQ(tower.GetProducedAmount(ResourceType::Iron), 700);
    EXPECT_EQ(tower.SecondsToCollectResources(), 1800);
    Wait(10 * Hour);
    EXPECT_TRUE(tower.MaxCapacityReached());
    EXPECT_EQ(tower.GetProducedAmount(ResourceType::Iron), 1000);
}

TEST_F(Base, BankPaysInterestOnlyAfterThePeriod) {
    BuildAdvanced("Bank", "area1_a1");
    EXPECT_THROW(Do("MakeDepositToBank", R"("depositIndex": -1)"), GameLogicException);
    EXPECT_THROW(Do("CollectGemsFromBank"), GameLogicException);

    Do("MakeDepositToBank", R"("depositIndex": 0)");
    EXPECT_EQ(state->Gold, 50);
    EXPECT_EQ(state->Base->CanConvertFromAdvancedBuilding("area1_a1"), InvalidBuildingState);
    // One second short of the deposit's 1000: the 250 gold come back without interest.
    Wait(999);
    Do("CollectGemsFromBank");
    EXPECT_EQ(state->Gold, 300);

    Do("MakeDepositToBank", R"("depositIndex": 0)");
    Restart();
    Wait(1000);
    // A deposit that has run its time still occupies the bank until it is collected.
    EXPECT_EQ(On<BankState>("area1_a1").CanDeposit(0), AlreadyHasDeposit);
    Do("CollectGemsFromBank");
    // 7 per cent on 250 is 17.5, of which 17 are paid.
    EXPECT_EQ(state->Gold, 50 + 267);
}

TEST(BaseConfiguration, RefusesWhatCouldNotBePlayed) {
    const struct {
        const char* Changes;
        const char* Message;
    } cases[] = {
        {R"({"base": {"buildings": {"1": {"upgradeTimes": [[1]]}}}})", "Building Mine: invalid UpgradeTimes size"},
        {R"({"base": {"buildings": {"1": {"productionSpeeds": []}}}})", "Building Mine: invalid ProductionSpeeds size"},
        {R"({"forge": {"recipes": {"0": {"craftingCost": [{"itemToCount": {"item_moon": 1}}]}}}})", "item_moon"},
        {R"({"forge": {"recipes": {"0": {"craftingTime": [0]}}}})", "takes no time"},
        {R"({"trainingCamp": {"recipes": {"0": {"rarityWeights": [[0, 0, 0, 0, 0]]}}}})", "has only zero weights"},
        {R"({"trainingCamp": {"recipes": {"0": {"element": ["None"]}}}})", "has nothing of rarity 1"},
        {R"({"weaponsmith": {"recipes": {"0": {"rarityWeights": [[1]]}}}})", "weights incorrectly configured"},
        {R"({"progression": {"xpLevels": {"9": {"extraRewards": [[{"type": "Xp", "amount": 1}]]}}}})", "Xp!=Xp"},
    };
    for (const auto& c : cases) {
        // The lambda puts the loading off until the matcher calls it. Called outright, the
        // exception would escape the check.
        EXPECT_THAT([&] { ConfigurationWith(c.Changes); }, ThrowsMessage<Exception>(HasSubstr(c.Message))) << c.Changes;
    }
}

// Whatever the stronghold's level allows must find a slot, and its next upgrade must fit into the stores.
TEST(BaseConfiguration, ShippedBaseCanGrowToTheEnd) {
    const BaseConfiguration& base = *SampleConfiguration()->Base;
    const BuildingConfiguration& depot = base.Buildings.Item(BuildingType::IronStorage);
    for (int32_t level = 1; level <= base.CurrentStrongholdMaxLevel(); level++) {
        const auto allowed = [&](const BuildingConfiguration& kind) {
            return At(*kind.BuildingsPerStrongholdLevel, level - 1);
        };
        IndexedDictionary<BuildingSlotType, int32_t> freeSlots;
        for (const auto& slot : base.Slots.Values()) {
            // Adding 0 for a locked slot still creates the entry, so a slot type with no open slot
            // yet counts as 0 instead of being absent.
            freeSlots.SetItem(slot.Type, GLH::Lookup(freeSlots, slot.Type) + (slot.LevelRequirement <= level ? 1 : 0));
        }
        // Assumes that the player has built every iron store allowed and raised each to the
        // stronghold's level.
        const int32_t ironCapacity =
            base.InitialIronStorageCapacity + allowed(depot) * depot.GetStorageCapacity(ResourceType::Iron, level);
        for (const BuildingConfiguration& kind : base.Buildings.Values()) {
            // Kinds that share a slot type draw on one count, which -= carries from kind to kind.
            // With 3 free slots, two kinds allowed twice each leave 1 and then -1, and the check
            // fails. Advanced kinds are left out, since they take over the slot of a converted
            // building.
            if (!kind.IsAdvanced()) {
                EXPECT_GE(freeSlots.Item(kind.SlotType) -= allowed(kind), 0) << level;
            }
            // An advanced kind starts at level 0 when the stronghold reaches its required level:
            // required 3 and stronghold 3 ask for the price from level 0.
            const SimpleCost* price =
                kind.GetUpgradePrice(kind.IsAdvanced() ? level - kind.GetRequiredStrongholdLevel() : level);
            if (price && allowed(kind) > 0) {
                EXPECT_LE(price->Iron, ironCapacity) << NameOf(kind.Type) << level;
            }
        }
    }
}

}  // namespace
}  // namespace morvik
