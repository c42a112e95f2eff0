#pragma once

#include <cstdint>

namespace morvik {

enum class OperationType : int32_t;

// The player would miss it: not what a client does by itself, and will do again.
bool IsPlayersDeed(OperationType type);

}  // namespace morvik
