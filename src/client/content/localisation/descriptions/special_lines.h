/*
 * Declares the writer that turns one special into a list of lines, with a second special to
 * compare with if there is one. The object serves for a single call of Write: the Append methods
 * share _lines and add to its end, and the table of additional texts refers to positions in it.
 * Finished keys hold the specials themselves and do not need this object any more.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "rules/common/described_value.h"

namespace morvik {

class BattleConfiguration;
class CharacterSpecialConfiguration;
class CharacterSpecialPropertyInstance;

// One description of a special while SpecialDescriptionHelper writes it.
class SpecialLines {
public:
    using Special = SpecialDescriptionHelper::Special;

    SpecialLines(Special special, Special comparison, SpecialDescriptionHelper::ExtraDescriptions* extras);

    TextKey Write(bool withoutEarthquakeExtra);

private:
    // Answers a placeholder for the special, and again for the comparison.
    using Values = std::function<DescribedValue(const CharacterSpecialInstance&, const std::string& name)>;

    // How the line of a status effect departs from a plain bullet. The defaults describe an effect
    // without conditions, so callers name only what differs.
    struct StatusLine {
        const char* Separator = Language::BulletPoint;  // CombinedTexts joins it onto the last line
        // Added to the effect's key where that wording exists; otherwise it is used to look for a
        // text of the condition.
        std::string Suffix = {};
        // The key of a text to put before the effect. It can be replaced when the effect has to
        // fall back on general words.
        std::string StartingKey = {};
        const MinionEffectConfiguration* MinionEffect = nullptr;
        // Goes before the target type of the definition when the line has to say who is affected.
        std::optional<TargetType> TargetTypeOverride = {};
        bool SkipsExtra = false;
    };

    static DescribedValue OwnValues(const CharacterSpecialInstance& special, const std::string& name);
    static DescribedValue BattleValues(const CharacterSpecialInstance& special, const std::string& name);
    static Values ValuesOf(const StatusEffectConfiguration& effect, int32_t turns);

    TextKey Filled(const std::string& key, const Values& values) const;
    void AppendKey(const std::string& key, const char* separator = Language::BulletPoint,
                   const Values& values = OwnValues, const std::string& startingKey = {});
    void Join(int32_t line, TextKey piece);
    // `linesAbove` counts back from the last line, for a text that belongs to an earlier one.
    void AppendExtra(const std::string& key, const Values& values = OwnValues, int32_t linesAbove = 0);
    void AppendFormExtra(const std::string& alternativeFormId);
    void StoreExtra(int32_t line, TextKey extra);

    void AppendBuffRemoval();
    void AppendDirectEffects();
    void AppendManaAndAbsorption();
    void AppendMinion();
    void AppendStrongAttack();
    void AppendMissChance();

    StatusLine OwnStatusLine() const;
    void AppendOwnStatusEffects(bool delayed, bool withoutEarthquakeExtra);
    void AppendStatusEffect(const StatusEffectDefinition& definition, const StatusLine& line);
    void AppendStatusEffects(const std::vector<StatusEffectDefinition>& definitions, const StatusLine& line);
    std::string ExtraKeyOf(const StatusEffectConfiguration& effect) const;

    void AppendProperties(bool delayed);
    std::string GetSpecialPropertyKey(const CharacterSpecialPropertyInstance& property) const;
    void AppendProperty(const CharacterSpecialPropertyInstance& property, const std::string& baseKey);
    void AppendPropertyExtra(const CharacterSpecialPropertyInstance& property);

    // Has to stay declared before _config and _battle, which are initialised from it in the order
    // of declaration.
    const Special _special;
    const Special _comparison;
    // Belongs to the caller and may be null, which means that additional texts are joined onto
    // their lines.
    SpecialDescriptionHelper::ExtraDescriptions* const _extras;
    const CharacterSpecialConfiguration& _config;
    const BattleConfiguration& _battle;
    std::vector<TextKey> _lines;
};

}  // namespace morvik
