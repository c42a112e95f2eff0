/*
 * Sends the game's news to three receivers: Firebase through FirebaseEvents, AppsFlyer through
 * TrackAppsflyerEvent and the social network through TellSocialNetwork. Initialize subscribes to
 * the session, the player's progress and the downloads, and keeps those subscriptions in one
 * member; the remaining events come from direct calls. What is meant for the social network is
 * dropped while that network is not initialized, but AppsFlyer events go to WhenStarted with their
 * own copies of the data. Two flags hold back repeats: one for the shop visit, reset at a session
 * start, and one for the startup time, which stays set.
 */
#include "client/services/analytics/analytics_manager.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/analytics/firebase_events.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/services/tracking/appsflyer_manager.h"
#include "client/session/server_connector.h"
#include "client/shop/in_app_purchase.h"
#include "core/time/game_time.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/services/attribution.h"
#include "engine/services/services.h"
#include "engine/services/social_network.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(AnalyticsManager) = {
    INJECT(_configurationManager),
    INJECT(_assetBundlesManager),
    INJECT_OPTIONAL(_gameProgressManager),
    INJECT_OPTIONAL(_serverConnector),
};

namespace {

// An event told before the network is initialized is lost, not queued. An amount of money or
// credits goes in `sum`, apart from the named values, and stays empty for events without one.
void TellSocialNetwork(std::string_view name, const engine::EventValues& values = {}, std::optional<double> sum = {}) {
    engine::SocialNetwork& network = *engine::Services::Current().Social;
    if (network.Initialized()) network.LogEvent(name, sum, values);
}

void LogDuration(std::string_view name, double seconds) {
    FirebaseEvents::LogEvent(name, {{"duration_seconds", seconds}});
}

// Pads to two places: 5 gives "05" and 12 stays "12".
std::string TwoDigits(int32_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

// The fixed format without a precision gives the shortest digits that read back as the same
// double, with no exponent and no regard to the locale: 4.99 gives "4.99" and 5.0 gives "5". The
// buffer has room for the longest double written this way. to_chars adds no terminating zero, so
// the string is built from the two ends.
std::string PriceText(double price) {
    char text[400];
    return {text, std::to_chars(text, std::end(text), price, std::chars_format::fixed).ptr};
}

// Shifts the clock's ticks to the Unix epoch and cuts them to whole seconds. The hour, 0 to 23, is
// in the device's own time zone.
int LocalHour() {
    const std::time_t now = (Clock::Current().WallTicks() - Clock::TicksAtEpoch) / Clock::TicksPerSecond;
    std::tm local{};
    localtime_r(&now, &local);
    return local.tm_hour;
}

void TrackLevelUp(int32_t level) {
    AnalyticsManager::TrackAppsflyerEvent("af_level_achieved", {{"af_level", std::to_string(level)}});
    // Levels such as 5 and 25 send a second event, "xp_level_05" and "xp_level_25"; 7 and 30 send
    // only the general one.
    if (level <= 25 && level % 5 == 0) AnalyticsManager::TrackAppsflyerEvent("xp_level_" + TwoDigits(level));
    TellSocialNetwork("fb_mobile_level_achieved", {{"fb_level", int64_t{level}}});
}

// Told by the player's own state: the rules also run for replays, and for all players of a server in this process.
void TrackGoldChange(int32_t delta) {
    // Earned and spent gold are separate events with positive amounts: a delta of -50 is told as
    // 50 spent, to Firebase and the social network. A delta of 0 sends nothing.
    if (delta > 0) FirebaseEvents::LogEarnGold(delta);
    if (delta >= 0) return;
    FirebaseEvents::LogSpendGold(-delta);
    TellSocialNetwork("fb_mobile_spent_credits", {}, -delta);
}

}  // namespace

// ---- what it hears by itself ----

void AnalyticsManager::Initialize() {
    // This must come before ListenToDownloads: it assigns the whole list of subscriptions, while
    // the other appends to it, so the reverse order would throw the download subscriptions away.
    ListenToTheGame();
    ListenToDownloads();
    ZorBehaviour::Initialize();
}

void AnalyticsManager::ListenToTheGame() {
    GameProgressManager& game = *_gameProgressManager;
    _subscriptions = {
        AppFlow::SessionStarted.Subscribe([this] { TrackSessionStart(); }),
        game.OnLevelUp.Subscribe([](const LevelUpEvent& event) { TrackLevelUp(event.XpLevel); }),
        game.OnGoldChanged.Subscribe([](const GoldChangedEvent& event) { TrackGoldChange(event.Delta); }),
        game.OnLevelCompleted.Subscribe(
            [this](const LevelCompletedEvent& event) { TrackLevelCompleted(event.LevelId); }),
        game.OnProgressSynced.Subscribe([](float seconds) { LogDuration("progress_sync", seconds); }),
        _serverConnector->OnLoginResponseReceived.Subscribe(
            [](float seconds) { LogDuration("login_request", seconds); }),
    };
}

void AnalyticsManager::ListenToDownloads() {
    _subscriptions.push_back(_assetBundlesManager->OnDownloadFinished.Subscribe([] {
        FirebaseEvents::LogEvent("asset_bundles_download_finished",
                                 {{"tutorial_step_index", int64_t{FeatureStatus::Tutorial().OnboardingStepIndex}}});
    }));
    _subscriptions.push_back(_assetBundlesManager->OnDownloadFailure.Subscribe([](const std::string& error) {
        // A step index of 0 or more gives "Background", a negative one "Download Activity". The
        // parameter carries this text, not a flag.
        const char* const place =
            FeatureStatus::Tutorial().OnboardingStepIndex >= 0 ? "Background" : "Download Activity";
        FirebaseEvents::LogEvent("download_error_occured", {{"onboarding_active", place}, {"error", error}});
    }));
    _subscriptions.push_back(AssetBundlesManager::DownloadOnDemandFailure.Subscribe(
        [this](int32_t count, bool forced) { TrackDownloadOnDemandFailure(count, forced); }));
}

void AnalyticsManager::TrackDownloadOnDemandFailure(int32_t count, bool forced) {
    FirebaseEvents::LogEvent("download_on_demand_error", {{"failure_count", int64_t{count}}});
    // The limit is part of the configuration, so that must be loaded before it is read. Comparing
    // for equality keeps the second event from repeating on further failures: with a limit of 3,
    // counts 1, 2, 3 and 4 send it at 3 only.
    if (_configurationManager->Loaded() &&
        count == _configurationManager->ClientConfiguration()->DownloadOnDemandFailureLimit) {
        FirebaseEvents::LogEvent("download_on_demand_failure_limit_reached", {{"forced", int64_t{forced}}});
    }
}

// Only the end of a province of the first campaign counts.
void AnalyticsManager::TrackLevelCompleted(const LevelId& level) {
    const auto configuration = _configurationManager->LogicConfiguration();
    const MapConfiguration& map = *configuration->Map;
    const auto& levels = map.Levels(MapSeasons::Season1, LevelDifficultyMode::Normal);
    const auto inProvince = [&](const auto& other) { return other->Id.ProvinceId == level.ProvinceId; };
    // Level indexes count from 0, so the last level of a province with 10 levels has index 9, and
    // 10 == 9 + 1 lets it pass; index 8 returns here. The test for a negative index is needed as
    // well: for a province not found in these levels the count is 0, which an index of -1 would
    // match.
    if (level.Index < 0 || std::count_if(levels.begin(), levels.end(), inProvince) != level.Index + 1) return;

    constexpr std::string_view Prefix = "province_";
    std::string name = level.ProvinceId;
    // The social network gets the id with its prefix swapped, so "province_x" becomes
    // "CompletedProvincex"; an id without the prefix is sent as it is. AppsFlyer gets the place on
    // the map instead, counted from 1: index 0 gives "completed_province_01".
    if (const size_t at = name.find(Prefix); at != name.npos) name.replace(at, Prefix.size(), "CompletedProvince");
    TellSocialNetwork(name);
    TrackAppsflyerEvent("completed_province_" + TwoDigits(map.GetProvinceIndex(level.ProvinceId) + 1));
}

// ---- the start and the session ----

void AnalyticsManager::TrackSceneLoadStarted(bool firstTime) {
    FirebaseEvents::LogEvent(firstTime ? "first_main_scene_load_started" : "main_scene_load_started");
}

void AnalyticsManager::TrackSceneLoadDone(double seconds, bool firstTime) {
    LogDuration(firstTime ? "first_main_scene_load_done" : "main_scene_load_done", seconds);
}

void AnalyticsManager::OnBaseShown() {
    // The exchange sets the flag and yields its old value, so only the first call gets through. A
    // pause before that call uses up the one chance, and no later session gives it back.
    if (!std::exchange(_sessionStartupAlreadyTracked, true)) {
        LogDuration("client_startup", Clock::Current().UnscaledTime());
    }
}

// A start that the background has interrupted says nothing about its speed.
void AnalyticsManager::OnAppPaused(bool paused) {
    if (paused) _sessionStartupAlreadyTracked = true;
}

// Besides telling of play at night, this opens a new session for TrackVisitShop. The flag is reset
// ahead of the early return so that it happens at any hour.
void AnalyticsManager::TrackSessionStart() {
    constexpr int64_t FirstWeek = 604800;
    _shopVisitAlreadyTracked = false;
    // Hours 0 to 4 pass, that is from midnight until 4:59 local time.
    if (LocalHour() > 4 || !_gameProgressManager) return;
    // A player without valid progress counts as new, and the order of the test keeps
    // CurrentProgress from being read in that case. The limit is seven days in seconds and
    // includes its last second: an age of 604800 still counts, 604801 does not.
    if (!_gameProgressManager->HasValidGameProgress() ||
        GameTime::ServerTimeSeconds() - _gameProgressManager->CurrentProgress().StartTime <= FirstWeek) {
        TellSocialNetwork("StartNightTimeSession");
    }
}

void AnalyticsManager::TrackDownloadActivityTime(int32_t seconds) {
    FirebaseEvents::LogEvent("download_activity_time", {{"duration_seconds", int64_t{seconds}}});
}

void AnalyticsManager::TrackDownloadContinuation(bool slow) {
    FirebaseEvents::LogEvent("download_activity_time", {{"slow", int64_t{slow}}});
}

// ---- who the player is ----

void AnalyticsManager::TrackAppsflyerEvent(std::string_view eventName, const Values& values) {
    // The callback may run after this call has returned, so it owns a copy of the name and the
    // values; a captured string_view could outlive its text.
    AppsflyerManager::WhenStarted([name = std::string(eventName), values](engine::AttributionService& service) {
        service.LogEvent(name, values);
    });
}

// An empty id is logged as an error and nothing is sent, not even the login. Otherwise a
// registration also counts as a login.
void AnalyticsManager::TrackRegistration(std::string_view playerId, std::string_view deviceId) {
    if (playerId.empty()) {
        return engine::EngineLog::Write(LogKind::Error, "Empty player id for device " + std::string(deviceId) + "!");
    }
    TrackAppsflyerEvent("af_complete_registration", {{"af_registration_method", "game"}});
    TrackLogin(playerId);
    const int32_t graphicsMemory = engine::Device::Current().GraphicsMemoryMegabytes;
    // Exactly 512 megabytes and 1024 or more each have an event; a size between them, such as 768,
    // sends neither.
    if (graphicsMemory == 512) TrackAppsflyerEvent("gpu_512");
    if (graphicsMemory >= 1024) TrackAppsflyerEvent("gpu_1024");
}

void AnalyticsManager::TrackLogin(std::string_view playerId) {
    // The customer id is handed over ahead of the login event. It is copied for the same reason as
    // in TrackAppsflyerEvent.
    AppsflyerManager::WhenStarted(
        [id = std::string(playerId)](engine::AttributionService& service) { service.SetCustomerId(id); });
    TrackAppsflyerEvent("af_login");
}

void AnalyticsManager::TrackRegistrationDuration(double seconds) { LogDuration("registration_done", seconds); }

void AnalyticsManager::SetFacebookConnected(bool isConnected) {
    // Only a connection is told; a call with false sends nothing.
    if (isConnected) TellSocialNetwork("fb_mobile_complete_registration", {{"fb_registration_method", "facebook"}});
}

void AnalyticsManager::TrackFacebookConnectReward() { TrackAppsflyerEvent("fb_connect"); }

// ---- the shop ----

void AnalyticsManager::TrackVisitShop() {
    // Sent once per session, since TrackSessionStart clears the flag.
    if (!std::exchange(_shopVisitAlreadyTracked, true)) TellSocialNetwork("VisitShop");
}

void AnalyticsManager::TrackShopEntered(const std::optional<std::string>& trackingContext) {
    const auto tell = [](std::string_view name) {
        FirebaseEvents::LogEvent(name);
        TellSocialNetwork(name);
    };
    tell("shop_entered");
    for (const char* context : {"LootTickets", "OutOfFood", "OutOfEnergyQuest", "OutOfGold"}) {
        // An empty optional equals none of these texts, so a visit without a context sends only
        // "shop_entered". With "OutOfGold" both names go to both services.
        if (trackingContext == context) tell("shop_entered_top");
    }
}

void AnalyticsManager::TrackPurchaseStart(const InAppPurchase* inAppPurchase) {
    if (!inAppPurchase) return;
    TellSocialNetwork("fb_mobile_initiated_checkout",
                      {{"fb_content_id", inAppPurchase->ProductId},
                       {"fb_currency", inAppPurchase->CurrencyCode},
                       {"fb_num_items", int64_t{1}}},
                      inAppPurchase->Price);
}

// Only completed purchases belong here, as Firebase is told of success each time; failures go to
// TrackPurchaseFailure under another event name.
void AnalyticsManager::TrackPurchase(const InAppPurchase& product) {
    FirebaseEvents::LogPurchase(product.Price, product.CurrencyCode, true, product.Title, product.ProductId);
    TrackAppsflyerEvent("af_purchase", {{"af_currency", product.CurrencyCode},
                                        {"af_revenue", PriceText(product.Price)},
                                        {"af_quantity", "1"},
                                        {"af_content_id", product.ProductId}});
    engine::SocialNetwork& network = *engine::Services::Current().Social;
    // The network has its own call for purchases, so this repeats the check that TellSocialNetwork
    // makes. The return skips only what follows, so reports to other services must stay above it.
    if (!network.Initialized()) return;
    network.LogPurchase(product.Price, product.CurrencyCode,
                        {{"fb_content_id", product.ProductId}, {"fb_num_items", int64_t{1}}});
}

void AnalyticsManager::TrackPurchaseFailure(const std::string& productId, const std::string& errorId,
                                            const std::string& errorDetails) {
    FirebaseEvents::LogPurchaseFailure(productId, errorId, errorDetails);
}

void AnalyticsManager::TrackVideoAdView() {
    FirebaseEvents::LogEvent("video_ad_view");
    TrackAppsflyerEvent("video_ad_view");
}

// ---- milestones ----

void AnalyticsManager::TrackStartOnboarding() { TrackAppsflyerEvent("onboarding"); }

void AnalyticsManager::TrackCompleteOnboarding() {
    TrackAppsflyerEvent("af_tutorial_completion", {{"af_success", "true"}, {"af_tutorial_id", "onboarding"}});
    TellSocialNetwork("fb_mobile_tutorial_completion");
}

void AnalyticsManager::TrackStartEventQuestLine(QuestLineDifficulty difficulty) {
    const std::string name = NameOf(difficulty);
    // Quest lines whose name does not begin with "Event" are not told. The name itself becomes
    // part of the event: "EventX" would be sent as "StartEventX".
    if (name.starts_with("Event")) TellSocialNetwork("Start" + name);
}

void AnalyticsManager::TrackJoinAlliance() {
    TrackAppsflyerEvent("join_alliance");
    TellSocialNetwork("JoinAlliance");
}

}  // namespace morvik
