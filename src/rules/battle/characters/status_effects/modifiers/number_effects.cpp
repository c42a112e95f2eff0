/*
 * Handles the status effects that come down to a single number, such as an attack multiplier or a
 * dodge chance, by means of a table in which types with the same keys and texts share a line. At
 * compile time a line becomes a configuration class that takes its JSON keys from the table, and
 * AddNumberKinds registers that class for the types of the line. In battle an instance finds its
 * line through its configuration and learns from it how stacks add up, whether strengths can be
 * compared and which texts it answers. A second table pairs each colour with its attack and
 * defence modifiers, for lookups by element and for naming the element in texts.
 */
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"

#include <algorithm>
#include <utility>

#include "core/support/string_utils.h"

namespace morvik {

namespace {

using enum StatusEffectType;
// Shorthands for the table below. A line there gives, in this order, the types, the JSON key of
// the number, the key of its growth per level or nullptr if it has none, the name of its text, the
// format, the names it answers for talents and properties, the traits and a separate name for the
// text of a single stack. The parts at the end may be left out.
constexpr auto Points = ValueFormat::Points, Percent = ValueFormat::Percent, Change = ValueFormat::Change,
               Increment = ValueFormat::Increment;

// clang-format off
constexpr NumberKind NumberKinds[] = {
    // ---- attack ----
    {{AttackModifier, WarAttackModifier, Ethereal},
     "attackMultiplierPerMil", "attackMultiplierIncrementPerLevelPerMil", "attack", Change, {"attack"}},
    {{StackingAttackModifier},
     "attackMultiplierPerMil", "attackMultiplierIncrementPerLevelPerMil", "attack", Change, {"attack", "attackmodifier"},
     NumberKind::Stacks},
    {{PassiveAttackModifier},
     "attackModifierPerStackPerMil", "attackModifierPerStackPerLevelPerMil", "attack", Change, {},
     NumberKind::PassiveStacks},
    {{FixedAttackModifier},
     "baseAttackIncrement", "attackIncrementPerLevelPerMil", "attack", Points, {"attack"}},
    {{OpposingElementAttackModifier},  // against the colour that the bearer's is strong against
     "attackMultiplierPerMil", "attackMultiplierPerLevelPerMil", "damage", Change, {"attack"}},
    {{RedAttackModifier, YellowAttackModifier, PurpleAttackModifier, BlueAttackModifier, GreenAttackModifier},
     "attackMultiplierPerMil", "attackMultiplierIncrementPerLevelPerMil", "attack", Change},

    // ---- defence ----
    {{DefenseModifier, TalentDefenseModifier},  // the second stands beside what others give
     "defenseMultiplierPerMil", "defenseMultiplierPerLevelPerMil", "defense", Change, {"defense"}},
    {{StackingDefenseModifier},
     "defenseMultiplierPerMil", "defenseMultiplierPerLevelPerMil", "defense", Change, {"defense"}, NumberKind::Stacks},
    {{PassiveDefenseModifier},
     "defenseModifierPerStackPerMil", "defenseModifierPerStackPerLevelPerMil", "defense", Change, {},
     NumberKind::PassiveStacks},
    {{FixedDefenseModifier},
     "baseDefenseIncrement", "defenseIncrementPerLevelPerMil", "defense", Points, {"defense"}},
    {{SpecialSkillDefenseModifier},
     "defenseMultiplierPerMil", "defenseMultiplierIncrementPerLevelPerMil", "specialskilldefense", Change,
     {"primaryeffect", "secondaryeffect", "specialskilldefense"}, NumberKind::Visible},
    {{StackingSpecialSkillDefenseModifier},
     "defenseMultiplierPerMil", "defenseMultiplierIncrementPerLevelPerMil", "specialskilldefense", Change,
     {"primaryeffect", "secondaryeffect", "specialskilldefense"}, NumberKind::Visible | NumberKind::Stacks},
    {{SpecialSkillDefenseModifierOnGain},
     "defenseMultiplierPerMil", "defenseMultiplierIncrementPerLevelPerMil", "specialskilldefense", Change, {},
     NumberKind::Incomparable},
    {{WeakElementDefenseModifier},  // against the colour that the bearer's is weak against
     "defenseModifierPerMil", "defenseModifierPerLevelPerMil", "defensemodifier", Change,
     {"primaryeffect", "secondaryeffect"}, NumberKind::Visible},
    {{RedDefenseModifier, YellowDefenseModifier, PurpleDefenseModifier, BlueDefenseModifier, GreenDefenseModifier},
     "defenseMultiplierPerMil", "defenseMultiplierIncrementPerLevelPerMil", "defense", Change},

    // ---- chances ----
    {{AccuracyModifier},
     "accuracyIncrementPerMil", "accuracyIncrementPerLevelPerMil", "accuracy", Increment},
    {{StackingAccuracyModifier},
     "accuracyIncrementPerMil", "accuracyIncrementPerLevelPerMil", "accuracy", Increment, {"accuracy"},
     NumberKind::Stacks},
    {{DodgeModifier},
     "dodgeModifierPerMil", "dodgeModifierPerLevelPerMil", "dodge", Increment},
    {{Stealth},
     "dodgeIncrementPerMil", "dodgeIncrementPerLevelPerMil", "dodge", Increment, {}, NumberKind::Incomparable},
    {{CriticalChanceModifier},
     "critIncrementPerMil", "incrementPerLevelPerMil", "crit", Increment},
    {{StackingCriticalChanceModifier},
     "critIncrementPerMil", "incrementPerLevelPerMil", "crit", Increment, {"crit"}, NumberKind::Stacks},
    {{StackingDebuffsResistModifier},
     "resistChancePerMil", nullptr, "resistchance", Increment, {"resistchance"},
     NumberKind::Stacks | NumberKind::Incomparable},
    {{StackingDebuffMiss},  // its bearer's debuffs misfire
     "missChancePerStackPerMil", nullptr, "misschance", Increment, {"misschance"},
     NumberKind::Stacks | NumberKind::Incomparable},
    {{SpecialSkillCurse},  // may turn its bearer's special on his own side
     "triggerChancePerMil", "triggerChancePerLevelPerMil", "cursechance", Percent, {}, NumberKind::Incomparable},

    // ---- mana, healing and armour gained ----
    {{ManaGenerationModifier},
     "manaGenerationMultiplierPerMil", "manaGenerationMultiplierIncrementPerLevelPerMil", "manaregen", Change,
     {"manaregen"}},
    {{StackingManaGenerationModifier},
     "manaGenerationMultiplierPerMil", "manaGenerationMultiplierIncrementPerLevelPerMil", "manaregen", Change,
     {"manaregen"}, NumberKind::Stacks},
    {{PassiveManaGenerationModifier},
     "manaGenerationIncrementPerStackPerMil", "manaGenerationIncrementPerStackPerLevelPerMil", "manaregen", Change,
     {"manaregen"}, NumberKind::PassiveStacks},
    {{HealMultiplier},
     "healMultiplierPerMil", "healMultiplierPerLevelPerMil", "healing", Change},
    {{StackingHealingModifier},
     "healMultiplierPerMil", "healMultiplierPerLevelPerMil", "healing", Change, {"healing"},
     NumberKind::Stacks | NumberKind::LevelIgnored, "healingperstack"},
    {{ArmorReceivedMultiplier},
     "armorReceivedMultiplierPerMil", "armorReceivedMultiplierPerLevelPerMil", "armormultiplier", Change},

    // ---- damage ----
    {{DamageReceivedModifier, CriticalDamageReceivedModifier, OpposingElementDamageModifier},  // a blow meets one
     "damageMultiplierPerMil", "damageMultiplierPerLevelPerMil", "damage", Change, {"attack"}},
    {{ItemDamageModifier, ReceivedSpecialDamageModifier},
     "damageModifierPerMil", "damageModifierPerLevelPerMil", "damagemodifier", Change,
     {"primaryeffect", "secondaryeffect"}, NumberKind::Visible},
    {{DamageDeflection},  // the counter-attack
     "damageDeflectionPerMil", "damageDeflectionPerLevelPerMil", "deflection", Percent, {}, NumberKind::Incomparable},
    {{Lifesteal},
     "lifestealMultiplierPerMil", "lifestealMultiplierIncrementPerMil", "lifesteal", Percent, {},
     NumberKind::Incomparable},
};
// clang-format on

// The configuration of a line, with the keys that it names.
template <size_t Line>
class NumberOf : public NumberStatusConfiguration {
public:
    // The line is a template argument, so no object has to store it. The reference points into a
    // constant table and stays valid for the whole run.
    const NumberKind& OfKind() const override { return NumberKinds[Line]; }

