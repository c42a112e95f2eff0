/*
 * Turns deliveries and rewards into the dialogs that thank the player. ListenToRewards hooks up
 * the events; a shop package is first noted under its transaction, then TellShopPackage picks the
 * fitting thanks and puts them into the popup queue. The popup strikes out the note when its turn
 * comes, so a note that is still there was never told, and TellWhatIsOwed tells it later. Rewards
 * without a payment use the same queue without a note, or open their dialog at once.
 */
#include "screens/shop/purchase_reactions.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/cached_pref.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_events.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/missions/openers.h"
#include "screens/options/openers.h"
#include "screens/shop/openers.h"
#include "screens/shop/shop_activity.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/popups/popup_manager.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

namespace {

// What came with a payment, until the player is told. He may be in a battle, and the app may end there.
struct OwedThanks {
    std::string ProductId;
    std::vector<EntityIdWithAmount> Items;
    // Stored so that late thanks for a pass can still tell an extension from a first purchase.
    bool ExtendingVip = false;

    MODEL(OwedThanks)
};

MODEL_MEMBERS(OwedThanks) = {MEMBER(ProductId), MEMBER(Items), MEMBER(ExtendingVip)};

using ThanksByTransaction = IndexedDictionary<std::string, OwedThanks>;

constexpr const char* OwedThanksPref = "owed_thanks";

ThanksByTransaction ReadOwedThanks() {
    const std::string stored = CachedPrefString(OwedThanksPref).Value();
    try {
        return stored.empty() ? ThanksByTransaction() : JsonHandler::Read<ThanksByTransaction>(ParseJson(stored));
    } catch (const std::exception&) {
        // Notes that cannot be read count as none. The thanks are lost, but the new delivery that
        // is being handled goes on.
        return {};
    }
}

void SaveOwedThanks(const ThanksByTransaction& owed) {
    CachedPrefString(OwedThanksPref).SetValue(owed.Empty() ? "" : ToJsonText(JsonHandler::Write(owed)));
}

void QueuePopup(PopupType type, const std::string& transaction, ActivityManager::Action show) {
    Storefront::Screens().PopupManager().TryEnqueue(type, [transaction, show = std::move(show)] {
        if (transaction.empty()) return show();
        // Reads the notes again, as others may have been added or struck out while the popup
        // waited.
        ThanksByTransaction owed = ReadOwedThanks();
        owed.Remove(transaction);
        // Saved before anything is shown, so that an app that ends during the dialog does not
        // thank twice. The note goes even if the store says that these thanks were already given.
        SaveOwedThanks(owed);
        if (Storefront::Store().IsFirstThanks(transaction)) show();
    });
}

// The offer that was just taken. When the payment comes late, a question or other thanks may lie there, and stay: they
// let no popup over them.
void CloseOfferOverShop() {
    ActivityManager& screens = Storefront::Screens();
    const AbstractDialog* const dialog = screens.CurrentDialog();
    // Closes only a dialog that lets popups over it and lies directly on the shop. Without a
    // previous activity the cast gives null, and nothing is closed.
    if (dialog && dialog->AllowsPopups() && dynamic_cast<ShopActivity*>(screens.PreviousActivity()))
        screens.ResumeParentActivity();
}

void OnVipBoostBought(const std::string& transaction) {
    ActivityManager& screens = Storefront::Screens();
    CloseOfferOverShop();
    // The first recurring rewards are collected along with the purchase, and do not wait for the
    // player to ask.
    if (Storefront::Vip().CanCollectBoostRecurringRewards()) Storefront::Game().CollectVipPackageRewards(false, true);
    std::vector<EntityIdWithAmount> rewards;  // none when boosts were switched off while it was being paid
    // Read now and copied into the popup, so that it shows the rewards as they were at the
    // purchase, however long it waits.
    if (Storefront::Vip().IsBoostActive()) rewards = Storefront::Vip().CurrentBoostRecurringRewards();
    QueuePopup(PopupType::AfterPurchaseInfo, transaction, [&screens, rewards] {
        if (!Storefront::Vip().IsBoostActive()) return;  // told late: the farewell is enough
        ShowCollectBundleItemsDialog(screens, "shop.vipboost.recurring_rewards.title", rewards);
        screens.ShowSimpleDialogWide("VIPBoostBought", "shop.vipboost.info.title", "shop.vipboost.afterbuying");
    });
    // Cleared with each purchase, so that the end of the new boost can be told even if that of an
    // earlier one was.
    screens.Screen<BaseActivity>().SetVipBoostExpiredAlreadyShown(false);
}

void OnVipPassReceived(const ShopPackageReceivedEvent& event, const std::string& transaction) {
    ActivityManager& screens = Storefront::Screens();
    // A recurring delivery brings no thanks. It matters only when it leaves the pass inactive, and
    // then the end is told.
    if (event.Recurring) {
        if (!Storefront::Vip().IsActive()) screens.Screen<BaseActivity>().TellVipPassEnd();
        return;
    }
    CloseOfferOverShop();
    // An extension goes before an invite reward when both are set. The popup may keep the bare
    // pointer, since string literals last as long as the program.
    const char* const message = event.ExtendingVIP     ? "shop.vipbanner.afterbuyingmore"
                                : event.ViralityReward ? "shop.vipbanner.afterinvitereward"
                                                       : "shop.vipbanner.afterbuying";
    QueuePopup(PopupType::AfterPurchaseInfo, transaction, [&screens, message] {
        // The pass may have run out while the popup waited, and thanks for it would then be out of
        // place.
        if (!Storefront::Vip().IsActive()) return;
        screens.ShowSimpleDialogWide("VIPPassBought", "shop.vipbanner.infotitle", message);
    });
}

void QueueGemDialog(int32_t gems, bool recurring, bool claimForFree, const std::string& transaction) {
    // Captures by value, as the popup is shown after this function has returned.
    QueuePopup(PopupType::InstantPopup, transaction,
               [=] { ShowGemPurchaseCompletedDialog(Storefront::Screens(), gems, recurring, claimForFree); });
}

void QueueCollectDialog(const std::string& productId, bool isStash, const ActivityManager::Entities& items,
                        const std::string& transaction) {
    constexpr size_t MostItemsAtOnce = 4;
    ActivityManager& screens = Storefront::Screens();
    // Stays empty for a plain product, which needs no step after its rewards are claimed.
    ActivityManager::Action onClaimed;
    if (isStash) {
        onClaimed = [&screens] { OnPiggyBankStashEmptied(screens); };
    } else if (productId == ShopLogic::SeasonBundleProductId || productId == ShopLogic::SeasonBundleUpgradeProductId) {
        onClaimed = [&screens] { OnChallengeSeasonBundleReceived(screens); };
    } else if (productId == ShopConfiguration::AssassinChestId) {
        return;  // the dialog of the trade shows them
    }
    // Made from the id alone, so it also works for a product that the catalogue no longer has.
    const std::string title = Language::GetShopItemKey(productId);
    QueuePopup(PopupType::InstantPopup, transaction, [&screens, title, items, onClaimed] {
        // Four items give false for the last argument, and five give true.
        ShowCollectBundleItemsDialog(screens, title, items, onClaimed, {}, items.size() > MostItemsAtOnce);
    });
}

void TellShopPackage(const ShopPackageReceivedEvent& event, const std::string& transaction) {
    const std::string& id = event.ProductId;
    // A late delivery may name such a product. All type checks below then say no, and the id alone
    // decides between a boost, a year's pass and the rest.
    const auto product = GLH::Lookup(Storefront::Catalogue().Products, id);  // none when the rules have lost it
    const auto is = [&](ProductType type) { return product && product->ProductType() == type; };
    const auto isGems = [](const EntityIdWithAmount& item) { return item.Type == EntityType::Gold; };
    // Goes before the look at the items, because boosts and passes have thanks of their own
    // whatever they contain.
    if (id.starts_with(ShopConfiguration::VipBoostPrefix)) {
        if (!event.Recurring) OnVipBoostBought(transaction);
    } else if (is(ProductType::VipPackageOffer) || id == ShopConfiguration::VipPassYearId) {
        OnVipPassReceived(event, transaction);
    } else if (std::ranges::all_of(event.ItemsReceived, isGems)) {
        // Adds up all gold entries, so 100 and 50 are told as 150.
        QueueGemDialog(CommonUtils::GetTotalEntityAmount(EntityType::Gold, event.ItemsReceived), event.Recurring,
                       id.find("starter_calendar_free") != std::string::npos, transaction);
    } else {
        QueueCollectDialog(id, is(ProductType::PiggyBankStash), event.ItemsReceived, transaction);
    }
}

void OnShopPackageReceived(const ShopPackageReceivedEvent& event) {
    // Empty when the package did not come from a payment. Nothing is noted then, and its popup is
    // shown without asking the store.
    const std::string transaction = Storefront::Store().DeliveredTransaction();
    ThanksByTransaction owed = ReadOwedThanks();
    // A pass that lies in an offer tells of itself first, and that is enough.
    if (!transaction.empty() && !event.Recurring && !owed.ContainsKey(transaction)) {
        owed.Add(transaction, {event.ProductId, event.ItemsReceived, event.ExtendingVIP});
        // The note must be stored before the popup is queued: the popup removes it, and a note
        // written afterwards would have the same thanks told again.
        SaveOwedThanks(owed);
    }
    TellShopPackage(event, transaction);
}

// What the app's end has left untold. A delivery that it took back comes again, and with it the thanks.
void TellWhatIsOwed() {
    ThanksByTransaction owed;
    for (const auto& [transaction, thanks] : ReadOwedThanks()) {
        // Keeps only the notes whose delivery is in the saved progress, and drops the others from
        // the store as well.
        if (Storefront::Shop().Transactions.Contains(transaction)) owed.Add(transaction, thanks);
    }
    SaveOwedThanks(owed);
    // Walks a copy of its own, so popups may strike out notes meanwhile. The event is rebuilt as
    // not recurring, since only such ones are ever noted.
    for (const auto& [transaction, thanks] : owed)
        TellShopPackage({thanks.ProductId, thanks.Items, false, thanks.ExtendingVip}, transaction);
}

void ClaimJoinAllianceRewards() {
    // Asked when the popup's turn comes. The player may have left the alliance or got the rewards
    // since it was queued.
    if (!Storefront::Game().CanModifyProgress() || Storefront::Progress().FirstAllianceJoined ||
        !FeatureStatus::Alliance().Joined())
        return;
    Storefront::Game().CollectAllianceJoinRewards([](const CollectJoinAllianceRewardsOperation&) {
        // Opens only with the reply, so the rewards are there at once. They are taken from the
        // configuration and not from the operation.
        ShowCollectBundleItemsDialog(Storefront::Screens(), "dialog.alliance_join_claim_rewards.title", {})
            .RevealRewards(Storefront::Rules().Alliance->JoinAllianceRewards, "common.empty");
    });
}

void OnAllianceChanged(bool) {
    if (!FeatureStatus::Alliance().Joined()) return;
    // Without valid progress it is not yet known whether the rewards were given. The popup is
    // queued all the same, and ClaimJoinAllianceRewards checks again.
    if (Storefront::Game().HasValidGameProgress() && Storefront::Progress().FirstAllianceJoined) return;
    // The event may come several times, and one waiting popup is enough.
    if (Storefront::Screens().PopupManager().HasPopupTypeInQueue(PopupType::JoinAllianceRewards)) return;
    QueuePopup(PopupType::JoinAllianceRewards, "", ClaimJoinAllianceRewards);
}

}  // namespace

