/*
 * Builds one side of a battle from the player's team slots and names the fields that belong to its
 * stored model.
 */
#include "rules/battle/modes/team_data.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The effects are optional because they are set only for masterwork battles.
MODEL_MEMBERS(TeamData) = {
    MEMBER(HeroDefinitions),
    MEMBER(WeaponDefinitions),
    MEMBER(MasterworkStatusEffects, Optional),
};

TeamData TeamData::ExtractFromProgress(const GameProgress& progress, const LogicConfiguration& config,
                                       const std::vector<TeamMemberDefinition>& teamMembers) {
    const BattleConfiguration& battle = *config.Battle;
    TeamData team;
    for (const TeamMemberDefinition& member : teamMembers) {
        // Skipped before either list grows, so an empty slot leaves no gap and the indices of both
        // lists stay in step.
        if (member.IsEmpty()) continue;
        const HeroDefinition& hero =
            Present(progress.Heroes->GetOwnedHeroDefinition(member.OwnedHeroId, member.ActiveHeroDefinitionId));
        team.HeroDefinitions.push_back(hero);
        // The default weapon is not owned and has no entry to look up, so it is derived from the
        // hero's element.
        team.WeaponDefinitions.push_back(member.HasDefaultWeapon()
                                             ? battle.GetDefaultWeaponDefinition(battle.GetHeroElement(hero))
                                             : progress.Weapons->GetOwnedWeaponDefinition(member.OwnedWeaponId));
    }
    return team;
}

}  // namespace morvik
