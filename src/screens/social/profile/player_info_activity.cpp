/*
 * Asks the server for a player's data and shows it as a page, with the alliance deeds that the
 * viewer's rank permits. An opener pushes the activity, Prepare puts the view into its searching
 * state, and only then does a search begin. The answer goes through OnPlayerFound to the view,
 * which fills its widgets and ties their clicks to the activity's methods. Leaving the page
 * changes a counter, by which answers to an earlier opening are told apart and dropped.
 */
#include "screens/social/profile/player_info_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "client/session/server_connector.h"
#include "core/time/game_time.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "net/messages/player_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/alliance/alliance_member.h"
#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/profile/player_info.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/player_data.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(PlayerInfoActivity) = {INJECT(_serverConnector), INJECT(_allianceManager)};
COMPONENT_FIELDS(PlayerInfoViewController) = {
    FIELD(_frame),
    FIELD(_heroPortraits),
    FIELD(_weaponPortraits),
    FIELD(_level),
    FIELD(_name),
    FIELD(_trophies),
    FIELD(_rank),
    FIELD(_lastActive),
    FIELD(_teamName),
    FIELD(_teamPower),
    FIELD(_allianceName),
    FIELD(_allianceRank),
    FIELD(_joined),
    FIELD(_avatar),
    FIELD(_banner),
    FIELD(_demoteButton),
    FIELD(_viewAllianceButton),
    FIELD(_promoteButton),
    FIELD(_sendMessageButton),
    FIELD(_teamPowerButton),
    FIELD(_okButton),
    FIELD(_searching),
    FIELD(_found),
    FIELD(_alliance),
    FIELD(_notInAlliance),
    FIELD(_team),
    FIELD(_teamEmpty),
    FIELD(_differentVersion),
};

namespace {

// Picks the caption above the team. None gives the ordinary raid defence, and a difficulty without
// a case of its own falls back to the general event caption.
const char* TeamLabelOf(QuestLineDifficulty difficulty) {
    switch (difficulty) {
        case QuestLineDifficulty::None: return "raids.defenseteam";
        case QuestLineDifficulty::EventMercenary: return "events_mercenary.team";
        case QuestLineDifficulty::EventMasterwork: return "events_masterwork.team";
        case QuestLineDifficulty::EventZombie: return "events_zombie.team";
        case QuestLineDifficulty::EventMusic: return "events_music.team";
        default: return "events.team";
    }
}

}  // namespace

// ---- opening and asking ----

void StartPlayerInfoActivity(ActivityManager& screens, const std::string& playerId, bool isRaidEnemy,
                             QuestLineDifficulty eventTeamDifficulty, bool fromAllianceDialog, bool possiblyOnline) {
    PlayerInfoActivity& screen = screens.Screen<PlayerInfoActivity>();
    // The lambda takes the parameters by reference, so it has to run before this function returns.
    // Its last argument leaves out the reveal when an alliance dialog has opened the page.
    screens.PushActivity(screen,
                         [&] { screen.Prepare(playerId, fromAllianceDialog, possiblyOnline, !fromAllianceDialog); });
    screen.FindPlayer(isRaidEnemy, eventTeamDifficulty);
}

void StartPlayerInfoPvpEventActivity(ActivityManager& screens, const std::string& playerId, int64_t pvpEventStartTime,
                                     bool animateDialog) {
    PlayerInfoActivity& screen = screens.Screen<PlayerInfoActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(playerId, false, false, animateDialog); });
    screen.FindTournamentPlayer(pvpEventStartTime);
}

void PlayerInfoActivity::Prepare(const std::string& playerId, bool fromAllianceDialog, bool possiblyOnline,
                                 bool animateDialog) {
    // The view has to exist before ShowSearching is called on it below. The fields are set anew
    // for each opening, as the activity may still hold those of the last one.
    InstantiateView(_view);
    _playerId = playerId;
    _fromAllianceDialog = fromAllianceDialog;
    IsOnline = possiblyOnline;
    AnimateDialog = animateDialog;
    _view->ShowSearching(*this);
}

void PlayerInfoActivity::Enter() {
    Activity::Enter();
    if (AnimateDialog) _view->Reveal();
}

void PlayerInfoActivity::Leave() {
    // Makes requests still under way stale, since they compare this count with the one they were
    // sent under.
    _openings++;
    Activity::Leave();
}

