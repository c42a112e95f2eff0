/*
 * Lists the serialised members of the team operations and registers a rule for each that hands it
 * to the matching update of Heroes. The rules check nothing themselves: a team that is not allowed
 * fails in the assertions of those updates. A new operation needs both its member list and its
 * rule.
 */
#include "rules/model/teams/team_operations.h"

#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(UpdateMainTeamsOperation) = {MEMBER(Teams), MEMBER(DefenseTeamIndex)};
MODEL_MEMBERS(UpdateTeamNameOperation) = {MEMBER(TeamName), MEMBER(TeamId)};
MODEL_MEMBERS(UpdateRequirementTeamOperation) = {MEMBER(TeamId), MEMBER(Team)};
MODEL_MEMBERS(UpdateAllianceWarDefenseTeamOperation) = {MEMBER(Team)};
MODEL_MEMBERS(UpdatePvpEventDefenseTeam) = {MEMBER(Team)};
MODEL_MEMBERS(UpdateLegendsQuestTeamOperation) = {MEMBER(Team)};

void AddTeamOperations(OperationRules& rules) {
    rules.Add<UpdateMainTeamsOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->UpdateMainTeams(operation); });
    rules.Add<UpdateTeamNameOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->UpdateTeamName(operation); });
    // The team id comes from the operation here. The tournament and legends quest updates end in
    // the same method, but with an id chosen by Heroes.
    rules.Add<UpdateRequirementTeamOperation>([](GameProgress& state, auto& operation) {
        state.Heroes->UpdateRequirementTeam(operation.Team, operation.TeamId);
    });
    rules.Add<UpdateAllianceWarDefenseTeamOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->UpdateAllianceWarDefenseTeam(operation); });
    rules.Add<UpdatePvpEventDefenseTeam>(
        [](GameProgress& state, auto& operation) { state.Heroes->UpdatePvpEventDefenseTeam(operation.Team); });
    rules.Add<UpdateLegendsQuestTeamOperation>(
        [](GameProgress& state, auto& operation) { state.Heroes->UpdateLegendsQuestTeam(operation.Team); });
}

}  // namespace morvik
