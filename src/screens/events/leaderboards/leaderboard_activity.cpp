/*
 * Shows one board at a time: players by region or worldwide, the tournament, or the alliances. A
 * switch of tab stores the tab and calls ShowBoard, which first tells the view and then loads. For
 * players and alliances a kept answer is shown at once, and a request follows if it is no longer
 * valid; the tournament is requested each time. Answers for a board that is no longer up are
 * dropped, and the others are turned into rows for the view.
 */
#include "screens/events/leaderboards/leaderboard_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/events/openers.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

// Both are filled in from outside and used here without a test for null, so they have to be in
// place before Enter.
COMPONENT_FIELDS(LeaderboardActivity) = {INJECT(_allianceManager), INJECT(_leaderboardManager)};

// Asks the manager at each call, so no reference to an earlier progress is held here.
const GameProgress& LeaderboardActivity::Progress() const {
    return _activityManager->ProgressManager().CurrentProgress();
}

bool LeaderboardActivity::AlliancesAvailable() const { return _allianceManager->FeatureAvailable(); }

// The manager goes on owning the alliance. The result is null when there is none, and should not
// be kept beyond a change of alliance.
const AllianceData* LeaderboardActivity::GetAlliance() const { return _allianceManager->CurrentAlliance.get(); }

// The cooldown is the tail of the season. If a season ends at 1000 and the period is 100, then 900
// itself is still outside and anything later is inside. Without a current season the answer is
// false.
bool LeaderboardActivity::InCooldownPeriod() const {
    const RaidsConfiguration& raids = *Progress().Config->Raids;
    const RaidSeasonDefinition* season = raids.GetCurrentSeason(Progress().Time);
    return season && Progress().Time > season->EndTime() - raids.RaidSeasonCooldownPeriod;
}

bool LeaderboardActivity::CanParticipateInSeason() const {
    // Taking part already is enough, even if joining would not be allowed now.
    return Progress().RaidSeasonState->ParticipatingInActiveSeason() ||
           Progress().RaidSeasonState->AllowedToParticipate();
}

// ---- moves ----

void LeaderboardActivity::Prepare(TabType initialTab, TabType initialPlayersTab) {
    // Has to run before Enter, which shows the board these two tabs stand for.
    CurrentTab = initialTab;
    CurrentPlayersTab = initialPlayersTab;
}

void LeaderboardActivity::Enter() {
    // The view has to exist and be prepared before ShowBoard, which can fill it at once from a
    // kept answer.
    InstantiateView(_view);
    _view->Prepare(*this);
    Activity::Enter();
    ShowBoard(false, false);
    // A frame later the manager has heard of it too.
    _allianceChanged = _allianceManager->OnCurrentAllianceChange.Subscribe([this](bool another) {
        if (!another) return;
        BehaviourExtension::ExecuteDelayedAction(*this, [this] {
            // Tested when the delayed action runs, not when it is ordered: by then the screen may
            // have been left or another board chosen.
            if (Status != ActivityStatus::Inactive && Board() == TabType::TopAlliances) ShowBoard(false, false);
        });
    });
}

void LeaderboardActivity::Leave() {
    // Let go before the base class leaves, so that a change of alliance does not order another
    // load on the way out.
    _allianceChanged = {};
    Activity::Leave();
}

void LeaderboardActivity::OnSwitchTab(TabType tab) {
    // The old tab is needed to tell whether to slide and from which side. Tabs are compared by
    // their enum values, so a lower value comes in from the left and the order of the enum has to
    // follow the order on the screen. Choosing the same tab again loads it without a slide.
    const TabType old = std::exchange(CurrentTab, tab);
    ShowBoard(tab != old, tab < old);
}

void LeaderboardActivity::OnTopPlayersTabSwitched(TabType tab) {
    // The same as in OnSwitchTab, but for the tabs within the players' board.
    const TabType old = std::exchange(CurrentPlayersTab, tab);
    ShowBoard(tab != old, tab < old);
}

// ---- boards ----

template <class Answer>
std::function<void(const Answer&)> LeaderboardActivity::WhileShown(
    void (LeaderboardActivity::*handler)(const Answer&)) {
    // Notes which board is up when the request is made. A worldwide list that arrives after a
    // switch to the region is dropped, while one that arrives after the user has gone away and
    // come back is still shown, since it belongs to the same board.
    return [self = engine::Handle<LeaderboardActivity>(this), handler, board = Board()](const Answer& answer) {
        if (self && self->Status != ActivityStatus::Inactive && self->Board() == board) ((*self).*handler)(answer);
    };
}

