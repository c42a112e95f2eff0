#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects through which their bearer strikes as if with a special. Where there is no special to strike with,
// they reach nobody.

// The power grows from the base to the maximum as the store fills.
class StoredDamageEffectStatusConfiguration : public StatusEffectConfiguration {
public:
    TargetType EffectTargetType = TargetType::All;
    SideAffectedType SideAffected = SideAffectedType::Enemies;  // seen from the bearer
    int32_t BasePowerMultiplierPerMil = 0;
    int32_t BasePowerMultiplierPerLevelPerMil = 0;
    int32_t MaxPowerMultiplierPerMil = 0;
    int32_t MaxPowerMultiplierPerLevelPerMil = 0;
    int32_t MaxDamageToHealthRatioPerMil = 0;  // the size of the store

    POLYMORPHIC_MODEL(StoredDamageEffectStatusConfiguration, StatusEffectConfiguration)
};

class StoredDamageEffectStatusInstance : public StatusEffectOf<StoredDamageEffectStatusConfiguration> {
public:
    StoredDamageEffectStatusInstance(const StoredDamageEffectStatusConfiguration& configuration,
                                     const StatusEffectArguments& arguments)
        : StatusEffectOf(configuration, arguments), _customAnimationId(arguments.SpecialId) {}

    morvik::TargetType TargetType() const { return Config().EffectTargetType; }
    SideAffectedType SideAffected() const { return Config().SideAffected; }
    int32_t BasePowerMultiplierPerMil() const {
        return AtLevel(Config().BasePowerMultiplierPerMil, Config().BasePowerMultiplierPerLevelPerMil);
    }
    int32_t MaxPowerMultiplierPerMil() const {
        return AtLevel(Config().MaxPowerMultiplierPerMil, Config().MaxPowerMultiplierPerLevelPerMil);
    }
    virtual int32_t GetStoredDamage() const = 0;
    int32_t MaxStoredHealthDamage() const { return Config().MaxDamageToHealthRatioPerMil * ReferenceHealth() / 1000; }
    int32_t DamageToHealthRatioPerMil() const { return DivOrZero(GetStoredDamage() * 1000, ReferenceHealth()); }
    int32_t EffectPowerMultiplierPerMil() const;

    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    virtual int32_t ReferenceHealth() const = 0;  // the store is a share of it
    void Release(BattleLogic& battleLogic, CharacterInstance& bearer, const CharacterInstance& specialOwner,
                 const std::string& missAnimationId, const SpecialActions& actions) const;
    DescribedValue Describe(std::string_view name) const override;

    std::string _customAnimationId;
};

// Gathers the damage that its bearer takes, and releases it as an attack when it runs out.
class StoredDamageEffectOnLastTurnStatusInstance : public StoredDamageEffectStatusInstance {
public:
    // In place of a previous one it keeps that one's caster.
    StoredDamageEffectOnLastTurnStatusInstance(const StoredDamageEffectStatusConfiguration& configuration,
                                               const StatusEffectArguments& arguments);

    int32_t StoredDamage = 0;
    int32_t CasterMaxHealth;

    void StoreDamage(int32_t damage);
    int32_t GetStoredDamage() const override { return StoredDamage; }
    void OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                              const StatusEffectInstance* newStatusEffect, const SpecialActions& sideEffects) override;
    void SetupInternalValues(const StatusEffectInstance& other) override;

protected:
    int32_t ReferenceHealth() const override { return CasterMaxHealth; }
};

// The store is the health that a minion has lost. It is released every few turns, and never runs out.
class MinionStoredDamageEffectStatusConfiguration : public StoredDamageEffectStatusConfiguration {
public:
    int32_t TurnsPerTrigger = 0;

    POLYMORPHIC_MODEL(MinionStoredDamageEffectStatusConfiguration, StoredDamageEffectStatusConfiguration)
};

class MinionStoredDamageEffectStatusInstance : public StoredDamageEffectStatusInstance {
public:
    MinionStoredDamageEffectStatusInstance(const MinionStoredDamageEffectStatusConfiguration& configuration,
                                           const StatusEffectArguments& arguments);

    int32_t GetStoredDamage() const override;
    void DecreaseTurnsLeft() override;
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;
    std::string GetTextParameter(std::string_view name) const override;

protected:
    int32_t ReferenceHealth() const override;

private:
    const MinionInstance* const _owner;  // without one the store is empty
    const int32_t _turnsPerTrigger;
    bool _canTrigger = false;
};

// Its bearer strikes, heals or armours in each turn.
class TurnBasedEffectStatusConfiguration : public StatusEffectConfiguration {
public:
    SideAffectedType SideAffected = SideAffectedType::Enemies;  // seen from the bearer
    TargetType EffectTargetType = TargetType::All;
    SpecialEffectType SpecialEffect = SpecialEffectType::None;
    int32_t PowerMultiplierPerMil = 0;
    int32_t PowerMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(TurnBasedEffectStatusConfiguration, StatusEffectConfiguration)
};

class TurnBasedEffectStatusInstance : public StatusEffectOf<TurnBasedEffectStatusConfiguration> {
public:
    // In place of a previous one it keeps that one's caster.
    TurnBasedEffectStatusInstance(const TurnBasedEffectStatusConfiguration& configuration,
                                  const StatusEffectArguments& arguments);

    SpecialEffectType SpecialEffect() const { return Config().SpecialEffect; }
    morvik::TargetType TargetType() const { return Config().EffectTargetType; }
    SideAffectedType SideAffected() const { return Config().SideAffected; }
    int32_t PowerMultiplierPerMil() const {
        return AtLevel(Config().PowerMultiplierPerMil, Config().PowerMultiplierPerLevelPerMil);
    }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    std::string _customAnimationId;
};

void AddStoredDamageKinds();

}  // namespace morvik
