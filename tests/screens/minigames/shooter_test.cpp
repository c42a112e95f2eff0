/*
 * Tests the math shooter, first its formation helpers as plain functions and then the loaded
 * scene, advanced frame by frame. The fixture replaces the clock, loads the scene, starts a level
 * on request and collects what the game reports through its callbacks in _wins and _outcomes.
 * Tests act on the running game through injected input, static events such as GateHit and EndGame,
 * and the buttons of the end screen. Frames have to run between such an action and any effect that
 * takes time.
 */
#include <gtest/gtest.h>

#include "app/registered_types.h"
#include "core/support/clock.h"
#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "screens/minigames/gimmicks.h"
#include "screens/minigames/shooter/end_screen.h"
#include "screens/minigames/shooter/game_manager.h"
#include "screens/minigames/shooter/helper.h"
#include "screens/minigames/shooter/obstacles.h"
#include "screens/minigames/shooter/player_controller.h"
#include "screens/minigames/shooter/player_unit.h"

namespace morvik::MathShooter {
namespace {

TEST(ShooterFormationsTest, PlaceTheirFigures) {
    using namespace Helper;
    const Vector3 c{10, 1, 100};
    // Each pair holds a computed place and the expected offset from the centre c in x and z. The
    // height must stay that of c, since the comparison adds 0 to y.
    const std::pair<Vector3, Vector2> cases[] = {
        {GroupFormation(0, 2, c, 1), {-0.6f, 0}},
        {GroupFormation(1, 4, c, 0), {0, 0.9f}},
        {GroupFormation(1, 10, c, 1), {1.2f, 0}},  // the inner ring does not turn
        {GroupFormation(7, 10, c, 0), {2.078f, 0}},
        {RowFormation(0, 1, c, 1), {0, 0}},
        {StraightRowsFormation(0, 7, c, 5), {-3.5f, 0.875f}},
        {StraightRowsFormation(6, 7, c, 5), {0.875f, -0.875f}},
        {RowsFormation(3, 10, c, 1), {0, 0}},
        {RowsFormation(0, 12, c, 1), {-3.85f, -2.25f}},
        {RowsFormation(6, 8, c, -1), {0.2f, 0.75f}},
        {ScatteredRowsFormation(4, 7, c), {3, -2.25f}},
        {LineFormation(0, 3, c), {0, -1.5f}},
        {LinesFormation(5, 6, c, -1), {-2.25f, 3}},
        {StraightLinesFormation(4, 5, c), {-2.25f, 1.5f}},
        {PairLinesFormation(5, 8, c, 1), {-1.5f, -3}},
        {GroupsFormation(3, 4, c, 1), {-1.65f, -2.25f}},
        {GroupsFormation(2, 3, c, -1), {-3, 3}},
        {VGroupsFormation(3, 4, c), {-1.65f, 1.5f}},
        {VFormation(2, 5, c), {0, -2.25f}},
        {VFormation(4, 5, c), {3, 0.75f}},
        {VFormation(7, 8, c), {0, 2.25f}},
        {PairLineAndRowFormation(4, 5, c), {0.7f, 2.25f}},
        {SpecialFormation(14, 15, c), {-3, 10.5f}},
        {SpecialFormation(3, 14, c), {0, 0}},
    };
    for (const auto& one : cases) {
        // The loop variable is a reference into the array, so its address minus the start of the
        // array is the index of the case.
        EXPECT_LT(Distance(one.first, c + Vector3{one.second.x, 0, one.second.y}), 0.001f) << "case " << &one - cases;
    }
}

class ShooterTest : public testing::Test {
protected:
    ShooterTest() {
        RegisterAllTypes();
        // The clock is shared by the whole program. It is replaced before the scene loads, so that
        // nothing in the scene starts on another clock, and the destructor gives it back before
        // the world member is destroyed.
        Clock::Use(std::make_shared<ManualClock>());
        engine::Scenes::Load("MathShooter");
    }
    ~ShooterTest() override { Clock::Use(nullptr); }

