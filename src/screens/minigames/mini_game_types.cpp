/*
 * Makes the minigame screens and components known by their types: whole screens go to the
 * ScreenTable, the parts used inside them or placed by templates to the engine's ComponentType.
 */
#include "screens/minigames/mini_game_types.h"

#include "engine/scene/field_types.h"
#include "screens/minigames/abstract_mini_game.h"
#include "screens/minigames/casino/casino_activity.h"
#include "screens/minigames/casino/casino_card_view.h"
#include "screens/minigames/casino/casino_view_controller.h"
#include "screens/minigames/gimmicks.h"
#include "screens/minigames/mini_game_activity.h"
#include "screens/minigames/mini_game_view.h"
#include "screens/minigames/shooter/game_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

// The list names no fields. RegisterMiniGameTypes does not register this type itself, though
// MiniGameActivity looks for the game in the scene by it.
COMPONENT_FIELDS(AbstractMiniGame) = {};

void RegisterMiniGameTypes() {
    using engine::ComponentType;
    ScreenTable::AddScreen<MiniGameActivity>();
    ComponentType::Register<MiniGameViewController>();
    ComponentType::Register<MiniGameLevel>();
    ComponentType::Register<MiniGameButton>();
    MathShooter::RegisterShooterTypes();

    ScreenTable::AddScreen<CasinoActivity>();
    ComponentType::Register<CasinoViewController>();
    ComponentType::Register<CasinoCardView>();

    ComponentType::Register<FlyingObject>();
    ComponentType::Register<DuckHunt>();
}

}  // namespace morvik
