#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

// For 0 invites it is the reward of the invited player.
class ViralityRewardConfiguration {
public:
    int32_t InvitesRequired = 0;
    int32_t Gems = 0;
    std::vector<EntityIdWithAmount> Contents;

    MODEL(ViralityRewardConfiguration)
};

// Inviting friends.
class ViralityConfiguration {
public:
    bool Enabled = false;
    int32_t TutorialCooldown = 0;  // seconds until the invitation's tutorial may run again
    std::string InviteUrl;         // "{0}" is the code
    int32_t PlayerCanInviteAtXpLevel = 0;
    int32_t PlayerCanBeInvitedUntilXpLevel = 0;
    int32_t InviteReceiverRewardClaimedAtXpLevel = 0;
    int32_t InviteSenderRewardClaimedAtXpLevel = 0;  // of the invited player
    int32_t SuccessfulInvitesRequiredForSilverVipDrone = 0;
    std::vector<ViralityRewardConfiguration> MilestoneRewards;  // ascending

    // The first milestone above startAt, or at it, unless that lies beyond endAt.
    const ViralityRewardConfiguration* GetFirstRewardConfigurationForRange(int32_t startAt, int32_t endAt,
                                                                           bool inclusive) const;
    static std::vector<EntityIdWithAmount> GetRewardsFromConfiguration(const ViralityRewardConfiguration* milestone);

    MODEL(ViralityConfiguration)
};

}  // namespace morvik
