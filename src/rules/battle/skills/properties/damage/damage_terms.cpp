/*
 * Works out how much a special's property adds to one hit and what number its description shows
 * for it. For most kinds, a single DamageTermInstance passes the hit and the special's level to
 * its configuration, which changes the shared SpecialDamage record in place. Most terms add to
 * IncrementPerMil, so they stack by sum; the healthy-target term scales PowerMultiplierPerMil
 * instead, and the critical term also rolls the battle's random source and gives status effects.
 * AddDamageTermKinds ties each SpecialProperty value to its configuration and instance classes.
 * Amounts ending in PerMil are in thousandths and use integer division.
 */
#include "rules/battle/skills/properties/damage/damage_terms.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

MODEL_MEMBERS(DamageIncreasedByTargetManaPropertyConfiguration) = {
    BY_LEVEL(TargetManaDamageIncrementPerMil, "targetManaDamageIncrementPerLevelPerMil")};
MODEL_MEMBERS(DamageIncreasedByDeadCharactersPropertyConfiguration) = {
    BY_LEVEL(DamageIncrementPerDeadCharacterPerMil, "damageIncrementPerDeadCharacterPerLevelPerMil"),
    MEMBER(DeadCharactersSideAffected)};
MODEL_MEMBERS(DamageIncreasedByClearedStatusEffectsPropertyConfiguration) = {
    BY_LEVEL(DamageIncrementPerClearedStatusEffectPerMil, "damageIncrementPerClearedStatusEffectPerLevelPerMil")};
// Both flags are marked Optional and default to false in the header, which leaves the
// StatusEffects list to decide.
MODEL_MEMBERS(DamageIncreasedByTargetStatusEffectPropertyConfiguration) = {
    BY_LEVEL(DamageIncrementPerMil, "damageIncrementPerLevelPerMil"), MEMBER(StatusEffects),
    MEMBER(ApplyOnAnyBuff, Optional), MEMBER(ApplyOnAnyDebuff, Optional)};
MODEL_MEMBERS(DamageIncreasedByCasterStatusEffectPropertyConfiguration) = {
    BY_LEVEL(DamageIncrementPerMil, "damageIncrementPerLevelPerMil"), MEMBER(StatusEffects)};
MODEL_MEMBERS(IncreasedDamageForHealthyTargetPropertyConfiguration) = {
    MEMBER(MinimumTargetHealthForIncreasedDamagePerMil), MEMBER(DamageMultiplierPerMil)};
MODEL_MEMBERS(IncreasedDamageForLowHealthTargetPropertyConfiguration) = {
    BY_LEVEL(MaximumTargetHealthForIncreasedDamagePerMil, "maximumTargetHealthForIncreasedDamagePerLevelPerMil"),
    BY_LEVEL(DamageIncrementPerMil, "damageIncrementPerLevelPerMil")};
MODEL_MEMBERS(IncreasedDamageForLessHealthThanTargetPropertyConfiguration) = {MEMBER(DamageIncrementPerMil)};
MODEL_MEMBERS(IncreasedHealForLowHealthTargetPropertyConfiguration) = {
    BY_LEVEL(MaximumTargetHealthForIncreasedDamagePerMil, "maximumTargetHealthForIncreasedDamagePerLevelPerMil"),
    BY_LEVEL(HealIncrement, "healIncrementPerLevel")};
MODEL_MEMBERS(IncreasedArmorForLowHealthTargetPropertyConfiguration) = {
    BY_LEVEL(MaximumTargetHealthForIncreasedArmorPerMil, "maximumTargetHealthForIncreasedArmorPerLevelPerMil"),
    BY_LEVEL(ArmorIncrement, "armorIncrementPerLevel")};
MODEL_MEMBERS(CriticalStrikePropertyConfiguration) = {BY_LEVEL(CriticalChancePerMil, "criticalChancePerLevelPerMil"),
                                                      MEMBER(StatusEffects)};
MODEL_MEMBERS(AdaptiveSpecialPropertyConfiguration) = {};

