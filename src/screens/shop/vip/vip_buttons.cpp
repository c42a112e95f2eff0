/*
 * Drives the VIP widgets in the shop and on the island, reading the package state afresh through
 * Storefront. On the island, each game tick runs VipCollectButton::Refresh, which shows or hides
 * the reward bubble unless a collection is under way. A click collects what is due, then starts
 * the bubble's animation and, for boost rewards, a dialog. In the shop, VipTimerButton shows
 * membership, timers and price, and lets the player pick a drone colour. That colour is kept in
 * the user settings, and both places get it through VipDrones::ChosenColor().
 */
#include "screens/shop/vip/vip_buttons.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/task.h"
#include "client/services/user_settings.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/state/game_progress.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "screens/shop/vip/vip_dialogs.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(VipDrones) = {FIELD(_drones)};
COMPONENT_FIELDS(VipTimerButton) = {FIELD(_timer),
                                    FIELD(_priceText),
                                    FIELD(_vipBoostTimer),
                                    FIELD(_button),
                                    FIELD(_colorRotateButton),
                                    FIELD(_rewardsButton),
                                    FIELD(_inactiveLayout),
                                    FIELD(_activeLayout),
                                    FIELD(_colorPalette),
                                    FIELD(_vipBoostTimerObject),
                                    FIELD(_drones),
                                    FIELD(_colorButtons),
                                    FIELD(_selections)};
COMPONENT_FIELDS(CollectButtonVip) = {FIELD(_collectButton), FIELD(_collectedText), FIELD(_image),
                                      FIELD(_icon),          FIELD(_boost),         FIELD(_animationCurve)};
COMPONENT_FIELDS(VipCollectButton) = {FIELD(_collectRewardsButton), FIELD(_drones),
                                      FIELD(_vipObjects),           FIELD(_chest),
                                      FIELD(_expiringObjects),      FIELD(_expiredText),
                                      FIELD(_nextRewardTimer),      FIELD(_vipBoostShortcutText),
                                      FIELD(_shopButton),           FIELD(_vipBoostShortcutButton)};

namespace {

// The order is shared with _drones, _colorButtons and _selections, which are indexed by position:
// Golden is entry 1 in all of them. A new colour needs an entry in each list, or at() throws.
constexpr VipDroneColor DroneColors[] = {VipDroneColor::Purple, VipDroneColor::Golden, VipDroneColor::Silver};
constexpr float CollectSeconds = 0.8f;

// A running timer alone is not enough: it shows the drone in Refresh, while the chest also waits
// until the rewards can be collected.
bool PassRewardsDue() {
    return Storefront::Vip().RecurringRewardsTimer().Active() && Storefront::Vip().CanCollectRecurringRewards();
}
bool BoostRewardsDue() {
    return Storefront::Vip().BoostRecurringRewardsTimer().Active() &&
           Storefront::Vip().CanCollectBoostRecurringRewards();
}

}  // namespace

// ---- the drone ----

VipDroneColor VipDrones::ChosenColor() {
    // Corrects the setting as well as reading it, because `chosen` refers to the stored value. If
    // Golden is stored but only Purple is allowed, Purple is written back and returned. This
    // relies on at least one colour being allowed.
    const std::vector<VipDroneColor> allowed = Storefront::Vip().AllowedDroneColors();
    VipDroneColor& chosen = UserSettings::Settings().VipDroneColor;
    if (std::ranges::find(allowed, chosen) == allowed.end()) chosen = allowed.front();
    return chosen;
}

void VipDrones::UpdateDroneColor() {
    // The distance from the start of DroneColors is the index: Silver is at 2 and selects the
    // third drone.
    const auto chosen = _drones.at(std::ranges::find(DroneColors, ChosenColor()) - DroneColors);
    // Refresh comes here on every tick while the pass timer runs, so an unchanged colour must not
    // disturb the animation.
    if (chosen == _shown) return;
    // Read before the old drone is switched off, so that the new one continues at the same point:
    // a change at 0.4 of the loop goes on at 0.4. Without an active predecessor it starts at 0.
    const float phase = _shown && _shown->IsActive() ? _shown->NormalizedTime() : 0;
    for (const auto& drone : _drones) drone->Owner().SetActive(drone == chosen);
    _shown = chosen;
    if (_shown->IsActive()) _shown->SetNormalizedTime(phase);
}

void VipDrones::SetFlag(std::string_view name, bool value) {
    // Hidden drones get the flag too, so it does not matter which colour is shown at the time of
    // the call.
    for (const auto& drone : _drones) drone->SetFlag(name, value);
}

// ---- in the shop ----