bool PlayerInfoActivity::IsPlayerSelf() const { return _playerId == _serverConnector->PlayerId(); }

AllianceManager& PlayerInfoActivity::Alliances() const { return *_allianceManager; }

// Sends either kind of request and passes a fitting answer on. Both callbacks first ask
// stillWanted, which fails when the activity is gone or has been left since: a request sent while
// _openings was 3 is ignored once Leave has made it 4. The label is kept as a bare pointer, so
// callers must pass text that outlives the request, as the string literals used here do.
template <class Request>
void PlayerInfoActivity::GetPlayerInfo(const Request& request, const char* teamLabel) {
    const auto stillWanted = [self = engine::Handle(*this), opening = _openings] {
        return self && self->_openings == opening;
    };
    _serverConnector->SendMainServiceRequest<GetPlayerInfoResponse>(
        request,
        [this, stillWanted, teamLabel](const GetPlayerInfoResponse& response) {
            if (!stillWanted()) return;
            // Data about somebody else than the player asked for counts as a failed search.
            if (response.PlayerInfo.Id != _playerId) return FailSearch();
            OnPlayerFound(response.PlayerInfo, response.SameVersion, teamLabel);
        },
        [this, stillWanted](const std::string& error) {
            if (!stillWanted()) return;
            // Being offline ends with the same notice as a failed search. For other errors the
            // page closes first and the error itself is then shown.
            if (error == "offline") return FailSearch();
            Close();
            Manager().ShowLightweightError(error);
        });
}

void PlayerInfoActivity::FindPlayer(bool isRaidEnemy, QuestLineDifficulty eventTeamDifficulty) {
    const char* teamLabel = TeamLabelOf(eventTeamDifficulty);
    // Whoever meets himself as a raid enemy gets a copy made here, with no request, so the page is
    // filled before this method returns. His own page opened in another way is asked from the
    // server like anybody's.
    if (isRaidEnemy && IsPlayerSelf()) return OnPlayerFound(GetDoppelgangerInfo(), true, teamLabel);
    GetPlayerInfoRequest request;
    request.PlayerId = _playerId;
    request.EventDifficulty = eventTeamDifficulty;
    GetPlayerInfo(request, teamLabel);
}

void PlayerInfoActivity::FindTournamentPlayer(int64_t pvpEventStartTime) {
    GetPlayerInfoPvpEventRequest request;
    request.PlayerId = _playerId;
    request.PvpEventStartTime = pvpEventStartTime;
    GetPlayerInfo(request, "raids.tournament.defense_team");
}

// Who finds no opponent raids a copy of his own defence.
PlayerInfo PlayerInfoActivity::GetDoppelgangerInfo() {
    const GameProgress& progress = Manager().ProgressManager().CurrentProgress();
    PlayerInfo copy;
    // Fills the PlayerData part first. The lines below then replace some of it, such as the name
    // and the avatar's background, so they must stay after this one.
    static_cast<PlayerData&>(copy) = Manager().ProgressManager().GetOwnPlayerData();
    copy.Id = _playerId;
    copy.Name = Language::GetText("raids.doppelganger");
    copy.AvatarBackgroundId = ProfileState::DefaultAvatarBackgroundId;
    copy.AvatarPinId = ProfileState::DefaultAvatarPinId;
    // Without a cached leaderboard the position is 0, which the view shows as a dash.
    const auto& board = Registry::GetOnlyIfNoOtherWay<LeaderboardManager>().GlobalPvpLeaderboardCachedResponse;
    copy.RankingPosition = board ? board->MyRankingPosition : 0;
    copy.Team = progress.Heroes->GetTeamData(progress.Heroes->GetMainDefenseTeam());
    // One minute before the server's time, so the view has a real time to show and does not fall
    // back to "common.unknown".
    copy.LastActiveTime = GameTime::ServerTimeSeconds() - 60;
    copy.RaidSeasonStartTime = progress.RaidSeasonState->SeasonStartTime;
    return copy;
}

void PlayerInfoActivity::OnPlayerFound(const PlayerInfo& player, bool sameVersion, const char* teamLabel) {
    _view->OnPlayerFound(player, PermissionRankOver(player), sameVersion, teamLabel);
}

void PlayerInfoActivity::FailSearch() {
    Close();
    Manager().ShowLightweightNotification("playerinfo.searching.failed");
}

// ---- deeds ----

