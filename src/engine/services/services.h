#pragma once

#include <memory>

namespace morvik::engine {

class AdvertService;
class AnalyticsService;
class AttributionService;
class ConsentService;
class CrashReportService;
class GameService;
class GamingServices;
class LinkService;
class NotificationService;
class RatingService;
class ShareSheet;
class SocialNetwork;
class StoreService;
class SupportService;

// All that the game asks of others. The desktop build has stand-ins, which a test replaces or steers:
//
//     const auto store = std::make_shared<StoreStandIn>();
//     store->NextPurchase = PurchaseFailure::UserCancelled;
//     Services::Current().Store = store;
struct Services {
    std::shared_ptr<AdvertService> Adverts;
    std::shared_ptr<AnalyticsService> Analytics;
    std::shared_ptr<AttributionService> Attribution;
    std::shared_ptr<ConsentService> Consent;
    std::shared_ptr<CrashReportService> CrashReports;
    std::shared_ptr<GameService> Game;
    std::shared_ptr<GamingServices> Gaming;
    std::shared_ptr<LinkService> Links;
    std::shared_ptr<NotificationService> Notifications;
    std::shared_ptr<RatingService> Rating;
    std::shared_ptr<ShareSheet> Sharing;
    std::shared_ptr<SocialNetwork> Social;
    std::shared_ptr<StoreService> Store;
    std::shared_ptr<SupportService> Support;

    static Services StandIns();  // fresh ones
    static Services& Current();
    static void Use(Services services) { Current() = std::move(services); }
};

}  // namespace morvik::engine
