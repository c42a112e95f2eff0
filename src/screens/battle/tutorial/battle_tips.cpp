// The steps of the two flows about battle items, and the one-time tips of ordinary battles.

#include <algorithm>
#include <cmath>

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/tutorial_switch.h"
#include "core/support/clock.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/items/item_data.h"
#include "rules/state/game_progress.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/tutorial/battle_tutorials.h"
#include "screens/battle_views/enemies/enemy.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace {

// Serves both as the ceiling of the count and as the point from which the special reminders stay
// away.
constexpr int32_t SpecialsToKnowThem = 12;

Routine Pulse(engine::Handle<engine::Object> object) {
    while (object) {
        // Swings between 1.00 and 1.12 about once a second. The loop ends by itself only when the
        // object is gone; otherwise the caller stops it and restores the scale.
        object->Transform().SetLocalScale(1.06f +
                                          0.06f * static_cast<float>(std::sin(6 * Clock::Current().UnscaledTime())));
        co_yield NextFrame{};
    }
}

}  // namespace

// ---- items ----

int32_t BattleTutorials::GetHeroToHeal() const {
    // Takes the first living hero below full health in list order, not the one hurt most, and
    // answers -1 when there is none.
    for (const HeroInstance* hero : _activity.Heroes()) {
        if (hero->IsAlive() && hero->CurrentHealth < hero->MaxHealth) return hero->Index;
    }
    return -1;
}

// True means that the step has taken the player's input; false leaves the turn free.
bool BattleTutorials::GuideItemStep(std::string_view stepId) {
    TutorialTracker& tracker = TutorialTracker::Get();
    const Action finish = [this] { CompleteStep(false); };
    const bool bandage = stepId == TutorialSteps::SelectItemInBattle;
    if (bandage || stepId == TutorialSteps::SelectItem2InBattle) {
        const auto* item = _activity.Items().TryGetValue(bandage ? "battle_bandage" : "battle_hand_grenade");
        if (!item || (*item)->Amount < 1) {
            // Without the item the step cannot be carried out, so the tracker is told to skip
            // instead of asking for it every turn.
            tracker.SkipUntilStep({});
            return false;
        }
        // Nobody needs the bandage yet. The step is left active, so it is tried again on a later
        // turn.
        if (bandage && GetHeroToHeal() < 0) return false;
        // CompleteStep(true) checks the tutorials again at once, so choosing the target follows in
        // the same turn as choosing the item.
        Manager().ForceUserInput(
            bandage ? View().TutorialItem() : View().TutorialItem2(), [this] { CompleteStep(true); }, ArrowPosition::Up,
            tracker.ActiveStepText(), engine::Alignment::MiddleCenter, true, true);
        return true;
    }
    if (stepId == TutorialSteps::SelectItemTargetInBattle) {
        const int32_t hero = GetHeroToHeal();
        // With no one left to heal, the step is completed on the spot, which also frees the input,
        // and the answer is false.
        hero < 0 ? finish() : View().ForceUsePotion(hero, finish);
        return hero >= 0;
    }
    if (stepId != TutorialSteps::UseItem2InBattle) return false;
    View().ForceUseGrenade(finish);
    return true;
}

// Nobody was hurt in it.
void BattleTutorials::FinishTutorialIfNeeded() {
    TutorialTracker& tracker = TutorialTracker::Get();
    // Only the two bandage steps are given up here, since they depend on a wounded hero; at
    // another step the tracker is left as it is.
    if (tracker.IsAt(TutorialSteps::SelectItemInBattle) || tracker.IsAt(TutorialSteps::SelectItemTargetInBattle))
        tracker.SkipUntilStep({});
}

// ---- tips ----

void BattleTutorials::CountSpecial() {
    // Stops at the ceiling, so the stored value is not written again for every later special.
    if (_specialsCast.Value() < SpecialsToKnowThem) _specialsCast.SetValue(_specialsCast.Value() + 1);
}

bool BattleTutorials::HasReadySpecial() const {
    return std::ranges::any_of(_activity.Heroes(), [](const HeroInstance* hero) { return hero->CanUseSpecial(); });
}

// The checks run by priority, and at most one tip takes the turn. Most branches return whatever
// their tip answers, which keeps later tips out of such a battle even when their own is not due.
// The third reminder and the hard mode tip fall through when they have nothing to show.
bool BattleTutorials::CheckTips() {
    using enum SimpleTutorialType;
    const TutorialFlowConfiguration& flows = _activity.ConfigurationManager().TutorialFlowConfiguration();
    const std::optional<LevelId> level = _activity.CurrentLevelId();
    const BattleType type = _activity.TypeOfBattle();
    const LogicConfiguration& config = _activity.Logic().Config();

    if (level == flows.BattleSpecialReminder1LevelId) return ShowTutorialIfNeeded(BattleSpecialReminder1);
    if (level == flows.BattleSpecialReminder2LevelId) return ShowTutorialIfNeeded(BattleSpecialReminder2);
    // Another tip would replace this one before it was read; it comes a turn later.
    if (level == flows.BattleSpecialReminder3LevelId && ShowTutorialIfNeeded(BattleSpecialReminder3)) return true;
    // A PvE battle must have a level id, because it is dereferenced here without a test.
    if (type == BattleType::PvE && config.Map->HasHeroBoss(*level, *config.Battle) && _activity.CurrentWaveIsLast())
        return ShowTutorialIfNeeded(FirstHeroBossWave);
    if (type == BattleType::Titan) return ShowTutorialIfNeeded(FirstTitanBattle);
    if (type == BattleType::AllianceWar) return ShowTutorialIfNeeded(FirstWarBattle);
    if (type == BattleType::PvE && level->GetDifficulty() == LevelDifficultyMode::Hard &&
        ShowTutorialIfNeeded(HardModeAssassinEnemy))
        return true;

    // The first horde or turn limit met decides the result. Other properties matter only if their
    // rules sit behind a button, on a level with index 0 whose rules have not been shown in this
    // battle.
    for (const auto& [kind, property] : _activity.LevelProperties()) {
        if (kind == LevelPropertyType::Horde) return ShowTutorialIfNeeded(FirstZombieQuest);
        if (kind == LevelPropertyType::LimitedTurns) return ShowTutorialIfNeeded(FirstTargetPracticeQuest);
        const bool untold = property->ShowRulesAs == LevelPropertyRulesLocation::Button && level && level->Index == 0 &&
                            !_activity.LevelRulesShown();
        if (untold && TutorialSwitch::All) {
            _activity.ShowLevelRules();
            return true;
        }
    }
    // Comes last, so it is reached only when nothing above has claimed the turn.
    return _activity.CurrentProgress().Map->IsLevelUnlocked(flows.EnemyTargetingStartedLevelId) &&
           ShowTutorialIfNeeded(EnemyTargeting);
}

