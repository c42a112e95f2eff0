#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/kind_configuration.h"

namespace morvik {

class BattleConfiguration;
class CharacterInstance;
class MinionInstance;
class StatusEffectInstance;

MORVIK_ENUM(EffectCondition, None, MinionAlive)

// An effect with keep conditions stays as long as they all hold, whatever its turns say.
class StatusEffectKeepCondition {
public:
    EffectCondition ConditionType = EffectCondition::None;
    std::optional<std::vector<std::string>> MinionIds;  // absent: any minion

    bool IsConditionMet(const CharacterInstance& owner, const StatusEffectInstance& statusEffectInstance) const;

    MODEL(StatusEffectKeepCondition)
};

// Types that override one another on one character.
class StatusEffectsSet {
public:
    OrderedSet<StatusEffectType> Types;

    MODEL(StatusEffectsSet)
};

// What a status effect is made from. An effect that is only described has no caster, target or battle.
struct StatusEffectArguments {
    int32_t Level = 1;
    int32_t BaseAttack = 0;     // the caster's
    int32_t TurnsDuration = 0;  // 0: no duration
    bool CastedByAlly = false;
    int32_t MissChancePerMil = 0;  // only quoted in texts
    CharacterInstance* Caster = nullptr;
    int32_t MaxMana = 0;
    CharacterInstance* Target = nullptr;
    const StatusEffectInstance* PreviousInstance = nullptr;  // the target's effect of the same type
    std::string_view SpecialId = {};
    const BattleConfiguration* BattleConfig = nullptr;  // given by descriptions only
    int32_t DeadAlliesCount = 0;
    MinionInstance* Minion = nullptr;
    bool IsBoss = false;  // describes the stacks that a boss would cast
};

// Types without values of their own use this class as it is.
class StatusEffectConfiguration
    : public KindConfiguration<StatusEffectType, StatusEffectInstance, const StatusEffectArguments&> {
public:
    std::string Id;
    BuffType Buff = BuffType::None;
    bool CanStack = false;  // several of its type stand side by side
    // Null when absent. Two effects have the same conditions when these pointers are equal.
    std::shared_ptr<std::vector<StatusEffectKeepCondition>> KeepConditions;
    int32_t ExtraStackCount = 0;
    int32_t BossExtraStackCount = 0;
    int32_t MaxStackCount = 0;
    int32_t BossMaxStackCount = 0;

    StatusEffectType StatusEffect() const { return Kind(); }

    bool IsBuff() const {
        return Buff == BuffType::MinorBuff || Buff == BuffType::MajorBuff || Buff == BuffType::PassiveBuff;
    }
    bool IsDebuff() const {
        return Buff == BuffType::MinorDebuff || Buff == BuffType::MajorDebuff || Buff == BuffType::PassiveDebuff;
    }
    bool IsPassive() const { return Buff == BuffType::PassiveBuff || Buff == BuffType::PassiveDebuff; }
    bool IsStack() const { return Buff == BuffType::StackBuff || Buff == BuffType::StackDebuff; }
    bool IsManaEffect() const;
    bool HasDelayedStatusEffect() const;  // descriptions list these after the others

    // The effect is on no character yet. Draws nothing.
    std::shared_ptr<StatusEffectInstance> CreateInstance(const StatusEffectArguments& arguments) const {
        return MakeInstance(arguments);
    }

    std::string GetLanguageKeySuffix() const;
    // A configured value as talents and special properties quote it; empty for an unknown name.
    virtual std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const;

    POLYMORPHIC_MODEL(StatusEffectConfiguration)
};

class StatusEffectWithMaxLevelCapConfiguration : public StatusEffectConfiguration {
public:
    int32_t MaxLevelCap = 0;  // 0: none

    POLYMORPHIC_MODEL(StatusEffectWithMaxLevelCapConfiguration, StatusEffectConfiguration)
};

}  // namespace morvik
