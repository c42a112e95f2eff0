/*
 * Loads rewarded videos ahead of time, shows one on request and calls the caller's callback once
 * it has been both rewarded and closed. LazyInit() waits for configuration, progress and tracking
 * status, then StartMediation() connects the service's events and a tick that keeps retrying
 * loads. Show() opens a viewing, and the reward and close events, or a timer, end it through
 * DoneWatching(). _heliumInitialized gates loading and showing, _watchingAd marks an open viewing,
 * and _currentAdViewId ties a timer to the viewing that started it.
 */
#include "client/services/adverts/video_ads_manager.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/adverts/advert_consent.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/services/tracking/tracking_manager.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/services/adverts.h"
#include "engine/services/services.h"
#include "net/messages/account_messages.h"
#include "rules/configuration/ad_configuration.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(VideoAdsManager) = {
    INJECT(_configurationManager),
    INJECT(_gameProgressManager),
    INJECT(_serverConnector),
    INJECT(_trackingManager),
};

namespace {

constexpr int32_t ShortDelays = 3;
constexpr float SecondsForALateReward = 10;

engine::AdvertService& Mediation() { return *engine::Services::Current().Adverts; }

std::string WithoutPrefix(std::string appId) {
    // Removes the text wherever it stands, not just at the front: "cb-12cb-3" becomes "12cb-3" and
    // then "123".
    for (size_t at; (at = appId.find("cb-")) != appId.npos;) appId.erase(at, 3);
    return appId;
}

void TrackLoad(ServerConnector& connector, VideoAdsTrackAction action) {
    TrackVideoAdsRequest request;
    request.TrackAction = action;
    connector.SendMainServiceMessage(request, true);
}

auto LogAdvertEvent(const char* what) {
    return [what](const std::string& placement, const std::string& error) {
        Logging::LogInfo(std::string("VAM: Helium ") + what + " " + placement + " error: " + error);
    };
}

}  // namespace

VideoAdsManager::VideoAdsManager() = default;
VideoAdsManager::~VideoAdsManager() = default;

bool VideoAdsManager::AdsEnabled() const {
    return _configurationManager->LogicConfiguration()->AdConfiguration->AndroidAdsEnabled;
}

// The order matters: _heliumInitialized is set only when _placement has a value, so the
// dereference comes second.
bool VideoAdsManager::HasAdsToShow() const { return _heliumInitialized && Mediation().IsReady(*_placement); }

bool VideoAdsManager::ConsentServiceStarted() const { return _consent && _consent->Initialized(); }

bool VideoAdsManager::ShouldCollectConsent() const { return _consent && _consent->ShouldCollectConsent(); }

void VideoAdsManager::ShowConsentModifyPopup() { _consent->ShowSecondLayer(); }

void VideoAdsManager::SetUserHasGivenConsent(bool hasGivenConsent) { Mediation().SetGdprConsent(hasGivenConsent); }

// ---- the start ----

void VideoAdsManager::Initialize() {
    _consent = std::make_shared<AdvertConsent>(*_gameProgressManager, *_serverConnector);
    _subscriptions = {
        _gameProgressManager->OnProgressSet.Subscribe([this](const GameProgress&, UpdateProgressReason) {
            _consent->Refresh();
            TellLegalStatus();
        }),
        _gameProgressManager->OnDataSharingSettingsChanged.Subscribe([this] { TellLegalStatus(); }),
        _gameProgressManager->OnGdprConsentChanged.Subscribe(&SetUserHasGivenConsent),
        AppFlow::AskIfBusy.Subscribe([this](bool* busy) { *busy = *busy || _watchingAd; }),
    };
    // This hook outlives the component and captures this, so OnDestroyed() has to empty it.
    FeatureStatus::HasAdsToShow.Answer = [this] { return HasAdsToShow(); };
    StartRoutine(LazyInit());
    // Components that wait for this one may start from here, while LazyInit() can still be
    // waiting; initialised does not mean that an advert is ready.
    ZorBehaviour::Initialize();
}

void VideoAdsManager::OnDestroyed() {
    FeatureStatus::HasAdsToShow.Answer = {};
    SetMuted(false);
}

Routine VideoAdsManager::LazyInit() {
    Logging::LogInfo("VAM: LazyInit starting");
    while (!_gameProgressManager->IsConfigAndProgressReady()) co_yield NextFrame();
    while (!_trackingManager->IsTrackingStatusKnown()) co_yield NextFrame();
    if (AdsEnabled()) {
        StartMediation();
    } else {
        Logging::LogInfo("VAM: Ads are not enabled for platform Android");
    }
}

