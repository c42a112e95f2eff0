/*
 * Shows the outcome of an event battle, waits for its score, and leads the player onwards.
 * Prepare() fills in what the battle result already tells and keeps the buttons disabled. Each
 * frame the activity then looks for a pending score operation, applies it and passes the numbers
 * to the view; if none comes in time, the buttons are enabled anyway and the looking goes on.
 * Continue goes through a level-up screen, if there is one, to the quest map and the event, while
 * Replay opens team editing for the same level.
 */
#include "screens/events/results/event_battle_results.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/time_provider.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_battle_score.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation_type.h"
#include "screens/base/openers.h"
#include "screens/battle/openers.h"
#include "screens/events/event_client_data.h"
#include "screens/events/openers.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/map/openers.h"
#include "screens/teams/openers.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

constexpr float SecondsOfCounting = 0.8f;

}  // namespace

// ---- the view ----

COMPONENT_FIELDS(EventBattleResultsViewController) = {
    FIELD(_background),   FIELD(_bigTitle),       FIELD(_levelInfo),       FIELD(_outcome),
    FIELD(_waitingText),  FIELD(_killScore),      FIELD(_matchBonus),      FIELD(_timeBonus),
    FIELD(_healthBonus),  FIELD(_revivesPenalty), FIELD(_totalScore),      FIELD(_skipAnimationsButton),
    FIELD(_replayButton), FIELD(_continueButton), FIELD(_rewardsPanel),    FIELD(_noRewards),
    FIELD(_newHighScore), FIELD(_scores),         FIELD(_waitingIndicator)};

void EventBattleResultsViewController::Prepare(EventBattleResultsActivity& activity,
                                               const QuestBattleResult& battleResult) {
    // After a defeat the list is empty whatever the result holds, and the text for no rewards
    // appears instead.
    const auto rewards = battleResult.IsVictory ? battleResult.Rewards : std::vector<EntityIdWithAmount>();
    _noRewards->SetActive(rewards.empty());
    _rewardsPanel->InitRewards(rewards);
    _outcome->SetKey(battleResult.IsVictory ? "battleresults.victory.title" : "battleresults.defeat.title");
    Owner().Find("Party")->SetActive(battleResult.IsVictory);
    Owner().Find("Glum")->SetActive(!battleResult.IsVictory);
    ShowLevel(activity, battleResult);

    // Leaving is held back until PopulateScores() or ShowScoreIsLate() enables the buttons again.
    EnableButtons(false);
    _waitingText->SetKey("events.score.waiting");
    _waitingIndicator->SetActive(true);
    _scores->SetActive(false);
    _skipAnimationsButton->Owner().SetActive(true);
    _skipAnimationsButton->OnClick = [this] { _rewardsPanel->FinalizeAnimations(); };
    // The handlers keep a reference to the activity, so it has to outlive this view's buttons.
    _continueButton->OnClick = [&activity] { activity.Continue(); };
    _replayButton->OnClick = [&activity] { activity.Replay(); };
}

void EventBattleResultsViewController::ShowLevel(EventBattleResultsActivity& activity,
                                                 const QuestBattleResult& battleResult) {
    const LevelId& level = Present(battleResult.LevelId);
    // The line can be null, for a level the configuration doesn't know. The looks are then asked
    // for with an empty origin, the title becomes the general one and the difficulty is left out.
    const QuestLineConfiguration* line =
        activity.Manager().ProgressManager().CurrentProgress().Config->Quests->GetQuestLineConfiguration(level);
    const auto looks = EventsClientConfiguration::GetEventClientData(line ? line->EventOrigin : "");
    _background->SetSprite(looks->Background);
    _bigTitle->Show(line ? Language::GetQuestNameKey(line->Id) : "quests.title", *looks);
    const std::string difficulty = line ? Language::GetEventDifficultyKey(line->Difficulty) : "";
    // The index counts from 0, so index 4 is shown as stage 5. A difficulty, where there is one,
    // goes in front with a dash between them.
    const std::string stage = Language::GetText("levelname", level.Index + 1, false);
    _levelInfo->SetText(difficulty.empty() ? stage : Language::GetText(difficulty) + " - " + stage);
}

void EventBattleResultsViewController::EnableButtons(bool enabled) {
    _continueButton->SetInteractable(enabled);
    _replayButton->SetInteractable(enabled);
}

