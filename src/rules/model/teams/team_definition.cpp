/*
 * Lists the members by which line-ups are serialised and answers questions about their slots. An
 * unfilled slot stays in the list as a marked member, so slot positions are kept and the questions
 * test the marker rather than the length.
 */
#include "rules/model/teams/team_definition.h"

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(TeamMemberDefinition) = {
    MEMBER(OwnedHeroId),
    MEMBER(OwnedWeaponId),
    MEMBER(ActiveHeroDefinitionId, Optional),
};
MODEL_MEMBERS(TeamDefinition) = {MEMBER(TeamMembers), MEMBER(BattleItemIds), MEMBER(TeamName, Optional)};

TeamDefinition TeamDefinition::EmptyTeam(std::vector<std::string> battleItemIds) {
    // The members are built by default, so each slot starts with no hero and the default weapon.
    // The values follow the order in which the fields are declared.
    return {std::vector<TeamMemberDefinition>(Size), std::move(battleItemIds), ""};
}

bool TeamDefinition::IsEmpty() const {
    return !GLH::Any(TeamMembers, [](const auto& member) { return !member.IsEmpty(); });
}

bool TeamDefinition::IsFull() const {
    return !GLH::Any(TeamMembers, [](const auto& member) { return member.IsEmpty(); });
}

std::vector<TeamMemberDefinition> TeamDefinition::FilledSlots() const {
    return GLH::Where(TeamMembers, [](const auto& member) { return !member.IsEmpty(); });
}

bool TeamDefinition::HasHero(const std::string& ownedHeroId) const {
    return GLH::Any(TeamMembers,
                    [&](const auto& member) { return !member.IsEmpty() && member.OwnedHeroId == ownedHeroId; });
}

bool TeamDefinition::HasWeapon(const std::string& ownedWeaponId) const {
    return GLH::Any(TeamMembers, [&](const auto& member) {
        return !member.HasDefaultWeapon() && member.OwnedWeaponId == ownedWeaponId;
    });
}

}  // namespace morvik
