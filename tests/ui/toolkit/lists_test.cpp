/*
 * Tests pooled lists, grids, pages and a zoomable map with injected input and explicit updates.
 * TestRow serves as the view of both lists and grids, and its static fields let a test count
 * measurements or change heights behind a list's back. With a margin of 10, rows of 90 and gaps of
 * 10, positions can be worked out by hand. Most lists need Update to be called after a change,
 * while input and glides advance with frames, so many tests alternate the two.
 */
#include "client/content/lazy_resource.h"
#include "client/content/sprite_resource_cache.h"
#include "engine/scene/field_types.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/lists/scroll_helpers.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {
namespace {

struct TestCell : IGridScrollListItemConfig {
    explicit TestCell(const engine::Object& look) : Look(&look) {}
    int32_t Width() const override { return 100; }
    int32_t Height() const override { return 100; }
    int32_t HorizontalSpacing() const override { return 20; }
    int32_t VerticalSpacing() const override { return 20; }
    const engine::Object& Template() const override { return *Look; }
    // Not owned: the template object has to outlive the cells that point to it.
    const engine::Object* Look;
};

// Its configuration is its height.
class TestRow : public engine::Component, public IScrollListItem<int32_t>, public IGridScrollListItem<TestCell> {
public:
    // Static, because tests cannot reach the view that a list uses for measuring. The values
    // outlast a test, so the fixture resets ExtraHeight, and a test that counts sets Measured to
    // zero first.
    static inline int32_t Measured = 0, ExtraHeight = 0;
    static inline float MeasuredAt = 0;  // its width
    int32_t Shown = 0;

    // The carousel sizes its cells between these two: 100 at the side and 200 in the middle.
    int32_t MinSize() const override { return 100; }
    int32_t MaxSize() const override { return 200; }
    int32_t Spacing() const override { return 10; }
    float ScaleDuration() const override { return 0.1f; }
    int32_t Height(const int32_t& height) override {
        Measured++;
        MeasuredAt = Transform().Size().x;
        // ExtraHeight stands for a row that grows while its configuration stays the same, so the
        // list gets no notice of it.
        return height + ExtraHeight;
    }
    void SetConfiguration(const int32_t& height) override { Shown = height; }
    void SetConfiguration(const TestCell&) override {}

    COMPONENT(TestRow, engine::Component)
};
COMPONENT_FIELDS(TestRow) = {};

class ListsTest : public ToolkitTest {
protected:
    using List = PooledScroll<int32_t, TestRow>;

    ListsTest() {
        // _row is declared last in the class but already exists here, since members are
        // initialised before the constructor's body.
        _row.Add<TestRow>();
        TestRow::ExtraHeight = 0;
    }
    static List::Configurations Rows(int32_t count, int32_t height = 90) {
        List::Configurations rows;
        for (int32_t i = 0; i < count; i++) rows.emplace_back(std::to_string(i), height);
        return rows;
    }
    engine::ScrollView& Scroll(const std::string& kind, const std::string& more = "") {
        return Make<engine::ScrollView>("List < templates/ui/" + kind + " size=500,500\n" + more);
    }
    ZoomGestureHandler& MapAtItsEdge() {
        return Make<ZoomGestureHandler>(R"(
Map anchors=stretch
    : ScrollView content=Land
    Land position=1460,0 size=4000,4000
        : HitArea
        : ZoomGestureHandler contentRectangle=. scrollView=.. zoomBounds=.. minScale=0.5 maxScale=2
)");
    }
    void PressWithTwo(float x) {
        // The fingers are 400 apart here and in MoveBothTo, so moving them together pans without
        // zooming.
        engine::Input::Current().InjectPress({x, 960}, 0);
        engine::Input::Current().InjectPress({x + 400, 960}, 1);
        RunFrames();
    }
    void MoveBothTo(float x) {
        engine::Input::Current().InjectMove({x, 960}, 0);
        engine::Input::Current().InjectMove({x + 400, 960}, 1);
        RunFrames();
    }
    void LiftBoth() {
        engine::Input::Current().InjectRelease(0);
        engine::Input::Current().InjectRelease(1);
        RunFrames();
    }
    static std::string Visible(const auto& list) {
        std::string names;
        // Visibility is asked first, so the view of an item out of sight is never touched.
        for (const auto& item : list.Items()) names += item.IsVisible() ? item.View->Name() + " " : "";
        return names;
    }
    static Vector2 FromMiddle(const engine::Handle<engine::Object>& view) {
        // Tests put their lists in the middle of the canvas, at (540, 960), so the result is the
        // offset from the middle of the list, with up as positive.
        return view->Transform().ToWorld(view->Transform().Rect().Center()).XY() - Vector2{540, 960};
    }

