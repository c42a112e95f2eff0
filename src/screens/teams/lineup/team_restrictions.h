#pragma once

#include <memory>
#include <string>

#include "rules/battle/board/records/element_type.h"

namespace morvik {

class HeroClassGroup;
class HeroConfiguration;
class ItemConfiguration;
class TeamElementRequirements;
class TeamRarityRequirements;
class WeaponConfiguration;

// What a battle admits. This decides what the player is offered; the rules check a team again when it is used.
struct TeamRestrictions {
    std::shared_ptr<const TeamRarityRequirements> RarityRequirements;
    std::shared_ptr<const TeamElementRequirements> ElementRequirements;
    std::shared_ptr<const HeroClassGroup> HeroClassRequirements;
    ElementType ProhibitedElement = ElementType::None;

    bool HasTeamRequirements() const { return RarityRequirements || ElementRequirements || HeroClassRequirements; }
    bool IsHeroAllowed(const HeroConfiguration& hero) const;
    bool IsWeaponAllowed(const WeaponConfiguration& weapon) const;
    bool IsItemAllowed(const ItemConfiguration& item) const;

private:
    bool IsElementAllowed(ElementType element) const;
};

}  // namespace morvik
