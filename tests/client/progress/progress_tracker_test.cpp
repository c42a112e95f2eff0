/*
 * Donations are applied to a sample player and logged in a tracker, and the tests then acknowledge
 * them, read progress at chosen versions and reload the saved form. The fixture keeps one game
 * state running ahead of the tracker's base: an operation is applied to that state first and
 * appended afterwards. Versions start at 10 and rise by one per operation, so three donations lead
 * to 13. Callbacks run inside Ack and look themselves up in the shared results, which shows who
 * was answered and with what.
 */
#include "client/progress/progress_tracker.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "rules/state/operation_rules.h"
#include "rules/state/root_operations.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

class ProgressTrackerTest : public testing::Test {
protected:
    ProgressTrackerTest() {
        RegisterRules();
        _tracker.Reset(10, *_state);
    }

    void Donate(int32_t gems, OnOperationResponse onSuccess = {}) {
        auto operation = std::make_shared<DonateOperation>();
        operation->Gems = gems;
        // Time moves on before the operation is applied, and the tracker is handed the state only
        // afterwards. The logged time and hash therefore describe the state behind the operation,
        // which later checks compare with _state.
        _state->CatchUp(_state->Time + 5);
        _state->Apply(*operation);
        _tracker.AppendOperation(operation, *_state, std::move(onSuccess));
    }
    // With a callback that notes its name and which of the results it got.
    void DonateAndNote(const std::string& name) {
        Donate(1, [this, name](const auto& response) {
            // The index tells which element of the current batch was handed over. A response that
            // is not in the batch would give the size of _results.
            const auto result = std::find(_results.begin(), _results.end(), response);
            _answered.push_back(name + std::to_string(result - _results.begin()));
        });
    }
    void Ack(size_t count) {
        // Filled before the tracker is called, because the callbacks search this list while Ack is
        // still running.
        _results.clear();
        for (size_t i = 0; i < count; i++) _results.push_back(std::make_shared<AckResponse>());
        _tracker.Ack(_results);
    }

    std::shared_ptr<GameProgress> _state = NewPlayer();
    ProgressTracker _tracker;
    std::vector<std::shared_ptr<OperationResponse>> _results;
    std::vector<std::string> _answered;
};

TEST_F(ProgressTrackerTest, AcknowledgesTheOldestOperations) {
    DonateAndNote("a");
    Donate(1);
    DonateAndNote("c");
    // A copy of version 12 while it is still two operations above the base. After Ack(2) that
    // version is the base itself and must read the same.
    const JsonNode second = *_tracker.GetProgressFor(12);
    const std::shared_ptr<Operation> last = _tracker.Operations()[2];
    EXPECT_EQ(last->Time, _state->Time);
    EXPECT_EQ(static_cast<uint32_t>(last->Hash), JsonHandler::Hash(*_state));

    Ack(0);
    EXPECT_THAT(_answered, testing::IsEmpty());
    // Taken now, since this operation leaves the log with the next call and its hash becomes that
    // of the base.
    const int32_t hash = _tracker.Operations()[1]->Hash;
    Ack(2);
    EXPECT_THAT(_answered, testing::ElementsAre("a0"));
    EXPECT_EQ(_tracker.BaseVersion(), 12);
    EXPECT_EQ(_tracker.BaseHash(), hash);
    EXPECT_EQ(*_tracker.GetProgressFor(12), second);
    EXPECT_EQ(_tracker.GetProgressFor(11), nullptr);
    EXPECT_THAT(_tracker.Operations(), testing::ElementsAre(last));

    try {
        Ack(2);
        FAIL();
    } catch (const Exception& error) {
        EXPECT_EQ(error.Message(), "Asked to skip 2 operations while only 1 in queue");
    }
    // The refused call removed nothing, so the last operation can still be acknowledged. It gets
    // index 0 because each Ack starts a new batch.
    Ack(1);
    EXPECT_THAT(_answered, testing::ElementsAre("a0", "c0"));
    EXPECT_FALSE(_tracker.HasPendingNotifications());
}

