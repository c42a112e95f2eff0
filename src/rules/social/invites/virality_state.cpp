/*
 * Runs both sides of the invitation programme on the progress of one player. As the invited one he
 * tries a code, waits for the answer and takes a single reward once his level is high enough. As
 * the inviting one he gathers successful invites, which unlock milestones that are claimed one at
 * a time in ascending order. Operations reach ViralityState through the handlers registered here,
 * and its claims pay out through the shop and record an event. Init must have set the progress
 * before anything that reads the configuration is called.
 */
#include "rules/social/invites/virality_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(ViralityRewardConfiguration) = {MEMBER(InvitesRequired), MEMBER(Gems, Optional), MEMBER(Contents)};
MODEL_MEMBERS(ViralityConfiguration) = {
    MEMBER(Enabled),
    MEMBER(TutorialCooldown),
    MEMBER(InviteUrl),
    MEMBER(PlayerCanInviteAtXpLevel),
    MEMBER(PlayerCanBeInvitedUntilXpLevel),
    MEMBER(InviteReceiverRewardClaimedAtXpLevel),
    MEMBER(InviteSenderRewardClaimedAtXpLevel),
    MEMBER(SuccessfulInvitesRequiredForSilverVipDrone),
    MEMBER(MilestoneRewards),
};
MODEL_MEMBERS(ViralityState) = {
    MEMBER(InvitedBy, Optional, IgnoreInHash),        MEMBER(InviteValidationState, IgnoreInHash),
    MEMBER(ManualValidation, Optional, IgnoreInHash), MEMBER(_inviteReceiverRewardCollected),
    MEMBER(_inviteSenderSuccessfulInvitesCount),      MEMBER(_inviteSenderLatestRewardCollected),
};
MODEL_MEMBERS(ValidateInviteCodeOperation) = {MEMBER(InviteCode), MEMBER(ManualValidation, Optional)};
MODEL_MEMBERS(ClaimInviteSenderRewardOperation) = {};
MODEL_MEMBERS(ClaimInviteReceiverRewardOperation) = {};
MODEL_MEMBERS(InviteSenderSuccessfulInviteResultPendingOperation) = {};

void AddInviteOperations(OperationRules& rules) {
    // InviteCode is not read here. The handler notes that a try is under way and how the code was
    // entered; the verdict is set from outside.
    rules.Add<ValidateInviteCodeOperation>([](GameProgress& state, auto& operation) {
        state.Virality->SetInviteValidationAttempted(operation.ManualValidation);
    });
    rules.Add<ClaimInviteSenderRewardOperation>(
        [](GameProgress& state, auto&) { state.Virality->ClaimInviteSenderReward(); });
    rules.Add<ClaimInviteReceiverRewardOperation>(
        [](GameProgress& state, auto&) { state.Virality->ClaimInviteReceiverReward(); });
    // Needs no handler, since it has its own Apply. It only has to be known as a member of the
    // family of pending operations.
    ModelFamilyOf<PendingOperation>().Add<InviteSenderSuccessfulInviteResultPendingOperation>();
}

void InviteSenderSuccessfulInviteResultPendingOperation::Apply(GameProgress& state) const {
    state.Virality->IncreaseInviteSenderSuccessfulInvitesCount();
}

// The progress as a whole counts as consistent exactly when its invite state does.
bool GameProgress::IsConsistent() const { return Virality->IsConsistent(); }

// Relies on the ascending order: the first milestone that is not skipped decides, and a later one
// could only ask for more. With milestones 1, 5 and 10, the exclusive range from 1 to 7 skips 1
// and gives 5. From 5 to 7 it stops at 10, which is above 7, and gives null. The pointer refers
// into MilestoneRewards and lives no longer than that list.
const ViralityRewardConfiguration* ViralityConfiguration::GetFirstRewardConfigurationForRange(int32_t startAt,
                                                                                              int32_t endAt,
                                                                                              bool inclusive) const {
    for (const ViralityRewardConfiguration& milestone : MilestoneRewards) {
        if (milestone.InvitesRequired < startAt || (milestone.InvitesRequired == startAt && !inclusive)) continue;
        return milestone.InvitesRequired <= endAt ? &milestone : nullptr;
    }
    return nullptr;
}

std::vector<EntityIdWithAmount> ViralityConfiguration::GetRewardsFromConfiguration(
    const ViralityRewardConfiguration* milestone) {
    if (!milestone) return {};
    // A copy, so that adding the gems leaves the configuration as it was.
    std::vector<EntityIdWithAmount> rewards = milestone->Contents;
    // Gems become an ordinary entity at the head of the list; an amount of 0 adds no entry.
    if (milestone->Gems > 0) rewards.insert(rewards.begin(), {EntityType::Gold, std::nullopt, milestone->Gems});
    return rewards;
}

const ViralityConfiguration& ViralityState::Invites() const { return *_progress->Config->Virality; }

bool ViralityState::Enabled() const { return Invites().Enabled; }

