#pragma once

#include <cstdint>

#include "core/random/random.h"
#include "rules/battle/modes/team_data.h"

namespace morvik {

// Heroes that nobody owns, one of each colour and with default weapons, levelled until they have about that power
// together, or as far as heroes go. For the guards of outposts, and for trying a level's balance.
TeamData TeamOfPower(const LogicConfiguration& config, int32_t power, IRandom& random);

// One level, or one ascension after the last of them, with which the special keeps up. False when nothing is left to
// grow.
bool GrowHero(const LogicConfiguration& config, HeroDefinition& hero);

}  // namespace morvik
