/*
 * Declares two families of blessings: multipliers, which hold a number for other code to read, and
 * over-time blessings, which act on their owner once in a number of turns. A configuration holds
 * the values for an amount of 1, and the instance works out the values for its own amount once, in
 * its constructor. After that only the turn counter changes. The countdown lives in the shared
 * over-time base, and derived classes supply just the effect and its texts.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/common/described_value.h"

namespace morvik {

class MinionConfiguration;

// The six lasting kinds have a multiplier for an amount of 1, each under a key of its own.
class MultiplierBlessingConfiguration : public BlessingConfiguration {
public:
    // Counted from 1000, which changes nothing: 1050 is five percent more and 950 five percent
    // less.
    int32_t MultiplierPerMil = 0;

    POLYMORPHIC_MODEL(MultiplierBlessingConfiguration, BlessingConfiguration)
};

class MultiplierBlessingInstance : public BlessingInstance {
public:
    MultiplierBlessingInstance(const MultiplierBlessingConfiguration& configuration, const BlessingArguments& arguments)
        : BlessingInstance(configuration, arguments),
          MultiplierPerMil(Amount * (configuration.MultiplierPerMil - 1000) + 1000) {}

    const int32_t MultiplierPerMil;  // for its amount

    std::string GetTextParameter(std::string_view name) const override;
};

// This class and the five after it add no fields. Each exists to have a member list, and so a JSON
// key, of its own.
class AttackModifierBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(AttackModifierBlessingConfiguration, MultiplierBlessingConfiguration)
};

class DefenseMultiplierBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(DefenseMultiplierBlessingConfiguration, MultiplierBlessingConfiguration)
};

class HpBonusBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(HpBonusBlessingConfiguration, MultiplierBlessingConfiguration)
};

// The same formula applies here, so this increment too is written from 1000 up and not from 0.
class CriticalIncrementBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(CriticalIncrementBlessingConfiguration, MultiplierBlessingConfiguration)
};

class HealingBonusBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(HealingBonusBlessingConfiguration, MultiplierBlessingConfiguration)
};

class ManaGenerationMultiplierBlessingConfiguration : public MultiplierBlessingConfiguration {
    POLYMORPHIC_MODEL(ManaGenerationMultiplierBlessingConfiguration, MultiplierBlessingConfiguration)
};

class OverTimeBlessingConfiguration : public BlessingConfiguration {
public:
    int32_t Turns = 0;  // it acts in every so manyth player turn

    POLYMORPHIC_MODEL(OverTimeBlessingConfiguration, BlessingConfiguration)
};

class OverTimeBlessingInstance : public BlessingInstance {
public:
    OverTimeBlessingInstance(const OverTimeBlessingConfiguration& configuration, const BlessingArguments& arguments)
        : BlessingInstance(configuration, arguments), Turns(configuration.Turns), TurnsToApply(Turns) {}

    const int32_t Turns;
    int32_t TurnsToApply;  // runs on while its owner is dead

    // Final, so that no derived class can bypass the countdown; a new effect belongs in Act.
    bool Apply(const SpecialActions& actions) final;
    std::string GetTextParameter(std::string_view name) const override;

private:
    // Runs when the period is over, with the counter already set back. Returning false does not
    // bring another try in the next turn.
    virtual bool Act(const SpecialActions& actions) = 0;
};

class HealOverTimeBlessingConfiguration : public OverTimeBlessingConfiguration {
public:
    int32_t HealPoints = 0;

    POLYMORPHIC_MODEL(HealOverTimeBlessingConfiguration, OverTimeBlessingConfiguration)
};

class HealOverTimeBlessingInstance : public OverTimeBlessingInstance {
public:
    HealOverTimeBlessingInstance(const HealOverTimeBlessingConfiguration& configuration,
                                 const BlessingArguments& arguments);

    // Already multiplied by the amount, so it must not be scaled again.
    const int32_t HealPoints;

    std::string GetTextParameter(std::string_view name) const override;

private:
    bool Act(const SpecialActions& actions) override;
};

class ManaOverTimeBlessingConfiguration : public OverTimeBlessingConfiguration {
public:
    // A share of the owner's maximum mana, not of what he has at the moment.
    int32_t ManaPerMil = 0;

    POLYMORPHIC_MODEL(ManaOverTimeBlessingConfiguration, OverTimeBlessingConfiguration)
};

class ManaOverTimeBlessingInstance : public OverTimeBlessingInstance {
public:
    ManaOverTimeBlessingInstance(const ManaOverTimeBlessingConfiguration& configuration,
                                 const BlessingArguments& arguments);

    const int32_t ManaPerMil;

    std::string GetTextParameter(std::string_view name) const override;

private:
    bool Act(const SpecialActions& actions) override;
};

class MinionOverTimeBlessingConfiguration : public OverTimeBlessingConfiguration {
public:
    std::string MinionId;

    POLYMORPHIC_MODEL(MinionOverTimeBlessingConfiguration, OverTimeBlessingConfiguration)
};

class MinionOverTimeBlessingInstance : public OverTimeBlessingInstance {
public:
    MinionOverTimeBlessingInstance(const MinionOverTimeBlessingConfiguration& configuration,
                                   const BlessingArguments& arguments);

    // Refers to an entry of the battle configuration, which must outlive the blessing.
    const MinionConfiguration& Minion;

    std::string GetTextParameter(std::string_view name) const override;

private:
    bool Act(const SpecialActions& actions) override;
};

void AddBlessingKinds();

}  // namespace morvik
