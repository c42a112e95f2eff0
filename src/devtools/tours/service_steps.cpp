#include "devtools/tours/service_steps.h"

#include <algorithm>

#include "client/services/links/deep_link_manager.h"
#include "core/support/errors.h"
#include "devtools/social_login_settings.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/assets/assets.h"
#include "engine/scene/world.h"
#include "engine/services/adverts.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
#include "screens/options/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

void SteerAdverts(Tour&, Tour::Words words) {
    const std::string& mode = words[0];
    if (mode != "watched" && mode != "skipped" && mode != "none") throw ArgumentException("Watched, skipped or none?");
    auto& adverts = dynamic_cast<engine::AdvertStandIn&>(*engine::Services::Current().Adverts);
    adverts.GivesReward = mode != "skipped";
    adverts.LoadError = mode == "none" ? "No fill" : "";
}

// The calls wait among the tour's log lines, where each is expected once.
std::string WasAsked(Tour& tour, Tour::Words words) {
    constexpr std::string_view Mark = "Asked ";
    std::vector<std::string>& log = tour.Game.Log;
    // All fetched calls go into the log before the search, so those that do not match now are
    // still there for a later check.
    for (const std::string& call : engine::StandIn::TakeCalls()) log.push_back(std::string(Mark) + call);
    const std::string wanted = std::string(Mark) + words[0];
    const auto line = std::ranges::find_if(log, [&](const std::string& other) { return other.starts_with(wanted); });
    if (line == log.end()) return "nobody was asked " + words[0];
    // One call satisfies one check: after a single Rating.RateNow, a second "asked Rating.RateNow"
    // fails until the service is called again.
    log.erase(line);
    return "";
}

// Words are joined without a space, so a script can build an address from a fixed part and a
// remembered value. A living DeepLinkManager means that the app is there to hear the event;
// otherwise the link is stored as the one the app is launched with.
void OpenByLink(Tour&, Tour::Words words) {
    std::string url;
    for (const std::string& word : words) url += word;
    engine::LinkService& links = *engine::Services::Current().Links;
    if (engine::World::Current().FindFirst<DeepLinkManager>()) return links.LinkReceived.Fire(url);
    links.LaunchLink = url;
}

void UseIdentity(Tour&, Tour::Words words) {
    engine::Assets::Load<SocialLoginSettings>("Configuration/SocialLoginSettings")->Activate(std::stoul(words[0]));
}

// The code ends the text that the player has just shared.
void RememberInviteCode(Tour& tour, Tour::Words words) {
    tour.WaitUntil([&] {
        for (const std::string& call : engine::StandIn::TakeCalls()) {
            if (!call.starts_with("ShareSheet.Share")) continue;
            // Takes what follows the last slash, cut to the length of an invite code. Later steps
            // find it under the given name among the tour's values.
            tour.Values[words[0]] = call.substr(call.rfind('/') + 1, DeepLink::InviteCodeLength);
            return "";
        }
        // A non-empty text keeps the wait going and tells what is missing; the empty one above
        // ends it.
        return "nothing was shared";
    });
}

}  // namespace

void AddServiceSteps() {
    Tour::AddStep({"device", "NAME", "the app quits, and starts on that device; it began on \"first\"",
                   [](Tour& tour, Tour::Words words) { tour.Game.UseDevice(words[0]); }});
    Tour::AddStep(
        {"link", "URL ...", "a link from outside, its words put together, reaches the app or starts it", OpenByLink});
    Tour::AddStep(
        {"shared-invite", "NAME", "$NAME stands for the invite code that the player has shared", RememberInviteCode});
    Tour::AddStep({"identity", "N",
                   "who signs in on this device until another \"device\"; each begins with a person of its own",
                   UseIdentity});
    // The presence of a word is what counts, not its text: "notifications first" passes true,
    // plain "notifications" false.
    Tour::AddScreen("notifications [first]",
                    [](Tour&, Tour::Words first) { StartNotificationsActivity(ScreensOfTour(), !first.empty()); });
    Tour::AddScreen("like-us", [](Tour&, Tour::Words) { ShowFacebookLikeUsDialog(ScreensOfTour()); });
    Tour::AddScreen("options", [](Tour&, Tour::Words) { StartOptionsActivity(ScreensOfTour()); });
    Tour::AddScreen("link-account", [](Tour&, Tour::Words) { ShowLinkAccountDialog(ScreensOfTour()); });
    Tour::AddScreen("import", [](Tour&, Tour::Words) { ShowImportProgressFromProductionDialog(ScreensOfTour()); });
    Tour::AddStep({"adverts", "watched|skipped|none", "how they end from now on, or that none loads", SteerAdverts});
    Tour::AddStep({"rating-due", "", "the store's rating service wants its prompt", [](Tour&, Tour::Words) {
                       dynamic_cast<engine::RatingStandIn&>(*engine::Services::Current().Rating).Due = true;
                   }});
    Tour::AddCondition({"asked", "CALL", "an outside service got a call that begins so: Rating.RateNow", WasAsked});
    Tour::AddScreen("advert-consent", [](Tour&, Tour::Words) { ShowGdprConsentDialog(ScreensOfTour(), {}); });
    Tour::AddScreen("data-sharing", [](Tour&, Tour::Words) { ShowCCPADialog(ScreensOfTour()); });
    Tour::AddScreen("rating", [](Tour&, Tour::Words) { StartRateUsActivity(ScreensOfTour()); });
}

}  // namespace morvik
