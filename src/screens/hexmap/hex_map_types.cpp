/*
 * Makes the types of the hex map known to the engine and to the screen stack in one call. The data
 * file and the components are registered first, then the screens and dialogs, and last the handler
 * that turns a pending rewards operation into the results screen.
 */
#include "rules/hexmap/hex_map_operations.h"
#include "rules/state/pending_operation_type.h"
#include "screens/hexmap/dialogs/hex_map_dialogs.h"
#include "screens/hexmap/dialogs/hex_map_player_info.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/hex_map_overlay_quest_slot.h"
#include "screens/hexmap/hex_map_results_activity.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterHexMapTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<HexMapClientConfiguration>();
    // A derived component has an entry of its own beside its base, as HexCellInvestigation has
    // beside HexCell.
    ComponentType::Register<HexagonGraphic>();
    ComponentType::Register<HexCellTimer>();
    ComponentType::Register<HexCell>();
    ComponentType::Register<HexCellInvestigation>();
    ComponentType::Register<HexMapPlayer>();
    ComponentType::Register<HexMapInvestigationPlayer>();
    ComponentType::Register<HexMapPlayerTracker>();
    ComponentType::Register<HexMapHistoryEntry>();
    ComponentType::Register<BlessingOption>();
    ComponentType::Register<HexMapOverlayQuestSlot>();
    ComponentType::Register<HexMapViewController>();
    ComponentType::Register<HexMapPlayerInfoViewController>();
    ComponentType::Register<HexMapResultsViewController>();

    ScreenTable::AddScreen<HexMapActivity>();
    ScreenTable::AddScreen<HexMapPlayerInfoActivity>();
    ScreenTable::AddScreen<HexMapResultsActivity>();
    ScreenTable::AddDialog<HexMapAllianceInfoDialog>();
    ScreenTable::AddDialog<HexMapChestDialog>();
    ScreenTable::AddDialog<HexMapTreasureDialog>();
    ScreenTable::AddDialog<HexMapInvestigationDialog>();
    ScreenTable::AddDialog<HexMapLeaderboardDialog>();
    ScreenTable::AddPendingOperation(
        PendingOperationType::HexMapRewards, [](ActivityManager& manager, const PendingOperation& operation) {
            // The cast is unchecked. It holds because the handler is bound to HexMapRewards; under
            // another operation type it would read an object of the wrong class.
            StartHexMapResults(manager, static_cast<const HexMapRewardsPendingOperation&>(operation));
        });
}

}  // namespace morvik
