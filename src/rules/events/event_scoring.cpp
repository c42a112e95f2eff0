/*
 * Works out the score multiplier of a quest within an event line and the rewards that a rank
 * earns. RankRewards relies on requirements that run from widest to narrowest: Validate() checks
 * this, and TiersReached(), on which GetRewards() and GetCurrentTier() build, stops at the first
 * tier missed.
 */
#include "rules/events/event_scoring.h"

#include <algorithm>

#include "rules/common/contradiction.h"
#include "rules/events/leaderboard_player_data.h"

namespace morvik {

MODEL_MEMBERS(QuestLineDifficultyScoreModifier) = {MEMBER(LowerBoundMultiplierPerMil),
                                                   MEMBER(UpperBoundMultiplierPerMil)};
MODEL_MEMBERS(EventsScoringConfiguration) = {
    MEMBER(CommonEnemyKillPoints),
    MEMBER(BossEnemyKillPoints),
    MEMBER(TimeBonusMaxIncrementPerMil),
    MEMBER(EnemySecondsForTenPercentScore),
    MEMBER(HealthBonusMaxIncrementPerMil),
    MEMBER(MatchBonusMaxIncrementPerMil),
    MEMBER(MinTurnsMatchesRatioForBonusPerMil),
    MEMBER(RevivePenaltyDecrementPerMil),
    MEMBER(EasyScoreModifier),
    MEMBER(MediumScoreModifier),
    MEMBER(HardScoreModifier),
    MEMBER(MercenaryScoreModifier),
};
MODEL_MEMBERS(Ranking) = {MEMBER(Rank), MEMBER(Score)};
MODEL_MEMBERS(RankRewardList) = {MEMBER(Content)};
MODEL_MEMBERS(RankRewards) = {MEMBER(RankRequirements), MEMBER(RewardTiers)};
// Only the id is named here; requirements and tiers belong to the base, RankRewards.
MODEL_MEMBERS(EventQuestLineRewards) = {MEMBER(Id)};
MODEL_MEMBERS(DynamicEventRewards) = {
    MEMBER(MinRank),
    MEMBER(MinRankPerMil),
    MEMBER(Loot),
    MEMBER(Entities),
};
MODEL_MEMBERS(LeaderboardPlayerData) = {MEMBER(Alliance, Optional)};
MODEL_MEMBERS(EventLeaderboardPlayerData) = {MEMBER(Score)};

int32_t EventsScoringConfiguration::GetDifficultyBaseScoreMultiplierPerMil(QuestLineDifficulty questLineDifficulty,
                                                                           int32_t difficultyPhasePerMil) const {
    const auto between = [&](const QuestLineDifficultyScoreModifier& modifier) {
        const int32_t lower = modifier.LowerBoundMultiplierPerMil;
        // Bounds of 1000 and 1500 at phase 500 give 1000 + 500 * 500 / 1000 = 1250. Dividing last
        // keeps the fraction until the end.
        return lower + (modifier.UpperBoundMultiplierPerMil - lower) * difficultyPhasePerMil / 1000;
    };
    switch (questLineDifficulty) {
        case QuestLineDifficulty::EventEasy:
        case QuestLineDifficulty::AllianceRegular: return between(EasyScoreModifier);
        case QuestLineDifficulty::EventMedium:
        case QuestLineDifficulty::AllianceVeteran: return between(MediumScoreModifier);
        case QuestLineDifficulty::EventHard:
        case QuestLineDifficulty::AllianceElite: return between(HardScoreModifier);
        case QuestLineDifficulty::EventMercenary: return between(MercenaryScoreModifier);
        // 1000 per mil leaves the score as it is.
        default: return 1000;
    }
}

void RankRewards::Validate() const {
    for (size_t i = 1; i < RankRequirements.size(); i++) {
        const int32_t &wider = RankRequirements[i - 1], &rank = RankRequirements[i];
        // A requirement of 0 or less may stand only in first place, and equal ranks are refused:
        // 0, 100, 10 passes, but 100, 100 does not. A list of one or none has nothing to compare.
        Require(rank > 0 && (wider <= 0 || rank < wider), rank, "the widest ranks come first, the best last");
    }
}

int32_t RankRewards::TiersReached(int32_t rank) const {
    // Surplus entries of the longer list are ignored, which also keeps the count within
    // RewardTiers for GetRewards().
    const size_t tiers = std::min(RewardTiers.size(), RankRequirements.size());
    size_t reached = 0;
    while (reached < tiers && (RankRequirements[reached] <= 0 || RankRequirements[reached] >= rank)) reached++;
    // With requirements 0, 100 and 10, rank 50 reaches two tiers and rank 10 all three.
    return static_cast<int32_t>(reached);
}

std::vector<EntityIdWithAmount> RankRewards::GetRewards(int32_t rank) const {
    std::vector<EntityIdWithAmount> rewards;
    for (const RankRewardList& tier : std::span(RewardTiers).first(TiersReached(rank))) {
        // Contents are appended tier by tier, so an entity found in several tiers appears several
        // times.
        rewards.insert(rewards.end(), tier.Content.begin(), tier.Content.end());
    }
    return rewards;
}

// Ranks below 1 are caught first, because TiersReached() would count every tier for them. A rank
// that reaches no tier gives 0 - 1 = -1 as well.
int32_t RankRewards::GetCurrentTier(int32_t rank) const { return rank < 1 ? -1 : TiersReached(rank) - 1; }

DynamicEventRewards DynamicEventRewards::Copy() const {
    DynamicEventRewards copy = *this;
    // Loot is replaced by the result of its own Copy(); the other fields keep their plain copies.
    copy.Loot = Loot.Copy();
    return copy;
}

}  // namespace morvik
