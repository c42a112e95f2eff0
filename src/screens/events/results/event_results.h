/*
 * Declares two pairs of view and activity for final event results, each built on a shared base.
 * The base view owns the widgets that both have in common, and the derived views add scores, ranks
 * and the choice of rewards. Each activity creates its view in Prepare and has it show the rewards
 * in Enter, in that order. Views keep copies of the results, since they need them after Prepare
 * has returned.
 */
#pragma once

#include <string>
#include <vector>

#include "rules/events/event_operations.h"
#include "rules/events/events_state.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class Image;
}
class AnimatedRewardsList;
class CustomButton;
class EventScene;
class EventTitle;
class StyledText;
class Tabs;

// The tab of the best rank; of equal ones the first, and unranked loses to all.
TabType DetermineInitialTab(const EventResults& results);

// What both final results show: the event's head, the rewards, which were granted before, and the way out.
class EventOutcomeView : public engine::Component {
protected:
    // Protected and not virtual: each derived view offers a Prepare with its own data and calls
    // this one from it.
    void Prepare(Activity& activity, const std::string& eventId);
    void ShowRewards(const std::vector<EntityIdWithAmount>& rewards, bool skipToEnd);
    void OnEnabled() override;

private:
    engine::Handle<engine::Image> _background;
    engine::Handle<EventTitle> _bigTitle;
    engine::Handle<EventScene> _scene;
    engine::Handle<AnimatedRewardsList> _rewardsPanel;
    // Active exactly when the last list of rewards was empty.
    engine::Handle<engine::Object> _noRewards;
    engine::Handle<CustomButton> _dismissButton;

    COMPONENT(EventOutcomeView, engine::Component)
};

// Shows one difficulty at a time and swaps score, rank and rewards when the tab changes.
class EventResultsViewController : public EventOutcomeView {
public:
    void Prepare(Activity& activity, const std::string& eventId, const EventResults& results);
    void ShowFirstResult();  // once it is shown

private:
    void OnTabSwitched(TabType tab);
    void InitEventResults(QuestLineDifficulty difficulty);

    engine::Handle<Tabs> _tabs;
    engine::Handle<StyledText> _score, _rank, _rewardsTitle, _resultsTitle;
    // The source for every tab switch, so it must be set before the first one.
    EventResults _results;
    // None while the event has several difficulties, which is also what makes the tabs visible.
    QuestLineDifficulty _singleDifficulty = QuestLineDifficulty::None;
    // Its handler captures this, so it is kept as a member and goes when the view goes.
    Subscription _tabSwitched;

    COMPONENT(EventResultsViewController, EventOutcomeView)
};

// Has no tabs: all texts are set once in Prepare, and just the rewards wait until the screen is
// entered.
class AllianceEventResultsView : public EventOutcomeView {
public:
    void Prepare(Activity& activity, const ApplyAllianceEventFinalResultsPendingOperation& results);
    // The qualified call is needed, as this overload hides the base's. True skips the reveal to
    // its end, unlike for the player's own results.
    void ShowRewards() { EventOutcomeView::ShowRewards(_rewards, true); }  // once it is shown

private:
    engine::Handle<StyledText> _allianceScore, _allianceRank, _personalScore, _globalRank;
    // The player's and the alliance's rank rewards in one list, joined in Prepare and kept until
    // ShowRewards.
    std::vector<EntityIdWithAmount> _rewards;

    COMPONENT(AllianceEventResultsView, EventOutcomeView)
};

// Leaves Name, Prepare and the view to the derived screens, and gives them one way of closing.
class EventOutcomeActivity : public Activity {
public:
    bool IsFullScreen() const override { return true; }
    bool HandleBackAction() override;  // as the button, but without its wait
};

class EventResultsActivity : public EventOutcomeActivity {
public:
    std::string Name() const override { return "EventResults"; }
    void Prepare(const std::string& eventId, const EventResults& results);
    void Enter() override;

private:
    engine::Handle<EventResultsViewController> _view;

    COMPONENT(EventResultsActivity, Activity)
};

class AllianceEventResultsActivity : public EventOutcomeActivity {
public:
    std::string Name() const override { return "AllianceEventResults"; }
    void Prepare(const ApplyAllianceEventFinalResultsPendingOperation& results);
    void Enter() override;

private:
    engine::Handle<AllianceEventResultsView> _view;

    COMPONENT(AllianceEventResultsActivity, Activity)
};

}  // namespace morvik
