#pragma once

#include <functional>

namespace morvik {

class Activity;
class ActivityManager;

// Opens a screen that tells how something has ended while the player was elsewhere. It comes between other screens, so
// it arranges the HUD once more when all have settled.
void PushResults(ActivityManager& screens, Activity& results, std::function<void()> prepare);

}  // namespace morvik
