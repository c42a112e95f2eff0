#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/skills/special_types.h"
#include "rules/common/described_value.h"

namespace morvik {

// One status effect, on a character or made only to be described. Types that act by merely being there use this class
// as it is. Values are computed whenever they are asked.
class StatusEffectInstance {
public:
    StatusEffectInstance(const StatusEffectConfiguration& configuration, const StatusEffectArguments& arguments);
    StatusEffectInstance(const StatusEffectInstance&) = delete;
    virtual ~StatusEffectInstance() = default;

    const StatusEffectConfiguration& Configuration;
    int32_t Key = 0;  // in its bearer's table; 0 until it is added
    bool IsItemEffect = false;
    bool IsMinionEffect = false;
    bool CastedByAlly;  // decides on whose turn it counts down
    int32_t TurnsDuration;
    int32_t MissChancePerMil;
    int32_t TurnsLeft;  // falls below 0 for an effect without duration
    int32_t Level;
    CharacterInstance* const Target;  // whom it was made for: a reflected effect sits on somebody else
    CharacterInstance* Caster;        // may be none in a battle too
    const int32_t BaseAttack;         // 0 for the types that do not use the caster's attack

    const std::string& Id() const { return Configuration.Id; }
    StatusEffectType StatusEffect() const { return Configuration.StatusEffect(); }
    BuffType Buff() const { return Configuration.Buff; }
    bool CanStack() const { return Configuration.CanStack; }
    // None when absent. Two effects have the same conditions when these pointers are equal.
    const std::vector<StatusEffectKeepCondition>* KeepConditions() const { return Configuration.KeepConditions.get(); }
    bool HasKeepConditions() const { return KeepConditions() && !KeepConditions()->empty(); }
    bool IsManaEffect() const { return Configuration.IsManaEffect(); }
    bool IsBuff() const { return Configuration.IsBuff(); }
    bool IsDebuff() const { return Configuration.IsDebuff(); }
    bool IsPassive() const { return Configuration.IsPassive(); }
    bool IsStack() const { return Configuration.IsStack(); }
    bool IsPassiveOrStack() const { return IsPassive() || IsStack(); }
    bool HasLivingCaster() const;
    bool HasDuration() const { return TurnsDuration > 0; }
    bool InEffect() const { return IsPassiveOrStack() || TurnsLeft > 0; }
    bool UseGenericTurnsLeftLanguageKey() const { return HasDuration() && !IsPassiveOrStack(); }

    // As a passive effect it has an icon, counts as a buff or debuff, and is away while its bearer is dead.
    virtual bool PassiveVisible() const { return false; }

    // How much it does, compared with others of its type; 0 for types that are there or not.
    virtual int32_t Strength() const { return 0; }

    // ---- stacks: the boss counts hold when asked for, and whenever the caster is a boss ----

    int32_t GetMaxStackCount(bool overrideIsBoss = false) const;
    int32_t GetExtraStackCount(bool overrideIsBoss = false) const;
    int32_t GetTotalStackCount() const { return _totalStackCount; }
    void SetTotalStackCount(int32_t value, bool overrideIsBoss = false);
    void AddTotalStackCount(int32_t value, bool overrideIsBoss = false);

    // ---- turns: passive effects and stacks have none ----

    virtual void DecreaseTurnsLeft();
    void IncreaseTurnsLeft(int32_t turns);  // not once they have run out
    bool ShouldBeRemoved(const CharacterInstance& owner) const;

    // ---- hooks; `character` is the bearer ----

    // Once in each turn of the bearer's side; appends what it did.
    virtual void ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character, const SpecialActions& actions);
    // Just before it leaves the table. `newStatusEffect` is the one that replaces it; `sideEffects` may be None().
    virtual void OnRemoveStatusEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                      const StatusEffectInstance* newStatusEffect, const SpecialActions& sideEffects);
    // `character` has bounced it back.
    virtual void OnReflectStatusEffect(CharacterInstance& character);
    // This is a copy that a family bonus sends back to the caster of the original.
    virtual void OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect);
    // This is a copy of an effect that was stolen.
    virtual void SetupInternalValues(const StatusEffectInstance& other);

    // ---- descriptions; an unknown name gives the empty text ----

    // For the description of a special that would give this effect.
    virtual DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const;
    // For the effect as it stands on its bearer.
    virtual std::string GetTextParameter(std::string_view name) const;

    std::string ToString() const;

protected:
    // The type's own names, where the two questions above have the same answer.
    virtual DescribedValue Describe(std::string_view name) const;

    int32_t AtLevel(int32_t value, int32_t perLevel) const { return ValueAtLevel(value, perLevel, Level); }
    void SetNewCaster(CharacterInstance& newCaster) { Caster = &newCaster; }

private:
    bool CountsAsBoss(bool overrideIsBoss) const;

    int32_t _totalStackCount = 0;
};

// The base of an instance class that reads its own configuration class.
template <class ItsConfiguration, class Base = StatusEffectInstance>
class StatusEffectOf : public Base {
public:
    StatusEffectOf(const ItsConfiguration& configuration, const StatusEffectArguments& arguments)
        : Base(configuration, arguments) {}

    const ItsConfiguration& Config() const { return static_cast<const ItsConfiguration&>(this->Configuration); }
};

class StatusEffectWithMaxLevelCapInstance : public StatusEffectInstance {
public:
    StatusEffectWithMaxLevelCapInstance(const StatusEffectWithMaxLevelCapConfiguration& configuration,
                                        const StatusEffectArguments& arguments);
};

// A type without values or rules of its own.
inline void AddMarkerKind(StatusEffectType type) { AddKind<StatusEffectConfiguration, StatusEffectInstance>(type); }

}  // namespace morvik
