/*
 * Turns the calls of a test script into steps that the main thread plays as tasks. Calls that act
 * on the game or wait for it go through RunTaskOnMainThread, directly or by way of Do, Wait or
 * Click, which hands a TestStep to _runStep and returns when that step is over. The step's routine
 * then looks up its view or element, clicks it, polls a condition or acts at once. What it throws
 * reaches the callback given to TestStep::Start. The questions at the end are answered on the
 * caller's thread, with no step.
 */
#include "devtools/runner/game_wrapper.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/debug_manager.h"
#include "client/services/feature_status.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/map/map_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/base/view/base_building_view.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "screens/heroes/upgrade/hero_level_up_view_controller.h"
#include "screens/map/view/map_view_controller.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/tutorial/forced_input/forced_input_mask.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/automation/action_ids.h"
#include "ui/toolkit/automation/input_dispatcher.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

namespace {

constexpr float ManaTimeout = 5;
constexpr const char* NoDonations = "Can't donate if not in a DevTools build.";

// The handler is set on the running task before make() is called, so a throw while the routine is
// still being built is reported like one from a later frame. Touch relies on that for its early
// check.
Routine RunGuarded(std::function<Routine()> make, std::function<void(const std::string&)> onFailure) {
    Task::Current().OnExceptionThrown = [onFailure](const std::exception& exception) { onFailure(exception.what()); };
    co_yield make();
}

// The action is taken by value because a coroutine keeps its parameters in its own frame, where a
// reference could outlive what it names.
Routine RunAtOnce(std::function<void()> action) {
    action();
    co_return;
}

// A condition that already holds costs no frame. After each frame the time is checked before the
// condition is asked again: with a start at 100 and a timeout of 5, the first frame past 105
// throws.
Routine WaitForCondition(std::function<bool()> condition, float timeoutInSec, std::string description) {
    const double start = Clock::Current().UnscaledTime();
    while (!condition()) {
        co_yield NextFrame{};
        if (Clock::Current().UnscaledTime() - start > timeoutInSec) {
            throw TestException("Timeout exceeded for waiting for condition " + description);
        }
    }
}

// A tutorial is given the time to show where it points. Buttons ignore a click in the frame after another, so the step
// lasts until the next one counts.
Routine ClickWhenFree(const ActivityManager* screens, std::function<engine::Transform&()> find) {
    const std::function<bool()> isFree = [screens] {
        return !screens->IsForcedInputActive() || !ForcedInputMask::Of(*screens).ShownPoints().empty();
    };
    co_yield WaitForCondition(isFree, GameWrapper::Timeout, "WaitForInputMask");
    // The target is looked up only now, as it may have been replaced during the wait.
    InputDispatcher::FireClickAt(find());
    // With the click in frame 10, frame 11 would ignore another one, and the step ends in frame
    // 12.
    co_yield NextFrame{};
    co_yield NextFrame{};
}

// A missing view throws instead of giving null. Inside a wait's condition this ends the wait at
// once, so the screen has to be open before such a wait starts.
template <class View>
View& GetView() {
    View* view = engine::World::Current().FindFirst<View>();
    if (!view || !view->Owner().ActiveInTree()) {
        throw TestException(View::Type().Name() + " not available or inactive at the moment.");
    }
    return *view;
}

// The optional is tested for being set, not for its value, so 0 is a real number. With a number,
// the dynamic lookup replaces the result of the plain one, even by null.
engine::Transform* FindElement(const std::string& id, GameWrapper::Number number) {
    const engine::Component* tag = UniqueActionId::GetAt(id);
    if (number) tag = DynamicActionId::GetAt(id, *number);
    return tag ? &tag->Transform() : nullptr;
}

engine::Transform& AcquireRectTransform(const std::string& id, GameWrapper::Number number) {
    if (engine::Transform* element = FindElement(id, number)) return *element;
    throw TestException("Trying to send event to unregistered Id " + id + (number ? std::to_string(*number) : ""));
}

engine::Transform& TileAt(Position cell) {
    if (GridElement* tile = GetView<BattleViewController>().GetTile(cell)) return tile->Transform();
    throw TestException("No tile at " + cell.ToString());
}

// Valid indexes run from 0 to the number of heroes less one. The list is local, but the reference
// returned is to the hero itself, so it does not end with the list.
Hero& BattleHeroAt(int32_t index) {
    const std::vector<Hero*> heroes = GetView<BattleViewController>().BattleHeroes();
    if (index < 0 || index >= std::ssize(heroes)) throw TestException("No hero at index " + std::to_string(index));
    return *heroes[index];
}

// An unknown slot shows up as std::out_of_range, which is turned into an exception that names the
// slot.
engine::Transform& BuildingButtonOf(const std::string& slot) {
    const BaseViewController& base = GetView<BaseViewController>();
    try {
        return base.GetBuildingView(slot).BuildingButtonRect();
    } catch (const std::out_of_range&) {
        throw TestException("No building slot named " + slot);
    }
}

// Takes the middle of the target's rectangle to world coordinates and from there to a point of the
// island's content, the form in which the gesture handler is told where to go.
void RepositionToTransformInBase(const engine::Transform& target) {
    ZoomGestureHandler& island = *GetView<BaseViewController>().Owner().GetInDescendants<ZoomGestureHandler>();
    island.RepositionToPoint(island.ContentPoint(target.ToWorld(target.Rect().Center())), 0, {});
}

// Past the flag's own cache, like any other writer of the preference.
void StoreFlag(const CachedPrefBool& flag, bool value) { CachedPrefBool(flag.Key()).SetValue(value); }

}  // namespace