void VideoAdsManager::StartMediation() {
    // Listening comes first, so that no event raised during the start is missed.
    ListenToMediation();
    const auto configuration = _configurationManager->LogicConfiguration();
    const AdConfiguration& ads = *configuration->AdConfiguration;
    Mediation().Start(WithoutPrefix(ads.ChartBoostAndroidAppId.value_or("")),
                      ads.ChartBoostAndroidSignature.value_or(""));
    _placement = DeviceInfo::IsTablet() ? ads.ChartBoostPlacementAndroid : ads.ChartBoostPlacementAndroidLowRes;
    // A placement the service does not know counts as none; OnMediationStarted() then refuses to
    // go on and no advert is loaded.
    if (_placement && !Mediation().HasPlacement(*_placement)) _placement.reset();
    // Consent gets its ticks here too, so the second half of its reset waits until mediation has
    // been started.
    _subscriptions.push_back(_gameProgressManager->OnTick.Subscribe([this] {
        _consent->Tick();
        TryLoadAd(false);
    }));
}

void VideoAdsManager::ListenToMediation() {
    using Text = const std::string&;
    engine::AdvertService& service = Mediation();
    const auto onShown = [this](Text placement, Text error) {
        LogAdvertEvent("rewarded ad shown")(placement, error);
        // An error here starts the same ten-second wait as a close without a reward.
        if (!error.empty() && _watchingAd) FinishWithoutReward();
    };
    _subscriptions.insert(
        _subscriptions.end(),
        {service.Started.Subscribe([this](Text error) { OnMediationStarted(error); }),
         service.Loaded.Subscribe([this](Text placement, Text id, Text error) { OnLoaded(placement, id, error); }),
         service.Shown.Subscribe(onShown),
         service.Rewarded.Subscribe([this](Text placement, Text error) { OnRewardReceived(placement, error); }),
         service.Closed.Subscribe([this](Text placement, Text error) { OnClosed(placement, error); }),
         service.Clicked.Subscribe(LogAdvertEvent("ad clicked")),
         service.ImpressionRecorded.Subscribe(LogAdvertEvent("impression recorded")),
         service.RevenueReported.Subscribe([](Text placement, Text data) {
             Logging::LogInfo(data.empty() ? "VAM: Failed to serialize impression data"
                                           : "VAM: Received ILRD " + placement + " data: " + data + " ");
         }),
         service.Failed.Subscribe([](Text error) { Logging::LogWarning("VAM: Helium error " + error); })});
}

void VideoAdsManager::OnMediationStarted(const std::string& error) {
    if (!error.empty() || !_placement) {
        return Logging::LogWarning("VAM: Helium SDK failed to initialize: " + error + " or ad is null " +
                                   TextForm(!_placement));
    }
    Logging::LogInfo("VAM: Helium started without errors, loading ad");
    _heliumInitialized = true;
    // Without a state, the next one tells the status, and its first tick loads.
    if (!_gameProgressManager->HasValidGameProgress()) return;
    // The legal flags go out before the first load, so that the request is made under them.
    TellLegalStatus();
    TryLoadAd(true);
}

void VideoAdsManager::TellLegalStatus() {
    // Calls before the start are dropped; OnMediationStarted() makes up for them once the service
    // is up.
    if (!_heliumInitialized) return;
    Mediation().SetSubjectToCoppa(false);
    Mediation().SetCcpaConsent(!_gameProgressManager->IsDataUsageLimitedForCalifornia());
    Mediation().SetSubjectToGdpr(_serverConnector->ConnectionBasedConfig().UnderTcf);
    SetUserHasGivenConsent(_gameProgressManager->CurrentProgress().GdprConsent->HasAcceptedCurrentTerms());
}

// ---- loading ----

void VideoAdsManager::TryLoadAd(bool firstLoadAfterSdkInit) {
    if (_watchingAd || HasAdsToShow() || !_heliumInitialized || _heliumLoadingAd) return;
    // The first load skips the wait. Later ones go ahead once the clock has passed the time set by
    // the last failure; zero means no wait.
    if (!firstLoadAfterSdkInit && MonotonicClockMillis() <= _heliumRetryLoadAfterMs) return;
    Logging::LogInfo("VAM: Loading rewarded video");
    // Set before Load(), so that an answer given within that call clears the flag and is not
    // overwritten.
    _heliumLoadingAd = true;
    _heliumRetryLoadAfterMs = 0;
    Mediation().Load(*_placement);
    TrackLoad(*_serverConnector, VideoAdsTrackAction::Request);
}

