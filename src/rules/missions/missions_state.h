#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "core/json/owned.h"
#include "rules/state/operation_result.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class ActiveMissionState;
class ChallengeSeasonMissionTrackState;
class CollectChallengeSeasonMissionPointsOperation;
class CollectMissionRewardsOperation;
class CollectQuestMissionRewardsOperation;
class CollectWantedMissionRewardsOperation;
class CollectWarChestOperation;
class GameProgress;
class IRandom;
class MissionEvent;
class MissionTrackState;
class MissionsConfiguration;
class QuestMissionState;
class SkipWantedMissionCooldownOperation;
class UpdateChallengeSeasonDailyMissionsOperation;
class WantedMissionState;
class WarChestState;

MORVIK_ENUM(ChallengeSeasonMissionType, Fixed, Daily)

// All missions of the player: the tracks of the missions screen, the wanted board with the war chest, the missions of
// quest lines and those of the challenge season. The other rules tell them of every deed through ProcessEvent.
//
// The pointers that it answers are valid until the next operation or catch-up.
class MissionsState {
public:
    using SeasonTrackTable = IndexedDictionary<std::string, std::shared_ptr<ChallengeSeasonMissionTrackState>>;

    IndexedDictionary<std::string, std::shared_ptr<MissionTrackState>> MissionTracks;
    IndexedDictionary<std::string, std::shared_ptr<WantedMissionState>> WantedMissions;  // in the order of the slots
    SeasonTrackTable ChallengeSeasonFixedMissions;
    SeasonTrackTable ChallengeSeasonDailyMissions;
    IndexedDictionary<std::string, std::shared_ptr<QuestMissionState>> QuestMissions;
    int64_t ChallengeSeasonDailyMissionsEndTime = 0;

    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();
    void Refresh();  // after the configuration has changed

    // Offers a deed (mission_events.h) to every running mission.
    void ProcessEvent(const MissionEvent& event);

    // ---- tracks ----

    int32_t CompletedMissionsCount() const;
    std::vector<const ActiveMissionState*> GetActiveMissions() const;  // those that the player may see
    OperationResult CanCollectMissionRewards(std::string_view trackId) const;
    void CollectMissionRewards(const CollectMissionRewardsOperation& operation);

    bool CanUpdateMissionTracks() const;  // the configuration has other tracks than the state
    void UpdateMissionTracks();

    // ---- quest lines ----

    const ActiveMissionState* GetQuestMission(std::string_view questLineId) const;  // none for a line without one
    void SetRequiredQuestAsSeen(std::string_view questLineId);
    OperationResult CollectQuestMissionRewards(CollectQuestMissionRewardsOperation& operation);

    // ---- the wanted board and the war chest ----

    std::vector<const WantedMissionState*> GetWantedMissions() const;
    const TimedResourceState& WantedMissionsSkips() const { return _wantedSkips; }
    OperationResult CollectWantedMissionRewards(CollectWantedMissionRewardsOperation& operation);
    void SkipWantedMissionCooldown(const SkipWantedMissionCooldownOperation& operation);
    void ApplyWantedTitanAllianceHoppingCooldown();  // the player has left an alliance

    const morvik::WarChestState& WarChestState() const { return *_warChestState; }
    void CompleteWarChest(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId);
    OperationResult CollectWarChest(CollectWarChestOperation& operation);

    // ---- the challenge season ----

    std::vector<const ChallengeSeasonMissionTrackState*> GetChallengeSeasonMissionTracks(
        ChallengeSeasonMissionType type) const;
    const SeasonTrackTable& GetChallengeSeasonMissionTracksOfType(ChallengeSeasonMissionType type) const;
    OperationResult CanCollectChallengeSeasonMissionPoints(ChallengeSeasonMissionType type,
                                                           std::string_view trackId) const;
    void CollectChallengeSeasonMissionPoints(CollectChallengeSeasonMissionPointsOperation& operation);
    void CollectAllSeasonMissionPointsIfNeeded(ChallengeSeasonMissionType type);  // one mission of each track

    void ClearChallengeSeasonMissions(ChallengeSeasonMissionType type);
    void StartNewChallengeSeasonMissionTracks(ChallengeSeasonMissionType type,
                                              const std::vector<std::string>& missionTrackIds);
    void StartNewChallengeSeasonFixedMissionTracks(const std::string& challengeSeasonId);
    void UpdateChallengeSeasonDailyMissionTracks(const UpdateChallengeSeasonDailyMissionsOperation& operation);

private:
    const MissionsConfiguration& MissionsConfig() const;
    void RecordUpdate();
    void InitQuestMissions(bool firstTime);
    void DropLostQuestMissions();
    void InitWantedMissions();

    // Each answers how many missions were begun or completed.
    int32_t FeedTracks(const MissionEvent& event);
    int32_t FeedWantedMissions(const MissionEvent& event);
    int32_t FeedSeasonTracks(const MissionEvent& event);

    std::vector<std::shared_ptr<WantedMissionState>> GetExpiredMissions() const;
    void GenerateNextWantedMission(WantedMissionState& slot, IRandom& random);
    int32_t GenerateNextRareWantedMissionCooldown(IRandom& random) const;

    SeasonTrackTable& SeasonTracks(ChallengeSeasonMissionType type);
    void AddSeasonTrack(SeasonTrackTable& tracks, const std::string& id);
    bool ReplaceStaleDailyTracks(const std::vector<std::string>& listedIds);

    GameProgress* _gameProgress = nullptr;
    int32_t _rareWantedMissionCooldown = 0;  // common missions to collect before a rare one is drawn
    TimedResourceState _wantedSkips;
    Owned<morvik::WarChestState> _warChestState;

    MODEL(MissionsState)
};

}  // namespace morvik
