#pragma once

#include <cstdint>

namespace morvik {

// What count-down widgets read: a queue of equal work units, of which the first is running. Times are game time in
// seconds, prices are gems.
class IGameTimer {
public:
    virtual ~IGameTimer() = default;

    virtual int64_t StartTime() const = 0;  // of the first unit that is still in the queue; 0 when nothing runs
    virtual int64_t UnitDuration() const = 0;
    virtual int32_t TotalAmount() const = 0;  // units in the queue
    virtual int64_t EndTime() const = 0;
    virtual int64_t FullDuration() const = 0;
    virtual int32_t FullSkipCost() const = 0;
    virtual int64_t SecondsLeft() const = 0;
    virtual int32_t CurrentSkipCost() const = 0;
    virtual bool CanSkip() const = 0;
    virtual bool CanDecrementTotalAmount() const = 0;
    virtual bool CanCollect() const = 0;
    virtual bool Active() const = 0;
    virtual int32_t CompletedAmount() const = 0;
    virtual bool Finished() const = 0;
    virtual bool Ticking() const = 0;
};

}  // namespace morvik
