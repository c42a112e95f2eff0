#pragma once

#include <algorithm>
#include <cstdint>

#include "core/json/model.h"

namespace morvik {

// What the server makes of one battle of an event: the kills, and shares of them as bonuses.
class EventBattleScore {
public:
    int32_t ActiveQuestLineId = 0;
    int32_t QuestIndex = 0;
    int32_t KillScore = 0;
    int32_t TimeBonusIncrementPerMil = 0;
    int32_t HealthRemainingBonusIncrementPerMil = 0;
    int32_t MatchBonusIncrementPerMil = 0;
    int32_t RevivesUsedPenaltyDecrementPerMil = 0;

    int32_t TimeBonus() const { return KillScore * TimeBonusIncrementPerMil / 1000; }
    int32_t MatchBonus() const { return KillScore * MatchBonusIncrementPerMil / 1000; }
    int32_t HealthRemainingBonus() const { return KillScore * HealthRemainingBonusIncrementPerMil / 1000; }
    int32_t RevivesUsedPenalty() const { return -(KillScore * RevivesUsedPenaltyDecrementPerMil) / 1000; }
    int32_t TotalScore() const {
        return std::max(0, KillScore + TimeBonus() + MatchBonus() + HealthRemainingBonus() + RevivesUsedPenalty());
    }

    MODEL(EventBattleScore)
};

}  // namespace morvik
