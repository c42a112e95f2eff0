#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/social/alliance/alliance_summary.h"
#include "rules/state/player_data.h"

namespace morvik {

MORVIK_ENUM(WarResultType, Lose, WinByDefault, Draw, Win)

// How a war has ended for one side.
struct AllianceResult {
    morvik::AllianceSummary AllianceSummary;
    WarResultType Result = WarResultType::Lose;
    int32_t RewardTier = 0;
    int32_t AlliancePoints = 0;
    std::optional<PlayerData> TopPlayer;  // none when nobody attacked
    int32_t TopPlayerAlliancePointsStolen = 0;
    std::vector<std::string> HaveAttackedPlayers;
    IndexedDictionary<std::string, int32_t> PlayersUnusedAttacks;  // of every player
};

struct WarResult {
    std::string WarId;
    AllianceResult Alliance1;
    AllianceResult Alliance2;
};

}  // namespace morvik
