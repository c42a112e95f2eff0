#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/missions/missions_state.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class OperationRules;

class CollectMissionRewardsOperation : public OperationOf<OperationType::CollectMissionRewards> {
public:
    std::string TrackId;

    POLYMORPHIC_MODEL(CollectMissionRewardsOperation, Operation)
};

class CollectChallengeSeasonMissionPointsOperation
    : public OperationOf<OperationType::CollectChallengeSeasonMissionPoints> {
public:
    std::string TrackId;
    ChallengeSeasonMissionType Type = ChallengeSeasonMissionType::Fixed;
    bool InvokedByPlayer = false;  // otherwise the points also wait to be shown

    std::string MissionId;  // these two are filled by the rule
    int32_t PointsCollected = 0;

    POLYMORPHIC_MODEL(CollectChallengeSeasonMissionPointsOperation, Operation)
};

// The server's set of daily tracks: a new one, or the present one with some tracks replaced.
class UpdateChallengeSeasonDailyMissionsOperation
    : public OperationOf<OperationType::UpdateChallengeSeasonDailyMissions> {
public:
    std::vector<std::string> ActiveDailyMissionTracks;
    int64_t EndTime = 0;

    POLYMORPHIC_MODEL(UpdateChallengeSeasonDailyMissionsOperation, Operation)
};

class CollectWantedMissionRewardsOperation : public OperationOf<OperationType::CollectWantedMissionRewards> {
public:
    std::string Id;  // of the mission

    std::vector<EntityIdWithAmount> EntitiesReceived;  // filled by the second pass

    POLYMORPHIC_MODEL(CollectWantedMissionRewardsOperation, Operation)
};

class CollectQuestMissionRewardsOperation : public OperationOf<OperationType::CollectQuestMissionRewards> {
public:
    std::string Id;  // of the quest line

    std::vector<EntityIdWithAmount> EntitiesReceived;  // filled by the second pass

    POLYMORPHIC_MODEL(CollectQuestMissionRewardsOperation, Operation)
};

class SkipWantedMissionCooldownOperation : public OperationOf<OperationType::SkipWantedMissionCooldown> {
public:
    std::string Id;  // of the mission that waits

    POLYMORPHIC_MODEL(SkipWantedMissionCooldownOperation, Operation)
};

class CollectWarChestOperation : public OperationOf<OperationType::CollectWarChest> {
public:
    // Filled by the second pass.
    int32_t PlayerPoints = 0;
    int32_t AlliancePoints = 0;
    std::vector<EntityIdWithAmount> EntitiesReceived;

    POLYMORPHIC_MODEL(CollectWarChestOperation, Operation)
};

class UpdateMissionTracksOperation : public OperationOf<OperationType::UpdateMissionTracks> {
    POLYMORPHIC_MODEL(UpdateMissionTracksOperation, Operation)
};

class WarChestCompletedPendingOperation : public PendingOperationOf<PendingOperationType::WarChestCompleted, false> {
public:
    using PendingOperationOf::PendingOperationOf;

    int32_t PlayerPoints = 0;
    int32_t AlliancePoints = 0;
    int32_t AllianceId = 0;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(WarChestCompletedPendingOperation, PendingOperation)
};

// A mission began, was completed or was collected; mere progress is not announced.
class MissionsUpdatedEvent : public GameProgressEventOf<GameProgressEventType::MissionsUpdated> {};

class ChallengeSeasonDailyChallengesUpdatedEvent
    : public GameProgressEventOf<GameProgressEventType::ChallengeSeasonDailyChallengesUpdated> {};

class WantedMissionRewardsReceivedEvent
    : public GameProgressEventOf<GameProgressEventType::WantedMissionRewardsReceived> {
public:
    explicit WantedMissionRewardsReceivedEvent(std::vector<EntityIdWithAmount> itemsReceived)
        : ItemsReceived(std::move(itemsReceived)) {}
    std::vector<EntityIdWithAmount> ItemsReceived;
};

void AddMissionOperations(OperationRules& rules);

}  // namespace morvik
