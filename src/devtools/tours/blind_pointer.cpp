// A newcomer who knows nothing but what is shown: the tutorial's hole, hand or button, and the one bright button of a
// screen that the tutorial leaves to him.

#include <set>

#include "client/progress/game_progress_manager.h"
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
    BlindPointer(Tour& tour, std::string killsAt) : _tour(tour), _killsAt(std::move(killsAt)) {}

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
            if (IsOver()) return;
            if (!IsTimeToKill()) {
                _tour.Run(action);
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
    std::set<std::string> _killedAt;
};

}  // namespace

void AddBlindPointerStep() {
    Tour::AddStep({"walk-tutorial", "[checkpoints|steps|deeds]",
                   "to its end, by what is shown alone; the app is killed once at each of these",
                   [](Tour& tour, Tour::Words words) { BlindPointer(tour, words.empty() ? "" : words[0]).Walk(); }});
}

}  // namespace morvik
