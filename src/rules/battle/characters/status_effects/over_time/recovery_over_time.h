/*
 * Turns stored recovery numbers into the health, armour or mana that an effect grants. A
 * configuration holds the base amount and its growth per level; the instance reads both through
 * Config(), scales them with AtLevel on each call and pays out in ApplyEffect. The fixed kinds
 * compute the same amount for a given level, and their Strength follows TurnsLeft. The growing
 * kind has state of its own, a count of increments and a flag, so its amount also depends on what
 * has happened to it before.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that give their bearer health, armour or mana once in each turn of his side.

class FixedHealthRecoveryStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t HealthPoints = 0;
    int32_t HealthPointsIncementPerLevel = 0;  // spelt as in the stored configurations

    // Answers from the configuration alone, so it has no TurnsLeft or other state of a running
    // effect to draw on.
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(FixedHealthRecoveryStatusConfiguration, StatusEffectConfiguration)
};

class FixedHealthRecoveryStatusInstance : public StatusEffectOf<FixedHealthRecoveryStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t HealthPoints() const { return AtLevel(Config().HealthPoints, Config().HealthPointsIncementPerLevel); }
    // What the effect still has to give, not what it gives at once: 50 points with 3 turns left
    // make 150, and with 2 turns left 100.
    int32_t Strength() const override { return HealthPoints() * TurnsLeft; }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class FixedArmorRecoveryStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ArmorPoints = 0;
    int32_t ArmorPointsIncrementPerLevel = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(FixedArmorRecoveryStatusConfiguration, StatusEffectConfiguration)
};

class FixedArmorRecoveryStatusInstance : public StatusEffectOf<FixedArmorRecoveryStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t ArmorPoints() const { return AtLevel(Config().ArmorPoints, Config().ArmorPointsIncrementPerLevel); }
    int32_t Strength() const override { return ArmorPoints() * TurnsLeft; }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class FixedManaRecoveryStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaPerTurn = 0;
    int32_t ManaPerTurnIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(FixedManaRecoveryStatusConfiguration, StatusEffectConfiguration)
};

class FixedManaRecoveryStatusInstance : public StatusEffectOf<FixedManaRecoveryStatusConfiguration> {
public:
    // Takes the maximum mana from the arguments at creation, because Describe later receives
    // nothing but a name.
    FixedManaRecoveryStatusInstance(const FixedManaRecoveryStatusConfiguration& configuration,
                                    const StatusEffectArguments& arguments)
        : StatusEffectOf(configuration, arguments), _characterMaxMana(arguments.MaxMana) {}

    int32_t ManaPerTurn() const { return AtLevel(Config().ManaPerTurn, Config().ManaPerTurnIncrementPerLevel); }
    int32_t Strength() const override { return ManaPerTurn() * TurnsLeft; }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    // Being const, it keeps the value from creation for the life of the instance and rules out
    // assigning one instance to another.
    const int32_t _characterMaxMana;
};

// Gives more armour in each turn, until its bearer is hit.
class GrowingArmorRecoveryConfiguration : public StatusEffectConfiguration {
public:
    int32_t BaseArmorPoints = 0;
    int32_t BaseArmorPointsPerLevel = 0;
    // Added once for each step counted in _turns; it is scaled to the level separately from the
    // base.
    int32_t ArmorPointsIncrementPerTurn = 0;
    int32_t ArmorPointsIncrementPerTurnPerLevel = 0;

    POLYMORPHIC_MODEL(GrowingArmorRecoveryConfiguration, StatusEffectConfiguration)
};

class GrowingArmorRecoveryInstance : public StatusEffectOf<GrowingArmorRecoveryConfiguration> {
public:
    GrowingArmorRecoveryInstance(const GrowingArmorRecoveryConfiguration& configuration,
                                 const StatusEffectArguments& arguments);

    int32_t BaseArmorPoints() const { return AtLevel(Config().BaseArmorPoints, Config().BaseArmorPointsPerLevel); }
    int32_t ArmorPointsIncrementPerTurn() const {
        return AtLevel(Config().ArmorPointsIncrementPerTurn, Config().ArmorPointsIncrementPerTurnPerLevel);
    }
    // With a base of 100 and an increment of 20, _turns at 0 gives 100 and at 3 gives 160. Both
    // parts are scaled to the level first.
    int32_t TotalArmorPoints() const { return BaseArmorPoints() + _turns * ArmorPointsIncrementPerTurn(); }
    // The first hit holds the amount at the one last given; each further one takes an increment off.
    void StopArmorGrowth();
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    // Counts increments, not the time left; at 0 TotalArmorPoints is the bare base.
    int32_t _turns = 0;
    bool _isGrowing = true;
};

void AddRecoveryOverTimeKinds();

}  // namespace morvik
