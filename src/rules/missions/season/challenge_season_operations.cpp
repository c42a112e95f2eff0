/*
 * Registers for each operation of the season's path the rule that carries it out on the
 * ChallengeSeason of the progress. The claims that open chests return an OperationResult, through
 * which the state can ask for a seed before it draws anything.
 */
#include "rules/missions/season/challenge_season_operations.h"

#include "rules/missions/season/challenge_season_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(StartNewChallengeSeasonOperation) = {};
MODEL_MEMBERS(ClaimChallengeSeasonPendingPointsOperation) = {};
MODEL_MEMBERS(ClaimChallengeSeasonMilestoneRewardOperation) = {MEMBER(RequiredPoints), MEMBER(ClaimFreeReward),
                                                               MEMBER(ClaimPremiumReward)};
MODEL_MEMBERS(ClaimChallengeSeasonAdditionalValorChestsOperation) = {};
MODEL_MEMBERS(ClaimChallengeSeasonMilestoneValorChestOperation) = {MEMBER(RequiredPoints), MEMBER(ClaimFreeReward),
                                                                   MEMBER(ClaimPremiumReward)};
MODEL_MEMBERS(ClaimPreviousChallengeSeasonRewardsOperation) = {MEMBER(SeasonPassPurchased)};

void AddChallengeSeasonOperations(OperationRules& rules) {
    rules.Add<StartNewChallengeSeasonOperation>([](GameProgress& state, auto&) {
        state.ChallengeSeason->StartNewChallengeSeason();
        // This has to follow the start, which clears SeasonBundlePurchased when the season is a
        // new one. A season that has only moved in the schedule keeps the bundle, and with it the
        // frame.
        if (!state.ChallengeSeason->SeasonBundlePurchased) state.Profile->ResetAvatarValorFrame();
    });
    rules.Add<ClaimChallengeSeasonPendingPointsOperation>(
        [](GameProgress& state, auto&) { state.ChallengeSeason->ClaimPendingPoints(); });
    // The rewards claimed here are fixed by the configuration, so nothing is drawn and no result
    // is returned.
    rules.Add<ClaimChallengeSeasonMilestoneRewardOperation>(
        [](GameProgress& state, auto& operation) { state.ChallengeSeason->ClaimMilestoneReward(operation); });
    rules.Add<ClaimChallengeSeasonAdditionalValorChestsOperation>([](GameProgress& state, auto& operation) {
        return state.ChallengeSeason->ClaimAdditionalValorChests(operation);
    });
    rules.Add<ClaimChallengeSeasonMilestoneValorChestOperation>([](GameProgress& state, auto& operation) {
        return state.ChallengeSeason->ClaimMilestoneValorChest(operation);
    });
    rules.Add<ClaimPreviousChallengeSeasonRewardsOperation>([](GameProgress& state, auto& operation) {
        return state.ChallengeSeason->ClaimPreviousChallengeSeasonRewards(operation);
    });
}

}  // namespace morvik
