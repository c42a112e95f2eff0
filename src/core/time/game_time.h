#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

#include "core/support/event.h"

namespace morvik {

// The server's time: its time at the last synchronisation and what the monotonic clock has counted since. It is the
// time base of every rule and of every count-down on screen. Main thread only.
class GameTime {
public:
    using DateTime = std::chrono::sys_seconds;  // UTC

    // Game time counts whole seconds from here.
    static constexpr DateTime ReferenceDate = std::chrono::sys_days(std::chrono::year(2000) / 1 / 1);

    // Until the first synchronisation: the time since the device was started.
    static int64_t ServerTimeMillis();
    static int64_t ServerTimeSeconds() { return ServerTimeMillis() / 1000; }
    static float ServerTimePartialSecond();  // how much of the running second has passed, 0 to 0.999
    static bool ServerTimeSynced();

    // Calls the action once: now, or at the first synchronisation unless the subscription has ended before.
    static Subscription InvokeWhenServerTimeAvailable(std::function<void()> action);

    // The server told its time. The answer to a login moves the clock only the first time and after
    // ForceResyncOnNextLogin(), so that a short loss of the connection does not make count-downs jump.
    static void UpdateClientServerTimeDiff(int64_t serverTimeSeconds, bool viaLogin);
    static void ForceResyncOnNextLogin();

    static constexpr DateTime GameTimeToDateTime(int64_t gameTime) {
        return ReferenceDate + std::chrono::seconds(gameTime);
    }
    template <class Duration>
    static constexpr int64_t DateTimeToGameTime(std::chrono::sys_time<Duration> dateTime) {
        return std::chrono::duration_cast<std::chrono::seconds>(dateTime - ReferenceDate).count();
    }

    // As when the process starts; for tests.
    static void Reset();
};

}  // namespace morvik