std::shared_ptr<Task> TestStep::Start(engine::Component& owner,
                                      std::function<void(const std::string&)> onFailure) const {
    return TaskManager::Run(Name, &owner, RunGuarded(Make, std::move(onFailure)));
}

// ---- handing over ----

void GameWrapper::Trace(Id line) const {
    if (DebugMode) Logging::LogWarning("[TEST-DEBUG] " + line);
}

// In debug mode the delay is a step of its own, under the same name and caller. If it throws, the
// real step is never handed over.
void GameWrapper::RunTaskOnMainThread(Id name, Here at, std::function<Routine()> make) {
    if (DebugMode && DebugDelay > 0)
        _runStep({name, at, [delay = DebugDelay] { return WaitForUnscaledSeconds(delay); }});
    _runStep({name, at, std::move(make)});
}

void GameWrapper::Do(Id name, Here at, std::function<void()> action) {
    RunTaskOnMainThread(name, at, [action] { return RunAtOnce(action); });
}

// The condition runs on the main thread. [=] copies the string behind `description`, so the
// routine holds no reference to the caller's text. If the wait fails, _runStep throws and the
// second trace is not written.
void GameWrapper::Wait(Id description, Here at, float timeoutInSec, std::function<bool()> condition) {
    Trace("Waiting for " + description);
    RunTaskOnMainThread(description, at, [=] { return WaitForCondition(condition, timeoutInSec, description); });
    Trace("Finished waiting for " + description);
}

void GameWrapper::Click(Id name, Here at, std::function<engine::Transform&()> find) {
    RunTaskOnMainThread(name, at, [screens = &_activityManager, find] { return ClickWhenFree(screens, find); });
}

// ---- waits ----

void GameWrapper::WaitForElement(Id id, Number number, float timeoutInSec, Here at) {
    Wait("WaitForElement(" + id + (number ? ", " + std::to_string(*number) : "") + ")", at, timeoutInSec,
         [=] { return FindElement(id, number) != nullptr; });
}

void GameWrapper::WaitForActivity(Id className, float timeoutInSec, Here at) {
    Wait("WaitForActivity(" + className + ")", at, timeoutInSec,
         [this, className] { return IsCurrentActivity(className); });
}