    // The land is 4000 wide and the canvas 1080: (4000 - 1080) / 2 = 1460 is the furthest offset
    // that leaves no gap at the edge.
    static constexpr float AtItsEdge = 1460;
    engine::Object& _row = engine::Object::Create("Row", _canvas);
};

TEST_F(ListsTest, ThePoolReusesCopiesAndSkipsDestroyedOnes) {
    EXPECT_FALSE(PoolManager::GetFromPool(_row, _canvas));
    PoolManager::CreatePool(_row, 1);
    engine::Object* first = PoolManager::GetFromPool(_row, _canvas);
    // The pool was created with one copy, so this request goes beyond it and must still be served.
    engine::Object* second = PoolManager::GetFromPool(_row, _canvas);
    PoolManager::ReturnToPool(first, _row);
    PoolManager::ReturnToPool(second, _row, true);
    EXPECT_FALSE(first->ActiveInTree() || second->ActiveInTree());
    // The destroyed copy was the last to be returned, and the pool has to pass over it instead of
    // handing it out.
    second->Destroy();
    EXPECT_EQ(PoolManager::GetFromPool(_row, _canvas), first);
    EXPECT_TRUE(first->ActiveInTree());
}

TEST_F(ListsTest, ResourcesAreLoadedWhenTheyAreNeeded) {
    int32_t calls = 0;
    LazyResource<engine::Sprite> lazy("icon_star");
    // A call without a sprite would add 100, so a sum of 1 means exactly one call, with a sprite,
    // over both references.
    lazy.Init([&](engine::Sprite* sprite) { calls += sprite ? 1 : 100; });
    EXPECT_EQ(calls, 0);
    lazy.Reference();
    lazy.Unload();
    lazy.Reference();
    EXPECT_EQ(calls, 1);

    SpriteResourceCache cache("icon_", 2);
    const std::weak_ptr<engine::Sprite> map = cache.Get("map"), key = cache.Get("key");
    // Makes "map" the more recently used of the two, so "lock" pushes out "key". The name that is
    // not found costs no place.
    cache.Get("map");
    cache.Get("lock");
    EXPECT_FALSE(cache.Get("nothing"));
    // Compares the counts with each other because others may hold the sprites as well; the cache
    // accounts for the difference of one.
    EXPECT_EQ(map.use_count(), key.use_count() + 1);
}

TEST_F(ListsTest, ALongListHasViewsAndCostsForWhatIsInSightOnly) {
    engine::ScrollView& scroll = Scroll("list");
    List list(Rows(10000), _row, scroll, *scroll.Content);
    list.Update();
    // Row 5 starts at 10 + 5 * 100 = 510, just below the 500 in sight, and is already there.
    EXPECT_EQ(Visible(list), "0 1 2 3 4 5 ");
    list.ScrollToIndex(7000);
    EXPECT_EQ(Visible(list), "6998 6999 7000 7001 7002 7003 ");  // both margins lie below
    EXPECT_NEAR(FromMiddle(list.Items()[7000].View).y, 0, 0.2f);
    // Six rows are in use, which leaves room for one further view.
    EXPECT_LE(scroll.Content->ChildCount(), 7);

    TestRow::Measured = 0;
    list.Update();
    // Measuring all 10000 rows at each update would be too slow, so the number must stay small
    // whatever the length.
    EXPECT_LT(TestRow::Measured, 50);

    list.UpdateConfigurations(Rows(3, 40));
    list.SetNormalizedPosition(1);
    list.Update();
    EXPECT_EQ(Visible(list), "0 1 2 ");
    // The names "0" to "2" existed before with a height of 90, so a matching name must not keep
    // the old configuration.
    EXPECT_EQ(list.Items()[2].Component()->Shown, 40);
    // The rows need only 10 + 3 * 50 = 160, but the content does not get smaller than the view.
    EXPECT_EQ(scroll.Content->Transform().Size().y, 500);
}

TEST_F(ListsTest, HeightsThatChangeByThemselvesAreFound) {
    engine::ScrollView& scroll = Scroll("list");
    List list(Rows(100), _row, scroll, *scroll.Content);
    for (int32_t i = 0; i < 2; i++) list.Update();
    TestRow::ExtraHeight = 10;
    list.Update();
    // Rows in sight are corrected within one update: margin 10, height 100 and gap 10 put row 1 at
    // 120.
    EXPECT_EQ(list.Items()[1].Position, 120);
    // Rows out of sight are measured again bit by bit over later updates, until all 100 count 110
    // each.
    for (int32_t i = 0; i < 3; i++) list.Update();
    EXPECT_EQ(scroll.Content->Transform().Size().y, 10 + 100 * 110);
}

TEST_F(ListsTest, RowsAreMeasuredAsWideAsTheListIsNow) {
    engine::ScrollView& scroll = Scroll("list");
    List list(Rows(3), _row, scroll, *scroll.Content);
    for (const float width : {500.0f, 800.0f, 300.0f}) {
        scroll.Transform().SetSize({width, 500});
        list.Update();
        EXPECT_EQ(TestRow::MeasuredAt, width);
    }
}

TEST_F(ListsTest, AChatRunsUpFromItsBottom) {
    engine::ScrollView& scroll = Scroll("list", "    Content anchors=bottom pivot=0.5,0");
    List list(Rows(50), _row, scroll, *scroll.Content);
    list.Update();
    // The last row is at the bottom: 250 below the middle, then up by the margin of 10 and half a
    // row, 45.
    EXPECT_NEAR(FromMiddle(list.Items()[49].View).y, -250 + 10 + 45, 0.01f);
    list.ScrollToIndex(10);
    EXPECT_NEAR(FromMiddle(list.Items()[10].View).y, 0, 0.01f);

    list.AddItem("new", 140);
    // GetItemHeight includes the gap, so it gives 150 for the new row. The new row pushes the
    // others up by that much, and the shift takes it back.
    list.AdjustVerticalPosition(static_cast<float>(-list.GetItemHeight(140)));
    EXPECT_NEAR(FromMiddle(list.Items()[10].View).y, 0, 0.01f);  // the reader's place stays
}

TEST_F(ListsTest, AListOutlivesTheViewThatItMeasuresWith) {
    engine::ScrollView &one = Scroll("list"), &other = Scroll("list");
    List empty({}, _row, one, *one.Content);
    EXPECT_EQ(empty.GetItemHeight(50), 60);
    List taker(Rows(20), _row, other, *other.Content);
    taker.Update();
    // Both lists use the same template, and this takes down the views below the second. The first
    // must still be able to measure and show a row.
    other.Owner().Destroy();
    RunFrames();
    empty.AddItem("late", 50);
    empty.ScrollToIndex(0);
    EXPECT_EQ(Visible(empty), "late ");
    // From the top at 250, less the margin of 10 and half the row, 25.
    EXPECT_NEAR(FromMiddle(empty.Items()[0].View).y, 215, 0.01f);
}

TEST_F(ListsTest, TheMiddleCellOfACarouselGrows) {
    engine::ScrollView& scroll = Scroll("carousel");
    List list(Rows(10), _row, scroll, *scroll.Content);
    RunFrames();
    list.ScrollToIndex(0);
    std::vector<int32_t> focused;
    // Subscribed after the jump to 0, so the list below holds only what the glide passes,
    // including the indexes on its way.
    const Subscription focus = list.FocusChanged.Subscribe([&](int32_t index) { focused.push_back(index); });
    const engine::RoutineHandle glide = scroll.StartRoutine(list.ScrollToIndexRoutine(3, 0.1f));
    // Sixty frames cover the glide of 0.1 seconds and the growing of the cell, which takes 0.1
    // seconds too.
    for (int32_t i = 0; i < 60; i++) {
        list.Update();
        RunFrames();
    }
    EXPECT_FALSE(glide.Running());
    EXPECT_EQ(focused, (std::vector{1, 2, 3}));
    EXPECT_EQ(list.FocusedComponent()->Transform().Size().x, 200);
    EXPECT_EQ(list.Items()[2].View->Transform().Size().x, 100);
}

TEST_F(ListsTest, AGridFitsItsColumnsAndReusesItsViews) {
    using Grid = PooledGridScroll<TestCell, TestRow>;
    engine::ScrollView& scroll = Scroll("grid");
    Grid::Configurations cells;
    for (int32_t i = 0; i < 102; i++) cells.emplace_back(std::to_string(i), TestCell(_row));
    std::unique_ptr<Grid> grid;
    // The first round creates the grid and the second updates it, which must not leave a second
    // set of views.
    for (int32_t i = 0; i < 2; i++) Grid::CreateOrUpdate(grid, cells, scroll.Owner(), *scroll.Content);
    // Four columns need 4 * 100 + 3 * 20 = 460; a fifth would take 580 of 500. The 102 cells fill
    // 26 rows, with no gap behind the last.
    EXPECT_EQ(scroll.Content->Transform().Size(), (Vector2{460, 26 * 120 - 20}));
    // Cell 5 is in column 1 of row 1: x is -230 + 120 + 50 and y is 250 - 120 - 50.
    EXPECT_EQ(FromMiddle(grid->GetItem("5")->View), (Vector2{-60, 80}));
    // Five rows of four, as the row at 480 still reaches into the 500 in sight.
    EXPECT_EQ(scroll.Content->ChildCount(), 20);

    scroll.SetVerticalPosition(grid->GetVerticalNormalizedPosition(60));
    grid->Update();
    EXPECT_TRUE(grid->GetItem("60")->IsVisible());
    EXPECT_FALSE(grid->GetItem("5")->IsVisible());
    EXPECT_LE(scroll.Content->ChildCount(), 24);

    // Narrower than one cell, so there is no column to place anything in.
    scroll.Transform().SetSize({60, 500});
    grid->Update();
    EXPECT_EQ(Visible(*grid), "");
}

TEST_F(ListsTest, ADialogIsAsHighAsAllRowsWhereverTheyAreScrolled) {
    DialogFrame& frame = Make<DialogFrame>(R"(Frame
    : DialogFrame size=Large maxFillContents=true fitted=[Contents/List]
    Contents
        List < templates/ui/list anchors=stretch margins=40,100,40,100)");
    engine::ScrollView& scroll = *frame.Contents().Find("List")->Get<engine::ScrollView>();
    List list(Rows(5), _row, scroll, *scroll.Content);
    const auto heightAt = [&](float offset) {
        // The frame and the list react to each other's size, so they get three rounds to settle.
        // The offset is set again in each, as a list held there by a finger would be.
        for (int32_t frames = 0; frames < 3; frames++) {
            scroll.Content->Transform().SetAnchoredPosition({0, offset});
            list.Update();
            RunFrames();
        }
        return frame.Contents().Transform().Size().y;
    };
    // Five rows and the margin make 510, and the list's own distances at top and bottom add 200.
    const float all = 5 * 100 + 10 + 200;
    for (const float offset : {0.0f, 300.0f, -300.0f}) EXPECT_NEAR(heightAt(offset), all, 0.5f) << offset;
    list.UpdateConfigurations(Rows(7));
    EXPECT_NEAR(heightAt(400), all + 200, 0.5f);
    list.UpdateConfigurations(Rows(100));
    // 100 rows exceed the largest frame, so its height is the limit and the rest scrolls.
    EXPECT_EQ(heightAt(5000), DialogFrame::GetFrameSize(DialogSize::Large).y);
    list.UpdateConfigurations(Rows(4));  // as a filter does
    // The offset of 5000 lies far beyond four rows, yet the height must follow the rows and not
    // the part in sight.
    EXPECT_NEAR(heightAt(5000), all - 100, 0.5f);
}

TEST_F(ListsTest, AMapThatTwoFingersCatchOnItsWayBackStaysUnderThem) {
    ZoomGestureHandler& zoom = MapAtItsEdge();
    engine::Input& input = engine::Input::Current();
    const auto place = [&] { return zoom.Content().AnchoredPosition().x; };
    RunFrames();
    input.InjectPress({200, 960});
    RunFrames();
    input.InjectMove({1000, 960});
    RunFrames();
    Release();
    // Catches the map while it is still gliding back from beyond its edge.
    PressWithTwo(300);
    const float caught = place();
    ASSERT_GT(caught, AtItsEdge + 200);
    MoveBothTo(310);  // further out: it stays
    MoveBothTo(320);
    EXPECT_NEAR(place(), caught, 0.01f);
    MoveBothTo(290);  // back with them
    MoveBothTo(270);
    // The first move, to 310, only starts the gesture, and the way from there to 270 is 40. The
    // stretch out to 320 was held back and is not counted on the return.
    EXPECT_NEAR(place(), caught - 40, 0.01f);
    LiftBoth();
    RunFrames(4);
    // It must still be outside after four frames, which shows that it glides home and does not
    // jump.
    EXPECT_GT(place(), AtItsEdge + 10);
    RunFrames(120);
    EXPECT_NEAR(place(), AtItsEdge, 0.05f);
}

TEST_F(ListsTest, ALockEndsWhatFingersDoToAMap) {
    ZoomGestureHandler& zoom = MapAtItsEdge();
    engine::Input& input = engine::Input::Current();
    const auto place = [&] { return zoom.Content().AnchoredPosition().x; };
    RunFrames();
    input.InjectPress({100, 960});
    RunFrames();
    input.InjectMove({500, 960});
    RunFrames();
    input.InjectPress({900, 960}, 1);
    RunFrames();
    MoveBothTo(510);
    ASSERT_GT(place(), AtItsEdge + 100);
    zoom.LockView();
    RunFrames();
    // Lifted during the lock, so the map misses the normal end of the gesture and still has to
    // return to its edge afterwards.
    LiftBoth();
    zoom.UnlockView(false, false);
    RunFrames(120);
    EXPECT_NEAR(place(), AtItsEdge, 0.05f);

    PressWithTwo(500);
    MoveBothTo(480);
    MoveBothTo(460);
    const float before = place();
    // Again the first move only starts the gesture, so 480 to 460 counts as 20.
    EXPECT_NEAR(before, AtItsEdge - 20, 0.05f);
    zoom.LockView();
    RunFrames();
    MoveBothTo(200);
    zoom.UnlockView(false, false);
    // The fingers are still down from before the lock. Their old gesture must not go on, or the
    // map would jump by the way moved meanwhile.
    MoveBothTo(190);
    EXPECT_NEAR(place(), before, 0.05f);
    LiftBoth();
}

TEST_F(ListsTest, PagesSnapBackAfterASlowDragAndOnAfterASwipe) {
    engine::ScrollView& scroll = Scroll("pages", "    Content size=1500,500");
    HorizontalScrollSnap& snap = *scroll.Get<HorizontalScrollSnap>();
    snap.Initialize(3, 0);
    snap.SelectItem(1, false);
    // Page i rests at -250 - 500 * i. Forty frames for each move make a slow drag, which falls
    // back to page 1; four make a swipe to page 2, and the last swipe finds no further page.
    for (const auto& [frames, expected] : {std::pair(40, -750), std::pair(4, -1250), std::pair(4, -1250)}) {
        Press(scroll);
        for (const float x : {500.0f, 400.0f}) {
            engine::Input::Current().InjectMove({x, 960});
            RunFrames(frames);
        }
        Release();
        engine::PointerEvent press;
        engine::Input::Current().Send(scroll.Owner(), engine::Input::Kind::PotentialDrag, press);
        // A press that meets the gliding pages stops them and must not also click what lies
        // beneath.
        EXPECT_FALSE(press.EligibleForClick);
        RunFrames(60);
        EXPECT_FALSE(snap.MovingToTarget());
        EXPECT_NEAR(snap.Content().LocalPosition().x, expected, 0.01f);
    }
}

TEST_F(ListsTest, EachNotchOfTheWheelTurnsAPageAlsoWhileTheLastOneGlides) {
    engine::ScrollView& scroll = Scroll("pages", "    Content size=1500,500");
    HorizontalScrollSnap& snap = *scroll.Get<HorizontalScrollSnap>();
    snap.Initialize(3, 0);
    snap.SelectItem(0, false);
    // The wheel acts on what is under the pointer, so the pointer goes over the list first.
    engine::Input::Current().InjectMove({500, 960});
    for (const auto& [notch, frames, expected] :
         {std::tuple(-100, 15, -750), {-100, 60, -1250}, {-100, 60, -1250}, {100, 60, -750}, {-5, 60, -1250}}) {
        engine::Input::Current().InjectWheel({0, static_cast<float>(notch)});
        RunFrames(frames);
        EXPECT_NEAR(snap.Content().LocalPosition().x, expected, frames < 60 ? 50 : 0.01f);
    }
}

TEST_F(ListsTest, ButtonsPageAListAndGoWhenItFits) {
    engine::ScrollView& scroll = Scroll("paged_list");
    scroll.Content->Transform().SetSize(engine::Axis::Vertical, 2000);
    RunFrames(20);
    CustomButton& down = *scroll.Owner().Parent()->Find("Down")->Get<CustomButton>();
    Tap(down);
    RunFrames(20);
    // The position is 1 at the top, so one tap has gone a quarter of the way down.
    EXPECT_NEAR(scroll.VerticalPosition(), 0.75f, 1e-3f);
    scroll.Content->Transform().SetSize(engine::Axis::Vertical, 400);
    RunFrames(2);
    EXPECT_FALSE(down.Owner().Active());
}

}  // namespace
}  // namespace morvik
