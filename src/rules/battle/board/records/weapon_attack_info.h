#pragma once

#include <utility>
#include <vector>

#include "core/collections/grid.h"
#include "rules/battle/board/records/step_records.h"

namespace morvik {

// One enemy that a shot reached. IsCritical is set for a hit on a weak point too; ManaPoints is what the enemy gained.
class WeaponAttackTargetInfo : public AttackInfo {
public:
    using AttackInfo::AttackInfo;

    SpecialActions GiveManaToHeroActions = SpecialActions::None();
    bool IsHeroMissing = false;  // the colour has no hero: the default weapon fired
    bool StunTarget = false;
};

// The shot of one matched tile.
class WeaponAttackInfo {
public:
    WeaponAttackInfo() = default;
    WeaponAttackInfo(Position projectilePosition, const WeaponInstance& weapon, ElementType element,
                     SpecialElementType special)
        : ProjectilePosition(projectilePosition), Element(element), Weapon(&weapon), Special(special) {}

    // A shot that flies to the end of the field.
    static WeaponAttackInfo NoEnemyInFront(Position weaponPosition, const WeaponInstance& weapon, ElementType element,
                                           SpecialActions giveManaToHeroActions, SpecialElementType special) {
        WeaponAttackInfo shot(weaponPosition, weapon, element, special);
        shot.GiveManaToHeroDueToMissActions = std::move(giveManaToHeroActions);
        return shot;
    }

    bool HasTarget() const { return !Targets.empty(); }
    void AddTargetInfo(WeaponAttackTargetInfo targetInfo) { Targets.push_back(std::move(targetInfo)); }

    Position ProjectilePosition;
    ElementType Element = ElementType::None;
    const WeaponInstance* Weapon = nullptr;
    SpecialElementType Special = SpecialElementType::None;  // the tile's own kind, or else the blast that took it
    std::vector<WeaponAttackTargetInfo> Targets;            // in the order of the hits
    SpecialActions GiveManaToHeroDueToMissActions = SpecialActions::None();
};

}  // namespace morvik
