#include "engine/services/services.h"

#include "engine/services/adverts.h"
#include "engine/services/attribution.h"
#include "engine/services/consent.h"
#include "engine/services/crash_reports.h"
#include "engine/services/game_service.h"
#include "engine/services/notifications.h"
#include "engine/services/small_services.h"
#include "engine/services/social_network.h"
#include "engine/services/store.h"
#include "engine/services/support.h"

namespace morvik::engine {

Services Services::StandIns() {
    // Designated initialisers have to follow the order in which Services declares its members. The
    // concrete types must be complete here, while the header gets by with forward declarations, as
    // each shared_ptr keeps its own deleter.
    return {
        .Adverts = std::make_shared<AdvertStandIn>(),
        .Analytics = std::make_shared<AnalyticsStandIn>(),
        .Attribution = std::make_shared<AttributionStandIn>(),
        .Consent = std::make_shared<ConsentStandIn>(),
        .CrashReports = std::make_shared<CrashReportStandIn>(),
        .Game = std::make_shared<GameServiceStandIn>(),
        .Gaming = std::make_shared<GamingServicesStandIn>(),
        .Links = std::make_shared<LinkService>(),
        .Notifications = std::make_shared<NotificationStandIn>(),
        .Rating = std::make_shared<RatingStandIn>(),
        .Sharing = std::make_shared<ShareSheetStandIn>(),
        .Social = std::make_shared<SocialNetworkStandIn>(),
        .Store = std::make_shared<StoreStandIn>(),
        .Support = std::make_shared<SupportStandIn>(),
    };
}

Services& Services::Current() {
    // Made on the first call and kept until the program ends. Callers get a reference, so
    // assigning to a member changes it for later callers too.
    static Services services = StandIns();
    return services;
}

}  // namespace morvik::engine
