/*
 * Turns the tiles of a round into shots at the enemies, and carries out the enemies' normal
 * attacks on the heroes. FireWeapons sorts the tiles and FireWeapon fills one reused Shot for
 * each; ShootAt then works out a ShotOutcome for each enemy in front. Health, mana and bombs
 * change as the shots are worked out, one after another, so the order of tiles affects the result.
 * The handler receives the finished records together at the end. Both kinds of attack keep the
 * same sequence: roll for a miss, compute the damage, note the defender's state, hit, then
 * lifesteal and counter hits.
 */
#include <algorithm>
#include <tuple>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/battle_telemetry.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

namespace {

int32_t GetHeroesAttack(const CharacterList& heroes, bool isStrongElementAttack, ElementType enemyElement) {
    int32_t attack = 0;
    // The fallen count as well, as the caller's list holds them; a colour does not lose its
    // strength with a hero.
    for (const CharacterInstance* hero : heroes) {
        attack += hero->CurrentAttackPowerForNormalAttacks(
            {.AdjustedForPvp = true, .IsStrongElementAttack = isStrongElementAttack, .EnemyElement = enemyElement});
    }
    return attack;
}

HitOptions BlowOf(CharacterInstance* attacker) {
    // A tile whose colour has no hero strikes with default options and no attacker.
    if (!attacker) return {};
    return {.ArmorDamageIncrementPerMil = attacker->CurrentArmorBonusDamagePerMil(),
            .ArmorPiercingPerMil = attacker->CurrentArmorPiercingPerMil(),
            .Attacker = attacker};
}

}  // namespace

// What one tile fires. The lists are refilled for each tile of a round.
struct BattleLogic::Shot {
    // Set once for the round, unlike the fields below, which FireWeapon sets anew for each tile.
    int32_t ComboBonusPerMil = 0;
    int32_t Column = 0;
    ElementType Element = ElementType::None;
    CharacterList Heroes;               // all of that colour, the fallen too: their attacks add up
    CharacterInstance* Hero = nullptr;  // the one who fires, if the colour has any
    const WeaponInstance* Weapon = nullptr;
    EnemyList Enemies;  // they share the damage
    // Drawn once for the tile, so the enemies who share the damage get a critical hit together or
    // not at all.
    bool IsCritical = false;

    // Used as a divisor. It cannot be zero there, because FireWeapon returns before ShootAt when
    // the list is empty.
    int32_t EnemyCount() const { return static_cast<int32_t>(Enemies.size()); }
};

// What a shot does to one enemy.
struct BattleLogic::ShotOutcome {
    // The flags are set at the start, while the combo bonus is filled in by GetWeaponDamage before
    // the formula reads it.
    DamageTerms Terms;
    AttackNotificationType Notification = AttackNotificationType::None;
    HitResult Hit = {};
    // Stays 0 on a miss and on a hit at a weak point.
    int32_t EnemyMana = 0;
    SpecialActions SideEffects = {};
};

// ---- the heroes' shots ----

// The tiles nearest to the enemies fire first, from right to left.
void BattleLogic::FireWeapons(const std::vector<Combo>& combos) {
    std::vector<Position> positions;
    for (const Combo& combo : combos) positions.insert(positions.end(), combo.Positions.begin(), combo.Positions.end());
    // A higher Y goes first and, within a row, a higher X: the tiles (X 2, Y 4), (X 0, Y 5) and (X
    // 3, Y 4) fire as (0, 5), (3, 4), (2, 4).
    std::ranges::sort(positions, [](Position a, Position b) { return std::tie(a.Y, a.X) > std::tie(b.Y, b.X); });

    Shot shot;
    shot.ComboBonusPerMil =
        _battleConfig.GetWeaponBaseDamageMultiplierIncrementPerMil(_currentTurnMatchCombos, _currentTurnBlastCombos);
    std::vector<WeaponAttackInfo> attacks;
    attacks.reserve(positions.size());
    for (const Position position : positions) {
        const GridElementState& cell = _board[position];
        // A cell that can detonate and was not matched goes off instead of firing, and a matched
        // one fires like other tiles. Once the battle is finished the bomb does nothing, but its
        // cell still fires no weapon.
        if (cell.CanDetonate() && !cell.IsMatched) {
            if (!IsBattleFinished()) DetonateBomb(position);
        } else if (cell.Element.Special != SpecialElementType::Frozen) {
            attacks.push_back(FireWeapon(position, shot));
        }
    }
    Handler->FireWeapons(attacks);
}

