/*
 * Declares the operation that reports a mini game level as completed, and the function that
 * registers its handler with the rules.
 */
#pragma once

#include <cstdint>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class CompleteMiniGameLevelOperation : public OperationOf<OperationType::CompleteMiniGameLevel> {
public:
    int32_t LevelIndex = 0;

    POLYMORPHIC_MODEL(CompleteMiniGameLevelOperation, Operation)
};

void AddMiniGameOperations(OperationRules& rules);

}  // namespace morvik
