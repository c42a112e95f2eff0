#include "rules/battle/skills/properties/damage/damage_terms.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

MODEL_MEMBERS(DamageIncreasedByTargetManaPropertyConfiguration) = {MEMBER(TargetManaDamageIncrementPerMil),
                                                                   MEMBER(TargetManaDamageIncrementPerLevelPerMil)};
MODEL_MEMBERS(DamageIncreasedByDeadCharactersPropertyConfiguration) = {
    MEMBER(DamageIncrementPerDeadCharacterPerMil), MEMBER(DamageIncrementPerDeadCharacterPerLevelPerMil),
    MEMBER(DeadCharactersSideAffected)};
MODEL_MEMBERS(DamageIncreasedByClearedStatusEffectsPropertyConfiguration) = {
    MEMBER(DamageIncrementPerClearedStatusEffectPerMil), MEMBER(DamageIncrementPerClearedStatusEffectPerLevelPerMil)};
MODEL_MEMBERS(DamageIncreasedByTargetStatusEffectPropertyConfiguration) = {
    MEMBER(DamageIncrementPerMil), MEMBER(DamageIncrementPerLevelPerMil), MEMBER(StatusEffects),
    MEMBER(ApplyOnAnyBuff, Optional), MEMBER(ApplyOnAnyDebuff, Optional)};
MODEL_MEMBERS(DamageIncreasedByCasterStatusEffectPropertyConfiguration) = {
    MEMBER(DamageIncrementPerMil), MEMBER(DamageIncrementPerLevelPerMil), MEMBER(StatusEffects)};
MODEL_MEMBERS(IncreasedDamageForHealthyTargetPropertyConfiguration) = {
    MEMBER(MinimumTargetHealthForIncreasedDamagePerMil), MEMBER(DamageMultiplierPerMil)};
MODEL_MEMBERS(IncreasedDamageForLowHealthTargetPropertyConfiguration) = {
    MEMBER(MaximumTargetHealthForIncreasedDamagePerMil), MEMBER(MaximumTargetHealthForIncreasedDamagePerLevelPerMil),
    MEMBER(DamageIncrementPerMil), MEMBER(DamageIncrementPerLevelPerMil)};
MODEL_MEMBERS(IncreasedDamageForLessHealthThanTargetPropertyConfiguration) = {MEMBER(DamageIncrementPerMil)};
MODEL_MEMBERS(IncreasedHealForLowHealthTargetPropertyConfiguration) = {
    MEMBER(MaximumTargetHealthForIncreasedDamagePerMil), MEMBER(MaximumTargetHealthForIncreasedDamagePerLevelPerMil),
    MEMBER(HealIncrement), MEMBER(HealIncrementPerLevel)};
MODEL_MEMBERS(IncreasedArmorForLowHealthTargetPropertyConfiguration) = {
    MEMBER(MaximumTargetHealthForIncreasedArmorPerMil), MEMBER(MaximumTargetHealthForIncreasedArmorPerLevelPerMil),
    MEMBER(ArmorIncrement), MEMBER(ArmorIncrementPerLevel)};
MODEL_MEMBERS(CriticalStrikePropertyConfiguration) = {MEMBER(CriticalChancePerMil),
                                                      MEMBER(CriticalChancePerLevelPerMil), MEMBER(StatusEffects)};
MODEL_MEMBERS(AdaptiveSpecialPropertyConfiguration) = {};

