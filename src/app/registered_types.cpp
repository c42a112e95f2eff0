/*
 * Fills the registries by which types are found at run time, in one fixed run of calls.
 * RegisterAllTypes sets up the engine and the messages first, then goes through client, ui,
 * screens and developer tools, and ends with the app's own list in RegisterAppTypes. A static flag
 * lets that run happen once in a process. On the way it hands the story screen a function that can
 * start the onboarding test; that function runs later, when it is called, and not during
 * registration.
 */
#include "app/registered_types.h"

#include <cstdio>
#include <utility>

#include "app/boot.h"
#include "app/configuration.h"
#include "client/alliance/alliance_manager.h"
#include "client/content/bundles/asset_bundles_manager.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/runtime.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "devtools/example/example_activity.h"
#include "devtools/figure_parade.h"
#include "devtools/gallery.h"
#include "devtools/previews/previews.h"
#include "devtools/reward_pages.h"
#include "devtools/runner/automatic_test_manager.h"
#include "devtools/runner/test_runner.h"
#include "devtools/runner/tutorial_test.h"
#include "devtools/social_login_settings.h"
#include "devtools/toolkit_pages.h"
#include "devtools/tours/tour.h"
#include "devtools/widget_pages.h"
#include "engine/device/device.h"
#include "engine/engine.h"
#include "net/messages/messages.h"
#include "screens/base/base_activity.h"
#include "screens/battle/battle_screen_types.h"
#include "screens/battle_views/battlers/character.h"
#include "screens/crafting/crafting_activity.h"
#include "screens/events/event_types.h"
#include "screens/heroes/hero_types.h"
#include "screens/heroes/upgrade/upgrade_activity.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hud/overlay_controller.h"
#include "screens/inventory/inventory_activity.h"
#include "screens/map/map_activity.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/minigames/mini_game_types.h"
#include "screens/missions/missions_activity.h"
#include "screens/options/color_blind_mode_dialog.h"
#include "screens/options/legal/legal_dialogs.h"
#include "screens/options/rating/rate_us_activity.h"
#include "screens/pvp/parts/pvp_view.h"
#include "screens/shop/storefront.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/chat/chat_activity.h"
#include "screens/social/inbox/inbox_activity.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/titans/titan_widgets.h"
#include "screens/social/war/war_widgets.h"
#include "screens/startup/startup_types.h"
#include "screens/summons/summon_screen.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/tutorial/story/story_activity.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "screens/weapons/card/weapon_card_activity.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/portraits/card_portrait.h"
#include "ui/presentation/tiles/reward_types.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/graphics/bundled_canvas_sprite.h"
#include "ui/toolkit/toolkit_types.h"

namespace morvik {

namespace {

// The last step of RegisterAllTypes: two components of the app itself and three long-lived
// managers of the client, each registered by its class. A class added here must have its header
// included above, since Register needs the complete type.
void RegisterAppTypes() {
    using engine::ComponentType;
    ComponentType::Register<Boot>();
    ComponentType::Register<Configuration>();
    ComponentType::Register<ServerConnector>();
    ComponentType::Register<GameProgressManager>();
    ComponentType::Register<AllianceManager>();
}

// Does nothing unless AttemptingAutoTestMode agrees, which is given the connector's word on
// whether it is trusted. Otherwise it starts the test by its name and hands over a callback that
// logs the battery used.
void StartOnboardingTestWhenAsked(ActivityManager& manager) {
    if (!AutomaticTestManager::AttemptingAutoTestMode(manager.Connector().Trusted())) return;
    // Read before the test starts, so that the difference covers the whole run. The callback
    // captures it by value and thus has its own copy after this function has returned.
    const float batteryAtStart = engine::Device::Current().Battery();
    // The callback ignores its bool, so the consumption is logged whichever value it gets.
    AutomaticTestManager::StartAutomaticTesting("TutorialTest.PerformOnboarding", [batteryAtStart](bool) {
        char percent[16];
        // A battery at 0.80 before and 0.75 after gives "5.00". A device that was charged
        // meanwhile gives a negative number. The text is cut to what the buffer holds, 15
        // characters and the end mark.
        std::snprintf(percent, sizeof percent, "%.2f", (batteryAtStart - engine::Device::Current().Battery()) * 100);
        Logging::LogInfo(std::string("Test ended, battery consumption: ") + percent);
    });
}

}  // namespace

// One line for each folder, whose own function lists its classes; floor by floor.
void RegisterAllTypes() {
    // Lives as long as the process and is never set back, so nothing can be registered a second
    // time, not even by a test that wants a fresh start.
    static bool registered = false;
    // The exchange sets the flag and returns its old value: the first call gets false and goes on,
    // a second gets true and leaves. As the flag is set before the work begins, a call from within
    // one of the steps below returns at once too. There is no lock, so the first call must be over
    // before another thread makes one.
    if (std::exchange(registered, true)) return;

    // Stays ahead of all registrations; a new folder's line goes below, in the group of its floor.
    engine::InitializeEngine();
    RegisterMessages();

    // client
    RegisterRuntimeTypes();
    RegisterBundleTypes();
    RegisterStoryTypes();

    // ui
    engine::ComponentType::Register<BundledCanvasSprite>();
    RegisterToolkitTypes();
    RegisterClientDataTypes();
    RegisterStackTypes();
    RegisterRewardTypes();
    RegisterEffectTypes();
    RegisterArtTypes();
    RegisterPortraitTypes();

    // screens
    RegisterStartupTypes();
    RegisterHudTypes();
    RegisterOptionsTypes();
    RegisterLegalTypes();
    RegisterRatingTypes();
    RegisterBaseTypes();
    RegisterCraftingTypes();
    RegisterInventoryTypes();
    RegisterShopTypes();
    RegisterBattleScreenTypes();
    RegisterBattleViewTypes();
    RegisterTeamTypes();
    RegisterHeroTypes();
    RegisterHeroUpgradeTypes();
    RegisterWeaponTypes();
    RegisterPvpTypes();
    RegisterQuestTypes();
    RegisterEventTypes();
    RegisterMiniGameTypes();
    RegisterAllianceTypes();
    RegisterTitanTypes();
    RegisterWarTypes();
    RegisterMapTypes();
    RegisterHexMapTypes();
    RegisterSummonTypes();
    RegisterTutorialTypes();
    RegisterStoryScreenTypes();
    RegisterProfileTypes();
    RegisterInboxTypes();
    RegisterChatTypes();
    RegisterMissionTypes();

    // devtools, app
    RegisterGalleryTypes();
    RegisterTourSteps();
    AddTutorialTest();
    RegisterPreviewTypes();
    RegisterFigureParade();
    RegisterExampleTypes();
    engine::ComponentType::Register<TestRunnerMenu>();
    // A data file and not a component, hence the other registry.
    engine::DataFile::Register<SocialLoginSettings>();
    // Only stores the function. Whether a test may run is decided anew on each call, from the
    // connector that the activity manager has then.
    StoryActivity::OfferAutomaticTest = StartOnboardingTestWhenAsked;
    RegisterToolkitPageTypes();
    RegisterWidgetPageTypes();
    RegisterRewardPageTypes();
    RegisterAppTypes();
}

}  // namespace morvik