// Pairs each property value with the configuration that holds its data and the instance that acts
// on it. A configuration paired with DamageTermInstance must derive from DamageTermConfiguration,
// because that instance calls ModifyDamage and Describe through it.
void AddDamageTermKinds() {
    using enum SpecialProperty;
    AddKind<DamageIncreasedByTargetManaPropertyConfiguration, DamageTermInstance>(DamageIncreasedByTargetMana);
    AddKind<DamageIncreasedByDeadCharactersPropertyConfiguration, DamageTermInstance>(DamageIncreasedByDeadCharacters);
    AddKind<DamageIncreasedByClearedStatusEffectsPropertyConfiguration, DamageTermInstance>(
        DamageIncreasedByClearedStatusEffects);
    AddKind<DamageIncreasedByTargetStatusEffectPropertyConfiguration, DamageTermInstance>(
        DamageIncreasedByTargetStatusEffect);
    AddKind<DamageIncreasedByCasterStatusEffectPropertyConfiguration, DamageTermInstance>(
        DamageIncreasedByCasterStatusEffect);
    AddKind<IncreasedDamageForHealthyTargetPropertyConfiguration, DamageTermInstance>(IncreasedDamageForHealthyTarget);
    AddKind<IncreasedDamageForLowHealthTargetPropertyConfiguration, DamageTermInstance>(
        IncreasedDamageForLowHealthTarget);
    AddKind<IncreasedDamageForLessHealthThanTargetPropertyConfiguration, DamageTermInstance>(
        IncreasedDamageForLessHealthThanTarget);
    AddKind<IncreasedHealForLowHealthTargetPropertyConfiguration, DamageTermInstance>(IncreasedHealForLowHealthTarget);
    AddKind<IncreasedArmorForLowHealthTargetPropertyConfiguration, DamageTermInstance>(
        IncreasedArmorForLowHealthTarget);
    AddKind<CriticalStrikePropertyConfiguration, DamageTermInstance>(CriticalStrike);
    // This property and the next carry no data of their own, so they use the plain base
    // configuration; their instances just set a flag on the hit.
    AddKind<CharacterSpecialPropertyConfiguration, DefenseBasedDamagePropertyInstance>(DefenseBasedDamage);
    AddKind<CharacterSpecialPropertyConfiguration, BypassDefensiveBuffsPropertyInstance>(BypassDefensiveBuffs);
    // Adaptive specials need an instance class of their own because they remember an element
    // between casts.
    AddKind<AdaptiveSpecialPropertyConfiguration, AdaptiveSpecialPropertyInstance>(AdaptiveSpecial);
}

namespace {

// Stops at the first type that the character bears; an empty list gives false, so such a term adds
// nothing.
bool BearsAnyOf(const CharacterInstance& character, const std::vector<StatusEffectType>& types) {
    return GLH::Any(types, [&](StatusEffectType type) { return character.HasStatusEffect(type); });
}

}  // namespace

// Configured() is seen here as the base DamageTermConfiguration, so the virtual call picks the
// right formula; the level comes from the special, not from the hit.
void DamageTermInstance::ModifyDamage(SpecialDamage& damage) { Configured().ModifyDamage(damage, Special.Level); }

// Shows the best case, a target at full mana: the special's own damage multiplier plus the whole
// increment. With 2000 and 500 per mil it shows 2500 per mil, that is 250%.
DescribedValue DamageIncreasedByTargetManaPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name != "maxdamage") return {};
    return DescribedValue::Percent(special.GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType::Damage) +
                                   TargetManaDamageIncrementPerMil.At(special.Level));
}

// Scales the increment by how full the target's mana is. With 500 per mil at this level and 30 of
// 80 mana, 500 * 30 / 80 gives 187, the fraction being dropped.
void DamageIncreasedByTargetManaPropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t level) const {
    // A target without a mana pool gets no increment; this also keeps the division below from
    // dividing by zero.
    if (damage.Target.MaxMana < 1) return;
    // Multiplying before dividing matters: CurrentMana / MaxMana alone would be 0 in integers
    // until the mana is full.
    damage.IncrementPerMil +=
        TargetManaDamageIncrementPerMil.At(level) * damage.Target.CurrentMana / damage.Target.MaxMana;
}

// Shows the amount for one dead character, not the sum that the present battle would give.
DescribedValue DamageIncreasedByDeadCharactersPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name != "increment") return {};
    return DescribedValue::Percent(DamageIncrementPerDeadCharacterPerMil.At(special.Level));
}

