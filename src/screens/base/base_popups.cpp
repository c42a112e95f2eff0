// The news, adverts and offers that wait for the player on the island. They are only queued here: the PopupManager
// decides which come out, and when. So an action looks again at whatever may have changed meanwhile.
#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/services/common_utils.h"
#include "client/services/debug_manager.h"
#include "client/services/links/deep_link_manager.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "client/shop/in_app_purchases_manager.h"
#include "core/support/logging.h"
#include "core/time/game_time.h"
#include "net/messages/player_messages.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/facebook_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/events/openers.h"
#include "screens/events/parts/event_news.h"
#include "screens/hud/overlay_controller.h"
#include "screens/missions/season/season_dialogs.h"
#include "screens/options/accounts/social_login_helper.h"
#include "screens/options/openers.h"
#include "screens/pvp/openers.h"
#include "screens/shop/openers.h"
#include "screens/social/alliance/dialogs/joining_dialogs.h"
#include "screens/social/alliance/openers.h"
#include "screens/summons/openers.h"
#include "screens/summons/selection/promo_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

namespace {

// Counted from the StartTime of the progress, so a new player is left alone for the first two
// days.
constexpr int64_t LinkAccountAfterSeconds = 2 * CommonUtils::SecondsInDay;

// Both special summon offers use one popup type, so they share what the popup manager keeps per
// type, such as a cooldown. An offer type that is not listed here is not announced by
// AddActiveOfferPopupsIfNeeded.
constexpr std::pair<OfferType, PopupType> OfferPopups[] = {
    {OfferType::SpecialSummon, PopupType::SpecialSummonOffer},
    {OfferType::SpecialSummonSecond, PopupType::SpecialSummonOffer},
    {OfferType::AutomaticallyRecurring, PopupType::AutomaticallyRecurringOffer},
    {OfferType::AutomaticallyRecurringCheap, PopupType::AutomaticallyRecurringCheapOffer},
    {OfferType::Calendar, PopupType::CalendarOffer},
    {OfferType::SpecialDay, PopupType::SpecialDayOffer},
    {OfferType::PlayerProgress, PopupType::PlayerProgressOffer},
    {OfferType::LevelProgress, PopupType::LevelProgressOffer},
};

// A debugging filter: while SkipBasePopups is set, only the popups listed by name get through.
// QueuePopup applies it; code that queues in another way has to ask for itself.
bool IsPopupLetThrough(PopupType type) {
    return !DebugManager::SkipBasePopups || std::ranges::count(DebugManager::BasePopupsNotSkipped, NameOf(type)) > 0;
}

// Once the first event is over the second takes its place, and brings along that it was told.
void RememberFirstEvent(const std::string& eventId) {
    const MajorEventPopupHistoryDetails second = UserSettings::GetPopupHistory(PopupType::SecondMajorEventActive);
    // Copies only if the second place's history is about this very event and the first place does
    // not know it yet. Say "b" was told as the second event and "a" as the first: once "b" moves
    // up, its time, cooldown and forced mark move along. On the next call the first place already
    // holds "b" and nothing happens.
    if (second.LastEventId != eventId ||
        UserSettings::GetPopupHistory(PopupType::MajorEventActive).LastEventId == eventId)
        return;
    UserSettings::SetMajorEventPopupHistory(PopupType::MajorEventActive, second.SeenAt, second.Cooldown,
                                            second.WasForced, eventId);
}

// The popup that asks for a like waits for assets that nobody publishes: the base never shows it.
void PreparePopupExternalAssets(PopupType popupType, std::function<void()> onFinished) {
    if (popupType == PopupType::PleaseLikeUsOnFacebook) return;
    Logging::LogWarning("This popup has no support for extra external assets!");
    Fire(onFinished);
}

}  // namespace

void BaseActivity::QueuePopup(PopupType type, Action show, int64_t firstVisibleAt, const std::string& eventId) {
    // The action may run much later or not at all, so it should capture ids and copies, not
    // references into the progress. The defaults, time 0 and an empty event id, are for popups
    // that are tied to neither.
    if (IsPopupLetThrough(type)) Manager().PopupManager().TryEnqueue(type, std::move(show), firstVisibleAt, eventId);
}