void GameWrapper::WaitForDialog(Id className, float timeoutInSec, Here at) {
    Wait("WaitForDialog(" + className + ")", at, timeoutInSec, [this, className] {
        // Only the current dialog counts; none at all, or one of another type, means to keep
        // waiting.
        const AbstractDialog* dialog = _activityManager.CurrentDialog();
        return dialog && dialog->ActualType().Name() == className;
    });
}

// Shares its description with the wait in ClickWhenFree but asks something else: whether forced
// input blocks, not whether its mask shows points.
void GameWrapper::WaitForInputMask(Here at) {
    Wait("WaitForInputMask", at, Timeout, [this] { return !_activityManager.IsForcedInputBlocking(); });
}

void GameWrapper::WaitForSeconds(float seconds, Here at) {
    RunTaskOnMainThread("WaitForSeconds", at, [seconds] { return WaitForUnscaledSeconds(seconds); });
}

// ---- touches ----

void GameWrapper::Touch(Id id, Number number, Here at) {
    Trace("Sending touch to " + id + (number ? "/" + std::to_string(*number) : ""));
    RunTaskOnMainThread("Touch", at, [screens = &_activityManager, id, number] {
        AcquireRectTransform(id, number);  // before the wait: what is not there fails at once
        // The element is acquired a second time at the click, because the one found above may be
        // gone after a wait of up to 30 seconds.
        return ClickWhenFree(
            screens, [=]() -> auto& { return AcquireRectTransform(id, number); });
    });
}

// Two steps with a limit each, so this can take about 60 seconds. `at` has to be passed on: left
// out, its default would be evaluated here, and the steps would name this file as their caller
// instead of the script.
void GameWrapper::WaitAndTouch(Id id, Number number, Here at) {
    WaitForElement(id, number, Timeout, at);
    Touch(id, number, at);
}

void GameWrapper::TouchDialogButton(int32_t index, Here at) {
    Trace("Touching dialog button " + std::to_string(index));
    // The dialog that is current at the click is used, even if it opened while forced input held
    // the click back.
    Click("TouchDialogButton", at, [this, index]() -> engine::Transform& {
        AbstractDialog* dialog = _activityManager.CurrentDialog();
        if (!dialog) throw TestException("AbstractDialog not available or inactive at the moment.");
        return dialog->Buttons.at(index)->Transform();
    });
}

void GameWrapper::TypeTextInInputField(Id id, Id text, Here at) {
    Trace("Type texting " + text + " to InputField " + id);
    // The text is set directly, with no click, so forced input is not waited for.
    Do("TypeTextInInputField", at, [=] {
        ZorInputField& field = *AcquireRectTransform(id, {}).Owner().Get<ZorInputField>();
        field.SetText(text);
        field.Submit();
    });
}

// With the pause at 0.4, three steps take at least 0.4 + 3 * 0.4 = 1.6 seconds. Zero steps still
// wait for the story and the first pause.
void GameWrapper::MoveStoryForward(int32_t steps, Here at) {
    const std::string next = "StoryView.NextButton";
    WaitForActivity("StoryActivity", Timeout, at);
    WaitForSeconds(StoryLinePause, at);  // the first speaker walks in before speaking
    for (int32_t step = 0; step < steps; step++) {
        WaitForElement(next, {}, Timeout, at);
        WaitForSeconds(StoryLinePause, at);
        Touch(next, {}, at);
    }
}

// ---- in a battle ----

void GameWrapper::WaitForUserTurnInBattle(float timeoutInSec, Here at) {
    Wait("WaitForUserTurnInBattle", at, timeoutInSec, [] { return GetView<BattleViewController>().UserInputEnabled; });
}

void GameWrapper::Match(Position p1, Position p2, Here at) {
    const std::string move = p1.ToString() + "/" + p2.ToString();
    WaitForUserTurnInBattle(Timeout, at);
    Trace("Match " + move);
    // The cells must be direct neighbours: {2, 1} and {1, 1} give 1 + 0 and pass, {2, 1} and {1,
    // 2} give 2 and fail, and a cell with itself gives 0 and fails. This throws on the script's
    // thread, before a tile is clicked.
    if (std::abs(p1.X - p2.X) + std::abs(p1.Y - p2.Y) != 1) throw TestException("Invalid match move " + move);
    for (const Position cell : {p1, p2})
        Click(
            "Match", at, [cell]() -> auto& { return TileAt(cell); });
}

