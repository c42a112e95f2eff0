/*
 * Runs the tutorials of the war map and holds back input while a step is shown. CheckTutorials
 * looks up the action for the active step, disables input and starts it; the step then ends in
 * CompleteStep, or in AbortTutorial when the war no longer fits it. The steps use the view to find
 * camps and buttons and to move the camera. A separate single message about war energy is tracked
 * by a flag of its own, and TutorialActive covers both kinds.
 */
#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/debug_manager.h"
#include "core/collections/list_utils.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "rules/social/alliance/war_state.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/map/war_map_view.h"
#include "screens/social/war/map/war_player_button.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

bool AllianceWarMapActivity::TutorialActive() const {
    return TutorialTracker::Get().ActiveStep() || _simpleTutorialActive;
}

// Starts only on the active screen during an active war, and not over another step. CheckTutorials
// then runs the step that has just become active.
void AllianceWarMapActivity::StartWarStartedTutorialIfNeeded() {
    TutorialTracker& tutorial = TutorialTracker::Get();
    if (DebugManager::SkipTutorial.Value() || Status != ActivityStatus::Active || !WarActive()) return;
    if (tutorial.ActiveStep() || !tutorial.CanStart(TutorialType::WarStarted)) return;
    tutorial.StartWarStartedTutorial();
    CheckTutorials();
}

// Needs an active war, a return from battle and a message that is still due. The flag makes
// TutorialActive true until the message is answered, and is cleared before input is allowed again.
void AllianceWarMapActivity::StartSimpleTutorialIfNeeded() {
    if (!WarActive() || !_fromBattle || !TutorialTracker::Get().IsDue(SimpleTutorialType::WarEnergy)) return;
    _simpleTutorialActive = true;
    TutorialTracker::Get().ShowMessage("tutorial.war.energy", [this] {
        _simpleTutorialActive = false;
        Manager().ProgressManager().CompleteSimpleTutorial(SimpleTutorialType::WarEnergy);
        Manager().AllowUserInput();
    });
}

void AllianceWarMapActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    if (!TutorialActive()) {
        Manager().AllowUserInput();
        return StartSimpleTutorialIfNeeded();
    }
    const Action step = TutorialStepAction();
    // A step that has no action on this map leaves input and selection untouched.
    if (!step) return;
    // Stays set until CompleteStep or AbortTutorial clears it, so each path out of a step has to
    // reach one of them.
    InputDisabled = true;
    // The opponent whom the step before had the player choose stays chosen, for the attack.
    if (TutorialTracker::Get().ActiveStepId() != TutorialSteps::WarStartedAttack) _view->UnselectButtons();
    step();
}

// Returns the action instead of running it, so that CheckTutorials can tell a step of this map
// from a foreign one before it disables input.
AllianceWarMapActivity::Action AllianceWarMapActivity::TutorialStepAction() {
    using enum engine::Alignment;
    using Steps = TutorialSteps;
    const std::string_view step = TutorialTracker::Get().ActiveStepId();
    if (step == Steps::WarPreparationMap || step == Steps::WarStartedStart || step == Steps::WarStartedStart2)
        return [this] { ShowStepMessage(MiddleCenter, false); };
    if (step == Steps::WarPreparationStart2) return [this] { ExecuteEditDefense(); };
    if (step == Steps::WarStartedSelectOpponent) return [this] { ExecuteSelectOpponent(); };
    if (step == Steps::WarStartedAttack)
        return [this] { ShowStepMessage(LowerCenter, true, [this] { Manager().AllowUserInput(); }); };
    if (step != Steps::WarPreparationMap2) return {};
    return [this] {
        // The order matters: starting the next tutorial may block input again, and allowing input
        // after that would lift the new block.
        ShowStepMessage(MiddleCenter, false, [this] {
            _view->UpdateNextActionButton();
            Manager().AllowUserInput();
            StartWarStartedTutorialIfNeeded();
        });
    };
}

