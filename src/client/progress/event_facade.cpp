/*
 * Turns the player's actions in events, seasons, tournaments and alliances into operations on the
 * game state. Those with a plain effect go to Apply() and are done when the call returns. Those
 * whose reward may depend on chance go through DoOperationWithContinuation(), which may first have
 * to wait for a seed from the server. Claims are not checked here: the rule decides, and what it
 * throws in Apply() reaches the caller.
 */
#include "client/progress/game_progress_manager_core.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_state.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/root_operations.h"

// Challenge events, challenge seasons, raid seasons, tournaments and alliances.

namespace morvik {

// Before the onboarding is done every running event seems due, however often it was started.
void GameProgressManagerCore::StartChallengeEventsIfNeeded(bool isInAlliance) {
    const EventsState& events = *CurrentProgress().Events;
    // Asked first because an applied operation is also logged for the server; with events disabled
    // or none due, the call leaves no trace.
    if (!events.EventsEnabled() || events.GetChallengeEventsToStart().empty()) return;
    auto operation = std::make_shared<StartChallengeEventsOperation>();
    operation->IsInAlliance = isInAlliance;
    Apply(std::move(operation));
}

void GameProgressManagerCore::StartNewChallengeSeason() { Apply(std::make_shared<StartNewChallengeSeasonOperation>()); }

void GameProgressManagerCore::ClaimChallengeSeasonPendingPoints() {
    Apply(std::make_shared<ClaimChallengeSeasonPendingPointsOperation>());
}

// The two flags choose the free and the premium reward separately, so one call can claim either or
// both. `requiredPoints` is passed on as it is and not compared with the player's points here.
void GameProgressManagerCore::ClaimChallengeSeasonMilestoneReward(bool claimFreeRewards, bool claimPremiumRewards,
                                                                  int32_t requiredPoints) {
    auto operation = std::make_shared<ClaimChallengeSeasonMilestoneRewardOperation>();
    operation->ClaimFreeReward = claimFreeRewards;
    operation->ClaimPremiumReward = claimPremiumRewards;
    operation->RequiredPoints = requiredPoints;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectAdditionalValorChestsRewards(
    std::function<void(const ClaimChallengeSeasonAdditionalValorChestsOperation&)> onSuccess) {
    // `onSuccess` may run before this returns, much later, or never, so it must not rely on the
    // caller's local variables. If another operation is already waiting for its seed, this one is
    // refused and takes nothing.
    DoOperationWithContinuation(std::make_shared<ClaimChallengeSeasonAdditionalValorChestsOperation>(),
                                std::move(onSuccess));
}

// The counterpart of ClaimChallengeSeasonMilestoneReward() for chests: the same three values, but
// the contents may need a seed, so the outcome is delivered through `onSuccess`.
void GameProgressManagerCore::CollectMilestoneValorChestRewards(
    bool claimFreeReward, bool claimPremiumReward, int32_t requiredPoints,
    std::function<void(const ClaimChallengeSeasonMilestoneValorChestOperation&)> onSuccess) {
    auto operation = std::make_shared<ClaimChallengeSeasonMilestoneValorChestOperation>();
    operation->ClaimFreeReward = claimFreeReward;
    operation->ClaimPremiumReward = claimPremiumReward;
    operation->RequiredPoints = requiredPoints;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::ClaimPreviousChallengeSeasonMilestoneRewards(
    bool seasonPassPurchased, std::function<void(const ClaimPreviousChallengeSeasonRewardsOperation&)> onSuccess) {
    auto operation = std::make_shared<ClaimPreviousChallengeSeasonRewardsOperation>();
    // The caller says whether the pass was bought; nothing here looks it up in the state.
    operation->SeasonPassPurchased = seasonPassPurchased;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::StartRaidSeason() { Apply(std::make_shared<StartRaidSeasonOperation>()); }

void GameProgressManagerCore::RegisterToPvpEvent(const TeamDefinition& team) {
    auto operation = std::make_shared<RegisterToPvpEventOperation>();
    // The team is copied into the operation, so later edits by the caller do not change what was
    // registered.
    operation->Team = team;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ContinuePvpEvent() { Apply(std::make_shared<ContinuePvpEventOperation>()); }

void GameProgressManagerCore::UpdateWarParticipation(bool warsEnabled) {
    auto operation = std::make_shared<UpdateWarParticipationOperation>();
    operation->WarsEnabled = warsEnabled;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CollectAllianceJoinRewards(
    std::function<void(const CollectJoinAllianceRewardsOperation&)> onSuccess) {
    // Apply() gets a copy of the pointer, because the outcome is read from this same object
    // afterwards. Moving it, as the other methods do, would leave nothing to hand to `onSuccess`.
    const auto operation = std::make_shared<CollectJoinAllianceRewardsOperation>();
    Apply(operation);  // needs no chance, so it never has to wait
    // An empty callback is allowed, and none is called if Apply() throws.
    if (onSuccess) onSuccess(*operation);
}

}  // namespace morvik
