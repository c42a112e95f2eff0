/*
 * Swipes, taps and wheel turns are injected into a ScrollView that holds a column of rows, and the
 * tests read back where the content lies. The fixture builds canvas, view and content; a test then
 * adds its rows, which runs a frame so that the layout gives the content its height. Injected
 * input is followed by a frame before its effect is checked, so the order of inject, run and look
 * matters. The offset is the content's anchored y: 0 is the top of the list, and it grows as the
 * finger moves up.
 */
#include "engine/input/scroll_view.h"

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/layout.h"
#include "engine/scene/world.h"

namespace morvik::engine {
namespace {

// Counts what reaches the rows. The counters are static and so shared by the whole list; the
// fixture sets them to 0, since they outlive a test.
class Row : public Component, public PointerDownHandler, public PointerClickHandler {
public:
    static inline int Presses = 0, Clicks = 0;
    void OnPointerDown(PointerEvent&) override { Presses++; }
    void OnPointerClick(PointerEvent&) override { Clicks++; }
    COMPONENT(Row, Component)
};
COMPONENT_FIELDS(Row) = {};

// Stands for something around the list that takes drags, and sums how far it was dragged sideways.
class Page : public Component, public DragHandler {
public:
    float Way = 0;
    void OnDrag(PointerEvent& event) override { Way += event.Delta.x; }
    COMPONENT(Page, Component)
};
COMPONENT_FIELDS(Page) = {};

// A list on a screen of 1080 x 1920: a view of 1000 x 1500 at (40, 200), rows of 100.
class ScrollViewTest : public testing::Test {
protected:
    // With its pivot at (0, 0) the view covers y from 200 to 1700, so test points must lie in
    // there to hit a row. The content hangs from the view's upper edge by anchors and pivot, which
    // makes offset 0 the top. The column sets the rows' width but not their height, and the fitter
    // makes the content as high as its rows: 20 rows are 2000 high and leave 500 to scroll.
    ScrollViewTest() {
        Clock::Use(std::make_shared<ManualClock>());
        Row::Presses = Row::Clicks = 0;
        Object& canvas = Object::Create("canvas");
        canvas.Add<Canvas>();
        Object& view = Object::Create("view", &canvas);
        view.Transform().SetPivot({0, 0});
        view.Transform().SetSize({1000, 1500});
        view.Transform().SetPosition({40, 200});
        view.Add<Image>();
        view.Add<RectMask>();
        Object& content = Object::Create("content", &view);
        content.Transform().SetAnchors({0, 1}, {1, 1});
        content.Transform().SetPivot({0.5f, 1});
        content.Transform().SetAnchoredPosition({});
        content.Transform().SetSizeDelta({0, 0});
        auto& column = content.Add<VerticalGroup>();
        column.ControlWidth = column.ExpandWidth = true;
        content.Add<SizeFitter>().Vertical = FitMode::Preferred;
        _scroll = view.Add<ScrollView>();
        _scroll->Horizontal = false;
        _scroll->Content = content;
    }
    ~ScrollViewTest() override { Clock::Use(nullptr); }

    // Names start at "0" with each call, so rows of a second call share names with earlier ones
    // and are better found by index. The frame at the end lays the rows out; without it the
    // content would still have its old height.
    void AddRows(int count) {
        for (int i = 0; i < count; i++) {
            Object& row = Object::Create(std::to_string(i), _scroll->Content.Get());
            row.Add<Image>();
            row.Add<Row>();
        }
        _world.RunFrame();
    }
    // Gives the name of the object that input would hit there, or an empty string where it hits
    // nothing.
    std::string NameAt(Vector2 point) const {
        const Object* hit = _input.Hit(point);
        return hit ? hit->Name() : "";
    }
    float Offset() const { return _scroll->Content->Transform().AnchoredPosition().y; }
    void Run(int frames) {
        for (int i = 0; i < frames; i++) _world.RunFrame();
    }
    // Press and release are both queued before a frame runs.
    void Tap(Vector2 point) {
        _input.InjectPress(point);
        _input.InjectRelease();
        Run(2);
    }