bool ViralityState::IsConsistent() const {
    // The empty name that a wrong code has left is no answer to the next code.
    if (InviteValidationState == InviteValidationState::Attempted && InvitedBy == "") return false;
    // An answer and a state other than NotAttempted must come together. A refused code passes with
    // an empty name and InvalidCodeFailure; Attempted with no name at all does not.
    return InvitedBy.has_value() == (InviteValidationState != InviteValidationState::NotAttempted);
}

// Without a milestone the list is empty. The caller gets the list back for its event.
std::vector<EntityIdWithAmount> ViralityState::Grant(const ViralityRewardConfiguration* milestone) {
    std::vector<EntityIdWithAmount> rewards = ViralityConfiguration::GetRewardsFromConfiguration(milestone);
    _progress->Shop->DonateEntities(rewards, nullptr, nullptr, false, /*viralityReward=*/true);
    return rewards;
}

// ---- being invited ----

bool ViralityState::CanBeInvited() const {
    // The limit is exclusive: with a limit of 10, a player of level 9 can still be invited and one
    // of level 10 cannot.
    return Enabled() && _progress->Progression->XpLevel < Invites().PlayerCanBeInvitedUntilXpLevel;
}

// After InvalidCodeFailure this is true again, so another code can be tried. While a try is under
// way it is false.
bool ViralityState::NeedsValidation() const {
    return Enabled() && !HasValidInvite() && InviteValidationState != InviteValidationState::Attempted;
}

// A typed code must be right; one from a link counts once it was tried.
bool ViralityState::CanClaimInviteReceiverReward() const {
    // NotAttempted has to be ruled out on its own, because ManualValidation starts as false and
    // would let an untouched state through.
    return InviteValidationState != InviteValidationState::NotAttempted &&
           (InviteValidationState == InviteValidationState::Success || !ManualValidation) &&
           !_inviteReceiverRewardCollected &&
           _progress->Progression->XpLevel >= Invites().InviteReceiverRewardClaimedAtXpLevel;
}

void ViralityState::ClaimInviteReceiverReward() {
    GLH::Assert(CanClaimInviteReceiverReward());
    // The range from 0 to 0, inclusive, can match only the entry for 0 invites. If there is none,
    // nothing is given, yet the reward still counts as collected and the event goes out with an
    // empty list.
    auto rewards = Grant(Invites().GetFirstRewardConfigurationForRange(0, 0, true));
    _inviteReceiverRewardCollected = true;
    _progress->RecordChange(InviteReceiverRewardReceivedEvent(std::move(rewards)));
}

// ---- inviting ----

bool ViralityState::CanInvite() const {
    return Enabled() && _progress->Progression->XpLevel >= Invites().PlayerCanInviteAtXpLevel;
}

// One number is enough to tell what was claimed, since claims go upwards: after milestone 5,
// everything up to 5 counts as claimed.
bool ViralityState::CanClaimInviteSenderReward(int32_t inviteCount) const {
    return Enabled() && _inviteSenderSuccessfulInvitesCount >= inviteCount &&
           !IsInviteSenderRewardAlreadyClaimed(inviteCount);
}

// With milestones 0, 1, 5 and 10, six successful invites and 1 as the latest claim, only 5 counts.
// The entry for 0 is never counted, as the latest claim starts at 0.
int32_t ViralityState::UnclaimedInviteSenderRewardsCount() const {
    return GLH::Count(Invites().MilestoneRewards,
                      [this](const auto& milestone) { return CanClaimInviteSenderReward(milestone.InvitesRequired); });
}

bool ViralityState::AllRewardsEarnedAndClaimed() const {
    const auto& milestones = Invites().MilestoneRewards;
    // Reaching the last milestone implies that all the lower ones are reached, so only open claims
    // remain to be ruled out.
    return (milestones.empty() || _inviteSenderSuccessfulInvitesCount >= milestones.back().InvitesRequired) &&
           UnclaimedInviteSenderRewardsCount() == 0;
}

bool ViralityState::SilverVipDroneClaimed() const {
    // Derived from the count alone, with no claim stored. If 0 invites are required it is true
    // from the start.
    return _inviteSenderSuccessfulInvitesCount >= Invites().SuccessfulInvitesRequiredForSilverVipDrone;
}

void ViralityState::ClaimInviteSenderReward() {
    GLH::Assert(Enabled());
    // Exclusive, so the milestone claimed last is not found again. With 12 invites and milestones
    // 1, 5 and 10, three claims give one each and a fourth finds null.
    const ViralityRewardConfiguration* const milestone = Invites().GetFirstRewardConfigurationForRange(
        _inviteSenderLatestRewardCollected, _inviteSenderSuccessfulInvitesCount, false);
    GLH::AssertNotNull(milestone);
    auto rewards = Grant(milestone);
    // Moves up to the milestone just paid, not to the number of invites; otherwise the milestones
    // in between would be lost.
    _inviteSenderLatestRewardCollected = milestone->InvitesRequired;
    _progress->RecordChange(InviteSenderRewardReceivedEvent(std::move(rewards)));
}

void ViralityState::IncreaseInviteSenderSuccessfulInvitesCount() {
    _inviteSenderSuccessfulInvitesCount++;
    _progress->Missions->ProcessEvent(SendFriendInviteMissionEvent());
}

}  // namespace morvik
