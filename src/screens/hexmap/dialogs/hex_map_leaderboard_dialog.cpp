/*
 * Shows either the alliance leaderboard or the rank rewards of the hex map, one difficulty at a
 * time. ShowHexMapLeaderboard calls UpdateContent before the dialog is shown, because OnEnabled
 * and the swaps read the activity and tabs stored there. Every change of tab begins a new panel
 * swap and raises _swaps, and the requests for rank and leaderboard remember that count. An answer
 * is used only while the dialog exists and the count is unchanged, so a slow answer cannot fill
 * the panel of a later tab.
 */
#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/events/parts/sliding_panels.h"
#include "screens/hexmap/dialogs/hex_map_dialogs.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/openers.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(HexMapLeaderboardDialog) = {FIELD(_tabs), FIELD(_subtitle), FIELD(_points), FIELD(_rank),
                                             FIELD(_panels)};

namespace {

// The position in this list is the difficulty number used for requests and rewards, so EventsEasy
// is 0 and EventsHard is 2. Reordering it changes which data each tab shows.
const std::vector<TabType> DifficultyTabs = {TabType::EventsEasy, TabType::EventsMedium, TabType::EventsHard};

}  // namespace

void ShowHexMapLeaderboard(ActivityManager& screens, HexMapActivity& activity, TabType contentTab) {
    HexMapLeaderboardDialog& dialog = screens.MakeDialog<HexMapLeaderboardDialog>();
    dialog.UpdateContent(activity, contentTab);
    screens.ShowDialog(contentTab == TabType::EventLeaderboard ? "leaderboard.topalliances" : "events.rewards.ranking",
                       dialog, DialogType::Normal);
}

void HexMapLeaderboardDialog::UpdateContent(HexMapActivity& screen, TabType contentTab) {
    const int32_t difficulty = screen.HexMapState()->Difficulty;
    _activity = &screen;
    _subtitle->SetKey("events.your_difficulty", Language::GetHexMapDifficultyKey(difficulty));
    _tabs->Prepare(DifficultyTabs);
    _currentContentTab = contentTab;
    // A difficulty outside 0 to 2 falls back to the first tab, so both -1 and 3 open EventsEasy
    // instead of indexing past the list.
    _currentDifficultyTab = DifficultyTabs[difficulty >= 0 && difficulty < std::ssize(DifficultyTabs) ? difficulty : 0];
}

// Its panels must be enabled before they can slide.
void HexMapLeaderboardDialog::OnEnabled() {
    _tabs->SwitchTab(_currentDifficultyTab);
    // Subscribed only after the initial SwitchTab, so that choice does not go through
    // OnDifficultySwitched. The delayed swap below fills the first panel, without a slide.
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnDifficultySwitched(tab); });
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { SwapContent(false, false); });
}

int32_t HexMapLeaderboardDialog::ShownDifficulty() const {
    return static_cast<int32_t>(std::ranges::find(DifficultyTabs, _currentDifficultyTab) - DifficultyTabs.begin());
}

void HexMapLeaderboardDialog::OnDifficultySwitched(TabType tab) {
    const TabType previous = std::exchange(_currentDifficultyTab, tab);
    // Tapping the current tab reloads it without animation. The direction follows the numeric
    // order of the TabType values: going to a lower one slides in from the left.
    SwapContent(tab != previous, previous >= tab);
}

void HexMapLeaderboardDialog::SwapContent(bool animate, bool fromLeft) {
    // Raised before any request is sent, so the requests below carry the new count and those of
    // the previous swap become stale.
    _swaps++;
    _panels->BeginSwap();
    const bool participating = ShownDifficulty() == _activity->HexMapState()->Difficulty;
    const bool showsRewards = _currentContentTab == TabType::EventRewards;
    _points->SetText(participating ? Language::FormattedBigNumber(_activity->HexMapState()->GetTotalPoints()) : "-");
    _rank->SetText("-");

    if (participating) {
        RequestOwnRank([=, this](int32_t rank) {
            // The leaderboard does not wait for the rank and has been added already, so here only
            // the rank label changes. Rewards are added and slid in at this point, once the rank
            // is known.
            if (!showsRewards) return;
            AddRewards(rank);
            _panels->SlideInNewContent(animate, fromLeft);
        });
        if (showsRewards) return;  // which tier is the alliance's is not known yet
    }
    showsRewards ? AddRewards(0) : AddLeaderboard();
    _panels->SlideInNewContent(animate, fromLeft);
}

// Without an answer the alliance is shown as unranked.
void HexMapLeaderboardDialog::RequestOwnRank(std::function<void(int32_t rank)> then) {
    const auto show = [self = engine::Handle(this), swap = _swaps, then](int32_t rank) {
        if (!self || self->_swaps != swap) return;
        self->_rank->SetText(RankTextOrDash(rank));
        then(rank);
    };
    // A failed request still runs the continuation, with rank 0, so the rewards panel appears even
    // then.
    _activity->RequestRanking([show](const AllianceRankingResponse& ranking) { show(ranking.Rank); },
                              [show](const std::string&) { show(0); });
}

void HexMapLeaderboardDialog::AddLeaderboard() {
    // Has to be asked before the callbacks touch this, since the dialog may be gone when the
    // answer comes.
    const auto isAwaited = [self = engine::Handle(this), swap = _swaps] { return self && self->_swaps == swap; };
    const auto show = [this, isAwaited](const TopAlliancesLeaderboardResponse& board) {
        if (!isAwaited()) return;
        HexMapActivity& screen = *_activity;
        const auto inspect = [&screen](int32_t allianceId) { screen.ShowInspectAllianceView(allianceId); };
        _panels->Newest().SetAllianceLeaderboardContent(
            MakeEventAllianceRows(board.TopAlliances, screen.Alliance().Config().MaxMembers, inspect));
        if (board.TopAlliances.empty()) _panels->Newest().ShowNotice("hexmap.leaderboard.empty");
    };
    _panels->Newest().LoadingIndicator->SetActive(true);
    _activity->RequestLeaderboard(ShownDifficulty(), show, [this, isAwaited](const std::string&) {
        if (isAwaited()) _panels->Newest().ShowFailure();
    });
}

// An ownRank of 0 stands for no known rank, as when another difficulty than the alliance's own is
// shown.
void HexMapLeaderboardDialog::AddRewards(int32_t ownRank) {
    const HexMapRewards& rewards = _activity->HexMapConfig().GetRewardsForEvent(_activity->EventId());
    _panels->Newest().AddRankRewards(rewards.GetRewardForDifficulty(ShownDifficulty()), ownRank);
}

}  // namespace morvik
