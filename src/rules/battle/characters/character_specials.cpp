/*
 * Decides which special a character may use and carries one cast through to its target.
 * CastSpecial works through the special's direct effects in order, sending each to
 * ApplySpecialEffect, and turns to the target's mana last. Damage passes evasion, attack against
 * defense, modifiers and talents before the target is hit, and part of it can then flow back as
 * health or armor. Results travel in SpecialActions, with the consequences of a step hung on its
 * record as side effects. Multipliers are integers in thousandths, so 1000 leaves a value as it
 * is.
 */
#include <algorithm>
#include <cstdlib>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"

namespace morvik {

namespace {

// Null for a character without a special, so callers test the result before using it.
RotatingSpecialPropertyInstance* RotationOf(const CharacterInstance& character) {
    if (!character.Special) return nullptr;
    return character.Special->GetSpecialProperty<RotatingSpecialPropertyInstance>(SpecialProperty::RotatingSpecial);
}

}  // namespace

// ---- which special ----

bool CharacterInstance::CanUseSpecial() const {
    if (!IsAlive() || CurrentMana < MaxMana || !Special) return false;
    const bool blocked = HasStatusEffect(StatusEffectType::Silence) || HasStatusEffect(StatusEffectType::SpellSlay);
    // ResistSpecialBlocking outweighs both Silence and SpellSlay, but not missing mana or a
    // missing special, which have already answered false.
    return !blocked || HasStatusEffect(StatusEffectType::ResistSpecialBlocking);
}

// The order is the rule: Possession wins even when the root special is asked for, a root request
// skips the random and rotating choices, and a random special hides a rotation. The pointer is
// borrowed, and callers can get null.
CharacterSpecialInstance* CharacterInstance::GetSpecial(bool rootSpecial) const {
    if (HasStatusEffect(StatusEffectType::Possession)) return _mindlessAttackSpecial.get();
    if (rootSpecial) return Special.get();
    if (HasRandomSpecial()) return _nextRandomSpecial;
    const auto* rotation = RotationOf(*this);
    CharacterSpecialInstance* active = rotation ? rotation->GetActiveSpecial() : nullptr;
    return active ? active : Special.get();
}

void CharacterInstance::ResetCustomSpecialsIfNeeded(IRandom& random, bool init) {
    if (HasRandomSpecial()) {
        // The draw is held in _nextRandomSpecial, so GetSpecial keeps giving the same answer until
        // the next reset. Without random specials no number is drawn.
        const int32_t drawn = random.NextInt(0, static_cast<int32_t>(RandomSpecialInstances.size()) - 1);
        _nextRandomSpecial = At(RandomSpecialInstances, drawn).get();
    }
    if (auto* rotation = RotationOf(*this)) rotation->SetNextSpecial(init);
}

std::shared_ptr<CharacterSpecialInstance> CharacterInstance::GetFamilySpecial(
    const std::string& family, const BattleConfiguration& battleConfig) const {
    const auto& special = battleConfig.CharacterSpecials.Item(battleConfig.Families.Item(family)->FamilySpecialId);
    // The level is the fixed FamilySpecialLevel, while attack and boss standing are this
    // character's own. Each call builds a new instance.
    return std::make_shared<CharacterSpecialInstance>(*special, battleConfig,
                                                      CharacterSpecialInstance::FamilySpecialLevel, Attack, IsBoss());
}

// ---- a cast on one target ----

SpecialActions CharacterInstance::CastSpecial(UseSpecialInfo& useSpecialInfo, CharacterInstance& target,
                                              bool isMainTarget, BattleLogic& battleLogic) {
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    const SpecialActions records;
    // One index covers all the direct effects of this cast on the target. The mana change draws
    // its own afterwards, even if it then misses.
    const int32_t index = battleLogic.GetNewSpecialActionIndex();
    auto notification = AttackNotificationType::None;  // carries over from one effect to the next
    for (const DirectEffect& effect : special.SpecialEffects()) {
        // A fresh set for each effect, so that a record holds only what its own effect caused.
        const SpecialActions sideEffects;
        const HitResult hit = ApplySpecialEffect(
            useSpecialInfo, effect.EffectType, effect.GetPowerMultiplierPerMil(special.Level), target, sideEffects,
            battleLogic, notification, {.IsMainTarget = isMainTarget, .TypeOfTarget = special.TypeOfTarget()});
        auto& record =
            records.Add(index, target, effect.EffectType, hit.HealthDamage, hit.ArmorDamage, 0, isMainTarget);
        record.SideEffects = sideEffects;
        record.IsStrongElementAttack = special.StrongAttackElement() == target.Element();
        record.AttackNotification = notification;
    }

    const int32_t manaIndex = battleLogic.GetNewSpecialActionIndex();
    int32_t increment = special.TargetManaIncrementPerMil();
    for (const auto& family : _familyMembersCount) {
        // The first member is not counted: a family of 3 at 20 per member adds 40, a lone member
        // nothing.
        increment += special.TargetManaIncrementPerFamilyMemberPerMil() * (family.Value - 1);
    }
    const int32_t missChance = special.TargetManaIncrementMissChancePerMil();
    // A miss costs only the mana change; the records of the effects above are still returned.
    if (missChance > 0 && battleLogic.Random.NextBool(missChance)) return records;
    if (SpecialAction mana =
            ApplySpecialActionManaAddition(battleLogic, manaIndex, target, special.AbsorbMana(),
                                           special.DistributeAbsorbedMana(), isMainTarget, increment)) {
        records.Append(std::move(mana));
    }
    return records;
}

// For Heal and Revival the first number of the result is health given back, and for Armor the
// second is armor gained. CastSpecial passes both on unchanged, so the effect type must tell how
// to read them.
HitResult CharacterInstance::ApplySpecialEffect(UseSpecialInfo& useSpecialInfo, SpecialEffectType effectType,
                                                int32_t powerMultiplierPerMil, CharacterInstance& target,
                                                const SpecialActions& sideEffects, BattleLogic& battleLogic,
                                                AttackNotificationType& attackNotification,
                                                const SpecialEffectOptions& options) {
    switch (effectType) {
        case SpecialEffectType::Damage:
            return ApplyDamageFromSpecial(target, useSpecialInfo, powerMultiplierPerMil, sideEffects, battleLogic,
                                          attackNotification, options);
        case SpecialEffectType::Heal: {
            // Here the power is a flat amount, not a share of health: 250000 becomes 250.
            int32_t amount = BattleLogic::ApplyHealPropertiesIfNeeded(
                useSpecialInfo, target, powerMultiplierPerMil / 1000, options.IsPropertyEffect);
            amount = BattleLogic::ApplyRegenerationInvulnerabilitiesIfNeeded(target, amount, attackNotification);
            const SpecialAction heal = target.Heal(amount, battleLogic);
            sideEffects.Append(heal->SideEffects);
            return {heal->HealthPoints, 0};
        }
        case SpecialEffectType::Revival: {
            if (target.IsAlive() || battleLogic.LevelHasNoHealOrRevive()) return {};
            // A share of MaxHealth: 300 on 2000 gives 600. Dividing first would turn the 300 into
            // 0.
            const SpecialAction heal =
                target.Heal(powerMultiplierPerMil * target.MaxHealth / 1000, battleLogic, {.IgnoreFiends = true});
            // The passives return once the heal has run, and their records go ahead of the heal's
            // own side effects.
            if (!battleLogic.HouseRules()) target.ReApplyRemovedPassiveStatusEffects(battleLogic, sideEffects);
            sideEffects.Append(heal->SideEffects);
            return {heal->HealthPoints, 0};
        }
        case SpecialEffectType::Armor: {
            const int32_t amount = BattleLogic::ApplyArmorPropertiesIfNeeded(
                useSpecialInfo, target, powerMultiplierPerMil / 1000, options.IsPropertyEffect);
            return {0, target.AddArmor(amount, battleLogic)->ArmorPoints};
        }
        default: return {};
    }
}

// ---- its damage ----

HitResult CharacterInstance::ApplyDamageFromSpecial(CharacterInstance& target, UseSpecialInfo& useSpecialInfo,
                                                    int32_t specialPowerMultiplierPerMil,
                                                    const SpecialActions& sideEffects, BattleLogic& battleLogic,
                                                    AttackNotificationType& attackNotification,
                                                    const SpecialEffectOptions& options) {
    const CharacterSpecialInstance& special = Present(useSpecialInfo.Special);
    // Leaving here keeps attackNotification as it was passed in, and nothing below runs, neither
    // talents nor a blow back.
    if (target.EvadesSpecialDamage(special, sideEffects, options)) return HitResult::NoDamage();

    SpecialDamage terms = {useSpecialInfo, *this, target, battleLogic, sideEffects, specialPowerMultiplierPerMil};
    // This asks the special, while strong further down goes by the caster's own element, so the
    // two can differ. An increment of 300 turns a power of 2000 into 2600.
    if (special.IsStrongAgainstElement(target.Element())) {
        terms.PowerMultiplierPerMil = terms.PowerMultiplierPerMil *
                                      (_battleConfig.StrongElementSpecialDamageMultiplierIncrementPerMil + 1000) / 1000;
    }
    // Properties change the terms in place, so they must run before the power, critical and bypass
    // values are read below. They already see the power raised by the element bonus.
    for (const auto& property : special.Properties) property->ModifyDamage(terms);

    const bool strong = ElementTypeHelper::IsStrongAgainst(Element(), target.Element());
    const AttackQuery query = {
        .AdjustedForPvp = true, .IsStrongElementAttack = strong, .EnemyElement = target.Element()};
    const int32_t attack = SpecialAttackPower(terms, query);
    // If a property has already set the bypass, CanBypassDefensiveBuffs is not called and adds
    // nothing to sideEffects.
    const bool bypass = terms.BypassesDefensiveBuffs || (CanBypassDefensiveBuffs(battleLogic, sideEffects) &&
                                                         IsBypassDefensiveBuffsTalentActive(target));
    const int32_t defense = target.CurrentDefense(
        {.BypassDefensiveBuffs = bypass, .SpecialAttack = true, .AdjustedForPvp = true, .AttackElement = Element()});
    int32_t damage = battleLogic.GetDamage(
        attack, defense, {.IsCritical = terms.IsCritical, .ComboDamageBonusPerMil = terms.CriticalBonusPerMil});
    if (options.TypeOfTarget == TargetType::NearToTargetMinor && !options.IsMainTarget) {
        // Halves downwards but not below 1: 7 becomes 3, and 1 stays 1.
        damage = std::max(1, damage / 2);
    }

    ModifiedDamage blow = battleLogic.ApplyDamageModifiers(target, *this, damage,
                                                           {terms.IsCritical, strong, bypass, &special}, sideEffects);
    damage = BattleLogic::ApplyDamageInvulnerabilitiesIfNeeded(target, blow.Damage, blow.Notification);
    if (auto* effect =
            target.GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::ReceivedSpecialDamageModifier)) {
        // Scales what the invulnerabilities left over: a Number of 1200 turns 500 into 600.
        damage = damage * effect->Number() / 1000;
    }
    if (TalentsActive() &&
        battleLogic.CanApplyEffectFromSpecial(useSpecialInfo, target, sideEffects, SpecialEffectType::None)) {
        // Talents go by the damage of a normal attack.
        const int32_t normalDamage = battleLogic.GetDamage(CurrentAttackPowerForNormalAttacks(query), defense);
        ApplyTalentsForDamageDone(battleLogic, target, normalDamage, sideEffects);
    }