    void Start(int32_t level = 0) {
        const MiniGameTexts texts = {{"win", "w"}, {"lose", "l"}, {"continue", "c"}, {"retry", "r"}, {"skip", "s"}};
        // Both callbacks capture this and write to the fixture's counters, so they must not be
        // called after the fixture is gone.
        _world.FindFirst<AbstractMiniGame>()->StartLevel(
            level, true, true, texts, [this] { _wins++; }, [this](bool won) { _outcomes.push_back(won); });
        Run(0.1);
    }
    void Run(double seconds) {
        // Counts 60 frames to a second and rounds a part of a frame up: 0.1 runs 6 frames, and
        // 2.707 runs 163.
        for (int32_t frame = 0; frame < seconds * 60; frame++) _world.RunFrame();
    }
    PlayerController& Squad() { return *_world.FindFirst<PlayerController>(); }
    // Lists the power of the living units in squad order. An empty list means that the squad is
    // dead or was never built.
    std::vector<int32_t> Powers() {
        std::vector<int32_t> powers;
        for (const auto& unit : Squad().AliveUnits()) powers.push_back(unit->Power());
        return powers;
    }
    static void Pass(Equation equation, int32_t amount) {
        PlayerController::GateHit.Fire(LevelData::Gate{equation, amount});
    }

    engine::World _world;
    int32_t _wins = 0;
    std::vector<bool> _outcomes;
};

TEST_F(ShooterTest, GatesFillUnitsThenAddUnitsThenSpread) {
    using enum Equation;
    // The gates act one after another on a squad that starts with a power of 1. Adding 12 gives 13
    // as 5, 5, 3, and after the next two gates 9 plus 37 gives 46 in ten units. Doubling 49 gives
    // 98, which no longer fits at five each, so it is spread evenly over the ten. Dividing by 3
    // rounds down to 32, packed as 10, 10, 10, 2, and dividing by 0 leaves nobody.
    const std::tuple<Equation, int32_t, std::vector<int32_t>> gates[] = {
        {Add, 12, {5, 5, 3}},
        {Subtract, 4, {5, 4}},
        {Multiply, 1, {5, 4}},
        {Add, 37, {5, 5, 5, 5, 5, 5, 5, 5, 5, 1}},
        {Add, 3, {5, 5, 5, 5, 5, 5, 5, 5, 5, 4}},
        {Multiply, 2, {10, 10, 10, 10, 10, 10, 10, 10, 9, 9}},
        {Divide, 3, {10, 10, 10, 2}},
        {Divide, 0, {}},
    };
    Start();
    for (const auto& [equation, amount, powers] : gates) {
        Pass(equation, amount);
        EXPECT_EQ(Powers(), powers) << LevelData::Gate{equation, amount}.ToString();
    }
    // Twice INT32_MAX does not fit into 32 bits, so the result has to stop at the maximum instead
    // of wrapping to a negative power.
    EXPECT_EQ((LevelData::Gate{Multiply, INT32_MAX}.Apply(2)), INT32_MAX);
}

TEST_F(ShooterTest, TwoWhoMeetBothGatesGoThroughTheOneBeforeTheirMiddle) {
    Start();
    // One plus 9 makes a power of 10, which is two units of five. The subscription comes after
    // this call, so this gate is not recorded in the string.
    Pass(Equation::Add, 9);
    std::string gates;
    const Subscription hit =
        PlayerController::GateHit.Subscribe([&](const LevelData::Gate& gate) { gates += gate.ToString(); });
    engine::Input::Current().InjectPress({10, 100});
    // Shifts the middle of the pair to the right, so that one of the two gates is clearly in front
    // of it. Two gates taken would show as a longer string.
    Squad().Transform().SetPosition({0.5f, 0, 0});
    Run(2.5);
    engine::Input::Current().InjectRelease();
    EXPECT_EQ(gates, "+1");
}

TEST_F(ShooterTest, RunsFromTheFirstTouchAndStaysOnTheTrack) {
    Start();
    Run(1);
    // A whole second without a touch must not move the squad, neither forward nor sideways.
    EXPECT_EQ(Squad().Transform().Position(), Vector3());
    engine::Input& input = engine::Input::Current();
    input.InjectPress({10, 100});
    Run(0.05);
    // A drag far beyond the screen puts the squad at the edge of the track, where the limit
    // decides the position instead of the finger.
    input.InjectMove({5000, 100});
    Run(0.05);
    input.InjectRelease();
    EXPECT_FLOAT_EQ(Squad().Transform().Position().x, 3.75f);
    Pass(Equation::Add, 49);
    Run(0.9);
    // Adding 49 makes ten units. The wider squad has to keep its middle further from the edge, so
    // it is moved in from 3.75 to 2.25 even though the finger is up.
    EXPECT_FLOAT_EQ(Squad().Transform().Position().x, 2.25f);
    // The runs since the press are 3, 3 and 54 frames, one second together, so the distance equals
    // the speed. Lifting the finger has not stopped the run.
    EXPECT_NEAR(Squad().Transform().Position().z, Squad().Speed, 0.15f);
}

TEST_F(ShooterTest, OnlyTheFirstEndAndTheFirstButtonCount) {
    Start();
    GameManager::EndGame.Fire(true);
    // Kills the squad after the win has been announced. A second ending would add false to
    // _outcomes.
    Pass(Equation::Divide, 0);
    Run(2);
    EndScreenController::Continue();
    EndScreenController::Retry();
    EndScreenController::Continue();
    Run(0.1);
    EXPECT_EQ(_wins, 1);
    EXPECT_EQ(_outcomes, std::vector{true});
    // Had Retry counted after Continue, a new squad with a power of 1 would stand here.
    EXPECT_TRUE(Powers().empty());
}

TEST_F(ShooterTest, ADeathOfTheLastTryDoesNotEndTheNext) {
    Start();
    GameManager::EndGame.Fire(false);
    Pass(Equation::Divide, 0);
    // Retry comes soon after the squad's death, while an ending caused by that death could still
    // be on its way.
    Run(0.7);
    EndScreenController::Retry();
    int32_t ends = 0;
    // Subscribed after Retry, so the ending fired above is not counted. The two seconds that
    // follow give a late one time to arrive.
    const Subscription end = GameManager::EndGame.Subscribe([&](bool) { ends++; });
    Run(2);
    EXPECT_EQ(ends, 0);
    EXPECT_EQ(Powers(), std::vector{1});
}

TEST_F(ShooterTest, ALevelThatIsNotThereBuildsNothing) {
    std::string logged;
    // The listener has to be in place before Start, which produces the message. Lines are joined
    // without a separator, so the comparison below also fails on any additional line.
    const Subscription log =
        engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) { logged += line.Message; });
    Start(8);
    EXPECT_EQ(logged, "LevelManager: LoadLevel: level index \"8\" out of range");
    EXPECT_TRUE(Powers().empty());
}

