/*
 * Connects the mission operations to the player's state. The member lists say which fields of an
 * operation are read and written as JSON, and AddMissionOperations gives each operation type a
 * rule that hands the operation to a method of state.Missions. Rules that return a result let that
 * method ask for another pass, while the others are done after one. The finished war chest takes a
 * path of its own, as a pending operation whose Apply calls the state directly.
 */
#include "rules/missions/mission_operations.h"

#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(CollectMissionRewardsOperation) = {MEMBER(TrackId)};
// MissionId and PointsCollected are left out because the rule fills them in.
MODEL_MEMBERS(CollectChallengeSeasonMissionPointsOperation) = {MEMBER(TrackId), MEMBER(Type), MEMBER(InvokedByPlayer)};
MODEL_MEMBERS(UpdateChallengeSeasonDailyMissionsOperation) = {MEMBER(ActiveDailyMissionTracks), MEMBER(EndTime)};
MODEL_MEMBERS(CollectWantedMissionRewardsOperation) = {MEMBER(Id)};
MODEL_MEMBERS(CollectQuestMissionRewardsOperation) = {MEMBER(Id)};
MODEL_MEMBERS(SkipWantedMissionCooldownOperation) = {MEMBER(Id)};
MODEL_MEMBERS(CollectWarChestOperation) = {};
MODEL_MEMBERS(UpdateMissionTracksOperation) = {};
MODEL_MEMBERS(WarChestCompletedPendingOperation) = {MEMBER(PlayerPoints), MEMBER(AlliancePoints), MEMBER(AllianceId)};

void AddMissionOperations(OperationRules& rules) {
    rules.Add<CollectMissionRewardsOperation>(
        [](GameProgress& state, auto& operation) { state.Missions->CollectMissionRewards(operation); });
    rules.Add<CollectChallengeSeasonMissionPointsOperation>(
        [](GameProgress& state, auto& operation) { state.Missions->CollectChallengeSeasonMissionPoints(operation); });
    rules.Add<UpdateChallengeSeasonDailyMissionsOperation>([](GameProgress& state, auto& operation) {
        state.Missions->UpdateChallengeSeasonDailyMissionTracks(operation);
    });
    rules.Add<CollectWantedMissionRewardsOperation>(
        [](GameProgress& state, auto& operation) { return state.Missions->CollectWantedMissionRewards(operation); });
    // The return matters: the first pass answers NeedRandom, and only the second one, which
    // carries the random, fills EntitiesReceived.
    rules.Add<CollectQuestMissionRewardsOperation>(
        [](GameProgress& state, auto& operation) { return state.Missions->CollectQuestMissionRewards(operation); });
    rules.Add<SkipWantedMissionCooldownOperation>(
        [](GameProgress& state, auto& operation) { state.Missions->SkipWantedMissionCooldown(operation); });
    rules.Add<CollectWarChestOperation>(
        [](GameProgress& state, auto& operation) { return state.Missions->CollectWarChest(operation); });
    rules.Add<UpdateMissionTracksOperation>([](GameProgress& state, auto&) { state.Missions->UpdateMissionTracks(); });
    // A pending operation has no rule here; it joins the model family of its base and acts through
    // Apply.
    ModelFamilyOf<PendingOperation>().Add<WarChestCompletedPendingOperation>();
}

void WarChestCompletedPendingOperation::Apply(GameProgress& state) const {
    state.Missions->CompleteWarChest(PlayerPoints, AlliancePoints, AllianceId);
}

}  // namespace morvik
