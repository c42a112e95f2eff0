#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "core/support/event.h"

namespace morvik {

// What goes into crash reports. Until the service has started the newest calls are kept; the first call after that
// delivers them in their order. From any thread. Never give it a token or a code.
class CrashReporting {
public:
    static constexpr size_t CacheLimit = 100;
    static constexpr const char* InitializationErrorMessage = "Must Initialize Fabric before using singleton";

    static void Log(std::string_view message);
    static void SetCustomKey(std::string_view key, std::string_view value);
    static void SetUserId(std::string_view identifier);
    static void LogException(const std::exception& exception);  // one that was handled

    // The service is broken, and only a new start of the app mends it. With the reason, for the conductor.
    static inline Event<std::string> RestartWanted;

    static void Reset();  // as in a new process
};

}  // namespace morvik
