/*
 * Looks after the live game state: loads it from the preferences when it is first needed, replaces
 * it with what the server sends, and writes it back. StartSynchronizing() has to come first, as
 * the rest works on the surroundings it stores. Load() and SetProgressFromServer() enter Confused
 * at once and turn to Idle only near their end, so an early return or a failure leaves Confused in
 * force. A dropped log blocks writing until SetProgressFromServer() lifts that. The free functions
 * read the saved file without a synchronizer.
 */
#include "client/progress/configuration_manager.h"
#include "client/progress/progress_synchronizer.h"
#include "client/progress/saved_progress.h"
#include "client/session/server_connector_core.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "core/support/integers.h"
#include "core/support/logging.h"
#include "core/support/telemetry.h"
#include "core/time/game_time.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"

// The live state: where it comes from and where it is kept.

namespace morvik {

namespace {

constexpr const char* ProgressPrefKey = "Progress";
// Part of the stored format: under another name an existing save looks like one without a track,
// and Load() stays Confused.
constexpr const char* ProgressTrackFieldName = "progressTrackv101";
constexpr const char* IsConfusedFieldName = "IsConfused";
constexpr const char* PlayerFieldName = "Player";

JsonNode ParseSaved(const std::string& text) {
    try {
        return ParseJson(text);
    } catch (const FormatException&) {
        // Damaged text counts as nothing saved: callers get a null node instead of the exception.
        return {};
    }
}

JsonNode ReadSaved() {
    const auto preferences = engine::Preferences::InFile(engine::Folders::Private() + SavedProgressFile);
    return ParseSaved(preferences->GetString(ProgressPrefKey, ""));
}

}  // namespace

// Copied into a string at once, since the parsed tree is gone at the end of the expression.
std::string SavedPlayerId() { return std::string(ReadSaved().GetField(PlayerFieldName).Str()); }

std::shared_ptr<GameProgress> ReadSavedProgress() {
    const JsonNode track = ReadSaved().GetField(ProgressTrackFieldName);
    if (track.IsNull()) return nullptr;
    ProgressTracker tracker;
    tracker.Load(track);
    // With the base at 10, three logged operations and two of them that count, this is version 12.
    // The count is never above the length of the log, so GetProgressFor() knows the version and
    // its pointer can be followed.
    const int32_t version = tracker.BaseVersion() + static_cast<int32_t>(tracker.CountWithoutLostOutcomes());
    return JsonHandler::Read<std::shared_ptr<GameProgress>>(*tracker.GetProgressFor(version));
}

void ProgressSynchronizer::StartSynchronizing(ProgressSurroundings surroundings) {
    _surroundings = std::move(surroundings);
    _progressUpdateTimer = _keepAliveTimer = RealTimer::Start();

    ServerConnectorCore& server = *_surroundings.Server;
    server.HandleMainServiceMessage<UpdateProgressOkResponse>(
        [this](const UpdateProgressOkResponse& response) { OnUpdateAcknowledged(response); });
    server.HandleMainServiceMessage<UpdateProgressConflictResponse>(
        [this](const UpdateProgressConflictResponse& response) { OnConflict(response); });
    _registrationComplete = server.OnRegistrationComplete.Subscribe([this](const RegistrationResponse& response) {
        SetProgressFromServer(0, response.Progress, UpdateProgressReason::FastForward, response.ServerTime);
    });
    _connectionChanged = server.OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        // Nothing is under way on another connection.
        _updateLost = std::exchange(_updateUnderWay, false);
        if (_updateLost) _needRefresh = true;
        if (connected) OnMainServiceConnected();
    });
}

void ProgressSynchronizer::SetCurrentState(SynchronizerState state) {
    if (state == _currentState) return;
    Telemetry::Sink().SetCustomKey("PM.State", NameOf(state));
    _currentState = state;
}

void ProgressSynchronizer::Confuse() {
    if (_currentState == SynchronizerState::NotInitialized) Load();  // its operations are still to be sent
    SetCurrentState(SynchronizerState::Confused);
}

