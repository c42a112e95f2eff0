#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(LogKind, Error, Assert, Warning, Log, Exception)

// Where the lines of Logging go. The client fills it in; in the rules and the server it may stay empty.
class LogSink {
public:
    virtual ~LogSink() = default;
    virtual void LogInfo(std::string_view message) = 0;
    virtual void LogWarning(std::string_view message) = 0;
    virtual void LogException(std::string_view message, const std::exception& exception) = 0;
};

// The one entry point for log lines. Any code may call it, the rules included.
class Logging {
public:
    static void LogInfo(std::string_view message);
    static void LogWarning(std::string_view message);
    static void LogException(std::string_view message, const std::exception& exception);

    // The sink stays the caller's; none drops all lines.
    static void UseSink(LogSink* sink);
};

}  // namespace morvik
