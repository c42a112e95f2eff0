/*
 * Lists the fields by which a timer is stored; its methods, both those that change it and those
 * that question it, throw an Exception.
 */
#include "state/rules/game_timer.h"

#include "core/support/errors.h"
#include "state/rules/game_progress.h"

namespace morvik {

// The duration and the skip cost are kept for one unit, beside the number of units; no end time or
// total is stored. Only _unskippable may be absent, so data without it can still be read.
MODEL_MEMBERS(GameTimer) = {
    MEMBER(_startTime),   MEMBER(_unitDuration),          MEMBER(_unitSkipCost),
    MEMBER(_totalAmount), MEMBER(_unskippable, Optional),
};

// The methods that change the timer throw before they touch a field, so a failed call leaves it as
// it was.
void GameTimer::Start(int64_t, int32_t, int64_t, bool) { throw Exception("not built yet"); }
void GameTimer::IncrementTotalAmount() { throw Exception("not built yet"); }
void GameTimer::DecrementTotalAmount() { throw Exception("not built yet"); }
bool GameTimer::ForceDecrementTotalAmount() { throw Exception("not built yet"); }
void GameTimer::AdjustUnitDuration(int32_t) { throw Exception("not built yet"); }
void GameTimer::Collect(int32_t) { throw Exception("not built yet"); }
void GameTimer::Skip() { throw Exception("not built yet"); }
void GameTimer::Stop() { throw Exception("not built yet"); }
// The questions throw as well, those with a bool for an answer included: a caller cannot use
// Active() as a harmless test first.
int64_t GameTimer::EndTime() const { throw Exception("not built yet"); }
int64_t GameTimer::FullDuration() const { throw Exception("not built yet"); }
int32_t GameTimer::FullSkipCost() const { throw Exception("not built yet"); }
int64_t GameTimer::SecondsLeft() const { throw Exception("not built yet"); }
int64_t GameTimer::SecondsPassed() const { throw Exception("not built yet"); }
int32_t GameTimer::CurrentSkipCost() const { throw Exception("not built yet"); }
bool GameTimer::CanSkip() const { throw Exception("not built yet"); }
bool GameTimer::CanDecrementTotalAmount() const { throw Exception("not built yet"); }
bool GameTimer::CanCollect() const { throw Exception("not built yet"); }
bool GameTimer::Active() const { throw Exception("not built yet"); }
int32_t GameTimer::CompletedAmount() const { throw Exception("not built yet"); }
bool GameTimer::Finished() const { throw Exception("not built yet"); }
bool GameTimer::Ticking() const { throw Exception("not built yet"); }

}  // namespace morvik
