#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

// A line of the account of what a player has gained and spent.
class RecentActivityEntry {
public:
    int64_t Time = 0;
    int64_t EpochTimeMs = 0;                    // since 1970; pages are asked for by it
    std::string Source;                         // a word for the cause
    std::string Target;                         // a product, an item, or empty
    std::vector<EntityIdWithAmount> Resources;  // negative for what was spent

    MODEL(RecentActivityEntry)
};

}  // namespace morvik
