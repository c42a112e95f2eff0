/*
 * Adds two screens to the tours, the alliance with a chosen tab and the dialog of its featured
 * message, both opened on the tour's own activity stack.
 */
#include "client/alliance/alliance_manager.h"
#include "client/runtime/registry.h"
#include "core/support/integers.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "screens/social/alliance/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

AllianceManager& AlliancesOfTour() { return Registry::GetOnlyIfNoOtherWay<AllianceManager>(); }

}  // namespace

void AddAllianceSteps() {
    Tour::AddScreen("alliance [Members|Titans|War|Browse]", [](Tour&, Tour::Words tab) {
        // The word completes the enum's name: "War" gives AllianceWar, and no word gives
        // AllianceMembers.
        ScreensOfTour().StartAllianceActivity(ParseEnum<TabType>("Alliance" + (tab.empty() ? "Members" : tab[0])));
    });
    Tour::AddScreen("featured-message", [](Tour&, Tour::Words) {
        // Needs a current alliance.
        ShowFeaturedMessageDialog(ScreensOfTour(), Present(AlliancesOfTour().CurrentAlliance));
    });
}

}  // namespace morvik
