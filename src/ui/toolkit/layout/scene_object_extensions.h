/*
 * Declares an empty class, with neither functions nor state.
 */
#pragma once

#include "engine/scene/template.h"

namespace morvik {

class SceneObjectExtensions {
public:
};

}  // namespace morvik
