/*
 * Pushes a results screen with a callback that, by a delayed action, arranges the HUD for it
 * again.
 */
#include "ui/stack/push_results.h"

#include "client/runtime/engine_tools.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

void PushResults(ActivityManager& screens, Activity& results, std::function<void()> prepare) {
    // By then another screen may be on top, and its HUD must stay.
    const auto arrangeHud = [&screens, &results] {
        if (screens.CurrentActivity() == &results) screens.UpdateOverlay(results);
    };
    screens.PushActivity(results, std::move(prepare),
                         [=, &screens] { BehaviourExtension::ExecuteDelayedAction(screens, arrangeHud); });
}

}  // namespace morvik
