/*
 * Fills and runs the dialogs that sell the VIP pass and its boost, announce the end of either, and
 * advertise the pass. The openers at the end build a dialog, fill it where needed and then show
 * it. Both offers share a base that redraws when the store's purchasing status changes and renews
 * the membership label on each tick, reading the state afresh from Storefront. A purchase goes
 * from a button through a check, of the time limit for a pass or of availability for the boost, to
 * the store, and its progress comes back through the status event.
 */
#include "screens/shop/vip/vip_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/common_utils.h"
#include "client/shop/in_app_purchases_manager.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "screens/social/inbox/openers.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(VipPackageView) = {FIELD(_offerTitle),         FIELD(_totalGems),    FIELD(_dailyGems),
                                    FIELD(_dailyLootTickets),   FIELD(_dailyEmblems), FIELD(_buyButton),
                                    FIELD(_purchaseInProgress), FIELD(_gemsAtOnce)};
// The info button and the plate of the boost's offer are used by both offers, so they are listed
// here and not again in the two lists that follow.
COMPONENT_FIELDS(VipDialog) = {FIELD(_infoButton), FIELD(_vipBoostOfferTimer), FIELD(_activeLabel),
                               FIELD(_activeTimer)};
COMPONENT_FIELDS(VipOfferDialog) = {
    FIELD(_shortOffer),           FIELD(_longOffer),        FIELD(_inviteFriendContainer), FIELD(_vipBoostContainer),
    FIELD(_friendInviteGoButton), FIELD(_vipBoostGoButton), FIELD(_boostActiveTimer)};
COMPONENT_FIELDS(VipBoostOfferDay) = {FIELD(_dayText), FIELD(_rewardsParent), FIELD(_glow), FIELD(_gridItem)};
COMPONENT_FIELDS(VipBoostOfferDialog) = {FIELD(_buyButton), FIELD(_purchaseInProgress), FIELD(_contentsParent),
                                         FIELD(_vipBoostOfferDayTemplate), FIELD(_gemsAtOnce)};
COMPONENT_FIELDS(VipExpiredDialog) = {FIELD(_moreInfoButton), FIELD(_title), FIELD(_message)};
COMPONENT_FIELDS(VipAdvertDialog) = {FIELD(_moreInfoButton)};

namespace {

// Gives the amount of the first recurring entry that fits, without adding up later ones. Without
// an id the type alone decides, which suits gems; with one, both must match. The product has to be
// a VIP package for the cast.
int32_t DailyAmount(const ProductDefinition& pass, EntityType type, const std::optional<std::string>& id) {
    for (const EntityIdWithAmount& entry : pass.As<VipPackageOfferProductDefinition>().RecurringContents) {
        if (entry.Type == type && (!id || entry.Id == id)) return entry.Amount;
    }
    return 0;
}

// Unlike the daily amounts this is a total, so several gold entries in the instant contents count
// together.
int32_t GemsAtOnce(const VipPackageOfferProductDefinition& product) {
    return CommonUtils::GetTotalEntityAmount(EntityType::Gold, product.InstantContents);
}

// The text sits on a plate, its parent, and the whole plate is switched so that no empty frame
// stays behind. When hidden, the text keeps its old contents and the timer is not read.
void ShowCountdownOnPlate(StyledText& text, const IGameTimer& timer, bool shown) {
    text.Owner().Parent()->SetActive(shown);
    if (shown) Storefront::ShowCountdown(text, timer);
}

// The ids of the days' contents.
std::vector<std::string> BoostDays() {
    // Returns a copy, empty when the current offer has no custom contents; the dialog then gets no
    // day rows and the info box no reward lines.
    return Storefront::Vip().CurrentBoostOfferEntry().CustomContents.value_or(std::vector<std::string>());
}

// Decides both whether the buy button shows and whether a press goes through, so the two follow
// the same rule. A purchase under way, of whatever product, blocks the boost.
bool CanBuyBoost() { return !Storefront::Store().PurchaseInProgress() && Storefront::Vip().CanSeeVipBoostAdvert(); }

}  // namespace

