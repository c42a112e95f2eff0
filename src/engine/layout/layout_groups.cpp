/*
 * Arranges the children of rows, columns and grids. The horizontal input pass finds the children,
 * and the list lasts for the passes that follow, so that pass has to run before the others. Each
 * input pass leaves totals which the group's parent can read through GetSize(). The set pass then
 * divides the room that the group really got and places each child through Put().
 */
#include <algorithm>
#include <cmath>

#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"

namespace morvik::engine {

namespace {

float Along(Axis axis, Vector2 vector) { return axis == Axis::Horizontal ? vector.x : vector.y; }

bool IgnoresLayout(const Object& object) {
    const FixedLayout* fixed = object.Get<FixedLayout>();
    return fixed && fixed->Enabled() && fixed->IgnoreLayout;
}

}  // namespace

FIELD_STRUCT_FIELDS(Padding) = {FIELD(Left), FIELD(Right), FIELD(Top), FIELD(Bottom)};

COMPONENT_FIELDS(LayoutGroup) = {FIELD(Padding), FIELD(Alignment)};

void LayoutGroup::MarkChanged() { Layout::MarkForRebuild(Transform()); }

void LayoutGroup::CalculateInput(Axis axis) {
    if (axis == Axis::Vertical) return;
    _children.clear();
    for (Object* child : Owner().Children()) {
        if (child->Active() && !IgnoresLayout(*child)) _children.push_back({&child->Transform(), {}});
    }
}

float LayoutGroup::PaddingOf(Axis axis) const {
    return axis == Axis::Horizontal ? Padding.Left + Padding.Right : Padding.Top + Padding.Bottom;
}

void LayoutGroup::SetTotals(Axis axis, LayoutSize withoutPadding) {
    const float padding = PaddingOf(axis);
    // Flexible is a weight and no length, so padding does not add to it.
    _totals[static_cast<int>(axis)] = {withoutPadding.Minimum + padding, withoutPadding.Preferred + padding,
                                       withoutPadding.Flexible};
}

float LayoutGroup::AlignmentShare(Axis axis) const {
    // The names run row by row, three to a row: MiddleRight is 5, so 5 % 3 = 2 gives 1 across and
    // 5 / 3 = 1 gives 0.5 down.
    const int place = static_cast<int>(Alignment);
    return static_cast<float>(axis == Axis::Horizontal ? place % 3 : place / 3) / 2;
}

float LayoutGroup::StartOffset(Axis axis, float neededRoom) const {
    const float room = Along(axis, Transform().Size()) - PaddingOf(axis);
    // In a width of 500 with padding 20 and 30, a content of 250 is centred at 20 + (450 - 250) /
    // 2 = 120. If the content is larger than the room, the second term turns negative, and centred
    // content sticks out on both sides.
    return (axis == Axis::Horizontal ? Padding.Left : Padding.Top) + (room - neededRoom) * AlignmentShare(axis);
}

void LayoutGroup::Put(engine::Transform& child, Axis axis, float position, float size) {
    child.SetInset(axis == Axis::Horizontal ? Edge::Left : Edge::Top, position, size);
}

// ---- rows and columns ----

COMPONENT_FIELDS(LineGroup) = {
    FIELD(Spacing),       FIELD(ReverseOrder), FIELD(ControlWidth),
    FIELD(ControlHeight), FIELD(ExpandWidth),  FIELD(ExpandHeight),
};
COMPONENT_FIELDS(HorizontalGroup) = {};
COMPONENT_FIELDS(VerticalGroup) = {};

void LineGroup::CalculateInput(Axis axis) {
    LayoutGroup::CalculateInput(axis);
    // Done once per rebuild: the vertical pass keeps the list, and a second turn would undo the
    // first.
    if (axis == Axis::Horizontal && ReverseOrder) std::ranges::reverse(Children());
    const bool control = axis == Axis::Horizontal ? ControlWidth : ControlHeight;
    const bool expand = axis == Axis::Horizontal ? ExpandWidth : ExpandHeight;
    LayoutSize total{0, 0, 0};
    for (Child& child : Children()) {
        const float size = Along(axis, child.Place->Size());
        // A child that keeps its size asks for it as minimum and preferred alike, so its cell is
        // never squeezed.
        child.Size = control ? Layout::Wishes(*child.Place, axis) : LayoutSize{size, size, 0};
        // The cell may grow even where the child keeps its size; SetLayout() then aligns the child
        // within it.
        if (expand) child.Size.Flexible = std::max(child.Size.Flexible, 1.0f);
        if (axis == _direction) {
            total.Minimum += child.Size.Minimum;
            total.Preferred += child.Size.Preferred;
            total.Flexible += child.Size.Flexible;
        } else {
            total.Minimum = std::max(total.Minimum, child.Size.Minimum);
            total.Preferred = std::max(total.Preferred, child.Size.Preferred);
            total.Flexible = std::max(total.Flexible, child.Size.Flexible);
        }
    }
    // Without children the gaps would come to minus one Spacing.
    if (axis == _direction && !Children().empty()) {
        const float gaps = Spacing * static_cast<float>(ChildCount() - 1);
        total.Minimum += gaps;
        total.Preferred += gaps;
    }
    SetTotals(axis, total);
}

void LineGroup::SetLayout(Axis axis) {
    const bool control = axis == Axis::Horizontal ? ControlWidth : ControlHeight;
    // A child that keeps its own size lies in its cell as the alignment says.
    const auto put = [&](const Child& child, float position, float cell) {
        const float size = control ? cell : Along(axis, child.Place->Size());
        Put(*child.Place, axis, position + (cell - size) * AlignmentShare(axis), size);
    };

    const float room = Along(axis, Transform().Size()) - PaddingOf(axis);
    if (axis != _direction) {
        for (const Child& child : Children()) {
            const float most = child.Size.Flexible > 0 ? room : std::min(room, child.Size.Preferred);
            // In a room of 300, a child that prefers 400 gets 300, but 350 if that is its minimum.
            const float cell = std::max(child.Size.Minimum, most);
            put(child, StartOffset(axis, cell), cell);
        }
        return;
    }

    // All grow together from their minimum to their preferred size; what is left then goes to the flexible ones.
    const LayoutSize total = GetSize(axis);
    const float minimum = total.Minimum - PaddingOf(axis), preferred = total.Preferred - PaddingOf(axis);
    // Both totals contain the gaps, so cells and gaps together fill the room. With minimum 100,
    // preferred 300 and room 250, each child goes 0.75 of its way. Below the minimum, growth stays
    // 0 and the children run over the end.
    const float growth = preferred > minimum ? std::clamp((room - minimum) / (preferred - minimum), 0.0f, 1.0f) : 0;
    const float surplus = room - preferred;
    const float share = surplus > 0 && total.Flexible > 0 ? surplus / total.Flexible : 0;
    // Asking for the whole room yields just the padding; only a surplus that nobody takes moves
    // the children as a block.
    float position = surplus > 0 && share == 0 ? StartOffset(axis, preferred) : StartOffset(axis, room);
    for (const Child& child : Children()) {
        const float cell = Lerp(child.Size.Minimum, child.Size.Preferred, growth) + child.Size.Flexible * share;
        put(child, position, cell);
        position += cell + Spacing;
    }
}

// ---- grids ----

COMPONENT_FIELDS(GridGroup) = {FIELD(CellSize), FIELD(Spacing), FIELD(Constraint), FIELD(ConstraintCount)};

int32_t GridGroup::Columns() const {
    const int32_t count = std::max(ConstraintCount, 1);
    switch (Constraint) {
        case GridConstraint::FixedColumnCount: return count;
        case GridConstraint::FixedRowCount: return std::max((ChildCount() + count - 1) / count, 1);
        case GridConstraint::Flexible: break;
    }
    const float pitch = CellSize.x + Spacing.x;
    // The last column has no gap behind it, so one is added to the room: cells of 100 with gaps of
    // 10 in a width of 320 make 330 / 110 = 3. Rounding keeps a quotient just below 3 from losing
    // a column.
    const float room = Transform().Size().x - PaddingOf(Axis::Horizontal) + Spacing.x;
    constexpr float Rounding = 0.001f;
    return pitch > 0 ? static_cast<int32_t>(std::clamp((room + Rounding) / pitch, 1.0f, 1e6f))
                     : std::max(ChildCount(), 1);
}

void GridGroup::CalculateInput(Axis axis) {
    LayoutGroup::CalculateInput(axis);
    const auto length = [&](int32_t cells) {
        const float spacing = Along(axis, Spacing);
        return static_cast<float>(cells) * (Along(axis, CellSize) + spacing) - (cells > 0 ? spacing : 0);
    };
    int32_t least, best;
    if (axis == Axis::Vertical) {
        // The width is set before heights are asked, so Columns() counts what really fits.
        least = best = (ChildCount() + Columns() - 1) / Columns();
    } else if (Constraint == GridConstraint::Flexible) {
        least = 1;
        // Close to a square: 7 children prefer 3 columns.
        best = static_cast<int32_t>(std::ceil(std::sqrt(static_cast<float>(ChildCount()))));
    } else {
        least = best = Columns();
    }
    SetTotals(axis, {length(least), length(best), -1});
}

void GridGroup::SetLayout(Axis axis) {
    // Columns that stay empty must not count, or two cells where five fit would not be centred.
    const int32_t columns = std::min(Columns(), std::max(ChildCount(), 1));
    const int32_t cells = axis == Axis::Horizontal ? columns : (ChildCount() + columns - 1) / columns;
    const float size = Along(axis, CellSize), pitch = size + Along(axis, Spacing);
    const float start = StartOffset(axis, static_cast<float>(cells) * pitch - Along(axis, Spacing));
    for (int32_t i = 0; i < ChildCount(); i++) {
        const int32_t place = axis == Axis::Horizontal ? i % columns : i / columns;
        Put(*Children()[static_cast<size_t>(i)].Place, axis, start + static_cast<float>(place) * pitch, size);
    }
}

}  // namespace morvik::engine
