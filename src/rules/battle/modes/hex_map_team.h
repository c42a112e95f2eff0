#pragma once

#include <string>
#include <vector>

#include "rules/battle/modes/team_data.h"
#include "rules/hexmap/hex_map_hero_health.h"
#include "rules/model/teams/team_definition.h"

namespace morvik {

// One slot of a team on the hex map, with the health that its hero brings along.
class HexMapTeamMember {
public:
    TeamMemberDefinition OwnedIds;
    HexMapHeroHealth HeroHealth;

    bool IsEmpty() const { return OwnedIds.IsEmpty(); }

    MODEL(HexMapTeamMember)
};

// A player's team on the hex map, as the others see it.
class HexMapTeamData : public TeamData {
public:
    static HexMapTeamData OfAttackTeam(const GameProgress& progress);

    std::vector<std::string> OwnedHeroIds;
    std::vector<std::string> BattleItemIds;

    MODEL(HexMapTeamData, TeamData)
};

}  // namespace morvik
