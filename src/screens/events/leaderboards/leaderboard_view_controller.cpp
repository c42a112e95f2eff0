/*
 * Fills the leaderboard screen's widgets from the activity's state and from loaded rows. Prepare
 * runs first and sets up what stays the same between boards: the tabs, the name, the level.
 * ShowBoard then runs for each chosen board, resets the own line or own alliance to placeholders
 * and slides in a loading panel. The rows, rank and score arrive later through separate calls,
 * which fill the newest panel and replace the placeholders.
 */
#include "client/content/localisation/language_keys.h"
#include "core/time/game_time.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/leaderboards/leaderboard_activity.h"
#include "screens/events/parts/sliding_panels.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/openers.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

namespace {

// Callers here pass 0 or -1 while a rank is still unknown, and both give "-"; 7 gives "7".
std::string RankOrDash(int32_t rank) { return rank < 1 ? "-" : std::to_string(rank); }

}  // namespace

COMPONENT_FIELDS(LeaderboardViewController) = {FIELD(_layout),
                                               FIELD(_tabs),
                                               FIELD(_playersTabs),
                                               FIELD(_alliancesTab),
                                               FIELD(_localTab),
                                               FIELD(_tournamentTab),
                                               FIELD(_panels),
                                               FIELD(_ownLine),
                                               FIELD(_seasonInfo),
                                               FIELD(_rank),
                                               FIELD(_name),
                                               FIELD(_allianceName),
                                               FIELD(_level),
                                               FIELD(_tournamentTitle),
                                               FIELD(_trophies),
                                               FIELD(_cooldownInfoButton),
                                               FIELD(_ownAlliance),
                                               FIELD(_ownAllianceBanner),
                                               FIELD(_ownAllianceRank),
                                               FIELD(_ownAllianceName),
                                               FIELD(_ownAllianceLeader),
                                               FIELD(_ownAllianceScore)};

void LeaderboardViewController::Prepare(LeaderboardActivity& activity) {
    // Must stay first, since PrepareOwnLine and PrepareTabs read through _activity.
    _activity = &activity;
    _layout->SetCloseButtonAction([&activity] { activity.Close(); });
    _cooldownInfoButton->Owner().SetActive(activity.InCooldownPeriod());
    _cooldownInfoButton->OnClick = [this] {
        _activity->Manager().ShowInformationBox("raids.season.inactive", "raids.season.cooldown_disclaimer",
                                                _cooldownInfoButton->Transform());
    };
    PrepareOwnLine();
    PrepareTabs();
}

void LeaderboardViewController::PrepareTabs() {
    using enum TabType;
    const LogicConfiguration& rules = *_activity->Progress().Config;
    _tabListeners.clear();
    _tabs->Prepare({TopPlayers, TopAlliances});
    _playersTabs->Prepare({TopPlayersGlobal, TopPlayersLocal, TopPlayersTournament});
    // This acts on the tab itself, while the next two lines switch the tabs' owner objects. The
    // listener below still handles a switch to this tab while alliances are unavailable.
    _alliancesTab->SetActive(_activity->AlliancesAvailable());
    _localTab->Owner().SetActive(rules.Raids->LocalLeaderboardsEnabled);
    _tournamentTab->Owner().SetActive(TournamentTabEnabled());
    _tabs->SwitchTab(_activity->CurrentTab);
    _playersTabs->SwitchTab(_activity->CurrentPlayersTab);

    // Subscribed only after both SwitchTab calls above, so that setting the initial tabs does not
    // reach the activity through these listeners as a player's choice.
    _tabListeners.push_back(
        _playersTabs->OnTabSwitched.Subscribe([this](TabType tab) { _activity->OnTopPlayersTabSwitched(tab); }));
    _tabListeners.push_back(_tabs->OnTabSwitched.Subscribe([this](TabType tab) {
        if (tab != TopAlliances || _activity->AlliancesAvailable()) return _activity->OnSwitchTab(tab);
        // The activity has not been told of the refused tab, so only the widget needs to go back.
        // If this raises the event again, the nested call carries TopPlayers and takes the branch
        // above, so it cannot loop.
        _tabs->SwitchTab(TopPlayers);
        ShowAllianceSimpleDialog(
            _activity->Manager(),
            TextKey("alliance.info.level_requirement", _activity->Progress().Config->Alliance->PlayerLevelRequirement));
    }));
}

