/*
 * Runs the app's flow from start to quit. Waking subscribes to errors and bans; initializing adds
 * the log, progress and forced-restart listeners, then starts the first round through DoRestartApp
 * in a delayed action. A round opens the reconnect screen, connects and asks for a full refresh.
 * Progress that arrives goes through OnProgressSet, which either marks that screen ready or begins
 * another round. A long pause leads to the same round as a new session. The static entries reach
 * the one instance through a file-level handle and test it first where they may be called early.
 */
#include "screens/startup/conductor.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/app_flow.h"
#include "client/services/player_scope.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "core/support/string_utils.h"
#include "core/support/telemetry.h"
#include "core/time/game_time.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/scene/scenes.h"
#include "rules/map/map_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/startup/reconnect_activity.h"
#include "screens/startup/reminders.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(Conductor) = {
    INJECT(_activityManager),
    INJECT(_gameProgressManager),
    INJECT(_serverConnector),
};

namespace {

engine::Handle<Conductor> TheConductor;

// The map that was last looked at may be closed to this player.
void ResetUserSettingsIfNeeded(const GameProgress& progress) {
    const MapConfiguration& map = *progress.Config->Map;
    SettingsObject& settings = UserSettings::Settings();
    if (!map.IsSeason2Open(*progress.Map, progress.Time)) settings.ActiveMapSeason = MapSeasons::Season1;
    // The season is settled first because hard mode is looked up for the season now set. A closed
    // season 2 becomes Season1, and then Season1's hard mode decides.
    if (!map.IsHardModeOpen(*progress.Map, settings.ActiveMapSeason))
        settings.ActiveLevelDifficultyMode = LevelDifficultyMode::Normal;
}

}  // namespace

Conductor& Conductor::Instance() { return *TheConductor; }

// ---- the start ----

void Conductor::PostAwake() {
    // Set before the subscriptions, so that an error raised by one of them finds the instance.
    // Until then ErrorOccurred only logs a warning.
    TheConductor = this;
    _subscriptions = {
        _serverConnector->OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred),
        _serverConnector->OnPlayerBanned.Subscribe([](const PlayerBannedResponse& ban) { PlayerBanned(ban); }),
        AssetBundlesManager::OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred),
        _gameProgressManager->OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred),
    };
}

void Conductor::Initialize() {
    Language::Load(UserSettings::Settings().GameLanguage);  // now with the texts that the server overrides
    ZorBehaviour::Initialize();
    Logging::LogInfo("Conductor initializing");
    engine::Device::Current().TargetFrameRate = 60;
    _subscriptions.push_back(engine::EngineLog::Line.Subscribe([this](const auto& line) { OnLogMessage(line); }));
    _subscriptions.push_back(_gameProgressManager->OnProgressSet.Subscribe(
        [this](const GameProgress& progress, UpdateProgressReason reason) { OnProgressSet(progress, reason); }));
    // A kill asks nobody: what was set on a screen, or seen in a popup, stays so.
    _subscriptions.push_back(_activityManager->ActivityChanged.Subscribe([](Activity*) { UserSettings::Save(); }));
    ListenForForcedRestart();
    AppFlow::SessionStarted.Fire();
    AppFlow::CancelAndClearNotifications.Fire();
    // The reconnect screen is started before the boot scene is unloaded, so there is something to
    // take its place.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        _serverConnector->OnAppInitCompleted();
        DoRestartApp(true);
        engine::Scenes::Unload("Boot");
    });
}

// A new session forgets the ban, while a restart within the session keeps it for its dialog. The
// reconnect screen must be started before the refresh is asked for, because OnProgressSet begins
// another restart when it finds that screen inactive.
void Conductor::DoRestartApp(bool isNewSession) {
    if (isNewSession) _playerBannedResponse.reset();
    _activityManager->StartReconnectActivity(isNewSession);
    _serverConnector->ReconnectIfNeeded(isNewSession);
    _gameProgressManager->TriggerFullRefresh();
}

