#pragma once

#include "engine/scene/object.h"

namespace morvik {

// Taps for scripts. Only the click is delivered, to the topmost thing there that takes one: nothing is pressed or
// released.
class InputDispatcher {
public:
    static void FireClickAt(const engine::Transform& rectTransform) {
        FireClick(rectTransform.Rect().Center(), rectTransform);
    }
    static void FireClick(Vector2 localPoint, const engine::Transform& rectTransform);
    static Vector2 ConvertLocalToScreen(const engine::Transform& rectTransform, Vector2 point) {
        return rectTransform.ToWorld(point).XY();
    }
};

// A red mark above everything, for two seconds, where a script tapped last.
class InputDrawer {
public:
    static void DebugDrawInput(Vector2 screenPosition, engine::Object& canvas);
};

}  // namespace morvik
