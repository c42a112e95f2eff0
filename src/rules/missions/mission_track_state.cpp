/*
 * Moves a player along a track of missions. Index points into the configured list and
 * ActiveMission holds the progress of the mission found there. Reset or Init has to come first,
 * since both set _progress, through which the configuration is reached. Refresh begins a mission
 * once the stronghold is high enough, and CompleteMission steps on and hands the surplus to
 * Refresh. A season track reads another table through the virtual MissionTracks and keeps a second
 * index, which trails behind Index until the points are collected.
 */
#include "rules/missions/mission_track_state.h"

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(MissionTrackState) = {
    MEMBER(Id),
    MEMBER(Index),
    MEMBER(ActiveMission, Optional),
    MEMBER(RequiredQuestLineSeen, Optional),
};
MODEL_MEMBERS(ChallengeSeasonMissionTrackState) = {MEMBER(ToBeCollectedIndex)};

const MissionTrackState::TrackTable& MissionTrackState::MissionTracks() const {
    return Present(_progress).Config->Missions->MissionTracks;
}

const MissionTrackConfiguration* MissionTrackState::Config() const { return GLH::Lookup(MissionTracks(), Id).get(); }

const MissionDefinition* MissionTrackState::MissionAt(int32_t index) const {
    const MissionTrackConfiguration* track = Config();
    // With three missions, indexes 0 to 2 give a mission and 3 gives null, which is how a finished
    // track is recognised.
    return track && index < std::ssize(track->Missions) ? &At(track->Missions, index) : nullptr;
}

// The last one stands in for one that is done and has left the configuration, until its prize is taken.
const MissionDefinition* MissionTrackState::CurrentMission() const {
    const MissionDefinition* mission = MissionAt(Index);
    const MissionTrackConfiguration* track = Config();
    // The order of the tests matters: back() below needs a track with at least one mission.
    const bool isWanted = ActiveMission && track && !track->Missions.empty() && _progress->Config->HouseRules;
    if (mission || !isWanted) return mission;
    const MissionDefinition& last = track->Missions.back();
    // The amount is held against the goal of the last configured mission, not against the goal the
    // player began with. If that goal is 10, a total of 12 keeps the mission and a total of 9
    // gives null, upon which Init and Refresh drop it.
    return ActiveMission->TotalAmount() >= last.GoalAmount ? &last : nullptr;
}

std::string_view MissionTrackState::RequiredQuestLine() const {
    const MissionTrackConfiguration* track = Config();
    return track ? track->RequiredQuestLine : std::string_view();
}

bool MissionTrackState::HasOverflow() const {
    using enum MissionGoal;
    static constexpr std::array goals = {CollectResource,
                                         SpendResource,
                                         TrainHeroes,
                                         DisassembleWeapon,
                                         CraftBattleItems,
                                         UseBattleItems,
                                         CollectItemsFromBattles,
                                         PlayPveBattles,
                                         WinPveBattles,
                                         WinConsecutivePveBattles,
                                         WinPveBattlesWithStageProperty,
                                         KillPveEnemies,
                                         KillEnemies,
                                         KillSpecificPveEnemy,
                                         KillQuestPveEnemy,
                                         PlayPvpBattles,
                                         WinPvpBattles,
                                         WinConsecutivePvpBattles,
                                         KillPvpEnemies,
                                         PlayTitanBattles,
                                         KillTitans,
                                         UseSummons};
    // Refresh asks this after it has set up the new mission, so the goal of the successor decides,
    // not that of the finished one. A goal outside the list, such as UpgradeBuilding, keeps the
    // amount it got from its own Refresh.
    return ActiveMission && GLH::ArrayContains(goals, ActiveMission->Definition().Goal);
}

void MissionTrackState::Reset(std::string id, GameProgress& progress) {
    Id = std::move(id);
    Index = 0;
    // Without this, Refresh would go on with the old mission instead of beginning the first one.
    ActiveMission = nullptr;
    _progress = &progress;
    Refresh(0);
}