void GameWrapper::UseSpecialShield(Position position, Here at) {
    WaitForUserTurnInBattle(Timeout, at);
    Trace("Using special shield " + position.ToString());
    Click(
        "UseSpecialShield", at, [position]() -> auto& { return TileAt(position); });
}

void GameWrapper::UseHeroSpecial(int32_t heroIndex, Here at) {
    WaitForUserTurnInBattle(Timeout, at);
    Trace("Using hero special " + std::to_string(heroIndex));
    // The description needs the hero's config id, so the hero is looked up once before the wait
    // begins, and a wrong index fails there. The condition then looks the hero up anew each time.
    RunTaskOnMainThread("UseHeroSpecial", at, [heroIndex] {
        return WaitForCondition([heroIndex] { return BattleHeroAt(heroIndex).HasFullMana(); }, ManaTimeout,
                                "WaitForManaFull(" + BattleHeroAt(heroIndex).Instance().IdConfig() + ")");
    });
    Click(
        "UseHeroSpecial", at, [heroIndex]() -> auto& { return BattleHeroAt(heroIndex).Anchor().Transform(); });
}

// ---- on the base ----

void GameWrapper::GoToBase(Here at) {
    Trace("Going to Base");
    // The step ends when this call returns; a script that needs the base on screen still has to
    // wait for it.
    Do("GoToBase", at, [this] { StartBaseActivity(_activityManager, {}); });
}

void GameWrapper::SelectBuildingSlot(Id slot, Here at) {
    Trace("Selecting building slot " + slot);
    Click(
        "SelectBuildingSlot", at, [slot]() -> auto& { return BuildingButtonOf(slot); });
}

// Moves the island without a click. It serves to bring a slot into view for SelectBuildingSlot.
void GameWrapper::RepositionToBuildingSlot(Id slot, Here at) {
    Trace("Repositioning to building slot " + slot);
    WaitForInputMask(at);
    Do("RepositionToBuildingSlot", at, [slot] { RepositionToTransformInBase(BuildingButtonOf(slot)); });
}

void GameWrapper::RepositionToBaseButton(Id id, Number number, Here at) {
    Trace("Repositioning to base button " + id + (number ? "/" + std::to_string(*number) : ""));
    WaitForInputMask(at);
    Do("RepositionToBaseButton", at, [=] { RepositionToTransformInBase(AcquireRectTransform(id, number)); });
}

// ---- on the map ----

void GameWrapper::SelectMapLevel(int32_t index, Here at) {
    Trace("Selecting map level " + std::to_string(index));
    Click("SelectMapLevel", at, [index]() -> engine::Transform& {
        const MapViewController& map = GetView<MapViewController>();
        try {
            return map.GetLevelButton(index);
        } catch (const std::out_of_range&) {
            throw TestException("No map level button with index " + std::to_string(index));
        }
    });
}

// ---- editing a team ----

void GameWrapper::SelectTeamEditMember(int32_t index, bool weapon, Here at) {
    Trace(std::string("Selecting ") + (weapon ? "troop" : "hero") + " team member " + std::to_string(index));
    // The lookup runs at the click, in the view that is open by then. A null portrait fails the
    // step; the selectors below treat their cells the same way.
    Click("SelectTeamEditMember", at, [=]() -> engine::Transform& {
        if (auto* member = GetView<TeamEditingViewController>().GetMemberPortrait(index, weapon))
            return member->Transform();
        throw TestException("No team member at " + std::to_string(index));
    });
}

