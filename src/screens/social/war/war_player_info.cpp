/*
 * Opens and fills the pop-up about one participant of an alliance war. The opener puts together a
 * membership summary with the banner's looks, the activity hands it to its view, and the view
 * writes the texts, the points and the defending team. Taps travel the other way: the view's
 * handlers call the activity, which asks its manager for the next screen. The view also reaches
 * the player's progress through the activity, so its Prepare stores that handle before anything
 * else.
 */
#include "screens/social/war/war_player_info.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_widgets.h"
#include "screens/teams/widgets/team_widgets.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/graphics/presence.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

// The view's activity handle is not in this table, because Prepare sets it.
COMPONENT_FIELDS(AllianceWarPlayerInfoViewController) = {FIELD(_dialogFrame), FIELD(_content), FIELD(_allyColor),
                                                         FIELD(_enemyColor)};
COMPONENT_FIELDS(AllianceWarPlayerInfoActivity) = {INJECT(_allianceManager)};

void StartWarPlayerInfoActivity(ActivityManager& screens, const AllianceWarPlayer& player,
                                const AllianceMembershipSummary& membership, bool isAlly, const std::string& flagId,
                                const std::string& symbolId, int32_t colorPrimary, int32_t colorSecondary) {
    // The caller's summary is const, so a copy is changed. Only its alliance part is replaced: id
    // and name are kept, while the flag, symbol and colors come from the arguments. The
    // initializer takes the symbol before the flag, the reverse of this function's parameter
    // order.
    AllianceMembershipSummary shown = membership;
    shown.Alliance = {membership.Alliance.Id, membership.Alliance.Name, symbolId, flagId, colorPrimary, colorSecondary};
    AllianceWarPlayerInfoActivity& screen = screens.Screen<AllianceWarPlayerInfoActivity>();
    // The lambda captures by reference, the local summary included, so it must not be kept and run
    // after this function has returned.
    screens.PushActivity(screen, [&] { screen.Prepare(player, shown, isAlly); });
}

void AllianceWarPlayerInfoActivity::Prepare(const AllianceWarPlayer& player,
                                            const AllianceMembershipSummary& membership, bool isAlly) {
    InstantiateView(_view);
    _view->Prepare(*this, player, membership, isAlly);
}

void AllianceWarPlayerInfoActivity::Enter() {
    Activity::Enter();
    // Prepare must have run by now, since it creates the view.
    _view->Reveal();
}

void AllianceWarPlayerInfoActivity::GoBack() {
    // The OK button and the dismissal of the frame both end here. Only an active screen resumes
    // its parent, so a call in another status does nothing.
    if (Status == ActivityStatus::Active) Manager().ResumeParentActivity();
}

void AllianceWarPlayerInfoActivity::ShowHeroInformation(const HeroDefinition& hero) {
    Manager().StartHeroInfoActivity(hero);
}

void AllianceWarPlayerInfoActivity::ShowWeaponInformation(const WeaponDefinition& weapon) {
    // A stock weapon gets a short notice, and the return keeps the info screen from opening.
    if (IsStockWeapon(weapon.Id)) return Manager().ShowLightweightNotification("weapon.default_weapon");
    Manager().StartWeaponInfoActivity(weapon);
}

// ---- the view ----

void AllianceWarPlayerInfoViewController::Prepare(AllianceWarPlayerInfoActivity& activity,
                                                  const AllianceWarPlayer& player,
                                                  const AllianceMembershipSummary& membership, bool isAlly) {
    // This comes first because ShowTeam and ShowMember below read the handle, as do the tap
    // handlers later.
    _activity = activity;
    _dialogFrame->SetTitleKey("alliance.war.playerinfo");
    _dialogFrame->SetDismissable(true);
    _dialogFrame->Dismissed = [this] { _activity->GoBack(); };
    OnTap("Ok", [this] { _activity->GoBack(); });
    ShowProfile(player, membership, isAlly);
    Label("Points").SetKey("alliance.war.points_max",
                           activity.Alliances().GetAllianceWarBattlePoints(player.Id, isAlly));
    Label("Bonus").SetKey("alliance.war.points_bonus",
                          activity.Alliances().GetAllianceWarVictoryBonusPoints(player.Id, isAlly));
    ShowTeam(player);
}

