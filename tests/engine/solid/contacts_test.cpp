/*
 * Checks when colliders count as touching and who is told of it. Make() gives each object a
 * collider and a Toucher, whose OnContactEnter() appends "own name, other name" to the shared list
 * Told; Frame() runs one frame and hands that list over, leaving it empty. One touch therefore
 * shows up as two lines, one from each side.
 */
#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/scene/world.h"
#include "engine/solid/solid.h"

namespace morvik::engine {
namespace {

std::vector<std::string> Told;

class Toucher : public Component, public ContactHandler {
public:
    // Runs after the touch is recorded, so a handler that switches its own collider off still
    // shows up in Told.
    std::function<void()> Action;
    void OnContactEnter(Collider& other) override {
        Told.push_back(Name() + " " + other.Name());
        if (Action) Action();
    }
    COMPONENT(Toucher, Component)
};
COMPONENT_FIELDS(Toucher) = {};

class ContactsTest : public testing::Test {
protected:
    ContactsTest() {
        // A frame lasts 0.02 seconds, on which the frame counts in StepsFollowTheirOwnLength rest.
        Clock::Use(std::make_shared<ManualClock>(0.02));
        Told.clear();
    }
    ~ContactsTest() override { Clock::Use(nullptr); }

    static Collider& Make(std::string_view name, Vector3 position, BodyShape shape = BodyShape::Box,
                          Vector3 size = {1, 1, 1}) {
        Object& object = Object::Create(name);
        object.Transform().SetPosition(position);
        auto& collider = object.Add<Collider>();
        collider.Shape = shape;
        collider.Size = size;
        object.Add<Toucher>();
        return collider;
    }
    std::vector<std::string> Frame() {
        _world.RunFrame();
        return std::exchange(Told, {});
    }

    World _world;
};

TEST_F(ContactsTest, ShapesTouchWhereTheySeemTo) {
    // The places lie just inside or outside the sum of both reaches. The fixed box reaches 1 and
    // the other 0.5, so they part at 1.5; turned by 45 degrees it reaches 0.707, so they part at
    // 1.707. At the corner the centres are 1.98 apart along the diagonal, more than 1.414 + 0.5.
    // The capsule has a radius of 0.5 and reaches 1.5 along its length; its round end passes the
    // box's corner at 0.566.
    const struct {
        const char* What;
        BodyShape Shape;
        Vector3 Size, Rotation, Place;
        bool Touch;
    } cases[] = {
        // beside a box of 2 x 2 x 2
        {"box", BodyShape::Box, {1, 1, 1}, {}, {1.49f, 1.49f, 1.49f}, true},
        {"box apart", BodyShape::Box, {1, 1, 1}, {}, {0, 1.51f, 0}, false},
        {"turned box", BodyShape::Box, {1, 1, 1}, {0, 45, 0}, {1.7f, 0, 0}, true},
        {"turned box apart", BodyShape::Box, {1, 1, 1}, {0, 45, 0}, {1.72f, 0, 0}, false},
        {"corner apart", BodyShape::Box, {1, 1, 1}, {0, 45, 0}, {1.4f, 0, 1.4f}, false},  // though their outlines meet
        {"capsule's side", BodyShape::Capsule, {1, 3, 1}, {}, {1.49f, 0, 0}, true},
        {"capsule's end", BodyShape::Capsule, {1, 3, 1}, {}, {0, 2.49f, 0}, true},
        {"capsule's end apart", BodyShape::Capsule, {1, 3, 1}, {}, {0, 2.51f, 0}, false},
        {"capsule's round end", BodyShape::Capsule, {1, 3, 1}, {}, {1.4f, 2.4f, 0}, false},
        {"lying capsule", BodyShape::Capsule, {1, 3, 1}, {0, 0, 90}, {2.49f, 0, 0}, true},
    };
    for (const auto& [what, shape, size, rotation, place, touch] : cases) {
        Collider& box = Make("box", {0, 0, 5}, BodyShape::Box, {2, 2, 2});
        Collider& other = Make("other", place + Vector3{0, 0, 5}, shape, size);
        other.Transform().SetLocalRotation(rotation);
        EXPECT_EQ(!Frame().empty(), touch) << what;
        // Both have to go, or the next case would also touch the leftovers.
        box.Owner().Destroy();
        other.Owner().Destroy();
    }
    Make("a", {}, BodyShape::Capsule, {1, 3, 1});
    Collider& b = Make("b", {0.99f, 2, 0}, BodyShape::Capsule, {1, 3, 1});
    EXPECT_EQ(Frame().size(), 2u);
    // The capsules' inner segments are now 1.13 apart, more than the two radii of 0.5, although
    // the boxes around them still overlap. Before, they were 0.99 apart.
    b.Transform().SetPosition({0.8f, 2.8f, 0});
    Frame();
    b.Transform().SetPosition({0.99f, 2, 0});
    EXPECT_EQ(Frame().size(), 2u);  // they had parted
}

TEST_F(ContactsTest, BothSidesAreToldOnceForEachTouch) {
    Collider& player = Make("player", {});
    Make("gate", {0, 0, 3});
    EXPECT_TRUE(Frame().empty());
    player.Transform().SetPosition({0, 0, 2.5f});
    EXPECT_EQ(Frame(), (std::vector<std::string>{"player gate", "gate player"}));
    EXPECT_TRUE(Frame().empty());
    player.SetEnabled(false);
    Frame();
    player.SetEnabled(true);
    EXPECT_EQ(Frame().size(), 2u);
}

TEST_F(ContactsTest, DeadUnitIsNotHitAgain) {
    Collider& unit = Make("unit", {});
    // All three overlap, which makes three pairs. The unit goes at its first touch: the saw is
    // still told of that one, the pair of unit and enemy is dropped, and saw and enemy meet as
    // usual.
    unit.Get<Toucher>()->Action = [&] { unit.SetEnabled(false); };
    Make("saw", {0.4f, 0, 0});
    Make("enemy", {-0.4f, 0, 0});
    EXPECT_EQ(Frame(), (std::vector<std::string>{"unit saw", "saw unit", "saw enemy", "enemy saw"}));
}

TEST_F(ContactsTest, StepsFollowTheirOwnLength) {
    Make("a", {});
    Make("b", {});
    // At 0.02 seconds a frame, the fiftieth completes the first step of one second.
    Contacts::SetStepSeconds(1);
    for (int i = 0; i < 49; i++) EXPECT_TRUE(Frame().empty());
    EXPECT_EQ(Frame().size(), 2u);
    Make("c", {});
    Contacts::SetStepSeconds(0.005);
    // The new object touches both others, which makes two pairs and four lines; a and b are still
    // touching and not told again.
    EXPECT_EQ(Frame().size(), 4u);  // of the four steps in the frame, the first
}

}  // namespace
}  // namespace morvik::engine
