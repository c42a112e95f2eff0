/*
 * Keeps the base state, the operations logged since and one snapshot for each of them, the two
 * lists in step by index. AppendOperation() adds to the end of both; Ack() takes from the front,
 * moves the base forward and then answers the callbacks that the new base has reached. A new state
 * is written against the newest one, so that unchanged parts are shared. Save() and Load() turn
 * the log into differences and back, without the callbacks.
 */
#include "client/progress/progress_tracker.h"

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/support/errors.h"
#include "rules/state/players_deed.h"

namespace morvik {

namespace {

struct SavedTrack {
    JsonNode BaseProgress;
    int32_t BaseVersion = 0;
    int32_t BaseHash = 0;
    std::vector<JsonNode> Operations;
    std::vector<JsonNode> Changes;  // what each operation made of the state before it

    MODEL(SavedTrack)
};

MODEL_MEMBERS(SavedTrack) = {
    MEMBER(BaseProgress), MEMBER(BaseVersion), MEMBER(BaseHash), MEMBER(Operations), MEMBER(Changes),
};

}  // namespace

std::shared_ptr<GameProgress> ProgressTracker::CurrentProgress() const {
    return JsonHandler::Read<std::shared_ptr<GameProgress>>(NewestProgress());
}

void ProgressTracker::Reset(int32_t version, const GameProgress& state) {
    uint32_t hash = 0;
    // NewestProgress() has to be read before DropOperations() clears the snapshots, or the new
    // state could share only with the old base.
    _baseProgress = JsonHandler::WriteSharing(state, NewestProgress(), &hash);
    _baseVersion = version;
    _baseHash = static_cast<int32_t>(hash);
    DropOperations();
}

void ProgressTracker::DropOperations() {
    _operations.clear();
    _snapshots.clear();
    _operationNotifications.clear();
}

void ProgressTracker::AppendOperation(std::shared_ptr<Operation> operation, const GameProgress& state,
                                      OnOperationResponse onSuccess) {
    uint32_t hash = 0;
    const JsonNode progress = JsonHandler::WriteSharing(state, NewestProgress(), &hash);
    // Time and hash go in before the operation is written below, so that its stored form carries
    // both.
    operation->Time = state.Time;
    operation->Hash = static_cast<int32_t>(hash);
    _snapshots.push_back({progress, Difference(NewestProgress(), progress), JsonHandler::Write(operation)});
    _operations.push_back(std::move(operation));
    // By now the operation is in the log, so CurrentVersion() is the version it leads to: with the
    // base at 10 and two logged before it, 13.
    if (onSuccess) _operationNotifications.push_back({CurrentVersion(), std::move(onSuccess), nullptr});
}

void ProgressTracker::UpdateCurrentProgress(const GameProgress& state) {
    JsonNode progress = JsonHandler::WriteSharing(state, NewestProgress());
    if (_snapshots.empty()) {
        _baseProgress = std::move(progress);
    } else {
        // The change is made anew from the state before the last operation, so that Load() arrives
        // at this state too. Versions and hashes stay as they were.
        _snapshots.back().Change = Difference(ProgressAfter(_snapshots.size() - 1), progress);
        _snapshots.back().Progress = std::move(progress);
    }
}

void ProgressTracker::Ack(const std::vector<std::shared_ptr<OperationResponse>>& results) {
    if (results.size() > _operations.size()) {
        throw Exception("Asked to skip " + std::to_string(results.size()) + " operations while only " +
                        std::to_string(_operations.size()) + " in queue");
    }
    const auto count = static_cast<int32_t>(results.size());
    for (PendingNotification& waiting : _operationNotifications) {
        // With the base at 10, a callback waiting for version 12 gets results[1]. A negative index
        // belongs to one whose response was set by an earlier call, in which a callback before it
        // threw.
        const int32_t index = waiting.Version - _baseVersion - 1;
        if (index >= count) break;
        if (index >= 0) waiting.Response = results[static_cast<size_t>(index)];
    }
    if (count > 0) {
        _baseVersion += count;
        _baseHash = _operations[results.size() - 1]->Hash;
        _baseProgress = std::move(_snapshots[results.size() - 1].Progress);
        _operations.erase(_operations.begin(), _operations.begin() + count);
        _snapshots.erase(_snapshots.begin(), _snapshots.begin() + count);
    }
    while (!_operationNotifications.empty() && _operationNotifications.front().Version <= _baseVersion) {
        // Out of the queue before the call: the callback may append or reset, and one that throws
        // is not called twice.
        const PendingNotification answered = std::move(_operationNotifications.front());
        _operationNotifications.pop_front();
        answered.OnSuccess(answered.Response);
    }
}

size_t ProgressTracker::CountWithoutLostOutcomes() const {
    size_t count = _operations.size();
    // Goes back from the end until it meets a player's deed that needs no rollback. For such a
    // deed, then an operation that requires rollback, then one that is neither, the count falls
    // from 3 to 1.
    for (size_t i = count; i > 0; i--) {
        const Operation& operation = *_operations[i - 1];
        if (operation.RequiresRollback()) {
            count = i - 1;
        } else if (IsPlayersDeed(operation.OperationType())) {
            break;
        }
    }
    return count;
}

const JsonNode* ProgressTracker::GetProgressFor(int32_t version) const {
    if (version < _baseVersion || version > CurrentVersion()) return nullptr;
    return &ProgressAfter(static_cast<size_t>(version - _baseVersion));
}

JsonNode ProgressTracker::Save() const {
    SavedTrack saved{_baseProgress, _baseVersion, _baseHash};
    for (const Snapshot& snapshot : _snapshots) {
        saved.Operations.push_back(snapshot.Operation);
        saved.Changes.push_back(snapshot.Change);
    }
    return JsonHandler::Write(saved);
}

void ProgressTracker::Load(const JsonNode& source) {
    if (source.IsNull()) throw Exception("No stored progress track. This should not happen anymore!");
    auto saved = JsonHandler::Read<SavedTrack>(source);
    if (saved.Changes.size() != saved.Operations.size()) {
        throw ProtocolException(std::to_string(saved.Operations.size()) + " stored operations, but " +
                                std::to_string(saved.Changes.size()) + " changes of the state");
    }
    ProgressTracker loaded;
    loaded._baseProgress = std::move(saved.BaseProgress);
    loaded._baseVersion = saved.BaseVersion;
    loaded._baseHash = saved.BaseHash;
    for (size_t i = 0; i < saved.Changes.size(); i++) {
        const JsonNode &change = saved.Changes[i], &operation = saved.Operations[i];
        // Each change applies to the state that the one before has given, so the order counts.
        loaded._snapshots.push_back({ApplyDifference(loaded.NewestProgress(), change), change, operation});
        loaded._operations.push_back(JsonHandler::Read<std::shared_ptr<Operation>>(operation));
    }
    *this = std::move(loaded);
}

}  // namespace morvik