// Counts the fallen on the configured sides and adds the increment once for each. Three dead at
// 100 per mil add 300.
void DamageIncreasedByDeadCharactersPropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t level) const {
    const SideAffectedType side = DeadCharactersSideAffected;
    const auto isDead = [](const CharacterInstance* character) { return !character->IsAlive(); };
    int32_t dead = 0;
    // Sides are taken from the attacker's view: Heroes means the attacker's allies and Enemies its
    // opponents. Both passes through the two tests, so the counts add up.
    if (side == SideAffectedType::Heroes || side == SideAffectedType::Both) {
        dead += GLH::Count(damage.Battle.GetAllies(damage.Attacker), isDead);
    }
    if (side == SideAffectedType::Enemies || side == SideAffectedType::Both) {
        dead += GLH::Count(damage.Battle.GetEnemies(damage.Attacker), isDead);
    }
    damage.IncrementPerMil += dead * DamageIncrementPerDeadCharacterPerMil.At(level);
}

DescribedValue DamageIncreasedByClearedStatusEffectsPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name != "increment") return {};
    return DescribedValue::Percent(DamageIncrementPerClearedStatusEffectPerMil.At(special.Level));
}

// Multiplies by the count kept on the cast, so only status effects removed before this hit is
// worked out can raise it. Two removed at 150 per mil add 300; none removed adds 0.
void DamageIncreasedByClearedStatusEffectsPropertyConfiguration::ModifyDamage(SpecialDamage& damage,
                                                                              int32_t level) const {
    damage.IncrementPerMil +=
        damage.Cast.NumberOfRemovedStatusEffects * DamageIncrementPerClearedStatusEffectPerMil.At(level);
}

DescribedValue DamageIncreasedByTargetStatusEffectPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name != "increment") return {};
    return DescribedValue::Percent(DamageIncrementPerMil.At(special.Level));
}

// Adds the increment once, however many matching effects the target bears.
void DamageIncreasedByTargetStatusEffectPropertyConfiguration::ModifyDamage(SpecialDamage& damage,
                                                                            int32_t level) const {
    const CharacterInstance& target = damage.Target;
    // Fallen targets and ghosts are left out even if they still carry status effects.
    if (!target.IsAlive() || target.IsGhost()) return;
    // The first flag that is set decides alone: ApplyOnAnyBuff wins over ApplyOnAnyDebuff, and the
    // StatusEffects list counts only when both are false.
    const bool applies = ApplyOnAnyBuff     ? target.GetBuffsCount(false) > 0
                         : ApplyOnAnyDebuff ? target.GetDebuffsCount() > 0
                                            : BearsAnyOf(target, StatusEffects);
    if (applies) damage.IncrementPerMil += DamageIncrementPerMil.At(level);
}

DescribedValue DamageIncreasedByCasterStatusEffectPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name != "increment") return {};
    return DescribedValue::Percent(DamageIncrementPerMil.At(special.Level));
}

// Mirrors the target version but tests the caster, against the list only, and likewise adds the
// increment once.
void DamageIncreasedByCasterStatusEffectPropertyConfiguration::ModifyDamage(SpecialDamage& damage,
                                                                            int32_t level) const {
    // The bearer is the cast's Caster, not damage.Attacker, which the other terms use.
    const CharacterInstance& caster = Present(damage.Cast.Caster);
    if (caster.IsAlive() && !caster.IsGhost() && BearsAnyOf(caster, StatusEffects)) {
        damage.IncrementPerMil += DamageIncrementPerMil.At(level);
    }
}

// The damage multiplier is shown already combined with the special's own, matching ModifyDamage:
// 2000 per mil times 1500 per mil is shown as 3000 per mil.
DescribedValue IncreasedDamageForHealthyTargetPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name == "remaininghealth") return DescribedValue::Percent(MinimumTargetHealthForIncreasedDamagePerMil);
    if (name == "damagemultiplier") {
        return DescribedValue::Percent(special.GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType::Damage) *
                                       DamageMultiplierPerMil / 1000);
    }
    return {};
}

// The level is ignored, since neither field grows with it.
void IncreasedDamageForHealthyTargetPropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t) const {
    // The limit itself does not qualify: with a minimum of 500, a target at 500 per mil gets
    // nothing and one at 501 gets the bonus.
    if (damage.Target.HealthPerMil() <= MinimumTargetHealthForIncreasedDamagePerMil) return;
    // Scales whatever multiplier the hit has by now, unlike the other terms, which add to
    // IncrementPerMil. A multiplier of 1500 on a power of 2000 gives 3000.
    damage.PowerMultiplierPerMil = DamageMultiplierPerMil * damage.PowerMultiplierPerMil / 1000;
}

