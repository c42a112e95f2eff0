/*
 * Ties each profile operation to the method of ProfileState that carries it out, and names the
 * fields that the operations hold. The handlers decide nothing themselves: checks, costs and
 * changes all lie in ProfileState.
 */
#include "rules/social/profile/profile_operations.h"

#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(UpdateProfileNameOperation) = {MEMBER(Name), MEMBER(LanguageCode)};
MODEL_MEMBERS(UpdateProfileAvatarOperation) = {
    MEMBER(AvatarId),
    MEMBER(AvatarBackgroundId),
    MEMBER(AvatarPinId),
    MEMBER(AvatarValorFrameShown),
};
MODEL_MEMBERS(BlockPlayerOperation) = {
    MEMBER(PlayerId), MEMBER(PlayerName), MEMBER(MessageTime), MEMBER(ChatRoom, Optional), MEMBER(AllianceId, Optional),
};
MODEL_MEMBERS(UnblockPlayerOperation) = {MEMBER(PlayerId)};

// Each handler passes on the whole operation, so a new field reaches ProfileState without a change
// here.
void AddProfileOperations(OperationRules& rules) {
    rules.Add<UpdateProfileNameOperation>(
        [](GameProgress& state, auto& operation) { state.Profile->UpdateName(operation); });
    rules.Add<UpdateProfileAvatarOperation>(
        [](GameProgress& state, auto& operation) { state.Profile->UpdateAvatar(operation); });
    rules.Add<BlockPlayerOperation>(
        [](GameProgress& state, auto& operation) { state.Profile->BlockPlayer(operation); });
    rules.Add<UnblockPlayerOperation>(
        [](GameProgress& state, auto& operation) { state.Profile->UnblockPlayer(operation); });
}

}  // namespace morvik
