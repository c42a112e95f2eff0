/*
 * Hands over VIP packages and season passes and passes on changes to their running time. A
 * delivery settles its contents from the order, or from the configuration if there is none,
 * activates the pass, donates the contents and records the event for what was received.
 */
#include "rules/common/glh.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

// The shop's side of the VIP packages and of the season pass. What was paid for is as its order says; the order begins
// with the pass itself.

namespace morvik {

bool ShopLogic::ExtraBuilderEnabled() const { return VipPackageState->IsActive(); }

bool ShopLogic::GoldenDroneUnlocked() const {
    // The time left must exceed the threshold, so the drone locks again once a running package has
    // come down to it.
    return VipPackageState->Timer().SecondsLeft() > _config->VipGoldenDroneUnlockThreshold;
}

void ShopLogic::DeliverVipOffer(const std::optional<std::string>& transactionId,
                                const VipPackageOfferProductDefinition& product, bool viralityReward) {
    // A copy, because the order may replace duration and contents while the catalogue's definition
    // has to stay as it is.
    VipPackageOfferProductDefinition bought = product;
    if (const auto ordered = transactionId ? TakeOrder(product.Id) : std::nullopt) {
        // The amount of the first entry is the duration and the rest are the contents: an order of
        // pass 30 and gems 500 gives duration 30 and 500 gems. An order therefore needs at least
        // one entry.
        bought.Duration = At(*ordered, 0).Amount;
        bought.InstantContents.assign(ordered->begin() + 1, ordered->end());
    }
    // Asked before Start, which changes the very state that is being asked about. A boost does not
    // count as extending.
    const bool extendingVip = VipPackageState->IsActive() && !bought.IsBoost();
    VipPackageState->Start(transactionId, bought, viralityReward);
    DonateEntities(bought.InstantContents);
    _gameProgress->RecordChange(
        ShopPackageReceivedEvent(bought.Id, bought.InstantContents, false, extendingVip, viralityReward));
}

void ShopLogic::CollectRecurringRewards(const CollectVipPackageRewardsOperation& operation) {
    VipPackageState->CollectRecurringRewards(operation);
}

void ShopLogic::ReduceVipDuration(int32_t seconds, const std::optional<std::string>& transactionId) {
    GLH::Assert(VipPackageState->IsActive());
    VipPackageState->ReduceDuration(seconds, transactionId);
}

void ShopLogic::ReduceVipBoostDuration(int32_t seconds, const std::optional<std::string>& transactionId) {
    // The boost has its own check, apart from that of the package, and its own time to reduce.
    GLH::Assert(VipPackageState->IsBoostActive());
    VipPackageState->ReduceBoostDuration(seconds, transactionId);
}

void ShopLogic::DeliverSeasonPass(const std::optional<std::string>& transactionId,
                                  const SeasonPassProductDefinition& seasonPass) {
    ChallengeSeasonState& season = *_gameProgress->ChallengeSeason;
    // Any other product that arrives here is treated as a season bundle.
    if (seasonPass.Id == SeasonPassProductId) {
        season.ActivateSeasonPass(transactionId);
    } else {
        season.ActivateSeasonBundle(transactionId);
    }
    const auto ordered = transactionId ? TakeOrder(seasonPass.Id) : std::nullopt;
    // The first entry is the pass, activated above, so it is not donated again. Without an order
    // the contents are worked out from the current season.
    const Entities contents = ordered ? Entities(ordered->begin() + 1, ordered->end())
                                      : season.GetAllContentsForCurrentSeasonPass(*_config, seasonPass.Id);
    DonateEntities(contents);
    _gameProgress->RecordChange(ShopPackageReceivedEvent(seasonPass.Id, contents));
}

}  // namespace morvik
