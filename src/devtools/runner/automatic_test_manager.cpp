/*
 * Runs one test script at a time against the live game. The script has its own thread, but works
 * only while the main thread waits in GoOn; each step it asks for is handed over and started by
 * the manager, and OnFrame lets the script go on once that step is no longer alive. Errors in the
 * script, a step or the log, a manual stop and the script's regular end all lead to FinishTest,
 * which clears the state and then reports the result.
 */
#include "devtools/runner/automatic_test_manager.h"

#include <algorithm>
#include <optional>
#include <semaphore>
#include <thread>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/input/pointer.h"
#include "screens/startup/conductor.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(AutomaticTestManager) = {INJECT(_activityManager)};

namespace {

// Unwinds a script whose test is over. No std::exception: a script's own handlers let it pass.
struct AbortTestException {};

engine::Handle<AutomaticTestManager> TheTestManager;

// The list is created on first use, so tests can be added while other files' statics are still
// being initialised, in whatever order that happens.
std::vector<TestMethodDefinition>& KnownTests() {
    static std::vector<TestMethodDefinition> tests;
    return tests;
}

}  // namespace

// The script's thread. It and the main thread take turns, so that they share everything without further locks.
class AutomaticTestManager::Script {
public:
    Script(std::function<void(GameWrapper&)> run, ActivityManager& screens)
        : _game(screens, [this](TestStep step) { HandOver(std::move(step)); }),
          _thread([this, run = std::move(run)] { Play(run); }) {}

    ~Script() {
        // Set before the semaphore is released and read by the script after it has acquired it, so
        // the plain bool needs no lock. A script waiting in HandOver wakes up, throws and unwinds;
        // without that turn, join would wait forever.
        _aborted = true;
        if (!Ended) GoOn();
        _thread.join();
    }

    // Returns when the script has handed over its next step, or has ended.
    void GoOn() {
        // Passes the turn and blocks the main thread until the script gives it back. A script that
        // computes for long therefore holds up the game's frames.
        _scriptsTurn.release();
        _gamesTurn.acquire();
    }

    TestStep Step;  // the latest
    bool Ended = false;
    std::optional<std::string> Failure;

private:
    void Play(const std::function<void(GameWrapper&)>& run) {
        _scriptsTurn.acquire();
        try {
            // A test that is stopped before its first turn does not run at all.
            if (!_aborted) run(_game);
        } catch (const std::exception& exception) {
            Failure = exception.what();
        } catch (const AbortTestException&) {
        }
        // Has to precede the release, as the main thread looks at Ended and Failure right after
        // it.
        Ended = true;
        _gamesTurn.release();
    }

    void HandOver(TestStep step) {
        if (!_aborted) {
            Step = std::move(step);
            _gamesTurn.release();
            _scriptsTurn.acquire();
        }
        // Also reached without waiting when the script asks for further steps while it unwinds:
        // the main thread no longer starts any.
        if (_aborted) throw AbortTestException();
    }

    bool _aborted = false;
    std::binary_semaphore _scriptsTurn{0}, _gamesTurn{0};
    GameWrapper _game;
    // Declared last, because the thread starts running during construction and uses the semaphores
    // and _game, which have to exist by then.
    std::thread _thread;
};

AutomaticTestManager::AutomaticTestManager() = default;
AutomaticTestManager::~AutomaticTestManager() = default;

void AutomaticTestManager::AddTest(TestMethodDefinition definition) { KnownTests().push_back(std::move(definition)); }
const std::vector<TestMethodDefinition>& AutomaticTestManager::Tests() { return KnownTests(); }

bool AutomaticTestManager::AttemptingAutoTestMode(bool trustedClient) {
    static std::optional<int64_t> pressedSince;
    if (IsTestRunning() || !trustedClient) return false;

    const engine::Input& input = engine::Input::Current();
    const int64_t now = Clock::Current().MonotonicMillis();
    // Exactly one touch keeps the time at which it began; no touch or a second finger clears it.
    // Without a start time the difference below is 0. The press is measured between calls, so this
    // has to be called regularly.
    pressedSince = input.Touches().size() == 1 ? std::optional(pressedSince.value_or(now)) : std::nullopt;
    return now - pressedSince.value_or(now) > AutomaticTestingDelayMillis || input.KeyDown('T');
}

