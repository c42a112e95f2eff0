#pragma once

#include <cstdint>

#include "rules/state/operation.h"

namespace morvik {

class GameProgress;
class OperationRules;

class CompleteMiniGameLevelOperation : public OperationOf<OperationType::CompleteMiniGameLevel> {
public:
    int32_t LevelIndex = 0;

    POLYMORPHIC_MODEL(CompleteMiniGameLevelOperation, Operation)
};

class MiniGameState {
public:
    int32_t CompletedLevelIndex = -1;  // all levels up to it count as cleared

    void Init(GameProgress& progress) { _progress = &progress; }

    // Only a level beyond the completed ones gives its rewards.
    void CompleteLevel(const CompleteMiniGameLevelOperation& operation);

private:
    GameProgress* _progress = nullptr;

    MODEL(MiniGameState)
};

using IMiniGameState = const MiniGameState;

void AddMiniGameOperations(OperationRules& rules);

}  // namespace morvik
