#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that take health from their bearer once in each turn of his side.

// Deals the damage to `character` and appends its record under the effect's id. Of the effects that battle items give,
// only a burn counts as damage by an item.
SpecialActionInfo& DealStatusDamage(const StatusEffectInstance& effect, BattleLogic& battleLogic,
                                    CharacterInstance& character, int32_t damage, const SpecialActions& actions,
                                    int32_t armorDamageIncrementPerMil = 0);

// A kind only says how much.
class DamageOverTimeStatusInstance : public StatusEffectInstance {
public:
    using StatusEffectInstance::StatusEffectInstance;
    virtual int32_t DamagePerTurn() const = 0;
    int32_t TotalDamage() const { return DamagePerTurn() * TurnsDuration; }
    int32_t Strength() const override { return DamagePerTurn() * TurnsLeft; }  // what is still to come
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

template <class ItsConfiguration>
using DamageOverTimeOf = StatusEffectOf<ItsConfiguration, DamageOverTimeStatusInstance>;

// ---- a fixed amount ----

class FixedDamageOverTimeStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamagePerTurn = 0;
    int32_t DamageIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(FixedDamageOverTimeStatusConfiguration, StatusEffectConfiguration)
};

class FixedDamageOverTimeStatusInstance : public DamageOverTimeOf<FixedDamageOverTimeStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamagePerTurn() const override { return AtLevel(Config().DamagePerTurn, Config().DamageIncrementPerLevel); }
};

// Also Toxic. Held by keep conditions it has no total, and quotes the damage of one turn.
class FixedPoisonStatusInstance : public FixedDamageOverTimeStatusInstance {
public:
    using FixedDamageOverTimeStatusInstance::FixedDamageOverTimeStatusInstance;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;
};

// Spreads to the neighbours of a bearer who falls.
class BlazeStatusInstance : public FixedDamageOverTimeStatusInstance {
public:
    using FixedDamageOverTimeStatusInstance::FixedDamageOverTimeStatusInstance;
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;
    void DecreaseTurnsLeft() override;
    void OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                              const StatusEffectInstance* newStatusEffect, const SpecialActions& sideEffects) override;

private:
    // It spread while the fallen one's effects were acting, and sits out the rest of that phase.
    bool _waitsForNextPhase = false;
};

class FixedBleedingStatusConfiguration : public StatusEffectWithMaxLevelCapConfiguration {
public:
    int32_t DamagePerTurn = 0;
    int32_t DamageIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(FixedBleedingStatusConfiguration, StatusEffectWithMaxLevelCapConfiguration)
};

class FixedBleedingStatusInstance : public DamageOverTimeOf<FixedBleedingStatusConfiguration> {
public:
    FixedBleedingStatusInstance(const FixedBleedingStatusConfiguration& configuration,
                                const StatusEffectArguments& arguments);
    int32_t DamagePerTurn() const override { return AtLevel(Config().DamagePerTurn, Config().DamageIncrementPerLevel); }
};

// ---- by the caster's values ----

// The three scaling types and SandCurse: a share of the caster's attack.
class ScalingDamageOverTimeStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamageMultiplierPerMil = 0;
    int32_t DamageMultiplierIncrementPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(ScalingDamageOverTimeStatusConfiguration, StatusEffectConfiguration)
};

class ScalingDamageOverTimeStatusInstance : public DamageOverTimeOf<ScalingDamageOverTimeStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierIncrementPerLevelPerMil);
    }
    int32_t DamagePerTurn() const override { return BaseAttack * DamageMultiplierPerMil() / 1000; }
};

class MaxHealthBasedBurnStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamagePerTurn = 0;
    int32_t MaxHealthFractionAsDamagePerMil = 0;  // of the caster's

    POLYMORPHIC_MODEL(MaxHealthBasedBurnStatusConfiguration, StatusEffectConfiguration)
};

class MaxHealthBasedBurnStatusInstance : public DamageOverTimeOf<MaxHealthBasedBurnStatusConfiguration> {
public:
    MaxHealthBasedBurnStatusInstance(const MaxHealthBasedBurnStatusConfiguration& configuration,
                                     const StatusEffectArguments& arguments);
    int32_t DamagePerTurn() const override {
        return Config().DamagePerTurn + Config().MaxHealthFractionAsDamagePerMil * _characterMaxHealth / 1000;
    }

private:
    const int32_t _characterMaxHealth;  // 0 without a caster
};

// ---- growing ----

// A bleed that gets worse whenever it is renewed.
class BloodPoisoningStatusConfiguration : public FixedDamageOverTimeStatusConfiguration {
public:
    int32_t ExtraDamagePerTurn = 0;
    int32_t MaxExtraDamagePerTurn = 0;

    POLYMORPHIC_MODEL(BloodPoisoningStatusConfiguration, FixedDamageOverTimeStatusConfiguration)
};