int32_t DailyVipGems(const ProductDefinition& pass) { return DailyAmount(pass, EntityType::Gold, std::nullopt); }
int32_t DailyVipLootTickets(const ProductDefinition& pass) {
    return DailyAmount(pass, EntityType::Item, "misc_loot_ticket");
}

void OpenShopForVip(const std::optional<std::string>& trackingContext) {
    ActivityManager& screens = Storefront::Screens();
    // The offer is passed as a callback for the shop to run, and it goes through the variant that
    // first asks whether purchases can be made. If they can't, the player still lands among the
    // gems, without the dialog.
    screens.StartShopActivity(
        TabType::ShopGems, false, [&screens] { ShowVipOfferDialogIfReady(screens); }, trackingContext);
}

// ---- both offers ----

void VipDialog::OnEnabled() {
    // Purchase changes call the derived dialog's full refresh, while the tick renews just the
    // label and time of the membership. Both callbacks hold this dialog by its plain pointer,
    // which is why OnDisabled drops the subscriptions.
    _subscriptions.push_back(Storefront::Store().OnPurchasingStatusChanged.Subscribe([this] { UpdateUiState(); }));
    _subscriptions.push_back(Storefront::Game().OnTick.Subscribe([this] { UpdateActiveLabel(); }));
}

// MembershipTimer is supplied by the derived dialog, so the same label speaks of the pass in one
// offer and of the boost in the other. The timer's plate shows just while it is ticking.
void VipDialog::UpdateActiveLabel() {
    const bool active = MembershipTimer().Ticking();
    _activeLabel->SetKey(active ? "shop.vipbanner.active" : "shop.vipbanner.inactive");
    _activeLabel->SetColor(active ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable);
    ShowCountdownOnPlate(*_activeTimer, MembershipTimer(), active);
}

// ---- the pass ----

void VipPackageView::Configure(const std::string& productId, bool isLong, std::function<void()> onBuy) {
    _productId = productId;
    // The id is stored first, as UpdateUiState compares it with the purchase in progress. A
    // product missing from the catalogue hides the view, and the return below keeps GetProduct
    // from being asked for it.
    Owner().SetActive(Storefront::Catalogue().Products.ContainsKey(productId));
    if (!Owner().Active()) return;
    const auto& pass = Storefront::Catalogue().GetProduct(productId).As<VipPackageOfferProductDefinition>();
    _offerTitle->SetKey(Language::GetShopItemKey(productId));
    // Adds the gems given at once to the daily ones over the whole run. With 500 at once, 100 a
    // day and a duration of 2,592,000 seconds, that is 500 + 100 * 30 = 3500.
    _totalGems->SetKey("shop.vipbanner.totalgems",
                       GemsAtOnce(pass) + DailyVipGems(pass) * (pass.Duration / CommonUtils::SecondsInDay));
    _gemsAtOnce->SetKey("shop.vipbanner.item.gemsatonce", GemsAtOnce(pass));
    _dailyGems->SetKey("shop.vipbanner.item.dailygems", DailyVipGems(pass));
    _dailyLootTickets->SetKey("shop.vipbanner.item.dailyloottickets", DailyVipLootTickets(pass));
    // The two passes use different texts for the emblems, chosen by isLong and not by the
    // duration.
    _dailyEmblems->SetKey(isLong ? "shop.vipbanner.item.dailyemblems#2" : "shop.vipbanner.item.dailyemblems#1",
                          pass.RecurringHeroEmblemsAmount);
    Storefront::ShowStorePrice(*_buyButton, productId);
    _buyButton->OnClick = std::move(onBuy);
}

void VipPackageView::UpdateUiState() {
    const InAppPurchasesManager& store = Storefront::Store();
    // Any purchase locks the button, but the progress sign on the next line appears just on the
    // pass being bought. While the year pass is in progress, the month pass is locked without a
    // sign.
    _buyButton->SetInteractable(!store.PurchaseInProgress());
    _purchaseInProgress->SetActive(store.PurchaseInProgressProduct() == _productId);
    Storefront::ShowIfOnOrder(*_buyButton, _productId);
}

const IGameTimer& VipOfferDialog::MembershipTimer() const { return Storefront::Vip().Timer(); }