// A refusal as a rule keeps the log and only marks the state. When it comes while already
// Confused, with an update lost along with the connection, the log itself is given up.
void ProgressSynchronizer::OnStateRefused() {
    const bool again = _currentState == SynchronizerState::Confused && _updateLost;
    again ? ConfuseAndDropLog() : Confuse();
}

void ProgressSynchronizer::ConfuseAndDropLog() {
    Confuse();
    _updateUnderWay = false;
    // Keeps WriteState() from putting back what is deleted below, and RestoreNewestSnapshot() from
    // leaving Confused, until SetProgressFromServer() clears it.
    _logDropped = true;
    _progressTracker.DropOperations();
    _savedUnsent = false;
    _surroundings.Preferences->Delete(ProgressPrefKey);
    _surroundings.Preferences->Save();
}

void ProgressSynchronizer::OnMainServiceConnected() {
    Logging::LogInfo("Connected to main service");
    if (_currentState == SynchronizerState::NotInitialized) {
        Load();
        RollbackIfRequired();
    }
    if (_gameProgress && !_gameProgress->IsConsistent()) SetCurrentState(SynchronizerState::Confused);
    // Neither a resync nor an update goes on over a new connection: the first falls back to
    // Confused, the second to Idle.
    if (_currentState == SynchronizerState::Resyncing) SetCurrentState(SynchronizerState::Confused);
    if (_currentState == SynchronizerState::Syncing) SetCurrentState(SynchronizerState::Idle);
}

void ProgressSynchronizer::Load() {
    SetCurrentState(SynchronizerState::Confused);
    const JsonNode saved = ParseSaved(_surroundings.Preferences->GetString(ProgressPrefKey, ""));
    if (saved.IsNull()) {
        Logging::LogWarning("PM: No persistent JSON found. Confused.");
        return;
    }
    // Killed between the change of the account and its first login.
    const std::string_view owner = saved.GetField(PlayerFieldName).Str(), player = _surroundings.Server->PlayerId();
    // Either id may be empty, which counts as no mismatch. On a real one nothing of the save is
    // taken over.
    if (!owner.empty() && !player.empty() && owner != player) return _surroundings.ErrorOccurred("account_change");
    const JsonNode& track = saved.GetField(ProgressTrackFieldName);
    if (track.IsNull()) {
        Logging::LogWarning("ProgressTrack state not found. This should happen only once.");
        return;
    }
    try {
        _progressTracker.Load(track);
        _savedVersion = ProgressVersion();
        _savedUnsent = _progressTracker.HasPendingOperations();
        std::shared_ptr<GameProgress> progress = _progressTracker.CurrentProgress();
        ActivateConfigOf(*progress);
        progress->Init(_surroundings.Configuration->LogicConfiguration(), false);
        // Only once Init() has gone through: if it throws, the live state stays what it was.
        _gameProgress = std::move(progress);
        // A save made while Confused is Confused again after loading, though its state and its log
        // are taken over.
        if (!saved.GetField(IsConfusedFieldName).Bool()) SetCurrentState(SynchronizerState::Idle);
    } catch (const std::exception& error) {
        Logging::LogException("Unexpected error loading progressTrack", error);
    }
}

void ProgressSynchronizer::RollbackIfRequired() {
    for (const auto& operation : _progressTracker.Operations()) {
        if (!operation->RequiresRollback()) continue;
        Logging::LogWarning("Rollback is required, confusing to get progress from server");
        SetCurrentState(SynchronizerState::Confused);
        return;
    }
}

void ProgressSynchronizer::PersistState() {
    WriteState();
    _surroundings.Preferences->Save();  // survives a power cut too
}

void ProgressSynchronizer::WriteState() {
    if (!_gameProgress || _logDropped) return;
    JsonNode saved;
    saved.AddField(ProgressTrackFieldName, _progressTracker.Save());
    saved.AddField(IsConfusedFieldName, JsonNode(!HasValidGameProgress()));
    saved.AddField(PlayerFieldName, JsonNode(_surroundings.Server->PlayerId()));
    _surroundings.Preferences->SetString(ProgressPrefKey, ToJsonText(saved));
    _savedVersion = ProgressVersion();
    _savedUnsent = _progressTracker.HasPendingOperations();
    _savedTimer = RealTimer::Start();
}

