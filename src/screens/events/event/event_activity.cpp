/*
 * Drives the screen of one event, from its running time into its aftermath. ResolveEvent must pick
 * the event before Prepare runs, because the mode, the quest lines and the view all depend on
 * _currentEvent. While the screen is entered, each quest update and each tick leads to
 * RefreshQuests, which takes final results, reopens the screen in the aftermath, closes it or
 * offers the difficulties again. The map from difficulty to active quest line links the view's
 * chosen tab to the levels, story and score limits.
 */
#include "screens/events/event/event_activity.h"

#include "client/alliance/alliance_manager.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/debug_manager.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event/event_view.h"
#include "screens/events/openers.h"
#include "screens/map/openers.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/teams/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(EventActivity) = {INJECT(_questManager), INJECT(_leaderboardManager), INJECT(_allianceManager)};

const GameProgress& EventActivity::CurrentProgress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}

bool EventActivity::IsAftermath() const {
    // The window includes the second of the end but not its last bound: with an end at 1000 and a
    // duration of 100, it holds from 1000 to 1099. The player must be eligible as well.
    const int64_t sinceEnd = GameTime::ServerTimeSeconds() - _currentEvent.EndTime();
    return sinceEnd >= 0 && sinceEnd < _questManager->EventsConfig().EventClientAftermathDurationSeconds &&
           _currentEvent.IsPlayerEligible(_allianceManager->AllianceJoined());
}

// ---- moves ----

void StartEventActivity(ActivityManager& screens, const std::string& eventId,
                        QuestLineDifficulty initialTabDifficulty) {
    EventActivity& screen = screens.Screen<EventActivity>();
    // An event that can't be resolved sends the player to the quest screen instead. The event
    // screen is not pushed then.
    if (!screen.ResolveEvent(eventId)) return StartQuestActivity(screens);
    screens.PushActivity(screen, [&] { screen.Prepare(initialTabDifficulty); });
}

bool EventActivity::ResolveEvent(const std::string& eventId) {
    const GenericEventDefinition* event = nullptr;
    const ChallengeEventState* state = nullptr;
    const auto hasId = [&](const GenericEventDefinition& candidate) { return candidate.Id == eventId; };
    const bool known =
        CurrentProgress().Events->TryGetOngoingEventAndState(hasId, "event with Id=" + eventId, event, state);
    // Without a definition nothing has been changed yet, so the screen keeps its former event.
    if (!event) return false;
    // The same id with another start time is a new run, so its lines and score start afresh.
    // Reopening the same run keeps both, which the aftermath relies on.
    if (event->Id != _currentEvent.Id || event->StartTime() != _currentEvent.StartTime()) {
        _difficultyToQuestLineId.clear();
        _allianceCombinedScore = 0;
    }
    // Must come before the return, since IsAftermath() reads _currentEvent.
    _currentEvent = *event;
    return known || IsAftermath();  // whoever took no part may have no state left, but can still read the ranking
}

// In the aftermath the lines are gone; their ids are kept for a last story.
void EventActivity::Prepare(QuestLineDifficulty initialTabDifficulty) {
    InstantiateView(_view);
    _leaderboardManager->InvalidatePersonalEventRankingCache();
    // The mode is fixed here until the next Prepare. RefreshQuests notices the end of the event by
    // comparing it with a fresh IsAftermath().
    _aftermathModeActive = IsAftermath();
    if (!_aftermathModeActive) MapQuestLines();
    _view->Prepare(*this, initialTabDifficulty);
}

void EventActivity::Enter() {
    // Clearing first keeps a second Enter from adding to the subscriptions of an earlier one.
    _whileEntered.clear();
    _whileEntered.push_back(_questManager->QuestsUpdated.Subscribe([this] { RefreshQuests(); }));
    _whileEntered.push_back(Manager().ProgressManager().OnTick.Subscribe([this] { RefreshQuests(); }));
    Activity::Enter();
    // Refreshing comes first because it may close the screen; the story and the rewards each check
    // the status again before they act.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        RefreshQuests();
        ShowEndStoryIfNeeded();
        CollectQuestLineRewardsIfNeeded();
    });
}

void EventActivity::Resume() {
    // Refreshes were skipped while the screen was not active, so this catches up. The end story is
    // looked for only on Enter.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] {
        RefreshQuests();
        CollectQuestLineRewardsIfNeeded();
    });
}

void EventActivity::Leave() {
    _whileEntered.clear();
    Activity::Leave();
}