// Says whether the tab is shown, not whether the player takes part; RefreshOwnLine tests that
// separately.
bool LeaderboardViewController::TournamentTabEnabled() const {
    const GameProgress& progress = _activity->Progress();
    return progress.PvpEvents->IsEnabled() && progress.PvpEvents->CanSeeTournament() &&
           progress.PvpEvents->ActiveEvent();
}

// Covers the parts that do not depend on the board. Rank and trophies do, and are set by
// RefreshOwnLine each time a board is shown.
void LeaderboardViewController::PrepareOwnLine() {
    const AllianceData* alliance = _activity->GetAlliance();
    _name->SetText(DisableMarkup(_activity->Progress().Profile->Name));
    _level->SetText(std::to_string(_activity->Progress().Progression->XpLevel));
    _allianceName->Owner().SetActive(alliance);
    if (alliance) _allianceName->SetText(DisableMarkup(alliance->Name));
}

void LeaderboardViewController::RefreshTournamentTitle() {
    const int64_t now = GameTime::ServerTimeSeconds();
    const PvpEventDefinition* tournament = _activity->Progress().Config->PvpEvents->GetLastStartedBattlePhase(now);
    // Without a started tournament the title keeps the text it had.
    if (!tournament) return;
    const TextKey state =
        tournament->EndTime() < now
            ? TextKey::Format("common.time.ended", Language::GetFriendlyTimeAgo(tournament->EndTime()))
            : TextKey("common.time.ongoing");
    _tournamentTitle->SetFormatKey(Language::CombinedTextsDash,
                                   TextKey(Language::GetPvpEventNameKey(tournament->SpecialRuleId)), state);
}

// ---- the chosen board ----

void LeaderboardViewController::ShowBoard(TabType board, bool slide, bool fromLeft) {
    const bool players = board != TabType::TopAlliances, tournament = board == TabType::TopPlayersTournament;
    // The row of players' tabs is hidden when only the global one would be left in it. This reads
    // the active states set in PrepareTabs, so it must run after that.
    _playersTabs->Owner().SetActive(players && (_localTab->Owner().Active() || _tournamentTab->Owner().Active()));
    _seasonInfo->SetActive(players && !tournament && _activity->CanParticipateInSeason());
    _tournamentTitle->Owner().SetActive(tournament);
    if (tournament) RefreshTournamentTitle();
    _ownLine->SetActive(players);
    // Switched off for every board first; on the alliances board RefreshAllianceInfo switches it
    // on again if the player has an alliance.
    _ownAlliance->Owner().SetActive(false);
    // The -1 shows a dash until OnTopAlliancesLoaded brings the real position.
    players ? RefreshOwnLine(tournament) : RefreshAllianceInfo(-1);
    // The swap has to begin before the slide, and the loading indicator is on before the new panel
    // moves in.
    _panels->BeginSwap().LoadingIndicator->SetActive(true);
    _panels->SlideInNewContent(slide, fromLeft);
}

// Like the loaded handlers below, this goes to whichever panel is newest, so the caller must drop
// an answer whose board is no longer chosen.
void LeaderboardViewController::ShowFailure() { _panels->Newest().ShowFailure(); }

void LeaderboardViewController::OnTopPlayersLoaded(const LeaderboardRows& rows) {
    _panels->Newest().SetLeaderboardContent(rows);
}

