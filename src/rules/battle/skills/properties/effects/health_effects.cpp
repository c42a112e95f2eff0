/*
 * Runs five special properties that choose their target or work out their amount from health. Four
 * of them act on the targets passed to Apply; the fifth ignores that list, picks the character
 * with the most health and works around him. The changes are made on the characters or through the
 * battle, and the resulting records go to the caller's list. Apply and GetParameterFormat read the
 * same configured numbers, so effect and description stay in step.
 */
#include "rules/battle/skills/properties/effects/health_effects.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"

namespace morvik {

MODEL_MEMBERS(CurrentHealthBasedDamageSpecialPropertyConfiguration) = {
    BY_LEVEL(CurrentHealthDamageMultiplierPerMil, "currentHealthDamageMultiplierPerLevelPerMil")};
MODEL_MEMBERS(IncreasedHealForLowestHealthTargetPropertyConfiguration) = {
    BY_LEVEL(HealIncrement, "healIncrementPerLevel"), MEMBER(ShouldCompareByHealthRatio)};
MODEL_MEMBERS(TargetSelectedByCurrentHealthSpecialPropertyConfiguration) = {
    MEMBER(EffectType),
    MEMBER(TypeOfTarget),
    MEMBER(SideAffected),
    BY_LEVEL(PowerMultiplierPerMil, "powerMultiplierPerLevelPerMil"),
    MEMBER(SelectHighestHealthTarget),
    MEMBER(StatusEffects, OrEmpty)};
MODEL_MEMBERS(MaxHealthBasedHealPropertyConfiguration) = {MEMBER(PowerPerMil)};
MODEL_MEMBERS(ReduceMaxHealthSpecialPropertyConfiguration) = {
    BY_LEVEL(Reduction, "reductionIncrementPerLevel"),
    BY_LEVEL(MinimumMaxHealthMultiplierPerMil, "minimumMaxHealthMultiplierPerLevelPerMil")};

// Each instance reads the fields of the configuration it is paired with here, so the two must be
// changed together.
void AddHealthEffectKinds() {
    AddKind<CurrentHealthBasedDamageSpecialPropertyConfiguration, CurrentHealthBasedDamageSpecialPropertyInstance>(
        SpecialProperty::CurrentHealthBasedDamage);
    AddKind<IncreasedHealForLowestHealthTargetPropertyConfiguration,
            IncreasedHealForLowestHealthTargetPropertyInstance>(SpecialProperty::IncreasedHealForLowestHealthTarget);
    AddKind<TargetSelectedByCurrentHealthSpecialPropertyConfiguration,
            TargetSelectedByCurrentHealthSpecialPropertyInstance>(SpecialProperty::TargetSelectedByCurrentHealth);
    AddKind<MaxHealthBasedHealPropertyConfiguration, MaxHealthBasedHealPropertyInstance>(
        SpecialProperty::MaxHealthBasedHeal);
    AddKind<ReduceMaxHealthSpecialPropertyConfiguration, ReduceMaxHealthSpecialPropertyInstance>(
        SpecialProperty::ReduceMaxHealth);
}

void CurrentHealthBasedDamageSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList& targets,
                                                            BattleLogic& battle, const SpecialActions& actions) {
    const SpecialActions sideEffects;  // one list for all targets
    for (CharacterInstance* target : targets) {
        // Both side and index are compared, since an index alone could fit a character on either
        // side.
        const bool isMainTarget = target->IsEnemy() == cast.MainTargetIsEnemy && target->Index == cast.MainTargetIndex;
        battle.ApplyCurrentHealthBasedDamageToTarget(*target, AtLevel(Configured().CurrentHealthDamageMultiplierPerMil),
                                                     actions, sideEffects, isMainTarget);
    }
}

DescribedValue CurrentHealthBasedDamageSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect")
        return DescribedValue::Percent(AtLevel(Configured().CurrentHealthDamageMultiplierPerMil));
    return {};
}

void IncreasedHealForLowestHealthTargetPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets,
                                                               BattleLogic& battle, const SpecialActions& actions) {
    // std::ranges::min must not be given an empty range, so this has to come first.
    if (targets.empty()) return;
    // The two measures can pick differently: between 300 of 1000 and 250 of 500, current health
    // picks the second, while the ratio, 300 against 500 per mil, picks the first.
    const auto health = [this](const CharacterInstance* target) {
        return Configured().ShouldCompareByHealthRatio ? target->HealthPerMil() : target->CurrentHealth;
    };
    // Of several targets with an equal lowest value, the first in the list gets the heal.
    actions.Append(std::ranges::min(targets, {}, health)->Heal(AtLevel(Configured().HealIncrement), battle));
}

DescribedValue IncreasedHealForLowestHealthTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increasedheal") return DescribedValue::Integer(AtLevel(Configured().HealIncrement));
    return {};
}

// A special whose only damage is this property's is not stopped by a mirror.
bool TargetSelectedByCurrentHealthSpecialPropertyInstance::ShouldByPassReflectCheck() const {
    // Both parts must hold: if the special has a main effect, or this property does something
    // other than damage, the check is not bypassed.
    return Configured().EffectType == SpecialEffectType::Damage &&
           Special.MainSpecialEffectType() == SpecialEffectType::None;
}

void TargetSelectedByCurrentHealthSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&,
                                                                 BattleLogic& battle, const SpecialActions& actions) {
    const auto& config = Configured();
    CharacterInstance& caster = Present(cast.Caster);
    // Both searches below use this side, not the configured one, which may differ for this caster.
    const SideAffectedType side = BattleLogic::ActualSideAffected(caster, config.SideAffected);
    const TargetOptions options = {.FilterBySpecialMainEffectType = true};
    // Taunts narrow the candidates before the choice, so the character with the most health may be
    // passed over for one who taunts.
    const CharacterList candidates = BattleLogic::FilterTargetsByTaunt(
        battle.GetPossibleTargets(side, config.EffectType, options), &caster, config.EffectType);
    if (candidates.empty()) return;
    // Goes by health points, not by ratio: 900 of 3000 beats 800 of 800. On a tie the first
    // candidate wins. The empty list had to be turned away above, as there would be no pointer to
    // follow.
    const CharacterInstance& selected = *std::ranges::max(candidates, {}, &CharacterInstance::CurrentHealth);
    // The cast is passed by reference, so this index stays changed after Apply returns.
    cast.MainTargetIndex = selected.Index;

    // The chosen character is only the centre; TypeOfTarget decides who is struck with him. The
    // side and options are those of the first search, so both lists are filtered alike.
    const CharacterList targets = battle.GetTargets(config.TypeOfTarget, selected.IsEnemy(), selected.Index, side,
                                                    config.EffectType, &caster, options);
    ApplySpecialEffect(cast, battle,
                       {.EffectType = config.EffectType,
                        .PowerMultiplierPerMil = AtLevel(config.PowerMultiplierPerMil),
                        .TypeOfTarget = config.TypeOfTarget,
                        .MainTargetIsEnemy = selected.IsEnemy(),
                        .MainTargetIndex = selected.Index,
                        .IsDirectTarget = true,
                        .ShouldBypassCheck = ShouldByPassReflectCheck()},
                       targets, actions);
    battle.ApplyStatusEffectsFromSpecialProperty(cast, caster, selected.IsEnemy(), selected.Index, config.StatusEffects,
                                                 actions);
    // The last argument is true only for a damage effect; for other effects the call is still
    // made.
    battle.ApplyWeaponPassiveStatusEffectsIfNeeded(cast, caster, selected.Index, targets, actions,
                                                   config.EffectType == SpecialEffectType::Damage);
}

DescribedValue TargetSelectedByCurrentHealthSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect") return DescribedValue::Percent(AtLevel(Configured().PowerMultiplierPerMil));
    return {};
}

void MaxHealthBasedHealPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets, BattleLogic& battle,
                                               const SpecialActions& actions) {
    // The product is divided last and rounded down: 1299 maximum health at 150 per mil is 194850 /
    // 1000, a heal of 194. PowerPerMil is used without AtLevel, so the share does not grow.
    for (CharacterInstance* target : targets)
        actions.Append(target->Heal(target->MaxHealth * Configured().PowerPerMil / 1000, battle));
}

DescribedValue MaxHealthBasedHealPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "maxhealth") return DescribedValue::Percent(Configured().PowerPerMil);
    return {};
}

void ReduceMaxHealthSpecialPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets, BattleLogic& battle,
                                                   const SpecialActions& actions) {
    // Dead targets are left out. The amount and the lower limit both follow the level and go to
    // the character together, who works out the result.
    for (CharacterInstance* target : targets) {
        if (target->IsAlive())
            actions.Append(target->ReduceMaxHealth(battle, AtLevel(Configured().Reduction),
                                                   AtLevel(Configured().MinimumMaxHealthMultiplierPerMil)));
    }
}

// The loss is shown in health points, but the lower limit as a percentage.
DescribedValue ReduceMaxHealthSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "reduction") return DescribedValue::Integer(AtLevel(Configured().Reduction));
    if (name == "minimummaxhealth")
        return DescribedValue::Percent(AtLevel(Configured().MinimumMaxHealthMultiplierPerMil));
    return {};
}

}  // namespace morvik
