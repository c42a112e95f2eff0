/*
 * Fills and opens two screens with final event results, one for the player's own results by
 * difficulty and one for an alliance. A Start function fetches the screen and hands PushResults a
 * callback, which runs Prepare; this creates the view and fills in all that can stand still. Enter
 * then starts the rewards, so Prepare has to come first, or there is no view to show them. Both
 * views share a base that sets the event's head, the rewards list and the dismiss button, and both
 * screens close through the same back action.
 */
#include "screens/events/results/event_results.h"

#include <climits>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/events/event_client_data.h"
#include "screens/events/openers.h"
#include "screens/events/parts/event_widgets.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/push_results.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

namespace {

constexpr float SecondsBeforeDismissing = 2;

// Event types without a title of their own fall through to the general one, so a new type works
// before it gets its own text.
const char* ResultsTitleOf(EventType type) {
    switch (type) {
        case EventType::RecurringMercenary: return "events.result_mercenary.title";
        case EventType::RecurringMasterwork: return "events.result_masterwork.title";
        case EventType::RecurringZombie: return "events.result_zombie.title";
        case EventType::RecurringMusic: return "events.result_music.title";
        default: return "events.result.title";
    }
}

// Scores of 0 and below become a dash; 1 is the first to be shown as a number.
std::string ScoreOrDash(int32_t score) { return score < 1 ? "-" : Language::FormattedBigNumber(score); }

}  // namespace

// For example, ranks of 0 on easy, 40 on medium and 12 on hard compare as INT_MAX, 40 and 12, so
// the hard tab opens. With no results at all, best stays null and the easy tab opens.
TabType DetermineInitialTab(const EventResults& results) {
    // A rank below 1 means unranked. As a plain number it would beat first place, so it is moved
    // behind every real rank.
    const auto placeOf = [](const EventResult& result) { return result.FinalRank < 1 ? INT_MAX : result.FinalRank; };
    const EventResult* best = nullptr;
    for (const EventResult& result : results.Values()) {
        // The strict comparison keeps the earlier result on a tie, also when all are unranked and
        // each counts as INT_MAX.
        if (!best || placeOf(result) < placeOf(*best)) best = &result;
    }
    if (best && best->Difficulty == QuestLineDifficulty::EventHard) return TabType::EventsHard;
    return best && best->Difficulty == QuestLineDifficulty::EventMedium ? TabType::EventsMedium : TabType::EventsEasy;
}

// ---- shared ----

COMPONENT_FIELDS(EventOutcomeView) = {FIELD(_background),   FIELD(_bigTitle),  FIELD(_scene),
                                      FIELD(_rewardsPanel), FIELD(_noRewards), FIELD(_dismissButton)};

void EventOutcomeView::Prepare(Activity& activity, const std::string& eventId) {
    const auto looks = EventsClientConfiguration::GetEventClientData(eventId);
    _background->SetSprite(looks->Background);
    _bigTitle->Show(Language::GetEventNameKey(eventId), *looks);
    _scene->Show(*looks);
    // The button takes the same path as the back key, so sound and closing stay in one place. The
    // activity is captured by reference and must outlive the button's use.
    _dismissButton->OnClick = [&activity] { activity.HandleBackAction(); };
}

// Keeps a tap meant for the previous screen from closing this one at once. It restarts each time
// the view is enabled.
void EventOutcomeView::OnEnabled() { _dismissButton->DisableTemporary(SecondsBeforeDismissing); }

// Runs again on every tab switch, so it has to replace the former state completely. InitRewards
// comes first because the reveal works on the items it has just set.
void EventOutcomeView::ShowRewards(const std::vector<EntityIdWithAmount>& rewards, bool skipToEnd) {
    _rewardsPanel->InitRewards(rewards);
    _rewardsPanel->RevealAllItems(skipToEnd);
    // Set in both directions: going from a difficulty without rewards to one with some has to hide
    // the notice again.
    _noRewards->SetActive(rewards.empty());
}

bool EventOutcomeActivity::HandleBackAction() {
    ZorAudio::PlaySound("ui_collect_valuable");
    Close();
    // True tells the caller that the back action has been dealt with here.
    return true;
}

// ---- the player's own ----

COMPONENT_FIELDS(EventResultsViewController) = {FIELD(_tabs), FIELD(_score), FIELD(_rank), FIELD(_rewardsTitle),
                                                FIELD(_resultsTitle)};

// Calls the base's Prepare by its full name, since this overload hides it.
void EventResultsViewController::Prepare(Activity& activity, const std::string& eventId, const EventResults& results) {
    EventOutcomeView::Prepare(activity, eventId);
    const EventType type = activity.Manager().ProgressManager().CurrentProgress().Config->Events->GetEventType(eventId);
    // A copy, because the tabs read the results long after the caller's reference may have gone.
    _results = results;
    _singleDifficulty = SingleDifficultyOf(type);
    _resultsTitle->SetKey(ResultsTitleOf(type));
    // None stands for an event with several difficulties. With a single one there is nothing to
    // choose, and the tabs are hidden.
    _tabs->Owner().SetActive(_singleDifficulty == QuestLineDifficulty::None);
    _tabs->Prepare({TabType::EventsEasy, TabType::EventsMedium, TabType::EventsHard});
    // Has to be in place before ShowFirstResult, which relies on this handler to fill in the first
    // tab.
    _tabSwitched = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
}

