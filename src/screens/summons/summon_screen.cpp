/*
 * Gives the summon screens their common ground: access to the rules and the player's state, ways
 * to other dialogs, the bonus chest and the tutorial's steps. The state getters form a chain from
 * the manager's current progress down to the lottery's configuration, walked anew at each call.
 * The looks of the summons are the exception, as they are loaded once and kept by the screen. For
 * tutorials, a screen asks TutorialStepToShow, calls PointAt for the step it knows, and the tap
 * ends in CompleteStep.
 */
#include "screens/summons/summon_screen.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/summons/summon_client_configuration.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(SummonScreen) = {};

GameProgressManager& SummonScreen::ProgressManager() { return Manager().ProgressManager(); }
const GameProgress& SummonScreen::Progress() { return ProgressManager().CurrentProgress(); }
const ShopLogic& SummonScreen::ShopLogic() { return *Progress().Shop; }
const LogicConfiguration& SummonScreen::Config() { return *Progress().Config; }
const LotteryConfiguration& SummonScreen::Lottery() { return Config().Shop->Lottery; }

// The id must belong to a lottery product, since the product found is taken as one without a test
// here.
const LotteryProductDefinition& SummonScreen::GetShopLotteryProduct(const std::string& productId) {
    return Config().Shop->GetProduct(productId).As<LotteryProductDefinition>();
}

const SummonClientConfiguration& SummonScreen::SummonConfiguration() {
    // Loaded at the first question and then held by the shared pointer, so references handed out
    // stay good while this screen lives.
    if (!_summonConfiguration)
        _summonConfiguration = engine::Assets::Load<SummonClientConfiguration>("Configuration/SummonConfig");
    return Present(_summonConfiguration);
}

const BattleClientConfiguration& SummonScreen::BattleClientConfiguration() {
    return Manager().Configurations().BattleClientConfiguration();
}

bool SummonScreen::OnboardingActive() { return !Progress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding); }

// All three must hold: an ad to show, the feature switched on in the rules, and a free ad summon
// left to the player.
bool SummonScreen::CanViewFreeSummonAd() {
    return FeatureStatus::HasAdsToShow() && Lottery().FreeSummonAdsEnabled && ShopLogic().CanPlayFreeAdSummon();
}

void SummonScreen::OpenShop() { Manager().StartShopActivity(TabType::ShopGems); }

void SummonScreen::ShowHeroInfoMaxStats(const std::string& heroId, bool isCostumeInSummonPreview) {
    CommonUtils::ShowHeroInfoMaxStats(heroId, Manager().Configurations(), Manager(), isCostumeInSummonPreview);
}

void SummonScreen::ShowWeaponInfoMaxStats(const std::string& weaponId) {
    CommonUtils::ShowWeaponInfoMaxStats(weaponId, Manager().Configurations(), Manager());
}

void SummonScreen::CollectBonusChest(const LotteryProductDefinition& product, std::function<void()> onClaimed,
                                     std::function<void()> onRevealed) {
    // The dialog opens before the request is sent, so the player sees the chest while the answer
    // is on its way.
    const engine::Handle<CollectBundleItemsDialog> dialog = ShowCollectBundleItemsDialog(
        Manager(), "lottery.bonus.completed.chest", {}, std::move(onClaimed), "common.rewardgiven");
    ProgressManager().CollectBonusLotteryChestRewards(
        product.Id, product.BonusChest.value_or(""),
        [dialog, onRevealed](const CollectBonusLotteryChestRewardsOperation& chest) {
            // The player may have closed the dialog before the answer came, hence the test of the
            // handle. The caller's onRevealed is fired in either case, so it must not rely on the
            // dialog.
            if (dialog)
                dialog->RevealRewards(CommonUtils::GetUniqueEntitiesWithAmounts(chest.EntitiesReceived),
                                      "common.empty");
            Fire(onRevealed);
        });
}

std::string SummonScreen::TutorialStepToShow() {
    // A screen that is not active leaves input alone, as releasing it here could undo what the
    // screen on top has forced.
    if (Status != ActivityStatus::Active) return {};
    const std::string stepId(TutorialTracker::Get().ActiveStepId());
    if (stepId.empty()) Manager().AllowUserInput();
    return stepId;
}

void SummonScreen::PointAt(engine::Transform& target, ArrowPosition arrow, bool dimmed) {
    Manager().ForceUserInput(
        target, [this] { CompleteStep(); }, arrow, {}, engine::Alignment::MiddleCenter, true, dimmed);
}

// Input is stopped before the step completes, so no tap slips in between two steps. It comes back
// when PointAt forces the next target or TutorialStepToShow finds no step.
void SummonScreen::CompleteStep() {
    Manager().StopAllUserInput();
    TutorialTracker::Get().CompleteActiveStep(false);
}

}  // namespace morvik
