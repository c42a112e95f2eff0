/*
 * Acts on a stored link and reports how that went. PrepareDeepLinkBehaviourIfNeeded stores an
 * invite code or blocks popups on the spot, and hands popup links to ForceLinkedPopup. That
 * routine checks that the offer or event is still current, waits for purchases to be possible, has
 * an offer's bundles prepared, and then forces the popup. The waits yield frame by frame, so the
 * app keeps running meanwhile.
 */
#include "screens/startup/deep_link_step.h"

#include <algorithm>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/logging_service.h"
#include "client/services/feature_status.h"
#include "client/services/links/deep_link_manager.h"
#include "client/services/user_settings.h"
#include "client/session/server_connector.h"
#include "core/support/build_info.h"
#include "core/time/real_timer.h"
#include "net/messages/account_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/shop/offers/offer_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/events/parts/event_news.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/presentation/client_data/offer_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/popups/popup_manager.h"

namespace morvik {

namespace {

// 45 seconds. After that the link is reported as ShopInitFailed and no popup is forced, so a shop
// that does not start cannot hold up this wait for good.
constexpr int64_t MaxWaitShopInitMillis = 45000;

struct LinkedPopup {
    DeepLinkType Link;
    PopupType Popup;
    std::optional<OfferType> Offer;  // none: that of an event
};
// A further link that opens a popup needs only a row here. With an offer type, the offer must be
// on sale; without one, the event news must name the same popup.
constexpr LinkedPopup LinkedPopups[] = {
    {DeepLinkType::ShowActiveSummonOffer, PopupType::SpecialSummonOffer, OfferType::SpecialSummon},
    {DeepLinkType::ShowActiveSpecialDayOffer, PopupType::SpecialDayOffer, OfferType::SpecialDay},
    {DeepLinkType::ShowActiveCalendarOffer, PopupType::CalendarOffer, OfferType::Calendar},
    {DeepLinkType::ShowActiveAutomaticallyRecurringOffer, PopupType::AutomaticallyRecurringOffer,
     OfferType::AutomaticallyRecurring},
    {DeepLinkType::ShowActiveEventPopup, PopupType::MajorEventActive, {}},
    {DeepLinkType::ShowSecondActiveEventPopup, PopupType::SecondMajorEventActive, {}},
};

void TrackDeepLink(ActivityManager& manager, DeepLinkType type, DeepLinkStatus status) {
    TrackDeepLinkRequest request;
    request.DeepLinkType = NameOf(type);
    request.Status = NameOf(status);
    if (LoggingService::Debug())
        Logging::LogInfo("DeepLink tracking: Type: " + request.DeepLinkType + ", Status: " + request.Status);
    manager.Connector().SendMainServiceMessage(request, true);
}

// The first active offer of the type decides. If it is not on sale the answer is none, and later
// entries of that type are not tried.
std::optional<std::string> FindOfferToLinkTo(const GameProgress& progress, OfferType type) {
    const ShopConfiguration& catalogue = *progress.Config->Shop;
    const ShopLogic& shop = *progress.Shop;
    for (const ScheduledOfferEntry* entry : catalogue.GetActiveScheduledOffers(progress.Time)) {
        if (catalogue.GetOffer(entry->Id).OfferType() != type) continue;
        // On sale means that the offer can still be started with this build, or that it was
        // started and has something left to buy.
        const bool onSale = shop.CanStartOffer(entry->Id, BuildInfo::Build) ||
                            (shop.IsOfferStarted(entry->Id) && shop.OfferStateOfType(type)->NotAllSoldOut());
        return onSale ? std::optional(entry->Id) : std::nullopt;
    }
    return std::nullopt;
}

// The target is taken by value, so the routine owns its copy across the waits.
Routine ForceLinkedPopup(ActivityManager& manager, LinkedPopup target) {
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();  // until the first wait
    const std::optional<std::string> offerId = target.Offer ? FindOfferToLinkTo(progress, *target.Offer) : std::nullopt;
    const auto isLinkedTo = [&](const EventNews& news) { return news.Popup == target.Popup; };
    if (target.Offer ? !offerId : std::ranges::none_of(GetEventNews(progress), isLinkedTo)) {
        TrackDeepLink(manager, target.Link, DeepLinkStatus::Stale);
        co_return;
    }
    const RealTimer timer = RealTimer::Start();
    while (!FeatureStatus::CanMakePurchases() && timer.ElapsedMillis() <= MaxWaitShopInitMillis) co_yield NextFrame();

    const auto status = std::make_shared<std::optional<DeepLinkStatus>>();  // a download may outlast the sequence
    // Asked again because the loop above ends in two ways, with purchases possible or with the
    // time used up.
    if (!FeatureStatus::CanMakePurchases()) {
        *status = DeepLinkStatus::ShopInitFailed;
    } else if (offerId) {
        std::vector<std::string> bundles = CommonUtils::GetOfferBundleDependencies(*offerId, manager.Configurations());
        AssetBundlesManager::PrepareBundlesAndPerformAction(
            bundles, [status] { *status = DeepLinkStatus::Ok; },
            [status] { *status = DeepLinkStatus::BundleDownloadFailed; });
    } else {
        *status = DeepLinkStatus::Ok;
    }
    while (!*status) co_yield NextFrame();
    // The popup is forced only after the bundles are there, and every outcome, good or bad, is
    // then tracked once.
    if (*status == DeepLinkStatus::Ok) manager.PopupManager().ForcePopupOfType(target.Popup);
    TrackDeepLink(manager, target.Link, **status);
}

}  // namespace

Routine PrepareDeepLinkBehaviourIfNeeded(ReconnectActivity& screen) {
    if (!DeepLinkManager::HasRawDeeplinkData()) co_return;
    ActivityManager& manager = screen.Manager();
    const DeepLink link = DeepLinkManager::GetDeepLinkObject();
    // A link that comes during a tutorial step is reported but kept, since this path returns
    // before CleanUp, and a later run can still act on it. An invite is let through because it
    // only stores a code.
    if (link.IsValid() && link.Type != DeepLinkType::Invite && FeatureStatus::Tutorial().StepActive) {
        TrackDeepLink(manager, link.Type, DeepLinkStatus::TutorialInProgress);
        co_return;
    }
    // Cleared before the link is acted on, so that a restart during the waits below does not carry
    // it out a second time. From here on only the local copy is used.
    DeepLinkManager::CleanUp();

    if (link.Type == DeepLinkType::Invite) {
        UserSettings::Settings().InviteCode = link.Data;
        UserSettings::Save();  // the base, which checks it, is a whole onboarding away
        TrackDeepLink(manager, link.Type, DeepLinkStatus::Ok);
    } else if (link.Type == DeepLinkType::GoToBaseNoPopups) {
        manager.PopupManager().BlockPopups();
        TrackDeepLink(manager, link.Type, DeepLinkStatus::Ok);
    }
    // A type that is neither handled above nor listed in the table ends here without an action or
    // a report.
    for (const LinkedPopup& target : LinkedPopups) {
        if (target.Link == link.Type) co_yield ForceLinkedPopup(manager, target);
    }
}

}  // namespace morvik
