#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"
#include "rules/social/alliance/war_enemy_support_type.h"

namespace morvik {

// The server chooses one for each war.
class WarRuleConfiguration {
public:
    std::string Id;
    WarEnemySupportType EnemySupportType = WarEnemySupportType::Arrows;
    int32_t EnemySupportStrengthPerMil = 0;

    MODEL(WarRuleConfiguration)
};

}  // namespace morvik
