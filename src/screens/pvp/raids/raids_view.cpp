/*
 * Shows the raids page and the tabs between it and the tournament, reading what it draws from the
 * current progress. Prepare wires the buttons once and fills the page. OnEnabled then places the
 * parts, subscribes to the tabs and switches to the remembered one, and OnTabSwitched swaps pages,
 * resource bars and scenery. The activity calls the refresh methods on ticks, on resuming and
 * after changes. The global rank is the exception to the local state: it is requested and written
 * in when the answer comes.
 */
#include "screens/pvp/raids/raids_view.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/events/leaderboard_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "net/messages/leaderboard_messages.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/base/openers.h"
#include "screens/events/openers.h"
#include "screens/pvp/openers.h"
#include "screens/pvp/parts/player_panels.h"
#include "screens/pvp/parts/raid_tier_selector.h"
#include "screens/pvp/raids/raids_activity.h"
#include "screens/pvp/raids/tournament_page.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(RaidsViewController) = {FIELD(_scene)};

namespace {

// Without the strip of tabs the tier selector is shown at 1.3 times its size and 130 units from
// its place with tabs, and the season timer moves by 141 units.
constexpr float TierSelectorTabsOffY = -140, TierSelectorTabsOnY = -270, TierSelectorScaleTabsOff = 1.3f;
constexpr float SeasonTimerObjectTabsOffY = -15, SeasonTimerObjectTabsOnY = -156;
constexpr float SceneClassicY = 860, SceneTournamentY = 1120;  // there the ground begins behind the banner's rim
constexpr float SecondsToScrollBack = 0.5f;

}  // namespace

TournamentPage& RaidsViewController::Tournament() { return Part<TournamentPage>("Tournament"); }
bool RaidsViewController::PvpEventEnabled() { return Progress().PvpEvents->IsEnabled(); }

void RaidsViewController::Prepare(RaidsActivity& activity, TabType initialTab) {
    _activity = activity;
    _initialTab = initialTab;
    // The page gets the indicator on its tab as well, because that lies outside the page itself.
    Tournament().Prepare(activity, Part("Tabs/Event/Indicator"));
    PrepareTabs();

    // These handlers refer to the activity itself, not to a copy, so it has to live as long as the
    // buttons can be tapped.
    Part<ActivityLayout>("Layout").SetCloseButtonAction([&activity] { activity.Close(); });
    OnTap("Classic/Season/Loot", [this] { ShowRaidSeasonRewardsDialog(Screens()); });
    OnTap("Classic/Own/Edit", [&activity] { activity.EditTeam(-1); });
    OnTap("Classic/Leaderboard",
          [this] { StartLeaderboardActivity(Screens(), TabType::TopPlayers, TabType::TopPlayersGlobal); });
    OnTap("Classic/Watchtower", [this] { StartWatchtower(Screens()); });
    OnTap("Classic/Find", [this] { FindOpponent(); });

    Part<PlayerProfileInfo>("Classic/Own/Player").ShowOwnPlayer();
    // Rank 0 puts a dash here, which stands until RequestGlobalRanking brings a position.
    Label("Classic/Own/Rank").SetKey(RankText("raids.rank", 0));
    Refresh();
}

void RaidsViewController::PrepareTabs() {
    const bool canSee = Progress().PvpEvents->CanSeeTournament();
    const std::vector<TabType> all{TabType::RaidsClassic, TabType::RaidsEvent};
    // Both tabs are prepared in either case, but the second list leaves out the event tab while
    // the tournament can't be seen. The lock over that tab and its explanation take its place.
    Part<Tabs>("Tabs").Prepare(all, canSee ? all : std::vector{TabType::RaidsClassic});
    Part<TabButton>("Tabs/Event").SetActive(canSee);
    if (!Show("Tabs/Event/Locked", !canSee)) return;
    Explain(
        "Tabs/Event/Locked", "raids.tournament.unavailable.title",
        TextKey::Format("raids.tournament.unavailable.description", Rules().PvpEvents->PvpEventsXpLevelRequirement));
}

