/*
 * Makes the titan widgets, screens and dialog known to the engine and the screen table, and ties
 * the pending titan result to the screen that presents it. It must run before any of these types
 * is looked up, for instance through ActivityManager::Screen.
 */
#include "rules/social/alliance/titan_result.h"
#include "rules/state/pending_operation_type.h"
#include "screens/social/titans/openers.h"
#include "screens/social/titans/titan_hunt_results.h"
#include "screens/social/titans/titan_info.h"
#include "screens/social/titans/titan_top_damage_dialog.h"
#include "screens/social/titans/titans_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterTitanTypes() {
    using engine::ComponentType;
    ComponentType::Register<AllianceNextTitanEntry>();
    ComponentType::Register<AllianceTitanEntry>();
    ComponentType::Register<TitanHuntResultsViewController>();
    ComponentType::Register<TitanInfoViewController>();
    ComponentType::Register<TitanTopDamageEntry>();
    ComponentType::Register<TitanTopDamagePreviewList>();
    ComponentType::Register<TitanTopDamageSimpleEntry>();
    ComponentType::Register<TitansList>();
    ScreenTable::AddScreen<TitanHuntResultsActivity>();
    ScreenTable::AddScreen<TitanInfoActivity>();
    ScreenTable::AddDialog<TitanTopDamageDialog>();
    ScreenTable::AddPendingOperation(
        PendingOperationType::TitanResult, [](ActivityManager& screens, const PendingOperation& result) {
            // The cast is to a reference, so an operation of another type filed under TitanResult
            // throws std::bad_cast instead of passing on a null.
            StartTitanHuntResults(screens, dynamic_cast<const TitanResultPendingOperation&>(result));
        });
}

}  // namespace morvik
