/*
 * Lets tours use the steps and whole scripts of the automatic test runner. A single step goes
 * through AddRunnerStep, which hands a GameWrapper to a small function; whatever TestStep the
 * wrapper produces is played to its end by PlayRunnerStep before the wrapper's call goes on. A
 * whole script is started on AutomaticTestManager instead, and PlayAutomaticTest runs frames until
 * it is over while TutorialPhotographer looks at each one. In both cases failures arrive through a
 * callback and are turned into a TestException.
 */
#include "devtools/tours/runner_steps.h"

#include "client/runtime/task.h"
#include "core/collections/grid.h"
#include "devtools/runner/automatic_test_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "screens/tutorial/forced_input/forced_input_mask.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/automation/action_ids.h"

namespace morvik {

namespace {

// A tour runs the frames itself, so a step needs no thread here.
void PlayRunnerStep(Tour& tour, const TestStep& step) {
    // Shared with the callback, which owns a copy of the pointer and so can still write to it if
    // it outlives this call. Frames run until the task has ended, and only then is the reason
    // looked at.
    const auto failure = std::make_shared<std::optional<std::string>>();
    const auto task = step.Start(ScreensOfTour(), [failure](const std::string& reason) { *failure = reason; });
    while (task->IsAlive()) tour.Game.RunFrame();
    if (*failure) throw TestException(**failure);
}

// `take` is a plain function pointer, so only lambdas without captures can be passed; what they
// need must come through the game and the words.
void AddRunnerStep(const char* name, const char* arguments, void (*take)(GameWrapper& game, Tour::Words words)) {
    Tour::AddStep({name, arguments, "of the test runner", [take](Tour& tour, Tour::Words words) {
                       // ScreensOfTour dereferences the ActivityManager without a check, so the
                       // tour waits for the state before asking for it.
                       tour.WaitForState();
                       GameWrapper game(ScreensOfTour(), [&tour](TestStep step) { PlayRunnerStep(tour, step); });
                       take(game, words);
                   }});
}

// The words "ID 2" give 2, and "ID" alone gives no number. A second word that is not a number
// makes std::stoi throw.
GameWrapper::Number SharedIdNumber(Tour::Words words) {
    return words.size() > 1 ? std::optional(std::stoi(words[1])) : std::nullopt;
}

Position BoardCell(Tour::Words words) { return {std::stoi(words[0]), std::stoi(words[1])}; }

// Takes a picture of each line of a story and of each thing that a tutorial points at, just before a script goes on.
class TutorialPhotographer {
public:
    explicit TutorialPhotographer(Tour& tour) : _tour(tour) {
        // A static member of GameWrapper, so the value also holds for runner steps that the tour
        // takes after this script.
        GameWrapper::StoryLinePause = 1.5f;
    }  // until the words are there

