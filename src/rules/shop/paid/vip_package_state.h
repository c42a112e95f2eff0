#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/state/game_timer.h"

namespace morvik {

class CollectVipPackageRewardsOperation;
class GameProgress;
class ShopConfiguration;
class VipBoostOfferEntry;
class VipPackageOfferProductDefinition;
enum class VipDroneColor : int32_t;

// For refunds: which purchase pays for the time up to when.
class VipPackageHistoryEntry {
public:
    int64_t EndDate = 0;
    std::optional<std::string> TransactionId;
    bool IsVipBoostPackage = false;

    MODEL(VipPackageHistoryEntry)
};

// The VIP pass, which stacks and has a reward for each of its periods, and the boost that is offered from time to time
// on top of it, with a reward of its own for each day. A period that is not collected is lost.
class VipPackageState {
public:
    using TransactionId = std::optional<std::string>;

    void Init(GameProgress& progress);
    void CatchUp();

    const IGameTimer& Timer() const { return _timer; }
    const IGameTimer& RecurringRewardsTimer() const { return _recurringRewardsTimer; }
    bool IsActive() const { return _timer.Ticking(); }
    bool CanCollectRecurringRewards() const { return _recurringRewardsTimer.Finished(); }  // the last after the end too
    bool CanSeeVipAdvert() const;
    const VipPackageOfferProductDefinition& Product() const;  // the pass bought last; fails before the first
    std::vector<VipDroneColor> AllowedDroneColors() const;

    const IGameTimer& BoostTimer() const { return _boostTimer; }
    const IGameTimer& BoostOfferTimer() const { return _boostOfferTimer; }
    const IGameTimer& BoostRecurringRewardsTimer() const {
        return _boostRecurringRewardsTimer;
    }  // ended as the day began
    bool IsBoostActive() const;
    bool CanSeeVipBoostAdvert() const { return VipBoostOfferEnabled() && _boostOfferTimer.Ticking(); }
    bool CanCollectBoostRecurringRewards() const { return IsBoostActive() && !BoostRewardsClaimed(CurrentBoostDay()); }
    bool BoostRewardsClaimed(int32_t day) const { return _claimedBoostRewardDays.Contains(day); }
    int32_t CurrentBoostDay() const { return _boostDailyRotationIndex; }
    const VipBoostOfferEntry& CurrentBoostOfferEntry() const;
    const VipPackageOfferProductDefinition& BoostProduct() const;
    const std::vector<EntityIdWithAmount>& CurrentBoostRecurringRewards() const;

    // The purchase that is in force, else the last one, else none.
    const VipPackageHistoryEntry* CurrentVipHistoryEntry(bool isVipBoostEntry) const;

    void Start(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product,
               bool isViralityReward);
    void CollectRecurringRewards(const CollectVipPackageRewardsOperation& operation);
    void ReduceDuration(int32_t seconds, const TransactionId& transactionId);
    void ReduceBoostDuration(int32_t seconds, const TransactionId& transactionId);

private:
    using History = std::optional<std::vector<VipPackageHistoryEntry>>;

    const ShopConfiguration& Config() const;
    bool VipBoostOfferEnabled() const;
    void StartPass(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product,
                   bool isViralityReward);
    void StartBoost(const TransactionId& transactionId, const VipPackageOfferProductDefinition& product);
    void OpenBoostOfferIfDue();
    void OpenBoostOffersUntilNow();
    void OpenBoostOffer(int64_t startTime, int64_t steps);
    void LeaveBoostDays();
    void AdvanceBoostDay();
    void CollectBoostRewards();
    void CollectPassRewards();
    void RestartRecurringTimer();

    bool HasPackageExpired(const VipPackageHistoryEntry& entry) const;
    void RemoveExpiredPackageHistoryEntries(History& history) const;
    void ShortenHistory(History& history, int32_t seconds, const TransactionId& transactionId) const;

    GameProgress* _gameProgress = nullptr;
    GameTimer _timer;
    GameTimer _recurringRewardsTimer;
    std::string _productId;
    GameTimer _boostTimer;
    GameTimer _boostRecurringRewardsTimer;
    GameTimer _boostOfferTimer;
    OrderedSet<int32_t> _claimedBoostRewardDays;
    int32_t _boostDailyRotationIndex = 0;
    int32_t _boostOfferRotationIndex = 0;
    int64_t _lastBoostOfferEndTime = 0;
    int32_t _nextHeroEmblemIndex = 0;
    History _packageHistory;  // both are there from Init() on
    History _boostPackageHistory;

    MODEL(VipPackageState)
};

}  // namespace morvik