void BaseActivity::AddPopups(bool showNowIfNeeded) {
    // Progress must be changeable because a lottery may be started below. TriggersPopups keeps
    // everything here away from tutorials and from a building that is being moved.
    if (!GameProgressManager().CanModifyProgress() || !TriggersPopups()) return;
    StartRaidSeasonIfNeeded();
    // Comes before the summon adverts, which look for active lotteries: the other way round, one
    // started now would be advertised only at the next call.
    StartScheduledLotteryIfNeeded();
    AddEventSummonAdvertIfNeeded();
    AddEventStartedPopupsIfNeeded();
    AddActiveOfferPopupsIfNeeded();
    AddLinkAccountPopupIfNeeded();
    AddPathOfValorPopupsIfNeeded();
    AddVipAdvertPopupsIfNeeded();
    TriggerFacebookPopupIfNeeded();
    AddJoinAllianceAdvertIfNeeded();
    // Asked for after all the steps above, so the popup manager has their popups to choose from.
    // The alliance advert waits for an answer first and joins the queue later.
    if (showNowIfNeeded) Manager().ShowPopupsIfNeeded();
}

// ---- raids ----

bool BaseActivity::HasPendingRaidSeasonOperation() const {
    // Season rewards or a battle result that are still pending can change the raid state, so a new
    // season is not announced before they are through.
    return GameProgressManager().HasPendingOperationsOfType(PendingOperationType::ApplyPvpSeasonRewards) ||
           GameProgressManager().HasPendingOperationsOfType(PendingOperationType::ApplyPvpBattleResult) ||
           _activityManager->PopupManager().HasPopupTypeInQueue(PopupType::RaidSeason);
}

void BaseActivity::StartRaidSeasonIfNeeded() {
    // Used both before queueing and when the popup's turn comes, as a battle result may have
    // become pending in between. The second use relies on the popup having left the queue before
    // its action runs, since a queued raid popup counts as pending.
    const auto isDue = [this] {
        return !HasPendingRaidSeasonOperation() && Progress().RaidSeasonState->AllowedToParticipate();
    };
    if (!isDue()) return;
    QueuePopup(PopupType::RaidSeason, [this, isDue] {
        if (isDue()) ShowRaidSeasonStartedDialog(Manager());
    });
}

// ---- summons and events ----

void BaseActivity::AddEventSummonAdvertIfNeeded() {
    if (!AdvertsAllowed()) return;
    // These references serve this call only. The queued action captures just the promo type,
    // because the progress may be replaced before it runs.
    const ShopLogic& shop = *Progress().Shop;
    const LotteryConfiguration& summons = Progress().Config->Shop->Lottery;
    const auto promote = [this](PopupType type, PromoType promo, int64_t startTime) {
        QueuePopup(
            type, [this, promo] { StartPromoActivity(Manager(), promo); }, startTime);
    };
    // Queued without a test of its own; its start time goes along as the time from which it may be
    // seen. The adverts below also need an active event or lottery.
    promote(PopupType::PromotedSummonAdvert, PromoType::Recurring, shop.GetPromotedSummonStartTime());
    if (Progress().Events->GetActiveEvent(EventType::Seasonal)) {
        promote(PopupType::PromotedSeasonalSummonAdvert, PromoType::Seasonal,
                shop.GetPromotedSeasonalSummonStartTime());
    }
    if (summons.Season2Lottery.GetActiveScheduledLottery(Progress().Time)) {
        promote(PopupType::PromotedMapSeasonSummonAdvert, PromoType::MapSeason,
                shop.GetPromotedMapSeasonSummonStartTime());
    }
    if (summons.LegendsLottery.GetActiveLegendsLottery(Progress().Time)) {
        promote(PopupType::PromotedLegendsSummonAdvert, PromoType::Legends, shop.GetPromotedLegendsSummonStartTime());
    }
}

