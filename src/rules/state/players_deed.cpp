/*
 * Sorts operation types into those that the client raises by itself, which answer false, and the
 * player's own, which answer true. It looks at the type alone, so two operations of one type get
 * the same answer whatever they carry.
 */
#include "rules/state/players_deed.h"

#include "rules/state/operation_type.h"

namespace morvik {

bool IsPlayersDeed(OperationType type) {
    switch (type) {
        case OperationType::ConfigUpdated:
        case OperationType::StartOffer:
        case OperationType::StartScheduledLottery:
        case OperationType::MarkRotatingProductsAsSeen:
        case OperationType::MarkBattleItemProductsAsSeen:
        case OperationType::CollectJoinAllianceRewards:
        case OperationType::UpdateMissionTracks:
        case OperationType::ApplyPendingOperations:
        case OperationType::StartQuestLine:
        case OperationType::ConcludeQuestLine:
        case OperationType::StartChallengeEvents:
        case OperationType::MarkLastHexMapWelcomeMessage:
        case OperationType::StartPvpSeason:
        case OperationType::StartChallengeSeason:
        case OperationType::UpdateChallengeSeasonDailyMissions:
        case OperationType::ResetBattleData:
        case OperationType::UpdateConsentController: return false;
        // A type that is added to the enum counts as the player's deed until it is listed above.
        default: return true;
    }
}

}  // namespace morvik
