/*
 * Holds what a member carries through the event, and joins the stored hero health to the slots of
 * a team.
 */
#include "rules/hexmap/hex_map_player_state.h"

#include "rules/battle/modes/hex_map_team.h"

namespace morvik {

MODEL_MEMBERS(HexMapPlayerState) = {
    MEMBER(OwnedHeroIdToHeroHealth),
    MEMBER(ItemIdToAmountLeft),
    MEMBER(EnergyLeft),
    MEMBER(CurrentCellIndex),
};

HexMapPlayerState::HexMapPlayerState(const AllianceMember& member, int32_t currentCellIndex, int32_t initialEnergy)
    : AllianceMember(member), EnergyLeft(initialEnergy), CurrentCellIndex(currentCellIndex) {
    // The copied member may have been marked online, so this has to follow the base copy.
    IsOnline = false;
}

// Overwrites this object in place, so those who share a pointer to it see the new values.
void HexMapPlayerState::Update(const HexMapPlayerState& player) {
    UpdateFrom(player);
    OwnedHeroIdToHeroHealth = player.OwnedHeroIdToHeroHealth;
    ItemIdToAmountLeft = player.ItemIdToAmountLeft;
    EnergyLeft = player.EnergyLeft;
    CurrentCellIndex = player.CurrentCellIndex;
}

std::vector<HexMapTeamMember> HexMapPlayerState::GetTeamMemberDefinitions(
    const std::vector<TeamMemberDefinition>& teamMembers) const {
    std::vector<HexMapTeamMember> team;
    for (const TeamMemberDefinition& slot : teamMembers) {
        // Null for a hero without an entry, who then gets full health worked out from the slot's
        // hero definition. Nothing is stored by asking.
        const HexMapHeroHealth* stored = OwnedHeroIdToHeroHealth.TryGetValue(slot.OwnedHeroId);
        team.push_back({slot, stored ? *stored : HexMapHeroHealth::FullHeroHealth(slot.ActiveHeroDefinitionId)});
    }
    return team;
}

}  // namespace morvik
