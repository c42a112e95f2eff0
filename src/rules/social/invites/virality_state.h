#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class GameProgress;
class ViralityConfiguration;
class ViralityRewardConfiguration;

MORVIK_ENUM(InviteValidationState, NotAttempted, Attempted, InvalidCodeFailure, Success)

// Who has invited the player, and how many friends the player has brought.
class ViralityState {
public:
    // The first two come with the server's answer to a code, outside any operation. None of the three is hashed.
    std::optional<std::string> InvitedBy;
    morvik::InviteValidationState InviteValidationState = morvik::InviteValidationState::NotAttempted;
    bool ManualValidation = false;  // the code was typed, not taken from a link

    void Init(GameProgress& progress) { _progress = &progress; }

    bool Enabled() const;
    bool IsConsistent() const;  // false while an answer is missing

    // ---- being invited ----

    bool CanBeInvited() const;
    bool HasValidInvite() const { return Enabled() && !InvitedBy.value_or("").empty(); }
    bool NeedsValidation() const;
    bool CanClaimInviteReceiverReward() const;
    bool InviteReceiverRewardsCollected() const { return _inviteReceiverRewardCollected; }

    // ---- inviting ----

    bool CanInvite() const;
    int32_t InviteSenderSuccessfulInvitesCount() const { return _inviteSenderSuccessfulInvitesCount; }
    bool CanClaimInviteSenderReward(int32_t inviteCount) const;
    bool IsInviteSenderRewardAlreadyClaimed(int32_t inviteCount) const {
        return _inviteSenderLatestRewardCollected >= inviteCount;
    }
    int32_t UnclaimedInviteSenderRewardsCount() const;
    bool AllRewardsEarnedAndClaimed() const;
    bool SilverVipDroneClaimed() const;

    // ---- for the rules ----

    void SetInviteValidationAttempted(bool manual) {
        InviteValidationState = InviteValidationState::Attempted;
        ManualValidation = manual;
    }
    void ClaimInviteSenderReward();  // the lowest that is due
    void ClaimInviteReceiverReward();
    void IncreaseInviteSenderSuccessfulInvitesCount();

private:
    const ViralityConfiguration& Invites() const;
    std::vector<EntityIdWithAmount> Grant(const ViralityRewardConfiguration* milestone);

    bool _inviteReceiverRewardCollected = false;
    int32_t _inviteSenderSuccessfulInvitesCount = 0;
    int32_t _inviteSenderLatestRewardCollected = 0;  // the invites that it asked for
    GameProgress* _progress = nullptr;

    MODEL(ViralityState)
};

class InviteSenderRewardReceivedEvent : public GameProgressEventOf<GameProgressEventType::InviteSenderRewardReceived> {
public:
    explicit InviteSenderRewardReceivedEvent(std::vector<EntityIdWithAmount> items) : ItemsReceived(std::move(items)) {}
    std::vector<EntityIdWithAmount> ItemsReceived;
};

class InviteReceiverRewardReceivedEvent
    : public GameProgressEventOf<GameProgressEventType::InviteReceiverRewardReceived> {
public:
    explicit InviteReceiverRewardReceivedEvent(std::vector<EntityIdWithAmount> items)
        : ItemsReceived(std::move(items)) {}
    std::vector<EntityIdWithAmount> ItemsReceived;
};

}  // namespace morvik
