/*
 * Draws a row of chevron-shaped segments as a progress bar. The setters change the count or the
 * filled share and report the change; FillMesh then divides the width into cells and hands each
 * visible one to AddSegment, which lays a coloured chevron over a larger one that serves as its
 * frame. GetSize tells the layout how much width the visible cells take.
 */
#include "screens/heroes/upgrade/ascension_bar_graphic.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/mesh.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"

namespace morvik {

COMPONENT_FIELDS(AscensionBarGraphic) = {
    FIELD(_filledColor),      FIELD(_frameColor),      FIELD(_frameColorEmpty),
    FIELD(_numberOfElements), FIELD(_visibleElements), FIELD(_slantOffset),
    FIELD(_alignToRight),     FIELD(_spacing),         FIELD(_fill),
    FIELD(_gradientFactor),   FIELD(_frameSize),
};

namespace {

// A level line across a chevron.
struct ChevronEdge {
    Vector2 Left;
    float Width;
    Color Tint;
};

void AddChevronHalf(engine::Mesh& mesh, const ChevronEdge& lower, const ChevronEdge& upper) {
    // Taken before the vertices are added, so the indices are right wherever this quad lands in
    // the mesh. Its two triangles share the diagonal from first to first + 2.
    const int32_t first = mesh.VertexCount();
    mesh.AddVertex({lower.Left, 0}, lower.Tint, {});
    mesh.AddVertex({upper.Left, 0}, upper.Tint, {});
    mesh.AddVertex({upper.Left + Vector2{upper.Width, 0}, 0}, upper.Tint, {});
    mesh.AddVertex({lower.Left + Vector2{lower.Width, 0}, 0}, lower.Tint, {});
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first + 2, first + 3, first);
}

void AddChevron(engine::Mesh& mesh, const ChevronEdge& bottom, const ChevronEdge& middle, const ChevronEdge& top) {
    AddChevronHalf(mesh, bottom, middle);
    AddChevronHalf(mesh, middle, top);
}

Vector2 DirectionBetween(Vector2 from, Vector2 to) {
    const float distance = std::hypot(to.x - from.x, to.y - from.y);
    // Points that nearly coincide have no usable direction, and dividing by their distance would
    // blow up, so they give a zero vector.
    return distance > 1e-5f ? (to - from) / distance : Vector2();
}

}  // namespace

void AscensionBarGraphic::SetVisibleElements(int32_t count) {
    _visibleElements = count;
    OnFieldsChanged();
    // The count affects GetSize, so the layout must be redone. SetFill changes only colours and
    // does without this.
    MarkLayoutDirty();
}

void AscensionBarGraphic::SetFill(float share) {
    _fill = share;
    OnFieldsChanged();
}

engine::LayoutSize AscensionBarGraphic::GetSize(engine::Axis axis) const {
    const Vector2 size = Transform().Size();
    if (axis == engine::Axis::Vertical) return {0, size.y};
    if (_numberOfElements < 1) return {0, 0};
    // With a width of 200 and 10 elements, 4 visible ones take 80.
    return {0, size.x / _numberOfElements * std::clamp(_visibleElements, 0, _numberOfElements)};
}

void AscensionBarGraphic::FillMesh(engine::Mesh& mesh) {
    if (_numberOfElements < 1) return;
    const Vector2 size = Transform().Size(), corner = Transform().Rect().Min();
    const float cell = size.x / _numberOfElements;
    const int32_t visible = _visibleElements == 0 ? _numberOfElements : _visibleElements;
    // Aligned to the right, 4 visible of 10 cells that are 20 wide start 120 further on, past the
    // 6 unused cells.
    const float left = corner.x + (_alignToRight ? cell * (_numberOfElements - visible) : 0);
    // Rounds to whole segments, and in the default rounding mode halves go to the even number: a
    // fill of 0.5 over 5 segments is 2.5 and lights 2.
    const double filled = std::nearbyint(_fill * static_cast<float>(visible));
    for (int32_t i = 0; i < std::min(visible, _numberOfElements); i++) {
        AddSegment(mesh, {left + cell * i, corner.y}, {(1 - _spacing) * cell, size.y}, i < filled);
    }
}

void AscensionBarGraphic::AddSegment(engine::Mesh& mesh, Vector2 bottom, Vector2 size, bool filled) const {
    const Vector2 middle = bottom + Vector2{_slantOffset, size.y / 2};
    const Vector2 top = bottom + Vector2{0, size.y};

    const morvik::Color frame = filled ? _frameColor : _frameColorEmpty;
    const auto framed = [&](Vector2 point, Vector2 outwards) {
        return ChevronEdge{point + (outwards + Vector2{-1, 0}) * _frameSize, size.x + 2 * _frameSize, frame};
    };
    // The frame goes in before the coloured chevron so that only its rim shows. With a frame size
    // of 2, a segment 16 wide gets a frame 20 wide.
    AddChevron(mesh, framed(bottom, DirectionBetween(middle, bottom)), framed(middle, {}),
               framed(top, DirectionBetween(middle, top)));

    // The shade keeps more of its red, which warms it.
    const morvik::Color lit = filled ? _filledColor : Color();
    // A factor of 0.4 keeps 0.6 of green and blue but 0.9 of red at the bottom; the middle is the
    // mean of bottom and top.
    const float kept = 1 - _gradientFactor;
    const morvik::Color dark{lit.r * kept * 1.5f, lit.g * kept, lit.b * kept, lit.a};
    const morvik::Color between{(dark.r + lit.r) / 2, (dark.g + lit.g) / 2, (dark.b + lit.b) / 2, lit.a};
    AddChevron(mesh, {bottom, size.x, dark}, {middle, size.x, between}, {top, size.x, lit});
}

}  // namespace morvik