AllianceRank PlayerInfoActivity::PermissionRankOver(const PlayerInfo& player) const {
    // The viewer's own rank counts only when both belong to the same alliance. If either has none,
    // or the ids differ, the result is Member, however high the viewer ranks at home. The current
    // alliance is read on each call, so a later call may give another answer than the one the
    // buttons were made with.
    const auto& own = _allianceManager->CurrentAlliance;
    const bool fellow = own && player.AllianceMembership && player.AllianceMembership->Alliance.Id == own->Id;
    return fellow ? own->Rank : AllianceRank::Member;
}

void PlayerInfoActivity::DemoteMember(const PlayerInfo& player) {
    // The membership is read without a test. That holds because the button leading here gets its
    // handler in ShowMembership, which runs only for players with a membership.
    const AllianceRank rank = player.AllianceMembership->Rank, lower = AllianceRankHelper::Demote(rank);
    // Below Member there is no rank to go down to, so demoting a plain member is asked as a kick,
    // just as the view labels the button. The player is copied into the callback, which runs after
    // this method has returned.
    ShowAllianceConfirmationDialog(
        Manager(), rank == AllianceRank::Member ? AllianceInfoType::ConfirmKick : AllianceInfoType::ConfirmDemote,
        lower, [this, player] { ChangeRank(player, false); },
        {L(DisableMarkup(player.Name)), Language::GetAllianceRankKey(lower)});
}

void PlayerInfoActivity::PromoteMember(const PlayerInfo& player) {
    const AllianceRank higher = AllianceRankHelper::Promote(player.AllianceMembership->Rank);
    ShowAllianceConfirmationDialog(Manager(), AllianceInfoType::ConfirmPromote, higher,
                                   [this, player] { ChangeRank(player, true); },
                                   {L(DisableMarkup(player.Name)), Language::GetAllianceRankKey(higher)});
}

void PlayerInfoActivity::ChangeRank(const PlayerInfo& player, bool promote) {
    // The outcome is reported on the alliance screen, as this page closes before the request goes
    // out. The callbacks share a handle to that screen and skip their work if it has gone by then.
    const engine::Handle alliance(Manager().Screen<AllianceActivity>());
    const auto done = [alliance] {
        if (alliance) alliance->ShowProcessingIndicator(false);
    };
    const auto failed = [alliance, done](const std::string& error) {
        done();
        if (alliance) alliance->Manager().ShowLightweightNotification(Language::GetAllianceErrorKey(error));
    };
    // Switched on before anything can fail, because both done and failed switch it off again.
    alliance->ShowProcessingIndicator(true);
    Close();
    // The viewer may have lost his rank while the page was open.
    const auto allowed = promote ? AllianceRankHelper::CanPromotePlayer : AllianceRankHelper::CanDemotePlayer;
    // Both checks take the viewer's rank first and the target's second. The viewer's is looked up
    // afresh, while the target's is the one the page was loaded with. A refusal takes the same way
    // as an error from the manager, so the indicator goes off here too.
    if (!allowed(PermissionRankOver(player), player.AllianceMembership->Rank)) return failed("rank_too_low");
    if (promote) return _allianceManager->PromoteMember(player, done, failed);
    _allianceManager->DemoteMember(player, done, failed);
}

void PlayerInfoActivity::SendPrivateMessage(const PlayerInfo& player) {
    ShowSendPrivateMessageDialog(Manager(), player, [this, player](const std::string& messageId) {
        // The notices go through the manager's handle and not through this page, which may have
        // been left before the answer arrives.
        const engine::Handle screens(Manager());
        const auto sent = [screens] {
            if (screens) screens->ShowLightweightNotification("alliance.sendprivatemessage.sent");
        };
        const auto failed = [screens](const std::string& error) {
            if (screens) screens->ShowAllianceLightweightError(error);
        };
        // The view has tested this for the button, but the viewer's rank may have changed while he
        // was choosing a message.
        if (!AllianceRankHelper::CanSendPrivateMessage(PermissionRankOver(player))) return failed("rank_too_low");
        _allianceManager->SendPrivateMessage(player.Id, messageId, sent, failed);
    });
}

void PlayerInfoActivity::ViewAlliance(int32_t allianceId) {
    Close();
    // If the page came from an alliance dialog, closing it is enough to return there; opening the
    // alliance again would put a second dialog on top.
    if (!_fromAllianceDialog) ShowInspectAllianceDialog(Manager(), allianceId);
}

