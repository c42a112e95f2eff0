#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

namespace engine {
struct LogLine;
}
enum class UpdateProgressReason : int32_t;
class ActivityManager;
class GameProgress;
class GameProgressManager;
class PlayerBannedResponse;
class ServerConnector;

// The root service: starts the app's flow once all services are ready (reconnect screen, the player's state, the
// start-up sequence, the first screen), and sends it back to its beginning after an error, a ban or a long pause.
class Conductor : public ZorBehaviour {
public:
    static constexpr int64_t NewSessionThreshold = 9'000'000'000;  // ticks in the background: 15 minutes
    static constexpr int64_t SafeQuitRateLimitDelay = 259'200;     // seconds between two forced quits

    static Conductor& Instance();

    // The central entry for errors that end the present session: "network", "conflict", "client.error", "api." with the
    // server's refusal and others. A dialog tells the player, and its button restarts the flow.
    static void ErrorOccurred(const std::string& errorCode);

    // A ban is remembered until the next new session.
    static void PlayerBanned(const PlayerBannedResponse& response);
    static void PlayerBanned();  // its dialog once more
    static bool IsPlayerBanned();

    // The app ends when it next goes to the background with nothing under way.
    static void ForceQuitOnNextSafePause(const std::string& reason, bool ignoreRateLimit);
    static void OpenStoreUrl();

    // Connects, and takes the player's state anew from the device or the server.
    void DoRestartApp(bool isNewSession);
    void SwitchAccount();

    void OnAppPaused(bool paused) override;
    void OnAppQuit() override;

protected:
    void PostAwake() override;
    void Initialize() override;

private:
    void OnLogMessage(const engine::LogLine& line);
    void OnProgressSet(const GameProgress& progress, UpdateProgressReason reason);
    void ListenForForcedRestart();
    void GoToBackground();
    void ReturnFromBackground();
    bool IsSafeToQuit() const;

    // restart_dialogs.cpp
    void RestartDueToAnError(const std::string& errorCode);
    void RestartDueToBan();
    void ShowForcedUpdateDialog();
    void ShowBetaClosedDialog();

    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    std::vector<Subscription> _subscriptions;

    std::shared_ptr<const PlayerBannedResponse> _playerBannedResponse;
    std::optional<int64_t> _ticksWhenPaused;
    int32_t _sleepTimeoutBeforePause = 0;
    int64_t _appStartTime = 0;  // server seconds
    bool _handlingException = false;
    bool _quitOnNextSafePause = false;

    COMPONENT(Conductor, ZorBehaviour)
};

}  // namespace morvik
