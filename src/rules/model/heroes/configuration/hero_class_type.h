#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// A hero without a class has no talent tree.
MORVIK_ENUM(HeroClassType, None, Assault, Warfighter, Demolitions, Medic, Recon, Engineer, Support, Sharpshooter, Spy,
            Sentry)

}  // namespace morvik
