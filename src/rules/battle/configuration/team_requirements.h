/*
 * Two plain records that restrict a team, one by rarity ceilings and one by a list of banned
 * elements. They only hold the limits; enforcing them is left to whoever reads them.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

// The highest rarities that an event admits.
class TeamRarityRequirements {
public:
    static constexpr const char* MasterworkId = "masterwork";
    static constexpr const char* MercenaryId = "mercenary";

    std::string Id;
    int32_t MaxHeroRarity = 0;
    int32_t MaxWeaponRarity = 0;
    int32_t MaxItemRarity = 0;

    // Compares characters, not pointers, because Id is a std::string; case matters.
    bool IsMasterwork() const { return Id == MasterworkId; }
    bool IsMercenary() const { return Id == MercenaryId; }

    MODEL(TeamRarityRequirements)
};

class TeamElementRequirements {
public:
    std::string Id;
    std::vector<ElementType> BannedElements;

    MODEL(TeamElementRequirements)
};

}  // namespace morvik
