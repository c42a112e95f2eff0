/*
 * Lists the summons that are on offer, opens the chosen one and hands out bonus chests left from
 * periods that are over. The activity decides which products are listed and in what order; the
 * view makes an entry for each and remembers it by product id, for scrolling and for the
 * tutorial's arrow. Asking for the list is not a mere read: outside the onboarding it also starts
 * the periods that are due. When an entry expires the view builds everything anew, and that is how
 * the next period gets in.
 */
#include "screens/summons/selection/summon_selection_activity.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/summons/openers.h"
#include "screens/summons/selection/monthly_hero_entry.h"
#include "screens/summons/selection/summon_selection_item_view.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(SummonSelectionActivity) = {};
COMPONENT_FIELDS(SummonSelectionViewController) = {
    FIELD(_activityLayout),
    FIELD(_scroll),
    FIELD(_content),
    FIELD(_entryTemplate),
    FIELD(_heroAndWeaponBannerTemplate),
    FIELD(_heroBannerTemplate),
};

void StartSummonSelectionActivity(ActivityManager& screens) {
    screens.PushActivity(screens.Screen<SummonSelectionActivity>());
}

void SummonSelectionActivity::Enter() {
    InstantiateView(_view);
    // Covers chests whose period runs out while the screen is open; the call at the end of Enter
    // covers those that were already waiting. The subscription is kept because its callback holds
    // this activity, and Leave cancels it.
    _chestExpired =
        ProgressManager().OnScheduledLotteryChestExpired.Subscribe([this](const auto&) { CollectChestsSoon(); });
    _view->Prepare(*this);
    Activity::Enter();
    // The entries have to exist by now, as a button is looked up by its product id.
    _view->ScrollToFreeSummon();
    CollectChestsSoon();
}

void SummonSelectionActivity::Leave() {
    _chestExpired.Cancel();
    Activity::Leave();
    BundledHeroData::RemoveCachePins();
    BundledWeaponData::RemoveCachePins();
}

// ---- what is listed ----

const LotteryProductDefinition& SummonSelectionActivity::GetActiveHeroLotteryProduct() {
    // A seasonal event replaces the standing hero summon only if seasonal summons are enabled and
    // the shop has a product for that event. Otherwise, the standing one is the answer, so there
    // is always a product.
    const GenericEventDefinition* const event = Progress().Events->GetOngoingEvent(EventType::Seasonal, true);
    const auto* const seasonal = event && Config().Events->SeasonalSummonEnabled
                                     ? Config().Shop->EventLotteryProducts.TryGetValue(event->Id)
                                     : nullptr;
    return seasonal ? **seasonal : GetShopLotteryProduct(Lottery().EpicHeroSummonId);
}

void SummonSelectionActivity::StartIfDue(ScheduledLotteryType type) {
    if (ShopLogic().CanStartScheduledLottery(type)) ProgressManager().StartScheduledLottery(type);
}

std::vector<std::string> SummonSelectionActivity::GetRotatingLotteryProducts() {
    using enum ScheduledLotteryType;
    // Starting comes first, because the loop below sees only periods that are active in the
    // player's state. Season2 is started here too but not listed, since GetLotteryProducts puts it
    // at the top itself.
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) StartIfDue(type);
    std::vector<std::string> ids;
    // The order here is the order on the screen; the featured product of the rotation follows
    // after them.
    for (const auto type :
         {Normal, Challenge, Mercenary, Masterwork, AllianceOps, Zombie, Legends, MonsterIsland, Music, Costume}) {
        if (const ScheduledLotteryEntry* const period = ShopLogic().LotteryStateOfType(type).ActiveSchedule())
            ids.push_back(period->ProductId);
    }
    if (const auto* const featured =
            ShopLogic().GetRotationState(ProductRotationSlot::LotteryFeatured).CurrentProduct())
        ids.push_back(featured->Id);
    return ids;
}

