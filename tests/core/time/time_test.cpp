/*
 * Checks the timers and the server clock against a clock that the tests move by hand. The time
 * classes read the last sample of the monotonic clock, so time passes for them only when the clock
 * is advanced and then sampled again. The fixture also collects the info lines, which show how
 * each server time was judged.
 */
#include <gmock/gmock.h>

#include "core/support/logging.h"
#include "core/time/client_timer.h"
#include "core/time/game_time.h"
#include "core/time/real_timer.h"

namespace morvik {
namespace {

using testing::ElementsAre;

class TimeTest : public testing::Test, protected LogSink {
protected:
    TimeTest() {
        // The manual clock has to be in place before the sample is taken, or the first reading
        // would come from another clock.
        Clock::Use(_clock);
        Logging::UseSink(this);
        GameTime::Reset();
        SampleMonotonicClock();
    }
    ~TimeTest() override {
        // The sink is this very object, so it must be unregistered before it is gone.
        Logging::UseSink(nullptr);
        Clock::Use(nullptr);
    }

    // Moves the clock and takes the sample that makes the step visible to timers and GameTime.
    void Pass(double seconds) {
        _clock->Advance(seconds);
        SampleMonotonicClock();
    }

    void LogInfo(std::string_view message) override { _lines.emplace_back(message); }
    void LogWarning(std::string_view) override {}
    void LogException(std::string_view, const std::exception&) override {}

    std::shared_ptr<ManualClock> _clock = std::make_shared<ManualClock>();  // starts at 1000 s
    std::vector<std::string> _lines;
};

TEST_F(TimeTest, StopwatchesStandStillWithinAFrame) {
    const RealTimer timer = RealTimer::Start();
    // Starts half a second in the future, so after 2000 ms it has run for 1500.
    const RealTimer later = RealTimer::StartWithOffset(500);
    _clock->Advance(2);
    EXPECT_EQ(timer.ElapsedMillis(), 0);
    SampleMonotonicClock();
    EXPECT_EQ(timer.ElapsedMillis(), 2000);
    EXPECT_EQ(later.ElapsedMillis(), 1500);
    EXPECT_EQ(later.MillisBehind(timer), 500);
    EXPECT_GT(RealTimer().ElapsedMillis(), 30'000);
    EXPECT_FALSE(RealTimer().Active());
}

TEST_F(TimeTest, ALoginMovesTheServerClockOnlyWhenItHasTo) {
    EXPECT_FALSE(GameTime::ServerTimeSynced());
    EXPECT_EQ(GameTime::ServerTimeMillis(), MonotonicClockMillis());

    // The clock stands at 1000 s, which makes the offset 4000. The first time is taken over
    // although it comes from a login, as there is none to keep.
    GameTime::UpdateClientServerTimeDiff(5000, true);
    Pass(10.678);
    EXPECT_EQ(GameTime::ServerTimeSeconds(), 5010);
    EXPECT_NEAR(GameTime::ServerTimePartialSecond(), 0.678f, 1e-6);
    // 5012 against the clock's 1010 whole seconds gives 4002. A login that differs by 2 is logged
    // but not applied, so the time stays at 5010.
    GameTime::UpdateClientServerTimeDiff(5012, true);
    EXPECT_EQ(GameTime::ServerTimeSeconds(), 5010);
    // Without the login flag the change is applied: 5013 - 1010 = 4003, which is 3 more than the
    // 4000 still in force.
    GameTime::UpdateClientServerTimeDiff(5013, false);
    EXPECT_EQ(GameTime::ServerTimeSeconds(), 5013);
    GameTime::ForceResyncOnNextLogin();
    // The request above lets this login through, though it differs by 2 like the one that was
    // refused.
    GameTime::UpdateClientServerTimeDiff(5015, true);
    EXPECT_EQ(GameTime::ServerTimeSeconds(), 5015);
    EXPECT_THAT(_lines, ElementsAre("Server time offset: 4000", "Server time offset: 4002",
                                    "Offset change: 2 (not applied)", "Server time offset: 4003", "Offset change: 3",
                                    "Server time offset: 4005", "Offset change: 2"));
}

TEST_F(TimeTest, WaitingActionsRunOnceInTheirOrder) {
    std::vector<int32_t> ran;
    const auto action = [&](int32_t number) { return [&ran, number] { ran.push_back(number); }; };
    const Subscription first = GameTime::InvokeWhenServerTimeAvailable(action(1));
    Subscription dropped = GameTime::InvokeWhenServerTimeAvailable(action(2));
    const Subscription third = GameTime::InvokeWhenServerTimeAvailable(action(3));
    dropped.Cancel();
    EXPECT_THAT(ran, ElementsAre());
    GameTime::UpdateClientServerTimeDiff(5000, false);
    // The second update must not run the actions again. The fourth action comes when the time is
    // already known and runs at once.
    GameTime::UpdateClientServerTimeDiff(5001, false);
    const Subscription late = GameTime::InvokeWhenServerTimeAvailable(action(4));
    EXPECT_THAT(ran, ElementsAre(1, 3, 4));
}

TEST_F(TimeTest, CountsDownOnTheServerClock) {
    GameTime::UpdateClientServerTimeDiff(5000, false);
    const ClientTimer timer(60);
    Pass(59);
    EXPECT_TRUE(timer.Ticking());
    EXPECT_EQ(timer.SecondsLeft(), 1);
    // 64 of 60 seconds have now passed, and the rest stays at 0 instead of going negative.
    Pass(5);
    EXPECT_TRUE(timer.Finished());
    EXPECT_EQ(timer.SecondsLeft(), 0);
    EXPECT_TRUE(ClientTimer(0).Finished());
}

TEST(GameTime, CountsFromTheYear2000) {
    using namespace std::chrono;
    const GameTime::DateTime date = sys_days(2026y / March / 1) + 12h;
    // From 2000 to March 1, 2026 are 26 * 365 + 7 leap days + 59 = 9556 days; 9556 * 86400 + 43200
    // = 825681600.
    EXPECT_EQ(GameTime::GameTimeToDateTime(825'681'600), date);
    // Parts of a second are dropped, not rounded.
    EXPECT_EQ(GameTime::DateTimeToGameTime(date + 999ms), 825'681'600);
}

}  // namespace
}  // namespace morvik
