#pragma once

#include "screens/pvp/parts/pvp_view.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class RaidsActivity;
class TournamentPage;
struct RaidTierSelectorItemConfig;

// The strip of tabs, and the page of the raids: tier, trophies, rank and defence team.
class RaidsViewController : public PvpView {
public:
    void Prepare(RaidsActivity& activity, TabType initialTab);
    void Refresh();          // all that the state alone tells
    void RefreshTrophies();  // and their tier
    void RefreshStock();     // of the watchtower, which fills by itself
    void RequestGlobalRanking();
    TournamentPage& Tournament();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _tabSwitched.Cancel(); }

private:
    bool PvpEventEnabled();
    void PrepareTabs();
    void PlaceUnderTabs(bool tabsShown);
    void OnTabSwitched(TabType tabType);
    void RefreshGlobalDefenseTeam();
    void ShowWatchtowerStock(std::string_view path, ResourceType resource);
    void FindOpponent();
    std::vector<RaidTierSelectorItemConfig> GetRaidTiersData();

    engine::Handle<RaidsActivity> _activity;
    engine::Handle<engine::Object> _scene;
    TabType _initialTab = TabType::RaidsClassic;  // and then the one last switched to
    Subscription _tabSwitched;
    COMPONENT(RaidsViewController, PvpView)
};

}  // namespace morvik
