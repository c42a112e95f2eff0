/*
 * Makes the battle's components, screens and dialog known to the engine's type registry and the
 * screen table. RegisterBattleScreenTypes is the single entry point: it registers the component
 * types in groups, then the activities, and last the handler for opening on a battle. It has to
 * run before anything that relies on these entries.
 */
#include "screens/battle/battle_screen_types.h"

#include "screens/battle/activity/continue_with_gems_dialog.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/battle/background/scenery.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/board_effects.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle/info/character_info_sheet.h"
#include "screens/battle/openers.h"
#include "screens/battle/results/battle_results.h"
#include "screens/battle/results/level_up.h"
#include "screens/battle/results/resource_gauge.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// The fold over the comma operator calls Register once for each type, from left to right.
template <class... Components>
void RegisterComponents() {
    (engine::ComponentType::Register<Components>(), ...);
}

}  // namespace

void RegisterBattleScreenTypes() {
    RegisterComponents<BattleViewController, GridElement, MatchedElement, ElementsHelper, FullscreenShake,
                       MatchSpreadAnimation>();
    // BattleBackgroundTemplateController is left out because it is no component but a plain member
    // of BattleBackgroundController.
    RegisterComponents<BattleBackgroundController, BattleGround, BattleSky, BattleHorizon, BattleFog,
                       BattleGroundProp>();
    RegisterComponents<BattleItem, BattleCodeElement, BattleCodeElementContainer, BattleCounters, BattleSlider,
                       LevelPropertyButton, PvpOverlay, HeroTalentNotification, StatusEffect, StatusEffectIcon>();
    RegisterComponents<BattleInfoPanel, CharacterInfoSheet>();
    RegisterComponents<BattleResultsViewController, ResourceGauge, ItemCountUi, LevelUpViewController,
                       LevelHundredViewController>();

    ScreenTable::AddScreen<BattleActivity>();
    ScreenTable::AddScreen<BattleResultsActivity>();
    ScreenTable::AddScreen<LevelUpActivity>();
    ScreenTable::AddScreen<LevelHundredActivity>();
    // Goes in through AddDialog, unlike the four full activities above.
    ScreenTable::AddDialog<ContinueWithGemsDialog>();
    // ResumeBattleIfNeeded is wrapped, not called here: it needs a manager, which the handler gets
    // when it is run, and its result is passed back to the caller.
    ScreenTable::AddFirstScreen(FirstScreen::OpenBattle,
                                [](ActivityManager& manager) { return ResumeBattleIfNeeded(manager); });
}

}  // namespace morvik
