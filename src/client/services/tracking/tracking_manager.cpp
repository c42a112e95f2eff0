/*
 * Turns the authorization step and the stored California choice into switches for the trackers.
 * Both the start-up step and a changed data-sharing setting go through
 * UpdateCaliforniaDataUsageLimits, which stores the choice, stops AppsFlyer if needed and then
 * calls UpdateTrackingLimits. That method compares the current answers with the last ones applied
 * and switches only what differs. A service that is not ready keeps its old remembered value, so a
 * later update tries it again.
 */
#include "client/services/tracking/tracking_manager.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/tracking/appsflyer_manager.h"
#include "core/support/logging.h"
#include "engine/device/preferences.h"
#include "engine/services/adverts.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "engine/services/social_network.h"

namespace morvik {

COMPONENT_FIELDS(TrackingManager) = {
    INJECT_OPTIONAL(_gameProgressManager),
};

namespace {

const std::string PlatformStatus = "NotDetermined";  // this platform has no prompt of its own

bool CcpaEnforced() {
    // With nothing stored the default 0 means not enforced. The choice lives in preferences, so it
    // is known at the next launch before progress is loaded.
    return engine::Preferences::Current().GetInt(TrackingManager::CaliforniaLimitedTrackingKey, 0) != 0;
}

void LogSwitch(bool allowed, const std::string& what) {
    Logging::LogInfo((allowed ? "TM: Enabling " : "TM: Limiting ") + what + " status: " + PlatformStatus +
                     " ccpa: " + TextForm(CcpaEnforced()));
}

// "Limited data use", for the state of California.
template <class Service>
void LimitDataUse(Service& service, bool limited) {
    // A template because the adverts service and the social network are separate types offering
    // the same call.
    limited ? service.SetDataProcessingOptions("LDU", 1, 1000) : service.SetDataProcessingOptions("", 0, 0);
}

}  // namespace

void TrackingManager::PostAwake() {
    Logging::LogInfo("TM: Initializing status: " + PlatformStatus);
    // Authorization has not been requested yet, so CanBeTracked is false and this first update
    // switches tracking off.
    UpdateTrackingLimits();
    _dataSharingChanged = _gameProgressManager->OnDataSharingSettingsChanged.Subscribe(
        [this] { UpdateCaliforniaDataUsageLimits(_gameProgressManager->IsDataUsageLimitedForCalifornia()); });
}

// The stored choice is read at each call, so a change takes effect here without any cached answer
// to refresh.
bool TrackingManager::CanBeTracked() const { return _authorizationRequested && !CcpaEnforced() && DebugCanBeTracked; }

// Does not look at the authorization step. AppsflyerManager waits for IsTrackingStatusKnown before
// it asks.
bool TrackingManager::CanAppsflyerBeStarted() const { return !CcpaEnforced() && DebugCanAppsflyerBeStarted; }

void TrackingManager::RequestTrackingAuthorization(bool ccpaEnforced, const std::function<void()>& onComplete) {
    // Must be set before the update, which reads it through CanBeTracked. Set afterwards, the
    // trackers would stay off until another update came.
    _authorizationRequested = true;
    UpdateCaliforniaDataUsageLimits(ccpaEnforced);
    if (onComplete) onComplete();
}

void TrackingManager::UpdateCaliforniaDataUsageLimits(bool ccpaEnforced) {
    Logging::LogInfo("Setting CCPA tracking to " + TextForm(ccpaEnforced));
    // Compared before SetInt, because CcpaEnforced reads the same preference and would afterwards
    // always match.
    const bool changed = ccpaEnforced != CcpaEnforced();
    engine::Preferences::Current().SetInt(CaliforniaLimitedTrackingKey, ccpaEnforced);
    Logging::LogInfo(ccpaEnforced ? "TM: CCPA tracking is limited" : "TM: Tracking is not limited by CCPA");
    // Lifting the limit later does not start the SDK again, as StopSdk leaves it in the Off state.
    if (ccpaEnforced) AppsflyerManager::StopSdk();
    if (changed) engine::Preferences::Current().Save();
    UpdateTrackingLimits();
}

void TrackingManager::UpdateTrackingLimits() {
    Logging::LogInfo("TM: Updating tracking limits");
    const bool allowed = CanBeTracked(), limited = CcpaEnforced();
    // The remembered values start empty, and an empty optional differs from both true and false,
    // so the first update applies either answer. For example, false at start-up switches off, true
    // after authorization switches on, and a second true does nothing.
    if (_previousCanBeTracked != allowed) SwitchEngineAnalytics(allowed);
    if (_previousFbCanBeTracked != allowed) SwitchSocialNetwork(allowed);
    if (_previousVendorBeTracked != allowed) SwitchGamingServices(allowed);
    if (_previousCcpaEnforced != limited) TrackingLimitCcpa(limited);
    if (_previousFbCcpaEnforced != limited) FacebookLimitCcpa(limited);
}

void TrackingManager::SwitchEngineAnalytics(bool allowed) {
    LogSwitch(allowed, "tracking");
    engine::Services::Current().Gaming->SetBuiltInAnalytics(allowed);
    _previousCanBeTracked = allowed;
}

void TrackingManager::SwitchSocialNetwork(bool allowed) {
    engine::SocialNetwork& network = *engine::Services::Current().Social;
    // Returning before the value is remembered keeps the difference, so the next update tries
    // again.
    if (!network.Initialized()) {
        return Logging::LogInfo(allowed ? "TM: FB not initialized skipping enable setup"
                                        : "TM: FB not initialized skipping disable setup");
    }
    LogSwitch(allowed, "facebook tracking");
    network.SetTracking(allowed, allowed, allowed);
    _previousFbCanBeTracked = allowed;
}

void TrackingManager::SwitchGamingServices(bool allowed) {
    engine::GamingServices& services = *engine::Services::Current().Gaming;
    // As with the social network, nothing is remembered here. GamingServicesManager asks for an
    // update once the services have started.
    if (!services.Started()) return Logging::LogInfo("TM: Gaming services not started, skipping their setup");
    services.SetDataCollection(allowed);
    _previousVendorBeTracked = allowed;
}

void TrackingManager::TrackingLimitCcpa(bool limited) {
    Logging::LogInfo("TM: Setting CCPA tracking limits " + TextForm(limited));
    // Remembered before the attempt, unlike the other switches: if the service throws, it is not
    // tried again until the limit changes.
    _previousCcpaEnforced = limited;
    try {
        LimitDataUse(*engine::Services::Current().Adverts, limited);
    } catch (const std::exception& error) {
        // Caught here so that UpdateTrackingLimits still goes on to FacebookLimitCcpa.
        Logging::LogException("Tried to set FB data processing options, but failed", error);
    }
}

void TrackingManager::FacebookLimitCcpa(bool limited) {
    engine::SocialNetwork& network = *engine::Services::Current().Social;
    if (!network.Initialized()) return Logging::LogInfo("TM: FB not initialized skipping CCPA setup");
    Logging::LogInfo(limited ? "TM: FB CCPA tracking limited" : "TM: FB CCPA tracking allowed");
    LimitDataUse(network, limited);
    // Remembered only after the options were set, so a network that was not ready gets them at a
    // later update.
    _previousFbCcpaEnforced = limited;
}

}  // namespace morvik