void PlayerInfoActivity::ShowHeroInformation(const HeroDefinition& hero) {
    // The definition comes from the other player's data and may name a hero that the local
    // configuration lacks. Such a hero gets a notice in place of the information page.
    if (!Manager().Configurations().LogicConfiguration()->Battle->Heroes.ContainsKey(hero.Id))
        return Manager().ShowLightweightNotification("common.error.unsupported_player_version");
    Manager().StartHeroInfoActivity(hero);
}

void PlayerInfoActivity::ShowWeaponInformation(const WeaponDefinition& weapon) {
    if (!Manager().Configurations().LogicConfiguration()->Battle->Weapons.ContainsKey(weapon.Id))
        return Manager().ShowLightweightNotification("common.error.unsupported_player_version");
    // Stock weapons have no page to open, only a notice. Ids missing from the configuration have
    // already been turned away above.
    if (IsStockWeapon(weapon.Id)) return Manager().ShowLightweightNotification("weapon.default_weapon");
    Manager().StartWeaponInfoActivity(weapon);
}

// ---- the view ----

void PlayerInfoViewController::ShowSearching(PlayerInfoActivity& activity) {
    // Stored first, as the handlers and the other methods of the view reach the activity through
    // it.
    _activity = activity;
    _frame->SetTitleKey("playerinfo.title");
    _frame->SetDismissable(true);
    _frame->Dismissed = _okButton->OnClick = [this] { _activity->Close(); };
    // Hides what an earlier opening may have left in the fields until OnPlayerFound has filled
    // them again.
    _searching->SetActive(true);
    _found->SetActive(false);
}

void PlayerInfoViewController::Reveal() { CommonUtils::RevealFrame(*this, *_frame); }

void PlayerInfoViewController::OnPlayerFound(const PlayerInfo& player, AllianceRank permissionRank, bool sameVersion,
                                             const char* teamLabel) {
    _level->SetText(std::to_string(player.XpLevel));
    _name->SetText(DisableMarkup(player.Name));
    _avatar->Configure(player);
    _teamName->SetKey(teamLabel);
    _trophies->SetText(std::to_string(std::max(0, player.Trophies)));
    // A position below 1 means unranked: 0 shows "-", while 12 shows "12".
    _rank->SetKey("raids.rank", player.RankingPosition < 1 ? "-" : std::to_string(player.RankingPosition));
    // The order of the tests matters. What the opener said about being online wins over the stored
    // time, so a player marked online with a time of 0 is "online now" and not unknown. A time
    // below 1 counts as unknown, and only other values become a time ago.
    const TextKey lastActive = _activity->IsOnline         ? "time.online_now"
                               : player.LastActiveTime < 1 ? "common.unknown"
                                                           : Language::GetFriendlyTimeAgo(player.LastActiveTime);
    _lastActive->SetKey("playerinfo.lastactive", lastActive);
    _differentVersion->SetActive(!sameVersion);
    _alliance->SetActive(player.AllianceMembership.has_value());
    _notInAlliance->SetActive(!player.AllianceMembership);
    if (player.AllianceMembership) ShowMembership(player, permissionRank);
    ShowTeam(player.Team);
    // The swap comes last, so the page appears with its fields already filled.
    _searching->SetActive(false);
    _found->SetActive(true);
}

void PlayerInfoViewController::ShowMembership(const PlayerInfo& player, AllianceRank permissionRank) {
    // Needs a membership to be present, which OnPlayerFound tests before calling.
    const AllianceMembershipSummary& membership = *player.AllianceMembership;
    _banner->Initialize(membership.Alliance);
    _allianceName->SetText(DisableMarkup(membership.Alliance.Name));
    _allianceRank->SetKey(Language::GetAllianceRankKey(membership.Rank));
    _allianceRank->SetColor(membership.Rank == AllianceRank::Member ? TextColor::Default
                                                                    : ColorOfRank(membership.Rank));
    _joined->SetKey("playerinfo.alliancejoined", Language::GetFriendlyTimeAgo(membership.JoinedAt));

    // These two decide only what is offered. ChangeRank tests again when the deed is confirmed.
    const bool canDemote = AllianceRankHelper::CanDemotePlayer(permissionRank, membership.Rank);
    const bool canPromote = AllianceRankHelper::CanPromotePlayer(permissionRank, membership.Rank);
    _demoteButton->Owner().SetActive(canDemote);
    _demoteButton->SetContents({membership.Rank == AllianceRank::Member ? "button.kick" : "alliance.demote"});
    // The handlers keep copies of the player, since the reference is good only during this call.
    // For the viewer's own double it refers to a temporary.
    _demoteButton->OnClick = [this, player] { _activity->DemoteMember(player); };
    _promoteButton->Owner().SetActive(canPromote);
    _promoteButton->OnClick = [this, player] { _activity->PromoteMember(player); };
    // Offered only when neither rank button is: a viewer who may promote but not demote does not
    // see it either.
    _viewAllianceButton->Owner().SetActive(!canDemote && !canPromote);
    ShowAllianceButton(membership.Alliance.Id);
    // Takes three things together: the messages are enabled in the configuration, the viewer's
    // rank allows them, and the page is not his own.
    _sendMessageButton->Owner().SetActive(_activity->Alliances().Config().PrivateTemplateMessagesEnabled &&
                                          AllianceRankHelper::CanSendPrivateMessage(permissionRank) &&
                                          !_activity->IsPlayerSelf());
    _sendMessageButton->OnClick = [this, player] { _activity->SendPrivateMessage(player); };
}

