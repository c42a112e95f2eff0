/*
 * Decides whether a tutorial takes the player's turn, and holds the means by which tutorials stop,
 * force and free the input. CheckTutorials asks the tracker for the active step: with one, the
 * battle scripts are tried before the item steps; without one, the tips get their chance.
 * CompleteStep can call it again, so several steps may follow each other in one turn. The battle
 * screen's forced inputs block everything at once and point at their target after a delay.
 */
#include "screens/battle/tutorial/battle_tutorials.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/assets/assets.h"
#include "rules/common/glh.h"
#include "rules/tutorial/tutorial_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

BattleViewController& BattleTutorials::View() const { return _activity.BattleView(); }
ActivityManager& BattleTutorials::Manager() const { return _activity.Manager(); }

void BattleTutorials::Reset() {
    // The count of specials cast is left alone, because it runs on from battle to battle.
    _tutorialTurn = 0;
    _specialTutorialShown = false;
}

bool BattleTutorials::CheckTutorials() {
    const StoryStep* const step = TutorialTracker::Get().ActiveStep();
    // A tip would lie over the question whether to flee; it comes a turn later.
    const bool isCovered = _activity.Status != ActivityStatus::Active;
    if (!step) return !isCovered && CheckTips();
    // Raised before the script reads it, so the first call after Reset sees 1. A call from
    // CompleteStep raises it too.
    _tutorialTurn++;
    // A covered screen holds back the item steps, but not the scripts.
    return PlayScript(step->Id) || (!isCovered && GuideItemStep(step->Id));
}

void BattleTutorials::CompleteStep(bool checkNextTutorial) {
    TutorialTracker::Get().StopInputAndCompleteExpectedStep();
    // Input is freed only if no further tutorial takes over; otherwise this would undo what that
    // one has just forced.
    if (!checkNextTutorial || !CheckTutorials()) Manager().AllowUserInput();
}

void BattleTutorials::ForceInputDelayed(Action action, float delay) {
    // Blocked straight away, so that the player cannot move during the delay.
    Manager().StopAllUserInput();
    BehaviourExtension::ExecuteDelayedAction(_activity, delay, std::move(action));
}

void BattleTutorials::Say(const std::string& textId, Action then) {
    TutorialTracker::Get().ShowMessage(Language::GetTutorialText(textId), std::move(then));
}

BattleTutorials::Action BattleTutorials::Free() {
    return [this] { Manager().AllowUserInput(); };
}

BattleTutorials::Action BattleTutorials::Hint() {
    return [this] {
        Manager().AllowUserInput();
        _activity.StartRoutine(View().ShowNextMoveHintRoutine());
    };
}

// ---- the screen's forced input ----

void BattleActivity::ForcedInput(Action onClick, ArrowPosition arrowPosition, bool dimmed, bool delayed,
                                 const TextKey& descriptionKey,
                                 const std::vector<engine::Handle<engine::Object>>& targets) {
    _waitingForForcedClick = true;
    Manager().StopAllUserInput();
    const Action tapped = [this, onClick] {
        // Cleared before the callback, which may force another input and set it again.
        _waitingForForcedClick = false;
        Fire(onClick);
    };
    // Copies the targets and the key, since the references may be gone when the delay ends.
    BehaviourExtension::ExecuteDelayedAction(*this, delayed ? DimmerDelay : 0, [=, this] {
        std::vector<engine::Transform*> rects;
        for (const engine::Handle<engine::Object>& target : targets) {
            // A target destroyed during the delay is left out.
            if (target) rects.push_back(&target->Transform());
        }
        Manager().ForceUserInput(tapped, arrowPosition, descriptionKey, engine::Alignment::MiddleCenter, dimmed,
                                 MessageBoxAnchors::BattleOverEnemies, rects);
    });
}

void BattleActivity::ForceSwitchElements(HandOrientation handOrientation, const TextKey& descriptionKey, Position p1,
                                         Position p2) {
    _waitingForForcedElementsSwitch = true;
    _forcedPosition1 = p1;
    _forcedPosition2 = p2;
    Manager().StopAllUserInput();
    BehaviourExtension::ExecuteDelayedAction(*this, DimmerDelay, [=, this] {
        // The tiles are looked up after the delay, so the hand points at those lying there by
        // then.
        Manager().ForceDrag(handOrientation, descriptionKey, engine::Alignment::MiddleCenter, true,
                            MessageBoxAnchors::BattleOverEnemies, Present(_view->GetTile(p1)).Transform(),
                            Present(_view->GetTile(p2)).Transform());
    });
}

void BattleViewController::ForceClickHero(int32_t heroIndex, std::function<void()> onClick,
                                          const TextKey& descriptionKey) {
    Hero& hero = GetHeroAt(heroIndex);
    hero.OnLongPress = nullptr;  // however long the finger rests, it casts
    _activity->ForcedInput(std::move(onClick), ArrowPosition::Up, true, true, descriptionKey,
                           {hero.Owner(), hero.IndicatorTransform()});
}

const TutorialConfiguration& ConfigurationManager::TutorialConfiguration() {
    // Read on first use and kept for later calls. Inside this class the plain name means this
    // method, hence the morvik:: before the type.
    if (!_tutorialBattles) {
        const auto asset = engine::Assets::Load<engine::TextAsset>(morvik::TutorialConfiguration::AssetPath);
        _tutorialBattles = morvik::TutorialConfiguration::Read(Present(asset).Text, *LogicConfiguration());
    }
    return *_tutorialBattles;
}

}  // namespace morvik