    // The model's base is StatusEffectConfiguration although the class derives from
    // NumberStatusConfiguration: the number has a different key on different lines, so it is
    // listed below for each line and not once in the shared base.
    POLYMORPHIC_MODEL(NumberOf, StatusEffectConfiguration)
};
// The lines share one described name, though each is a class with keys of its own.
template <size_t Line>
constinit const ModelSource NumberOf<Line>::DescribedAs = {"NumberStatusConfiguration", ModelBaseOf<NumberOf>::Finder(),
                                                           &ModelMembers};
// The same field is filled from a different key on different lines: from attackMultiplierPerMil on
// the first one, from dodgeModifierPerMil on that of DodgeModifier.
template <size_t Line>
constinit const std::initializer_list<MemberInfo> NumberOf<Line>::ModelMembers = {
    MEMBER(Number, JsonKey(NumberKinds[Line].Key))};

// Adds the growth per level. It is a class of its own because some lines have no key for it, and
// their configurations must not list a member without a key.
template <size_t Line>
class NumberByLevelOf : public NumberOf<Line> {
    POLYMORPHIC_MODEL(NumberByLevelOf, NumberOf<Line>)
};
template <size_t Line>
constinit const ModelSource NumberByLevelOf<Line>::DescribedAs = {
    "NumberStatusConfiguration", ModelBaseOf<NumberByLevelOf>::Finder(), &ModelMembers};
template <size_t Line>
constinit const std::initializer_list<MemberInfo> NumberByLevelOf<Line>::ModelMembers = {
    MEMBER(PerLevel, JsonKey(NumberKinds[Line].PerLevelKey))};

// Registers the types of one line. Types on the same line, such as the five coloured attack
// modifiers, share one configuration class and are told apart by their type alone.
template <size_t Line>
void AddLine() {
    // The traits and keys of the line choose the classes at compile time. StackingDebuffMiss has
    // no key per level and gets NumberOf; PassiveAttackModifier has the trait PassiveStacks and
    // gets PassiveStacksStatusInstance. Merely naming NumberByLevelOf does not instantiate its
    // members, so a null key never gets as far as JsonKey.
    constexpr const NumberKind& Kind = NumberKinds[Line];
    using Configuration = std::conditional_t<Kind.PerLevelKey != nullptr, NumberByLevelOf<Line>, NumberOf<Line>>;
    using Instance = std::conditional_t<(Kind.Traits & NumberKind::PassiveStacks) != 0, PassiveStacksStatusInstance,
                                        NumberStatusInstance>;
    for (const StatusEffectType type : Kind.Types) AddKind<Configuration, Instance>(type);
}

struct ElementalModifierTypes {
    ElementType Element;
    StatusEffectType Attack;
    StatusEffectType Defense;
};

// An element without a row here has no modifiers of its own, and lookups for it give None.
constexpr ElementalModifierTypes ElementalModifiers[] = {
    {ElementType::Red, RedAttackModifier, RedDefenseModifier},
    {ElementType::Yellow, YellowAttackModifier, YellowDefenseModifier},
    {ElementType::Purple, PurpleAttackModifier, PurpleDefenseModifier},
    {ElementType::Blue, BlueAttackModifier, BlueDefenseModifier},
    {ElementType::Green, GreenAttackModifier, GreenDefenseModifier},
};

// The member pointer picks the column, so that one search serves attack and defence: Red with the
// Attack column gives RedAttackModifier.
StatusEffectType ModifierAgainst(ElementType element, StatusEffectType ElementalModifierTypes::*side) {
    const auto* row = std::ranges::find(ElementalModifiers, element, &ElementalModifierTypes::Element);
    return row == std::end(ElementalModifiers) ? StatusEffectType::None : row->*side;
}

}  // namespace

void AddNumberKinds() {
    // Expands to one AddLine call for each index of the table, in table order. A line added to the
    // table is thus registered without any change here.
    []<size_t... Lines>(std::index_sequence<Lines...>) { (AddLine<Lines>(), ...); }
    (std::make_index_sequence<std::size(NumberKinds)>());
}

StatusEffectType AttackModifierAgainst(ElementType element) {
    return ModifierAgainst(element, &ElementalModifierTypes::Attack);
}

StatusEffectType DefenseModifierAgainst(ElementType element) {
    return ModifierAgainst(element, &ElementalModifierTypes::Defense);
}

std::string ElementTextKey(ElementType element) { return "element." + StringUtils::ToLowerInvariant(NameOf(element)); }

// Words the configuration without an instance, so the number appears as configured, with neither
// growth per level nor a count of stacks.
std::string NumberStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name, bool isBoss) const {
    const NumberKind& kind = OfKind();
    // Only stacking lines answer to this name here; for others it goes on to the base class.
    // Bosses have a limit of their own.
    if ((kind.Traits & NumberKind::Stacks) && name == "maxstack") {
        return FormatValue(ValueFormat::Integer, isBoss ? BossMaxStackCount : MaxStackCount);
    }
    if (std::ranges::count(kind.Quoted, name) > 0) {
        // Passive lines configure a bare increment per stack, while the Change format works on a
        // multiplier around 1000, so 50 has to become 1050. Of the passive lines only the one for
        // mana generation quotes a name and gets here.
        return FormatValue(kind.Format, Number + (kind.Traits & NumberKind::PassiveStacks ? 1000 : 0));
    }
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

// The value of a single stack at the current level. With LevelIgnored the growth counts as 0 even
// though the configuration has a key for it, as for StackingHealingModifier.
int32_t NumberStatusInstance::OneStack() const {
    return AtLevel(Config().Number, Is(NumberKind::LevelIgnored) ? 0 : Config().PerLevel);
}

int32_t NumberStatusInstance::Number() const {
    if (!Is(NumberKind::Stacks)) return OneStack();
    // Only the distance from the neutral value is multiplied. With a neutral value of 1000, three
    // stacks of 1100 give 3 * 100 + 1000 = 1300; multiplying the whole number would give 3300.
    // With no stacks the result is the neutral value, which means no effect.
    return GetTotalStackCount() * (OneStack() - Neutral()) + Neutral();
}

// Measures the distance from neutral in either direction: around 1000, both 800 and 1200 have a
// strength of 200. Incomparable kinds all report 0, so none of them ranks above another by its
// number.
int32_t NumberStatusInstance::Strength() const {
    return Is(NumberKind::Incomparable) ? 0 : std::abs(Number() - Neutral());
}

DescribedValue NumberStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    const NumberKind& kind = OfKind();
    // Gives the value of one stack, whereas Describe gives the total under the line's text name.
    // Where the line has a separate name for one stack, only that name is answered here:
    // healingperstack is caught, healing goes on to the base class.
    if (Is(NumberKind::Stacks) && name == (kind.OneStackText ? kind.OneStackText : kind.Text)) {
        return {OneStack(), kind.Format};
    }
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

DescribedValue NumberStatusInstance::Describe(std::string_view name) const {
    if (name == OfKind().Text) return {Number(), OfKind().Format};
    if (name == "element") {
        // Only the coloured modifiers stand in this table. For other types the loop finds nothing
        // and the name ends up with the empty value below.
        for (const ElementalModifierTypes& row : ElementalModifiers) {
            if (StatusEffect() == row.Attack || StatusEffect() == row.Defense)
                return DescribedValue::Prepared(ElementTextKey(row.Element));
        }
    }
    // Its level counts the revenge attacks made so far.
    if (name == "stackcount" && StatusEffect() == WarAttackModifier) return DescribedValue::Integer(Level);
    return {};
}

// Replaces the inherited version without calling it, so element and stackcount are not answered
// for passive stacks.
DescribedValue PassiveStacksStatusInstance::Describe(std::string_view name) const {
    // Held as a std::string because the names below are put together from it, such as
    // attackperstack and maxattack on the line of PassiveAttackModifier.
    const std::string text = Config().OfKind().Text;
    if (name == text) return DescribedValue::Change(MultiplierPerMil());
    if (name == text + "perstack") return DescribedValue::Change(1000 + OneStack());
    // The increments add up before 1000 makes them a multiplier: at 50 per stack and at most 10
    // stacks the text shows 1000 + 10 * 50 = 1500, and the one above shows 1050.
    if (name == "max" + text) return DescribedValue::Change(1000 + GetMaxStackCount() * OneStack());
    return {};
}

}  // namespace morvik
