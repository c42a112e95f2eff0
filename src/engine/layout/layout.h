#pragma once

#include <cstdint>
#include <vector>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace morvik::engine {

// What a component answers about the size it wants. -1 means "no answer"; among several components of one object the
// highest priority counts, and the largest of equal ones.
struct LayoutSize {
    float Minimum = -1;
    float Preferred = -1;
    float Flexible = -1;
};

// Implemented by components that take part in layout: texts, images, groups, and widgets with sizes of their own.
//
// A rebuild makes four passes over all that is active below its root: horizontal inputs (children first), horizontal
// setting (parents first), then the same vertically. So widths are final before heights are asked.
class LayoutElement {
public:
    virtual ~LayoutElement() = default;
    virtual void CalculateInput(Axis) {}
    virtual LayoutSize GetSize(Axis axis) const = 0;
    virtual int32_t LayoutPriority() const { return 0; }
};

// Implemented by components that place children or size themselves. A set pass may change sizes; it is not begun anew.
class LayoutController {
public:
    virtual ~LayoutController() = default;
    virtual void SetLayout(Axis axis) = 0;
    // Those that size their own rectangle come before those that fill it with children. They do it once more
    // beforehand, as soon as their own inputs are known: a row above them that leaves their size alone places them by
    // it.
    virtual bool SizesItself() const { return false; }
};

class Layout {
public:
    // For a rectangle whose wishes changed. Before this frame is drawn, the topmost of the controllers that hang
    // together above it is rebuilt. Cheap; marking twice is marking once. What a rebuild itself marks below its root is
    // part of that rebuild already.
    static void MarkForRebuild(Transform& transform);
    // Now, shown or not: sizes and positions below can be read when the call returns.
    static void Rebuild(Transform& transform);

    // What the object's components wish for together; 0 where nobody answers, the preferred size at least the minimum.
    static LayoutSize Wishes(const Transform& transform, Axis axis);
    static float MinimumSize(const Transform& transform, Axis axis) { return Wishes(transform, axis).Minimum; }
    static float PreferredSize(const Transform& transform, Axis axis) { return Wishes(transform, axis).Preferred; }
    static float FlexibleSize(const Transform& transform, Axis axis) { return Wishes(transform, axis).Flexible; }
};

// Sizes written in a template; they win over the object's other components by priority.
class FixedLayout : public Component, public LayoutElement {
public:
    bool IgnoreLayout = false;  // groups above it leave it alone
    Vector2 Minimum{-1, -1};
    Vector2 Preferred{-1, -1};
    Vector2 Flexible{-1, -1};
    int32_t Priority = 1;

    void MarkChanged();  // after changing a value at run time

    LayoutSize GetSize(Axis axis) const override;
    int32_t LayoutPriority() const override { return Priority; }

protected:
    void OnEnabled() override { MarkChanged(); }
    void OnDisabled() override { MarkChanged(); }
    void OnFieldsChanged() override { MarkChanged(); }

    COMPONENT(FixedLayout, Component)
};

// Sizes its own rectangle as its layout components want it.
MORVIK_ENUM(FitMode, Unconstrained, Minimum, Preferred)
class SizeFitter : public Component, public LayoutController {
public:
    FitMode Horizontal = FitMode::Unconstrained;
    FitMode Vertical = FitMode::Unconstrained;

    void MarkChanged();  // after changing a mode at run time

    void SetLayout(Axis axis) override;
    bool SizesItself() const override { return true; }

protected:
    void OnEnabled() override { MarkChanged(); }

    COMPONENT(SizeFitter, Component)
};

MORVIK_ENUM(Alignment, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
            LowerCenter, LowerRight)

struct Padding {
    float Left = 0;
    float Right = 0;
    float Top = 0;
    float Bottom = 0;
    bool operator==(const Padding&) const = default;
    FIELD_STRUCT(Padding)
};

// Common to rows, columns and grids: active children that do not ignore layout, in sibling order.
class LayoutGroup : public Component, public LayoutElement, public LayoutController {
public:
    engine::Padding Padding;
    engine::Alignment Alignment = engine::Alignment::UpperLeft;

    void MarkChanged();  // after changing a value at run time

    void CalculateInput(Axis axis) override;  // overrides call it first: it finds the children
    LayoutSize GetSize(Axis axis) const override { return _totals[static_cast<int>(axis)]; }

    void OnRectResized() override { MarkChanged(); }
    void OnChildrenChanged() override;

protected:
    void OnEnabled() override { MarkChanged(); }
    void OnDisabled() override { MarkChanged(); }
    void OnFieldsChanged() override { MarkChanged(); }

    struct Child {
        engine::Transform* Place;
        LayoutSize Size;  // along the axis of the present passes
    };
    std::vector<Child>& Children() { return _children; }  // during a rebuild
    int32_t ChildCount() const { return static_cast<int32_t>(_children.size()); }

    float PaddingOf(Axis axis) const;  // of both sides
    void SetTotals(Axis axis, LayoutSize withoutPadding);
    // Where to begin, from the left or the top, so that what needs this much room lies as the alignment says.
    float StartOffset(Axis axis, float neededRoom) const;
    float AlignmentShare(Axis axis) const;  // 0 left and top, 1 right and bottom
    static void Put(engine::Transform& child, Axis axis, float position, float size);

private:
    std::vector<Child> _children;
    LayoutSize _totals[2];

    COMPONENT(LayoutGroup, Component)
};

class LineGroup : public LayoutGroup {
public:
    float Spacing = 0;
    bool ReverseOrder = false;
    // The group sets the children's size; otherwise they keep their own.
    bool ControlWidth = false;
    bool ControlHeight = false;
    // Children share the room that is left.
    bool ExpandWidth = false;
    bool ExpandHeight = false;

    void CalculateInput(Axis axis) override;
    void SetLayout(Axis axis) override;

protected:
    explicit LineGroup(Axis direction) : _direction(direction) {}

private:
    Axis _direction;

    COMPONENT(LineGroup, LayoutGroup)
};

class HorizontalGroup : public LineGroup {
public:
    HorizontalGroup() : LineGroup(Axis::Horizontal) {}
    COMPONENT(HorizontalGroup, LineGroup)
};

class VerticalGroup : public LineGroup {
public:
    VerticalGroup() : LineGroup(Axis::Vertical) {}
    COMPONENT(VerticalGroup, LineGroup)
};

MORVIK_ENUM(GridConstraint, Flexible, FixedColumnCount, FixedRowCount)
class GridGroup : public LayoutGroup {
public:
    Vector2 CellSize{100, 100};
    Vector2 Spacing;
    GridConstraint Constraint = GridConstraint::Flexible;
    int32_t ConstraintCount = 2;

    void CalculateInput(Axis axis) override;
    void SetLayout(Axis axis) override;

private:
    int32_t Columns() const;  // with the present width

    COMPONENT(GridGroup, LayoutGroup)
};

}  // namespace morvik::engine