void VideoAdsManager::OnLoaded(const std::string& placement, const std::string& partnerId, const std::string& error) {
    _heliumLoadingAd = false;
    if (error.empty()) {
        Logging::LogInfo("VAM: Helium rewarded ad loaded " + placement + ", partner id: " + partnerId);
        _heliumLoadAttempts = 0;
        return TrackLoad(*_serverConnector, VideoAdsTrackAction::Loaded);
    }
    Logging::LogInfo("VAM: Failed to load rewarded ad " + placement + ", partner id: " + partnerId +
                     ". Error: " + error);
    _heliumLoadAttempts++;
    // The failure just counted is included: failures 1 to 3 in a row wait AdLoadDelayMs, the
    // fourth and later ones LongAdDelayMs, until a load succeeds and the count returns to 0.
    _heliumRetryLoadAfterMs =
        MonotonicClockMillis() + (_heliumLoadAttempts <= ShortDelays ? AdLoadDelayMs : LongAdDelayMs);
    TrackLoad(*_serverConnector, VideoAdsTrackAction::NoFill);
}

// ---- showing ----

void VideoAdsManager::Show(SuccessDelegate onSuccess) {
    if (_watchingAd) {
        return engine::EngineLog::Write(LogKind::Error,
                                        "VAM: show method called but the user was already watching a video");
    }
    if (_consent->MustAskFirst()) {
        // After the answer Show() runs again from the top, so whether an advert is ready is
        // checked anew.
        return _consent->ShowFirstLayer([this, onSuccess = std::move(onSuccess)] { Show(onSuccess); });
    }
    if (!HasAdsToShow()) {
        return engine::EngineLog::Write(LogKind::Error, "VAM: ChartBoostShowAd called but no ad was ready");
    }
    // The state of the viewing is in place before the service's Show(), as the event handlers
    // depend on it. The new id also keeps a timer left from an earlier viewing from ending this
    // one.
    _watchingAd = true;
    _rewardReceived = _adClosed = false;
    _onSuccess = std::move(onSuccess);
    _currentAdViewId = ++_adViews;
    Logging::LogInfo("VAM: ChartBoost showing ad");
    SetMuted(true);
    Mediation().Show(*_placement);
}

// The reward and the closing come in either order. What comes after the viewing has ended counts for no other.
void VideoAdsManager::OnRewardReceived(const std::string& placement, const std::string& error) {
    Logging::LogInfo("VAM: Reward received for " + placement + ". Error: " + error);
    if (!_watchingAd) return;
    _rewardReceived = true;
    // Reward first: wait for the close. Close first: this reward arrived during the wait and is
    // still granted.
    if (_adClosed) GrantReward();
}

void VideoAdsManager::OnClosed(const std::string& placement, const std::string& error) {
    Logging::LogInfo("VAM: Helium OnDidCloseRewarded called, placement: " + placement + " error: " + error);
    if (!_watchingAd) return;
    _adClosed = true;
    _rewardReceived ? GrantReward() : FinishWithoutReward();
}

void VideoAdsManager::FinishWithoutReward() {
    // Sound returns at once, but _watchingAd stays set through the wait, so a late reward still
    // counts and neither a new viewing nor a load can begin.
    SetMuted(false);
    BehaviourExtension::ExecuteDelayedAction(*this, SecondsForALateReward, [this, viewId = _currentAdViewId] {
        // If viewing 4 has ended and 5 is running, the timer of 4 finds 5, or -1 when none runs,
        // and does nothing. Of two timers for one viewing, the first ends it and the second finds
        // another id.
        if (_currentAdViewId != viewId) return;
        Logging::LogInfo(
            "VAM: Calling DoneWatching as OnDidReceiveReward was not called in 10 seconds after OnDidCloseRewarded");
        DoneWatching();
    });
}

// The viewing ends first, so that a callback that fails leaves the sound on.
void VideoAdsManager::GrantReward() {
    // Taken out first, since DoneWatching() empties _onSuccess. As the viewing is over by the
    // call, the callback may itself ask for another Show().
    const SuccessDelegate onSuccess = std::move(_onSuccess);
    DoneWatching();
    if (!onSuccess) return Logging::LogWarning("VAM: RewardedVideoSucceeded called but _onSuccess was null");
    onSuccess(AdNetworkId::ChartBoost);
}

void VideoAdsManager::DoneWatching() {
    _onSuccess = {};
    _watchingAd = false;
    _currentAdViewId = -1;
    SetMuted(false);
}

void VideoAdsManager::SetMuted(bool muted) {
    // Listeners hear of changes only: after a close without a reward, DoneWatching() unmutes a
    // second time and nothing fires.
    if (std::exchange(_audioMuted, muted) != muted) OnMuteChanged.Fire(muted);
}

}  // namespace morvik
