/*
 * Gives tests a running game under small generated rules, and short helpers to act on it. Do and
 * DoOn turn text into an operation, keep it in last and apply it to state; ContinueWithSeed
 * applies that same object again. Time stands still until Wait, which Build, Upgrade and
 * BuildAdvanced call themselves. The rules are put together as JSON text from pieces that rely on
 * each other's commas and brackets, and are then handed to ConfigurationWith.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/json/json_handler.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/operation.h"
#include "rules/tutorial/tutorial_records.h"
#include "rules/tutorial/tutorials_state.h"
#include "tests/rules/sample_state.h"

namespace morvik {

// A player past his onboarding, under rules with round numbers: everything has three levels, and every upgrade costs
// 100 iron and takes 100 seconds or 10 gems. He has 300 gems, 20 recruits, and 2000 food and iron in stores of 5000.
class SmallBase : public testing::Test {
protected:
    using enum OperationResult;
    static constexpr int64_t Hour = 3600;

    // The initializer of state, further down, has run before this body, so the tutorial records
    // are there.
    SmallBase() { state->Tutorials->OnboardingTutorialState->CompleteTutorial(); }

    // As the rules console reads it: Do("UpgradeBuilding", R"("slot": "stronghold")").
    OperationResult Do(const std::string& type, const std::string& members = "") {
        // The members are the inside of a JSON object without its braces. The comma is added only
        // if something follows it.
        const std::string head = R"({"hash": 0, "time": 0, "operationType": ")" + type + '"';
        // The operation stays in last after the call, so that a test can read what it received or
        // apply it again.
        last = JsonHandler::Read<std::shared_ptr<Operation>>(
            ParseJson(head + (members.empty() ? "" : ",") + members + "}"));
        // Tests expect a GameLogicException when an operation is refused, so helpers may drop the
        // result and still fail loudly.
        return state->Apply(*last);
    }
    OperationResult DoOn(const std::string& slot, const std::string& type, const std::string& members = "") {
        // Operations do not agree on the name of the slot. StartForgeCrafting and
        // StartWeaponsmithTraining read "slotId", while CollectWeaponsmithTraining,
        // CollectTrainedHeroes and UpgradeBuilding read "slot". A new operation in a test must fit
        // this rule or go through Do.
        const bool isProduction = type.find("Forge") != std::string::npos || type.find("Camp") != std::string::npos ||
                                  (type.find("Weaponsmith") != std::string::npos && !type.starts_with("Collect"));
        const std::string key = isProduction ? R"("slotId": ")" : R"("slot": ")";
        return Do(type, key + slot + '"' + (members.empty() ? "" : ",") + members);
    }
    // Needs an earlier Do, as last is null until then. A test that wants to continue an older
    // operation puts it back into last first.
    OperationResult ContinueWithSeed(int32_t seed) {
        last->RandomSeed = seed;
        return state->Apply(*last);
    }
    void Wait(int64_t seconds) { state->CatchUp(state->Time + seconds); }

    void Build(const std::string& type, const std::string& slot) {
        // Costs 100 iron. The wait is as long as the upgrade time in the rules, so the building
        // stands on return, but other timers run on for these 100 seconds too.
        DoOn(slot, "CreateBuilding", R"("type": ")" + type + '"');
        Wait(100);
    }
    void Upgrade(const std::string& slot) {
        DoOn(slot, "UpgradeBuilding");
        Wait(100);
    }
    // A first conversion passes level 0. To return to an advanced building that stood here before,
    // pass its level.
    void Convert(const std::string& slot, const std::string& type, int32_t level = 0) {
        DoOn(slot, "ConvertToAdvancedBuilding",
             R"("advancedBuildingType": ")" + type + R"(", "level": )" + std::to_string(level));
    }
    void BuildAdvanced(const std::string& type, const std::string& slot) {
        // Advanced kinds are limited to 0 at the first stronghold level and 1 at the second, so
        // the stronghold has to grow first. The farm then supplies the level 1 building that a
        // conversion asks for.
        Upgrade("stronghold");
        Build("Farm", slot);
        Convert(slot, type);
        Wait(100);
    }

    // New rules for a state that goes on. One that is loaded must come out alike.
    void BringRules(const std::function<void(LogicConfiguration&)>& change) {
        // A set of its own, because Rules() is shared between tests and must stay as it is.
        const auto rules = std::const_pointer_cast<LogicConfiguration>(MakeRules());
        change(*rules);
        // The forge rules are prepared again, since the change may have touched recipes or items.
        rules->Forge->Init(*rules->Inventory);
        // The copy is written before the new rules arrive, like a game saved under the old ones
        // and opened under the new.
        const auto loaded = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*state));
        state->Init(rules, false);
        loaded->Init(rules, false);
        state->CatchUp(state->Time);  // one of the two may look more often
        // One more second lets both run under the new rules before they are compared.
        for (const auto& one : {state, loaded}) one->CatchUp(one->Time + 1);
        EXPECT_EQ(JsonHandler::Write(*state), JsonHandler::Write(*loaded));
    }

    // Saves and loads, which must change nothing.
    void Restart() {
        const auto hash = JsonHandler::Hash(*state);
        // The rules are held here because the next line replaces the state they are read from, and
        // Init needs them.
        const auto config = state->Config;
        // References into the old state, such as those from On, must not be used after this.
        state = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(*state));
        state->Init(config, false);
        EXPECT_EQ(JsonHandler::Hash(*state), hash);
    }

    template <class Kind = BuildingState>
    const Kind& On(const std::string& slot) const {
        return Present(state->Base->GetBuildingState(slot).template As<Kind>());
    }
    int32_t Owned(const std::string& itemId) const { return state->Inventory->GetItemAmount(itemId); }
    // Since the last call.
    int32_t CountEvents(GameProgressEventType type) {
        int32_t count = 0;
        // Polling takes the events of all types away, so counting one type loses the others that
        // were pending.
        for (const auto& event : state->PollPendingEvents()) count += event->Type() == type ? 1 : 0;
        return count;
    }

    // A fixed start time and seed make each run draw the same. The rules are shared, the state
    // belongs to one test.
    std::shared_ptr<GameProgress> state =
        std::make_shared<GameProgress>(Rules(), 800'000'000, DeterministicRandom::WithSeed(1));
    std::shared_ptr<Operation> last;

private:
    // A list with an entry for each level of the shipped stronghold, which other tables depend on.
    static std::string PerLevel(std::vector<std::string> entries) {
        // Fills the list up with its last entry, or cuts it if it is too long. With four levels,
        // {"1", "2"} becomes [1, 2, 2, 2]. The entries must not be empty, as back() needs one.
        entries.resize(SampleConfiguration()->Base->TrueStrongholdMaxLevel(), std::string(entries.back()));
        std::string list;
        for (const std::string& entry : entries) list += (list.empty() ? "[" : ", ") + entry;
        return list + "]";
    }

    static std::string Kind(const std::string& type, const std::string& slot, const std::vector<std::string>& limits,
                            const std::string& more = "") {
        // Begins with a comma, so it can only follow another entry. The three levels need three
        // costs, times and skip prices, while the limits go by stronghold level: {"0", "1"} allows
        // none at the first and one from the second. Anything in more must bring its own leading
        // comma.
        return R"(, {"type": ")" + type + R"(", "slotType": ")" + slot + R"(", "maxLevel": 3,
            "upgradeCosts": [{"iron": 100}, {"iron": 100}, {"iron": 100}], "upgradeTimes": [100, 100, 100],
            "upgradeSkipCosts": [10, 10, 10], "buildingsPerStrongholdLevel": )" +
               PerLevel(limits) + more + "}";
    }

    static std::string Stronghold() {
        // Has no leading comma and therefore comes first in the list. Its first level is free and
        // takes no time; the later ones cost 100 iron and 100 seconds.
        return R"({"type": "Stronghold", "slotType": "Stronghold", "maxLevel": )" +
               std::to_string(SampleConfiguration()->Base->TrueStrongholdMaxLevel()) +
               R"(, "buildingsPerStrongholdLevel": )" + PerLevel({"1"}) + R"(, "upgradeCosts": )" +
               PerLevel({"{}", R"({"iron": 100})"}) + R"(, "upgradeTimes": )" + PerLevel({"0", "100"}) +
               R"(, "upgradeSkipCosts": )" + PerLevel({"10"}) + "}";
    }

    static std::string Buildings() {
        const std::string growsFood = R"(, "productionType": "Food", "productionSpeeds": [360, 720, 1080],
                                          "productionCapacities": [4000, 5000, 6000])";
        const std::string advanced = R"(, "originalBuildingLevelRequired": 1)";
        // The limits shape the tests: two forges from the start, a second farm only after the
        // stronghold's upgrade.
        return "[" + Stronghold() + Kind("Farm", "SmallA", {"1", "2"}, growsFood) +
               Kind("TrainingCamp", "SmallA", {"1"}) +
               Kind("FoodStorage", "SmallB", {"1"},
                    R"(, "storageType": "Food", "storageCapacities": [1000, 2000, 3000])") +
               Kind("Forge", "SmallB", {"2"}) + Kind("Watchtower", "Watchtower", {"1"}) +
               Kind("Bank", "Advanced", {"0", "1"}, advanced) + Kind("Casino", "Advanced", {"0", "1"}, advanced) +
               Kind("Weaponsmith", "Advanced", {"0", "1"}, advanced) +
               Kind("AdvancedFarm", "Advanced", {"0", "1", "2"},
                    advanced + growsFood + R"(, "canConvertFrom": ["FoodStorage"])") +
               "]";
    }

    static std::string Recipes() {
        // Ends with a comma, so that crafting and training can carry on. Those two close the brace
        // which each recipe opens in the text below.
        const std::string research =
            R"("researchCost": {"food": 50}, "researchTime": 30, "researchTimeSkipPrice": 3, )";
        const std::string crafting = research + R"("craftingCost": {"food": 100, "itemToCount": {"item_cloth": 2}},
                                                  "craftingTime": 60, "craftingTimeSkipPrice": 4, "rare": false})";
        const std::string training = research + R"("buildingLevel": 1, "trainingCost": {"food": 100}, "element": "Red",
                                                  "trainingTime": 60, "trainingTimeSkipPrice": 4})";
        // The first recipe of each building is plain. The second differs in what tests need: a
        // higher building level, a rare draw, or parts in place of weapons.
        return R"("forge": {"recipes": [[{"itemId": "battle_bandage", "buildingLevel": 1, )" + crafting +
               R"(, {"itemId": "battle_medkit", "buildingLevel": 2, )" + crafting + R"(]]},
            "trainingCamp": {"recipes": [[{"id": "common", "rarityWeights": [60, 30, 10, 0, 0], "rare": false, )" +
               training + R"(, {"id": "epic", "rarityWeights": [0, 0, 0, 1, 0], "rare": true, )" + training + R"(]]},
            "weaponsmith": {"recipes": [[
                {"id": "weapons", "recipeType": "Weapon", "rarityWeights": [0, 1, 0, 0, 0], "queueLimit": 4, )" +
               training +
               R"(, {"id": "parts", "recipeType": "WeaponPart", "rarityWeights": [0, 0, 0, 1, 0], "queueLimit": 4, )" +
               training + "]]}";
    }

    static std::shared_ptr<const LogicConfiguration> Rules() {
        // Built on first use and then kept for the rest of the run.
        static const auto rules = MakeRules();
        return rules;
    }

    static std::shared_ptr<const LogicConfiguration> MakeRules() {
        // Settings stand in a list of their own here, so one that is itself a list gets two
        // brackets: [300], but [[7, 8, 9]]. The joined text is a temporary that lives until this
        // call ends, so its c_str() must not be kept.
        return ConfigurationWith((R"({
            "initialGemAmount": [300],
            "base": {"initialFoodAmount": [2000], "initialIronAmount": [2000], "initialRecruitsAmount": [20],
                     "initialFoodStorageCapacity": [5000], "initialIronStorageCapacity": [5000],
                     "outpostContributionPerMil": [100], "convertBuildingSeconds": [40],
                     "buildingUpdateCurrentStrongholdLevelLimit": [3], "buildings": [)" +
                                  Buildings() + R"(]},
            "watchtower": {"ironProductionSpeedsPerOutpost": [[200]], "ironProductionCapacities": [[1000]],
                           "foodProductionSpeedsPerOutpost": [[100]], "foodProductionCapacities": [[1000]],
                           "secondsToCollectFromWatchtower": [1800]},
            "bank": {"deposits": [[{"amount": 250, "returnPeriodSeconds": 1000}]], "interestRatePerLevel": [[7, 8, 9]]},
            "casino": {"classGameSecondsToCollectPerLevel": [[1000]], "classGameMaxDraws": [3],
                       "classGameCardsPerRewardAmountPerLevel": [[{"values": [1, 1, 1]}]],
                       "classGameGemsCostIncreasePerDraw": [20]},)" +
                                  Recipes() + "}")
                                     .c_str());
    }
};

}  // namespace morvik
