/*
 * Binds a mission to its definition and answers questions about its amounts, its rewards and the
 * season map it follows. Init must come first, since the definition and the game progress are not
 * among the written members. The season questions all go through MapTrackedBy, so they can't
 * disagree about which goals have a map.
 */
#include "rules/missions/active_mission_state.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/missions/missions_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(ActiveMissionState) = {MEMBER(_currentAmount), MEMBER(_uniqueIdHistory, Optional)};

void ActiveMissionState::Init(GameProgress& progress, std::string trackId, const MissionDefinition& definition) {
    _progress = &progress;
    TrackId = std::move(trackId);
    // Shares ownership of the whole configuration but points at the one definition inside it, so
    // the definition stays valid as long as this mission holds it.
    _definition = {progress.Config, &definition};
}

const MissionDefinition& ActiveMissionState::Definition() const { return Present(_definition); }

int32_t ActiveMissionState::GoalAmount() const { return Definition().GoalAmount; }
int32_t ActiveMissionState::ProgressAmount() const { return std::min(_currentAmount, GoalAmount()); }
// With a goal of 5, an amount of 7 gives 5 as progress and 2 here; an amount of 3 gives 3 and 0.
int32_t ActiveMissionState::ResidualAmount() const { return std::max(_currentAmount - GoalAmount(), 0); }

int32_t ActiveMissionState::GetTotalGoldValue() const {
    int32_t value = Definition().GoldReward;
    for (const EntityIdWithAmount& entity : Definition().Entities)
        value += GetGoldValue(entity, *_progress->Config, true);
    return value;
}

namespace {

struct TrackedMap {
    MapSeasons Season;
    LevelDifficultyMode Difficulty;
};

std::optional<TrackedMap> MapTrackedBy(const MissionDefinition& mission) {
    using enum MapSeasons;
    using enum LevelDifficultyMode;
    // Looks for the part anywhere in the province id, and letter case matters.
    const auto provinceHas = [&](std::string_view part) { return mission.RequiredProvince.find(part) != part.npos; };
    switch (mission.Goal) {
        case MissionGoal::CompleteSeason1Levels: return TrackedMap{Season1, Normal};
        case MissionGoal::CompleteSeason1HardModeLevels: return TrackedMap{Season1, Hard};
        case MissionGoal::CompleteSeason2Levels: return TrackedMap{Season2, Normal};
        case MissionGoal::CompleteSeason2HardModeLevels: return TrackedMap{Season2, Hard};
        case MissionGoal::KillSpecificPveEnemy:
            // An id with both "s2" and "hardmode" gives Season2 and Hard; one with neither, or an
            // empty one, gives Season1 and Normal.
            return TrackedMap{provinceHas("s2") ? Season2 : Season1, provinceHas("hardmode") ? Hard : Normal};
        default: return {};
    }
}

TrackedMap RequireTrackedMap(const ActiveMissionState& mission) {
    if (const std::optional<TrackedMap> map = MapTrackedBy(mission.Definition())) return *map;
    // Callers that can't be sure of the goal ask TracksSeasonProgress first.
    throw GameLogicException("Mission " + mission.TrackId + " does not track any season progress");
}

}  // namespace

bool ActiveMissionState::TracksSeasonProgress() const { return MapTrackedBy(Definition()).has_value(); }
MapSeasons ActiveMissionState::TrackedSeason() const { return RequireTrackedMap(*this).Season; }
LevelDifficultyMode ActiveMissionState::TrackedLevelDifficulty() const { return RequireTrackedMap(*this).Difficulty; }

bool ActiveMissionState::ShouldUseMissionProgress() const {
    return Definition().Goal == MissionGoal::KillSpecificPveEnemy;
}

}  // namespace morvik
