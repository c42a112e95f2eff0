#pragma once

#include <cstdint>

#include "rules/state/resource_type.h"

namespace morvik {

class GameProgress;

namespace CommonUtils {

// True for what is never paid with, such as trophies.
bool HasEnough(ResourceType resourceType, int32_t amount, const GameProgress& progress);

}  // namespace CommonUtils
}  // namespace morvik