WeaponAttackInfo BattleLogic::FireWeapon(Position position, Shot& shot) {
    const GridElementState& cell = _board[position];
    const ElementData& tile = cell.Element;
    // A tile with no special of its own is recorded under the kind of match it belonged to.
    const SpecialElementType special = tile.Special == SpecialElementType::None ? tile.MatchType : tile.Special;
    shot.Column = position.X;
    shot.Element = tile.Color;
    shot.Heroes.clear();
    for (HeroInstance* hero : HeroInstances) {
        if (hero->Element() == tile.Color) shot.Heroes.push_back(hero);
    }
    // The one picked lends his weapon, accuracy and critical chance, while the damage comes from
    // the attacks of the whole colour.
    shot.Hero = shot.Heroes.empty() ? nullptr : Pick(shot.Heroes);
    shot.Weapon = shot.Hero ? shot.Hero->Weapon() : &CreateDefaultWeapon(tile.Color);

    GetEnemiesInFront(position, shot.Enemies);
    // A shot that meets nobody brings mana for reaching the end of the field, and returns before a
    // critical hit is drawn.
    if (shot.Enemies.empty()) {
        const SpecialActions mana =
            GiveManaToHeroesWithElement(tile.Color, _battleConfig.ManaPerWeaponReachingEndOfTheField);
        return WeaponAttackInfo::NoEnemyInFront(position, Present(shot.Weapon), tile.Color, mana, special);
    }

    // A tile matched by the target practice bomb is critical without a draw, and one without a
    // hero cannot be critical.
    shot.IsCritical =
        shot.Hero && (cell.MatchedByTargetPracticeBomb || Random.NextBool(shot.Hero->CurrentCriticalChancePerMil()));
    WeaponAttackInfo attack(position, Present(shot.Weapon), tile.Color, special);
    for (EnemyInstance* enemy : shot.Enemies) attack.AddTargetInfo(ShootAt(*enemy, shot));
    return attack;
}

WeaponAttackTargetInfo BattleLogic::ShootAt(EnemyInstance& target, const Shot& shot) {
    // Without a hero the colour gives neither advantage nor drawback.
    const bool isStrong = shot.Hero && ElementTypeHelper::IsStrongAgainst(shot.Element, target.Element());
    const bool isWeak = shot.Hero && !isStrong && ElementTypeHelper::IsWeakAgainst(shot.Element, target.Element());
    ShotOutcome outcome{{.IsCritical = shot.IsCritical,
                         .IsStrongElementAttack = isStrong,
                         .IsWeakElementAttack = isWeak,
                         .IsWeaponAttack = true,
                         .IsWeakPointHit = target.IsWeakPoint(shot.Column)}};
    // With no hero the shot has full accuracy, but the enemy may still dodge it.
    outcome.Notification = RollMiss(shot.Hero ? shot.Hero->CurrentAccuracyPerMil() : 1000, target);
    // Fixed before the hit, since HitWithWeapon replaces the notification. A shot that landed and
    // was then marked otherwise still earns the mana of an attack.
    const bool isMissed = outcome.Notification != AttackNotificationType::None;
    if (!isMissed) HitWithWeapon(target, shot, outcome);

    const int32_t mana = isMissed ? _battleConfig.ManaPerWeaponMiss : _battleConfig.ManaPerWeaponAttack;
    // The mana is split among the enemies and the remainder is lost: 10 for three enemies gives 3
    // for each of them, 9 together.
    SpecialActions manaRecords = GiveManaToHeroesWithElement(shot.Element, mana / shot.EnemyCount());
    Telemetry->RecordDamage(outcome.Hit.HealthDamage + outcome.Hit.ArmorDamage);

    WeaponAttackTargetInfo record(GetNewSpecialActionIndex(), target, outcome.Hit.HealthDamage, outcome.Hit.ArmorDamage,
                                  outcome.EnemyMana, outcome.Notification);
    // A weak point is shown as critical although GetWeaponDamage adds the weapon's critical bonus
    // for a drawn critical alone.
    record.IsCritical = shot.IsCritical || outcome.Terms.IsWeakPointHit;
    record.IsStrongElementAttack = isStrong;
    record.IsWeakElementAttack = isWeak;
    record.IsHeroMissing = !shot.Hero;
    // Read after the hit, so it reflects what this shot did.
    record.StunTarget = target.IsStunnedByWeakPointHits();
    record.GiveManaToHeroActions = std::move(manaRecords);
    record.SideEffects = std::move(outcome.SideEffects);
    return record;
}

