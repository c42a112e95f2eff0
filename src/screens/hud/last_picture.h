#pragma once

#include "core/support/routine.h"
#include "engine/scene/handle.h"

namespace morvik {

namespace engine {
class Object;
class TextureImage;
}  // namespace engine
class ActivityManager;

constexpr const char* LastPictureName = "LastPicture";

// The screen as it was last drawn, to cover a change of screens with: above the HUD or below it.
engine::TextureImage& LayLastPicture(engine::Object& hud, bool aboveHud);
// Once the art of the next screen is there, but never much later. The caller's task removes it in any case.
Routine DissolveLastPicture(engine::Handle<engine::TextureImage> picture, float duration);
// Both, for a screen that is about to be opened.
void CoverUntilArtIsThere(ActivityManager& screens);

}  // namespace morvik