void VipTimerButton::Init(std::function<void()> onClick) {
    _button->OnClick = std::move(onClick);
    for (size_t index = 0; index < std::size(DroneColors); index++) {
        // The index is captured by value; by reference, it would no longer exist when the button
        // is clicked.
        _colorButtons.at(index)->OnClick = [this, index] { ChooseDragonColor(DroneColors[index]); };
    }
    _colorRotateButton->OnClick = [this] { RotateColor(); };
    _rewardsButton->OnClick = [this] {
        Storefront::Screens().ShowInformationBox("shop.vipbanner.infotitle", "items.custom_description.vip_pass",
                                                 _rewardsButton->Transform());
    };
    _drones->SetFlag("PreviewMode", true);
    UpdateVipShopItem();
}

void VipTimerButton::UpdateVipShopItem() {
    const VipPackageState& vip = Storefront::Vip();
    const bool member = vip.IsActive();
    // The exchange stores the new state and returns the old one, so the label is replaced only
    // when membership changes.
    if (std::exchange(_shownAsMember, member) != member) _button->SetContents({member ? "common.more" : "button.get"});
    _inactiveLayout->SetActive(!member);
    _activeLayout->SetActive(member);
    _vipBoostTimerObject->SetActive(vip.IsBoostActive());
    Storefront::ShowCountdown(*_timer, vip.Timer());
    Storefront::ShowCountdown(*_vipBoostTimer, vip.BoostTimer());
    if (member) UpdatePalette();
    // Tried again on each update, since the store may not be ready the first time.
    SetPriceTextIfNeeded();
}

void VipTimerButton::UpdatePalette() {
    const std::vector<VipDroneColor> allowed = Storefront::Vip().AllowedDroneColors();
    // A single colour leaves nothing to choose.
    _colorPalette->SetActive(allowed.size() > 1);
    for (size_t index = 0; index < std::size(DroneColors); index++) {
        _colorButtons.at(index)->Owner().SetActive(std::ranges::find(allowed, DroneColors[index]) != allowed.end());
        _selections.at(index)->SetActive(DroneColors[index] == VipDrones::ChosenColor());
    }
    _drones->UpdateDroneColor();
}

void VipTimerButton::ChooseDragonColor(VipDroneColor color) {
    // Stored without a check: UpdatePalette goes through ChosenColor(), which replaces a colour
    // that is not allowed.
    UserSettings::Settings().VipDroneColor = color;
    UpdatePalette();
}

void VipTimerButton::RotateColor() {
    const std::vector<VipDroneColor> allowed = Storefront::Vip().AllowedDroneColors();
    // ChosenColor() returns an allowed colour, so the search succeeds and the step after it stays
    // within the range. With Purple and Silver allowed, Purple leads to Silver, and Silver wraps
    // around to Purple.
    const auto next = std::ranges::find(allowed, VipDrones::ChosenColor()) + 1;
    ChooseDragonColor(next == allowed.end() ? allowed.front() : *next);
}

void VipTimerButton::SetPriceTextIfNeeded() {
    // Once the price is up, it is not asked for again. Until then the text is empty and the button
    // cannot be pressed.
    if (_startingPriceVisible) return;
    _startingPriceVisible = Storefront::Store().CanMakePurchases();
    _priceText->SetKey(_startingPriceVisible ? TextKey("shop.vip.from_price", Storefront::Store().GetFormattedPrice(
                                                                                  ShopConfiguration::VipPassMonthId))
                                             : TextKey());
    _button->SetInteractable(_startingPriceVisible);
}

// ---- the bubble ----

void CollectButtonVip::Show(bool normalRewards, bool boostRewards) {
    // An earlier fade has to stop first, or its next steps would lower the opacity that is set
    // below.
    TaskManager::KillAllWithTag(_collectTag);
    Owner().SetActive(true);
    SetInteractable(true);
    SetOpacity(1);
    // Removes the number left by the previous collection.
    _collectedText->SetText("");
    _boost->SetActive(boostRewards);
    // Gold wins when both kinds are due, and the boost mark is then shown beside it. The pass icon
    // stands for boost rewards alone.
    _icon->SetSprite(CommonIcons::GetIcon(normalRewards ? IconType::Gold : IconType::VipPass));
}

void CollectButtonVip::Hide(bool instant) {
    if (!Shown()) return;
    instant ? Owner().SetActive(false) : FadeOut(CollectSeconds / 2, [this](float phase) { SetOpacity(1 - phase); });
}

void CollectButtonVip::SetOpacity(float opacity) { Owner().Get<engine::CanvasGroup>()->SetAlpha(opacity); }

