#pragma once

#include <string>

#include "core/collections/ordered_set.h"
#include "rules/model/teams/team_definition.h"

namespace morvik {

class GameProgress;

// What a battle leaves a made-up player to choose from.
struct LineUpLimits {
    std::string RarityRequirementsId, ElementRequirementsId;  // empty for none
    OrderedSet<std::string> UsedOwnedHeroIds;
};

// The strongest heroes within the team cost, armed, and no two of them alike. Slots may stay empty.
TeamDefinition BestLineUp(const GameProgress& player, const LineUpLimits& limits = {});

}  // namespace morvik
