/*
 * Feeds presses, moves, releases, keys and text into the input and checks which handlers are
 * called and in what order. What is injected waits for the next frame. The handlers of two small
 * components write a line into a shared journal, and the fixture's Frame runs a frame, returns the
 * lines and empties the journal. An expected journal therefore covers what happened since the last
 * Frame, with order and absence counting as much as presence. A manual clock replaces the real
 * one, so waiting times pass by frames.
 */
#include "engine/input/pointer.h"

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/input/button.h"
#include "engine/input/keyboard.h"
#include "engine/scene/world.h"

namespace morvik::engine {
namespace {

using Journal = std::vector<std::string>;
// Shared by the listeners and draggers of a test, whose calls must end up in one common order. The
// fixture clears it, as it outlives the single test.
Journal Calls;

class Listener : public Component,
                 public PointerDownHandler,
                 public PointerUpHandler,
                 public PointerClickHandler,
                 public PointerEnterHandler,
                 public PointerExitHandler {
public:
    std::function<void()> Action;

    void OnPointerDown(PointerEvent&) override { Calls.push_back(Name() + " down"); }
    void OnPointerUp(PointerEvent&) override { Calls.push_back(Name() + " up"); }
    void OnPointerClick(PointerEvent&) override {
        Calls.push_back(Name() + " click");
        // The click is noted before the action runs, so it is in the journal even if the action
        // throws.
        if (Action) Action();
    }
    void OnPointerEnter(PointerEvent&) override { Calls.push_back(Name() + " enter"); }
    void OnPointerExit(PointerEvent&) override { Calls.push_back(Name() + " exit"); }
    COMPONENT(Listener, Component)
};
COMPONENT_FIELDS(Listener) = {};

class Dragger : public Component, public PotentialDragHandler, public DragHandler {
public:
    void OnPotentialDrag(PointerEvent&) override { Calls.push_back(Name() + " may drag"); }
    void OnBeginDrag(PointerEvent& event) override { Note("begins", event); }
    void OnDrag(PointerEvent& event) override { Note("drags", event); }
    void OnEndDrag(PointerEvent&) override { Calls.push_back(Name() + " ends"); }
    // Writes the position and the step in x as whole numbers, such as "list drags 70 by 20".
    void Note(const char* what, const PointerEvent& event) {
        Calls.push_back(Name() + " " + what + " " + std::to_string(static_cast<int>(event.Position.x)) + " by " +
                        std::to_string(static_cast<int>(event.Delta.x)));
    }
    COMPONENT(Dragger, Component)
};
COMPONENT_FIELDS(Dragger) = {};

class PointerTest : public testing::Test {
protected:
    PointerTest() {
        Clock::Use(std::make_shared<ManualClock>());
        Calls.clear();
        _canvas = Object::Create("canvas").Add<Canvas>();
    }
    ~PointerTest() override { Clock::Use(nullptr); }

    Image& Make(std::string_view name, Rect place, Object* parent = nullptr) {
        Object& object = Object::Create(name, parent ? parent : &_canvas->Owner());
        // With the pivot in the lower left corner, the position set last is that corner, and place
        // covers exactly the points it names.
        object.Transform().SetPivot({0, 0});
        object.Transform().SetSize(place.Size());
        object.Transform().SetPosition(place.Min());
        return object.Add<Image>();
    }
    Journal Frame() {
        _world.RunFrame();
        // Takes the lines and leaves an empty journal for the next frame in one step.
        return std::exchange(Calls, {});
    }
    // Runs two frames and returns the calls of both, since the journal is emptied only at the end.
    // On a single Listener a full tap gives five lines: enter, down, up, click and exit.
    Journal Tap(Vector2 point) {
        _input.InjectPress(point);
        _input.InjectRelease();
        _world.RunFrame();
        return Frame();
    }
    // Joins the names of the hit objects, topmost first, so "cba" means that c lies on top.
    std::string HitsAt(Vector2 point) const {
        std::string names;
        for (const Object* object : _input.HitAll(point)) names += object->Name();
        return names;
    }

