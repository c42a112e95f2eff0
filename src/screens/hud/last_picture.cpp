/*
 * Hides a change of screens behind a still of the last drawn frame, then fades it out when art has
 * stopped being read. The cover is laid first, a task waits and dissolves it, and that task's
 * finalizer destroys it.
 */
#include "screens/hud/last_picture.h"

#include "client/content/bundles/art_reading.h"
#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/drawing/renderer.h"
#include "engine/layout/canvas.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

engine::TextureImage& LayLastPicture(engine::Object& hud, bool aboveHud) {
    engine::Object& cover = engine::Object::Create(LastPictureName, aboveHud ? hud.Parent() : &hud);
    // Either directly after the HUD among its siblings, or as the HUD's first child, behind its
    // other children.
    cover.SetSiblingIndex(aboveHud ? hud.SiblingIndex() + 1 : 0);
    const Vector2 screen = engine::Device::Current().ScreenSize;
    // The size is in canvas units, the position in screen pixels: 1080 pixels at a scale factor of
    // 2 are 540 units.
    cover.Transform().SetSize(screen / engine::Canvas::Of(hud)->ScaleFactor());
    cover.Transform().SetPosition({screen.x / 2, screen.y / 2, 0});

    engine::TextureImage& image = cover.Add<engine::TextureImage>();
    engine::Picture drawn = engine::Renderer::Current().TakePicture();
    if (!drawn.Pixels.empty()) image.SetTexture(std::make_shared<engine::Texture>(std::move(drawn)));
    image.SetPointerTarget(false);
    return image;
}

Routine DissolveLastPicture(engine::Handle<engine::TextureImage> picture, float duration) {
    constexpr float Patience = 0.4f;
    constexpr int32_t FramesToSettle = 2;  // what has been read may ask for more
    float waited = 0;
    // Needs two quiet frames in a row, as any reading sets the count back to 0, and gives up after
    // 0.4 seconds.
    for (int32_t quiet = 0; quiet < FramesToSettle && waited < Patience;) {
        co_yield NextFrame{};
        waited += Clock::Current().UnscaledDeltaTime();
        quiet = IsArtBeingRead() ? 0 : quiet + 1;
    }
    const std::function<void(float)> dissolve = [&](float phase) {
        if (picture) picture->SetAlpha(1 - phase);
    };
    co_yield Task::GenericTween(duration, dissolve);
}

namespace {

Routine Uncover(engine::Handle<engine::TextureImage> picture) {
    Task::Current().AddFinalizer([picture] {
        if (picture) picture->Owner().Destroy();
    });
    co_yield DissolveLastPicture(picture, 0.12f);
}

}  // namespace

void CoverUntilArtIsThere(ActivityManager& screens) {
    BehaviourExtension::StartTask(screens, Uncover(LayLastPicture(screens.OverlayObject(), true)));
}

}  // namespace morvik
