#pragma once

#include <cstdint>
#include <string>

#include "rules/state/pending_operation.h"

namespace morvik {

// A titan that the player has fought was killed or has escaped.
class TitanResultPendingOperation : public PendingOperationOf<PendingOperationType::TitanResult, true> {
public:
    std::string EnemyConfigId;
    int32_t Stars = 0;
    int32_t MaxHealth = 0;
    int32_t DamageReceived = 0;

    void Apply(GameProgress& state) const override;
};

}  // namespace morvik
