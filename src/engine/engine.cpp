/*
 * Runs the registration functions of the engine's parts one after another, so that callers need a
 * single call.
 */
#include "engine/engine.h"

namespace morvik::engine {

void InitializeEngine() {
    RegisterAssetTypes();
    RegisterSceneTypes();
    RegisterLayoutTypes();
    RegisterDrawingTypes();
    RegisterInputTypes();
    RegisterMotionTypes();
    RegisterSoundTypes();
    RegisterSolidTypes();
}

}  // namespace morvik::engine