// Clicks are blocked at once, not when the fade ends, so the same rewards cannot be clicked twice
// during it. The tag lets Show() stop the task.
void CollectButtonVip::FadeOut(float seconds, std::function<void(float)> step) {
    SetInteractable(false);
    BehaviourExtension::StartTask(*this, Task::GenericTween(seconds, std::move(step)), {_collectTag})
        ->AddFinalizer([self = engine::Handle<CollectButtonVip>(this)] {
            // The bubble may have been destroyed before the task ends, so the finalizer holds a
            // handle and tests it.
            if (self) self->Owner().SetActive(false);
        });
}

void CollectButtonVip::StartCollectAnimation(int32_t gemsAmount, int32_t lootTicketsAmount,
                                             const std::string& heroEmblemId, int32_t heroEmblemAmount) {
    ActivityManager& screens = Storefront::Screens();
    engine::Transform& source = _icon->Transform();
    ZorAudio::PlaySound("ui_collect_valuable");
    if (gemsAmount > 0) screens.AnimateResource(ResourceType::Gold, gemsAmount, nullptr, &source, 0.5f, 1);
    if (lootTicketsAmount > 0)
        screens.AnimateResource(ResourceType::LootTickets, lootTicketsAmount, nullptr, &source, 1, 1);
    if (heroEmblemAmount > 0) screens.AnimateItemCollection(heroEmblemId, heroEmblemAmount, source, nullptr, 1.1f);
    // Only gems are written out; with none the text stays empty, though tickets and emblems may
    // still fly.
    _collectedText->SetText(gemsAmount > 0 ? std::to_string(gemsAmount) : "");
    FadeOut(CollectSeconds, [this](float phase) {
        // The clamp keeps the opacity between 0 and 1 even if the curve overshoots. At a curve
        // value of 0.5 the text is offset by 50 + 75 = 125 and the opacity is 0.5.
        const float risen = std::clamp(_animationCurve.Evaluate(phase), 0.0f, 1.0f);
        _collectedText->Transform().SetAnchoredPosition(_image->Transform().AnchoredPosition() +
                                                        Vector2{0, 50 + 150 * risen});
        SetOpacity(1 - risen);
    });
}

// ---- on the island ----

void VipCollectButton::OnEnabled() {
    _collectRewardsButton->OnClick = [this] { OnClick(); };
    _shopButton->OnClick = [] { OpenShopForVip("VipCollect"); };
    _vipBoostShortcutButton->OnClick = [] { ShowVipBoostOfferDialog(Storefront::Screens()); };
    _tick = Storefront::Game().OnTick.Subscribe([this] { Refresh(); });
    // Sets the right look now instead of leaving the old one until the first tick.
    Refresh();
}

void VipCollectButton::Refresh() {
    // A tick can come while the state is unavailable; the widgets then keep their last look.
    if (!Storefront::Ready()) return;
    const VipPackageState& vip = Storefront::Vip();
    // Tells whether the rewards timer runs, which decides about the drone. The shop button below
    // goes by the membership itself.
    const bool pass = vip.RecurringRewardsTimer().Active();
    const bool due = PassRewardsDue() || BoostRewardsDue();
    _vipObjects->SetActive(pass || vip.BoostRecurringRewardsTimer().Active());
    _chest->SetActive(due);
    _drones->Owner().SetActive(pass);
    _drones->SetFlag("IsFlying", due);
    if (pass) _drones->UpdateDroneColor();
    // During a collection the bubble is left to its own animation: Show() would kill the fade, and
    // an instant Hide() would cut it off.
    if (!_collectRewardsButton->Collecting())
        due ? _collectRewardsButton->Show(PassRewardsDue(), BoostRewardsDue()) : _collectRewardsButton->Hide(true);
    _shopButton->Owner().SetActive(!vip.IsActive());
    UpdateNextRewardTimer();
    UpdateWarnings(due);
    UpdateBoostShortcut();
}

