#pragma once

#include <functional>
#include <optional>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class GameProgressManager;

// Holds the one decision whether the player may be tracked, and switches every tracker to it. Nobody is tracked before
// the start-up sequence has passed the legal prompts and has read the player's choice from his state.
class TrackingManager : public ZorBehaviour {
public:
    static constexpr const char* CaliforniaLimitedTrackingKey = "ccpa_tracking_limited";

    bool CanBeTracked() const;
    bool CanAppsflyerBeStarted() const;
    bool IsTrackingStatusKnown() const { return _authorizationRequested && DebugIsTrackingStatusKnown; }

    // The step of the start-up sequence. This platform shows no prompt: it completes before it returns.
    void RequestTrackingAuthorization(bool ccpaEnforced, const std::function<void()>& onComplete);
    void UpdateCaliforniaDataUsageLimits(bool ccpaEnforced);
    // Also for a tracker that has just started: one that was not ready is switched now.
    void UpdateTrackingLimits();

    bool DebugCanBeTracked = true;
    bool DebugIsTrackingStatusKnown = true;
    bool DebugCanAppsflyerBeStarted = true;

protected:
    void PostAwake() override;

private:
    void SwitchEngineAnalytics(bool allowed);
    void SwitchSocialNetwork(bool allowed);
    void SwitchGamingServices(bool allowed);
    void TrackingLimitCcpa(bool limited);
    void FacebookLimitCcpa(bool limited);

    engine::Handle<GameProgressManager> _gameProgressManager;
    Subscription _dataSharingChanged;
    bool _authorizationRequested = false;
    std::optional<bool> _previousCanBeTracked, _previousFbCanBeTracked, _previousVendorBeTracked;
    std::optional<bool> _previousCcpaEnforced, _previousFbCcpaEnforced;

    COMPONENT(TrackingManager, ZorBehaviour)
};

}  // namespace morvik
