/*
 * Binds the quest operations to the quests state. Four of them are registered with rules that pass
 * the operation on to state.Quests, where the work is done. The battle score is a pending
 * operation instead: it joins the family of pending operations and carries its own Apply.
 */
#include "rules/map/quests/quest_operations.h"

#include "rules/events/event_battle_score.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(ActiveQuestLine) = {MEMBER(Id), MEMBER(QuestLineId), MEMBER(ExpirationTime), MEMBER(MapPositionIndex)};
MODEL_MEMBERS(QuestLinePreview) = {MEMBER(QuestLineId), MEMBER(StartTime)};
MODEL_MEMBERS(ActiveQuestLineInfo) = {MEMBER(Id), MEMBER(ConfigId), MEMBER(ExpirationTime)};

MODEL_MEMBERS(StartQuestLineOperation) = {MEMBER(ActiveQuestLineInfos)};
MODEL_MEMBERS(ConcludeQuestLineOperation) = {MEMBER(ActiveQuestLineIds)};
MODEL_MEMBERS(CollectQuestLineRewardsOperation) = {MEMBER(ActiveQuestLineId)};
MODEL_MEMBERS(CollectQuestLineProgressChestOperation) = {MEMBER(ActiveQuestLineId), MEMBER(ChestIndex)};
MODEL_MEMBERS(ApplyEventQuestBattleScoreOperation) = {MEMBER(Score), MEMBER(EventIsOver, Optional)};

void AddQuestOperations(OperationRules& rules) {
    rules.Add<StartQuestLineOperation>(
        [](GameProgress& state, auto& operation) { state.Quests->StartQuestLine(operation); });
    rules.Add<ConcludeQuestLineOperation>(
        [](GameProgress& state, auto& operation) { state.Quests->ConcludeQuestLine(operation); });
    rules.Add<CollectQuestLineRewardsOperation>(
        [](GameProgress& state, auto& operation) { state.Quests->CollectQuestLineRewards(operation); });
    // Unlike the three rules above, this one hands back what the state's method returns.
    rules.Add<CollectQuestLineProgressChestOperation>(
        [](GameProgress& state, auto& operation) { return state.Quests->CollectQuestLineProgressChest(operation); });
    ModelFamilyOf<PendingOperation>().Add<ApplyEventQuestBattleScoreOperation>();
}

void ApplyEventQuestBattleScoreOperation::Apply(GameProgress& state) const {
    // A score for a line without progress is dropped, and TotalScore keeps its 0.
    if (!state.Quests->HasProgress(Present(Score).ActiveQuestLineId)) return;
    // After the event's end the state is left untouched and the score's own total is merely shown.
    TotalScore = EventIsOver ? Score->TotalScore() : state.Quests->ApplyEventQuestBattleResult(*Score);
}

}  // namespace morvik