// A running mission that has left the configuration is dropped.
void MissionTrackState::Init(GameProgress& progress) {
    // Has to be set before CurrentMission, which looks up the track through it.
    _progress = &progress;
    const MissionDefinition* mission = CurrentMission();
    if (!mission) ActiveMission = nullptr;
    // The line above guarantees that mission is not null here. Init begins no new mission; that is
    // left to Refresh.
    if (ActiveMission) ActiveMission->Init(progress, Id, *mission);
}

bool MissionTrackState::Refresh(int32_t overflow) {
    const MissionDefinition* mission = CurrentMission();
    if (!mission) {
        ActiveMission = nullptr;
        return false;
    }
    // This holds for a running mission too: below the required level it stays as it is and is not
    // refreshed.
    if (_progress->Base->Stronghold().Level < mission->RequiredStrongholdLevel) return false;

    if (ActiveMission) {
        const bool wasCompleted = ActiveMission->Completed();
        ActiveMission->Refresh();
        // Compared both ways, so a mission that is no longer completed counts as a change as well.
        return ActiveMission->Completed() != wasCompleted;
    }
    ActiveMission = std::make_shared<ActiveMissionState>();
    ActiveMission->Init(*_progress, Id, *mission);
    ActiveMission->Refresh();
    // Comes last, so that the surplus replaces what the mission's own Refresh has found. For these
    // goals an overflow of 0 starts the count at 0.
    if (HasOverflow()) ActiveMission->SetCurrentAmount(overflow);
    return true;
}

void MissionTrackState::CompleteMission() {
    // Taken before the mission is dropped: a total of 13 for a goal of 10 passes on 3. The surplus
    // is not stored, so it is gone if the next mission still waits for the stronghold.
    const int32_t overflow = Present(ActiveMission).TotalAmount() - ActiveMission->GoalAmount();
    // Cleared before Refresh, which would otherwise refresh the finished mission, and so that
    // CurrentMission has nothing to stand in for behind the end of the track.
    ActiveMission = nullptr;
    Index++;
    Refresh(overflow);
}

// ---- in a challenge season ----

const MissionTrackState::TrackTable& ChallengeSeasonMissionTrackState::MissionTracks() const {
    return Present(_progress).Config->Missions->ChallengeSeasonMissionTracks;
}

// While nothing waits, both indexes are equal and this gives the running mission, or null behind
// the last one. Completed relies on that: in a track of three, both indexes must have reached 3.
const MissionDefinition* ChallengeSeasonMissionTrackState::ToBeCollectedMissionDefinition() const {
    // Other servers pay for no mission that has left the rules.
    if (!CanCollect() || !Present(_progress).Config->HouseRules) return MissionAt(ToBeCollectedIndex);
    const auto* const track = EntryOrLast(MissionTracks(), Id);
    return track && !(*track)->Missions.empty() ? &RowOrLast((*track)->Missions, ToBeCollectedIndex) : nullptr;
}

// The base method is not virtual, so a season track has to be reset through its own type.
// Otherwise ToBeCollectedIndex would stay above the Index that was just set to 0.
void ChallengeSeasonMissionTrackState::Reset(std::string id, GameProgress& progress) {
    MissionTrackState::Reset(std::move(id), progress);
    ToBeCollectedIndex = 0;
}

// One deed can finish several missions, as long as they ask for the same.
void ChallengeSeasonMissionTrackState::AdvanceMissionTrackIfNeeded(bool ignoreCompletionRequirement,
                                                                   bool singleCompletion) {
    while (ActiveMission && (ActiveMission->Completed() || ignoreCompletionRequirement)) {
        // Holds on to the finished mission, because CompleteMission drops the track's pointer
        // while its definition and residue are still needed below.
        const std::shared_ptr<const ActiveMissionState> finished = ActiveMission;
        CompleteMission();
        if (!ActiveMission) return;
        const MissionDefinition& next = ActiveMission->Definition();
        if (next.Goal != finished->Definition().Goal || next.GoalSubject != finished->Definition().GoalSubject) return;
        // If 7 are left over and the next mission asks for 5, that one is completed as well and
        // the loop goes round again.
        ActiveMission->SetCurrentAmount(finished->ResidualAmount());
        // Tested only after the residue was handed on. With ignoreCompletionRequirement and
        // without this stop, the loop runs until the goal or subject changes or no mission
        // follows.
        if (singleCompletion) return;
    }
}

}  // namespace morvik
