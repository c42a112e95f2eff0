/*
 * Runs the game off screen, once from each of two scenes, and checks that it ends well and has
 * logged its connection to the main service.
 */
#include "app/game.h"

#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

// Ends the game as soon as it is connected.
class GameTest : public testing::TestWithParam<const char*> {};

TEST_P(GameTest, ConnectsFromEveryScene) {
    const ScratchFolder folder;
    engine::Folders::Use("", folder.Path);
    bool connected = false;
    // The message has to match the game's log word for word, as it is the only sign of the
    // connection that the test looks at.
    const Subscription log = engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) {
        if (line.Message != "Connected to main service") return;
        connected = true;
        engine::Device::Current().Quitting = true;
    });
    Options options;
    options.OffScreen = true;
    // Bounds a run that does not connect, so that it fails instead of going on.
    options.Frames = 1200;
    options.Scene = GetParam();
    EXPECT_EQ(RunGame(options), 0);
    EXPECT_TRUE(connected);
    // Quitting and the folders belong to the whole process; left as they are, they would reach
    // into the next scene's run.
    engine::Device::Current().Quitting = false;
    engine::Folders::Use("", "");
}

INSTANTIATE_TEST_SUITE_P(Scenes, GameTest, testing::Values("Boot", "Main"));

}  // namespace
}  // namespace morvik