TEST_F(ProgressTrackerTest, CallbackMayChangeTheLog) {
    Donate(1, [this](const auto&) {
        DonateAndNote("appended");
        throw Exception("a broken screen");
    });
    DonateAndNote("next");
    Donate(1, [this](const auto&) { _tracker.Reset(0, *_state); });
    DonateAndNote("dropped");

    EXPECT_THROW(Ack(4), Exception);
    EXPECT_THAT(_answered, testing::IsEmpty());
    // All four operations are acknowledged despite the exception, which brings the base to 14, and
    // the one appended by the callback makes 15.
    EXPECT_EQ(_tracker.CurrentVersion(), 15);
    // Acknowledges nothing new but delivers the notifications left over from the broken round.
    // "next" is answered, then the reset discards "dropped" and "appended", so one answer remains.
    Ack(0);
    EXPECT_EQ(_answered.size(), 1u);
    EXPECT_EQ(_tracker.CurrentVersion(), 0);
    EXPECT_FALSE(_tracker.HasPendingNotifications());
}

TEST_F(ProgressTrackerTest, GoesOnFromItsStoredForm) {
    Donate(100);
    Donate(0);
    Donate(30);
    // A change made outside any operation. It has to reach the tracker through
    // UpdateCurrentProgress and is compared as part of version 13.
    _state->Trophies += 5;
    _tracker.UpdateCurrentProgress(*_state);
    ProgressTracker loaded;
    loaded.Load(ParseJson(ToJsonText(_tracker.Save())));

    EXPECT_EQ(loaded.BaseVersion(), 10);
    EXPECT_EQ(loaded.BaseHash(), _tracker.BaseHash());
    for (int32_t version = 10; version <= 13; version++) {
        EXPECT_EQ(*loaded.GetProgressFor(version), *_tracker.GetProgressFor(version)) << version;
    }
    _state = loaded.CurrentProgress();
    _state->Init(SampleConfiguration(), false);
    EXPECT_EQ(_state->Gold, NewPlayer()->Gold + 130);

    // The three loaded operations keep indexes 0 to 2, so the next donation is number 3 and Ack(4)
    // empties the log.
    _tracker = std::move(loaded);
    Donate(5);
    EXPECT_EQ(static_cast<uint32_t>(_tracker.Operations()[3]->Hash), JsonHandler::Hash(*_state));
    Ack(4);
    EXPECT_EQ(_tracker.CurrentProgress()->Gold, _state->Gold);
}

TEST_F(ProgressTrackerTest, RefusesADamagedStoredForm) {
    Donate(100);
    Donate(30);
    const JsonNode good = _tracker.Save();
    // Each case replaces one field of a good save. Some values are well formed but do not fit the
    // rest, such as no operations beside the changes of two, or one change for two operations.
    const std::pair<const char*, JsonNode> damages[] = {
        {"baseProgress", JsonNode()},
        {"baseVersion", JsonNode()},
        {"operations", ParseJson(R"([{"operationType": "NoSuchOperation"}])")},
        {"operations", JsonNode::Array()},
        {"changes", JsonNode()},
        {"changes", ParseJson("[null]")},
        {"changes", ParseJson(R"([{"noSuchField": {"a": [1]}}, null])")},
    };
    for (const auto& [field, value] : damages) {
        SCOPED_TRACE(std::string(field) + " " + ToJsonText(value));
        JsonNode damaged = good;
        damaged.SetField(field, value);
        EXPECT_THROW(_tracker.Load(damaged), Exception);
        // A failed load must leave the tracker as it was. The same tracker also serves the next
        // case, so a partial load would show up there too.
        EXPECT_EQ(_tracker.Save(), good);
    }
    EXPECT_THROW(_tracker.Load(JsonNode()), Exception);
}

}  // namespace
}  // namespace morvik
