/*
 * Lists what is read for a resource that is produced over time, its configuration and its state.
 * The methods that would work out or change the amount throw an Exception.
 */
#include "state/rules/timed_resource_state.h"

#include "core/support/errors.h"
#include "state/rules/game_progress.h"

namespace morvik {

// The interval must be given, while its amount may be left out.
MODEL_MEMBERS(TimedResourceConfiguration) = {
    MEMBER(ProductionIntervalSeconds),
    MEMBER(ProductionIntervalAmount, Optional),
};
// Only the last recorded amount and its time are stored, so production since then is not part of
// the saved data.
MODEL_MEMBERS(TimedResourceState) = {MEMBER(_lastUpdateAmount), MEMBER(_lastUpdateTime)};

// Throws before it keeps any of its arguments, so the state is not bound to a progress afterwards.
void TimedResourceState::Init(TimedResourceType, GameProgress&, const TimedResourceConfiguration&, bool, bool) {
    throw Exception("not built yet");
}
int32_t TimedResourceState::GetCurrentAmount() const { throw Exception("not built yet"); }
int32_t TimedResourceState::MaxCapacity() const { throw Exception("not built yet"); }
int32_t TimedResourceState::ElapsedIntervalsSinceLastUpdate() const { throw Exception("not built yet"); }
int64_t TimedResourceState::GetSecondsToNextUpdate() const { throw Exception("not built yet"); }
int64_t TimedResourceState::GetSecondsUntilFull() const { throw Exception("not built yet"); }
void TimedResourceState::AddAmount(int32_t) { throw Exception("not built yet"); }
void TimedResourceState::Reset(int32_t, int64_t) { throw Exception("not built yet"); }
void TimedResourceState::CatchUp() { throw Exception("not built yet"); }
void TimedResourceState::RecordChange(int32_t, int32_t) { throw Exception("not built yet"); }

}  // namespace morvik