// With tabs, this sets no texts itself: SwitchTab leads to OnTabSwitched, which sets the title and
// the result. With one difficulty no tab is switched, so both are done here, under a title that
// names no difficulty.
void EventResultsViewController::ShowFirstResult() {
    if (_singleDifficulty == QuestLineDifficulty::None) return _tabs->SwitchTab(DetermineInitialTab(_results));
    _rewardsTitle->SetKey("events.result.rewards");
    InitEventResults(_singleDifficulty);
}

// Tabs other than hard and medium count as easy, the same fallback as in DetermineInitialTab.
void EventResultsViewController::OnTabSwitched(TabType tab) {
    using enum QuestLineDifficulty;
    const QuestLineDifficulty difficulty = tab == TabType::EventsHard     ? EventHard
                                           : tab == TabType::EventsMedium ? EventMedium
                                                                          : EventEasy;
    _rewardsTitle->SetKey("events.result.rewardtier", TextKey(Language::GetEventDifficultyKey(difficulty)));
    InitEventResults(difficulty);
}

// A difficulty the player has no result for is still a valid tab: it shows a dash for the score,
// rank 0 goes to RankTextOrDash, and the empty list brings up the notice of no rewards. An
// existing result with score 0 is formatted as a number, unlike in the alliance's view.
void EventResultsViewController::InitEventResults(QuestLineDifficulty difficulty) {
    const EventResult* result = _results.TryGetValue(difficulty);
    _score->SetText(result ? Language::FormattedBigNumber(result->FinalScore) : "-");
    _rank->SetText(RankTextOrDash(result ? result->FinalRank : 0));
    ShowRewards(result ? result->Rewards : std::vector<EntityIdWithAmount>(), false);
}

COMPONENT_FIELDS(EventResultsActivity) = {};

void EventResultsActivity::Prepare(const std::string& eventId, const EventResults& results) {
    InstantiateView(_view);
    _view->Prepare(*this, eventId, results);
}

void EventResultsActivity::Enter() {
    Activity::Enter();
    // Waits for Enter so that the reveal, which is not skipped here, plays once the screen is
    // entered and not while it is being prepared.
    _view->ShowFirstResult();
}

void StartEventResultsActivity(ActivityManager& screens, const std::string& eventId, const EventResults& results) {
    EventResultsActivity& screen = screens.Screen<EventResultsActivity>();
    // The callback captures references to this function's arguments, so it must have run by the
    // time PushResults returns.
    PushResults(screens, screen, [&] { screen.Prepare(eventId, results); });
}

// ---- an alliance's ----

COMPONENT_FIELDS(AllianceEventResultsView) = {FIELD(_allianceScore), FIELD(_allianceRank), FIELD(_personalScore),
                                              FIELD(_globalRank)};

void AllianceEventResultsView::Prepare(Activity& activity,
                                       const ApplyAllianceEventFinalResultsPendingOperation& results) {
    EventOutcomeView::Prepare(activity, results.EventId);
    _allianceScore->SetText(ScoreOrDash(results.AllianceScore));
    _allianceRank->SetText(RankTextOrDash(results.AllianceRank));
    _personalScore->SetText(ScoreOrDash(results.PersonalScore));
    _globalRank->SetText(RankTextOrDash(results.GlobalRank));
    // The assignment drops the rewards of an earlier Prepare, so nothing piles up when the view is
    // filled again.
    _rewards = results.PlayerRankRewards;
    // Both kinds go into one list, the player's first. Equal ids are not merged: two rewards for
    // the player and three for the alliance make five entries, even if an item occurs in both.
    _rewards.insert(_rewards.end(), results.AllianceRankRewards.begin(), results.AllianceRankRewards.end());
}

COMPONENT_FIELDS(AllianceEventResultsActivity) = {};

void AllianceEventResultsActivity::Prepare(const ApplyAllianceEventFinalResultsPendingOperation& results) {
    InstantiateView(_view);
    _view->Prepare(*this, results);
}

void AllianceEventResultsActivity::Enter() {
    Activity::Enter();
    _view->ShowRewards();
}

void StartAllianceEventResultsActivity(ActivityManager& screens,
                                       const ApplyAllianceEventFinalResultsPendingOperation& operation) {
    AllianceEventResultsActivity& screen = screens.Screen<AllianceEventResultsActivity>();
    // Captures by reference as well, so operation has to stay alive until screen.Prepare has run.
    PushResults(screens, screen, [&] { screen.Prepare(operation); });
}

}  // namespace morvik