    // Members are set up before the constructor's body runs, so the world is there when the body
    // creates objects.
    World _world;
    Handle<ScrollView> _scroll;
    Input& _input = Input::Current();
};

TEST_F(ScrollViewTest, RowUnderTheFingerStaysThereAndGetsNoClick) {
    AddRows(1000);
    // Swipe n moves up by 12 steps of 17 + n, so the last one ends at y = 300 + 12 * 46 = 852,
    // still inside the view.
    for (int swipe = 0; swipe < 30; swipe++) {
        Vector2 finger{500, 300};
        _input.InjectPress(finger);
        _world.RunFrame();
        const std::string row = NameAt(finger);
        const Transform& place = _scroll->Content->Find(row)->Transform();
        // The finger's place within the row. If its y stays the same, the row has moved exactly
        // with the finger, with no jump when the drag begins.
        const Vector3 grip = place.ToLocal(finger);
        for (int i = 0; i < 12; i++) {
            // The finger also drifts sideways by 3 a step, which is why just y is compared below.
            finger += {3, 17.0f + static_cast<float>(swipe)};
            _input.InjectMove(finger);
            _world.RunFrame();
            ASSERT_EQ(NameAt(finger), row) << swipe << " " << i;
            ASSERT_NEAR(place.ToLocal(finger).y, grip.y, 0.05f);
        }
        _input.InjectRelease();
        Run(20);  // and on by itself
    }
    EXPECT_EQ(Row::Clicks, 0);
    // The slowest swipe alone, taken 30 times, makes 6120, so the list cannot have slipped back
    // between swipes.
    EXPECT_GT(Offset(), 30 * 12 * 17);

    // The list must rest before the tap, because a press that stops a running list does not reach
    // the row.
    _scroll->StopMovement();
    Tap({500, 300});
    EXPECT_EQ(Row::Clicks, 1);
}

TEST_F(ScrollViewTest, AFingerThatStopsARunningListPressesNothingInIt) {
    AddRows(100);
    // Half of each row is a shelf, which takes the drags on it.
    for (Object* row : _scroll->Content->Children()) {
        // The shelf covers the left half, x from 40 to 540. A press at x = 300 lands on it and one
        // at x = 800 on the row beside it.
        Object& shelf = Object::Create("shelf", row);
        shelf.Transform().SetAnchors({0, 0}, {0.5f, 1});
        shelf.Transform().SetSizeDelta({});
        shelf.Add<Image>();
        shelf.Add<ScrollView>().Vertical = false;
    }
    // First the list is caught at full speed, then when it has slowed to 100 or less but still
    // moves. The fast catch is swallowed, the slow one counts as a normal press.
    for (const bool creeps : {false, true}) {
        _input.InjectPress({800, 300});
        for (const float y : {300.0f, 500.0f, 700.0f, 900.0f}) {
            _input.InjectMove({800, y});
            Run(1);
        }
        _input.InjectRelease();
        Run(1);
        while (creeps && _scroll->Velocity().y > 100) Run(1);
        EXPECT_GT(_scroll->Velocity().y, creeps ? 50 : 1000);
        // The press that began the swipe was on a row too, so the count starts again here.
        Row::Presses = 0;
        // This press lands on the inner view, and yet the outer list has to stop.
        _input.InjectPress({300, 800});
        Run(1);
        EXPECT_EQ(_scroll->Velocity().y, 0);
        _input.InjectRelease();
        Run(2);
        EXPECT_EQ(Row::Presses, creeps ? 1 : 0);
        EXPECT_EQ(Row::Clicks, creeps ? 1 : 0);
    }

    // What springs back from where code has moved it was swung by nobody.
    Row::Clicks = 0;
    // An offset of -500 is beyond the top, so the list springs back faster than the swipe above
    // had to be. The tap still counts, so speed alone does not decide.
    _scroll->Content->Transform().SetAnchoredPosition({0, -500});
    Run(3);
    EXPECT_GT(_scroll->Velocity().y, 1000);
    Tap({800, 800});
    EXPECT_EQ(Row::Clicks, 1);
}

TEST_F(ScrollViewTest, DragAcrossItTurnsThePageThatItLiesOn) {
    AddRows(20);
    // Otherwise the list would run on after the release and the offsets below would not equal the
    // drags.
    _scroll->Inertia = false;
    const auto drag = [this](Vector2 way) {
        _input.InjectPress({500, 800});
        _world.RunFrame();
        _input.InjectMove(Vector2{500, 800} + way);
        _world.RunFrame();
        _input.InjectRelease();
        _world.RunFrame();
    };
    drag({-200, 40});  // nothing around it takes drags
    EXPECT_NEAR(Offset(), 40, 1);

    const Page& page = _scroll->Owner().Parent()->Add<Page>();
    // The first drag left the list at 40; this puts it back to the top.
    _scroll->SetVerticalPosition(1);
    drag({-200, 40});
    // The page gets the whole 200, including the part before the direction was clear, and the list
    // gets nothing of the 40.
    EXPECT_EQ(page.Way, -200);
    EXPECT_NEAR(Offset(), 0, 0.01f);
    drag({-40, 200});
    EXPECT_EQ(page.Way, -200);
    EXPECT_NEAR(Offset(), 200, 1);
}

TEST_F(ScrollViewTest, DragGoesOnWhenRowsComeAbove) {
    AddRows(100);
    _scroll->SetVerticalPosition(0.5f);
    _input.InjectPress({500, 900});
    _input.InjectMove({500, 930});
    _world.RunFrame();
    const std::string row = NameAt({500, 930});
    AddRows(1);
    // The new row has index 100 but the name "0", which the first row has as well. Moving it to
    // the front pushes the other rows down by 100, and the next step makes up for that.
    _scroll->Content->Child(100).SetAsFirstSibling();
    Transform& content = _scroll->Content->Transform();
    content.SetAnchoredPosition(content.AnchoredPosition() + Vector2{0, 100});  // as the chat keeps the reader's place
    _input.InjectMove({500, 940});
    _world.RunFrame();
    EXPECT_EQ(NameAt({500, 940}), row);
    // The 100 that code moved the content by must not count as speed of the finger.
    EXPECT_LT(std::abs(_scroll->Velocity().y), 1000);
}

TEST_F(ScrollViewTest, PastTheEndItStretchesAndComesBack) {
    AddRows(20);  // 2,000 high
    const auto pull = [&](float by) {
        _input.InjectPress({500, 800});
        _world.RunFrame();
        _input.InjectMove({500, 800 + by});
        _world.RunFrame();
        // Read while the finger is still down, since the release lets the list spring back or run
        // on.
        const float offset = Offset();
        _input.InjectRelease();
        Run(120);
        return offset;
    };
    const float stretched = pull(-300);
    // Beyond the end the list follows, but by less than the 300 that the finger went.
    EXPECT_LT(stretched, -50);
    EXPECT_GT(stretched, -300);
    EXPECT_NEAR(Offset(), 0, 0.05f);

    _scroll->Movement = ScrollMovement::Clamped;
    EXPECT_NEAR(pull(-300), 0, 0.01f);
    // The end lies at 2000 - 1500 = 500, and the finger's other 400 are lost.
    EXPECT_NEAR(pull(900), 500, 0.01f);
    EXPECT_NEAR(Offset(), 500, 0.01f);

    _scroll->Movement = ScrollMovement::Unrestricted;
    _scroll->Inertia = false;
    // From 500 the full 900 are added, and nothing pulls the list back afterwards.
    EXPECT_NEAR(pull(900), 1400, 0.01f);
    EXPECT_NEAR(Offset(), 1400, 0.01f);
}

TEST_F(ScrollViewTest, CaughtOnItsWayBackItFollowsTheFinger) {
    AddRows(20);
    // Leaves the finger down, so the caller has to release it. The offset is taken after the press
    // has been handled, so what the spring did before is not in the result.
    const auto drag = [&](float from, float to) {
        _input.InjectPress({500, from});
        _world.RunFrame();
        const float caught = Offset();
        _input.InjectMove({500, to});
        _world.RunFrame();
        return Offset() - caught;
    };
    drag(900, 300);
    _input.InjectRelease();
    // Two frames are too few for the spring to finish, so the next press catches the list while it
    // is still out.
    Run(2);
    const float moved = drag(800, 780);
    // The finger goes down by 20: the list has to go the same way, but by less, as it is still
    // beyond its end.
    EXPECT_LT(moved, 0);
    EXPECT_GT(moved, -20);
    _input.InjectRelease();
    Run(120);

    _scroll->Transform().SetSize({1000, 400});  // a finger pulls more than half of that out
    _scroll->SetVerticalPosition(0);
    drag(210, 1800);
    _input.InjectRelease();
    Run(1);
    const float movedLow = drag(300, 320);
    EXPECT_GT(movedLow, 0);
    EXPECT_LT(movedLow, 20);
}

TEST_F(ScrollViewTest, PulledOutItStaysWithTheFingerWhenRowsCome) {
    AddRows(20);
    _scroll->SetVerticalPosition(0);
    _input.InjectPress({500, 800});
    _world.RunFrame();
    _input.InjectMove({500, 1400});
    _world.RunFrame();
    const float pulled = Offset();
    AddRows(1);
    _input.InjectMove({500, 1399});
    _world.RunFrame();
    // The new row moves the end from 500 to 600. The stretch is measured from another place now,
    // but the list must not jump under the finger.
    EXPECT_NEAR(Offset(), pulled, 1.01f);
    _scroll->Content->Transform().SetAnchoredPosition({0, 600});  // the new end
    _input.InjectMove({500, 1398});
    _world.RunFrame();
    // Code has put the list on the end, so the drag goes on from there, and a step of 1 back
    // inside counts in full.
    EXPECT_NEAR(Offset(), 599, 0.01f);
}

TEST_F(ScrollViewTest, ASmallViewFollowsALongPullAndItsWayBack) {
    AddRows(20);
    _scroll->Transform().SetSize({1000, 150});
    _scroll->SetVerticalPosition(0);
    const float end = Offset();
    _input.InjectPress({500, 250});
    _world.RunFrame();
    float before = end;
    for (int i = 1; i <= 40; i++) {
        // Steps alternate between 10 and 70: the finger is at 260, 330, 340, 410 and so on up to
        // 1850. Even far outside a view of 150 each step must still move the list.
        _input.InjectMove({500, 250.0f + static_cast<float>(i * 40 - i % 2 * 30)});
        _world.RunFrame();
        EXPECT_GT(Offset(), before) << i;
        before = Offset();
    }
    for (float y = 1800; y >= 250; y -= 50) {
        _input.InjectMove({500, y});
        _world.RunFrame();
    }
    // The finger is back where it pressed, so the list must be back too, with no error gathered on
    // the way.
    EXPECT_NEAR(Offset(), end, 0.1f);

    _scroll->Content->Transform().SetAnchoredPosition({0, end + 400});  // most rows have gone
    _input.InjectMove({500, 249});
    _world.RunFrame();
    // Now 400 beyond the end, the list must come most of the way back with a move of 1.
    EXPECT_LT(Offset(), end + 100);
}

TEST_F(ScrollViewTest, WhatAFingerPressesDoesNotSpringAway) {
    AddRows(20);
    _scroll->Content->Transform().SetAnchoredPosition({0, -300});
    _input.InjectPress({500, 800});
    // Held for ten frames, the list must wait. The click shows that the finger was still on the
    // row that it had pressed.
    Run(10);
    _input.InjectRelease();
    Run(120);
    EXPECT_EQ(Row::Clicks, 1);
    EXPECT_NEAR(Offset(), 0, 0.05f);
}

TEST_F(ScrollViewTest, PositionIsOneAtTheTop) {
    AddRows(20);
    std::vector<float> told;
    const Subscription changed = _scroll->Changed.Subscribe([&](Vector2 position) { told.push_back(position.y); });
    EXPECT_EQ(_scroll->VerticalPosition(), 1);
    _scroll->SetVerticalPosition(0.25f);
    // Position p lies at (1 - p) * 500, so 0.25 gives 375. It holds at once, without a frame.
    EXPECT_FLOAT_EQ(Offset(), 375);
    EXPECT_FLOAT_EQ(_scroll->VerticalPosition(), 0.25f);
    _scroll->SetNormalizedPosition({0, 0});
    EXPECT_FLOAT_EQ(Offset(), 500);
    Run(3);
    // Two changes before a frame are told as one, with the last value, and the frames without a
    // change tell nothing.
    EXPECT_EQ(told, (std::vector<float>{0}));
}

TEST_F(ScrollViewTest, WheelMovesWithinTheBounds) {
    AddRows(20);
    // Puts the pointer over the list, so that the wheel has something to turn.
    _input.InjectMove({500, 800});
    _input.InjectWheel({0, -300});
    _world.RunFrame();
    EXPECT_EQ(Offset(), 300);
    _input.InjectWheel({0, -300});
    _world.RunFrame();
    // The second turn would lead to 600 and is cut at the end.
    EXPECT_EQ(Offset(), 500);

    // A movement from outside is put right by an empty event at once.
    _scroll->Content->Transform().SetAnchoredPosition({0, 5000});
    PointerEvent event;
    _scroll->OnScroll(event);
    EXPECT_EQ(Offset(), 500);
}

}  // namespace
}  // namespace morvik::engine
