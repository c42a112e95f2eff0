/*
 * Runs the results screen after a campaign or quest battle and decides where the player goes next.
 * An opener hands Prepare the result, and the view's buttons then call Continue, Replay or
 * RecoverAndFight. Continue and Replay go through AfterLevelUp, which shows a pending level-up
 * once and blocks a second departure through `_leaving`. A lost battle stays current behind the
 * screen so that Revive can return to it; Continue and Leave end it through FinishLostBattle.
 */
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/services/user_settings.h"
#include "core/support/logging.h"
#include "engine/input/pointer.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/openers.h"
#include "screens/battle/results/battle_results.h"
#include "screens/map/openers.h"
#include "screens/shop/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(BattleResultsActivity) = {};

const GameProgress& BattleResultsActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }
bool BattleResultsActivity::IsReviveFree() {
    return Progress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeBattleContinue);
}

// The price depends on how often this battle has been revived already, so it has to be asked
// afresh and not kept. With no battle or no logic the count is 0, which gives the price of a first
// revive.
int32_t BattleResultsActivity::RevivePrice() {
    const BattleData* battle = Progress().Battling->CurrentBattle();
    return Progress().Config->Shop->ReviveHeroesGoldPrice(battle && battle->Logic ? battle->Logic->HeroesRevivedTimes
                                                                                  : 0);
}

// The view reads the result back through Result(), so `_battleResult` has to be set before the
// view is prepared. `_leaving` is cleared in case the same screen object was left before.
void BattleResultsActivity::Prepare(std::shared_ptr<const BattleResult> result,
                                    std::shared_ptr<const LevelUpEvent> levelUpData,
                                    const ResourceValues& previousResourceValues) {
    InstantiateView(_view);
    _battleResult = std::move(result);
    _levelUpData = std::move(levelUpData);
    _leaving = false;
    _view->Prepare(*this, previousResourceValues);
}

void BattleResultsActivity::Enter() {
    Activity::Enter();
    Manager().AllowUserInput();
    _view->Owner().SetActive(true);
    if (Result().IsVictory) _view->AnimateRewards();
}

void BattleResultsActivity::Resume() {
    _leaving = false;  // back from the team of a replay
    if (Result().IsVictory) return;
    // Gold may have changed while another screen was on top, and the revive button shows its price
    // against it.
    _view->UpdateGold();
    ActivityManager::LetPlayerLook();
}

void BattleResultsActivity::Leave() {
    // Ends the reward tasks first, so that they do not go on after the screen has been left.
    _view->FinalizeAnimations();
    if (!Manager().SessionBeginsAnew) FinishLostBattle();
    Activity::Leave();
}

// A second press after the one that has closed a question must not give the battle up.
bool BattleResultsActivity::HandleBackAction() {
    if (!_view->ProgressIndicatorActive() && !engine::Input::Current().IsDeaf()) Continue();
    return true;
}

// ---- the onboarding ----

void BattleResultsActivity::CheckTutorials() {
    if (Status != ActivityStatus::Active) return;
    const std::string step(TutorialTracker::Get().ActiveStepId());
    if (step.empty()) return Manager().AllowUserInput();
    // The two groups differ in what follows the forced press: the first goes on to the map through
    // Continue, the second just completes the step. Another step, or a defeat, forces nothing.
    const bool leadsToMap = step == TutorialSteps::Battle13 || step == TutorialSteps::Battle14;
    const bool leadsToStory = step == TutorialSteps::Battle12 || step == TutorialSteps::Battle15;
    if (Result().IsVictory && (leadsToMap || leadsToStory))
        BehaviourExtension::StartTask(*this, ForceContinue(step, leadsToMap));
}

