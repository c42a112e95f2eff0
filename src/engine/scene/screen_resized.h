#pragma once

#include "core/support/event.h"

namespace morvik::engine {

// The screen has another size or safe area. Fires after the active components have heard of it, so the canvases fit
// already; for whoever must keep hidden objects in step too.
inline Event<> ScreenResized;

}  // namespace morvik::engine
