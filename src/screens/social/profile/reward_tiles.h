#pragma once

#include <vector>

#include "engine/scene/object.h"
#include "rules/common/entity.h"

namespace morvik {

class RewardTiles {
public:
    // Replaces the parent's children by a tile for each entity that the configuration knows; answers the others.
    static std::vector<EntityIdWithAmount> Fill(engine::Object& parent, const std::vector<EntityIdWithAmount>& entities,
                                                bool maxedOut = false);
};

}  // namespace morvik
