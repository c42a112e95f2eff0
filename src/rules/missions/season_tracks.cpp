/*
 * Carries the missions of a challenge season from their start to the payment of their points.
 * Fixed and daily tracks live in two tables of the same type, chosen by mission type, and the
 * daily ones share one end time. Events feed the tracks and move them past completed missions,
 * which then wait to be collected. Collecting reads the waiting mission of a track, pays its
 * points to the season state and only then moves the track on to the next one to collect.
 */
#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/state/game_progress.h"

// The missions of a challenge season: fixed tracks for all of it, and daily ones.

namespace morvik {

const MissionsState::SeasonTrackTable& MissionsState::GetChallengeSeasonMissionTracksOfType(
    ChallengeSeasonMissionType type) const {
    // Without a default case, a value outside the enum, such as one cast from a number, falls
    // through to the exception.
    switch (type) {
        case ChallengeSeasonMissionType::Fixed: return ChallengeSeasonFixedMissions;
        case ChallengeSeasonMissionType::Daily: return ChallengeSeasonDailyMissions;
    }
    throw GameLogicException("Unknown challenge mission type " + NameOf(type));
}

MissionsState::SeasonTrackTable& MissionsState::SeasonTracks(ChallengeSeasonMissionType type) {
    // The const lookup serves both kinds of access. The cast only takes back the const that the
    // lookup added, since this method runs on an object that is not const.
    return const_cast<SeasonTrackTable&>(GetChallengeSeasonMissionTracksOfType(type));
}

std::vector<const ChallengeSeasonMissionTrackState*> MissionsState::GetChallengeSeasonMissionTracks(
    ChallengeSeasonMissionType type) const {
    std::vector<const ChallengeSeasonMissionTrackState*> tracks;
    // These plain pointers do not keep the tracks alive, so they should not be held across a
    // change to the table.
    for (const auto& track : GetChallengeSeasonMissionTracksOfType(type).Values()) tracks.push_back(track.get());
    return tracks;
}

int32_t MissionsState::FeedSeasonTracks(const MissionEvent& event) {
    // The result is the number of tracks that moved on. The lambda below does the feeding as well
    // as the counting, so it has to run for each track.
    if (ChallengeSeasonFixedMissions.Empty() && ChallengeSeasonDailyMissions.Empty()) return 0;
    const auto feed = [&](const std::shared_ptr<ChallengeSeasonMissionTrackState>& track) {
        // New rules may ask for less than was done: then it moves on with whatever comes next.
        const bool isFed = track->HasRunningMission();
        if (isFed) track->ActiveMission->ProcessEvent(event);
        // The running state was noted before the event, which may complete the mission. A track
        // that was not running then moves on only under HouseRules.
        if (!track->HasCompletedMission() || !(isFed || _gameProgress->Config->HouseRules)) return false;
        track->AdvanceMissionTrackIfNeeded(false, false);
        return true;
    };

    // The news of a titan's end may come after the end of the season.
    const ChallengeSeasonState& season = *_gameProgress->ChallengeSeason;
    const auto* titan = event.As<TitanKilledMissionEvent>();
    const bool inSeason = titan ? season.WasActive(titan->KilledAt) : season.IsChallengeSeasonActive();
    if (!inSeason && !ChallengeSeasonFixedMissions.Empty()) return 0;
    int32_t changed = GLH::Count(ChallengeSeasonFixedMissions.Values(), feed);
    // Daily tracks go by the present time even for a titan, so late news of a kill can still move
    // fixed tracks after the season, but not daily ones. The end time itself no longer counts.
    if (season.IsChallengeSeasonActive() && _gameProgress->Time < ChallengeSeasonDailyMissionsEndTime) {
        changed += GLH::Count(ChallengeSeasonDailyMissions.Values(), feed);
    }
    return changed;
}

// ---- starting tracks ----

void MissionsState::ClearChallengeSeasonMissions(ChallengeSeasonMissionType type) { SeasonTracks(type).Clear(); }

void MissionsState::AddSeasonTrack(SeasonTrackTable& tracks, const std::string& id) {
    // A track that is already there keeps its progress, and an id listed twice makes only one
    // track.
    if (tracks.ContainsKey(id)) return;
    tracks.Add(id, std::make_shared<ChallengeSeasonMissionTrackState>())->Reset(id, *_gameProgress);
}

void MissionsState::StartNewChallengeSeasonMissionTracks(ChallengeSeasonMissionType type,
                                                         const std::vector<std::string>& missionTrackIds) {
    // Without clearing first, AddSeasonTrack() would skip ids already present and leave their old
    // progress in place. Points not yet collected in the old tracks are dropped with them.
    ClearChallengeSeasonMissions(type);
    for (const std::string& id : missionTrackIds) AddSeasonTrack(SeasonTracks(type), id);
}

void MissionsState::StartNewChallengeSeasonFixedMissionTracks(const std::string& challengeSeasonId) {
    StartNewChallengeSeasonMissionTracks(
        ChallengeSeasonMissionType::Fixed,
        _gameProgress->Config->ChallengeSeasons->GetChallengeSeasonFixedMissionTracks(challengeSeasonId));
}

void MissionsState::UpdateChallengeSeasonDailyMissionTracks(
    const UpdateChallengeSeasonDailyMissionsOperation& operation) {
    if (!_gameProgress->ChallengeSeason->IsChallengeSeasonActive()) return;
    // While the daily period runs, only stale tracks are exchanged, the others keep their progress
    // and the end time stays. Once it is over, all daily tracks start afresh and the end time
    // comes from the operation. If no track is stale, no change is recorded.
    if (_gameProgress->Time < ChallengeSeasonDailyMissionsEndTime) {
        if (!ReplaceStaleDailyTracks(operation.ActiveDailyMissionTracks)) return;
    } else {
        StartNewChallengeSeasonMissionTracks(ChallengeSeasonMissionType::Daily, operation.ActiveDailyMissionTracks);
        ChallengeSeasonDailyMissionsEndTime = operation.EndTime;
    }
    _gameProgress->RecordChange(ChallengeSeasonDailyChallengesUpdatedEvent());
}

// Each track that is no longer listed gives way to a new one, as far as there are new ones. Answers whether any did.
bool MissionsState::ReplaceStaleDailyTracks(const std::vector<std::string>& listedIds) {
    SeasonTrackTable& tracks = ChallengeSeasonDailyMissions;
    // Both differences are taken before the loop changes the table. With tracks A, B and C and a
    // list of B, C, D and E, A gives way to D, and E is left out because no second track is stale.
    // A stale track without a successor is still removed, which also counts as a change.
    const std::vector<std::string> staleIds = GLH::Except(tracks.Keys(), listedIds);
    const std::vector<std::string> newIds = GLH::Except(listedIds, tracks.Keys());
    for (size_t i = 0; i < staleIds.size(); i++) {
        tracks.Remove(staleIds[i]);
        if (i < newIds.size()) AddSeasonTrack(tracks, newIds[i]);
    }
    return !staleIds.empty();
}

// ---- collecting points ----

OperationResult MissionsState::CanCollectChallengeSeasonMissionPoints(ChallengeSeasonMissionType type,
                                                                      std::string_view trackId) const {
    const bool waiting = GLH::Resolve(trackId, GetChallengeSeasonMissionTracksOfType(type))->CanCollect();
    return waiting ? OperationResult::Ok : OperationResult::ItemUnavailable;
}

void MissionsState::CollectChallengeSeasonMissionPoints(CollectChallengeSeasonMissionPointsOperation& operation) {
    GLH::Assert(CanCollectChallengeSeasonMissionPoints(operation.Type, operation.TrackId) == OperationResult::Ok);
    ChallengeSeasonMissionTrackState& track = *SeasonTracks(operation.Type).Item(operation.TrackId);
    // Without a definition there is nothing to pay and the operation's result fields stay
    // untouched, but the track still moves on below, so it does not get stuck.
    if (const MissionDefinition* mission = track.ToBeCollectedMissionDefinition()) {
        const int32_t points = mission->ChallengeSeasonPointsReward;
        if (points > 0) _gameProgress->ChallengeSeason->AddPoints(points);
        // Pending points are a part of the earned ones, not an extra. Points collected without the
        // player go into both counts, so that they can be shown and claimed later.
        if (points > 0 && !operation.InvokedByPlayer) _gameProgress->ChallengeSeason->AddPointsToPending(points);
        operation.MissionId = mission->Id;
        operation.PointsCollected = points;
    }
    // This changes which mission is waiting, so it has to follow the reading of the definition.
    track.SetNextMissionToBeCollected();
    RecordUpdate();
}

void MissionsState::CollectAllSeasonMissionPointsIfNeeded(ChallengeSeasonMissionType type) {
    // Each call collects at most one waiting mission per track. Unlike the collection of a single
    // track, it records no update itself.
    for (const auto& track : SeasonTracks(type).Values()) {
        if (!track->CanCollect()) continue;
        const MissionDefinition* mission = track->ToBeCollectedMissionDefinition();
        if (mission && mission->ChallengeSeasonPointsReward > 0) {
            _gameProgress->AddChallengeSeasonPoints(mission->ChallengeSeasonPointsReward);
        }
        track->SetNextMissionToBeCollected();
    }
}

}  // namespace morvik
