/*
 * Keeps the local log of operations in step with the server. Synchronize drives it: from Idle it
 * sends an update when there is a reason to, and from Confused it sends what can still be sent or
 * else fetches the whole progress. One update is under way at a time, and its answer comes back
 * through OnUpdateAcknowledged or OnConflict. A conflict and a fetched progress both end in
 * SetProgressFromServer, unless a check on the way stops them.
 */
#include "state/sync/progress_synchronizer.h"

#include <algorithm>

#include "core/json/json_handler.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "core/support/integers.h"
#include "core/support/logging.h"
#include "net/session/server_connector_core.h"
#include "net/wire/eva1.h"

// What is asked of the server, and its answers.

namespace morvik {

namespace {

constexpr int64_t KeepAlivePeriodMillis = 60000;
constexpr int64_t ActivelyPlayingPeriodMillis = 5000;

}  // namespace

ProgressSynchronizer::~ProgressSynchronizer() = default;

void ProgressSynchronizer::TriggerProgressRefresh() { _needRefresh = true; }

// The flag makes Synchronize send an update, and its acknowledgement then announces the progress
// as set, even if nothing changed.
void ProgressSynchronizer::TriggerFullRefresh() {
    _needSetProgress = true;
    _progressTracker.ClearPendingNotifications();
}

void ProgressSynchronizer::KeepAlive() { _keepAliveTimer = RealTimer::Start(); }

bool ProgressSynchronizer::PlayerActivelyPlaying() const {
    // 4999 milliseconds after the last KeepAlive still count as playing, 5000 do not.
    return _keepAliveTimer.ElapsedMillis() < ActivelyPlayingPeriodMillis;
}

bool ProgressSynchronizer::TimeToSendKeepAlive() const {
    // Updates and fetches both restart _progressUpdateTimer, so either of them puts the next
    // keep-alive off.
    return _keepAliveTimer.MillisBehind(_progressUpdateTimer) > KeepAlivePeriodMillis;
}

// The time spent paused would spoil the measured duration. The update itself stays under way; only
// its report is dropped.
void ProgressSynchronizer::OnAppPaused() { _progressSyncTimer.Deactivate(); }

void ProgressSynchronizer::Synchronize() {
    // Replaced progress lives until a later frame, for those who still refer to it in this one. It
    // comes before the return below, so a lost connection does not hold up the release.
    if (!_replacedProgress.empty() && _replacedInFrame != Clock::Current().FrameNumber()) _replacedProgress.clear();
    if (_updateUnderWay || !_surroundings.Server->MainServiceConnected()) return;
    if (_currentState == SynchronizerState::Idle) {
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
    _progressTracker.AppendOperation(std::move(operation), Present(_gameProgress), std::move(onSuccess));
}

// Of a log that is not trusted, what lies before the first operation whose outcome was lost.
size_t ProgressSynchronizer::CountOperationsToSend() const {
    const auto& operations = _progressTracker.Operations();
    if (HasValidGameProgress()) return operations.size();
    // If the third of five operations requires a rollback, 2 are sent; if the first does, none; if
    // none does, the search ends at the end and all 5 go.
    const auto lost = std::find_if(operations.begin(), operations.end(),
                                   [](const auto& operation) { return operation->RequiresRollback(); });
    return static_cast<size_t>(lost - operations.begin());
}

void ProgressSynchronizer::InternalUpdateProgress() {
    const auto& operations = _progressTracker.Operations();
    UpdateProgressRequest request;
    request.BaseVersion = _progressTracker.BaseVersion();
    request.BaseHash = _progressTracker.BaseHash();
    request.Operations.assign(operations.begin(), operations.begin() + static_cast<ptrdiff_t>(CountOperationsToSend()));

    // A Confused synchronizer stays so while it sends. After the answer Synchronize comes back to
    // that state and can go on to fetch the progress.
    if (_currentState == SynchronizerState::Idle) SetCurrentState(SynchronizerState::Syncing);
    _updateUnderWay = true;
    // Cleared on sending, not on the answer, so a refresh asked for meanwhile leads to another
    // update.
    _needRefresh = false;
    // Both start together but serve apart: one spaces the keep-alives, the other measures this
    // update and may be switched off by a pause.
    _progressUpdateTimer = _progressSyncTimer = RealTimer::Start();
    _surroundings.Server->SendMainServiceMessage(request, false);
}

// False for the answer to an update that was given up.
bool ProgressSynchronizer::TakeUpdateAnswer() {
    // Reads and clears the flag in one step, so a second answer to the same update is turned away.
    if (!std::exchange(_updateUnderWay, false)) return false;
    if (_progressSyncTimer.Active()) {
        // From milliseconds to seconds: 250 gives 0.25.
        OnProgressSynced.Fire(static_cast<float>(_progressSyncTimer.ElapsedMillis()) / 1000);
    }
    return true;
}

void ProgressSynchronizer::OnUpdateAcknowledged(const UpdateProgressOkResponse& response) {
    if (!TakeUpdateAnswer()) return;
    if (_currentState == SynchronizerState::Syncing) SetCurrentState(SynchronizerState::Idle);
    _progressTracker.Ack(response.Results);
    // The state is tested first, so outside Idle the request for a full refresh is not used up.
    if (_currentState == SynchronizerState::Idle && std::exchange(_needSetProgress, false)) {
        PostProgressSet(UpdateProgressReason::NotChanged);
    }
}

void ProgressSynchronizer::OnConflict(const UpdateProgressConflictResponse& response) {
    if (!TakeUpdateAnswer()) {
        // No update was waiting, yet the server disagrees, so a progress still held as valid is
        // given up. One already invalid needs nothing more.
        if (HasValidGameProgress()) Confuse();
        return;
    }
    const std::string id = response.ConflictId.value_or("");
    if (!id.empty()) {
        Logging::LogWarning("PM: progress conflict " + id);
        // The conflict is about the very version that the server set last, so taking its progress
        // again is not tried; the log is dropped and the error reported.
        if (response.ConflictVersion == _lastSetProgressVersion) {
            Logging::LogWarning("PM: Conflict on server version of a progress. This is not going to end good.");
            ConfuseAndDropLog();
            _surroundings.ErrorOccurred("conflict");
            return;
        }
        // Sent before the server's progress is taken over, as the details come from the local
        // tracker. Without an id this step is skipped, but the progress is still replaced.
        SendConflictDetails(id, response.ConflictVersion);
    }
    SetProgressFromServer(response.Version, response.Progress, response.Reason, response.ServerTime);
}

// The server compares them with its own state. Larger ones than a frame holds would end the connection.
void ProgressSynchronizer::SendConflictDetails(const std::string& id, int32_t version) {
    // Null if the tracker has no progress of that version. Returning then costs only the details;
    // OnConflict goes on.
    const JsonNode* progress = _progressTracker.GetProgressFor(version);
    if (!progress) {
        Logging::LogWarning("PM: progress conflict, version = " + std::to_string(version) +
                            ", but I do not have such progress");
        return;
    }
    ConflictDetailsRequest request;
    request.Id = id;
    request.Progress = *progress;
    try {
        // A trial encoding whose bytes are thrown away: if the details do not fit, Encode throws
        // here and nothing is sent.
        std::vector<uint8_t> frame(LinkMakers::MainSendBufferSize);
        JsonToEva1().Encode(frame, JsonHandler::Write(request));
    } catch (const ProtocolException& error) {
        Logging::LogException("PM: progress conflict, cannot send its details", error);
        return;
    }
    _surroundings.Server->SendMainServiceMessage(request, false);
}

void ProgressSynchronizer::GetProgress() {
    // Synchronize has no branch for Resyncing, so this state keeps it from asking again before the
    // answer.
    SetCurrentState(SynchronizerState::Resyncing);
    _progressUpdateTimer = RealTimer::Start();
    _surroundings.Server->SendMainServiceRequest<GetProgressResponse>(
        GetProgressRequest(), [this](const GetProgressResponse& response) { OnProgressReceived(response); });
}

void ProgressSynchronizer::OnProgressReceived(const GetProgressResponse& response) {
    // An answer that comes after the state has moved on is ignored.
    if (_currentState != SynchronizerState::Resyncing) return;
    // Taking the progress now would lose these operations. Back in Confused, Synchronize sends
    // them first and fetches again.
    if (CountOperationsToSend() > 0) {  // logged meanwhile
        SetCurrentState(SynchronizerState::Confused);
        return;
    }
    SetProgressFromServer(response.Version, response.Progress, UpdateProgressReason::FastForward, response.ServerTime);
}

}  // namespace morvik