ModifiedDamage BattleLogic::GetWeaponDamage(EnemyInstance& target, const Shot& shot, ShotOutcome& outcome) {
    DamageTerms& terms = outcome.Terms;
    // One hero of the colour who can bypass is enough for the whole shot.
    const bool bypass = GLH::Any(shot.Heroes, [&](CharacterInstance* hero) {
        return hero->CanBypassDefensiveBuffs(*this, outcome.SideEffects);
    });
    const int32_t defense = target.CurrentDefense({.BypassDefensiveBuffs = bypass, .AttackElement = shot.Element});
    // The weapon's stat is in thousandths, hence the division; the heroes' sum is used as it is.
    const int32_t attack = shot.Hero ? GetHeroesAttack(shot.Heroes, terms.IsStrongElementAttack, target.Element())
                                     : shot.Weapon->GetStatValuePerMil(CharacterStat::Attack) / 1000;

    // The reference is to the field in the terms, so the additions below reach the formula. With a
    // combo bonus of 200, a critical increment of 500 and an event bonus of 100 it ends at 800.
    // Starting from the shot's value keeps one enemy's additions from piling up on the next.
    int32_t& bonus = terms.ComboDamageBonusPerMil = shot.ComboBonusPerMil;
    if (shot.IsCritical) bonus += shot.Weapon->GetStatValuePerMil(CharacterStat::CriticalDamageIncrement);
    if (shot.Element == OpposingEventElementType) bonus += _extraElementalDamagePerMil;

    // The minimum applies to the share, not to the whole: 12 damage over four enemies is 3 apiece,
    // and a minimum of 5 raises that to 5 for each of them.
    const int32_t share = std::max(_battleConfig.MinimumDamage, GetDamage(attack, defense, terms) / shot.EnemyCount());
    return ApplyDamageModifiers(target, shot.Heroes, share, {shot.IsCritical, terms.IsStrongElementAttack, bypass},
                                outcome.SideEffects);
}

void BattleLogic::HitWithWeapon(EnemyInstance& target, const Shot& shot, ShotOutcome& outcome) {
    const SpecialActions& sideEffects = outcome.SideEffects;
    const HitOptions options = BlowOf(shot.Hero);
    ModifiedDamage blow = GetWeaponDamage(target, shot, outcome);
    const int32_t damage = ApplyDamageInvulnerabilitiesIfNeeded(target, blow.Damage, blow.Notification);

    // Must be taken before the hit, as the counter hits need to know the defender as he was.
    const DefenderBeforeHit before(target);
    // The shield works just against tiles of the enemy's own colour. A reflected shot does not set
    // off the talents for damage done.
    const bool isReflected = shot.Element == target.Element() && HasElementShield(target);
    if (!isReflected && shot.Hero) shot.Hero->ApplyTalentsForDamageDone(*this, target, damage, sideEffects);
    if (outcome.Terms.IsWeakPointHit) {
        outcome.Hit = target.HitWeakpoint(*this, damage, options, isReflected);
    } else {
        // The enemy gains his mana before he is hit, and the records of that gain precede those of
        // the hit. A weak point hit gives him none.
        const SpecialAction gain = target.AddManaPerWeaponHit(_battleConfig, _currentTurnMatchCombos, *this);
        outcome.EnemyMana = gain->ManaPoints;
        sideEffects.Append(gain->SideEffects);
        outcome.Hit = target.Hit(*this, damage, sideEffects, options);
    }

    // Works from what the hit really took, for the heroes of the colour together.
    ApplyLifestealIfNeeded(shot.Heroes, outcome.Hit, sideEffects);
    // An ethereal target does not strike back.
    if (blow.Notification != AttackNotificationType::Ethereal) {
        HitAttackersBackIfNeeded(target, shot.Heroes, blow, before, sideEffects);
    }
    // The hit may have landed and still carry a mark from the damage modifiers, which the record
    // has to show.
    outcome.Notification = blow.Notification;
}