void AddDamageTermKinds() {
    AddKind<DamageIncreasedByTargetManaPropertyConfiguration, DamageIncreasedByTargetManaPropertyInstance>(
        SpecialProperty::DamageIncreasedByTargetMana);
    AddKind<DamageIncreasedByDeadCharactersPropertyConfiguration, DamageIncreasedByDeadCharactersPropertyInstance>(
        SpecialProperty::DamageIncreasedByDeadCharacters);
    AddKind<DamageIncreasedByClearedStatusEffectsPropertyConfiguration,
            DamageIncreasedByClearedStatusEffectsPropertyInstance>(
        SpecialProperty::DamageIncreasedByClearedStatusEffects);
    AddKind<DamageIncreasedByTargetStatusEffectPropertyConfiguration,
            DamageIncreasedByTargetStatusEffectPropertyInstance>(SpecialProperty::DamageIncreasedByTargetStatusEffect);
    AddKind<DamageIncreasedByCasterStatusEffectPropertyConfiguration,
            DamageIncreasedByCasterStatusEffectPropertyInstance>(SpecialProperty::DamageIncreasedByCasterStatusEffect);
    AddKind<IncreasedDamageForHealthyTargetPropertyConfiguration, IncreasedDamageForHealthyTargetPropertyInstance>(
        SpecialProperty::IncreasedDamageForHealthyTarget);
    AddKind<IncreasedDamageForLowHealthTargetPropertyConfiguration, IncreasedDamageForLowHealthTargetPropertyInstance>(
        SpecialProperty::IncreasedDamageForLowHealthTarget);
    AddKind<IncreasedDamageForLessHealthThanTargetPropertyConfiguration,
            IncreasedDamageForLessHealthThanTargetPropertyInstance>(
        SpecialProperty::IncreasedDamageForLessHealthThanTarget);
    AddKind<IncreasedHealForLowHealthTargetPropertyConfiguration, IncreasedHealForLowHealthTargetPropertyInstance>(
        SpecialProperty::IncreasedHealForLowHealthTarget);
    AddKind<IncreasedArmorForLowHealthTargetPropertyConfiguration, IncreasedArmorForLowHealthTargetPropertyInstance>(
        SpecialProperty::IncreasedArmorForLowHealthTarget);
    AddKind<CriticalStrikePropertyConfiguration, CriticalStrikePropertyInstance>(SpecialProperty::CriticalStrike);
    AddKind<CharacterSpecialPropertyConfiguration, DefenseBasedDamagePropertyInstance>(
        SpecialProperty::DefenseBasedDamage);
    AddKind<CharacterSpecialPropertyConfiguration, BypassDefensiveBuffsPropertyInstance>(
        SpecialProperty::BypassDefensiveBuffs);
    AddKind<AdaptiveSpecialPropertyConfiguration, AdaptiveSpecialPropertyInstance>(SpecialProperty::AdaptiveSpecial);
}

namespace {

bool BearsAnyOf(const CharacterInstance& character, const std::vector<StatusEffectType>& types) {
    return GLH::Any(types, [&](StatusEffectType type) { return character.HasStatusEffect(type); });
}

}  // namespace

DescribedValue DamageIncreasedByTargetManaPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "maxdamage") {
        return DescribedValue::Percent(Special.GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType::Damage) +
                                       GetTargetManaDamageIncrementPerMil());
    }
    return {};
}

void DamageIncreasedByTargetManaPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (damage.Target.MaxMana < 1) return;
    damage.IncrementPerMil += GetTargetManaDamageIncrementPerMil() * damage.Target.CurrentMana / damage.Target.MaxMana;
}

DescribedValue DamageIncreasedByDeadCharactersPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increment") return DescribedValue::Percent(GetTotalDamageIncrementPerDeadCharacterPerMil());
    return {};
}

void DamageIncreasedByDeadCharactersPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    const SideAffectedType side = Configured().DeadCharactersSideAffected;
    const auto isDead = [](const CharacterInstance* character) { return !character->IsAlive(); };
    int32_t dead = 0;
    if (side == SideAffectedType::Heroes || side == SideAffectedType::Both) {
        dead += GLH::Count(damage.Battle.GetAllies(damage.Attacker), isDead);
    }
    if (side == SideAffectedType::Enemies || side == SideAffectedType::Both) {
        dead += GLH::Count(damage.Battle.GetEnemies(damage.Attacker), isDead);
    }
    damage.IncrementPerMil += dead * GetTotalDamageIncrementPerDeadCharacterPerMil();
}

DescribedValue DamageIncreasedByClearedStatusEffectsPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increment") return DescribedValue::Percent(GetTargetDamageIncrementPerMil(1));
    return {};
}

void DamageIncreasedByClearedStatusEffectsPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    damage.IncrementPerMil += GetTargetDamageIncrementPerMil(damage.Cast.NumberOfRemovedStatusEffects);
}

DescribedValue DamageIncreasedByTargetStatusEffectPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increment") return DescribedValue::Percent(DamageIncrementPerMil());
    return {};
}

void DamageIncreasedByTargetStatusEffectPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (CanApply(damage.Target)) damage.IncrementPerMil += DamageIncrementPerMil();
}

