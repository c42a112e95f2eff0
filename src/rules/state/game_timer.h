#pragma once

#include <cstdint>

#include "core/json/model.h"
#include "core/time/game_timer_interface.h"

namespace morvik {

class GameProgress;

// Equal units of work that complete one after another in game time: an upgrade, a batch that is trained, a cooldown.
// Part of the state; Init binds it after every load.
class GameTimer final : public IGameTimer {
public:
    void Init(GameProgress& progress) { _progress = &progress; }

    // One unit, which began `timeAdjustment` seconds from now.
    void Start(int64_t fullDuration, int32_t fullSkipCost, int64_t timeAdjustment, bool unskippable);
    void IncrementTotalAmount();
    void DecrementTotalAmount();       // of the units that have not begun
    bool ForceDecrementTotalAmount();  // also the running one; answers whether any is left
    void AdjustUnitDuration(int32_t delta);
    void Collect(int32_t amount);  // the next unit keeps the time that it has run
    void Skip();                   // pays CurrentSkipCost and completes all units
    void Stop();

    int64_t StartTime() const override { return _startTime; }
    int64_t UnitDuration() const override { return _unitDuration; }
    int32_t TotalAmount() const override { return _totalAmount; }

    int64_t EndTime() const override;
    int64_t FullDuration() const override;
    int32_t FullSkipCost() const override;
    int64_t SecondsLeft() const override;
    int64_t SecondsPassed() const;
    int32_t CurrentSkipCost() const override;  // falls with the time left, never below 1 gem while there is a price
    bool CanSkip() const override;
    bool CanDecrementTotalAmount() const override;
    bool CanCollect() const override;
    bool Active() const override;
    int32_t CompletedAmount() const override;
    bool Finished() const override;
    bool Ticking() const override;

private:
    bool SkipsAreFree() const;
    int64_t Now() const;

    GameProgress* _progress = nullptr;
    int64_t _startTime = 0;
    int64_t _unitDuration = 0;
    int32_t _unitSkipCost = 0;
    int32_t _totalAmount = 0;
    bool _unskippable = false;

    POLYMORPHIC_MODEL(GameTimer)
};

}  // namespace morvik
