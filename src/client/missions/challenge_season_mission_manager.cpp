/*
 * Keeps the season's daily missions current and collects points still waiting on their tracks
 * before those are replaced or the season ends. The tick drives it: flags set by new progress or a
 * new configuration, and a cooldown, decide when it asks the server. The answer arrives as a
 * separate message and goes through UpdateActiveDailies, which may refuse it and so leave the next
 * tick to ask again.
 */
#include "client/missions/challenge_season_mission_manager.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "net/messages/quest_messages.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_track_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(ChallengeSeasonMissionManager) = {INJECT(_gameProgressManager), INJECT(_configurationManager),
                                                   INJECT(_serverConnector)};

void ChallengeSeasonMissionManager::Initialize() {
    _subscriptions = {
        _gameProgressManager->OnProgressSet.Subscribe(
            [this](const GameProgress&, UpdateProgressReason) { OnProgressSet(); }),
        _gameProgressManager->OnTick.Subscribe([this] { OnTick(); }),
        _configurationManager->OnConfigurationUpdated.Subscribe([this] { CheckForDisabledMissions(); }),
    };
    using Response = GetActiveChallengeSeasonDailyMissionsResponse;
    // This handler is not among the subscriptions, so it holds a handle and does nothing once the
    // manager is gone.
    _serverConnector->HandleMainServiceMessage<Response>(
        [self = engine::Handle<ChallengeSeasonMissionManager>(this)](const Response& response) {
            if (self) self->UpdateActiveDailies(response.ActiveDailyMissionTracks, response.DailiesExpirationTime);
        });
    ZorBehaviour::Initialize();
}

const GameProgress& ChallengeSeasonMissionManager::Progress() const { return _gameProgressManager->CurrentProgress(); }

bool ChallengeSeasonMissionManager::FeatureAvailable() const {
    return _gameProgressManager->HasValidGameProgress() && Progress().ChallengeSeason->IsChallengeSeasonEnabled();
}

bool ChallengeSeasonMissionManager::DailiesExpired() const {
    return Progress().Time >= Progress().Missions->ChallengeSeasonDailyMissionsEndTime;
}

bool ChallengeSeasonMissionManager::NewDayStarted() const {
    return Progress().ChallengeSeason->IsChallengeSeasonActive() && DailiesExpired();
}

void ChallengeSeasonMissionManager::OnProgressSet() {
    // New progress may ask on the next tick without waiting out the cooldown. The season is taken
    // as active so that the tick notices one that has ended meanwhile and collects its points.
    _requestCooldownCounter = 0;
    _pendingActiveDailiesUpdate |= NewDayStarted();
    _seasonAssumedActive = true;
}

void ChallengeSeasonMissionManager::CheckForDisabledMissions() {
    if (!_gameProgressManager->HasValidGameProgress()) return;
    const auto rules = _configurationManager->LogicConfiguration();
    for (const std::string& id : Progress().Missions->ChallengeSeasonDailyMissions.Keys()) {
        const auto* track = rules->Missions->ChallengeSeasonDailyMissionTracks.TryGetValue(id);
        // A track that the configuration no longer knows counts as withdrawn, like a disabled one.
        // The request itself waits for the tick.
        _pendingActiveDailiesUpdate |= !track || (*track)->Disabled;
    }
}

void ChallengeSeasonMissionManager::OnTick() {
    using enum ChallengeSeasonMissionType;
    if (!FeatureAvailable() || !_gameProgressManager->CanModifyProgress()) return;
    if (_requestCooldownCounter > 0) _requestCooldownCounter--;
    // A pending update ignores the cooldown. A new day respects it: after a request sets 30, the
    // thirtieth tick brings it to 0 and asks again if the dailies are still expired.
    if (_pendingActiveDailiesUpdate || (_requestCooldownCounter == 0 && NewDayStarted())) {
        // Collected before asking, because UpdateActiveDailies replaces expired tracks without
        // collecting from them.
        if (DailiesExpired()) AutoCollectPointsForAllMissions(Daily);
        RequestActiveDailies();
    }
    // Lowering the flag makes this happen once for an ended season, not on each tick.
    if (_seasonAssumedActive && !Progress().ChallengeSeason->IsChallengeSeasonActive()) {
        _seasonAssumedActive = false;
        AutoCollectPointsForAllMissions(Daily);
        AutoCollectPointsForAllMissions(Fixed);
    }
}

void ChallengeSeasonMissionManager::RequestActiveDailies() {
    _requestCooldownCounter = RequestCooldownTicks;
    _seasonAssumedActive = true;
    // Without a connection the wish stays pending, so a later tick tries again despite the
    // cooldown just set.
    _pendingActiveDailiesUpdate = !_serverConnector->MainServiceConnected();
    if (!_pendingActiveDailiesUpdate)
        _serverConnector->SendMainServiceMessage(GetActiveChallengeSeasonDailyMissionsRequest(), false);
}

void ChallengeSeasonMissionManager::UpdateActiveDailies(const std::vector<std::string>& activeMissionIds,
                                                        int64_t expirationTime) {
    if (!_gameProgressManager->CanModifyProgress()) {
        _pendingActiveDailiesUpdate = true;
        return;
    }
    // An empty or already expired set is ignored, and the old one stays; with the day still over,
    // the tick asks again after the cooldown.
    if (activeMissionIds.empty() || expirationTime <= Progress().Time) return;
    if (!DailiesExpired()) {
        // The current set is still running, so only missions that leave it are collected: with a,
        // b, c kept and a, b, d sent, that is c. If none leaves, nothing changes.
        const std::vector<std::string> dropped =
            GLH::Except(Progress().Missions->ChallengeSeasonDailyMissions.Keys(), activeMissionIds);
        if (dropped.empty()) return;
        for (const std::string& id : dropped) AutoCollectPointsForMission(id, ChallengeSeasonMissionType::Daily);
    }
    _gameProgressManager->UpdateChallengeSeasonDailyMissions(activeMissionIds, expirationTime);
}

void ChallengeSeasonMissionManager::AutoCollectPointsForAllMissions(ChallengeSeasonMissionType missionType) {
    for (const auto* track : Progress().Missions->GetChallengeSeasonMissionTracks(missionType))
        AutoCollectPointsForMission(track->Id, missionType);
}

void ChallengeSeasonMissionManager::AutoCollectPointsForMission(const std::string& trackId,
                                                                ChallengeSeasonMissionType missionType) {
    const auto track = Progress().Missions->GetChallengeSeasonMissionTracksOfType(missionType).Item(trackId);
    // The count is taken once, before collecting: Index 3 and ToBeCollectedIndex 1 give two passes
    // at most. Equal indexes give none, and a completed track stops the loop early.
    for (int32_t waiting = track->Index - track->ToBeCollectedIndex; waiting > 0 && !track->Completed(); waiting--) {
        _gameProgressManager->CollectChallengeSeasonMissionPoints(missionType, trackId, false);
    }
}

}  // namespace morvik
