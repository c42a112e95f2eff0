/*
 * Declares the page of a player and the view that draws it. The activity keeps the state of an
 * opening, makes the requests and carries out the deeds; the view fills the widgets and calls back
 * on clicks. An opening goes through Prepare, then Enter, then one of the two Find methods, and
 * Leave ends it. Each side reaches the other through a handle.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "rules/battle/modes/team_data.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/profile/player_info.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceBanner;
class AllianceManager;
class CustomButton;
class DialogFrame;
class GenericButton;
class HeroDefinition;
class HeroPortrait;
class ProfileAvatar;
class ServerConnector;
class StyledText;
class WeaponDefinition;
class WeaponPortrait;

class PlayerInfoViewController;

// Another player's page, over whatever has opened it. Within the viewer's alliance it offers what his rank allows.
class PlayerInfoActivity : public Activity {
public:
    bool IsOnline = false;  // as far as the opener knows
    // Read by Enter, so Prepare has to set it before the screen is entered.
    bool AnimateDialog = false;

    std::string Name() const override { return "PlayerInfo"; }
    bool IsFullScreen() const override { return false; }

    void Prepare(const std::string& playerId, bool fromAllianceDialog, bool possiblyOnline, bool animateDialog);
    // One of these follows, once the screen is entered: a search may end, and close it, at once.
    void FindPlayer(bool isRaidEnemy, QuestLineDifficulty eventTeamDifficulty);
    void FindTournamentPlayer(int64_t pvpEventStartTime);

    void Enter() override;
    void Leave() override;

    bool IsPlayerSelf() const;
    // Lends the view the injected manager, as it has none of its own.
    AllianceManager& Alliances() const;

    // This and PromoteMember need a player whose AllianceMembership is set, as they read the rank
    // from it.
    void DemoteMember(const PlayerInfo& player);
    void PromoteMember(const PlayerInfo& player);
    void SendPrivateMessage(const PlayerInfo& player);
    void ViewAlliance(int32_t allianceId);
    void ShowHeroInformation(const HeroDefinition& hero);
    void ShowWeaponInformation(const WeaponDefinition& weapon);

private:
    // The body is in the .cpp file, which works because only the Find methods there use it.
    template <class Request>
    void GetPlayerInfo(const Request& request, const char* teamLabel);
    PlayerInfo GetDoppelgangerInfo();
    void OnPlayerFound(const PlayerInfo& player, bool sameVersion, const char* teamLabel);
    void FailSearch();
    AllianceRank PermissionRankOver(const PlayerInfo& player) const;
    void ChangeRank(const PlayerInfo& player, bool promote);

    // Filled by Prepare; Enter and the search results rely on it.
    engine::Handle<PlayerInfoViewController> _view;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<AllianceManager> _allianceManager;
    std::string _playerId;
    bool _fromAllianceDialog = false;
    int32_t _openings = 0;  // an answer counts for the one that has asked

    COMPONENT(PlayerInfoActivity, Activity)
};

class PlayerInfoViewController : public engine::Component {
public:
    // Has to come before the other methods, which use the activity stored here.
    void ShowSearching(PlayerInfoActivity& activity);
    void Reveal();
    // The permissionRank is the viewer's, not that of the player shown.
    void OnPlayerFound(const PlayerInfo& player, AllianceRank permissionRank, bool sameVersion, const char* teamLabel);

private:
    void ShowMembership(const PlayerInfo& player, AllianceRank permissionRank);
    void ShowAllianceButton(int32_t allianceId);
    void ShowTeam(const std::optional<TeamData>& team);

    engine::Handle<PlayerInfoActivity> _activity;
    engine::Handle<DialogFrame> _frame;
    // The two lists run in parallel, index i of both being one slot. ShowTeam counts by the
    // heroes, so there must be at least as many weapon portraits.
    std::vector<engine::Handle<HeroPortrait>> _heroPortraits;
    std::vector<engine::Handle<WeaponPortrait>> _weaponPortraits;
    engine::Handle<StyledText> _level, _name, _trophies, _rank, _lastActive, _teamName, _teamPower;
    engine::Handle<StyledText> _allianceName, _allianceRank, _joined;
    engine::Handle<ProfileAvatar> _avatar;
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<GenericButton> _demoteButton, _viewAllianceButton;
    engine::Handle<CustomButton> _promoteButton, _sendMessageButton, _teamPowerButton, _okButton;
    // _searching and _found take turns, and so do _alliance and _notInAlliance.
    engine::Handle<engine::Object> _searching, _found, _alliance, _notInAlliance, _team, _teamEmpty, _differentVersion;

    COMPONENT(PlayerInfoViewController, engine::Component)
};

}  // namespace morvik
