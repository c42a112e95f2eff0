/*
 * Decides which stored teams an occasion edits, saves them and explains a refusal to the player.
 * OwnTeamId is the switch behind it: an empty id stands for the main teams, except for a war
 * attack, and any other id for a single team kept apart. SaveTeams first applies the rules for
 * defence teams, then lets Store check and write, and only after an Ok tells the view and runs the
 * caller's action. The remaining methods choose the right message or compare and discard edits.
 */
#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/alliance_battle_status.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/teams/widgets/team_selector.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

// The id depends on the restrictions as well as the mode, so it can change when new rules are
// resolved. A quest line without requirements has an empty id and so uses the main teams.
std::string TeamEditingActivity::OwnTeamId() const {
    const auto& rarity = _restrictions.RarityRequirements;
    const auto& elements = _restrictions.ElementRequirements;
    const auto& classes = _restrictions.HeroClassRequirements;
    switch (_inputs.Mode) {
        case TeamEditType::QuestBattlePreparation:
        // Rarity goes before the hero classes: a line that has both stores its team under the
        // rarity id.
        case TeamEditType::EventBattlePreparation: return rarity ? rarity->Id : classes ? classes->Id : "";
        case TeamEditType::AllianceWarDefenseTeam: return Heroes::AllianceWarDefenseTeamId;
        case TeamEditType::EditPvpEventDefenseTeam:
            // The id is built from both requirements, so with one of them absent there is no team
            // apart and the main teams are used.
            return rarity && elements ? Heroes::GetPvpEventDefenseTeamId(rarity->Id, elements->Id) : "";
        case TeamEditType::EditPvpEventAttackTeam:
            return rarity && elements ? Heroes::GetPvpEventAttackTeamId(rarity->Id, elements->Id) : "";
        case TeamEditType::LegendsQuestBattlePreparation: return Heroes::LegendsQuestTeamId;
        case TeamEditType::HexMapAttackTeam: return Heroes::HexMapAttackTeamId;
        // PvE, titan and raid battles and plain editing all share the main teams. A war attack
        // lands here too, but is told apart by its mode in EditsMainTeams.
        default: return "";
    }
}

// The position in the list matters for main teams, whose ids are made from their index. For the
// others the list has one entry, so index 0 is the only one that fits.
std::vector<TeamDefinition> TeamEditingActivity::GetTeams() const {
    // A war attack starts from an empty team instead of a stored one. This has to be tested first,
    // since its own id is empty.
    if (Is(TeamEditType::AllianceWarAttackTeam)) return {TeamDefinition::EmptyTeam()};
    return EditsMainTeams() ? Progress().Heroes->GetMainTeams() : std::vector{Progress().Heroes->GetTeam(OwnTeamId())};
}

// The list must not be empty, because its first team is read in both the defence check and the
// store. The caller's action runs only after a successful save.
void TeamEditingActivity::SaveTeams(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex,
                                    const Action& onSuccess) {
    // The player has been told by now, so there is no second message.
    if (!EditsMainTeams() && !MayStoreDefense(teams.front())) return;
    const OperationResult result = Store(teams, defenseTeamIndex);
    // With several main teams the dear one need not be the selected one, so it is searched for and
    // named. For a single team the general message below is enough.
    if (result == OperationResult::NotEnoughTeamCost && EditsMainTeams()) return NameTeamThatIsTooDear(teams);
    // The index of the defence team fits only the list of main teams. With a list of one, an index
    // of 3 would make at() throw, so 0 is used.
    if (result != OperationResult::Ok) return ExplainRefusal(result, teams.at(EditsMainTeams() ? defenseTeamIndex : 0));

    // The view learns of the save before the action runs, because the action may go on to start
    // the battle or leave the screen.
    _view->OnTeamsSaved();
    // Saving a legends team does not mark heroes and weapons as changed; all other saves do.
    if (!Is(TeamEditType::LegendsQuestBattlePreparation)) {
        Manager().MarkHeroesAsDirty();
        Manager().MarkWeaponsAsDirty();
    }
    if (onSuccess) onSuccess();
}

