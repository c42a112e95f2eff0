/*
 * Small trees of objects are laid out, and the tests compare where the children end up.
 * Layout::Rebuild does the work at once, while tests of changes run a world frame and expect the
 * layout to have noticed by itself. Places are turned into distances from the parent's upper left
 * corner, so the expected numbers read like a page. The last tests cover the canvas scale, nested
 * canvas groups and the slider.
 */
#include "engine/layout/layout.h"

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/device/device.h"
#include "engine/layout/canvas.h"
#include "engine/layout/slider.h"
#include "engine/scene/world.h"

namespace morvik {

// GoogleTest finds this function through the namespace of its argument, so it has to stand in
// morvik and not further inside. A failed comparison then prints four numbers.
static void PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.X << " " << rect.Y << " " << rect.Width << " " << rect.Height;
}

namespace engine {
namespace {

class LayoutTest : public testing::Test {
protected:
    LayoutTest() { Clock::Use(std::make_shared<ManualClock>()); }
    ~LayoutTest() override { Clock::Use(nullptr); }

    // Makes a group on an object of its own without a parent, so nothing else changes the size
    // given here.
    template <class Group>
    Group& Make(Vector2 size) {
        Object& object = Object::Create("group");
        object.Transform().SetSize(size);
        return object.Add<Group>();
    }
    // Takes the group itself and hangs the child on the object that owns it.
    static Object& Child(Component& parent, Vector2 size = {100, 100}) {
        Object& child = Object::Create("child", &parent.Owner());
        child.Transform().SetSize(size);
        return child;
    }
    // A value of -1 is no wish at all: the question then goes on to other elements on the object.
    // Two calls on one object add two elements.
    static FixedLayout& Wish(Object& object, Vector2 minimum, Vector2 preferred, Vector2 flexible = {-1, -1}) {
        auto& fixed = object.Add<FixedLayout>();
        fixed.Minimum = minimum;
        fixed.Preferred = preferred;
        fixed.Flexible = flexible;
        return fixed;
    }
    // From the parent's upper left corner, y downwards.
    static Rect PlaceOf(const Object& child) {
        const Transform& transform = child.Transform();
        const Rect parent = child.Parent()->Transform().Rect();
        // The local position is that of the pivot; the minimum of the child's own rect leads from
        // there to its lower left corner. The upper edge is one height above that, hence the
        // height in the subtraction.
        const Vector2 corner = transform.LocalPosition().XY() + transform.Rect().Min();
        return {corner.x - parent.XMin(), parent.YMax() - corner.y - transform.Size().y, transform.Size().x,
                transform.Size().y};
    }