void EventBattleResultsViewController::StartRewardsAnimations() {
    // The callback holds a handle to the button instead of the view, and tests it, because the
    // animations may end after the button is gone.
    _rewardsPanel->AnimateRewards([skip = _skipAnimationsButton] {
        if (skip) skip->Owner().SetActive(false);
    });
}

void EventBattleResultsViewController::PopulateScores(const EventBattleScore& battleScore, int32_t totalScore,
                                                      bool isNewHighScore, bool eventIsOver) {
    const int32_t penalty = battleScore.RevivesUsedPenalty();
    _killScore->SetText(Language::FormattedBigNumber(battleScore.KillScore));
    _matchBonus->SetText(Language::FormattedBigNumber(battleScore.MatchBonus()));
    _timeBonus->SetText(Language::FormattedBigNumber(battleScore.TimeBonus()));
    _healthBonus->SetText(Language::FormattedBigNumber(battleScore.HealthRemainingBonus()));
    // No penalty is shown as a dash in the default colour, so that the warning colour stands out
    // when revives did cost points.
    _revivesPenalty->SetText(penalty == 0 ? "-" : Language::FormattedBigNumber(penalty));
    _revivesPenalty->SetColor(penalty == 0 ? TextColor::Default : TextColor::ResourceUnavailable);
    // One badge serves two messages, and the end of the event wins over a record. The sound below
    // looks at the record alone, so a record in an ended event still gets the richer one.
    _newHighScore->SetActive(isNewHighScore || eventIsOver);
    _newHighScore->GetInDescendants<StyledText>()->SetKey(eventIsOver ? "events.ended" : "events.score.record");
    _waitingIndicator->SetActive(false);
    _scores->SetActive(true);
    EnableButtons(true);
    ZorAudio::PlaySound(isNewHighScore ? "ui_collect_valuable" : "ui_counter");
    // The total counts up from 0 with the phase. The product is taken in double because a float
    // can't hold each whole number above 16,777,216: a total of 20,000,001 would end as
    // 20,000,000.
    BehaviourExtension::StartTask(*this, Task::SoftTween(SecondsOfCounting, [this, totalScore](float phase) {
        _totalScore->SetText(Language::FormattedBigNumber(std::llround(totalScore * static_cast<double>(phase))));
    }));
}

// The waiting indicator stays on, as the score is still looked for. If it comes while the screen
// is active, PopulateScores() replaces this text with the numbers.
void EventBattleResultsViewController::ShowScoreIsLate() {
    _waitingText->SetKey("events.score.late");
    EnableButtons(true);
}

// ---- the screen ----

COMPONENT_FIELDS(EventBattleResultsActivity) = {INJECT(_questManager)};

void StartEventBattleResults(ActivityManager& screens, std::shared_ptr<const QuestBattleResult> battleResult,
                             std::shared_ptr<const LevelUpEvent> levelUpData) {
    EventBattleResultsActivity& screen = screens.Screen<EventBattleResultsActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(battleResult, levelUpData); });
}

void EventBattleResultsActivity::Prepare(std::shared_ptr<const QuestBattleResult> battleResult,
                                         std::shared_ptr<const LevelUpEvent> levelUpData) {
    InstantiateView(_view);
    _battleResult = std::move(battleResult);
    _levelUpData = std::move(levelUpData);
    // The waiting state is set anew for each battle, and the clock for a late score starts here,
    // before the screen is entered.
    _waitingForScore = true;
    _isNewHighScore = _mayLeave = false;
    _waitingSince = TimeProvider::Instance().UnscaledTimeSinceStartup();
    _view->Prepare(*this, *_battleResult);
}

void EventBattleResultsActivity::Enter() {
    Activity::Enter();
    _view->StartRewardsAnimations();
    // The event carries no result to the caller, so it leaves a flag that CheckForResults() reads
    // after applying the score. The subscription lasts from Enter() to Leave().
    _highScore = Manager().ProgressManager().OnNewEventHighscoreAchieved.Subscribe(
        [this](const auto&) { _isNewHighScore = true; });
}

void EventBattleResultsActivity::Leave() {
    _highScore = {};
    Activity::Leave();
}