void VipCollectButton::UpdateNextRewardTimer() {
    const VipPackageState& vip = Storefront::Vip();
    const auto moreBoostDays = [&] {
        const auto& days = vip.CurrentBoostOfferEntry().CustomContents;
        // The last day has the index size - 1, so with 7 days this asks whether entry 6 is still
        // unclaimed. Without a list of days the answer is no.
        return days && !vip.BoostRewardsClaimed(static_cast<int32_t>(days->size()) - 1);
    };
    const bool shown = vip.IsActive() || (vip.IsBoostActive() && moreBoostDays());
    _nextRewardTimer->Owner().Parent()->SetActive(shown);
    if (!shown) return;
    // Membership takes precedence over the boost, here and for the period below, so both numbers
    // belong to the same product.
    const int64_t left = (vip.IsActive() ? vip.Timer() : vip.BoostTimer()).SecondsLeft();
    const int32_t period = (vip.IsActive() ? vip.Product() : vip.BoostProduct()).RecurringContentsTimeout;
    // Periods are counted back from the end: with 200000 seconds left and a period of 86400, the
    // next reward is 27200 seconds away. A period of 0 cannot divide, so the whole remaining time
    // is shown.
    _nextRewardTimer->SetFriendlyTime(period > 0 ? left % period : left, 2);
}

// They make room for the bubble.
void VipCollectButton::UpdateWarnings(bool rewardsDue) {
    const VipPackageState& vip = Storefront::Vip();
    const ShopConfiguration& catalogue = Storefront::Catalogue();
    // Negative while the pass still runs, so the test for more than 0 below keeps the expired text
    // away until the end has passed.
    const int64_t sinceEnd = Storefront::Progress().Time - vip.Timer().EndTime();
    const auto show = [](engine::Object& warning, bool shown, float x) {
        warning.SetActive(shown);
        // Moves the warning sideways only and keeps its height from the layout.
        warning.Transform().SetAnchoredPosition({x, warning.Transform().AnchoredPosition().y});
    };
    show(*_expiringObjects,
         vip.RecurringRewardsTimer().Active() && vip.IsActive() &&
             vip.Timer().SecondsLeft() < catalogue.VipExpiringWarningDurationSeconds,
         rewardsDue ? 100 : 10);
    show(*_expiredText, sinceEnd > 0 && sinceEnd < catalogue.VipExpiredNotificationDurationSeconds,
         rewardsDue ? 90 : 0);
}

void VipCollectButton::UpdateBoostShortcut() {
    const bool offered = Storefront::Vip().CanSeeVipBoostAdvert();
    _vipBoostShortcutButton->Owner().SetActive(offered || Storefront::Vip().IsBoostActive());
    // The offer decides the text, even if a boost is active too.
    _vipBoostShortcutText->SetKey(offered ? "shop.vipboost.available" : "shop.vipboost.active");
    _vipBoostShortcutText->Get<engine::AnimationPlayer>()->SetEnabled(offered);
    // Sets a fixed size once the animation is off; while it is on, the scale is left alone.
    if (!offered) _vipBoostShortcutText->Transform().SetLocalScale(0.8f);
}

void VipCollectButton::OnClick() {
    // Asked again at the click, because things may have changed since the last refresh.
    const bool normal = PassRewardsDue(), boost = BoostRewardsDue();
    if (!normal && !boost) return;
    // Rewards and amounts are read before collecting, since collecting changes the state they come
    // from.
    const auto boostRewards =
        boost ? Storefront::Vip().CurrentBoostRecurringRewards() : std::vector<EntityIdWithAmount>();
    const int32_t gems = normal ? DailyVipGems(Storefront::Vip().Product()) : 0;
    const int32_t tickets = normal ? DailyVipLootTickets(Storefront::Vip().Product()) : 0;

    std::string emblemId;
    int32_t emblems = 0;
    // The emblem is known only from the change event, so the subscription has to exist before the
    // collection starts. It writes to local variables and must not outlive this function. If
    // several emblems change, the last one is kept.
    const Subscription watch = Storefront::Game().OnItemCountChanged.Subscribe([&](const ItemCountChangedEvent& event) {
        if (event.ChangedItemData->Config->ItemType() != ItemType::HeroEmblem) return;
        emblemId = event.ChangedItemData->Id;
        emblems = event.Change;
    });
    Storefront::Game().CollectVipPackageRewards(normal, boost);

    if (normal && _collectRewardsButton->IsActive())
        _collectRewardsButton->StartCollectAnimation(gems, tickets, emblemId, emblems);
    // With boost rewards alone nothing flies to the counters, so the bubble just fades while the
    // dialog opens without delay.
    if (!normal) _collectRewardsButton->Hide(false);
    if (!boost) return;
    ActivityManager& screens = Storefront::Screens();
    // After normal rewards the dialog waits 0.8 seconds for the animation. The delay runs on the
    // activity manager and carries its own copy of the rewards, so it does not use this button.
    BehaviourExtension::ExecuteDelayedAction(screens, normal ? CollectSeconds : 0, [&screens, boostRewards] {
        ShowCollectBundleItemsDialog(screens, "shop.vipboost.recurring_rewards.title", boostRewards);
    });
}

}  // namespace morvik
