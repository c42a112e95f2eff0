#pragma once

#include <tuple>

#include "engine/assets/data_file.h"
#include "screens/pvp/parts/pvp_view.h"

namespace morvik {

class EventLeaderboardPlayerData;
class PvpEventLeaderboardResponse;
class PvpEventRankingResponse;
class RaidsActivity;

// "Configuration/RaidTournamentsData/<rule id>", or ".../no_special_rule"
class RaidTournamentClientConfiguration : public engine::DataFile {
public:
    Color TitleColor, GradientTopColor, BannerRimColor;
    DATA_FILE(RaidTournamentClientConfiguration)
};

// The first few of a tournament, in the rows that its template has.
class PvpEventLeaderboardPreviewList : public CompositeView {
public:
    void Init() { Show("Loading", true); }
    void UpdateList(const std::vector<EventLeaderboardPlayerData>& players);

    COMPONENT(PvpEventLeaderboardPreviewList, CompositeView)
};

// The tournament's tab of the raids screen. What it shows depends on the phase, and on whether the player takes part.
class TournamentPage : public PvpView {
public:
    void Prepare(RaidsActivity& activity, engine::Object& tabIndicator);
    void Refresh();           // all that the state alone tells
    void RequestStandings();  // the own score and the best players
    void OnTick();            // also while it is hidden

private:
    using Phase =
        std::tuple<int64_t, bool, int32_t, bool>;  // the tournament, whether its battles are on, the day, registered

    Phase CurrentPhase();
    void ShowRule();
    void ShowDefenseTeam();
    void ShowButtons();
    void UpdateTimer();
    void UpdateTabIndicator();
    void ShowRewardsFor(int32_t lootTierThreshold, bool isRanked);
    void OnPersonalScore(const PvpEventRankingResponse& own);
    void ShowLeaderboardPreview();

    engine::Handle<RaidsActivity> _activity;
    engine::Handle<engine::Object> _tabIndicator;
    std::shared_ptr<const PvpEventLeaderboardResponse> _leaderboards;  // none until they have come
    Phase _shownPhase;
    COMPONENT(TournamentPage, PvpView)
};

}  // namespace morvik