void AllianceWarPlayerInfoViewController::Reveal() { CommonUtils::RevealFrame(*this, *_dialogFrame); }

void AllianceWarPlayerInfoViewController::ShowProfile(const AllianceWarPlayer& player,
                                                      const AllianceMembershipSummary& membership, bool isAlly) {
    Picture("Profile").SetColor(isAlly ? _allyColor : _enemyColor);
    Part<ProfileAvatar>("Profile/Avatar").Configure(player);
    Label("Profile/Level/Text").SetText(std::to_string(player.XpLevel));
    // WarPlayerName has already disabled the markup and supplied a text for an empty name, so its
    // result is used as it is. The alliance name below has to go through DisableMarkup here.
    Label("Profile/Name").SetText(WarPlayerName(&player));
    Part<AllianceBanner>("Profile/Banner").Initialize(membership.Alliance);
    Label("Profile/Alliance").SetText(DisableMarkup(membership.Alliance.Name));
    Label("Profile/Rank").SetKey(Language::GetAllianceRankKey(membership.Rank));
    Label("Profile/Joined").SetKey("playerinfo.alliancejoined", Language::GetFriendlyTimeAgo(membership.JoinedAt));
    Label("Profile/Presence").SetKey(player.IsOnline ? "alliance.war.online" : "alliance.war.offline");
    Picture("Profile/Dot").SetColor(PresenceColor(player.IsOnline));
}

void AllianceWarPlayerInfoViewController::ShowTeam(const AllianceWarPlayer& player) {
    const AllianceWarTeamData& team = player.TeamData;
    // A list without members means that the defense cannot be shown, which is not the same as a
    // listed team that is empty. The first case shows Unsupported and leaves the power blank; the
    // second shows Empty and still gets a power figure.
    const bool known = !Show("Unsupported", team.TeamMembers.empty());
    Show("Empty", known && team.IsEmpty());
    const Heroes& heroes = *_activity->Manager().ProgressManager().CurrentProgress().Heroes;
    Label("Power/Text").SetText(known ? std::to_string(heroes.GetTeamPower(team.ToTeamData())) : "");
    OnTap("Power", [this] {
        _activity->Manager().ShowInformationBox("teamedit.power", "teampower.description", Part("Power").Transform());
    });

    engine::Object& places = Part("Members");
    // Every place is switched off first, and ShowMember switches on those it fills, so nothing
    // remains from an earlier team.
    for (engine::Object* place : places.Children()) place->SetActive(false);
    int32_t next = 0;
    for (const AllianceWarTeamMember& member : team.TeamMembers) {
        // Filled slots are packed to the front. With the members A, empty, B and three places, A
        // takes place 0, B takes place 1 and place 2 stays hidden. Members beyond the number of
        // places are left out.
        if (!member.IsEmpty() && next < places.ChildCount()) ShowMember(places.Child(next++), member);
    }
}

void AllianceWarPlayerInfoViewController::ShowMember(engine::Object& place, const AllianceWarTeamMember& member) {
    // Both definitions must be present, which is why ShowTeam skips empty slots before calling
    // this.
    const HeroDefinition& hero = member.HeroDefinition.value();
    const WeaponDefinition& weapon = member.WeaponDefinition.value();
    const int32_t health = MaxHealthOf(member, *_activity->Manager().ProgressManager().CurrentProgress().Config);
    place.GetInDescendants<HeroHealth>()->SetHealth(member.CurrentHealth, health, health);

    HeroPortrait& heroCard = *place.GetInDescendants<HeroPortrait>();
    // Health of 0 marks the hero as dead, while 1 still counts as alive.
    heroCard.SetValues(hero, {}, {}, {.IsDead = member.CurrentHealth < 1});
    // The handler holds its own copy of the hero, since the reference leads into the member, which
    // may be gone when the card is tapped. The weapon's handler does the same.
    heroCard.OnClick = [this, hero] { _activity->ShowHeroInformation(hero); };
    WeaponPortrait& weaponCard = *place.GetInDescendants<WeaponPortrait>();
    weaponCard.SetValues(weapon, {}, {});
    weaponCard.OnClick = [this, weapon] { _activity->ShowWeaponInformation(weapon); };
    place.SetActive(true);
}

}  // namespace morvik
