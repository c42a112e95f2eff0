/*
 * Checks how routines run as tasks: a fixture with a world, an owner component and a hand-driven
 * clock starts coroutines through TaskManager::Run and moves them on with RunFrame. The routines
 * write to a shared journal, so the order of its entries shows which step ran in which frame.
 * Later tests cover finalisers, waiting for a tag, tweens and the queue that plays routines one at
 * a time.
 */
#include "client/runtime/task.h"

#include <gtest/gtest.h>

#include "client/runtime/engine_tools.h"
#include "client/runtime/routine_queue.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "engine/scene/field_types.h"

namespace morvik {
namespace {

using Journal = std::vector<std::string>;

class Owner : public engine::Component {
    COMPONENT(Owner, engine::Component)
};
COMPONENT_FIELDS(Owner) = {};

// The name is taken by value because the coroutine outlives the call that made it, and a reference
// to the caller's temporary string would dangle after the first yield. Calling this runs nothing
// yet; the first entry appears when the routine is started.
Routine Counting(Journal* journal, std::string name, int steps) {
    for (int i = 0; i < steps; i++) {
        journal->push_back(name + std::to_string(i));
        co_yield NextFrame{};
    }
}

Routine Nesting(Journal* journal) {
    co_yield Counting(journal, "inner", 1);
    journal->push_back("outer");
}

class TaskTest : public testing::Test {
protected:
    // Time comes from this clock and not from the machine, so timeouts and tweens end after the
    // same number of frames on each run.
    TaskTest() { Clock::Use(std::make_shared<ManualClock>(0.1)); }
    ~TaskTest() override { Clock::Use(nullptr); }

