#pragma once

#include "core/support/routine.h"
#include "engine/scene/handle.h"

namespace morvik {

class ActivityManager;

// Loads the looks that the first screens need beside the frames, one file after the other.
Routine WarmUpResourcesRoutine(engine::Handle<ActivityManager> manager);

}  // namespace morvik
