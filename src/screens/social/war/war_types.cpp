/*
 * Registers the types behind the war screens in one call. View components go to the engine's
 * component registry, while activities and dialogs go to the screen table. The table also receives
 * a handler that turns a pending war result into the results screen.
 */
#include "rules/social/alliance/alliance_operations.h"
#include "rules/state/pending_operation_type.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/map/war_map_view.h"
#include "screens/social/war/map/war_player_button.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_dialogs.h"
#include "screens/social/war/war_panel.h"
#include "screens/social/war/war_player_info.h"
#include "screens/social/war/war_results.h"
#include "screens/social/war/war_widgets.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterWarTypes() {
    using engine::ComponentType;
    ComponentType::Register<AllianceWarAttackEntry>();
    ComponentType::Register<AllianceWarAttacker>();
    ComponentType::Register<AllianceWarHeroPortrait>();
    ComponentType::Register<AllianceWarMapViewController>();
    ComponentType::Register<AllianceWarPanel>();
    ComponentType::Register<AllianceWarPlayerButton>();
    ComponentType::Register<AllianceWarPlayerInfoViewController>();
    ComponentType::Register<AllianceWarResultsViewController>();
    ComponentType::Register<AllianceWarScoreSlider>();
    ComponentType::Register<AllianceWarTopDamageEntry>();
    ComponentType::Register<WarChestProgressBar>();
    // Activities and dialogs are entered in this table and do not appear in the component list
    // above.
    ScreenTable::AddScreen<AllianceWarMapActivity>();
    ScreenTable::AddScreen<AllianceWarPlayerInfoActivity>();
    ScreenTable::AddScreen<AllianceWarResultsActivity>();
    ScreenTable::AddDialog<AllianceWarInfoDialog>();
    ScreenTable::AddDialog<AllianceWarTopDamageDialog>();
    ScreenTable::AddPendingOperation(
        PendingOperationType::AllianceWarResult, [](ActivityManager& screens, const PendingOperation& result) {
            // The handler receives the base type, so the operation registered under this type must
            // really be a war result. A dynamic_cast to a reference throws std::bad_cast on a
            // mismatch instead of giving null.
            StartAllianceWarResults(screens, dynamic_cast<const AllianceWarResultPendingOperation&>(result));
        });
}

}  // namespace morvik