void LeaderboardViewController::OnNobodyScored() {
    _panels->Newest().ShowNotice("leaderboard.topplayers.tournament.empty");
}

void LeaderboardViewController::OnTopAlliancesLoaded(const AllianceLeaderboardRows& rows, int32_t myAlliancePosition) {
    _panels->Newest().SetAllianceLeaderboardContent(rows);
    // Second refresh for the same board: the dash set by ShowBoard gives way to the position that
    // came with the rows.
    RefreshAllianceInfo(myAlliancePosition);
}

void LeaderboardViewController::ShowRegion(const std::string& region) {
    // Without a region name the tab gets a general label rather than one with a gap in it.
    _localTab->SetTextKey(region.empty() ? TextKey("leaderboard.topplayers.region")
                                         : TextKey::Format("leaderboard.topplayers.local", L(DisableMarkup(region))));
}

// ---- the own line and the own alliance ----

void LeaderboardViewController::RefreshOwnLine(bool tournament) {
    const GameProgress& progress = _activity->Progress();
    // A registration made while the registration phase still runs does not count yet, so the score
    // stays hidden until the phase is over.
    const bool takesPart =
        !progress.PvpEvents->IsRegistrationPhase() && progress.PvpEvents->IsRegisteredForCurrentEvent();
    // Clears the rank left by the previous board; the real one follows in a later ShowOwnRank.
    ShowOwnRank(0);
    _trophies->Owner().SetActive(!tournament || takesPart);
    // A tournament starts from 0 until ShowTournamentScore is called with the loaded score, and
    // the season trophies below must not overwrite it.
    if (tournament) return ShowTournamentScore(0);
    // Season trophies below zero are shown as 0, so -5 reads "0".
    _trophies->Configure(ResourceType::Trophies,
                         TextKey::Literal(std::to_string(std::max(progress.SeasonTrophies(), 0))));
}

// Goes by the activity's tab field and not by the board given to ShowBoard, so that field must be
// changed first. Whatever is neither global nor tournament gets the local wording.
const char* LeaderboardViewController::GetRankText() const {
    if (_activity->CurrentPlayersTab == TabType::TopPlayersGlobal) return "raids.rankplayer.global";
    return _activity->CurrentPlayersTab == TabType::TopPlayersTournament ? "raids.rankplayer.tournament"
                                                                         : "raids.rankplayer.local";
}

void LeaderboardViewController::ShowOwnRank(int32_t rank) { _rank->SetFormatKey(GetRankText(), L(RankOrDash(rank))); }

// Changes only the icon and number. Whether they are visible was decided by RefreshOwnLine, so a
// score for someone not taking part stays hidden.
void LeaderboardViewController::ShowTournamentScore(int32_t score) {
    _trophies->Configure(ResourceType::PvpEventBounty, TextKey::Literal(Language::ShortenedNumberLonger(score)));
}

// Only the rank comes from the caller; name, score, leader and banner come from the player's own
// alliance data, so the block can be filled before the board has loaded. A rank below 1 shows as a
// dash.
void LeaderboardViewController::RefreshAllianceInfo(int32_t rank) {
    const AllianceData* alliance = _activity->GetAlliance();
    _ownAlliance->Owner().SetActive(alliance);
    if (!alliance) return;
    _ownAllianceRank->SetFormatKey("alliance.rank", L(RankOrDash(rank)));
    _ownAllianceName->SetText(DisableMarkup(alliance->Name));
    _ownAllianceScore->SetText(std::to_string(alliance->Score));
    _ownAllianceLeader->SetFormatKey("alliance.leader_entry", L(DisableMarkup(alliance->LeaderName)));
    _ownAllianceBanner->Initialize(*alliance);
    // The id is copied because the alliance pointer is only used during this call, while the tap
    // comes later.
    _ownAlliance->OnClick = [this, id = alliance->Id] { ShowInspectAllianceDialog(_activity->Manager(), id); };
}

}  // namespace morvik
