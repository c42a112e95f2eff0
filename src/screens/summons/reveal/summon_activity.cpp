/*
 * Carries a summon from its opening to the claim view. Prepare resets the state, Enter notes the
 * time and draws, and the outcome reaches BeginSummon, which fills the view and starts the reveal.
 * OnAnimationFinished ends the reveal once, either closing the screen or opening the claim view
 * above it. In the latter case Resume closes this screen when it comes back to the top.
 */
#include "screens/summons/reveal/summon_activity.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "screens/summons/openers.h"
#include "screens/summons/reveal/summon_intro_activity.h"
#include "screens/summons/reveal/summon_view_controller.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(SummonActivity) = {};

void StartSummonActivity(ActivityManager& screens, const std::string& lotteryProductId, bool useTokensIfAvailable,
                         bool playIntro, bool isFreeWeaponSummon, std::shared_ptr<const ViewAdInfo> viewedAd) {
    screens.MarkHeroesAsDirty();
    if (playIntro) {
        SummonIntroActivity& intro = screens.Screen<SummonIntroActivity>();
        // Runs after this function has returned, so everything but the manager is copied, the
        // product id included. It passes false for playIntro, or the intro would open again.
        const std::function<void()> summon = [=, &screens] {
            StartSummonActivity(screens, lotteryProductId, useTokensIfAvailable, false, false, viewedAd);
        };
        return screens.PushActivity(intro, [&] { intro.Prepare(summon, isFreeWeaponSummon); });
    }
    SummonActivity& screen = screens.Screen<SummonActivity>();
    // The ad's data goes along even if it proves unneeded; GetSummonType decides that at the draw.
    screens.PushActivity(screen, [&] { screen.Prepare(lotteryProductId, useTokensIfAvailable, viewedAd); });
}

const SummonAnimationClientData& SummonActivity::AnimationClientData() {
    return SummonConfiguration().GetAnimationClientData(_lotteryProductId);
}

void SummonActivity::Prepare(std::string lotteryProductId, bool useTokensIfAvailable,
                             std::shared_ptr<const ViewAdInfo> viewedAd) {
    _lotteryProductId = std::move(lotteryProductId);
    _useTokensIfAvailable = useTokensIfAvailable;
    _viewedAd = std::move(viewedAd);
    InstantiateView(_view);
    _view->Prepare(*this);
    // Entities left from an earlier summon would otherwise count as this one's result if it ended
    // before its draw.
    _entities.clear();
    // Must be reset, since OnAnimationFinished returns at once while it is true.
    _animationFinished = false;
    Logging::LogInfo("Summon started for product: " + _lotteryProductId);
}

void SummonActivity::Enter() {
    Activity::Enter();
    // The start of the period in which HandleBackAction ignores the back key.
    _activityStartTime = Clock::Current().UnscaledTime();
    Manager().AllowUserInput();  // in a tutorial too, a tap shortens the film
    Draw();
}

void SummonActivity::Resume() {
    // While the reveal is unfinished, coming back to this screen changes nothing.
    if (_animationFinished) Close();
}

bool SummonActivity::HandleBackAction() {
    constexpr double SecondsWithoutBack = 2;
    // In the first two seconds the press has no effect; after that it ends the reveal just as the
    // animation's own end does.
    if (Clock::Current().UnscaledTime() - _activityStartTime > SecondsWithoutBack) OnAnimationFinished();
    return true;
}

// The order decides: a free daily summon is used before a watched ad, and an ad counts only for
// the daily product. For other products it is ignored and the summon is a paid one.
SummonType SummonActivity::GetSummonType() {
    if (ShopLogic().IsFreeTutorialSummon(_lotteryProductId)) return SummonType::Tutorial;
    if (_lotteryProductId != Lottery().DailySummonId) return SummonType::Paid;
    if (ShopLogic().CanPlayDailyFreeSummon()) return SummonType::Free;
    return _viewedAd ? SummonType::Ad : SummonType::Paid;
}

void SummonActivity::Draw() {
    GameProgressManager& game = ProgressManager();
    // Shared by the free, paid and ad draws. The received entities are copied into BeginSummon's
    // parameter, so the draw need not outlive the call.
    const auto begin = [this](const auto& draw) { BeginSummon(draw.EntitiesReceived); };
    const SummonType type = GetSummonType();
    // No draw is started while the game must wait. With _entities still empty, OnAnimationFinished
    // then closes the screen. The tutorial is exempt.
    if (type != SummonType::Tutorial && game.MustWait())
        return BehaviourExtension::ExecuteDelayedAction(*_view, [this] { OnAnimationFinished(); });
    switch (type) {
        case SummonType::Tutorial:
            return BehaviourExtension::ExecuteDelayedAction(*_view, [this] { DrawForTutorial(); });
        case SummonType::Free: return game.PlayFreeLottery(begin);
        case SummonType::Paid: return game.PurchaseProductWithRandom(_lotteryProductId, _useTokensIfAvailable, begin);
        // _viewedAd is set here, because GetSummonType returns Ad only when it is.
        case SummonType::Ad: return game.ViewVideoAd(_viewedAd->NetworkId, AdPlacement::DailySummon, begin);
    }
}

// It needs no chance, and tells its outcome only by the events.
void SummonActivity::DrawForTutorial() {
    GameProgressManager& game = ProgressManager();
    std::vector<EntityIdWithAmount> added;
    {
        // Both subscriptions write to the local list and end with this block, so only what is
        // raised while PurchaseProduct runs is collected, and no handler outlives the list.
        const Subscription heroes = game.OnHeroAdded.Subscribe([&](const HeroAddedEvent& event) {
            added.push_back({EntityType::Hero, event.HeroDefinition.Id, 1});
        });
        const Subscription weapons = game.OnWeaponAdded.Subscribe([&](const WeaponAddedEvent& event) {
            added.push_back({EntityType::Weapon, event.WeaponDefinition.Id, 1});
        });
        game.PurchaseProduct(_lotteryProductId);
    }
    BeginSummon(std::move(added));
}

void SummonActivity::BeginSummon(std::vector<EntityIdWithAmount> entities) {
    // Stored before the view is started, since IsClaimedHere judges by the number of entities.
    _entities = std::move(entities);
    _view->InitEntities(_entities);
    _view->ShowSummon();
}

bool SummonActivity::IsClaimedHere() const { return _entities.size() == 1 && !FeatureStatus::Tutorial().StepActive; }

void SummonActivity::OnAnimationFinished() {
    // The back key and the animation can both get here; exchange lets only the first call through.
    if (std::exchange(_animationFinished, true)) return;
    // Read before the cleanup, so that clearing the animations cannot affect the answer.
    const bool claimed = _view->IsClaimShown();
    _view->CleanupActiveAnimations(true);
    // Nothing is left to claim if no draw arrived or the view has already shown the claim itself.
    if (_entities.empty() || claimed) return Close();
    Manager().ShowSummonClaimView("summon.results", _entities);
}

}  // namespace morvik
