/*
 * Declares the requests for starting a season, claiming its points, milestones and chests, and
 * collecting what earlier seasons still owe. The client names the milestone and the rewards it
 * claims; the lists of entities are filled only once the operation comes with a seed.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "rules/common/entity.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

// What a player does on the season's path. What an operation says was received does not travel: the rule fills it.

namespace morvik {

class OperationRules;

class StartNewChallengeSeasonOperation : public OperationOf<OperationType::StartChallengeSeason> {
    POLYMORPHIC_MODEL(StartNewChallengeSeasonOperation, Operation)
};

class ClaimChallengeSeasonPendingPointsOperation
    : public OperationOf<OperationType::ClaimChallengeSeasonPendingPoints> {
    POLYMORPHIC_MODEL(ClaimChallengeSeasonPendingPointsOperation, Operation)
};

class ClaimChallengeSeasonMilestoneRewardOperation
    : public OperationOf<OperationType::ClaimChallengeSeasonMilestoneReward> {
public:
    // The key of the milestone on the current path, not an amount to be paid: the claim is refused
    // unless the path has a milestone at exactly this number.
    int32_t RequiredPoints = 0;
    bool ClaimFreeReward = false;
    bool ClaimPremiumReward = false;

    POLYMORPHIC_MODEL(ClaimChallengeSeasonMilestoneRewardOperation, Operation)
};

class ClaimChallengeSeasonAdditionalValorChestsOperation
    : public OperationOf<OperationType::ClaimChallengeSeasonAdditionalValorChests> {
public:
    std::vector<EntityIdWithAmount> EntitiesReceived;

    POLYMORPHIC_MODEL(ClaimChallengeSeasonAdditionalValorChestsOperation, Operation)
};

class ClaimChallengeSeasonMilestoneValorChestOperation
    : public OperationOf<OperationType::ClaimChallengeSeasonMilestoneValorChest> {
public:
    int32_t RequiredPoints = 0;
    // Both flags may be set in one operation. The free chest is then drawn before the premium one,
    // from the same seed.
    bool ClaimFreeReward = false;
    bool ClaimPremiumReward = false;
    std::vector<EntityIdWithAmount> FreeEntitiesReceived;
    std::vector<EntityIdWithAmount> PremiumEntitiesReceived;

    POLYMORPHIC_MODEL(ClaimChallengeSeasonMilestoneValorChestOperation, Operation)
};

class ClaimPreviousChallengeSeasonRewardsOperation
    : public OperationOf<OperationType::ClaimPreviousChallengeSeasonRewards> {
public:
    bool SeasonPassPurchased = false;  // as the client saw it; the rule does not ask
    std::vector<EntityIdWithAmount> FreeEntitiesReceived;
    std::vector<EntityIdWithAmount> PremiumEntitiesReceived;
    // The loot of the chests earned past the last milestone. What a chest on a milestone held goes
    // to the free or the premium list.
    std::vector<EntityIdWithAmount> ChestRewards;

    POLYMORPHIC_MODEL(ClaimPreviousChallengeSeasonRewardsOperation, Operation)
};

void AddChallengeSeasonOperations(OperationRules& rules);

}  // namespace morvik