DescribedValue IncreasedDamageForLowHealthTargetPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name == "effectmaxhealth") {
        return DescribedValue::Percent(MaximumTargetHealthForIncreasedDamagePerMil.At(special.Level));
    }
    if (name == "damageeffect") return DescribedValue::Percent(DamageIncrementPerMil.At(special.Level));
    return {};
}

// The comparison is strict: with a maximum of 300, a target at 299 per mil gets the increment and
// one at 300 does not. Both limit and increment depend on the level.
void IncreasedDamageForLowHealthTargetPropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t level) const {
    if (damage.Target.HealthPerMil() < MaximumTargetHealthForIncreasedDamagePerMil.At(level)) {
        damage.IncrementPerMil += DamageIncrementPerMil.At(level);
    }
}

DescribedValue IncreasedDamageForLessHealthThanTargetPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance&) const {
    if (name == "increaseddamage") return DescribedValue::Percent(DamageIncrementPerMil);
    return {};
}

// Compares health points, not shares of the maximum. An attacker at a full 400 still gets the
// increment against a target with 500 of 2000; equal health gives nothing.
void IncreasedDamageForLessHealthThanTargetPropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t) const {
    if (damage.Attacker.CurrentHealth < damage.Target.CurrentHealth) damage.IncrementPerMil += DamageIncrementPerMil;
}

// The bonus is a flat amount, hence Integer, while the health limit is a share shown as a
// percentage.
DescribedValue IncreasedHealForLowHealthTargetPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name == "bonushealth") return DescribedValue::Integer(HealIncrement.At(special.Level));
    if (name == "remaininghealth") {
        return DescribedValue::Percent(MaximumTargetHealthForIncreasedDamagePerMil.At(special.Level));
    }
    return {};
}

DescribedValue IncreasedArmorForLowHealthTargetPropertyConfiguration::Describe(
    std::string_view name, const CharacterSpecialInstance& special) const {
    if (name == "bonusarmor") return DescribedValue::Integer(ArmorIncrement.At(special.Level));
    if (name == "remaininghealth") {
        return DescribedValue::Percent(MaximumTargetHealthForIncreasedArmorPerMil.At(special.Level));
    }
    return {};
}

DescribedValue CriticalStrikePropertyConfiguration::Describe(std::string_view name,
                                                             const CharacterSpecialInstance& special) const {
    if (name == "crit") return DescribedValue::Percent(CriticalChancePerMil.At(special.Level));
    return {};
}

// Rolls for a critical hit and, on success, marks the hit, raises its critical bonus and gives the
// configured status effects to the target.
void CriticalStrikePropertyConfiguration::ModifyDamage(SpecialDamage& damage, int32_t level) const {
    // The roll uses the battle's own Random, so adding, dropping or moving a draw changes what
    // later draws in the battle yield.
    if (!damage.Battle.Random.NextBool(CriticalChancePerMil.At(level))) return;
    damage.IsCritical = true;
    // Adds to the bonus already on the hit, so contributions from elsewhere are kept.
    damage.CriticalBonusPerMil += damage.Attacker.GetWeaponStatValuePerMil(CharacterStat::CriticalDamageIncrement);
    // Collects the actions of the given status effects apart from the main list, so that they can
    // hang under the critical record below. It can be const because Add is callable on a const
    // SpecialActions.
    const SpecialActions given;
    damage.Battle.ApplyStatusEffectsFromSpecialProperty(damage.Cast, damage.Attacker, damage.Target.IsEnemy(),
                                                        damage.Target.Index, StatusEffects, given);
    // Runs after the status effects are applied, so that the record takes a list that is already
    // filled.
    damage.SideEffects.Add(damage.Battle.GetNewSpecialActionIndex(), damage.Target, AttackNotificationType::Critical)
        .SideEffects = given;
}

// Remembers the main target's element for IsStrongAgainstElement to answer with. The target is
// looked up by the side and index in the cast, and the list of targets is not used.
void AdaptiveSpecialPropertyInstance::Apply(UseSpecialInfo& useSpecialInfo, const CharacterList&,
                                            BattleLogic& battleLogic, const SpecialActions&) {
    const CharacterInstance* target =
        battleLogic.GetCharacter(useSpecialInfo.MainTargetIsEnemy, useSpecialInfo.MainTargetIndex);
    // If no character is found there, the element from the earlier cast stays in force.
    if (target) CurrentStrongElement = target->Element();
}

}  // namespace morvik
