/*
 * Describes four status effects that change a fighter's numbers: how they load from JSON and what
 * values their texts quote. Three of them share the one-number scheme, in which a constant holds
 * the JSON keys and the text format, OfKind hands that constant to the base class, and the member
 * table takes its keys from it. The weapon modifier stands apart, with two numbers of equal rank
 * and no such constant. AddStatModifierKinds ties each type to its classes; the damage and attack
 * sums themselves are not done here.
 */
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"

namespace morvik {

namespace {

constexpr NumberKind NormalAttack = {{StatusEffectType::NormalAttackModifier},
                                     "attackMultiplierPerMil",
                                     "attackMultiplierIncrementPerLevelPerMil",
                                     "attack",
                                     ValueFormat::Change,
                                     {"attack"}};
constexpr NumberKind SpecialSkillDamage = {{StatusEffectType::SpecialSkillDamageModifier},
                                           "damageMultiplierPerMil",
                                           "damageMultiplierIncrementPerLevelPerMil",
                                           "specialskilldamage",
                                           ValueFormat::Change};
// The per-level key lacks the word "Increment" that the two kinds above have. It has to stay as
// the data spells it, since the member table below binds PerLevel to this very string.
constexpr NumberKind StatusDamageReceived = {{StatusEffectType::StatusDamageReceivedModifier},
                                             "damageMultiplierPerMil",
                                             "damageMultiplierPerLevelPerMil",
                                             "damagemultiplier",
                                             ValueFormat::Change,
                                             {"primaryeffect", "secondaryeffect"}};

}  // namespace

// The references stay valid for the whole program, as the constants have static storage.
const NumberKind& NormalAttackModifierStatusConfiguration::OfKind() const { return NormalAttack; }
const NumberKind& SpecialSkillDamageModifierStatusConfiguration::OfKind() const { return SpecialSkillDamage; }
const NumberKind& StatusDamageReceivedModifierStatusConfiguration::OfKind() const { return StatusDamageReceived; }

// Number and PerLevel are inherited under the same names by each one-number kind, so JsonKey gives
// them the kind's own keys. The cap belongs to this class alone and needs no such mapping.
MODEL_MEMBERS(NormalAttackModifierStatusConfiguration) = {MEMBER(Number, JsonKey(NormalAttack.Key)),
                                                          MEMBER(PerLevel, JsonKey(NormalAttack.PerLevelKey)),
                                                          MEMBER(MaxAttackMultiplierPerMil)};
MODEL_MEMBERS(WeaponStatsModifierStatusConfiguration) = {MEMBER(AttackMultiplierIncrementPerMil),
                                                         MEMBER(DefenseMultiplierIncrementPerMil)};
MODEL_MEMBERS(SpecialSkillDamageModifierStatusConfiguration) = {
    MEMBER(Number, JsonKey(SpecialSkillDamage.Key)), MEMBER(PerLevel, JsonKey(SpecialSkillDamage.PerLevelKey))};
MODEL_MEMBERS(StatusDamageReceivedModifierStatusConfiguration) = {
    MEMBER(Number, JsonKey(StatusDamageReceived.Key)), MEMBER(PerLevel, JsonKey(StatusDamageReceived.PerLevelKey)),
    MEMBER(ShowPassiveStatusEffectIcon)};

void AddStatModifierKinds() {
    AddKind<NormalAttackModifierStatusConfiguration, NormalAttackModifierStatusInstance>(
        StatusEffectType::NormalAttackModifier);
    AddKind<WeaponStatsModifierStatusConfiguration, WeaponStatsModifierStatusInstance>(
        StatusEffectType::WeaponStatsModifier);
    // Has no instance class of its own: its special texts sit in the configuration, and
    // NumberStatusInstance does the rest.
    AddKind<SpecialSkillDamageModifierStatusConfiguration, NumberStatusInstance>(
        StatusEffectType::SpecialSkillDamageModifier);
    AddKind<StatusDamageReceivedModifierStatusConfiguration, StatusDamageReceivedModifierStatusInstance>(
        StatusEffectType::StatusDamageReceivedModifier);
}

// The cap is quoted as configured, with no part for the level; other names fall through to the
// shared number texts.
DescribedValue NormalAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "maxattack") return DescribedValue::Change(Config().MaxAttackMultiplierPerMil);
    return NumberStatusInstance::Describe(name);
}

// Both values come straight from the configuration, whatever the level. An unknown name gives an
// empty value.
DescribedValue WeaponStatsModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Increment(Config().AttackMultiplierIncrementPerMil);
    if (name == "defense") return DescribedValue::Increment(Config().DefenseMultiplierIncrementPerMil);
    return {};
}

// Works without an instance, so there is no level to apply: it quotes the base number and the step
// per level separately, and leaves other names to the base class.
std::string SpecialSkillDamageModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                               bool isBoss) const {
    if (name == "specialskilldamage") return FormatValue(ValueFormat::Percent, Number);
    if (name == "specialskilldamageperlevel") return FormatValue(ValueFormat::Percent, PerLevel);
    return NumberStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

}  // namespace morvik
