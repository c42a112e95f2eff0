/*
 * Runs five kinds of special property that act beside the special's direct effects. Each Apply
 * reads its numbers from Configured(), takes the ByLevel ones through AtLevel, changes the
 * characters and adds records to the caller's action list. One kind carries state between calls:
 * ApplyBeforeDirectEffects must fill _targetHadArmor before Apply reads it. GetParameterFormat
 * hands the configured numbers to the descriptions and returns a default DescribedValue for a name
 * it does not know.
 */
#include "rules/battle/skills/properties/effects/extra_effects.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(AdditionalDirectEffectPropertyConfiguration) = {
    MEMBER(SideAffected),
    MEMBER(EffectType),
    MEMBER(TargetType),
    BY_LEVEL(BasePowerMultiplierPerMil, "powerMultiplierIncrementPerLevelPerMil"),
    BY_LEVEL(BaseArmorDamageMultiplierPerMil, "armorDamageMultiplierIncrementPerLevelPerMil"),
    MEMBER(UseCustomAnimation, Optional),
    MEMBER(DoExtraArmorDamage),
    MEMBER(IsDelayed)};
MODEL_MEMBERS(DamageOnStatusEffectSpecialPropertyConfiguration) = {MEMBER(StatusEffect), MEMBER(BuffCondition),
                                                                   BY_LEVEL(Damage, "damagePerLevel")};
MODEL_MEMBERS(DebuffHealthAndChargeStealPropertyConfiguration) = {
    BY_LEVEL(HealthStealPerMil, "healthStealPerLevelPerMil"), MEMBER(HealthStealCap),
    BY_LEVEL(ChargeStealPerMil, "chargeStealPerLevelPerMil")};
// Two plain members, not BY_LEVEL, because PowerMultiplierPerMil() does its own sum with the full
// level.
MODEL_MEMBERS(ApplyEffectOnArmorPropertyConfiguration) = {MEMBER(PowerMultiplierPerMil),
                                                          MEMBER(PowerMultiplierPerLevelPerMil)};
MODEL_MEMBERS(ArmorStealPropertyConfiguration) = {BY_LEVEL(ArmorStealAmount, "armorStealAmountPerLevel"),
                                                  MEMBER(ArmorlessTargetStatusEffects)};

// The two types of a pair must belong together, since the instance reads its configuration's
// fields through Configured().
void AddExtraEffectKinds() {
    AddKind<AdditionalDirectEffectPropertyConfiguration, AdditionalDirectEffectPropertyInstance>(
        SpecialProperty::AdditionalDirectEffect);
    AddKind<DamageOnStatusEffectSpecialPropertyConfiguration, DamageOnStatusEffectSpecialPropertyInstance>(
        SpecialProperty::DamageOnStatusEffect);
    AddKind<DebuffHealthAndChargeStealPropertyConfiguration, DebuffHealthAndChargeStealPropertyInstance>(
        SpecialProperty::DebuffHealthAndChargeSteal);
    AddKind<ApplyEffectOnArmorPropertyConfiguration, ApplyEffectOnArmorPropertyInstance>(
        SpecialProperty::ApplyEffectOnArmor);
    AddKind<ArmorStealPropertyConfiguration, ArmorStealPropertyInstance>(SpecialProperty::ArmorSteal);
}

// Ignores the target list it is given and finds its own around a centre taken from the cast.
void AdditionalDirectEffectPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                   const SpecialActions& actions) {
    const auto& config = Configured();
    PropertyCentre centre(cast, config.SideAffected);
    // A cursed cast turns the effect to the opposite side, except for armour, which stays where
    // the configuration puts it. This has to come before centre.Targets, or the targets would be
    // sought on the old side.
    if (cast.IsCursed && config.EffectType != SpecialEffectType::Armor)
        centre.Side = SideAffectedTypeHelper::OppositeOf(centre.Side);
    const CharacterList targets = centre.Targets(battle, config.TargetType, config.EffectType);
    // A separate list, so that the loop below marks only this property's records and not those
    // already in actions. The const covers the handle; the list still takes records.
    const SpecialActions records;
    ApplySpecialEffect(cast, battle,
                       {.EffectType = config.EffectType,
                        .PowerMultiplierPerMil = AtLevel(config.BasePowerMultiplierPerMil),
                        .ArmorPowerMultiplierPerMil = AtLevel(config.BaseArmorDamageMultiplierPerMil),
                        .TypeOfTarget = config.TargetType,
                        .MainTargetIsEnemy = cast.MainTargetIsEnemy,
                        .MainTargetIndex = cast.MainTargetIndex},
                       targets, records);
    if (config.UseCustomAnimation) {
        for (const SpecialAction& record : records) {
            record->CustomAnimationId = Special.Id();
            record->Source = cast.Caster;
        }
    }
    // The effect's own records go in before those of the weapon's passive effects.
    actions.Append(records);
    battle.ApplyWeaponPassiveStatusEffectsIfNeeded(cast, centre.Caster, centre.Index, targets, actions, true);
}

