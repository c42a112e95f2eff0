#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>

#include "client/runtime/logging_service.h"
#include "client/runtime/registry.h"
#include "client/runtime/task.h"
#include "client/services/analytics/firebase_manager.h"
#include "engine/assets/background.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"
#include "engine/services/stand_in.h"

namespace morvik {
namespace {

using engine::EngineLog;
using testing::ElementsAre;
using testing::HasSubstr;

// Without a line break find gives npos, and substr then returns the whole text.
std::string FirstLine(const std::string& text) { return text.substr(0, text.find('\n')); }

class LoggingTest : public testing::Test {
protected:
    LoggingTest() {
        engine::Preferences::Use(engine::Preferences::InMemory());
        // A trace is noted only as present or absent, because its text changes with the code and
        // the build.
        LoggingService::UseTracker([this](LogKind kind, std::string_view message, std::string_view stackTrace) {
            Events.push_back(NameOf(kind) + "|" + std::string(message) + (stackTrace.empty() ? "" : "|trace"));
        });
        _world = std::make_unique<engine::World>();
        engine::Object::Create("Registry").Add<Registry>();
        engine::Object::Create("Logging").Add<LoggingService>();
        engine::Object::Create("Firebase").Add<FirebaseManager>();
        while (!FirebaseManager::Initialized()) _world->RunFrame();
        // Both records are emptied, so that the tests see only their own lines.
        Events.clear();
        engine::StandIn::TakeCalls();
    }
    ~LoggingTest() override {
        // The world goes first, while tracker and preferences are still in place. The tracker
        // captures this fixture and must not outlive it.
        _world.reset();
        LoggingService::UseTracker({});
        engine::Preferences::Use(nullptr);
        EngineLog::SetFilter(LogKind::Log);
    }

    // What the crash reporter was told, without the stack traces.
    std::vector<std::string> Reports() {
        // Taking the calls also empties the record, so each use reports only what came since the
        // last one.
        std::vector<std::string> calls = engine::StandIn::TakeCalls();
        std::erase_if(calls, [](const std::string& call) { return call.starts_with("CrashReports.Log(at "); });
        for (std::string& call : calls) call = FirstLine(call);
        return calls;
    }

    std::unique_ptr<engine::World> _world;
    std::vector<std::string> Events;
};

TEST_F(LoggingTest, EveryKindOfLineGoesWhereItBelongs) {
    struct Case {
        std::function<void()> Write;
        std::vector<std::string> Events;
        std::vector<std::string> Reports;
    };
    // An exception logged with a message makes two lines, a warning with the context and then the
    // exception itself. Plain Log lines pass only through Logging; written straight to the engine
    // they reach nobody. Of these cases only the engine error is also reported as an exception,
    // which makes two calls for one line.
    const std::vector<Case> cases = {
        {[] { Logging::LogInfo("hello"); }, {"Log|hello"}, {"CrashReports.Log(Log: hello)"}},
        {[] { Logging::LogWarning("late"); }, {"Warning|late"}, {"CrashReports.Log(Warning: late)"}},
        {[] { Logging::LogException("No team", GameLogicException("empty")); },
         {"Warning|No team. Exception follows:", "Exception|GameLogicException: empty|trace"},
         {"CrashReports.Log(Warning: No team. Exception follows:)",
          "CrashReports.Log(Exception: GameLogicException: empty)"}},
        {[] { EngineLog::Write(LogKind::Log, "chatter"); }, {}, {}},
        {[] { EngineLog::Write(LogKind::Error, "no sprite"); },
         {"Error|no sprite|trace"},
         {"CrashReports.Log(Error: no sprite)", "CrashReports.ReportException(CrashException, Error: no sprite)"}},
    };
    for (const Case& c : cases) {
        c.Write();
        EXPECT_EQ(Events, c.Events);
        EXPECT_EQ(Reports(), c.Reports);
        Events.clear();
    }

    LoggingService::SetDebug(true);
    EXPECT_EQ(EngineLog::Filter(), LogKind::Log);
    LoggingService::SetDebug(false);
    EXPECT_EQ(EngineLog::Filter(), LogKind::Warning);

    // An Error passes the Warning filter set just above, so the silence that follows comes from
    // quitting alone.
    engine::Device::Current().Quitting = true;
    EngineLog::Write(LogKind::Error, "too late");
    engine::Device::Current().Quitting = false;
    EXPECT_THAT(Events, ElementsAre());
    EXPECT_THAT(Reports(), ElementsAre());
}

TEST_F(LoggingTest, ALaterServiceLeavesTheFirstAtWork) {
    engine::Object::Create("Again").Add<LoggingService>();
    Logging::LogInfo("hello");
    // Exactly one event is demanded: two services at work would deliver the line twice.
    EXPECT_THAT(Events, ElementsAre("Log|hello"));
}

TEST_F(LoggingTest, StackTracesBeginWithTheCodeThatLogged) {
    std::string trace;
    // Takes the place of the fixture's tracker. The view is copied into a string, since it need
    // not stay valid after the call.
    LoggingService::UseTracker([&](LogKind, std::string_view, std::string_view stackTrace) { trace = stackTrace; });
    EngineLog::Write(LogKind::Error, "no sprite");
    EXPECT_THAT(FirstLine(trace), HasSubstr("(logging_test.cpp:"));
    const auto filter = &LoggingService::FilterOutInnerLoggingClasses;
    const std::string inGame = "at morvik::Forge::Start\nat morvik::engine::World::RunFrame";
    // The logging frame at the top is cut off along with its indentation, but the engine frame
    // below the game's code stays. A trace with engine frames alone has nothing left to show and
    // becomes the placeholder.
    EXPECT_EQ(filter("  at morvik::Logging::LogInfo\n" + inGame), inGame);
    EXPECT_EQ(filter("at morvik::engine::World::RunFrame"), "(no stacktrace available)");
}

TEST_F(LoggingTest, LinesOfOtherThreadsArriveInTheNextFrame) {
    std::promise<void> written;
    engine::RunInBackground([&] {
        EngineLog::Write(LogKind::Error, "damaged bundle");
        written.set_value();
        return std::function<void()>();
    });
    // Makes sure the line has been written before Events is checked; otherwise an empty list would
    // prove nothing.
    written.get_future().wait();
    EXPECT_THAT(Events, ElementsAre());
    _world->RunFrame();
    EXPECT_THAT(Events, ElementsAre("Error|damaged bundle|trace"));
}

// Whoever restarts the session after a broken rule looks at this.
TEST_F(LoggingTest, OnlyErrorsThatNobodyCaughtCountAsUnhandled) {
    std::vector<bool> handled;
    const Subscription lines = EngineLog::Line.Subscribe([&](const engine::LogLine& line) {
        // The warning that comes before each exception is skipped, so two exceptions give two
        // flags.
        if (line.Kind == LogKind::Exception) handled.push_back(line.Handled);
    });
    Logging::LogException("Went on", GameLogicException("broken"));
    TaskManager::Run("buy", nullptr, []() -> Routine {
        throw GameLogicException("broken");
        // Never reached, but it makes the lambda a coroutine. Without it the exception would leave
        // the call itself, before TaskManager had a routine to run.
        co_return;
    }());
    // The exception passed to LogException counts as handled. The one that escaped the task does
    // not, although the task manager caught and logged it.
    EXPECT_THAT(handled, ElementsAre(true, false));
    EXPECT_THAT(Events, testing::Contains("Warning|Uncaught exception in task buy. Exception follows:"));
}

}  // namespace
}  // namespace morvik