std::vector<std::string> SummonSelectionActivity::GetLotteryProducts() {
    std::vector<std::string> ids;
    const auto add = [&](const std::string& id) {
        // The first mention fixes the place and later ones do nothing, so a product can be put
        // forward early and still be named again below.
        if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    };
    const LotteryProductDefinition& heroes = GetActiveHeroLotteryProduct();
    if (!OnboardingActive()) {
        StartIfDue(ScheduledLotteryType::Season2);
        if (const auto* const period = ShopLogic().Season2LotteryState().ActiveSchedule()) add(period->ProductId);
        // A hero summon tied to an event or an origin moves up, before the rotating ones. With a
        // Season2 product M and a seasonal product S the list is M, S, the rotating ones, the
        // weapon summon and the daily one; the second add of S further down changes nothing.
        if (!heroes.AssociatedEvent.value_or("").empty() || !heroes.AssociatedOrigin.value_or("").empty())
            add(heroes.Id);
        for (const std::string& id : GetRotatingLotteryProducts()) add(id);
    }
    // The onboarding points at the standing summon, in whatever season it is played.
    add(OnboardingActive() ? Lottery().EpicHeroSummonId : heroes.Id);
    // These two close the list, unless an earlier add has already named them. ScrollToFreeSummon
    // and the tutorials scroll to the bottom to reach them.
    add(Lottery().EpicWeaponSummonId);
    add(Lottery().DailySummonId);
    return ids;
}

void SummonSelectionActivity::OpenLotteryViewIfPossible(const std::string& productId) {
    const int32_t costumeLevel = Config().Costumes->CostumeSummonXpLevelRequirement;
    // Costume summons are known by a part of their product id, so a new one must contain it to be
    // locked. Reaching the level is enough: with a requirement of 20, level 19 gets the dialog and
    // level 20 the summon.
    if (productId.find("lottery_costume") != std::string::npos && Progress().Progression->XpLevel < costumeLevel) {
        return Manager().ShowSimpleDialog("CostumeSummonLocked", "lottery.title.costume",
                                          {"lottery.level_requirement.costume", costumeLevel});
    }
    StartSummonShowcaseView(Manager(), GetShopLotteryProduct(productId));
}

// ---- chests that were left ----

void SummonSelectionActivity::CollectChestsSoon() {
    // Delayed, so that the activity's status is checked when the action runs and not in the midst
    // of Enter or of the expiry callback.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { CollectUnclaimedLotteryChestsIfNeeded(); });
}

// One at a time: the next follows when its dialog is closed and the screen resumes. Over a lesson nobody could open it.
void SummonSelectionActivity::CollectUnclaimedLotteryChestsIfNeeded() {
    if (Status != ActivityStatus::Active || Manager().IsTutorialRunning() || !ProgressManager().CanModifyProgress())
        return;
    using enum ScheduledLotteryType;
    // The order decides which chest comes first when several wait, since the first match ends the
    // search.
    for (const auto type :
         {Normal, Mercenary, Masterwork, Zombie, AllianceOps, Season2, MonsterIsland, Music, Costume, Legends}) {
        const ScheduledLotteryState& state = ShopLogic().LotteryStateOfType(type);
        // The period must be over, with chests unclaimed and the bonus chest not sold out. The
        // definition is checked first because it is dereferenced for the dialog.
        if (state.ProductDefinition() && state.HasUnclaimedChests() && !state.IsBonusChestSoldOut() &&
            !state.IsActive())
            return CollectBonusChest(*state.ProductDefinition(), {}, {});
    }
}

// Scrolls before it points, so that the arrow is aimed at an entry in its final place. The entry
// must be in the list: the weapon and daily summons always are, while the standing hero summon is
// sure to be there only during the onboarding, when a seasonal one cannot replace it.
void SummonSelectionActivity::CheckTutorials() {
    const std::string step = TutorialStepToShow();
    const auto pointAtEntry = [this](const std::string& id) {
        PointAt(_view->GetLotteryButton(id), ArrowPosition::Up, true);
    };
    if (step == "summon_hero_select") {
        _view->ScrollToTop();
        pointAtEntry(Lottery().EpicHeroSummonId);
    } else if (step == "weapons_select_epic_summon") {
        _view->ScrollToBottom();
        pointAtEntry(Lottery().EpicWeaponSummonId);
    } else if (step == "summon_daily_select_hero" || step == "summon_daily_select_weapon") {
        _view->ScrollToBottom();
        pointAtEntry(Lottery().DailySummonId);
    }
}

// ---- the view ----

void SummonSelectionViewController::Prepare(SummonSelectionActivity& activity) {
    _activity = activity;
    _activityLayout->SetCloseButtonAction([this] { _activity->Close(); });
    _activityLayout->SetShopButtonAction([this] { _activity->OpenShop(); });
}

