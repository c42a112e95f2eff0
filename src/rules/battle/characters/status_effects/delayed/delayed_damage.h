#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/over_time/damage_over_time.h"

namespace morvik {

// Status effects whose damage has a timing or a shape of its own.

// Spreads a share of the caster's attack over its turns, each turn weighing more than the one before.
class CurseOfDoomStatusConfiguration : public ScalingDamageOverTimeStatusConfiguration {
public:
    int32_t DamageIncrementFactorPerMil = 0;

    POLYMORPHIC_MODEL(CurseOfDoomStatusConfiguration, ScalingDamageOverTimeStatusConfiguration)
};

class CurseOfDoomStatusInstance : public StatusEffectOf<CurseOfDoomStatusConfiguration> {
public:
    CurseOfDoomStatusInstance(const CurseOfDoomStatusConfiguration& configuration,
                              const StatusEffectArguments& arguments);

    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierIncrementPerLevelPerMil);
    }
    int32_t CurrentTurnDamage() const;  // 0 in the turns by which it was lengthened
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    std::vector<int32_t> _distributedDamage;  // by turn
};

// Strikes when it runs out; removed earlier, it does nothing.
class DamageOnLastTurnStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageOnLastTurn = 0;
    int32_t DamageIncrementPerLevel = 0;
    int32_t ArmorDamageIncrementPerMil = 0;

    POLYMORPHIC_MODEL(DamageOnLastTurnStatusConfiguration, StatusEffectConfiguration)
};

class DamageOnLastTurnStatusInstance : public StatusEffectOf<DamageOnLastTurnStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageOnLastTurn() const { return AtLevel(Config().DamageOnLastTurn, Config().DamageIncrementPerLevel); }
    void OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                              const StatusEffectInstance* newStatusEffect, const SpecialActions& sideEffects) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Damage in each turn; a target with armour takes all turns at once.
class FixedWaveDamageStatusInstance : public FixedDamageOverTimeStatusInstance {
public:
    using FixedDamageOverTimeStatusInstance::FixedDamageOverTimeStatusInstance;
    void ApplyDamage(BattleLogic& battleLogic, CharacterInstance& character, int32_t turns,
                     const SpecialActions& actions) const {
        DealStatusDamage(*this, battleLogic, character, turns * DamagePerTurn(), actions);
    }
};

// Shakes its bearer's side three times, each time with another reach, accuracy and strength.
class EarthquakeStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t Damage = 0;
    int32_t DamagePerLevel = 0;
    TargetType FirstTurnTargetType = TargetType::All;
    int32_t FirstTurnAccuracy = 0;  // the accuracies and modifiers are per mil
    int32_t FirstTurnAccuracyPerLevel = 0;
    int32_t SecondTurnDamageModifier = 0;
    int32_t SecondTurnDamageModifierPerLevel = 0;
    TargetType SecondTurnTargetType = TargetType::All;
    int32_t SecondTurnAccuracy = 0;
    int32_t SecondTurnAccuracyPerLevel = 0;
    int32_t ThirdTurnDamageModifier = 0;
    int32_t ThirdTurnDamageModifierPerLevel = 0;
    TargetType ThirdTurnTargetType = TargetType::All;
    int32_t ThirdTurnAccuracy = 0;
    int32_t ThirdTurnAccuracyPerLevel = 0;

    POLYMORPHIC_MODEL(EarthquakeStatusConfiguration, StatusEffectConfiguration)
};

class EarthquakeStatusInstance : public StatusEffectOf<EarthquakeStatusConfiguration> {
public:
    struct Tremor {
        TargetType Reach;  // around the bearer
        int32_t AccuracyPerMil;
        int32_t Damage;
    };

    // It goes on at the age of a previous one from another caster.
    EarthquakeStatusInstance(const EarthquakeStatusConfiguration& configuration,
                             const StatusEffectArguments& arguments);

    int32_t AgeInTurns = 0;  // how often it has acted

    Tremor TremorAt(int32_t age) const;  // after the third, the first one again
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    void Shake(BattleLogic& battleLogic, const CharacterList& targets, int32_t damage,
               const SpecialActions& actions) const;

    const std::string _specialId;
};

// Drains and strikes its bearer in its last turn.
class DelayedDamageAndManaReductionStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t Damage = 0;
    int32_t DamagePerLevel = 0;
    int32_t ManaModifierPerMil = 0;  // of his maximum
    int32_t ManaModifierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(DelayedDamageAndManaReductionStatusConfiguration, StatusEffectConfiguration)
};

class DelayedDamageAndManaReductionStatusInstance
    : public StatusEffectOf<DelayedDamageAndManaReductionStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t Damage() const { return AtLevel(Config().Damage, Config().DamagePerLevel); }
    int32_t ManaModifierPerMil() const {
        return AtLevel(Config().ManaModifierPerMil, Config().ManaModifierPerLevelPerMil);
    }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

void AddDelayedDamageKinds();

}  // namespace morvik