void ListenToRewards(ActivityManager& manager) {
    GameProgressManager& game = manager.ProgressManager();
    // The manager keeps the subscriptions, and several of the lambdas below hold a reference to
    // it.
    manager.Keep(game.OnShopPackageReceived.Subscribe(OnShopPackageReceived));
    manager.Keep(game.OnGoldProductReceived.Subscribe([](const GoldProductReceivedEvent& event) {
        // Dressed up as a package with a single gold entry, so that bought gems get their note and
        // popup in the same way as all else.
        OnShopPackageReceived({event.ProductId, {{EntityType::Gold, std::nullopt, event.Gems}}});
    }));
    manager.Keep(game.OnInviteSenderRewardsReceived.Subscribe([&manager](const InviteSenderRewardReceivedEvent& event) {
        ShowCollectBundleItemsDialog(manager, "virality.claimed.invite_sender.reward.title", event.ItemsReceived, {},
                                     "common.rewardgiven");
    }));
    manager.Keep(
        game.OnInviteReceiverRewardsReceived.Subscribe([&manager](const InviteReceiverRewardReceivedEvent& event) {
            // Waits in the queue, while the sender's dialog above opens at once.
            QueuePopup(PopupType::InstantPopup, "",
                       [&manager, items = event.ItemsReceived] { ShowInviteReceiverRewardDialog(manager, items); });
        }));
    manager.Keep(
        game.OnChallengeSeasonRewardClaimed.Subscribe([&manager](const ChallengeSeasonRewardClaimedEvent& event) {
            ShowPathOfValorMilestoneClaimDialog(manager, event.FreeItemsReceived, event.PremiumItemsReceived);
        }));
    manager.Keep(FeatureStatus::AllianceChanged.Subscribe(OnAllianceChanged));
    manager.Keep(Storefront::Store().OnInAppPurchasesReceived.Subscribe([] {
        // TellWhatIsOwed reads the notes anew when its turn comes, so those that were told by then
        // are not told twice.
        if (!ReadOwedThanks().Empty()) QueuePopup(PopupType::InstantPopup, "", TellWhatIsOwed);
    }));
}

