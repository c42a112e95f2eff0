#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/progress/progress_tracker.h"
#include "core/support/event.h"
#include "core/time/real_timer.h"
#include "net/messages/progress_messages.h"

namespace morvik {

class ConfigurationManager;
class ProgressScreens;
class ServerConnectorCore;

namespace engine {
class Preferences;
}

MORVIK_ENUM(SynchronizerState,
            NotInitialized,  // nothing loaded yet
            Idle,            // the state is valid, no request is under way
            Syncing,         // an update is under way; the state is valid
            Confused,        // the state is not trusted: the server's is needed
            Resyncing)       // and has been asked for

// All that the synchroniser and the manager need from outside. The objects are the caller's and outlive the manager.
struct ProgressSurroundings {
    ServerConnectorCore* Server = nullptr;
    ConfigurationManager* Configuration = nullptr;
    engine::Preferences* Preferences = nullptr;  // for the saved state alone: each change writes all of it
    ProgressScreens* Screens = nullptr;
    std::function<void(const std::string& code)> ErrorOccurred = [](const std::string&) {};  // restarts the session
};

// Keeps the client's copy of the player's state in step with the server's, over lost connections, restarts and
// conflicts. It owns the live state and the log. An acknowledged or saved operation is never lost, repeated or moved by
// what breaks. Only a state that the server sends in answer to an update replaces what it has not applied.
//
// One request is under way at a time. The server answers every update: with as many results as it has applied
// operations, or with a conflict and its own state.
class ProgressSynchronizer {
public:
    virtual ~ProgressSynchronizer();

    // The state cannot be trusted: the whole one is fetched, after the server has got what the log still holds.
    void Confuse();
    // The server has ended the session over the state. If that was distrusted already, the log that was under way is
    // dropped: it would be refused at each start.
    void OnStateRefused();
    // The same, but the log is dropped: it belongs to another account, or the server cannot take it. What is applied
    // before the server's state has come is lost too.
    void ConfuseAndDropLog();

    void TriggerProgressRefresh();  // send an update, even an empty one
    // The session begins anew: the same, and the state is announced again. Waiting callbacks are dropped; where an
    // outcome is lost with them, the server's state is taken.
    virtual void TriggerFullRefresh();
    void KeepAlive();               // the player has tapped
    void PersistState();            // once a second by itself, while the server has not got all
    void OnAppPaused();             // the time away does not count as the server's
    void RefreshCurrentProgress();  // the state was changed outside any operation

    SynchronizerState CurrentState() const { return _currentState; }
    bool HasValidGameProgress() const {
        return _currentState == SynchronizerState::Idle || _currentState == SynchronizerState::Syncing;
    }
    // In this session the server has taken the state, or given its own.
    bool IsAgreedWithServer() const { return HasValidGameProgress() && !_needSetProgress; }
    int32_t ProgressVersion() const { return _progressTracker.CurrentVersion(); }
    bool PlayerActivelyPlaying() const;
    const std::vector<std::shared_ptr<Operation>>& GetUnsentOperations() const { return _progressTracker.Operations(); }

    Event<float> OnProgressSynced;  // seconds from an update to its answer

protected:
    void StartSynchronizing(ProgressSurroundings surroundings);
    void Synchronize();  // once a frame

    // The operation has just been applied to the live state.
    void AppendOperation(std::shared_ptr<Operation> operation, OnOperationResponse onSuccess);

    // Replaces the live state by the newest one of the log. With `trusted` the server's is no longer needed.
    void RestoreNewestSnapshot(bool trusted);

    // A state was set: another object, unless the reason is NotChanged.
    virtual void PostProgressSet(UpdateProgressReason reason) = 0;

    // None before one was loaded or received.
    const std::shared_ptr<GameProgress>& LiveProgress() const { return _gameProgress; }
    const ProgressSurroundings& Surroundings() const { return _surroundings; }

private:
    // synchronizer_state.cpp: loading, saving, taking a state
    void SetCurrentState(SynchronizerState state);
    void OnMainServiceConnected();
    void Load();
    void RollbackIfRequired();  // an operation whose outcome will not come makes the state one to distrust
    void SaveIfNeeded();
    void WriteState();
    void ReplaceLiveProgress(std::shared_ptr<GameProgress> progress);
    void ActivateConfigOf(const GameProgress& progress);
    void SetProgressFromServer(int32_t version, std::shared_ptr<GameProgress> progress, UpdateProgressReason reason,
                               int64_t serverTime);

    // progress_synchronizer.cpp: requests and their answers
    bool TimeToSendKeepAlive() const;
    size_t CountOperationsToSend() const;
    void InternalUpdateProgress();
    void GetProgress();
    void OnProgressReceived(const GetProgressResponse& response);
    void OnUpdateAcknowledged(const UpdateProgressOkResponse& response);
    void OnConflict(const UpdateProgressConflictResponse& response);
    bool TakeUpdateAnswer();
    void SendConflictDetails(const std::string& id, int32_t version);

    ProgressSurroundings _surroundings;
    SynchronizerState _currentState = SynchronizerState::NotInitialized;  // SetCurrentState tells the crash reporter
    std::shared_ptr<GameProgress> _gameProgress;
    std::vector<std::shared_ptr<GameProgress>> _replacedProgress;  // to the end of the frame: callers may hold parts
    int32_t _replacedInFrame = 0;
    ProgressTracker _progressTracker;
    int32_t _lastSetProgressVersion = 0;
    bool _logDropped = false;       // until the server's state comes
    bool _updateUnderWay = false;   // sent on this connection, not answered yet
    bool _updateLost = false;       // the last connection ended while one was
    bool _needRefresh = false;      // another update is wanted
    bool _needSetProgress = false;  // the next answer announces the state
    int32_t _savedVersion = 0;      // of the state on the disk
    bool _savedUnsent = false;      // and whether it says that there is something to send
    RealTimer _saveTimer;           // since it was last looked whether to save
    RealTimer _savedTimer;          // and since that was done
    RealTimer _progressUpdateTimer;
    RealTimer _keepAliveTimer;
    RealTimer _progressSyncTimer;
    Subscription _registrationComplete;
    Subscription _connectionChanged;
};

}  // namespace morvik
