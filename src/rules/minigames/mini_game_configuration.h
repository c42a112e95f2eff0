#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

class MiniGameLevelConfiguration {
public:
    std::string Id;
    bool Skippable = false;  // after it was lost
    std::vector<EntityIdWithAmount> Rewards;

    MODEL(MiniGameLevelConfiguration)
};

class MiniGameConfiguration {
public:
    bool Enabled = false;
    IndexedDictionary<std::string, MiniGameLevelConfiguration> Levels;  // in the order of play

    MODEL(MiniGameConfiguration)
};

}  // namespace morvik
