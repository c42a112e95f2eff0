/*
 * Makes the tutorial's component types known to the engine and adds the tutorial to the screen
 * table as a first screen.
 */
#include "screens/tutorial/forced_input/forced_input_mask.h"
#include "screens/tutorial/forced_input/forced_input_message_box.h"
#include "screens/tutorial/forced_input/pointers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterTutorialTypes() {
    using engine::ComponentType;
    ComponentType::Register<TutorialTracker>();
    ComponentType::Register<ForcedInputMask>();
    ComponentType::Register<ForcedInputMessageBox>();
    ComponentType::Register<TutorialArrow>();
    ComponentType::Register<TutorialHand>();
    // The tracker is fetched inside the lambda, so TutorialTracker::Get runs when this screen is
    // opened and not during registration.
    ScreenTable::AddFirstScreen(FirstScreen::Tutorial,
                                [](ActivityManager&) { return TutorialTracker::Get().StartLastCheckpointActivity(); });
}

}  // namespace morvik
