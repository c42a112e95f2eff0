/*
 * Exercises buttons, tabs, icons and sizers by building them from short scene texts and pressing
 * them through injected input. Callbacks write into local strings, counters or lists, which are
 * then compared, so both the number and the order of calls count. The fixture also records the
 * sound groups that buttons ask for. Captions are read back as the active texts below a button,
 * which shows contents that are missing, hidden or built twice.
 */
#include <gmock/gmock.h>

#include "engine/drawing/image.h"
#include "rules/events/event_scoring.h"
#include "tests/engine/temporary_folder.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/layout/screen_fitting.h"
#include "ui/toolkit/layout/sizers.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {
namespace {

using testing::ElementsAre;

class ButtonsTest : public ToolkitTest {
protected:
    static std::string CaptionOf(const engine::Component& button) {
        std::string caption;
        for (const FreetypeText* text : button.Owner().GetAllInDescendants<FreetypeText>()) {
            // Parentheses keep neighbouring texts apart, so a caption built twice reads
            // "(SKIP)(SKIP)" instead of passing as one.
            if (text->IsActive()) caption += "(" + text->ShownText() + ")";
        }
        return caption;
    }

    std::vector<std::string> _sounds;
    // The handler writes into _sounds, so this member stands behind it: members are destroyed in
    // reverse order, and the subscription goes before the vector.
    Subscription _listening =
        CustomButton::SoundRequested.Subscribe([this](const std::string& group, float) { _sounds.push_back(group); });
};

TEST_F(ButtonsTest, OneClickInTwoFramesAndNoneWhileFrozen) {
    auto& first = Make<GenericButton>("First position=0,300\n  : GenericButton");
    auto& second = Make<GenericButton>("Second\n  : GenericButton");
    std::string clicks;
    first.OnClick = [&] { clicks += '1'; };
    second.OnClick = [&] { clicks += '2'; };
    first.Button()->OnClick.Fire();
    RunFrames();
    // Just one frame after the first click, this one is dropped, and it asks for no sound either.
    second.Button()->OnClick.Fire();
    EXPECT_EQ(clicks, "1");
    EXPECT_THAT(_sounds, ElementsAre("ui_tap_up"));

    second.DisableTemporary(0.5f);
    // Falls into the half second of the freeze and is lost; the same tap 30 frames later counts.
    Tap(second);
    RunFrames(30);
    Tap(second);
    EXPECT_EQ(clicks, "12");
}

TEST_F(ButtonsTest, AnActionMayDestroyItsButton) {
    auto& button = Make<GenericButton>("Button\n  : GenericButton");
    // The lambda is stored in the very button that it destroys. Neither the button nor the
    // captured reference may be used once it has run, yet both sounds are still asked for.
    button.OnClick = [&button] { button.Owner().Destroy(); };
    Tap(button);
    EXPECT_EQ(_canvas->ChildCount(), 0);
    EXPECT_THAT(_sounds, ElementsAre("ui_tap", "ui_tap_up"));
}

TEST_F(ButtonsTest, AButtonIsAsWideAsItsContentsWithinItsLimits) {
    auto& button = Make<GenericButton>("Button active=false\n  : GenericButton key=\"\"");
    button.SetContents({"button.ok"});
    button.Owner().SetActive(true);
    RunFrames();
    EXPECT_EQ(button.Transform().Size(), (Vector2{360, 110}));

    // The longer contents push the width beyond 450, until the maximum of 400 holds it. The icon
    // takes the colour of the text and is found as the third child, so the check depends on the
    // order in which the contents are built.
    button.SetContents({"common.cancel", "", TextColor::Hot, CommonIcons::GetIcon(IconType::Gold), L(25000), L("1.5")});
    RunFrames();
    EXPECT_EQ(CaptionOf(button), "(CANCEL)(25K)(1.5)");
    EXPECT_EQ(button.Button()->Owner().Child(2).Get<engine::Image>()->Color(), UiStyles::GetTextColor(TextColor::Hot));
    EXPECT_GT(button.Transform().Size().x, 450);
    button.SetMaximumWidth(400);
    RunFrames();
    EXPECT_EQ(button.Transform().Size().x, 400);
}

TEST_F(ButtonsTest, ACopyOfALiveButtonHasItsInsidesOnce) {
    auto& original = Make<GenericButton>("Button\n  : GenericButton key=button.skip");
    // The original has already built its insides, and the copy takes them along. Building them
    // again would show the caption twice.
    auto& copy = *engine::Template::Copy(original.Owner(), _canvas).Get<GenericButton>();
    EXPECT_EQ(CaptionOf(copy), "(SKIP)");
    Press(copy);
    EXPECT_EQ(copy.ButtonImage()->Transform().LocalScale().y, -1);
    // No release reaches a button that is hidden while pressed, so hiding has to turn the mirrored
    // picture back by itself.
    copy.Owner().SetActive(false);
    EXPECT_EQ(copy.ButtonImage()->Transform().LocalScale().y, 1);
}

TEST_F(ButtonsTest, LongAndRepeatedPresses) {
    auto& slot = Make<LongClickButton>("Slot position=0,300\n  : HitArea\n  : LongClickButton");
    std::string calls;
    slot.OnClick = [&] { calls += "click "; };
    slot.OnLongClick = [&] { calls += "long "; };
    // The long click comes before frame 54, but a release at that point still counts as a click
    // too. After 90 frames it no longer does.
    for (const auto& [frames, expected] : {std::pair{30, "click "}, {54, "long click "}, {90, "long "}}) {
        calls.clear();
        Press(slot);
        RunFrames(frames);
        Release();
        EXPECT_EQ(calls, expected);
    }

    auto& more =
        Make<ContinuousClickButton>("More\n  : HitArea\n  : PreciseButton\n  : ContinuousClickButton button=.");
    int32_t count = 0;
    more.OnClick = [&] { count++; };
    Press(more);
    RunFrames(20);
    EXPECT_EQ(count, 0);
    RunFrames(40);
    // Counting starts afresh after 60 frames, so the initial delay, in which nothing fires, does
    // not distort the rate of about nine clicks in 60 frames.
    count = 0;
    RunFrames(60);
    EXPECT_NEAR(count, 9, 1);
    Release();
    const int32_t afterRelease = count;
    RunFrames(30);
    EXPECT_EQ(count, afterRelease);
}

TEST_F(ButtonsTest, AMenuButtonPreviewsItsOtherIconAndShowsItsCount) {
    auto& menu = Make<MenuSwapButton>("Menu\n  : MenuSwapButton iconType=ButtonMenu key=button.ok");
    Press(menu);
    EXPECT_EQ(menu.Icon(), IconType::ButtonMenuSwapped);
    // Leaving the button before the release cancels the press, so the previewed icon goes back;
    // the tap below keeps it.
    engine::Input::Current().InjectMove({10, 10});
    RunFrames();
    Release();
    EXPECT_EQ(menu.Icon(), IconType::ButtonMenu);
    Tap(menu);
    EXPECT_EQ(menu.Icon(), IconType::ButtonMenuSwapped);

    // Counts above 99 are cut to "99+", and a negative one hides the indicator.
    for (const auto& [count, caption] : {std::pair{7, "(OK)(7)"}, {100, "(OK)(99+)"}, {-3, "(OK)"}}) {
        menu.SetIndicatorCount(count);
        EXPECT_EQ(CaptionOf(menu), caption);
    }
}

TEST_F(ButtonsTest, TabsSwitchToThoseThatAreEnabled) {
    auto& tabs = Make<Tabs>(
        "Tabs < templates/ui/tabs\n  + A < templates/ui/tab\n  + B < templates/ui/tab\n"
        "  + C < templates/ui/tab\n    : TabButton style=TabGreen");
    const std::vector<TabButton*> buttons = tabs.Owner().GetAllInDescendants<TabButton>();
    using enum TabType;
    // Has to exist before Prepare is called, which reports that two types were given for three
    // buttons.
    const engine::LogLines log;
    tabs.Prepare({ShopGems, ShopVip});
    EXPECT_TRUE(log.Contain("button count should be: 2"));

    std::vector<TabType> switches;
    tabs.OnTabSwitched.SubscribeForever([&](TabType tab) { switches.push_back(tab); });
    tabs.Prepare({ShopGems, ShopVip, ShopResources}, {{ShopGems, ShopResources}});
    // The middle tab is not in the enabled list, so its tap reports no switch and its text stays
    // grey.
    for (TabButton* button : buttons) Tap(*button);
    EXPECT_THAT(switches, ElementsAre(ShopGems, ShopResources));
    EXPECT_EQ(buttons[1]->Text().Color(), TextColor::FadedGrey);
    EXPECT_EQ(buttons[2]->ButtonImage()->Sprite(), UiStyles::GetButtonAssets(ButtonStyle::TabGreenSelected).Sprite);
}

TEST_F(ButtonsTest, EveryIconAndStyleHasItsPicture) {
    for (const EnumTable::Entry& type : EnumTableOf(IconType{}).Entries()) {
        // Holds in both directions: None must have no picture, and the others must have one. Going
        // through the enum table takes in new values without a change here.
        EXPECT_EQ(!CommonIcons::GetIcon(static_cast<IconType>(type.Value)), type.Name == "None") << type.Name;
    }
    struct : LogSink {
        void LogInfo(std::string_view) override {}
        void LogWarning(std::string_view message) override { ADD_FAILURE() << message; }
        void LogException(std::string_view, const std::exception&) override {}
    } warnings;
    Logging::UseSink(&warnings);
    for (const auto& style : EnumTableOf(ButtonStyle{}).Entries()) UiStyles::GetButtonAssets(ButtonStyle{style.Value});
    for (const auto& color : EnumTableOf(TextColor{}).Entries()) UiStyles::GetTextColor(TextColor{color.Value});
    // The sink is a local object, so it must be taken off before the test returns.
    Logging::UseSink(nullptr);

    DynamicEventRewards reward;
    reward.MinRank = 100;
    EXPECT_EQ(CommonIcons::GetTournamentChestIcon(reward), CommonIcons::GetIcon(IconType::TournamentChestRewardBronze));
    EXPECT_EQ(CommonIcons::GetHeroClassIcon(HeroClassType{10}), CommonIcons::GetIcon(IconType::HeroClassSentry));
    EXPECT_EQ(CommonIcons::GetHeroClassIcon(HeroClassType{11}), CommonIcons::GetMissingGraphicsIcon());
}

TEST_F(ButtonsTest, SizersAndHitAreas) {
    auto& sizer =
        Make<ParentSizer>("Plate\n  Text\n    : FixedLayout preferred=100,50\n    : ParentSizer minimumWidth=300");
    RunFrames();
    // The text prefers 100, so the minimum of 300 applies, and the plate comes out 40 wider than
    // that.
    EXPECT_EQ(sizer.Owner().Parent()->Transform().Size().x, 340);

    const auto& round = Make<HitArea>("Round size=200,100\n  : HitArea elliptic=true");
    EXPECT_TRUE(round.HitTest({540 + 90, 960}));
    // The half axes are 100 and 50. At (90, 0) the sum of squares is 0.81, inside; at (90, 40) it
    // is 1.45, outside the ellipse though still inside the rectangle.
    EXPECT_FALSE(round.HitTest({540 + 90, 960 + 40}));

    const auto& fitter = Make<ZorAspectRatioFitter>("Screen\n  : ZorAspectRatioFitter");
    // This screen is wider than 9:16, so the content keeps its width of 1080 and a side bar
    // appears.
    engine::Device::Current().ScreenSize = {1536, 2048};
    _world.ResizeScreen();
    EXPECT_NEAR(fitter.Transform().Size().x, 1080, 0.1);
    EXPECT_TRUE(fitter.Owner().Find("LeftBar"));
}

}  // namespace
}  // namespace morvik
