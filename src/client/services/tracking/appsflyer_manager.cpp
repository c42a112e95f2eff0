/*
 * Decides once whether the attribution SDK may run, then reports its device id to the server. The
 * file-level state begins as Undecided, and LazyInit moves it to Started or Off after its waits.
 * Calls given to WhenStarted are queued while undecided, run directly once started and dropped
 * when off. The id is sent after the start and tried again on later connections until the server
 * has confirmed it.
 */
#include "client/services/tracking/appsflyer_manager.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/service_settings.h"
#include "client/services/tracking/tracking_manager.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "engine/services/attribution.h"
#include "engine/services/services.h"
#include "net/messages/account_messages.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(AppsflyerManager) = {
    INJECT(_trackingManager),
    INJECT(_serverConnector),
    INJECT(_gameProgressManager),
};

namespace {

// Bounds the queue, since the decision may be long in coming. With 100 calls waiting, the next one
// is dropped without a log line.
constexpr size_t MaxWaitingCalls = 100;

enum class SdkState { Undecided, Started, Off };
// Kept at file level because the static calls have no instance to ask. OnDestroyed resets it
// together with the queue.
SdkState Sdk = SdkState::Undecided;
std::vector<std::function<void(engine::AttributionService&)>> WaitingCalls;

engine::AttributionService& Attribution() { return *engine::Services::Current().Attribution; }

}  // namespace

void AppsflyerManager::WhenStarted(std::function<void(engine::AttributionService&)> call) {
    // In the Off state neither condition holds, so the call is dropped.
    if (Sdk == SdkState::Started) call(Attribution());
    if (Sdk == SdkState::Undecided && WaitingCalls.size() < MaxWaitingCalls) WaitingCalls.push_back(std::move(call));
}

void AppsflyerManager::StopSdk() {
    // While undecided this changes nothing. A refusal still counts then, because LazyInit asks
    // CanAppsflyerBeStarted, which reads the stored choice.
    if (Sdk != SdkState::Started) return;
    Attribution().Stop();
    Sdk = SdkState::Off;
}

void AppsflyerManager::AndroidUninstallToken(const std::string& pushToken) {
    if (Sdk == SdkState::Off) return Logging::LogInfo("AFM: Not started, ignore uninstall token");
    // The token is copied into the call, which may wait in the queue long after the caller's
    // string is gone.
    WhenStarted([pushToken](engine::AttributionService& service) {
        Logging::LogInfo("AFM: Received push token, registering uninstall");
        service.SetUninstallToken(pushToken);
    });
}

bool AppsflyerManager::UnderUkAgeGate() const { return _serverConnector->ConnectionBasedConfig().UnderUkAgeGate; }

bool AppsflyerManager::UkAgeGateNotEnforcedOrAgeConfirmed() const {
    // Without the gate the answer is true and progress is not touched. With it, valid progress is
    // tested first, so CurrentProgress is not read before there is any; until then the answer is
    // false.
    return !UnderUkAgeGate() || (_gameProgressManager->HasValidGameProgress() &&
                                 _gameProgressManager->CurrentProgress().UkAgeGate->AgeConfirmed());
}

void AppsflyerManager::Initialize() {
    _connectionChanged = _serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (connected) StartSendIdentifierRoutine();
    });
    StartRoutine(LazyInit());
    ZorSingletonBehavior::Initialize();
}

void AppsflyerManager::OnDestroyed() {
    // A component that was not initialized leaves the state and queue alone, as they are shared by
    // the whole process.
    if (!IsInitialized()) return;
    Sdk = SdkState::Undecided;
    WaitingCalls.clear();
}

