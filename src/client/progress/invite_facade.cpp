/*
 * Sends invite and minigame requests as operations through Apply. Validating a code is the one
 * request here that also handles the server's response, writing the result into the live progress
 * and then telling listeners.
 */
#include "client/progress/game_progress_manager_core.h"
#include "rules/minigames/mini_game_operations.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"

// Invites, and the minigame.

namespace morvik {

void GameProgressManagerCore::ValidateInviteCode(const std::string& inviteCode, bool manualValidation) {
    auto operation = std::make_shared<ValidateInviteCodeOperation>();
    operation->InviteCode = inviteCode;
    operation->ManualValidation = manualValidation;
    Apply(std::move(operation), [this](const std::shared_ptr<OperationResponse>& response) {
        // The cast gives null for a null response as well as for one of another type, so both end
        // at the check below and leave the progress untouched.
        const auto* const answer = dynamic_cast<const ValidateInviteResponse*>(response.get());
        if (!answer || _progressBroken) return;  // the server's state brings it
        ViralityState& invites = *LiveProgress()->Virality;
        invites.InvitedBy = answer->InviteSenderId;
        invites.InviteValidationState = answer->ValidationState;
        // Refresh after both fields are written and before the event fires, so that listeners do
        // not run ahead of the new sender and state.
        RefreshCurrentProgress();
        OnInviteCodeValidation.Fire();
    });
}

void GameProgressManagerCore::ClaimInviteSenderReward() { Apply(std::make_shared<ClaimInviteSenderRewardOperation>()); }

void GameProgressManagerCore::ClaimInviteReceiverReward() {
    Apply(std::make_shared<ClaimInviteReceiverRewardOperation>());
}

void GameProgressManagerCore::CompleteMiniGameLevel(int32_t levelIndex) {
    auto operation = std::make_shared<CompleteMiniGameLevelOperation>();
    operation->LevelIndex = levelIndex;
    Apply(std::move(operation));
}

}  // namespace morvik
