// A newcomer who knows nothing but what is shown: the tutorial's hole, hand or button, and the one bright button of a
// screen that the tutorial leaves to him.

#include <set>

#include "client/progress/game_progress_manager.h"
#include "core/support/clock.h"
#include "core/support/parse_number.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "server/game_server.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

class BlindPointer {
public:
    BlindPointer(Tour& tour, const std::string& habit) : _tour(tour) {
        if (const auto seconds = ParseNumber<float>(habit))
            _secondsToThink = *seconds;
        else
            _killsAt = habit;
        if (!std::set<std::string>{"", "checkpoints", "steps", "deeds"}.contains(_killsAt))
            throw ArgumentException("Checkpoints, steps, deeds or seconds?");
    }

    void Walk() {
        constexpr int32_t MostActions = 3000;
        for (int32_t actions = 0; actions < MostActions; actions++) {
            std::vector<std::string> action;
            _tour.WaitUntil([&] {
                action = NextAction();
                return action.empty() && !IsOver()
                           ? "nothing can be done at " + std::string(TutorialTracker::Get().ActiveStepId())
                           : "";
            });
            NoteStep();
            if (IsOver()) return;
            if (!IsTimeToKill()) {
                _tour.Game.Run(_secondsToThink);
                if (_secondsToThink > 0) action = NextAction();  // what went by meanwhile is gone
                if (!action.empty()) _tour.Run(action);
            } else if (_killsAt == "deeds") {
                ActAndDie(action);
            } else {
                KillAndMisbehave();
            }
        }
        throw InvalidOperationException("The tutorial does not end");
    }

private:
    using Step = std::vector<std::string>;

    bool Holds(const Step& condition) const { return _tour.Check(condition).empty(); }
    bool IsOver() const { return !ScreensOfTour().IsTutorialRunning(); }

    Step NextAction() const {
        if (Holds({"guided"})) return {"follow"};
        if (!Holds({"free"})) return {};
        for (const char* button :
             {"@StoryView.NextButton", "@CommanderInfoView.ConfirmButton", "@SummonClaimView.ClaimButton",
              "@SummonView.ClaimButton", "@CardButton", "@LevelUpView.ContinueButton", "Defeat/Fight",
              ":BuildingActionFinishedDialog/Button"}) {
            if (Holds({"see", button})) return {"tap", button};
        }
        return Holds({"top", "Battle"}) && Holds({"turn"}) ? Step{"move", "best"} : Step{};
    }

    // When each step begins: what a newcomer has to wait for.
    void NoteStep() {
        const std::string step = IsOver() ? "free hands" : std::string(TutorialTracker::Get().ActiveStepId());
        if (!_killsAt.empty() || step == _step) return;
        _step = step;
        const auto seconds = static_cast<int32_t>(Clock::Current().UnscaledTime());
        std::printf("%2d:%02d %s\n", seconds / 60, seconds % 60, step.c_str());
        _tour.TakePicture(step);
    }

    bool IsTimeToKill() {
        if (_killsAt.empty()) return false;
        const std::string checkpoint = _tour.WaitForState().CurrentProgress().Tutorials->CurrentTutorialStep;
        return _killedAt
            .insert(_killsAt != "checkpoints" ? std::string(TutorialTracker::Get().ActiveStepId()) : checkpoint)
            .second;
    }

    // The server hears of the deed, and no more of the step that it completes.
    void ActAndDie(const Step& action) {
        ServerFaults& faults = _tour.Game.Server().Faults;
        faults.LoseConnectionAfterAnswer = 1;
        _tour.Run(action);
        faults.LoseConnectionAfterAnswer = 0;
        KillAndMisbehave();
    }

    // Once it is back, he also taps where nothing is, tries the back key, and leaves the app for a moment.
    void KillAndMisbehave() {
        _tour.Run(Step{"restart"});
        _tour.Run(Step{"expect", "started"});
        _tour.Game.Run(0.6);
        if (!Holds({"free"})) _tour.Tap({8, 960});
        _tour.Run(Step{"back"});
        _tour.Game.Pause(4);
    }

    Tour& _tour;
    std::string _killsAt;
    float _secondsToThink = 0;  // before each deed
    std::set<std::string> _killedAt;
    std::string _step;
};

}  // namespace

void AddBlindPointerStep() {
    Tour::AddStep({"walk-tutorial", "[checkpoints|steps|deeds|SECONDS]",
                   "to its end, by what is shown alone; the app is killed once at each of these, or each deed takes so "
                   "long to think of",
                   [](Tour& tour, Tour::Words words) { BlindPointer(tour, words.empty() ? "" : words[0]).Walk(); }});
}

}  // namespace morvik