    // Members are built in this order, so the world exists before the object and its component are
    // created in it.
    engine::World _world;
    Journal _journal;
    engine::Object& _object = engine::Object::Create("owner");
    Owner& _owner = _object.Add<Owner>();
};

TEST_F(TaskTest, TakesOneStepAFrameWhereverItStarts) {
    // Run performs the first step itself, which is why a0 is there before any frame. With three
    // steps, a1 and a2 take two frames and the loop's end is reached in the third.
    const auto task = TaskManager::Run("", nullptr, Counting(&_journal, "a", 3));
    EXPECT_EQ(_journal, Journal{"a0"});
    EXPECT_EQ(task->DebugId().substr(task->DebugId().rfind('.') + 1), "Counting");
    _world.RunFrame();
    EXPECT_EQ(_journal, (Journal{"a0", "a1"}));
    // b0 is written by Run at once, and in the next frame the older task steps first, giving a2
    // before b1.
    TaskManager::Run("", nullptr, Counting(&_journal, "b", 3));  // after this frame's pass
    _world.RunFrame();
    EXPECT_EQ(_journal, (Journal{"a0", "a1", "b0", "a2", "b1"}));
    _world.RunFrame();
    EXPECT_FALSE(task->IsAlive());
}

TEST_F(TaskTest, ANestedRoutineCostsItsParentAFrame) {
    TaskManager::Run("", nullptr, Nesting(&_journal));
    EXPECT_EQ(_journal, Journal{"inner0"});
    // This frame resumes the inner routine after its yield, and it ends without an entry. The
    // parent goes on only in the following frame.
    _world.RunFrame();
    EXPECT_EQ(_journal.size(), 1u);
    _world.RunFrame();
    EXPECT_EQ(_journal.back(), "outer");
}

Routine Failing() {
    // Yielding first lets Run return a living task, so the finalisers are attached before the
    // exception is thrown.
    co_yield NextFrame{};
    throw GameLogicException("broken");
}

Routine KillsItsTag(TaskTag tag, Journal* journal) {
    co_yield NextFrame{};
    // Killing the tag here hits the task that is running this very line. The step still runs on to
    // its next yield, but is not resumed after it.
    TaskManager::KillAllWithTag(tag);
    journal->push_back("rest of the step");
    co_yield NextFrame{};
    journal->push_back("never");
}

// Each case starts a task and ends it in another way: by finishing, Kill, an exception, a hidden
// owner or its own tag. Afterwards the task must be dead and its finaliser must have run exactly
// once.
TEST_F(TaskTest, FinalisersRunOnceHoweverItEnds) {
    const TaskTag tag("slide"), sameName("slide");
    struct Case {
        const char* Name;
        std::function<std::shared_ptr<Task>()> Start;
        std::function<void(Task&)> End;
    };
    const Case cases[] = {
        {"finished", [&] { return TaskManager::Run("", nullptr, Counting(&_journal, "x", 1)); }, [](Task&) {}},
        {"killed", [&] { return TaskManager::Run("", nullptr, Counting(&_journal, "x", 9)); },
         [](Task& t) { t.Kill(); }},
        {"failed", [&] { return TaskManager::Run("", nullptr, Failing()); }, [](Task&) {}},
        {"owner hidden", [&] { return TaskManager::Run("", &_owner, Counting(&_journal, "x", 9)); },
         [&](Task&) { _object.SetActive(false); }},
        {"killed by its own step", [&] { return TaskManager::Run("", nullptr, KillsItsTag(tag, &_journal), {tag}); },
         [](Task&) {}},
    };
    for (const Case& c : cases) {
        int finalised = 0;
        const auto task = c.Start();
        // The throwing finaliser is added first to show that its exception doesn't keep the next
        // one from running.
        task->AddFinalizer([&] { throw GameLogicException("a bad finaliser"); });
        task->AddFinalizer([&] { finalised++; });
        c.End(*task);
        // Three frames are enough for the cases that end by themselves, since those need one frame
        // to get past their first yield.
        for (int i = 0; i < 3; i++) _world.RunFrame();
        EXPECT_FALSE(task->IsAlive()) << c.Name;
        EXPECT_EQ(finalised, 1) << c.Name;
        // On a task that has already ended, a new finaliser runs immediately, so the count goes
        // from 1 to 2 without a frame.
        task->AddFinalizer([&] { finalised++; });
        EXPECT_EQ(finalised, 2) << c.Name;
    }
    // The last case leaves this entry, which proves that the line writing "never" was not reached.
    EXPECT_EQ(_journal.back(), "rest of the step");
    EXPECT_FALSE(TaskManager::IsTaskWithTagRunning(sameName));
    EXPECT_THROW(Task::Default().AddFinalizer([] {}), InvalidOperationException);
}

Routine Waits(TaskTag tag, Journal* journal) {
    co_yield TaskManager::WaitForTagToFinish(tag, "WaitForWeapons", 0.35f, false);
    journal->push_back("went on");
}

TEST_F(TaskTest, AWaitEndsWithItsTagOrItsTimeOut) {
    const TaskTag tag("weapons");
    // With 99 steps this task holds the tag far longer than the wait lasts, so only the 0.35
    // timeout can let the other routine go on.
    const auto slow = TaskManager::Run("", nullptr, Counting(&_journal, "w", 99), {tag});
    TaskManager::Run("", nullptr, Waits(tag, &_journal));
    EXPECT_NE(TaskManager::GetDebugState().find("WaitForWeapons waiting for weapons"), std::string::npos);
    for (int i = 0; i < 3; i++) _world.RunFrame();
    EXPECT_NE(_journal.back(), "went on");
    for (int i = 0; i < 3; i++) _world.RunFrame();
    // The whole journal is searched because the slow task keeps adding entries after "went on".
    EXPECT_NE(std::find(_journal.begin(), _journal.end(), "went on"), _journal.end());
    EXPECT_TRUE(slow->IsAlive());
    EXPECT_EQ(TaskManager::GetDebugState().find("WaitForWeapons"), std::string::npos);
}

// However the frames fall within the duration, the callback must see 0 first and 1 exactly once,
// even when frames continue after the end.
TEST_F(TaskTest, TweensBeginAtZeroAndEndAtOneOnce) {
    std::vector<float> phases;
    const auto note = [&](float phase) { phases.push_back(phase); };
    TaskManager::Run("", nullptr, Task::GenericTween(0.2f, note));
    for (int i = 0; i < 5; i++) _world.RunFrame();
    ASSERT_GE(phases.size(), 3u);
    EXPECT_EQ(phases.front(), 0);
    EXPECT_EQ(std::count(phases.begin(), phases.end(), 1.0f), 1);
    phases.clear();
    // A tween of no length skips 0 and reports 1 inside Run, before any frame.
    TaskManager::Run("", nullptr, Task::GenericTween(0, note));
    EXPECT_EQ(phases, std::vector<float>{1});
}

TEST_F(TaskTest, ComponentTweensAreRefusedInsideTasks) {
    std::string error;
    const auto task = TaskManager::Run("shown", nullptr, Counting(&_journal, "x", 1));
    // The lambda captures nothing and gets pointers as parameters: parameters are copied into the
    // coroutine, while captures would die with the temporary lambda. The earlier task "shown" is
    // still alive, so the message must name the running task and not just any living one.
    const auto wrong = TaskManager::Run("wrong", nullptr, [](engine::Component* c, std::string* told) -> Routine {
        try {
            UiTools::GenericTween(*c, 1, [](float) {});
        } catch (const std::exception& e) {
            *told = e.what();
        }
        co_return;
    }(&_owner, &error));
    EXPECT_EQ(error, "You should use Task.GenericTween instead. Running task: wrong");
}

TEST_F(TaskTest, AQueuePlaysOneAfterAnother) {
    RoutineQueue queue;
    queue.AddRoutine("first", Counting(&_journal, "a", 2));
    queue.AddRoutine("second", Counting(&_journal, "b", 1));
    queue.ExecutePendingRoutines(_owner);
    // The second call changes nothing while "first" is still playing; the debug state then lists
    // "second" alone, as the one still pending.
    queue.ExecutePendingRoutines(_owner);
    EXPECT_EQ(_journal, Journal{"a0"});
    EXPECT_EQ(queue.GetDebugState(), "Routine Queue Debug Data Below\nsecond\n");
    // No further call is needed for "second" to follow: the queue moves on by itself when a
    // routine ends.
    for (int i = 0; i < 3; i++) _world.RunFrame();
    EXPECT_EQ(_journal, (Journal{"a0", "a1", "b0"}));

    // What is queued behind the clearing routine never plays, and the queue still plays one at a time afterwards.
    _journal.clear();
    queue.AddRoutine("ClearRoutines", queue.ClearRestOfRoutines());
    queue.AddRoutine("dropped", Counting(&_journal, "c", 1));
    queue.ExecutePendingRoutines(_owner);
    for (int i = 0; i < 3; i++) _world.RunFrame();
    queue.AddRoutine("d", Counting(&_journal, "d", 2));
    queue.AddRoutine("e", Counting(&_journal, "e", 2));
    queue.ExecutePendingRoutines(_owner);
    queue.ExecutePendingRoutines(_owner);
    // Had clearing left the queue confused about what is playing, the two calls would have started
    // both d and e.
    EXPECT_EQ(_journal, Journal{"d0"});
}

}  // namespace
}  // namespace morvik
