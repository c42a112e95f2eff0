/*
 * Registers the components, screens and dialogs of the start-up, so that they can later be made by
 * type, as ShowTermsOfServiceDialog does with MakeDialog.
 */
#include "screens/startup/startup_types.h"

#include "client/services/crash_detection.h"
#include "screens/startup/bad_connection.h"
#include "screens/startup/conductor.h"
#include "screens/startup/downloading_assets_activity.h"
#include "screens/startup/language_picker_dialog.h"
#include "screens/startup/outside_services.h"
#include "screens/startup/reconnect_activity.h"
#include "screens/startup/terms_of_service_dialog.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterStartupTypes() {
    using engine::ComponentType;
    RegisterOutsideServices();
    ComponentType::Register<BadConnection>();
    ComponentType::Register<Conductor>();
    ComponentType::Register<CrashDetection>();
    ComponentType::Register<DownloadAssetsViewController>();
    // The view that ReconnectActivity instantiates. It is registered apart from its screen,
    // because it is a component and not an entry of the screen table.
    ComponentType::Register<ReconnectViewController>();

    ScreenTable::AddScreen<DownloadingAssetsActivity>();
    ScreenTable::AddScreen<ReconnectActivity>();
    ScreenTable::AddDialog<LanguagePickerDialog>();
    ScreenTable::AddDialog<TermsOfServiceDialog>();
}

}  // namespace morvik
