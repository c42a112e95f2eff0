#pragma once

#include <cstdint>
#include <optional>

#include "rules/battle/modes/team_data.h"
#include "rules/social/alliance/alliance_summary.h"
#include "rules/state/player_data.h"

namespace morvik {

// Whom the server has found for a raid, an outpost or a tournament, and what is at stake.
class OpponentData : public PlayerData {
public:
    int32_t RankingPosition = 0;
    TeamData Team;
    int32_t TrophiesOnWin = 0;
    int32_t TrophiesOnDefeat = 0;  // with its sign
    int32_t RecruitsOnWin = 0;
    int32_t FoodLoot = 0;
    int32_t IronLoot = 0;
    int32_t PvpEventPublicScore = 0;
    int32_t PvpEventBounty = 0;
    int32_t PvpEventMatchmakingScore = 0;
    int32_t PvpEventDefenseVictories = 0;
    int32_t PvpEventDefenseDefeats = 0;
    std::optional<AllianceSummary> Alliance;
    bool IsAttackerDuringCooldown = false;
    bool IsDefenderDuringCooldown = false;

    POLYMORPHIC_MODEL(OpponentData, PlayerData)
};

}  // namespace morvik