// A bag that was found before the payment came stays, and the airship with it.
void OnPiggyBankStashEmptied(ActivityManager& screens) {
    if (Storefront::Piggy().Bags.empty()) screens.Screen<BaseActivity>().ShowFortuneAirshipLeaving();
}

// Returns true when a claim was sent; onConcluded then fires with the reply. On false it is never
// fired, and the caller has to go on by himself.
bool ClaimChallengeSeasonAdditionalValorChestsIfNeeded(ActivityManager& screens, std::function<void()> onConcluded) {
    if (!screens.ProgressManager().CanModifyProgress() ||
        !Storefront::Progress().ChallengeSeason->CanClaimAdditionalValorChests())
        return false;
    // Opens empty and is filled by the reply. If the player has closed it by then, the rewards are
    // not shown, but onConcluded still fires.
    const engine::Handle<CollectBundleItemsDialog> dialog =
        &ShowCollectBundleItemsDialog(screens, "challengeseason.valor_chest_rewards.title", {})
             .ComeFrom(IconType::ValorChest);
    screens.ProgressManager().CollectAdditionalValorChestsRewards(
        [dialog, onConcluded](const ClaimChallengeSeasonAdditionalValorChestsOperation& claim) {
            std::vector<EntityIdWithAmount> rewards = claim.EntitiesReceived;
            // Puts the lowest rarity first, and keeps the order of the reply among equals. It
            // sorts a copy, as the claim is const.
            std::ranges::stable_sort(
                rewards, {}, [](const EntityIdWithAmount& reward) { return GetRarity(reward, Storefront::Rules()); });
            if (dialog) dialog->RevealRewards(rewards, "common.empty");
            Fire(onConcluded);
        });
    return true;
}

}  // namespace morvik
