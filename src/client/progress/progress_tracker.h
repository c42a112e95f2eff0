#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "core/json/json_node.h"
#include "net/messages/operation_response.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"

namespace morvik {

using OnOperationResponse = std::function<void(const std::shared_ptr<OperationResponse>& response)>;

// The log of what the server has not acknowledged: the last state that both sides agree on (the base), every operation
// since, and the state after each. The states are trees that share all that did not change from one to the next. It
// never replays: the newest state is always there.
//
// Versions count operations. The one at index i has led from version BaseVersion() + i to the next.
class ProgressTracker {
public:
    int32_t BaseVersion() const { return _baseVersion; }
    int32_t BaseHash() const { return _baseHash; }
    int32_t CurrentVersion() const { return _baseVersion + static_cast<int32_t>(_operations.size()); }
    const std::vector<std::shared_ptr<Operation>>& Operations() const { return _operations; }
    bool HasPendingOperations() const { return !_operations.empty(); }
    bool HasPendingNotifications() const { return !_operationNotifications.empty(); }

    // A new object, as it was after the last operation. It needs Init().
    std::shared_ptr<GameProgress> CurrentProgress() const;

    // A new base: the log and all waiting callbacks are dropped, uncalled.
    void Reset(int32_t version, const GameProgress& state);
    // Drops them too, but keeps the base.
    void DropOperations();
    void ClearPendingNotifications() { _operationNotifications.clear(); }

    // The operation has just been applied to `state`: stamps it with the state's time and hash, and logs it.
    void AppendOperation(std::shared_ptr<Operation> operation, const GameProgress& state,
                         OnOperationResponse onSuccess);
    // The state changed outside any operation.
    void UpdateCurrentProgress(const GameProgress& state);

    // The server has applied the oldest operations, one for each result. Calls their callbacks, the oldest first; these
    // may append, and may reset the log. When one fails, those behind it are called the next time. Fails when there are
    // more results than operations.
    void Ack(const std::vector<std::shared_ptr<OperationResponse>>& results);

    // How many of the logged operations the server shall get when nobody hears its answers any more: a battle at the
    // end that has not opened is as if it had not been begun. Behind one with which the player went on, all he did
    // counts.
    size_t CountWithoutLostOutcomes() const;

    // The state at a version, or none when it is not known any more.
    const JsonNode* GetProgressFor(int32_t version) const;

    // The stored form holds the base whole and every later state as the difference to the one before. Loading anything
    // else fails and leaves the tracker as it was.
    JsonNode Save() const;
    void Load(const JsonNode& source);

private:
    struct PendingNotification {
        int32_t Version;  // that the operation has reached; it is acknowledged once the base is there
        OnOperationResponse OnSuccess;
        std::shared_ptr<OperationResponse> Response;
    };

    // What goes with a logged operation. Its stored form is made once, so that a save has only to write it out.
    struct Snapshot {
        JsonNode Progress;
        JsonNode Change;  // from the state before
        JsonNode Operation;
    };

    // The state after so many of the logged operations.
    const JsonNode& ProgressAfter(size_t count) const {
        return count == 0 ? _baseProgress : _snapshots[count - 1].Progress;
    }
    const JsonNode& NewestProgress() const { return ProgressAfter(_snapshots.size()); }

    int32_t _baseVersion = 0;
    int32_t _baseHash = 0;
    JsonNode _baseProgress;
    std::vector<std::shared_ptr<Operation>> _operations;
    std::vector<Snapshot> _snapshots;  // after the operation at the same index
    std::deque<PendingNotification> _operationNotifications;
};

}  // namespace morvik