void Conductor::OnProgressSet(const GameProgress& progress, UpdateProgressReason reason) {
    if (progress.Tutorials->IsTutorialCompleted(TutorialType::Onboarding)) {
        AppFlow::EnableNotifications.Fire(UserSettings::Settings().PushNotificationsEnabled);
    }
    AppFlow::CancelAndClearNotifications.Fire();
    ResetUserSettingsIfNeeded(progress);
    // NotChanged and FastForward let the flow go on. Another reason ends the session under a code
    // made from its name: one named "Foo" would give "update.foo".
    if (reason != UpdateProgressReason::NotChanged && reason != UpdateProgressReason::FastForward) {
        return ErrorOccurred("update." + StringUtils::ToLowerInvariant(NameOf(reason)));
    }
    _gameProgressManager->UpdateGameProgress();
    ReconnectActivity& reconnect = _activityManager->Screen<ReconnectActivity>();
    // With the reconnect screen inactive, the state came in during play and the flow restarts
    // within the same session. Otherwise the start-up is already under way and only has to hear
    // that the state is there.
    reconnect.Status == ActivityStatus::Inactive ? DoRestartApp(false) : reconnect.MarkReady();
}

void Conductor::SwitchAccount() {
    Logging::LogInfo("Account switched, reconnecting");
    _gameProgressManager->ConfuseAndDropLog();
    _serverConnector->CloseMainConnection();
    _serverConnector->Chat().ReconnectChatService("account_change", true);
    PlayerScope::End();
}

// ---- errors and bans ----

void Conductor::ErrorOccurred(const std::string& errorCode) {
    if (!TheConductor) {
        return Logging::LogWarning("Error occured before app is fully loaded. ErrorCode: " + errorCode);
    }
    TheConductor->RestartDueToAnError(errorCode);
}

// A broken rule that nobody handled leaves a broken state. One that somebody caught is no reason to begin anew.
void Conductor::OnLogMessage(const engine::LogLine& line) {
    if (line.Kind != LogKind::Exception || line.Handled || _handlingException) return;
    if (!line.Message.starts_with("GameLogicException")) return;
    // A burst of exceptions leads to one restart: the flag stays up until the delayed action
    // clears it, and lines logged in between are ignored. The delay also keeps the restart out of
    // the log call itself.
    _handlingException = true;
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        _handlingException = false;
        RestartDueToAnError("client.error");
    });
}

void Conductor::PlayerBanned(const PlayerBannedResponse& response) {
    if (!TheConductor) return;
    // Stored before the dialog is asked for, since the overload without arguments acts only on a
    // stored ban.
    TheConductor->_playerBannedResponse = std::make_shared<PlayerBannedResponse>(response);
    PlayerBanned();
}

void Conductor::PlayerBanned() {
    if (TheConductor && TheConductor->_playerBannedResponse) TheConductor->RestartDueToBan();
}

bool Conductor::IsPlayerBanned() {
    const PlayerBannedResponse* const ban = TheConductor ? TheConductor->_playerBannedResponse.get() : nullptr;
    // An expiry of 0 is a ban without end. Otherwise both times come from the stored response, not
    // from a running clock: ExpiresAt 2000 with ServerTime 1500 is a ban, 1500 with 1500 is not.
    return ban && (ban->ExpiresAt == 0 || ban->ExpiresAt > ban->ServerTime);
}

void Conductor::OpenStoreUrl() { engine::Device::Current().OpenUrl("https://morvik.example/store/com.zorvane.morvik"); }

// ---- forced quits ----

// The server asks all clients that were started before some time to start anew.
void Conductor::ListenForForcedRestart() {
    // Taken now and again when the server time becomes available, because the notification's time
    // is compared with it.
    _appStartTime = GameTime::ServerTimeSeconds();
    _subscriptions.push_back(
        GameTime::InvokeWhenServerTimeAvailable([this] { _appStartTime = GameTime::ServerTimeSeconds(); }));
    _serverConnector->HandleMainServiceMessage<ForcedAppRestartNotification>(
        [](const ForcedAppRestartNotification& notification) {
            // A client started at 1000 ignores a notice for 1000 or earlier and obeys one for
            // 1001.
            if (!TheConductor || notification.Time <= TheConductor->_appStartTime) return;
            ForceQuitOnNextSafePause("Server requested ForcedAppRestartNotification", true);
        });
}