    // Must be taken before Hit changes the target, since absorbing and hitting back both go by the
    // state before the blow.
    const DefenderBeforeHit before(target);
    const int32_t armorDamage = options.ArmorPowerMultiplierPerMil.value_or(special.ArmorDamageIncrementPerMil());
    const HitResult result =
        target.Hit(battleLogic, damage, sideEffects, {armorDamage, CurrentArmorPiercingPerMil(), this});
    // Damage beyond the target's health is not absorbed: 500 against 120 health counts as 120.
    if (damage >= 1) AbsorbSpecialDamage(special, std::min(damage, before.Health), sideEffects);
    if (useSpecialInfo.IsCursed && HasStatusEffect(StatusEffectType::SoulConnectionReflector)) {
        battleLogic.SoulConnectReflectDamageIfNeeded(*this, damage, sideEffects, false);
    }
    if (blow.Notification != AttackNotificationType::Resisted &&
        blow.Notification != AttackNotificationType::Ethereal) {
        battleLogic.HitAttackersBackIfNeeded(target, *this, blow, before, sideEffects);
    }
    attackNotification = blow.Notification;
    return result;
}

// Runs on the target, not the caster. The talent is tried first, and if it dodges, Stealth is
// neither checked nor reported.
bool CharacterInstance::EvadesSpecialDamage(const CharacterSpecialInstance& special, const SpecialActions& sideEffects,
                                            const SpecialEffectOptions& options) {
    // A negative miss chance marks a special that no talent dodges.
    if (special.DirectSpecialEffectMissChancePerMil() >= 0 &&
        ActivatesTalent(TalentSkillType::DodgeSpecialDirectAttacks, sideEffects, options.IsMainTarget)) {
        return true;
    }
    // Stealth hides the target from indirect effects only, and Track cancels it.
    const bool hidden = options.IsIndirectEffect && HasStatusEffect(StatusEffectType::Stealth) &&
                        !HasStatusEffect(StatusEffectType::Track);
    if (hidden) Notify(sideEffects, AttackNotificationType::Stealth, options.IsMainTarget);
    return hidden;
}

