#pragma once

#include <cstdint>
#include <string_view>

#include "rules/battle/skills/properties/property_targets.h"

namespace morvik {

// Properties that carry a special's direct effects on to further targets. Only as the special's first property does a
// chain add targets; its count of hits changes the damage wherever it stands.

class ChainPropertyConfiguration : public TargetedPropertyConfiguration, public ISpecialPropertyWithAdditionalTargets {
public:
    bool ApplyStatusEffectsOnAllTargets = false;  // the special's own, along the whole chain
    bool IsFullyRandom = false;                   // a hero does not choose the main target

    bool GetApplyStatusEffectsOnAllTargets() const override { return ApplyStatusEffectsOnAllTargets; }
    bool GetIsFullyRandom() const override { return IsFullyRandom; }

    POLYMORPHIC_MODEL(ChainPropertyConfiguration, TargetedPropertyConfiguration)
};

// Jumps to random targets, the same one perhaps again.
class ChainStrikePropertyConfiguration : public ChainPropertyConfiguration {
public:
    int32_t MaxExtraHits = 0;
    ByLevel ExtraHitChancePerMil;
    int32_t ManaPerHit = 0;  // with the effect type AddMana

    POLYMORPHIC_MODEL(ChainStrikePropertyConfiguration, ChainPropertyConfiguration)
};

class ChainStrikePropertyInstance : public SpecialPropertyOf<ChainStrikePropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    CharacterList GetExtraTargetsForDirectEffect(const CharacterInstance& caster, CharacterInstance* mainTarget,
                                                 const CharacterList& currentTargets, CharacterList& targetPool,
                                                 BattleLogic& battle) override;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// Each hit is harder than the one before.
class IncreasingDamageChainStrikePropertyConfiguration : public ChainStrikePropertyConfiguration {
public:
    ByLevel DamageIncrementPerMil;

    POLYMORPHIC_MODEL(IncreasingDamageChainStrikePropertyConfiguration, ChainStrikePropertyConfiguration)
};

class IncreasingDamageChainStrikePropertyInstance
    : public SpecialPropertyOf<IncreasingDamageChainStrikePropertyConfiguration, ChainStrikePropertyInstance> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTargetDamageIncrementPerMil() {
        return _currentHitCount++ * AtLevel(Configured().DamageIncrementPerMil);
    }
    void ModifyDamage(SpecialDamage& damage) override;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    int32_t _currentHitCount = 0;
};

// Jumps on for as long as it strikes targets with buffs, weaker with each hit.
class BuffChainStrikePropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    int32_t ConsecutiveHitDamageReductionPerMil = 0;

    POLYMORPHIC_MODEL(BuffChainStrikePropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class BuffChainStrikePropertyInstance : public SpecialPropertyOf<BuffChainStrikePropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetHitDamageReductionPerMil() {
        return _currentHitCount++ * Configured().ConsecutiveHitDamageReductionPerMil;
    }
    CharacterList GetExtraTargetsForDirectEffect(const CharacterInstance& caster, CharacterInstance* mainTarget,
                                                 const CharacterList& currentTargets, CharacterList& targetPool,
                                                 BattleLogic& battle) override;
    void ModifyDamage(SpecialDamage& damage) override;

private:
    int32_t _currentHitCount = 0;  // since its targets were last built
};

// The same with a chance for each jump.
class HasBuffChainStrikePropertyConfiguration : public ChainPropertyConfiguration {
public:
    ByLevel TriggerChancePerMil;
    ByLevel ExtraHitReducedDamagePerMil;

    POLYMORPHIC_MODEL(HasBuffChainStrikePropertyConfiguration, ChainPropertyConfiguration)
};

class HasBuffChainStrikePropertyInstance : public SpecialPropertyOf<HasBuffChainStrikePropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    int32_t GetTargetDamageReductionPerMil() {
        return _chainStrikeAppliedCount++ * AtLevel(Configured().ExtraHitReducedDamagePerMil);
    }
    CharacterList GetExtraTargetsForDirectEffect(const CharacterInstance& caster, CharacterInstance* mainTarget,
                                                 const CharacterList& currentTargets, CharacterList& targetPool,
                                                 BattleLogic& battle) override;
    void ModifyDamage(SpecialDamage& damage) override;
    void Apply(UseSpecialInfo& cast, const CharacterList& targets, BattleLogic& battle,
               const SpecialActions& actions) override;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    int32_t _chainStrikeAppliedCount = 0;
};

// A hit on a target that bears Toxic gives the special's own Toxic to those around it. Its side is the battle's.
class SpreadToxicPropertyInstance : public SpecialPropertyOf<TargetedPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    CharacterList FilterMissesFromTargets(UseSpecialInfo&, BattleLogic&, const CharacterList&,
                                          const SpecialActions&) override {
        return {};
    }
    void ModifyDamage(SpecialDamage& damage) override;
};

void AddChainStrikeKinds();

}  // namespace morvik
