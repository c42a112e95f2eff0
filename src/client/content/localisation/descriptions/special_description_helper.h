#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/collections/indexed_dictionary.h"
#include "rules/battle/skills/special_types.h"
#include "rules/common/text_key.h"

namespace morvik {

class CharacterSpecialInstance;
class LogicConfiguration;
class MinionEffectConfiguration;
class SpecialTexts;
class StatusEffectConfiguration;
class WeaponConfiguration;

// Puts the descriptions of specials and weapon passives together, one line for each effect. The numbers are read
// whenever the text is shown.
class SpecialDescriptionHelper {
public:
    // A key holds its specials, and they must hold their configuration: use MakeSpecial, or for one of a battle
    // `Special(battleLogicPointer, character.GetSpecial())`.
    using Special = std::shared_ptr<const CharacterSpecialInstance>;
    using ExtraDescriptions = IndexedDictionary<int32_t, TextKey>;  // by line, from 0

    static Special MakeSpecial(std::shared_ptr<const LogicConfiguration> config, const std::string& specialId,
                               int32_t level, int32_t characterAttack, bool isBoss = false);

    // Where the numbers of a comparison differ they are shown in green, with the change. Given a table, the additional
    // texts of lines go there instead of onto their lines. The flag leaves out that of an earthquake.
    static TextKey GetKey(Special specialInstance, Special comparison = nullptr,
                          ExtraDescriptions* extraDescriptionIndicesToKeys = nullptr,
                          bool shouldHaveCustomSuffix = false);

    // For a weapon that has a passive.
    static TextKey GetWeaponPassiveNameKey(const WeaponConfiguration& config, const LogicConfiguration& logicConfig,
                                           int32_t level);
    static TextKey GetWeaponPassiveDescriptionKey(const WeaponConfiguration& config,
                                                  const LogicConfiguration& logicConfig, int32_t level);
    static TextKey GetWeaponPassiveFullTextKey(const WeaponConfiguration& config, const LogicConfiguration& logicConfig,
                                               int32_t level);

    struct StatusEffectKeyOptions {
        const MinionEffectConfiguration* MinionEffect = nullptr;
        std::optional<TargetType> TargetTypeOverride = {};
        const CharacterSpecialInstance* PropertiesOf = nullptr;
        std::string OverridePrefix = {};
    };
    // The key of the line about giving an effect: "specials.statuseffect.minor.attackmodifier.all.enemies".
    static std::string GetStatusEffectKey(const StatusEffectDefinition& definition,
                                          const StatusEffectConfiguration& statusEffectConfig,
                                          const StatusEffectKeyOptions& options);
    // Of an effect that is given to one target on that side and cannot miss.
    static std::string GetStatusEffectKey(const StatusEffectConfiguration& statusEffectConfig,
                                          SideAffectedType sideAffected);

    // The line's key, or, where it has no text, that of what the effect does to its bearer.
    static std::string GetWordsOf(const StatusEffectConfiguration& statusEffectConfig, const std::string& key);

    static std::string GetSideAffectedKey(SideAffectedType side);  // "allies", "enemies" or "both"
    static std::string GetSubject(TargetType targetType, SideAffectedType sideAffected);  // ".all.enemies"

    // What the rules ask for the placeholders that are whole texts.
    static const SpecialTexts& TextsForRules();
};

}  // namespace morvik
