/*
 * Builds the text keys for specials and weapon passives, and gives the rules the texts that stand
 * whole inside a placeholder. GetKey passes its specials to a SpecialLines, which writes the
 * lines; a weapon passive is put together here, as a name and one bullet for each status effect.
 * Keys are filled in when they are read, so the callbacks capture shared pointers to what they
 * ask. TableSpecialTexts turns its keys into strings before it returns, which is why it can work
 * with borrowed pointers.
 */
#include "client/content/localisation/descriptions/special_description_helper.h"

#include "client/content/localisation/descriptions/special_lines.h"
#include "client/content/localisation/language_keys.h"
#include "rules/battle/characters/status_effects/status_effect_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/special_texts.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"

namespace morvik {

namespace {

class TableSpecialTexts : public SpecialTexts {
    // For a text that is read at once.
    static SpecialDescriptionHelper::Special Borrowed(const CharacterSpecialInstance* special) {
        // An empty owner with a raw pointer makes a shared_ptr that points at the special but
        // neither counts nor deletes it. A null pointer gives one that tests as false, so a
        // missing comparison stays missing.
        return {SpecialDescriptionHelper::Special(), special};
    }

    std::string NameOf(const CharacterSpecialInstance& special) const override {
        return Language::GetText(Language::GetSpecialNameKey(special.Id()));
    }

    std::string DescriptionOf(const CharacterSpecialInstance& special,
                              const CharacterSpecialInstance* comparison) const override {
        return Language::GetText(SpecialDescriptionHelper::GetKey(Borrowed(&special), Borrowed(comparison)));
    }

    std::string StatusEffectKey(const StatusEffectConfiguration& effect,
                                const StatusEffectDefinition& definition) const override {
        return SpecialDescriptionHelper::GetStatusEffectKey(definition, effect, {});
    }

    std::string ListOfSpecials(const std::vector<std::shared_ptr<CharacterSpecialInstance>>& specials) const override {
        std::string text;
        // Name and description are parted by a line break, two specials by an empty line:
        // "A\na\n\nB\nb". There is no comparison inside such a list, and an empty list gives an
        // empty string.
        for (const auto& special : specials)
            text += (text.empty() ? "" : "\n\n") + NameOf(*special) + "\n" + DescriptionOf(*special, nullptr);
        return text;
    }

    std::string ListOfStatusEffects(const std::vector<std::shared_ptr<StatusEffectInstance>>& effects,
                                    SideAffectedType side, bool isBoss) const override {
        std::vector<TextKey> lines;
        for (const auto& effect : effects) {
            lines.push_back(TextKey::NamedFormat(
                SpecialDescriptionHelper::GetWordsOf(
                    effect->Configuration, SpecialDescriptionHelper::GetStatusEffectKey(effect->Configuration, side)),
                [effect, isBoss](const std::string& name) {
                    return effect->GetStatusEffectValueFormat(name, isBoss).Text();
                }));
        }
        return Language::GetText(TextKey::BulletsLines(std::move(lines)));
    }
};

}  // namespace

const SpecialTexts& SpecialDescriptionHelper::TextsForRules() {
    // Built at the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static const TableSpecialTexts texts;
    return texts;
}

SpecialDescriptionHelper::Special SpecialDescriptionHelper::MakeSpecial(
    std::shared_ptr<const LogicConfiguration> config, const std::string& specialId, int32_t level,
    int32_t characterAttack, bool isBoss) {
    const BattleConfiguration& battle = *Present(config).Battle;
    // The instance is built on a reference into the configuration. The deleter's copy of `config`
    // keeps that alive until the last holder of the special, often a key, has let go.
    return {
        new CharacterSpecialInstance(*battle.CharacterSpecials.Item(specialId), battle, level, characterAttack, isBoss),
        [config](const CharacterSpecialInstance* special) { delete special; }};
}

TextKey SpecialDescriptionHelper::GetKey(Special specialInstance, Special comparison,
                                         ExtraDescriptions* extraDescriptionIndicesToKeys,
                                         bool shouldHaveCustomSuffix) {
    // The writer is gone after this statement. The key stays readable because its callbacks hold
    // their own copies of both specials.
    return SpecialLines(std::move(specialInstance), std::move(comparison), extraDescriptionIndicesToKeys)
        .Write(shouldHaveCustomSuffix);
}

TextKey SpecialDescriptionHelper::GetWeaponPassiveNameKey(const WeaponConfiguration& config,
                                                          const LogicConfiguration& logicConfig, int32_t level) {
    const TextKey name = Language::GetWeaponPassiveNameKey(Present(config.PassiveProperty), *logicConfig.Battle);
    // Below level 1 the name stands alone. Otherwise the rarity serves as the highest level: level
    // 3 of a weapon with rarity 5 hands 3 and 5 to the text.
    if (level < 1) return name;
    return TextKey::Format(Language::CombinedUnbreakableTexts, name,
                           TextKey::Format("common.value_and_max", level, config.Rarity));
}

TextKey SpecialDescriptionHelper::GetWeaponPassiveDescriptionKey(const WeaponConfiguration& config,
                                                                 const LogicConfiguration& logicConfig, int32_t level) {
    const WeaponPassiveConfiguration& passive = Present(config.PassiveProperty);
    std::vector<TextKey> lines;
    for (const std::string& id : passive.StatusEffectIds) {
        // The key keeps the configuration alive for the effect that reads it.
        const auto configuration = GLH::Resolve(id, logicConfig.Battle->StatusEffects);
        // The level is the caller's, while the duration comes from the passive and is the same for
        // its effects.
        const auto effect =
            configuration->CreateInstance({.Level = level, .TurnsDuration = passive.StatusEffectTurnsDuration});
        lines.push_back(TextKey::NamedFormat(
            Language::GetWeaponPassiveDescriptionKey(passive.WeaponPassive, id, *logicConfig.Battle),
            [configuration, effect](const std::string& name) { return effect->GetTextParameter(name); }));
    }
    return TextKey::BulletsLines(std::move(lines));
}

TextKey SpecialDescriptionHelper::GetWeaponPassiveFullTextKey(const WeaponConfiguration& config,
                                                              const LogicConfiguration& logicConfig, int32_t level) {
    return TextKey::Paragraphs({GetWeaponPassiveNameKey(config, logicConfig, level),
                                GetWeaponPassiveDescriptionKey(config, logicConfig, level)});
}

}  // namespace morvik
