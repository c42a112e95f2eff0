#pragma once

#include "engine/scene/transform.h"

namespace morvik {

class RectTransformExtensions {
public:
    static void AnchorToCenter(engine::Transform& rect) { rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f}); }
    static void AnchorToFill(engine::Transform& rect) { rect.SetAnchors({0, 0}, {1, 1}); }
    static void ResetOffset(engine::Transform& rect) {
        rect.SetOffsetMin({});
        rect.SetOffsetMax({});
    }

    // Lays a child of `root` over a placeholder anywhere.
    static void CopyLayout(engine::Transform& rect, const engine::Transform& source, const engine::Transform& root) {
        AnchorToCenter(rect);
        rect.SetSizeDelta(source.Size());
        rect.SetPivot(source.Pivot());
        rect.SetLocalPosition(root.ToLocal(source.Position()));
    }

    static Rect GetLocalBounds(const engine::Transform& rect, const engine::Transform& parent) {
        return rect.Bounds(parent);
    }
};

}  // namespace morvik
