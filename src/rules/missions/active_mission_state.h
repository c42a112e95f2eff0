#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/map/level_id.h"

namespace morvik {

class GameProgress;
class MissionDefinition;
class MissionEvent;

// One running mission: a definition and the player's progress towards its goal. What happens when it is complete is
// up to whoever holds it; he binds it with Init after every load.
class ActiveMissionState {
public:
    // The definition belongs to the state's present configuration, which the mission keeps alive.
    void Init(GameProgress& progress, std::string trackId, const MissionDefinition& definition);

    std::string TrackId;  // of its holder: a track, a wanted mission or a quest line; not written
    const MissionDefinition& Definition() const;

    int32_t ProgressAmount() const;  // up to the goal
    int32_t TotalAmount() const { return _currentAmount; }
    int32_t GoalAmount() const;
    int32_t ResidualAmount() const;  // beyond the goal
    bool Completed() const { return _currentAmount >= GoalAmount(); }

    int32_t GetTotalGoldValue() const;  // of its rewards
    int32_t EstimatedDifficultyBasedOnRewards() const { return GetTotalGoldValue() * 1000; }

    // For missions that lead through the campaign; the last two fail for every other.
    bool TracksSeasonProgress() const;
    bool ShouldUseMissionProgress() const;
    MapSeasons TrackedSeason() const;
    LevelDifficultyMode TrackedLevelDifficulty() const;

    // ---- for its holder ----

    void ProcessEvent(const MissionEvent& event);
    void Refresh();  // a goal that describes a state, not deeds, looks at the state again
    void SetCurrentAmount(int32_t amount) { _currentAmount = amount; }
    void ResetTo(int32_t amount) { _currentAmount = amount; }

private:
    void CountOnce(const std::string& ownedId);

    GameProgress* _progress = nullptr;
    std::shared_ptr<const MissionDefinition> _definition;
    int32_t _currentAmount = 0;
    std::optional<std::vector<std::string>> _uniqueIdHistory;  // the heroes or weapons that were counted

    MODEL(ActiveMissionState)
};

}  // namespace morvik