int32_t CharacterInstance::SpecialAttackPower(const SpecialDamage& terms, const AttackQuery& query) const {
    // With a defense based special the increment and decrement terms play no part: 600 defense at
    // a power of 2500 gives 1500.
    const int32_t attack = terms.IsDefenseBased
                               ? CurrentDefense({.AdjustedForPvp = true}) * terms.PowerMultiplierPerMil / 1000
                               : CurrentAttackPowerForSpecial(terms.PowerMultiplierPerMil, query, terms.IncrementPerMil,
                                                              terms.DecrementPerMil);
    return IsHero() ? attack : attack * _battleConfig.MonstersSpecialStrengthMultiplierPerMil / 1000;
}

void CharacterInstance::AbsorbSpecialDamage(const CharacterSpecialInstance& special, int32_t damage,
                                            const SpecialActions& sideEffects) {
    if (special.AbsorbDamagePerMil() < 1) return;
    // A small hit still yields something: 3 damage at 200 would round to 0 and gives 1.
    int32_t amount = std::max(1, damage * special.AbsorbDamagePerMil() / 1000);
    const SideAffectedType side = BattleLogic::ActualSideAffected(*this, SideAffectedType::Heroes);
    const CharacterList receivers =
        _battleLogic.GetTargets(special.AbsorbTargetType(), IsEnemy(), Index, side, SpecialEffectType::Heal, this);
    // The minimum of 1 applies before the split, so a share can still be 0. Remainders are lost:
    // 100 among 3 gives 33 each.
    if (special.DistributeAbsorbedDamage()) amount = DivOrZero(amount, static_cast<int32_t>(receivers.size()));
    for (CharacterInstance* receiver : receivers) {
        // The caster may have fallen to a blow that came back.
        if (!receiver->IsAlive() && _battleLogic.HouseRules()) continue;
        sideEffects.Append(special.AbsorbDamageAsArmor() ? receiver->AddArmor(amount, _battleLogic)
                                                         : receiver->Heal(amount, _battleLogic));
    }
}

