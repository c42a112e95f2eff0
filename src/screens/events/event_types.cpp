/*
 * Makes the event and leaderboard classes known by registering their data files and components,
 * and by adding their screens, a dialog and two handlers to the screen table. The handlers turn a
 * pending operation that carries final results into a results screen, and open nothing when there
 * is nothing to show.
 */
#include "screens/events/event_types.h"

#include "client/events/leaderboard_manager.h"
#include "rules/events/event_operations.h"
#include "rules/state/pending_operation_type.h"
#include "screens/events/event/event_activity.h"
#include "screens/events/event/event_view.h"
#include "screens/events/event_client_data.h"
#include "screens/events/leaderboards/leaderboard_activity.h"
#include "screens/events/openers.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "screens/events/parts/event_rewards_tier_view.h"
#include "screens/events/parts/event_started_dialog.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/events/parts/seasonal_decoration.h"
#include "screens/events/parts/sliding_panels.h"
#include "screens/events/results/event_battle_results.h"
#include "screens/events/results/event_results.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// The cast is to a reference, so an operation of another class throws std::bad_cast instead of
// giving null.
void ShowEventResults(ActivityManager& manager, const PendingOperation& operation) {
    const auto& results = dynamic_cast<const ApplyEventFinalResultsPendingOperation&>(operation);
    // With no result for any difficulty, no screen is opened and the operation passes unseen.
    if (results.DifficultyToResult.Count() > 0)
        StartEventResultsActivity(manager, results.EventId, results.DifficultyToResult);
}

void ShowAllianceEventResults(ActivityManager& manager, const PendingOperation& operation) {
    const auto& results = dynamic_cast<const ApplyAllianceEventFinalResultsPendingOperation&>(operation);
    // The player's own score decides: with 0 points nothing opens, whatever the alliance has
    // reached.
    if (results.PersonalScore > 0) StartAllianceEventResultsActivity(manager, results);
}

}  // namespace

// A new component, data file or screen for events needs its own line here, under the call that
// fits its kind.
void RegisterEventTypes() {
    using engine::ComponentType;
    // Both classes are registered although one derives from the other, because
    // EventsClientConfiguration asks for files by the class it wants.
    engine::DataFile::Register<RecurringEventClientData>();
    engine::DataFile::Register<SeasonalEventClientData>();
    ComponentType::Register<AllianceEventResultsView>();
    ComponentType::Register<AlliancesLeaderboardEntry>();
    ComponentType::Register<ChestButton>();
    ComponentType::Register<DynamicRewardsEntry>();
    ComponentType::Register<EventAftermathButton>();
    ComponentType::Register<EventBattleResultsViewController>();
    ComponentType::Register<EventCountdown>();
    ComponentType::Register<EventResultsViewController>();
    ComponentType::Register<EventRewardsTierView>();
    ComponentType::Register<EventScene>();
    ComponentType::Register<EventTabButton>();
    ComponentType::Register<EventTitle>();
    ComponentType::Register<EventView>();
    ComponentType::Register<LeaderboardItemView>();
    // This one is no widget: it sends the requests for the boards and keeps some of the answers,
    // and it is registered as a component like the rest.
    ComponentType::Register<LeaderboardManager>();
    ComponentType::Register<LeaderboardViewController>();
    ComponentType::Register<RankBadge>();
    ComponentType::Register<ScrollReferences>();
    ComponentType::Register<SeasonalDecoration>();
    ComponentType::Register<SlidingPanels>();
    ScreenTable::AddScreen<AllianceEventResultsActivity>();
    ScreenTable::AddScreen<EventActivity>();
    ScreenTable::AddScreen<EventBattleResultsActivity>();
    ScreenTable::AddScreen<EventResultsActivity>();
    ScreenTable::AddScreen<LeaderboardActivity>();
    ScreenTable::AddDialog<EventStartedDialog>();
    // Type and handler must be paired rightly, since each handler casts to the one operation class
    // it expects. Swapping the two would compile and then throw when results are pending.
    ScreenTable::AddPendingOperation(PendingOperationType::ApplyEventFinalResults, ShowEventResults);
    ScreenTable::AddPendingOperation(PendingOperationType::ApplyAllianceEventFinalResults, ShowAllianceEventResults);
}

}  // namespace morvik
