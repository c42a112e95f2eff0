#pragma once

#include <cstdint>

#include "core/json/model.h"

namespace morvik {

class CompleteMiniGameLevelOperation;
class GameProgress;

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

}  // namespace morvik
