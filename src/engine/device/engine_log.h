#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "core/support/event.h"
#include "core/support/logging.h"

namespace morvik::engine {

struct LogLine {
    std::string Message;
    std::string StackTrace;  // for errors: that of the error, or of the call that wrote the line
    LogKind Kind;
    bool Handled = false;
};

// The device's log. A line passes when its kind is not more verbose than the filter; only such lines reach the hooks.
// Any thread may write; the hooks run on the main thread, for lines of others at the start of the next frame. A line
// that is written from inside a hook reaches the log but no hook.
class EngineLog {
public:
    static LogKind Filter();
    static void SetFilter(LogKind mostVerbose);

    static void Write(LogKind kind, std::string_view message, std::string_view stackTrace = {});
    // "GameLogicException: Assertion failed (GameTimer:56)", with the error's own stack trace. `handled`: somebody
    // caught it and goes on; otherwise it escaped from what it belongs to.
    static void WriteException(const std::exception& exception, bool handled = false);
    static void WriteCurrentException();  // inside a catch block

    static Event<LogLine> Line;

private:
    static void Write(const LogLine& line);
    static void CallHooks(const LogLine& line);
};

}  // namespace morvik::engine
