#pragma once

#include "rules/state/operation_type.h"

namespace morvik {

// The player would miss it: not what a client does by itself, and will do again.
bool IsPlayersDeed(OperationType type);

}  // namespace morvik
