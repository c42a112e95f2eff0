/*
 * Runs small scripts through AutomaticTestManager inside a live game and checks how they end.
 * Start hands over a script with a callback that adds + or - to _results. Play drives the same
 * game from outside with written steps, so a test can open what its script is waiting for.
 * RunToEnd then advances frames until no test is running and returns the collected signs. The
 * later tests need no script of their own: they cover the steps and helpers that tours share with
 * the runner, the long press that allows test mode, and the printed hierarchy.
 */
#include <gtest/gtest.h>

#include "client/progress/game_progress_manager.h"
#include "client/services/debug_manager.h"
#include "core/collections/grid.h"
#include "core/support/logging.h"
#include "devtools/runner/automatic_test_manager.h"
#include "devtools/tours/screen_steps.h"
#include "engine/device/engine_log.h"
#include "engine/input/pointer.h"
#include "engine/layout/canvas.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/battle_activity.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/simple_dialog.h"

namespace morvik {
namespace {

class RunnerTest : public PlayedGameTest {
protected:
    RunnerTest() {
        PlayedGameTest::Start();
        Play("wait 1");
    }

    void Start(std::function<void(GameWrapper&)> script) {
        // The callback keeps a pointer to this fixture, so a test that calls Start must call
        // RunToEnd before it returns.
        AutomaticTestManager::StartAutomaticTesting(TestMethodDefinition{"Sample", "Play", std::move(script)},
                                                    [this](bool success) { _results += success ? "+" : "-"; });
    }
    // Returns one sign per ended script, in the order they ended, and empties _results for the
    // next call. The loop has no limit of its own: it relies on the script or the manager to end
    // the run.
    std::string RunToEnd() {
        while (AutomaticTestManager::IsTestRunning()) _game->RunFrame();
        // A second report that comes late still lands in the string, which would then read "--"
        // instead of "-".
        _game->Run(0.2);
        return std::exchange(_results, "");
    }
    bool Logged(const std::string& part) const {
        return std::ranges::any_of(_game->Log, [&](const std::string& line) { return line.find(part) != line.npos; });
    }