void PlayerInfoViewController::ShowAllianceButton(int32_t allianceId) {
    // Acts on the button itself, whereas ShowMembership shows or hides the object that owns it.
    // The handler is set in both cases and asks again on the click, so without the feature it
    // names the required level instead of opening the alliance.
    _viewAllianceButton->SetActive(_activity->Alliances().FeatureAvailable());
    _viewAllianceButton->OnClick = [this, allianceId] {
        const AllianceManager& alliances = _activity->Alliances();
        if (alliances.FeatureAvailable()) return _activity->ViewAlliance(allianceId);
        ShowAllianceSimpleDialog(_activity->Manager(),
                                 {"alliance.info.level_requirement", alliances.Config().PlayerLevelRequirement});
    };
}

void PlayerInfoViewController::ShowTeam(const std::optional<TeamData>& team) {
    const auto config = _activity->Manager().Configurations().LogicConfiguration();
    const TeamData shown = team.value_or(TeamData());
    bool allKnown = team.has_value();
    for (size_t i = 0; i < _heroPortraits.size(); i++) {
        // A weapon is shown only beside a hero. With 3 heroes and 2 weapons, slot 2 has a hero
        // alone and slot 3 hides both portraits.
        const bool hasHero = i < shown.HeroDefinitions.size(),
                   hasWeapon = hasHero && i < shown.WeaponDefinitions.size();
        _heroPortraits[i]->Owner().SetActive(hasHero);
        _weaponPortraits[i]->Owner().SetActive(hasWeapon);
        if (!hasHero) continue;
        // What a newer game has sent shows as an empty slot.
        const HeroDefinition& hero = shown.HeroDefinitions[i];
        const bool heroKnown = config->Battle->Heroes.ContainsKey(hero.Id);
        _heroPortraits[i]->SetDefinition(heroKnown ? std::optional(hero) : std::nullopt);
        // The handler gets the definition even when the portrait is empty, so that a click can say
        // why there is nothing to see.
        _heroPortraits[i]->OnClick = [this, hero] { _activity->ShowHeroInformation(hero); };
        // Testing hasWeapon first keeps the index within the list. A hero without a weapon leaves
        // weaponKnown false, which makes the whole team's power unknown.
        const bool weaponKnown = hasWeapon && config->Battle->Weapons.ContainsKey(shown.WeaponDefinitions[i].Id);
        allKnown &= heroKnown && weaponKnown;
        if (!hasWeapon) continue;
        const WeaponDefinition& weapon = shown.WeaponDefinitions[i];
        _weaponPortraits[i]->SetDefinition(weaponKnown ? std::optional(weapon) : std::nullopt);
        _weaponPortraits[i]->OnClick = [this, weapon] { _activity->ShowWeaponInformation(weapon); };
    }
    _team->SetActive(team.has_value());
    // With no team both objects are hidden; a team that is present but empty shows both.
    _teamEmpty->SetActive(team && team->IsEmpty());
    _teamPower->SetText(allKnown ? std::to_string(Heroes::GetTeamPower(shown, *config)) : "???");
    _teamPowerButton->OnClick = [this] {
        _activity->Manager().ShowInformationBox("teamedit.power", "teampower.description",
                                                _teamPowerButton->Transform());
    };
}

}  // namespace morvik