void VipOfferDialog::ConfigureContent() {
    _infoButton->OnClick = [this] {
        // The limit is put into the text when the button is pressed, not when the dialog is built.
        const TextKey message =
            TextKey::Format("shop.vipbanner.infotext", Storefront::Catalogue().VipMembershipDisplayedLimitDays());
        Storefront::Screens().ShowInformationBox("shop.vipbanner.infotitle", message, _infoButton->Transform());
    };
    // Both views must be configured before UpdateUiState at the end, which relies on their stored
    // product ids.
    _shortOffer->Configure(ShopConfiguration::VipPassMonthId, false,
                           [] { PurchaseVip(ShopConfiguration::VipPassMonthId); });
    _longOffer->Configure(ShopConfiguration::VipPassYearId, true,
                          [] { PurchaseVip(ShopConfiguration::VipPassYearId); });
    ShowTeasers();
    UpdateUiState();
}

// The frame grows by a row for each.
void VipOfferDialog::ShowTeasers() {
    constexpr DialogSize Sizes[] = {DialogSize::LargeMinus, DialogSize::Large, DialogSize::LargePlusPlus};
    const ViralityState& invites = *Storefront::Progress().Virality;
    const VipPackageState& vip = Storefront::Vip();
    // The invitation goes away once all its rewards are earned and claimed, even if the player
    // could still invite.
    const bool invite = invites.CanInvite() && !invites.AllRewardsEarnedAndClaimed();
    // The boost's row serves two cases, an offer to buy and a boost already running, and
    // UpdateUiState picks the button text and the timer for them.
    const bool boost = vip.CanSeeVipBoostAdvert() || vip.IsBoostActive();
    _inviteFriendContainer->SetActive(invite);
    _friendInviteGoButton->OnClick = [] { StartInboxActivity(Storefront::Screens(), TabType::InboxInvites); };
    _vipBoostContainer->SetActive(boost);
    _vipBoostGoButton->OnClick = [] { ShowVipBoostOfferDialog(Storefront::Screens()); };
    // The two flags add up to an index from 0 to 2: no teaser takes LargeMinus, either one Large,
    // both LargePlusPlus. Another teaser would need a further size in the array.
    Frame().SetSize(Sizes[invite + boost]);
}

void VipOfferDialog::UpdateUiState() {
    const VipPackageState& vip = Storefront::Vip();
    _shortOffer->UpdateUiState();
    _longOffer->UpdateUiState();
    _vipBoostGoButton->SetContents({vip.IsBoostActive() ? "common.view" : "button.get"});
    // At most one of the two plates shows. While the offer can be seen its timer wins, even if a
    // boost is running; the time left of the boost shows when there is no offer.
    ShowCountdownOnPlate(*_vipBoostOfferTimer, vip.BoostOfferTimer(), vip.CanSeeVipBoostAdvert());
    ShowCountdownOnPlate(*_boostActiveTimer, vip.BoostTimer(), !vip.CanSeeVipBoostAdvert() && vip.IsBoostActive());
    UpdateActiveLabel();
}

void VipOfferDialog::PurchaseVip(const std::string& productId) {
    const ShopConfiguration& catalogue = Storefront::Catalogue();
    // The new pass is added to the time still left. With 10 days left, a 30-day pass leads to 40
    // days, and these are compared with the limit in seconds. Reaching the limit exactly is
    // allowed; going past it opens the explanation and nothing is bought.
    const int64_t after = Storefront::Vip().Timer().SecondsLeft() +
                          catalogue.GetProduct(productId).As<VipPackageOfferProductDefinition>().Duration;
    if (after <= catalogue.VipMembershipDisplayedLimitSeconds) return Storefront::Store().Purchase(productId);
    Storefront::Screens().ShowSimpleDialog(
        "VipLimitReached", "shop.vipbanner.limitreachedtitle",
        TextKey("shop.vipbanner.limitreachedinfo", catalogue.VipMembershipDisplayedLimitDays()));
}

// ---- the boost ----