const WeaponInstance& BattleLogic::CreateDefaultWeapon(ElementType type) {
    // A reference to the slot, so the assignment below fills the cache and the weapon is made once
    // per colour. The element's number is the index, so the list needs a slot for each element
    // that a tile can have.
    const WeaponInstance*& weapon = At(_defaultWeapons, static_cast<int32_t>(type));
    if (!weapon) {
        const WeaponDefinition definition{_battleConfig.DefaultWeaponId, 1, 1};
        weapon = &Make<WeaponInstance>(*_battleConfig.Weapons.Item(definition.Id), definition, *Config().WeaponLevelUp,
                                       type);
    }
    return *weapon;
}

SpecialActions BattleLogic::GiveManaToHeroesWithElement(ElementType element, int32_t mana) {
    if (const auto* moon = FindLevelProperty<MoonPropertyConfiguration>()) {
        // Each multiplier cuts off the fraction before the next: 15 mana under a moon of 500 is 7,
        // and a fog of 500 then leaves 3.
        mana = mana * moon->ManaRegenerationMultiplierPerMil / 1000;
    }
    if (const auto* fog = FindLevelProperty<FogPropertyConfiguration>()) {
        mana = mana * fog->ManaRegenerationMultiplierPerMil / 1000;
    }
    SpecialActions records;
    for (HeroInstance* hero : HeroInstances) {
        // The fallen and those with full mana get nothing and no record.
        if (hero->Element() != element || !hero->IsAlive() || hero->CurrentMana >= hero->MaxMana) continue;
        const SpecialAction gain = hero->AddMana(mana, *this);
        if (gain->ManaPoints < 1) continue;
        // The record holds what the hero really gained, which may differ from the amount offered.
        auto& record = records.Add(GetNewSpecialActionIndex(), *hero, SpecialEffectType::None, 0, 0, gain->ManaPoints);
        record.SideEffects = gain->SideEffects;
    }
    return records;
}

// ---- who stands in a column ----

// One whose left edge lies between two columns covers a column more.
bool BattleLogic::IsEnemyInFront(Position position, const EnemyInstance& enemy) {
    const int32_t left = enemy.LeftPositionPerMil();
    // With the left edge at 1500 and two columns in size, the range runs from 1 up to but not
    // including 2 + 2, so columns 1, 2 and 3 are covered. At 1000 it is 1 and 2. An ethereal enemy
    // can be shot at only while he has minions.
    return !enemy.IsRemovedFromBattle && position.X >= left / 1000 &&
           position.X < MathUtils::IntegerCeilDivision(left, 1000) + enemy.SizeInColumns() &&
           (!enemy.IsEthereal() || enemy.AliveMinions() != 0);
}

bool BattleLogic::HasEnemyInFront(Position position) const {
    return GLH::Any(CurrentWaveEnemies(), [&](const EnemyInstance* enemy) { return IsEnemyInFront(position, *enemy); });
}

