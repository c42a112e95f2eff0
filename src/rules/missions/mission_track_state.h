#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/json/model.h"
#include "rules/missions/active_mission_state.h"

namespace morvik {

class MissionTrackConfiguration;

// The player's place in a track of missions.
class MissionTrackState {
public:
    virtual ~MissionTrackState() = default;

    std::string Id;
    int32_t Index = 0;  // of the current mission; behind the last one when the track is finished
    std::shared_ptr<ActiveMissionState> ActiveMission;  // none when finished, or while the stronghold is too low
    bool RequiredQuestLineSeen = false;

    const MissionTrackConfiguration* Config() const;  // none for a track that has left the configuration
    std::string_view RequiredQuestLine() const;       // empty for none
    bool HasCompletedMission() const { return ActiveMission && ActiveMission->Completed(); }
    bool HasRunningMission() const { return ActiveMission && !ActiveMission->Completed(); }

    // The running mission takes over what its predecessor counted beyond its goal.
    bool HasOverflow() const;

    void Reset(std::string id, GameProgress& progress);
    void Init(GameProgress& progress);
    bool Refresh(int32_t overflow);  // answers whether a mission began, or its completion changed
    void CompleteMission();

protected:
    using TrackTable = IndexedDictionary<std::string, std::shared_ptr<MissionTrackConfiguration>>;
    virtual const TrackTable& MissionTracks() const;
    const MissionDefinition* MissionAt(int32_t index) const;  // none behind the last one
    virtual const MissionDefinition* CurrentMission() const;

    GameProgress* _progress = nullptr;

    POLYMORPHIC_MODEL(MissionTrackState)
};

// A track of a challenge season moves on at once; its finished missions wait for their points to be collected.
class ChallengeSeasonMissionTrackState : public MissionTrackState {
public:
    int32_t ToBeCollectedIndex = 0;  // never above Index

    bool CanCollect() const { return ToBeCollectedIndex < Index; }
    bool Completed() const { return !ToBeCollectedMissionDefinition(); }  // all is finished and collected
    const MissionDefinition* ToBeCollectedMissionDefinition() const;  // the last one for one that has been taken out
    int32_t CompareTo(const ChallengeSeasonMissionTrackState& other) const { return Id.compare(other.Id); }

    void Reset(std::string id, GameProgress& progress);
    void AdvanceMissionTrackIfNeeded(bool ignoreCompletionRequirement, bool singleCompletion);
    void SetNextMissionToBeCollected() { ToBeCollectedIndex++; }

protected:
    const TrackTable& MissionTracks() const override;
    // What is finished has moved on, so no other stands in for one that runs.
    const MissionDefinition* CurrentMission() const override { return MissionAt(Index); }

    POLYMORPHIC_MODEL(ChallengeSeasonMissionTrackState, MissionTrackState)
};

}  // namespace morvik
