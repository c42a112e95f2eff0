#pragma once

#include <cstdint>

#include "core/json/model.h"

namespace morvik {

class GameProgress;

MORVIK_ENUM(TimedResourceType, PveEnergy, PvpEnergy, AllianceEnergy, HexMapEnergy, VideoAds, WantedMissionsSkips)

class TimedResourceConfiguration {
public:
    int32_t ProductionIntervalSeconds = 0;
    int32_t ProductionIntervalAmount = 0;  // below 2 counts as 1

    MODEL(TimedResourceConfiguration)
};

// A counter that refills by itself in game time up to a capacity: the energies, the rewarded videos. It is never above
// its capacity. Part of the state; Init binds it after every load.
class TimedResourceState {
public:
    // A new player's counter starts full. With fixed refill times it keeps its rhythm also while it is full.
    void Init(TimedResourceType type, GameProgress& progress, const TimedResourceConfiguration& configuration,
              bool firstTime, bool fixedRefillTimes = false);

    int32_t GetCurrentAmount() const;
    int32_t MaxCapacity() const;
    bool IsFull() const { return GetCurrentAmount() >= MaxCapacity(); }
    int32_t ElapsedIntervalsSinceLastUpdate() const;
    int64_t GetSecondsToNextUpdate() const;
    int64_t GetSecondsUntilFull() const;

    void AddAmount(int32_t amount);  // a negative amount is spent
    void Reset(int32_t lastUpdateAmount, int64_t lastUpdateTime);
    void CatchUp();

private:
    void RecordChange(int32_t delta, int32_t amount);
    int64_t SecondsOf(int32_t intervals) const;

    TimedResourceType _timedResourceType = TimedResourceType::PveEnergy;
    GameProgress* _progress = nullptr;
    int32_t _productionIntervalSeconds = 0;
    int32_t _productionIntervalAmount = 1;
    bool _fixedRefillTimes = false;
    int32_t _lastUpdateAmount = 0;
    int64_t _lastUpdateTime = 0;  // of the last refill step that counted

    MODEL(TimedResourceState)
};

}  // namespace morvik
