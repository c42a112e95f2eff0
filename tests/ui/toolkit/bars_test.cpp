/*
 * Builds bars and value fields from templates, gives them new values, lets frames pass and
 * compares what is then shown. The fixture reads the result in two ways: the visible texts joined
 * into one string, and the phase of a slider found by its path. Animations advance with RunFrames,
 * so the frame counts decide whether a check meets a running animation or a finished one.
 */
#include "core/time/client_timer.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_slider.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/bars/level_bars.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"

namespace morvik {
namespace {

class BarsTest : public ToolkitTest {
protected:
    // The shown texts, one after another.
    static std::string Reads(const engine::Component& widget) {
        std::string text;
        for (StyledText* label : widget.Owner().GetAllInDescendants<StyledText>()) {
            // The mark behind each text keeps empty ones visible in the result: "|MAX|| (+999)|"
            // is an empty text, MAX, another empty text and the gain.
            if (label->Owner().ActiveInTree()) text += label->ShownText() + "|";
        }
        return text;
    }
    static float Phase(const engine::Component& widget, std::string_view path) {
        return widget.Owner().Find(path)->Get<engine::Slider>()->Phase();
    }
};

TEST_F(BarsTest, ANumberCountsOnFromWhatIsShownAndEndsWhenHidden) {
    auto& field = Make<AnimatedValueField>("Value < templates/ui/value");
    field.Init(0);
    field.ChangeValue(1000, true);
    RunFrames(19);
    const int32_t halfway = std::stoi(Reads(field));
    EXPECT_NEAR(halfway, 500, 30);
    field.ChangeValue(100, true);
    EXPECT_EQ(std::stoi(Reads(field)), halfway);
    field.Owner().SetActive(false);
    field.Owner().SetActive(true);
    // Three frames are far too few to count down from about 500, so the 100 comes from the hiding,
    // which ends the count at its target.
    RunFrames(3);
    EXPECT_EQ(Reads(field), "100|");
}

TEST_F(BarsTest, GainsAreShownInWholePercents) {
    auto& field = Make<AnimatedValueField>("Value < templates/ui/value_change");
    field.ChangeValueWithDelta(120, 185, false, true);
    EXPECT_EQ(Reads(field), "12%|19%|");
    // 120 and 124 per mil both round to 12%, so no second text is shown, while 185 above gives
    // 19%.
    field.ChangeValueWithDelta(120, 124, false, true);
    EXPECT_EQ(Reads(field), "12%|");
    // Positive halves go up (0.5 to 1, 2.5 to 3), negative ones to the even neighbour (-2.5 to -2,
    // -3.5 to -4).
    for (const auto& [perMil, percent] : {std::pair(5, 1), {25, 3}, {-25, -2}, {-35, -4}}) {
        EXPECT_EQ(AnimatedValueField::GetRoundedPercentageValue(perMil), percent);
    }
}

TEST_F(BarsTest, ATrailShrinksAndIsCutByTheOther) {
    auto& bar = Make<AnimatedSlider>("Bar < templates/ui/trail_bar size=1000,40");
    const auto width = [&](const char* trail) { return bar.Fill->Find(trail)->Transform().Size().x; };
    int32_t finished = 0;
    bar.OnAnimationFinish = [&] { finished++; };
    bar.SetValue(40);
    EXPECT_FLOAT_EQ(width("DecreaseTrail"), 600);
    RunFrames(25);
    EXPECT_NEAR(width("DecreaseTrail"), 300, 1);
    // 170 is held to the end of the bar: the new trail runs from 40 to 100, which is 600 of 1000
    // units. The trail that it cuts off does not report a finish, hence the single call below.
    bar.SetValue(170);
    EXPECT_EQ(width("DecreaseTrail"), 0);
    EXPECT_FLOAT_EQ(width("IncreaseTrail"), 600);
    RunFrames(52);
    EXPECT_EQ(width("IncreaseTrail"), 0);
    EXPECT_EQ(finished, 1);
}

TEST_F(BarsTest, LongJobsStepAndShortOnesGlide) {
    struct Job : ClientTimer {
        Job(int64_t unit, int64_t left) : ClientTimer(left), Unit(unit) {}
        int64_t UnitDuration() const override { return Unit; }
        bool Active() const override { return true; }
        int64_t Unit;
    };
    auto& bar = Make<ProgressBar>("Bar < templates/ui/timer_bar");
    const Job hour(3600, 5400), minute(60, 45), instant(0, 3);
    bar.UpdateProgress(&hour);
    EXPECT_NEAR(Phase(bar, "Bar"), 0.505f, 1e-4f);
    bar.UpdateProgress(&minute);
    RunFrames(30);
    // 15 of 60 seconds were over at the update, and 30 frames add another half second.
    EXPECT_NEAR(Phase(bar, "Bar") * 60, 15.5f, 0.05f);
    bar.UpdateProgress(&instant);
    // A unit of zero must not end in a NaN, which would fail this comparison too.
    EXPECT_LE(Phase(bar, "Bar"), 1);
}

TEST_F(BarsTest, ExperienceRunsOverLevels) {
    auto& bar = Make<AnimatedXpBar>("Bar < templates/ui/xp_bar");
    bar.Init(3, 50, {{3, 100}, {4, 200}, {5, 300}, {6, 0}});
    const struct {
        int32_t Gain;
        const char* Text;
        float Before, After;
    } cases[] = {{20, "70|/|100| (+20)|", 0.5f, 0.7f},
                 {325, "75|/|300| (+325)|", 0, 0.25f},
                 {50, "0|/|200| (+50)|", 0, 0},
                 {999, "|MAX|| (+999)|", 0, 1},
                 {0, "50|/|100|", 0.5f, 0.5f}};
    // Gains do not add up here; each counts from the 50 given to Init. For 325 that makes 375,
    // less 100 and 200 for two levels, so 75 of 300 remain and Before drops to 0.
    for (const auto& step : cases) {
        bar.SetTargetXp(step.Gain);
        RunFrames(60);
        EXPECT_EQ(Reads(bar), step.Text);
        EXPECT_FLOAT_EQ(Phase(bar, "Before"), step.Before) << step.Gain;
        EXPECT_FLOAT_EQ(Phase(bar, "After"), step.After) << step.Gain;
    }
}

TEST_F(BarsTest, QueuedPointsAddUpIntoBonusMilestones) {
    auto& bar = Make<AnimatedPointsBar>("Bar < templates/ui/points_bar");
    for (const auto& [bonus, text] : {std::pair(0, "|MAX||3|"), std::pair(50, "20|/|50|x2|")}) {
        bar.Init(1, 0, {{1, 100}, {2, 100}, {3, 100}}, "common.max", bonus);
        // These gains do add up, to 420. The three levels use 300, and the other 120 make two
        // bonus rounds of 50 with 20 left over.
        for (const int32_t gain : {30, 140, 250}) bar.SetTargetPoints(gain);
        RunFrames(170);
        EXPECT_EQ(Reads(bar), text);
    }
}

}  // namespace
}  // namespace morvik
