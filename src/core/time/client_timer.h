/*
 * Counts down from the moment of construction by comparing a fixed end with GameTime whenever it
 * is asked, so nothing has to advance it from frame to frame. The methods about units, prices and
 * collecting answer 0 or false, which lets widgets that read IGameTimer show it unchanged.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "core/time/game_time.h"
#include "core/time/game_timer_interface.h"

namespace morvik {

// A plain count-down on the server's time, for screens: no units, no price.
class ClientTimer : public IGameTimer {
public:
    explicit ClientTimer(int64_t fullDuration)
        : _startTime(GameTime::ServerTimeSeconds()), _fullDuration(fullDuration) {}

    int64_t StartTime() const override { return _startTime; }
    int64_t FullDuration() const override { return _fullDuration; }
    int64_t EndTime() const override { return _startTime + _fullDuration; }
    // Held at 0 once the end has passed. Started at 100 with a duration of 30, it tells 5 at 125
    // and 0 at 140.
    int64_t SecondsLeft() const override { return std::max<int64_t>(EndTime() - GameTime::ServerTimeSeconds(), 0); }
    bool Finished() const override { return !Ticking(); }
    // The end itself no longer ticks: at 130 in that example Finished() is already true.
    bool Ticking() const override { return GameTime::ServerTimeSeconds() < EndTime(); }

    int64_t UnitDuration() const override { return 0; }
    int32_t TotalAmount() const override { return 0; }
    int32_t FullSkipCost() const override { return 0; }
    int32_t CurrentSkipCost() const override { return 0; }
    bool CanSkip() const override { return false; }
    bool CanDecrementTotalAmount() const override { return false; }
    bool CanCollect() const override { return false; }
    bool Active() const override { return false; }
    int32_t CompletedAmount() const override { return 0; }

private:
    int64_t _startTime;
    int64_t _fullDuration;
};

}  // namespace morvik
