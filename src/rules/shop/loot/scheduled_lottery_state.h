#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"

namespace morvik {

class GameProgress;
class LotteryProductDefinition;
class ProductDefinition;
class ScheduledLotteryEntry;

// The period of one schedule that the player has started last, and his way to its bonus chests. It keeps both after the
// period's end, until the next one is started.
class ScheduledLotteryState {
public:
    virtual ~ScheduledLotteryState() = default;

    void Init(GameProgress& gameProgress) { _gameProgress = &gameProgress; }
    void CatchUp();

    // None before the first start, and when the configuration no longer has the period.
    virtual const ScheduledLotteryEntry* Schedule() const;
    const ScheduledLotteryEntry* ActiveSchedule() const;
    const LotteryProductDefinition* ProductDefinition() const;

    bool IsActive() const { return ActiveSchedule() != nullptr; }
    bool IsScheduleOfProduct(const morvik::ProductDefinition& product) const;  // active or not
    const std::string& CurrentScheduleId() const { return _currentScheduleId; }
    int32_t SummonCount() const { return _summonCount; }  // that no chest was paid for yet
    int32_t CollectedChestsCount() const { return _collectedChestsCount; }
    int32_t UnclaimedChestsCount() const;
    bool HasUnclaimedChests() const { return UnclaimedChestsCount() > 0; }
    bool IsBonusChestUnlocked() const;
    bool IsBonusChestSoldOut() const;

    void StartScheduledLottery(const std::string& scheduleId);
    void UpdateSummonCount(int32_t amount);
    void DeductChestCost();

protected:
    GameProgress* _gameProgress = nullptr;

private:
    std::string _currentScheduleId;
    int32_t _summonCount = 0;
    int32_t _collectedChestsCount = 0;

    POLYMORPHIC_MODEL(ScheduledLotteryState)
};

class LegendsLotteryState : public ScheduledLotteryState {
public:
    const ScheduledLotteryEntry* Schedule() const override;

    POLYMORPHIC_MODEL(LegendsLotteryState, ScheduledLotteryState)
};

}  // namespace morvik