void BaseActivity::AddEventStartedPopupsIfNeeded() {
    if (!AdvertsAllowed()) return;
    for (const EventNews& news : GetEventNews(Progress())) {
        const GenericEventDefinition& event = *news.Event;
        // Must come before QueuePopup, so that the history of an event that moved up is in place
        // when the popup manager is asked. It also runs for a seasonal event that is skipped
        // below.
        if (news.Popup == PopupType::MajorEventActive) RememberFirstEvent(event.Id);
        // Its quests may still be on their way. A popup counts as shown even if it has nothing to show then.
        if (event.Type == EventType::Seasonal && !_questManager->GetActiveEventQuestLine(event.Id)) continue;
        // The id and the end time are copied, since the list of news is gone after the loop while
        // the popup may still be waiting.
        const auto show = [this, id = event.Id, endTime = event.EndTime()] {
            _questManager->RequestActiveQuests(true);
            // The end itself no longer counts: an event that ends at 500 opens no dialog at 500.
            if (Progress().Time < endTime) ShowEventStartedDialog(Manager(), id);
        };
        QueuePopup(news.Popup, show, 0, event.Id);
    }
    // The legends event is handled apart from the list above, because the quest manager tells
    // whether it is active. It is asked again when the popup's turn comes, as the event may be
    // over by then.
    if (!_questManager->FeatureAvailable() || !_questManager->LegendsEventActive()) return;
    QueuePopup(PopupType::LegendsEventActive, [this] {
        _questManager->RequestActiveQuests(true);
        if (_questManager->LegendsEventActive())
            ShowEventStartedDialog(Manager(), Progress().Config->Events->LegendsEventId);
    });
}

void BaseActivity::AddPathOfValorPopupsIfNeeded() {
    const ChallengeSeasonState& season = *Progress().ChallengeSeason;
    if (!season.IsChallengeSeasonAvailable() || !season.IsLevelEnoughToPlay()) return;
    // QueueChallengeSeasonPopups does its own queueing and does not pass through QueuePopup, so
    // the filter has to be asked here.
    if (IsPopupLetThrough(PopupType::PathOfValorPopup)) QueueChallengeSeasonPopups(Manager());
}

// ---- offers and the VIP pass ----

void BaseActivity::AddActiveOfferPopupsIfNeeded() {
    // Nothing is lost by giving up here: when the products arrive, the handler in Subscribe calls
    // AddPopups again.
    if (!_inAppPurchasesManager->CanMakePurchases()) return;
    for (const auto& [type, popup] : OfferPopups) {
        const OfferState& slot = *Progress().Shop->OfferStateOfType(type);
        if (!slot.HasActiveOffer()) continue;
        // Captures only the offer's type and looks its state up again when shown, as the object in
        // slot may have been replaced.
        const auto show = [this, type = type] { ShowOfferDialog(Manager(), *Progress().Shop->OfferStateOfType(type)); };
        QueuePopup(popup, show, slot.OfferTimer().StartTime());
    }
}

void BaseActivity::AddVipAdvertPopupsIfNeeded() {
    const VipPackageState& vip = Progress().Shop->VipPackage();
    if (vip.CanSeeVipAdvert()) {
        QueuePopup(PopupType::VipAdvert, [this] {
            // Asked again, because the player may have bought the pass while the popup waited.
            if (Progress().Shop->VipPackage().CanSeeVipAdvert()) ShowVipAdvertDialog(Manager());
        });
    }
    if (vip.CanSeeVipBoostAdvert()) {
        QueuePopup(PopupType::VipBoostAdvert, [this] {
            if (Progress().Shop->VipPackage().CanSeeVipBoostAdvert()) ShowVipBoostOfferDialog(Manager());
        });
    }
}