// The view is told first, because loading can deliver a kept answer before it returns, and that
// has to land on the new board.
void LeaderboardActivity::ShowBoard(bool slide, bool fromLeft) {
    _view->ShowBoard(Board(), slide, fromLeft);
    if (Board() == TabType::TopAlliances) return LoadAlliances();
    Board() == TabType::TopPlayersTournament ? LoadTournament() : LoadPlayers();
}

void LeaderboardActivity::LoadPlayers() {
    LeaderboardManager& boards = *_leaderboardManager;
    // Whatever is not the region's board is treated as the worldwide one.
    const bool local = Board() == TabType::TopPlayersLocal;
    const auto& kept = local ? boards.LocalPvpLeaderboardCachedResponse : boards.GlobalPvpLeaderboardCachedResponse;
    // Shown even when it is out of date, so that there is something to read while the request
    // runs. The new answer then goes through the same handler.
    if (kept) OnTopPlayersLoaded(*kept);
    // The test takes a plain pointer, hence the &*, and it is reached only when there is an answer
    // to point at.
    if (kept && boards.IsValidCache(&*kept)) return;
    const auto onSuccess = WhileShown(&LeaderboardActivity::OnTopPlayersLoaded);
    const auto onError = WhileShown(&LeaderboardActivity::OnLeaderboardError);
    local ? boards.RequestLocalPlayersLeaderboard(onSuccess, onError)
          : boards.RequestGlobalPlayersLeaderboard(onSuccess, onError);
}

// The region's board is asked for only because it names the tab beside this one.
void LeaderboardActivity::LoadTournament() {
    // The player's own standing can come from two requests, the personal ranking and the last
    // callback of the preview, and both lead to this handler.
    const auto onScore = WhileShown(&LeaderboardActivity::OnPersonalTournamentScoreLoaded);
    // Failures of the side requests are passed over, so that the board itself is not replaced by a
    // failure because a rank or a name is missing.
    const auto ignore = [](const std::string&) {};
    _leaderboardManager->RequestPvpEventPersonalRanking(onScore, ignore);
    _leaderboardManager->RequestPvpEventLeaderboardPreview(
        WhileShown(&LeaderboardActivity::OnTopPlayersTournamentLoaded),
        WhileShown(&LeaderboardActivity::OnLeaderboardError), onScore);
    // Not wrapped in WhileShown, because the name of the tab holds whichever board is up. The
    // handler therefore tests the view itself.
    _leaderboardManager->RequestLocalPlayersLeaderboard(
        [view = _view](const LeaderboardResponse& board) {
            if (view) view->ShowRegion(board.Country);
        },
        ignore);
}

void LeaderboardActivity::LoadAlliances() {
    const auto& kept = _leaderboardManager->AlliancesLeaderboardCachedResponse;
    if (kept) OnTopAlliancesLoaded(*kept);
    // As in LoadPlayers, a kept answer that is still valid saves the request, and an older one is
    // shown while the new one is fetched.
    if (kept && LeaderboardManager::IsValidCache(&*kept)) return;
    _leaderboardManager->RequestAlliancesLeaderboard(WhileShown(&LeaderboardActivity::OnTopAlliancesLoaded),
                                                     WhileShown(&LeaderboardActivity::OnLeaderboardError));
}

// ---- answers ----

void LeaderboardActivity::OnTopPlayersLoaded(const LeaderboardResponse& board) {
    _view->OnTopPlayersLoaded(
        MakeTrophyRows(board.TopPlayers, *Progress().Config->Raids,
                       [this](const std::string& id) { StartPlayerInfoActivity(Manager(), id); }));
    _view->ShowOwnRank(board.MyRankingPosition);
    // The regional and the worldwide answer both come through here, so either can name the
    // region's tab.
    _view->ShowRegion(board.Country);
}

