/*
 * Pays the gold for connecting the account when the pending operation is applied, with a flag in
 * ShopLogic that guards against repeats.
 */
#include "rules/shop/rewards/facebook_reward.h"

#include "rules/configuration/facebook_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(FacebookRewardPendingOperation) = {};

void FacebookRewardPendingOperation::Apply(GameProgress& state) const { state.Shop->ApplyFacebookReward(); }

void ShopLogic::ApplyFacebookReward() {
    // Applying the operation a second time ends here and adds nothing.
    if (FacebookRewardReceived) return;
    _gameProgress->AddGold(_gameProgress->Config->Facebook->ConnectGoldReward);
    FacebookRewardReceived = true;
}

}  // namespace morvik
