#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/map/quests/quest_line_difficulty.h"

namespace morvik {

class AssetBundlesManager;
class ConfigurationManager;
class GameProgressManager;
class LevelId;
class ServerConnector;
struct InAppPurchase;

// Turns what happens in the game into events for analytics, attribution and the social network. Nothing waits for them
// and no answer changes the game. What is static needs no injection: AnalyticsManager::TrackVideoAdView().
class AnalyticsManager : public ZorBehaviour {
public:
    using Values = std::vector<std::pair<std::string, std::string>>;

    static void TrackAppsflyerEvent(std::string_view eventName, const Values& values = {});
    static void TrackRegistration(std::string_view playerId, std::string_view deviceId);
    static void TrackLogin(std::string_view playerId);
    static void TrackRegistrationDuration(double seconds);
    static void TrackSceneLoadStarted(bool firstTime);
    static void TrackSceneLoadDone(double seconds, bool firstTime);

    static void TrackPurchaseStart(const InAppPurchase* inAppPurchase);  // none: an unknown product, which is not told
    static void TrackPurchase(const InAppPurchase& inAppPurchase);
    static void TrackPurchaseFailure(const std::string& productId, const std::string& errorId,
                                     const std::string& errorDetails);
    static void TrackVideoAdView();
    static void TrackStartOnboarding();
    static void TrackCompleteOnboarding();
    static void TrackStartEventQuestLine(QuestLineDifficulty difficulty);
    static void TrackJoinAlliance();
    static void TrackDownloadActivityTime(int32_t seconds);
    static void TrackDownloadContinuation(bool slow);
    static void SetFacebookConnected(bool isConnected);
    static void TrackFacebookConnectReward();

    // These are told by the app's flow and the stack of screens.
    void TrackSessionStart();
    void TrackVisitShop();
    static void TrackShopEntered(const std::optional<std::string>& trackingContext);
    void OnBaseShown();

    void OnAppPaused(bool paused) override;

protected:
    void Initialize() override;

private:
    void ListenToTheGame();
    void ListenToDownloads();
    void TrackLevelCompleted(const LevelId& level);
    void TrackDownloadOnDemandFailure(int32_t count, bool forced);

    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    std::vector<Subscription> _subscriptions;
    bool _shopVisitAlreadyTracked = false;
    bool _sessionStartupAlreadyTracked = false;

    COMPONENT(AnalyticsManager, ZorBehaviour)
};

}  // namespace morvik
