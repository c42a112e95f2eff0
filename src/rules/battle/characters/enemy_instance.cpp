/*
 * Adds to the common character what is particular to enemies: the countdown to their attack, mana
 * income by kind of enemy, a moving weak point, and attack and defence scaled for PvP. The
 * countdown is kept in thousandths of a turn, and positions in thousandths of a column.
 * UpdateTurnAndCheckCanAttack is the step taken once per turn, and it also closes the count of
 * weak point hits that HitWeakpoint builds up. Heal and Revive wrap the base methods to bring an
 * enemy back into the battle.
 */
#include "rules/battle/characters/enemy_instance.h"

#include <algorithm>
#include <utility>

#include "core/random/random.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"

namespace morvik {

EnemyInstance::EnemyInstance(std::shared_ptr<const EnemyConfiguration> characterConfig,
                             std::shared_ptr<const EnemyDefinition> definition,
                             const EnemyPositionInFormation& enemyPosition, int32_t startingTurnsToAttack,
                             const CharacterArguments& arguments)
    : CharacterInstance(true, std::move(characterConfig), std::move(definition), arguments),
      _enemyPosition(enemyPosition),
      _currentTurnsToAttackPerMil(startingTurnsToAttack * 1000) {
    Init(arguments);
    // Read after Init, so that the starting armour becomes the maximum; with none, MaxArmor keeps
    // its value.
    if (CurrentArmor >= 1) MaxArmor = CurrentArmor;
    const BattleConfiguration& config = *arguments.Config.Battle;
    // For enemies that are not heroes, 1000 leaves the stats as they are, so GetAttack and
    // GetDefense need no check of their own.
    _pvpNormalAttackMultiplierPerMil = IsHero() ? config.PvpHeroNormalAttackMultiplierPerMil : 1000;
    _pvpSpecialAttackMultiplierPerMil = IsHero() ? config.PvpHeroSpecialAttackMultiplierPerMil : 1000;
    _pvpDefenseMultiplierPerMil = IsHero() ? config.PvpHeroDefenseMultiplierPerMil : 1000;
}

const EnemyConfiguration& EnemyInstance::Configuration() const {
    // The constructor accepts only an EnemyConfiguration, which is what makes this unchecked cast
    // valid. Definition relies on the same rule.
    return static_cast<const EnemyConfiguration&>(*BaseConfiguration);
}

const EnemyDefinition& EnemyInstance::Definition() const {
    return static_cast<const EnemyDefinition&>(*BaseDefinition);
}

bool EnemyInstance::Normal() const {
    return Configuration().Type == EnemyType::Normal || Configuration().Type == EnemyType::Zombie;
}

bool EnemyInstance::Titan() const {
    return Configuration().Type == EnemyType::Titan || Configuration().Type == EnemyType::RareTitan;
}

// Either the original enemy or the present one is enough, so a boss still counts as one when its
// current configuration does not say so.
bool EnemyInstance::Boss() const { return OriginalEnemy().Configuration().IsBoss() || Configuration().IsBoss(); }

int32_t EnemyInstance::SizeInColumns() const {
    const EnemyInstance& original = OriginalEnemy();
    // The original is asked in turn, and the recursion ends at an enemy that is its own original.
    return &original == this ? Configuration().SizeInColumns() : original.SizeInColumns();
}

// From its own centre to the nearest point of the target's width.
bool EnemyInstance::IsNear(const CharacterInstance& target) const {
    if (!target.IsEnemy()) return false;
    const auto& other = static_cast<const EnemyInstance&>(target);
    const int32_t centre = LeftPositionPerMil() + Configuration().SizeInColumns() * 500;
    const int32_t width = other.Configuration().SizeInColumns() * 1000;
    // Tells how far along the target's width the centre lies, from 0 at its left edge to 1000 at
    // its right. A centre at 500 and a target from 2000 to 4000 give -750, clamped to 0, so the
    // nearest point is 2000 and dx is -1500.
    const int32_t along = std::clamp(DivOrZero((centre - other.LeftPositionPerMil()) * 1000, width), 0, 1000);
    const int32_t dx = centre - (other.LeftPositionPerMil() + along * width / 1000);
    const int32_t dy = BottomPositionPerMil() - other.BottomPositionPerMil();
    // Comparing squares avoids a root. A distance equal to the radius is not near.
    return dx * dx + dy * dy < NearToTargetRadiusPerMil * NearToTargetRadiusPerMil;
}

bool EnemyInstance::UpdateTurnAndCheckCanAttack() {
    // The stun is noted before the hit count is cleared for the next turn. An enemy that cannot
    // act returns below without its countdown moving.
    WasStunnedByWeakPointHits = IsStunnedByWeakPointHits();
    _consecutiveWeakPointWeaponHits = 0;
    if (!IsAlive() || WasStunnedByWeakPointHits || IsRemovedFromBattle || HasStatusEffect(StatusEffectType::Paralyze) ||
        Attack == 0) {
        return false;
    }
    _currentTurnsToAttackPerMil -= 1000;
    // Less than a whole turn left is enough to attack. From 1500 the countdown drops to 500 and
    // the enemy attacks; with 2500 per attack it then restarts at 3000.
    if (_currentTurnsToAttackPerMil > 999) return false;
    _currentTurnsToAttackPerMil += Configuration().TurnsToAttackPerMil;  // a part of a turn carries over
    return true;
}

void EnemyInstance::AddManaPerTurn(const BattleConfiguration& battleConfig, BattleLogic& battleLogic) {
    AddMana(IsHero()  ? battleConfig.PvpHeroManaPerTurn
            : Titan() ? battleConfig.TitanManaPerTurn
                      : battleConfig.EnemyManaPerTurn,
            battleLogic);
}

SpecialAction EnemyInstance::AddManaPerWeaponHit(const BattleConfiguration& battleConfig, int32_t currentCombos,
                                                 BattleLogic& battleLogic) {
    const int32_t full = IsHero()  ? battleConfig.PvpHeroManaPerWeaponHit
                         : Titan() ? battleConfig.TitanManaPerWeaponHit
                                   : battleConfig.EnemyManaPerWeaponHit;
    // The first combo gives the full amount, and later ones give less down to a floor. With full
    // 1000, a decrement of 100 and a minimum of 400, combo 4 gives 700 and combo 9 gives 400
    // instead of 200.
    const int32_t step = full * battleConfig.ManaPerWeaponHitDecrementPerComboPerMil / 1000;
    const int32_t least = full * battleConfig.MinManaPerWeaponHitMultiplierPerMil / 1000;
    return AddMana(std::max(full - step * (currentCombos - 1), least), battleLogic);
}

// It always moves: a draw of the same column is followed by a draw among the others.
void EnemyInstance::UpdateWeakPoint(IRandom& random) {
    if (!Titan()) return;
    const int32_t left = LeftPositionPerMil() / 1000;
    // An enemy standing between columns touches one more than its size.
    const int32_t columns = SizeInColumns() + (LeftPositionPerMil() % 1000 != 0 ? 1 : 0);
    int32_t column = random.NextInt(columns);
    // The offset runs from 1 to columns - 1, so it cannot come full circle: from column 2 of 4 it
    // reaches 3, 0 or 1.
    if (left + column == _weakPointColumn) column = (column + random.NextInt(columns - 1) + 1) % columns;
    _weakPointColumn = left + column;
}

HitResult EnemyInstance::HitWeakpoint(BattleLogic& battleLogic, int32_t damage, const HitOptions& options,
                                      bool isDamageReflected) {
    const HitResult result = Hit(battleLogic, damage, SpecialActions::None(), options);
    // Reflected damage still hurts but does not add to the consecutive hits.
    if (!isDamageReflected) _consecutiveWeakPointWeaponHits++;
    return result;
}

int32_t EnemyInstance::GetAttack(bool specialAttack, bool adjustedForPvp) const {
    if (!adjustedForPvp) return Attack;
    return Attack * (specialAttack ? _pvpSpecialAttackMultiplierPerMil : _pvpNormalAttackMultiplierPerMil) / 1000;
}

int32_t EnemyInstance::GetDefense(bool adjustedForPvp) const {
    return adjustedForPvp ? Defense * _pvpDefenseMultiplierPerMil / 1000 : Defense;
}

void EnemyInstance::UpdateAttack(int32_t attack) {
    Attack = attack;
    // Specials hold their own copy of the attack, so a change that bypassed this method would
    // leave them with the old value. Special may be null, but the entries of
    // RandomSpecialInstances must not be.
    if (Special) Special->CharacterAttack = attack;
    for (const auto& special : RandomSpecialInstances) special->CharacterAttack = attack;
}

void EnemyInstance::OverrideStatsForTitan(int32_t attack, int32_t defense, int32_t maxHealth, int32_t maxArmor,
                                          int32_t currentHealth, int32_t currentArmor) {
    UpdateAttack(attack);
    BaseDefense = Defense = defense;
    // The maximum is set before the current health, so SetCurrentHealth already works against the
    // new limit.
    MaxHealth = BattleMaxHealth = maxHealth;
    MaxArmor = maxArmor;
    SetCurrentHealth(currentHealth);
    CurrentArmor = currentArmor;
}

SpecialAction EnemyInstance::Heal(int32_t healthPoints, BattleLogic& battleLogic, const HealOptions& options) {
    SpecialAction record = CharacterInstance::Heal(healthPoints, battleLogic, options);
    // A heal that restored nothing does not bring the enemy back, whereas Revive does so first and
    // whatever the amount.
    if (record->HealthPoints > 0) ReturnToBattle();
    return record;
}

SpecialAction EnemyInstance::Revive(int32_t healthPoints, BattleLogic& battleLogic) {
    ReturnToBattle();
    return CharacterInstance::Revive(healthPoints, battleLogic);
}

}  // namespace morvik
