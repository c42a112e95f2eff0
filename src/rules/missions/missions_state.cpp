/*
 * Keeps the player's missions in step with the configuration and with what happens in the game.
 * Init comes first, because the other methods reach configuration, map and shop through
 * _gameProgress. Deeds enter through ProcessEvent, which passes them to every kind of mission,
 * while Refresh lets the missions look at the state anew; either records a single update however
 * many missions changed. Rewards leave through the collecting methods: a track pays in one pass, a
 * quest line in two, the second with the server's random.
 */
#include "rules/missions/missions_state.h"

#include "rules/common/glh.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/quest_mission_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The feed, the tracks and the missions of quest lines. The rest is in wanted_board.cpp and season_tracks.cpp.

namespace morvik {

MODEL_MEMBERS(MissionsState) = {
    MEMBER(MissionTracks),
    MEMBER(WantedMissions, MappedBy("id")),
    MEMBER(ChallengeSeasonFixedMissions, MappedBy("id")),
    MEMBER(ChallengeSeasonDailyMissions, MappedBy("id")),
    MEMBER(QuestMissions),
    MEMBER(ChallengeSeasonDailyMissionsEndTime),
    MEMBER(_rareWantedMissionCooldown),
    MEMBER(_wantedSkips),
    MEMBER(_warChestState),
};

namespace {

bool IsProvinceOpen(const ActiveMissionState& mission, const GameProgress& progress) {
    const std::string& provinceId = mission.Definition().RequiredProvince;
    // An empty province means no condition, and the map is not asked.
    return provinceId.empty() || progress.Map->IsProvinceUnlocked(provinceId);
}

}  // namespace

void MissionsState::Init(GameProgress& progress, bool firstTime) {
    _gameProgress = &progress;
    // A loaded state does not get new tracks here. They come with UpdateMissionTracks, which
    // CanUpdateMissionTracks announces.
    if (firstTime) {
        UpdateMissionTracks();
        _rareWantedMissionCooldown = MissionsConfig().RareWantedMissionInitialCooldown;
        _warChestState.Create();
    }
    for (const auto& track : MissionTracks.Values()) Present(track).Init(progress);
    for (const auto& track : ChallengeSeasonFixedMissions.Values()) Present(track).Init(progress);
    for (const auto& track : ChallengeSeasonDailyMissions.Values()) Present(track).Init(progress);
    // Under HouseRules the slots are set up on each Init; elsewhere that happens only the first
    // time, and later the stored slots are merely initialised.
    if (firstTime || progress.Config->HouseRules) {
        InitWantedMissions();
    } else {
        for (const auto& slot : WantedMissions.Values()) Present(slot).Init(progress);
    }
    InitQuestMissions(firstTime);
    _wantedSkips.Init(TimedResourceType::WantedMissionsSkips, progress, MissionsConfig().SkipsResourceConfig,
                      firstTime);
}

const MissionsConfiguration& MissionsState::MissionsConfig() const { return *Present(_gameProgress).Config->Missions; }

void MissionsState::RecordUpdate() { _gameProgress->RecordChange(MissionsUpdatedEvent()); }

void MissionsState::Refresh() {
    // The predicates do the work and Count adds up their answers, so each must be called once for
    // every element. The 0 matters only where a mission begins, which then starts without a
    // surplus.
    const auto refreshTrack = [](const auto& track) { return track->Refresh(0); };
    const auto refresh = [](const auto& mission) { return mission->Refresh(); };
    int32_t changed = GLH::Count(MissionTracks.Values(), refreshTrack);
    changed += GLH::Count(WantedMissions.Values(), refresh);
    changed += GLH::Count(QuestMissions.Values(), refresh);
    changed += GLH::Count(ChallengeSeasonFixedMissions.Values(), refreshTrack);
    changed += GLH::Count(ChallengeSeasonDailyMissions.Values(), refreshTrack);
    if (changed > 0) RecordUpdate();
}

void MissionsState::ProcessEvent(const MissionEvent& event) {
    int32_t changed = FeedTracks(event);
    changed += FeedWantedMissions(event);
    changed += GLH::Count(QuestMissions.Values(), [&](const auto& mission) { return mission->ProcessEvent(event); });
    changed += FeedSeasonTracks(event);
    if (changed > 0) RecordUpdate();
}

// ---- tracks ----

int32_t MissionsState::FeedTracks(const MissionEvent& event) {
    int32_t changed = 0;
    if (event.As<BuildingChangedMissionEvent>()) {  // some have waited for the stronghold
        // A track that begins here still gets the event in the loop below. If it is completed by
        // it, it counts twice, which does no harm as ProcessEvent only asks whether the sum is
        // above 0.
        changed = GLH::Count(MissionTracks.Values(),
                             [](const auto& track) { return !track->ActiveMission && track->Refresh(0); });
    }
    for (const auto& track : MissionTracks.Values()) {
        // A completed mission gets no more events until it is collected. If one event takes it
        // from 8 to 13 of 10, the surplus stays 3 whatever the player does next.
        if (!track->HasRunningMission() || !IsProvinceOpen(*track->ActiveMission, *_gameProgress)) continue;
        track->ActiveMission->ProcessEvent(event);
        if (track->ActiveMission->Completed()) changed++;
    }
    return changed;
}

int32_t MissionsState::CompletedMissionsCount() const {
    return GLH::Count(MissionTracks.Values(), [](const auto& track) { return track->HasCompletedMission(); });
}

// Completed missions are included, as they wait for collection. The pointers belong to the tracks
// and must not be kept beyond a change of their missions.
std::vector<const ActiveMissionState*> MissionsState::GetActiveMissions() const {
    std::vector<const ActiveMissionState*> missions;
    for (const auto& track : MissionTracks.Values()) {
        if (!track->ActiveMission || !IsProvinceOpen(*track->ActiveMission, *_gameProgress)) continue;
        // An unseen quest line only hides the mission. FeedTracks does not look at it, so progress
        // is counted all the same, unlike in a locked province.
        if (!track->RequiredQuestLine().empty() && !track->RequiredQuestLineSeen) continue;
        missions.push_back(track->ActiveMission.get());
    }
    return missions;
}

OperationResult MissionsState::CanCollectMissionRewards(std::string_view trackId) const {
    const bool completed = GLH::Resolve(trackId, MissionTracks)->HasCompletedMission();
    return completed ? OperationResult::Ok : OperationResult::ItemUnavailable;
}

void MissionsState::CollectMissionRewards(const CollectMissionRewardsOperation& operation) {
    GLH::Assert(CanCollectMissionRewards(operation.TrackId) == OperationResult::Ok);
    MissionTrackState& track = *MissionTracks.Item(operation.TrackId);
    const MissionDefinition& mission = track.ActiveMission->Definition();
    // Everything is paid before CompleteMission, which puts the next mission in the place of this
    // one.
    _gameProgress->AddGold(mission.GoldReward);
    if (!mission.Entities.empty()) _gameProgress->Shop->DonateEntities(mission.Entities);
    track.CompleteMission();
    RecordUpdate();
}

bool MissionsState::CanUpdateMissionTracks() const {
    // Only the ids are compared, in both directions, so an added or a removed track counts but a
    // change within a track does not.
    return !GLH::SetEquals(MissionTracks.Keys(), MissionsConfig().MissionTracks.Keys());
}

// If the player has tracks a and b and the configuration has b and c, then c is added and reset, a
// is dropped, and b keeps its place and progress.
void MissionsState::UpdateMissionTracks() {
    for (const std::string& id : MissionsConfig().MissionTracks.Keys()) {
        if (MissionTracks.ContainsKey(id)) continue;
        MissionTracks.Add(id, std::make_shared<MissionTrackState>())->Reset(id, *_gameProgress);
    }
    MissionTracks = GLH::Where(MissionTracks, [](const auto& track) { return track->Config() != nullptr; });
}

// ---- quest lines ----

// They follow the configuration, where each new one begins. On other servers a player keeps those of his first day.
void MissionsState::InitQuestMissions(bool firstTime) {
    const auto& configured = MissionsConfig().QuestMissions;
    for (const auto& mission : QuestMissions.Values()) {
        const std::string& id = Present(mission).QuestLineId;
        // Done before the drop below, which asks the missions whether they are completed.
        if (const auto* config = EntryOrLast(configured, id)) mission->Init(id, *_gameProgress, **config);
    }
    // The first time, the lines are filled in under any rules; afterwards only HouseRules lets new
    // ones join.
    if (!firstTime && !_gameProgress->Config->HouseRules) return;
    DropLostQuestMissions();
    for (const auto& [questLineId, config] : configured) {
        if (QuestMissions.ContainsKey(questLineId)) continue;
        QuestMissions.Add(questLineId, std::make_shared<QuestMissionState>())
            ->Reset(questLineId, *_gameProgress, *config);
    }
}

// One that has left the configuration stays while its chest waits.
void MissionsState::DropLostQuestMissions() {
    if (!_gameProgress->Config->HouseRules) return;
    const auto& configured = MissionsConfig().QuestMissions;
    QuestMissions = GLH::Where(QuestMissions, [&](const auto& mission) {
        return configured.ContainsKey(mission->QuestLineId) ||
               (!configured.Empty() && mission->ActiveMission.Completed());
    });
}

// Null for an unknown line and for one without a configuration. The mission belongs to its entry
// in QuestMissions, which DropLostQuestMissions may remove.
const ActiveMissionState* MissionsState::GetQuestMission(std::string_view questLineId) const {
    const auto* mission = QuestMissions.TryGetValue(questLineId);
    return mission && (*mission)->Config ? &(*mission)->ActiveMission : nullptr;
}

void MissionsState::SetRequiredQuestAsSeen(std::string_view questLineId) {
    for (const auto& track : MissionTracks.Values()) {
        // Tracks that need no quest line answer with an empty name, so without the first test an
        // empty id would mark all of them as seen.
        if (!questLineId.empty() && track->RequiredQuestLine() == questLineId) track->RequiredQuestLineSeen = true;
    }
}

OperationResult MissionsState::CollectQuestMissionRewards(CollectQuestMissionRewardsOperation& operation) {
    // The first pass checks and completes the mission, then asks for the random. The second one
    // only pays, and cannot check for completion again because the mission has already moved on.
    if (!operation.HasRandom()) {
        QuestMissionState& mission = *GLH::Resolve(operation.Id, QuestMissions);
        GLH::Assert(mission.ActiveMission.Completed());
        mission.CompleteMission();
        // A line that stayed only for its chest may go now, so mission must not be used after this
        // call.
        DropLostQuestMissions();
        RecordUpdate();
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    // Looked up in the configuration rather than in QuestMissions, from which the first pass may
    // have removed the line.
    const auto& mission = *Present(OwedEntry(*_gameProgress->Config, MissionsConfig().QuestMissions, operation.Id));
    operation.EntitiesReceived = _gameProgress->Shop->ApplyLoot(*mission.Loot, random);
    return OperationResult::Ok;
}

}  // namespace morvik