void EventActivity::CloseAndShowEventFinished() {
    Close();
    Manager().ShowLightweightNotification("events.ended");
}

void EventActivity::ReopenInAftermath() {
    // The new start waits for the close to finish. It resolves the event anew, so Prepare sets the
    // aftermath mode, and None leaves the chosen tab as it was.
    Close([this] { StartEventActivity(Manager(), _currentEvent.Id, QuestLineDifficulty::None); });
}

// Whoever waits for them here need not go to the base.
void EventActivity::TakeFinalResults() {
    if (!Manager().ProgressManager().CanModifyProgress()) return;
    Manager().ProgressManager().ApplyMatchingPendingOperations([this](const PendingOperation& pending) {
        // A cast gives null for any other kind of operation, so only personal or alliance results
        // that carry this event's id match.
        const auto* own = dynamic_cast<const ApplyEventFinalResultsPendingOperation*>(&pending);
        const auto* shared = dynamic_cast<const ApplyAllianceEventFinalResultsPendingOperation*>(&pending);
        return (own && own->EventId == _currentEvent.Id) || (shared && shared->EventId == _currentEvent.Id);
    });
}

// ---- its lines ----

bool EventActivity::MapQuestLines() {
    // Starts from an empty map and keeps the old one for the comparison below, so lines that have
    // vanished count as a change too.
    const auto before = std::exchange(_difficultyToQuestLineId, {});
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
        // Stores the id of the active line, not of its configuration. If two lines share a
        // difficulty, the later one wins.
        if (config.EventOrigin == _currentEvent.Id) _difficultyToQuestLineId[config.Difficulty] = line.Id;
    }
    const std::shared_ptr<const LogicConfiguration> rules = CurrentProgress().Config;
    // The exchange must stay on the left of the ||, or a changed map would skip it and the new
    // rules would be reported again next time. Rules are compared by pointer, and holding the old
    // ones keeps their address from being reused.
    return std::exchange(_shownRules, rules) != rules || _difficultyToQuestLineId != before;
}

// Under a dialog it waits for its resume.
void EventActivity::RefreshQuests() {
    if (Status != ActivityStatus::Active || !Manager().ProgressManager().HasValidGameProgress()) return;
    if (_aftermathModeActive) return TakeFinalResults();
    // Has to precede the check for missing lines, which would close a challenge event with a
    // notification instead of showing its ranking.
    if (IsAftermath() && EventTypeUtils::IsChallengeEvent(_currentEvent.Type)) return ReopenInAftermath();
    const bool changed = MapQuestLines();
    if (_difficultyToQuestLineId.empty() || !_currentEvent.IsActive(GameTime::ServerTimeSeconds()))
        return CloseAndShowEventFinished();
    // Offering switches the difficulty tab again, so it is done only on a change and not on every
    // tick.
    if (changed) _view->OfferDifficulties();
}

// A difficulty without a line gives NoQuestLineId, not an error.
int32_t EventActivity::LineIdOf(QuestLineDifficulty difficulty) const {
    const auto found = _difficultyToQuestLineId.find(difficulty);
    return found == _difficultyToQuestLineId.end() ? QuestLineConfiguration::NoQuestLineId : found->second;
}

int32_t EventActivity::SelectedQuestLineId() const { return LineIdOf(_view->CurrentQuestLineDifficulty()); }

const ActiveQuestLine* EventActivity::SelectedLine() const {
    return _questManager->GetActiveQuestLine(SelectedQuestLineId());
}

const QuestLineConfiguration* EventActivity::SelectedLineConfiguration() const {
    return _questManager->GetActiveQuestLineConfiguration(SelectedQuestLineId());
}

// Only levels that are scored are played again.
void EventActivity::StartQuest(int32_t activeQuestLineId, int32_t index) {
    const QuestLineProgress* progress = CurrentProgress().Quests->GetProgress(activeQuestLineId);
    if (!progress || _questManager->IsQuestlineExpired(activeQuestLineId)) return;
    // With NextQuestIndex at 3, a seasonal event refuses levels 0 to 2; other kinds let them be
    // played again.
    if (_currentEvent.Type == EventType::Seasonal && index < progress->NextQuestIndex) return;
    const LevelId& level = _questManager->GetActiveQuestLineConfiguration(activeQuestLineId)->Quests.at(index).Level.Id;
    StartTeamEditingForEventQuestActivity(Manager(), level, activeQuestLineId,
                                          GetQuestLevelElementProperties(Manager(), level));
}