bool BattleTutorials::ShowTutorialIfNeeded(SimpleTutorialType tutorial) {
    using enum SimpleTutorialType;
    TutorialTracker& tracker = TutorialTracker::Get();
    // A tutorial that is no longer due ends here. One that is due but returns false further down
    // is not completed, so it can come up again.
    if (!tracker.IsDue(tutorial)) return false;
    switch (tutorial) {
        case BattleSpecialReminder1:
        case BattleSpecialReminder2:
        case BattleSpecialReminder3:
            if (!HasReadySpecial() || _specialsCast.Value() >= SpecialsToKnowThem) return false;
            // Completed before the message is shown, so it counts even if the message is never
            // closed.
            Manager().ProgressManager().CompleteSimpleTutorial(tutorial);
            Say("battle.special", Hint());
            return true;
        case FirstTitanBattle:
            // The first text is said without completing anything; the tutorial is passed on only
            // with the second.
            Say("battle.titan_1", [&tracker] { tracker.ShowTipIfDue(FirstTitanBattle, "tutorial.battle.titan_2"); });
            return true;
        case EnemyTargeting: return TeachTargeting();
        case FirstWarBattle: Say("war.battle", [this] { TeachWarBattle(); }); return true;
        case FirstZombieQuest:
        case FirstTargetPracticeQuest:
            _activity.ShowLevelRules();
            Manager().ProgressManager().CompleteSimpleTutorial(tutorial);
            return true;
        case FirstHeroBossWave: return tracker.ShowTipIfDue(tutorial, "tutorial.first_heroboss_wave");
        case HardModeAssassinEnemy: return tracker.ShowTipIfDue(tutorial, "tutorial.hardmode.assassin_enemy");
        default: return false;
    }
}

bool BattleTutorials::TeachTargeting() {
    // Looks for the first hero with a usable special that mainly deals damage to a single target,
    // since only such a one makes the choice of enemy matter.
    const auto sniper = std::ranges::find_if(_activity.Heroes(), [](const HeroInstance* hero) {
        const CharacterSpecialInstance* special = hero->CanUseSpecial() ? hero->GetCurrentSpecial() : nullptr;
        return special && special->MainSpecialEffectType() == SpecialEffectType::Damage &&
               special->TypeOfTarget() == TargetType::Single;
    });
    const std::vector<Enemy*> enemies = View().GetAliveEnemies();
    // With one enemy there is nothing to choose. The test also has to precede std::ranges::max,
    // which must not be given an empty range.
    if (sniper == _activity.Heroes().end() || enemies.size() < 2) return false;
    // Among equals the first wins: healths of 300, 500 and 500 pick the second enemy.
    const engine::Handle<Enemy> toughest =
        std::ranges::max(enemies, {}, [](const Enemy* enemy) { return enemy->Instance().CurrentHealth; });

    // The steps are built from last to first: message, tap on the enemy, tap on the hero, then
    // this. Completion waits for the end, so a sequence that is cut short stays due.
    const Action done = [this] {
        Manager().ProgressManager().CompleteSimpleTutorial(SimpleTutorialType::EnemyTargeting);
        Hint()();
    };
    const Action cast = [this, done, hero = (*sniper)->Index] { View().ForceClickHero(hero, done, {}); };
    Say("battle.targeting_1", [this, toughest, cast] {
        Manager().ForceUserInput(cast, ArrowPosition::Down, "tutorial.battle.targeting_2",
                                 engine::Alignment::LowerCenter, true, MessageBoxAnchors::BattleOverGrid,
                                 {&toughest->Transform()});
    });
    return true;
}

void BattleTutorials::TeachWarBattle() {
    CustomButton& button = View().BattleSliderButton();
    const engine::RoutineHandle pulse = _activity.StartRoutine(Pulse(button.Owner()));
    const Action done = [this, pulse, &button] {
        Manager().ProgressManager().CompleteSimpleTutorial(SimpleTutorialType::FirstWarBattle);
        Manager().AllowUserInput();
        // Stopping leaves the button at the size of its last frame, so the scale is set back to 1
        // afterwards.
        _activity.StopRoutine(pulse);
        button.Transform().SetLocalScale(1);
    };
    Manager().ForceUserInput(button.RectTransform(), done, ArrowPosition::Down, "tutorial.war.battle2",
                             engine::Alignment::MiddleCenter, true, true);
}

}  // namespace morvik