    World _world;
};

TEST_F(LayoutTest, AlignmentPlacesChildrenThatKeepTheirSize) {
    const struct {
        Alignment Where;
        Vector2 First;
    } cases[] = {
        {Alignment::UpperLeft, {10, 5}},   {Alignment::UpperCenter, {90, 5}},   {Alignment::UpperRight, {170, 5}},
        {Alignment::MiddleLeft, {10, 30}}, {Alignment::MiddleCenter, {90, 30}}, {Alignment::MiddleRight, {170, 30}},
        {Alignment::LowerLeft, {10, 55}},  {Alignment::LowerCenter, {90, 55}},  {Alignment::LowerRight, {170, 55}},
    };
    auto& row = Make<HorizontalGroup>({300, 100});
    // Left, right, top, bottom. Inside are 300 - 40 = 260 by 80, and the children need 50 + 20 +
    // 30 = 100 by 30. That leaves 160 and 50 to share out: the centre starts at 10 + 80 = 90 and
    // the right at 170, the middle at 5 + 25 = 30 and the lower edge at 55.
    row.Padding = {10, 30, 5, 15};
    row.Spacing = 20;
    Object& first = Child(row, {50, 30});
    Object& second = Child(row, {30, 30});
    for (const auto& [where, corner] : cases) {
        row.Alignment = where;
        Layout::Rebuild(row.Transform());
        EXPECT_EQ(PlaceOf(first), (Rect{corner.x, corner.y, 50, 30})) << NameOf(where);
        // The first child's 50 and the spacing of 20 make the 70.
        EXPECT_EQ(PlaceOf(second), (Rect{corner.x + 70, corner.y, 30, 30})) << NameOf(where);
    }
}

TEST_F(LayoutTest, ChildrenShareTheRoomByTheirWishes) {
    const struct {
        float Width;
        float First, Second;
    } cases[] = {
        {100, 50, 100},                    // too narrow: their minimum
        {150, 50, 100},  {225, 75, 150},   // half way to what they prefer
        {300, 100, 200}, {420, 130, 290},  // the rest goes to the flexible, 1 : 3
    };
    auto& row = Make<HorizontalGroup>({0, 80});
    // The group sets the sizes itself here, so the 100 x 100 that Child gives does not matter.
    row.ControlWidth = row.ControlHeight = true;
    Object& first = Child(row);
    Object& second = Child(row);
    Wish(first, {50, 10}, {100, 20}, {1, 1});
    // The minimum widths add up to 150 and the preferred ones to 300. At 225 half of the
    // difference is there, so each gets half of its own: 50 + 25 and 100 + 50. At 420 the spare
    // 120 are split into 30 and 90. At 100 nothing shrinks below its minimum, and the second child
    // sticks out.
    Wish(second, {100, 10}, {200, 20}, {3, -1});
    for (const auto& [width, firstWidth, secondWidth] : cases) {
        row.Transform().SetSize({width, 80});
        Layout::Rebuild(row.Transform());
        EXPECT_EQ(PlaceOf(first), (Rect{0, 0, firstWidth, 80})) << width;
        // Across the row the first is flexible and fills the 80, while the second has no such wish
        // and keeps its preferred 20.
        EXPECT_EQ(PlaceOf(second), (Rect{firstWidth, 0, secondWidth, 20})) << width;
    }
    EXPECT_EQ(Layout::MinimumSize(row.Transform(), Axis::Horizontal), 150);
    EXPECT_EQ(Layout::PreferredSize(row.Transform(), Axis::Horizontal), 300);
    EXPECT_EQ(Layout::FlexibleSize(row.Transform(), Axis::Horizontal), 4);
}

TEST_F(LayoutTest, HighestPriorityAnswersAndTheLargestOfEquals) {
    Object& object = Object::Create("object");
    auto& low = Wish(object, {80, -1}, {300, 10});
    auto& high = Wish(object, {-1, -1}, {100, -1});
    high.Priority = 2;
    // The higher priority has no minimum to offer, so the lower one answers. For the preferred
    // width it does have a value, and 100 wins over the larger 300.
    EXPECT_EQ(Layout::MinimumSize(object.Transform(), Axis::Horizontal), 80);
    EXPECT_EQ(Layout::PreferredSize(object.Transform(), Axis::Horizontal), 100);
    EXPECT_EQ(Layout::PreferredSize(object.Transform(), Axis::Vertical), 10);
    // Now both have the same priority, and the larger value wins.
    high.Priority = 1;
    EXPECT_EQ(Layout::PreferredSize(object.Transform(), Axis::Horizontal), 300);
    // A disabled element is not asked.
    low.SetEnabled(false);
    EXPECT_EQ(Layout::PreferredSize(object.Transform(), Axis::Horizontal), 100);
}

TEST_F(LayoutTest, GridFillsRows) {
    const struct {
        GridConstraint Constraint;
        Alignment Where;
        Vector2 Last;  // the fifth cell
    } cases[] = {
        {GridConstraint::Flexible, Alignment::UpperLeft, {120, 70}},          // three fit
        {GridConstraint::FixedColumnCount, Alignment::UpperLeft, {10, 140}},  // two columns
        {GridConstraint::FixedRowCount, Alignment::UpperLeft, {120, 70}},     // two rows
        {GridConstraint::FixedColumnCount, Alignment::LowerRight, {190, 240}},
    };
    auto& grid = Make<GridGroup>({400, 300});
    grid.Padding.Left = 10;
    grid.CellSize = {100, 60};
    grid.Spacing = {10, 10};
    for (int i = 0; i < 5; i++) Child(grid);
    for (const auto& [constraint, where, last] : cases) {
        grid.Constraint = constraint;
        grid.Alignment = where;
        Layout::Rebuild(grid.Transform());
        EXPECT_EQ(PlaceOf(grid.Owner().Child(4)), (Rect{last.x, last.y, 100, 60})) << NameOf(constraint);
    }
    // Still two columns from the last case: 10 + 100 + 10 + 100 wide, and three rows of 60 with
    // two gaps high.
    EXPECT_EQ(Layout::PreferredSize(grid.Transform(), Axis::Horizontal), 220);
    EXPECT_EQ(Layout::PreferredSize(grid.Transform(), Axis::Vertical), 200);
}

// As high as its letters need in the width that it was given.
class Paragraph : public Component, public LayoutElement {
public:
    float Letters = 0;
    LayoutSize GetSize(Axis axis) const override {
        // The height comes from the present width, so the answer is right just when the width has
        // already been set.
        return {0, axis == Axis::Horizontal ? Letters : std::ceil(Letters / Transform().Size().x) * 10, -1};
    }
    COMPONENT(Paragraph, Component)
};
COMPONENT_FIELDS(Paragraph) = {};

TEST_F(LayoutTest, WidthsAreFinalBeforeHeightsAreAsked) {
    auto& column = Make<VerticalGroup>({200, 10});
    column.ControlWidth = column.ControlHeight = true;
    column.Owner().Add<SizeFitter>().Vertical = FitMode::Preferred;  // behind the group, and yet before it
    // At its first width of 100 it would need two lines and be 20 high. The box below must start
    // at 10, which shows that the new width was used.
    Child(column).Add<Paragraph>().Letters = 150;
    Object& box = Child(column);
    auto& inner = box.Add<VerticalGroup>();
    inner.ControlWidth = inner.ControlHeight = true;
    inner.Padding = {50, 50, 5, 5};
    Object& text = Child(inner);
    // The paddings leave 200 - 100 = 100, so 450 letters make five lines, 50 high. With 5 above
    // and below, the box is 60 high and the whole column 70.
    text.Add<Paragraph>().Letters = 450;

    Layout::Rebuild(column.Transform());
    EXPECT_EQ(PlaceOf(box), (Rect{0, 10, 200, 60}));
    EXPECT_EQ(PlaceOf(text), (Rect{50, 5, 100, 50}));
    EXPECT_EQ(column.Transform().Size(), (Vector2{200, 70}));
}

// Nobody calls Rebuild here: each change has to mark the group by itself, and a frame has to be
// enough to move the children.
TEST_F(LayoutTest, WhatChangesIsInPlaceAtTheEndOfTheFrame) {
    auto& row = Make<HorizontalGroup>({500, 100});
    std::vector<Object*> children;
    for (int i = 0; i < 4; i++) children.push_back(&Child(row));
    // Child 1 is destroyed below and its pointer stays in the list, so it must not be asked for
    // after that.
    const auto left = [&](int child) { return PlaceOf(*children[static_cast<size_t>(child)]).X; };
    _world.RunFrame();
    EXPECT_EQ(left(3), 300);

    children[0]->SetActive(false);
    _world.RunFrame();
    EXPECT_EQ(left(3), 200);

    children[1]->Destroy();
    _world.RunFrame();
    EXPECT_EQ(left(3), 100);

    children[3]->SetAsFirstSibling();
    _world.RunFrame();
    EXPECT_EQ(left(3), 0);
    EXPECT_EQ(left(2), 100);

    // The child stays where it is in the tree, but takes no room any more, so the next one moves
    // up to 0.
    children[3]->Add<FixedLayout>().IgnoreLayout = true;
    _world.RunFrame();
    EXPECT_EQ(left(2), 0);

    row.Alignment = Alignment::UpperRight;
    row.Transform().SetSize({700, 100});
    _world.RunFrame();
    // Just one child still counts, and 700 - 100 = 600.
    EXPECT_EQ(left(2), 600);
}

TEST_F(LayoutTest, ARowPlacesWhatSizesItselfByItsNewSize) {
    auto& row = Make<HorizontalGroup>({500, 100});
    std::vector<Object*> chips;
    for (const float width : {200.0f, 30.0f, 40.0f}) {
        chips.push_back(&Child(row));
        Wish(*chips.back(), {0, 0}, {width, 50});
        // The chip sets its own width, which the row does not control. The row has to wait for
        // that: with the old widths of 100 the second chip would be at 100 and not at 200.
        chips.back()->Add<SizeFitter>().Horizontal = FitMode::Preferred;
    }
    Layout::Rebuild(row.Transform());
    EXPECT_EQ(PlaceOf(*chips[1]), (Rect{200, 0, 30, 100}));
    EXPECT_EQ(PlaceOf(*chips[2]), (Rect{230, 0, 40, 100}));
}

TEST_F(LayoutTest, HiddenPartsAreLaidOutOnRequest) {
    auto& row = Make<HorizontalGroup>({500, 100});
    row.Owner().SetActive(false);
    Child(row);
    Object& second = Child(row);
    // The row is inactive, but a direct call has to place its children all the same.
    Layout::Rebuild(row.Transform());
    EXPECT_EQ(PlaceOf(second).X, 100);
}

// Wants another size whenever it gets one, and counts.
class Restless : public Component, public LayoutElement {
public:
    int Asked = 0;
    // Marks itself in the middle of the pass that asks it, and its wish grows each time, so a
    // layout that ran until nothing changed would never end.
    void CalculateInput(Axis) override {
        Asked++;
        Layout::MarkForRebuild(Transform());
    }
    LayoutSize GetSize(Axis) const override { return {0, static_cast<float>(Asked), -1}; }
    void OnRectResized() override { Layout::MarkForRebuild(Transform()); }
    COMPONENT(Restless, Component)
};
COMPONENT_FIELDS(Restless) = {};

TEST_F(LayoutTest, SetPassThatChangesSizesIsNotBegunAnew) {
    auto& row = Make<HorizontalGroup>({500, 100});
    row.ControlWidth = row.ControlHeight = true;
    auto& restless = Child(row).Add<Restless>();
    _world.RunFrame();
    EXPECT_EQ(restless.Asked, 2);  // once for each axis
    _world.RunFrame();
    // The marks made during the pass are not kept for the next frame either, or it would ask
    // again.
    EXPECT_EQ(restless.Asked, 2);
}

TEST_F(LayoutTest, CanvasFitsTheReferenceIntoTheScreen) {
    const Vector2 screen = Device::Current().ScreenSize;
    const struct {
        Vector2 Screen;
        // The scale is the smaller of width / 1080 and height / 1920. For 540 x 1170 that is 0.5
        // against about 0.61, so the canvas becomes 1080 x 2340 units: at least the reference in
        // both directions.
        float Scale;
    } cases[] = {{{1080, 1920}, 1}, {{540, 1170}, 0.5f}, {{1536, 2048}, 2048 / 1920.0f}, {{2160, 3840}, 2}};
    auto& canvas = Object::Create("canvas").Add<Canvas>();
    Object& corner = Object::Create("corner", &canvas.Owner());
    // Anchored to the upper right corner, so its world position shows how large the canvas is in
    // pixels.
    corner.Transform().SetAnchors({1, 1}, {1, 1});
    for (const auto& [size, scale] : cases) {
        Device::Current().ScreenSize = size;
        _world.ResizeScreen();
        EXPECT_FLOAT_EQ(canvas.ScaleFactor(), scale);
        EXPECT_FLOAT_EQ(corner.Transform().Position().x, size.x);  // world units are pixels
        EXPECT_FLOAT_EQ(corner.Transform().Position().y, size.y);
        EXPECT_GE(canvas.Transform().Size().x, 1079.99f);
        EXPECT_GE(canvas.Transform().Size().y, 1919.99f);
    }
    // The Device is shared with other tests and the fixture does not restore it, so the old size
    // is put back here.
    Device::Current().ScreenSize = screen;
}

TEST_F(LayoutTest, CanvasGroupsWorkDownTheTree) {
    auto& outer = Object::Create("outer").Add<CanvasGroup>();
    auto& inner = Object::Create("inner", &outer.Owner()).Add<CanvasGroup>();
    const Object& leaf = Object::Create("leaf", &inner.Owner());
    outer.SetAlpha(0.5f);
    inner.SetAlpha(0.5f);
    outer.Interactable = false;
    // The alphas are multiplied down the tree: 0.5 * 0.5. One group that is not interactable is
    // enough to block what lies below.
    EXPECT_EQ(CanvasGroup::AlphaOf(leaf), 0.25f);
    EXPECT_FALSE(CanvasGroup::IsInteractable(leaf));
    inner.IgnoreParentGroups = true;
    EXPECT_EQ(CanvasGroup::AlphaOf(leaf), 0.5f);
    EXPECT_TRUE(CanvasGroup::IsInteractable(leaf));
    // A disabled group has no say, and its IgnoreParentGroups goes with it, so the outer group
    // counts again.
    inner.SetEnabled(false);
    EXPECT_FALSE(CanvasGroup::IsInteractable(leaf));
}

TEST_F(LayoutTest, SliderKeepsItsValueWithinTheLimits) {
    // The value is cut to the limits first, and the fill then takes its share of the 200: 25 of
    // 100 gives 50.
    const struct { float Value, Kept, Width; } cases[] = {{25, 25, 50}, {150, 100, 200}, {-5, 0, 0}};
    Object& object = Object::Create("slider");
    object.Transform().SetSize({200, 20});
    Object& fill = Object::Create("fill", &object);
    fill.Transform().StretchToParent();
    auto& slider = object.Add<Slider>();
    slider.Fill = fill;
    slider.SetLimits(0, 100);
    for (const auto& [value, kept, width] : cases) {
        slider.SetValue(value);
        EXPECT_EQ(slider.Value(), kept);
        EXPECT_EQ(fill.Transform().Size(), (Vector2{width, 20}));
    }
    slider.SetValue(80);
    // New limits cut the value that is already there, without another SetValue.
    slider.SetLimits(0, 50);
    EXPECT_EQ(slider.Value(), 50);
}

}  // namespace
}  // namespace engine
}  // namespace morvik
