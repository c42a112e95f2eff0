/*
 * Decides whether a hero, weapon or item may join a team, by element, class and rarity. Heroes and
 * weapons share the element check, and a requirement that is not set refuses nobody.
 */
#include "screens/teams/lineup/team_restrictions.h"

#include <algorithm>

#include "rules/battle/configuration/team_requirements.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"

namespace morvik {

bool TeamRestrictions::IsElementAllowed(ElementType element) const {
    // Must come first: were ProhibitedElement None too, the comparison below would refuse it.
    if (element == ElementType::None) return true;
    return element != ProhibitedElement &&
           !(ElementRequirements && std::ranges::count(ElementRequirements->BannedElements, element));
}

bool TeamRestrictions::IsHeroAllowed(const HeroConfiguration& hero) const {
    if (HeroClassRequirements && !std::ranges::count(HeroClassRequirements->HeroClasses, hero.ClassType)) return false;
    // The maximum itself is still admitted: a limit of 3 lets in rarity 3 and refuses 4.
    return IsElementAllowed(hero.Element) && (!RarityRequirements || hero.Rarity <= RarityRequirements->MaxHeroRarity);
}

bool TeamRestrictions::IsWeaponAllowed(const WeaponConfiguration& weapon) const {
    return IsElementAllowed(weapon.Element) &&
           (!RarityRequirements || weapon.Rarity <= RarityRequirements->MaxWeaponRarity);
}

bool TeamRestrictions::IsItemAllowed(const ItemConfiguration& item) const {
    return !RarityRequirements || item.Rarity <= RarityRequirements->MaxItemRarity;
}

}  // namespace morvik
