/*
 * Declares effects that answer blows, healing, mana gains and buffs, each as a configuration with
 * stored numbers and an instance that computes with them. Most values are thousandths, scaled to
 * the level when asked for. What changes in battle lives in the instances: activations in a turn,
 * hits taken, or whether a drain is armed. The thefts pay their caster, so reflecting one replaces
 * the caster and thereby redirects the gain.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/modifiers/number_effects.h"

namespace morvik {

// Status effects that act when something happens to their bearer or by him.

// ---- blows ----

// Reflects the blows of one colour.
class ElementMirrorStatusConfiguration : public NumberStatusConfiguration {
public:
    ElementType Element = ElementType::None;

    // Links the inherited Number and PerLevel to the kind that supplies their stored keys.
    const NumberKind& OfKind() const override;

    POLYMORPHIC_MODEL(ElementMirrorStatusConfiguration, StatusEffectConfiguration)
};

// The second template argument puts NumberStatusInstance into the base chain; without it the
// handling of the number, including its Describe, would be missing.
class ElementMirrorStatusInstance : public StatusEffectOf<ElementMirrorStatusConfiguration, NumberStatusInstance> {
public:
    using StatusEffectOf::StatusEffectOf;
    ElementType Element() const { return Config().Element; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ManaOnCounterAttackStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaPerCounterattack = 0;
    // Taken off the full share once for each earlier activation in the turn; it does not compound.
    int32_t ReductionPerActivationPerMil = 0;

    POLYMORPHIC_MODEL(ManaOnCounterAttackStatusConfiguration, StatusEffectConfiguration)
};

class ManaOnCounterAttackStatusInstance : public StatusEffectOf<ManaOnCounterAttackStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The mana for one more counter-attack in this turn.
    int32_t Activate();
    // Also starts the count of activations afresh, so Activate depends on this being called once a
    // turn.
    void DecreaseTurnsLeft() override;

private:
    // Activations since the last DecreaseTurnsLeft; the first one sees 0 and is not reduced.
    int32_t _currentTurnActivations = 0;
};

class ManaRecoveryOnHitStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaRecoveryPerDamage = 0;
    // Limits what a single hit can bring, as a share of the maximum mana.
    int32_t MaxManaRecoveryPerMil = 0;

    POLYMORPHIC_MODEL(ManaRecoveryOnHitStatusConfiguration, StatusEffectConfiguration)
};

class ManaRecoveryOnHitStatusInstance : public StatusEffectOf<ManaRecoveryOnHitStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // However great the damage, the result stays within the cap: with 200 maximum mana and a cap
    // of 150 per mil, one hit gives at most 30. The cap rounds down.
    int32_t GetTotalManaRecovered(int32_t damage, int32_t maxMana) const {
        return std::min(damage * Config().ManaRecoveryPerDamage, maxMana * Config().MaxManaRecoveryPerMil / 1000);
    }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Each hit on its bearer changes his defence: CrushedDefense counts among the weakenings, ThickSkin among the buffs.
class CrushedDefenseStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DefenseMultiplierPerMil = 0;
    int32_t DefenseMultiplierIncrementPerHitPerMil = 0;
    // Hits beyond this number no longer change the defence.
    int32_t MaxNumberOfHits = 0;
    int32_t DefenseMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(CrushedDefenseStatusConfiguration, StatusEffectConfiguration)
};

class CrushedDefenseStatusInstance : public StatusEffectOf<CrushedDefenseStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The level affects the starting value but not the step per hit. With -200 at the current
    // level, -50 per hit and a maximum of 5, three hits give -350, and eight give -450, the same
    // as five.
    int32_t TotalDefenseMultiplierPerMil() const {
        return AtLevel(Config().DefenseMultiplierPerMil, Config().DefenseMultiplierPerLevelPerMil) +
               Config().DefenseMultiplierIncrementPerHitPerMil * std::min(Config().MaxNumberOfHits, NumberOfHits);
    }
    int32_t MaxDefenseMultiplierPerMil() const {
        return TotalDefenseMultiplierPerMil() +
               Config().MaxNumberOfHits * Config().DefenseMultiplierIncrementPerHitPerMil;
    }

    // Written from outside this class. It may run past MaxNumberOfHits, since the limit is applied
    // on reading, and it is not reset when a turn ends.
    int32_t NumberOfHits = 0;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Its bearer dodges specials, and gains a minion for each.
class LuckyNineStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t DodgeIncrementForSpecialsPerMil = 0;
    int32_t DodgeIncrementForSpecialsPerLevelPerMil = 0;
    std::string SummonedMinionPerDodgedSpecial;

    POLYMORPHIC_MODEL(LuckyNineStatusConfiguration, StatusEffectConfiguration)
};

class LuckyNineStatusInstance : public StatusEffectOf<LuckyNineStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t DodgeIncrementForSpecialsPerMil() const {
        return AtLevel(Config().DodgeIncrementForSpecialsPerMil, Config().DodgeIncrementForSpecialsPerLevelPerMil);
    }
    // Returns a reference into the configuration, so it is valid only as long as that
    // configuration lives.
    const std::string& SummonedMinionId() const { return Config().SummonedMinionPerDodgedSpecial; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// ---- thefts: whoever reflects one becomes the thief ----

class HealStealStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t StolenHealingMultiplierPerMil = 0;
    int32_t StolenHealingMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(HealStealStatusConfiguration, StatusEffectConfiguration)
};

// Splits a heal on the bearer between him and the caster. It lasts no longer than the caster, as
// DecreaseTurnsLeft ends it when he is dead.
class HealStealStatusInstance : public StatusEffectOf<HealStealStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t StolenHealingMultiplierPerMil() const {
        return AtLevel(Config().StolenHealingMultiplierPerMil, Config().StolenHealingMultiplierPerLevelPerMil);
    }
    // Rounds down, at the bearer's expense: with 300 per mil stolen, a heal of 55 leaves him 38.
    // The multiplier is expected to stay within 1000, as beyond that the result turns negative.
    int32_t HealPointsToTarget(int32_t heal) const { return (1000 - StolenHealingMultiplierPerMil()) * heal / 1000; }
    // Takes the remainder instead of rounding a share of its own, so the two parts always add up
    // to the heal: 55 less 38 is 17.
    int32_t HealPointsToThief(int32_t heal) const { return heal - HealPointsToTarget(heal); }
    void DecreaseTurnsLeft() override;
    void OnReflectStatusEffect(CharacterInstance& character) override { SetNewCaster(character); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ManaDrainOnGainStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaDrainPerMil = 0;
    int32_t ManaDrainPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(ManaDrainOnGainStatusConfiguration, StatusEffectConfiguration)
};

// Holds the rate and the thief; taking the mana when the bearer gains some is left to the code
// that asks for ManaDrainPerMil.
class ManaDrainOnGainStatusInstance : public StatusEffectOf<ManaDrainOnGainStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t ManaDrainPerMil() const { return AtLevel(Config().ManaDrainPerMil, Config().ManaDrainPerLevelPerMil); }
    void OnReflectStatusEffect(CharacterInstance& character) override { SetNewCaster(character); }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// A buff on its bearer arms it; it drains him after the next special or item, unless a turn ends first.
class ManaDrainOnBuffStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaDrainPerBuffPerMil = 0;
    int32_t ManaDrainPerBuffPerLevelPerMil = 0;  // level 1 already has one

    POLYMORPHIC_MODEL(ManaDrainOnBuffStatusConfiguration, StatusEffectConfiguration)
};

// Works in two steps: ActivateEffect arms it, and ApplyIfNeeded drains and disarms.
// DecreaseTurnsLeft disarms it too, so both calls must fall between the same two countdowns for
// mana to move.
class ManaDrainOnBuffStatusInstance : public StatusEffectOf<ManaDrainOnBuffStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Multiplies by Level itself instead of using AtLevel: with 50 and 10 per level, level 1 gives
    // 60 and level 3 gives 80.
    int32_t ManaDrainPerBuffPerMil() const {
        return Config().ManaDrainPerBuffPerMil + Config().ManaDrainPerBuffPerLevelPerMil * Level;
    }
    // Sets a flag and does not count, so several buffs before the next ApplyIfNeeded cause one
    // drain.
    void ActivateEffect() { _effectActive = true; }
    void ApplyIfNeeded(CharacterInstance& character, const SpecialActions& specialActions, BattleLogic& battleLogic);
    // Ends the effect when its caster is dead; the draining itself is done in ApplyIfNeeded.
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;
    void DecreaseTurnsLeft() override;
    void OnReflectStatusEffect(CharacterInstance& character) override { SetNewCaster(character); }

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    // Starts unarmed, so putting the effect on a character drains nothing by itself.
    bool _effectActive = false;
};

// ---- values ----

class GambleStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AccuracyMultiplierPerMil = 0;
    int32_t AccuracyMultiplierPerLevelPerMil = 0;
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(GambleStatusConfiguration, StatusEffectConfiguration)
};

// Accuracy and attack scale with the level independently, so one can rise while the other falls.
class GambleStatusInstance : public StatusEffectOf<GambleStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AccuracyMultiplierPerMil() const {
        return AtLevel(Config().AccuracyMultiplierPerMil, Config().AccuracyMultiplierPerLevelPerMil);
    }
    int32_t AttackMultiplierPerMil() const {
        return AtLevel(Config().AttackMultiplierPerMil, Config().AttackMultiplierPerLevelPerMil);
    }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Has no fields per level, so the multipliers are the same at every level.
class ElementLinkStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierPerMil = 0;
    int32_t DefenseMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(ElementLinkStatusConfiguration, StatusEffectConfiguration)
};

class ElementLinkStatusInstance : public StatusEffectOf<ElementLinkStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    int32_t AttackMultiplierPerMil() const { return Config().AttackMultiplierPerMil; }
    int32_t DefenseMultiplierPerMil() const { return Config().DefenseMultiplierPerMil; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

class ElementLinkHealStatusConfiguration : public StatusEffectConfiguration {
public:
    // A share of the bearer's maximum health for each ApplyEffect, whatever the level of the
    // effect.
    int32_t HealthPercentRecoveryPerMil = 0;

    POLYMORPHIC_MODEL(ElementLinkHealStatusConfiguration, StatusEffectConfiguration)
};

class ElementLinkHealStatusInstance : public StatusEffectOf<ElementLinkHealStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

void AddReactiveKinds();

}  // namespace morvik