// The war's start is tested before the number of heroes, so a player who is too late is not asked
// to fill the team first. For a mode that is no such defence the last branch lets the save go on.
bool TeamEditingActivity::MayStoreDefense(const TeamDefinition& team) {
    const bool forWar = Is(TeamEditType::AllianceWarDefenseTeam);
    if (forWar && AllianceBattleStatus::Current().WarStarted) {
        Manager().ShowAllianceLightweightError("defense.war_started");
    } else if (forWar && !team.IsFull()) {
        Manager().ShowSimpleDialog("TriedToSaveNonFullTeamForWar", "alliance.error.war.team_not_full.title",
                                   "teamedit.war.team_not_full.description");
    } else if (Is(TeamEditType::EditPvpEventDefenseTeam) && !team.IsFull()) {
        Manager().ShowSimpleDialog("TriedToSaveNonFullTeamForTournament",
                                   "raids.tournament.cannot_edit.team_not_full.title",
                                   "raids.tournament.cannot_edit.team_not_full.description");
    } else {
        return true;
    }
    return false;
}

// The main teams are checked and written together, as they depend on the index of the defence
// team. Each other occasion writes just the first team of the list.
OperationResult TeamEditingActivity::Store(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex) {
    const Heroes& heroes = *Progress().Heroes;
    GameProgressManager& manager = Manager().ProgressManager();
    const TeamDefinition& team = teams.front();
    // Keeps the check and the write in one order: the write runs only after an Ok, and the result
    // of the check is returned either way.
    const auto applyIf = [](OperationResult result, const auto& apply) {
        if (result == OperationResult::Ok) apply();
        return result;
    };
    if (EditsMainTeams())
        return applyIf(heroes.CanUpdateMainTeams(teams, defenseTeamIndex),
                       [&] { manager.UpdateTeams(teams, defenseTeamIndex); });
    switch (_inputs.Mode) {
        case TeamEditType::AllianceWarDefenseTeam:
            return applyIf(heroes.CanUpdateAllianceWarDefenseTeam(team),
                           [&] { manager.UpdateAllianceWarDefenseTeam(team); });
        case TeamEditType::EditPvpEventDefenseTeam:
            return applyIf(heroes.CanUpdatePvpEventDefenseTeam(team), [&] { manager.UpdatePvpEventDefenseTeam(team); });
        case TeamEditType::LegendsQuestBattlePreparation:
            return applyIf(heroes.CanUpdateTeam(team, OwnTeamId()), [&] { manager.UpdateLegendsTeam(team); });
        // Reached by quests with requirements, the attack team of a PvP event and the hex map,
        // which differ only in the id they are stored under.
        default:
            return applyIf(heroes.CanUpdateTeam(team, OwnTeamId()),
                           [&] { manager.UpdateRequirementTeam(team, OwnTeamId()); });
    }
}

// It may be another than the one that is shown.
void TeamEditingActivity::NameTeamThatIsTooDear(const std::vector<TeamDefinition>& teams) {
    // Each team is checked under the id of its position, so the list must be in the order of the
    // main teams. The first one that does not pass is named and ends the search.
    for (int32_t index = 0; index < std::ssize(teams); index++) {
        const TeamDefinition& team = teams[index];
        if (Progress().Heroes->CanUpdateTeam(team, Heroes::GetMainTeamId(index)) == OperationResult::Ok) continue;
        return Manager().ShowSimpleDialog("NotEnoughTeamCost", "teamedit.insufficientteamcost.title",
                                          {"teamedit.insufficientteamcost.message_named",
                                           TextKey::Literal(TeamSelector::GetMainTeamName(index, team, false))});
    }
}

