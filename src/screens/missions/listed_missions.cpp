// Which missions are listed, and in which order.

#include <algorithm>
#include <tuple>

#include "client/content/story/tutorial_steps.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/missions_state.h"
#include "rules/state/game_progress.h"
#include "screens/missions/missions_activity.h"

namespace morvik {

namespace {

// Thins out the completed missions while the tutorial teaches collecting. At CollectMissionMenu
// the first completed one stays, to be tapped. With nothing completed, or at a step other than the
// two tested here, the list is left as it is.
void HideForTutorial(std::vector<ListedMission>& missions, std::string_view stepId) {
    const auto first = std::ranges::find_if(missions, &ListedMission::Completed);
    const bool keepsOne = stepId == TutorialSteps::CollectMissionMenu;
    if (first == missions.end() || (!keepsOne && stepId != TutorialSteps::CollectMission)) return;
    // A copy, because erase_if moves the elements while it runs and would change what first points
    // to.
    const std::string kept = keepsOne ? first->TrackId : "";
    std::erase_if(missions, [&](const ListedMission& mission) { return mission.Completed && mission.TrackId != kept; });
}

// Hard provinces; the campaign's maps by their goals; what can be claimed; the rest, the richest first.
std::tuple<int32_t, int32_t> PlaceInList(const ListedMission& mission) {
    if (mission.IsHardProvince()) return {0, 0};
    // The order of the values in MissionGoal decides the order in the list.
    if (mission.TracksSeasonProgress) return {1, static_cast<int32_t>(mission.Definition->Goal)};
    // Negated so that an ascending sort puts the highest first: 50 and 20 become -50 and -20.
    return {mission.Completed ? 2 : 3, -mission.EstimatedDifficulty};
}

}  // namespace

ListedMission ListedMission::Of(const ActiveMissionState& mission) {
    ListedMission listed{mission.TrackId,
                         mission.Definition(),
                         mission.Completed(),
                         mission.ProgressAmount(),
                         mission.GoalAmount(),
                         mission.EstimatedDifficultyBasedOnRewards(),
                         mission.TracksSeasonProgress()};
    // Other missions keep the default season and difficulty, and CurrentLevel works with those.
    if (!listed.TracksSeasonProgress) return listed;
    listed.ShouldUseMissionProgress = mission.ShouldUseMissionProgress();
    listed.TrackedSeason = mission.TrackedSeason();
    listed.TrackedLevelDifficulty = mission.TrackedLevelDifficulty();
    return listed;
}

LevelId ListedMission::CurrentLevel(const GameProgress& progress) const {
    return progress.Map->GetCurrentLevelId(TrackedSeason, TrackedLevelDifficulty);
}

int32_t ListedMission::ProvinceNumber(const GameProgress& progress) const {
    const MapConfiguration& map = *progress.Config->Map;
    // Counts from 1 for display. A hard province is found through its goal: an amount of 10 looks
    // up row 9, the tenth hard level, and takes that level's province.
    return 1 + map.GetProvinceIndex(
                   IsHardProvince()
                       ? RowOrLast(map.Levels(TrackedSeason, LevelDifficultyMode::Hard), GoalAmount - 1)->ProvinceId
                       : CurrentLevel(progress).ProvinceId);
}

std::vector<ListedMission> ListMissions(const GameProgress& progress, MapSeasons activeMapSeason,
                                        std::string_view tutorialStepId) {
    std::vector<ListedMission> missions;
    for (const ActiveMissionState* mission : progress.Missions->GetActiveMissions())
        missions.push_back(ListedMission::Of(*mission));
    // Runs before the sort, so the completed mission that is kept is the first in the order of
    // GetActiveMissions.
    HideForTutorial(missions, tutorialStepId);

    const MapConfiguration& map = *progress.Config->Map;
    const bool hardMode = map.IsHardModeOpen(*progress.Map, activeMapSeason);
    // With hard mode open, the map's own entry added below stands for the unfinished hard
    // provinces. Completed ones stay, as their reward is still to be claimed.
    if (hardMode)
        std::erase_if(missions,
                      [](const ListedMission& mission) { return mission.IsHardProvince() && !mission.Completed; });
    // Has to be stable: all hard provinces share the place {0, 0} and keep the order they came in.
    std::ranges::stable_sort(missions, {}, PlaceInList);

    // Puts an entry without a definition at the top, which serves only as a way to the map. There
    // is none if the map has no levels or its last level is completed.
    const auto leadWithMap = [&](LevelDifficultyMode difficulty) {
        const MapConfiguration::LevelList& levels = map.Levels(MapSeasons::Season1, difficulty);
        if (levels.empty() || progress.Map->IsLevelCompleted(levels.back()->Id)) return;
        missions.insert(missions.begin(), ListedMission{.TrackedLevelDifficulty = difficulty});
    };
    // Each call inserts at the very front, so the normal map, added last, ends up above the hard
    // one. Both come after the sort, which would otherwise move them.
    if (hardMode) leadWithMap(LevelDifficultyMode::Hard);
    leadWithMap(LevelDifficultyMode::Normal);
    return missions;
}

}  // namespace morvik