void Conductor::ForceQuitOnNextSafePause(const std::string& reason, bool ignoreRateLimit) {
    // After a quit at 1,000,000 a limited request is dropped up to and including 1,259,200 and
    // accepted from 1,259,201. The server's own request skips this limit.
    const int64_t allowedAfter = UserSettings::Settings().LastSafeQuitTime + SafeQuitRateLimitDelay;
    if (!TheConductor || (!ignoreRateLimit && allowedAfter >= GameTime::ServerTimeSeconds())) return;
    Logging::LogInfo("Force quit on next safe pause reason: " + reason +
                     " ignoreRateLimit: " + TextForm(ignoreRateLimit));
    // Nothing quits here. GoToBackground reads the flag, and it stays set for a later pause if the
    // app is busy at this one.
    TheConductor->_quitOnNextSafePause = true;
}

bool Conductor::IsSafeToQuit() const {
    bool busy = AppFlow::SocialLoginInProgress && AppFlow::SocialLoginInProgress();
    // All subscribers share this one bool: a busy one sets it to true, and an idle one must leave
    // it alone or it would wipe out another's answer.
    AppFlow::AskIfBusy.Fire(&busy);
    return !busy && _activityManager->Started() && _activityManager->CurrentActivity()->AllowsPopups();
}

// ---- the background ----

void Conductor::OnAppPaused(bool paused) {
    if (IsInitialized()) paused ? GoToBackground() : ReturnFromBackground();
}

void Conductor::GoToBackground() {
    // A value here marks a pause under way. ReturnFromBackground takes it out, so a resume without
    // a pause neither restores the sleep timeout nor begins a session.
    _ticksWhenPaused = Clock::Current().WallTicks();
    _sleepTimeoutBeforePause = engine::Device::Current().SleepTimeout();
    engine::Device::Current().SetSleepTimeout(engine::Device::SystemSleep);
    if (_gameProgressManager->HasValidGameProgress()) {
        std::vector<Reminder> reminders = RemindersOf(_gameProgressManager->CurrentProgress());
        AppFlow::CollectReminders.Fire(&reminders);
        for (const Reminder& reminder : reminders) AppFlow::ScheduleNotification.Fire(reminder);
    }
    UserSettings::Save();
    Logging::LogInfo("Going to background");

    if (!_quitOnNextSafePause || !IsSafeToQuit()) return;
    Logging::LogInfo("Application forced quit!");
    // Must be saved before the process ends, or the next run could not apply the rate limit.
    UserSettings::Settings().LastSafeQuitTime = GameTime::ServerTimeSeconds();
    UserSettings::Save();
    engine::Device::Current().Quit();
}

void Conductor::ReturnFromBackground() {
    if (_ticksWhenPaused) engine::Device::Current().SetSleepTimeout(_sleepTimeoutBeforePause);
    Logging::LogInfo("Returning from background");
    AppFlow::CancelAndClearNotifications.Fire();
    const std::optional<int64_t> pausedAt = std::exchange(_ticksWhenPaused, std::nullopt);
    // A pause of exactly the threshold keeps the session; one tick more begins a new one. A wall
    // clock that was set back gives a negative span, which keeps it too.
    const bool isNewSession = pausedAt && Clock::Current().WallTicks() - *pausedAt > NewSessionThreshold;
    if (isNewSession) {
        _serverConnector->CloseMainConnection();  // what was on its way would set the clock back
        DoRestartApp(true);
        AppFlow::SessionStarted.Fire();
    }
    AppFlow::ReturnedFromBackground.Fire(isNewSession);
}

void Conductor::OnAppQuit() {
    Telemetry::Sink().SetCustomKey("Quitting", "true");
    Logging::LogInfo("OnApplicationQuit");
    // A quit can come before initialization, and then the connector is left alone.
    if (IsInitialized()) _serverConnector->Shutdown();
    UserSettings::Save();
    engine::Device::Current().SetSleepTimeout(engine::Device::SystemSleep);
}

}  // namespace morvik
