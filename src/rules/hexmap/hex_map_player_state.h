#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/hexmap/hex_map_hero_health.h"
#include "rules/social/alliance/alliance_member.h"

namespace morvik {

class HexMapTeamMember;
class TeamMemberDefinition;

class HexMapPlayerState : public AllianceMember {
public:
    HexMapPlayerState() = default;
    HexMapPlayerState(const AllianceMember& member, int32_t currentCellIndex, int32_t initialEnergy);  // offline

    IndexedDictionary<std::string, HexMapHeroHealth> OwnedHeroIdToHeroHealth;  // who is not here is in full health
    IndexedDictionary<std::string, int32_t> ItemIdToAmountLeft;                // what is not here is in full stock
    int32_t EnergyLeft = 0;
    int32_t CurrentCellIndex = 0;

    void Update(const HexMapPlayerState& player);

    // A team's slots, each with the health that its hero carries.
    std::vector<HexMapTeamMember> GetTeamMemberDefinitions(const std::vector<TeamMemberDefinition>& teamMembers) const;

    void SetHeroCurrentHealth(const std::string& ownedHeroId, const HexMapHeroHealth& heroHealth) {
        OwnedHeroIdToHeroHealth.SetItem(ownedHeroId, heroHealth);
    }
    void SetItemAmountLeft(const std::string& itemId, int32_t amount) { ItemIdToAmountLeft.SetItem(itemId, amount); }
    void RefillItems() { ItemIdToAmountLeft.Clear(); }

    POLYMORPHIC_MODEL(HexMapPlayerState, AllianceMember)
};

}  // namespace morvik
