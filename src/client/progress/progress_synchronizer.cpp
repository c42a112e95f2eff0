/*
 * Sends the logged operations to the server and deals with its answers. Synchronize, called once a
 * frame, picks the next step from the current state: an update when Idle and something is due, or,
 * when Confused, first what the log can still send and then a request for the server's whole
 * state. An update ends in OnUpdateAcknowledged or OnConflict, and both pass through
 * TakeUpdateAnswer, which makes room for the next one. A conflict, like a fetched state, leads to
 * SetProgressFromServer.
 */
#include "client/progress/progress_synchronizer.h"

#include "client/session/server_connector_core.h"
#include "core/json/eva/eva1.h"
#include "core/json/json_handler.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "core/support/integers.h"
#include "core/support/logging.h"
#include "net/wire/handshake.h"

// What is asked of the server, and its answers.

namespace morvik {

namespace {

constexpr int64_t KeepAlivePeriodMillis = 60000;
constexpr int64_t ActivelyPlayingPeriodMillis = 5000;

// A larger message than a frame holds would end the connection.
bool FitsIntoFrame(const ClientToServerMessage& message) {
    // A trial run: the message is encoded into a buffer of the real size and the bytes are thrown
    // away. Running out of room shows as a ProtocolException; other exceptions pass through.
    std::vector<uint8_t> frame(MainProtocol::SendBufferSize);
    try {
        JsonToEva1().Encode(frame, JsonHandler::Write(message));
        return true;
    } catch (const ProtocolException&) {
        return false;
    }
}

}  // namespace

ProgressSynchronizer::~ProgressSynchronizer() = default;

void ProgressSynchronizer::TriggerProgressRefresh() { _needRefresh = true; }

void ProgressSynchronizer::TriggerFullRefresh() {
    _needSetProgress = true;
    // Dropping the callbacks can cost an operation its outcome, so the check for a rollback has to
    // follow.
    _progressTracker.ClearPendingNotifications();
    RollbackIfRequired();
}

void ProgressSynchronizer::KeepAlive() { _keepAliveTimer = RealTimer::Start(); }

bool ProgressSynchronizer::PlayerActivelyPlaying() const {
    return _keepAliveTimer.ElapsedMillis() < ActivelyPlayingPeriodMillis;
}

bool ProgressSynchronizer::TimeToSendKeepAlive() const {
    return _keepAliveTimer.MillisBehind(_progressUpdateTimer) > KeepAlivePeriodMillis;
}

// The update itself stays under way and its answer is still taken; only its duration is not
// reported.
void ProgressSynchronizer::OnAppPaused() { _progressSyncTimer.Deactivate(); }

void ProgressSynchronizer::Synchronize() {
    // States replaced earlier in this same frame survive this call, as callers may still hold
    // parts of them.
    if (!_replacedProgress.empty() && _replacedInFrame != Clock::Current().FrameNumber()) _replacedProgress.clear();
    // Comes before the connection check, so that saving goes on while offline.
    SaveIfNeeded();
    if (_updateUnderWay || !_surroundings.Server->MainServiceConnected()) return;
    if (_currentState == SynchronizerState::Idle) {
        // Any one reason is enough, and an update without operations is valid.
        if (_needRefresh || _needSetProgress || _progressTracker.HasPendingNotifications() ||
            _progressTracker.HasPendingOperations() || TimeToSendKeepAlive()) {
            InternalUpdateProgress();
        }
    } else if (_currentState == SynchronizerState::Confused) {
        // The server's state replaces the log, so it has to hold what the log does.
        if (CountOperationsToSend() > 0) {
            InternalUpdateProgress();
        } else {
            GetProgress();
        }
    }
}

void ProgressSynchronizer::AppendOperation(std::shared_ptr<Operation> operation, OnOperationResponse onSuccess) {
    if (_logDropped) return;  // no server can follow from the state that has been left
    _progressTracker.AppendOperation(std::move(operation), Present(_gameProgress), std::move(onSuccess));
}

// InternalUpdateProgress takes this many from the front of the log. While the state is distrusted,
// operations from a lost outcome on are left out.
size_t ProgressSynchronizer::CountOperationsToSend() const {
    return HasValidGameProgress() ? _progressTracker.Operations().size() : _progressTracker.CountWithoutLostOutcomes();
}

void ProgressSynchronizer::InternalUpdateProgress() {
    const auto& operations = _progressTracker.Operations();
    UpdateProgressRequest request;
    request.BaseVersion = _progressTracker.BaseVersion();
    request.BaseHash = _progressTracker.BaseHash();
    request.Operations.assign(operations.begin(), operations.begin() + static_cast<ptrdiff_t>(CountOperationsToSend()));
    // After a long time without a connection the log goes in parts. The server remembers only what followed the base of
    // the last one: after a kill, the saved log has to begin there.
    const size_t all = request.Operations.size();
    while (!FitsIntoFrame(request)) request.Operations.resize(request.Operations.size() / 2);
    // Only the request was cut, not the log. If 1000 operations fit at 250, the other 750 stay
    // logged and follow after the answer.
    if (request.Operations.size() < all) PersistState();

    // A Confused state stays so during the update, and its answer does not make it valid.
    if (_currentState == SynchronizerState::Idle) SetCurrentState(SynchronizerState::Syncing);
    _updateUnderWay = true;
    // Cleared on sending, so a refresh asked for from now on causes another update.
    // _needSetProgress instead waits for the answer.
    _needRefresh = false;
    _progressUpdateTimer = _progressSyncTimer = RealTimer::Start();
    _surroundings.Server->SendMainServiceMessage(request, false);
}

// False for the answer to an update that was given up. When a handler fails, the next frame goes on from here.
bool ProgressSynchronizer::TakeUpdateAnswer() {
    if (!std::exchange(_updateUnderWay, false)) return false;
    if (_currentState == SynchronizerState::Syncing) SetCurrentState(SynchronizerState::Idle);
    if (_progressSyncTimer.Active()) {
        OnProgressSynced.Fire(static_cast<float>(_progressSyncTimer.ElapsedMillis()) / 1000);
    }
    return true;
}

void ProgressSynchronizer::OnUpdateAcknowledged(const UpdateProgressOkResponse& response) {
    if (!TakeUpdateAnswer()) return;
    _progressTracker.Ack(response.Results);
    // The state is tested first, so that in any other state the flag stays set for a later answer.
    if (_currentState == SynchronizerState::Idle && std::exchange(_needSetProgress, false)) {
        PostProgressSet(UpdateProgressReason::NotChanged);
    }
}

void ProgressSynchronizer::OnConflict(const UpdateProgressConflictResponse& response) {
    if (!TakeUpdateAnswer()) {
        // No update was waiting for this conflict, so its state is not taken; a valid one is
        // fetched anew instead.
        if (HasValidGameProgress()) Confuse();
        return;
    }
    const std::string id = response.ConflictId.value_or("");
    if (!id.empty()) {
        Logging::LogWarning("PM: progress conflict " + id);
        // The conflict is over the very version that was last set, so the log is given up instead
        // of taking the server's state once more.
        if (response.ConflictVersion == _lastSetProgressVersion) {
            Logging::LogWarning("PM: Conflict on server version of a progress. This is not going to end good.");
            ConfuseAndDropLog();
            _surroundings.ErrorOccurred("conflict");
            return;
        }
        // Has to come first: it reads this client's own state from the tracker, which taking the
        // server's state replaces.
        SendConflictDetails(id, response.ConflictVersion);
    }
    SetProgressFromServer(response.Version, response.Progress, response.Reason, response.ServerTime);
}

// The server compares them with its own state.
void ProgressSynchronizer::SendConflictDetails(const std::string& id, int32_t version) {
    const JsonNode* progress = _progressTracker.GetProgressFor(version);
    if (!progress) {
        Logging::LogWarning("PM: progress conflict, version = " + std::to_string(version) +
                            ", but I do not have such progress");
        return;
    }
    ConflictDetailsRequest request;
    request.Id = id;
    request.Progress = *progress;
    if (FitsIntoFrame(request)) {
        _surroundings.Server->SendMainServiceMessage(request, false);
    } else {
        Logging::LogWarning("PM: progress conflict, its details are too large to send");
    }
}

void ProgressSynchronizer::GetProgress() {
    SetCurrentState(SynchronizerState::Resyncing);
    _progressUpdateTimer = RealTimer::Start();
    _surroundings.Server->SendMainServiceRequest<GetProgressResponse>(
        GetProgressRequest(), [this](const GetProgressResponse& response) { OnProgressReceived(response); });
}

void ProgressSynchronizer::OnProgressReceived(const GetProgressResponse& response) {
    // The state has changed since the request, so this answer is out of date.
    if (_currentState != SynchronizerState::Resyncing) return;
    // Asks again, unless this state is taken.
    SetCurrentState(SynchronizerState::Confused);
    // Taking the state now would lose them. Being Confused again, the next Synchronize sends them
    // and then asks anew.
    if (CountOperationsToSend() > 0) return;  // logged meanwhile
    // What is left cannot be sent and goes with the old log, so it is at least named in the
    // warnings.
    for (const auto& dropped : _progressTracker.Operations()) {
        Logging::LogWarning("PM: never sent: " + dropped->ToString());
    }
    SetProgressFromServer(response.Version, response.Progress, UpdateProgressReason::FastForward, response.ServerTime);
}

}  // namespace morvik
