#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The help that defenders get in a war battle.
MORVIK_ENUM(WarEnemySupportType, Arrows, Heal, Buff)

}  // namespace morvik
