/*
 * Turns the result of a quest battle and its duration into the parts of an event score.
 * GetEventBattleScore finds the quest's level and line in the configuration, reckons the points
 * for kills, and lets the helpers work out the bonuses and the penalty. These parts are stored
 * side by side and not summed here. The arithmetic is in integers, so each division drops its
 * remainder and the order of multiplying and dividing matters.
 */
#include <algorithm>

#include "rules/battle/board/records/wave_formation.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/events_configuration.h"
#include "rules/map/quests/quests_configuration.h"

// What a battle of an event scores. The bonuses and the penalty are per mil of the points for the kills.

namespace morvik {

namespace {

// Counts the positions in the formations, not the enemies killed. Common waves come first: with 3
// waves and 1 predetermined, waves 0 and 1 use common formations 0 and 1, and wave 2 uses boss
// formation 0.
int32_t EnemyPlacesOf(const LevelConfiguration& level, const BattleConfiguration& battle) {
    const int32_t commonWaves = level.NumberOfWaves - static_cast<int32_t>(level.PredeterminedWaves.size());
    size_t places = 0;
    for (int32_t wave = 0; wave < level.NumberOfWaves; wave++) {
        const std::string& formationId =
            wave < commonWaves ? At(level.CommonFormationIds, wave) : level.GetBossWaveFormationId(wave - commonWaves);
        places += GLH::Resolve(formationId, battle.WaveFormations)->EnemyPositions.size();
    }
    return static_cast<int32_t>(places);
}

// All of it for no time at all, a tenth for the expected time.
int32_t TimeBonusOf(int64_t battleTimeMillis, int32_t enemies, const EventsScoringConfiguration& scoring) {
    const int64_t expectedMillis = enemies * 1000 * scoring.EnemySecondsForTenPercentScore;
    // With 60000 ms expected and 120000 ms taken, the divisor is (1080000 + 60000) / 10 = 114000
    // and the share 6000000 / 114000 = 52 per mil. A longer battle brings the share towards zero
    // but never below it.
    const int64_t sharePerMil = DivOrZero(expectedMillis * 100, (9 * battleTimeMillis + expectedMillis) / 10);
    return static_cast<int32_t>(sharePerMil * scoring.TimeBonusMaxIncrementPerMil / 1000);
}

// The fewer turns for each matched tile, the more.
int32_t MatchBonusOf(const QuestBattleResult& result, const EventsScoringConfiguration& scoring) {
    if (result.MatchesCount < 1) return 0;
    const int32_t limit = scoring.MinTurnsMatchesRatioForBonusPerMil;
    // Capped at the limit so that the bonus cannot turn negative. With a limit of 500, 10 turns
    // for 40 matches give a ratio of 250, which is half the limit and earns half of the maximum.
    const int32_t ratio = std::min(limit, result.TurnsCount * 1000 / result.MatchesCount);
    return (1000 - DivOrZero(ratio * 1000, limit)) * scoring.MatchBonusMaxIncrementPerMil / 1000;
}

// Each revive weighs half of the one before.
int32_t RevivePenaltyOf(int32_t revives, const EventsScoringConfiguration& scoring) {
    int32_t weight = 0;
    // Three revives weigh 1000 + 500 + 250 = 1750, so a decrement of 100 gives 175. The share
    // reaches zero after ten revives, and the weight stays at 1994 from then on.
    for (int32_t i = 0, share = 1000; i < revives; i++, share /= 2) weight += share;
    return weight * scoring.RevivePenaltyDecrementPerMil / 1000;
}

}  // namespace

EventBattleScore BattlingState::GetEventBattleScore(const QuestBattleResult& result, int64_t battleTimeMillis) const {
    const EventsScoringConfiguration& scoring = Config().Events->EventsScoring;
    const LevelId& levelId = Present(result.LevelId);
    const QuestLineConfiguration& questLine = Present(Config().Quests->GetQuestLineConfiguration(levelId));
    const LevelConfiguration& level = At(questLine.Quests, levelId.Index).Level;

    // The index counts from zero: the first quest has phase 0, and index 3 of 10 quests has 300.
    const int32_t phasePerMil = levelId.Index * 1000 / static_cast<int32_t>(questLine.Quests.size());
    const int32_t points = scoring.CommonEnemyKillPoints * (result.EnemiesKilledCount() - result.BossEnemiesKilled) +
                           scoring.BossEnemyKillPoints * result.BossEnemiesKilled;
    EventBattleScore score;
    score.ActiveQuestLineId = result.ActiveQuestLineId;
    score.QuestIndex = levelId.Index;
    // With 18 common kills at 10 points, 2 bosses at 50 and a multiplier of 1500, this is 1500 *
    // 280 / 1000 = 420.
    score.KillScore = scoring.GetDifficultyBaseScoreMultiplierPerMil(questLine.Difficulty, phasePerMil) * points / 1000;
    // A defeat gets no time bonus, or losing quickly would pay. The other parts are reckoned
    // either way.
    if (result.IsVictory) {
        score.TimeBonusIncrementPerMil = TimeBonusOf(battleTimeMillis, EnemyPlacesOf(level, *Config().Battle), scoring);
    }
    score.HealthRemainingBonusIncrementPerMil =
        DivOrZero(scoring.HealthBonusMaxIncrementPerMil * result.RemainingHeroHealth, result.TotalHeroHealth);
    score.MatchBonusIncrementPerMil = MatchBonusOf(result, scoring);
    score.RevivesUsedPenaltyDecrementPerMil = RevivePenaltyOf(result.HeroesRevivedTimes, scoring);
    return score;
}

}  // namespace morvik
