#pragma once

#include "engine/drawing/palette.h"

namespace morvik {

// Of the dot beside a player's name.
inline Color PresenceColor(bool online) { return engine::Palette::Get(online ? "green" : "red"); }

}  // namespace morvik
