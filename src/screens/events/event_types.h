#pragma once

namespace morvik {

// The leaderboards, the event's screen, its results and their widgets.
void RegisterEventTypes();

}  // namespace morvik
