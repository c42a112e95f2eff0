/*
 * Finds the objects under a point of the screen. VisitHits walks the renderer's drawing order from
 * its end and asks IsHit about the graphics; the callback's answer decides whether it goes on, so
 * Hit stops at the first while HitAll collects the rest.
 */
#include "engine/drawing/image.h"
#include "engine/drawing/renderer.h"
#include "engine/input/pointer.h"
#include "engine/layout/canvas.h"

namespace morvik::engine {

namespace {

template <class Mask>
bool MasksOut(const Object& object, Vector2 point) {
    const Mask* mask = object.Get<Mask>();
    return mask && mask->Enabled() && !object.Transform().ContainsScreenPoint(point);
}

bool IsHit(const Graphic& graphic, Vector2 point) {
    const Object& object = graphic.Owner();
    if (!graphic.PointerTarget() || !object.Transform().ContainsScreenPoint(point)) return false;
    // Starts with the object itself, so its own mask counts too. One enabled mask without the
    // point rules the graphic out.
    for (const Object* above = &object; above; above = above->Parent()) {
        if (MasksOut<RectMask>(*above, point) || MasksOut<SpriteMask>(*above, point)) return false;
    }
    if (!CanvasGroup::LetsPointersHit(object)) return false;
    bool hit = false;
    // The answer stays false unless HitTest gets to its end.
    RunGuarded([&] { hit = graphic.HitTest(point); });
    return hit;
}

// The objects under the point, the topmost first, as long as `use` answers true.
template <class Use>
void VisitHits(Vector2 point, const Use& use) {
    const std::span<Graphic* const> graphics = Renderer::Current().DrawingOrder();
    for (size_t i = graphics.size(); i-- > 0;) {
        if (IsHit(*graphics[i], point) && !use(graphics[i]->Owner())) return;
    }
}

}  // namespace

std::vector<Object*> Input::HitAll(Vector2 screenPoint) const {
    std::vector<Object*> hits;
    // An object with two graphics under the point is listed twice.
    VisitHits(screenPoint, [&](Object& object) {
        hits.push_back(&object);
        return true;
    });
    return hits;
}

Object* Input::Hit(Vector2 screenPoint) const {
    Object* topmost = nullptr;
    VisitHits(screenPoint, [&](Object& object) {
        topmost = &object;
        return false;
    });
    return topmost;
}

}  // namespace morvik::engine