void VipBoostOfferDay::Configure(int32_t dayIndex, int32_t currentDayIndex, bool rewardsClaimed,
                                 const std::vector<EntityIdWithAmount>& rewards) {
    const bool today = dayIndex == currentDayIndex;
    // A day is settled when it is past, or when it is today and already claimed. With current day
    // 2, days 0 and 1 read claimed or missed, and an unclaimed day 2 still reads as day 3, since
    // the text counts from 1. With -1 as the current day none is settled and none glows.
    const bool settled = dayIndex < currentDayIndex || (today && rewardsClaimed);
    _dayText->SetKey(settled ? TextKey(rewardsClaimed ? "common.claimed" : "common.missed")
                             : TextKey::Format("shop.starter_calendar.day", dayIndex + 1));
    // The claim is tested first, so a claimed day keeps its colour even when it is today.
    _dayText->SetColor(rewardsClaimed ? TextColor::ResourceAvailable
                       : today        ? TextColor::HeroCardRed
                                      : TextColor::PvpRed);
    _glow->SetActive(today);
    for (const EntityIdWithAmount& reward : rewards) {
        // Short-circuiting keeps the inventory lookup to items; an item entry must have an id, or
        // value() throws. Heroes and these books are the two kinds that ask the tile to force its
        // rarity.
        const bool skillBook =
            reward.Type == EntityType::Item &&
            Storefront::Rules().Inventory->GetItem(reward.Id.value()).ItemType() == ItemType::SpecialLevelUp;
        _gridItem->Instantiate<GridItem>(_rewardsParent.Get())
            .Init(reward, {.ForceRarity = skillBook || reward.Type == EntityType::Hero});
    }
}

const IGameTimer& VipBoostOfferDialog::MembershipTimer() const { return Storefront::Vip().BoostTimer(); }

// Rows are added under the parent and none are removed, so this must run once per dialog. The
// final UpdateUiState sets the button, the progress sign and the timers.
void VipBoostOfferDialog::ConfigureContent() {
    const VipPackageState& vip = Storefront::Vip();
    _infoButton->OnClick = [this] { ShowContentsInfobox(); };
    _buyButton->OnClick = [this] { PurchaseVipBoost(); };
    Storefront::ShowStorePrice(*_buyButton, vip.BoostProduct().Id);
    _gemsAtOnce->SetKey("shop.vipbanner.item.gemsatonce", GemsAtOnce(vip.BoostProduct()));
    const bool active = vip.IsBoostActive();
    int32_t day = 0;
    for (const std::string& contentId : BoostDays()) {
        auto& row = _vipBoostOfferDayTemplate->Instantiate<VipBoostOfferDay>(_contentsParent.Get());
        // Without a running boost the current day is passed as -1 and no claim is looked up, so
        // each row shows its plain day number.
        row.Configure(day, active ? vip.CurrentBoostDay() : -1, active && vip.BoostRewardsClaimed(day),
                      Storefront::Catalogue().GetCustomContents(contentId));
        day++;
    }
    UpdateUiState();
}

void VipBoostOfferDialog::UpdateUiState() {
    // An order still pending hides the button, as does everything that CanBuyBoost refuses. The
    // progress sign below is not tied to the boost: it shows for a purchase of any product.
    const bool onOrder = Storefront::ShowIfOnOrder(*_buyButton, Storefront::Vip().BoostProduct().Id);
    _buyButton->SetActive(CanBuyBoost() && !onOrder);
    _purchaseInProgress->SetActive(Storefront::Store().PurchaseInProgress());
    ShowCountdownOnPlate(*_vipBoostOfferTimer, Storefront::Vip().BoostOfferTimer(),
                         Storefront::Vip().CanSeeVipBoostAdvert());
    UpdateActiveLabel();
}

void VipBoostOfferDialog::PurchaseVipBoost() {
    // Asked again on the press, because the tick renews just the label and the button may be older
    // than the state of the offer.
    if (!CanBuyBoost()) return Storefront::Screens().ShowLightweightNotification("shop.vipboost.already_active");
    // The plate goes away before the store is called; a later UpdateUiState shows it again if the
    // offer still stands.
    _vipBoostOfferTimer->Owner().Parent()->SetActive(false);
    Storefront::Store().Purchase(Storefront::Vip().BoostProduct().Id);
}

