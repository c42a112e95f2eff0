/*
 * Lists the stored members of EventBattleScore; bonuses, penalty and total are absent because its
 * methods compute them.
 */
#include "rules/events/event_battle_score.h"

namespace morvik {

MODEL_MEMBERS(EventBattleScore) = {
    MEMBER(ActiveQuestLineId),
    MEMBER(QuestIndex),
    MEMBER(KillScore),
    MEMBER(TimeBonusIncrementPerMil),
    MEMBER(HealthRemainingBonusIncrementPerMil),
    MEMBER(MatchBonusIncrementPerMil),
    MEMBER(RevivesUsedPenaltyDecrementPerMil),
};

}  // namespace morvik