void SummonSelectionViewController::Rebuild() {
    // The entries and the map are emptied together, or the map would keep handles to entries that
    // are gone. The banner is made before the entries so that it becomes the first child.
    _content->DestroyChildren();
    _lotteryIdToSelectionItem.clear();
    InstantiateBanner();
    for (const std::string& id : _activity->GetLotteryProducts()) {
        SummonSelectionItemView& entry = _entryTemplate->Instantiate<SummonSelectionItemView>(_content.Get());
        _lotteryIdToSelectionItem[id] = entry;
        entry.Configure(_activity->GetShopLotteryProduct(id), *_activity);
    }
}

void SummonSelectionViewController::InstantiateBanner() {
    const LotteryConfiguration& lottery = _activity->Lottery();
    const int64_t now = _activity->Progress().Time;
    const auto* const heroMonth = lottery.MonthlyBonusSummon.GetActiveBonusSummon(BonusSummonType::MonthlyHero, now);
    const auto* const weaponMonth =
        lottery.MonthlyBonusSummon.GetActiveBonusSummon(BonusSummonType::MonthlyWeapon, now);
    // Both months have to be running, even for a banner that will show the hero alone.
    if (!heroMonth || !weaponMonth) return;

    const BattleConfiguration& battle = *_activity->Config().Battle;
    const auto heroes = battle.GetEventAssociatedHeroes(heroMonth->Id);
    const auto weapons = battle.GetEventAssociatedWeapons(weaponMonth->Id);
    if (heroes.empty()) return;
    // The weapon is left out if it is disabled or none belongs to the month. The same pointer then
    // picks the template, so a weapon is never handed to a banner that has no half for it.
    const WeaponConfiguration* const weapon =
        lottery.FeaturedWeaponEnabled && !weapons.empty() ? &battle.GetWeaponConfig(weapons.front()) : nullptr;
    MonthlyHeroEntry& banner =
        (weapon ? _heroAndWeaponBannerTemplate : _heroBannerTemplate)->Instantiate<MonthlyHeroEntry>(_content.Get());
    // The countdown follows the hero's month, also when the weapon is shown.
    banner.Configure(battle.GetHeroConfig(heroes.front()), weapon, heroMonth->EndTime, *_activity);
}

void SummonSelectionViewController::OnFrame() {
    const auto isExpired = [](const auto& entry) { return entry.second->IsExpired(); };
    // One expired entry is enough to rebuild the whole list. It waits for valid progress, since
    // building the list reads the progress and may start periods in it.
    if (_activity->ProgressManager().HasValidGameProgress() &&
        std::ranges::any_of(_lotteryIdToSelectionItem, isExpired))
        Rebuild();
}

// The id must belong to an entry of the last Rebuild; an unknown one throws.
engine::Transform& SummonSelectionViewController::GetLotteryButton(const std::string& lotteryId) const {
    return _lotteryIdToSelectionItem.at(lotteryId)->Transform();
}

// The day's gift goes before those for tokens, which wait.
void SummonSelectionViewController::ScrollToFreeSummon() {
    const ShopLogic& shop = _activity->ShopLogic();
    if (_activity->OnboardingActive()) return ScrollToTop();
    if (shop.CanPlayDailyFreeSummon()) return ScrollToBottom();
    for (const std::string& id : _activity->GetLotteryProducts()) {
        if (!shop.CanBuyWithTokens(id)) continue;
        constexpr int32_t SeenFromTop = 3;
        // Counts how many children must move out above for the entry to be the third from the top;
        // the banner counts as a child too. With 10 children farthest is 10 - 3 - 1 = 6. The entry
        // at index 5 gives 5 - 3 + 1 = 3 and so position 1 - 3/6 = 0.5. Index 2 gives 0 and stays
        // at the top, and index 9 gives 7, which is cut to 6, the bottom.
        const int32_t below = GetLotteryButton(id).Owner().SiblingIndex() - SeenFromTop + 1;
        // At least 1, since it is divided by below and a list of four children or fewer would give
        // 0 or less.
        const int32_t farthest = std::max(_content->ChildCount() - SeenFromTop - 1, 1);
        return ScrollTo(1 - static_cast<float>(std::clamp(below, 0, farthest)) / static_cast<float>(farthest));
    }
    ScrollToTop();
}

void SummonSelectionViewController::ScrollTo(float position) {
    // Entries may have just been added, so the layout is brought up to date before the position, a
    // share of the scrollable height, is set: 1 is the top and 0 the bottom.
    engine::Layout::Rebuild(_content->Transform());
    _scroll->SetVerticalPosition(position);
}

}  // namespace morvik
