/*
 * Fills the panel that tells who a player is and the strip that shows a team of five heroes with
 * their weapons. The own player and an opponent go through the same Show, which differs only in
 * where the alliance name comes from. The strip has two modes on the same portraits: for the own
 * team a tap reports a member index to the caller's callback, for another team it opens the card
 * of the hero or weapon.
 */
#include "screens/pvp/parts/player_panels.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/state/player_data.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/teams/lineup/lineup.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(PlayerProfileInfo) = {};
COMPONENT_FIELDS(TeamStrip) = {};

namespace {

// Slots count from 0 but the template's parts from 1: slot 0 is "Heroes/Hero1" and slot 4 is
// "Heroes/Hero5".
std::string HeroPath(int32_t slot) { return "Heroes/Hero" + std::to_string(slot + 1); }
std::string WeaponPath(int32_t slot) { return "Weapons/Weapon" + std::to_string(slot + 1); }

const HeroPortraitMarks StripHero{.Size = HeroPortraitSize::Compact};
const WeaponPortraitMarks StripWeapon{.Size = WeaponPortraitSize::Tiny};

}  // namespace

void PlayerProfileInfo::Show(const PlayerData& playerData, const std::string& allianceName) {
    // The cast gives null for player data that is not an opponent's. Then, and also for an
    // opponent without an alliance, the name passed by the caller is used.
    const auto* opponent = dynamic_cast<const OpponentData*>(&playerData);
    const std::string& alliance = opponent && opponent->Alliance ? opponent->Alliance->Name : allianceName;
    Part<ProfileAvatar>("Avatar").Configure(playerData);
    Label("Level/Value").SetText(std::to_string(playerData.XpLevel));
    Label("Name").SetText(DisableMarkup(playerData.Name));
    // The qualification is needed because this class's own Show hides the inherited one that
    // switches a part on or off.
    if (CompositeView::Show("Alliance", !alliance.empty())) Label("Alliance").SetText(DisableMarkup(alliance));
    Owner().SetActive(true);
}

void PlayerProfileInfo::ShowOwnPlayer() {
    const auto& alliance = Registry::GetOnlyIfNoOtherWay<AllianceManager>().CurrentAlliance;
    Show(Screens().ProgressManager().GetOwnPlayerData(), alliance ? alliance->Name : "");
}

void TeamStrip::ShowOwnTeam(const TeamDefinition& team, const std::function<void(int32_t)>& editTeam) {
    for (int32_t slot = 0; slot < Slots; slot++) {
        auto& hero = Part<HeroPortrait>(HeroPath(slot));
        auto& weapon = Part<WeaponPortrait>(WeaponPath(slot));
        // A team with fewer than five members is padded with default ones, so the list is not read
        // past its end.
        const TeamMemberDefinition member =
            slot < std::ssize(team.TeamMembers) ? team.TeamMembers[slot] : TeamMemberDefinition();
        if (member.IsEmpty()) {
            hero.SetValues({}, {}, {}, StripHero);
            weapon.SetValues({}, {}, StripWeapon);
        } else {
            hero.SetValues(Lineup::HeroOf(Progress(), member), member.OwnedHeroId, member.ActiveHeroDefinitionId,
                           StripHero);
            weapon.SetValues(Lineup::WeaponOf(Progress(), member), member.OwnedWeaponId, StripWeapon);
        }
        // The callback is copied into each handler, since a tap comes long after the reference
        // passed in may have ended.
        hero.OnClick = [editTeam, slot] { editTeam(slot); };
        // With no hero in slot 2 its weapon reports 2, the hero's own index, so the hero is picked
        // first; with a hero there it reports 2 + 5 = 7.
        weapon.OnClick = [editTeam, index = member.IsEmpty() ? slot : slot + Slots] { editTeam(index); };
    }
}

void TeamStrip::ShowOtherTeam(const TeamData& team) {
    for (int32_t slot = 0; slot < Slots; slot++) {
        const bool taken = slot < std::ssize(team.HeroDefinitions);
        if (taken) {
            auto& hero = Part<HeroPortrait>(HeroPath(slot));
            auto& weapon = Part<WeaponPortrait>(WeaponPath(slot));
            hero.SetValues(team.HeroDefinitions[slot], {}, {}, StripHero);
            weapon.SetValues(At(team.WeaponDefinitions, slot), {}, StripWeapon);
            // The definition is read from the portrait at the tap, so the card matches what the
            // portrait holds then, and the handler need not keep the team alive.
            hero.OnClick = [this, &hero] { Screens().StartHeroInfoActivity(*hero.Definition()); };
            weapon.OnClick = [this, &weapon] { ShowWeaponInformation(*weapon.Definition()); };
        }
        // With three heroes, slots 3 and 4 are hidden together with their weapons.
        Show(HeroPath(slot), taken);
        Show(WeaponPath(slot), taken);
    }
}

void TeamStrip::ShowWeaponInformation(const WeaponDefinition& weapon) {
    if (IsStockWeapon(weapon.Id)) return Screens().ShowLightweightNotification("weapon.default_weapon");
    Screens().StartWeaponInfoActivity(weapon);
}

}  // namespace morvik
