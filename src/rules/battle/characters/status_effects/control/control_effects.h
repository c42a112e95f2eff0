/*
 * Declares the control effects as pairs of a configuration, which holds the tunable numbers, and
 * an instance, which turns them into values for its level. Track has no numbers and offers a
 * static test on effect types instead. Shock and berserk work out their values on request, so
 * berserk follows its hit count as it changes. Spell slay stores its drain and damage as constants
 * at construction.
 */
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that take control from their bearer or change how he is targeted.

// Its bearer cannot dodge or hide.
class TrackStatusInstance : public StatusEffectInstance {
public:
    static constexpr std::array StatusEffectsToBlock = {StatusEffectType::DodgeModifier,
                                                        StatusEffectType::DodgeNegation, StatusEffectType::Stealth};

    using StatusEffectInstance::StatusEffectInstance;
    // Static, so a type can be tested without a track instance at hand.
    static bool ShouldBlockStatusEffect(StatusEffectType type) {
        return std::ranges::count(StatusEffectsToBlock, type) > 0;
    }
};

// Hurts its bearer whenever he gains a buff.
class ShockStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t Damage = 0;
    int32_t DamageIncrementPerLevel = 0;

    POLYMORPHIC_MODEL(ShockStatusConfiguration, StatusEffectConfiguration)
};

class ShockStatusInstance : public StatusEffectOf<ShockStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // Config().Damage is the base figure from the configuration; this method of the same name
    // gives the value for the level.
    int32_t Damage() const { return AtLevel(Config().Damage, Config().DamageIncrementPerLevel); }
    void Apply(CharacterInstance& character, const SpecialActions& specialActions, BattleLogic& battleLogic) const;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Each hit on its bearer raises his attack.
class BerserkStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierIncrementPerHitPerMil = 0;
    int32_t MaxNumberOfHits = 0;
    int32_t AttackMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(BerserkStatusConfiguration, StatusEffectConfiguration)
};

class BerserkStatusInstance : public StatusEffectOf<BerserkStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;
    // The hit bonus is capped and comes on top of the level value. With 50 per hit, at most 3 hits
    // and 5 hits taken, it adds 50 * 3 = 150 per mil.
    int32_t AttackMultiplierPerMil() const {
        return AtLevel(Config().AttackMultiplierPerMil, Config().AttackMultiplierPerLevelPerMil) +
               Config().AttackMultiplierIncrementPerHitPerMil * std::min(Config().MaxNumberOfHits, NumberOfHits);
    }
    int32_t MaxAttackMultiplierPerMil() const {
        return AttackMultiplierPerMil() + Config().MaxNumberOfHits * Config().AttackMultiplierIncrementPerHitPerMil;
    }

    // May run past MaxNumberOfHits without harm to the multiplier, as the cap is applied when the
    // count is read. This class does not change it.
    int32_t NumberOfHits = 0;

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// Its bearer cannot cast, and is drained and hurt whenever his mana is full.
class SpellSlayStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t ManaReductionPerMil = 0;
    int32_t ManaReductionPerLevelPerMil = 0;
    int32_t DamageMultiplierPerMil = 0;
    int32_t DamageMultiplierPerLevelPerMil = 0;

    POLYMORPHIC_MODEL(SpellSlayStatusConfiguration, StatusEffectConfiguration)
};

class SpellSlayStatusInstance : public StatusEffectOf<SpellSlayStatusConfiguration> {
public:
    int32_t ManaReductionPerMil() const {
        return AtLevel(Config().ManaReductionPerMil, Config().ManaReductionPerLevelPerMil);
    }
    int32_t DamageMultiplierPerMil() const {
        return AtLevel(Config().DamageMultiplierPerMil, Config().DamageMultiplierPerLevelPerMil);
    }

    // Written out instead of inherited, because the constant amounts below must be computed from
    // the arguments.
    SpellSlayStatusInstance(const SpellSlayStatusConfiguration& configuration, const StatusEffectArguments& arguments);
    // Takes the index from the caller, so that its records can share one; ApplyEffect passes a new
    // one.
    void ApplySpellSlay(int32_t index, CharacterInstance& character, const SpecialActions& specialActions,
                        BattleLogic& battleLogic) const;
    void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions) override;

protected:
    DescribedValue Describe(std::string_view name) const override;

private:
    // Based on the maximum mana in the arguments at construction, so a later change of the
    // bearer's maximum does not alter the drain.
    const int32_t _manaReduction;
    const int32_t _damage;
};

void AddControlKinds();

}  // namespace morvik