    std::string _results;
};

TEST_F(RunnerTest, AScriptPlaysDialogsAndBattles) {
    // The script starts before the dialog and the battle exist; the test opens both further down
    // while the script waits for them.
    Start([](GameWrapper& game) {
        game.WaitForDialog<SimpleDialog>();
        game.WaitForSeconds(0.5f);
        game.TouchDialogButton(0);
        game.WaitForActivity<BattleActivity>();
        game.WaitForUserTurnInBattle();
        BattleActivity& battle = ScreensOfTour().Screen<BattleActivity>();
        Position from, to;
        // FindValidMove fills from and to, which Match then plays; without a valid move the script
        // ends here as failed.
        game.Assert(battle.FindValidMove(from, to));
        game.Match(from, to);
    });
    Play("wait 1");
    ActivityManager& screens = ScreensOfTour();
    screens.ShowSimpleDialog("Sample", "common.ok", "common.ok");
    // The dialog can go because the script touches its button, so this step passes only if script
    // and steps advance side by side.
    Play("expect gone :SimpleDialog; open battle");
    EXPECT_EQ(RunToEnd(), "+");
    EXPECT_NE(_tour->Check(std::vector<std::string>{"turn"}), "");  // the match is being shown
}

TEST_F(RunnerTest, AFailureIsReportedOnceAndEndsTheScript) {
    const std::pair<const char*, void (*)(GameWrapper&)> failures[] = {
        {"Timeout exceeded for waiting for condition WaitForElement(Nothing, 1)",
         [](GameWrapper& game) { game.WaitForElement("Nothing", 1, 1); }},
        {"Trying to send event to unregistered Id Nothing", [](GameWrapper& game) { game.Touch("Nothing"); }},
        {"BattleViewController not available or inactive", [](GameWrapper& game) { game.UseHeroSpecial(0); }},
        {"Can't donate", [](GameWrapper& game) { game.SetXpLevel(2); }},
        {"Test assertion failed.", [](GameWrapper& game) { game.Assert(false); }},
        {"Test suspended due to Being manually halted.",
         [](GameWrapper& game) {
             // The wait gives the injected key frames in which to halt the script; without it the
             // script would end at once as passed.
             engine::Input::Current().InjectKey('S', true);
             game.WaitForSeconds(1);
         }},
    };
    // A failure is written to the log, where the steps would take it for an error of the game
    // unless it is allowed.
    Play("allow \"Test failed due to\"");
    for (const auto& [reason, fail] : failures) {
        bool wentOn = false;
        // wentOn is captured by reference; that holds because RunToEnd finishes the script within
        // the same round of the loop.
        Start([&, fail = fail](GameWrapper& game) {
            fail(game);
            // Reached only if the failing call returns, which it must not do.
            wentOn = true;
        });
        EXPECT_EQ(RunToEnd(), "-") << reason;
        EXPECT_FALSE(wentOn) << reason;
        EXPECT_TRUE(Logged(std::string("Test failed due to: ") + reason)) << reason;
    }
}

TEST_F(RunnerTest, AnErrorLineOrANewTestEndsTheRunningOne) {
    Play("allow \"Test failed due to\"; allow Broken");
    const auto idle = [](GameWrapper& game) { game.WaitForSeconds(2); };
    // A warning leaves the idle script to finish its two seconds, giving "+"; an error cuts it
    // short, giving "-".
    for (const auto& [kind, result] : {std::pair(LogKind::Warning, "+"), std::pair(LogKind::Error, "-")}) {
        Start(idle);
        Play("wait 1");
        engine::EngineLog::Write(kind, "Broken");
        EXPECT_EQ(RunToEnd(), result);
    }
    Start(idle);
    Play("wait 1");
    // Starting a second script fails the first, which adds "-"; the second then runs to its end
    // and adds "+".
    Start(idle);
    EXPECT_EQ(RunToEnd(), "-+");
}

TEST_F(RunnerTest, ToursTakeItsStepsAndPlayItsScriptsByName) {
    // Added under Sample and Name, and found below as Sample.Any.Name; Sample.Other throws
    // instead.
    AutomaticTestManager::AddTest(
        {"Sample", "Name", [](GameWrapper& game) { game.TypeTextInInputField("Gallery.Name", "Script"); }});
    // Script calls serve as steps under the same name, with their arguments separated by spaces.
    // The text typed here differs from the script's, so the next step can tell which of them wrote
    // last.
    Play(
        "open pages/lists; WaitForElement Gallery.Name; TypeTextInInputField Gallery.Name Tour; expect text Answer == "
        "Tour");
    Play("autotest Sample.Any.Name; expect text Answer == Script");
    EXPECT_THROW(Play("autotest Sample.Other"), TestException);
    EXPECT_THROW(Play("WaitAndTouch Nothing"), TestException);
}

TEST_F(RunnerTest, ABuildingIsBroughtIntoViewAndSelected) {
    const BaseState& base = *ScreensOfTour().ProgressManager().CurrentProgress().Base;
    const std::string slot = base.GetBuildings(BuildingType::Stronghold, false).front()->Slot;
    // The drag moves the view first, so that the building really has to be brought back.
    Play("GoToBase; WaitForActivity BaseActivity; wait 1; drag 540,900 by 500,500; wait 2");
    Play("RepositionToBuildingSlot " + slot + "; SelectBuildingSlot " + slot + "; expect see :DropDownButton");
    EXPECT_THROW(Play("SelectBuildingSlot moon"), TestException);
}

TEST_F(RunnerTest, ALongPressOpensTheGateOfATrustedClient) {
    engine::Input::Current().InjectPress({5, 5});
    Play("wait 0.1");
    // At the three checks the press is about 0.1, 1.7 and 3.3 seconds old, and only the last is
    // long enough. The client that is not trusted is refused at every age.
    for (const bool opens : {false, false, true}) {
        EXPECT_EQ(AutomaticTestManager::AttemptingAutoTestMode(true), opens);
        EXPECT_FALSE(AutomaticTestManager::AttemptingAutoTestMode(false));
        Play("wait 1.6");
    }
    Play("release; wait 0.1");
    EXPECT_FALSE(AutomaticTestManager::AttemptingAutoTestMode(true));
}

TEST_F(RunnerTest, TheHierarchyIsPrintedDepthFirst) {
    engine::Object& root = engine::Object::Create("Root");
    engine::Object& child = engine::Object::Create("A", &root);
    child.Add<engine::CanvasGroup>();
    engine::Object::Create("B", &child).SetActive(false);
    // The digit tells whether the object is active, so B has 0. Each level adds five spaces, and
    // below the root an arrow leads to the components, of which B has none.
    EXPECT_EQ(DebugManager::PrintHierarchy(root, false), "1-Root\n     1-A -> CanvasGroup; \n          0-B -> \n");
}

}  // namespace
}  // namespace morvik
