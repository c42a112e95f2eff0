/*
 * Ties the stacking and passive modifier effects to their types and puts their numbers into words.
 * Configurations answer GetTextParameterForTalentOrProperty from the configured numbers, with no
 * instance needed. Instances answer GetStatusEffectValueFormat with one stack where they override
 * it, and Describe with the total of the stacks held. Lookups compare the name with a few
 * literals, then pass an unknown one to a base class, or return an empty value from Describe.
 * Numbers are in thousandths: a Change is a multiplier around 1000 and an Increment an addend
 * around 0, so going from one to the other adds or takes away 1000.
 */
#include "rules/battle/characters/status_effects/modifiers/stacking_modifiers.h"

namespace morvik {

// An empty list belongs to a type that declares no field of its own. The numbers such a type
// quotes, like AttackMultiplierPerMil or CritIncrementPerMil, are fields of its base
// configuration.
MODEL_MEMBERS(StackingAttackModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingDefenseModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingSpecialSkillDefenseModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingCriticalChanceModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingManaGenerationModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingAccuracyModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingHealingModifierStatusConfiguration) = {};
MODEL_MEMBERS(StackingDebuffsResistModifierStatusConfiguration) = {MEMBER(ResistChancePerMil)};
MODEL_MEMBERS(StackingDebuffMissStatusConfiguration) = {MEMBER(MissChancePerStackPerMil)};
MODEL_MEMBERS(StackingModifierStatusConfiguration) = {MEMBER(MaxStacks)};
// The number and its part per level are both listed, because the instance hands the two together
// to AtLevel.
MODEL_MEMBERS(PassiveAttackModifierStatusConfiguration) = {MEMBER(AttackModifierPerStackPerMil),
                                                           MEMBER(AttackModifierPerStackPerLevelPerMil)};
MODEL_MEMBERS(PassiveDefenseModifierStatusConfiguration) = {MEMBER(DefenseModifierPerStackPerMil),
                                                            MEMBER(DefenseModifierPerStackPerLevelPerMil)};
MODEL_MEMBERS(PassiveManaGenerationModifierStatusConfiguration) = {
    MEMBER(ManaGenerationIncrementPerStackPerMil), MEMBER(ManaGenerationIncrementPerStackPerLevelPerMil)};

// The two classes of a pair must belong together: the instance has to name the same configuration
// in its StatusEffectOf, since its Config() reads the fields of that type.
void AddStackingModifierKinds() {
    AddKind<StackingAttackModifierStatusConfiguration, StackingAttackModifierStatusInstance>(
        StatusEffectType::StackingAttackModifier);
    AddKind<StackingDefenseModifierStatusConfiguration, StackingDefenseModifierStatusInstance>(
        StatusEffectType::StackingDefenseModifier);
    AddKind<StackingSpecialSkillDefenseModifierStatusConfiguration, StackingSpecialSkillDefenseStatusInstance>(
        StatusEffectType::StackingSpecialSkillDefenseModifier);
    AddKind<StackingCriticalChanceModifierStatusConfiguration, StackingCriticalChanceModifierStatusInstance>(
        StatusEffectType::StackingCriticalChanceModifier);
    AddKind<StackingManaGenerationModifierStatusConfiguration, StackingManaGenerationModifierStatusInstance>(
        StatusEffectType::StackingManaGenerationModifier);
    AddKind<StackingAccuracyModifierStatusConfiguration, StackingAccuracyModifierStatusInstance>(
        StatusEffectType::StackingAccuracyModifier);
    AddKind<StackingHealingModifierStatusConfiguration, StackingHealingModifierStatusInstance>(
        StatusEffectType::StackingHealingModifier);
    AddKind<StackingDebuffsResistModifierStatusConfiguration, StackingDebuffsResistModifierStatusInstance>(
        StatusEffectType::StackingDebuffsResistModifier);
    AddKind<StackingDebuffMissStatusConfiguration, StackingDebuffMissStatusInstance>(
        StatusEffectType::StackingDebuffMiss);
    // The passive kinds total their stacks by plain addition on top of 1000, where those above go
    // through TotalStackMultiplierPerMil.
    AddKind<PassiveAttackModifierStatusConfiguration, PassiveAttackModifierStatusInstance>(
        StatusEffectType::PassiveAttackModifier);
    AddKind<PassiveDefenseModifierStatusConfiguration, PassiveDefenseModifierStatusInstance>(
        StatusEffectType::PassiveDefenseModifier);
    AddKind<PassiveManaGenerationModifierStatusConfiguration, PassiveManaGenerationModifierStatusInstance>(
        StatusEffectType::PassiveManaGenerationModifier);
}

// The names known here are tested first, so they win over what the base would say for the same
// name. The attack number is the configured multiplier of one stack, with nothing added for
// levels: 1100 goes out as a Change of 1100, a tenth more.
std::string StackingAttackModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                           bool isBoss) const {
    // A boss has a stack limit of its own. For the other names isBoss is only passed on to the
    // base.
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    if (name == "attackmodifier") return FormatValue(ValueFormat::Change, AttackMultiplierPerMil);
    return AttackModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

// StackValue is quoted because AttackMultiplierPerMil() is overridden to count all the stacks.
// Other names go straight to StatusEffectInstance, so AttackModifierStatusInstance is not asked in
// between.
DescribedValue StackingAttackModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                bool isBoss) const {
    if (name == "attack") return DescribedValue::Change(StackValue());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// Only the stack limit is answered here. The defense number has no line of its own, so its name
// goes to DefenseModifierStatusConfiguration.
std::string StackingDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                            bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    return DefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingDefenseModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                 bool isBoss) const {
    // With 900 for a stack the answer stays 900, however many stacks the instance holds.
    if (name == "defense") return DescribedValue::Change(StackValue());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// The limit has to be caught before the call to the base, which gets the remaining names together
// with isBoss.
std::string StackingSpecialSkillDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(
    std::string_view name, bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    return SpecialSkillDefenseModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingSpecialSkillDefenseStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                     bool isBoss) const {
    // The name differs from the "defense" of the ordinary defense modifier, so a text has to use
    // the one that fits its effect.
    if (name == "specialskilldefense") return DescribedValue::Change(StackValue());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

std::string StackingCriticalChanceModifierStatusConfiguration::GetTextParameterForTalentOrProperty(
    std::string_view name, bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    // The configured chance is already an addend, so it is formatted as it stands, with no 1000 to
    // take off.
    if (name == "crit") return FormatValue(ValueFormat::Increment, CritIncrementPerMil);
    return CriticalChanceModifierStatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingCriticalChanceModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                        bool isBoss) const {
    // StackValue carries an extra 1000 so that it can be totalled like a multiplier, and that must
    // come off again: a chance of 50 is held as 1050 and quoted as 50. Without the subtraction the
    // text would get 1050.
    if (name == "crit") return DescribedValue::Increment(StackValue() - 1000);
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

std::string StackingManaGenerationModifierStatusConfiguration::GetTextParameterForTalentOrProperty(
    std::string_view name, bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    return ManaGenerationModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingManaGenerationModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                        bool isBoss) const {
    // StackValue is a true multiplier here, so it goes out as a Change and keeps its 1000.
    if (name == "manaregen") return DescribedValue::Change(StackValue());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

std::string StackingAccuracyModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                             bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    // This is the configured increment of one stack. The instance answers to the same name from
    // StackValue instead.
    if (name == "accuracy") return FormatValue(ValueFormat::Increment, AccuracyIncrementPerMil);
    return AccuracyModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingAccuracyModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                  bool isBoss) const {
    // The round trip is that of the critical chance: an increment of 80 is held as 1080 and leaves
    // as 80.
    if (name == "accuracy") return DescribedValue::Increment(StackValue() - 1000);
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// Talents call the number "healing", while the description of a special calls it
// "healingperstack". Both lead to the same configured multiplier of one stack.
std::string StackingHealingModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                            bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    if (name == "healing") return FormatValue(ValueFormat::Change, HealMultiplierPerMil);
    return HealingReceivedModifierStatusConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingHealingModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                 bool isBoss) const {
    // StackValue reads the configuration directly here, so the quoted number does not depend on
    // the level.
    if (name == "healingperstack") return DescribedValue::Change(StackValue());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// The base is StatusEffectConfiguration itself, with no modifier class in between, so the chance
// has to be answered here.
std::string StackingDebuffsResistModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                  bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    if (name == "resistchance") return FormatValue(ValueFormat::Increment, ResistChancePerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingDebuffsResistModifierStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                       bool isBoss) const {
    // The configured chance is read without its detour through StackValue. StackValue() - 1000
    // would give the same number.
    if (name == "resistchance") return DescribedValue::Increment(Config().ResistChancePerMil);
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// The name is the one used for a special, but the answer differs: here it is the chance of all the
// stacks held, there the chance of one.
DescribedValue StackingDebuffsResistModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "resistchance") return DescribedValue::Increment(ResistChancePerMil());
    return {};
}

std::string StackingDebuffMissStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                       bool isBoss) const {
    if (name == "maxstack") return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    // The field holds the chance of one stack, and a talent quotes just that, whatever the stack
    // limit is.
    if (name == "misschance") return FormatValue(ValueFormat::Increment, MissChancePerStackPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue StackingDebuffMissStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    // One stack is quoted, straight from the configuration; the total is left to Describe.
    if (name == "misschance") return DescribedValue::Increment(Config().MissChancePerStackPerMil);
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// TotalMissChancePerMil has already taken off the 1000, so the result fits an Increment as it is.
DescribedValue StackingDebuffMissStatusInstance::Describe(std::string_view name) const {
    if (name == "misschance") return DescribedValue::Increment(TotalMissChancePerMil());
    return {};
}

// The three names give the multiplier now, with one stack and with full stacks. With 40 a stack, 3
// stacks held and a limit of 5 they are 1120, 1040 and 1200.
DescribedValue PassiveAttackModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "attack") return DescribedValue::Change(TotalAttackMultiplierPerMil());
    if (name == "attackperstack") return DescribedValue::Change(1000 + AttackModifierPerStackPerMil());
    if (name == "maxattack") return DescribedValue::Change(1000 + MaxPassiveStacks() * AttackModifierPerStackPerMil());
    return {};
}

// A negative number lowers the multiplier by the same sums: with -30 a stack, 2 stacks held and a
// limit of 4 the answers are 940, 970 and 880.
DescribedValue PassiveDefenseModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "defense") return DescribedValue::Change(TotalDefenseMultiplierPerMil());
    if (name == "defenseperstack") return DescribedValue::Change(1000 + DefenseModifierPerStackPerMil());
    if (name == "maxdefense") {
        return DescribedValue::Change(1000 + MaxPassiveStacks() * DefenseModifierPerStackPerMil());
    }
    return {};
}

std::string PassiveManaGenerationModifierStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                                  bool isBoss) const {
    // The field is configured without its 1000, which a Change needs, so 25 becomes 1025. It is
    // the number of one stack, before anything is added for levels.
    if (name == "manaregen") return FormatValue(ValueFormat::Change, 1000 + ManaGenerationIncrementPerStackPerMil);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

// Here "manaregen" means all the stacks held, unlike in the configuration, where it means one. The
// other two names also use the increment after AtLevel, so a text that shows all three stays
// consistent.
DescribedValue PassiveManaGenerationModifierStatusInstance::Describe(std::string_view name) const {
    if (name == "manaregen") return DescribedValue::Change(ManaGenerationMultiplierPerMil());
    if (name == "manaregenperstack") return DescribedValue::Change(1000 + ManaGenerationIncrementPerStackPerMil());
    if (name == "maxmanaregen") {
        return DescribedValue::Change(1000 + MaxPassiveStacks() * ManaGenerationIncrementPerStackPerMil());
    }
    return {};
}

}  // namespace morvik
