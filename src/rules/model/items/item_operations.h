/*
 * Carries the id of the refill item to use; ItemsInventory::UseRefillItem checks and applies it.
 */
#pragma once

#include <string>

#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class UseRefillItemOperation : public OperationOf<OperationType::UseRefillItem> {
public:
    std::string ItemId;

    POLYMORPHIC_MODEL(UseRefillItemOperation, Operation)
};

}  // namespace morvik
