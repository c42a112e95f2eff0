#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "rules/state/root_pending_operations.h"
#include "tests/rules/sample_state.h"

namespace morvik {

// One player, whose operations travel as they would to the server. At its end every test checks that the state
// survives being saved and loaded.
class PlayerTest : public testing::Test {
protected:
    // With changes to the shipped rules, as for ConfigurationWith.
    void Begin(const char* changes) {
        _player =
            std::make_shared<GameProgress>(ConfigurationWith(changes), 800'000'000, DeterministicRandom::WithSeed(1));
    }
    GameProgress& State() { return *_player; }

    // Do<ReadMailOperation>(R"("mailId": "1")") answers the operation as its rule has left it.
    template <class T>
    T Do(const std::string& members = "", int32_t seed = 0, OperationResult expected = OperationResult::Ok) {
        T operation =
            JsonHandler::Read<T>(ParseJson(R"({"hash": 0, "time": 0)" + (members.empty() ? "" : ", " + members) + "}"));
        operation.RandomSeed = seed;
        EXPECT_EQ(State().Apply(operation), expected) << operation.ToString();
        return operation;
    }
    // Both passes of a rule that needs the server's seed.
    template <class T>
    T DoWithSeed(const std::string& members = "") {
        Do<T>(members, 0, OperationResult::NeedRandom);
        return Do<T>(members, 7);
    }
    void Push(const std::shared_ptr<PendingOperation>& pending) {
        ApplyPendingOperationsOperation batch(
            {JsonHandler::Read<std::shared_ptr<PendingOperation>>(JsonHandler::Write(pending))});
        State().Apply(batch);
    }
    void Wait(int64_t seconds) { State().CatchUp(State().Time + seconds); }

    // How many of this type were recorded; all are forgotten.
    int32_t Recorded(GameProgressEventType type) {
        int32_t count = 0;
        for (const auto& event : State().PollPendingEvents()) count += event->Type() == type;
        return count;
    }

    void Reload(std::shared_ptr<const LogicConfiguration> configuration = nullptr) {
        if (!configuration) configuration = State().Config;
        _player = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(State()));
        _player->Init(std::move(configuration), false);
    }

    void TearDown() override {
        const JsonNode before = JsonHandler::Write(State());
        Reload();
        EXPECT_TRUE(JsonHandler::Write(State()) == before);
    }

private:
    std::shared_ptr<GameProgress> _player = NewPlayer();
};

}  // namespace morvik
