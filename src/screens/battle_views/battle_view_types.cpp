/*
 * Makes the battle views' component types known to the engine by registering each class, from
 * heroes and enemies to texts and weapon effects, in a single function; it creates no views
 * itself.
 */
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/battlers/minion.h"
#include "screens/battle_views/enemies/titan_enemy.h"
#include "screens/battle_views/texts/combo_text.h"
#include "screens/battle_views/texts/damage_text.h"
#include "screens/battle_views/weapons/weapon_effects.h"

namespace morvik {

void RegisterBattleViewTypes() {
    using engine::ComponentType;
    ComponentType::Register<Hero>();
    ComponentType::Register<Enemy>();
    ComponentType::Register<TitanEnemy>();
    ComponentType::Register<Minion>();
    ComponentType::Register<DamageText>();
    ComponentType::Register<ComboText>();
    ComponentType::Register<WeaponProjectile>();
    ComponentType::Register<WeaponTrail>();
}

}  // namespace morvik