// Results without a case here end silently. The team is needed only to find the hero or weapon
// that is not version safe.
void TeamEditingActivity::ExplainRefusal(OperationResult result, const TeamDefinition& team) {
    switch (result) {
        case OperationResult::NotEnoughTeamCost:
            return Manager().ShowSimpleDialog("NotEnoughTeamCost", "teamedit.insufficientteamcost.title",
                                              "teamedit.insufficientteamcost.message");
        case OperationResult::EmptyDefense:
            return Manager().ShowSimpleDialog("EmptyTeamSelected", "teamedit.emptyteam.defense.title",
                                              "teamedit.emptyteam.defense.message2");
        case OperationResult::HeroAlreadyUsed:
            return Manager().ShowSimpleDialog("HeroAlreadyUsed", "teamedit.legends.heroalreadyused.title",
                                              "teamedit.legends.heroalreadyused.message");
        // The result does not say which member is meant, so the team is searched again for it.
        case OperationResult::NotVersionSafeTeam: return NotifyNonVersionSafeHeroOrWeapon(team);
        case OperationResult::OutOfTime:  // the battle days have begun meanwhile
            return Manager().ShowLightweightNotification("raids.tournament.cannot_edit.battle_days");
        default: return;
    }
}

void TeamEditingActivity::NotifyNonVersionSafeHeroOrWeapon(const TeamDefinition& team) {
    // Empty slots are skipped, and the first find ends the search, so the player sees one dialog
    // even if several members are affected. Within a member the hero goes before the weapon.
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        const HeroConfiguration& hero = Progress().Config->Battle->GetHeroConfig(Lineup::HeroOf(Progress(), member).Id);
        if (!hero.VersionSafe)
            return Manager().ShowSimpleDialog(
                "NonVersionSafeHero", "teamedit.title",
                {"teamedit.hero.not_version_safe", TextKey(Language::GetHeroNameKey(hero.Id))});
        // A default weapon has no entry among the owned weapons, so it must be skipped before the
        // lookup.
        if (member.HasDefaultWeapon()) continue;
        const WeaponConfiguration& weapon = Progress().Weapons->GetOwnedWeaponConfiguration(member.OwnedWeaponId);
        if (!weapon.VersionSafe)
            return Manager().ShowSimpleDialog(
                "NonVersionSafeWeapon", "teamedit.title",
                {"teamedit.weapon.not_version_safe", TextKey(Language::GetWeaponNameKey(weapon.Id))});
    }
}

// Compares slot by slot and only by the owned ids of hero and weapon. The order counts, so heroes
// A, B against B, A are different, and so are teams of unequal length. A changed costume alone
// makes no difference.
bool TeamEditingActivity::IsDifferentFromWarDefenseTeam(const std::vector<TeamMemberDefinition>& teamMembers) const {
    const AllianceWarPlayer* player = AllianceBattleStatus::Current().WarPlayer;
    return player && !std::ranges::equal(teamMembers, player->TeamData.TeamMembers,
                                         [](const TeamMemberDefinition& own, const AllianceWarTeamMember& held) {
                                             return own.OwnedHeroId == held.OwnedIds.OwnedHeroId &&
                                                    own.OwnedWeaponId == held.OwnedIds.OwnedWeaponId;
                                         });
}

// Both answers copy the action, because the player may answer long after this call has returned
// and its reference is gone.
void TeamEditingActivity::AskPermissionToSaveChanges(const Action& action) {
    const auto save = [this, action] { _view->SaveEditedTeamsIfNeeded(action); };
    const auto discard = [this, action] {
        // The index goes back before the teams are reset, so that the view already finds the
        // remembered team when it rebuilds them.
        TeamSelectedIndex = GetLastTeamUsed();
        _view->ResetEditedTeams();
        action();
    };
    // Each button closes the dialog before its work runs, so a dialog opened by the save or by the
    // action is not closed in its place.
    Manager().ShowSimpleDialog("TeamEditSaveChanges", "teamedit.savechanges.title", "teamedit.savechanges.message",
                               DialogType::Normal,
                               {{"common.save", Manager().CloseThen(save)},
                                {"common.discard", Manager().CloseThen(discard), ButtonStyle::Red}});
}

// Only informs the player; neither the teams nor the selected index change.
void TeamEditingActivity::ShowEmptyTeamDialog() {
    Manager().ShowSimpleDialog("EmptyTeam", "teamedit.emptyteam.startbattle.title",
                               "teamedit.emptyteam.startbattle.message");
}

}  // namespace morvik
