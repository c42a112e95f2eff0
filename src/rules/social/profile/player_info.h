#pragma once

#include <cstdint>
#include <optional>

#include "rules/battle/modes/team_data.h"
#include "rules/social/alliance/alliance_member.h"
#include "rules/state/player_data.h"

namespace morvik {

// What a look at another player shows.
class PlayerInfo : public PlayerData {
public:
    int32_t RankingPosition = 0;  // among all raiders; below 1: none
    std::optional<TeamData> Team;
    int64_t LastActiveTime = 0;  // below 1: unknown
    int64_t RaidSeasonStartTime = 0;
    std::optional<AllianceMembershipSummary> AllianceMembership;

    POLYMORPHIC_MODEL(PlayerInfo, PlayerData)
};

}  // namespace morvik
