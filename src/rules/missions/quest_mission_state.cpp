/*
 * Ties the mission of a quest line to its configuration and to the deeds of the player. Init or
 * Reset has to run first, as Refresh and ProcessEvent do nothing while Config is null.
 */
#include "rules/missions/quest_mission_state.h"

#include "rules/missions/missions_configuration.h"

namespace morvik {

MODEL_MEMBERS(QuestMissionState) = {MEMBER(QuestLineId), MEMBER(ActiveMission)};

void QuestMissionState::Reset(const std::string& questLineId, GameProgress& progress,
                              const QuestMissionConfiguration& config) {
    QuestLineId = questLineId;
    ActiveMission = {};
    Init(questLineId, progress, config);
}

void QuestMissionState::Init(const std::string& questLineId, GameProgress& progress,
                             const QuestMissionConfiguration& config) {
    Config = &config;
    ActiveMission.Init(progress, questLineId, config.MissionDefinition);
}

bool QuestMissionState::Refresh() {
    if (!Config) return false;  // new rules have none at all
    const bool wasCompleted = ActiveMission.Completed();
    ActiveMission.Refresh();
    return ActiveMission.Completed() != wasCompleted;
}

bool QuestMissionState::ProcessEvent(const MissionEvent& event) {
    // Of one that has left the configuration only the chest waits.
    if (!Config || Config->QuestLineId != QuestLineId) return false;
    ActiveMission.ProcessEvent(event);
    return ActiveMission.Completed();
}

void QuestMissionState::CompleteMission() {
    // What was counted beyond the goal is carried over: with a total of 130 and a goal of 100 the
    // mission starts again from 30.
    ActiveMission.ResetTo(ActiveMission.TotalAmount() - ActiveMission.GoalAmount());
}

}  // namespace morvik
