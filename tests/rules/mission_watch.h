#pragma once

#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// A mission that the player has while this lives: it tells whether a deed reaches the missions with its goal.
class MissionWatch {
public:
    MissionWatch(GameProgress& state, MissionGoal goal) : _tracks(state.Missions->MissionTracks) {
        _definition.Goal = goal;
        _definition.GoalAmount = 1'000'000;
        _mission->Init(state, "watch", _definition);
        const auto track = std::make_shared<MissionTrackState>();
        track->ActiveMission = _mission;
        _tracks.Add("watch", track);
    }
    ~MissionWatch() { _tracks.Remove("watch"); }

    int32_t Count() const { return _mission->TotalAmount(); }

private:
    IndexedDictionary<std::string, std::shared_ptr<MissionTrackState>>& _tracks;
    MissionDefinition _definition;
    std::shared_ptr<ActiveMissionState> _mission = std::make_shared<ActiveMissionState>();
};

}  // namespace morvik
