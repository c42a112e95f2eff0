#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "client/runtime/zor_behaviour.h"
#include "devtools/runner/game_wrapper.h"

namespace morvik {

class Task;

MORVIK_ENUM(TestStatus, None, Running, Success, Failure)

// A script: a plain function that takes one step after the other.
struct TestMethodDefinition {
    std::string Test, Method;  // "TutorialTest", "PerformOnboarding"
    std::function<void(GameWrapper& game)> Run;
    bool Selected = false;  // in the developers' menu
    TestStatus Status = TestStatus::None;
};

// Plays a script through the game's own screens.
//
// The script has a thread of its own, but it runs only while the main thread waits for it: from the end of one step to
// the start of the next. So it may read the game freely, and must take a step whenever it waits for something.
// A test fails with what a step or the script throws, and with any error line of the log. The key S stops it.
class AutomaticTestManager : public ZorBehaviour {
public:
    using Finished = std::function<void(bool succeeded)>;
    static constexpr int64_t AutomaticTestingDelayMillis = 3000;

    AutomaticTestManager();
    ~AutomaticTestManager() override;

    static void AddTest(TestMethodDefinition definition);
    static const std::vector<TestMethodDefinition>& Tests();

    // Asked every frame: one finger has been held for three seconds, or the key T is down. Only a client that the
    // server trusts gets in, and only while no test runs.
    static bool AttemptingAutoTestMode(bool trustedClient);

    // "Class.Method"; an unknown one is a TestException, and nothing has begun. A running test ends as failed.
    // `onTestFinished` is called once, on the main thread.
    static void StartAutomaticTesting(const std::string& test, Finished onTestFinished);
    static void StartAutomaticTesting(const TestMethodDefinition& definition, Finished onTestFinished);
    static bool IsTestRunning();
    static void StopTestingIfNeeded();

    void OnFrame() override;

protected:
    void OnDestroyed() override { Stop("Manager destroyed."); }

private:
    class Script;

    void Init(const TestMethodDefinition& definition, Finished onTestFinished);
    void TakeNextStep();
    void Stop(const std::string& cause);
    void Fail(const std::string& reason);
    void FinishTest(bool successful);

    engine::Handle<ActivityManager> _activityManager;
    std::unique_ptr<Script> _script;  // while a test runs
    std::shared_ptr<Task> _step;
    Finished _onTestFinished;
    Subscription _logHook;

    COMPONENT(AutomaticTestManager, ZorBehaviour)
};

}  // namespace morvik