// All days together; each thing stands where its most valuable single entry stood.
void VipBoostOfferDialog::ShowContentsInfobox() {
    std::vector<EntityIdWithAmount> entries;
    for (const std::string& contentId : BoostDays())
        std::ranges::copy(Storefront::Catalogue().GetCustomContents(contentId), std::back_inserter(entries));
    // Sorting has to come before the merging, so that single entries are ranked and not sums. An
    // item worth 10 on each of three days stays behind one worth 20, though together it is worth
    // 30. Equal values keep the order of the days.
    std::ranges::stable_sort(entries, std::greater(), [](const EntityIdWithAmount& entry) {
        return GetGoldValue(entry, Storefront::Rules(), true);
    });
    std::vector<TextKey> lines;
    for (const EntityIdWithAmount& entry : CommonUtils::GetUniqueEntitiesWithAmounts(entries))
        lines.push_back(Storefront::RewardLine(entry));
    Storefront::Screens().ShowInformationBox("shop.vipboost.info.title",
                                             TextKey::Paragraphs({"shop.vipboost.info.message", TextKey::Lines(lines)}),
                                             _infoButton->Transform());
}

// ---- the end, and the advert ----

void VipExpiredDialog::OnEnabled() {
    // Tells the base screen that the advert was seen at the current XP level, whether the pass or
    // the boost has ended.
    Storefront::Screens().Screen<BaseActivity>().SetVipAdvertSeenWhenXpLevel(
        Storefront::Progress().Progression->XpLevel);
}

void VipExpiredDialog::ConfigureVipPassExpired() {
    _title->SetKey("shop.vipbanner.vip_over_title");
    _message->SetKey("shop.vipbanner.vip_over_info");
    _moreInfoButton->SetContents({"common.go"});
    // The shop is opened from the callback given to Close. It captures nothing, so it does not
    // depend on this dialog still being there.
    _moreInfoButton->OnClick = [this] { Close([] { OpenShopForVip(); }); };
}

// Uses the same frame as the end of the pass, but the button just closes it and leads nowhere.
void VipExpiredDialog::ConfigureVipBoostExpired() {
    _title->SetKey("shop.vipboost.vip__boost_over_title");
    _message->SetKey("shop.vipboost.vip_boost_over_info");
    _moreInfoButton->SetContents({"common.ok"});
    _moreInfoButton->OnClick = [this] { Close(); };
}

void VipAdvertDialog::OnEnabled() {
    _moreInfoButton->OnClick = [this] { Close([] { OpenShopForVip(); }); };
}

// ---- openers ----

void ShowVipOfferDialogIfReady(ActivityManager& screens) {
    // Does nothing when the store can't make purchases. ShowVipOfferDialog itself has no such
    // check.
    if (Storefront::Store().CanMakePurchases()) ShowVipOfferDialog(screens);
}

// The contents are filled in before the dialog is shown, so the frame already has the size chosen
// by ShowTeasers.
void ShowVipOfferDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<VipOfferDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("shop.vipbanner.infotitle", dialog, DialogType::Normal);
}

void ShowVipBoostOfferDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<VipBoostOfferDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("shop.vipboost.info.title", dialog, DialogType::Normal);
}

// Needs no configuring step, as the dialog sets up its button when it is enabled.
void ShowVipAdvertDialog(ActivityManager& screens) {
    screens.ShowDialogWithoutButtons("shop.vipbanner.infotitle", screens.MakeDialog<VipAdvertDialog>(),
                                     DialogType::Normal);
}

void ShowVipPassExpiredDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<VipExpiredDialog>();
    dialog.ConfigureVipPassExpired();
    screens.ShowDialogWithoutButtons("shop.vipbanner.infotitle", dialog, DialogType::Normal);
}

void ShowVipBoostExpiredDialog(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<VipExpiredDialog>();
    dialog.ConfigureVipBoostExpired();
    screens.ShowDialogWithoutButtons("shop.vipboost.info.title", dialog, DialogType::Normal);
}

}  // namespace morvik
