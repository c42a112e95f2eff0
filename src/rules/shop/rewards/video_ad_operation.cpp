/*
 * Registers the advert operation and the pending account reward, and carries out the advert
 * operation. An advert for MysticVision takes two passes, one to pay with a view and one to draw
 * the loot with the server's seed.
 */
#include "rules/shop/rewards/video_ad_operation.h"

#include "rules/common/glh.h"
#include "rules/shop/rewards/facebook_reward.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(ViewVideoAdOperation) = {
    MEMBER(Placement),
    MEMBER(NetworkId),
    MEMBER(WasFallback),
    MEMBER(MoPubNetworkName, Optional),
    MEMBER(MoPubCountry, Optional),
};

void AddRewardOperations(OperationRules& rules) {
    rules.Add<ViewVideoAdOperation>([](GameProgress& state, auto& operation) { return state.ViewVideoAd(operation); });
    ModelFamilyOf<PendingOperation>().Add<FacebookRewardPendingOperation>();
}

OperationResult GameProgress::ViewVideoAd(ViewVideoAdOperation& operation) {
    // A summon advert is left wholly to PlayAdSummon, so the count in VideoAds is not touched
    // here.
    if (operation.Placement == AdPlacement::DailySummon) return Shop->PlayAdSummon(operation);
    if (operation.Placement != AdPlacement::MysticVision) {
        throw GameLogicException("Unhandled ad placement type " + NameOf(operation.Placement));
    }
    // The first pass takes one view and asks for a seed; the second has the seed, skips this block
    // and pays out. Taking the view only here keeps one advert from costing two.
    if (!operation.HasRandom()) {
        GLH::Assert(VideoAds.GetCurrentAmount() >= 1);
        VideoAds.AddAmount(-1);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.EntitiesReceived = Shop->ApplyVideoAdsReward(random);
    return OperationResult::Ok;
}

}  // namespace morvik