// Waits out the reward animation, then forces a press on the continue button. `stepId` is taken by
// value because the coroutine goes on after the caller's string is gone.
Routine BattleResultsActivity::ForceContinue(std::string stepId, bool leadsToMap) {
    CustomButton& button = _view->PveContinueButton();
    std::function<void()> goOn = TutorialTracker::Get().StepCompleter();
    if (_levelUpData) {  // the next step's screen would cover the new level
        // The level-up data is taken out here, so the Continue in the inner callback finds none
        // and does not show the level again. Input is allowed again first, as the level-up screen
        // needs it.
        goOn = [this, leadsToMap, complete = std::move(goOn)] {
            Manager().AllowUserInput();
            StartLevelUpActivity(Manager(), std::exchange(_levelUpData, nullptr), [this, leadsToMap, complete] {
                if (leadsToMap) Continue();
                complete();
            });
        };
    }
    // The button keeps its own handler just for the map without a new level: there the press runs
    // Continue, and `goOn` completes the step. In the other cases `goOn` does all the work, and
    // the old handler would run Continue as well.
    if (!leadsToMap || _levelUpData) button.OnClick = nullptr;
    Manager().StopAllUserInput();
    while (_view->AnimatingBattleRewards()) co_yield NextFrame{};
    Logging::LogInfo(std::string("Forcing continue, special flow: ") + (leadsToMap ? "False" : "True") +
                     ", step to complete: " + stepId);
    Manager().ForceUserInput(button.Transform(), goOn, ArrowPosition::Up, {}, engine::Alignment::MiddleCenter, true,
                             false);
}

// ---- going on ----

void BattleResultsActivity::AfterLevelUp(std::function<void()> action) {
    if (_leaving) return;
    const auto leave = [this, action] {
        _leaving = true;
        action();
    };
    // Taking the data out means the level-up is shown once, even if the player comes back from a
    // replay's team screen and then continues.
    const auto levelUp = std::exchange(_levelUpData, nullptr);
    levelUp ? StartLevelUpActivity(Manager(), levelUp, leave) : leave();
}

// It stays open as long as there is a way back to this screen, and so into the battle. A replay that has begun has
// ended it, and one that was revived goes on, if only to its victory: the last on both sides may fall together. A new
// session offers the revive again.
void BattleResultsActivity::FinishLostBattle() {
    // Leave calls this again after Continue, so a missing battle is a normal case here. A battle
    // that was revived and is running again is not finished, and is left alone.
    GameProgressManager& progress = Manager().ProgressManager();
    if (Result().IsVictory || !progress.CanModifyProgress()) return;
    const BattleData* battle = Progress().Battling->CurrentBattle();
    if (!battle || !battle->Logic || !battle->Logic->IsBattleFinished()) return;
    if (!battle->Logic->GetBattleResult()->IsVictory) progress.FinishBattle({}, -1, false);
}

void BattleResultsActivity::Continue() {
    AfterLevelUp([this] {
        // Done before the map or the quest list opens, so that neither comes up with the lost
        // battle still current.
        FinishLostBattle();
        BattleWarmUp::ClearCaches();
        if (Result().TypeOfBattle() == BattleType::PvE) return GoToMap();
        StartQuestActivity(Manager(), [this, level = Result().LevelId.value()] {
            if (const auto* questLine = Progress().Config->Quests->GetQuestLineConfiguration(level))
                GoBackToEvent(Manager(), *questLine);
        });
    });
}

void BattleResultsActivity::GoToMap() {
    const MapConfiguration& map = *Progress().Config->Map;
    const LevelId level = Result().LevelId.value();
    const MapSeasons season = map.GetSeasonFromLevelId(level);
    const LevelDifficultyMode difficulty = UserSettings::Settings().ActiveLevelDifficultyMode;
    // One flag per difficulty, not per season: once it is set, the last level of another season
    // brings no dialog in that difficulty.
    CachedPrefBool& congratulated =
        difficulty == LevelDifficultyMode::Hard ? _hardModeCompletedDialogShown : _normalModeCompletedDialogShown;

    std::function<void()> conclude;
    const auto& levels = map.Levels(season, difficulty);
    // Just the last level of the list counts, and the empty check guards back(). Of ten levels, a
    // first win on the tenth sets `conclude`; a win on the ninth leaves it empty.
    if (Result().IsVictory && !levels.empty() && levels.back()->Id == level && !congratulated.Value()) {
        congratulated.SetValue(true);
        conclude = [this, difficulty] { ShowCampaignCompletionDialog(Manager(), difficulty); };
    }
    StartMapActivity(Manager(), season, UserSettings::Settings().ActiveLevelDifficultyMode, _battleResult, false,
                     conclude);
}

