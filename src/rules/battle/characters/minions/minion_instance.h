/*
 * Holds the living state of minions in a battle: health, level, bonus power and the countdowns of
 * their effects. A minion owns its effect instances, each of which points back to its minion and
 * to a configuration shared with others. The battle lowers the countdowns with DecrementTurns,
 * asks CanApplyEffect at a trigger and then reads the power from the concrete effect class.
 * MinionEffectOf gives those classes their configuration in its own type. Summoner and Owner are
 * references, and both characters must outlive the minion.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "rules/battle/board/records/battle_types.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/characters/minions/minion_configuration.h"

namespace morvik {

// One thing that a minion does. The battle picks its target and carries it out.
class MinionEffectInstance {
public:
    // The countdown starts at the full delay; the configuration itself is never changed.
    MinionEffectInstance(const MinionEffectConfiguration& configuration, MinionInstance& owner)
        : Configuration(configuration), Owner(owner), TurnsRemaining(configuration.TurnsDuration) {}
    virtual ~MinionEffectInstance() = default;

    const MinionEffectConfiguration& Configuration;
    // The minion that has this effect, not the character the minion sits on.
    MinionInstance& Owner;
    int32_t TurnsRemaining;

    const std::string& Id() const { return Configuration.Id; }
    MinionEffectType EffectType() const { return Configuration.EffectType(); }
    MinionEffectTrigger EffectTrigger() const { return Configuration.EffectTrigger; }
    SideAffectedType SideAffected() const { return Configuration.SideAffected; }
    // The configured delay, which stays the same while TurnsRemaining falls.
    int32_t TurnsDuration() const { return Configuration.TurnsDuration; }
    bool IsDelayedEffect() const { return TurnsDuration() > 0; }

    bool CanApplyEffect(const MinionInstance& minion, MinionEffectTrigger trigger) const;
    // At 0 the count stays put, so effects without a delay are not touched and a finished
    // countdown is not restarted.
    void DecrementTurns(int32_t amount = 1) {
        if (TurnsRemaining != 0) TurnsRemaining -= amount;
    }
};

// Base can be another effect class: the delayed damage effect uses this to inherit the damage
// methods and still read its own configuration.
template <class ItsConfiguration, class Base = MinionEffectInstance>
class MinionEffectOf : public Base {
public:
    MinionEffectOf(const ItsConfiguration& configuration, MinionInstance& owner) : Base(configuration, owner) {}

    // The cast holds because the constructor accepts nothing but an ItsConfiguration. In a chain
    // of two such classes the outer Config hides the inner one, while inherited methods go on
    // using theirs.
    const ItsConfiguration& Config() const { return static_cast<const ItsConfiguration&>(this->Configuration); }
};

class DamageMinionEffectInstance : public MinionEffectOf<DamageMinionEffectConfiguration> {
public:
    using MinionEffectOf::MinionEffectOf;
    int32_t AttackPower() const;
    int32_t AbsorbPower() const;
    // Absorbing has its own target type, separate from the side that the attack goes to.
    TargetType AbsorbTargetType() const { return Config().AbsorbTargetType; }
    bool DistributeAbsorbedDamage() const { return Config().DistributeAbsorbedDamage; }
};

// AttackPower and AbsorbPower work unchanged, since its configuration is a damage configuration
// too.
class DelayedDamageMinionEffectInstance
    : public MinionEffectOf<DelayedDamageMinionEffectConfiguration, DamageMinionEffectInstance> {
public:
    using MinionEffectOf::MinionEffectOf;
    bool KillMinion() const { return Config().KillMinion; }
};

class HealMinionEffectInstance : public MinionEffectOf<HealMinionEffectConfiguration> {
public:
    using MinionEffectOf::MinionEffectOf;
    int32_t HealPower() const;
};

class AddManaMinionEffectInstance : public MinionEffectOf<AddManaMinionEffectConfiguration> {
public:
    using MinionEffectOf::MinionEffectOf;
    // Depends on the target's maximum mana, so it has to be asked for each target anew.
    int32_t GetManaToAdd(const CharacterInstance& target) const;
};

class ArmorMinionEffectInstance : public MinionEffectOf<ArmorMinionEffectConfiguration> {
public:
    using MinionEffectOf::MinionEffectOf;
    int32_t ArmorPower() const;
};

class AddStatusEffectsMinionEffectInstance : public MinionEffectOf<AddStatusEffectsMinionEffectConfiguration> {
public:
    using MinionEffectOf::MinionEffectOf;
    // The span looks into the configuration's list and does not own it; it is empty when there is
    // no list.
    std::span<const StatusEffectDefinition> StatusEffects() const;
};

// A summoned creature that lives on its owner and acts for its summoner.
class MinionInstance {
public:
    MinionInstance(const MinionConfiguration& configuration, const MinionArguments& arguments);
    // A copy would share effects whose Owner is still the first minion.
    MinionInstance(const MinionInstance&) = delete;

    const MinionConfiguration& Configuration;
    const int32_t InstanceId;  // unique in the battle
    // Has to stay declared before Level, whose initial value can be read from it.
    CharacterInstance& Summoner;
    CharacterInstance& Owner;
    // Fixed at summoning: a later change of the summoner's special level has no influence.
    const int32_t Level;
    const int32_t BonusPowerPerMil;  // of the summoner's attack, on top of what its blows say
    int32_t MaxHealth = 0;
    int32_t CurrentHealth = 0;
    std::vector<std::shared_ptr<MinionEffectInstance>> Effects;
    const StatusEffectInstance* SummonStatusEffect = nullptr;  // stays on its bearer while this minion lives

    const std::string& Id() const { return Configuration.Id; }
    MinionType Type() const { return Configuration.MinionType(); }
    // Death is no flag of its own; it follows from the health, whether by Hit or by Kill.
    bool IsAlive() const { return CurrentHealth > 0; }
    bool ResistSpecialSkillManaDrain() const { return Configuration.ResistSpecialSkillManaDrain; }
    int32_t PassiveHealStealMultiplierPerMil() const { return Configuration.PassiveHealStealMultiplierPerMil; }
    int32_t ParentMaxHealth() const;
    // These three are the summoner's.
    bool IsEnemy() const;
    bool IsBoss() const;
    ElementType Element() const;
    std::vector<const MinionEffectInstance*> GetDelayedEffects() const;

    // Takes what it can of the damage and leaves the rest.
    void Hit(int32_t& damage);
    // Only empties the health. Effects for the Death trigger are not run here, but CanApplyEffect
    // lets them through from now on.
    void Kill() { CurrentHealth = 0; }
    // Stores the address only, so the effect must exist for as long as this pointer is used.
    void SetSummonStatusEffect(const StatusEffectInstance& statusEffect) { SummonStatusEffect = &statusEffect; }
};

}  // namespace morvik
