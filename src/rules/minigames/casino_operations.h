#pragma once

#include <cstdint>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class PickCasinoClassCardOperation : public OperationOf<OperationType::PickCasinoClassCard> {
public:
    bool FirstDraw = false;       // opens a new deal
    int32_t PickedCardIndex = 0;  // the outcome; does not travel

    POLYMORPHIC_MODEL(PickCasinoClassCardOperation, Operation)
};

}  // namespace morvik
