/*
 * Makes the map's types known in a single call: data files and components go to the engine,
 * screens and dialogs to the screen table. It also adds a set-up that ties the map to the
 * manager's reconnect event. A new component, screen or dialog of the map is added to the matching
 * group here.
 */
#include "client/content/story/season_story_configuration.h"
#include "screens/map/level/level_info.h"
#include "screens/map/level/loot_ticket_dialog.h"
#include "screens/map/level/outpost.h"
#include "screens/map/map_activity.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/map_dialogs.h"
#include "screens/map/view/decorations.h"
#include "screens/map/view/map_background.h"
#include "screens/map/view/map_markers.h"
#include "screens/map/view/map_titans.h"
#include "screens/map/view/map_view_controller.h"
#include "screens/map/view/world_province_view.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterMapTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<MapClientConfiguration>();
    engine::DataFile::Register<SeasonStoryConfiguration>();

    ComponentType::Register<MapViewController>();
    ComponentType::Register<MapBackground>();
    ComponentType::Register<WorldProvinceView>();
    ComponentType::Register<MapLevelButton>();
    ComponentType::Register<MapTitanButton>();
    ComponentType::Register<MapTitans>();
    ComponentType::Register<ProvinceInfo>();
    ComponentType::Register<ProvinceChestButton>();
    ComponentType::Register<IgnoreZoomComponent>();
    ComponentType::Register<CloudScroller>();
    ComponentType::Register<SnowmanClicker>();
    ComponentType::Register<SnowtreeClicker>();
    ComponentType::Register<LevelInfoViewController>();
    ComponentType::Register<OutpostViewController>();

    ScreenTable::AddScreen<MapActivity>();
    ScreenTable::AddScreen<LevelInfoActivity>();
    ScreenTable::AddScreen<OutpostActivity>();
    ScreenTable::AddDialog<LootTicketDialog>();
    // The functions in map_dialogs.cpp ask the manager for these two by type.
    ScreenTable::AddDialog<ProvinceRewardsPreviewDialog>();
    ScreenTable::AddDialog<Season2BeginDialog>();

    // Registration has no manager at hand, so the subscription is made in a set-up that receives
    // one. Keep takes hold of the subscription. After a reconnect the map returns to the current
    // province.
    ScreenTable::AddSetUp([](ActivityManager& manager) {
        manager.Keep(
            manager.OnReconnect.Subscribe([&manager] { manager.Screen<MapActivity>().ResetToCurrentProvince(); }));
    });
}

}  // namespace morvik
