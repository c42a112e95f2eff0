/*
 * Turns the code elements gathered in battle into damage on all living enemies and, from two
 * matching elements up, a status effect chosen by colour. Apply asks the battle for the active
 * element and its count, derives the damage from the count and the effect from the colour, then
 * hands the effect to GiveStatusEffect. The description side uses the same damage formula and
 * effect order, so texts and battle agree. The configured effects must therefore stay in element
 * order, starting with red.
 */
#include "rules/battle/skills/properties/effects/code_slots.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/special_texts.h"
#include "rules/common/glh.h"
#include "rules/common/text_key.h"

namespace morvik {

MODEL_MEMBERS(CodeSlotsPropertyConfiguration) = {MEMBER(StatusEffects), MEMBER(BaseMaxHealthDamagePerMil),
                                                 MEMBER(MaxHealthDamageIncrementPerElementPerMil),
                                                 MEMBER(MinStatusEffectTurns), MEMBER(MaxStatusEffectTurns)};

// The base covers the first element and each further one adds the increment. With a base of 100,
// an increment of 50 and three elements, it gives 100 + 50 * 2 = 200 per mil.
int32_t CodeSlotsPropertyInstance::MaxHealthDamagePerMil(int32_t elementCount) const {
    return Configured().BaseMaxHealthDamagePerMil +
           Configured().MaxHealthDamageIncrementPerElementPerMil * (elementCount - 1);
}

// Returns the effect's place in the list and fills the other two arguments with the active element
// and its count.
int32_t CodeSlotsPropertyInstance::GetEffectIndex(const BattleLogic& battle, ElementType& elementType,
                                                  int32_t& maxElementCount) {
    elementType = battle.GetActiveCodeElement(maxElementCount);
    // The place is the element's enum value less one; an element after Purple has no effect and
    // gives -1.
    return elementType <= ElementType::Purple ? static_cast<int32_t>(elementType) - 1 : -1;
}

// Records the cast on the caster first, then damages the enemies, then gives the status effect, so
// the actions are listed in that order.
void CodeSlotsPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                      const SpecialActions& actions) {
    ElementType color = ElementType::None;
    int32_t count = 0;
    const int32_t index = GetEffectIndex(battle, color, count);
    // Leaves before anything is recorded or damaged if the colour has no place in the effects.
    if (TotalEffectCount() == 0 || index >= TotalEffectCount()) return;
    // Pure means that every current code element has the active colour: 4 of 4 is pure, 3 of 4 is
    // not.
    const bool isPure = battle.CurrentCodeElements && count == std::ssize(*battle.CurrentCodeElements);

    auto& record = actions.Add(battle.GetNewSpecialActionIndex(), Present(cast.Caster));
    // A single element counts as no match, so it gets the neutral tint and, further down, no
    // status effect.
    record.EffectTintOverride = count < 2 ? "Mist" : "Element" + NameOf(color);
    record.EventSpecialElementType = color;
    record.IsStrongElementAttack = isPure;
    for (CharacterInstance* enemy : battle.GetCurrentCharacters(false)) {
        if (enemy->IsAlive())
            battle.ApplyMaxHealthBasedDamageToTarget(*enemy, MaxHealthDamagePerMil(count), actions, SpecialActions(),
                                                     false);
    }
    // The damage is already done here; only the status effect needs two or more of a colour that
    // has one.
    if (count < 2 || index < 0) return;
    // The number of turns has just two values: the maximum for a pure code, the minimum for any
    // other.
    GiveStatusEffect(At(Configured().StatusEffects, index),
                     isPure ? Configured().MaxStatusEffectTurns : Configured().MinStatusEffectTurns, *cast.Caster,
                     battle, actions);
}

// Takes the turns from the caller and not from the definition, whose own Turns are used only for
// the text.
void CodeSlotsPropertyInstance::GiveStatusEffect(const StatusEffectDefinition& definition, int32_t turns,
                                                 CharacterInstance& caster, BattleLogic& battle,
                                                 const SpecialActions& actions) {
    // Targets are found by the definition's own side and type around the caster, not from the
    // enemies just damaged.
    for (CharacterInstance* target : battle.GetTargetsBySide(definition.SideAffected, definition.StatusTargetType,
                                                             SpecialEffectType::None, caster, false)) {
        // Each target needs its own instance, since it carries that target and its maximum mana
        // and is then moved into it.
        auto effect = GLH::Resolve(definition.Id, battle.BattleConfig().StatusEffects)
                          ->CreateInstance({
                              .TurnsDuration = turns,
                              .CastedByAlly = definition.SideAffected == SideAffectedType::Heroes,
                              .MissChancePerMil = definition.MissChancePerMil,
                              .Caster = &caster,
                              .MaxMana = target->MaxMana,
                              .Target = target,
                          });
        target->AddStatusEffect(std::move(effect), battle, actions, {.IsMainTarget = true});
    }
}

// Maps a colour name to its place in the effects list. The order has to match the one in
// GetEffectIndex: red gives 0, purple gives 4, an unknown name -1.
int32_t CodeSlotsPropertyInstance::GetParameterEffectIndex(std::string_view name) {
    int32_t index = 0;
    for (const std::string_view color : {"red", "green", "blue", "yellow", "purple"}) {
        if (name == color) return index;
        index++;
    }
    return -1;
}

// Builds the short text of an effect from a sample instance that has no caster or target, with the
// turns from the definition.
TextKey CodeSlotsPropertyInstance::GetEffectKey(int32_t effectIndex, const BattleConfiguration& battleConfig) const {
    const StatusEffectDefinition& definition = At(Configured().StatusEffects, effectIndex);
    const auto configuration = GLH::Resolve(definition.Id, battleConfig.StatusEffects);
    const auto effect = configuration->CreateInstance(
        {.TurnsDuration = definition.Turns, .CastedByAlly = definition.SideAffected == SideAffectedType::Heroes});
    // The key keeps the configuration alive for the effect that reads it.
    return TextKey::NamedFormat(SpecialTexts::Current().StatusEffectKey(*configuration, definition) + ".short",
                                [configuration, effect, isBoss = Special.IsBoss](const std::string& name) {
                                    // Called for each named value in the text, possibly after this
                                    // method has returned, hence the captures by value.
                                    return effect->GetStatusEffectValueFormat(name, isBoss).Text();
                                });
}

DescribedValue CodeSlotsPropertyInstance::GetParameterFormat(std::string_view name) const {
    // Colour names are tried first; one whose place lies beyond the configured effects falls
    // through and ends with an empty value.
    if (const int32_t index = GetParameterEffectIndex(name); index >= 0 && index < TotalEffectCount()) {
        return DescribedValue::Prepared(TextSource::Current().GetText(GetEffectKey(index, Special.BattleConfig)));
    }
    // One element gives the base damage alone, the lowest amount for a matched colour.
    if (name == "mindamageeffect") return DescribedValue::Percent(MaxHealthDamagePerMil(1));
    if (name == "maxdamageeffect") return DescribedValue::Percent(MaxHealthDamagePerMil(_maxSlotCount));
    if (name == "minturns") return DescribedValue::Integer(Configured().MinStatusEffectTurns);
    if (name == "maxturns") return DescribedValue::Integer(Configured().MaxStatusEffectTurns);
    if (name == "increment") return DescribedValue::Percent(Configured().MaxHealthDamageIncrementPerElementPerMil);
    return {};
}

}  // namespace morvik
