#pragma once

#include "core/json/enum_names.h"
#include "engine/scene/object.h"

namespace morvik {

MORVIK_ENUM(ShakeLayer, Battle, GridBackground, GridElements)

// A part of the battle's screen that the shakes of a layer move.
struct ShakeTarget {
    ShakeLayer Layer = ShakeLayer::Battle;
    engine::Handle<engine::Object> TargetTransform;
    Vector2 OriginalPosition;  // while it is being shaken
    FIELD_STRUCT(ShakeTarget)
};

}  // namespace morvik
