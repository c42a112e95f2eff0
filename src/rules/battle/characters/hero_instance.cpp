/*
 * Builds a member of the player's team, checks that his weapon's element suits him, and keeps a
 * running total of the damage aimed at him before the shared hit handling runs.
 */
#include "rules/battle/characters/hero_instance.h"

#include <cstdlib>

#include "rules/common/glh.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

HeroInstance::HeroInstance(std::shared_ptr<const HeroConfiguration> characterConfig,
                           std::shared_ptr<const HeroDefinition> definition, const CharacterArguments& arguments)
    : CharacterInstance(false, std::move(characterConfig), std::move(definition), arguments) {
    Init(arguments);
    const WeaponInstance& weapon = Present(Weapon());
    // A weapon without an element fits a hero of any element, so only a different, real element
    // reaches the assertion.
    if (weapon.Element() == Element() || weapon.Element() == ElementType::None) return;
    GLH::AssertWithContext(false, "Weapon (" + weapon.Id() + ", " + NameOf(weapon.Element()) +
                                      ") element type doesn't match Hero (" + IdConfig() + ", " + NameOf(Element()) +
                                      ") element type. Check if configuration is correct.");
}

bool HeroInstance::IsNear(const CharacterInstance& target) const {
    // The indexes may differ by at most 1: for Index 2 that is 1, 2 and 3. An enemy is refused
    // first, whatever its Index.
    return !target.IsEnemy() && std::abs(Index - target.Index) < 2;
}

HitResult HeroInstance::Hit(BattleLogic& battleLogic, int32_t damage, const SpecialActions& sideEffects,
                            const HitOptions& options) {
    // Counted before the base class handles the blow, so the total holds the full damage however
    // much is absorbed there.
    TotalDamageReceived += damage;
    return CharacterInstance::Hit(battleLogic, damage, sideEffects, options);
}

}  // namespace morvik
