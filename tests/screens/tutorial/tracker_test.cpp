/*
 * Checks when the tutorial holds the player, when it lets go and where it resumes after a restart.
 * A test prepares the player, starts the game, puts the tracker at a step and then compares the
 * active step or the saved state. "expect free" stands for a player whom no lesson blocks any
 * more.
 */
#include <gtest/gtest.h>

#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "engine/scene/world.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/hud/overlay_controller.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "tests/played_game.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

class TutorialTrackerTest : public PlayedGameTest {
protected:
    // Hides the base class's Start and is called by the tests themselves, not by a constructor,
    // because steps such as "server player pupil" have to come before it.
    void Start() {
        PlayedGameTest::Start();
        Play("wait 2");
    }
    void Restart() {
        Play("wait 10; restart");
        Start();
    }
    // Asked for anew at each use, so that no test holds on to a manager or a state from before a
    // restart.
    static GameProgressManager& Manager() { return ScreensOfTour().ProgressManager(); }
    static const TutorialsState& Saved() { return *Manager().CurrentProgress().Tutorials; }
};

TEST_F(TutorialTrackerTest, SkippingAStoryStopsAtTheBattleAndARestartGoesBackToTheCheckpoint) {
    Start();
    Play("tutorial Onboarding dialog_2_1; wait 2");
    TutorialTracker::Get().SkipCurrentStory();
    EXPECT_EQ(TutorialTracker::Get().ActiveStepId(), "battle_2");
    Restart();
    // Skipping went as far as battle_2, but that step is not where a restart resumes: the player
    // is back at dialog_2_1.
    EXPECT_EQ(TutorialTracker::Get().ActiveStepId(), "dialog_2_1");
}

TEST_F(TutorialTrackerTest, ATapBesideTheHoleDoesNothing) {
    Start();
    Play("tutorial Onboarding construct_mine_slot; until guided do wait 1");
    // Two taps elsewhere on the screen and a back must leave the step as it is; "follow" then
    // takes the guided way and moves on.
    Play("tap 540,1850; wait 1; tap 30,900; wait 1; back; wait 1");
    EXPECT_EQ(TutorialTracker::Get().ActiveStepId(), "construct_mine_slot");
    Play("follow; wait 2");
    EXPECT_EQ(TutorialTracker::Get().ActiveStepId(), "construct_mine_menu");
}

TEST_F(TutorialTrackerTest, ASavedStepThatNoLongerExistsLeavesThePlayerFree) {
    Start();
    Manager().StartTutorialFlow("a_step_of_an_older_version", TutorialType::Onboarding);
    // Permits the complaint that the unknown step causes. It has to be announced before the
    // restart, which is when the saved step is looked up again.
    Play("allow \"Unknown tutorial step\"");
    Restart();
    EXPECT_EQ(TutorialTracker::Get().ActiveStep(), nullptr);
    EXPECT_TRUE(Saved().IsTutorialCompleted(TutorialType::Onboarding));
    Play("expect free");
}

TEST_F(TutorialTrackerTest, AFlowThatCannotBeResumedEndsWithTheSession) {
    Play("server player pupil");
    Start();
    TutorialTracker::Get().StartSeason2AvailableTutorial();
    Restart();
    EXPECT_EQ(TutorialTracker::Get().ActiveStep(), nullptr);
    EXPECT_EQ(Saved().CurrentTutorialStep, "");
    Play("expect free");
}

TEST_F(TutorialTrackerTest, ALessonThatNothingAnswersLetsThePlayerGo) {
    Play("server player pupil");
    Start();
    Play("allow \"answers the tutorial's step\"");
    // Both checks are needed: the screen must be free, and the tracker must have dropped its step.
    const auto expectToGoOn = [this](const std::string& time) {
        Play("wait " + time + "; expect free");
        EXPECT_EQ(TutorialTracker::Get().ActiveStep(), nullptr);
    };
    TutorialTracker::Get().StartWarPreparationTutorial();  // no war is near
    // Input is stopped as well, so no tap can help; the longer wait of 50 covers this case, while
    // 8 is enough below.
    ScreensOfTour().StopAllUserInput();
    expectToGoOn("50");

    TutorialTracker::Get().StartWarPreparationTutorial();
    engine::Object& button = engine::Object::Create("Button", &*engine::World::Current().FindByTag("MainCanvas"));
    TutorialTracker::Get().ForceStepTap(button.Transform(), ArrowPosition::Down);
    // The step now points at a button that is gone.
    button.Destroy();
    expectToGoOn("8");

    Play("tutorials on AssassinBadge; find-items lottery_assassin_badge 200; open map Hard; expect guided");
    ScreensOfTour().OverlayController().AssassinLootButton().SetAnchoredPosition({5000, 0});  // off the screen
    expectToGoOn("8");
}

}  // namespace

}  // namespace morvik
