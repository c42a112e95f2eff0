#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// What the player has amounts of. Gold is the premium currency, which players know as gems.
MORVIK_ENUM(ResourceType, None, Gold, Food, Iron, Recruits, PveEnergy, PvpEnergy, Trophies, BattleChests,
            BattleResources, Xp, AllianceEnergy, WarEnergy, LootTickets, PvpEventEnergy, PvpEventBounty, HexMapEnergy)

}  // namespace morvik
