#include "devtools/tours/service_steps.h"

#include <algorithm>

#include "core/support/errors.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/services/adverts.h"
#include "engine/services/services.h"
#include "engine/services/small_services.h"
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
    for (const std::string& call : engine::StandIn::TakeCalls()) log.push_back(std::string(Mark) + call);
    const std::string wanted = std::string(Mark) + words[0];
    const auto line = std::ranges::find_if(log, [&](const std::string& other) { return other.starts_with(wanted); });
    if (line == log.end()) return "nobody was asked " + words[0];
    log.erase(line);
    return "";
}

}  // namespace

void AddServiceSteps() {
    Tour::AddStep({"adverts", "watched|skipped|none", "how they end from now on, or that none loads", SteerAdverts});
    Tour::AddStep({"rating-due", "", "the store's rating service wants its prompt", [](Tour&, Tour::Words) {
                       dynamic_cast<engine::RatingStandIn&>(*engine::Services::Current().Rating).Due = true;
                   }});
    Tour::AddCondition({"asked", "CALL", "an outside service got a call that begins so: Rating.RateNow", WasAsked});
    Tour::AddScreen("advert-consent", [](Tour&, Tour::Words) { ScreensOfTour().ShowGdprConsentDialog({}); });
    Tour::AddScreen("data-sharing", [](Tour&, Tour::Words) { ScreensOfTour().ShowCCPADialog(); });
    Tour::AddScreen("rating", [](Tour&, Tour::Words) { ScreensOfTour().StartRateUsActivity(); });
}

}  // namespace morvik
