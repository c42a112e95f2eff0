/*
 * Drives the map screen of a played game and checks that the chest of a newly unlocked province
 * can be tapped, first on the world map and then inside the province. The game state builds up
 * over the loops: a province is donated once, then looked at on three screen sizes before the next
 * one is donated. ExpectInReach does the measuring after the scripted steps have brought up the
 * right screen.
 */
#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/targets.h"
#include "engine/device/device.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_activity.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {
namespace {

class MapChestsTest : public PlayedGameTest {
protected:
    MapChestsTest() { Start(); }

    static void ExpectInReach(const std::string& chest, const std::string& where) {
        const auto found = targets::Find(chest);
        // A failed ASSERT returns from this helper alone, so the test goes on with its next step
        // and can report further places.
        ASSERT_EQ(found.size(), 1u) << where;
        const Vector2 screen = engine::Device::Current().ScreenSize;
        for (const Vector3 corner : found[0]->Transform().WorldCorners())
            EXPECT_TRUE(Rect(0, 0, screen.x, screen.y).Contains(corner.XY())) << where;
        // Corners on the screen are not enough: another object could still lie over the chest and
        // take the tap.
        EXPECT_EQ(targets::WhatCovers(*found[0]), "") << where;
    }
};

TEST_F(MapChestsTest, TheLatestIsInReachAsSoonAsTheMapOpens) {
    GameProgressManager& manager = ScreensOfTour().ProgressManager();
    const MapConfiguration& map = *manager.CurrentProgress().Config->Map;
    Play("complete-tutorials Season2Available");
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        const std::string name = NameOf(season);
        const auto provinces = map.Provinces(season, LevelDifficultyMode::Normal).Keys().ToList();
        for (const std::string& province : provinces) {
            Play("server donate nextProvince 1 mapSeasonContext " + name + "; wait 0.5");
            for (const std::string screen : {"1080x1920", "1080x2340 notch", "1536x2048"}) {
                // The same map activity serves the whole test, so it is reset before the map is
                // opened again.
                ScreensOfTour().Screen<MapActivity>().ResetToCurrentProvince();
                Play("screen " + screen + "; open map " + name + "; wait 1");
                ExpectInReach("Sign_" + province + "/Chest", province + " on " + screen);
                Play("open province " + province + "; wait 1");
                ExpectInReach(":MapLevelButton/Chest", "within " + province + " on " + screen);
                Play("back; wait 1");
            }
        }
    }
}

}  // namespace
}  // namespace morvik