// Between two tournaments it is the board of the last one.
void LeaderboardActivity::OnTopPlayersTournamentLoaded(const PvpEventLeaderboardResponse& board) {
    const PvpEventState& tournaments = *Progress().PvpEvents;
    const PvpEventDefinition* last = Progress().Config->PvpEvents->GetLastEndedEvent(GameTime::ServerTimeSeconds());
    const auto& players = tournaments.IsBattlePhase() ? board.CurrentTopPlayers : board.PreviousTopPlayers;
    // Must be the start of the same tournament whose players were chosen above, as a click opens a
    // player's page for that start. It is 0 when no tournament is being fought and none has ended.
    const int64_t start = tournaments.IsBattlePhase() ? tournaments.ActiveEventStartTime()
                          : last                      ? last->StartTime()
                                                      : 0;
    const auto onClick = [this, start](const std::string& id) {
        StartPlayerInfoPvpEventActivity(Manager(), id, start, true);
    };

    // The ranks are worked out from all the scores together, in the order of the list, so that a
    // rank and its player share an index.
    std::vector<int32_t> scores;
    for (const auto& player : players) scores.push_back(player.Score);
    const std::vector<int32_t> ranks = CompetitionRanks(scores);
    LeaderboardRows rows;
    for (const EventLeaderboardPlayerData& player : players) {
        // The arguments are evaluated before the row is added, so rows.size() is still this
        // player's index: 0 for the first, 1 for the second.
        rows.emplace_back(player.Id,
                          LeaderboardItemConfig{.PlayerData = std::make_shared<EventLeaderboardPlayerData>(player),
                                                .Alliance = player.Alliance,
                                                .RankingPosition = ranks[rows.size()],
                                                .OnClick = onClick,
                                                .IsTournament = true});
        // During a battle the own rank comes from the personal ranking. Afterwards it is looked
        // for in the list, and a player who is not in it gets none from here.
        if (!tournaments.IsBattlePhase() && player.Id == Manager().Connector().PlayerId())
            _view->ShowOwnRank(rows.back().second.RankingPosition);
    }
    _view->OnTopPlayersLoaded(rows);
    // An empty list tells that nobody scored only if a tournament has ended and none is being
    // fought. In a battle that has just begun it can simply be early.
    if (rows.empty() && last && !tournaments.IsBattlePhase()) _view->OnNobodyScored();
}

void LeaderboardActivity::OnPersonalTournamentScoreLoaded(const PvpEventRankingResponse& ranking) {
    if (ranking.Ranking.Rank < 1) return;  // the line may tell of the last tournament
    _view->ShowOwnRank(ranking.Ranking.Rank);
    _view->ShowTournamentScore(ranking.Ranking.Score);
}

void LeaderboardActivity::OnTopAlliancesLoaded(const GetAlliancesResponse& board) {
    // A copy, because the answer may be the one the manager keeps, and it is const besides.
    std::vector<AllianceData> alliances = board.Alliances;
    // Highest score first, and equal scores stay in the order they came: 90, 120, 90 becomes 120
    // and then the two nineties. Ranks are given by place after this, so those two get 2 and 3.
    std::ranges::stable_sort(alliances, std::greater(), &AllianceData::Score);
    const auto onClick = [this](int32_t id) { ShowInspectAllianceDialog(Manager(), id); };
    AllianceLeaderboardRows rows;
    for (const AllianceData& alliance : alliances) {
        const auto rank = static_cast<int32_t>(rows.size()) + 1;
        rows.emplace_back(std::to_string(alliance.Id),
                          AllianceEntryConfig{.Data = alliance,
                                              .MaxMembers = _allianceManager->Config().MaxMembers,
                                              .Rank = rank,
                                              .Score = alliance.Score,
                                              .OnClick = onClick});
    }
    // The own alliance's rank is taken from the answer and not from the rows, so it can be shown
    // even if that alliance is not among them.
    _view->OnTopAlliancesLoaded(rows, board.MyAllianceRanking);
}

void LeaderboardActivity::OnLeaderboardError(const std::string& error) {
    _view->ShowFailure();
    // The view has shown the failure by now. The message on top is kept for an active screen.
    if (Status == ActivityStatus::Active) Manager().ShowLightweightError(error);
}

void StartLeaderboardActivity(ActivityManager& screens, TabType tab, TabType initialPlayersTab) {
    LeaderboardActivity& screen = screens.Screen<LeaderboardActivity>();
    // The lambda refers to this call's own variables, so it has to be run before PushActivity
    // returns.
    screens.PushActivity(screen, [&] { screen.Prepare(tab, initialPlayersTab); });
}

}  // namespace morvik
