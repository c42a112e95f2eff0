#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/stack/activity.h"

namespace morvik {

class ChallengeSeasonMilestoneConfiguration;
class ChallengeSeasonMissionManager;
class ChallengeSeasonState;
class GameProgress;
class GameProgressManager;
class InAppPurchasesManager;
class PathOfValorViewController;
enum class ChallengeSeasonMissionType : int32_t;

// The running season: its missions on one tab, the path with its rewards on the other. Between two seasons the path is
// closed, and what was earned can still be claimed. Claims do nothing while a chest waits for the server.
class PathOfValorActivity : public Activity {
public:
    using Milestone = ChallengeSeasonMilestoneConfiguration;

    std::string Name() const override { return "PathOfValor"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }

    void Prepare();
    void Enter() override;
    void Leave() override;

    const GameProgress& Progress() const;
    const ChallengeSeasonState& Season() const;
    std::vector<Milestone> Milestones() const;  // none without a season
    int32_t PointsEarned() const;               // of which the player has been told
    int32_t ReachedMilestones() const;          // with those
    bool CanMakePurchases() const;

    bool ClaimChallengeMissionPoints(ChallengeSeasonMissionType type, const std::string& trackId);  // whether it did
    void ClaimMilestone(const Milestone& milestone, std::function<void()> onClaimed = {});
    void ClaimAllMilestoneRewards(size_t from = 0);
    void OnValorChestButtonClick(engine::Transform& rect);
    void ShowValorChestInformationBox(engine::Transform& rect);
    void ShowSeasonPassPurchaseDialogInShop();
    void EmptyPointsReserve();
    void UpdateRewards();

private:
    void Subscribe();
    void OnTick();
    void OnPendingPointsClaimed(int32_t points);
    void ClaimPendingPointsIfNeeded();
    bool ClaimAdditionalChestsIfNeeded();
    void ClaimPreviousSeasonIfNeeded();

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<InAppPurchasesManager> _inAppPurchasesManager;
    engine::Handle<ChallengeSeasonMissionManager> _missionManager;
    engine::Handle<PathOfValorViewController> _view;
    std::vector<Subscription> _subscriptions;
    bool _challengeSeasonActive = false;  // as the view shows it

    COMPONENT(PathOfValorActivity, Activity)
};

}  // namespace morvik
