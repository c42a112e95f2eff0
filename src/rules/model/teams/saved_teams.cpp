/*
 * Keeps the player's line-ups in Teams, a table from team id to TeamDefinition, and looks them up,
 * replaces them and sweeps out stale ones. Ids are built from a slot index or from tournament
 * requirements, so the same inputs lead back to the same entry. An update of a line-up first
 * asserts the matching check, then stores through StoreTeam, then records a TeamsUpdatedEvent.
 * DefenseTeamPower is derived from Teams and DefenseTeamIndex, so RecordTeamChanges has to run
 * after both have been written.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The teams that the player has saved: their ids, finding them, changing them.

std::string Heroes::GetMainTeamId(int32_t teamIndex) { return MainTeamsPrefix + std::to_string(teamIndex + 1); }

std::string Heroes::GetPvpEventAttackTeamId(const std::string& rarityRequirementId,
                                            const std::string& elementRequirementId) {
    return rarityRequirementId + "|" + elementRequirementId + "|attack";
}

// The suffix has to stay at the end, because UpdateRequirementTeam recognises a tournament defence
// by it and applies the stricter checks.
std::string Heroes::GetPvpEventDefenseTeamId(const std::string& rarityRequirementId,
                                             const std::string& elementRequirementId) {
    return rarityRequirementId + "|" + elementRequirementId + PvpEventDefenseSuffix;
}

bool Heroes::IsClassQuestTeam(const std::string& id) const { return Config().HeroClass->ClassGroups.ContainsKey(id); }

// A rarity requirement id or a class group id serves as a team id as it stands. Tournament ids are
// not split up: they are rebuilt from each configured entry and compared, so a team stops being
// valid once its entry leaves the configuration.
bool Heroes::IsRequirementTeamId(const std::string& teamId) const {
    if (Config().Battle->TeamRarityRequirements.ContainsKey(teamId) || IsClassQuestTeam(teamId)) return true;
    return GLH::Any(Config().PvpEvents->PvpEventEntries, [&](const auto& entry) {
        return teamId == GetPvpEventDefenseTeamId(entry.RarityRequirementsId, entry.ElementRequirementsId) ||
               teamId == GetPvpEventAttackTeamId(entry.RarityRequirementsId, entry.ElementRequirementsId);
    });
}

bool Heroes::IsValidTeamId(const std::string& teamId) const {
    return IsMainTeam(teamId) || teamId == AllianceWarDefenseTeamId || teamId == LegendsQuestTeamId ||
           teamId == HexMapAttackTeamId || IsRequirementTeamId(teamId);
}

// Gives a copy, so changes to it reach the state only through StoreTeam. An id with nothing stored
// yields a team of empty slots rather than a failure.
TeamDefinition Heroes::GetTeam(const std::string& teamId) const {
    const TeamDefinition* team = HasTeam(teamId);
    return team ? *team : TeamDefinition::EmptyTeam();
}

std::vector<TeamDefinition> Heroes::GetMainTeams() const {
    std::vector<TeamDefinition> teams;
    for (int32_t index = 0; index < MainTeamsCount; index++) teams.push_back(GetMainTeam(index));
    return teams;
}

TeamDefinition Heroes::GetPvpEventAttackTeam(const std::string& rarityRequirementId,
                                             const std::string& elementRequirementId) const {
    return GetTeam(GetPvpEventAttackTeamId(rarityRequirementId, elementRequirementId));
}

TeamDefinition Heroes::GetPvpEventDefenseTeam(const std::string& rarityRequirementId,
                                              const std::string& elementRequirementId) const {
    return GetTeam(GetPvpEventDefenseTeamId(rarityRequirementId, elementRequirementId));
}

bool Heroes::TeamHasHero(const std::string& teamId, const std::string& ownedHeroId) const {
    const TeamDefinition* team = HasTeam(teamId);
    return team && team->HasHero(ownedHeroId);
}

bool Heroes::TeamHasWeapon(const std::string& teamId, const std::string& ownedWeaponId) const {
    const TeamDefinition* team = HasTeam(teamId);
    return team && team->HasWeapon(ownedWeaponId);
}

// Looks only at the slots that MainTeamsCount covers. Teams still stored for slots lost in
// RemoveTeamSlots do not count.
bool Heroes::IsInMainTeam(const std::string& ownedHeroId) const {
    for (int32_t index = 0; index < MainTeamsCount; index++) {
        if (TeamHasHero(GetMainTeamId(index), ownedHeroId)) return true;
    }
    return false;
}

bool Heroes::IsWeaponInMainTeam(const std::string& ownedWeaponId) const {
    for (int32_t index = 0; index < MainTeamsCount; index++) {
        if (TeamHasWeapon(GetMainTeamId(index), ownedWeaponId)) return true;
    }
    return false;
}

bool Heroes::IsHeroInWarDefense(const std::string& ownedHeroId) const {
    return TeamHasHero(AllianceWarDefenseTeamId, ownedHeroId);
}

bool Heroes::IsHeroInEventTeam(const std::string& ownedHeroId) const {
    return GLH::Any(EventTeamIds, [&](const char* teamId) { return TeamHasHero(teamId, ownedHeroId); });
}

// Takes the owned id of a hero or of a weapon. The stored line-up alone is not enough: it counts
// only while a MonsterIsland event is active at the state's own time.
bool Heroes::IsOnIsland(const std::string& ownedId) const {
    return (TeamHasHero(HexMapAttackTeamId, ownedId) || TeamHasWeapon(HexMapAttackTeamId, ownedId)) &&
           Config().Events->GetActiveEvent(EventType::MonsterIsland, _progress->Time);
}

bool Heroes::IsHeroInPvpEventDefense(const std::string& ownedHeroId, const std::string& rarityRequirementId,
                                     const std::string& elementRequirementId) const {
    return TeamHasHero(GetPvpEventDefenseTeamId(rarityRequirementId, elementRequirementId), ownedHeroId);
}

// Gives the hero in the costume chosen for this team, or null when the hero is not in it. The
// slots walked here are temporary copies, so the pointer must lead to the definition and not into
// a slot.
const HeroDefinition* Heroes::TryGetHexMapHeroDefinition(const std::string& ownedHeroId) const {
    for (const TeamMemberDefinition& member : GetHexMapAttackTeam().FilledSlots()) {
        if (member.OwnedHeroId == ownedHeroId) return &Definition(ownedHeroId, member.ActiveHeroDefinitionId);
    }
    return nullptr;
}

// The result is a set, so a team that holds several of the ids is listed once.
OrderedSet<std::string> Heroes::GetTeamsUsingOwnedIds(const std::vector<std::string>& ownedIds) const {
    OrderedSet<std::string> teamIds;
    for (const auto& [teamId, team] : Teams) {
        for (const std::string& ownedId : ownedIds) {
            if (team.HasHero(ownedId) || team.HasWeapon(ownedId)) teamIds.Add(teamId);
        }
    }
    return teamIds;
}

// A known id is overwritten in place. A new one is added through _vacantTeamPlaces, which also
// does the removing in RemoveInvalidTeams, so entries should not be added to or removed from Teams
// around it.
void Heroes::StoreTeam(const std::string& teamId, const TeamDefinition& team) {
    if (TeamDefinition* stored = Teams.TryGetValue(teamId)) {
        *stored = team;
    } else {
        _vacantTeamPlaces.Add(Teams, teamId, team);
    }
}

void Heroes::RemoveInvalidTeams() {
    // The keys are copied to a list first, because the loop removes entries from the table.
    for (const std::string& teamId : Teams.Keys().ToList()) {
        if (!IsValidTeamId(teamId)) _vacantTeamPlaces.Remove(Teams, teamId);
    }
}

// Every given team counts as changed, as it does on the server, which cannot tell.
void Heroes::UpdateMainTeams(const UpdateMainTeamsOperation& operation) {
    GLH::Assert(operation.DefenseTeamIndex >= 0 && operation.DefenseTeamIndex < MainTeamsCount);
    // The loop below reads one team per slot, so a shorter or longer list is refused as a whole.
    GLH::AssertEqual(static_cast<int32_t>(operation.Teams.size()), MainTeamsCount);
    // Must come before the stores: the check compares the given teams with those still stored and
    // with the old DefenseTeamIndex.
    GLH::AssertEqual(CanUpdateMainTeams(operation.Teams, operation.DefenseTeamIndex), OperationResult::Ok);
    OrderedSet<std::string> teamIds;
    for (int32_t index = 0; index < MainTeamsCount; index++) {
        StoreTeam(GetMainTeamId(index), At(operation.Teams, index));
        teamIds.Add(GetMainTeamId(index));
    }
    // Compared before the index is overwritten, otherwise it would never count as changed.
    const bool defenseChanged = DefenseTeamIndex != operation.DefenseTeamIndex;
    DefenseTeamIndex = operation.DefenseTeamIndex;
    RecordTeamChanges(teamIds, defenseChanged);
}

void Heroes::UpdateTeamName(const UpdateTeamNameOperation& operation) {
    TeamDefinition team = GetTeam(operation.TeamId);
    // An empty name may be given again, but any other name has to differ from the stored one. For
    // an id with nothing stored, GetTeam gives an empty team, and that is then saved with the
    // name.
    GLH::Assert(operation.TeamName.empty() || team.TeamName != operation.TeamName);
    team.TeamName = operation.TeamName;
    StoreTeam(operation.TeamId, team);
}

void Heroes::UpdateRequirementTeam(const TeamDefinition& team, const std::string& teamId) {
    if (teamId.ends_with(PvpEventDefenseSuffix)) {
        // A tournament defence needs a hero in each slot, while other requirement teams may have
        // gaps.
        GLH::Assert(team.IsFull());
        GLH::AssertEqual(CanUpdatePvpEventDefenseTeam(team), OperationResult::Ok);
    }
    GLH::AssertEqual(CanUpdateTeam(team, teamId), OperationResult::Ok);
    // Main teams and the war defence have updates of their own with further checks. A main team
    // stored here would also bypass RecordTeamChanges, which keeps DefenseTeamPower in step.
    GLH::Assert(teamId != AllianceWarDefenseTeamId);
    GLH::Assert(!IsMainTeam(teamId));
    StoreTeam(teamId, team);
    RemoveInvalidTeams();
    _progress->RecordChange(TeamsUpdatedEvent(teamId));
}

void Heroes::UpdateAllianceWarDefenseTeam(const UpdateAllianceWarDefenseTeamOperation& operation) {
    GLH::AssertEqual(CanUpdateAllianceWarDefenseTeam(operation.Team), OperationResult::Ok);
    StoreTeam(AllianceWarDefenseTeamId, operation.Team);
    _progress->RecordChange(TeamsUpdatedEvent(AllianceWarDefenseTeamId));
}

// The id comes from the current tournament and not from the caller. It ends with the defence
// suffix, so the team takes the stricter branch of UpdateRequirementTeam.
void Heroes::UpdatePvpEventDefenseTeam(const TeamDefinition& team) {
    const PvpEventState& tournament = *_progress->PvpEvents;
    UpdateRequirementTeam(
        team, GetPvpEventDefenseTeamId(tournament.RarityRequirementsId(), tournament.ElementRequirementsId()));
}

void Heroes::UpdateLegendsQuestTeam(const TeamDefinition& team) { UpdateRequirementTeam(team, LegendsQuestTeamId); }

// The teams of the lost slots stay stored.
void Heroes::RemoveTeamSlots(int32_t amount) {
    // Never goes below the initial count: if that were 3 and the player had 5 slots, taking 4 away
    // would leave 3. An amount of zero or less changes nothing.
    if (amount < 1 || MainTeamsCount <= InitialMainTeamsCount) return;
    MainTeamsCount = std::max(InitialMainTeamsCount, MainTeamsCount - amount);
}

// Writes straight into the stored teams and skips ids with nothing stored. It neither records a
// change nor recomputes DefenseTeamPower, both of which RecordTeamChanges does.
void Heroes::RemoveOwnedIdFromTeams(const std::string& ownedId, const OrderedSet<std::string>& teamIds) {
    for (const std::string& teamId : teamIds) {
        TeamDefinition* team = Teams.TryGetValue(teamId);
        if (!team) continue;
        for (TeamMemberDefinition& member : team->TeamMembers) {
            // Losing the hero resets the whole slot, weapon and costume included, while losing the
            // weapon leaves the hero in place with the default one.
            if (member.OwnedHeroId == ownedId) member.Remove();
            if (member.OwnedWeaponId == ownedId) member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
        }
    }
}

bool Heroes::LayDownUnfitWeapons(TeamDefinition& team) const {
    bool any = false;
    for (TeamMemberDefinition& member : team.TeamMembers) {
        // Has to come before the lookups, since the markers for an empty slot and a default weapon
        // are not owned ids.
        if (member.IsEmpty() || member.HasDefaultWeapon()) continue;
        const ElementType element = ConfigurationOf(Definition(member.OwnedHeroId)).Element;
        // The same test as in ValidateTeam, which would otherwise fail on this team when it is
        // next checked.
        if (_progress->Weapons->GetOwnedWeaponConfiguration(member.OwnedWeaponId).Suits(element)) continue;
        member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
        any = true;
    }
    return any;
}

void Heroes::LayDownUnfitWeapons() {
    OrderedSet<std::string> changed;
    for (const std::string& teamId : Teams.Keys().ToList()) {
        if (LayDownUnfitWeapons(Teams.Item(teamId))) changed.Add(teamId);
    }
    // With no team changed the set is empty, and the call returns without recording anything.
    RecordTeamChanges(changed, false);
}

void Heroes::RecordTeamChanges(const OrderedSet<std::string>& updatedTeams, bool defenseTeamIndexChanged) {
    if (updatedTeams.Empty() && !defenseTeamIndexChanged) return;
    Present(_progress).RecordChange(TeamsUpdatedEvent(updatedTeams, defenseTeamIndexChanged));
    // The power depends on which team defends and on who is in it. It is therefore recomputed when
    // the index has moved or when the defending team is among those updated, and a change to
    // another team leaves it alone.
    if (defenseTeamIndexChanged || updatedTeams.Contains(GetMainTeamId(DefenseTeamIndex))) {
        DefenseTeamPower = GetTeamPower(GetMainDefenseTeam());
    }
}

void Heroes::RecordTeamChanges(const std::string& updatedTeamId) { RecordTeamChanges({updatedTeamId}, false); }

}  // namespace morvik