// The nearest, or all who are equally near.
void BattleLogic::GetEnemiesInFront(Position position, EnemyList& enemies) const {
    // The caller reuses the list from tile to tile, so the last tile's enemies have to go first.
    enemies.clear();
    for (EnemyInstance* enemy : CurrentWaveEnemies()) {
        if (!IsEnemyInFront(position, *enemy)) continue;
        const int32_t depth = enemy->BottomPositionPerMil();
        // A smaller bottom position is nearer. With 3000, 2000 and 2000 the first is dropped when
        // the second comes, and the third joins the second.
        if (!enemies.empty() && depth < enemies.front()->BottomPositionPerMil()) enemies.clear();
        if (enemies.empty() || depth == enemies.front()->BottomPositionPerMil()) enemies.push_back(enemy);
    }
}

// ---- the enemies' attacks ----

EnemyAttackInfo BattleLogic::PerformNormalAttack(EnemyInstance& enemy, const CharacterList& livingHeroes) {
    // The list must have a member, and it is taken as given: taunt is not looked at here.
    CharacterInstance& target = ChooseTargetHero(livingHeroes);
    // Drawn before the miss roll and kept in the record even if the attack misses. Swapping the
    // two would change which random number each of them gets.
    const bool isCritical = Random.NextBool(enemy.CurrentCriticalChancePerMil());
    AttackNotificationType notification = RollMiss(enemy.CurrentAccuracyPerMil(), target);
    const SpecialActions sideEffects;
    HitResult hit;
    if (notification == AttackNotificationType::None) {
        ModifiedDamage blow = GetNormalAttackDamageToHero(enemy, target, isCritical, sideEffects);
        const int32_t damage = ApplyDamageInvulnerabilitiesIfNeeded(target, blow.Damage, blow.Notification);
        // Must precede the hit, for the same reason as with the heroes' shots.
        const DefenderBeforeHit before(target);
        hit = target.Hit(*this, damage, sideEffects, BlowOf(&enemy));
        ApplyLifestealIfNeeded(enemy, hit, sideEffects);
        if (blow.Notification != AttackNotificationType::Ethereal) {
            HitAttackersBackIfNeeded(target, enemy, blow, before, sideEffects);
        }
        notification = blow.Notification;
    }
    EnemyAttackInfo record(GetNewSpecialActionIndex(), enemy, target, hit.HealthDamage, hit.ArmorDamage, isCritical,
                           notification);
    record.SideEffects = sideEffects;
    return record;
}

// The advantage of an enemy's colour works through his attack, not through the formula's own term.
ModifiedDamage BattleLogic::GetNormalAttackDamageToHero(EnemyInstance& enemy, CharacterInstance& targetHero,
                                                        bool isCritical, const SpecialActions& sideEffects) {
    const bool isStrong = ElementTypeHelper::IsStrongAgainst(enemy.Element(), targetHero.Element());
    const int32_t attack = enemy.CurrentAttackPowerForNormalAttacks(
        {.AdjustedForPvp = true, .IsStrongElementAttack = isStrong, .EnemyElement = targetHero.Element()});
    const bool bypass = enemy.CanBypassDefensiveBuffs(*this, sideEffects);
    const int32_t defense = targetHero.CurrentDefense(
        {.BypassDefensiveBuffs = bypass, .AdjustedForPvp = true, .AttackElement = enemy.Element()});
    // An enemy has no combo, so the bonus in the formula is that of his critical hit or nothing.
    const int32_t bonus = isCritical ? enemy.GetWeaponStatValuePerMil(CharacterStat::CriticalDamageIncrement) : 0;
    const int32_t damage = GetDamage(attack, defense, {.IsCritical = isCritical, .ComboDamageBonusPerMil = bonus});

    const ModifiedDamage blow =
        ApplyDamageModifiers(targetHero, enemy, damage, {isCritical, isStrong, bypass}, sideEffects);
    // The talents see the damage before invulnerabilities are applied, whereas in HitWithWeapon
    // they see it afterwards.
    enemy.ApplyTalentsForDamageDone(*this, targetHero, blow.Damage, sideEffects);
    return blow;
}

}  // namespace morvik
