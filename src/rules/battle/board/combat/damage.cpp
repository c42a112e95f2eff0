/*
 * Works out how hard a blow lands and who pays for it. GetDamage turns attack and defence into a
 * number, ApplyDamageModifiers raises, lowers, shares or withholds it, the caller hits the target,
 * and HitAttackersBackIfNeeded sends damage back. A DefenderBeforeHit has to be taken before the
 * hit, and the blow's ModifiedDamage passed on, since it holds the amount used for hitting back.
 * Whether a blow is reflected is asked twice, before the hit to spare the defender and after it to
 * strike the attackers, so both answers must agree.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/properties/damage/damage_terms.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"

namespace morvik {

namespace {

// Each effect of the type multiplies in its turn, and each product is rounded down.
int32_t MultipliedByEach(StatusEffectType type, const CharacterInstance& bearer, int32_t damage) {
    // Rounding at every step makes the order count: 7 with effects of 500 and 1500 goes to 3 and
    // then 4, in the other order to 10 and then 5. Without such an effect the damage comes back
    // unchanged.
    for (StatusEffectInstance* effect : bearer.GetStatusEffects()) {
        if (effect->StatusEffect() == type)
            damage = damage * CheckedCast<NumberStatusInstance>(effect)->Number() / 1000;
    }
    return damage;
}

// Only the first family that fits the blow counts.
int32_t AfterReceivedDamageModifiers(const CharacterInstance& defender, int32_t damage, const BlowKind& kind) {
    using enum StatusEffectType;
    // A critical normal blow of a strong element on a bearer of all three families meets the
    // critical one alone. Without that family it falls through to the next test rather than going
    // unmodified.
    if (kind.IsCritical && defender.HasStatusEffect(CriticalDamageReceivedModifier)) {
        return MultipliedByEach(CriticalDamageReceivedModifier, defender, damage);
    }
    if (!kind.Special && defender.HasStatusEffect(DamageReceivedModifier)) {
        return MultipliedByEach(DamageReceivedModifier, defender, damage);
    }
    if (!kind.IsStrongElementAttack) return damage;
    return MultipliedByEach(OpposingElementDamageModifier, defender, damage);
}

const ElementMirrorStatusInstance* MirrorOf(const CharacterInstance& defender) {
    return defender.GetFirstStatusEffect<ElementMirrorStatusInstance>(StatusEffectType::ElementMirror);
}

}  // namespace

// ---- how much ----

// base   = max(1, attack * a - defense * d) + attack * s / defense
// damage = base * (1 + combo + critical + colour + weak point), divided for a weapon, then spread at random
int32_t BattleLogic::GetDamage(int32_t attack, int32_t defense, const DamageTerms& terms, IRandom& random) const {
    const BattleConfiguration& config = _battleConfig;
    const int32_t lead = attack * config.DamageAttackMultiplierPerMil - defense * config.DamageDefenseMultiplierPerMil;
    // With attack 1000, defence 500, multipliers of 1000 and 500 per mil and a second multiplier
    // of 50, lead is 750000 and base is 750 + 100 = 850. When defence outweighs attack, the first
    // part is 1 instead of zero or less.
    const int32_t base = std::max(1, lead / 1000) + DivOrZero(attack * config.SecondDamageAttackMultiplier, defense);
    // Each share is taken from base, so bonuses add up and do not compound: 850 with a combo of
    // 200 and a critical of 500 per mil gives 850 + 170 + 425 = 1445, not 1530.
    const auto share = [base](int32_t perMil) { return base * perMil / 1000; };

    int32_t damage = base + share(terms.ComboDamageBonusPerMil);
    if (terms.IsCritical) damage += share(config.CriticalBaseDamageMultiplierIncrementPerMil);
    if (terms.IsStrongElementAttack) {
        damage += share(config.StrongElementBaseDamageMultiplierIncrementPerMil);
    } else if (terms.IsWeakElementAttack) {
        damage -= share(config.WeakElementBaseDamageMultiplierDecrementPerMil);
    }
    if (terms.IsWeakPointHit) damage += share(config.WeakPointHitBaseDamageMultiplierIncrementPerMil);
    // Divides what the bonuses have built up: a divisor of 2000 turns 1445 into 722.
    if (terms.IsWeaponAttack) damage = DivOrZero(damage * 1000, config.DamageDivisorForWeaponsPerMil);

    // At least 1, so the range for the draw does not collapse to a point on small blows. At 50 per
    // mil, 1445 gives a spread of 72 and bounds of 1373 and 1517.
    const int32_t spread = std::max(1, damage * config.FinalVariableDamageMultiplierPerMil / 1000);
    return std::max(config.MinimumDamage, random.NextInt(damage - spread, damage + spread));
}

// Draws from the battle's own Random; the overload above lets a caller bring another generator.
int32_t BattleLogic::GetDamage(int32_t attack, int32_t defense, const DamageTerms& terms) {
    return GetDamage(attack, defense, terms, Random);
}

// The order is special skill, battle-wide multiplier, attacker's buff, then the defender's side.
// On the way it can already hit the defender's soul-connected allies; the defender itself is left
// for the caller to hit.
ModifiedDamage BattleLogic::ApplyDamageModifiers(CharacterInstance& defender, Attackers attackers, int32_t damage,
                                                 const BlowKind& kind, const SpecialActions& sideEffects) {
    if (kind.Special) {
        damage = MultipliedByEach(StatusEffectType::SpecialSkillDamageModifier, Present(attackers.First()), damage);
    }
    damage = damage * CurrentDamageMultiplierPerMil() / 1000;
    // The first attacker whose buff raises the damage settles it and the rest are not asked. If
    // three would make 100 into 100, 130 and 150, the result is 130; a lower value is ignored.
    for (CharacterInstance* attacker : attackers) {
        const int32_t raised =
            attacker->ApplyDamageMultiplierPerTargetBuffIfNeeded(*this, defender, damage, sideEffects);
        if (raised <= damage) continue;
        damage = raised;
        break;
    }

    const bool bypass = kind.BypassDefensiveBuffs;
    ModifiedDamage blow{.DamageForCounterAttackAndReflect = damage, .BypassDefensiveBuffs = bypass};
    const bool isSoulReflector = DefenderReflectsDamageUsingSoulConnect(defender, bypass);
    // On a reflected blow Damage stays 0, so the caller's hit brings the defender no damage, while
    // the full amount is kept for hitting back.
    if (!isSoulReflector && !DefenderReflectsDamage(defender, attackers, bypass)) {
        // Stored before the received-damage modifiers, so a defender who takes less through them
        // still answers by the unreduced share.
        blow.DamageForCounterAttackAndReflect = ApplySoulConnectionIfNeeded(defender, damage, sideEffects, bypass);
        blow.Damage = AfterReceivedDamageModifiers(defender, blow.DamageForCounterAttackAndReflect, kind);
    } else if (attackers.First() != &defender) {
        blow.Notification =
            isSoulReflector ? AttackNotificationType::SoulConnectReflect : AttackNotificationType::Reflected;
    }
    return blow;
}

int32_t BattleLogic::ApplyItemDamageModifierIfNeeded(const CharacterInstance& target, int32_t healthPoints) {
    return MultipliedByEach(StatusEffectType::ItemDamageModifier, target, healthPoints);
}

// An ethereal target can lose at most what its minions have: with 50 minion health a blow of 80
// becomes 50 and is marked Ethereal, while a blow of 50 passes unmarked. The notification is
// written only when the blow is cut, so an earlier value otherwise survives.
int32_t BattleLogic::ApplyDamageInvulnerabilitiesIfNeeded(const CharacterInstance& target, int32_t hitPoints,
                                                          AttackNotificationType& notification) {
    if (!target.IsEthereal() || target.CurrentMinionsHealth() >= hitPoints) return hitPoints;
    notification = AttackNotificationType::Ethereal;
    return target.CurrentMinionsHealth();
}

int32_t BattleLogic::ApplyRegenerationInvulnerabilitiesIfNeeded(const CharacterInstance& target, int32_t hitPoints,
                                                                AttackNotificationType& notification) {
    if (!target.IsEthereal()) return hitPoints;
    notification = AttackNotificationType::Ethereal;
    return 0;
}

int32_t BattleLogic::ApplyHealPropertiesIfNeeded(const UseSpecialInfo& useSpecialInfo, const CharacterInstance& target,
                                                 int32_t amount, bool isPropertyEffect) {
    if (isPropertyEffect) return amount;
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    const auto* property = special.GetSpecialProperty(SpecialProperty::IncreasedHealForLowHealthTarget);
    if (!property) return amount;
    const auto& boost = static_cast<const IncreasedHealForLowHealthTargetPropertyConfiguration&>(property->Config);
    // The limit is inclusive: with a limit of 300, a target at 300 per mil gets the flat increment
    // and one at 301 does not.
    const bool isLow = target.HealthPerMil() <= boost.MaximumTargetHealthForIncreasedDamagePerMil.At(special.Level);
    return isLow ? amount + boost.HealIncrement.At(special.Level) : amount;
}

int32_t BattleLogic::ApplyArmorPropertiesIfNeeded(const UseSpecialInfo& useSpecialInfo, const CharacterInstance& target,
                                                  int32_t amount, bool isPropertyEffect) {
    if (isPropertyEffect) return amount;
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    const auto* property = special.GetSpecialProperty(SpecialProperty::IncreasedArmorForLowHealthTarget);
    if (!property) return amount;
    const auto& boost = static_cast<const IncreasedArmorForLowHealthTargetPropertyConfiguration&>(property->Config);
    const bool isLow = target.HealthPerMil() <= boost.MaximumTargetHealthForIncreasedArmorPerMil.At(special.Level);
    return isLow ? amount + boost.ArmorIncrement.At(special.Level) : amount;
}

// ---- plain damage ----

SpecialActionInfo& BattleLogic::HitAndRecord(CharacterInstance& target, int32_t damage, CharacterInstance* attacker,
                                             const SpecialActions& sideEffects) {
    // Callers here name an attacker only for counter-attacks. The record is returned by reference
    // so that they can add a source or notification to it.
    const HitResult hit = target.Hit(*this, damage, sideEffects, {.Attacker = attacker});
    return sideEffects.Add(GetNewSpecialActionIndex(), target, SpecialEffectType::Damage, hit.HealthDamage,
                           hit.ArmorDamage);
}

// Answers the damage after the ethereal cut, not what Hit took from health or armour.
int32_t BattleLogic::ApplyHealthDamageToTarget(CharacterInstance& target, int32_t damage,
                                               const SpecialActions& specialActions, const SpecialActions& sideEffects,
                                               bool isMainTarget) {
    AttackNotificationType notification = AttackNotificationType::None;
    damage = ApplyDamageInvulnerabilitiesIfNeeded(target, damage, notification);
    const HitResult hit = target.Hit(*this, damage, sideEffects);
    auto& record = specialActions.Add(GetNewSpecialActionIndex(), target, SpecialEffectType::Damage, hit.HealthDamage,
                                      hit.ArmorDamage, 0, isMainTarget);
    record.SideEffects = sideEffects;
    record.AttackNotification = notification;
    return damage;
}

// Rounds up, so a positive share of a living target costs at least one point: 100 per mil of 333
// health is 34, and 1 per mil of 50 is 1.
int32_t BattleLogic::ApplyCurrentHealthBasedDamageToTarget(CharacterInstance& target, int32_t damageMultiplierPerMil,
                                                           const SpecialActions& specialActions,
                                                           const SpecialActions& sideEffects, bool isMainTarget) {
    const int32_t damage = MathUtils::IntegerCeilDivision(damageMultiplierPerMil * target.CurrentHealth, 1000);
    return ApplyHealthDamageToTarget(target, damage, specialActions, sideEffects, isMainTarget);
}

int32_t BattleLogic::ApplyMaxHealthBasedDamageToTarget(CharacterInstance& target, int32_t damageMultiplierPerMil,
                                                       const SpecialActions& specialActions,
                                                       const SpecialActions& sideEffects, bool isMainTarget) {
    const int32_t damage = MathUtils::IntegerCeilDivision(damageMultiplierPerMil * target.MaxHealth, 1000);
    return ApplyHealthDamageToTarget(target, damage, specialActions, sideEffects, isMainTarget);
}

void BattleLogic::TryResistDeathIfNeeded(CharacterInstance& target, int32_t hitPoints,
                                         const SpecialActions& sideEffects, bool wasAliveBeforeHit) {
    if (LevelHasNoHealOrRevive()) return;
    if (target.ResistDeathIfNeeded(hitPoints, *this, sideEffects, wasAliveBeforeHit) && sideEffects) {
        sideEffects.Add(GetNewSpecialActionIndex(), target, SpecialEffectType::ReviveFromDeath);
    }
}

// Armour that was broken heals as health too.
void BattleLogic::ApplyLifestealIfNeeded(Attackers characters, HitResult hit, const SpecialActions& sideEffects) {
    for (CharacterInstance* character : characters) {
        const auto* lifesteal = character->GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::Lifesteal);
        if (!lifesteal) continue;
        // The two parts are rounded and healed apart: at 100 per mil, 95 health and 15 armour give
        // 9 and 1, where a single sum would give 11.
        for (const int32_t taken : {hit.HealthDamage, hit.ArmorDamage}) {
            // Divided by the number of attackers, including those without lifesteal, whose part is
            // lost.
            const int32_t health = taken * lifesteal->Number() / 1000 / characters.Count();
            if (health > 0) sideEffects.Append(character->Heal(health, *this));
        }
    }
}

// ---- shared damage ----

int32_t BattleLogic::ApplySoulConnectionIfNeeded(CharacterInstance& target, int32_t damage,
                                                 const SpecialActions& sideEffects, bool bypassDefensiveBuffs) {
    if (bypassDefensiveBuffs || !target.HasStatusEffect(StatusEffectType::SoulConnection)) return damage;
    return ApplySoulConnection(StatusEffectType::SoulConnection, target, damage, sideEffects);
}

int32_t BattleLogic::ApplyReflectedSoulConnectionIfNeeded(CharacterInstance& target, int32_t damage,
                                                          const SpecialActions& sideEffects,
                                                          bool bypassDefensiveBuffs) {
    if (bypassDefensiveBuffs) return damage;
    return ApplySoulConnection(StatusEffectType::SoulConnectionReflectorReceiver, target, damage, sideEffects);
}

// Splits the damage over the members and deals it to all but the target, whose share is returned
// for the caller to deal. 100 among three is 33 each, with the remainder dropped. MinimumDamage is
// the floor, so many members can together take more than the blow.
int32_t BattleLogic::ApplySoulConnection(StatusEffectType type, CharacterInstance& target, int32_t damage,
                                         const SpecialActions& sideEffects) {
    // An enemy who has just fallen still counts until he is taken off the field.
    const CharacterList members = GLH::Where(GetAllies(target), [type](const CharacterInstance* ally) {
        const bool stands =
            ally->IsEnemy() ? !static_cast<const EnemyInstance*>(ally)->IsRemovedFromBattle : ally->IsAlive();
        return stands && ally->HasStatusEffect(type);
    });
    if (members.empty()) return damage;
    const int32_t share = std::max(_battleConfig.MinimumDamage, damage / static_cast<int32_t>(members.size()));
    for (CharacterInstance* member : members) {
        if (member->Index != target.Index) HitAndRecord(*member, share, nullptr, sideEffects);
    }
    return share;
}

// ---- hitting back ----

DefenderBeforeHit::DefenderBeforeHit(const CharacterInstance& defender)
    : Health(defender.CurrentHealth), Armor(defender.CurrentArmor) {
    const auto* deflection = defender.GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::DamageDeflection);
    if (deflection) DamageDeflectionPerMil = deflection->Number();
}

// ElementalArmor counts while some armour is left. DefenderReflectsDamage asks again after the
// hit, and a reflected blow, having carried 0 damage, has not itself worn that armour down.
bool BattleLogic::HasElementShield(const CharacterInstance& defender) {
    const CharacterPropertyType property = defender.CharacterProperty();
    return property == CharacterPropertyType::ElementShield ||
           (property == CharacterPropertyType::ElementalArmor && defender.CurrentArmor > 0);
}

// Bypassing buffs switches off the mirror but not the shield, which is a property of the
// character. One attacker of the defender's element is enough for the shield to turn the blow of
// the whole group.
bool BattleLogic::DefenderReflectsDamage(const CharacterInstance& defender, Attackers attackers,
                                         bool bypassDefensiveBuffs) {
    const auto hasItsColor = [&](const CharacterInstance* attacker) {
        return attacker->Element() == defender.Element();
    };
    return DefenderReflectsDamageUsingElementMirror(defender, attackers, bypassDefensiveBuffs) ||
           (HasElementShield(defender) && GLH::Any(attackers, hasItsColor));
}

bool BattleLogic::DefenderReflectsDamageUsingElementMirror(const CharacterInstance& defender, Attackers attackers,
                                                           bool bypassDefensiveBuffs) {
    // The count is tested first, so First is not null when its side is read. A combined blow never
    // meets the mirror, nor does one from the defender's own side.
    if (bypassDefensiveBuffs || attackers.Count() != 1 || attackers.First()->IsEnemy() == defender.IsEnemy())
        return false;
    const ElementMirrorStatusInstance* mirror = MirrorOf(defender);
    return mirror && mirror->Element() == attackers.First()->Element();
}

bool BattleLogic::DefenderReflectsDamageUsingSoulConnect(const CharacterInstance& defender, bool bypassDefensiveBuffs) {
    return !bypassDefensiveBuffs && defender.HasStatusEffect(StatusEffectType::SoulConnectionReflector);
}

void BattleLogic::HitAttackersBackIfNeeded(CharacterInstance& defender, Attackers attackers, ModifiedDamage& blow,
                                           const DefenderBeforeHit& before, const SpecialActions& sideEffects) {
    const int32_t damage = blow.DamageForCounterAttackAndReflect;
    const bool bypass = blow.BypassDefensiveBuffs;
    // Both calls run before the test, so a defender that passes damage on and also has a shield
    // answers in both ways. A counter-attack is left for blows that met neither and did not bypass
    // buffs.
    const bool isPassedOn = SoulConnectReflectDamageIfNeeded(defender, damage, sideEffects, bypass);
    const bool isReflected = ReflectDamageIfNeeded(defender, attackers, damage, sideEffects, bypass);
    if (!isPassedOn && !isReflected && !bypass)
        CounterattackDamageIfNeeded(defender, attackers, blow, before, sideEffects);
}

// The reflector takes the blow, and so do the receivers on the other side.
bool BattleLogic::SoulConnectReflectDamageIfNeeded(CharacterInstance& defender, int32_t totalDamage,
                                                   const SpecialActions& sideEffects, bool bypassDefensiveBuffs) {
    if (!DefenderReflectsDamageUsingSoulConnect(defender, bypassDefensiveBuffs)) return false;
    // The defender pays here because ApplyDamageModifiers left Damage at 0 for a soul reflector.
    HitAndRecord(defender, totalDamage, nullptr, sideEffects);
    CharacterInstance* receiver = GLH::RandomFirst(GetEnemies(defender), [](const CharacterInstance* opponent) {
        return opponent->HasStatusEffect(StatusEffectType::SoulConnectionReflectorReceiver);
    });
    // Still true without a receiver: the defender has taken the blow, and no counter-attack
    // follows.
    if (!receiver) return true;
    // One receiver is drawn to stand for the group. With 90 damage and three receivers, this call
    // hits the other two for 30 and the drawn one gets its 30 below, if it still lives.
    const int32_t share = ApplyReflectedSoulConnectionIfNeeded(*receiver, totalDamage, sideEffects, false);
    if (receiver->IsAlive() && !receiver->IsGhost()) {
        HitAndRecord(*receiver, share, nullptr, sideEffects).DamageSource = DamageSourceType::Reflect;
    }
    return true;
}

// Here and in a counter-attack, what an ethereal attacker is spared is spared to those after him too.
bool BattleLogic::ReflectDamageIfNeeded(CharacterInstance& defender, Attackers attackers, int32_t totalDamage,
                                        const SpecialActions& sideEffects, bool bypassDefensiveBuffs) {
    if (!DefenderReflectsDamage(defender, attackers, bypassDefensiveBuffs)) return false;
    const ElementMirrorStatusInstance* mirror = MirrorOf(defender);
    const int32_t rate = mirror ? mirror->Number() : _battleConfig.ElementShieldReflectionMultiplierPerMil;
    // 500 damage at 400 per mil is 200, or 100 for each of two attackers. Fallen ones count in the
    // divisor but are skipped below, so their part goes to nobody.
    int32_t damage = std::max(_battleConfig.MinimumDamage, DivOrZero(totalDamage * rate / 1000, attackers.Count()));
    for (CharacterInstance* attacker : attackers) {
        if (!attacker->IsAlive()) continue;
        AttackNotificationType notification = AttackNotificationType::None;
        // At 100 each, an ethereal attacker with 30 minion health takes 30 and leaves 30 as the
        // amount for those after him.
        damage = ApplyDamageInvulnerabilitiesIfNeeded(*attacker, damage, notification);
        SpecialActionInfo& record = HitAndRecord(*attacker, damage, nullptr, sideEffects);
        record.DamageSource = DamageSourceType::Reflect;
        record.AttackNotification = notification;
    }
    return true;
}

void BattleLogic::CounterattackDamageIfNeeded(CharacterInstance& defender, Attackers attackers, ModifiedDamage& blow,
                                              const DefenderBeforeHit& before, const SpecialActions& sideEffects) {
    blow.Notification = AttackNotificationType::None;
    // Read from the state before the hit, so a defender felled by the blow can still strike back.
    if (!before.DamageDeflectionPerMil) return;
    const CharacterList living = FilterTargetsByGhost({attackers.begin(), attackers.end()}, false);
    if (living.empty()) return;

    // Overkill is not returned: a blow of 500 on 100 health and 50 armour counts as 150, which at
    // 300 per mil is 45, or 22 for each of two attackers.
    const int32_t taken = std::min(blow.DamageForCounterAttackAndReflect, before.Armor + before.Health);
    int32_t damage = std::max(_battleConfig.MinimumDamage,
                              *before.DamageDeflectionPerMil * taken / 1000 / static_cast<int32_t>(living.size()));
    for (CharacterInstance* attacker : living) {
        AttackNotificationType notification = AttackNotificationType::None;
        damage = ApplyDamageInvulnerabilitiesIfNeeded(*attacker, damage, notification);
        HitAndRecord(*attacker, damage, &defender, sideEffects).AttackNotification = notification;

        // Looked up again in each round, so the charge works once per attacker struck and stops as
        // soon as the effect is gone.
        auto* charge =
            defender.GetFirstStatusEffect<ManaOnCounterAttackStatusInstance>(StatusEffectType::ManaOnCounterAttack);
        if (!charge) continue;
        const int32_t mana = charge->Activate();
        defender.AddMana(mana, *this);
        sideEffects.Add(GetNewSpecialActionIndex(), defender, SpecialEffectType::AddMana, 0, 0, mana);
    }
    blow.Notification = AttackNotificationType::Countered;
}

}  // namespace morvik