void AutomaticTestManager::StartAutomaticTesting(const std::string& test, Finished onTestFinished) {
    // "Login.Simple" gives the class "Login" and the method "Simple", and "A.B.C" gives "A" and
    // "C". Without a dot both are the whole text.
    const std::string className = test.substr(0, test.find('.')), method = test.substr(test.rfind('.') + 1);
    bool classIsKnown = false;
    for (const TestMethodDefinition& definition : Tests()) {
        if (definition.Test != className) continue;
        if (definition.Method == method) return StartAutomaticTesting(definition, std::move(onTestFinished));
        classIsKnown = true;
    }
    throw TestException(classIsKnown ? "No test with method name " + method + "."
                                     : "No test with type name " + className + ".");
}

void AutomaticTestManager::StartAutomaticTesting(const TestMethodDefinition& definition, Finished onTestFinished) {
    if (!TheTestManager)
        TheTestManager = engine::World::Current().FindFirst<Conductor>()->Owner().Add<AutomaticTestManager>();
    TheTestManager->Init(definition, std::move(onTestFinished));
}

bool AutomaticTestManager::IsTestRunning() { return TheTestManager && TheTestManager->_script; }

void AutomaticTestManager::StopTestingIfNeeded() {
    if (TheTestManager) TheTestManager->Stop("Manager terminated.");
}

void AutomaticTestManager::Init(const TestMethodDefinition& definition, Finished onTestFinished) {
    EnsureInjection();
    while (_script) Stop("Starting new test.");  // whoever is told may start another
    _activityManager->ProgressManager().StartAutomaticTesting();
    _onTestFinished = std::move(onTestFinished);
    // The new script waits for its first turn, which it gets in OnFrame and not here.
    _script = std::make_unique<Script>(definition.Run, *_activityManager);
    // Any line the game logs during a test that is neither a warning nor a plain message makes the
    // test fail.
    _logHook = engine::EngineLog::Line.Subscribe([this](const engine::LogLine& line) {
        if (line.Kind != LogKind::Warning && line.Kind != LogKind::Log) Fail(line.Message + "\n" + line.StackTrace);
    });
}

void AutomaticTestManager::OnFrame() {
    if (!_script) return;
    if (engine::Input::Current().KeyPressed('S')) return Stop("Being manually halted.");
    if (!_step || !_step->IsAlive()) TakeNextStep();
}

void AutomaticTestManager::TakeNextStep() {
    _script->GoOn();
    // Asked before Ended, because a script that failed has ended as well and would otherwise pass
    // as successful.
    if (_script->Failure) return Fail(*_script->Failure);
    if (_script->Ended) return FinishTest(true);
    // The step can fail while it is being started. FinishTest then runs within this call, when
    // _step is not yet set, and cannot kill the step itself.
    const auto step = _script->Step.Start(*this, [this](const std::string& reason) { Fail(reason); });
    if (_script) {
        _step = step;
    } else {
        step->Kill();  // the test ended in its first frame
    }
}

// A stopped test counts as failed, and its listener is told so. Without a running test nothing
// happens.
void AutomaticTestManager::Stop(const std::string& cause) { Fail("Test suspended due to " + cause); }

void AutomaticTestManager::Fail(const std::string& reason) {
    if (!_script) return;
    // The hook goes before the exception is written to the log, or that line would come back here
    // as another failure.
    _logHook = {};
    // Refers into _script, so the message has to be complete before FinishTest destroys the
    // script.
    const TestStep& step = _script->Step;
    engine::EngineLog::WriteException(
        TestException("Test failed due to: " + reason + " in " + step.Caller.function_name() + ":" +
                      std::to_string(step.Caller.line()) + " at " + step.Name),
        true);
    FinishTest(false);
}

void AutomaticTestManager::FinishTest(bool successful) {
    _logHook = {};
    if (const auto step = std::exchange(_step, nullptr)) step->Kill();
    // Ends the script's thread and waits until it has unwound.
    _script.reset();
    Logging::LogInfo(successful ? "Test Finished Successfully!" : "Test Failed!");
    // Comes last, with the listener already taken out of its field, so that it may start the next
    // test from within the call without its own listener being overwritten.
    Fire(std::exchange(_onTestFinished, nullptr), successful);
}

}  // namespace morvik
