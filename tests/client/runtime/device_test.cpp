/*
 * Cached preferences, screen measurements and game time are tested against replaced globals: a
 * store in memory, a device with chosen sizes and a clock moved by hand. Those globals are shared
 * by the whole process, so each test undoes its replacement at the end.
 */
#include <gtest/gtest.h>

#include "client/runtime/cached_pref.h"
#include "client/runtime/device_info.h"
#include "client/runtime/md5_core.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "core/support/errors.h"
#include "core/time/real_timer.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"

namespace morvik {
namespace {

using engine::Preferences;

TEST(CachedPref, ReadsOnceAndWritesOnlyWhatIsNew) {
    Preferences::Use(Preferences::InMemory());
    Preferences& store = Preferences::Current();

    store.SetInt("flag", 2);
    // A stored value beats the default, and being nonzero is not enough to read as true: 2 gives
    // false here.
    EXPECT_FALSE(CachedPrefBool("flag", true).Value());
    EXPECT_TRUE(CachedPrefBool("absent", true).Value());
    store.SetString("seen", "12x");
    CachedPrefLong seen("seen", 5);
    EXPECT_THROW(seen.Value(), FormatException);
    // The failed read left nothing cached, so the same object picks up the new text. The number
    // lies below the 32-bit range.
    store.SetString("seen", "-3000000000");
    EXPECT_EQ(seen.Value(), -3'000'000'000);

    CachedPrefInt count("count", 0);
    count.SetValue(0);  // nothing is known of it yet
    EXPECT_TRUE(store.Has("count"));
    // Changed behind the cache. Setting 0 again equals the cached 0, so nothing is written and the
    // 7 survives; setting 1 differs and overwrites it.
    store.SetInt("count", 7);
    count.SetValue(0);
    EXPECT_EQ(store.GetInt("count", -1), 7);
    count.SetValue(1);
    EXPECT_EQ(CachedPrefInt("count", 0).Value(), 1);
    Preferences::Use(nullptr);
}

TEST(DeviceInfo, TellsTheShapeOfTheScreen) {
    struct Case {
        Vector2 Size;
        float DotsPerInch;
        bool Tall, Wide, WiderThanDefault, Tablet;
        float Density, Tallness;
    };
    // Density is the smaller of width / 1080 and height / 1920: 1600 x 2560 gives 1.48 and 1.33,
    // hence 4/3. Tallness is the aspect ratio divided by 16:9, but at least 1: 2340 / 1080 /
    // 1.7778 = 1.21875, while 1600 x 2560 would give 0.9 and is raised to 1. The last case has no
    // dots per inch and must still be told to be a tablet.
    for (const Case& c : {Case{{1080, 2340}, 400, true, false, false, false, 1, 1.21875f},
                          Case{{1600, 2560}, 320, false, false, true, true, 4.0f / 3, 1},
                          Case{{540, 1200}, 160, true, false, false, false, 0.5f, 1.25f},
                          Case{{768, 1024}, 0, false, true, true, true, 1024.0f / 1920, 1}}) {
        engine::Device::Current().ScreenSize = c.Size;
        engine::Device::Current().DotsPerInch = c.DotsPerInch;
        EXPECT_EQ(DeviceInfo::IsTallDisplay(), c.Tall) << c.Size.x;
        EXPECT_EQ(DeviceInfo::IsWideDisplay(), c.Wide) << c.Size.x;
        EXPECT_EQ(DeviceInfo::IsWiderThanDefault(), c.WiderThanDefault) << c.Size.x;
        EXPECT_EQ(DeviceInfo::IsTablet(), c.Tablet) << c.Size.x;
        EXPECT_FLOAT_EQ(DeviceInfo::PixelDensityComparedToFullHd(), c.Density);
        EXPECT_FLOAT_EQ(DeviceInfo::TallnessComparedToFullHd(), c.Tallness);
    }
    engine::Device::Current() = engine::Device::OfThisMachine();
    EXPECT_EQ(MD5Core::GetHashString("abc"), "900150983CD24FB0D6963F7D28E17F72");
}

TEST(TimeProvider, FramesStandStillInTheBackgroundAndStopwatchesGoOn) {
    const auto clock = std::make_shared<ManualClock>(0.1);
    Clock::Use(clock);
    {
        // The inner scope ends the world while the manual clock is still in use.
        engine::World world;
        const TimeProvider& provider = TimeProvider::Instance();
        const RealTimer timer = RealTimer::Start();
        const int64_t start = provider.TimeMillis();
        clock->TimeScale = 2;
        world.RunFrame();
        world.PauseApp(true);
        clock->Advance(60);
        // Time spent in the background is not seen until the app resumes: still the 100 ms of the
        // one frame, then 100 + 60,000.
        EXPECT_EQ(timer.ElapsedMillis(), 100);
        world.PauseApp(false);
        EXPECT_EQ(timer.ElapsedMillis(), 60'100);
        EXPECT_EQ(provider.TimeMillis() - start, 60'100);
        EXPECT_NEAR(provider.UnscaledTimeSinceStartup(), 0.1, 1e-9);
        // Frame time leaves out the pause. One step of 0.1 at a time scale of 2 makes 0.2 scaled.
        EXPECT_NEAR(provider.ScaledTimeSinceStartup(), 0.2, 1e-9);
    }
    Clock::Use(nullptr);
}

}  // namespace
}  // namespace morvik
