/*
 * Builds the info lines for a character's status effects: either the stacks or the other effects,
 * as the caller's flag chooses. StatusEffectEntries walks the character's effects and has
 * DescribeStatusEffect join each text from a description and its notes. Some notes depend on the
 * level, whose properties are looked up by type in the subject. A last line about the buff booster
 * may follow the effects that are not stacks.
 */
#include <algorithm>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/progress/configuration_manager.h"
#include "core/support/string_utils.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/properties/effects/code_slots.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "screens/battle/info/info_lines.h"

namespace morvik {

namespace {

// The cast is unchecked, so the class named by the caller must be the one stored under `type`. A
// level without that property gives null.
template <class Property>
const Property* FindLevelProperty(const InfoSubject& subject, LevelPropertyType type) {
    const auto* found = subject.LevelProperties.TryGetValue(type);
    return found ? static_cast<const Property*>(*found) : nullptr;
}

bool IsMultipleStatusEffectsLevelPropertyStatusEffect(const std::string& id) {
    constexpr std::string_view Ids[] = {"passive_special_defense_reduction", "passive_statuseffect_shield",
                                        "passive_special_damage_reduction",  "passive_item_damage_buff",
                                        "passive_weak_color_defense",        "passive_increased_dot_damage"};
    return std::ranges::find(Ids, id) != std::end(Ids);
}

// A CodeElements property settles the answer alone: if no slot of its special has the id, the
// result is false and the starting effects are not asked. Those count just for a level without
// code elements.
bool IsLevelPropertyEffect(const InfoSubject& subject, const std::string& id) {
    const BattleConfiguration& battle = *subject.Configurations.LogicConfiguration()->Battle;
    if (const auto* code =
            FindLevelProperty<CodeElementsPropertyConfiguration>(subject, LevelPropertyType::CodeElements)) {
        const auto& propertyIds = battle.CharacterSpecials.Item(code->SpecialId)->PropertyIds;
        return propertyIds && GLH::Any(*propertyIds, [&](const std::string& propertyId) {
                   // A special can hold properties of other kinds; for them the cast gives null
                   // and they count as no match.
                   const auto* slots = dynamic_cast<const CodeSlotsPropertyConfiguration*>(
                       battle.SpecialProperties.Item(propertyId).get());
                   return slots && GLH::Any(slots->StatusEffects, [&](const auto& effect) { return effect.Id == id; });
               });
    }
    const auto* starting = FindLevelProperty<MultipleStartingStatusEffectsPropertyConfiguration>(
        subject, LevelPropertyType::MultipleStartingStatusEffects);
    return starting &&
           GLH::Any(starting->StatusEffects, [&](const auto& effect) { return effect.StatusEffectId == id; });
}

TextKey DescribeStatusEffect(const InfoSubject& subject, const StatusEffectInstance& effect) {
    const std::string& id = effect.Configuration.Id;
    std::vector<TextKey> parts{
        TextKey::NamedFormat(Language::GetStatusEffectDescription(effect),
                             [&](const std::string& name) { return effect.GetTextParameter(name); })};
    // The level note here hangs on the turns line: an effect that does not use the generic key
    // gets neither. With 3 turns left and a matching level property, the parts are description,
    // turns (3) and level note, in that order.
    if (!effect.IsPassive() && effect.UseGenericTurnsLeftLanguageKey()) {
        parts.emplace_back("statuseffects.description.turns_left", effect.TurnsLeft);
        if (IsLevelPropertyEffect(subject, id)) parts.emplace_back("statuseffects.description.levelproperty");
    }
    const bool isMajor = effect.Buff() == BuffType::MajorBuff || effect.Buff() == BuffType::MajorDebuff;
    // A passive effect gets this note in any case, a major buff or debuff just when KeepConditions
    // is false.
    if (effect.IsPassive() || (isMajor && !effect.KeepConditions()))
        parts.emplace_back("statuseffects.description.undispellable");
    if (IsMultipleStatusEffectsLevelPropertyStatusEffect(id))
        parts.emplace_back("statuseffects.description.levelproperty");
    return SettledText(TextKey::Intersperse("$$$$", parts));
}

}  // namespace

InfoLines StatusEffectEntries(const InfoSubject& subject, bool stacks) {
    const auto& looks = subject.Configurations.BattleClientConfiguration();
    InfoLines lines;
    for (const StatusEffectInstance* effect : subject.Character.GetStatusEffects()) {
        if (effect->IsStack() != stacks || (effect->IsPassive() && !effect->PassiveVisible())) continue;
        // Without client data the effect still gets its line, with a null icon.
        const StatusEffectClientData* look = FindClientData(looks.StatusEffectsClientData(), effect->Configuration.Id);
        lines.push_back({look ? look->Icon : nullptr, {}, DescribeStatusEffect(subject, *effect)});
    }

    const auto* booster =
        FindLevelProperty<BuffsModifierLevelPropertyConfiguration>(subject, LevelPropertyType::BuffsModifier);
    const int32_t buffs = subject.Character.GetBuffsCount(true);
    // The booster line needs effects above it: an empty list stays empty even if the level has the
    // property.
    if (stacks || lines.empty() || !booster || buffs == 0) return lines;
    const std::string gain =
        StringUtils::FormatPerMilAsPercentChange(booster->GetAttackMultiplierIncrementPerMil(buffs));
    lines.push_back({looks.GetLevelPropertyIcon(booster->Id),
                     {},
                     TextKey::Format("level.info.property.statusdescription.buff_booster", gain, buffs)});
    return lines;
}

}  // namespace morvik
