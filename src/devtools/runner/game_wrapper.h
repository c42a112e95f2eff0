#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <source_location>
#include <stdexcept>
#include <string>

#include "core/support/routine.h"
#include "engine/scene/component.h"

namespace morvik {

class ActivityManager;
class GameProgress;
class Task;
struct Position;

class TestException : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// What a script hands to the main thread.
struct TestStep {
    std::string Name;
    std::source_location Caller;
    std::function<Routine()> Make;

    // As a task of the owner. What it throws goes to `onFailure`, not to the log.
    std::shared_ptr<Task> Start(engine::Component& owner, std::function<void(const std::string&)> onFailure) const;
};

// The steps of scripts, for the AutomaticTestManager and for tours. Each returns when the game has done it. Elements
// are named by their action ids; a number picks one of those that share an id, from the top. Times are real seconds.
class GameWrapper {
public:
    using Here = std::source_location;
    using Id = const std::string&;
    using Number = std::optional<int32_t>;
    static constexpr float Timeout = 30;
    static inline float StoryLinePause = 0.4f;

    // `runStep` returns when the step is over, and throws when the script must not go on.
    GameWrapper(ActivityManager& activityManager, std::function<void(TestStep)> runStep)
        : _activityManager(activityManager), _runStep(std::move(runStep)) {}

    bool DebugMode = false;  // every step is logged, and taken after a delay
    float DebugDelay = 1;

    // ---- waits ----

    void WaitForElement(Id id, Number number = {}, float timeoutInSec = Timeout, Here at = Here::current());
    void WaitForActivity(Id className, float timeoutInSec = Timeout, Here at = Here::current());
    void WaitForDialog(Id className, float timeoutInSec = Timeout, Here at = Here::current());
    template <class T>
    void WaitForActivity(float timeoutInSec = Timeout, Here at = Here::current()) {
        WaitForActivity(T::Type().Name(), timeoutInSec, at);
    }
    template <class T>
    void WaitForDialog(float timeoutInSec = Timeout, Here at = Here::current()) {
        WaitForDialog(T::Type().Name(), timeoutInSec, at);
    }
    void WaitForSeconds(float seconds, Here at = Here::current());

    // ---- touches: a click, once forced input allows it, for whatever lies on top there ----

    void Touch(Id id, Number number = {}, Here at = Here::current());  // the element must be there
    void WaitAndTouch(Id id, Number number = {}, Here at = Here::current());
    void TouchDialogButton(int32_t index, Here at = Here::current());
    void TypeTextInInputField(Id id, Id text, Here at = Here::current());
    void MoveStoryForward(int32_t steps, Here at = Here::current());

    // ---- in a battle ----

    void WaitForUserTurnInBattle(float timeoutInSec = Timeout, Here at = Here::current());
    void Match(Position p1, Position p2, Here at = Here::current());
    void UseSpecialShield(Position position, Here at = Here::current());
    void UseHeroSpecial(int32_t heroIndex, Here at = Here::current());

    // ---- on the base ----

    void GoToBase(Here at = Here::current());
    void SelectBuildingSlot(Id slot, Here at = Here::current());  // it must be in view
    void RepositionToBuildingSlot(Id slot, Here at = Here::current());
    void RepositionToBaseButton(Id id, Number number = {}, Here at = Here::current());

    // ---- on the map ----

    void SelectMapLevel(int32_t index, Here at = Here::current());  // of the open province

    // ---- editing a team ----

    void SelectTeamEditMember(int32_t index, bool weapon, Here at = Here::current());
    void SelectInTeamEditSelector(int32_t index, Here at = Here::current());
    void SelectRosterPortrait(int32_t index, Here at = Here::current());
    void SelectHeroLevelUpHero(int32_t index, Here at = Here::current());

    // ---- settings, from the app's next start on ----

    void DisablePopups(Here at = Here::current());
    void ResetDebugManagerFlags(Here at = Here::current());

    // ---- what only a server could grant: these fail, unless there is nothing to do ----

    void SetXpLevel(int32_t level, Here at = Here::current());
    void SkipTutorial(Here at = Here::current());
    void Donate(Here at = Here::current());
    void ResetProgress();

    // ---- questions ----

    void Assert(bool condition);
    const GameProgress& Progress() const;
    bool IsInAlliance() const;
    bool AtTutorialStep(Id step) const;
    bool AtMapLevel(Id level) const;  // "province_2/0"
    bool IsCurrentActivity(Id className) const;
    template <class T>
    bool IsCurrentActivity() const {
        return IsCurrentActivity(T::Type().Name());
    }

private:
    void RunTaskOnMainThread(Id name, Here at, std::function<Routine()> make);
    void Do(Id name, Here at, std::function<void()> action);
    void Wait(Id description, Here at, float timeoutInSec, std::function<bool()> condition);
    void Click(Id name, Here at, std::function<engine::Transform&()> find);
    void WaitForInputMask(Here at);
    void Trace(Id line) const;

    ActivityManager& _activityManager;
    std::function<void(TestStep)> _runStep;
};

}  // namespace morvik