// Both marks change when the player is told: who closes the app before reads it the next time.
void BaseActivity::AddVipExpiredDialogsIfNeeded() {
    // The mark is still up if the app was closed before the dialog came out, so its popup is
    // queued anew.
    if (_vipPassEndUntold.Value()) TellVipPassEnd();
    const auto isBoostOver = [this] {
        const VipPackageState& vip = Progress().Shop->VipPackage();
        // Only a boost that ended after the current offer began counts. With an offer from 100 and
        // a boost that ended at 160, the news is due at 200; a boost that ended at 80 is left out.
        return vip.BoostTimer().EndTime() > vip.BoostOfferTimer().StartTime() && vip.BoostTimer().Finished() &&
               !_vipBoostExpiredAlreadyShown.Value();
    };
    if (!isBoostOver()) return;
    QueuePopup(PopupType::VipAdvertExpired, [this, isBoostOver] {
        if (!isBoostOver()) return;
        // Set before the dialog opens, so an update that runs while it is open does not queue the
        // news again.
        SetVipBoostExpiredAlreadyShown(true);
        ShowVipBoostExpiredDialog(Manager());
    });
}

void BaseActivity::TellVipPassEnd() {
    _vipPassEndUntold.SetValue(true);
    // Goes straight to the popup manager, so the debugging filter does not hold this news back.
    Manager().PopupManager().TryEnqueue(PopupType::VipAdvertExpired, [this] {
        // If the popup was queued more than once, the first to run lowers the mark and the others
        // end here.
        if (!_vipPassEndUntold.Value()) return;
        // Lowered even if the pass has been renewed meanwhile and no dialog opens; otherwise the
        // old end would be queued again at each update.
        _vipPassEndUntold.SetValue(false);
        if (!Progress().Shop->VipPackage().IsActive()) ShowVipPassExpiredDialog(Manager());
    });
}

// ---- accounts, alliances and invites ----

void BaseActivity::AddLinkAccountPopupIfNeeded() {
    const SocialLoginHelper& login = Registry::Instance().Get<SocialLoginHelper>();
    // While a login is still under way its outcome is open, so the player is not asked yet.
    if (login.IsLoggedIn() || login.LoggingIn()) return;
    if (!AdvertsAllowed() || Progress().Time < Progress().StartTime + LinkAccountAfterSeconds) return;
    QueuePopup(PopupType::PleaseLinkYourAccount, [this] { ShowLinkAccountDialog(Manager()); });
}

void BaseActivity::TriggerFacebookPopupIfNeeded() {
    if (Progress().Progression->XpLevel < Progress().Config->Facebook->LikeUsPopupMinXpLevel) return;
    PreparePopupExternalAssets(PopupType::PleaseLikeUsOnFacebook, [this] {
        QueuePopup(PopupType::PleaseLikeUsOnFacebook, [this] { ShowFacebookLikeUsDialog(Manager()); });
    });
}

void BaseActivity::AddJoinAllianceAdvertIfNeeded() {
    const AllianceConfiguration& config = *Progress().Config->Alliance;
    const int32_t level = Progress().Progression->XpLevel;
    // Both bounds belong to the range: with 5 and 20, players at levels 5 and 20 can get the
    // advert, those at 4 and 21 do not.
    if (!config.Enabled || !config.JoinAllianceAdvertEnabled || level < config.JoinAllianceAdvertMinPlayerLevel ||
        level > config.JoinAllianceAdvertMaxPlayerLevel)
        return;
    if (_allianceManager->AllianceTemporarilyDisabled || !_allianceManager->FeatureAvailable()) return;
    if (Progress().FirstAllianceJoined || _allianceManager->AllianceJoined()) return;
    // QueuePopup would apply the filter too, but testing it and the cooldown here spares a server
    // request for a popup that could not come out.
    if (!IsPopupLetThrough(PopupType::JoinAllianceAdvert) ||
        Manager().PopupManager().IsOnCooldown(PopupType::JoinAllianceAdvert))
        return;
    // The exchange raises the flag and returns its old value, so a request under way ends the
    // call. It has to stay last: if the flag were raised while the popup is already queued, no
    // request would follow to lower it.
    if (Manager().PopupManager().HasPopupTypeInQueue(PopupType::JoinAllianceAdvert) ||
        std::exchange(_retrievingAlliancesForAdvert, true))
        return;

    // The answer may come after the screen is gone, so the callbacks hold a handle and test it,
    // not a plain this.
    const engine::Handle<BaseActivity> self = this;
    const auto onAlliances = [self](const std::vector<AllianceData>& alliances) {
        if (!self) return;
        // Lowered before the list is looked at, so an empty answer does not block later tries.
        self->_retrievingAlliancesForAdvert = false;
        if (alliances.empty()) return;
        self->QueuePopup(PopupType::JoinAllianceAdvert, [self, alliances] {
            // The advert counts as seen even if the player has joined an alliance since and the
            // dialog is left out.
            self->Manager().OverlayController().MarkAllianceAdSeen();
            if (!self->_allianceManager->AllianceJoined())
                ShowJoinAllianceAdvertDialog(self->Manager()).UpdateAlliances(alliances);
        });
    };
    const auto onError = [self](const std::string&) {
        if (self) self->_retrievingAlliancesForAdvert = false;
    };
    BehaviourExtension::ExecuteDelayedAction(*this, [this, onAlliances, onError] {
        _allianceManager->FetchRecommendedAlliancesForAdvert(onAlliances, onError);
    });
}