    // Must be called once per frame, since it counts calls. The number of frames has to be reached
    // before StoryLinePause runs out, so the two should be changed together.
    void Watch() {
        constexpr int32_t FramesOfStoryLine = 85;
        const ActivityManager& screens = ScreensOfTour();
        const std::string step(TutorialTracker::Get().ActiveStepId());
        const std::string top = ActivityManager::NameOf(screens.CurrentActivity());
        const bool lineIsShown = top.starts_with("Story") && UniqueActionId::ContainsKey("StoryView.NextButton");
        // The exchange stands before && so that it runs on each call; behind it, _top would go
        // stale whenever no line is shown. A change of screen or a missing button sets the count
        // back to 0, and a new line on the same screen is counted afresh only if the button was
        // gone for a frame.
        _framesShown = top == std::exchange(_top, top) && lineIsShown ? _framesShown + 1 : 0;
        const bool guided = !ForcedInputMask::Of(screens).ShownPoints().empty();
        // Only the step from unguided to guided counts, so a pointer that stays for many frames
        // gives one picture.
        const bool newlyGuided = guided && !_guided;
        _guided = guided;
        // The count is compared for equality, so a line that stays beyond the 85th frame is not
        // photographed again.
        if (newlyGuided || _framesShown == FramesOfStoryLine) _tour.TakePicture(step);
    }

private:
    Tour& _tour;
    std::string _top;
    int32_t _framesShown = 0;
    bool _guided = false;
};

void PlayAutomaticTest(Tour& tour, Tour::Words words) {
    tour.WaitForState();
    // Starts as false, so a test that ends without reporting success counts as failed.
    const auto succeeded = std::make_shared<bool>(false);
    AutomaticTestManager::StartAutomaticTesting(words[0], [succeeded](bool success) { *succeeded = success; });
    TutorialPhotographer photographer(tour);
    while (AutomaticTestManager::IsTestRunning()) {
        tour.Game.RunFrame();
        photographer.Watch();
    }
    if (!*succeeded) throw TestException(words[0] + " has failed");
}

}  // namespace

void AddRunnerSteps() {
    using Game = GameWrapper&;
    using Words = Tour::Words;
    // Registered directly, because a script needs no GameWrapper from here and is followed frame
    // by frame.
    Tour::AddStep({"autotest", "CLASS.METHOD", "plays a script of the test runner to its end", PlayAutomaticTest});
    AddRunnerStep("WaitForElement", "ID [N]",
                  [](Game game, Words words) { game.WaitForElement(words[0], SharedIdNumber(words)); });
    AddRunnerStep("WaitForActivity", "CLASS", [](Game game, Words words) { game.WaitForActivity(words[0]); });
    AddRunnerStep("WaitForDialog", "CLASS", [](Game game, Words words) { game.WaitForDialog(words[0]); });
    AddRunnerStep("WaitAndTouch", "ID [N]",
                  [](Game game, Words words) { game.WaitAndTouch(words[0], SharedIdNumber(words)); });
    AddRunnerStep("TouchDialogButton", "N",
                  [](Game game, Words words) { game.TouchDialogButton(std::stoi(words[0])); });
    AddRunnerStep("TypeTextInInputField", "ID TEXT",
                  [](Game game, Words words) { game.TypeTextInInputField(words[0], words[1]); });
    AddRunnerStep("MoveStoryForward", "N", [](Game game, Words words) { game.MoveStoryForward(std::stoi(words[0])); });
    AddRunnerStep("GoToBase", "", [](Game game, Words) { game.GoToBase(); });
    AddRunnerStep("SelectBuildingSlot", "SLOT", [](Game game, Words words) { game.SelectBuildingSlot(words[0]); });
    AddRunnerStep("RepositionToBuildingSlot", "SLOT",
                  [](Game game, Words words) { game.RepositionToBuildingSlot(words[0]); });
    AddRunnerStep("RepositionToBaseButton", "ID [N]",
                  [](Game game, Words words) { game.RepositionToBaseButton(words[0], SharedIdNumber(words)); });
    AddRunnerStep("SelectMapLevel", "N", [](Game game, Words words) { game.SelectMapLevel(std::stoi(words[0])); });
    // A second word of whatever kind asks for the weapon; its text is not looked at.
    AddRunnerStep("SelectTeamEditMember", "N [weapon]",
                  [](Game game, Words words) { game.SelectTeamEditMember(std::stoi(words[0]), words.size() > 1); });
    AddRunnerStep("SelectHeroLevelUpHero", "N",
                  [](Game game, Words words) { game.SelectHeroLevelUpHero(std::stoi(words[0])); });
    AddRunnerStep("SelectInTeamEditSelector", "N",
                  [](Game game, Words words) { game.SelectInTeamEditSelector(std::stoi(words[0])); });
    AddRunnerStep("SelectRosterPortrait", "N",
                  [](Game game, Words words) { game.SelectRosterPortrait(std::stoi(words[0])); });
    AddRunnerStep("WaitForUserTurnInBattle", "", [](Game game, Words) { game.WaitForUserTurnInBattle(); });
    // "Match 2 3 2 4" swaps nothing by itself here: the first call reads the cell (2, 3), and
    // subspan(2) skips those words so that the second reads (2, 4).
    AddRunnerStep("Match", "X Y X Y",
                  [](Game game, Words words) { game.Match(BoardCell(words), BoardCell(words.subspan(2))); });
    AddRunnerStep("UseSpecialShield", "X Y", [](Game game, Words words) { game.UseSpecialShield(BoardCell(words)); });
    AddRunnerStep("UseHeroSpecial", "N", [](Game game, Words words) { game.UseHeroSpecial(std::stoi(words[0])); });
}

}  // namespace morvik
