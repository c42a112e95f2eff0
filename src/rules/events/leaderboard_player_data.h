/*
 * Builds leaderboard rows in two layers: the player model gains an optional alliance, and the
 * event row adds a score on top of that.
 */
#pragma once

#include <optional>

#include "rules/social/alliance/alliance_summary.h"
#include "rules/state/player_data.h"

namespace morvik {

class LeaderboardPlayerData : public PlayerData {
public:
    std::optional<AllianceSummary> Alliance;

    POLYMORPHIC_MODEL(LeaderboardPlayerData, PlayerData)
};

class EventLeaderboardPlayerData : public LeaderboardPlayerData {
public:
    int32_t Score = 0;

    POLYMORPHIC_MODEL(EventLeaderboardPlayerData, LeaderboardPlayerData)
};

}  // namespace morvik