// A code is tried once, whatever comes of it. Until the server has answered it is kept: the app may be killed.
void BaseActivity::ValidateInviteCodeIfNeeded() {
    if (!Progress().Virality->NeedsValidation()) return;
    if (DeepLinkManager::HasRawDeeplinkData()) {
        const DeepLink link = DeepLinkManager::GetDeepLinkObject();
        // Only an invite link is used up here; any other link stays in place for its own handler.
        if (link.Type == DeepLinkType::Invite) {
            UserSettings::Settings().InviteCode = link.Data;
            DeepLinkManager::CleanUp();
        }
    }
    // A code just taken from a link and one kept from an earlier run are treated alike from here
    // on.
    const std::string code = UserSettings::Settings().InviteCode.value_or("");
    if (code.empty()) return;
    if (!Progress().Virality->CanBeInvited()) {
        // Without this the useless code would be looked at again on each visit.
        UserSettings::Settings().InviteCode.reset();
        return Logging::LogInfo("Virality: Ignoring invite code " + code +
                                " validation. The player's xp level is too high.");
    }
    Logging::LogInfo("Virality: Processing invite code " + code);
    BehaviourExtension::ExecuteDelayedAction(*this, [this, code] {
        // Checked again because an earlier request may have been answered during the delay. The
        // kept code is found at each update until then.
        if (Progress().Virality->NeedsValidation()) GameProgressManager().ValidateInviteCode(code, false);
    });
}

void BaseActivity::ShowValidInviteDetectedPopupIfNeeded() {
    const ViralityState& invites = *Progress().Virality;
    if (!OnboardingCompleted() || !invites.HasValidInvite() || invites.InviteReceiverRewardsCollected()) return;
    // Tested before the request, so no name is fetched for a popup that could not be shown now.
    if (Status != ActivityStatus::Active || Manager().PopupManager().IsOnCooldown(PopupType::ViralityInviteDetected))
        return;
    const auto onName = [self = engine::Handle<BaseActivity>(this)](const GetInviteSenderUserNameResponse& response) {
        if (!self) return;
        // The popup is queued only once the sender's name is known, so its dialog can open with
        // it.
        self->QueuePopup(PopupType::ViralityInviteDetected,
                         [self, name = response.UserName] { ShowValidInviteDetectedDialog(self->Manager(), name); });
    };
    BehaviourExtension::ExecuteDelayedAction(*this, [this, onName] {
        // A failed request is passed over in silence: nothing is queued, and the next update that
        // gets this far asks again.
        Manager().Connector().SendMainServiceRequest<GetInviteSenderUserNameResponse>(
            GetInviteSenderUserNameRequest(), onName, [](const std::string&) {});
    });
}

}  // namespace morvik