// ---- its mana ----

SpecialAction CharacterInstance::ApplySpecialActionManaAddition(BattleLogic& battleLogic, int32_t actionIndex,
                                                                CharacterInstance& target, bool absorbMana,
                                                                bool distributeAbsorbedMana, bool isMainTarget,
                                                                int32_t manaIncrementPerMil) {
    const SpecialActions sideEffects;
    auto notification = AttackNotificationType::None;
    int32_t mana = manaIncrementPerMil * target.MaxMana;
    // Gains round up and drains round towards zero. With a MaxMana of 150, an increment of 5 gives
    // 1 mana, while -5 gives 0.
    mana = manaIncrementPerMil > 0 ? MathUtils::IntegerCeilDivision(mana, 1000) : mana / 1000;
    // Asked only for a real drain, so one that rounded to 0 draws no talent.
    if (mana < 0 && target.ResistsSpecialManaDrain(*this, sideEffects, isMainTarget)) {
        notification = AttackNotificationType::Resisted;
        mana = 0;
    }
    mana = BattleLogic::ApplyRegenerationInvulnerabilitiesIfNeeded(target, mana, notification);
    // The points AddMana reports, not the amount asked for, go into the record and the absorption.
    const int32_t points = target.AddMana(mana, battleLogic, true)->ManaPoints;
    if (absorbMana) AbsorbMana(std::abs(points), distributeAbsorbedMana, sideEffects);
    // A resisted drain is still recorded, with 0 points. Null tells CastSpecial that there is
    // nothing to append.
    if (points == 0 && notification == AttackNotificationType::None) return nullptr;

    auto record =
        std::make_shared<SpecialActionInfo>(actionIndex, target, SpecialEffectType::None, 0, 0, points, isMainTarget);
    record->AttackNotification = notification;
    record->SideEffects = sideEffects;
    return record;
}

