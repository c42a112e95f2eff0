#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/board/records/use_special_info.h"
#include "rules/battle/skills/character_special_property_configuration.h"
#include "rules/common/described_value.h"

namespace morvik {

// One damaging hit of a special while its properties shape it.
struct SpecialDamage {
    UseSpecialInfo& Cast;
    CharacterInstance& Attacker;
    CharacterInstance& Target;
    BattleLogic& Battle;
    const SpecialActions& SideEffects;

    int32_t PowerMultiplierPerMil = 0;
    int32_t IncrementPerMil = 0;  // of the attacker's attack
    int32_t DecrementPerMil = 0;
    int32_t CriticalBonusPerMil = 0;
    bool IsCritical = false;
    bool BypassesDefensiveBuffs = false;
    bool IsDefenseBased = false;  // the attacker strikes with his defence; increment and decrement do not count
};

// How a property applies an effect of its own to a list of targets.
struct PropertyEffect {
    SpecialEffectType EffectType = SpecialEffectType::None;
    int32_t PowerMultiplierPerMil = 0;
    std::optional<int32_t> ArmorPowerMultiplierPerMil = {};  // absent: the special's own armour damage
    TargetType TypeOfTarget = TargetType::Single;
    bool MainTargetIsEnemy = false;
    int32_t MainTargetIndex = 0;
    bool IsDirectTarget = false;
    bool ShouldBypassCheck = false;
};

// An extra rule of one special. A cast first collects every property's targets and runs ApplyBeforeDirectEffects; after
// the direct effects (a delayed property: at the cast's end) it filters the targets and runs Apply.
class CharacterSpecialPropertyInstance {
public:
    CharacterSpecialPropertyInstance(const CharacterSpecialPropertyConfiguration& config,
                                     CharacterSpecialInstance& special)
        : Config(config), Special(special) {}
    CharacterSpecialPropertyInstance(const CharacterSpecialPropertyInstance&) = delete;
    virtual ~CharacterSpecialPropertyInstance() = default;

    const CharacterSpecialPropertyConfiguration& Config;
    CharacterSpecialInstance& Special;

    const std::string& Id() const { return Config.Id; }
    SpecialProperty PropertyType() const { return Config.PropertyType(); }
    bool IsDelayedProperty() const { return Config.IsDelayedProperty(); }

    // Empty for a kind without targets of its own. Draws when the special begins with a chain strike.
    CharacterList GetTargets(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic) const;

    // ---- hooks ----

    virtual void ApplyBeforeDirectEffects(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic,
                                          const SpecialActions& specialActions);
    // The targets that the property reaches; misses are reported.
    virtual CharacterList FilterMissesFromTargets(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic,
                                                  const CharacterList& specialPropertyTargets,
                                                  const SpecialActions& specialActions);
    virtual void Apply(UseSpecialInfo& useSpecialInfo, const CharacterList& targets, BattleLogic& battleLogic,
                       const SpecialActions& specialActions);
    // The direct-effect targets with the property's own added. Only a special's first property is asked.
    virtual CharacterList GetExtraTargetsForDirectEffect(const CharacterInstance& caster, CharacterInstance* mainTarget,
                                                         const CharacterList& currentTargets, CharacterList& targetPool,
                                                         BattleLogic& battleLogic);
    // Exactly once for each damaging hit of the special, in the order of its properties, before the damage is dealt.
    virtual void ModifyDamage(SpecialDamage& damage);
    virtual bool IsStrongAgainstElement(ElementType element) const;
    // The id of the minion that the special's description is about, or empty. Asked while the special is made.
    virtual std::string_view DescribedMinionId() const;
    virtual DescribedValue GetParameterFormat(std::string_view name) const;

protected:
    int32_t AtLevel(const ByLevel& number) const;  // the special's level

    CharacterList FilterMissesFromTargetsWithCustomAccuracy(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic,
                                                            const CharacterList& specialPropertyTargets,
                                                            const SpecialActions& specialActions,
                                                            std::optional<int32_t> customAccuracyPerMil) const;
    // Healing, damage, revival, armour or mana; fails for the other types.
    void ApplySpecialEffect(UseSpecialInfo& useSpecialInfo, BattleLogic& battleLogic, const PropertyEffect& effect,
                            const CharacterList& targets, const SpecialActions& specialActions) const;
    // As if it were one more direct effect of the special.
    static void ApplySecondaryDirectSpecialEffect(const CharacterList& targets, UseSpecialInfo& useSpecialInfo,
                                                  SpecialEffectType effectType, int32_t powerMultiplierPerMil,
                                                  TargetType targetType, const SpecialActions& specialActions,
                                                  BattleLogic& battleLogic);
    // The main target, then a random one for each extra hit that succeeds.
    static CharacterList SelectRandomChainStrikeTargets(int32_t extraHitChancePerMil, int32_t maxExtraHits,
                                                        const CharacterInstance& caster, CharacterInstance* mainTarget,
                                                        const CharacterList& targetPool, BattleLogic& battleLogic,
                                                        bool allowGhosts);
};

// The base of an instance class that reads its own configuration class.
template <class ItsConfiguration, class Base = CharacterSpecialPropertyInstance>
class SpecialPropertyOf : public Base {
public:
    SpecialPropertyOf(const ItsConfiguration& config, CharacterSpecialInstance& special) : Base(config, special) {}

    const ItsConfiguration& Configured() const { return static_cast<const ItsConfiguration&>(this->Config); }
};

}  // namespace morvik
