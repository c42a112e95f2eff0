#pragma once

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(BuildingType, Stronghold, Mine = 2, Farm, IronStorage, FoodStorage, House, Watchtower, Forge, TrainingCamp,
            Casino = 11, Bank, AdvancedMine, AdvancedFarm, Weaponsmith)

// An Advanced building has no slot of its own: it replaces a basic one.
MORVIK_ENUM(BuildingSlotType, Stronghold, SmallA, SmallB, Watchtower, Advanced)

}  // namespace morvik
