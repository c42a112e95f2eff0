/*
 * Chains routines through a state that queue and running routine share: ExecuteNext() takes the
 * front entry, plays it as a nested routine and then calls Execute() for the next. The state
 * outlives the queue while a routine still holds it.
 */
#include "client/runtime/routine_queue.h"

#include "engine/device/engine_log.h"

namespace morvik {

void RoutineQueue::AddRoutine(std::string id, Routine routine) {
    _state->Pending.push_back({std::move(id), std::move(routine)});
}

void RoutineQueue::ExecutePendingRoutines(engine::Component& component) { Execute(_state, component); }

void RoutineQueue::Execute(const std::shared_ptr<State>& state, engine::Component& component) {
    if (!state->Pending.empty() && !state->Playing) component.StartRoutine(ExecuteNext(state, component));
}

Routine RoutineQueue::ExecuteNext(std::shared_ptr<State> state, engine::Component& component) {
    // A token for this run. If A plays, Clear() is called and B starts, A finds B's token at its
    // end and does not start a third routine beside B.
    const auto playing = std::make_shared<int>();
    state->Playing = playing;
    RoutineDetails next = std::move(state->Pending.front());
    state->Pending.pop_front();
    engine::EngineLog::Write(LogKind::Log, "Executing: " + next.Id);
    co_yield std::move(next.Routine);
    if (state->Playing != playing) co_return;
    state->Playing.reset();
    Execute(state, component);  // it still exists: this routine is its own
}

void RoutineQueue::Clear() {
    _state->Pending.clear();
    _state->Playing.reset();
}

// The state is a parameter, not a capture: parameters live in the routine, while the lambda is
// gone after this statement. What was queued during the one frame of waiting is dropped too.
Routine RoutineQueue::ClearRestOfRoutines() {
    // By the shared state, since the queue may be gone when the routine's turn comes.
    return [](std::shared_ptr<State> state) -> Routine {
        co_yield NextFrame{};
        state->Pending.clear();
        state->Playing.reset();
    }(_state);
}

std::string RoutineQueue::GetDebugState() const {
    std::string text = "Routine Queue Debug Data Below\n";
    for (const RoutineDetails& details : _state->Pending) text += details.Id + "\n";
    return text;
}

}  // namespace morvik
