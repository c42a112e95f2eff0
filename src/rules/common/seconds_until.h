#pragma once

#include <algorithm>
#include <cstdint>

#include "rules/common/glh.h"

namespace morvik {

// By the server's clock; 0 for a time that has come.
inline int32_t SecondsUntil(int64_t time) {
    return static_cast<int32_t>(std::max<int64_t>(0, time - GLH::ServerTimeSeconds()));
}

}  // namespace morvik
