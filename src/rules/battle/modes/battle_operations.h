#pragma once

#include <cstdint>
#include <memory>

#include "rules/map/level_id.h"
#include "rules/state/operation.h"

namespace morvik {

class BattleResult;

class StartPveBattleOperation : public OperationOf<OperationType::StartPveBattle> {
public:
    morvik::LevelId LevelId;
};

class FinishBattleOperation : public OperationOf<OperationType::FinishBattle> {
public:
    int64_t BattleTimeMillis = 0;
    bool Interrupted = false;

    std::shared_ptr<morvik::BattleResult> BattleResult;  // filled by the rule
};

}  // namespace morvik
