#pragma once

#include <string>

#include "core/json/model.h"
#include "rules/missions/active_mission_state.h"

namespace morvik {

class QuestMissionConfiguration;

// The mission of a quest line. It goes on counting when it is complete, and each collection takes one goal off.
class QuestMissionState {
public:
    std::string QuestLineId;
    ActiveMissionState ActiveMission;
    const QuestMissionConfiguration* Config = nullptr;  // kept alive by the mission; not written

    void Reset(const std::string& questLineId, GameProgress& progress, const QuestMissionConfiguration& config);
    void Init(const std::string& questLineId, GameProgress& progress, const QuestMissionConfiguration& config);
    bool Refresh();                                // answers whether the completion changed
    bool ProcessEvent(const MissionEvent& event);  // answers whether it is complete
    void CompleteMission();

    MODEL(QuestMissionState)
};

}  // namespace morvik