// Both talents may draw, whatever the other says.
bool CharacterInstance::ResistsSpecialManaDrain(CharacterInstance& caster, const SpecialActions& sideEffects,
                                                bool isMainTarget) {
    // Tried ahead of the early returns, so the talent gets its draw even where a minion or status
    // effect resists anyway.
    const bool byTalent = ActivatesTalent(TalentSkillType::ResistDebuffsAndManaDrain, sideEffects, isMainTarget);
    if (HasMinionThatCanResistManaDrain()) return true;
    // The caster's bypass talent overrides this status effect, but not a resisting minion, which
    // has already answered.
    if (HasStatusEffect(StatusEffectType::ResistManaEffects) && !caster.IsBypassDefensiveBuffsTalentActive(*this)) {
        return true;
    }
    return byTalent || BattleLogic::DefenderReflectsDamage(*this, caster, false);
}

void CharacterInstance::AbsorbMana(int32_t mana, bool distribute, const SpecialActions& sideEffects) {
    if (!distribute) return sideEffects.Append(AddMana(mana, _battleLogic, true));
    const CharacterList allies =
        GLH::Where(_battleLogic.GetAllies(*this), [](const CharacterInstance* ally) { return ally->IsAlive(); });
    for (CharacterInstance* ally : allies) {
        // Shares round down: 10 among 4 gives 2 each and 2 are lost. With no living ally the loop
        // does not run, so nothing divides by zero.
        sideEffects.Append(ally->AddMana(mana / static_cast<int32_t>(allies.size()), _battleLogic));
    }
}

// ---- joining an ally's special ----

bool CharacterInstance::CanApplySpecialSupportAttack() const {
    // Either source is enough by itself, in line with the chance below, which adds the two.
    return HasStatusEffect(StatusEffectType::SpecialSupportAttack) ||
           GetFamilyBonus(FamilyBonusType::SpecialSupportChanceModifier) != nullptr;
}

int32_t CharacterInstance::GetSpecialSupportChancePerMil() const {
    const auto* effect =
        GetFirstStatusEffect<SpecialSupportAttackStatusInstance>(StatusEffectType::SpecialSupportAttack);
    const auto* bonus =
        GetFamilyBonus<SpecialSupportChanceModifierFamilyBonusInstance>(FamilyBonusType::SpecialSupportChanceModifier);
    // A missing source counts as 0. An effect of 200 and a bonus of 150 give 350, and the sum is
    // not capped here.
    return (effect ? effect->SupportChancePerMil() : 0) + (bonus ? bonus->SpecialSupportChanceIncrementPerMil() : 0);
}

std::string CharacterInstance::GetSpecialSupportCustomAnimationId() const {
    const auto* effect =
        GetFirstStatusEffect<SpecialSupportAttackStatusInstance>(StatusEffectType::SpecialSupportAttack);
    // The family bonus is not asked, so support that rests on it alone brings no animation id.
    return effect ? effect->CustomAnimationId : "";
}

}  // namespace morvik
