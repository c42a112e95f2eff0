/*
 * Registers the types of the missions screens, so that the engine and the screen table know them
 * by type; it creates none of them itself. Screens and dialogs go to the screen table, their views
 * and entries to the component registry. The groups follow the features: the mission list, the
 * wanted missions and the season's path.
 */
#include "client/missions/challenge_season_mission_manager.h"
#include "screens/missions/missions_client_configuration.h"
#include "screens/missions/missions_view.h"
#include "screens/missions/season/path_of_valor_view.h"
#include "screens/missions/season/season_dialogs.h"
#include "screens/missions/season/valor_pass_dialog.h"
#include "screens/missions/wanted_missions.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterMissionTypes() {
    using engine::ComponentType;
    // The one data file here, registered apart from the components.
    engine::DataFile::Register<MissionsClientConfiguration>();
    ComponentType::Register<MissionsViewController>();
    ComponentType::Register<MissionsItemView>();
    // StartMissionsActivity and ShowMissionCompletedDialog ask for this screen and the dialog
    // below by their types.
    ScreenTable::AddScreen<MissionsActivity>();
    ScreenTable::AddDialog<MissionCompletedDialog>();

    ComponentType::Register<WantedMissions>();
    ComponentType::Register<WantedMissionProgressBar>();
    ComponentType::Register<ReadyChest>();

    ComponentType::Register<ChallengeSeasonMissionManager>();
    ComponentType::Register<PathOfValorViewController>();
    ComponentType::Register<PathOfValorMissionEntry>();
    ComponentType::Register<PathOfValorMilestoneEntry>();
    ComponentType::Register<ValorChestEntry>();
    ScreenTable::AddScreen<PathOfValorActivity>();
    ScreenTable::AddDialog<PathOfValorPopupDialog>();
    ScreenTable::AddDialog<ClaimPendingChallengeSeasonPointsDialog>();
    ScreenTable::AddDialog<PathOfValorMilestoneClaimDialog>();
    ScreenTable::AddDialog<ChallengeSeasonPreviousPathClaimDialog>();
    ScreenTable::AddDialog<ValorPassDialog>();
}

}  // namespace morvik