// Does not end a lost battle itself, unlike Continue: the player may come back from the team's
// screen and still take the revive.
void BattleResultsActivity::Replay() {
    // New rules, which came with the battle's end, may have closed the level.
    if (Result().TypeOfBattle() == BattleType::PvE &&
        !Progress().Config->Map->AllLevels.ContainsKey(Result().LevelId.value()))
        return Continue();
    AfterLevelUp([this] {
        // The team's screen leads back to the results, not to a level-up that has had its turn.
        if (Manager().CurrentActivity() != this) Manager().ResumeParentActivity();
        if (const auto* quest = dynamic_cast<const QuestBattleResult*>(&Result())) return ReplayQuest(*quest);
        StartTeamEditingActivity(Manager(), TeamEditType::PveBattlePreparation, Result().LevelId.value());
    });
}

// Its line may have run out during the battle.
void BattleResultsActivity::ReplayQuest(const QuestBattleResult& result) {
    const QuestManager& quests = Registry::GetOnlyIfNoOtherWay<QuestManager>();
    const int32_t lineId = result.ActiveQuestLineId;
    if (quests.IsQuestlineExpired(lineId)) return StartQuestActivity(Manager());

    const LevelId& level = result.LevelId.value();
    const QuestLineConfiguration& line = Present(quests.GetActiveQuestLineConfiguration(lineId));
    // The order matters: a legends line is handled as such whatever its event origin.
    if (line.IsLegendsQuest()) {
        StartTeamEditingForLegendsQuestActivity(
            Manager(), level, lineId, At(line.Quests, level.Index).GetRecommendedTeamPower(lineId, level.Index, line));
    } else if (Progress().Config->Events->GetEventType(line.EventOrigin) == EventType::Seasonal) {
        StartTeamEditingForReplayEventQuestActivity(Manager(), level, lineId);
    } else {
        StartTeamEditingForQuestActivity(Manager(), level, lineId, TeamEditType::QuestBattlePreparation);
    }
}

// ---- back into the battle ----

void BattleResultsActivity::RecoverAndFight() {
    if (_leaving || _view->ProgressIndicatorActive()) return;
    if (!Progress().Battling->CurrentBattle()) return Replay();  // it has ended with a replay that did not begin
    if (IsReviveFree()) return Revive();
    // Equal is enough: with 75 gold and a price of 75 the question is asked, with 74 the
    // out-of-gold dialog opens. A free revive has returned before this.
    if (Progress().Gold < RevivePrice()) return ShowOutOfGoldDialog(Manager(), true);
    ShowConsumeGoldConfirmationDialog(Manager(), RevivePrice(), [this] { Revive(); });
}

void BattleResultsActivity::Revive() {
    // While the indicator shows, the back action and further presses on the fight button do
    // nothing, so a second revive cannot be started.
    _view->SetProgressIndicatorActive(true);
    ReviveHeroes(Manager(), [this] {
        _view->SetProgressIndicatorActive(false);
        // The battle is resumed from Close's callback, so that it does not start under this
        // screen.
        Close([this] { ResumeBattleAfterReviveHeroes(Manager()); });
    });
}

// ---- openers ----

void StartPveBattleResults(ActivityManager& screens, std::shared_ptr<const PveBattleResult> battleResult,
                           std::shared_ptr<const LevelUpEvent> levelUpData,
                           const ResourceValues& previousResourceValues) {
    auto& results = screens.Screen<BattleResultsActivity>();
    screens.PushActivity(results, [&] { results.Prepare(battleResult, levelUpData, previousResourceValues); });
}

void ActivityManager::StartPveBattleResultsLootTicket(Shared<PveBattleResult> battleResult,
                                                      Shared<LevelUpEvent> levelUpData,
                                                      const ResourceValues& previousResourceValues) {
    auto& results = Screen<BattleResultsActivity>();
    // Same preparation as in the other two openers, but reached by SwitchToActivity instead of
    // PushActivity.
    SwitchToActivity(results, [&] { results.Prepare(battleResult, levelUpData, previousResourceValues); });
}

void StartQuestBattleResults(ActivityManager& screens, std::shared_ptr<const QuestBattleResult> battleResult,
                             std::shared_ptr<const LevelUpEvent> levelUpData,
                             const ResourceValues& previousResourceValues) {
    auto& results = screens.Screen<BattleResultsActivity>();
    screens.PushActivity(results, [&] { results.Prepare(battleResult, levelUpData, previousResourceValues); });
}

}  // namespace morvik