Routine AppsflyerManager::LazyInit() {
    // The waits below run in order, one check per frame. The age gate comes last because it reads
    // the connection's config and the player's progress, which the earlier waits provide.
    Logging::LogInfo("AFM: LazyInit starting");
    while (!_serverConnector->MainServiceConnected()) co_yield NextFrame();
    while (!_gameProgressManager->IsConfigAndProgressReady()) co_yield NextFrame();
    while (!_trackingManager->IsTrackingStatusKnown()) co_yield NextFrame();
    while (!UkAgeGateNotEnforcedOrAgeConfirmed()) co_yield NextFrame();

    // Subscribed before the SDK starts, so that answers to its first requests are logged too.
    _requestAnswered = Attribution().RequestAnswered.Subscribe([](int32_t status, const std::string& error) {
        Logging::LogInfo("AFM: RequestResponse, status: " + std::to_string(status) + " error: " + error);
    });
    if (_trackingManager->CanAppsflyerBeStarted()) {
        StartSdk();
    } else {
        Logging::LogInfo("AFM: AppsFlyer could not be initialized because of opt-out False");
        Sdk = SdkState::Off;
        WaitingCalls.clear();
    }
}

void AppsflyerManager::StartSdk() {
    Logging::LogInfo("AFM: Initialising AppsFlyer");
    Attribution().Initialize(ServiceSettings::AttributionDeveloperKey(), ServiceSettings::StoreId());
    Attribution().Start();
    // Set before the queue is run, so a queued call that uses WhenStarted itself runs at once. The
    // exchange empties the queue first, and the loop works on its own list.
    Sdk = SdkState::Started;
    for (const auto& call : std::exchange(WaitingCalls, {})) call(Attribution());
    StartSendIdentifierRoutine();
}

void AppsflyerManager::StartSendIdentifierRoutine() {
    // The exchange sets the flag and returns its old value: the first caller gets false and starts
    // the routine, a second one during the wait gets true and does nothing. Before the start the
    // flag is not touched.
    if (Sdk == SdkState::Started && !std::exchange(_sendRoutineActive, true)) StartRoutine(SendIdentifierRoutine());
}

Routine AppsflyerManager::SendIdentifierRoutine() {
    while (!_serverConnector->MainServiceConnected() || _serverConnector->PlayerId().empty()) co_yield NextFrame();
    // The flag covers only the wait. Clearing it here, before any early return, lets a later
    // connection start the routine again.
    _sendRoutineActive = false;
    // StopSdk may have been called during the wait.
    if (Sdk != SdkState::Started) co_return;

    const std::string id = Attribution().DeviceId();
    if (id.empty()) {
        Logging::LogInfo("AFM: No AppsFlyer ID to sent");
        co_return;
    }
    TrackAppsFlyerRequest request;
    request.AppsFlyerDeviceId = id;
    // Player "p1" with device id "d1" gives "appsflyer key-p1-d1", so another player on the same
    // device is reported separately.
    const std::string sentKey = PrefsPrefixKey + ("-" + _serverConnector->PlayerId()) + "-" + id;
    request.PreferenceKey = request.PlayerPrefsKey = sentKey;
    if (engine::Preferences::Current().Has(sentKey)) co_return;

    Logging::LogInfo("AFM: Sending AppsFlyer id: " + id);
    _serverConnector->SendMainServiceRequest<TrackAppsFlyerResponse>(
        request,
        [id, sentKey](const TrackAppsFlyerResponse& response) {
            // The server may name the key to mark; an empty answer falls back to the key that was
            // sent.
            const std::string& key = response.PreferenceKey.empty() ? sentKey : response.PreferenceKey;
            Logging::LogInfo("AFM: AppsFlyer ID " + id + " tracked successfully for key " + key);
            // The answer may mark this report as made, and no other preference.
            if (key.starts_with(PrefsPrefixKey)) engine::Preferences::Current().SetInt(key, 1);
        },
        [id](const std::string& code) {
            // No preference is written on failure, so the next connection tries again.
            Logging::LogWarning("AFM: AppsFlyer ID " + id + " tracking failed, error: " + code);
        });
}

}  // namespace morvik