void GameWrapper::SelectInTeamEditSelector(int32_t index, Here at) {
    Trace("Selecting owned hero/troop at " + std::to_string(index));
    Click("SelectInTeamEditSelector", at, [index]() -> engine::Transform& {
        if (auto* cell = GetView<TeamEditingViewController>().GetSelectorCell(index)) return cell->Transform();
        throw TestException("No element at " + std::to_string(index) + " in selector");
    });
}

void GameWrapper::SelectRosterPortrait(int32_t index, Here at) {
    Trace("Selecting hero in roster view at " + std::to_string(index));
    Click("SelectRosterPortrait", at, [index]() -> engine::Transform& {
        if (auto* cell = GetView<RosterViewController>().GetPortraitTransform(index)) return *cell;
        throw TestException("No hero portrait at " + std::to_string(index) + " in roster view");
    });
}

void GameWrapper::SelectHeroLevelUpHero(int32_t index, Here at) {
    Trace("Selecting hero in level up view at " + std::to_string(index));
    Click("SelectHeroLevelUpHero", at, [index]() -> engine::Transform& {
        if (auto* portrait = GetView<HeroLevelUpViewController>().GetHeroPortrait(index)) return portrait->Transform();
        throw TestException("No hero portrait at " + std::to_string(index) + " in level up view");
    });
}

// ---- settings ----

void GameWrapper::DisablePopups(Here at) {
    Trace("Disabling popups");
    Do("DisablePopups", at, [] { StoreFlag(DebugManager::DisablePopups, true); });
}

void GameWrapper::ResetDebugManagerFlags(Here at) {
    Do("ResetDebugManagerFlags", at, [] {
        // This also takes back what DisablePopups has stored.
        for (const CachedPrefBool* flag : {&DebugManager::DebugWin, &DebugManager::DisablePopups,
                                           &DebugManager::SkipTutorial, &DebugManager::AutoReplay}) {
            StoreFlag(*flag, false);
        }
    });
}

// ---- what only a server could grant ----

void GameWrapper::SetXpLevel(int32_t level, Here at) {
    Trace("Setting Xp level to " + std::to_string(level));
    Do("SetXpLevel", at, [this, level] {
        // Nothing is set here: the step only passes if the level has been reached. For level 5, an
        // XpLevel of 7 passes and one of 4 fails.
        if (Progress().Progression->XpLevel < level) throw TestException(NoDonations);
    });
}

void GameWrapper::SkipTutorial(Here at) {
    Trace("Skipping onboarding tutorial");
    Do("SkipTutorial", at, [] { throw TestException("Can't skip onboarding if not in a DevTools build."); });
}

void GameWrapper::Donate(Here at) {
    Do("Donate", at, [] { throw TestException(NoDonations); });
}

// Throws straight on the caller's thread, while SkipTutorial and Donate throw from inside a step.
void GameWrapper::ResetProgress() {
    Trace("Resetting progress");
    throw TestException("Can't reset progress if not in a DevTools build.");
}

// ---- questions ----

void GameWrapper::Assert(bool condition) {
    if (!condition) throw TestException("Test assertion failed.");
}

// For a script, reading without a step works because the main thread waits while the script runs.
const GameProgress& GameWrapper::Progress() const { return _activityManager.ProgressManager().CurrentProgress(); }

bool GameWrapper::IsInAlliance() const { return FeatureStatus::Alliance().Joined(); }

// The type is checked first, which also makes sure that there is a current activity to name. Step
// "3" matches one named "Story3".
bool GameWrapper::AtTutorialStep(Id step) const {
    return IsCurrentActivity("StoryActivity") &&
           ActivityManager::NameOf(_activityManager.CurrentActivity()) == "Story" + step;
}

// Looks at Season1 in Normal mode only; progress elsewhere does not change the answer.
bool GameWrapper::AtMapLevel(Id level) const {
    return Progress().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal).ToString() == level;
}

bool GameWrapper::IsCurrentActivity(Id className) const {
    const Activity* top = _activityManager.CurrentActivity();
    return top && top->ActualType().Name() == className;
}

}  // namespace morvik
