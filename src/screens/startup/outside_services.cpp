/*
 * Joins the app's flow to analytics, crash reports, adverts and tracking. RegisterOutsideServices
 * registers the component types and then hooks in handlers of three kinds: subscriptions for the
 * whole process, set-ups that receive an activity manager, and a step of the start-up sequence.
 * The flow itself fires events and writes to a telemetry sink, so services can be changed here
 * without touching it.
 */
#include "screens/startup/outside_services.h"

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "client/services/achievements/google_play_achievements_helper.h"
#include "client/services/adverts/video_ads_manager.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/analytics/battery_consumption_tracker.h"
#include "client/services/analytics/firebase_events.h"
#include "client/services/analytics/firebase_manager.h"
#include "client/services/app_flow.h"
#include "client/services/event_log/crash_reporting.h"
#include "client/services/event_log/log_event_tracker.h"
#include "client/services/notifications/notification_helper.h"
#include "client/services/tracking/ads_helper.h"
#include "client/services/tracking/appsflyer_manager.h"
#include "client/services/tracking/gaming_services_manager.h"
#include "client/services/tracking/tracking_manager.h"
#include "core/support/telemetry.h"
#include "engine/device/device.h"
#include "engine/scene/world.h"
#include "screens/startup/conductor.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

// Spreads telemetry over the services: a user id goes to crash reporting and to the event log, a
// registration becomes two analytics records, and the other calls go to one place each.
class ClientTelemetry : public TelemetrySink {
    void SetCustomKey(std::string_view key, std::string_view value) override {
        CrashReporting::SetCustomKey(key, value);
    }
    void SetUserId(std::string_view id) override {
        CrashReporting::SetUserId(id);
        FirebaseEvents::RegisterUser(id);
    }
    void LogRegistrationRequest(double seconds) override { FirebaseEvents::LogRegistrationRequest(seconds); }
    void TrackRegistration(std::string_view playerId, std::string_view deviceId, double seconds) override {
        AnalyticsManager::TrackRegistration(playerId, deviceId);
        AnalyticsManager::TrackRegistrationDuration(seconds);
    }
    void TrackLogin(std::string_view playerId) override { AnalyticsManager::TrackLogin(playerId); }
};

// For the whole process: the boot scene tells of itself before any service exists.
void FollowTheAppsFlow() {
    // Static because the sink is passed by address and has to outlive this function.
    static ClientTelemetry telemetry;
    Telemetry::UseSink(&telemetry);
    AppFlow::SceneLoadStarted.SubscribeForever(&AnalyticsManager::TrackSceneLoadStarted);
    AppFlow::SceneLoaded.SubscribeForever(&AnalyticsManager::TrackSceneLoadDone);
    AppFlow::WaitedForDownloads.SubscribeForever(&AnalyticsManager::TrackDownloadActivityTime);
    AppFlow::Restarting.SubscribeForever(&FirebaseEvents::LogErrorRestart);
    // Each wait is logged with its length, and one in vain adds a timeout event on top.
    AppFlow::WaitedForLogin.SubscribeForever([](int64_t milliseconds, bool inVain) {
        FirebaseEvents::TosSocialLoginWait(milliseconds);
        if (inVain) FirebaseEvents::TosSocialLoginTimeout();
    });
    // The `false` keeps this request under the rate limit between forced quits, unlike the
    // server's own. It too waits for a pause with nothing under way.
    CrashReporting::RestartWanted.SubscribeForever(
        [](const std::string& reason) { Conductor::ForceQuitOnNextSafePause(reason, false); });
}

void FollowTheScreens(ActivityManager& manager) {
    // Looked up once, so the service must exist when the set-up runs; one made later is not
    // noticed by these handlers.
    const engine::Handle<AnalyticsManager> analytics = engine::World::Current().FindFirst<AnalyticsManager>();
    if (!analytics) return;  // a stack without the app around it
    manager.Keep(manager.ActivityChanged.Subscribe([&manager, analytics](Activity* top) {
        // The test for null keeps an empty top from matching, should the lookup by name give null
        // as well.
        if (top && top == manager.FindScreen("BaseActivity")) analytics->OnBaseShown();
    }));
    manager.Keep(manager.OnShopEntered.Subscribe([analytics](const std::optional<std::string>& context) {
        analytics->TrackVisitShop();
        analytics->TrackShopEntered(context);
    }));
}

// A desktop has no toasts of its own. The stand-ins name a text, since they know no languages.
void ShowToastsOverTheScreens(ActivityManager& manager) {
    // The device may outlast the manager, so the hook holds a handle and tests it at each toast. A
    // later manager's set-up replaces the hook.
    engine::Device::Current().ShowToast = [screens = engine::Handle(manager)](std::string_view text, int32_t) {
        const std::string toast(text);
        if (screens)
            screens->ShowLightweightNotification(Language::HasText(toast) ? TextKey(toast) : TextKey::Literal(toast));
    };
}

// The calls must alternate, mute first. With music at 0.8, muting stores 0.8 and sets 0, and
// unmuting sets 0.8 again. A second mute in between would store the 0, and an unmute without a
// mute would apply the initial 0.
void MuteForAdvert(bool muted) {
    static float sfxVolume = 0, musicVolume = 0;
    if (muted) {
        sfxVolume = ZorAudio::SfxVolume();
        musicVolume = ZorAudio::MusicVolume();
    }
    ZorAudio::SetSfxVolume(muted ? 0 : sfxVolume);
    ZorAudio::SetMusicVolume(muted ? 0 : musicVolume);
}

// The step only makes the request and ends, so the start-up sequence does not wait here for the
// player's answer.
Routine AuthorizeTracking(ReconnectActivity& screen) {
    Registry::Instance().Get<TrackingManager>().RequestTrackingAuthorization(
        screen.Manager().ProgressManager().IsDataUsageLimitedForCalifornia(), {});
    co_return;
}

}  // namespace

// To be called once per process, before the start-up sequence runs: the subscriptions are
// permanent, and a second call would add them again.
void RegisterOutsideServices() {
    using engine::ComponentType;
    ComponentType::Register<AdsHelper>();
    ComponentType::Register<AnalyticsManager>();
    ComponentType::Register<AppsflyerManager>();
    ComponentType::Register<BatteryConsumptionTracker>();
    ComponentType::Register<FirebaseManager>();
    ComponentType::Register<GamingServicesManager>();
    ComponentType::Register<GooglePlayAchievementsHelper>();
    ComponentType::Register<LogEventTracker>();
    ComponentType::Register<NotificationHelper>();
    ComponentType::Register<TrackingManager>();
    ComponentType::Register<VideoAdsManager>();

    FollowTheAppsFlow();
    ScreenTable::AddSetUp(&FollowTheScreens);
    ScreenTable::AddSetUp(&ShowToastsOverTheScreens);
    VideoAdsManager::OnMuteChanged.SubscribeForever(&MuteForAdvert);
    ReconnectActivity::AddStep(StartUpStage::Tracking, &AuthorizeTracking);
}

}  // namespace morvik
