/*
 * Declares the leaderboard screen as an activity and the view it drives. The activity holds the
 * two chosen tabs and the loaders; the view paints the widgets and reports tab changes back
 * through OnSwitchTab and OnTopPlayersTabSwitched. The view also reads the tab fields and game
 * progress directly from the activity, so these must be up to date before a view method runs.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "screens/events/leaderboards/leaderboard_rows.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class ActivityLayout;
class AllianceManager;
class GameProgress;
class GetAlliancesResponse;
class LeaderboardActivity;
class LeaderboardManager;
class LeaderboardResponse;
class PvpEventLeaderboardResponse;
class PvpEventRankingResponse;
class SlidingPanels;
class TabButton;
class Tabs;

// The tabs, the own line or the own alliance, and the board below them.
class LeaderboardViewController : public engine::Component {
public:
    void Prepare(LeaderboardActivity& activity);
    // Call this before handing over a board's result: the result methods write into the newest
    // panel and do not check which board the rows belong to.
    void ShowBoard(TabType board, bool slide, bool fromLeft);  // empty and loading
    void ShowFailure();

    void OnTopPlayersLoaded(const LeaderboardRows& rows);
    void OnNobodyScored();  // in a tournament that is over
    void OnTopAlliancesLoaded(const AllianceLeaderboardRows& rows, int32_t myAlliancePosition);
    // The wording around the number follows the activity's CurrentPlayersTab at the moment of the
    // call; a rank below 1 shows as "-".
    void ShowOwnRank(int32_t rank);
    void ShowRegion(const std::string& region);
    void ShowTournamentScore(int32_t score);

private:
    void PrepareTabs();
    void PrepareOwnLine();
    void RefreshTournamentTitle();
    void RefreshOwnLine(bool tournament);
    void RefreshAllianceInfo(int32_t rank);
    bool TournamentTabEnabled() const;
    const char* GetRankText() const;

    template <class T>
    using Part = engine::Handle<T>;

    Part<ActivityLayout> _layout;
    Part<Tabs> _tabs, _playersTabs;
    Part<TabButton> _alliancesTab, _localTab, _tournamentTab;
    Part<SlidingPanels> _panels;
    Part<engine::Object> _ownLine, _seasonInfo;
    Part<StyledText> _rank, _name, _allianceName, _level, _tournamentTitle;
    Part<ResourceCount> _trophies;
    Part<CustomButton> _cooldownInfoButton, _ownAlliance;
    Part<AllianceBanner> _ownAllianceBanner;
    Part<StyledText> _ownAllianceRank, _ownAllianceName, _ownAllianceLeader, _ownAllianceScore;

    // Set first in Prepare; the tab, own line and alliance code all read through it.
    Part<LeaderboardActivity> _activity;
    std::vector<Subscription> _tabListeners;

    COMPONENT(LeaderboardViewController, engine::Component)
};

// The best players (of all, of the region, of the tournament) and the best alliances. A kept board is shown at once,
// and asked for again when it is old. An answer is shown only while its board is still the chosen one.
class LeaderboardActivity : public Activity {
public:
    std::string Name() const override { return "Leaderboard"; }
    bool IsFullScreen() const override { return true; }
    void Prepare(TabType initialTab, TabType initialPlayersTab);
    void Enter() override;
    void Leave() override;

    TabType CurrentTab = TabType::TopPlayers;
    // Kept apart from CurrentTab so that the choice among the players' boards survives a visit to
    // the alliances.
    TabType CurrentPlayersTab = TabType::TopPlayersGlobal;

    void OnSwitchTab(TabType tab);
    void OnTopPlayersTabSwitched(TabType tab);

    const GameProgress& Progress() const;
    bool AlliancesAvailable() const;
    bool InCooldownPeriod() const;
    bool CanParticipateInSeason() const;
    // The view tests the result for null and then hides the alliance name and the own alliance
    // block.
    const AllianceData* GetAlliance() const;  // none without one

private:
    // With CurrentPlayersTab at TopPlayersLocal, CurrentTab TopAlliances gives TopAlliances, and
    // going back to TopPlayers gives TopPlayersLocal again.
    TabType Board() const { return CurrentTab == TabType::TopAlliances ? CurrentTab : CurrentPlayersTab; }
    void ShowBoard(bool slide, bool fromLeft);
    void LoadPlayers();
    void LoadTournament();
    void LoadAlliances();
    template <class Answer>
    std::function<void(const Answer&)> WhileShown(void (LeaderboardActivity::*handler)(const Answer&));

    void OnTopPlayersLoaded(const LeaderboardResponse& board);
    void OnTopAlliancesLoaded(const GetAlliancesResponse& board);
    void OnTopPlayersTournamentLoaded(const PvpEventLeaderboardResponse& board);
    void OnPersonalTournamentScoreLoaded(const PvpEventRankingResponse& ranking);
    void OnLeaderboardError(const std::string& error);

    engine::Handle<LeaderboardViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<LeaderboardManager> _leaderboardManager;
    Subscription _allianceChanged;

    COMPONENT(LeaderboardActivity, Activity)
};

}  // namespace morvik
