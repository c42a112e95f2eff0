#pragma once

#include <string>

namespace morvik::engine {

// Makes all component classes and kinds of assets known. Once, before the first scene or template is loaded.
void InitializeEngine();

// The folders' own lists.
void RegisterAssetTypes();
void RegisterSceneTypes();
void RegisterLayoutTypes();
void RegisterDrawingTypes();
void RegisterInputTypes();
void RegisterMotionTypes();
void RegisterSoundTypes();
void RegisterSolidTypes();

}  // namespace morvik::engine
