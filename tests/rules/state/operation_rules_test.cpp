/*
 * Checks how operations are written, found by type, given their random source and applied in
 * batches. An operation is written with a type tag, read back through its base class and handed to
 * the state, which applies it or throws. The draws compare against exact numbers, so the seeds and
 * the order of draws matter. Pending operations are tried both inside a batch and on their own.
 */
#include "rules/state/operation_rules.h"

#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "core/random/invalid_random.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

TEST(OperationRules, OperationTravelsUnderItsTag) {
    RegisterRules();
    const JsonNode json = JsonHandler::Write(ConfigUpdatedOperation(7));
    EXPECT_EQ(json.GetField("operationType").Str(), "ConfigUpdated");
    // A seed that was not set leaves no field at all in the JSON.
    EXPECT_EQ(json.FindField("randomSeed"), nullptr);

    const auto player = NewPlayer();
    GameProgress& state = *player;
    // Read as the base type, the operation becomes the right class again through its tag, which
    // RegisterRules has to make known first.
    EXPECT_EQ(state.Apply(*JsonHandler::Read<std::shared_ptr<Operation>>(json)), OperationResult::Ok);
    EXPECT_EQ(state.ConfigId, 7);
}

// Customer care's removals are the server's own, and never travel as an operation.
TEST(OperationRules, EveryTypeHasItsClass) {
    RegisterRules();
    for (const EnumTable::Entry& type : EnumTableOf(OperationType{}).Entries()) {
        if (type.Name == "CustomerCare") continue;
        EXPECT_NO_THROW(ModelFamilyOf<Operation>().Make(type.Name)) << type.Name;
    }
    for (const EnumTable::Entry& type : EnumTableOf(PendingOperationType{}).Entries()) {
        EXPECT_NO_THROW(ModelFamilyOf<PendingOperation>().Make(type.Name)) << type.Name;
    }
}

// Borrows a type that has no class of its own and adds no rule, so applying it ends in the
// refusal.
class UnsupportedOperation : public OperationOf<OperationType::CustomerCare> {};

TEST(OperationRules, TypeWithoutRuleIsRefused) {
    GameProgress state;
    UnsupportedOperation operation;
    try {
        state.Apply(operation);
        FAIL();
    } catch (const GameLogicException& error) {
        EXPECT_EQ(error.Message(), "Unsupported operation type CustomerCare");
    }
}

TEST(OperationRules, OnlyListedTypesDrawFromTheStateWithoutASeed) {
    const auto player = NewPlayer();
    GameProgress& state = *player;
    state.Random = DeterministicRandom::WithSeed(1);

    DonateOperation listed;
    state.Apply(listed);
    EXPECT_EQ(listed.GetPossiblyUnsafeRandom()->NextInt(), 1950108564);
    // The draw moved the state's own generator on, so each such draw changes what the next one
    // gives.
    EXPECT_NE(state.Random.State, DeterministicRandom::WithSeed(1).State);

    ConfigUpdatedOperation other;
    state.Apply(other);
    // A type that is not listed cannot draw without a seed. Once it carries one, it draws from
    // that seed.
    EXPECT_THROW(other.GetPossiblyUnsafeRandom()->NextInt(), GameLogicException);
    EXPECT_THROW(other.GetServerRandom(), GameLogicException);
    other.RandomSeed = 12345;
    EXPECT_EQ(other.GetPossiblyUnsafeRandom()->NextInt(), 1967619723);
}

TEST(OperationRules, BatchEndsAtTheFirstError) {
    class Pending : public PendingOperationOf<PendingOperationType::IncomingMail, false> {
    public:
        Pending(std::string id, bool fails) : PendingOperationOf(std::move(id)), Fails(fails) {}
        bool Fails;
        void Apply(GameProgress& state) const override {
            if (Fails) throw GameLogicException("broken");
            state.ConfigId++;
        }
    };
    // The first adds 1 to ConfigId, the second throws and the third is not reached, so ConfigId
    // ends at 1. What was applied before the error stays.
    ApplyPendingOperationsOperation batch({std::make_shared<Pending>("a", false), std::make_shared<Pending>("b", true),
                                           std::make_shared<Pending>("c", false)});
    EXPECT_EQ(batch.OperationIds, (std::vector<std::string>{"a", "b", "c"}));

    GameProgress state;
    EXPECT_THROW(state.Apply(batch), GameLogicException);
    EXPECT_EQ(state.ConfigId, 1);
}

TEST(OperationRules, ABillTakesWhatIsLeft) {
    GameProgress state;
    state.Gold = 30;
    // The bill is 50 against 30 gold: it takes the 30 and leaves 0, not -20.
    const ApplyCostPendingOperation bill("a", SimpleCost(50, ResourceType::Gold));
    bill.Apply(state);
    EXPECT_EQ(state.Gold, 0);
    // With the house rules off, the same bill against an empty purse throws.
    state.Config = ConfigurationWith(R"({"houseRules": [false]})");
    EXPECT_THROW(bill.Apply(state), GameLogicException) << "elsewhere it waits until he can pay";
}

}  // namespace
}  // namespace morvik
