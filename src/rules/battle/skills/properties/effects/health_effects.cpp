#include "rules/battle/skills/properties/effects/health_effects.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"

namespace morvik {

MODEL_MEMBERS(CurrentHealthBasedDamageSpecialPropertyConfiguration) = {
    MEMBER(CurrentHealthDamageMultiplierPerMil), MEMBER(CurrentHealthDamageMultiplierPerLevelPerMil)};
MODEL_MEMBERS(IncreasedHealForLowestHealthTargetPropertyConfiguration) = {
    MEMBER(HealIncrement), MEMBER(HealIncrementPerLevel), MEMBER(ShouldCompareByHealthRatio)};
MODEL_MEMBERS(TargetSelectedByCurrentHealthSpecialPropertyConfiguration) = {MEMBER(EffectType),
                                                                            MEMBER(TypeOfTarget),
                                                                            MEMBER(SideAffected),
                                                                            MEMBER(PowerMultiplierPerMil),
                                                                            MEMBER(PowerMultiplierPerLevelPerMil),
                                                                            MEMBER(SelectHighestHealthTarget),
                                                                            MEMBER(StatusEffects, OrEmpty)};
MODEL_MEMBERS(MaxHealthBasedHealPropertyConfiguration) = {MEMBER(PowerPerMil)};
MODEL_MEMBERS(ReduceMaxHealthSpecialPropertyConfiguration) = {MEMBER(Reduction), MEMBER(ReductionIncrementPerLevel),
                                                              MEMBER(MinimumMaxHealthMultiplierPerMil),
                                                              MEMBER(MinimumMaxHealthMultiplierPerLevelPerMil)};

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
        const bool isMainTarget = target->IsEnemy() == cast.MainTargetIsEnemy && target->Index == cast.MainTargetIndex;
        battle.ApplyCurrentHealthBasedDamageToTarget(*target, GetCurrentHealthDamageMultiplierPerMil(), actions,
                                                     sideEffects, isMainTarget);
    }
}

DescribedValue CurrentHealthBasedDamageSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect") return DescribedValue::Percent(GetCurrentHealthDamageMultiplierPerMil());
    return {};
}

void IncreasedHealForLowestHealthTargetPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets,
                                                               BattleLogic& battle, const SpecialActions& actions) {
    if (targets.empty()) return;
    const auto health = [this](const CharacterInstance* target) {
        return Configured().ShouldCompareByHealthRatio ? target->HealthPerMil() : target->CurrentHealth;
    };
    actions.Append(std::ranges::min(targets, {}, health)->Heal(HealIncrement(), battle));
}

DescribedValue IncreasedHealForLowestHealthTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increasedheal") return DescribedValue::Integer(HealIncrement());
    return {};
}

// A special whose only damage is this property's is not stopped by a mirror.
bool TargetSelectedByCurrentHealthSpecialPropertyInstance::ShouldByPassReflectCheck() const {
    return Configured().EffectType == SpecialEffectType::Damage &&
           Special.MainSpecialEffectType() == SpecialEffectType::None;
}

void TargetSelectedByCurrentHealthSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&,
                                                                 BattleLogic& battle, const SpecialActions& actions) {
    const auto& config = Configured();
    CharacterInstance& caster = Present(cast.Caster);
    const SideAffectedType side = BattleLogic::ActualSideAffected(caster, config.SideAffected);
    const TargetOptions options = {.FilterBySpecialMainEffectType = true};
    const CharacterList candidates = BattleLogic::FilterTargetsByTaunt(
        battle.GetPossibleTargets(side, config.EffectType, options), &caster, config.EffectType);
    if (candidates.empty()) return;
    const CharacterInstance& selected = *std::ranges::max(candidates, {}, &CharacterInstance::CurrentHealth);
    cast.MainTargetIndex = selected.Index;

    const CharacterList targets = battle.GetTargets(config.TypeOfTarget, selected.IsEnemy(), selected.Index, side,
                                                    config.EffectType, &caster, options);
    ApplySpecialEffect(cast, battle,
                       {.EffectType = config.EffectType,
                        .PowerMultiplierPerMil = PowerMultiplierPerMil(),
                        .TypeOfTarget = config.TypeOfTarget,
                        .MainTargetIsEnemy = selected.IsEnemy(),
                        .MainTargetIndex = selected.Index,
                        .IsDirectTarget = true,
                        .ShouldBypassCheck = ShouldByPassReflectCheck()},
                       targets, actions);
    battle.ApplyStatusEffectsFromSpecialProperty(cast, caster, selected.IsEnemy(), selected.Index, config.StatusEffects,
                                                 actions);
    battle.ApplyWeaponPassiveStatusEffectsIfNeeded(cast, caster, selected.Index, targets, actions,
                                                   config.EffectType == SpecialEffectType::Damage);
}

DescribedValue TargetSelectedByCurrentHealthSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "damageeffect") return DescribedValue::Percent(PowerMultiplierPerMil());
    return {};
}

void MaxHealthBasedHealPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets, BattleLogic& battle,
                                               const SpecialActions& actions) {
    for (CharacterInstance* target : targets)
        actions.Append(target->Heal(target->MaxHealth * Configured().PowerPerMil / 1000, battle));
}

DescribedValue MaxHealthBasedHealPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "maxhealth") return DescribedValue::Percent(Configured().PowerPerMil);
    return {};
}

void ReduceMaxHealthSpecialPropertyInstance::Apply(UseSpecialInfo&, const CharacterList& targets, BattleLogic& battle,
                                                   const SpecialActions& actions) {
    for (CharacterInstance* target : targets) {
        if (target->IsAlive())
            actions.Append(
                target->ReduceMaxHealth(battle, GetReduction(), GetMinimumReducedMaxHealthMultiplierPerMil()));
    }
}

DescribedValue ReduceMaxHealthSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "reduction") return DescribedValue::Integer(GetReduction());
    if (name == "minimummaxhealth") return DescribedValue::Percent(GetMinimumReducedMaxHealthMultiplierPerMil());
    return {};
}

}  // namespace morvik