// The step is completed before the follow-up runs, so the follow-up finds InputDisabled already
// cleared.
void AllianceWarMapActivity::ShowStepMessage(engine::Alignment anchor, bool dimmed, Action afterwards) {
    const auto answered = [this, afterwards] {
        CompleteStep();
        Fire(afterwards);
    };
    Manager().ShowMessageBox(answered, TutorialTracker::Get().ActiveStepText(), engine::Alignment::MiddleCenter, {},
                             anchor, dimmed);
}

void AllianceWarMapActivity::ExecuteEditDefense() {
    // Once the war has started, the next-action button no longer leads to the defence team, so the
    // step has nothing to point at.
    if (Alliances().WarStarted()) return AbortTutorial();
    const auto tapped = [this] {
        CompleteStep();
        SelectDefenseTeam();
    };
    GenericButton& button = _view->NextActionButton();
    // The usual handler would open the team choice as well, so it is emptied and a tap runs only
    // the tutorial's own callback.
    button.OnClick = {};
    Manager().ForceUserInput(button.Transform(), tapped, ArrowPosition::Up, "alliance.war.defense_team.setup_warning",
                             engine::Alignment::MiddleCenter, true, true);
}

// Moves the camera without marking the camp as selected, and asks for the tap only after arrival,
// when the button has come to rest under the arrow. Without an active war, a target or a camp for
// it, the tutorial is aborted.
void AllianceWarMapActivity::ExecuteSelectOpponent() {
    const std::optional<std::string> target = WarActive() ? GetWeakestAvailableTarget() : std::nullopt;
    AllianceWarPlayerButton* button = target ? _view->GetPlayerButton(*target) : nullptr;
    if (!button) return AbortTutorial();
    const auto tapped = [this] {
        CompleteStep();
        _view->ScrollRect().Movement = engine::ScrollMovement::Elastic;
    };
    _view->ScrollRect().Movement = engine::ScrollMovement::Clamped;
    _view->RepositionToPlayer(*button, AllianceWarMapViewController::CameraSpeed, [this, button, tapped] {
        Manager().ForceUserInput(button->Transform(), tapped, ArrowPosition::Up, {}, engine::Alignment::MiddleCenter,
                                 true, true);
    });
}

// Picks the attackable enemy with the least power; of equals the first one met stays. With powers
// 500, 300 and 300 the first 300 wins, or the 500 if neither 300 can be attacked. If nobody can be
// attacked any enemy is drawn at random, so the result is empty only when there are no enemies.
// Needs a war state, which the caller ensures by testing WarActive.
std::optional<std::string> AllianceWarMapActivity::GetWeakestAvailableTarget() const {
    const AllianceWarState::Players& enemies = WarState()->Enemies();
    if (enemies.Empty()) return {};
    const AllianceWarPlayer* weakest = nullptr;
    for (const auto& enemy : enemies.Values()) {
        if (enemy->CanBeAttacked() && (!weakest || PowerOf(*enemy) < PowerOf(*weakest))) weakest = enemy.get();
    }
    return weakest ? weakest->Id : ListUtils::PickRandom(enemies.Keys().ToList());
}

// Lifts the block that CheckTutorials set. Steps after which the player should act freely call
// AllowUserInput themselves afterwards.
void AllianceWarMapActivity::CompleteStep() {
    InputDisabled = false;
    Manager().StopAllUserInput();
    TutorialTracker::Get().CompleteActiveStep(false);
}

// Can be called without an active step. The next-action button is refreshed because the war may
// have moved on since the step began, for example from preparing to fighting.
void AllianceWarMapActivity::AbortTutorial() {
    InputDisabled = _simpleTutorialActive = false;
    if (TutorialTracker::Get().ActiveStep()) TutorialTracker::Get().AbortCurrentTutorial();
    Manager().AllowUserInput();
    _view->UpdateNextActionButton();
    ShowLightweightNotification("tutorial.war.preparation.abort");
}

}  // namespace morvik
