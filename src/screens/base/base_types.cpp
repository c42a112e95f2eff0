
/*
 * Makes the base's data file, component, screen and dialog types known to the engine and to the
 * screen table. One function does it in a single straight run: the configuration's file type
 * first, then the components, then full screens and dialogs, and last the base as a possible first
 * screen. It keeps no state of its own and only fills registries that live elsewhere.
 */
#include "screens/base/adverts/mystic_vision.h"
#include "screens/base/base_activity.h"
#include "screens/base/buildings/bank_activity.h"
#include "screens/base/buildings/watchtower_activity.h"
#include "screens/base/construct/construct_screens.h"
#include "screens/base/dialogs/building_dialogs.h"
#include "screens/base/dialogs/shortage_dialogs.h"
#include "screens/base/openers.h"
#include "screens/base/view/ambience.h"
#include "screens/base/view/base_building_view.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/base/view/collect_button.h"
#include "screens/base/view/surroundings.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

// Nothing here guards against a second call, which would repeat every registration.
void RegisterBaseTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<BaseClientConfiguration>();
    ComponentType::Register<BaseViewController>();
    ComponentType::Register<BaseBuildingView>();
    ComponentType::Register<CollectButton>();
    ComponentType::Register<BaseFog>();
    ComponentType::Register<MysticVisionBuilding>();
    ComponentType::Register<LittlePeople>();
    ComponentType::Register<BaseSound>();
    ComponentType::Register<BaseParallax>();
    ComponentType::Register<WaterfallScroller>();
    ComponentType::Register<UnderIsland>();
    ComponentType::Register<WaterArea>();
    ComponentType::Register<ConstructBuildingButton>();
    ComponentType::Register<ConstructBuildingViewController>();
    ComponentType::Register<ConvertBuildingViewController>();
    ComponentType::Register<ResourceInfo>();
    ComponentType::Register<BankViewController>();
    ComponentType::Register<WatchtowerViewController>();
    ComponentType::Register<WatchtowerResourceBar>();
    ComponentType::Register<WatchtowerResourcesInfo>();

    // Screens are later asked for by type alone, as StartBankActivity does with BankActivity. Full
    // screens and dialogs go in through separate calls.
    ScreenTable::AddScreen<BaseActivity>();
    ScreenTable::AddScreen<ConstructBuildingActivity>();
    ScreenTable::AddScreen<ConvertBuildingActivity>();
    ScreenTable::AddScreen<BankActivity>();
    ScreenTable::AddScreen<WatchtowerActivity>();
    ScreenTable::AddDialog<UpgradeBuildingDialog>();
    ScreenTable::AddDialog<BuildingInfoDialog>();
    ScreenTable::AddDialog<MysticVisionDialog>();
    ScreenTable::AddDialog<ConstructionOngoingDialog>();
    ScreenTable::AddDialog<BuildingActionFinishedDialog>();
    ScreenTable::AddDialog<GetMaterialsDialog>();

    // The callback captures nothing and works through the manager it is given, so it can outlive
    // this function. It reports true in every case.
    ScreenTable::AddFirstScreen(FirstScreen::Base, [](ActivityManager& manager) {
        StartBaseActivity(manager);
        return true;
    });
}

}  // namespace morvik
