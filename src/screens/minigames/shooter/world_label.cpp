/*
 * Projects a point above a thing in the world onto the screen in each late frame, and moves and
 * scales its label to match.
 */
#include "screens/minigames/shooter/world_label.h"

#include <utility>

#include "engine/device/device.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "engine/solid/solid.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(WorldLabel) = {FIELD(_height), FIELD(_inFront)};

void WorldLabel::OnLateFrame() {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera) return;
    if (!std::exchange(_onCanvas, true)) {
        // Noted before the move, since afterwards Parent() is the canvas object.
        _thing = Owner().Parent();
        Owner().SetParent(engine::World::Current().FindByTag("WorldLabels"));
        if (!_inFront) Owner().SetAsFirstSibling();  // what comes later stands farther away
    }
    if (!_thing) return Owner().Destroy();

    const Vector3 point = _thing->Transform().Position() + Vector3{0, _height, 0};
    const Vector2 onScreen = camera->WorldToScreen(point);
    const float share = onScreen.y / engine::Device::Current().ScreenSize.y;
    // A scale of 0 hides the label; the margin is a tenth of the screen height.
    if (point.y < 0 || share < -0.1f || share > 1.1f) return Transform().SetLocalScale(0);
    // Projects a second point one unit aside: 50 pixels between them give a scale of 0.5, before
    // the parent's own scale is divided out.
    const float pixelsPerUnit = camera->WorldToScreen(point + Vector3{1, 0, 0}).x - onScreen.x;
    Transform().SetPosition(onScreen);
    Transform().SetLocalScale(pixelsPerUnit / UnitsPerWorldUnit / Owner().Parent()->Transform().WorldScale().x);
}

}  // namespace morvik::MathShooter