DescribedValue AdditionalDirectEffectPropertyInstance::GetParameterFormat(std::string_view name) const {
    // Armour is given as a whole amount: 250000 per mil becomes 250, and the division drops the
    // remainder, so 1999 becomes 1.
    if (name == "armoreffect") return DescribedValue::Integer(AtLevel(Configured().BasePowerMultiplierPerMil) / 1000);
    if (name == "damagemultiplier") return DescribedValue::Percent(AtLevel(Configured().BasePowerMultiplierPerMil));
    if (name == "armordamagemultiplier")
        return DescribedValue::Percent(AtLevel(Configured().BaseArmorDamageMultiplierPerMil));
    return {};
}

// ---- by the target's status effects ----

bool DamageOnStatusEffectSpecialPropertyInstance::BearsWantedEffect(const CharacterInstance& target) const {
    const BuffTypeCondition wanted = Configured().BuffCondition;
    // One matching effect is enough, and several do not add up, since the answer is only yes or
    // no.
    return GLH::Any(target.GetStatusEffects(Configured().StatusEffect), [&](const StatusEffectInstance* effect) {
        if (effect->IsPassive()) return false;
        // All accepts the effect without asking its kind, BuffAll needs a buff, and the remaining
        // choice, DebuffAll, needs a debuff.
        return wanted == BuffTypeCondition::All ||
               (wanted == BuffTypeCondition::BuffAll ? effect->IsBuff() : effect->IsDebuff());
    });
}

void DamageOnStatusEffectSpecialPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets,
                                                        BattleLogic& battle, const SpecialActions& actions) {
    for (CharacterInstance* target : targets) {
        if (!target->IsAlive() || !BearsWantedEffect(*target)) continue;
        battle.ApplyHealthDamageToTarget(*target, AtLevel(Configured().Damage), actions, SpecialActions(), false);
    }
}

DescribedValue DamageOnStatusEffectSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect") return DescribedValue::Integer(AtLevel(Configured().Damage));
    return {};
}

void DebuffHealthAndChargeStealPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets,
                                                       BattleLogic& battle, const SpecialActions& actions) {
    CharacterInstance& caster = Present(cast.Caster);
    for (CharacterInstance* target : targets) {
        const bool bypass = caster.IsBypassDefensiveBuffsTalentActive(*target);
        // A target that reflects keeps its mana and health, and only a Reflected record is added.
        // The caster is exempt when he is a target himself. This stands before the test for
        // debuffs, so a reflecting target gets the record even without one.
        if (BattleLogic::DefenderReflectsDamage(*target, caster, bypass) && target != &caster) {
            actions.Add(battle.GetNewSpecialActionIndex(), *target, AttackNotificationType::Reflected);
            continue;
        }
        if (!target->HasDebuffs(true)) continue;
        // The share is negated to turn an addition of mana into a drain. An empty result adds no
        // record, but the theft of health below still goes ahead.
        if (SpecialAction drain = caster.ApplySpecialActionManaAddition(
                battle, battle.GetNewSpecialActionIndex(), *target, true, false, target->Index == cast.MainTargetIndex,
                -AtLevel(Configured().ChargeStealPerMil))) {
            actions.Append(std::move(drain));
        }
        StealHealth(caster, *target, battle, actions);
    }
}