    World _world;
    Handle<Canvas> _canvas;
    // Declared after the world and therefore fetched once the world has been constructed.
    Input& _input = Input::Current();
};

TEST_F(PointerTest, AButtonClicksUnlessItOrAGroupAboveSaysNo) {
    Button& button = Make("button", {0, 0, 300, 100}).Owner().Add<Button>();
    CanvasGroup& group = _canvas->Owner().Add<CanvasGroup>();
    int clicks = 0;
    button.OnClick.SubscribeForever([&] { clicks++; });
    for (const auto& [own, above] : {std::pair{true, true}, {false, true}, {true, false}}) {
        button.SetInteractable(own);
        group.Interactable = above;
        Tap({20, 20});
        // The count is taken and set back to 0 in each round, so a click in one case can't hide a
        // missing one in the next.
        EXPECT_EQ(std::exchange(clicks, 0), own && above ? 1 : 0);
    }
    _input.InjectPress({20, 20});
    Frame();
    EXPECT_TRUE(button.IsPressed());
    // The button ends at x = 300. A finger that slides off it no longer presses it, though it is
    // still down.
    _input.InjectMove({500, 20});
    Frame();
    EXPECT_FALSE(button.IsPressed());
}

TEST_F(PointerTest, TapReachesTheNearestAncestorThatTakesIt) {
    Image& button = Make("button", {0, 0, 300, 100});
    button.Owner().Add<Listener>();
    // The icon has no handler of its own, so a press on it goes up the tree to the button.
    Make("icon", {10, 10, 50, 50}, &button.Owner());

    _input.InjectPress({20, 20});
    EXPECT_EQ(Frame(), (Journal{"button enter", "button down"}));
    _input.InjectMove({25, 20});
    _input.InjectRelease();
    EXPECT_EQ(Frame(), (Journal{"button up", "button click", "button exit"}));

    // From the icon to the button itself it is the same button.
    _input.InjectPress({20, 20});
    Frame();
    _input.InjectMove({200, 20});
    _input.InjectRelease();
    EXPECT_EQ(Frame(), (Journal{"button up", "button click", "button exit"}));

    // Released elsewhere.
    _input.InjectPress({20, 20});
    Frame();
    _input.InjectMove({500, 500});
    // Leaving is told at once, but the button that got the press also gets the up when the finger
    // lifts, wherever that is. Without the finger over it there is no click.
    EXPECT_EQ(Frame(), (Journal{"button exit"}));
    _input.InjectRelease();
    EXPECT_EQ(Frame(), (Journal{"button up"}));
}

TEST_F(PointerTest, DragThatAnotherObjectTakesCancelsTheClick) {
    Image& list = Make("list", {0, 0, 500, 500});
    list.Owner().Add<Dragger>();
    Make("row", {0, 0, 500, 100}, &list.Owner()).Owner().Add<Listener>();

    _input.InjectPress({50, 50});
    EXPECT_EQ(Frame(), (Journal{"row enter", "row down", "list may drag"}));
    _input.InjectMove({55, 50});
    EXPECT_EQ(Frame(), Journal{});  // within the threshold
    _input.InjectMove({70, 50});
    // The row loses its press as soon as the list takes the drag. The drag begins at the place of
    // the press, and the first step is measured from there: 70 - 50 = 20, including the 5 that
    // were held back before.
    EXPECT_EQ(Frame(), (Journal{"row up", "list begins 50 by 0", "list drags 70 by 20"}));
    _input.InjectMove({75, 50});
    _input.InjectRelease();
    // The next step counts from the last one, 75 - 70 = 5, and the row gets no click at the end.
    EXPECT_EQ(Frame(), (Journal{"list drags 75 by 5", "list ends", "row exit"}));

    // What takes both keeps its click: a short swipe on a tile is still a tap.
    Image& tile = Make("tile", {600, 0, 100, 100});
    tile.Owner().Add<Listener>();
    tile.Owner().Add<Dragger>();
    _input.InjectPress({610, 50});
    Frame();
    _input.InjectMove({630, 50});
    _input.InjectRelease();
    // Up and click come before the end of the drag, so a handler of the click finds the drag still
    // going on.
    EXPECT_EQ(Frame(), (Journal{"tile begins 610 by 0", "tile drags 630 by 20", "tile up", "tile click", "tile ends",
                                "tile exit"}));
}

TEST_F(PointerTest, HandlersMayFailAndDestroyTheirObject) {
    auto& button = Make("button", {0, 0, 100, 100}).Owner().Add<Listener>();
    button.Owner().Add<Listener>();  // every handler of the object is told
    button.Action = [&] {
        button.Owner().Destroy();
        throw InvalidOperationException("broken");
    };
    std::string logged;
    const Subscription log = EngineLog::Line.Subscribe([&](const LogLine& line) { logged += line.Message; });
    Tap({50, 50});
    // The messages are joined without a gap, so this also proves that the exception was logged
    // just once.
    EXPECT_EQ(logged, "InvalidOperationException: broken");
    // The object is gone by now, so a second tap at the same place finds nobody.
    EXPECT_EQ(Tap({50, 50}), Journal{});
}

TEST_F(PointerTest, TopmostCountsByCanvasThenByTree) {
    Make("a", {0, 0, 100, 100});
    Image& b = Make("b", {0, 0, 100, 100});
    Image& c = Make("c", {0, 0, 100, 100});
    EXPECT_EQ(HitsAt({50, 50}), "cba");
    b.Owner().Add<Canvas>().SetSortingOrder(5);
    // Sorting order 5 puts b before its later sibling c; the other two keep their order in the
    // tree.
    EXPECT_EQ(HitsAt({50, 50}), "bca");
    c.SetPointerTarget(false);
    EXPECT_EQ(HitsAt({50, 50}), "ba");
    b.Owner().Get<Canvas>()->SetEnabled(false);
    // Disabling its canvas takes b out of the hits as well, so what can't be seen can't be
    // touched.
    EXPECT_EQ(HitsAt({50, 50}), "a");
    EXPECT_EQ(HitsAt({150, 50}), "");
}

TEST_F(PointerTest, MasksAndGroupsDecide) {
    Image& view = Make("view", {0, 0, 100, 100});
    Image& row = Make("row", {0, 0, 100, 300}, &view.Owner());
    // The row is 300 high and hangs out of its parent, which is 100 high. Without a mask it can be
    // hit there.
    EXPECT_EQ(HitsAt({50, 200}), "row");
    view.Owner().Add<RectMask>();
    EXPECT_EQ(HitsAt({50, 200}), "");
    EXPECT_EQ(HitsAt({50, 50}), "rowview");
    auto& group = row.Owner().Add<CanvasGroup>();
    group.BlocksPointers = false;
    // The row no longer blocks, so the pointer falls through to the view behind it.
    EXPECT_EQ(HitsAt({50, 50}), "view");
}

TEST_F(PointerTest, TwoFingersGoTheirOwnWays) {
    Make("left", {0, 0, 100, 100}).Owner().Add<Listener>();
    Make("right", {200, 0, 100, 100}).Owner().Add<Listener>();
    _input.InjectPress({50, 50}, 0);
    _input.InjectPress({250, 50}, 1);
    EXPECT_EQ(Frame(), (Journal{"left enter", "left down", "right enter", "right down"}));
    _input.InjectMove({260, 50}, 1);
    _input.InjectRelease(0);
    // The move of the second finger leaves no line, as the object under it takes no drags. Neither
    // finger disturbs the other's press.
    EXPECT_EQ(Frame(), (Journal{"left up", "left click", "left exit"}));
    ASSERT_EQ(_input.Touches().size(), 2u);
    // A lifted finger stays in the list as Ended for the frame of its release, and the frame after
    // that drops it.
    EXPECT_EQ(_input.Touches()[0].State, Touch::Phase::Ended);
    EXPECT_EQ(_input.Touches()[1].State, Touch::Phase::Moved);
    EXPECT_EQ(_input.Touches()[1].Position, (Vector2{260, 50}));
    _input.InjectRelease(1);
    EXPECT_EQ(Frame(), (Journal{"right up", "right click", "right exit"}));
    Frame();
    EXPECT_TRUE(_input.Touches().empty());
}

TEST_F(PointerTest, SwitchedOffReleasesWhatIsPressedButAnswersQuestions) {
    Make("button", {0, 0, 100, 100}).Owner().Add<Listener>();
    _input.InjectPress({50, 50});
    Frame();
    _input.On = false;
    // Switching off ends the press with up and exit but without a click, so nothing stays pressed.
    EXPECT_EQ(Frame(), (Journal{"button up", "button exit"}));
    EXPECT_EQ(Tap({50, 50}), Journal{});
    _input.InjectPress({60, 50});
    Frame();
    // While it is off no handler is called, but position and button can still be asked for.
    EXPECT_TRUE(_input.PrimaryButton());
    EXPECT_EQ(_input.PointerPosition(), (Vector2{60, 50}));
    _input.On = true;
    _input.InjectRelease();
    EXPECT_EQ(Frame(), Journal{});  // the press was nobody's
    EXPECT_EQ(Tap({50, 50}).size(), 5u);
}

TEST_F(PointerTest, HandlersMayLetGoOfAllFingersAndNothingIsClicked) {
    auto& left = Make("left", {0, 0, 100, 100}).Owner().Add<Listener>();
    Make("right", {200, 0, 100, 100}).Owner().Add<Listener>();
    _input.InjectPress({50, 50}, 0);
    _input.InjectPress({250, 50}, 1);
    Frame();
    // The action runs in the middle of the left finger's click, while the right finger is still
    // being held.
    left.Action = [this] { _input.LetGoOfFingers(); };
    _input.InjectRelease(0);
    EXPECT_EQ(Frame(), (Journal{"left up", "left click", "left exit"}));
    // The right button is released one frame later and gets no click.
    EXPECT_EQ(Frame(), (Journal{"right up", "right exit"}));
    _input.InjectMove({260, 50}, 1);  // it is still down, but nobody's
    _input.InjectRelease(1);
    EXPECT_EQ(Frame(), Journal{});
    // A finger that was let go does not even show up as Ended when it finally lifts.
    EXPECT_TRUE(_input.Touches().empty());
    EXPECT_EQ(Tap({250, 50}).size(), 5u);
}

TEST_F(PointerTest, AButtonMayWantALongerLookThanAllElse) {
    auto& dear = Make("dear", {0, 0, 100, 100}).Owner().Add<Button>();
    auto& cheap = Make("cheap", {200, 0, 100, 100}).Owner().Add<Button>();
    // This is added to the time given to Deafen: after Deafen(0.1) this button stays deaf for 0.3
    // seconds in all. Without a Deafen it has no effect, as the first round of taps shows.
    dear.SecondsToLookLonger = 0.2f;
    std::string clicks;
    const Subscription clicked[] = {dear.OnClick.Subscribe([&] { clicks += "dear "; }),
                                    cheap.OnClick.Subscribe([&] { clicks += "cheap "; })};
    const auto tapBoth = [this] {
        Tap({50, 50});
        Tap({250, 50});
    };
    tapBoth();
    EXPECT_EQ(std::exchange(clicks, {}), "dear cheap ");
    _input.Deafen(0.1f);
    for (int frame = 0; frame < 8; frame++) Frame();
    // Eight frames outlast the general 0.1 seconds but not the 0.2 seconds on top, so just the
    // place of that button is still deaf.
    EXPECT_FALSE(_input.IsDeaf());
    EXPECT_TRUE(_input.IsDeaf({50, 50}));
    tapBoth();
    EXPECT_EQ(std::exchange(clicks, {}), "cheap ");
    for (int frame = 0; frame < 12; frame++) Frame();
    tapBoth();
    EXPECT_EQ(clicks, "dear cheap ");
}

TEST_F(PointerTest, DeafToWhatBeginsNowButNotToWhatIsHeld) {
    Make("left", {0, 0, 100, 100}).Owner().Add<Listener>();
    Make("right", {200, 0, 100, 100}).Owner().Add<Listener>();
    _input.InjectPress({50, 50}, 1);
    Frame();
    _input.Deafen(0.3f);
    _input.InjectRelease(1);
    // This finger was down before the deafness began, so its release is heard and still clicks.
    EXPECT_EQ(Frame(), (Journal{"left up", "left click", "left exit"}));
    _input.InjectPress({250, 50});
    // The finger is held until the deafness has passed. Its press came too early, and holding on
    // does not turn it into a tap.
    for (int frame = 0; frame < 20; frame++) Frame();
    EXPECT_FALSE(_input.IsDeaf());
    _input.InjectRelease();
    EXPECT_EQ(Frame(), Journal{});  // its press is lost
    EXPECT_EQ(Tap({250, 50}).size(), 5u);

    // Nobody has seen what a slow frame has made.
    const auto clock = std::make_shared<ManualClock>(2.0);
    Clock::Use(clock);
    _input.Deafen(0.3f);
    Frame();
    // By the clock each frame takes 2 seconds, far more than the 0.3 asked for, and still the tap
    // is lost. A slow frame must not use up the whole wait.
    EXPECT_EQ(Tap({250, 50}), Journal{});
    clock->Step = 1.0 / 60;
    _input.InjectPress({250, 50});
    // 20 frames of 1/60 second make 0.33 seconds, just over the 0.3 asked for.
    for (int frame = 0; frame < 20; frame++) Frame();
    EXPECT_FALSE(_input.IsDeaf());
}

TEST_F(PointerTest, ASwipeThatBeginsDeafComesAliveAsADragAndNeverClicks) {
    Image& list = Make("list", {0, 0, 500, 500});
    list.Owner().Add<Dragger>();
    Make("row", {0, 0, 500, 100}, &list.Owner()).Owner().Add<Listener>();
    Image& tile = Make("tile", {600, 0, 100, 100});
    tile.Owner().Add<Listener>();
    tile.Owner().Add<Dragger>();
    // Presses while deaf, moves by 5, 20 and 25 from the start with a frame after each, then
    // lifts. The calls of the five frames are joined, so the result shows their order but not
    // their frames.
    const auto swipe = [this](float x) {
        _input.Deafen(0.3f);
        _input.InjectPress({x, 50});
        Journal calls = Frame();
        for (const float way : {5.0f, 20.0f, 25.0f}) {
            _input.InjectMove({x + way, 50});
            for (const std::string& call : Frame()) calls.push_back(call);
        }
        _input.InjectRelease();
        for (const std::string& call : Frame()) calls.push_back(call);
        return calls;
    };
    // The row gets neither down nor up, as its press was not heard. The list still takes the drag,
    // with the same steps as after a heard press.
    EXPECT_EQ(swipe(50), (Journal{"row enter", "list may drag", "list begins 50 by 0", "list drags 70 by 20",
                                  "list drags 75 by 5", "list ends", "row exit"}));
    // What takes taps and swipes is held while it is swiped.
    EXPECT_EQ(swipe(610),
              (Journal{"tile enter", "tile down", "tile may drag", "tile begins 610 by 0", "tile drags 630 by 20",
                       "tile drags 635 by 5", "tile up", "tile ends", "tile exit"}));

    // Nobody's, since nobody was to be heard at all.
    _input.InjectPress({50, 50});
    _input.Deafen(0.3f);
    Frame();
    // Switching off drops the finger for good. After switching on again it is still down, but a
    // move of 40, well past the threshold, starts no drag.
    _input.On = false;
    Frame();
    _input.On = true;
    _input.InjectMove({90, 50});
    EXPECT_EQ(Frame(), Journal{});
}

TEST_F(PointerTest, EventsAreSentFromCode) {
    Image& button = Make("button", {0, 0, 100, 100});
    button.Owner().Add<Listener>();
    Image& icon = Make("icon", {0, 0, 10, 10}, &button.Owner());
    PointerEvent event;
    // Send calls the handler at once, without a frame, and looks up the tree just like a real tap.
    // It returns whether anybody took the event.
    EXPECT_TRUE(_input.Send(icon.Owner(), Input::Kind::Click, event));
    EXPECT_EQ(Calls, (Journal{"button click"}));
    EXPECT_FALSE(_input.Send(icon.Owner(), Input::Kind::Drag, event));
    button.Owner().Get<Listener>()->SetEnabled(false);
    // A disabled component doesn't count as a taker.
    EXPECT_FALSE(_input.Send(icon.Owner(), Input::Kind::Click, event));
}

TEST_F(PointerTest, EscapeEndsTheTextAndIsNotAlsoBack) {
    const auto keyboard = Keyboard::Open("Ann", {.CharacterLimit = 6});
    // The backspace removes the é again, and "ie" makes "Annie" with 5 of 6 places used. The face
    // would need two and is left out, but the exclamation mark after it still fits.
    _input.InjectText("é\bie😀!");  // the smiling face counts as two
    _input.InjectKey('T', true);
    Frame();
    EXPECT_EQ(keyboard->Text(), "Annie!");
    // While a text is being entered, keys belong to it and are not reported as pressed.
    EXPECT_FALSE(_input.KeyDown('T'));
    _input.InjectBack();
    Frame();
    EXPECT_FALSE(keyboard->Active());
    EXPECT_TRUE(keyboard->Cancelled());
    // The first "back" is used up by closing the keyboard. The next one is reported, and for a
    // single frame.
    EXPECT_FALSE(_input.BackPressed());
    _input.InjectBack();
    Frame();
    EXPECT_TRUE(_input.BackPressed());
    Frame();
    EXPECT_FALSE(_input.BackPressed());

    const auto next = Keyboard::Open("", {});
    _input.InjectText("yes\nno");
    Frame();
    // The line break ends the entry, and what follows it is dropped. The text counts as finished,
    // not as cancelled.
    EXPECT_EQ(next->Text(), "yes");
    EXPECT_FALSE(next->Active() || next->Cancelled());
}

}  // namespace
}  // namespace morvik::engine
