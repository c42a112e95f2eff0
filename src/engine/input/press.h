#pragma once

#include "core/support/event.h"

namespace morvik::engine {

// Fired when a finger or a button goes down, before it is known what it hits: what moves can come to rest, so that the
// player hits what he sees coming.
Event<>& PointerGoesDown();

}  // namespace morvik::engine
