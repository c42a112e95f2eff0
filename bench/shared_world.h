#pragma once

#include "engine/scene/world.h"

namespace morvik::bench {

// There can be but one: all figures that need objects make them here.
inline engine::World& SharedWorld() {
    static engine::World& world = *new engine::World;
    return world;
}

}  // namespace morvik::bench
