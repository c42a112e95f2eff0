/*
 * Joins two streams of log lines. The game's own lines enter through the sink methods, which write
 * them to the engine's log; the lines that this log announces, whoever wrote them, enter through
 * OnLogMessage(). The work is divided so that a line is not reported twice: the sink methods pass
 * on info lines and track warnings, while OnLogMessage() makes the breadcrumbs of warnings and
 * handles errors. Tracker and debug switch are shared by the whole process and can be set before
 * Initialize().
 */
#include "client/runtime/logging_service.h"

#include "client/runtime/cached_pref.h"
#include "client/runtime/inject.h"
#include "client/services/event_log/crash_reporting.h"
#include "core/support/errors.h"
#include "engine/device/device.h"

namespace morvik {

using engine::EngineLog;

COMPONENT_FIELDS(LoggingService) = {};

namespace {

constexpr std::string_view NoStackTrace = "(no stacktrace available)";

CachedPrefBool LoggingEnabled("debug_logging_enabled", false);
LoggingService::LogTracker Tracker;

void Track(LogKind kind, std::string_view message, std::string_view stackTrace = {}) {
    // Lines that come while no tracker is set are dropped, not kept for a later one.
    if (Tracker) Tracker(kind, message, stackTrace);
}

// An error made only to be reported.
class CrashException : public Exception {
public:
    CrashException(const std::string& name, const std::string& reason, std::string stackTrace)
        : Exception(name + ": " + reason), _stackTrace(std::move(stackTrace)) {}
    std::string StackTrace() const override { return _stackTrace; }

private:
    std::string _stackTrace;
};

}  // namespace

bool LoggingService::Debug() { return LoggingEnabled.Value(); }

void LoggingService::SetDebug(bool debug) {
    LoggingEnabled.SetValue(debug);
    ResetLoggerLevel();
}

void LoggingService::ResetLoggerLevel() { EngineLog::SetFilter(Debug() ? LogKind::Log : LogKind::Warning); }

void LoggingService::UseTracker(LogTracker tracker) { Tracker = std::move(tracker); }

void LoggingService::Initialize() {
    ResetLoggerLevel();
    _lines = EngineLog::Line.Subscribe([this](const engine::LogLine& line) { OnLogMessage(line); });
    Logging::UseSink(this);
    ZorSingletonBehavior::Initialize();
}

void LoggingService::OnDestroyed() {
    if (IsInitialized()) Logging::UseSink(nullptr);  // otherwise a later one, which removes itself
}

// Info lines of the game always reach the device's log; those that others write there depend on the switch.
void LoggingService::LogInfo(std::string_view message) {
    // Opened for this one line, since the filter stands at Warning while the switch is off.
    EngineLog::SetFilter(LogKind::Log);
    EngineLog::Write(LogKind::Log, message);
    ResetLoggerLevel();
    CrashReporting::Log("Log: " + std::string(message));
    Track(LogKind::Log, message);
}

void LoggingService::LogWarning(std::string_view message) {
    EngineLog::Write(LogKind::Warning, message);
    // Tracked here because OnLogMessage() gives warnings to the crash reporter only; one written
    // straight to the engine's log is not tracked.
    Track(LogKind::Warning, message);
}

void LoggingService::LogException(std::string_view message, const std::exception& exception) {
    LogWarning(std::string(message) + ". Exception follows:");
    EngineLog::WriteException(exception, true);
}

void LoggingService::LogToCrashlytics(LogKind kind, std::string_view message, std::string_view stackTrace) {
    CrashReporting::Log(NameOf(kind) + ": " + std::string(message));
    if (!stackTrace.empty()) CrashReporting::Log(stackTrace);
}

void LoggingService::OnLogMessage(const engine::LogLine& line) {
    // LogInfo() has passed its own lines on already; info lines of others go no further.
    if (engine::Device::Current().Quitting || line.Kind == LogKind::Log) return;
    if (line.Kind == LogKind::Warning) return LogToCrashlytics(line.Kind, line.Message, {});

    const std::string stackTrace = FilterOutInnerLoggingClasses(line.StackTrace);
    Track(line.Kind, line.Message, stackTrace);
    LogToCrashlytics(line.Kind, line.Message, stackTrace);
    if (line.Kind == LogKind::Exception) return;

    const std::string kind = NameOf(line.Kind);
    // Without a trace the message takes the place of the name: message M of kind K reads "M: K",
    // otherwise "K: M".
    CrashReporting::LogException(stackTrace == NoStackTrace
                                     ? CrashException(line.Message, kind, line.Message + "\n" + stackTrace)
                                     : CrashException(kind, line.Message, stackTrace));
}

std::string LoggingService::FilterOutInnerLoggingClasses(std::string_view stackTrace) {
    while (!stackTrace.empty()) {
        std::string_view line = stackTrace.substr(0, stackTrace.find('\n'));
        const size_t length = line.size();
        line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
        if (line.starts_with("at ")) line.remove_prefix(3);
        // Only leading frames go: the first foreign line, even a blank one, ends the search.
        if (!line.starts_with("morvik::engine::") && !line.starts_with("morvik::Logging")) break;
        // The 1 is for the line break, which the last line may lack: a first line of 32 characters
        // takes 33 away.
        stackTrace.remove_prefix(std::min(length + 1, stackTrace.size()));
    }
    return std::string(stackTrace.empty() ? NoStackTrace : stackTrace);
}

}  // namespace morvik
