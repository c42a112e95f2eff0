/*
 * Adds the alliance war map as a screen for tours. With a word after its name, both sides are
 * first filled up to the member limit with copies of their players, so the map can be seen full.
 */
#include "client/alliance/alliance_manager.h"
#include "client/runtime/registry.h"
#include "core/support/integers.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/social/alliance/war_state.h"
#include "screens/social/war/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The server has too few players for that: only this client sees the doubles.
void FillBothSides(AllianceManager& alliances) {
    AllianceWarClientState& war = Present(alliances.WarState);
    for (const int32_t allianceId : {war.Alliance1Id, war.Alliance2Id}) {
        const AllianceWarState::Players& side = allianceId == war.Alliance1Id ? war.Allies() : war.Enemies();
        // A list of its own, taken before the side grows, so that only real players are copied and
        // never a copy.
        const auto originals = side.Values().ToList();
        while (side.Count() < alliances.Config().MaxMembers) {
            AllianceWarPlayer twin = *originals.at(side.Count() % originals.size());
            // The count makes each id unique. With 3 players and a limit of 5, the first gets a
            // twin ending in "_3" and the second one in "_4".
            twin.Id += "_" + std::to_string(side.Count());
            war.AddAlliancePlayer(allianceId, twin);
        }
    }
}

}  // namespace

void AddWarSteps() {
    Tour::AddScreen("war-map [full]", [](Tour&, Tour::Words words) {
        if (!words.empty()) FillBothSides(Registry::GetOnlyIfNoOtherWay<AllianceManager>());
        StartAllianceWarMapActivity(ScreensOfTour(), false);
    });
}

}  // namespace morvik
