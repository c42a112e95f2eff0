/*
 * Lets a second officer change the alliance on the server while the player's own editor is open,
 * then saves and checks which value of each field holds.
 */
#include <gtest/gtest.h>

#include "server/alliance/alliances.h"
#include "server/game_server.h"
#include "tests/played_game.h"

namespace morvik {
namespace {

class AllianceSettingsTest : public PlayedGameTest {
protected:
    AllianceSettingsTest() {
        StartAsVeteran();
        // The alliance must be joined before a rank can be given, and the rank is there before the
        // page opens.
        Play("wait 1; server alliance join 1; tap :CollectBundleItemsDialog/Buttons/:GenericButton");
        Play("server alliance rank Coleader; wait 1; open alliance");
    }
    AllianceRecord& Alliance() { return *Alliances(_game->Server().World()).Find(1); }
    // Writes to the server's record and pushes it; the wait lets the client receive it before the
    // test saves.
    void AnotherOfficerSaves(const std::function<void(AllianceRecord&)>& change) {
        change(Alliance());
        Alliances(_game->Server().World()).PushData(Alliance());
        Play("wait 2");
    }
};

TEST_F(AllianceSettingsTest, TwoOfficersChangeWhatEachHasEdited) {
    const int32_t trophies = Alliance().TrophyRequirement;
    Play("tap Buttons/Settings; tap Trophies/IncreaseButton; tap Type/IncreaseButton");
    AnotherOfficerSaves([](AllianceRecord& alliance) {
        alliance.Name = "Moon Rabbits";
        alliance.TrophyRequirement = 4000;
        alliance.FeaturedMessage = "Titan at eight!";
    });
    Play("tap Save; wait 2");
    EXPECT_EQ(Alliance().Name, "Moon Rabbits");
    EXPECT_EQ(Alliance().FeaturedMessage, "Titan at eight!");
    // One tap adds 200 to the value the editor opened with, not to the 4000 that came in
    // meanwhile.
    EXPECT_EQ(Alliance().TrophyRequirement, trophies + 200) << "both have changed it: the later one holds";
    EXPECT_EQ(Alliance().Type, AllianceType::InviteOnly);

    Play("open featured-message; tap Viewing/Edit");
    AnotherOfficerSaves([](AllianceRecord& alliance) { alliance.FeaturedMessage = "At nine!"; });
    // Saved without an edit, so the other officer's message must stay.
    Play("tap Editing/Save; wait 2");
    EXPECT_EQ(Alliance().FeaturedMessage, "At nine!");
}

}  // namespace
}  // namespace morvik
