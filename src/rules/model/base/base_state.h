#pragma once

#include <cstdint>

#include "core/json/model.h"
#include "rules/state/resource_type.h"

namespace morvik {

class GameProgress;

class BaseConfiguration {
public:
    int32_t InitialFoodAmount = 0;
    int32_t InitialIronAmount = 0;
    int32_t InitialRecruitsAmount = 0;
    int32_t InitialFoodStorageCapacity = 0;  // before any building adds to it
    int32_t InitialIronStorageCapacity = 0;
    int32_t InitialRecruitStorageCapacity = 0;
    int32_t MaxPvpEnergy = 0;

    MODEL(BaseConfiguration)
};

// The player's base. There are no buildings yet: the stores hold what the configuration gives everybody.
class BaseState {
public:
    void Init(GameProgress& progress, bool firstTime);

    int32_t GetStorageCapacity(ResourceType type) const;  // of food, iron or recruits

private:
    GameProgress* _progress = nullptr;

    MODEL(BaseState)
};

}  // namespace morvik
