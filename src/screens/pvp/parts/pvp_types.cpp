/*
 * Registers what raids and tournaments add to the application: component types, client data files,
 * screens, dialogs and the handlers that present pending operations. RegisterPvpTypes is the
 * single way in. The handlers above it turn an operation into a screen or dialog, mostly through
 * the functions of openers.h, and receive it as the base class, so the type each is registered
 * under decides which cast is valid.
 */
#include "client/events/leaderboard_manager.h"
#include "engine/assets/data_file.h"
#include "engine/scene/fields.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/pvp/battle/defense_results.h"
#include "screens/pvp/battle/pvp_battle_results.h"
#include "screens/pvp/battle/raid_opponent.h"
#include "screens/pvp/openers.h"
#include "screens/pvp/parts/player_panels.h"
#include "screens/pvp/parts/pvp_view.h"
#include "screens/pvp/parts/raid_result_item.h"
#include "screens/pvp/parts/raid_tier_selector.h"
#include "screens/pvp/raids/raids_activity.h"
#include "screens/pvp/raids/raids_view.h"
#include "screens/pvp/raids/season_dialogs.h"
#include "screens/pvp/raids/tournament_dialogs.h"
#include "screens/pvp/raids/tournament_page.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// The comma fold calls Register once for each type, in the order of the list.
template <class... Types>
void RegisterPvpComponents() {
    (engine::ComponentType::Register<Types>(), ...);
}

// Not over the result of the player's own raid: the raids screen, which follows it, tells of them.
void PresentDefenses(ActivityManager& manager, const PendingOperation&) {
    // The activity is compared by address with the manager's own instance of the battle results
    // screen. Whether anything was shown is not needed here, so the returned bool is dropped.
    if (manager.CurrentActivity() != &manager.Screen<PvpBattleResultsActivity>()) ShowDefenseResultsIfNeeded(manager);
}

void PresentSeasonRewards(ActivityManager& manager, const PendingOperation& operation) {
    // This comes before the dialog opens, so that whatever is shown from then on finds the season
    // leaderboard already expired.
    Leaderboards().ExpireSeasonLeaderboard();
    // The cast is unchecked. It relies on this handler being registered for ApplyPvpSeasonRewards
    // alone; under another type it would read the wrong object.
    ShowRaidSeasonEndedDialog(manager, static_cast<const ApplyRaidSeasonRewardsPendingOperation&>(operation));
}

void PresentTournamentRewards(ActivityManager& manager, const PendingOperation& operation) {
    StartPvpEventRewards(manager, static_cast<const ApplyPvpEventRewardsPendingOperation&>(operation));
}

}  // namespace

void RegisterPvpTypes() {
    // A new component class of this folder has to be added to one of these lists. The grouping has
    // no effect on the result: shared parts come first, then the raids screen's, then those around
    // a battle.
    RegisterPvpComponents<PvpView, PlayerProfileInfo, TeamStrip, RaidTournamentDefeatsCounter, RaidResultItemView,
                          RaidTierItem, RaidTierSelector, RaidSeasonTimer>();
    RegisterPvpComponents<RaidsViewController, TournamentPage, PvpEventLeaderboardPreviewList, PvpEventHistoryEntry>();
    RegisterPvpComponents<RaidOpponentViewController, PvpBattleResultsViewController,
                          PvpEventBattleResultsViewController, DefenseResultsViewController>();
    // RaidTierClientConfiguration carries the title and border colours that a tier card takes on
    // in RaidTierItem.
    engine::DataFile::Register<RaidTierClientConfiguration>();
    engine::DataFile::Register<RaidTournamentClientConfiguration>();

    ScreenTable::AddScreen<RaidsActivity>();
    ScreenTable::AddScreen<RaidOpponentActivity>();
    ScreenTable::AddScreen<PvpBattleResultsActivity>();
    ScreenTable::AddScreen<PvpEventBattleResultsActivity>();
    ScreenTable::AddScreen<DefenseResultsActivity>();
    ScreenTable::AddDialog<RaidSeasonStartedDialog>();
    ScreenTable::AddDialog<RaidSeasonEndedDialog>();
    ScreenTable::AddDialog<RaidSeasonRewardsDialog>();
    ScreenTable::AddDialog<PvpEventHistoryDialog>();
    ScreenTable::AddDialog<PvpEventLootTableDialog>();
    ScreenTable::AddDialog<PvpEventRulesDialog>();

    // The pairs of type and handler must agree with the casts above: the handlers for season and
    // tournament rewards each expect one concrete operation class, while PresentDefenses ignores
    // its operation and can take any.
    ScreenTable::AddPendingOperation(PendingOperationType::ApplyPvpBattleResult, PresentDefenses);
    ScreenTable::AddPendingOperation(PendingOperationType::ApplyPvpSeasonRewards, PresentSeasonRewards);
    ScreenTable::AddPendingOperation(PendingOperationType::PvpEventRewards, PresentTournamentRewards);
}

}  // namespace morvik
