/*
 * Tests the helpers that components lean on: searches by tag, singletons, delayed and synchronous
 * routines, sprite geometry, and the future that delivers one result. The scene tests share a
 * fixture with a world, a root object and a manual clock, and build the children they need below
 * that root. The future is tested without a scene, as it needs no frames.
 */
#include <gmock/gmock.h>

#include "client/runtime/engine_tools.h"
#include "client/runtime/future.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "engine/scene/field_types.h"

namespace morvik {
namespace {

using engine::Object;
using testing::ElementsAre;

class Badge : public engine::Component {
    COMPONENT(Badge, engine::Component)
};
COMPONENT_FIELDS(Badge) = {};

class ToolsTest : public testing::Test {
protected:
    ToolsTest() { Clock::Use(std::make_shared<ManualClock>(0.1)); }
    ~ToolsTest() override { Clock::Use(nullptr); }

    engine::World _world;
    Object& _root = Object::Create("root");
};

Object& Tagged(std::string_view tag, Object& parent) {
    Object& object = Object::Create(tag, &parent);
    object.SetTag(tag);
    return object;
}

// The tree is root with icon (no Badge) holding an icon with a Badge, and root with other holding
// a second icon with a Badge. From root the first match lacks the component, so the answer is null
// although two badges lie deeper. Listing by tag has no such stop and finds all three.
TEST_F(ToolsTest, ATaggedChildWithoutTheComponentEndsTheSearchBelowIt) {
    Object& first = Tagged("icon", _root);
    Tagged("icon", first).Add<Badge>();
    Object& second = Object::Create("other", &_root);
    const Badge& found = Tagged("icon", second).Add<Badge>();
    EXPECT_EQ(UiTools::FindComponentInChildWithTag<Badge>(second, "icon"), &found);
    EXPECT_EQ(UiTools::FindComponentInChildWithTag<Badge>(_root, "icon"), nullptr);
    EXPECT_EQ(UiTools::FindChildrenWithTag(_root, "icon").size(), 3u);
}

TEST_F(ToolsTest, ASingletonIsFoundOrMade) {
    engine::Handle<Badge> holder;
    Badge& made = EngineTools::EnsureSingleton(holder);
    EXPECT_EQ(made.Name(), "Badge");
    EXPECT_EQ(&EngineTools::EnsureSingleton(holder), &made);
    engine::Handle<Badge> another;
    // An empty handle doesn't lead to a second instance: the existing one is found, and a new
    // object, named after the type, is made only when there is none.
    EXPECT_EQ(&EngineTools::EnsureSingleton(another), &made);
    EXPECT_THROW(EngineTools::GetComponentOrDie<Badge>(_root), InvalidOperationException);
}

// A delay of 0 runs inside the call itself. The 0.25 delay is still pending after two frames and
// done after the third, which fits a clock that moves by 0.1 a frame.
TEST_F(ToolsTest, DelayedActionsComeInTime) {
    Badge& owner = _root.Add<Badge>();
    std::vector<std::string> done;
    const auto note = [&](const char* what) { return [&done, what] { done.push_back(what); }; };
    BehaviourExtension::ExecuteDelayedAction(owner, note("next frame"));
    BehaviourExtension::ExecuteDelayedAction(owner, 0.25f, note("later"));
    BehaviourExtension::ExecuteDelayedAction(owner, 0, note("at once"));
    EXPECT_THAT(done, ElementsAre("at once"));
    _world.RunFrame();
    _world.RunFrame();
    EXPECT_THAT(done, ElementsAre("at once", "next frame"));
    _world.RunFrame();
    EXPECT_THAT(done, ElementsAre("at once", "next frame", "later"));
}

Routine Inner(std::vector<int>* steps) {
    steps->push_back(1);
    co_yield NextFrame{};
    steps->push_back(2);
}
Routine Outer(std::vector<int>* steps) {
    co_yield Inner(steps);
    steps->push_back(3);
    co_yield WaitForEndOfFrame{};
    steps->push_back(4);
}

// NextFrame and nested routines are stepped through at once, giving 1, 2 and 3. WaitForEndOfFrame
// can't be met without a real frame, so the routine is left there and 4 is not written.
TEST_F(ToolsTest, ASynchronousTaskStopsWhereOnlyAFrameCouldAnswer) {
    std::vector<int> steps;
    BehaviourExtension::SynchronousTask(Outer(&steps));
    EXPECT_THAT(steps, ElementsAre(1, 2, 3));
}

TEST_F(ToolsTest, SpriteGeometryMapsAndWrapsItsVertices) {
    engine::Sprite sprite(nullptr, {0, 0, 200, 100});
    sprite.SetMesh(
        {{{-1, 1}, {1, 1}, {-1, 0}, {1, 0}, {0, 0.5f}}, {{0, 1}, {0.5f, 1}, {0, 0}, {0.5f, 0}, {0.25f, 0.5f}}, {}});
    // The offset and scale must turn each vertex into its UV. Here x from -1 to 1 becomes 0 to
    // 0.5, so scale and offset are both 0.25: vertex (0, 0.5) gives u = 0.25 + 0 * 0.25 = 0.25.
    // The fifth vertex lies inside the outline and so belongs to neither hull side.
    const EngineTools::SpriteData& data = EngineTools::GetSpriteData(sprite);
    for (size_t i = 0; i < data.Vertices.size(); i++) {
        EXPECT_EQ(data.UVOffset + data.Vertices[i] * data.UVScale, data.UV[i]) << i;
    }
    // Both from the top right to the bottom left, one on each side.
    EXPECT_THAT(data.ConvexHullLeft(), ElementsAre(Vector2(1, 1), Vector2(-1, 1), Vector2(-1, 0)));
    EXPECT_THAT(data.ConvexHullRight(), ElementsAre(Vector2(1, 1), Vector2(1, 0), Vector2(-1, 0)));

    sprite.SetMesh({{{0, 0}}, {}, {}});
    // The data from the old mesh has to be cleared before the sprite is asked about again. A mesh
    // with a vertex but no UVs then yields empty data.
    EngineTools::ClearSpriteData();
    EXPECT_TRUE(EngineTools::GetSpriteData(sprite).Vertices.empty());
}

TEST(Future, ArrivesOnce) {
    std::vector<std::string> calls;
    const auto success = [&](int value) { calls.push_back(std::to_string(value)); };
    const auto failure = [&](const std::exception_ptr&) { calls.push_back("failure"); };

    Future<int> future;
    EXPECT_THROW(future.Result(), InvalidFutureStateException);
    future.OnSuccess(success);
    future.OnFailure(failure);
    future.Succeed(1);
    // Once a result is set, TrySucceed refuses with false while Fail throws, and the first value
    // stays.
    EXPECT_FALSE(future.TrySucceed(2));
    EXPECT_THROW(future.Fail({}), InvalidFutureStateException);
    // A handler added after the result is called at once, which accounts for the second "1".
    future.OnSuccess(success);
    EXPECT_THAT(calls, ElementsAre("1", "1"));
    EXPECT_EQ(future.Result(), 1);

    const auto failed = Future<int>::Failed(std::make_exception_ptr(FormatException("bad")));
    EXPECT_THROW(failed.Result(), FormatException);
}

}  // namespace
}  // namespace morvik
