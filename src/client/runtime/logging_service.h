#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "client/runtime/zor_behaviour.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"

namespace morvik {

// Carries the lines of Logging into the device's log, to the crash reporter and into the list of client events for the
// server, and turns errors that anybody logs into crash reports. One for the whole process.
class LoggingService : public ZorSingletonBehavior, private LogSink {
public:
    // Extra detail for developers; kept on the device under "debug_logging_enabled". With it, plain info lines of the
    // engine's log are shown too.
    static bool Debug();
    static void SetDebug(bool debug);
    static void ResetLoggerLevel();

    // Adds a line to the client events: (kind, message, stack trace or nothing).
    using LogTracker = std::function<void(LogKind, std::string_view, std::string_view)>;
    static void UseTracker(LogTracker tracker);

    // Breadcrumbs for the crash reporter only.
    static void LogToCrashlytics(LogKind kind, std::string_view message, std::string_view stackTrace);

    // Without the leading frames that belong to the engine and to logging itself; never empty.
    static std::string FilterOutInnerLoggingClasses(std::string_view stackTrace);

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    void LogInfo(std::string_view message) override;
    void LogWarning(std::string_view message) override;
    void LogException(std::string_view message, const std::exception& exception) override;
    void OnLogMessage(const engine::LogLine& line);

    Subscription _lines;

    COMPONENT(LoggingService, ZorSingletonBehavior)
};

}  // namespace morvik