class BloodPoisoningStatusInstance : public DamageOverTimeOf<BloodPoisoningStatusConfiguration> {
public:
    BloodPoisoningStatusInstance(const BloodPoisoningStatusConfiguration& configuration,
                                 const StatusEffectArguments& arguments);
    int32_t BasicDamagePerTurn() const { return AtLevel(Config().DamagePerTurn, Config().DamageIncrementPerLevel); }
    int32_t DamagePerTurn() const override { return _totalDamagePerTurn; }
    void OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    int32_t _totalDamagePerTurn;
};

// A share of a normal attack's damage, which comes as the base attack; a renewal adds what was still to come.
class TalentBleedStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t NormalDamagePercentagePerMil = 0;

    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;

    POLYMORPHIC_MODEL(TalentBleedStatusConfiguration, StatusEffectConfiguration)
};

class TalentBleedStatusInstance : public DamageOverTimeOf<TalentBleedStatusConfiguration> {
public:
    TalentBleedStatusInstance(const TalentBleedStatusConfiguration& configuration,
                              const StatusEffectArguments& arguments);
    int32_t DamagePerTurn() const override { return DivOrZero(_totalDamage, TurnsDuration); }
    int32_t DamageRemaining() const { return TurnsLeft * DamagePerTurn(); }

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    int32_t _totalDamage;
};

// Takes a share of its bearer's maximum health that grows with each turn.
class HealthDecayStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t MaxHealthDecayPerMil = 0;
    int32_t MaxHealthDecayPerTurnPerMil = 0;

    POLYMORPHIC_MODEL(HealthDecayStatusConfiguration, StatusEffectConfiguration)
};

class HealthDecayStatusInstance : public StatusEffectOf<HealthDecayStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    bool PassiveVisible() const override { return true; }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    int32_t _currentMaxHealthDecayPerMil = Config().MaxHealthDecayPerMil;
};

// ---- the others ----

// A bleed that, given by a special to a target who bleeds already, bursts at once instead.
class HaemorrhageStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DamagePerTurn = 0;
    int32_t DamagePerTurnPerLevel = 0;
    int32_t DamageOnExistingBleedPerMil = 0;  // of the damage of all its turns
    int32_t DamageOnExistingBleedPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(HaemorrhageStatusConfiguration, StatusEffectConfiguration)
};

class HaemorrhageStatusInstance : public DamageOverTimeOf<HaemorrhageStatusConfiguration> {
public:
    static constexpr std::array BleedEffectsToRemove = {
        StatusEffectType::FixedBleeding, StatusEffectType::ScalingBleeding, StatusEffectType::TalentBleed,
        StatusEffectType::Haemorrhage, StatusEffectType::BloodPoisoning};

    using StatusEffectOf::StatusEffectOf;
    int32_t DamagePerTurn() const override { return AtLevel(Config().DamagePerTurn, Config().DamagePerTurnPerLevel); }
    int32_t DamageOnExistingBleedPerMil() const {
        return AtLevel(Config().DamageOnExistingBleedPerMil, Config().DamageOnExistingBleedPerLevelPerMil);
    }
    void ApplyDamageOnExistingBleed(BattleLogic& battleLogic, CharacterInstance& target,
                                    const SpecialActions& actions) const;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;
    std::string GetTextParameter(std::string_view name) const override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Its bearer bleeds into its caster, and is free when the caster falls.
class UnnaturalPactStatusEffectConfiguration : public FixedDamageOverTimeStatusConfiguration {
public:
    int32_t DamageIncrementPerDeadAlly = 0;  // of the caster, at the cast
    int32_t DamageIncrementPerDeadAllyPerLevel = 0;

    POLYMORPHIC_MODEL(UnnaturalPactStatusEffectConfiguration, FixedDamageOverTimeStatusConfiguration)
};

class UnnaturalPactStatusInstance : public DamageOverTimeOf<UnnaturalPactStatusEffectConfiguration> {
public:
    UnnaturalPactStatusInstance(const UnnaturalPactStatusEffectConfiguration& configuration,
                                const StatusEffectArguments& arguments)
        : StatusEffectOf(configuration, arguments), _deadAlliesCount(arguments.DeadAlliesCount) {}

    int32_t DamageIncrementPerDeadAlly() const {
        return AtLevel(Config().DamageIncrementPerDeadAlly, Config().DamageIncrementPerDeadAllyPerLevel);
    }
    int32_t DamagePerTurn() const override {
        return AtLevel(Config().DamagePerTurn, Config().DamageIncrementPerLevel) +
               DamageIncrementPerDeadAlly() * _deadAlliesCount;
    }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;
    void OnReflectStatusEffect(CharacterInstance& character) override { SetNewCaster(character); }
    void OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) override;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

private:
    int32_t _deadAlliesCount;
};

void AddDamageOverTimeKinds();

}  // namespace morvik
