/*
 * Runs the summon showcase screen for one product: it ties the carousel's rotation to the screen's
 * life cycle, takes draws through their checks and answers taps on the odds and the chest. A draw
 * must pass CheckDraw; it then starts at once if it is free or paid with tokens, and otherwise
 * waits for the player to confirm the gold price and is checked again. An advert draw joins the
 * same path from the advert's callback. Tutorial steps are looked at on Resume and may stop the
 * carousel.
 */
#include "screens/summons/showcase/summon_showcase_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/adverts/video_ads_manager.h"
#include "client/services/analytics/analytics_manager.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/shop/openers.h"
#include "screens/summons/openers.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/reveal/summon_activity.h"
#include "screens/summons/showcase/summon_showcase_view_controller.h"
#include "ui/presentation/entities/odds.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(SummonShowcaseActivity) = {INJECT_OPTIONAL(_videoAdsManager)};

void StartSummonShowcaseView(ActivityManager& screens, const LotteryProductDefinition& lotteryProduct) {
    SummonShowcaseActivity& screen = screens.Screen<SummonShowcaseActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(lotteryProduct); });
}

void SummonShowcaseActivity::Prepare(const LotteryProductDefinition& productDefinition) {
    // The id and the view must be in place before the view's Prepare, which reads the product back
    // through this activity.
    _productId = productDefinition.Id;
    InstantiateView(_view);
    _view->Prepare(*this);
    Logging::LogInfo("Summon opened for product: " + _productId);
}

void SummonShowcaseActivity::Enter() {
    Activity::Enter();
    _view->Carousel().SetAutoRotate(true);
}

void SummonShowcaseActivity::Suspend(bool isVisible) {
    Activity::Suspend(isVisible);
    // Rotation stops even if the screen stays visible beneath another one. Resume starts it again.
    _view->Carousel().SetAutoRotate(false);
}

void SummonShowcaseActivity::Resume() {
    _view->UpdateDraw1();
    _view->Carousel().SetAutoRotate(true);
    // Comes last because a tutorial step switches off the rotation that was just switched on.
    CheckTutorials();
}

void SummonShowcaseActivity::Leave() {
    Activity::Leave();
    _view->Carousel().CleanReferences();
    _view->Carousel().SetAutoRotate(false);
}

// Prepares the whole view again, so that texts, handlers and carousel items are rebuilt from the
// new rules.
void SummonShowcaseActivity::TakeNewRules() { _view->Prepare(*this); }

// ---- drawing ----

bool SummonShowcaseActivity::CheckDraw(const std::string& lotteryProductId, bool useTokensIfAvailable, bool viewedAd) {
    // Fails without a message while the progress manager must wait. Of the purchase results, only
    // missing gems and an unavailable item are explained to the player; other failures just return
    // false.
    if (ProgressManager().MustWait()) return false;
    const OperationResult result = ShopLogic().CanPurchaseProduct(lotteryProductId, useTokensIfAvailable, viewedAd);
    if (result == OperationResult::NotEnoughGems) ShowOutOfGoldDialog(Manager());
    if (result == OperationResult::ItemUnavailable) Manager().ShowLightweightNotification("common.expired");
    return result == OperationResult::Ok;
}

void SummonShowcaseActivity::TryDrawLottery(const std::string& lotteryProductId, bool useTokensIfAvailable,
                                            std::shared_ptr<const ViewAdInfo> viewedAd) {
    if (!CheckDraw(lotteryProductId, useTokensIfAvailable, viewedAd != nullptr)) return;
    const morvik::ShopLogic& shop = ShopLogic();
    const bool daily = lotteryProductId == Lottery().DailySummonId;
    const bool playIntro = shop.IsFreeTutorialSummon(lotteryProductId);
    // The advert makes a draw free only for the daily summon. A free tutorial summon counts for
    // any product, and it is also the case that plays the intro.
    const bool free = playIntro || (daily && (shop.CanPlayDailyFreeSummon() || viewedAd));
    if (free || (useTokensIfAvailable && shop.CanBuyWithTokens(lotteryProductId))) {
        const TutorialsState& tutorials = *Progress().Tutorials;
        // For the daily summon this is true unless the modifier for a free daily hero is on. For
        // other products it takes both the epic weapon summon and its own modifier.
        const bool isFreeWeaponSummon = daily
                                            ? !tutorials.IsModifierEnabled(GameLogicModifier::FreeDailyHeroSummon)
                                            : lotteryProductId == Lottery().EpicWeaponSummonId &&
                                                  tutorials.IsModifierEnabled(GameLogicModifier::FreeEpicWeaponSummon);
        return StartSummonActivity(Manager(), lotteryProductId, useTokensIfAvailable, playIntro, isFreeWeaponSummon,
                                   viewedAd);
    }
    // The id and the token flag are captured by value, since the answer comes after this method
    // has returned.
    ShowConsumeGoldConfirmationDialog(Manager(), shop.GetGoldPrice(lotteryProductId), [=, this] {
        // The summon may have ended while the question was open.
        if (CheckDraw(lotteryProductId, useTokensIfAvailable, false))
            StartSummonActivity(Manager(), lotteryProductId, useTokensIfAvailable, false, false);
    });
}

bool SummonShowcaseActivity::WatchingAd() const { return _videoAdsManager->WatchingAd(); }