// A crash without a line costs a second at most. What the server has got since must not be offered to it again. And
// should the server lose the player, he goes on from what the device holds.
void ProgressSynchronizer::SaveIfNeeded() {
    constexpr int64_t PeriodMillis = 1000, MostMillisBehind = 50'000;
    if (_saveTimer.ElapsedMillis() < PeriodMillis) return;
    _saveTimer = RealTimer::Start();
    const bool unsent = _progressTracker.HasPendingOperations(), isBehind = _savedVersion != ProgressVersion();
    // Unsent operations are written when the version has moved or when the save has none. With
    // nothing unsent, a save that still has some is due: Ack() moves the base but not
    // CurrentVersion(), so a version alone would not show it. Two operations made and acknowledged
    // between two checks leave the save merely behind, and that may wait for MostMillisBehind.
    const bool isDue = unsent ? isBehind || !_savedUnsent : _savedUnsent;
    if (isDue || (isBehind && _savedTimer.ElapsedMillis() > MostMillisBehind)) WriteState();
}

void ProgressSynchronizer::RefreshCurrentProgress() { _progressTracker.UpdateCurrentProgress(Present(_gameProgress)); }

void ProgressSynchronizer::RestoreNewestSnapshot(bool trusted) {
    std::shared_ptr<GameProgress> progress = _progressTracker.CurrentProgress();
    // The new object takes its configuration, and below its time, from the live state, which may
    // therefore be replaced only after both.
    progress->Init(Present(_gameProgress).Config, false);
    // Not for the same second again, as the server does not either: under new rules that may change the state.
    if (_gameProgress->Time > progress->Time) progress->CatchUp(_gameProgress->Time);
    ReplaceLiveProgress(std::move(progress));
    // Confused ends only when the caller trusts the snapshot and the log has not been dropped.
    // With an update still under way the state is Syncing, since its answer is yet to come.
    if (trusted && !_logDropped && _currentState == SynchronizerState::Confused) {
        SetCurrentState(_updateUnderWay ? SynchronizerState::Syncing : SynchronizerState::Idle);
    }
}

void ProgressSynchronizer::ReplaceLiveProgress(std::shared_ptr<GameProgress> progress) {
    if (_gameProgress) {
        // Parked with the frame number instead of being destroyed here, so references into the old
        // state outlive this call.
        _replacedProgress.push_back(std::move(_gameProgress));
        _replacedInFrame = Clock::Current().FrameNumber();
    }
    _gameProgress = std::move(progress);
}

// A state may come with a newer configuration, which waits to be used.
void ProgressSynchronizer::ActivateConfigOf(const GameProgress& progress) {
    ConfigurationManager& configuration = *_surroundings.Configuration;
    if (!configuration.CanApplyPendingConfigUpdate()) return;
    const ClientConfigAndId& active = configuration.ActiveConfigAndId();
    if (active.ConfigId() == progress.ConfigId) return;
    Logging::LogWarning("Forcing latest config for progress, current config is " + active.ToString() +
                        ", expecting configId=" + std::to_string(progress.ConfigId));
    configuration.ActivatePendingConfig();
}

void ProgressSynchronizer::SetProgressFromServer(int32_t version, std::shared_ptr<GameProgress> progress,
                                                 UpdateProgressReason reason, int64_t serverTime) {
    GameTime::UpdateClientServerTimeDiff(serverTime, false);
    SetCurrentState(SynchronizerState::Confused);
    ActivateConfigOf(*progress);  // those who hear of it still find the old state with its own log

    // Kept apart until Init() has gone through: if that throws, the old log and the old live state
    // still belong together.
    ProgressTracker tracker;
    tracker.Reset(version, *progress);  // as it came: the server has hashed the same
    progress->Init(_surroundings.Configuration->LogicConfiguration(), false);

    _progressTracker = std::move(tracker);
    _lastSetProgressVersion = version;
    ReplaceLiveProgress(std::move(progress));
    // Has to come before PersistState(), since WriteState() does nothing while _logDropped is set.
    _logDropped = _needRefresh = _needSetProgress = false;
    SetCurrentState(SynchronizerState::Idle);
    PostProgressSet(reason);
    PersistState();
}

}  // namespace morvik
