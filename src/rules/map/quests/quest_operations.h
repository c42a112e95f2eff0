/*
 * Declares what can happen to a quest line: it is started, concluded, and pays out its rewards and
 * chests, and an event battle gets its score. The operations carry their input and, in two cases,
 * a result that is filled in when they are carried out. Two progress events report completion
 * rewards and a new high score, each with the kind of line concerned.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "rules/common/entity.h"
#include "rules/map/quests/active_quest_line.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

class EventBattleScore;
class OperationRules;

class StartQuestLineOperation : public OperationOf<OperationType::StartQuestLine> {
public:
    // One operation can start several lines. Each entry brings the run's id, the configuration id
    // and the expiration time.
    std::vector<ActiveQuestLineInfo> ActiveQuestLineInfos;

    POLYMORPHIC_MODEL(StartQuestLineOperation, Operation)
};

// The end story of these lines was shown.
class ConcludeQuestLineOperation : public OperationOf<OperationType::ConcludeQuestLine> {
public:
    std::vector<int32_t> ActiveQuestLineIds;

    POLYMORPHIC_MODEL(ConcludeQuestLineOperation, Operation)
};

class CollectQuestLineRewardsOperation : public OperationOf<OperationType::CollectQuestLineRewards> {
public:
    // The id of the run, as in ActiveQuestLine, not the configuration id of the line.
    int32_t ActiveQuestLineId = 0;

    POLYMORPHIC_MODEL(CollectQuestLineRewardsOperation, Operation)
};

class CollectQuestLineProgressChestOperation : public OperationOf<OperationType::CollectQuestLineProgressChest> {
public:
    int32_t ActiveQuestLineId = 0;
    int32_t ChestIndex = 0;

    std::vector<EntityIdWithAmount> EntitiesReceived;  // filled by the rule

    POLYMORPHIC_MODEL(CollectQuestLineProgressChestOperation, Operation)
};

// The server's score for a battle of an event.
class ApplyEventQuestBattleScoreOperation
    : public PendingOperationOf<PendingOperationType::ApplyEventQuestBattleResult, true> {
public:
    using PendingOperationOf::PendingOperationOf;

    // Has to be set before Apply, which first reads from it the line that the score belongs to.
    std::shared_ptr<EventBattleScore> Score;
    bool EventIsOver = false;  // the score came too late, and is only shown

    // Mutable because Apply is const. It is not among the model's members, so it is not written
    // with the operation.
    mutable int32_t TotalScore = 0;  // filled when it is applied

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyEventQuestBattleScoreOperation, PendingOperation)
};

class QuestLineCompletionRewardsReceived
    : public GameProgressEventOf<GameProgressEventType::QuestLineCompletionRewardsReceived> {
public:
    // The list is taken by value and moved, so a caller that passes a temporary pays for no copy.
    QuestLineCompletionRewardsReceived(std::vector<EntityIdWithAmount> itemsReceived, QuestLineDifficulty difficulty)
        : ItemsReceived(std::move(itemsReceived)), QuestDifficulty(difficulty) {}
    std::vector<EntityIdWithAmount> ItemsReceived;
    QuestLineDifficulty QuestDifficulty;
};

class NewEventHighscoreGameProgressEvent
    : public GameProgressEventOf<GameProgressEventType::NewEventHighscoreAchieved> {
public:
    explicit NewEventHighscoreGameProgressEvent(QuestLineDifficulty difficulty) : Difficulty(difficulty) {}
    QuestLineDifficulty Difficulty;
};

// Reaches beyond its argument: the pending battle score goes into the shared family of pending
// operations.
void AddQuestOperations(OperationRules& rules);

}  // namespace morvik
