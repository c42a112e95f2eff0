#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/event.h"
#include "core/support/routine.h"
#include "engine/scene/component.h"

namespace morvik {

// Marks tasks that belong together. Keep a tag in the component that starts them: two tags with one id are two tags;
// only copies of a tag are the same.
class TaskTag {
public:
    explicit TaskTag(std::string id) : _id(std::make_shared<const std::string>(std::move(id))) {}
    const std::string& Id() const { return *_id; }
    const std::string& ToString() const { return *_id; }
    bool operator==(const TaskTag& other) const { return _id == other._id; }

private:
    std::shared_ptr<const std::string> _id;
};

// A routine that the TaskManager steps once a frame. It lives until its routine has ended, its owner is gone or hidden,
// an error escapes, or somebody kills it; in every case its finalisers run exactly once, before the call that ends it
// returns.
class Task {
public:
    using Finalizer = std::function<void()>;

    // The task whose step is running, else Default(). A step that starts another task counts as Default() from then on.
    static Task& Current();
    static Task& Default();

    void Kill();
    bool IsAlive() const { return !_routines.empty(); }
    bool HasTag(const TaskTag& tag) const;
    const std::string& DebugId() const { return _debugId; }
    std::string ToString() const;

    // Undoes a temporary state when the task ends; on an ended task it runs at once. Fails on the default task.
    void AddFinalizer(Finalizer action);

    // When set, gets an error of the task's routines in place of the log.
    std::function<void(const std::exception&)> OnExceptionThrown;

    // Routines to yield or to run as tasks. All of them count the real time of the frames, which no time scale changes.
    static Routine GenericTween(float duration, std::function<void(float)> action);  // phase 0 first, exactly 1 last
    static Routine SoftTween(float duration, std::function<void(float)> action);     // starts and ends slowly
    static Routine ExecuteDelayedAction(float delay, std::function<void()> action);
    static Routine WaitForSeconds(float delay);

private:
    friend class TaskManager;

    Task(std::string debugId, engine::Component* owner, Routine routine, std::vector<TaskTag> tags);
    explicit Task(std::string debugId) : _debugId(std::move(debugId)) {}
    bool Step();  // whether the task goes on

    std::string _debugId;
    engine::Handle<engine::Component> _behaviour;
    bool _hasOwner = false;
    std::vector<TaskTag> _tags;
    std::vector<Routine> _routines;  // the innermost last
    bool _ended = false;
    std::vector<Finalizer> _finalizers;
};

// A wait that a routine yields: goes on once that much real time has passed in frames.
Routine WaitForUnscaledSeconds(float seconds);

// The game's own scheduler: animations, screen transitions and the whole choreography of battles run on it.
class TaskManager : public engine::Component {
public:
    static constexpr float MaximumAcceptedDeltaTime = 3;  // seconds; longer frames do not count towards a time-out
    static constexpr size_t MaximumRunningTasks = 512;

    static TaskManager& Instance();

    // Takes the first step inside the call, then one a frame. Without an owner the task ends only by itself.
    static std::shared_ptr<Task> Run(std::string debugId, engine::Component* owner, Routine routine,
                                     std::vector<TaskTag> tags = {});

    static bool Active();  // a task's step is running
    static void KillAllWithTag(const TaskTag& tag);
    static bool IsTaskWithTagRunning(const TaskTag& tag);
    std::shared_ptr<Task> RunningTaskWithTag(const TaskTag& tag) const;

    // Routines to yield. A wait that outlasts its time-out (seconds) is reported and treated as ended.
    static Routine WaitForTagToFinish(TaskTag tag, std::string waitingTaskId, float timeout, bool errorOnTimeout);
    static Routine WaitForTaskToFinish(std::shared_ptr<Task> task, std::string waitingTaskId, float timeout);

    static std::string GetDebugState();

protected:
    void OnCreated() override;

private:
    std::shared_ptr<Task> RunRoutine(std::string debugId, engine::Component* owner, Routine routine,
                                     std::vector<TaskTag> tags);
    void StepAll();
    // A line of the diagnostic text, for as long as the waiting routine keeps it.
    std::shared_ptr<const std::string> NoteWait(const std::string& waitingTaskId, const std::string& tagId);

    std::vector<std::shared_ptr<Task>> _runningTasks;    // for the coming pass
    std::vector<std::shared_ptr<Task>> _nextFrameTasks;  // for the one after it
    std::vector<std::weak_ptr<const std::string>> _waits;
    int32_t _lastUpdateFrame = -1;
    Subscription _pass;

    COMPONENT(TaskManager, engine::Component)
};

}  // namespace morvik
