/*
 * Runs started routines as stacks: the last entry is the one being advanced, and the entries
 * before it wait for it. Start puts a record into the world's list and runs it up to its first
 * wait; Step resumes the records whose wait is over, and StepEndOfFrame those that wait for the
 * end of the frame. Stopping just sets a flag, because the record may be running at that very
 * moment. Step ends with Sweep, which drops stopped and finished records.
 */
#include <utility>

#include "core/support/clock.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

// A started routine with those that it waits for, the innermost last.
struct RoutineRunner::Running {
    Handle<Component> Owner;
    std::vector<Routine> Stack;
    // Step passes over a record that has already run in this frame, so one started in frame 10
    // goes on in frame 11 at the earliest.
    int32_t LastFrame = 0;
    double Until = 0;  // scaled seconds
    std::shared_ptr<LoadingOperation> Load;
    bool AtEndOfFrame = false;
    bool Stopped = false;
};

bool RoutineHandle::Running() const {
    // The handle does not keep the record alive: once it has been swept and freed, lock gives null
    // and the answer is false.
    const auto running = std::static_pointer_cast<RoutineRunner::Running>(_running.lock());
    return running && !running->Stopped && !running->Stack.empty();
}

RoutineHandle RoutineRunner::Start(Component& owner, Routine routine) {
    if (!owner.MayBeActive()) {  // OnCreated may start some too
        EngineLog::Write(LogKind::Error,
                         "Routine " + routine.Description() + " cannot start: " + owner.Name() + " is inactive");
        return {};
    }
    auto running = std::make_shared<Running>();
    running->Owner = owner;
    running->Stack.push_back(std::move(routine));
    owner._hasRoutines = true;

    RoutineRunner& runner = World::Current()._state->Routines;
    // Listed before it first runs, so that a StopAll from inside the routine finds it too.
    runner._running.push_back(running);
    RoutineHandle handle;
    handle._running = running;
    runner.Run(running);
    return handle;
}

// A routine that finishes lets the one that waits for it go on at once.
void RoutineRunner::Run(const std::shared_ptr<Running>& running) {
    Running& r = *running;
    r.LastFrame = Clock::Current().FrameNumber();
    r.Until = 0;
    r.Load.reset();
    r.AtEndOfFrame = false;
    while (!r.Stack.empty()) {
        bool yielded = false;
        const bool sound = RunGuarded([&] { yielded = r.Stack.back().Advance(); });
        if (!sound) r.Stopped = true;  // those that wait for it never go on
        // The routine may also have stopped itself during Advance; the whole stack is then cleared
        // below.
        if (r.Stopped) break;
        if (!yielded) {
            r.Stack.pop_back();
            continue;
        }
        Yielded value = r.Stack.back().TakeYielded();
        if (auto* nested = std::get_if<std::unique_ptr<Routine>>(&value)) {
            r.Stack.push_back(std::move(**nested));
            continue;
        }
        if (auto* load = std::get_if<std::shared_ptr<LoadingOperation>>(&value)) r.Load = std::move(*load);
        // At time 10, a wait of 0.5 gives 10.5, and Step passes over the record while the time is
        // below that. A value that sets no wait at all means going on in the next frame.
        if (auto* wait = std::get_if<WaitForScaledSeconds>(&value)) r.Until = Clock::Current().Time() + wait->Seconds;
        r.AtEndOfFrame = std::holds_alternative<WaitForEndOfFrame>(value);
        return;
    }
    r.Stack.clear();
}

void RoutineRunner::Step() {
    const int32_t frame = Clock::Current().FrameNumber();
    const double time = Clock::Current().Time();
    // The count is taken beforehand: routines started during the loop are appended and have had
    // their first run already. The index and the copied pointer stay good when the list grows.
    for (size_t i = 0, count = _running.size(); i < count; i++) {
        const std::shared_ptr<Running> running = _running[i];
        if (running->Stopped || running->Stack.empty() || running->AtEndOfFrame) continue;
        if (running->LastFrame == frame || running->Until > time) continue;
        if (running->Load && !running->Load->IsDone()) continue;
        Run(running);
    }
    Sweep();
}

void RoutineRunner::StepEndOfFrame() {
    for (size_t i = 0, count = _running.size(); i < count; i++) {
        const std::shared_ptr<Running> running = _running[i];
        // LastFrame does not matter here, as a routine may run in Step and again at the end of the
        // same frame.
        if (!running->Stopped && running->AtEndOfFrame) Run(running);
    }
}

void RoutineRunner::Sweep() {
    std::erase_if(_running, [](const auto& running) { return running->Stopped || running->Stack.empty(); });
}

void RoutineRunner::Stop(const RoutineHandle& routine) {
    const auto running = std::static_pointer_cast<Running>(routine._running.lock());
    if (running) running->Stopped = true;
}

void RoutineRunner::StopAll(Component& owner) {
    owner._hasRoutines = false;
    for (const auto& running : World::Current()._state->Routines._running) {
        if (running->Owner == Handle<Component>(owner)) running->Stopped = true;
    }
}

}  // namespace morvik::engine