bool DamageIncreasedByTargetStatusEffectPropertyInstance::CanApply(const CharacterInstance& target) const {
    if (!target.IsAlive() || target.IsGhost()) return false;
    if (Configured().ApplyOnAnyBuff) return target.GetBuffsCount(false) > 0;
    if (Configured().ApplyOnAnyDebuff) return target.GetDebuffsCount() > 0;
    return BearsAnyOf(target, Configured().StatusEffects);
}

DescribedValue DamageIncreasedByCasterStatusEffectPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increment") return DescribedValue::Percent(DamageIncrementPerMil());
    return {};
}

void DamageIncreasedByCasterStatusEffectPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (CanApply(Present(damage.Cast.Caster))) damage.IncrementPerMil += DamageIncrementPerMil();
}

bool DamageIncreasedByCasterStatusEffectPropertyInstance::CanApply(const CharacterInstance& caster) const {
    return caster.IsAlive() && !caster.IsGhost() && BearsAnyOf(caster, Configured().StatusEffects);
}

DescribedValue IncreasedDamageForHealthyTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "remaininghealth") {
        return DescribedValue::Percent(Configured().MinimumTargetHealthForIncreasedDamagePerMil);
    }
    if (name == "damagemultiplier") {
        return DescribedValue::Percent(Special.GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType::Damage) *
                                       Configured().DamageMultiplierPerMil / 1000);
    }
    return {};
}

void IncreasedDamageForHealthyTargetPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (damage.Target.HealthPerMil() <= Configured().MinimumTargetHealthForIncreasedDamagePerMil) return;
    damage.PowerMultiplierPerMil = Configured().DamageMultiplierPerMil * damage.PowerMultiplierPerMil / 1000;
}

DescribedValue IncreasedDamageForLowHealthTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "effectmaxhealth") return DescribedValue::Percent(GetMaximumHealthForIncreasedDamagePerMil());
    if (name == "damageeffect") return DescribedValue::Percent(GetDamageIncrementPerMil());
    return {};
}

void IncreasedDamageForLowHealthTargetPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (damage.Target.HealthPerMil() < GetMaximumHealthForIncreasedDamagePerMil()) {
        damage.IncrementPerMil += GetDamageIncrementPerMil();
    }
}

DescribedValue IncreasedDamageForLessHealthThanTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "increaseddamage") return DescribedValue::Percent(Configured().DamageIncrementPerMil);
    return {};
}

void IncreasedDamageForLessHealthThanTargetPropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (damage.Attacker.CurrentHealth < damage.Target.CurrentHealth) {
        damage.IncrementPerMil += Configured().DamageIncrementPerMil;
    }
}

DescribedValue IncreasedHealForLowHealthTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "bonushealth") return DescribedValue::Integer(HealIncrement());
    if (name == "remaininghealth") return DescribedValue::Percent(MaximumHealthForIncreasedHealPerMil());
    return {};
}

DescribedValue IncreasedArmorForLowHealthTargetPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "bonusarmor") return DescribedValue::Integer(ArmorIncrement());
    if (name == "remaininghealth") return DescribedValue::Percent(MaximumHealthForIncreasedArmorPerMil());
    return {};
}

DescribedValue CriticalStrikePropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "crit") return DescribedValue::Percent(TotalCriticalChancePerMil());
    return {};
}

void CriticalStrikePropertyInstance::ModifyDamage(SpecialDamage& damage) {
    if (!damage.Battle.Random.NextBool(TotalCriticalChancePerMil())) return;
    damage.IsCritical = true;
    damage.CriticalBonusPerMil += damage.Attacker.GetWeaponStatValuePerMil(CharacterStat::CriticalDamageIncrement);
    const SpecialActions given;
    damage.Battle.ApplyStatusEffectsFromSpecialProperty(damage.Cast, damage.Attacker, damage.Target.IsEnemy(),
                                                        damage.Target.Index, StatusEffects(), given);
    damage.SideEffects.Add(damage.Battle.GetNewSpecialActionIndex(), damage.Target, AttackNotificationType::Critical)
        .SideEffects = given;
}

void AdaptiveSpecialPropertyInstance::Apply(UseSpecialInfo& useSpecialInfo, const CharacterList&,
                                            BattleLogic& battleLogic, const SpecialActions&) {
    const CharacterInstance* target =
        battleLogic.GetCharacter(useSpecialInfo.MainTargetIsEnemy, useSpecialInfo.MainTargetIndex);
    if (target) CurrentStrongElement = target->Element();
}

}  // namespace morvik
