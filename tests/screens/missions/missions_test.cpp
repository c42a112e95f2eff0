/*
 * Tests the mission list and the daily missions on the game of a veteran, whose progress already
 * holds completed missions and active dailies. The list test calls ListMissions directly on the
 * current state, while the others change the dailies, either by letting time pass with the server
 * away or by handing new ids to the mission manager. Results are read back from the progress and
 * not from the screen.
 */
#include <gtest/gtest.h>

#include "client/missions/challenge_season_mission_manager.h"
#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "engine/scene/world.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/missions_activity.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {
namespace {

class MissionScreensTest : public PlayedGameTest {
protected:
    MissionScreensTest() {
        StartAsVeteran();
        Play("wait 3");
    }
    // Asks the progress manager anew on every call, so a check after a step sees the progress that
    // is current by then.
    static const GameProgress& State() { return ScreensOfTour().ProgressManager().CurrentProgress(); }
    static std::vector<std::string> Dailies() {
        std::vector<std::string> ids;
        for (const auto* track : State().Missions->GetChallengeSeasonMissionTracks(ChallengeSeasonMissionType::Daily))
            ids.push_back(track->Id);
        return ids;
    }
    static ChallengeSeasonMissionManager& Driver() {
        return *engine::World::Current().FindFirst<ChallengeSeasonMissionManager>();
    }
};

TEST_F(MissionScreensTest, TheMapsLeadTheListAndTheOnboardingHidesWhatIsCompleted) {
    const auto list = [](const char* step) { return ListMissions(State(), MapSeasons::Season1, step); };
    const std::vector<ListedMission> missions = list("");
    // The two leading entries stand for the maps themselves, normal before hard, and have no
    // mission definition.
    EXPECT_FALSE(missions[0].Definition || missions[1].Definition);
    EXPECT_EQ(missions[0].TrackedLevelDifficulty, LevelDifficultyMode::Normal);
    EXPECT_EQ(missions[1].TrackedLevelDifficulty, LevelDifficultyMode::Hard);
    EXPECT_EQ(std::ranges::count_if(missions, &ListedMission::IsHardProvince), 0);
    // Skips the leading entries that track the season. From the first other mission on, the
    // completed ones must form one block in front of those still open.
    const auto others = std::ranges::find(missions, false, &ListedMission::TracksSeasonProgress);
    EXPECT_TRUE(
        std::is_partitioned(others, missions.end(), [](const ListedMission& mission) { return mission.Completed; }));

    // More than one completed mission is needed here, or the smaller counts for the two onboarding
    // steps below would not show that anything was hidden.
    EXPECT_GT(std::ranges::count_if(missions, &ListedMission::Completed), 1);
    EXPECT_EQ(std::ranges::count_if(list("collect_mission_open_menu"), &ListedMission::Completed), 1);
    EXPECT_EQ(std::ranges::count_if(list("collect_mission"), &ListedMission::Completed), 0);
}

TEST_F(MissionScreensTest, EachDayHasItsDailiesAlsoAfterALostConnection) {
    ASSERT_EQ(Dailies().size(), 3u);
    const int64_t end = State().Missions->ChallengeSeasonDailyMissionsEndTime;
    // The day ends while the server is down, so the client cannot get new dailies at that moment.
    // It has to catch up after the server is back.
    Play("wait 30; server stop; skip 1d; wait 2; server start; wait 15");
    // The new end is exactly one day of 86400 seconds after the old one. It does not shift by the
    // time spent offline or waiting.
    EXPECT_EQ(State().Missions->ChallengeSeasonDailyMissionsEndTime, end + 86400);
}

TEST_F(MissionScreensTest, AllWithdrawnDailiesGiveTheirPointsAndOldAnswersAreIgnored) {
    const std::vector<std::string> before = Dailies();
    const int64_t end = State().Missions->ChallengeSeasonDailyMissionsEndTime;
    // Picks an id that differs from the active one at that place: if the first daily is already
    // daily_food, daily_iron is used. Otherwise nothing would be withdrawn.
    const auto other = [&](size_t i, const char* id, const char* orElse) { return before[i] == id ? orElse : id; };
    const std::vector<std::string> next = {other(0, "daily_food", "daily_iron"), other(1, "daily_xp", "daily_loot"),
                                           before[2]};
    // The current time lies before the known end of the dailies, which marks this list as an old
    // answer, so the active ones must stay.
    Driver().UpdateActiveDailies(next, State().Time);
    EXPECT_EQ(Dailies(), before);

    // Finished behind the server's back: no frame runs after this.
    for (const size_t i : {0, 1}) State().Missions->ChallengeSeasonDailyMissions.Item(before[i])->Index = 1;
    // The same list with the known end time is accepted. The two finished dailies are missing from
    // it, so they are withdrawn and pay out now.
    Driver().UpdateActiveDailies(next, end);
    EXPECT_EQ(State().ChallengeSeason->PointsPending, 60);
    // The daily that stays moves to the front, and the new ones follow in the order of the list.
    EXPECT_EQ(Dailies(), (std::vector{next[2], next[0], next[1]}));
}

}  // namespace
}  // namespace morvik
