/*
 * Declares status effects that add something to a cast: a supporting attack, a summoned minion,
 * mana, healing, or a strike that comes later. Each configuration class holds the raw values, and
 * its instance class reads them through Config() and adjusts them for level or family size when
 * asked. The summon, mana and heal effects work through Apply, which receives the caster and the
 * action list. The delayed strike is given its targets first and acts through the ApplyEffect
 * hook.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that act when a special is cast, or that finish one later.

// The chance to join an ally's hostile special with an attack; as SpecialSupportRevenge, to answer an opponent's.
class SpecialSupportAttackStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t SupportChancePerMil = 0;
    int32_t SupportChancePerLevelPerMil = 0;

    POLYMORPHIC_MODEL(SpecialSupportAttackStatusConfiguration, StatusEffectConfiguration)
};

class SpecialSupportAttackStatusInstance : public StatusEffectOf<SpecialSupportAttackStatusConfiguration> {
public:
    int32_t SupportChancePerMil() const {
        return AtLevel(Config().SupportChancePerMil, Config().SupportChancePerLevelPerMil);
    }

    SpecialSupportAttackStatusInstance(const SpecialSupportAttackStatusConfiguration& configuration,
                                       const StatusEffectArguments& arguments)
        : StatusEffectOf(configuration, arguments), CustomAnimationId(arguments.SpecialId) {}

    // An owned copy, because the argument is only a view and this effect may outlive the text
    // behind it. It is empty when no id was given.
    const std::string CustomAnimationId;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class SummonMinionOnSpecialStatusConfiguration : public StatusEffectConfiguration {
public:
    std::string MinionId;
    int32_t MinionHealthIncrementPerFamilyMemberPerMil = 0;
    int32_t MinionPowerIncrementPerFamilyMemberPerMil = 0;

    POLYMORPHIC_MODEL(SummonMinionOnSpecialStatusConfiguration, StatusEffectConfiguration)
};

class SummonMinionOnSpecialStatusInstance : public StatusEffectOf<SummonMinionOnSpecialStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    const std::string& MinionId() const { return Config().MinionId; }
    // The first family member adds nothing: at 50 per mil, 3 members give 50 * 2 = 100 and 1
    // member gives 0. The count must be at least 1, since 0 would make the increment negative.
    int32_t GetMinionHealthIncrement(int32_t familyMembers) const {
        return Config().MinionHealthIncrementPerFamilyMemberPerMil * (familyMembers - 1);
    }
    int32_t GetMinionPowerIncrement(int32_t familyMembers) const {
        return Config().MinionPowerIncrementPerFamilyMemberPerMil * (familyMembers - 1);
    }
    // Separate from the ApplyEffect hook, which this class leaves empty, so the turn handling
    // alone does not set it off.
    void Apply(CharacterInstance& caster, const SpecialActions& specialActions, BattleLogic& battleLogic) const;
    using StatusEffectInstance::GetTextParameter;
    // The increments depend on the family size, so their texts need it too. Declaring this
    // overload would hide the one-argument version, which the using line brings back.
    std::string GetTextParameter(std::string_view name, int32_t familyMembers,
                                 const BattleConfiguration& battleConfig) const;
};

class AllyManaBoostOnSpecialStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaIncrementPerMil = 0;
    int32_t ManaIncrementPerFamilyMemberPerMil = 0;

    POLYMORPHIC_MODEL(AllyManaBoostOnSpecialStatusConfiguration, StatusEffectConfiguration)
};

class AllyManaBoostOnSpecialStatusInstance : public StatusEffectOf<AllyManaBoostOnSpecialStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The base amount holds for a lone family member and each further one adds to it: with 100 and
    // 20 per mil, 1 member gives 100 and 3 give 100 + 20 * 2 = 140.
    int32_t GetTotalManaIncrementPerMil(int32_t familyMembers) const {
        return Config().ManaIncrementPerMil + Config().ManaIncrementPerFamilyMemberPerMil * (familyMembers - 1);
    }
    void Apply(CharacterInstance& caster, const SpecialActions& specialActions, BattleLogic& battleLogic) const;
    using StatusEffectInstance::GetTextParameter;
    std::string GetTextParameter(std::string_view name, int32_t familyMembers) const;
};

class HealOnSpecialStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t HealingPerMil = 0;
    int32_t HealingPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(HealOnSpecialStatusConfiguration, StatusEffectConfiguration)
};

class HealOnSpecialStatusInstance : public StatusEffectOf<HealOnSpecialStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t HealingPerMil() const { return AtLevel(Config().HealingPerMil, Config().HealingPerLevelPerMil); }
    void Apply(CharacterInstance& caster, const SpecialActions& specialActions, BattleLogic& battleLogic) const;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Sits on the caster and, in its last turn, strikes the targets of the cast without fail.
class DelayedActionStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t PowerMultiplierPerMil = 0;
    int32_t PowerMultiplierIncrementPerLevelPerMil = 0;
    SpecialEffectType SpecialEffect = SpecialEffectType::None;

    POLYMORPHIC_MODEL(DelayedActionStatusConfiguration, StatusEffectConfiguration)
};

// Its type is among those that keep BaseAttack, so the attack value passed at creation is still
// there when the strike comes.
class DelayedActionStatusInstance : public StatusEffectOf<DelayedActionStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t PowerMultiplierPerMil() const {
        return AtLevel(Config().PowerMultiplierPerMil, Config().PowerMultiplierIncrementPerLevelPerMil);
    }
    SpecialEffectType SpecialEffect() const { return Config().SpecialEffect; }
    // Replaces the former list instead of adding to it. It has to be called before ApplyEffect
    // strikes, because the constructor puts nothing into _targets.
    void UpdateTargets(const CharacterList& targets) { _targets = targets; }
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

private:
    CharacterList _targets;
};

void AddCastEffectKinds();

}  // namespace morvik
