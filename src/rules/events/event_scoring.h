#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"
#include "rules/events/event_battle_score.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

// At the first and at the last quest of a line.
class QuestLineDifficultyScoreModifier {
public:
    int32_t LowerBoundMultiplierPerMil = 0;
    int32_t UpperBoundMultiplierPerMil = 0;

    MODEL(QuestLineDifficultyScoreModifier)
};

// What an event battle scores. Bonuses and the penalty are per mil of the points for the kills.
class EventsScoringConfiguration {
public:
    int32_t CommonEnemyKillPoints = 0;
    int32_t BossEnemyKillPoints = 0;
    int32_t TimeBonusMaxIncrementPerMil = 0;
    int32_t EnemySecondsForTenPercentScore = 0;
    int32_t HealthBonusMaxIncrementPerMil = 0;
    int32_t MatchBonusMaxIncrementPerMil = 0;
    int32_t MinTurnsMatchesRatioForBonusPerMil = 0;
    int32_t RevivePenaltyDecrementPerMil = 0;
    QuestLineDifficultyScoreModifier EasyScoreModifier;
    QuestLineDifficultyScoreModifier MediumScoreModifier;
    QuestLineDifficultyScoreModifier HardScoreModifier;
    QuestLineDifficultyScoreModifier MercenaryScoreModifier;

    // The phase is 0 at a line's first quest and nears 1000 at its last.
    int32_t GetDifficultyBaseScoreMultiplierPerMil(QuestLineDifficulty questLineDifficulty,
                                                   int32_t difficultyPhasePerMil) const;

    MODEL(EventsScoringConfiguration)
};

class Ranking {
public:
    int32_t Rank = 0;  // below 1: unranked
    int32_t Score = 0;

    static Ranking Unranked() { return {}; }

    MODEL(Ranking)
};

class RankRewardList {
public:
    std::vector<EntityIdWithAmount> Content;

    MODEL(RankRewardList)
};

// Tiers from the widest to the narrowest. A rank earns every tier that it reaches, so each holds only what it adds.
class RankRewards {
public:
    std::vector<int32_t> RankRequirements;  // the worst rank of each tier; 0 or less: every rank
    std::vector<RankRewardList> RewardTiers;

    std::vector<EntityIdWithAmount> GetRewards(int32_t rank) const;  // all of them for a rank below 1
    int32_t GetCurrentTier(int32_t rank) const;                      // -1 for none
    void Validate() const;

private:
    int32_t TiersReached(int32_t rank) const;

    MODEL(RankRewards)
};

class EventQuestLineRewards : public RankRewards {
public:
    std::string Id;  // a quest line, an event, or a difficulty of the hex map

    MODEL(EventQuestLineRewards, RankRewards)
};

// A row of a tournament's rewards: for the best so many, for the best share, or for everybody else.
class DynamicEventRewards {
public:
    int32_t MinRank = 0;
    int32_t MinRankPerMil = 0;
    LootConfiguration Loot;
    std::vector<EntityIdWithAmount> Entities;

    bool IsFixedRank() const { return MinRank > 0; }
    bool IsPercentileRank() const { return MinRankPerMil > 0; }
    bool IsValid() const { return MinRank > 0 ? MinRankPerMil == 0 : MinRank == 0 && MinRankPerMil >= 0; }
    DynamicEventRewards Copy() const;

    MODEL(DynamicEventRewards)
};

}  // namespace morvik
