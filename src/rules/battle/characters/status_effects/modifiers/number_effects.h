#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "rules/battle/characters/status_effects/status_effect_instance.h"

namespace morvik {

// Status effects that carry one number, which the rules read while the effect is there. Most of them are no more than
// a line of the table in number_effects.cpp; the others derive from these classes.
struct NumberKind {
    template <class T>
    struct List {
        constexpr List(std::initializer_list<T> items) {
            for (const T& item : items) Items[Count++] = item;
        }
        constexpr const T* begin() const { return Items; }
        constexpr const T* end() const { return Items + Count; }

        T Items[5] = {};
        size_t Count = 0;
    };

    // What sets a kind apart from most.
    enum Trait : uint8_t {
        Visible = 1,        // as a passive effect (PassiveVisible)
        Incomparable = 2,   // it has no Strength
        Stacks = 4,         // the number is that of one stack
        PassiveStacks = 8,  // a passive effect with stacks; what a stack adds is configured without its 1000
        LevelIgnored = 16,
    };

    List<StatusEffectType> Types;
    const char* Key;          // of the number at level 1, in JSON
    const char* PerLevelKey;  // of what each level adds; may be none
    const char* Text;         // what the effect's description calls the number
    // A Change is a multiplier, of which 1000 changes nothing. The others are added to something.
    ValueFormat Format;
    List<std::string_view> Quoted = {};  // what talents and special properties call it, at level 1
    int Traits = 0;
    const char* OneStackText = nullptr;  // in the description of a special; the same as Text when there is none
};

class NumberStatusConfiguration : public StatusEffectConfiguration {
public:
    int32_t Number = 0;
    int32_t PerLevel = 0;

    virtual const NumberKind& OfKind() const = 0;
    std::string GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const override;
};

class NumberStatusInstance : public StatusEffectOf<NumberStatusConfiguration> {
public:
    using StatusEffectOf::StatusEffectOf;

    int32_t Number() const;  // of all its stacks
    bool PassiveVisible() const override { return Is(NumberKind::Visible); }
    int32_t Strength() const override;
    DescribedValue GetStatusEffectValueFormat(std::string_view name, bool isBoss) const override;

protected:
    const NumberKind& OfKind() const { return Config().OfKind(); }
    bool Is(NumberKind::Trait trait) const { return (OfKind().Traits & trait) != 0; }
    int32_t OneStack() const;
    DescribedValue Describe(std::string_view name) const override;

private:
    int32_t Neutral() const { return OfKind().Format == ValueFormat::Change ? 1000 : 0; }
};

// A passive effect that begins with one stack and takes over the stacks of an earlier one with the same id.
class PassiveStacksStatusInstance : public StatusEffectOf<NumberStatusConfiguration> {
public:
    PassiveStacksStatusInstance(const NumberStatusConfiguration& configuration, const StatusEffectArguments& arguments)
        : StatusEffectOf(configuration, arguments) {
        SetTotalStackCount(1);
    }

    int32_t OneStack() const { return AtLevel(Config().Number, Config().PerLevel); }
    int32_t MultiplierPerMil() const { return 1000 + GetTotalStackCount() * OneStack(); }
    bool PassiveVisible() const override { return true; }

protected:
    DescribedValue Describe(std::string_view name) const override;
};

// The types that strengthen one against a colour; None for what is no colour.
StatusEffectType AttackModifierAgainst(ElementType element);
StatusEffectType DefenseModifierAgainst(ElementType element);

std::string ElementTextKey(ElementType element);  // "element.red"

void AddNumberKinds();

}  // namespace morvik
