/*
 * Fills the shared table with the stack's own dialogs and the presenter of ShowPopup operations,
 * which StackLink::ShowPendingOperation() later finds by its type and calls.
 */
#include "ui/stack/screen_table.h"

#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_activity.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/dialogs/simple_dialog.h"
#include "ui/stack/dialogs/special_info_dialog.h"
#include "ui/stack/layers/information_box.h"
#include "ui/stack/stack_link.h"

namespace morvik {

namespace {

void ShowServersMessage(ActivityManager& manager, const PendingOperation& operation) {
    // The cast throws for any other class, so register this only for the type whose operations are
    // ShowPopupPendingOperation.
    const auto& popup = dynamic_cast<const ShowPopupPendingOperation&>(operation);
    const std::vector<std::string> params = popup.Params.value_or(std::vector<std::string>());
    const TextKey message = TextKey::FormatList(popup.Key, {params.begin(), params.end()});
    if (popup.Key.starts_with("alliance.")) {
        ShowAllianceSimpleDialog(manager, message, {ButtonInfo("common.ok")});
    } else {
        manager.ShowSimpleDialog("ExternalPopup", "common.systempopup.title", message);
    }
}

}  // namespace

ScreenTable& ScreenTable::Current() {
    // Built on first use, so whichever feature registers first finds it ready.
    static ScreenTable table;
    return table;
}

// Call it once: the table only appends, so a second call would list both dialogs twice and show
// each message twice.
void RegisterStackTypes() {
    using engine::ComponentType;
    ComponentType::Register<ActivityLayout>();
    ComponentType::Register<ActivityManager>();
    ComponentType::Register<DialogActivity>();
    ComponentType::Register<DialogFrame>();
    ComponentType::Register<InformationBox>();
    ComponentType::Register<StackLink>();
    ScreenTable::AddDialog<SimpleDialog>();
    ScreenTable::AddDialog<SpecialInfoDialog>();
    ScreenTable::AddPendingOperation(PendingOperationType::ShowPopup, ShowServersMessage);
}

}  // namespace morvik
