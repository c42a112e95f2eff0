#pragma once

#include <memory>

#include "core/support/clock.h"
#include "core/time/game_time.h"

namespace morvik {

// While it lives, the server's time is what the test says.
class ServerClock {
public:
    explicit ServerClock(int64_t time) {
        Clock::Use(std::make_shared<ManualClock>());
        Set(time);
    }
    ~ServerClock() {
        Clock::Use(nullptr);
        GameTime::Reset();
    }

    void Set(int64_t time) { GameTime::UpdateClientServerTimeDiff(time, false); }
    void Pass(int64_t seconds) { Set(GameTime::ServerTimeSeconds() + seconds); }
};

}  // namespace morvik
