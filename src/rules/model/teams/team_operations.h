/*
 * Holds the plain request data for changing teams: the main teams as a whole, one team's name, a
 * requirement team and several teams bound to one purpose. Each class ties its data to one
 * OperationType through OperationOf and contains no logic of its own. AddTeamOperations takes the
 * OperationRules that these operations are meant for.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/model/teams/team_definition.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class UpdateMainTeamsOperation : public OperationOf<OperationType::UpdateMainTeams> {
public:
    std::vector<TeamDefinition> Teams;  // all of them
    int32_t DefenseTeamIndex = 0;

    POLYMORPHIC_MODEL(UpdateMainTeamsOperation, Operation)
};

// Carries the new name beside the team's id, so a rename travels without the team's members.
class UpdateTeamNameOperation : public OperationOf<OperationType::UpdateTeamName> {
public:
    std::string TeamName;
    std::string TeamId;

    POLYMORPHIC_MODEL(UpdateTeamNameOperation, Operation)
};

class UpdateRequirementTeamOperation : public OperationOf<OperationType::UpdateRequirementTeam> {
public:
    std::string TeamId;
    TeamDefinition Team;

    POLYMORPHIC_MODEL(UpdateRequirementTeamOperation, Operation)
};

class UpdateAllianceWarDefenseTeamOperation : public OperationOf<OperationType::UpdateAllianceWarDefenseTeam> {
public:
    TeamDefinition Team;

    POLYMORPHIC_MODEL(UpdateAllianceWarDefenseTeamOperation, Operation)
};

class UpdatePvpEventDefenseTeam : public OperationOf<OperationType::UpdatePvpEventDefenseTeam> {
public:
    TeamDefinition Team;

    POLYMORPHIC_MODEL(UpdatePvpEventDefenseTeam, Operation)
};

class UpdateLegendsQuestTeamOperation : public OperationOf<OperationType::UpdateLegendsQuestTeam> {
public:
    TeamDefinition Team;

    POLYMORPHIC_MODEL(UpdateLegendsQuestTeamOperation, Operation)
};

void AddTeamOperations(OperationRules& rules);

}  // namespace morvik
