/*
 * Checks that clips, state charts and curves give the expected values. The fixture registers Lamp
 * and sets a clock that moves a quarter second per frame, so frame counts translate into exact
 * clip times. A test hands a clip or chart to a player or controller, runs frames of the world and
 * reads the driven fields back. Lamp counts how often it is told of changed fields and can act on
 * that news.
 */
#include "engine/motion/animation.h"

#include <gtest/gtest.h>

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

class Lamp : public Component {
public:
    Color Light;
    float _power = 0;
    int Changes = 0;
    std::function<void()> Then;
    void OnFieldsChanged() override {
        Changes++;
        // Runs a copy, since the function may clear Then while it runs; without the copy its
        // captures would be destroyed under it.
        if (const auto then = Then) then();
    }
    COMPONENT(Lamp, Component)
};
// Text names these as light and power, without the capital or the underscore. Changes and Then are
// not listed, so a clip cannot drive them.
COMPONENT_FIELDS(Lamp) = {FIELD(Light), FIELD(_power)};

class AnimationTest : public testing::Test {
protected:
    AnimationTest() {
        ComponentType::Register<Lamp>();
        Clock::Use(std::make_shared<ManualClock>(0.25));
    }
    // This body runs before _world is destroyed, so the world ends after the manual clock is taken
    // away.
    ~AnimationTest() override { Clock::Use(nullptr); }
    World _world;
};

// Two frames of 0.25 s reach the middle of the one-second clip: y goes from 0 to 80 and stands at
// 40, power goes from 1 to 3 and stands at 2. Lidd is reported in the log, while Missing is passed
// over because it is optional.
TEST_F(AnimationTest, KeyframesDrivePlacesAndNamedFields) {
    const auto clip = AnimationClip::FromText(R"(
open duration=1 events=[0.5:creak]
    position={y=[0:0:80, 1:80:80]}
    Lid rotation=[0:0:90, 1:90:90]
        : Lamp power=[0:1, 1:3] light={a=[0:1, 1:0]}
    Missing optional=true size=[0:1, 1:2]
    Lidd size=[0:1, 1:2]
)",
                                              "open.motion");
    Object& chest = Object::Create("chest");
    chest.Transform().SetAnchoredPosition({7, 0});
    Lamp& lamp = Object::Create("Lid", &chest).Add<Lamp>();
    lamp.Light = {1, 0.5f, 0, 1};
    auto& player = chest.Add<AnimationPlayer>();
    int creaks = 0;
    player.EventReached.SubscribeForever([&](const std::string&) { creaks++; });
    const LogLines log;
    player.Play(clip);
    EXPECT_EQ(log.Lines, std::vector<std::string>{"Clip open: chest has no object \"Lidd\""});
    _world.RunFrame();
    _world.RunFrame();
    EXPECT_NEAR(chest.Transform().AnchoredPosition().x, 7, 1e-4);  // not driven
    EXPECT_NEAR(chest.Transform().AnchoredPosition().y, 40, 1e-3);
    EXPECT_NEAR(lamp.Transform().LocalRotation().z, 45, 1e-3);
    EXPECT_NEAR(lamp._power, 2, 1e-4);
    EXPECT_NEAR(lamp.Light.a, 0.5f, 1e-4);
    EXPECT_EQ(lamp.Light.g, 0.5f);
    EXPECT_GT(lamp.Changes, 0);
    for (int i = 0; i < 5; i++) _world.RunFrame();
    EXPECT_FALSE(player.Playing());
    EXPECT_EQ(creaks, 1);
    EXPECT_NEAR(lamp._power, 3, 1e-4);

    player.SetNormalizedTime(0.5f);  // no time passes
    EXPECT_NEAR(lamp._power, 2, 1e-4);
}

TEST_F(AnimationTest, WrongNamesAreToldWithTheirLines) {
    try {
        AnimationClip::FromText("wrong\n    colour=[0:1]\n    : Lamp watts=[0:1]\n    : Lump power=[0:1]\n",
                                "wrong.motion");
        FAIL();
    } catch (const FormatException& error) {
        EXPECT_STREQ(error.what(),
                     "wrong.motion:2: an object has no \"colour\" that moves\n"
                     "wrong.motion:3: Lamp has no field \"watts\"\n"
                     "wrong.motion:4: there is no component \"Lump\"");
    }
}

// Play applies the values at time 0 before it returns, so Then runs inside Play(first) and starts
// the second clip there. The outer call must not write the first clip's power over the 7
// afterwards.
TEST_F(AnimationTest, WhatHearsOfNewValuesMayPlayAnotherClip) {
    const auto first = AnimationClip::FromText("first\n    size=[0:5, 1:6]\n    : Lamp power=[0:1, 1:2]\n", "a.motion");
    const auto second = AnimationClip::FromText("second\n    : Lamp power=[0:7]\n", "b.motion");
    Object& object = Object::Create("lamp");
    Lamp& lamp = object.Add<Lamp>();
    auto& player = object.Add<AnimationPlayer>();
    lamp.Then = [&] {
        lamp.Then = nullptr;
        player.Play(second);
    };
    player.Play(first);
    EXPECT_EQ(player.Current(), second);
    EXPECT_EQ(lamp._power, 7);
    const int changes = lamp.Changes;
    for (int i = 0; i < 3; i++) _world.RunFrame();
    EXPECT_EQ(lamp.Changes, changes);  // nobody is told of what stays
}

TEST_F(AnimationTest, ChartsFollowFlagsAndTriggers) {
    Object& drone = Object::Create("drone");
    auto& controller = drone.Add<AnimationController>();
    controller.Chart = StateChart::FromText(R"(
idle
    fly if=isFlying
fly
    idle unless=isFlying
    gleam trigger=shine
gleam
    fly atEnd=true
)",
                                            "drone.states");
    // States stand in the order of the text, so index 2 is gleam. A single key at 0 gives its clip
    // no length, so atEnd need not wait.
    controller.Chart->States[2].Clip =
        AnimationClip::FromText("pose\n    size=[0:5]\n", "pose.motion");  // lasts no time
    const auto states = [&](int frames) {
        for (int i = 0; i < frames; i++) _world.RunFrame();
        return controller.State();
    };
    EXPECT_EQ(states(2), "idle");
    controller.SetFlag("isFlying", true);
    EXPECT_EQ(states(1), "fly");
    controller.SetTrigger("shine");
    EXPECT_EQ(states(1), "gleam");
    EXPECT_EQ(states(3), "fly");  // the trigger is used up
    EXPECT_THROW(StateChart::FromText("idle\n    nowhere\n", "bad.states"), FormatException);
}

TEST(CurveTest, GoesThroughItsKeysWithTheirSlopes) {
    const Curve ease = Curve::EaseInOut(0, 10, 2, 20);
    EXPECT_EQ(ease.Evaluate(-1), 10);
    EXPECT_EQ(ease.Evaluate(1), 15);
    // The ends are flat: a tenth of the way the eased value is near 10.28, where a straight line
    // would already give 11.
    EXPECT_LT(ease.Evaluate(0.2f), 10.5f);
    EXPECT_EQ(ease.Evaluate(9), 20);
    EXPECT_NEAR(Curve::Linear(1, 0, 3, 4).Evaluate(1.5f), 1, 1e-6);
    EXPECT_EQ(Curve().Evaluate(1), 0);
}

}  // namespace
}  // namespace morvik::engine
