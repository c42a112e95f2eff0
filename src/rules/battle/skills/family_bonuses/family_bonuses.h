/*
 * Declares the kinds of family bonus, each as a pair: a configuration with the loaded numbers and
 * an instance that works them out for the member count of one family. Value methods with a member
 * count parameter go through FamilyBonusInstance::Value, which adds the increments or falls back
 * to a neutral number: 1000 where that means no change, 0 where it means nothing gained. Two kinds
 * change after they are built: the debuff return keeps lists until the end of a cast, and the
 * alternating buff keeps a turn counter and an index.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

class StatusEffectConfiguration;

class AttackMultiplierFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    // The value before increments, in thousandths, so 1050 is 5 percent more. The default 0 is not
    // neutral: once the family is large enough, it leaves only the increments as the multiplier.
    int32_t AttackMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(AttackMultiplierFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class AttackMultiplierFamilyBonusInstance : public FamilyBonusOf<AttackMultiplierFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    // The neutral 1000 comes back when neither the real count nor the override is above 1 and the
    // bonus has a minimum. With 1050 here and 50 for two members, two members give 1100 and a lone
    // one gives 1000.
    int32_t AttackMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().AttackMultiplierPerMil, 1000, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;
};

class DefenseMultiplierFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t DefenseMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(DefenseMultiplierFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class DefenseMultiplierFamilyBonusInstance : public FamilyBonusOf<DefenseMultiplierFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    int32_t DefenseMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().DefenseMultiplierPerMil, 1000, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;
};

class ManaGenerationMultiplierFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t ManaGenerationMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(ManaGenerationMultiplierFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class ManaGenerationMultiplierFamilyBonusInstance
    : public FamilyBonusOf<ManaGenerationMultiplierFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    int32_t ManaGenerationMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().ManaGenerationMultiplierPerMil, 1000, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;
};

class IncreasedHealingFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t HealingMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(IncreasedHealingFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class IncreasedHealingFamilyBonusInstance : public FamilyBonusOf<IncreasedHealingFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    // Increments are added to the multiplier, not multiplied with it: 1100 and 100 for two members
    // give 1200, not 1210.
    int32_t HealingMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().HealingMultiplierPerMil, 1000, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;
};

class SpecialSupportChanceModifierFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t SpecialSupportChanceIncrementPerMil = 0;

    POLYMORPHIC_MODEL(SpecialSupportChanceModifierFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class SpecialSupportChanceModifierFamilyBonusInstance
    : public FamilyBonusOf<SpecialSupportChanceModifierFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    // An increment to a chance is neutral at 0, not at 1000, so a family that is too small adds
    // nothing.
    int32_t SpecialSupportChanceIncrementPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().SpecialSupportChanceIncrementPerMil, 0, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;
};

class ArmorOnBattleStartFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t ArmorMultiplierPerMil = 0;
    bool ApplyOnNewWave = false;

    POLYMORPHIC_MODEL(ArmorOnBattleStartFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class ArmorOnBattleStartFamilyBonusInstance : public FamilyBonusOf<ArmorOnBattleStartFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    // Neutral is 0 although the name speaks of a multiplier: a family that is too small yields no
    // armor, not an unchanged amount.
    int32_t ArmorMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().ArmorMultiplierPerMil, 0, familyMembersOverride);
    }
    bool ApplyOnNewWave() const { return Config().ApplyOnNewWave; }
    std::string GetTextParameter(std::string_view name) const override;
};

// A share of the healing and armour that an opponent's special gives.
class HealAndArmorReapFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    // The base chance in thousandths. The inherited increments raise this value, not
    // ReapMultiplierPerMil.
    int32_t ActivationPerMil = 0;
    int32_t ReapMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(HealAndArmorReapFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class HealAndArmorReapFamilyBonusInstance : public FamilyBonusOf<HealAndArmorReapFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    int32_t HealAndArmorReapChanceIncrementPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().ActivationPerMil, 0, familyMembersOverride);
    }
    // Neither the member count nor the minimum touches this value, so it isn't 0 in a family that
    // is too small. There, only the chance above falls to 0.
    int32_t ReapMultiplierPerMil() const { return Config().ReapMultiplierPerMil; }
    std::string GetTextParameter(std::string_view name) const override;
};

// Status effects that may follow a member's special.
class SpecialStatusEffectsFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    int32_t ActivationPerMil = 0;
    std::vector<StatusEffectDefinition> StatusEffects;

    POLYMORPHIC_MODEL(SpecialStatusEffectsFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class SpecialStatusEffectsFamilyBonusInstance : public FamilyBonusOf<SpecialStatusEffectsFamilyBonusConfiguration> {
public:
    int32_t ActivationChancePerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().ActivationPerMil, 0, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;

    // Written out, not inherited as in the other kinds, because the ids must be resolved while the
    // battle configuration is at hand: the instance keeps no reference to it.
    SpecialStatusEffectsFamilyBonusInstance(const SpecialStatusEffectsFamilyBonusConfiguration& configuration,
                                            const FamilyBonusArguments& arguments);
    void Apply(CharacterInstance& character, BattleLogic& battleLogic, const SpecialActions& specialActions) const;

private:
    std::vector<const StatusEffectConfiguration*> _statusEffectConfigs;  // one for each definition
};

class DebuffReturnFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    // The base chance in thousandths. For a special it is drawn once for each caster, for a minion
    // once for each debuff.
    int32_t ActivationPerMil = 0;

    POLYMORPHIC_MODEL(DebuffReturnFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class DebuffReturnFamilyBonusInstance : public FamilyBonusOf<DebuffReturnFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    int32_t DebuffReturnChanceIncrementPerMil(int32_t familyMembersOverride = 0) const {
        return Value(Config().ActivationPerMil, 0, familyMembersOverride);
    }
    std::string GetTextParameter(std::string_view name) const override;

    // False for the two types of soul connection reflector and true for the rest. Only the
    // overload for specials asks.
    static bool IsReturnableStatusEffect(StatusEffectType type);
    // A special's debuff: one draw decides for all debuffs of one caster, which go back to him after the cast.
    bool TryReturnReceivedDebuff(UseSpecialInfo& useSpecialInfo, CharacterInstance& character,
                                 CharacterInstance& returnTarget, const StatusEffectInstance& statusEffect,
                                 BattleLogic& battleLogic);
    // Must run after each cast that marked this bonus, even if every draw was lost: it clears the
    // lists, and an entry left over would decide the next cast without a draw.
    void ApplyAfterSpecial(CharacterInstance& character, BattleLogic& battleLogic,
                           const SpecialActions& specialActions) override;
    // A minion's debuff is only blocked.
    bool TryReturnReceivedDebuff(CharacterInstance& character, const CharacterInstance& returnTarget,
                                 BattleLogic& battleLogic, const SpecialActions& sideEffects) const;

private:
    // Both must be alive and on different sides. The two overloads test this before drawing, so a
    // failed test uses no random number.
    static bool AreLivingOpponents(const CharacterInstance& a, const CharacterInstance& b);
    // None when the caster mirrors it.
    static std::shared_ptr<StatusEffectInstance> GetStatusEffectToReturn(CharacterInstance& attacker,
                                                                         CharacterInstance& returnTarget,
                                                                         const StatusEffectInstance& statusEffect);

    // Empty between casts. A caster with an empty list has won the draw.
    IndexedDictionary<CharacterInstance*, std::vector<std::shared_ptr<StatusEffectInstance>>>
        _returnTargetToStatusEffects;
};

MORVIK_ENUM(AlternatingBuffType, AttackMultiplier, DefenseMultiplier)

class AlternatingBuff {
public:
    AlternatingBuffType BuffType = AlternatingBuffType::AttackMultiplier;
    int32_t PowerMultiplierPerMil = 0;
    int32_t IncrementFor2Members = 0;  // in place of the bonus's own
    int32_t IncrementFor3Members = 0;
    int32_t IncrementFor4Members = 0;
    int32_t IncrementFor5Members = 0;

    MODEL(AlternatingBuff)
};

// One of its buffs at a time, in turn.
class AlternatingBuffFamilyBonusConfiguration : public FamilyBonusConfiguration {
public:
    // Their order is the order of play: the first is active at the start and comes again after the
    // last. At least one is needed, since ActiveBuff reads index 0 from the beginning.
    std::vector<AlternatingBuff> Buffs;
    // Counted in calls of OnTurnUpdate: with 2, the buff changes at the second, fourth and sixth
    // call.
    int32_t TurnsBetweenSwitches = 0;

    POLYMORPHIC_MODEL(AlternatingBuffFamilyBonusConfiguration, FamilyBonusConfiguration)
};

class AlternatingBuffFamilyBonusInstance : public FamilyBonusOf<AlternatingBuffFamilyBonusConfiguration> {
public:
    using FamilyBonusOf::FamilyBonusOf;
    const AlternatingBuff& ActiveBuff() const { return At(Config().Buffs, _activeBuffIndex); }
    AlternatingBuffType GetActiveBuffType() const { return ActiveBuff().BuffType; }
    // The result doesn't tell which stat it is for, so a caller has to ask GetActiveBuffType as
    // well before using it.
    int32_t GetActiveBuffPowerMultiplierPerMil(int32_t familyMembersOverride = 0) const {
        return Value(ActiveBuff().PowerMultiplierPerMil, 1000, familyMembersOverride);
    }
    // Makes Value add the increments of the active buff. Those that the configuration inherits
    // have no effect on this kind's values, and the same member count can give another sum after a
    // switch.
    int32_t Increments(int32_t familyMembers) const override { return SumOfIncrements(ActiveBuff(), familyMembers); }
    const AlternatingBuff* GetBuffByType(AlternatingBuffType type) const;  // the first, or none
    void OnTurnUpdate() override;
    std::string GetTextParameter(std::string_view name) const override;

private:
    int32_t _turnsElapsed = 0;
    // Goes back to 0 at the end of Buffs, so it stays a valid index as long as Buffs isn't empty.
    int32_t _activeBuffIndex = 0;
};

void AddFamilyBonusKinds();

}  // namespace morvik
