/*
 * Derives sizes from contents or sprites, and answers hits for an area that draws nothing.
 * ParentSizer measures its own object each late frame and writes the result to the parent,
 * ImageSizeFitter acts once at the start, and HitArea computes only when asked.
 */
#include "ui/toolkit/layout/sizers.h"

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(ParentSizer) = {
    FIELD(_mode), FIELD(MinimumWidth), FIELD(MaximumWidth), FIELD(MinimumHeight), FIELD(MaximumHeight), FIELD(Margin),
};
COMPONENT_FIELDS(ImageSizeFitter) = {FIELD(_fitType), FIELD(_image)};
COMPONENT_FIELDS(HitArea) = {FIELD(Elliptic)};

// The minimum is applied last and so wins over the maximum. A content of 300 with a margin of 120
// makes 540, which a maximum of 500 cuts to 500.
float ParentSizer::Preferred(engine::Axis axis, int32_t minimum, int32_t maximum) const {
    const float size = engine::Layout::PreferredSize(Transform(), axis) + 2 * static_cast<float>(Margin);
    return std::max<float>(maximum > 0 ? std::min<float>(size, maximum) : size, minimum);
}

void ParentSizer::OnLateFrame() {
    const bool horizontal = _mode == ParentSizerMode::Horizontal;
    const float size = horizontal ? PreferredWidth() : PreferredHeight();
    engine::Object& parent = *Owner().Parent();
    if (engine::FixedLayout* wishes = parent.Get<engine::FixedLayout>()) {
        // The layout is marked only when the wish differs from the last one, as this runs every
        // frame.
        if (std::exchange(horizontal ? wishes->Preferred.x : wishes->Preferred.y, size) != size) wishes->MarkChanged();
    } else {
        parent.Transform().SetSize(horizontal ? engine::Axis::Horizontal : engine::Axis::Vertical, size);
    }
}

void ImageSizeFitter::OnStart() {
    if (!_image || !_image->Sprite()) return;
    const Vector2 sprite = _image->Sprite()->Size();
    engine::Transform& place = _image->Transform();
    if (_fitType == engine::Axis::Horizontal) {
        // A width of 200 and a sprite of 100 by 50 give a height of 100.
        place.SetSize(engine::Axis::Vertical, place.Size().x * sprite.y / sprite.x);
    } else {
        place.SetSize(engine::Axis::Horizontal, place.Size().y * sprite.x / sprite.y);
    }
}

bool HitArea::HitTest(Vector2 screenPoint) const {
    if (!Elliptic) return true;
    Vector2 local;
    Transform().ScreenToLocal(screenPoint, local);
    const Rect rect = Transform().Rect();
    // Dividing by the size turns the ellipse into a circle of radius 0.5. A corner lies at (0.5,
    // 0.5), about 0.71 from the middle, and is missed.
    return Length((local - rect.Center()) / rect.Size()) <= 0.5f;
}

}  // namespace morvik
