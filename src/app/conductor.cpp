/*
 * Starts the session once the app is up, and starts it again after errors. Errors of the
 * connector, the bundles and the progress arrive in ErrorOccurred, unhandled rule exceptions in
 * OnLogMessage, which turns them into "client.error". Both ways lead to RestartDueToAnError, which
 * first deals with the progress by the error's code and then schedules DoRestartApp.
 */
#include "app/conductor.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/device/device.h"
#include "engine/scene/scenes.h"

namespace morvik {

COMPONENT_FIELDS(Conductor) = {
    INJECT(_gameProgressManager),
    INJECT(_serverConnector),
};

namespace {
engine::Handle<Conductor> Instance;
}

void Conductor::PostAwake() {
    // Set before the subscriptions, since ErrorOccurred reaches the object only through it.
    Instance = this;
    _connectorErrors = _serverConnector->OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred);
    _bundleErrors = AssetBundlesManager::OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred);
    _progressErrors = _gameProgressManager->OnErrorOccurred.Subscribe(&Conductor::ErrorOccurred);
}

void Conductor::Initialize() {
    ZorBehaviour::Initialize();
    Logging::LogInfo("Conductor initializing");
    engine::Device::Current().TargetFrameRate = 60;
    _log = engine::EngineLog::Line.Subscribe([this](const engine::LogLine& line) { OnLogMessage(line); });
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        _serverConnector->OnAppInitCompleted();
        DoRestartApp(true);
        engine::Scenes::Unload("Boot");
    });
}

// The first start passes true, a restart after an error false.
void Conductor::DoRestartApp(bool isNewSession) {
    _serverConnector->ReconnectIfNeeded(isNewSession);
    _gameProgressManager->TriggerFullRefresh();
}

void Conductor::ErrorOccurred(const std::string& errorCode) {
    if (!Instance) {
        Logging::LogWarning("Error occured before app is fully loaded. ErrorCode: " + errorCode);
    } else {
        Instance->RestartDueToAnError(errorCode);
    }
}

// For "client.error" this calls Confuse, then RollbackIfRequired, and later DoRestartApp(false);
// "bundles.downloaderror" leaves the progress alone and only schedules the restart.
void Conductor::RestartDueToAnError(const std::string& errorCode) {
    Logging::LogWarning("Restarting. ErrorCode: " + errorCode);
    for (const char* distrusted :
         {"server.concurrent_modification", "server.admin_modification", "server.concurrent_login", "client.error"}) {
        if (errorCode == distrusted) _gameProgressManager->Confuse();
    }
    if (errorCode == "server.protocol_error") _gameProgressManager->ConfuseAndDropLog();  // it refuses what is in it
    if (errorCode != "bundles.downloaderror") _gameProgressManager->RollbackIfRequired();
    // No dialog holds the player back yet, and a server in trouble must not be asked in every frame.
    BehaviourExtension::ExecuteDelayedAction(*this, 2, [this] { DoRestartApp(false); });
}

// A broken rule that nobody handled leaves a broken state. One that somebody caught is no reason to begin anew.
void Conductor::OnLogMessage(const engine::LogLine& line) {
    // From the first such exception until its delayed action runs, further ones are ignored, so a
    // burst of them leads to one restart.
    if (line.Kind != LogKind::Exception || line.Handled || _handlingException) return;
    if (!line.Message.starts_with("GameLogicException")) return;
    _handlingException = true;
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        // Cleared before the restart, so that an exception logged during it can schedule another.
        _handlingException = false;
        RestartDueToAnError("client.error");
    });
}

}  // namespace morvik
