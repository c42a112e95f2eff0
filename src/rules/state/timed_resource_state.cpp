/*
 * Keeps a counter that grows with game time without any ticking: it stores an amount and the time
 * that amount belongs to, and works out the rest from the clock of the progress when asked.
 * AddAmount and CatchUp fold the steps that have passed into this pair and record an event. Init
 * must run before anything that needs the capacity or the clock, since it sets the progress and
 * the type.
 */
#include "rules/state/timed_resource_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(TimedResourceConfiguration) = {
    MEMBER(ProductionIntervalSeconds),
    MEMBER(ProductionIntervalAmount, Optional),
};
// Only this pair is saved. Type, interval and rhythm come from Init, so changed tables also hold
// for old saves.
MODEL_MEMBERS(TimedResourceState) = {MEMBER(_lastUpdateAmount), MEMBER(_lastUpdateTime)};

void TimedResourceState::Init(TimedResourceType type, GameProgress& progress,
                              const TimedResourceConfiguration& configuration, bool firstTime, bool fixedRefillTimes) {
    _timedResourceType = type;
    _progress = &progress;
    _productionIntervalSeconds = configuration.ProductionIntervalSeconds;
    // At least 1, because the amount is a divisor in GetSecondsUntilFull and CatchUp.
    _productionIntervalAmount = std::max(1, configuration.ProductionIntervalAmount);
    _fixedRefillTimes = fixedRefillTimes;
    if (firstTime) {
        // The time is set first, so that AddAmount finds no intervals gone by and fills the
        // counter from its stored amount.
        _lastUpdateTime = progress.Time;
        AddAmount(MaxCapacity());
    }
}

int32_t TimedResourceState::GetCurrentAmount() const {
    return std::min(_lastUpdateAmount + _productionIntervalAmount * ElapsedIntervalsSinceLastUpdate(), MaxCapacity());
}

// Read anew at each call: a new level moves the limit of PveEnergy at once. A type without a case
// has a capacity of 0.
int32_t TimedResourceState::MaxCapacity() const {
    const GameProgress& progress = Present(_progress);
    switch (_timedResourceType) {
        case TimedResourceType::PveEnergy: return progress.Progression->CurrentXpLevelConfiguration().MaximumPveEnergy;
        case TimedResourceType::PvpEnergy: return progress.Config->Base->MaxPvpEnergy;
        case TimedResourceType::AllianceEnergy: return progress.Config->Alliance->MaxTitanEnergy;
        case TimedResourceType::HexMapEnergy: return progress.Config->Events->HexMap->MaxEnergy;
        case TimedResourceType::VideoAds: return 1;
        case TimedResourceType::WantedMissionsSkips: return progress.Config->Missions->MaxSkips;
        default: return 0;
    }
}

int32_t TimedResourceState::ElapsedIntervalsSinceLastUpdate() const {
    // Only whole intervals count: 650 seconds at 300 each give 2.
    return static_cast<int32_t>(DivOrZero(Present(_progress).Time - _lastUpdateTime, _productionIntervalSeconds));
}

int64_t TimedResourceState::GetSecondsToNextUpdate() const {
    if (IsFull() && !_fixedRefillTimes) return 0;
    // Updated at 1000 with an interval of 300, at 1650 two steps are over, the next is due at
    // 1900, and 250 seconds remain.
    const int64_t next = _lastUpdateTime + SecondsOf(ElapsedIntervalsSinceLastUpdate() + 1);
    return std::max<int64_t>(0, next - _progress->Time);
}

// One interval is the running one; a full counter answers minus one.
int64_t TimedResourceState::GetSecondsUntilFull() const {
    return GetSecondsToNextUpdate() + SecondsOf((MaxCapacity() - GetCurrentAmount()) / _productionIntervalAmount - 1);
}

// Spending and refilling keep the rhythm: the next step comes when it would have come. Only a full counter has none,
// and begins anew.
void TimedResourceState::AddAmount(int32_t amount) {
    const int32_t capacity = MaxCapacity();
    // Must be read before the time moves below, as it depends on it.
    const int32_t before = GetCurrentAmount();
    const int32_t after = std::min(before + amount, capacity);
    if (_fixedRefillTimes || (_lastUpdateAmount != capacity && after != capacity)) {
        // Moves by whole intervals only. With 3 stored at 1000, one per 300 seconds and a capacity
        // of 10, spending 1 at 1650 goes from 5 to 4 and sets the time to 1600, so the next step
        // stays at 1900.
        _lastUpdateTime += SecondsOf(ElapsedIntervalsSinceLastUpdate());
    } else {
        _lastUpdateTime = _progress->Time;
    }
    _lastUpdateAmount = after;
    // Fails when more is spent than was there, before any event is recorded.
    GLH::AssertWithContext(after >= 0, _timedResourceType);
    // The change leaves out what time has refilled and what the capacity cut off: adding 5 to 9 of
    // 10 reports 1.
    RecordChange(after - before, after);
}

// Takes both values as they are, without a look at the capacity and without an event.
void TimedResourceState::Reset(int32_t lastUpdateAmount, int64_t lastUpdateTime) {
    _lastUpdateAmount = lastUpdateAmount;
    _lastUpdateTime = lastUpdateTime;
}

void TimedResourceState::CatchUp() {
    const int32_t current = GetCurrentAmount();
    if (current == _lastUpdateAmount) return;
    // Counts the steps that added something, not all that passed: from 8 at 1000 with one per 300
    // seconds and a capacity of 10, the time stops at 1600, however late it is.
    _lastUpdateTime += SecondsOf((current - _lastUpdateAmount) / _productionIntervalAmount);
    _lastUpdateAmount = current;
    // A change of 0 marks a refill, as nobody added or spent anything.
    RecordChange(0, current);
}

// HexMapEnergy shares the event of AllianceEnergy, so the event does not tell which of them
// changed. WantedMissionsSkips changes without one.
void TimedResourceState::RecordChange(int32_t delta, int32_t amount) {
    switch (_timedResourceType) {
        case TimedResourceType::PveEnergy: return _progress->RecordChange(PveEnergyChangedEvent(delta, amount));
        case TimedResourceType::PvpEnergy: return _progress->RecordChange(PvpEnergyChangedEvent(delta, amount));
        case TimedResourceType::AllianceEnergy:
        case TimedResourceType::HexMapEnergy: return _progress->RecordChange(AllianceEnergyChangedEvent(delta, amount));
        case TimedResourceType::VideoAds: return _progress->RecordChange(VideoAdsChangedEvent(amount > 0));
        default: return;
    }
}

int64_t TimedResourceState::SecondsOf(int32_t intervals) const {
    // Widened before the multiplication: 30000 intervals of a day are more seconds than 32 bits
    // hold.
    return static_cast<int64_t>(_productionIntervalSeconds) * intervals;
}

}  // namespace morvik