void RaidsViewController::OnEnabled() {
    auto& tabs = Part<Tabs>("Tabs");
    // A player already registered keeps the strip whatever the level or the switch for events
    // says. Others need events enabled and the level for showing tabs: with a requirement of 12,
    // level 12 is enough and 11 is not. This is a separate test from CanSeeTournament, so the
    // strip can appear with the event tab still locked.
    const bool tabsShown = Progress().PvpEvents->IsRegisteredForCurrentEvent() ||
                           (PvpEventEnabled() &&
                            Progress().Progression->XpLevel >= Rules().PvpEvents->PvpEventsXpLevelTabsShownRequirement);
    PlaceUnderTabs(tabsShown);
    // OnDisabled cancels this, so it is made anew on each enabling. It comes before SwitchTab so
    // that the switch can reach OnTabSwitched, which sets up the page.
    _tabSwitched = tabs.OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
    tabs.SwitchTab(PvpEventEnabled() && Progress().PvpEvents->CanSeeTournament() ? _initialTab : TabType::RaidsClassic);

    // This undoes what FindOpponent did before leaving for the search. Without it the page would
    // come back blocked and with a dead button.
    ButtonAt("Classic/Find").SetInteractable(true);
    Show("Blocker", false);
    BehaviourExtension::ExecuteDelayedAction(*this, [this, tabsShown] {
        RequestGlobalRanking();
        if (tabsShown) Tournament().RequestStandings();
    });
}

void RaidsViewController::PlaceUnderTabs(bool tabsShown) {
    Show("Tabs", tabsShown);
    engine::Transform& tiers = Part("Classic/Stage/Tiers").Transform();
    tiers.SetAnchoredPosition({0, tabsShown ? TierSelectorTabsOnY : TierSelectorTabsOffY});
    tiers.SetLocalScale(tabsShown ? 1 : TierSelectorScaleTabsOff);
    Part("Classic/Season")
        .Transform()
        .SetAnchoredPosition({0, tabsShown ? SeasonTimerObjectTabsOnY : SeasonTimerObjectTabsOffY});
}

void RaidsViewController::OnTabSwitched(TabType tabType) {
    const bool tournament = tabType == TabType::RaidsEvent;
    _initialTab = tabType;
    // The pages are switched before they are refreshed, because RefreshTrophies fills the tier
    // selector only while the raids page is active in the tree.
    Show("Classic", !tournament);
    Show("Tournament", tournament);
    _scene->Transform().SetAnchoredPosition({0, tournament ? SceneTournamentY : SceneClassicY});
    auto& layout = Part<ActivityLayout>("Layout");
    layout.SetFirstLeftResourceBar(tournament ? ResourceType::PvpEventEnergy : ResourceType::PvpEnergy);
    layout.SetFirstRightResourceBar(tournament ? ResourceType::Gold : ResourceType::Food);
    // The tournament page refreshes itself, and the raids parts below are brought up to date when
    // their own tab returns.
    if (tournament) return Tournament().Refresh();
    RefreshTrophies();
    RefreshGlobalDefenseTeam();
}

void RaidsViewController::Refresh() {
    RefreshTrophies();
    RefreshGlobalDefenseTeam();
    RefreshStock();
    // The raids parts are redrawn whichever tab is open, the tournament only while events are
    // enabled.
    if (PvpEventEnabled()) Tournament().Refresh();
}

void RaidsViewController::RefreshStock() {
    ShowWatchtowerStock("Classic/Stock/Food", ResourceType::Food);
    ShowWatchtowerStock("Classic/Stock/Iron", ResourceType::Iron);
}