void DebuffHealthAndChargeStealPropertyInstance::StealHealth(CharacterInstance& caster, CharacterInstance& target,
                                                             BattleLogic& battle, const SpecialActions& actions) const {
    // The smallest of three limits counts. With a maximum health of 1500 and 200 per mil the share
    // is 300; a cap of 250 lowers it to 250, and a target with 180 health left gives 180.
    // Multiplying comes before dividing, as 200 / 1000 alone would be 0.
    const int32_t amount =
        std::min({Configured().HealthStealCap, target.CurrentMaxHealth * AtLevel(Configured().HealthStealPerMil) / 1000,
                  target.CurrentHealth});
    const SpecialActions sideEffects;
    const HitResult hit = target.Hit(battle, amount, sideEffects, {.ShouldIgnoreArmor = true});
    actions.Add(battle.GetNewSpecialActionIndex(), target, SpecialEffectType::Damage, hit.HealthDamage).SideEffects =
        sideEffects;
    // The caster may be dead by now. Under HouseRules() he then gets no heal; otherwise the heal
    // goes ahead whatever his state.
    if (battle.HouseRules() && !caster.IsAlive()) return;
    // The heal is the amount worked out above, not hit.HealthDamage, which only goes into the
    // damage record.
    SpecialAction heal = caster.Heal(amount, battle);
    heal->ShouldAvoidEffectAnimation = true;
    actions.Append(std::move(heal));
}

DescribedValue DebuffHealthAndChargeStealPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "healthsteal") return DescribedValue::Percent(AtLevel(Configured().HealthStealPerMil));
    if (name == "chargesteal") return DescribedValue::Percent(AtLevel(Configured().ChargeStealPerMil));
    if (name == "healthstealcap") return DescribedValue::Integer(Configured().HealthStealCap);
    return {};
}

// ---- by the target's armour ----

int32_t ApplyEffectOnArmorPropertyInstance::PowerMultiplierPerMil() const {
    // The level is multiplied in full, not level minus one: 500 with 50 per level gives 550 at
    // level 1 and 650 at level 3.
    return Configured().PowerMultiplierPerMil + Configured().PowerMultiplierPerLevelPerMil * Special.Level;
}

void ApplyEffectOnArmorPropertyInstance::ApplyBeforeDirectEffects(UseSpecialInfo& cast, BattleLogic&,
                                                                  const SpecialActions&) {
    // Looks at the armour now because the direct effects may use it up before Apply runs. One
    // armoured target is enough, and each call replaces the previous answer.
    _targetHadArmor =
        GLH::Any(cast.DirectEffectTargets, [](const CharacterInstance* target) { return target->CurrentArmor > 0; });
}

void ApplyEffectOnArmorPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                               const SpecialActions& actions) {
    // The flag decides for the whole list: once one direct-effect target had armour, targets
    // without any are struck too.
    if (!_targetHadArmor) return;
    ApplySpecialEffect(cast, battle,
                       {.EffectType = Configured().EffectType,
                        .PowerMultiplierPerMil = PowerMultiplierPerMil(),
                        .TypeOfTarget = Configured().TargetType,
                        .MainTargetIsEnemy = cast.MainTargetIsEnemy,
                        .MainTargetIndex = cast.MainTargetIndex},
                       targets, actions);
}

DescribedValue ApplyEffectOnArmorPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect") return DescribedValue::Percent(PowerMultiplierPerMil());
    return {};
}

void ArmorStealPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
                                       const SpecialActions& actions) {
    for (CharacterInstance* target : targets) {
        // A target that fails this check gets neither the theft nor the status effects.
        if (!battle.CanApplyEffectFromSpecial(cast, *target, actions, SpecialEffectType::Damage,
                                              {.ShouldByPassCheck = true}))
            continue;
        // A target with armour does not reach the status effects, even if the theft takes its last
        // point, because both ways out of this branch go on to the next target. Without
        // HouseRules() nothing is taken from it.
        if (target->CurrentArmor > 0) {
            if (!battle.HouseRules()) continue;
            // Limited to what the target has, so the caster cannot gain more than was there: a
            // theft of 300 from 120 armour moves 120.
            const int32_t stolen = std::min(AtLevel(Configured().ArmorStealAmount), target->CurrentArmor);
            actions.Append(target->HitArmor(stolen, battle));
            // The target loses the armour whether or not the caster lives to receive it.
            if (cast.Caster->IsAlive()) actions.Append(cast.Caster->AddArmor(stolen, battle));
            continue;
        }
        // The status effects are gathered apart and hung on one record as side effects, which ties
        // them to their target.
        const SpecialActions given;
        battle.ApplyStatusEffectsFromSpecialProperty(cast, *cast.Caster, target->IsEnemy(), target->Index,
                                                     Configured().ArmorlessTargetStatusEffects, given);
        auto& record = actions.Add(battle.GetNewSpecialActionIndex(), *target);
        record.SideEffects = given;
        record.IsDirectTarget = true;
    }
}

DescribedValue ArmorStealPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "armorsteal") return DescribedValue::Integer(AtLevel(Configured().ArmorStealAmount));
    return {};
}

}  // namespace morvik
