#pragma once

#include <cstdint>

namespace morvik {

// An answer that may be shown again without asking.
struct ILeaderboardResponse {
    int64_t CacheExpirationTimestamp = 0;  // the last second at which it may
};

}  // namespace morvik