void RaidsViewController::RequestGlobalRanking() {
    Leaderboards().RequestGlobalPlayersLeaderboard(
        [this](const LeaderboardResponse& board) {
            Label("Classic/Own/Rank").SetKey(RankText("raids.rank", board.MyRankingPosition));
        },
        [](const std::string&) {});  // the dash stays
}

void RaidsViewController::RefreshTrophies() {
    // Trophies below zero are shown as 0, so -5 reads as 0.
    CountAt("Classic/Own/Trophies")
        .Configure(ResourceType::Trophies, std::max(0, Progress().SeasonTrophies()), false, false, true, true);
    // Skipped while the page is hidden; OnTabSwitched makes up for it by calling this method again
    // once the page is shown. Init also brings the selector back to the player's own tier.
    if (Part("Classic").ActiveInTree()) Part<RaidTierSelector>("Classic/Stage/Tiers").Init(GetRaidTiersData());
}

void RaidsViewController::RefreshGlobalDefenseTeam() {
    const Heroes& heroes = *Progress().Heroes;
    const TeamDefinition team = heroes.GetMainDefenseTeam();
    ShowTeamPower("Classic/Own/Power", heroes.GetTeamPower(team));
    Label("Classic/Own/TeamName")
        .SetFormatKey(Language::Colon, TextKey("raids.defenseteam"), MainTeamName(heroes.DefenseTeamIndex));
    // A tap on the strip opens the editor at that member, through the activity stored by Prepare.
    Part<TeamStrip>("Classic/Own/Team").ShowOwnTeam(team, [this](int32_t index) { _activity->EditTeam(index); });
}

void RaidsViewController::ShowWatchtowerStock(std::string_view path, ResourceType resource) {
    const WatchtowerState* tower = Progress().Base->GetWatchtower();
    // Without a watchtower the pointer is null and the stock is shown as 0.
    CountAt(path).Configure(
        resource, TextKey::Literal(Language::ShortenedNumber(tower ? tower->GetProducedAmount(resource) : 0)));
    ExplainResource(path, resource);
}

std::vector<RaidTierSelectorItemConfig> RaidsViewController::GetRaidTiersData() {
    const std::string own = Progress().RaidTier();
    // The own tier is captured by value, because the callback is stored in the items and runs
    // after this method has returned. Every item explains the player's own tier, not the one it
    // stands for.
    const auto explain = [this, own](engine::Transform& button) {
        Screens().ShowInformationBox("raids.tiers.infotitle", TextKey("raids.tiers.tooltip", ColoredTierName(own)),
                                     button);
    };
    std::vector<RaidTierSelectorItemConfig> tiers;
    for (const RaidTierConfiguration& tier : Rules().Raids->RaidTiers.Values()) {
        // The looks are loaded by the tier's id and may be missing, in which case the item still
        // gets its id and trophies.
        const auto looks = engine::Assets::Load<RaidTierClientConfiguration>("Configuration/RaidTiersData/" + tier.Id);
        tiers.push_back({tier.Id, tier.MinTrophies, looks, tier.Id == own, explain});
    }
    return tiers;
}

void RaidsViewController::FindOpponent() {
    // The shield comes first: while it is up, neither the selector nor the button is touched, and
    // the activity asks before going on.
    if (Progress().Battling->PvpShield().ShieldEnabled()) return _activity->ConfirmDisablePvpShield();
    auto& tiers = Part<RaidTierSelector>("Classic/Stage/Tiers");
    if (tiers.IsActiveTierSelected()) return _activity->FindOpponent();

    tiers.ScrollToActiveTier();
    // The search starts half a second later, when the scroll has had its time. Blocker and button
    // are set at once, so that a second tap in that time can't start a second search. OnEnabled
    // releases them.
    Show("Blocker", true);
    ButtonAt("Classic/Find").SetInteractable(false);
    BehaviourExtension::ExecuteDelayedAction(*this, SecondsToScrollBack, [this] { _activity->FindOpponent(); });
}

}  // namespace morvik
