#pragma once

#include "engine/scene/transform.h"

namespace morvik {

class RectTransformExtensions {
public:
    static void AnchorToCenter(engine::Transform& rect) { rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f}); }

    // Lays a child of `root` over a placeholder anywhere.
    static void CopyLayout(engine::Transform& rect, const engine::Transform& source, const engine::Transform& root) {
        AnchorToCenter(rect);
        rect.SetSizeDelta(source.Size());
        rect.SetPivot(source.Pivot());
        rect.SetLocalPosition(root.ToLocal(source.Position()));
    }
};

}  // namespace morvik
