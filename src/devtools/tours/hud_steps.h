#pragma once

namespace morvik {

// "open hud MODE" shows the HUD with all its buttons; "open reward RESOURCE AMOUNT TARGET" lets what the player has
// just received fly to its bar.
void AddHudSteps();

}  // namespace morvik