// ---- the end of a line: its story, and at the next entry its rewards ----

void EventActivity::ShowEndStoryIfNeeded() {
    if (Status != ActivityStatus::Active) return;
    const QuestLineProgress* progress = CurrentProgress().Quests->GetProgress(SelectedQuestLineId());
    // Without progress the line is null too, so the test below stops before it touches progress.
    const QuestLineConfiguration* line = progress ? CurrentProgress().Config->Quests->LineOf(*progress) : nullptr;
    if (!line || progress->EndStoryShown || !progress->IsCompleted(*line)) return;
    const auto& story = Manager().Screen<QuestActivity>().ClientConfiguration().GetQuestLineClientData(*line).EndStory;
    // A line with no story, or with stories skipped, is still concluded, at once.
    if (story.empty() || DebugManager::SkipStories) return ConcludeQuestLines();
    AdvanceStorySequence(Manager(), {story.begin(), story.end()}, [this] {
        // Concluding comes before the event is opened again, as its Enter will look for an end
        // story once more. The quest screen is opened first, with the event on top of it.
        ConcludeQuestLines();
        StartQuestActivity(Manager(),
                           [this] { StartEventActivity(Manager(), _currentEvent.Id, QuestLineDifficulty::None); });
    });
}

// The lines of an event share one story.
void EventActivity::ConcludeQuestLines() {
    const QuestsState& quests = *CurrentProgress().Quests;
    if (quests.HasProgress(SelectedQuestLineId()))
        Manager().ProgressManager().ConcludeQuestLine(quests.GetLinesOfSameRun(SelectedQuestLineId()));
}

// The quest screen below shows them.
void EventActivity::CollectQuestLineRewardsIfNeeded() {
    if (Status != ActivityStatus::Active || !Manager().ProgressManager().CanModifyProgress()) return;
    // The ids are copied to a list and the progress is read again for each, so collecting may
    // change the collection during the loop. Lines of other events are included.
    for (const int32_t id : CurrentProgress().Quests->QuestProgresses.Keys().ToList()) {
        if (CurrentProgress().Quests->CanCollectQuestLineRewards(id))
            Manager().ProgressManager().CollectQuestLineRewards(id);
    }
}

// ---- alliance events ----

void EventActivity::RequestAllianceEventRanking(std::function<void(const AllianceEventRankingResponse&)> onSuccess) {
    // The reply may arrive after the screen is gone, so a handle is checked instead of trusting a
    // raw pointer. The score is stored before onSuccess, which can then already ask what is
    // unlocked.
    const auto keepScore = [self = engine::Handle<EventActivity>(this),
                            onSuccess = std::move(onSuccess)](const AllianceEventRankingResponse& ranking) {
        if (!self) return;
        self->_allianceCombinedScore = ranking.CombinedScore;
        onSuccess(ranking);
    };
    // A failed request is ignored and leaves the last known score in place.
    _leaderboardManager->RequestAllianceEventRanking(keepScore, [](const std::string&) {});
}

bool EventActivity::EligibleForAllianceQuestBattle() const {
    // Joining at the very second of the start still counts.
    return _currentEvent.StartTime() >= _allianceManager->GetCurrentPlayerJoinedAt();
}

int32_t EventActivity::GetMinimumAllianceScoreForDifficulty(QuestLineDifficulty difficulty) const {
    const QuestLineConfiguration* line = _questManager->GetActiveQuestLineConfiguration(LineIdOf(difficulty));
    // A difficulty with no active line asks for a score of 0.
    return line ? line->MinimumAllianceScore : 0;
}

// Events without an alliance always pass. Otherwise, with a minimum of 500, a score of 499 fails
// and 500 passes, provided the player was a member at the start. The score is 0 until a ranking
// arrives, so lines with a positive minimum stay locked until then.
bool EventActivity::IsScoreReached(int32_t minimumAllianceScore) const {
    return !_currentEvent.RequiresAlliance() ||
           (_allianceCombinedScore >= minimumAllianceScore && EligibleForAllianceQuestBattle());
}

bool EventActivity::IsQuestLineUnlocked(const QuestLineConfiguration& line) const {
    return IsScoreReached(line.MinimumAllianceScore);
}

bool EventActivity::IsQuestLineDifficultyUnlocked(QuestLineDifficulty difficulty) const {
    return IsScoreReached(GetMinimumAllianceScoreForDifficulty(difficulty));
}

}  // namespace morvik
