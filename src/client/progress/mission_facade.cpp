/*
 * Turns what the caller asks about missions, seasons and quest lines into operation objects and
 * hands them on to change the player's state. Arguments are copied into the operation's fields
 * unchanged. Apply is used where the caller expects nothing back; DoOperationWithContinuation also
 * takes a callback that receives the operation. Nothing is kept here between calls.
 */
#include "client/progress/game_progress_manager_core.h"
#include "rules/map/map_operations.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/missions/mission_operations.h"

// Missions, the campaign map and quest lines.

namespace morvik {

void GameProgressManagerCore::AutoUpdateProgressIfNeeded() {
    // The current state is asked first, so a call when no track can be updated creates no
    // operation and changes nothing.
    if (CurrentProgress().Missions->CanUpdateMissionTracks()) Apply(std::make_shared<UpdateMissionTracksOperation>());
}

void GameProgressManagerCore::CollectMissionRewards(const std::string& trackId) {
    auto operation = std::make_shared<CollectMissionRewardsOperation>();
    operation->TrackId = trackId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectChallengeSeasonMissionPoints(ChallengeSeasonMissionType type,
                                                                  const std::string& trackId, bool invokedByPlayer) {
    auto operation = std::make_shared<CollectChallengeSeasonMissionPointsOperation>();
    operation->Type = type;
    operation->TrackId = trackId;
    // Travels with the operation, so that a collection the player asked for can be told from one
    // the game made by itself.
    operation->InvokedByPlayer = invokedByPlayer;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateChallengeSeasonDailyMissions(std::vector<std::string> activeDailyMissionTracks,
                                                                 int64_t missionEndTime) {
    auto operation = std::make_shared<UpdateChallengeSeasonDailyMissionsOperation>();
    // Taken by value and moved on, so a caller that passes a temporary pays for no copy. The
    // tracks and their end time share one operation and so arrive together.
    operation->ActiveDailyMissionTracks = std::move(activeDailyMissionTracks);
    operation->EndTime = missionEndTime;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectWantedMissionRewards(
    const std::string& missionId, std::function<void(const CollectWantedMissionRewardsOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectWantedMissionRewardsOperation>();
    operation->Id = missionId;
    // Both arguments are moved from, so neither may be used after this line. The callback gets the
    // operation itself, by const reference, and reads the outcome from its fields.
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::CollectQuestMissionRewards(
    const std::string& missionId, std::function<void(const CollectQuestMissionRewardsOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectQuestMissionRewardsOperation>();
    operation->Id = missionId;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::SkipWantedMissionCooldown(const std::string& missionId) {
    auto operation = std::make_shared<SkipWantedMissionCooldownOperation>();
    operation->Id = missionId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectWarChest(std::function<void(const CollectWarChestOperation&)> onSuccess) {
    DoOperationWithContinuation(std::make_shared<CollectWarChestOperation>(), std::move(onSuccess));
}

void GameProgressManagerCore::CompleteCurrentLevelStory(const LevelId& levelId, SeasonStoryTrigger trigger) {
    auto operation = std::make_shared<CompleteCurrentLevelStoryOperation>();
    operation->LevelId = levelId;
    operation->Trigger = trigger;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectProvinceCompletionRewards(
    const std::string& provinceId, std::function<void(const CollectProvinceCompletionRewardsOperation&)> onSuccess) {
    // Not moved into Apply, because the callback below needs the same object again. Only the
    // pointer is const, so the operation's field can still be set.
    const auto operation = std::make_shared<CollectProvinceCompletionRewardsOperation>();
    operation->ProvinceId = provinceId;
    Apply(operation);  // needs no chance, so it never has to wait
    // Runs after Apply and before this method returns, so the callback sees the operation as
    // applied. An empty function is allowed and skipped; if Apply throws, the callback is not
    // reached.
    if (onSuccess) onSuccess(*operation);
}

void GameProgressManagerCore::StartQuestLine(const std::vector<ActiveQuestLineInfo>& activeQuestLinesInfos) {
    auto operation = std::make_shared<StartQuestLineOperation>();
    operation->ActiveQuestLineInfos = activeQuestLinesInfos;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ConcludeQuestLine(std::vector<int32_t> activeQuestLineIds) {
    auto operation = std::make_shared<ConcludeQuestLineOperation>();
    operation->ActiveQuestLineIds = std::move(activeQuestLineIds);
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectQuestLineRewards(int32_t activeQuestLineId) {
    auto operation = std::make_shared<CollectQuestLineRewardsOperation>();
    operation->ActiveQuestLineId = activeQuestLineId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectQuestLineProgressChest(
    int32_t activeQuestLineId, int32_t chestIndex,
    std::function<void(const CollectQuestLineProgressChestOperation&)> onSuccess) {
    auto operation = std::make_shared<CollectQuestLineProgressChestOperation>();
    operation->ActiveQuestLineId = activeQuestLineId;
    operation->ChestIndex = chestIndex;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

}  // namespace morvik
