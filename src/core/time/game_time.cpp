/*
 * Computes the server's time from a base taken at synchronisation plus a stopwatch started at the
 * same moment. UpdateClientServerTimeDiff sets both and, the first time, fires the actions that
 * were waiting; the other methods read or reset the state they share.
 */
#include "core/time/game_time.h"

#include <string>

#include "core/support/logging.h"
#include "core/time/real_timer.h"

namespace morvik {

namespace {

struct SyncState {
    bool synced = false;
    int64_t serverTimeMillisAtSync = 0;
    RealTimer syncTimer;
    bool forceResyncOnNextLogin = true;
};

SyncState state;
Event<> pendingOnSyncActions;

}  // namespace

int64_t GameTime::ServerTimeMillis() { return state.serverTimeMillisAtSync + state.syncTimer.ElapsedMillis(); }

float GameTime::ServerTimePartialSecond() { return static_cast<float>(ServerTimeMillis() % 1000) * 0.001f; }

bool GameTime::ServerTimeSynced() { return state.synced; }

Subscription GameTime::InvokeWhenServerTimeAvailable(std::function<void()> action) {
    if (!state.synced) return pendingOnSyncActions.Subscribe(std::move(action));
    action();
    return {};
}

void GameTime::UpdateClientServerTimeDiff(int64_t serverTimeSeconds, bool viaLogin) {
    const bool apply = !viaLogin || state.forceResyncOnNextLogin || !state.synced;
    // Used up by every call, also by one that does not come from a login.
    state.forceResyncOnNextLogin = false;

    Logging::LogInfo("Server time offset: " + std::to_string(serverTimeSeconds - MonotonicClockMillis() / 1000));
    if (state.synced) {
        // Has to be logged before the new base is set, since ServerTimeSeconds() must still tell
        // the old time here.
        Logging::LogInfo("Offset change: " + std::to_string(serverTimeSeconds - ServerTimeSeconds()) +
                         (apply ? "" : " (not applied)"));
    }
    if (apply) {
        state.serverTimeMillisAtSync = serverTimeSeconds * 1000;
        state.syncTimer = RealTimer::Start();
    }
    // Marked as synced before the actions fire, so that one which calls
    // InvokeWhenServerTimeAvailable again runs at once and does not join the list being fired.
    if (!std::exchange(state.synced, true)) {
        pendingOnSyncActions.Fire();
        pendingOnSyncActions.Clear();
    }
}

void GameTime::ForceResyncOnNextLogin() { state.forceResyncOnNextLogin = true; }

void GameTime::Reset() {
    state = {};
    pendingOnSyncActions.Clear();
}

}  // namespace morvik
