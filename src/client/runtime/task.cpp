/*
 * Runs routines as tasks, one step a frame. RunRoutine() takes a task's first step at once and
 * files it in one of two lists; StepAll() steps the first list, gathers the survivors in the
 * second and swaps them. A task is a stack of nested routines, and an empty stack means that it
 * has ended. Step() only tells whether the task goes on; its caller then calls Kill(), which runs
 * the finalisers. Killed tasks stay in their list until a pass drops them, so searches have to
 * check IsAlive().
 */
#include "client/runtime/task.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "core/collections/list_utils.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"

namespace morvik {

COMPONENT_FIELDS(TaskManager) = {};

namespace {

Task* CurrentTask = nullptr;

// Stacks that ended tasks leave behind, so that the battles' many small tasks do not allocate.
std::vector<std::vector<Routine>>& RoutineStackPool() {
    static std::vector<std::vector<Routine>> pool;
    return pool;
}

// Waits for a load like for a nested routine.
Routine AsyncOperationWrapper(std::shared_ptr<LoadingOperation> operation) {
    while (!operation->IsDone()) co_yield NextFrame{};
}

}  // namespace

// ---- one task ----

Task::Task(std::string debugId, engine::Component* owner, Routine routine, std::vector<TaskTag> tags)
    : _debugId(std::move(debugId)), _behaviour(owner), _hasOwner(owner != nullptr), _tags(std::move(tags)) {
    // Has to come before the routine is moved away below.
    if (_debugId.empty()) _debugId = routine.Description();
    if (!RoutineStackPool().empty()) {
        _routines = std::move(RoutineStackPool().back());
        RoutineStackPool().pop_back();
    } else {
        _routines.reserve(4);
    }
    _routines.push_back(std::move(routine));
}

// Stands for code outside of tasks. It has no routines, so it does not count as alive, and it is
// in no list.
Task& Task::Default() {
    static Task task("Default");
    return task;
}

Task& Task::Current() { return CurrentTask ? *CurrentTask : Default(); }

bool Task::Step() {
    if (_routines.empty()) return false;
    // An empty handle alone could not tell an owner that is gone from a task that never had one.
    if (_hasOwner && !(_behaviour && _behaviour->Owner().ActiveInTree())) return false;

    struct AsCurrent {
        explicit AsCurrent(Task* task) { CurrentTask = task; }
        ~AsCurrent() { CurrentTask = nullptr; }
    } asCurrent(this);
    try {
        // Goes round again only after a nested routine was pushed, so that its first step falls
        // into the same frame. The way back costs a pass for each level: if A yields B and B ends
        // without waiting, A goes on in the next pass.
        while (true) {
            const bool yielded = _routines.back().Advance();
            // Kill() has emptied the stack, so back() must not be touched any more.
            if (_routines.empty()) return false;  // killed from inside its own step
            if (!yielded) {
                _routines.pop_back();
                return !_routines.empty();  // the one below goes on in the next pass
            }
            Yielded value = _routines.back().TakeYielded();
            if (auto* nested = std::get_if<std::unique_ptr<Routine>>(&value)) {
                _routines.push_back(std::move(**nested));
            } else if (auto* load = std::get_if<std::shared_ptr<LoadingOperation>>(&value)) {
                _routines.push_back(AsyncOperationWrapper(std::move(*load)));
            } else {
                return true;
            }
        }
    } catch (const std::exception& error) {
        if (OnExceptionThrown) {
            // The handler is copied, so it may replace OnExceptionThrown while it runs. This task
            // still counts as the current one then.
            engine::RunGuarded([&, handler = OnExceptionThrown] { handler(error); });
        } else {
            // As Logging::LogException() does, but nobody has handled it: the session may have to begin anew.
            Logging::LogWarning("Uncaught exception in task " + DebugId() + ". Exception follows:");
            engine::EngineLog::WriteException(error);
        }
        return false;
    }
}

void Task::Kill() {
    // Makes a second call harmless: after a kill from inside a step, the caller of Step() comes
    // here again.
    if (std::exchange(_ended, true)) return;
    // Taken out first, so that code run while the routines are destroyed sees the task as ended
    // already.
    std::vector<Routine> routines = std::exchange(_routines, {});
    routines.clear();  // one that is running is freed after its step
    if (RoutineStackPool().size() < TaskManager::MaximumRunningTasks) RoutineStackPool().push_back(std::move(routines));
    // In the order they were added, after the routines' own locals are gone. One that is added
    // meanwhile runs at once, as the task is no longer alive.
    for (const Finalizer& finalizer : std::exchange(_finalizers, {})) engine::RunGuarded(finalizer);
}

bool Task::HasTag(const TaskTag& tag) const { return std::find(_tags.begin(), _tags.end(), tag) != _tags.end(); }

std::string Task::ToString() const { return _debugId + ListUtils::Print(_tags); }

void Task::AddFinalizer(Finalizer action) {
    // The default task is not alive, so without this check the action would run at once.
    if (this == &Default()) throw InvalidOperationException("Cannot add finalizer to default task");
    if (!IsAlive()) return action();
    _finalizers.push_back(std::move(action));
}

// ---- routines ----

Routine Task::GenericTween(float duration, std::function<void(float)> action) {
    // With a duration of 1 and frames of 0.4 the phases are 0, 0.4, 0.8 and then the closing 1. A
    // duration of 0 or less skips the loop, and with it the division.
    for (float elapsed = 0; elapsed < duration; elapsed += Clock::Current().UnscaledDeltaTime()) {
        action(elapsed / duration);
        co_yield NextFrame{};
    }
    action(1);
}

Routine Task::SoftTween(float duration, std::function<void(float)> action) {
    return GenericTween(duration, [action = std::move(action)](float phase) {
        const float p = std::clamp(phase, 0.0f, 1.0f);
        // Phase 0.25 gives 0.0625 * 2.5 = 0.156, and 0.5 stays 0.5.
        action(p * p * (3 - 2 * p));
    });
}

Routine Task::WaitForSeconds(float delay) {
    for (float remaining = delay; remaining > 0;) {
        // The frame in which the wait begins counts in full, and a yield follows even when the
        // time is used up: 0.1 seconds at 0.04 a frame yield three times.
        remaining -= Clock::Current().UnscaledDeltaTime();
        co_yield NextFrame{};
    }
}

Routine Task::ExecuteDelayedAction(float delay, std::function<void()> action) {
    // Even with a delay of 0 the action comes one pass later, because a nested routine that ended
    // hands over in the next pass.
    co_yield WaitForSeconds(delay);
    action();
}

Routine WaitForUnscaledSeconds(float seconds) {
    // Checks before it yields, so 0.1 seconds at 0.04 a frame yield twice, once less than in
    // Task::WaitForSeconds().
    for (float timer = Clock::Current().UnscaledDeltaTime(); timer < seconds;
         timer += Clock::Current().UnscaledDeltaTime()) {
        co_yield NextFrame{};
    }
}

// ---- all tasks ----

TaskManager& TaskManager::Instance() {
    static engine::Handle<TaskManager> instance;
    return EngineTools::EnsureSingleton(instance);
}

void TaskManager::OnCreated() {
    // A surplus manager leaves before it subscribes, so it steps nothing.
    if (&Instance() != this) return Owner().Remove(*this);
    // Before the first frame nothing is left to come in "this" one.
    if (Clock::Current().FrameNumber() == 0) _lastUpdateFrame = 0;
    _pass = engine::World::Current().GameTasks.Subscribe([this] { StepAll(); });
}

std::shared_ptr<Task> TaskManager::Run(std::string debugId, engine::Component* owner, Routine routine,
                                       std::vector<TaskTag> tags) {
    return Instance().RunRoutine(std::move(debugId), owner, std::move(routine), std::move(tags));
}

std::shared_ptr<Task> TaskManager::RunRoutine(std::string debugId, engine::Component* owner, Routine routine,
                                              std::vector<TaskTag> tags) {
    if (_nextFrameTasks.size() >= MaximumRunningTasks) {
        Logging::LogInfo(GetDebugState());
        throw InvalidOperationException(
            "Too many running tasks detected. Maximum allowed 512. Please see the info log above for debug details.");
    }
    // Not by make_shared(), which cannot reach the private constructor.
    std::shared_ptr<Task> task(new Task(std::move(debugId), owner, std::move(routine), std::move(tags)));
    // Its second step comes with the first pass of the next frame, whenever in this frame it starts.
    const bool passIsOver = _lastUpdateFrame == Clock::Current().FrameNumber();
    // In frame 10 before or during the pass, the task goes to the second list, which this pass
    // does not step; after the pass it goes to the first. Either way its next step is in frame 11.
    // During this first step it is in neither list, so a search by tag does not find it yet.
    if (task->Step()) {
        (passIsOver ? _runningTasks : _nextFrameTasks).push_back(task);
    } else {
        task->Kill();
    }
    return task;
}

void TaskManager::StepAll() {
    for (size_t i = 0; i < _runningTasks.size(); i++) {
        // An index and a pointer of its own, so that the loop withstands a step that adds to the
        // list.
        const std::shared_ptr<Task> task = _runningTasks[i];
        if (task->Step()) {
            _nextFrameTasks.push_back(task);
        } else {
            task->Kill();
        }
    }
    _runningTasks.swap(_nextFrameTasks);
    _nextFrameTasks.clear();
    // Set last: a task started by a step of this pass must still see the pass as not over.
    _lastUpdateFrame = Clock::Current().FrameNumber();
}

bool TaskManager::Active() { return &Task::Current() != &Task::Default(); }

void TaskManager::KillAllWithTag(const TaskTag& tag) {
    TaskManager& manager = Instance();
    for (auto* tasks : {&manager._runningTasks, &manager._nextFrameTasks}) {
        // The size is read anew each time, so a task with this tag that a finaliser adds to this
        // list is killed too.
        for (size_t i = 0; i < tasks->size(); i++) {  // finalisers may start more
            const std::shared_ptr<Task> task = (*tasks)[i];
            if (task->HasTag(tag)) task->Kill();
        }
    }
}

std::shared_ptr<Task> TaskManager::RunningTaskWithTag(const TaskTag& tag) const {
    for (const auto* tasks : {&_runningTasks, &_nextFrameTasks}) {
        for (const std::shared_ptr<Task>& task : *tasks) {
            if (task->IsAlive() && task->HasTag(tag)) return task;
        }
    }
    return nullptr;
}

bool TaskManager::IsTaskWithTagRunning(const TaskTag& tag) { return Instance().RunningTaskWithTag(tag) != nullptr; }

// ---- waiting ----

std::shared_ptr<const std::string> TaskManager::NoteWait(const std::string& waitingTaskId, const std::string& tagId) {
    std::erase_if(_waits, [](const auto& wait) { return wait.expired(); });
    auto wait = std::make_shared<const std::string>(waitingTaskId + " waiting for " + tagId);
    _waits.push_back(wait);
    return wait;
}

Routine TaskManager::WaitForTagToFinish(TaskTag tag, std::string waitingTaskId, float timeout, bool errorOnTimeout) {
    const auto wait = Instance().NoteWait(waitingTaskId, tag.Id());
    float waited = 0;
    // Looks anew each frame: a further task with the tag prolongs the wait, and the time counts
    // across all of them.
    while (const std::shared_ptr<Task> running = Instance().RunningTaskWithTag(tag)) {
        const float frame = Clock::Current().UnscaledDeltaTime();
        // A frame of 10 seconds, as after a pause of the program, adds nothing.
        if (frame < MaximumAcceptedDeltaTime) waited += frame;
        if (waited > timeout) {
            const std::string message = "Frozen task detected while waiting for tag " + tag.Id() +
                                        ". Task: " + running->DebugId() + "\n" + GetDebugState();
            if (errorOnTimeout) {
                engine::EngineLog::Write(LogKind::Error, message);
            } else {
                Logging::LogInfo(message);
            }
            // Ends only the wait: the task that was waited for runs on, and so does the routine
            // that waited.
            co_return;
        }
        co_yield NextFrame{};
    }
}

Routine TaskManager::WaitForTaskToFinish(std::shared_ptr<Task> task, std::string waitingTaskId, float timeout) {
    const auto wait = Instance().NoteWait(waitingTaskId, "Task: " + task->DebugId());
    float waited = 0;
    // The pointer held here keeps the task readable after the manager has dropped it.
    while (task->IsAlive()) {
        const float frame = Clock::Current().UnscaledDeltaTime();
        if (frame <= MaximumAcceptedDeltaTime) waited += frame;
        if (waited > timeout) {
            engine::EngineLog::Write(LogKind::Error, "Frozen task detected while waiting for task " + task->DebugId() +
                                                         ".\n" + GetDebugState());
            co_return;
        }
        co_yield NextFrame{};
    }
}

std::string TaskManager::GetDebugState() {
    const TaskManager& manager = Instance();
    std::string text = "TaskManager Debug Data Below\n\nRunning:\n";
    // During a pass, tasks that were already stepped and go on appear under both headings.
    for (const auto& task : manager._runningTasks) text += task->ToString() + "\n";
    text += "\nNext Frame:\n";
    for (const auto& task : manager._nextFrameTasks) text += task->ToString() + "\n";
    text += "\nWaiting:\n";
    for (const auto& wait : manager._waits) {
        if (const auto alive = wait.lock()) text += *alive + "\n";
    }
    return text;
}

}  // namespace morvik
