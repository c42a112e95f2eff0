/*
 * Checks what a cost does to a player's resources: whether it can be paid, what is missing, and
 * how paying and giving back change the state. Costs are read from JSON as in the configuration.
 * Whole states are compared as JSON, so a change to a field that no one asked about would be seen
 * too.
 */
#include "rules/state/costs.h"

#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

Cost CostOf(const char* json) { return JsonHandler::Read<Cost>(ParseJson(json)); }

TEST(Cost, FirstMissingResourceIsTold) {
    const auto state = NewPlayer();
    state->Gold = 0;
    // All four amounts are set so that one more is too much and the exact amount is enough.
    state->Food = state->Iron = 40;
    state->Recruits = 4;
    // The order of the answers is recruits, gems, food, iron. In the first row all four are short,
    // and each later row settles the one told before. A negative amount of food asks for nothing,
    // so the iron is told.
    const struct {
        const char* Cost;
        OperationResult Result;
    } cases[] = {
        {R"({"recruits": 5, "gold": 1, "food": 41, "iron": 41})", OperationResult::NotEnoughRecruits},
        {R"({"recruits": 4, "gold": 1, "food": 41, "iron": 41})", OperationResult::NotEnoughGems},
        {R"({"food": 41, "iron": 41})", OperationResult::NotEnoughFood},
        {R"({"food": -1, "iron": 41})", OperationResult::NotEnoughIron},
        {R"({"recruits": 4, "food": 40, "iron": 40})", OperationResult::Ok},
    };
    for (const auto& [cost, result] : cases) EXPECT_EQ(CostOf(cost).CanApply(*state), result) << cost;

    const Cost cost = CostOf(R"({"gold": 100, "food": 100, "recruits": 100})");
    // Of the 100 food 40 are there, so 60 are missing. Iron is not asked for. Gold and recruits
    // give 0 although both are short: no missing amount is reckoned for them.
    EXPECT_EQ(cost.GetMissingAmount(ResourceType::Food, *state), 60);
    EXPECT_EQ(cost.GetMissingAmount(ResourceType::Iron, *state), 0);
    EXPECT_EQ(cost.GetMissingAmount(ResourceType::Gold, *state), 0);
    EXPECT_EQ(cost.GetMissingAmount(ResourceType::Recruits, *state), 0);
}

TEST(Cost, TakenAndGivenBack) {
    const auto state = std::make_shared<GameProgress>(
        ConfigurationWith(R"({"base": {"initialFoodStorageCapacity": [1000]}})"), 1, DeterministicRandom::WithSeed(1));
    state->Gold = 300;
    state->Food = 900;
    state->Iron = 30;
    state->Recruits = 7;
    const Cost cost = CostOf(R"({"gold": 100, "food": 300, "iron": 20, "recruits": 3})");
    // 900 food and 300 given back would be 1200, more than the 1000 that can be stored.
    EXPECT_EQ(cost.CanUnapply(*state), OperationResult::OutOfStorage);

    const JsonNode before = JsonHandler::Write(*state);
    cost.Apply(*state);
    EXPECT_EQ(ToJsonText(Difference(before, JsonHandler::Write(*state))),
              R"({"gold":[200],"food":[600],"iron":[10],"recruits":[4]})");
    EXPECT_EQ(cost.CanUnapply(*state), OperationResult::Ok);
    cost.Unapply(*state);
    EXPECT_EQ(JsonHandler::Write(*state), before);

    // Giving back does not itself refuse when storage runs out. 900 and 300 stop at 1000, and the
    // rest is lost, so a caller who minds must ask CanUnapply first.
    cost.Unapply(*state);
    EXPECT_EQ(state->Food, 1000);

    // One gem too few: paying checks for itself and throws.
    state->Gold = 99;
    EXPECT_THROW(cost.Apply(*state), GameLogicException);
}

TEST(SimpleCost, IsInOneResource) {
    const SimpleCost iron(50, ResourceType::Iron);
    EXPECT_EQ(iron.Amount, 50);
    EXPECT_EQ(iron.Resource, ResourceType::Iron);
    // A cost of nothing still knows its resource, unlike one read from empty JSON, which has None.
    EXPECT_EQ(SimpleCost::Free(ResourceType::Food).Resource, ResourceType::Food);

    const auto read = [](const char* json) { return JsonHandler::Read<SimpleCost>(ParseJson(json)); };
    EXPECT_EQ(read(R"({"recruits": 7})").Resource, ResourceType::Recruits);
    EXPECT_EQ(read("{}").Resource, ResourceType::None);
    // Two resources do not fit into one, so reading fails and neither is dropped in silence.
    EXPECT_THROW(read(R"({"gold": 10, "food": 5})"), JsonException);
}

}  // namespace
}  // namespace morvik
