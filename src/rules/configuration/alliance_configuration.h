#pragma once

#include <cstdint>

#include "core/json/model.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class AllianceConfiguration {
public:
    int32_t MaxTitanEnergy = 0;
    TimedResourceConfiguration TitanEnergy;

    MODEL(AllianceConfiguration)
};

}  // namespace morvik