void SummonShowcaseActivity::TryShowAdAndDrawLottery(const std::string& lotteryProductId) {
    // A second tap while an advert is running is ignored without a message, whereas a lack of
    // adverts or of a free advert summon is announced.
    if (WatchingAd()) return;
    if (!_videoAdsManager->HasAdsToShow() || !ShopLogic().CanPlayFreeAdSummon()) {
        return Manager().ShowLightweightNotification("lottery.magic.dailyfree.ad.notavailable");
    }
    if (ProgressManager().MustWait()) return;  // nobody watches an advert in vain
    // The draw starts only from this callback and goes through CheckDraw again, as things may have
    // changed during the advert. Passing the advert's details is what marks the draw as paid for
    // by viewing.
    _videoAdsManager->Show([this, lotteryProductId](AdNetworkId networkId) {
        AnalyticsManager::TrackVideoAdView();
        TryDrawLottery(lotteryProductId, false, std::make_shared<ViewAdInfo>(ViewAdInfo{networkId}));
    });
    // Runs as soon as the advert has been requested, not when it ends.
    _view->UpdateAdButtonIcon();
}

// ---- odds and chest ----

TextKey SummonShowcaseActivity::MonthlyBonusOdds() {
    // A hero bonus takes precedence if the product has both kinds, and only the weapon bonus
    // depends on the configuration switch. An empty key means no bonus, which ShowOddsInfo
    // recognises by its empty Id.
    const bool ofHero = Product().HasHeroOfTheMonthBonusRolls();
    if (!ofHero && !(Lottery().FeaturedWeaponEnabled && Product().HasWeaponOfTheMonthBonusRolls())) return {};
    const auto* const month = Lottery().MonthlyBonusSummon.GetActiveBonusSummon(
        ofHero ? BonusSummonType::MonthlyHero : BonusSummonType::MonthlyWeapon, Progress().Time);
    if (!month) return {};

    const BattleConfiguration& battle = *Config().Battle;
    const auto ids = ofHero ? battle.GetEventAssociatedHeroes(month->Id) : battle.GetEventAssociatedWeapons(month->Id);
    if (ids.empty()) return {};
    // The rarity of the first associated entity stands for all of them and selects the text, for
    // example "odds.hero_featured_5".
    const int32_t rarity = GetRarity({ofHero ? EntityType::Hero : EntityType::Weapon, ids.front(), 1}, Config());
    // Turns per mil into a percentage with one decimal, using whole numbers only: 13 becomes "1.3"
    // and 5 becomes "0.5".
    const int32_t perMil = month->BonusSummonChancePerMil;
    return {(ofHero ? "odds.hero_featured_" : "odds.weapon_featured_") + std::to_string(rarity),
            std::to_string(perMil / 10) + "." + std::to_string(perMil % 10)};
}

void SummonShowcaseActivity::ShowOddsInfo(engine::Transform& anchor) {
    std::vector<TextKey> lines =
        CommonUtils::GetOddsInfo(Product(), Config(), ShopLogic().GetIScheduledLotteryStateByProduct(Product()));
    const TextKey bonusOdds = MonthlyBonusOdds();
    TextKey bonusTitle;
    if (!bonusOdds.Id.empty()) {
        // The empty line sets the ordinary odds apart from the additional draw, and is added only
        // if there is one.
        lines.emplace_back();
        bonusTitle = "odds.additional_draw";
    }
    Manager().ShowInformationBox("odds.summon.title", TextKey::Lines(lines), anchor, 0, engine::Alignment::MiddleCenter,
                                 VerticalPosition::Auto, {}, bonusTitle, bonusOdds);
}

void SummonShowcaseActivity::OnChestClicked(engine::Transform& target, std::function<void()> onClickResultShown) {
    const LotteryProductDefinition& product = Product();
    const ScheduledLotteryState* const state = ShopLogic().GetIScheduledLotteryStateByProduct(product);
    if (!state) return;
    if (state->IsBonusChestUnlocked() && !state->IsBonusChestSoldOut()) {
        // An unlocked chest never opens the information box: while the manager must wait, the tap
        // simply does nothing.
        if (!ProgressManager().MustWait()) CollectBonusChest(product, {}, std::move(onClickResultShown));
        return;
    }
    // The last argument is the number of chests left to collect: a limit of 5 with 2 collected
    // gives 3. Chests earned but not yet claimed still count as left.
    const TextKey terms =
        TextKey::Format("lottery.bonus.disclaimer." + product.BonusChest.value_or(""), product.BonusChestRequirement,
                        product.BonusChestLimit - state->CollectedChestsCount());
    Manager().ShowInformationBox("lottery.bonus.completed.chest", terms, target);
}

// ---- tutorials ----

void SummonShowcaseActivity::CheckTutorials() {
    const std::string step = TutorialStepToShow();
    if (step == "weapons_free_summon") {
        // The weapon is brought into view before input is forced to the draw button, so the player
        // sees what the step is about.
        _view->ScrollToWeapon();
        Manager().ForceUserInput(
            _view->DrawSingleButton(), [this] { CompleteStep(); }, ArrowPosition::TopRight,
            Language::GetTutorialText(step), engine::Alignment::UpperCenter, true, true);
    } else if (step == "summon_hero_start" || step == "summon_weapon_start" || step == "summon_daily_start") {
        PointAt(_view->DrawSingleButton(), ArrowPosition::TopRight, true);
    } else {
        return;
    }
    // Reached only when a step is shown. It keeps the carousel from turning away while the player
    // is being guided; with no step, the return above leaves it rotating.
    _view->Carousel().SetAutoRotate(false);
}

}  // namespace morvik
