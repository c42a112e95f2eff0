/*
 * Plays a started game and checks how ActivityManager stacks screens and dialogs, which taps and
 * back presses they hear, and where tooltips stand. The fixture swaps the device's Quit and
 * ShowToast for counters and puts the real ones back at the end. Screens made by NewScreen and
 * steps made by Noting write into one shared log, which Moves reads and empties, so each
 * expectation sees only what happened since the last. Other tests drive the game with scripted
 * steps through Play, or inject presses where the timing has to be exact.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <memory>

#include "client/progress/configuration_manager.h"
#include "core/support/clock.h"
#include "devtools/tours/screen_steps.h"
#include "engine/device/device.h"
#include "engine/input/pointer.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/simple_dialog.h"
#include "ui/stack/layers/information_box.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {
namespace {

// Global because neither the screens nor the steps from Noting hold a link to the fixture, which
// clears it before each test.
std::string MovesSeen;

class NotingScreen : public Activity {
public:
    std::string Letter;
    bool Full = true;
    std::function<void()> WhenEntered;

    std::string Name() const override { return Letter; }
    bool IsFullScreen() const override { return Full; }
    void Enter() override {
        Note("enter");
        if (WhenEntered) WhenEntered();
    }
    // A screen under a partial one can still be seen and notes "under"; one beneath a full screen
    // notes "hidden".
    void Suspend(bool isVisible) override { Note(isVisible ? "under" : "hidden"); }
    void Resume() override { Note("resume"); }
    void ConcludeResume() override { Note("resumed"); }
    void Leave() override { Note("leave"); }
    void Note(const char* move) const { MovesSeen += Letter + ":" + move + " "; }

    COMPONENT(NotingScreen, Activity)
};
COMPONENT_FIELDS(NotingScreen) = {};

class StackTest : public PlayedGameTest {
protected:
    StackTest() {
        Start();
        _manager = &ScreensOfTour();
        engine::Device::Current().Quit = [this] { _quits++; };
        engine::Device::Current().ShowToast = [this](std::string_view, int32_t) { _toasts++; };
        MovesSeen.clear();
    }
    ~StackTest() override {
        engine::Device::Current().Quit = _device.Quit;
        engine::Device::Current().ShowToast = _device.ShowToast;
    }

    NotingScreen& NewScreen(std::string letter, bool full = true) {
        NotingScreen& screen = _manager->Owner().Add<NotingScreen>();
        screen.Letter = std::move(letter);
        screen.Full = full;
        return screen;
    }
    // The step is kept as a bare pointer, so its text has to outlive the action, as a string
    // literal does.
    static ActivityManager::Action Noting(const char* step) {
        return [step] { MovesSeen += std::string(step) + " "; };
    }
    static std::string Moves() { return std::exchange(MovesSeen, ""); }
    std::string Stack() const {
        std::string names;
        for (const auto& screen : _manager->ActivityStack()) names += screen->Name() + " ";
        return names;
    }

    // Copied before the constructor's body replaces the two calls, which lets the destructor
    // restore them.
    const engine::Device _device = engine::Device::Current();
    ActivityManager* _manager;
    int _quits = 0, _toasts = 0;
};

// By this thread, as the kernel counts them.
int64_t ReadCallsSoFar() {
    // Where the file is missing the count stays 0, so the differences are 0 too and the test that
    // uses them is skipped.
    std::ifstream counters("/proc/thread-self/io");
    std::string name;
    int64_t count = 0;
    while (counters >> name >> count && name != "syscr:") {
    }
    return count;
}

TEST_F(StackTest, ADialogIsReadOnlyOnce) {
    const auto readsDuring = [this](const char* steps) {
        const int64_t before = ReadCallsSoFar();
        Play(steps);
        return ReadCallsSoFar() - before;
    };
    Play("wait 3");
    // The baseline includes the reads that ReadCallsSoFar makes itself, so later runs can be
    // compared with it directly.
    const int64_t idle = readsDuring("wait 1");
    // A first opening has to load the dialog from disk. If even that adds nothing to the baseline,
    // the counters are no use here.
    if (readsDuring("open dialog; wait 1; back; wait 1") == idle) GTEST_SKIP() << "this kernel counts no reads";
    EXPECT_EQ(readsDuring("open dialog; wait 1"), idle);
}

TEST_F(StackTest, MovesCallTheScreensInTheirOrder) {
    const Subscription changed = _manager->ActivityChanged.Subscribe([](Activity*) { Noting("changed")(); });
    NotingScreen &a = NewScreen("A"), &b = NewScreen("B", false), &c = NewScreen("C");
    _manager->SwitchToActivity(a, Noting("prepare"), Noting("conclude"));
    EXPECT_EQ(Moves(), "prepare A:enter changed conclude ");
    _manager->PushActivity(b, Noting("prepare"), Noting("conclude"));
    EXPECT_EQ(Moves(), "A:under prepare B:enter changed conclude ");
    _manager->PushActivity(c);
    EXPECT_EQ(Moves(), "B:hidden A:hidden C:enter changed ");
    _manager->ResumeParentActivity(Noting("done"));
    // Once C has left, the screens that show again are told so from the top down, and only then is
    // B resumed. Listeners hear of the change between Resume and ConcludeResume, and the caller's
    // step comes last.
    EXPECT_EQ(Moves(), "C:leave B:under A:under B:resume changed B:resumed done ");
    EXPECT_EQ(a.Status, ActivityStatus::Suspended);
    EXPECT_EQ(b.Status, ActivityStatus::Active);
    _manager->SwitchToActivity(c);
    EXPECT_EQ(Moves(), "B:leave A:leave C:enter changed ");

    _game->Allow("Trying to pop last activity.");
    // The last screen stays, and the step is dropped rather than run.
    _manager->ResumeParentActivity(Noting("done"));
    EXPECT_EQ(Moves(), "");
    EXPECT_EQ(Stack(), "C ");

    // One that opens another as it enters: listeners hear only of the top.
    a.WhenEntered = [&] { _manager->PushActivity(b); };
    _manager->SwitchToActivity(a);
    EXPECT_EQ(Moves(), "C:leave A:enter A:under B:enter changed ");
}

TEST_F(StackTest, CloseClosesThatDialogWhereverItLies) {
    _manager->ShowSimpleDialog("Late", "common.ok", "common.ok");
    const engine::Handle<AbstractDialog> late = _manager->CurrentDialog();
    _manager->ShowSimpleDialog("Newer", "common.ok", "common.ok");
    // Late lies beneath Newer; closing it takes it out of the middle and leaves the top alone. The
    // handle turns false once its dialog is gone.
    late->Close(Noting("closed"));
    EXPECT_EQ(Stack(), "Base DialogSimpleNewer ");
    EXPECT_EQ(Moves(), "closed ");
    EXPECT_FALSE(late);
    Play("tap Buttons/Button; expect top Base");

    NewScreen("Gone").Close(Noting("closed"));
    EXPECT_EQ(Stack() + Moves(), "Base ");
}

TEST_F(StackTest, OnePressDisarmsADialogUnlessItWasGreyOrTheDialogHasManyActions) {
    const ActivityManager::Buttons buttons{{L("a"), Noting("a")},
                                           {L("b"), Noting("b")},
                                           {L("c"), Noting("c"), ButtonStyle::Normal, false, true, Noting("grey")}};
    // The grey button comes first: it runs its own step instead of "c" and must not use up the one
    // press that "a" then takes. The back press at the end closes neither dialog.
    const std::string pressAll = "tap Buttons/Button[2]; tap Buttons/Button[0]; tap Buttons/Button[1]; back";
    _manager->ShowSimpleDialog("Once", "common.ok", "common.ok", DialogType::DecisionNeeded, buttons);
    Play(pressAll);
    EXPECT_EQ(Moves(), "grey a ");
    _manager->ShowSimpleDialog("Many", "common.ok", "common.ok", DialogType::MultiAction, buttons);
    Play(pressAll);
    EXPECT_EQ(Moves(), "grey a b ");
    EXPECT_EQ(Stack(), "Base DialogSimpleOnce DialogSimpleMany ");

    // Three share the 734 units of the row.
    const GenericButton& button = *_manager->CurrentDialog()->Buttons[0];
    // Three times 234 is 702, which leaves 32 units for the two gaps; equal limits make the width
    // fixed.
    EXPECT_EQ(button.MaximumWidth(), 234);
    EXPECT_EQ(button.MinimumWidth(), 234);
}

TEST_F(StackTest, TheDimmerEndsAsDarkAsTheDialogIsLargeAndIgnoresTheOpeningTap) {
    const std::pair<const char*, float> cases[] = {
        {"MediumPlusPlus", 0.7f}, {"LargeMinus", 0.8f}, {"AlmostFullscreen", 0.9f}, {"Fullscreen", 0.7f}};
    for (const auto& [size, alpha] : cases) {
        Play(std::string("open dialog ") + size + "; wait 0.5");
        EXPECT_NEAR(_manager->CurrentDialog()->Frame().DimmerAlpha(), alpha, 0.01) << size;
    }
    Play("GoToBase; open dialog");
    // This lands beside the dialog in the very moment it opens. The same tap closes it 0.3 seconds
    // later.
    _tour->Tap({540, 20});
    EXPECT_EQ(Stack(), "Base DialogSimple ");
    Play("wait 0.3; tap 540,20; expect top Base");
}

TEST_F(StackTest, WhatIsUncoveredIsDeafForAMomentButTheBackKeyWalksOn) {
    const auto back = [this] {
        engine::Input::Current().InjectBack();
        _game->Run(0.1);
    };
    const Vector2 shop = _tour->WaitForPoint("@Overlay.Shop");
    Play("open dialog; tap Buttons/Button");
    _tour->Tap(shop);
    Play("wait 0.5");
    EXPECT_EQ(Stack(), "Base ");

    Play("open dialog; open dialog");
    back();
    EXPECT_EQ(Stack(), "Base DialogSimple DialogSimple ");  // nobody has seen it yet
    Play("wait 0.3");
    // The second press follows 0.1 seconds after the first and still counts, though a tap right
    // after uncovering is lost.
    back();
    back();
    EXPECT_EQ(Stack(), "Base ");
}

TEST_F(StackTest, ASecondTapIsDeafAndThreeTapsASecondAreHeard) {
    const auto tapAfter = [this](double seconds, Vector2 point) {
        _game->Run(seconds);
        engine::Input::Current().InjectPress(point);
        _game->Run(0.1);
        engine::Input::Current().InjectRelease();
        _game->RunFrame();
        return _manager->ActivityStack().size();
    };
    for (const double frame : {1.0 / 60, 1.0 / 30}) {
        static_cast<ManualClock&>(Clock::Current()).Step = frame;
        Play("open dialog; open dialog; open dialog; open dialog; wait 1");
        const Vector2 button = _tour->WaitForPoint("Buttons/Button");
        EXPECT_EQ(tapAfter(0, button), 4u);
        // The last call ended with one frame after the release, so taking that frame off makes the
        // pause 0.15 seconds. The tap is lost and four screens stay.
        EXPECT_EQ(tapAfter(0.15 - frame, button), 4u);
        Play("wait 1");
        // Waiting 1/3 - 0.1 - frame, holding for 0.1 and running one frame after the release add
        // up to a third of a second per tap. Each tap closes one dialog, down to Base alone, so
        // the next frame rate starts from the same stack.
        for (const size_t left : {3u, 2u, 1u}) EXPECT_EQ(tapAfter(1.0 / 3 - 0.1 - frame, button), left) << frame;
    }
}

TEST_F(StackTest, BackOnTheLastScreenAsksBeforeItQuits) {
    // 3.1 seconds are too long, so the second press only asks again. The next comes 2.1 seconds
    // after that one and quits.
    Play("back; wait 3.1; back; wait 0.1");
    EXPECT_EQ(std::pair(_toasts, _quits), std::pair(2, 0));
    Play("wait 2; back; wait 0.1");
    EXPECT_EQ(std::pair(_toasts, _quits), std::pair(2, 1));
}

TEST_F(StackTest, WhatIsOpenMayPointIntoTheRulesThatItWasFilledFrom) {
    // Weak, so that the test does not itself keep the old rules alive.
    const std::weak_ptr former = _manager->Configurations().LogicConfiguration();
    Play("server config other.logic.initialGemAmount 501; wait 1");
    EXPECT_NE(_manager->Configurations().LogicConfiguration(), former.lock());
    EXPECT_FALSE(former.expired());
    // Leaving what was open drops the last hold on the old rules.
    _manager->SwitchToActivity(NewScreen("A"));
    Play("wait 1");
    EXPECT_TRUE(former.expired());
}

TEST_F(StackTest, AScreenThatFailsToEnterEndsTheApp) {
    _game->Allow("");
    NotingScreen& broken = NewScreen("Broken");
    broken.WhenEntered = [] { throw 1; };
    _manager->PushActivity(broken, {}, Noting("conclude"));
    // The throw must not leave the manager believing that a screen is still entering. The conclude
    // step is skipped, and Quit comes in a later frame, not from within the push.
    EXPECT_FALSE(ActivityManager::EnteringActivity());
    EXPECT_EQ(Moves(), "Broken:enter ");
    EXPECT_EQ(_quits, 0);
    Play("wait 0.1");
    EXPECT_EQ(_quits, 1);
}

TEST_F(StackTest, ATooltipStandsBesideItsTargetAndWithinTheScreen) {
    engine::Object& target = engine::Object::Create("Target", &_manager->OverlayObject());
    engine::Object& box = engine::World::Current().FindFirst<InformationBox>()->Owner();
    const engine::Transform& frame = box.Find("Frame")->Transform();
    const auto show = [&](Vector2 place, size_t letters) {
        target.Transform().SetAnchoredPosition(place);
        _manager->ShowInformationBox("common.ok", TextKey::Literal(std::string(letters, 'i')), target.Transform());
        Play("wait 0.5");
    };
    show({500, 400}, 100);
    EXPECT_EQ(frame.Size().x, 460);
    // Centred on 500, a box 460 wide would reach 730, past the edge at 540. So its centre is
    // pulled in to 286, which leaves a margin of 24.
    EXPECT_NEAR(frame.AnchoredPosition().x, 540 - 230 - 24, 0.1);
    // The target is in the upper half, so the box hangs below it with its top edge at 330. For the
    // target at -400 it stands above instead, its bottom edge at -330.
    EXPECT_NEAR(frame.AnchoredPosition().y + frame.Size().y / 2, 400 - 50 - 20, 0.1);

    show({0, -400}, 101);  // ignored
    EXPECT_EQ(frame.Size().x, 460);
    _tour->Tap({frame.Position().x, frame.Position().y});
    EXPECT_TRUE(box.Active());
    Play("open dialog");
    EXPECT_FALSE(box.Active());

    show({0, -400}, 101);
    EXPECT_EQ(frame.Size().x, 620);
    EXPECT_NEAR(frame.AnchoredPosition().y - frame.Size().y / 2, -400 + 50 + 20, 0.1);

    // Closes the box that is still up, or the next one would be ignored.
    Play("open dialog");
    show({0, 400}, 2200);  // too high for the screen unless it is wider
    EXPECT_GT(frame.Size().x, 620);
    EXPECT_LT(frame.Size().y, 1920);
}

TEST_F(StackTest, ATooltipGoesWithThePanelUnderItButNotWithARowThatIsFilledAnew) {
    engine::Object& panel = engine::Object::Create("Panel", &_manager->OverlayObject());
    engine::Object& row = engine::Object::Create("Row", &panel);
    const engine::Object& box = engine::World::Current().FindFirst<InformationBox>()->Owner();
    _manager->ShowInformationBox("common.ok", "common.ok", row.Transform());
    Play("wait 0.5");
    row.Destroy();
    Play("wait 0.5");
    EXPECT_TRUE(box.Active());
    // The row is gone, so the box must by now depend on the panel that held it.
    panel.SetActive(false);
    Play("wait 0.1");
    EXPECT_FALSE(box.Active());
}

TEST_F(StackTest, StoppedInputReachesNothingUntilTheFlowRestarts) {
    _manager->StopAllUserInput();
    EXPECT_TRUE(_manager->IsForcedInputBlocking());
    EXPECT_EQ(engine::Input::Current().Hit({540, 168})->Name(), "ForcedInputMask");
    // Starting to reconnect is what lifts the mask again.
    _manager->StartReconnectActivity(false);
    EXPECT_FALSE(_manager->IsForcedInputBlocking());
}

}  // namespace
}  // namespace morvik
