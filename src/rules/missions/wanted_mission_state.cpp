/*
 * Keeps the progress of a slot on the wanted board and of the alliance war chest. A slot is set up
 * by Reset or Init, follows its mission through Refresh, gives up its rewards in CollectRewards
 * and then waits out CooldownTimer, which hides the completion while it ticks. A chest takes war
 * results in Complete, is opened by Collect and freed by MakeWayForNext; results that arrive while
 * it is occupied queue up behind it through Next.
 */
#include "rules/missions/wanted_mission_state.h"

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(WantedMissionState) = {
    MEMBER(Id),
    MEMBER(Index),
    MEMBER(CooldownTimer),
    MEMBER(MissionPausedTimer),
    MEMBER(ActiveMission, Optional),
    MEMBER(AlreadyCompletedOnce, Optional),
    MEMBER(CanCollectRewards, Optional),
};

MODEL_MEMBERS(WarChestState) = {
    MEMBER(AllianceId),
    MEMBER(PlayerPoints),
    MEMBER(AlliancePoints),
    MEMBER(CanCollect),
    MEMBER(Opening, Optional, IgnoreInHash),
    MEMBER(Next, Optional, IgnoreInHash),
};

const WantedMissionConfiguration& WantedMissionState::Config() const {
    return *Present(EntryOrLast(Present(_progress).Config->Missions->WantedMissions, Id));
}

bool WantedMissionState::Completed() const {
    return !CooldownTimer.Ticking() && ActiveMission && ActiveMission->Completed();
}

bool WantedMissionState::IsCounting() const {
    // A mission whose Id is no longer a key of the configured wanted missions stops counting.
    return ActiveMission && !ActiveMission->Completed() && !MissionPausedTimer.Ticking() && !CooldownTimer.Ticking() &&
           _progress->Config->Missions->WantedMissions.ContainsKey(Id);
}

// Id and the new mission must be in place before Init, which looks up the configuration by Id and
// hands it to the mission. CanCollectRewards is cleared first as well: left true, it would make
// Init fill up the new mission under HouseRules.
void WantedMissionState::Reset(int32_t index, std::string id, GameProgress& progress) {
    Id = std::move(id);
    Index = index;
    CooldownTimer = {};
    ActiveMission = std::make_shared<ActiveMissionState>();
    CanCollectRewards = false;
    Init(progress);
    ActiveMission->Refresh();
}

void WantedMissionState::Init(GameProgress& progress) {
    _progress = &progress;
    CooldownTimer.Init(progress);
    MissionPausedTimer.Init(progress);
    if (!ActiveMission) return;
    ActiveMission->Init(progress, Id, Config().Mission);
    // Its chest waits, however much new rules ask for.
    if (!progress.Config->HouseRules) return;
    // A mission saved as complete at 50 of 50 whose goal is now 80 gets its amount set to 80, so
    // Completed() holds again and the rewards stay collectable.
    if (CanCollectRewards && !ActiveMission->Completed()) ActiveMission->SetCurrentAmount(ActiveMission->GoalAmount());
}

bool WantedMissionState::Refresh() {
    if (!ActiveMission) return false;
    const bool wasCompleted = ActiveMission->Completed();
    ActiveMission->Refresh();
    CanCollectRewards = ActiveMission->Completed();
    return CanCollectRewards != wasCompleted;
}

// Has to come before StartCooldown, since Completed() is false while the cooldown ticks. The
// mission itself stays completed, and with the flag off CollectingRewards() becomes true.
void WantedMissionState::CollectRewards() {
    GLH::Assert(Completed() && CanCollectRewards);
    AlreadyCompletedOnce = true;
    CanCollectRewards = false;
    _progress->RecordChange(MissionsUpdatedEvent());
}

// As long as the slot's common mission says, also when a rare one waits.
void WantedMissionState::StartCooldown() {
    const MissionsConfiguration& missions = *_progress->Config->Missions;
    const int32_t duration = missions.CommonWantedMissions.GetAt(Index).Value->CooldownDuration;
    CooldownTimer.Start(duration, missions.SkipCooldownFullCost, 0, false);
    _progress->RecordChange(MissionsUpdatedEvent());
}

void WantedMissionState::SkipTimer() {
    GLH::Assert(CooldownTimer.CanSkip());
    CooldownTimer.Skip();
}

void WantedMissionState::PauseMission(int32_t duration) {
    MissionPausedTimer.Start(duration, 0, 0, false);
    _progress->RecordChange(MissionsUpdatedEvent());
}

// One that holds loot is not replaced. An empty one does not wait behind it.
void WarChestState::Complete(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId) {
    // With 30 points uncollected, a result of 0 points is dropped and one of 12 goes to Next; if
    // Next already holds loot, the call recurses one link further.
    if ((CanCollect && PlayerPoints > 0) || Opening || Next) {
        if (playerPoints < 1) return;
        if (!Next) Next = std::make_shared<WarChestState>();
        return Next->Complete(playerPoints, alliancePoints, allianceId);
    }
    Fill(playerPoints, alliancePoints, allianceId);
}

void WarChestState::Fill(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId) {
    PlayerPoints = playerPoints;
    AlliancePoints = alliancePoints;
    AllianceId = allianceId;
    CanCollect = true;
}

void WarChestState::Collect() {
    GLH::Assert(CanCollect);
    CanCollect = false;
    Opening = true;
}

void WarChestState::MakeWayForNext() {
    Opening = false;
    // The local pointer keeps the next chest alive while the assignment overwrites Next, possibly
    // its last other owner. The copy brings along that chest's own Next, so the queue moves up by
    // one.
    if (const std::shared_ptr<WarChestState> next = Next) *this = *next;
}

}  // namespace morvik
