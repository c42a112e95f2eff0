#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/support/routine.h"
#include "rules/shop/rewards/video_ad_operation.h"

namespace morvik {

class AdvertConsent;
class ConfigurationManager;
class GameProgressManager;
class ServerConnector;
class TrackingManager;

// Keeps one rewarded video advert loaded and shows it, with the game's sound off meanwhile. Ask HasAdsToShow() first.
class VideoAdsManager : public ZorBehaviour {
public:
    using SuccessDelegate = std::function<void(AdNetworkId)>;

    static constexpr int64_t AdLoadDelayMs = 30000;    // after each of the first three failures in a row
    static constexpr int64_t LongAdDelayMs = 3600000;  // after all further ones

    VideoAdsManager();
    ~VideoAdsManager() override;

    bool AdsEnabled() const;
    bool HasAdsToShow() const;
    bool WatchingAd() const { return _watchingAd; }
    bool ConsentServiceStarted() const;
    bool ShouldCollectConsent() const;

    // `onSuccess` is called once when the advert was watched to its end, else never. It may come many seconds later.
    void Show(SuccessDelegate onSuccess);

    void ShowConsentModifyPopup();
    static void SetUserHasGivenConsent(bool hasGivenConsent);

    // For whoever owns the game's sound: true as an advert begins, false after it; always in turns.
    static inline Event<bool> OnMuteChanged;

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    Routine LazyInit();
    void StartMediation();
    void ListenToMediation();
    void OnMediationStarted(const std::string& error);
    void TellLegalStatus();
    void TryLoadAd(bool firstLoadAfterSdkInit);
    void OnLoaded(const std::string& placement, const std::string& partnerId, const std::string& error);
    void OnRewardReceived(const std::string& placement, const std::string& error);
    void OnClosed(const std::string& placement, const std::string& error);
    void FinishWithoutReward();
    void GrantReward();
    void DoneWatching();
    void SetMuted(bool muted);

    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<TrackingManager> _trackingManager;
    std::shared_ptr<AdvertConsent> _consent;
    std::vector<Subscription> _subscriptions;

    std::optional<std::string> _placement;  // none: the service has no advert for this device
    bool _heliumInitialized = false;
    bool _heliumLoadingAd = false;
    int32_t _heliumLoadAttempts = 0;
    int64_t _heliumRetryLoadAfterMs = 0;

    SuccessDelegate _onSuccess;
    int32_t _currentAdViewId = -1;
    int32_t _adViews = 0;
    bool _watchingAd = false;
    bool _rewardReceived = false;
    bool _adClosed = false;
    bool _audioMuted = false;

    COMPONENT(VideoAdsManager, ZorBehaviour)
};

}  // namespace morvik
