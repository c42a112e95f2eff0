/*
 * Times a row of equal units that run one after another. Nothing counts down: progress, price and
 * end are worked out from the start, the length of a unit and the number of units, against the
 * Time of the player's state. Collecting and skipping therefore just move the start. _progress
 * must be set before the clock is asked.
 */
#include "rules/state/game_timer.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// _progress is not stored and has to be set again after reading.
MODEL_MEMBERS(GameTimer) = {
    MEMBER(_startTime),   MEMBER(_unitDuration),          MEMBER(_unitSkipCost),
    MEMBER(_totalAmount), MEMBER(_unskippable, Optional),
};

// Begins with one unit and overwrites a running timer. At 1000, a duration of 100 with an
// adjustment of -30 ends at 1070.
void GameTimer::Start(int64_t fullDuration, int32_t fullSkipCost, int64_t timeAdjustment, bool unskippable) {
    _totalAmount = 1;
    _unitDuration = fullDuration;
    _unitSkipCost = fullSkipCost;
    _unskippable = unskippable;
    _startTime = Now() + timeAdjustment;
}

void GameTimer::IncrementTotalAmount() { _totalAmount++; }

// Spares the unit in progress: with 1 of 3 done, one can go, but then no more.
void GameTimer::DecrementTotalAmount() {
    GLH::Assert(CanDecrementTotalAmount());
    _totalAmount--;
}

// May drop the unit in progress, but no completed one. False means that no unit is left.
bool GameTimer::ForceDecrementTotalAmount() {
    if (CompletedAmount() < _totalAmount) _totalAmount--;
    return _totalAmount > 0;
}

// Applies to units already passed too: after 250 seconds, going from 100 to 150 turns 2 completed
// units into 1.
void GameTimer::AdjustUnitDuration(int32_t delta) { _unitDuration += delta; }

void GameTimer::Collect(int32_t amount) {
    GLH::Assert(CompletedAmount() >= amount);
    _totalAmount -= amount;
    // Keeps the progress of the current unit. Started at 1000 with 3 units of 100, at 1250
    // collecting 2 moves the start to 1200, and the end stays 1300.
    _startTime += _unitDuration * amount;
}

bool GameTimer::SkipsAreFree() const {
    return Present(_progress).Tutorials->IsModifierEnabled(GameLogicModifier::FreeSkipTimers);
}

void GameTimer::Skip() {
    GLH::AssertWithContext(!_unskippable, "Timer is unskippable");
    // Must be paid before the start moves, since the price depends on the time left.
    if (!SkipsAreFree()) Present(_progress).AddGold(-CurrentSkipCost());
    _startTime = Now() - FullDuration();
}

// A start of 0 marks the timer as inactive.
void GameTimer::Stop() { _startTime = 0; }

int64_t GameTimer::Now() const { return Present(_progress).Time; }

int64_t GameTimer::EndTime() const { return _startTime + FullDuration(); }
int64_t GameTimer::FullDuration() const { return _unitDuration * _totalAmount; }
int32_t GameTimer::FullSkipCost() const { return _unitSkipCost * _totalAmount; }
int64_t GameTimer::SecondsLeft() const { return std::max<int64_t>(EndTime() - Now(), 0); }
int64_t GameTimer::SecondsPassed() const { return Now() - _startTime; }

// The price of all units times the share of the time that is left, rounded.
int32_t GameTimer::CurrentSkipCost() const {
    if (FullSkipCost() < 1) return 0;
    // Half the duration is added for rounding: 50 of 200 seconds left at a full cost of 20 gives
    // 1100 / 200, so 5.
    const int64_t price = DivOrZero(SecondsLeft() * FullSkipCost() + FullDuration() / 2, FullDuration());
    return std::max(1, static_cast<int32_t>(price));
}

// By the common rules a player must have the price also where it is not taken.
bool GameTimer::CanSkip() const {
    const GameProgress& progress = Present(_progress);
    const bool needsNoGold = SkipsAreFree() && progress.Config->HouseRules;
    return Now() < EndTime() && (needsNoGold || progress.Gold >= CurrentSkipCost());
}
bool GameTimer::CanDecrementTotalAmount() const { return CompletedAmount() + 1 < _totalAmount; }
bool GameTimer::CanCollect() const { return CompletedAmount() > 0; }
bool GameTimer::Active() const { return _startTime > 0; }

int32_t GameTimer::CompletedAmount() const {
    const int64_t completed = DivOrZero(SecondsPassed(), _unitDuration);
    // Held between 0 and the number of units, as the start may lie ahead and time runs on after
    // the end.
    return static_cast<int32_t>(std::max<int64_t>(0, std::min<int64_t>(completed, _totalAmount)));
}

// Without Active() a stopped timer would look long finished. At exactly EndTime() it is finished,
// no longer ticking.
bool GameTimer::Finished() const { return Active() && Now() >= EndTime(); }
bool GameTimer::Ticking() const { return Active() && Now() < EndTime(); }

}  // namespace morvik