void EventBattleResultsActivity::OnFrame() {
    // _waitingForScore stays true after the score has been declared late, so the check below keeps
    // running until a matching one is found.
    if (Status != ActivityStatus::Active || !_waitingForScore) return;
    CheckForResults();
    // _mayLeave is also set by a score found just above, which keeps the late notice from
    // following the numbers. Once the notice has been given, the flag keeps it from being
    // repeated.
    if (_mayLeave || TimeProvider::Instance().UnscaledTimeSinceStartup() - _waitingSince < SecondsToWaitForScore)
        return;
    _mayLeave = true;
    _view->ShowScoreIsLate();
}

// The late score of another level is applied, but not shown.
void EventBattleResultsActivity::CheckForResults() {
    constexpr PendingOperationType Score = PendingOperationType::ApplyEventQuestBattleResult;
    GameProgressManager& progress = Manager().ProgressManager();
    // While progress can't be modified the operations stay pending, and the next frame tries
    // again.
    if (!progress.CanModifyProgress() || !progress.HasPendingOperationsOfType(Score)) return;
    // Reset right before applying, so that a record reported earlier is not credited to this
    // score.
    _isNewHighScore = false;
    const auto applied = progress.ApplyMatchingPendingOperations(
        [](const PendingOperation& pending) { return pending.OperationType() == Score; });
    // The list has at least one entry, because a pending operation of this type was found above,
    // and the filter lets no other type through. If several were waiting, all are applied but only
    // the last is considered for display.
    const auto& newest = dynamic_cast<const ApplyEventQuestBattleScoreOperation&>(*applied.back());
    // Both the quest line and the index within it must match, as either alone could belong to
    // another battle. A return here leaves _waitingForScore set, so the screen goes on waiting for
    // its own score.
    if (!newest.Score || newest.Score->ActiveQuestLineId != _battleResult->ActiveQuestLineId ||
        newest.Score->QuestIndex != _battleResult->LevelId->Index)
        return;
    _waitingForScore = false;
    _mayLeave = true;
    _view->PopulateScores(*newest.Score, newest.TotalScore, _isNewHighScore, newest.EventIsOver);
}

// Back counts as handled in either case: before leaving is allowed it does nothing, afterwards it
// acts like the continue button.
bool EventBattleResultsActivity::HandleBackAction() {
    if (_mayLeave) Continue();
    return true;
}

void EventBattleResultsActivity::Continue() {
    if (!_levelUpData) return StartQuestActivity();
    // The exchange empties _levelUpData as it hands it over, so a second call goes straight to the
    // quest map instead of showing the same level-up again.
    StartLevelUpActivity(Manager(), std::exchange(_levelUpData, nullptr), [this] { StartQuestActivity(); });
}

void EventBattleResultsActivity::StartQuestActivity() {
    const int32_t lineId = _battleResult->ActiveQuestLineId;
    const GameProgress& progress = Manager().ProgressManager().CurrentProgress();
    const std::optional<std::string> eventId = progress.Quests->GetEventOrigin(lineId);
    // Without an origin there is no event to return to, so the player lands on the base.
    if (!eventId) {
        Logging::LogWarning("Got no eventOrigin for ActiveQuestLineId=" + std::to_string(lineId) +
                            ", bailing out to base view");
        return StartBaseActivity(Manager());
    }
    const auto* line = progress.Config->Quests->GetQuestLineConfiguration(_battleResult->LevelId.value());
    // A line that the configuration lacks gives None, and the event is still opened.
    const QuestLineDifficulty difficulty = line ? line->Difficulty : QuestLineDifficulty::None;
    // The qualifier is needed: inside this class the plain name finds the member function, which
    // takes no arguments. The event screen is started from the callback, which copies the id and
    // difficulty because these locals end with this call.
    morvik::StartQuestActivity(Manager(),
                               [this, eventId, difficulty] { StartEventActivity(Manager(), *eventId, difficulty); });
}

// The event may have ended during the battle.
void EventBattleResultsActivity::Replay() {
    // An expired line can't be played again, so the button then does what Continue does, including
    // a level-up that is still to be shown.
    if (_questManager->IsQuestlineExpired(_battleResult->ActiveQuestLineId)) return Continue();
    StartTeamEditingForReplayEventQuestActivity(Manager(), *_battleResult->LevelId, _battleResult->ActiveQuestLineId);
}

}  // namespace morvik