TEST_F(ShooterTest, SawsPatrolInALoopAlsoWithoutAWay) {
    const auto kind = engine::Assets::Load<engine::Template>("templates/shooter/saw");
    engine::Object& track = engine::Object::Create("Track");
    Saw &moving = kind->Instantiate<Saw>(&track), &stuck = kind->Instantiate<Saw>(&track);
    moving.Init({1, 2, {{0, 0}, {2, 0}, {2, 2}}});
    stuck.Init({1, 2, {{1, 1}, {1, 1}}});
    // The two sides of length 2 take two seconds at 2 units a second. The way back is 2.828 long,
    // and half of it takes another 0.707, which puts the saw at 1, 1. The tolerance covers the
    // rounding to whole frames.
    Run(2.707);  // half of the way back
    EXPECT_LT(Distance(moving.Transform().Position(), Vector3{1, 0.125f, 1}), 0.15f);
    // Both points of this way are the same, so its length is 0. A division by that length would
    // give NaN, which is equal to nothing and would fail here.
    EXPECT_EQ(stuck.Transform().Position(), Vector3(1, 0.125f, 1));
}

TEST_F(ShooterTest, ADragonTakesAHundredTapsEveryTime) {
    engine::Object& dragon = *engine::Assets::Load<engine::Template>("templates/minigames/gallery")
                                  ->Instantiate()
                                  .Find("Stage/Flight/Dragon");
    engine::PointerEvent tap;
    // The second round shows that Reset restores both the upright picture and the full count of
    // taps: the scale must stay positive before each of the hundred taps and turn negative after
    // the last.
    for (int32_t round = 0; round < 2; round++) {
        for (int32_t taps = 0; taps < 100; taps++) {
            ASSERT_GT(dragon.Transform().LocalScale().y, 0) << taps;
            dragon.Get<DuckHunt>()->OnPointerClick(tap);
        }
        EXPECT_LT(dragon.Transform().LocalScale().y, 0);
        Run(2);
        EXPECT_FALSE(dragon.Get<engine::Image>()->Enabled());
        dragon.Get<DuckHunt>()->Reset();
    }
}

}  // namespace
}  // namespace morvik::MathShooter
