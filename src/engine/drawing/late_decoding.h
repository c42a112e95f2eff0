#pragma once

#include "core/support/event.h"

namespace morvik::engine {

class Texture;

// For measurements: a frame has to decode this picture, since nobody had it prepared beside the frames.
inline Event<const Texture&> DecodedLate;

}  // namespace morvik::engine
