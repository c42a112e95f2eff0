/*
 * Describes minions and their effects as shared, level-dependent data, from which the battle makes
 * its instances. MinionConfiguration names its effects by id and finds them in the battle
 * configuration; its CreateInstance packs the circumstances of a summoning into MinionArguments
 * and hands them to the class registered for its kind. Each effect configuration in turn makes an
 * effect instance bound to one minion. Values written per mil are shares of 1000, and the methods
 * ending in At choose between the boss value and the value grown by level, so that instances and
 * descriptions use the same formula.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/kind_configuration.h"
#include "rules/battle/skills/special_types.h"
#include "rules/common/described_value.h"

namespace morvik {

// Declared only, because this header needs no more than references and pointers to them; it also
// avoids a circle with the instance header, which includes this one.
class BattleConfiguration;
class CharacterInstance;
class MinionEffectInstance;
class MinionInstance;

// An ally takes the hits meant for its owner; a fiend sits on an opponent and eats the heals meant for him.
MORVIK_ENUM(MinionType, Ally, Fiends)
MORVIK_ENUM(MinionEffectType, None = -1, Damage, Heal, AddMana, AddStatusEffects, Taunt, Armor, DelayedDamage)
MORVIK_ENUM(MinionEffectTrigger, Turn, Death, Summon)

class MinionEffectConfiguration : public KindConfiguration<MinionEffectType, MinionEffectInstance, MinionInstance&> {
public:
    std::string Id;
    // An effect fires only at the trigger named here, which the instance compares in
    // CanApplyEffect.
    MinionEffectTrigger EffectTrigger = MinionEffectTrigger::Turn;
    SideAffectedType SideAffected = SideAffectedType::Enemies;  // any other: the minion's owner
    // 0 makes the effect an immediate one that has no countdown at all.
    int32_t TurnsDuration = 0;                                  // that it waits before it first acts

    MinionEffectType EffectType() const { return Kind(); }

    // The new effect keeps a reference to the minion, so it must not outlive it.
    std::shared_ptr<MinionEffectInstance> CreateInstance(MinionInstance& minion) const { return MakeInstance(minion); }

    virtual DescribedValue GetTextParameter(std::string_view name, int32_t specialLevel, bool isBoss) const;

    POLYMORPHIC_MODEL(MinionEffectConfiguration)
};

// Also the configuration of the None and Taunt kinds, see AddMinionKinds.
class DamageMinionEffectConfiguration : public MinionEffectConfiguration {
public:
    int32_t AttackPerMil = 0;  // of the summoner's attack
    int32_t AttackIncrementPerLevelPerMil = 0;
    // Replaces both the base and the growth for a boss; at 0 only the minion's bonus power is left
    // in the share.
    int32_t BossAttackPerMil = 0;
    int32_t AbsorbDamagePerMil = 0;
    int32_t AbsorbDamagePerLevelPerMil = 0;
    TargetType AbsorbTargetType = TargetType::All;
    bool DistributeAbsorbedDamage = false;

    // The result leaves out the minion's bonus power, which AttackPower adds.
    int32_t AttackPerMilAt(int32_t level, bool isBoss) const {
        return isBoss ? BossAttackPerMil : ValueAtLevel(AttackPerMil, AttackIncrementPerLevelPerMil, level);
    }
    // Bosses have no value of their own here and use the same growth by level.
    int32_t AbsorbPerMilAt(int32_t level) const {
        return ValueAtLevel(AbsorbDamagePerMil, AbsorbDamagePerLevelPerMil, level);
    }
    DescribedValue GetTextParameter(std::string_view name, int32_t specialLevel, bool isBoss) const override;

    POLYMORPHIC_MODEL(DamageMinionEffectConfiguration, MinionEffectConfiguration)
};

// Inherits the attack and absorb values, so code that looks for damage effects by type finds this
// one too.
class DelayedDamageMinionEffectConfiguration : public DamageMinionEffectConfiguration {
public:
    bool KillMinion = false;

    POLYMORPHIC_MODEL(DelayedDamageMinionEffectConfiguration, DamageMinionEffectConfiguration)
};

// Healing and mana grow with the level itself: level 1 already has one increment.
class HealMinionEffectConfiguration : public MinionEffectConfiguration {
public:
    int32_t HealPerMil = 0;  // of the summoner's maximum health
    int32_t HealIncrementPerLevelPerMil = 0;
    int32_t BossHealPerMil = 0;

    int32_t HealPerMilAt(int32_t level, bool isBoss) const {
        // With 100 base, an increment of 10 and level 1 this is already 110. A boss gets
        // BossHealPerMil at each level.
        return isBoss ? BossHealPerMil : HealPerMil + level * HealIncrementPerLevelPerMil;
    }
    DescribedValue GetTextParameter(std::string_view name, int32_t specialLevel, bool isBoss) const override;

    POLYMORPHIC_MODEL(HealMinionEffectConfiguration, MinionEffectConfiguration)
};

class AddManaMinionEffectConfiguration : public MinionEffectConfiguration {
public:
    // The share is taken from the receiver's mana and not from the summoner's, so one effect can
    // give two targets different amounts.
    int32_t AddManaPerMil = 0;  // of the target's maximum mana
    int32_t AddManaIncrementPerLevelPerMil = 0;
    int32_t BossAddManaPerMil = 0;

    int32_t ManaPerMilAt(int32_t level, bool isBoss) const {
        return isBoss ? BossAddManaPerMil : AddManaPerMil + level * AddManaIncrementPerLevelPerMil;
    }
    DescribedValue GetTextParameter(std::string_view name, int32_t specialLevel, bool isBoss) const override;

    POLYMORPHIC_MODEL(AddManaMinionEffectConfiguration, MinionEffectConfiguration)
};

class AddStatusEffectsMinionEffectConfiguration : public MinionEffectConfiguration {
public:
    // May be missing; the instance then answers an empty span.
    std::optional<std::vector<StatusEffectDefinition>> StatusEffects;

    POLYMORPHIC_MODEL(AddStatusEffectsMinionEffectConfiguration, MinionEffectConfiguration)
};

class ArmorMinionEffectConfiguration : public MinionEffectConfiguration {
public:
    // Absolute points, unlike the per-mil shares of the other effects. There is no boss value.
    int32_t ArmorPoints = 0;
    int32_t ArmorPointsPerLevel = 0;

    int32_t ArmorPointsAt(int32_t level) const { return ValueAtLevel(ArmorPoints, ArmorPointsPerLevel, level); }
    DescribedValue GetTextParameter(std::string_view name, int32_t specialLevel, bool isBoss) const override;

    POLYMORPHIC_MODEL(ArmorMinionEffectConfiguration, MinionEffectConfiguration)
};

// Only a reference by id, so that several minions can share one effect configuration.
class MinionEffectDefinition {
public:
    std::string Id;  // of its configuration

    MODEL(MinionEffectDefinition)
};

// Lives only for the call that makes the minion. Summoner and Owner are kept by the minion as
// references and must outlive it, while BattleConfig is only read during construction.
struct MinionArguments {
    const BattleConfiguration& BattleConfig;
    int32_t InstanceId;
    CharacterInstance& Summoner;
    CharacterInstance& Owner;
    // Added to the health share itself: 200 per mil with a bonus of 50 becomes 250, not 210.
    int32_t BonusHealthPerMil;
    int32_t BonusPowerPerMil;
    std::optional<int32_t> Level;
};

class MinionConfiguration : public KindConfiguration<MinionType, MinionInstance, const MinionArguments&> {
public:
    std::string Id;
    int32_t HealthPercentPerMil = 0;  // of the summoner's maximum health; a fiend's of its owner's
    // Multiplied by the full level, so level 1 has one increment already.
    int32_t HealthPercentIncrementPerLevelPerMil = 0;
    int32_t BossHealthPercentPerMil = 0;
    // Applied last, after level and bonus.
    int32_t MaxHealthCap = 0;  // 0: none
    bool ResistSpecialSkillManaDrain = false;
    // In descriptions this is the value named minionhealsteal.
    int32_t PassiveHealStealMultiplierPerMil = 0;
    std::optional<std::vector<MinionEffectDefinition>> Effects;

    morvik::MinionType MinionType() const { return Kind(); }

    // Without a level it has the summoner's special level.
    std::shared_ptr<MinionInstance> CreateInstance(const BattleConfiguration& battleConfig, int32_t instanceId,
                                                   CharacterInstance& summoner, CharacterInstance& owner,
                                                   int32_t bonusHealthPerMil = 0, int32_t bonusPowerPerMil = 0,
                                                   std::optional<int32_t> level = {}) const {
        // The order must follow the fields of MinionArguments, since the braces fill them by
        // position; the two bonuses are both integers, and a swap would compile.
        return MakeInstance({battleConfig, instanceId, summoner, owner, bonusHealthPerMil, bonusPowerPerMil, level});
    }

    std::vector<const MinionEffectConfiguration*> GetEffectConfigs(const BattleConfiguration& battleConfig) const;
    // Takes the first match in the order of Effects and answers null when there is none. Derived
    // classes match as well: a search for damage effects can return a delayed one.
    template <class T>
    const T* GetFirstEffectOfType(const BattleConfiguration& battleConfig) const {
        for (const MinionEffectConfiguration* effect : GetEffectConfigs(battleConfig)) {
            if (const T* found = dynamic_cast<const T*>(effect)) return found;
        }
        return nullptr;
    }

    // The value is empty when neither the minion nor one of its effects knows the name.
    DescribedValue GetParameterFormat(std::string_view name, int32_t specialLevel, bool isBoss,
                                      const BattleConfiguration& battleConfig) const;

    POLYMORPHIC_MODEL(MinionConfiguration)
};

// Call it before kinds are created by their tags.
void AddMinionKinds();

}  // namespace morvik
