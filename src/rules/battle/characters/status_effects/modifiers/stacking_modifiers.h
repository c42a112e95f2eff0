/*
 * Gives modifiers a number that depends on their stacks. In the first group an instance supplies
 * the value of one stack through StackValue, and its public getter returns
 * TotalStackMultiplierPerMil, less 1000 where the number is an addend. Most of these override the
 * getter of a plain modifier, so a caller that knows only the plain class still gets the stacked
 * number. The passive group does not use StackValue: it multiplies the stack count by an addend
 * that AtLevel has adjusted, and adds 1000. Configurations hold the numbers, and instances reach
 * them through Config().
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"

namespace morvik {

// Modifiers whose number grows with their stacks. The description of a special quotes one stack, the effect on its
// bearer all of them.

class StackingAttackModifierStatusConfiguration : public AttackModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    // The second name has to be the class this one really derives from, as in the declaration
    // above.
    POLYMORPHIC_MODEL(StackingAttackModifierStatusConfiguration, AttackModifierStatusConfiguration)
};

// StatusEffectOf takes the plain attack instance as its second argument, which makes that the base
// class, while Config() gives the stacking configuration.
class StackingAttackModifierStatusInstance
    : public StatusEffectOf<StackingAttackModifierStatusConfiguration, AttackModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Code that reads the multiplier of an AttackModifierStatusInstance lands here and gets all
    // the stacks.
    int32_t AttackMultiplierPerMil() const override { return TotalStackMultiplierPerMil(); }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The call must name the base class. Without it the virtual call would go to the override
    // above and ask for the total, when the value of one stack is wanted.
    int32_t StackValue() const override { return AttackModifierStatusInstance::AttackMultiplierPerMil(); }
};

class StackingDefenseModifierStatusConfiguration : public DefenseModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingDefenseModifierStatusConfiguration, DefenseModifierStatusConfiguration)
};

class StackingDefenseModifierStatusInstance
    : public StatusEffectOf<StackingDefenseModifierStatusConfiguration, DefenseModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The total replaces the plain multiplier, so a reader must not multiply it by the stack count
    // again.
    int32_t DefenseMultiplierPerMil() const override { return TotalStackMultiplierPerMil(); }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The base computes one stack just as it would for an effect without stacks.
    int32_t StackValue() const override { return DefenseModifierStatusInstance::DefenseMultiplierPerMil(); }
};

class StackingSpecialSkillDefenseModifierStatusConfiguration : public SpecialSkillDefenseModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingSpecialSkillDefenseModifierStatusConfiguration,
                      SpecialSkillDefenseModifierStatusConfiguration)
};

class StackingSpecialSkillDefenseStatusInstance
    : public StatusEffectOf<StackingSpecialSkillDefenseModifierStatusConfiguration, SpecialSkillDefenseStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Only the total is public. The value of one stack stays protected and gets out through
    // GetStatusEffectValueFormat.
    int32_t DefenseMultiplierPerMil() const override { return TotalStackMultiplierPerMil(); }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The base is named for the same reason as in the attack modifier: the plain name would lead
    // back to the total.
    int32_t StackValue() const override { return SpecialSkillDefenseStatusInstance::DefenseMultiplierPerMil(); }
};

class StackingCriticalChanceModifierStatusConfiguration : public CriticalChanceModifierStatusEffectConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingCriticalChanceModifierStatusConfiguration,
                      CriticalChanceModifierStatusEffectConfiguration)
};

class StackingCriticalChanceModifierStatusInstance
    : public StatusEffectOf<StackingCriticalChanceModifierStatusConfiguration,
                            CriticalChanceModifierStatusEffectInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The total is a multiplier and the caller expects an addend, so the neutral 1000 comes off. A
    // total of 1150 means 150 more.
    int32_t CritIncrementPerMil() const override { return TotalStackMultiplierPerMil() - 1000; }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The base gives an addend, which is lifted to a multiplier: 50 becomes 1050, and 0 becomes
    // the neutral 1000. The 1000 here and the one taken off in CritIncrementPerMil belong
    // together; changing one alone shifts the chance by 1000.
    int32_t StackValue() const override {
        return 1000 + CriticalChanceModifierStatusEffectInstance::CritIncrementPerMil();
    }
};

class StackingManaGenerationModifierStatusConfiguration : public ManaGenerationModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingManaGenerationModifierStatusConfiguration, ManaGenerationModifierStatusConfiguration)
};

class StackingManaGenerationModifierStatusInstance
    : public StatusEffectOf<StackingManaGenerationModifierStatusConfiguration, ManaGenerationModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t ManaGenerationMultiplierPerMil() const override { return TotalStackMultiplierPerMil(); }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // Mana generation is a multiplier in the base already, so nothing is added here and nothing is
    // taken off in the getter.
    int32_t StackValue() const override {
        return ManaGenerationModifierStatusInstance::ManaGenerationMultiplierPerMil();
    }
};

class StackingAccuracyModifierStatusConfiguration : public AccuracyModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingAccuracyModifierStatusConfiguration, AccuracyModifierStatusConfiguration)
};

class StackingAccuracyModifierStatusInstance
    : public StatusEffectOf<StackingAccuracyModifierStatusConfiguration, AccuracyModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The 1000 that StackValue adds is removed after the stacks are totalled, not before.
    int32_t AccuracyIncrementPerMil() const override { return TotalStackMultiplierPerMil() - 1000; }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // A negative increment works as well: -100 becomes 900, a multiplier below the neutral one.
    int32_t StackValue() const override { return 1000 + AccuracyModifierStatusInstance::AccuracyIncrementPerMil(); }
};

// Its level changes nothing.
class StackingHealingModifierStatusConfiguration : public HealingReceivedModifierStatusConfiguration {
public:
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingHealingModifierStatusConfiguration, HealingReceivedModifierStatusConfiguration)
};

class StackingHealingModifierStatusInstance
    : public StatusEffectOf<StackingHealingModifierStatusConfiguration, HealingReceivedModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The total is built from StackValue below and not from the getter of the base.
    int32_t HealMultiplierPerMil() const override { return TotalStackMultiplierPerMil(); }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The field is read directly, where the other kinds with a plain modifier as base call its
    // getter. That keeps the level out of the number.
    int32_t StackValue() const override { return Config().HealMultiplierPerMil; }
};

class StackingDebuffsResistModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    // The chance of one stack, as an addend in thousandths; 0 leaves the stack neutral.
    int32_t ResistChancePerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingDebuffsResistModifierStatusConfiguration, StatusEffectConfiguration)
};

class StackingDebuffsResistModifierStatusInstance
    : public StatusEffectOf<StackingDebuffsResistModifierStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Not an override, since the base has no such getter. It shares its name with the field of the
    // configuration but counts all the stacks, so the two must not be swapped.
    int32_t ResistChancePerMil() const { return TotalStackMultiplierPerMil() - 1000; }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The chance is wrapped as a multiplier, 200 as 1200, to suit the shared total.
    int32_t StackValue() const override { return 1000 + Config().ResistChancePerMil; }
    DescribedValue Describe(std::string_view name) const override;
};

// No rule reads it.
class StackingDebuffMissStatusConfiguration : public StatusEffectConfiguration {
public:
    // An addend in thousandths for one stack, without the 1000 that StackValue puts on.
    int32_t MissChancePerStackPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(StackingDebuffMissStatusConfiguration, StatusEffectConfiguration)
};

class StackingDebuffMissStatusInstance : public StatusEffectOf<StackingDebuffMissStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Describe shows this number to the bearer, while a special quotes the field for one stack.
    int32_t TotalMissChancePerMil() const { return TotalStackMultiplierPerMil() - 1000; }
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    // The offset must match the 1000 that TotalMissChancePerMil takes off.
    int32_t StackValue() const override { return 1000 + Config().MissChancePerStackPerMil; }
    DescribedValue Describe(std::string_view name) const override;
};

class StackingModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t MaxStacks = 0;  // no rule reads it

    POLYMORPHIC_MODEL(StackingModifierStatusConfiguration, StatusEffectConfiguration)
};

// A passive effect that begins with one stack and takes over the stacks of an earlier one with the same id.
class PassiveModifierStatusInstance : public StatusEffectInstance {
public:
    // The count is set in the body, once the base is built. The totals of the derived classes
    // multiply by it, so a new effect counts for one stack from the start.
    PassiveModifierStatusInstance(const StatusEffectConfiguration& configuration,
                                  const StatusEffectArguments& arguments)
        : StatusEffectInstance(configuration, arguments) {
        SetTotalStackCount(1);
    }
    bool PassiveVisible() const override { return true; }
    // Describe uses it for the value at full stacks. The total getters do not compare the count
    // with it.
    int32_t MaxPassiveStacks() const { return GetMaxStackCount(); }
};

class PassiveAttackModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    // What one stack adds to the multiplier, in thousandths and without the 1000: 50 stands for a
    // twentieth more, a negative number for less.
    int32_t AttackModifierPerStackPerMil = 0;
    int32_t AttackModifierPerStackPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(PassiveAttackModifierStatusConfiguration, StatusEffectConfiguration)
};

// PassiveModifierStatusInstance as the second argument brings in the constructor that sets the
// first stack, so a derived class needs none of its own.
class PassiveAttackModifierStatusInstance
    : public StatusEffectOf<PassiveAttackModifierStatusConfiguration, PassiveModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The level is worked into the number of one stack, so its share grows with the stacks too.
    int32_t AttackModifierPerStackPerMil() const {
        return AtLevel(Config().AttackModifierPerStackPerMil, Config().AttackModifierPerStackPerLevelPerMil);
    }
    // The stacks add up and do not compound: 4 stacks of 25 give 1100. With no stacks the result
    // is the neutral 1000.
    int32_t TotalAttackMultiplierPerMil() const { return 1000 + GetTotalStackCount() * AttackModifierPerStackPerMil(); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class PassiveDefenseModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    // Like the attack number, it leaves out the 1000, so 0 changes nothing.
    int32_t DefenseModifierPerStackPerMil = 0;
    int32_t DefenseModifierPerStackPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(PassiveDefenseModifierStatusConfiguration, StatusEffectConfiguration)
};

class PassiveDefenseModifierStatusInstance
    : public StatusEffectOf<PassiveDefenseModifierStatusConfiguration, PassiveModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DefenseModifierPerStackPerMil() const {
        return AtLevel(Config().DefenseModifierPerStackPerMil, Config().DefenseModifierPerStackPerLevelPerMil);
    }
    // The 1000 is added once, after the multiplication: 3 stacks of -50 give 850. Adding it for
    // each stack would make the multiplier several times too large.
    int32_t TotalDefenseMultiplierPerMil() const {
        return 1000 + GetTotalStackCount() * DefenseModifierPerStackPerMil();
    }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class PassiveManaGenerationModifierStatusConfiguration : public StatusEffectConfiguration {
public:
    // An increment of one stack; texts that want a multiplier have to add 1000 first.
    int32_t ManaGenerationIncrementPerStackPerMil = 0;
    int32_t ManaGenerationIncrementPerStackPerLevelPerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(PassiveManaGenerationModifierStatusConfiguration, StatusEffectConfiguration)
};

class PassiveManaGenerationModifierStatusInstance
    : public StatusEffectOf<PassiveManaGenerationModifierStatusConfiguration, PassiveModifierStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Both the total below and the texts in Describe take the increment from here, so what they
    // show and what the getter returns agree.
    int32_t ManaGenerationIncrementPerStackPerMil() const {
        return AtLevel(Config().ManaGenerationIncrementPerStackPerMil,
                       Config().ManaGenerationIncrementPerStackPerLevelPerMil);
    }
    // With 20 a stack, 1 stack gives 1020 and 5 stacks give 1100.
    int32_t ManaGenerationMultiplierPerMil() const {
        return 1000 + GetTotalStackCount() * ManaGenerationIncrementPerStackPerMil();
    }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// A new pair of classes declared here needs a line in it to be tied to its StatusEffectType.
void AddStackingModifierKinds();

}  // namespace morvik
