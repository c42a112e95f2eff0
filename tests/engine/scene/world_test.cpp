/*
 * Checks the life of objects in a world: the order of hooks, destruction from within them,
 * routines, sibling order and rectangles. Recorder writes its hooks into the shared Calls list and
 * can run extra code from inside them through Then. The fixture sets a clock that moves 0.1 s per
 * frame, so waits can be counted in frames. Tests change objects or run frames and compare the
 * journal taken since the last Take.
 */
#include "engine/scene/world.h"

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {
namespace {

using Journal = std::vector<std::string>;

// Writes down which of its hooks run.
class Recorder : public Component {
public:
    static inline Journal Calls;
    std::function<void(const std::string&)> Then;  // more to do inside a hook

    void OnCreated() override { Note("created"); }
    void OnEnabled() override { Note("enabled"); }
    void OnStart() override { Note("start"); }
    void OnFrame() override { Note("frame"); }
    void OnLateFrame() override { Note("late"); }
    void OnDisabled() override { Note("disabled"); }
    void OnDestroyed() override { Note("destroyed"); }

    void Note(const std::string& what) {
        // Written before Then runs, so an entry stands ahead of those that its own consequences
        // cause.
        Calls.push_back(Name() + " " + what);
        if (Then) Then(what);
    }

    COMPONENT(Recorder, Component)
};
COMPONENT_FIELDS(Recorder) = {};

class WorldTest : public testing::Test {
protected:
    WorldTest() {
        // Calls is static and would otherwise carry entries over from the test before.
        Recorder::Calls.clear();
        Clock::Use(std::make_shared<ManualClock>(0.1));
    }
    ~WorldTest() override { Clock::Use(nullptr); }

    static Journal Take() { return std::exchange(Recorder::Calls, {}); }
    // The first hooks run inside this call when the object is active. Tests that need Then set in
    // time hide the object before adding the component.
    static Recorder& Add(std::string_view name, Object* parent = nullptr) {
        return Object::Create(name, parent).Add<Recorder>();
    }

    World _world;
};

// Creation waits until the object is first active in the tree. start comes once, ahead of the
// first frame, and is not repeated after hiding and showing. Destroying the parent disables and
// destroys the child at once and empties handles to it.
TEST_F(WorldTest, HooksRunInOrderThroughALife) {
    Object& parent = Object::Create("parent");
    parent.SetActive(false);
    Recorder& child = Add("child", &parent);
    EXPECT_EQ(Take(), Journal{});

    parent.SetActive(true);
    EXPECT_EQ(Take(), (Journal{"child created", "child enabled"}));
    _world.RunFrame();
    _world.RunFrame();
    EXPECT_EQ(Take(), (Journal{"child start", "child frame", "child late", "child frame", "child late"}));

    parent.SetActive(false);
    parent.SetActive(true);
    _world.RunFrame();
    EXPECT_EQ(Take(), (Journal{"child disabled", "child enabled", "child frame", "child late"}));

    const Handle<Recorder> handle(child);
    parent.Destroy();
    EXPECT_EQ(Take(), (Journal{"child disabled", "child destroyed"}));
    EXPECT_FALSE(handle);
    EXPECT_EQ(_world.FindByName("child"), nullptr);
    EXPECT_EQ(child.Name(), "child");  // the memory lives on until the end of the frame
    _world.RunFrame();
    EXPECT_EQ(Take(), Journal{});
}

TEST_F(WorldTest, AHookMayDestroyItsOwnObject) {
    for (const char* hook : {"enabled", "start", "frame", "disabled"}) {
        Object& object = Object::Create("doomed");
        const Handle<Object> handle(object);
        // Hidden so that Then is in place before the first hook runs.
        object.SetActive(false);
        Recorder& recorder = object.Add<Recorder>();
        recorder.Then = [&object, hook](const std::string& what) {
            if (what == hook) object.Destroy();
        };
        object.SetActive(true);
        _world.RunFrame();
        // With "disabled" the object is still there and this call sets off the hook. In the other
        // cases the handle is empty by now and object must not be used.
        if (handle) object.SetActive(false);
        EXPECT_FALSE(handle) << hook;
        // Gives a wrongly repeated destruction the chance to show in the count below.
        _world.RunFrame();
        EXPECT_EQ(std::count(Recorder::Calls.begin(), Recorder::Calls.end(), "doomed destroyed"), 1) << hook;
        Take();
    }
}

TEST_F(WorldTest, AnErrorInAHookReachesOnlyTheLog) {
    Journal lines;
    const Subscription subscription = EngineLog::Line.Subscribe([&](const LogLine& line) {
        if (line.Kind == LogKind::Exception) lines.push_back(line.Message);
    });
    Object& object = Object::Create("broken");
    object.SetActive(false);
    object.Add<Recorder>().Then = [](const std::string& what) {
        if (what == "enabled") throw GameLogicException("Assertion failed");
    };
    // Stands after the throwing component on the same object, so it shows that enabling goes on
    // past the error.
    Recorder& second = object.Add<Recorder>();
    object.SetActive(true);
    EXPECT_EQ(lines, Journal{"GameLogicException: Assertion failed"});
    EXPECT_TRUE(second.IsActive());
}

// name is taken by value and lives in the routine. journal is a reference, so it must outlive the
// last step that runs.
Routine Steps(Journal& journal, std::string name, int count) {
    for (int i = 0; i < count; i++) {
        journal.push_back(name + std::to_string(i));
        co_yield NextFrame{};
    }
}

Routine Outer(Journal& journal) {
    // Yielding a routine waits for its end, and Outer then goes on in the same frame.
    co_yield Steps(journal, "inner", 1);
    journal.push_back("between");
    co_yield WaitForScaledSeconds{0.25};
    journal.push_back("late");
    co_yield WaitForEndOfFrame{};
    journal.push_back("end");
}

TEST_F(WorldTest, RoutinesWaitForWhatTheyYield) {
    Journal journal;
    Recorder& owner = Add("owner");
    _world.RunFrame();
    const RoutineHandle handle = owner.StartRoutine(Outer(journal));
    EXPECT_EQ(journal, Journal{"inner0"});  // the first step runs inside the call
    _world.RunFrame();
    EXPECT_EQ(journal.back(), "between");  // no frame is lost when the inner one ends
    _world.RunFrame();
    _world.RunFrame();
    EXPECT_EQ(journal.back(), "between");
    _world.RunFrame();
    EXPECT_EQ(journal.back(), "end");
    EXPECT_FALSE(handle.Running());
}

// Stopping does not cut off the step that is running: it goes on to its next co_yield and is not
// resumed after that.
Routine StopsItself(Recorder& owner, Journal& journal) {
    owner.StopAllRoutines();
    journal.push_back("rest of the step");
    co_yield NextFrame{};
    journal.push_back("never");
}

TEST_F(WorldTest, RoutinesEndWithTheirComponent) {
    Journal journal;
    Recorder& owner = Add("owner");
    owner.StartRoutine(Steps(journal, "a", 9));
    // Disabling ends the routine for good; enabling again does not bring it back, so "a1" does not
    // appear.
    owner.SetEnabled(false);
    owner.SetEnabled(true);
    _world.RunFrame();
    EXPECT_EQ(journal, Journal{"a0"});

    owner.StartRoutine(StopsItself(owner, journal));
    _world.RunFrame();
    EXPECT_EQ(journal, (Journal{"a0", "rest of the step"}));
}

// The routine starts in the created hook, and the object is hidden before that hook returns. The
// first step has already run inside StartRoutine, but no second one may follow.
TEST_F(WorldTest, ARoutineEndsWithAnObjectThatItsFirstHookHides) {
    Journal journal;
    Object& object = Object::Create("object");
    object.SetActive(false);
    Recorder& owner = object.Add<Recorder>();
    owner.Then = [&](const std::string& what) {
        if (what != "created") return;
        owner.StartRoutine(Steps(journal, "a", 9));
        object.SetActive(false);
    };
    object.SetActive(true);
    _world.RunFrame();
    EXPECT_EQ(journal, Journal{"a0"});
}

// Not even the first step runs, and the handle says so at once.
TEST_F(WorldTest, ARoutineOnAHiddenObjectDoesNotStart) {
    Journal journal;
    Recorder& owner = Add("owner");
    owner.Owner().SetActive(false);
    EXPECT_FALSE(owner.StartRoutine(Steps(journal, "a", 2)).Running());
    EXPECT_EQ(journal, Journal{});
}

TEST_F(WorldTest, SiblingsKeepTheirOrder) {
    Object& parent = Object::Create("parent");
    const auto names = [&] {
        std::string all;
        for (const Object* child : parent.Children()) {
            // Checks on the way that an index leads back to the same child.
            EXPECT_EQ(&parent.Child(child->SiblingIndex()), child);
            all += child->Name();
        }
        return all;
    };
    for (const char* name : {"a", "b", "c", "d"}) Object::Create(name, &parent);
    parent.Find("d")->SetAsFirstSibling();
    EXPECT_EQ(names(), "dabc");
    // An index past the end means the last place.
    parent.Find("a")->SetSiblingIndex(99);
    EXPECT_EQ(names(), "dbca");
    parent.Find("b")->SetParent(nullptr);
    EXPECT_EQ(names(), "dca");
    // The child given here is spared, the others go.
    parent.DestroyChildren(parent.Find("c"));
    EXPECT_EQ(names(), "c");
    EXPECT_THROW(parent.SetParent(parent.Find("c")), ArgumentException);
}

TEST_F(WorldTest, RectanglesHangOnTheirParents) {
    Object& parent = Object::Create("parent");
    parent.Transform().SetSizeDelta({400, 200});
    parent.Transform().SetLocalPosition({1000, 500});
    Object& child = Object::Create("child", &parent);
    Transform& place = child.Transform();

    place.StretchToParent();
    EXPECT_EQ(place.Size(), (Vector2{400, 200}));
    parent.Transform().SetSize({600, 200});
    EXPECT_EQ(place.Size(), (Vector2{600, 200}));

    place.SetInset(Edge::Top, 10, 50);
    EXPECT_EQ(place.Size(), (Vector2{600, 50}));
    // The parent is 600 by 200 around (1000, 500), so its right edge is at 1300 and its top at
    // 600. The inset of 10 puts the child's top right corner at 590.
    EXPECT_EQ(place.WorldCorners()[2], (Vector3{1300, 590}));

    place.SetOffsetMin({20, -60});
    // Moving the lower left corner leaves the upper right one in place: the width shrinks by 20 to
    // 580, the height stays at -10 + 60 = 50.
    EXPECT_EQ(place.OffsetMax(), (Vector2{0, -10}));
    EXPECT_EQ(place.Size(), (Vector2{580, 50}));

    // Under a turned and scaled parent the place on the screen stays.
    Object& turned = Object::Create("turned");
    turned.Transform().SetLocalRotation(90);
    turned.Transform().SetLocalScale(2);
    const Vector3 before = place.Position();
    child.SetParent(&turned, Object::Keep::WorldPlacement);
    EXPECT_NEAR(Distance(place.Position(), before), 0, 0.01);
    // The new parent doubles and turns by 90 degrees, so the child's own values must undo both:
    // its scale in the world stays 1 and its local turn becomes -90.
    EXPECT_NEAR(place.WorldScale().x, 1, 1e-4);
    EXPECT_NEAR(place.LocalRotation().z, -90, 1e-3);
}

}  // namespace
}  // namespace morvik::engine
