#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/battle/board/records/battle_types.h"

namespace morvik {

class StatusEffectConfiguration;
class StatusEffectDefinition;

// The few placeholders of a special's description that are whole texts. The rules know no language: the client sets
// its own implementation at start-up, and until then the texts are empty.
class SpecialTexts {
public:
    virtual ~SpecialTexts() = default;

    static const SpecialTexts& Current();
    static void Use(const SpecialTexts* texts);  // it stays the caller's

    virtual std::string NameOf(const CharacterSpecialInstance&) const { return {}; }
    // With a comparison, which may be none, its numbers are shown as the new ones.
    virtual std::string DescriptionOf(const CharacterSpecialInstance&,
                                      const CharacterSpecialInstance* /*comparison*/) const {
        return {};
    }
    // The key of the line that describes giving the effect.
    virtual std::string StatusEffectKey(const StatusEffectConfiguration&, const StatusEffectDefinition&) const {
        return {};
    }

    // For each special a line with its name and one with its description, an empty line between two specials.
    virtual std::string ListOfSpecials(const std::vector<std::shared_ptr<CharacterSpecialInstance>>&) const {
        return {};
    }
    // A bullet line for each effect, as given to a single target on that side.
    virtual std::string ListOfStatusEffects(const std::vector<std::shared_ptr<StatusEffectInstance>>&, SideAffectedType,
                                            bool /*isBoss*/) const {
        return {};
    }
};

}  // namespace morvik
