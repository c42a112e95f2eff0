#pragma once

#include "ui/stack/activity.h"

namespace morvik {

class ReconnectActivity;

// The step of the start-up sequence that acts on a stored link, and tells the server how that went.
Routine PrepareDeepLinkBehaviourIfNeeded(ReconnectActivity& screen);

}  // namespace morvik
