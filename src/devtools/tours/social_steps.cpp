#include "client/session/server_connector.h"
#include "devtools/tours/tour.h"
#include "ui/stack/activity_manager.h"
#include "devtools/tours/screen_steps.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

void AddSocialSteps() {
    Tour::AddScreen("recent-activity", [](Tour&, Tour::Words) { ScreensOfTour().ShowRecentActivityDialog(); });
    Tour::AddScreen("player", [](Tour&, Tour::Words words) {  // ID, or the own double as a raid opponent
        ActivityManager& screens = ScreensOfTour();
        screens.StartPlayerInfoActivity(words.empty() ? screens.Connector().PlayerId() : words[0], words.empty());
    });
}

}  // namespace morvik
