#pragma once

#include <string>

#include "rules/map/level_id.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class CompleteCurrentLevelStoryOperation : public OperationOf<OperationType::CompleteCurrentLevelStory> {
public:
    morvik::LevelId LevelId;
    SeasonStoryTrigger Trigger = SeasonStoryTrigger::OnLevelButtonClick;

    POLYMORPHIC_MODEL(CompleteCurrentLevelStoryOperation, Operation)
};

class CollectProvinceCompletionRewardsOperation : public OperationOf<OperationType::CollectProvinceCompletionRewards> {
public:
    std::string ProvinceId;

    POLYMORPHIC_MODEL(CollectProvinceCompletionRewardsOperation, Operation)
};

// The current level of a map was won for the first time.
class LevelCompletedEvent : public GameProgressEventOf<GameProgressEventType::LevelCompleted> {
public:
    explicit LevelCompletedEvent(morvik::LevelId levelId) : LevelId(std::move(levelId)) {}
    morvik::LevelId LevelId;
    std::string ToString() const override { return NameOf(Type()) + " " + LevelId.ToString(); }
};

// A province was released for a player who had finished all before it.
class ScheduledProvinceUnlockEvent : public GameProgressEventOf<GameProgressEventType::ScheduledProvinceUnlock> {};

void AddMapOperations(OperationRules& rules);

}  // namespace morvik
